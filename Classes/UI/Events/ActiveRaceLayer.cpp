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
// The words before and after the number in a goal's title: "等级达到20级" (reach level 20), "战力5000以上" (combat
// power 5000 or more).
constexpr uint32_t levelBefore = 409, levelAfter = 410, powerBefore = 414, powerAfter = 415;

constexpr uint32_t timeLeft = 416, unlimited = 428, placesLeft = 1967, firstPlayer = 1968, nobodyYet = 1969;
}  // namespace texts

// --- The goals of a race ---

int countGoals(GameNet::Race race) {
  return race == GameNet::LevelRace ? tables().activeChongjiData.size() : tables().activeZhanliData.size();
}

// Returns null if the race has no such goal.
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

// --- The state of a goal ---

constexpr int32_t kUnlimited = -1;

// Returns the value of the parameter `row` for the race, in CPlayer's functions about goals.
int32_t rowOf(GameNet::Race race) { return race - 1; }

// Returns how many players can still claim the rewards, or kUnlimited.
int32_t placesLeft(GameNet::Race race, int goalIndex) { return g_player.GetKfHuodongLeftNum(rowOf(race), goalIndex); }

// Returns the name of the first player who has reached the goal, with a caption.
std::string firstPlayerText(GameNet::Race race, int goalIndex) {
  constexpr const char* kUnknownGoal = "none";  // returned for a goal that the server hasn't sent
  const std::string name = g_player.GetKfHuodongFirstName(rowOf(race), goalIndex);
  const bool isReached = !name.empty() && name != kUnknownGoal;
  return GameString(texts::firstPlayer) + (isReached ? name : GameString(texts::nobodyYet));
}

// Returns the player's level, or the combat power of his lineup.
int32_t ownResult(GameNet::Race race) {
  return race == GameNet::LevelRace ? g_player.level : g_player.UpdateBattleValue();
}

// Returns whether the player has claimed the rewards for a goal. The mask has 32 bits: if there are more goals, all
// further ones share the last bit.
bool isGoalClaimed(uint32_t claimedGoals, int goalIndex) {
  constexpr int kLastBit = 31;
  const uint32_t bit = 1u << std::min(goalIndex, kLastBit);
  return (claimedGoals & bit) != 0;
}

// Returns null if the race or the goal doesn't exist.
engine::Ref<engine::Node> makeGoalRow(GameNet::Race race, int goalIndex) {
  const SRaceGoal* goal = findGoal(race, goalIndex);
  const Data::ServerEvent* event = g_player.FindServerEvent(race);
  if (!goal || !event) return nullptr;

  const int32_t freePlaces = placesLeft(race, goalIndex);
  const bool isPlaceLeft = freePlaces != 0;  // also true for kUnlimited
  const std::string placesText =
      freePlaces == kUnlimited ? GameString(texts::unlimited) : formatText("%d/%d", freePlaces, goal->places);

  const bool isRunning = event->running != 0;
  const bool isReached = ownResult(race) >= goal->required;
  const bool isClaimed = isGoalClaimed(event->claimed, goalIndex);
  return makeActivityGoalRow(
      {.title = goalTitle(race, goal->required),
       .rewards = goal->rewards,
       .progressCaption = GameString(texts::placesLeft),
       .progress = placesText,
       .note = firstPlayerText(race, goalIndex),
       .isClaimed = isClaimed,
       .isClaimable = isRunning && isReached && isPlaceLeft && !isClaimed,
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
