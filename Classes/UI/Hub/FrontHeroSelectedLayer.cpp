#include "Classes/UI/Hub/FrontHeroSelectedLayer.h"

#include "Classes/Base/Guide.h"
#include "Classes/Base/ScreenTools.h"

namespace Halvorn {

CFrontHeroSelectedLayer::CFrontHeroSelectedLayer() { enableTouch(0, kSwallowsTouches); }

void CFrontHeroSelectedLayer::Initialize(const std::array<engine::Node*, 4>& heroes) {
  for (size_t i = 0; i < heroes.size(); ++i) {
    heroCentres_[i] = heroes[i]->x();
  }
}

bool CFrontHeroSelectedLayer::onTouchBegan(engine::Touch& touch) {
  return !isGuideShown() && isInsideTouch(touch, engine::Ref<engine::Node>(this));
}

void CFrontHeroSelectedLayer::onTouchEnded(engine::Touch& touch) {
  constexpr float kHalfHeroWidth = 36.5f;
  if (!isInsideTouch(touch, engine::Ref<engine::Node>(this))) return;

  // The tap areas of the heroes have no gaps. The first one begins at the left edge of the layer, each one ends at the
  // right side of the hero's picture, and the last one ends at the right edge of the layer.
  const size_t lastHero = heroCentres_.size() - 1;
  size_t tappedHero = 0;
  while (tappedHero < lastHero && touch.location.x >= heroCentres_[tappedHero] + kHalfHeroWidth) {
    ++tappedHero;
  }
  if (onTapped_) onTapped_(static_cast<int>(tappedHero));
}

}  // namespace Halvorn
