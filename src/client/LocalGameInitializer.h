#pragma once

#include "client/GameInitializer.h"

namespace Skelder {

// The first run of a player who has no account yet. The device itself does the work of the backend and stores
// the progress. The next start creates an account from it.
class LocalGameInitializer final : public GameInitializer {
public:
  using GameInitializer::GameInitializer;
  void OnApplicationPause(bool) override {}  // there is no connection to check

protected:
  std::unique_ptr<IMetagameClient> MakeClient() override;
  std::unique_ptr<MetagameLoaderClient> MakeLoader() override;
  void AnswerAccountButtons() override;
  bool HasShop() const override { return false; }  // it opens after the first run
};

}  // namespace Skelder
