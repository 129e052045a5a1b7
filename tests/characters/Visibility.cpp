#include "characters/Visibility.h"

#include <gtest/gtest.h>

namespace Skelder {
namespace {

using enum VisibilityStatus;
using enum VisibilityRelation;

constexpr VisibilityConfig Bush{1, VisibilityType::Grass, true, true, false};
constexpr VisibilityConfig DenseBush{2, VisibilityType::Grass, false, true, true};
constexpr VisibilityConfig House{3, VisibilityType::House, true, false, false};
constexpr VisibilityConfig Invisibility{4, VisibilityType::InvisibilitySpecial, false, false, false};

HidingPlaces In(std::initializer_list<VisibilityConfig> configs) {
  HidingPlaces places;
  for (const VisibilityConfig& config : configs) places.Inject(config, false);
  return places;
}

VisibilitySubject Subject(const HidingPlaces& places, float x = 0) {
  VisibilitySubject subject{.Position = {x, 0, 0}, .Places = &places, .IsPlayer = true};
  subject.Radius.fill(2);
  return subject;
}

TEST(VisibilityTest, HidingPlacesHideFromWhoIsOutside) {
  struct Case {
    std::string_view What;
    std::initializer_list<VisibilityConfig> Target, Observer;
    float Distance;
    VisibilityRelation Relation;
    VisibilityStatus Expected;
  };
  const Case cases[] = {
      {"in the open", {}, {}, 5, Stranger, Visible},
      {"in a bush", {Bush}, {}, 1, Stranger, Invisibile},
      {"in the same bush", {Bush}, {Bush}, 5, Stranger, Visible},
      {"in another bush", {Bush}, {DenseBush}, 5, Stranger, Invisibile},
      {"near in the same dense bush", {DenseBush}, {DenseBush}, 1, Stranger, Visible},
      {"far in the same dense bush", {DenseBush}, {DenseBush}, 3, Stranger, Invisibile},
      {"a place that hides among one that doesn't", {Bush, House}, {Bush}, 1, Stranger, Invisibile},
      {"a team-mate in a bush", {Bush}, {}, 5, Teammate, PartiallyVisible},
      {"a team-mate in a house", {House}, {}, 5, Teammate, Visible},
      {"invisible and near", {Invisibility}, {}, 1, Stranger, PartiallyVisible},
      {"invisible and far", {Invisibility}, {}, 3, Stranger, Invisibile},
      {"itself in a dense bush", {DenseBush}, {DenseBush}, 0, Itself, Invisibile},
  };
  for (const Case& c : cases) {
    HidingPlaces target = In(c.Target), observer = In(c.Observer);
    VisibilityAnswer answer =
        IsVisible(Subject(target), Subject(observer, c.Distance), c.Relation, Tick(1000));
    EXPECT_EQ(answer.Status, c.Expected) << c.What;
  }
}

TEST(VisibilityTest, ActionsAndForceReveal) {
  HidingPlaces bush = In({Bush}), open;
  VisibilitySubject target = Subject(bush), observer = Subject(open, 5);
  target.LastAction = Tick(100);
  EXPECT_EQ(IsVisible(target, observer, Stranger, Tick(159)).Status, Visible);
  EXPECT_EQ(IsVisible(target, observer, Stranger, Tick(160)).Status, Invisibile);
  target.ForceVisibility = true;
  EXPECT_EQ(IsVisible(target, observer, Stranger, Tick(160)).Status, Visible);
  EXPECT_EQ(IsVisible(target, observer, Teammate, Tick(160)).Status, Visible);
}

TEST(VisibilityTest, SpecialSights) {
  SpecialVisibilityConfig giraffe{{VisibilityType::Grass}, SpecialVisibilitySource::Giraffe};
  SpecialVisibilityConfig shark{{VisibilityType::Grass}, SpecialVisibilitySource::Shark, 50};
  HidingPlaces bush = In({Bush}), both = In({Bush, House}), open;
  VisibilitySubject observer = Subject(open, 33);
  observer.Special = &giraffe;
  observer.IsAGiraffe = true;
  EXPECT_EQ(IsVisible(Subject(bush), observer, Stranger, Tick(1000)).Status, Invisibile);
  observer.AdditionalRange = 5;
  VisibilityAnswer byGiraffe{Visible, SpecialVisibilitySource::Giraffe};
  EXPECT_EQ(IsVisible(Subject(bush), observer, Stranger, Tick(1000)), byGiraffe);
  EXPECT_EQ(IsVisible(Subject(both), observer, Stranger, Tick(1000)).Status, Invisibile);

  VisibilitySubject wounded = Subject(bush);
  wounded.Health = 50;
  observer = Subject(open, 19);
  observer.Special = &shark;
  EXPECT_EQ(IsVisible(wounded, observer, Stranger, Tick(1000)).Status, Invisibile);
  observer.IsPlayer = false;
  VisibilityAnswer byShark{Visible, SpecialVisibilitySource::Shark};
  EXPECT_EQ(IsVisible(wounded, observer, Stranger, Tick(1000)), byShark);
  wounded.Health = 51;
  EXPECT_EQ(IsVisible(wounded, observer, Stranger, Tick(1000)).Status, Invisibile);
}

TEST(HidingPlacesTest, CountEntriesAndRefusals) {
  HidingPlaces places;
  places.Inject(Bush, true);
  EXPECT_FALSE(places.HasAnyType());
  for (int i = 0; i < 3; i++) places.Inject(Bush, false);
  places.Inject({9, VisibilityType::Grass}, false);
  EXPECT_EQ(places.QuantityOfConfigurations(VisibilityType::Grass), 2);
  places.Remove(9), places.Remove(Bush.Id), places.Remove(Bush.Id);
  EXPECT_TRUE(places.HasConfig(Bush.Id) && places.HasType(VisibilityType::Grass));
  places.Remove(Bush.Id), places.Remove(Bush.Id);
  EXPECT_FALSE(places.HasAnyType());
}

}  // namespace
}  // namespace Skelder
