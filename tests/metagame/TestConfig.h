#pragma once

#include <google/protobuf/text_format.h>
#include <memory>
#include <stdexcept>

#include "Paths.h"
#include "engine/WholeFile.h"
#include "metagame/MetagameConfigCollection.h"
#include "protocol/config_game_info.pb.h"

namespace Skelder {

// Reads a message from text.
template <class Message>
Message FromText(const std::string& text) {
  Message message;
  if (!google::protobuf::TextFormat::ParseFromString(text, &message)) throw std::invalid_argument(text);
  return message;
}

inline MetagameConfigCollection::Message ConfigFromText(const std::string& text) {
  return std::make_unique<protos::ConfigGameInfo>(FromText<protos::ConfigGameInfo>(text));
}

// Returns one of the packaged configurations: "development" or "first-run".
inline MetagameConfigCollection::Message PackagedConfig(const std::string& name) {
  auto config = std::make_unique<protos::ConfigGameInfo>();
  config->ParseFromString(ReadWholeFile(SKELDER_BUILD_DIR "/content/game-config/" + name + ".pb").value());
  return config;
}

// Returns the game's balance with another trophy road.
inline MetagameConfigCollection::Message ConfigWithRoad(const std::string& steps) {
  auto config = PackagedConfig("development");
  *config->mutable_configtrophyroad() = FromText<protos::ConfigTrophyRoad>(steps);
  return config;
}

}  // namespace Skelder
