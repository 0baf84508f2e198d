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

// Popup with everything that a player can do and collect each day. It has tabs for the daily tasks, for gifts, and for
// the sign-in.
class CDailyWelfareLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/DailyWelfareLayer.layout", .tag = 3005};

  CDailyWelfareLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  enum Tab { Tasks, Gifts, SignIn };

  engine::Ref<RowList> makeTaskList();
  void placeBackButton();

  // The buttons of the tabs, in the order of the enum Tab.
  Part<engine::Button> m_pBtnAssist{this, "m_pBtnAssist"};
  Part<engine::Button> m_pBtnGift{this, "m_pBtnGift"};
  Part<engine::Button> m_pBtnDailySign{this, "m_pBtnDailySign"};
  Tabs tabs_;
  Part<engine::Node> pages{this, "pages"};  // parent of the first two tabs' contents

  // The daily tasks.
  Part<engine::Layer> m_pContainer{this, "m_pContainer"};  // placeholder of `taskList_`
  engine::Ref<RowList> taskList_;
  std::vector<int> offeredTasks_;           // the tasks in the list
  Part<engine::Node> empty{this, "empty"};  // text in place of an empty list

  // The gifts.
  Part<engine::Node> m_pDailyRewardLayer{this, "m_pDailyRewardLayer"};  // the whole tab
  Part<engine::Layer> m_pScopeLayer{this, "m_pScopeLayer"};             // placeholder of `gifts_`
  engine::Ref<CRewardMainTableViewLayer> gifts_;                        // null until the tab is chosen
  Part<engine::Button> m_pBtnExchange{this, "m_pBtnExchange"};          // opens CGiftCodeLayer

  // Parent of the sign-in's content.
  Part<engine::Node> m_pContainerSignNode{this, "m_pContainerSignNode"};

  Part<engine::Button> back{this, "back"};  // closes the popup
};

// Row with a daily task.
class CDailyTaskRow : public CGameLayer {
 public:
  CDailyTaskRow();
  // `task` is a DailyTask::Index.
  void Initialize(int task);

 private:
  void OnBtn_Go_Click();
  void OnBtn_Get_Click();

  int task_ = 0;
  Part<engine::Sprite> picture{this, "picture"};
  Part<engine::Label> name{this, "name"};
  Part<engine::Label> description{this, "description"};
  Part<engine::Label> reward{this, "reward"};
  Part<engine::Label> progress{this, "progress"};

  // Opens the screen for the task. Once the task is finished, the button for claiming the reward replaces this one.
  Part<engine::Button> m_pBtnGo{this, "m_pBtnGo"};
  Part<engine::Button> m_pBtnGet{this, "m_pBtnGet"};
};

}  // namespace Halvorn
