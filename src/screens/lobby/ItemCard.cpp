#include "screens/lobby/ItemCard.h"

namespace Skelder {

void ItemCard::Bind(Elements& elements) {
  elements.Find("BaseBg", _baseBg);
  elements.Find("InnerBg", _innerBg);
  elements.Find("BgShineMask", _bgShineMask);
  elements.Find("BgShineLight", _bgShineLight);
  elements.Find("BgShineDark", _bgShineDark);
  elements.Find("ImgItem", _imgItem);
}

void ItemCard::Setup(const std::string& itemSprite, MetagameRarityType rarity) {
  _imgItem->Sprite = itemSprite;
  _imgItem->GetObject().SetActive(!itemSprite.empty());
  const LoadoutItemAttributes& look = _colorPalette->Colors.At(rarity);
  _baseBg->Color = look.BackgroundBase;
  _innerBg->Color = look.BackgroundInner;
  _bgShineMask->SetActive(look.HasShine);
  _bgShineLight->Color = look.BackgroundShineLight;
  _bgShineDark->Color = look.BackgroundShineDark;
}

}  // namespace Skelder
