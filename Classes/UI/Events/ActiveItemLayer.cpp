#include "Classes/UI/Events/ActiveItemLayer.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"

namespace Halvorn {
namespace {

using Data::g_events;
using Data::g_player;

namespace texts {
constexpr uint32_t level = 409, levelEnd = 410, power = 414, powerEnd = 415, noLimit = 428, places = 1967, first = 1968,
                   nobody = 1969;
}

constexpr int32_t kNoLimit = -1;

const SRaceGoal* goalOf(GameNet::Race race, int goal) {
  return race == GameNet::LevelRace ? tables().activeChongjiData.GetChongjiData(goal)
                                    : tables().activeZhanliData.GetZhanliData(goal);
}

engine::Ref<engine::Node> rowOf(const Activity& activity) {
  const auto row = createFromLayout<CActiveItemLayer>("layout/Active/ActiveItem.layout");
  row->show(activity);
  return row;
}

}  // namespace

CActiveItemLayer::CActiveItemLayer() {
  onClick("OnBtn_Get_Click", [this](engine::Node*) {
    if (isWaitingForReply()) return;
    playClickSound();
    claim_();
  });
}

void CActiveItemLayer::show(const Activity& activity) {
  m_pLabelReward->setText(activity.goal);
  for (size_t i = 0; i < goods_.size(); ++i) {
    showReward(goods_[i], {activity.rewards[i].kind, activity.rewards[i].id, activity.rewards[i].count});
  }
  m_pLabelLeftNumTitle->setText(activity.progressTitle);
  m_pLabelLeftNum->setText(activity.progress);
  m_pLabelFirst->setText(activity.note);
  m_pSpriteBtn->setVisible(!activity.claimed);
  m_pSpriteBtn->setEnabled(activity.claimable);
  m_pLabelReceived->setVisible(activity.claimed);
  claim_ = activity.claim;
}

int raceGoals(GameNet::Race race) {
  return race == GameNet::LevelRace ? tables().activeChongjiData.size() : tables().activeZhanliData.size();
}

engine::Ref<engine::Node> raceGoal(GameNet::Race race, int goal) {
  const SRaceGoal* row = goalOf(race, goal);
  const Data::ServerEvent* event = g_player.FindServerEvent(race);
  if (!row || !event) return nullptr;
  const bool isLevel = race == GameNet::LevelRace;
  const int32_t places = g_player.GetKfHuodongLeftNum(race - 1, goal);
  const int32_t reached = isLevel ? g_player.level : g_player.UpdateBattleValue();
  const std::string first = g_player.GetKfHuodongFirstName(race - 1, goal);
  const bool isClaimed = event->claimed >> std::min(goal, 31) & 1;
  return rowOf(
      {.goal = formatText("%s%d%s", GameString(isLevel ? texts::level : texts::power), row->required,
                          GameString(isLevel ? texts::levelEnd : texts::powerEnd)),
       .rewards = row->rewards,
       .progressTitle = GameString(texts::places),
       .progress = places == kNoLimit ? GameString(texts::noLimit) : formatText("%d/%d", places, row->places),
       .note = GameString(texts::first) + (first.empty() || first == "none" ? GameString(texts::nobody) : first),
       .claimed = isClaimed,
       .claimable = event->running != 0 && !isClaimed && places != 0 && reached >= row->required,
       .claim = [race, goal = row->required] { GameNet::Send_NET_GS_OPER_Award(race, goal); }});
}

engine::Ref<engine::Node> inviteAward(int award) {
  constexpr int32_t kForTheInvited = 0;
  const SInviteAwardData* row = tables().inviteAwardData.GetInviteData(award);
  if (!row) return nullptr;
  const auto& open = g_events.InviterAwardStatus;
  const bool isClaimable = std::ranges::find(open, award) != open.end();
  Activity activity{.goal = GameNet::textOf(row->title),
                    .rewards = row->rewards,
                    .note = GameNet::textOf(row->description),
                    .claimable = isClaimable,
                    .claim = [award] { GameNet::claimInviteAward(award); }};
  if (row->kind == kForTheInvited) {
    activity.claimed = g_events.haveInviter && !isClaimable;
  } else {
    const int invited = std::min(static_cast<int>(g_events.inviterList.size()), row->invited);
    activity.progress = formatText("%d/%d", invited, row->invited);
    activity.claimed = invited == row->invited && !isClaimable;
  }
  return rowOf(activity);
}

}  // namespace Halvorn
