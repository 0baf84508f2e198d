#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/Things.h"
#include "Classes/Requests/Skills.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Popup with the finds of an exploration, which opens if one of them is valuable. The number of stars above the finds
// is the quality of the last one.
class CSkillTanSuoResultLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/skill/SkillTanSuoResult.layout"};

  void Initialize(const GameNet::Drops& found);

 private:
  void showFind(const Thing& thing, float x);
  void showStars(int count);

  Part<engine::Sprite> rays{this, "rays"};
  Part<engine::Node> finds{this, "finds"};
  Part<engine::Node> stars{this, "stars"};
};

}  // namespace Halvorn
