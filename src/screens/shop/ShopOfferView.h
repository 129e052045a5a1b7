#pragma once

#include "core/CharactersConfigObject.h"
#include "screens/lobby/Character3dView.h"
#include "screens/shop/ShopCellView.h"
#include "services/DateTime.h"
#include "ui/Buttons.h"

namespace Skelder {

// A clock whose hand moves by a quarter in each second.
class ClockBannerView final : public BoundComponent {
public:
  bool Animated() const { return _animated; }
  void SetAnimated(bool animated);

protected:
  void Bind(Elements& elements) override { elements.Find("Pointer", _pointer); }
  void OnEnable() override;
  void OnDisable() override { _animation.Kill(); }

private:
  void Tick();

  Ref<SceneObject> _pointer;
  bool _animated = true;
  Tween _animation;

public:
  static constexpr auto Fields = FieldList(Field("Animated", &ClockBannerView::_animated));
};

// "objects/ui/ShopOffer.json": the main offer of the shop, with the time that is left.
class ShopOfferView final : public BoundComponent, public IFrameObserver {
public:
  struct Context {
    const MetagameItemDataMap& Items;
    const CharactersConfigObject& Characters;
    const MetagameConfigCollection& Config;
    const MetagameCacheCollection& Caches;
  };
  // Without an offer, or when it has ended, the banner says that there will be new ones.
  void Setup(const std::optional<MetagameOffer>& offer, const Context& context);
  std::function<void()> OnClick;

  void OnFrame() override;

protected:
  void Bind(Elements& elements) override;
  void Bound() override;

private:
  void ShowPlaceholder(bool isShown);
  void SetupPrice(const ShopProduct& product, const Context& context);
  void SetupRewards(const ShopProduct& product, const Context& context);
  void SetupReward(const Reward& reward, const MetagameItemDataMap& items, RewardItemView& view);
  void SetupCharacterPoints(const Reward& reward, const Context& context);
  void SetupItem(const Reward& reward, const Context& context);

  Ref<Text> _priceText, _timerText, _titleText, _valueText, _newCharacterName;
  Ref<Image> _priceImage;
  Ref<GlobalButton> _offerButton;
  Ref<SceneObject> _offerPanel, _disabledPanel, _placeholderPanel, _doubleRewardsPanel,
      _newCharacterContainer;
  Ref<RewardItemView> _firstReward, _secondReward, _characterPoints, _item, _single;
  Ref<Character3dView> _newCharacter;
  std::optional<DateTime> _expiration;
};

}  // namespace Skelder
