#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/Things.h"
#include "Classes/Requests/Skills.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Popup with the rewards of an exploration, which opens if one of them is valuable. Above the rewards, there are as
// many stars as the quality of the last reward.
class CSkillTanSuoResultLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/skill/SkillTanSuoResult.layout"};

  void Initialize(const GameNet::Drops& rewards);

 private:
  void addReward(const Thing& reward, float x);
  void showStars(int count);

  Part<engine::Sprite> rays{this, "rays"};
  Part<engine::Node> finds{this, "finds"};  // contains the icons and names of the rewards
  Part<engine::Node> stars{this, "stars"};
};

}  // namespace Halvorn
