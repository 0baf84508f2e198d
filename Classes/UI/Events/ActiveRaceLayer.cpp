#include "Classes/UI/Events/ActiveRaceLayer.h"

#include <algorithm>
#include <string>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/MoreArrows.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Events/ActiveItemLayer.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
// What a goal's title has before and after the number: "等级达到20级" (reach level 20), "战力5000以上" (combat power
// 5000 or more).
constexpr uint32_t levelBefore = 409, levelAfter = 410, powerBefore = 414, powerAfter = 415;

constexpr uint32_t timeLeft = 416, unlimited = 428, placesLeft = 1967, firstPlayer = 1968, nobodyYet = 1969;
}  // namespace texts

// --- A goal of a race ---

int countGoals(GameNet::Race race) {
  return race == GameNet::LevelRace ? tables().activeChongjiData.size() : tables().activeZhanliData.size();
}

const SRaceGoal* findGoal(GameNet::Race race, int index) {
  return race == GameNet::LevelRace ? tables().activeChongjiData.GetChongjiData(index)
                                    : tables().activeZhanliData.GetZhanliData(index);
}

std::string goalTitle(GameNet::Race race, int32_t required) {
  const bool isLevelRace = race == GameNet::LevelRace;
  const char* before = GameString(isLevelRace ? texts::levelBefore : texts::powerBefore);
  const char* after = GameString(isLevelRace ? texts::levelAfter : texts::powerAfter);
  return formatText("%s%d%s", before, required, after);
}

// Returns the name of the first player who has reached a goal, with its caption.
std::string firstPlayerText(int raceRow, int goalIndex) {
  const std::string name = g_player.GetKfHuodongFirstName(raceRow, goalIndex);
  const bool isReached = !name.empty() && name != "none";
  return GameString(texts::firstPlayer) + (isReached ? name : GameString(texts::nobodyYet));
}

// Returns whether the player has claimed the rewards for a goal. The mask has 32 bits: if there are more goals, all
// further ones share the last bit.
bool isGoalClaimed(const Data::ServerEvent& race, int goalIndex) {
  constexpr int kLastBit = 31;
  const int bit = std::min(goalIndex, kLastBit);
  return (race.claimed >> bit & 1) != 0;
}

// Returns null if the race or the goal doesn't exist.
engine::Ref<engine::Node> makeGoalRow(GameNet::Race race, int goalIndex) {
  const SRaceGoal* goal = findGoal(race, goalIndex);
  const Data::ServerEvent* event = g_player.FindServerEvent(race);
  if (!goal || !event) return nullptr;

  constexpr int32_t kUnlimited = -1;
  const int raceRow = race - 1;  // some functions of the player count the races from 0
  const int32_t placesLeft = g_player.GetKfHuodongLeftNum(raceRow, goalIndex);
  const std::string placesText =
      placesLeft == kUnlimited ? GameString(texts::unlimited) : formatText("%d/%d", placesLeft, goal->places);

  const int32_t playerValue = race == GameNet::LevelRace ? g_player.level : g_player.UpdateBattleValue();
  const bool isReached = playerValue >= goal->required;
  const bool isRunning = event->running != 0;
  const bool isClaimed = isGoalClaimed(*event, goalIndex);
  return makeActivityGoalRow(
      {.title = goalTitle(race, goal->required),
       .rewards = goal->rewards,
       .progressCaption = GameString(texts::placesLeft),
       .progress = placesText,
       .note = firstPlayerText(raceRow, goalIndex),
       .isClaimed = isClaimed,
       .isClaimable = isRunning && isReached && placesLeft != 0 && !isClaimed,
       .claim = [race, required = goal->required] { GameNet::Send_NET_GS_OPER_Award(race, required); }});
}

}  // namespace

// --- The tab ---

void CActiveRaceLayer::show(GameNet::Race race) {
  race_ = race;
  m_pSpriteTitle->setPicture(race == GameNet::LevelRace ? "texture/pic/sc/pic_sctb_0037.png"
                                                        : "texture/pic/sc/pic_sctb_0038.png");
  goals_ = RowList::createAt(list, [race](int index) { return makeGoalRow(race, index); });
  addScrollArrows(*goals_);
}

void CActiveRaceLayer::updateLayer() {
  if (!goals_) return;
  const Data::ServerEvent* event = g_player.FindServerEvent(race_);
  const int32_t secondsLeft = event ? event->timeLeft : 0;
  m_pLabelTime->setText(GameString(texts::timeLeft) + formatDuration(secondsLeft));
  goals_->setCount(countGoals(race_));
}

}  // namespace Halvorn
