#include "engine/view/Clip.h"

#include <algorithm>

#include "engine/Asset.h"

namespace Skelder {
namespace {

ClipChannel ReadChannel(const JsonValue& json, bool loops) {
  if (!json.IsArray() || json.Size() == 0) json.Fail("[[time, x, y, z], ...]");
  std::vector<Curve::Key> keys[3];
  for (size_t i = 0; i < json.Size(); i++) {
    JsonValue key = json.At(i);
    if (!key.IsArray() || key.Size() != 4) key.Fail("[time, x, y, z]");
    auto time = static_cast<float>(key.At(0).AsNumber());
    for (size_t axis = 0; axis < 3; axis++)
      keys[axis].push_back({time, static_cast<float>(key.At(axis + 1).AsNumber())});
  }
  return {Curve(keys[0], loops), Curve(keys[1], loops), Curve(keys[2], loops)};
}

}  // namespace

void Clip::ReadFrom(const JsonValue& json) {
  if (!json.IsObject()) json.Fail("a clip");
  ReadLike(json, *this);
  if (auto loops = json.Find("Loops")) Loops = loops->AsBool();
  json.ForEachMember([&](const std::string& key, const JsonValue& value) {
    if (key == "Length") {
      Length = static_cast<float>(value.AsNumber());
      if (Length <= 0) value.Fail("a length above 0");
    } else if (key == "Events") {
      ReadJson(value, Events);
    } else if (key == "Joints") {
      value.ForEachMember([&](const std::string& joint, const JsonValue& channels) {
        auto known = std::find_if(Tracks.begin(), Tracks.end(),
                                  [&](const ClipTrack& track) { return track.Joint == joint; });
        if (known == Tracks.end()) known = Tracks.insert(known, ClipTrack{.Joint = joint});
        ClipTrack& track = *known;
        channels.ForEachMember([&](const std::string& channel, const JsonValue& keys) {
          if (channel == "Turn") {
            track.Turn = ReadChannel(keys, Loops);
          } else if (channel == "Move") {
            track.Move = ReadChannel(keys, Loops);
          } else if (channel == "Scale") {
            track.Scale = ReadChannel(keys, Loops);
          } else {
            JsonDetail::FailUnknownKey(channels, channel, "Turn, Move, Scale");
          }
        });
      });
    } else if (key != "Loops" && key != "Like") {
      JsonDetail::FailUnknownKey(json, key, "Like, Length, Loops, Joints, Events");
    }
  });
}

}  // namespace Skelder
