#include "screens/shop/ShopOfferView.h"

#include "engine/World.h"
#include "metagame/MetagameUtil.h"
#include "services/AppDateTime.h"
#include "ui/LocalizedText.h"

namespace Skelder {

// Clock

void ClockBannerView::SetAnimated(bool animated) {
  if (std::exchange(_animated, animated) == animated) return;
  animated ? Tick() : _animation.Kill();
}

void ClockBannerView::OnEnable() {
  if (_animated) Tick();
}

void ClockBannerView::Tick() {
  constexpr float quarter = -90;
  const Quat from = _pointer->LocalRotation();
  auto ticks = NewSequence(*_pointer);
  ticks
      .Append(NewTween(*_pointer, 0.35,
                       [this, from](float share) {
                         _pointer->SetLocalRotation(from * Quat::Euler({0, 0, quarter * share}));
                       })
                  .SetEase(Ease::OutBack))
      .AppendInterval(0.65)
      .AppendCallback([this] { Tick(); });
  _animation = ticks;
}

// Banner

void ShopOfferView::Bind(Elements& elements) {
  elements.Find("Price", _priceText);
  elements.Find("PriceCurrency", _priceImage);
  elements.Find("TimeLeft", _timerText);
  elements.Find("OfferTitle", _titleText);
  elements.Find("Value", _valueText);
  elements.Find("OfferButton", _offerButton);
  elements.Find("OfferPanel", _offerPanel);
  elements.Find("DisabledPanel", _disabledPanel);
  elements.Find("PlaceholderPanel", _placeholderPanel);
  elements.Find("DoubleRewards", _doubleRewardsPanel);
  elements.Find("FirstReward", _firstReward);
  elements.Find("SecondReward", _secondReward);
  elements.Find("CharacterPoints", _characterPoints);
  elements.Find("ItemReward", _item);
  elements.Find("SingleReward", _single);
  elements.Find("NewCharacterContainer", _newCharacterContainer);
  elements.Find("NewCharacter", _newCharacter);
  elements.Find("NewCharacterName", _newCharacterName);
}

void ShopOfferView::Bound() {
  _offerButton->OnClick().ConnectForever([this] {
    Ref<ShopOfferView> self = this;
    if (OnClick) OnClick();
    constexpr float punch = -1.f / 30;
    if (self) PunchScale(GetObject(), {punch, punch, punch}, 0.3, 10, 1).SetEase(Ease::InOutElastic);
  });
}

void ShopOfferView::ShowPlaceholder(bool isShown) {
  _placeholderPanel->SetActive(isShown);
  _offerPanel->SetActive(!isShown);
}

void ShopOfferView::Setup(const std::optional<MetagameOffer>& offer, const Context& context) {
  _expiration.reset();
  ShowPlaceholder(!offer);
  if (!offer) return;
  const ShopProduct& product = offer->OfferProduct;
  SetupPrice(product, context);
  _disabledPanel->SetActive(product.IsOfferBought);
  _titleText->Value = LocalizedIfKnown(GetWorld(), offer->ItemKey());
  _valueText->Value = "X" + std::to_string(offer->Value);
  SetupRewards(product, context);
  _expiration = offer->ExpirationDate;
  OnFrame();
}

void ShopOfferView::SetupPrice(const ShopProduct& product, const Context& context) {
  _priceText->Value =
      context.Caches.ShopCache->GetProductCostFormatted(product, GetWorld().Service<LocalizationManager>());
  _priceImage->Sprite = context.Items.GetItemSprite(product.CurrencyAssetKey());
  _priceImage->GetObject().SetActive(!_priceImage->Sprite.empty());
}

void ShopOfferView::SetupReward(const Reward& reward, const MetagameItemDataMap& items,
                                RewardItemView& view) {
  view.GetObject().SetActive(true);
  view.SetupReward(items, reward);
}

void ShopOfferView::SetupRewards(const ShopProduct& product, const Context& context) {
  const Rewards& rewards = product.Rewards;
  const MetagameItemData* item = rewards.size() == 1 ? FindItemData(context.Items, rewards[0]) : nullptr;
  const MetagameItemType type = item ? item->ItemType : MetagameItemType::Other;
  const CharacterObject* newCharacter =
      type == MetagameItemType::Char && !context.Caches.InventoryCache->HasCharacter(rewards[0].Type)
          ? context.Characters.GetCharacterByKey(rewards[0].Type)
          : nullptr;
  _newCharacterContainer->SetActive(newCharacter != nullptr);
  _doubleRewardsPanel->SetActive(rewards.size() > 1);
  for (const auto& view : {_characterPoints, _item, _single}) view->GetObject().SetActive(false);
  if (rewards.empty()) return;

  if (newCharacter) {
    _newCharacterName->Value = Localized(GetWorld(), newCharacter->Name);
    _newCharacter->Setup(*newCharacter, {});  // a character that is shown already doesn't speak again
  } else if (rewards.size() > 1) {
    SetupReward(rewards[0], context.Items, *_firstReward);
    SetupReward(rewards[1], context.Items, *_secondReward);
  } else if (type == MetagameItemType::Char) {
    SetupCharacterPoints(rewards[0], context);
  } else if (type == MetagameItemType::Item) {
    SetupItem(rewards[0], context);
  } else {
    SetupReward(rewards[0], context.Items, *_single);
  }
}

void ShopOfferView::SetupCharacterPoints(const Reward& reward, const Context& context) {
  SetupReward(reward, context.Items, *_characterPoints);
  const UpgradeProgress progress =
      CharacterProgress(reward.Type, *context.Caches.InventoryCache, context.Config.CharacterConfig);
  _characterPoints->SetupUpgradeBar(true, progress.Value, progress.Total);
}

void ShopOfferView::SetupItem(const Reward& reward, const Context& context) {
  SetupReward(reward, context.Items, *_item);
  const MetagameItemCache& items = *context.Caches.ItemCache;
  const MetagameItemConfig& config = context.Config.ItemConfig;
  const int32_t level =
      items.HasItem(reward.Type) ? items.GetItem(reward.Type).Level : config.GetMinLevelByKey(reward.Type);
  _item->SetupDescription(true, MetagameUtil::ItemDescription(GetWorld().Service<LocalizationManager>(),
                                                              config, reward.Type, level));
}

void ShopOfferView::OnFrame() {
  if (!_expiration) return;
  const TimeSpan left = *_expiration - AppDateTime::UtcNow(GetWorld());
  if (left > TimeSpan::zero()) {
    const auto seconds = std::chrono::duration_cast<std::chrono::seconds>(left).count();
    _timerText->Value = MetagameUtil::PrettyStringFromSeconds(seconds);
  } else {
    _expiration.reset();
    ShowPlaceholder(true);
  }
}

}  // namespace Skelder
