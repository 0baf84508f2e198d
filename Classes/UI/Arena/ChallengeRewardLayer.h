#pragma once

#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/Things.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// Popup with the rewards that the player has just received, newest first. It has several pages if there are many.
class CChallengeRewardLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/ywd/ChallengeRewardLayer.layout"};

  CChallengeRewardLayer();
  void onNodeLoaded() override;

 private:
  void showPage(int page);
  void showRewardsOfPage();

  // Copy of the rewards, because the next reward or battle changes the model's lists.
  std::vector<Thing> rewards_;
  int page_ = 0;  // index of the shown page

  Part<engine::Node> rows{this, "rows"};              // contains the rewards of the page
  Part<engine::Button> m_BtnLast{this, "m_BtnLast"};  // previous page
  Part<engine::Button> m_BtnNext{this, "m_BtnNext"};
  Part<engine::Label> m_pageLabel{this, "m_pageLabel"};
};

// A reward in CChallengeRewardLayer: its icon, name and count.
class CChallengeRewardItem : public CGameLayer {
 public:
  void show(const Thing& thing);

 private:
  Part<engine::Node> m_Node{this, "m_Node"};  // contains the icon
  Part<engine::Label> m_Name{this, "m_Name"};
  Part<engine::Label> m_Num{this, "m_Num"};
};

}  // namespace Halvorn
