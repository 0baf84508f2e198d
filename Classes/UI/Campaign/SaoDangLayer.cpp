#include "Classes/UI/Campaign/SaoDangLayer.h"

#include <algorithm>
#include <utility>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/OpenScreens.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Tools.h"
#include "Classes/Core/Sums.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"
#include "Classes/Requests/Battle.h"
#include "Classes/UI/Campaign/Missions.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t start = 1121, cancel = 941, claim = 1837;
constexpr uint32_t tooTired = 260, tooOften = 874, time = 798, cost = 1840, costAndTime = 2207;
}  // namespace texts

// Minutes that each battle of a sweep takes.
int everySaoDangMin() { return g_player.vipLevel <= 5 ? 3 : 0; }

// How many more the day allows.
int battlesLeft(const SMissionBaseData& mission) {
  const auto swept = g_player.sweptToday.find(static_cast<uint16_t>(mission.id));
  return mission.dailyLimit - (swept == g_player.sweptToday.end() ? 0 : swept->second);
}

std::string costOf(const SMissionBaseData& mission, int battles) {
  const int minutes = battles * everySaoDangMin(), stamina = battles * mission.cost;
  return minutes > 0 ? gameText(texts::costAndTime, stamina, g_player.stamina, minutes)
                     : gameText(texts::cost, stamina, g_player.stamina);
}

// Each is worth the battles that somebody who watches has in three minutes, whatever the VIP level.
int victoriesABattle(int mission) {
  constexpr int kSeconds = 180;
  for (const SChapterBaseData& chapter : tables().chapterBaseDataList.rows()) {
    if (std::ranges::find(chapter.missions, mission) != chapter.missions.end()) {
      return std::max(kSeconds / std::max(chapter.interval, 1), 1);
    }
  }
  return 1;
}

// Of the running sweep.
uint32_t secondsLeft() { return everySaoDangMin() ? g_player.missionSweep.secondsLeft : 0; }
int battlesDone() {
  const int battles = g_player.missionSweep.battles;
  if (secondsLeft() == 0) return battles;
  const int aBattle = 60 * everySaoDangMin(), left = (static_cast<int>(secondsLeft()) + aBattle - 1) / aBattle;
  return std::clamp(battles - left, 0, battles);
}

}  // namespace

CSaoDangLayer* g_pSaoDangLayer = nullptr;

CSaoDangLayer::CSaoDangLayer() : globalPointer_(g_pSaoDangLayer, this) {
  const auto change = [this](const char* button, int by) {
    onClick(button, [this, by](engine::Node*) {
      playClickSound();
      choose(count_ + by);
    });
  };
  change("OnBtn_Sub_Click", -1);
  change("OnBtn_Add_Click", 1);
  onClick("OnBtn_SaoDang_Click", &CSaoDangLayer::OnBtn_SaoDang_Click);
}

void CSaoDangLayer::Initialize(uint16_t mission) {
  becomePopup();
  const bool runs = g_player.missionSweep.missionId != 0;
  mission_ = runs ? g_player.missionSweep.missionId : mission;
  if (runs) count_ = g_player.missionSweep.battles;
  updateLayer();
  schedule("time", [this](float) { updateLayer(); }, {.interval = 1});
  CTools::fadeIn(*this, 0.3f);
}

CSaoDangLayer::State CSaoDangLayer::state() const {
  if (g_player.missionSweep.missionId == 0) return State::Choosing;
  return secondsLeft() > 0 ? State::Counting : State::TimeUp;
}

void CSaoDangLayer::updateLayer() {
  const State now = state();
  if (now == State::Choosing && askedToEnd_) return close();  // it is over, though the answer may have been lost
  const auto* row = tables().missionBaseDataList.GetMissionBaseByID(mission_);
  const uint32_t left = secondsLeft();
  m_Name->setText(row ? row->name : "");
  m_Num->setText(now == State::Choosing ? formatText("%d", count_) : formatText("%d/%d", battlesDone(), count_));
  m_pTime->setText(now == State::Counting          ? gameText(texts::time, left / 3600, left % 3600 / 60, left % 60)
                   : now == State::Choosing && row ? costOf(*row, count_)
                                                   : "");
  for (const auto& button : {m_BtnAdd, m_BtnSub}) {
    button->setVisible(now == State::Choosing);
  }
  // Whoever has asked for the award in vain can ask again, or leave.
  m_BtnClose->setVisible(now == State::Choosing || askedToEnd_);
  constexpr uint32_t kTitles[] = {texts::start, texts::cancel, texts::claim};
  m_BtnSaoDang->setTitle(GameString(kTitles[static_cast<size_t>(now)]));
}

// As often as the player's stamina and the day allow.
void CSaoDangLayer::choose(int count) {
  const auto* row = tables().missionBaseDataList.GetMissionBaseByID(mission_);
  if (!row || state() != State::Choosing) return;
  count = std::clamp(count, 1, std::max(battlesLeft(*row), 1));
  if (count > 1 && g_player.stamina < count * row->cost) return showTip(texts::tooTired);
  count_ = count;
  updateLayer();
}

// After a login only the servers know how many were swept today.
void CSaoDangLayer::refused() {
  if (state() == State::Choosing) choose(count_ - 1);
}

void CSaoDangLayer::OnBtn_SaoDang_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (state() == State::Choosing) {
    const auto battles = static_cast<uint16_t>(count_);
    const auto* row = tables().missionBaseDataList.GetMissionBaseByID(mission_);
    if (!row || count_ > battlesLeft(*row)) return showTip(texts::tooOften);
    if (g_player.stamina < count_ * row->cost) return showTip(texts::tooTired);
    GameNet::Request(8, 7, 4)
        .U16(mission_)
        .U16(battles)
        .IfNoReply([] {
          if (auto* sweep = findOpenScreen<CSaoDangLayer>()) sweep->refused();
        })
        .Send(GameNet::Wait::SpinnerAfterSecond, GameNet::BegunSweep{mission_, battles});
    return ignoreRepeatedTaps();  // the same button ends it
  }
  const int done = battlesDone();
  const std::string warning = done > 0 ? lackOfRoom(mission_, done * victoriesABattle(mission_)) : "";
  if (warning.empty()) return end();
  askedToEnd_ = true;
  updateLayer();
  if (requireRoomForDrops()) showConfirmationBox({.text = warning, .yes = [held = engine::Ref(this)] { held->end(); }});
}

void CSaoDangLayer::end() {
  askedToEnd_ = GameNet::Send_Net_GS_BATTLE_SWEEP_END(mission_, static_cast<uint16_t>(count_));
  updateLayer();
}

// --- The sweep itself, whether its screen is open or not

void beginSweep(const GameNet::BegunSweep& sweep) {
  const auto* row = tables().missionBaseDataList.GetMissionBaseByID(sweep.mission);
  if (row) addClamped(g_player.stamina, -int64_t{sweep.battles} * row->cost);
  g_player.sweptToday[sweep.mission] += sweep.battles;
  g_player.missionSweep = {.missionId = sweep.mission,
                           .battles = sweep.battles,
                           .secondsLeft = static_cast<uint32_t>(sweep.battles * everySaoDangMin() * 60)};
}

// What battles that were not fought would have taken comes back.
void endSweep(const GameNet::EndedSweep& sweep, int battles) {
  const auto* row = tables().missionBaseDataList.GetMissionBaseByID(sweep.mission);
  const int spared = std::max(sweep.battles - battles, 0);
  if (row) addClamped(g_player.stamina, int64_t{spared} * row->cost);
  int& today = g_player.sweptToday[sweep.mission];
  today = std::max(today - spared, 0);  // they may have begun yesterday
  g_player.missionSweep = {};
}

}  // namespace Halvorn
