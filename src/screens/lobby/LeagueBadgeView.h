#pragma once

#include <string>

#include "engine/canvas/Elements.h"
#include "engine/canvas/Graphics.h"
#include "engine/canvas/Text.h"

namespace Skelder {

// "objects/ui/LeagueBadge.json": the badge of a league with its number. All elements are optional.
class LeagueBadgeView final : public BoundComponent {
public:
  void Setup(int32_t league, const std::string& sprite);

protected:
  void Bind(Elements& elements) override;

private:
  Ref<Image> _leagueImage;
  Ref<Text> _leagueNumberLabel;
};

}  // namespace Skelder
