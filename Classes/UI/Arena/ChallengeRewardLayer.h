#pragma once

#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/Things.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// What the last award has brought, the newest first.
class CChallengeRewardLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/ywd/ChallengeRewardLayer.layout"};

  CChallengeRewardLayer();
  void onNodeLoaded() override;

 private:
  void showPage(int page);

  Part<engine::Node> rows{this, "rows"};
  Part<engine::Button> m_BtnLast{this, "m_BtnLast"};
  Part<engine::Button> m_BtnNext{this, "m_BtnNext"};
  Part<engine::Label> m_pageLabel{this, "m_pageLabel"};

  std::vector<Thing> received_;
  int page_ = 0;
};

// A thing with its name and number.
class CChallengeRewardItem : public CGameLayer {
 public:
  void show(const Thing& thing);

 private:
  Part<engine::Node> m_Node{this, "m_Node"};
  Part<engine::Label> m_Name{this, "m_Name"};
  Part<engine::Label> m_Num{this, "m_Num"};
};

}  // namespace Halvorn
