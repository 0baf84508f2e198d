#include "Classes/UI/Campaign/SaoDangLayer.h"

#include <algorithm>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/OpenScreens.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Tools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"
#include "Classes/Requests/Battle.h"
#include "Classes/UI/Campaign/BagRoom.h"
#include "Classes/UI/Campaign/MissionSweep.h"

namespace Halvorn {
namespace {

using Data::g_player;

enum BattleRequest : uint8_t { StartMissionSweep = 7 };

namespace texts {
constexpr uint32_t start = 1121, cancel = 941, claim = 1837;
constexpr uint32_t tooLittleStamina = 260, tooFewBattlesLeft = 874;
constexpr uint32_t timeLeft = 798, price = 1840, priceAndDuration = 2207;
}  // namespace texts

const SMissionBaseData* findMission(uint16_t missionId) {
  return tables().missionBaseDataList.GetMissionBaseByID(missionId);
}

// Returns the stamina and the minutes that the sweep costs.
std::string formatPrice(const SMissionBaseData& mission, int battles) {
  const int neededStamina = battles * mission.cost;
  const int minutes = battles * minutesPerSweepBattle();
  if (minutes == 0) return gameText(texts::price, neededStamina, g_player.stamina);
  return gameText(texts::priceAndDuration, neededStamina, g_player.stamina, minutes);
}

}  // namespace

CSaoDangLayer* g_pSaoDangLayer = nullptr;

CSaoDangLayer::CSaoDangLayer() : globalPointer_(g_pSaoDangLayer, this) {
  onClick("OnBtn_Sub_Click", [this](engine::Node*) { onCountChosen(count_ - 1); });
  onClick("OnBtn_Add_Click", [this](engine::Node*) { onCountChosen(count_ + 1); });
  onClick("OnBtn_SaoDang_Click", &CSaoDangLayer::OnBtn_SaoDang_Click);
}

void CSaoDangLayer::Initialize(uint16_t missionId) {
  constexpr float kFadeSeconds = 0.3f;
  becomePopup();
  if (isSweepRunning()) {
    missionId_ = g_player.missionSweep.missionId;
    count_ = g_player.missionSweep.battles;
  } else {
    missionId_ = missionId;
  }
  updateLayer();
  schedule("time", [this](float) { updateLayer(); }, {.interval = 1});
  CTools::fadeIn(*this, kFadeSeconds);
}

CSaoDangLayer::Phase CSaoDangLayer::phase() const {
  if (!isSweepRunning()) return Phase::Choosing;
  return sweepSecondsLeft() > 0 ? Phase::Running : Phase::TimeUp;
}

// --- The content ---

void CSaoDangLayer::updateLayer() {
  const bool isChoosing = phase() == Phase::Choosing;

  // Closes the popup after the sweep, because a tap on its button would now start another sweep. Doesn't wait for the
  // reply to the player's request, because a lost connection can lose this reply.
  const bool hasSweepEnded = isChoosing && hasTriedToEnd_;
  if (hasSweepEnded) return close();

  const SMissionBaseData* mission = findMission(missionId_);
  m_Name->setText(mission ? mission->name : "");
  m_Num->setText(formatBattles());
  m_BtnAdd->setVisible(isChoosing);
  m_BtnSub->setVisible(isChoosing);
  m_pTime->setText(formatStatus());
  m_BtnSaoDang->setTitle(buttonTitle());
  m_BtnClose->setVisible(isChoosing || hasTriedToEnd_);
}

// Returns the number of battles, such as "8". During the sweep, also returns the number of finished battles: "3/8".
std::string CSaoDangLayer::formatBattles() const {
  if (phase() == Phase::Choosing) return formatText("%d", count_);
  return formatText("%d/%d", finishedSweepBattles(), count_);
}

// Returns the price before the sweep, and the remaining time during it.
std::string CSaoDangLayer::formatStatus() const {
  if (phase() == Phase::Choosing) {
    const SMissionBaseData* mission = findMission(missionId_);
    return mission ? formatPrice(*mission, count_) : "";
  }
  if (phase() == Phase::Running) {
    const uint32_t seconds = sweepSecondsLeft();
    return gameText(texts::timeLeft, seconds / 3600, seconds % 3600 / 60, seconds % 60);
  }
  return "";
}

const char* CSaoDangLayer::buttonTitle() const {
  if (phase() == Phase::Choosing) return GameString(texts::start);
  if (phase() == Phase::Running) return GameString(texts::cancel);
  return GameString(texts::claim);
}

// --- Before the sweep ---

void CSaoDangLayer::onCountChosen(int newCount) {
  playClickSound();
  setCount(newCount);
}

// Sets the number of battles, as far as the daily limit and the player's stamina allow it. One battle can always be
// chosen. If even one is too many, startSweep shows a tip.
void CSaoDangLayer::setCount(int count) {
  const SMissionBaseData* mission = findMission(missionId_);
  if (!mission || phase() != Phase::Choosing) return;

  const int maxCount = std::max(sweepBattlesLeft(*mission), 1);
  const int allowedCount = std::clamp(count, 1, maxCount);
  const bool hasEnoughStamina = g_player.stamina >= allowedCount * mission->cost;
  if (allowedCount > 1 && !hasEnoughStamina) return showTip(texts::tooLittleStamina);
  count_ = allowedCount;
  updateLayer();
}

void CSaoDangLayer::OnBtn_SaoDang_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (phase() == Phase::Choosing) {
    startSweep();
  } else {
    endSweepOrWarn();
  }
}

void CSaoDangLayer::startSweep() {
  const SMissionBaseData* mission = findMission(missionId_);
  if (!mission || count_ > sweepBattlesLeft(*mission)) return showTip(texts::tooFewBattlesLeft);
  if (g_player.stamina < count_ * mission->cost) return showTip(texts::tooLittleStamina);

  const GameNet::BegunSweep context{.mission = missionId_, .battles = static_cast<uint16_t>(count_)};
  GameNet::Request(8, StartMissionSweep, 4)
      .U16(context.mission)
      .U16(context.battles)
      .IfNoReply([] {
        if (auto* popup = findOpenScreen<CSaoDangLayer>()) popup->onSweepNotStarted();
      })
      .Send(GameNet::Wait::SpinnerAfterSecond, context);
  ignoreRepeatedTaps();  // the next tap would end the sweep
}

// Reduces the number of battles by one, because the server may have refused the sweep for exceeding the daily limit.
// The client can't always check this limit: after a login, it doesn't know how many battles were swept today.
void CSaoDangLayer::onSweepNotStarted() {
  if (phase() == Phase::Choosing) setCount(count_ - 1);
}

// --- During the sweep ---

// Ends the sweep. If the bag has too little room for the equipment from the battles, asks the player first. If the bag
// is full, shows a tip and doesn't end the sweep.
void CSaoDangLayer::endSweepOrWarn() {
  const int finishedBattles = finishedSweepBattles();
  const int victories = finishedBattles * victoriesPerSweepBattle(missionId_);
  const std::string warning = finishedBattles > 0 ? formatRoomWarning(missionId_, victories) : "";
  if (warning.empty()) return requestEnd();

  // Shows the close button, so that the player can leave the popup and make room in the bag.
  hasTriedToEnd_ = true;
  updateLayer();
  if (!requireRoomForDrops()) return;
  showConfirmationBox({.text = warning, .yes = [popup = engine::Ref(this)] { popup->requestEnd(); }});
}

// Requests the end of the sweep. If the request can't be sent, the popup continues as if the player hadn't tried to end
// the sweep.
void CSaoDangLayer::requestEnd() {
  const bool isSent = GameNet::Send_Net_GS_BATTLE_SWEEP_END(missionId_, static_cast<uint16_t>(count_));
  hasTriedToEnd_ = isSent;
  updateLayer();
}

}  // namespace Halvorn
