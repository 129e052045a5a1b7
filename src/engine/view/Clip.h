#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/Curve.h"
#include "engine/Json.h"

namespace Skelder {

class IContent;

// How joints move over time, relative to their normal place: "clips/<name>.json"
//
//   {
//     "Length": 0.5, "Loops": true,
//     "Joints": {"RightLeg": {"Turn": [[0, -30, 0, 0], [0.25, 30, 0, 0], [0.5, -30, 0, 0]]},
//                "Hips": {"Move": [[0, 0, 0.05, 0]], "Scale": [[0, 1, 0.9, 1]]}},
//     "Events": [{"At": 0.1, "Name": "StepLeft"}]
//   }
//
// A key consists of its time and three numbers: degrees, a distance, or factors. {"Like": "Walk", ...} starts
// with the clip of that name and only contains the differences.
struct ClipChannel {
  Curve X, Y, Z;
  bool IsEmpty() const { return X.IsEmpty(); }
  Vec3 At(float time) const { return {X.At(time), Y.At(time), Z.At(time)}; }
};

struct ClipTrack {
  std::string Joint;
  ClipChannel Turn, Move, Scale;
};

struct ClipEvent {
  float At = 0;
  std::string Name;
  static constexpr auto Fields = FieldList(Field("At", &ClipEvent::At), Field("Name", &ClipEvent::Name));
};

struct Clip {
  static constexpr std::string_view Folder = "clips";
  std::string Name;
  float Length = 1;
  bool Loops = false;
  std::vector<ClipTrack> Tracks;
  std::vector<ClipEvent> Events;
  void ReadFrom(const JsonValue& json);
};
using ClipRef = std::shared_ptr<const Clip>;

}  // namespace Skelder
