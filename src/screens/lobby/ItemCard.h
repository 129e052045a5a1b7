#pragma once

#include <string>

#include "core/AppearanceConfig.h"
#include "engine/Asset.h"
#include "engine/canvas/Elements.h"
#include "engine/canvas/Graphics.h"

namespace Skelder {

// "objects/ui/ItemCard.json": the picture of an item on a card, in the colours of its rarity.
class ItemCard final : public BoundComponent {
public:
  void Setup(const std::string& itemSprite, MetagameRarityType rarity);

protected:
  void Bind(Elements& elements) override;

private:
  Ref<Image> _baseBg, _innerBg, _bgShineLight, _bgShineDark, _imgItem;
  Ref<SceneObject> _bgShineMask;
  Asset<LoadoutItemAttributesObject> _colorPalette;

public:
  static constexpr auto Fields = FieldList(Field("Palette", &ItemCard::_colorPalette));
};

}  // namespace Skelder
