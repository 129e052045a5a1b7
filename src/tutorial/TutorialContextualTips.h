/*
 * Declares the tips that content can define and the list that holds them. The base class keeps
 * what the tips share: the text, the priority, the limit on showings and the sheet of the current
 * showing. A derived class adds a condition and, if needed, its own fields and a regular update.
 * Setup comes first, then IsReadyToShow can be asked repeatedly; StartTip opens a showing,
 * OnFixedUpdate runs during it, and EndTip closes it.
 */
#pragma once

#include <limits>
#include <memory>
#include <vector>

#include "core/BiomeMap.h"
#include "tutorial/TutorialScreen.h"

namespace Skelder {

class DroppableController;

// A tip for one situation, from config/TutorialContextualTips.json. Each match reads its tips anew.
class BaseTutorialContextualTip {
public:
  // Virtual because the list owns its tips through pointers to this base.
  virtual ~BaseTutorialContextualTip() = default;

  // Keeps only a pointer, so the screen must stay at the same address for as long as the tip uses
  // it.
  void Setup(TutorialScreen& screen) { _screen = &screen; }
  bool IsReadyToShow() const {
    // The limit is tested first, so a used-up tip doesn't evaluate its condition any more. With a
    // maximum of 2, the tip is ready after one showing but not after two. Without
    // HasMaxAmountOfTips the number is ignored.
    return !(_hasMaxAmountOfTips && _maxAmountOfTips <= static_cast<float>(_showedTips)) && IsAvailable();
  }
  void StartTip();
  // Called about every 0.3 seconds while the tip is active.
  virtual void OnFixedUpdate() {}
  void EndTip();

  const SteeringText& Message() const { return _message; }
  int32_t Priority() const { return _priority; }
  float HideDelay(float usual) const { return _hasHideDialogCustomDelay ? _hideDialogCustomDelay : usual; }

protected:
  virtual bool IsAvailable() const = 0;
  TutorialScreen& Screen() const { return *_screen; }
  // Valid only between StartTip and EndTip, since it dereferences the sheet unchecked.
  SceneObject& Sheet() const { return *_sheet; }
  template <class T>
  const T& Player() const {
    // Needs a player in the match who has this component. The ruler ensures the first by checking
    // HasBegun before it asks a tip.
    return _screen->OfPlayer<T>();
  }

private:
  TutorialScreen* _screen = nullptr;
  Ref<SceneObject> _sheet;  // exists while the tip is active
  // Counts within one match, as the tips are read anew for the next.
  int _showedTips = 0;

  // Set by the content.
  SteeringText _message;
  bool _hasMaxAmountOfTips = false, _hasHideDialogCustomDelay = false;
  float _maxAmountOfTips = 0, _hideDialogCustomDelay = 2;
  int32_t _priority = 0;  // the tip with the highest priority is shown

public:
  // Connects the names in the content with the members. The list must stand below them, because
  // the initializer of a static member can name only what the class has already declared. Derived
  // classes extend this list with FieldListWith, so each kind accepts the common fields too.
  static constexpr auto Fields =
      FieldList(Field("Message", &BaseTutorialContextualTip::_message),
                Field("HasMaxAmountOfTips", &BaseTutorialContextualTip::_hasMaxAmountOfTips),
                Field("MaxAmountOfTips", &BaseTutorialContextualTip::_maxAmountOfTips),
                Field("HasHideDialogCustomDelay", &BaseTutorialContextualTip::_hasHideDialogCustomDelay),
                Field("HideDialogCustomDelay", &BaseTutorialContextualTip::_hideDialogCustomDelay),
                Field("Priority", &BaseTutorialContextualTip::_priority));
};

class InitialTutorialContextualTip final : public BaseTutorialContextualTip {
  // Fits at any time, so without a maximum this tip stays a candidate for the whole match.
  bool IsAvailable() const override { return true; }
};

// Fits while the player has fewer weapons than weapon slots, whether or not a weapon is near. If a
// usable one is near, CollectWeaponsTutorialContextualTip fits as well, and the priorities decide
// between them.
class SearchWeaponsTutorialContextualTip final : public BaseTutorialContextualTip {
  bool IsAvailable() const override;
};

// Points to weapons that the player can use.
class CollectWeaponsTutorialContextualTip final : public BaseTutorialContextualTip {
public:
  void OnFixedUpdate() override;

private:
  bool IsAvailable() const override;
  bool IsValid(const DroppableController& item) const;
  std::vector<SceneObject*> UsableWeapons() const;

  float _distance = 20;
  // Each weapon with its arrow. Both are held as Ref because either can be destroyed between two
  // updates, for example when the weapon is picked up.
  std::vector<std::pair<Ref<SceneObject>, Ref<PointerView>>> _pointers;

public:
  static constexpr auto Fields = FieldListWith(
      BaseTutorialContextualTip::Fields, Field("Distance", &CollectWeaponsTutorialContextualTip::_distance));
};

class LowHealthTutorialContextualTip final : public BaseTutorialContextualTip {
  bool IsAvailable() const override;
  float _healthPercent = 0.45f;  // as a fraction

public:
  static constexpr auto Fields =
      FieldListWith(BaseTutorialContextualTip::Fields,
                    Field("HealthPercent", &LowHealthTutorialContextualTip::_healthPercent));
};

class KeepAwayRedzoneTutorialContextualTip final : public BaseTutorialContextualTip {
  bool IsAvailable() const override;
  float _distance = 3;  // from the edge of the zone

public:
  static constexpr auto Fields = FieldListWith(
      BaseTutorialContextualTip::Fields, Field("Distance", &KeepAwayRedzoneTutorialContextualTip::_distance));
};

class GuardsCloserTutorialContextualTip final : public BaseTutorialContextualTip {
  bool IsAvailable() const override;
  float _distance = 20;

public:
  static constexpr auto Fields = FieldListWith(
      BaseTutorialContextualTip::Fields, Field("Distance", &GuardsCloserTutorialContextualTip::_distance));
};

class OnBiomeTutorialContextualTip final : public BaseTutorialContextualTip {
  bool IsAvailable() const override;
  bool _isBush = false;  // true means any bush, and the list is ignored
  std::vector<BiomeType> _biomes;

public:
  static constexpr auto Fields = FieldListWith(BaseTutorialContextualTip::Fields,
                                               Field("IsBush", &OnBiomeTutorialContextualTip::_isBush),
                                               Field("Biomes", &OnBiomeTutorialContextualTip::_biomes));
};

class PlayersLeftTutorialContextualTip final : public BaseTutorialContextualTip {
  bool IsAvailable() const override;
  // The highest number of players and guards together at which the tip fits.
  int32_t _playersLeft = 0;

public:
  static constexpr auto Fields =
      FieldListWith(BaseTutorialContextualTip::Fields,
                    Field("PlayersLeft", &PlayersLeftTutorialContextualTip::_playersLeft));
};

// All tips of a match, in the order of the file.
struct TutorialContextualTips {
  // Applies to tips that don't set HasHideDialogCustomDelay.
  float HideDialogDelay = 2;  // seconds
  // The ruler refers to tips by their index here, so the order must not change after its Setup.
  std::vector<std::unique_ptr<BaseTutorialContextualTip>> Tips;
  // Throws ContentError.
  static TutorialContextualTips Read(const GameConfig& config);
};

}  // namespace Skelder
