#include "characters/HealthController.h"
#include "engine/canvas/Graphics.h"
#include "engine/view/Animator.h"
#include "engine/view/Ribbon.h"
#include "presentation/Meeting.h"
#include "presentation/ShaderConstants.h"
#include "presentation/effects/EffectHelpers.h"

namespace Skelder {
namespace {

struct PlayersSeenTest : MeetingTest {
  // Returns all that a client draws, without what is clear.
  std::set<std::string> Picture(TestMatch::Participant& client) {
    std::set<std::string> names;
    client.TheWorld.Service<Stage>().Render();
    for (const auto& thing : Screens[&client.TheWorld].View.Shots["Camera"])
      if (thing.Own.Float(ShaderConstants::Transparency, 1) > 0 &&
          thing.Own.GetColor(ShaderConstants::Color, {1, 1, 1, 1}).a > 0)
        names.insert(thing.Name);
    return names;
  }
  // Returns the panel above an animal, or null.
  SceneObject* Panel(TestMatch::Participant& client, const std::string& name) {
    for (auto* panel : client.TheWorld.FindAll<PlayerUIRenderer>())
      if (panel->GetObject().Find("Name")->Get<Text>()->Value == name) return &panel->GetObject();
    return nullptr;
  }
};

TEST_F(PlayersSeenTest, WhatHappensToAnAnimalIsSeenNearby) {
  auto& fox = Join("fox", "cat", {0, 0, 0});
  SceneObject& cat = Meet(fox, "cat");
  using Player = PlayerRendererController;
  struct Event {
    const char* What;
    std::function<void(Player&)> Happens;
    std::set<std::string> Signs;
    bool IsSeenInBush = false;
  };
  const auto isHit = [](int32_t damage, bool isCold = false) {
    return [=](Player& player) {
      player.OnReceiveHit({.Damage = damage, .Direction = {1, 0, 0}, .HasSlow = isCold});
    };
  };
  const auto begins = [](const char* special, float duration = 1) {
    return [=](Player& player) { player.StartSpecial(SpecialProperties(special, duration)); };
  };
  const auto walks = [](BiomeType from, BiomeType to) {
    return [=](Player& player) { player.OnBiomeChange(from, to); };
  };
  const auto steps = [](Player& player) { player.Renderer()->Character().AnimationEvents()("StepLeft"); };
  using enum BiomeType;
  using enum ChangeHealthOrigin;
  const std::vector<Event> events{
      {"is scratched", isHit(1), {"Flash", "HitLight"}, true},
      {"is struck hard", isHit(5000), {"Flash", "HitStrong"}, true},
      {"freezes", isHit(1, true), {"Flash", "HitLight", "Frost"}, true},
      {"drinks a potion", [](Player& p) { p.OnHealed(HealConsumable); }, {"Heal"}},
      {"walks", steps, {"Dust"}},
      {"dashes", [](Player& p) { p.OnForceAdded(MovementForceType::Dash); }, {"Dash"}},
      {"is pushed", [](Player& p) { p.OnForceAdded(MovementForceType::KnockBack); }, {}},
      {"charges", [](Player& p) { p.StartEffect(EffectType::Dash, 1); }, {"Dash"}},
      {"lunges", [](Player& p) { p.OnStartMeleeAttack(); }, {"Dash"}},
      {"bites", begins("DashLifeSteal"), {"Dash"}},
      {"jumps", begins("DoubleDash"), {}},
      {"begins to fade", begins("Invisibility"), {}},
      {"has faded", begins("Invisibility", 0.01f), {"Dash"}},
      {"is there again", [](Player& p) { p.StopSpecial(SpecialProperties("Invisibility")); }, {"Dash"}},
      {"enters a bush", walks(GrassDefault, BushDefault), {"Leaves"}},
      {"stays in bushes", walks(BushDefault, BushJungle), {}},
      {"leaves a bush", walks(BushJungle, Snow), {"Leaves"}},
      {"shoots",
       [](Player& p) { p.OnPlayerShot(SkillCategory::Gun, SkillSubCategory::GunPist, 9, 1); },
       {"Flash", "muzzle_plain"},
       true}};
  for (const bool isInBush : {false, true}) {
    if (isInBush)
      cat.Get<VisibilityController>()->InjectConfiguration({.Id = 1, .Type = VisibilityType::Grass});
    Match.Steps(15);
    const std::set<std::string> before = Picture(fox);
    for (const Event& event : events) {
      event.Happens(*cat.Get<Player>());
      std::set<std::string> signs;
      for (int i = 0; i < 3; i++) {
        Match.Steps(1);
        for (const std::string& name : Picture(fox))
          if (!before.contains(name)) signs.insert(name);
      }
      EXPECT_EQ(signs, isInBush && !event.IsSeenInBush ? std::set<std::string>() : event.Signs)
          << "when the animal " << event.What << (isInBush ? " in a bush" : "");
      for (auto* passing : fox.TheWorld.FindAll<Destructor>()) fox.TheWorld.Destroy(&passing->GetObject());
      cat.EachInChildren<ParticleSystem>([](ParticleSystem& effect) { effect.Clear(false); });
    }
  }
  cat.Get<VisibilityController>()->RemoveConfiguration(1);
  cat.Get<Player>()->OnBiomeChange(BushDefault, GrassDefault);
  Match.Steps(10);
  EXPECT_TRUE(Picture(fox).contains("Leaves")) << "it comes out of the bush";
  const SceneObject& child = Meet(fox, "kangaroochild");
  Match.Steps(60);
  child.Get<Player>()->OnStartMeleeAttack();
  Match.Steps(3);
  EXPECT_FALSE(Picture(fox).contains("Dash")) << "a kangaroo's child raises no dust when it strikes";
}

TEST_F(PlayersSeenTest, APanelTellsWhoItIsAndWhoseKillItWas) {
  auto& fox = Join("fox", "cat", {0, 0, 0});
  SceneObject& cat = Meet(fox, "cat");
  Meet(fox, "guard");
  Match.Steps(15);
  SceneObject* person = Panel(fox, "Name of cat");
  SceneObject* guard = Panel(fox, "char_guard");
  ASSERT_TRUE(person && guard) << "a guard is called a guard";
  EXPECT_EQ(person->Find("Bar/LevelBg/Level")->Get<Text>()->Value, "2") << "the first level is 0";
  EXPECT_TRUE(person->Find("Bar/LevelBg/Level")->IsActiveInHierarchy());
  EXPECT_FALSE(person->Find("Bar/LevelBg/GuardBadge")->IsActiveInHierarchy());
  EXPECT_FALSE(guard->Find("Bar/LevelBg/Level")->IsActiveInHierarchy());
  EXPECT_TRUE(guard->Find("Bar/LevelBg/GuardBadge")->IsActiveInHierarchy());
  cat.Get<VisibilityController>()->InjectConfiguration({.Id = 1, .Type = VisibilityType::Grass});
  Match.Steps(15);
  EXPECT_FALSE(person->IsActive());
  cat.Get<PlayerRendererController>()->OnDied(fox.Player());
  Match.Steps(2);
  EXPECT_TRUE(person->Find("Kill")->IsActiveInHierarchy()) << "even if the animal has hidden";
  EXPECT_EQ(person->Get<AlphaGroup>()->Alpha, 1);
  EXPECT_EQ(person->Find("Kill/KillText")->Get<Text>()->Value, "+1 kill");
  EXPECT_FALSE(person->Find("Bar")->IsActiveInHierarchy()) << "it would cover the sign";
  Match.Seconds(4.5);
  EXPECT_FALSE(person->IsActive()) << "the sign has done its work";
}

TEST_F(PlayersSeenTest, ALungeKeepsItsWeaponAndItsDirectionUntilItsEnd) {
  auto& fox = Join("fox", "cat", {0, 0, 0});
  SceneObject& cat = Meet(fox, "cat");
  auto& shown = *cat.Get<PlayerRendererController>();
  const CharacterRenderer& animal = shown.Renderer()->Character();
  const auto take = [&](InventorySlotType slot, SkillCategory weapon) {
    const SkillProfile skill =
        *Match.Config->SkillsConfig.GetFirstSubCategorySkillObject(weapon).GetSkillProfile(SkillRarity::Rare);
    shown.UpdateWeapon(slot, &skill, false);
    return skill;
  };
  const auto looksAside = [&] {
    shown.ForceAimRotation({1, 0});
    Match.Steps(11);
    return Dot(animal.GetObject().Forward(), {1, 0, 0}) > 0.5f;
  };
  using enum InventorySlotType;
  for (const bool shootsAtOnce : {false, true}) {
    take(FirstWeapon, SkillCategory::Spear);
    EXPECT_EQ(animal.Weapon().Pose, WeaponPose::ThrowSpear);
    shown.LockWeaponChange();
    shown.LockAllRotationsChange();
    const SkillProfile gun = take(ThirdWeapon, SkillCategory::Gun);
    EXPECT_EQ(animal.Weapon().Slot, FirstWeapon);
    EXPECT_FALSE(looksAside());
    if (shootsAtOnce) {
      shown.OnPlayerShot(gun.Category(), gun.SubCategory(), 1, 1);
    } else {
      shown.UnlockWeaponChange();
      shown.UnlockAllRotationChange();
    }
    EXPECT_EQ(animal.Weapon().Slot, ThirdWeapon);
    EXPECT_EQ(animal.Weapon().Pose, WeaponPose::Shoot);
    EXPECT_TRUE(looksAside());
    Match.Steps(40);
    EXPECT_GT(Dot(animal.GetObject().Forward(), cat.Forward()), 0.9f) << "it looks ahead again";
    take(SecondWeapon, SkillCategory::Bomb);
    EXPECT_EQ(animal.Weapon().Pose, WeaponPose::ThrowBomb);
  }
}

TEST_F(PlayersSeenTest, WhatAnAnimalDoesChangesItsPoseOrItsPanel) {
  auto& fox = Join("fox", "cat", {0, 0, 0});
  SceneObject& cat = Meet(fox, "cat");
  auto& shown = *cat.Get<PlayerRendererController>();
  const auto& animator = *shown.Renderer()->Character().Get<Animator>();
  const auto pose = [&](const char* layer) { return animator.StateOf(animator.LayerIndex(layer)); };
  const SkillProfile gun = *Match.Config->SkillsConfig.GetFirstSubCategorySkillObject(SkillCategory::Gun)
                                .GetSkillProfile(SkillRarity::Rare);
  Match.Steps(15);
  const std::string before = pose("Aiming");
  for (int i = 0; i < 12; i++) {
    shown.UpdateAimRotation(gun, {1, 0});
    Match.Steps(1);
  }
  EXPECT_NE(pose("Aiming"), before) << "others can flee";
  Match.Steps(20);  // others only hear of an aim that has changed
  EXPECT_GT(shown.Renderer()->Character().GetObject().Forward().x, 0.5f) << "it looks where it aims";
  shown.CancelDynamicAim();
  Match.Steps(1);
  EXPECT_EQ(pose("Aiming"), before);

  const std::string waits = pose("Shooting");
  for (const bool lunges : {false, true}) {
    shown.UpdateWeapon(InventorySlotType::ThirdWeapon, &gun, false);
    lunges ? shown.OnStartMeleeAttack() : shown.OnPlayerShot(gun.Category(), gun.SubCategory(), 1, 1);
    Match.Steps(1);
    EXPECT_NE(pose("Shooting"), waits) << (lunges ? "it lunges" : "it shoots");
    Match.Steps(60);
    EXPECT_EQ(pose("Shooting"), waits);
  }
  shown.StartEffect(EffectType::Stun, 0.5f);
  Match.Steps(2);
  EXPECT_NE(shown.Renderer()->Character().GetObject().LocalPosition(), Vec3())
      << "it shakes, because it can't flee";
  Match.Steps(40);

  const std::string stands = pose("Base");
  shown.OnStartMoving();
  Match.Steps(20);
  EXPECT_NE(pose("Base"), stands);
  shown.OnStopMoving();
  Match.Steps(20);
  EXPECT_EQ(pose("Base"), stands) << "it would walk on the spot";

  shown.SetAnimationSpeed(0.5f);
  EXPECT_FLOAT_EQ(animator.Speed, 0.5f) << "it is slow";

  const auto lines = [&] {
    const auto all = fox.TheWorld.FindAll<LineRenderer>();
    return std::ranges::count_if(all, [](const LineRenderer* line) { return line->IsActiveAndEnabled(); });
  };
  shown.ShowHint(gun, ChameleonTongueHintProperties({1, 0}, 5));
  EXPECT_EQ(lines(), 1);
  shown.HideHint(SkillCategory::Special, SkillSubCategory::WideRange);
  EXPECT_EQ(lines(), 1) << "another special has ended";
  shown.HideHint(SkillCategory::Special, SkillSubCategory::Invisibility);
  EXPECT_EQ(lines(), 0) << "the tongue is back";
  shown.OnSetLocalVisibility(false);
  shown.ShowHint(gun, ChameleonTongueHintProperties({1, 0}, 5));
  shown.OnSetLocalVisibility(true);
  EXPECT_EQ(lines(), 0) << "nobody tells a player who is far away when an aim ends";

  ASSERT_TRUE(Panel(fox, "Name of cat"));
  shown.OnPlayerWin();
  Match.Steps(2);
  EXPECT_FALSE(Panel(fox, "Name of cat")) << "the match is over";

  EXPECT_EQ(Seen(fox, Match.PlayerOf(fox)), 1);
  fox.Player()->Get<VisibilityController>()->InjectConfiguration({.Id = 1, .Type = VisibilityType::Barrel});
  Match.Steps(15);
  EXPECT_EQ(Shown(fox, Match.PlayerOf(fox)).Opacity(), 0) << "it would stick out of its barrel";
}

TEST_F(PlayersSeenTest, AKangaroosChildHasItsMothersColors) {
  auto& roo = Join("roo", "kangaroo", {0, 0, 0});
  Meet(roo, "cat");
  const auto colorOf = [&](const std::string& name) {
    SceneObject* panel = Panel(roo, name);
    return panel ? testing::PrintToString(panel->Find("Bar/Health")->Get<Image>()->Color) : "";
  };
  // The first child comes half a minute after the start.
  Match.Referee().StartImmediately();
  for (int i = 0; i < 30 && !Panel(roo, "char_kangaroochild"); i++) {
    Match.Time.Seconds += 8;
    Match.Steps(6);
  }
  EXPECT_EQ(colorOf("char_kangaroochild"), colorOf("Name of roo"));
  EXPECT_NE(colorOf("char_kangaroochild"), colorOf("Name of cat"));
}

}  // namespace
}  // namespace Skelder
