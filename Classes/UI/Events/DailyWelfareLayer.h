#pragma once

#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "Classes/Extern/Tabs.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

class CRewardMainTableViewLayer;

// A task of the day: its number counts from 0.
class CDailyTaskRow : public CGameLayer {
 public:
  CDailyTaskRow();
  void Initialize(int task);

 private:
  void OnBtn_Go_Click();
  void OnBtn_Get_Click();

  Part<engine::Sprite> picture{this, "picture"};
  Part<engine::Label> name{this, "name"}, description{this, "description"}, reward{this, "reward"};
  Part<engine::Label> progress{this, "progress"};
  Part<engine::Button> m_pBtnGo{this, "m_pBtnGo"}, m_pBtnGet{this, "m_pBtnGet"};
  int task_ = 0;
};

// What there is to do and to collect every day: tasks, gifts, and the calendar.
class CDailyWelfareLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/DailyWelfareLayer.layout", .tag = 3005};

  CDailyWelfareLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  Part<engine::Button> m_pBtnAssist{this, "m_pBtnAssist"}, m_pBtnGift{this, "m_pBtnGift"};
  Part<engine::Button> m_pBtnDailySign{this, "m_pBtnDailySign"};
  Part<engine::Node> pages{this, "pages"};  // holds what the tabs show
  Part<engine::Layer> m_pContainer{this, "m_pContainer"};
  Part<engine::Node> empty{this, "empty"};                              // in place of the tasks
  Part<engine::Node> m_pDailyRewardLayer{this, "m_pDailyRewardLayer"};  // the gifts
  Part<engine::Layer> m_pScopeLayer{this, "m_pScopeLayer"};
  Part<engine::Button> m_pBtnExchange{this, "m_pBtnExchange"}, back{this, "back"};
  Part<engine::Node> m_pContainerSignNode{this, "m_pContainerSignNode"};
  engine::Ref<RowList> tasks_;
  engine::Ref<CRewardMainTableViewLayer> gifts_;
  std::vector<int> shown_;  // tasks, in the order of the list
  Tabs tabs_;
};

}  // namespace Halvorn
