/*
 * Builds a playable arena from the description arena/<name>.json and the shared arena/Kit.json.
 * The constructor does the heavy work in a fixed order: it checks the names and drops, then makes
 * the ground, the layout of pieces on it, the navigation mesh around that layout, and last the
 * markers, whose places are tested against the mesh. Files() then turns this state into the texts
 * and bytes that the game loads, keyed by path. Picture(), Faults() and Report() read the same
 * state for people. One random generator, seeded by the description, places the markers and picks
 * the samples of Report().
 */
#include "arena/ArenaMaker.h"

#include <algorithm>
#include <array>
#include <cstdio>

#include "arena/DeadEnds.h"
#include "arena/Picture.h"
#include "core/GameSkillsConfig.h"
#include "core/GroundLook.h"
#include "core/Layers.h"
#include "engine/Numbers.h"
#include "engine/Template.h"
#include "match/MatchComponents.h"

namespace Skelder {

namespace {
constexpr int SwimmingArea = 3;  // an area of the navigation mesh
constexpr float Edge = 200;      // positions that are sent, and both maps, end there

template <class... Args>
std::string Format(const char* format, Args... args) {
  // Text that doesn't fit into 512 characters is cut off, not refused. The calls here pass short
  // formats.
  std::array<char, 512> text;
  std::snprintf(text.data(), text.size(), format, args...);
  return text.data();
}
// Writes a number with two decimals at most, and without zeros at its end.
std::string Number(float value) {
  // Two decimals are asked for even for whole numbers, so there is a point at which the removal of
  // zeros stops: 100 becomes "100.00", then "100." and "100", never "1".
  std::string text = Format("%.2f", static_cast<double>(value));
  while (text.back() == '0') text.pop_back();
  if (text.back() == '.') text.pop_back();
  // A small negative number such as -0.001 is rounded to "-0.00" and would end up as "-0".
  return text == "-0" ? "0" : text;
}
// The map is flat: its y becomes the third coordinate of the scene, and the height is 0.
std::string Place(Vec2 at) {
  return "[" + Number(at.x) + ",0," + Number(at.y) + "]";
}
std::string Joined(const std::vector<std::string>& parts, const char* between) {
  std::string all;
  for (const std::string& part : parts) all += (all.empty() ? "" : between) + part;
  return all;
}
// The text in more goes in unchanged before the closing brace, so it must be empty or start with a
// comma.
std::string PolygonCollider(const std::vector<Vec2>& corners, const char* more = "") {
  std::vector<std::string> points;
  for (Vec2 corner : corners) points.push_back("[" + Number(corner.x) + "," + Number(corner.y) + "]");
  return "{\"Type\":\"Collider\",\"Shape\":\"Polygon\",\"Points\":[" + Joined(points, ",") + "]" + more + "}";
}

std::vector<Vec2> Strip(Vec2 a, Vec2 b, float width) {
  return Footprint::Capsule(a, b, width / 2).Outline(8);
}

// The objects of the scene

std::string ShoreJson(const std::vector<Vec2>& shore) {
  std::vector<std::string> walls;
  // The modulo joins the last point to the first, so the ring of walls has no gap.
  for (size_t i = 0; i < shore.size(); i++) {
    Vec2 a = shore[i], b = shore[(i + 1) % shore.size()];
    // The outer corners are the shore's points scaled away from the middle of the map. A wall 100
    // units from the middle is thus 3 thick, and its inner side lies exactly on the shore.
    constexpr float thick = 1.03f;
    walls.push_back(PolygonCollider({a, b, b * thick, a * thick}));
  }
  return "{\"Name\":\"Shore\",\"Layer\":\"ObstacleBombPass\",\"Components\":[\n" + Joined(walls, ",\n") +
         "]}";
}

// The id must be the one that BiomeAt gives for the same water, so both take it from WaterId. Ice
// needs just its template, while a lake gets trigger colliders along its line.
std::string WaterJson(const ArenaWater& water, const std::vector<Vec2>& line, uint8_t id) {
  bool isIce = water.Kind == BiomeType::Ice;
  std::string json = std::string("{\"Template\":\"arena/") + (isIce ? "IcePatch" : "Lake") +
                     "\",\"Name\":\"" + water.Name + "\",\"BiomeIdentifier\":{\"Id\":" + std::to_string(id) +
                     "}";
  if (isIce) return json + "}";
  std::vector<std::string> parts;
  // A lake has two sets of triggers, one narrower than the water and one wider: with a width of 6
  // they are 5 and 7 wide.
  for (auto [layer, wider] : {std::pair("LakeInside", -1.f), {"LakeBorder", 1.f}}) {
    std::vector<std::string> colliders;
    // Takes every fourth point to save colliders, but also ends on the last one. With 10 points k
    // is 0, 4, 8 and 9. The step of at least 1 is what ends the loop once k is at the last point,
    // where the difference is 0.
    for (size_t k = 0; k < line.size();
         k += k + 4 < line.size() ? 4 : std::max<size_t>(1, line.size() - 1 - k))
      colliders.push_back(
          PolygonCollider(Strip(line[k < 4 ? 0 : k - 4], line[k], water.Width + wider), ",\"Trigger\":true"));
    parts.push_back(std::string("{\"Layer\":\"") + layer + "\",\"Components\":[" + Joined(colliders, ",") +
                    "]}");
  }
  return json + ",\"Children\":[" + Joined(parts, ",") + "]}";
}

// Turn and scale are written only if they differ from 0 and 1. The turn is first brought into -180
// to 180, so 270 is written as -90 and 360 is left out.
std::string PieceJson(const PlacedPiece& piece) {
  std::string json = "{\"Template\":\"arena/" + piece.Piece + "\",\"Position\":" + Place(piece.At);
  if (float turn = std::remainder(piece.Turn, 360.f); turn != 0)
    json += ",\"Rotation\":[0," + Number(turn) + ",0]";
  // The comparison uses the rounded text, so a scale of 1.004 counts as 1 too.
  if (std::string scale = Number(piece.Scale); scale != "1")
    json += ",\"Scale\":[" + scale + "," + scale + "," + scale + "]";
  return json + "}";
}

std::string BushJson(const PlacedBush& bush) {
  std::vector<std::string> colliders, clumps;
  for (const Footprint& clump : bush.Clumps) {
    // Clumps are stored with their place on the map, but children and colliders need it relative
    // to the bush.
    Vec2 at = clump.Corners[0] - bush.At;
    colliders.push_back("{\"Type\":\"Collider\",\"Trigger\":true,\"MeetsOnly\":[\"Droppable\"],\"Radius\":" +
                        Number(clump.Radius) + ",\"Center\":" + Place(at) + "}");
    // The clump's template is scaled by half the radius: a radius of 3 gives a scale of 1.5.
    std::string scale = Number(clump.Radius / 2);
    clumps.push_back("{\"Template\":\"arena/" + bush.Look + "Clump\",\"ClientOnly\":true,\"Position\":" +
                     Place(at) + ",\"Scale\":[" + scale + "," + scale + "," + scale + "]}");
  }
  return "{\"Template\":\"arena/" + bush.Look + "\",\"Position\":" + Place(bush.At) +
         ",\"BiomeIdentifier\":{\"BiomeType\":\"" + std::string(NameOf(bush.Type)) +
         "\",\"Id\":" + std::to_string(bush.Id) + "},\"Components\":[" + Joined(colliders, ",") +
         "],\"Children\":[" + Joined(clumps, ",") + "]}";
}

// Reports a category or rarity that no item on the ground has. If one were drawn, the match could not start,
// or the item would be missing.
void CheckDrop(const JsonValue& json, const std::string& name, bool isRarity, IContent& content) {
  std::vector<std::string> known;
  const auto add = [&](auto value) {
    if (std::string text(NameOf(value)); std::ranges::count(known, text) == 0) known.push_back(text);
  };
  for (const auto& skill : content.Load<SkillsConfigObject>("config/SkillsConfigData.json").SkillObjects) {
    // Special skills don't count, so a category or rarity that only they have is reported.
    if (skill->Category == SkillCategory::Special) continue;
    if (!isRarity) add(skill->Category);
    // Rarities are gathered across categories here. Whether one category has a certain rarity is
    // left to CheckDrops.
    for (SkillRarity rarity : skill->Rarity)
      if (isRarity && rarity != SkillRarity::None) add(rarity);
  }
  if (std::ranges::count(known, name) == 0)
    json.Fail("items that exist: " + Joined(known, ", ") + "; not \"" + name + "\"");
}

// Reports a piece, a bush's look or an item that doesn't exist, and sizes and distances that nothing can
// have, with their place in the description.
void CheckNames(const JsonValue& json, const ArenaKit& kit, IContent& content) {
  // Walks through the whole document, since the rules go by a member's key and not by its depth. A
  // new member with one of these keys falls under the same rule, wherever it stands.
  if (json.IsArray())
    for (size_t i = 0; i < json.Size(); i++) CheckNames(json.At(i), kit, content);
  if (!json.IsObject()) return;
  const auto isTemplate = [&](const std::string& name) {
    return content.Read("objects/arena/" + name + ".json").has_value();
  };
  json.ForEachMember([&](const std::string& key, const JsonValue& value) {
    // Covers keys such as "Width" and those that end with "Every". Zero is refused along with
    // negative numbers.
    const bool isSize = key.ends_with("Every") || key == "Width" || key == "Step" || key == "Scale";
    if (isSize && value.IsNumber() && value.AsNumber() <= 0) value.Fail("more than 0");
    if (key == "Piece" || key == "Group") {
      if (!kit.Groups.contains(value.AsString()) && !isTemplate(value.AsString()))
        value.Fail("a group in arena/Kit.json or the name of a file in objects/arena/");
    } else if (key == "Look" || key == "BushLook") {
      if (!isTemplate(value.AsString()) || !isTemplate(value.AsString() + "Clump"))
        value.Fail("the name of a bush in objects/arena/, which has a second file that ends with \"Clump\"");
    } else if (key == "Ground") {
      const auto ground = ReadJson<BiomeType>(value);
      // The comparison relies on the order of BiomeType, in which the values up to Ice are no
      // ground for a region.
      if (ground <= BiomeType::Ice || value.AsString().starts_with("Bush"))
        value.Fail("a ground to walk on; ice and lakes are Waters, and single bushes are Thickets");
    } else if (key == "Category") {
      CheckDrop(value, value.AsString(), false, content);
    } else if (value.IsObject() && (key.starts_with("Weapons") || key.starts_with("Rarities"))) {
      // The keys of such a dictionary are the names to check. The condition on IsObject keeps out
      // the plain number "Weapons", which starts with the same word.
      value.ForEachMember([&](const std::string& name, const JsonValue&) {
        CheckDrop(value, name, key.starts_with("Rarities"), content);
      });
    } else if (key == "UniqueDrop" && (!json.Find("Weapons") || json.Need("Weapons").AsInteger() <= 0)) {
      value.Fail("it only in a site with Weapons");
    }
    // Goes deeper also after a key with a rule of its own, because its value may hold further
    // members.
    CheckNames(value, kit, content);
  });
}

// Returns everything that can be drawn with these weights, or appears in any case.
template <class T>
std::vector<T> Possible(StoredDictionary<T, int32_t> weights, const StoredDictionary<T, int32_t>& own,
                        const StoredDictionary<T, int32_t>& forced) {
  // The weights come as a copy, into which the place's own are merged. Its own weight replaces the
  // arena's: with 10 for the arena and 0 for the place, the key can't be drawn there. A forced
  // number above 0 still brings it back.
  std::vector<T> possible;
  for (const auto& [key, weight] : own) weights[key] = weight;
  for (const auto& chosen : {weights, forced})
    for (const auto& [key, number] : chosen)
      if (number > 0 && std::ranges::count(possible, key) == 0) possible.push_back(key);
  return possible;
}

// Reports items that the arena can draw although they don't exist. They would be missing in the match.
void CheckDrops(const ArenaFile& arena, const std::string& file, IContent& content) {
  // Looks at pairs of category and rarity, which CheckNames can't do, as it sees one name at a
  // time.
  const GameSkillsConfig skills(Asset<SkillsConfigObject>::Of(content, "SkillsConfigData"));
  const auto check = [&](const std::string& place, int weapons, const ArenaDrops& drops) {
    // Nothing is drawn in a place without weapons, so its settings may hold pairs that don't
    // exist.
    if (weapons <= 0) return;
    const auto rarities =
        Possible(arena.RaritiesDistribution, drops.RaritiesDistribution, drops.RaritiesForceQuantity);
    // Each possible category is tested with each possible rarity. With 3 categories and 4
    // rarities, 12 pairs must exist, and the first that doesn't ends the check with an error.
    for (SkillCategory category :
         Possible(arena.WeaponsDistribution, drops.WeaponsDistribution, drops.WeaponsForceQuantity))
      for (SkillRarity rarity : rarities)
        if (!skills.GetFirstSubCategorySkillObject(category).HasRarity(rarity))
          throw ContentError(file + ": Drops of " + place +
                             ": expected only rarities of all items that can lie there; " +
                             std::string(NameOf(category)) + " is never " + std::string(NameOf(rarity)));
  };
  for (const ArenaRegion& region : arena.Regions) check(region.Name, region.Weapons, region.Drops);
  for (const ArenaSite& site : arena.Sites) {
    check(site.Name, site.Weapons, site.Drops);
    for (const SkillDropTickets& drop : site.UniqueDrop.IncludeDrop)
      for (const auto& [rarity, tickets] : site.UniqueDrop.RaritiesDistribution)
        if (std::ranges::all_of(skills.GetSubcategories(drop.category, rarity),
                                [](SkillSubCategory kind) { return kind == SkillSubCategory::Guard; }))
          throw ContentError(file + ": UniqueDrop of " + site.Name +
                             ": expected an item in skills/ that is " + std::string(NameOf(drop.category)) +
                             " and " + std::string(NameOf(rarity)));
  }
}

// Writes settings as a template contains them.
template <class T>
std::string SettingsJson(const T& value) {
  // Chooses the form by the type at compile time: whole numbers, enums by name, types with fields
  // as objects, dictionaries as objects with the names of their keys, and the rest as lists. The
  // first branch that fits wins, so the general case of a list has to stay last.
  std::vector<std::string> members;
  const auto add = [&](std::string_view name, const auto& member) {
    members.push_back("\"" + std::string(name) + "\":" + SettingsJson(member));
  };
  if constexpr (std::is_integral_v<T>) {
    return std::to_string(value);
  } else if constexpr (NamedEnum<T>) {
    return "\"" + std::string(NameOf(value)) + "\"";
  } else if constexpr (HasFields<T>) {
    ForEachField(value, add);
    return "{" + Joined(members, ",") + "}";
  } else if constexpr (requires { value.Keys(); }) {
    for (const auto& [key, weight] : value) add(NameOf(key), weight);
    return "{" + Joined(members, ",") + "}";
  } else {
    for (const auto& item : value) members.push_back(SettingsJson(item));
    return "[" + Joined(members, ",") + "]";
  }
}
}  // namespace

// A place has two forms: a plain array is only the position, and an object needs "At" while "Turn"
// and "Radius" may be left out and keep their defaults.
void ArenaPlace::ReadFrom(const JsonValue& json) {
  if (json.IsArray()) return ReadJson(json, At);
  ReadJson(json.Need("At"), At);
  json.ForEachMember([&](const std::string& key, const JsonValue& value) {
    if (key == "Turn") {
      ReadJson(value, Turn);
    } else if (key == "Radius") {
      ReadJson(value, Radius);
    } else if (key != "At") {
      JsonDetail::FailUnknownKey(json, key, "At, Turn, Radius");
    }
  });
}

// Measures the templates in a world of its own, in which they look as on the server.
struct ArenaMaker::Measuring {
  explicit Measuring(IContent& content)
      : Space({.Layers = GameLayers(), .IsClient = false}),
        Templates(Space, content, Registry),
        Shapes(Templates) {
    RegisterMatchComponents(Registry);
  }
  // The order of these members matters: they are built from top to bottom, the library from the
  // world and the registry, and the shapes from the library. They are destroyed in reverse.
  World Space;
  ComponentRegistry Registry;
  TemplateLibrary Templates;
  PieceShapes Shapes;
};

ArenaMaker::ArenaMaker(IContent& content, const std::string& name)
    : _name(name),
      _file(content.Load<ArenaFile>("arena/" + name + ".json")),
      _kit(content.Load<ArenaKit>("arena/Kit.json")),
      _measuring(std::make_unique<Measuring>(content)),
      _random(_file.Seed + 17) {
  // Both files are parsed once more as plain JSON, because the loaded objects no longer know where
  // a value stood in the text. This comes before the layout, so that a wrong name is reported with
  // its place.
  for (const std::string& path : {std::string("arena/Kit.json"), "arena/" + name + ".json"})
    CheckNames(JsonDocument::Parse(content.Need(path), path).Root(), _kit, content);
  CheckDrops(_file, "arena/" + name + ".json", content);
  // The region found for a place is used as an index into this list without a further check, so
  // the list must not be empty.
  if (_file.Regions.empty()) throw ContentError("arena/" + name + ".json: Regions: expected at least one");
  // Each step needs the one before: the layout stands on the ground, the mesh leaves out the
  // layout's solid shapes, and the markers are placed where the mesh can be walked on.
  _ground.emplace(_file);
  _layout.emplace(_file, _kit, *_ground, _measuring->Shapes);
  MakeNavMesh();
  MakeMarkers();
}
ArenaMaker::~ArenaMaker() = default;

// Collects shapes that change the mesh: water to swim in, paths that cross it, and then the sea
// and the solid things. The shapes are given to the mesh in this order.
void ArenaMaker::MakeNavMesh() {
  std::vector<NavShape> shapes;
  auto isNear = [&](Vec2 a, Vec2 b, float reach) { return _ground->ToWater((a + b) / 2) < reach; };
  for (size_t i = 0; i < _file.Waters.size(); i++) {
    // Ice gets no shape, since it is walked on like other ground.
    if (_file.Waters[i].Kind != BiomeType::Water) continue;
    const auto& line = _ground->WaterLines()[i];
    // The first strip runs from point 0 to itself and is a disc. So even a pond whose line has a
    // single point gets a shape.
    for (size_t k = 0; k < line.size(); k++)
      shapes.push_back({Strip(line[k == 0 ? 0 : k - 1], line[k], _file.Waters[i].Width), SwimmingArea});
  }
  for (size_t i = 0; i < _file.Paths.size(); i++) {
    const auto& line = _ground->PathLines()[i];
    // Only the parts of a path whose middle is nearer to water than the path is wide get a strip.
    // Its area is 0 instead of SwimmingArea, so that a bridge is walked on and not swum through.
    for (size_t k = 1; k < line.size(); k++)
      if (isNear(line[k - 1], line[k], _file.Paths[i].Width))
        shapes.push_back({Strip(line[k - 1], line[k], _file.Paths[i].Width), 0});
  }
  std::vector<Vec2> shore = _ground->Shore();
  for (size_t i = 0; i < shore.size(); i++) {
    Vec2 a = shore[i], b = shore[(i + 1) % shore.size()];
    // Covers the sea with one quad for each piece of the shore, from the shore out to 600 units
    // from the middle. The corners of the mesh are at most about 283 away, so the quads reach
    // beyond them.
    shapes.push_back({{a, b, b.Normalized() * (3 * Edge), a.Normalized() * (3 * Edge)}});
  }
  for (const Footprint& solid : _layout->Solids()) shapes.push_back({solid.Outline()});
  // The mesh ends 10 units beyond the coast, but not later than Edge: a coast of 150 gives 160,
  // and one of 195 gives 200. Faults() uses the same formula and must change along with this one.
  float edge = std::min(Edge, _file.Coast + 10);
  _mesh.emplace(NavMeshSetup{.Low = {-edge, -edge}, .High = {edge, edge}}, std::move(shapes));
}

// Places for things and players

bool ArenaMaker::IsWalkable(Vec2 place) const {
  // The mesh alone isn't enough, because it also covers lakes for swimming. Outside of bridges and
  // ice, a place must therefore be more than 0.5 from the water.
  return (_ground->ToWater(place) > 0.5f || _ground->IsBridge(place) || _ground->IsIce(place)) &&
         _mesh->NearestPoint(ToVector3(place), 0.02f).has_value();
}

// Spreads places evenly: for each one it draws up to 30 accepted candidates and keeps the one
// whose nearest neighbour is farthest away. Places in awayFrom count as neighbours from the start.
// The result can be shorter than count, and a count of 0 or less gives none.
std::vector<Vec2> ArenaMaker::Spread(int count, const std::function<bool(Vec2)>& accept,
                                     std::vector<Vec2> awayFrom) {
  std::vector<Vec2> places;
  constexpr int candidates = 30;
  for (int i = 0; i < count; i++) {
    std::optional<Vec2> best;
    float farthest = -1;
    for (int found = 0, tries = 0; found < candidates && tries < 4000; tries++) {
      // The braces fix the order in which x and y are drawn, so the same seed gives the same
      // places.
      Vec2 place{_random.Range(-Edge, Edge), _random.Range(-Edge, Edge)};
      // The walk on the mesh comes last, after the tests of sea and accept have thrown out most of
      // the unfit places.
      if (_ground->ToSea(place) < 3 || !accept(place) || !IsWalkable(place)) continue;
      found++;
      // Without neighbours the distance stays at 1000, so the first candidate is kept and equal
      // ones after it are passed over.
      float nearest = 1000;
      for (Vec2 other : awayFrom) nearest = std::min(nearest, Distance(other, place));
      if (nearest <= farthest) continue;
      farthest = nearest;
      best = place;
    }
    // 4000 tries without a single fit mean that there is no room worth searching for, so the
    // remaining places are given up.
    if (!best) break;
    places.push_back(*best);
    awayFrom.push_back(*best);
  }
  return places;
}

// Moves a place that may lie inside something solid to the nearest point of the mesh within 10
// units. If there is none, the place stays as it is, and Faults() reports its marker, as no mesh
// is near it.
Vec2 ArenaMaker::FreeGroundAt(Vec2 place) const {
  auto found = _mesh->NearestPoint(ToVector3(place), 10);
  return found ? ToVector2(*found) : place;
}

// True if there is something solid close by on both sides, and a way in and out between them.
bool ArenaMaker::IsNarrow(Vec2 place) const {
  // Walks along a ray by steps as long as the distance to the nearest solid shape, so that no step
  // can jump over one. It stops closer than 0.1 to a shape, and may return slightly more than
  // most.
  auto reach = [&](float angle, float most) {
    Vec2 way{std::cos(angle), std::sin(angle)};
    float at = 0;
    while (at < most) {
      float free = _layout->ToSolid(place + way * at, 4);
      if (free < 0.1f) break;
      at += free;
    }
    return at;
  };
  constexpr float close = 4, open = 7;
  // Eight angles over half a turn are enough, as the opposite side is tested with each. In a
  // corridor 6 wide, both walls are about 3 away, which is below 4, and both ways along it are
  // free for 7. In a blind alley one of these ways ends early, so it isn't narrow in this sense.
  for (int i = 0; i < 8; i++) {
    float angle = Pi * static_cast<float>(i) / 8;
    if (reach(angle, open) < close && reach(angle + Pi, open) < close &&
        reach(angle + Pi / 2, open) >= open && reach(angle - Pi / 2, open) >= open)
      return true;
  }
  return false;
}

// Averages how far one can see in 24 directions, 15 degrees apart, with the same kind of steps as
// IsNarrow. Open ground gives 25, the most that a direction counts.
float ArenaMaker::SightFrom(Vec2 place) const {
  constexpr int directions = 24;
  constexpr float most = 25;
  float sum = 0;
  for (int i = 0; i < directions; i++) {
    float angle = 2 * Pi * static_cast<float>(i) / directions, at = 0;
    while (at < most) {
      float free = _layout->ToSolid(place + Vec2{std::cos(angle), std::sin(angle)} * at);
      if (free < 0.1f) break;
      at += free;
    }
    // The last step can lead beyond the limit, which would make open places count for too much.
    sum += std::min(at, most);
  }
  return sum / directions;
}

void ArenaMaker::MakeMarkers() {
  auto isOpen = [&](float from, float to = 100) {
    return [this, from, to](Vec2 place) {
      float free = _layout->ToSolid(place);
      return free >= from && free <= to;
    };
  };
  // A set that Markers doesn't name would never be visited by the loop below, and its places would
  // be lost without a word.
  for (const auto& [set, places] : _file.Places)
    if (!_file.Markers.contains(set))
      throw ContentError("arena/" + _name + ".json: Places: " + set + ": expected a set that Markers names");
  // The sets share one random generator, so a change to the count or the rules of one set also
  // moves the places in the sets that come after it.
  for (const auto& [set, count] : _file.Markers) {
    // A set for onboarding follows the rules of the set without the prefix of 10 letters, so
    // "OnboardingBarrelPoints" is treated as "BarrelPoints". The marker keeps the full name, by
    // which MarkerSetJson finds it.
    std::string kind = set.starts_with("Onboarding") ? set.substr(10) : set;
    auto add = [&, &name = set](const ArenaPlace& place, std::string json = "", float radius = 0,
                                std::string group = "") {
      _markers.push_back({name, place.At, place.Turn, std::move(json), std::move(group), radius});
    };
    std::vector<ArenaPlace> given;
    if (const auto found = _file.Places.find(set); found != _file.Places.end()) given = found->second;
    // This is negative if the description gives more places than the count. Spread then adds none,
    // and the given ones all stay.
    const int missing = count - static_cast<int>(given.size());
    auto spread = [&](int number, const std::function<bool(Vec2)>& accept) {
      std::vector<Vec2> awayFrom;
      // Given places count as neighbours, so that the added ones keep away from them.
      for (const ArenaPlace& place : given) awayFrom.push_back(place.At);
      return Spread(number, accept, awayFrom);
    };
    // First come the places from the description, then others where there is room.
    auto choose = [&](const std::function<bool(Vec2)>& accept) {
      std::vector<ArenaPlace> places = given;
      for (Vec2 at : spread(missing, accept)) places.push_back({at});
      return places;
    };
    if (kind == "PlayerSpawnPoints") {
      for (const ArenaPlace& place : choose(isOpen(2))) add(place);
    } else if (kind == "RedZonePoints") {
      // The last fight must not take place on a beach.
      for (const ArenaPlace& place : choose([&](Vec2 p) { return _ground->ToSea(p) > 35 && isOpen(2)(p); }))
        add(place);
    } else if (kind == "PlaygroundPoints") {
      constexpr float radius = 15;
      auto isDry = [&](Vec2 p) {
        // The whole circle of the playground has to be free of water, hence the distance of a full
        // radius. The distance to the sea grows with the arena: a coast of 150 asks for more than
        // 15.
        return _ground->ToSea(p) > _file.Coast / 10 && _ground->ToWater(p) > radius;
      };
      for (const ArenaPlace& place : choose([&](Vec2 p) { return isDry(p) && isOpen(2)(p); }))
        add(place, "", radius);
    } else if (kind == "BarrelPoints") {
      // Barrels stand near something solid, but not against it.
      for (const ArenaPlace& place : choose(isOpen(1.3f, 4))) add(place);
    } else if (kind == "DestructiblePoints") {
      for (const ArenaPlace& place : given) add(place);
      // Put the others side by side in pairs, as cover until they are shot to pieces.
      for (Vec2 at :
           spread(missing / 2, [&](Vec2 p) { return isOpen(3.5f, 7)(p) && _ground->ToPath(p) > -1; })) {
        // The boxes of a pair stand 0.65 to either side of the place, along their own x axis after
        // the turn, which is why the sine is negative. An odd number is rounded down: 5 missing
        // boxes become 2 pairs.
        float turn = _random.Range(0.f, 360.f), angle = turn * DegToRad;
        Vec2 side{std::cos(angle) * 0.65f, -std::sin(angle) * 0.65f};
        for (Vec2 box : {at + side, at - side}) add({box, turn});
      }
    } else if (kind == "TrapAreaPoints") {
      for (const ArenaPlace& place : choose([&](Vec2 p) { return IsNarrow(p); }))
        add(place, "\"Tag\":\"TrapArea\",\"BotAreaPoint\":{\"Radius\":" + Number(place.Radius) + "}",
            place.Radius);
    } else if (!given.empty() && (kind.ends_with("LandingPoints") || kind.ends_with("DroppablePoints"))) {
      // The sets handled below take their places from Sites and Regions and ignore the count, so
      // places given for them would be dropped silently.
      throw ContentError("arena/" + _name + ".json: Places: " + set +
                         ": the places of this set are in the Sites and Regions");
    } else if (kind == "GuardLandingPoints" || kind == "BotLandingPoints") {
      for (const ArenaSite& site : _file.Sites) {
        // Guards come in the number that the site sets, and a site without them gets no marker.
        // Each site counts once for bots.
        int quantity = kind == "GuardLandingPoints" ? site.Guards : 1;
        if (quantity == 0) continue;
        add({FreeGroundAt(site.At)},
            "\"BotLandingPoint\":{\"Radius\":" + Number(site.Radius) +
                ",\"Probability\":1,\"Quantity\":" + std::to_string(quantity) + "}",
            site.Radius);
      }
    } else if (kind == "UniqueDroppablePoints") {
      for (const ArenaSite& site : _file.Sites)
        if (site.Weapons > 0)
          add({FreeGroundAt(site.At)}, "\"SkillGameDrop\":" + SettingsJson(site.UniqueDrop), 20);
    } else if (kind == "DroppablePoints") {
      // Offers three places for each weapon, so that the match has a choice: a site with 4 weapons
      // gets 12 places, while MarkerSetJson still writes 4 as the amount of drops.
      constexpr int placesForEach = 3;
      for (const ArenaSite& site : _file.Sites)
        for (Vec2 at : Spread(site.Weapons * placesForEach,
                              [&](Vec2 p) { return Distance(p, site.At) < site.Radius && isOpen(0.9f)(p); }))
          add({at}, "", 0, site.Name);
      for (size_t i = 0; i < _file.Regions.size(); i++)
        for (Vec2 at : Spread(_file.Regions[i].Weapons * placesForEach, [&](Vec2 p) {
               // In the open regions, drops lie at most 5 from something solid, so that there is
               // cover nearby.
               return _ground->RegionAt(p) == static_cast<int>(i) && isOpen(1, 5)(p);
             }))
          add({at}, "", 0, _file.Regions[i].Name);
    } else {
      throw ContentError("arena/" + _name + ".json: Markers: " + set + ": expected the name of a marker set");
    }
  }
}

// Writes one set as a template. Weapon drops are grouped by site and region, each with its own
// settings, and other sets are a plain list of children.
std::string ArenaMaker::MarkerSetJson(const std::string& set) const {
  auto child = [](const Marker& marker) {
    std::string json = "{\"Position\":" + Place(marker.At);
    if (marker.Turn != 0) json += ",\"Rotation\":[0," + Number(marker.Turn) + ",0]";
    // The marker's own text is a list of members without braces around it, which is why only a
    // comma is needed here.
    if (!marker.Json.empty()) json += "," + marker.Json;
    return json + "}";
  };
  std::vector<std::string> children;
  std::string more;
  if (set.ends_with("LandingPoints")) more = "\"BotLandingPointsController\":{},";
  if (set.ends_with("DroppablePoints") && set != "UniqueDroppablePoints") {
    more = "\"InitialWeaponDropsController\":{\"RaritiesDistribution\":" +
           SettingsJson(_file.RaritiesDistribution) +
           ",\"WeaponsDistribution\":" + SettingsJson(_file.WeaponsDistribution) + "},";
    auto addGroup = [&](const std::string& name, int weapons, const ArenaDrops& drops) {
      std::vector<std::string> places;
      // Groups are told apart by name alone. A site and a region must therefore not share a name,
      // or each would get the other's places as well.
      for (const Marker& marker : _markers)
        if (marker.Set == set && marker.Group == name) places.push_back(child(marker));
      // Leaves out sites and regions that have no place for a drop, such as those with 0 weapons.
      if (places.empty()) return;
      // Cutting the first brace off the settings merges their members into the object that starts
      // with AmountOfDrops. The closing brace of the settings then closes that object.
      children.push_back("{\"Name\":\"" + name + "\",\"InitialWeaponDropsRegion\":{\"AmountOfDrops\":" +
                         std::to_string(weapons) + "," + SettingsJson(drops).substr(1) + ",\"Children\":[\n" +
                         Joined(places, ",\n") + "]}");
    };
    for (const ArenaSite& site : _file.Sites) addGroup(site.Name, site.Weapons, site.Drops);
    for (const ArenaRegion& region : _file.Regions) addGroup(region.Name, region.Weapons, region.Drops);
  } else {
    for (const Marker& marker : _markers)
      if (marker.Set == set) children.push_back(child(marker));
  }
  return "{\"Name\":\"" + set + "\"," + more + "\"Children\":[\n" + Joined(children, ",\n") + "]}\n";
}

// The files that the game loads

uint8_t ArenaMaker::WaterId(int water) const {
  int id = 0;
  for (int i = 0; i <= water; i++)
    id += _file.Waters[static_cast<size_t>(i)].Kind == _file.Waters[static_cast<size_t>(water)].Kind;
  return static_cast<uint8_t>(id);
}

// The first match wins, so the order decides what lies on top: a floor hides water and bushes
// below it, and a bridge is wood although there is water under it. The sea is Water with id 0,
// which tells it from lakes.
BiomeCell ArenaMaker::BiomeAt(Vec2 place) const {
  if (_ground->ToSea(place) < 0) return {BiomeType::Water, 0};
  for (const auto& [floor, inside] : _layout->Floors())
    if (inside.DistanceTo(place) <= 0) return {floor, 0};
  if (_ground->IsBridge(place)) return {BiomeType::Wood, 0};
  if (_ground->ToWater(place) < 0) {
    int water = _ground->NearestWater(place);
    return {_file.Waters[static_cast<size_t>(water)].Kind, WaterId(water)};
  }
  for (const PlacedBush& bush : _layout->Bushes())
    if (bush.Covers(place)) return {bush.Type, bush.Id};
  return {_file.Regions[static_cast<size_t>(_ground->RegionAt(place))].Ground, 0};
}

std::string ArenaMaker::BiomeBytes() const {
  constexpr float size = GroundField::Side, precision = 1;
  BiomeMap map(size, precision, [&](const BoundBox& cell) {
    // A cell gets the biome of its middle, so things smaller than a cell can be missed.
    return BiomeAt({(cell.Left + cell.Right) / 2, (cell.Up + cell.Down) / 2});
  });
  Bytes bytes = WriteBiomeMap(map);
  return {bytes.begin(), bytes.end()};
}

// The picture of the ground, which ArenaGround draws.
std::string ArenaMaker::GroundBytes() const {
  constexpr Color sand{0.95f, 0.86f, 0.62f}, ice{0.74f, 0.90f, 0.97f}, boards{0.70f, 0.50f, 0.32f};
  constexpr Color cave{0.35f, 0.30f, 0.40f};
  // The picture has two pixels for each unit of the ground.
  GroundLook look{.Side = 2 * GroundField::Side, .Width = GroundField::Side};
  auto add = [](Bytes& picture, Color color, float distance) {
    // The fourth channel holds a distance instead of opacity: -Reach becomes 0, the edge itself
    // 128, and Reach 255. Distances beyond that are clamped.
    float share = (distance / GroundLook::Reach + 1) / 2;
    for (float value : {color.r, color.g, color.b, share})
      picture.push_back(RoundHalfEven<uint8_t>(Clamp01(value) * 255));
  };
  for (int y = 0; y < look.Side; y++)
    for (int x = 0; x < look.Side; x++) {
      // Takes the middle of the pixel: the first one lies 0.25 from the edge of the ground.
      Vec2 place = Vec2{static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f} / 2 -
                   Vec2{GroundField::Edge, GroundField::Edge};
      auto [land, path] = RegionColorsAt(place);
      float toPath = _ground->ToPath(place), toWater = _ground->ToWater(place), toSea = _ground->ToSea(place);
      // Sand covers the land fully up to 2 from the sea and fades out until 6.
      land = Lerp(land, sand, Clamp01((6 - toSea) / 4));
      // Ice is drawn like a path, in the colour of whichever is nearer. Its distance to water is
      // set to the maximum, as it would otherwise be cut out like a lake.
      if (_ground->IsIce(place)) {
        if (toWater < toPath) path = ice;
        toPath = std::min(toPath, toWater);
        toWater = GroundLook::Reach;
      } else {
        if (toWater < 0.2f) path = boards;
        // Inside a path the negated distance is positive. A place 3 deep in the water and 1.5
        // inside the path gets 1.5 instead of -3, so the bridge isn't cut away.
        toWater = std::max(toWater, -toPath);  // over a bridge
      }
      for (const auto& [floor, inside] : _layout->Floors()) {
        constexpr float underWalls = 0.25f;
        float toFloor = inside.DistanceTo(place) - underWalls;
        if (toFloor > GroundLook::Reach) continue;
        // The limit of 0 lets a floor win over a path that runs through it: with -2 to the path
        // and -0.1 to the floor, the colour is still the floor's.
        if (toFloor < std::max(toPath, 0.f)) path = floor == BiomeType::Cave ? cave : boards;
        toPath = std::min(toPath, toFloor);
      }
      // The land carries the distance to the paths, and the paths carry the distance to water or
      // sea, whichever is nearer.
      add(look.Land, land, toPath);
      add(look.Paths, path, std::min(toWater, toSea));
    }
  Bytes bytes = WriteGroundLook(look);
  return {bytes.begin(), bytes.end()};
}

std::string ArenaMaker::SceneJson() const {
  std::vector<std::string> objects;
  // The names of files written into the scene must match the keys in Files(), or the scene would
  // point to nothing.
  objects.push_back("{\"Name\":\"Navigation\",\"ArenaNavMesh\":{\"File\":\"scenes/" + _name + ".nav\"}}");
  objects.push_back(
      "{\"Template\":\"arena/"
      "Ground\",\"Children\":[{\"ClientOnly\":true,\"ArenaGround\":{\"File\":\"scenes/" +
      _name + ".ground\"}}]}");
  objects.push_back(ShoreJson(_ground->Shore()));
  for (size_t i = 0; i < _file.Waters.size(); i++)
    objects.push_back(WaterJson(_file.Waters[i], _ground->WaterLines()[i], WaterId(static_cast<int>(i))));
  for (const PlacedPiece& piece : _layout->Pieces()) objects.push_back(PieceJson(piece));
  for (const PlacedBush& bush : _layout->Bushes()) objects.push_back(BushJson(bush));
  return "{\"Objects\":[\n" + Joined(objects, ",\n") + "]}\n";
}

std::map<std::string, std::string> ArenaMaker::Files() {
  std::map<std::string, std::string> files;
  files["scenes/" + _name + ".json"] = SceneJson();
  files["scenes/" + _name + ".nav"] = _mesh->Save();
  files["scenes/" + _name + ".ground"] = GroundBytes();
  files["scenes/Biome" + _name + ".bytes"] = BiomeBytes();
  files["maps/" + _name + ".png"] = Picture({.Pixels = 1024, .Markers = false});
  // A set without any marker gets its file too, with an empty list of children.
  for (const auto& [set, count] : _file.Markers) files["objects/" + set + ".json"] = MarkerSetJson(set);
  return files;
}

// Pictures and reports for people

// The colours of neighbouring regions blend into each other.
ArenaMaker::GroundColors ArenaMaker::RegionColorsAt(Vec2 place) const {
  GroundColors colors{{0, 0, 0}, {0, 0, 0}};
  constexpr int samples = 12;
  for (int i = 0; i < samples; i++) {
    // The samples lie on a spiral around the place, which starts at the place itself and ends
    // about 2.1 away. Away from a border they all hit one region, and its colour stays pure.
    float angle = 2.4f * static_cast<float>(i), away = 2.2f * std::sqrt(static_cast<float>(i) / samples);
    Vec2 near = place + Vec2{std::cos(angle), std::sin(angle)} * away;
    const ArenaRegion& region = _file.Regions[static_cast<size_t>(_ground->RegionAt(near))];
    // A running average: the first share is 1 and replaces the black, the next are 1/2, 1/3 and so
    // on. In the end each sample counts for a twelfth.
    colors.Land = Lerp(colors.Land, region.GroundColor, 1.f / static_cast<float>(i + 1));
    colors.Path = Lerp(colors.Path, region.PathColor, 1.f / static_cast<float>(i + 1));
  }
  return colors;
}

Color ArenaMaker::GroundColorAt(Vec2 place) const {
  constexpr Color sea{0.20f, 0.47f, 0.62f}, shallow{0.36f, 0.66f, 0.74f}, sand{0.90f, 0.82f, 0.62f};
  constexpr Color water{0.29f, 0.62f, 0.80f}, ice{0.80f, 0.92f, 0.97f}, bridge{0.62f, 0.44f, 0.28f};
  constexpr Color boards{0.70f, 0.52f, 0.36f}, cave{0.35f, 0.30f, 0.40f};
  float toSea = _ground->ToSea(place);
  // The sea is finished here and turns from shallow to deep within 8 units of the shore.
  if (toSea < 0) return Lerp(shallow, sea, Clamp01(-toSea / 8));
  auto [color, path] = RegionColorsAt(place);
  float shade = 1 + 0.05f * Noise(place, 14, 91);
  // Edges are blended so that they look smooth: the path begins to show at 0.6 outside and is full
  // at 0.6 inside.
  color = Lerp(color, path, Clamp01((0.6f - _ground->ToPath(place)) / 1.2f));
  color = Lerp(color, sand, Clamp01((5 - toSea) / 3));
  float toWater = _ground->ToWater(place);
  if (toWater < 1.2f) {
    bool isIce = _ground->IsIce(place);
    if (!isIce) color = Lerp(color, sand, Clamp01((1.2f - toWater) / 1));
    // The path is asked first, so that a crossing is drawn as a bridge. The change happens between
    // 0.15 before the edge of the water and 0.15 behind it.
    color = Lerp(color,
                 _ground->ToPath(place) < 0 ? bridge
                 : isIce                    ? ice
                                            : water,
                 Clamp01((0.15f - toWater) / 0.3f));
  }
  for (const auto& [floor, inside] : _layout->Floors())
    color = Lerp(color, floor == BiomeType::Cave ? cave : boards, Clamp01(0.5f - inside.DistanceTo(place)));
  return {color.r * shade, color.g * shade, color.b * shade, 1};
}

// Paints from the bottom up: ground, low pieces, bushes, crowns, then the mesh and the markers if
// the view asks for them. A later layer covers the earlier ones.
std::string ArenaMaker::Picture(const View& view) {
  MapPicture picture(view.Middle, view.Width, view.Pixels);
  // The index is the value of BiomeType, so the colours must keep the order of that enum, and a
  // new type needs an entry here.
  static constexpr std::array<Color, 12> biomes{{{0, 0, 0},
                                                 {0.2f, 0.5f, 0.9f},
                                                 {0.7f, 0.9f, 1},
                                                 {1, 1, 1},
                                                 {0.5f, 0.8f, 0.4f},
                                                 {0.3f, 0.25f, 0.35f},
                                                 {0.6f, 0.4f, 0.2f},
                                                 {0.75f, 0.5f, 0.4f},
                                                 {0.1f, 0.5f, 0.1f},
                                                 {0.6f, 0.5f, 0.1f},
                                                 {0, 0.35f, 0.25f},
                                                 {0.9f, 0.8f, 0.4f}}};
  picture.Paint([&](Vec2 place) {
    return view.Biomes ? biomes[static_cast<size_t>(BiomeAt(place).Type)] : GroundColorAt(place);
  });

  constexpr Vec2 shadowWay{0.35f, -0.35f};
  constexpr Color shadow{0.1f, 0.08f, 0.2f, 0.28f};
  auto look = [&](const std::string& piece) {
    auto found = _kit.Map.find(piece);
    // A piece that the kit has no look for is drawn in grey and without a crown.
    return found == _kit.Map.end() ? ArenaMapLook{{0.5f, 0.5f, 0.5f}, 0} : found->second;
  };
  // The shadows of all low pieces come first. In a single pass, the shadow of one piece could fall
  // on top of a neighbour drawn before it.
  for (bool shadows : {true, false}) {
    for (const PlacedPiece& piece : _layout->Pieces()) {
      ArenaMapLook looks = look(piece.Piece);
      // Pieces with a crown are left for later, because their crowns reach over walls and bushes.
      if (looks.Crown > 0) continue;
      for (const Footprint& solid : _measuring->Shapes.Get(piece.Piece).Solid) {
        std::vector<Vec2> outline = solid.Placed(piece.At, piece.Turn, piece.Scale).Outline();
        if (shadows)
          for (Vec2& corner : outline) corner += shadowWay;
        picture.Fill(outline, shadows ? shadow : looks.Color);
      }
    }
  }
  for (const PlacedBush& bush : _layout->Bushes()) {
    Color leaf = look(bush.Look).Color;
    // Shadows, leaves and highlights each have a loop of their own, so that the clumps grow
    // together into one bush without shadows between them.
    for (const Footprint& clump : bush.Clumps)
      picture.Disc(clump.Corners[0] + shadowWay, clump.Radius, shadow);
    for (const Footprint& clump : bush.Clumps) picture.Disc(clump.Corners[0], clump.Radius, leaf);
    for (const Footprint& clump : bush.Clumps)
      picture.Disc(clump.Corners[0] + Vec2{-0.2f, 0.3f}, clump.Radius * 0.6f,
                   Lerp(leaf, {1, 1, 0.7f}, 0.15f));
  }
  for (const PlacedPiece& piece : _layout->Pieces()) {
    ArenaMapLook looks = look(piece.Piece);
    if (looks.Crown <= 0) continue;
    float crown = looks.Crown * piece.Scale;
    picture.Disc(piece.At + shadowWay * 1.6f, crown, shadow);
    picture.Disc(piece.At, crown, looks.Color);
    picture.Disc(piece.At + Vec2{-0.25f, 0.3f} * crown, crown * 0.55f, Lerp(looks.Color, {1, 1, 0.8f}, 0.2f));
  }

  if (view.Mesh) {
    const NavTriangulation& all = _mesh->Triangulation();
    for (size_t i = 0; i < all.Areas.size(); i++)
      for (size_t side = 0; side < 3; side++)
        picture.Line(ToVector2(all.Corner(i, side)), ToVector2(all.Corner(i, (side + 1) % 3)), 0.15f,
                     all.Areas[i] == 0 ? Color{1, 0.2f, 0.6f, 0.7f} : Color{0.1f, 0.1f, 1, 0.7f});
  }
  if (view.Markers) {
    static const std::map<std::string, Color> colors{
        {"PlayerSpawnPoints", {1, 1, 1}},      {"PlaygroundPoints", {1, 1, 1, 0.5f}},
        {"DroppablePoints", {1, 0.85f, 0.1f}}, {"UniqueDroppablePoints", {1, 0.4f, 1}},
        {"BarrelPoints", {0.5f, 0.25f, 0.1f}}, {"DestructiblePoints", {0.9f, 0.6f, 0.3f}},
        {"TrapAreaPoints", {1, 0.1f, 0.1f}},   {"GuardLandingPoints", {0.1f, 0.1f, 0.1f}},
        {"RedZonePoints", {0.9f, 0.2f, 0.2f}}, {"BotLandingPoints", {0, 0, 0, 0}},
    };
    for (const Marker& marker : _markers) {
      auto found = colors.find(marker.Set.starts_with("Onboarding") ? marker.Set.substr(10) : marker.Set);
      Color color = found == colors.end() ? Color{} : found->second;
      // A colour with an alpha of 0 hides a set. This applies to BotLandingPoints, which lie at
      // the same places as the guards' points.
      if (color.a == 0) continue;
      // The larger dark disc below leaves a rim, which keeps light markers visible on light
      // ground.
      picture.Disc(marker.At, 0.9f, {0, 0, 0, color.a});
      picture.Disc(marker.At, 0.65f, color);
      for (int i = 0; marker.Radius > 0 && i < 48; i++) {
        // Each of the 48 lines covers only half of its step, so the radius appears as a dashed
        // circle.
        float a = 2 * Pi * static_cast<float>(i) / 48, b = a + Pi / 48;
        picture.Line(marker.At + Vec2{std::cos(a), std::sin(a)} * marker.Radius,
                     marker.At + Vec2{std::cos(b), std::sin(b)} * marker.Radius, 0.3f, color);
      }
    }
  }
  return picture.Png();
}

// Returns one line for each problem, or an empty text if there is none. Most checks ask whether a
// player can walk or swim from the middle of the map to a place.
std::string ArenaMaker::Faults() {
  std::string faults;
  int count = 0;
  auto tell = [&](const std::string& what, Vec2 at) {
    constexpr int most = 20;
    // After 20 lines the rest is left out, since one mistake in a description can cause a great
    // many.
    if (++count > most) return;
    faults += "arena/" + _name + ".json: " + what + " at [" + Number(at.x) + ", " + Number(at.y) + "]\n";
  };
  std::vector<Vec3> way;
  auto middle = _mesh->NearestPoint({}, 1);
  if (!middle || _layout->ToSolid({}) < 2)
    tell("players and barrels may start in the middle: expected free ground", {});
  auto isReached = [&](Vec2 place, float within) {
    auto near = _mesh->NearestPoint(ToVector3(place), within);
    // A way can end before its goal if the goal is cut off, so its last point has to be close to
    // the goal as well.
    return near && _mesh->FindPath(middle.value_or(Vec3{}), *near, way) && Distance(way.back(), *near) < 0.1f;
  };
  for (const Marker& marker : _markers)
    if (!isReached(marker.At, 1)) tell(marker.Set + ": no way leads here", marker.At);
  for (const PlacedBush& bush : _layout->Bushes())
    if (!isReached(bush.At, 2)) tell("no way leads to the bush", bush.At);
  for (const auto& [floor, inside] : _layout->Floors())
    if (!isReached(inside.Middle(), 1)) tell("no way leads into the house", inside.Middle());
  // Lakes are part of the mesh as a swimming area, so even the middle of one must be reachable.
  for (const ArenaWater& water : _file.Waters)
    if (!isReached(water.Line[0], 2)) tell("no way leads to " + water.Name, water.Line[0]);
  const NavTriangulation& all = _mesh->Triangulation();
  for (size_t i = 0; i < all.Areas.size(); i++) {
    // Tests the centre of each triangle, which finds pockets of ground that are enclosed by solid
    // things and hold no marker.
    Vec2 place = ToVector2(all.Corner(i, 0) + all.Corner(i, 1) + all.Corner(i, 2)) / 3;
    if (!isReached(place, 0.1f)) tell("ground that nobody can leave or enter", place);
  }
  for (Vec2 place : FindDeadEnds(*_mesh, std::min(Edge, _file.Coast + 10)))
    tell("a dead end: one player can hold its only way out", place);
  return faults;
}

// Describes each region by random samples. It draws from the shared generator, so a second call
// gives slightly different numbers, but the markers are already placed and don't change.
std::string ArenaMaker::Report() {
  std::string report = Format("%s: %zu pieces, %zu solid shapes, %zu bushes, %zu triangles to walk on\n",
                              _name.c_str(), _layout->Pieces().size(), _layout->Solids().size(),
                              _layout->Bushes().size(), _mesh->Triangulation().Areas.size());
  std::vector<Vec2> all;
  for (const PlacedPiece& piece : _layout->Pieces()) all.push_back(piece.At);
  for (size_t i = 0; i < _file.Regions.size(); i++) {
    int count = 0, covered = 0, hidden = 0, cells = 0;
    float sight = 0;
    // Ends at 400 walkable samples, or after 40000 tries for a region that is tiny or hardly
    // walkable.
    for (int tries = 0; tries < 40000 && count < 400; tries++) {
      Vec2 place{_random.Range(-Edge, Edge), _random.Range(-Edge, Edge)};
      if (_ground->ToSea(place) < 2 || _ground->RegionAt(place) != static_cast<int>(i)) continue;
      // Counts places that aren't walkable too. The share of bushes refers to this number, while
      // sight and cover refer to the walkable places in count.
      cells++;
      // Lakes and ice have an id as well, so the type must also be one of the bushes, which relies
      // on these coming last in BiomeType.
      hidden += BiomeAt(place).Id > 0 && BiomeAt(place).Type >= BiomeType::BushDefault;
      if (!IsWalkable(place)) continue;
      count++;
      sight += SightFrom(place);
      covered += _layout->ToSolid(place) < 5;
    }
    // Without a walkable sample there is nothing to divide by. Otherwise cells is at least as
    // large as count, so it isn't 0 either.
    if (count == 0) continue;
    report += Format("  %-12s sight %4.1f units, cover within 5 for %2d %%, bushes on %2d %%\n",
                     _file.Regions[i].Name.c_str(), static_cast<double>(sight / static_cast<float>(count)),
                     100 * covered / count, 100 * hidden / cells);
  }
  return report;
}

}  // namespace Skelder
