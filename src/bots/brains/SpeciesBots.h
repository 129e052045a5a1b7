#pragma once

#include "bots/brains/PlayerBotController.h"

// The brains of the animals. They differ in when and how they use their specials.
namespace Skelder {

class GameSkillsConfig;

// When a bot uses its special.
enum class SpecialMoment {
  Always,
  WithTarget,   // when it has a target
  OnTheWay,     // when it has far to go, or is in danger
  WhenCornered  // when it has lost health, or stands among strong enemies
};

// In which direction a bot uses its special.
enum class SpecialWay {
  ToTarget,  // the bot also walks to its target
  AlongPath
};

struct SpecialHabit {
  SpecialMoment Moment;
  SpecialWay Way;
};

class SpeciesBotController : public PlayerBotController {
protected:
  explicit SpeciesBotController(SpecialHabit habit) : _habit(habit) {}
  bool CheckUseSpecial() override;
  void UseSpecial() override;

  bool IsSpecialReady() const;
  float HealthFraction() const;
  void PressSpecial(Vec2 direction);

private:
  const SpecialHabit _habit;
};

template <SpecialMoment Moment, SpecialWay Way>
class BotOfHabit : public SpeciesBotController {
public:
  BotOfHabit() : SpeciesBotController({Moment, Way}) {}
};

class PandaBotController final : public BotOfHabit<SpecialMoment::WithTarget, SpecialWay::ToTarget> {};
class GorillaBotController final : public BotOfHabit<SpecialMoment::WithTarget, SpecialWay::ToTarget> {};
class PenguinBotController final : public BotOfHabit<SpecialMoment::Always, SpecialWay::AlongPath> {};
class SalamanderBotController final : public BotOfHabit<SpecialMoment::Always, SpecialWay::AlongPath> {};
class LionBotController final : public BotOfHabit<SpecialMoment::OnTheWay, SpecialWay::AlongPath> {};
class KangarooBotController final : public BotOfHabit<SpecialMoment::OnTheWay, SpecialWay::AlongPath> {};
class FoxBotController final : public BotOfHabit<SpecialMoment::OnTheWay, SpecialWay::AlongPath> {};
class ChameleonBotController final : public BotOfHabit<SpecialMoment::WhenCornered, SpecialWay::AlongPath> {};

// A giraffe stands still while it uses its special, so it only does so inside the zone.
class GiraffeBotController final : public BotOfHabit<SpecialMoment::WithTarget, SpecialWay::ToTarget> {
protected:
  bool CheckUseSpecial() override { return !IsGoingBack() && SpeciesBotController::CheckUseSpecial(); }
};

// Uses its bite on a target that the bite can kill, or to escape.
class SharkBotController final : public BotOfHabit<SpecialMoment::WithTarget, SpecialWay::ToTarget> {
protected:
  bool CheckUseSpecial() override;
  void UseSpecial() override;
};

// Goes into its shell in danger, and comes out again afterwards.
class TurtleBotController final : public BotOfHabit<SpecialMoment::Always, SpecialWay::AlongPath> {
protected:
  bool CheckUseSpecial() override;
  void UseSpecial() override;

private:
  bool IsInShell() const;
};

// Stands where there is something to win, and spares other guards only.
class GuardBotController final : public BotOfHabit<SpecialMoment::OnTheWay, SpecialWay::AlongPath> {
public:
  void SetupWeapon(const GameSkillsConfig& skills, SkillCategory category, SkillRarity rarity);

protected:
  bool IsAValidTarget(const SceneObject& player) const override;
  StickerType ChooseSticker() override;
};

}  // namespace Skelder
