#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Requests/Skills.h"
#include "engine/Sprite.h"

namespace Halvorn {

// A good find in a cave, under stars for its quality.
class CSkillTanSuoResultLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/skill/SkillTanSuoResult.layout"};

  void Initialize(const GameNet::Drops& found);

 private:
  Part<engine::Sprite> rays{this, "rays"};
  Part<engine::Node> finds{this, "finds"}, stars{this, "stars"};
};

}  // namespace Halvorn
