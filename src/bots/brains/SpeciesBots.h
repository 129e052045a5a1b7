#pragma once

#include "bots/brains/PlayerBotController.h"

// One brain for each animal. They differ in when and how they use their specials.
namespace Skelder {

class GameSkillsConfig;

// When the special is worth it
enum class SpecialMoment {
  Always,
  WithTarget,   // there is somebody to use it on
  OnTheWay,     // far to go, or in danger
  WhenCornered  // hurt, or among strong enemies
};

// Where it goes to, and with which inputs
enum class SpecialUse {
  Press,          // towards the target, which the bot then walks to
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

// Stands still while it looks out, so it does so inside the zone only.
class GiraffeBotController final : public BotOfHabit<SpecialMoment::WithTarget, SpecialUse::Press> {
protected:
  bool CheckUseSpecial() override { return !IsGoingBack() && SpeciesBotController::CheckUseSpecial(); }
};

// Bites its way to a target that it can finish, or saves itself.
class SharkBotController final : public BotOfHabit<SpecialMoment::WithTarget, SpecialUse::Press> {
protected:
  bool CheckUseSpecial() override;
  void UseSpecial() override;
};

// Goes into its shell when it is in danger, and comes out again.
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
