#pragma once

#include "client/GameInitializer.h"

namespace Skelder {

// The first run, of a player who has no account yet: the device itself answers for the backend, and keeps the
// progress until the next start makes an account of it.
class LocalGameInitializer final : public GameInitializer {
public:
  using GameInitializer::GameInitializer;
  void OnApplicationPause(bool) override {}  // there is no connection to care for

protected:
  std::unique_ptr<IMetagameClient> MakeClient() override;
  std::unique_ptr<MetagameLoaderClient> MakeLoader() override;
  void AnswerAccountButtons() override;
};

}  // namespace Skelder
