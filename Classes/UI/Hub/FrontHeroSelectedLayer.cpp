#include "Classes/UI/Hub/FrontHeroSelectedLayer.h"

#include <algorithm>

#include "Classes/Base/Guide.h"
#include "Classes/Base/ScreenTools.h"

namespace Halvorn {

CFrontHeroSelectedLayer::CFrontHeroSelectedLayer() { enableTouch(0, kSwallowsTouches); }

void CFrontHeroSelectedLayer::Initialize(const std::array<engine::Node*, 4>& heroes) {
  std::ranges::transform(heroes, places_.begin(), [](const engine::Node* hero) { return hero->x(); });
}

bool CFrontHeroSelectedLayer::onTouchBegan(engine::Touch& touch) {
  return !isGuideShown() && isInsideTouch(touch, engine::Ref<engine::Node>(this));
}

void CFrontHeroSelectedLayer::onTouchEnded(engine::Touch& touch) {
  constexpr float kHalfHero = 36.5f;
  if (!isInsideTouch(touch, engine::Ref<engine::Node>(this))) return;
  // What lies right of all of them is the last one's.
  const auto isBefore = [&](float place) { return touch.location.x < place + kHalfHero; };
  const auto hero = std::find_if(places_.begin(), places_.end() - 1, isBefore);
  if (chosen_) chosen_(static_cast<int>(hero - places_.begin()));
}

}  // namespace Halvorn
