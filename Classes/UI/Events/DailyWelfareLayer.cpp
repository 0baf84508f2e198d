#include "Classes/UI/Events/DailyWelfareLayer.h"

#include <algorithm>

#include "Classes/Base/OpenScreens.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Config.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Events/DailyTasks.h"
#include "Classes/UI/Events/MonthSignLayer.h"
#include "Classes/UI/Events/RewardMainLayer.h"
#include "Classes/UI/Hub/Markers.h"
#include "Classes/UI/People/GiftCodeLayer.h"

namespace Halvorn {
namespace {

using GameNet::Request, GameNet::Wait;

enum DailyTaskRequest : uint8_t {
  ReportVisit = 53,  // the player goes to the screen of a task
  ClaimReward = 66
};

}  // namespace

// --- The popup ---

CDailyWelfareLayer::CDailyWelfareLayer() {
  // Resets the part of the guild hall that opens together with the hall. An earlier tap on a task has set this part. If
  // the player hasn't reached the hall after that tap, the part would open at his next visit.
  constexpr int kNoPart = -1;
  Data::g_guild.GHEnterFlag = kNoPart;

  onClick("OnBtn_Exchange_Click", [](engine::Node*) {
    playClickSound();
    openPopup<CGiftCodeLayer>();
  });
}

void CDailyWelfareLayer::onNodeLoaded() {
  m_pBtnExchange->setVisible(Config::showsAllFeatures());

  const auto makeTasks = [this] {
    taskList_ = makeTaskList();
    return taskList_;
  };
  const auto makeGifts = [this] {
    gifts_ = CRewardMainTableViewLayer::createAt(m_pScopeLayer);
    return m_pDailyRewardLayer;  // the layout's node for the whole tab, which contains the list
  };
  const auto makeSignIn = [] { return createFromLayout<MonthSignLayer>("layout/hd/MonthSignLayer.layout"); };
  tabs_.add(m_pBtnAssist, makeTasks, pages);
  tabs_.add(m_pBtnGift, makeGifts, pages);
  tabs_.add(m_pBtnDailySign, makeSignIn, m_pContainerSignNode);
  tabs_.choose(Tasks);
  tabs_.onChoose([this](int) { updateLayer(); });
}

engine::Ref<RowList> CDailyWelfareLayer::makeTaskList() {
  return RowList::createAt(m_pContainer, [this](int index) {
    const auto row = createFromLayout<CDailyTaskRow>("layout/DailyTaskItem.layout");
    row->Initialize(offeredTasks_[static_cast<size_t>(index)]);
    return row;
  });
}

void CDailyWelfareLayer::updateLayer() {
  offeredTasks_ = offeredDailyTasks();
  taskList_->setCount(static_cast<int>(offeredTasks_.size()));
  empty->setVisible(tabs_.chosenIndex() == Tasks && offeredTasks_.empty());

  if (gifts_) gifts_->updateItems();
  placeBackButton();
  setMarker(m_pBtnDailySign, Marker::RedPoint, !Data::g_events.IsSigned);
}

// Places the button in the middle, or further to the left if the button for gift codes is beside it.
void CDailyWelfareLayer::placeBackButton() {
  constexpr float kMiddle = 240, kLeft = 136;
  const bool isOtherButtonShown = tabs_.chosenIndex() == Gifts && m_pBtnExchange->isVisible();
  back->setX(isOtherButtonShown ? kLeft : kMiddle);
}

// --- A row with a task ---

CDailyTaskRow::CDailyTaskRow() {
  onClick("OnBtn_Go_Click", &CDailyTaskRow::OnBtn_Go_Click);
  onClick("OnBtn_Get_Click", &CDailyTaskRow::OnBtn_Get_Click);
}

void CDailyTaskRow::Initialize(int task) {
  task_ = task;
  const WelfareInfo& row = *findDailyTaskRow(task);
  const int pictureNumber = row.picture - 1;  // the file names count from 0
  picture->setPicture(formatText("texture/picture/welfare_%d.png", pictureNumber));
  name->setText(row.name);
  description->setText(row.description);

  const std::string rewardName = lookOf(Thing::of(row.reward)).name;
  reward->setText(rewardName.empty() ? "" : formatText("%s:%d", rewardName, row.reward.count));

  const int timesDone = std::min(timesDoneToday(task), row.times);
  showOwnedAndNeeded(progress, timesDone, row.times);
  const bool isFinished = isDailyTaskFinished(task);
  m_pBtnGo->setVisible(!isFinished);
  m_pBtnGet->setVisible(isFinished);
}

void CDailyTaskRow::OnBtn_Go_Click() {
  const int task = task_;  // a copy, because closing the popup destroys this row
  Request(2, ReportVisit, 1).U8(static_cast<uint8_t>(DailyTask::idOf(task))).Send();
  if (auto* popup = findOpenScreen<CDailyWelfareLayer>()) popup->removeFromParent();
  openDailyTask(task);
}

void CDailyTaskRow::OnBtn_Get_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const Data::ClaimedTask context{task_};  // the reply doesn't say for which task it is
  Request(2, ClaimReward, 1).U8(static_cast<uint8_t>(DailyTask::idOf(task_))).Send(Wait::SpinnerAtOnce, context);
}

}  // namespace Halvorn
