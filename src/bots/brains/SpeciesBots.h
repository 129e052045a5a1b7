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

// How a bot uses its special, and in which direction.
enum class SpecialUse {
  Press,          // towards the target; the bot then walks to it
  PressAndLetGo,  // along the bot's path
};

struct SpecialHabit {
  SpecialMoment Moment;
  SpecialUse Use;
};

class SpeciesBotController : public PlayerBotController {
protected:
  explicit SpeciesBotController(SpecialHabit habit) : _habit(habit) {}
  bool CheckUseSpecial() override;
  void UseSpecial() override;

  bool IsSpecialReady() const;
  float HealthFraction() const;
  void PressSpecial(Vec2 direction, bool letGo);

private:
  const SpecialHabit _habit;
};

template <SpecialMoment Moment, SpecialUse Use>
class BotOfHabit : public SpeciesBotController {
public:
  BotOfHabit() : SpeciesBotController({Moment, Use}) {}
};

class PandaBotController final : public BotOfHabit<SpecialMoment::WithTarget, SpecialUse::Press> {};
class GorillaBotController final : public BotOfHabit<SpecialMoment::WithTarget, SpecialUse::Press> {};
class PenguinBotController final : public BotOfHabit<SpecialMoment::Always, SpecialUse::PressAndLetGo> {};
class SalamanderBotController final : public BotOfHabit<SpecialMoment::Always, SpecialUse::PressAndLetGo> {};
class LionBotController final : public BotOfHabit<SpecialMoment::OnTheWay, SpecialUse::PressAndLetGo> {};
class KangarooBotController final : public BotOfHabit<SpecialMoment::OnTheWay, SpecialUse::PressAndLetGo> {};
class FoxBotController final : public BotOfHabit<SpecialMoment::OnTheWay, SpecialUse::PressAndLetGo> {};
class ChameleonBotController final
    : public BotOfHabit<SpecialMoment::WhenCornered, SpecialUse::PressAndLetGo> {};

// A giraffe stands still while it uses its special, so it only does so inside the zone.
class GiraffeBotController final : public BotOfHabit<SpecialMoment::WithTarget, SpecialUse::Press> {
protected:
  bool CheckUseSpecial() override { return !IsGoingBack() && SpeciesBotController::CheckUseSpecial(); }
};

// Uses its bite on a target that the bite can kill, or to escape.
class SharkBotController final : public BotOfHabit<SpecialMoment::WithTarget, SpecialUse::Press> {
protected:
  bool CheckUseSpecial() override;
  void UseSpecial() override;
};

// Goes into its shell in danger, and comes out again afterwards.
class TurtleBotController final : public BotOfHabit<SpecialMoment::Always, SpecialUse::PressAndLetGo> {
protected:
  bool CheckUseSpecial() override;
  void UseSpecial() override;

private:
  bool IsInShell() const;
  bool IsInDanger();
};

// Stands where there is something to win, and spares other guards only.
class GuardBotController final : public BotOfHabit<SpecialMoment::OnTheWay, SpecialUse::PressAndLetGo> {
public:
  void SetupWeapon(const GameSkillsConfig& skills, SkillCategory category, SkillRarity rarity);

protected:
  bool IsAValidTarget(const SceneObject& player) const override;
  StickerType ChooseSticker() override;
};

}  // namespace Skelder
