#include "Classes/UI/Guild/GHExerciseRoomLayer.h"

#include <algorithm>

#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Logger.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/PaperColours.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Guild/GuildRequests.h"

namespace Halvorn {
namespace {

using Data::g_player, Data::g_united;
using GameNet::Request, GameNet::Wait;

namespace texts {
constexpr uint32_t ingots = 56, tooFewIngots = 434, guildFundTooSmall = 897, roomHasHighestLevel = 1346,
                   guildLevelTooLow = 1348, exercisePrice = 1351, exercisesLeft = 1352, roomNotBuilt = 1373,
                   playerLevelTooHigh = 1374, noExercisesLeft = 1375, choosePartnerFirst = 1841, notBuilt = 1842,
                   experienceGained = 2201, highestPlayerLevel = 2249;
}

// Names of events in the analytics.
constexpr const char* kExerciseEvent = "练功房训练";
constexpr const char* kBuildingEvent = "练功房建造";

const CGHExerciseRoomData& levelTable() { return tables().gHExerciseRoomData; }

// Returns false if the server has sent a negative level. The partners and the buttons then ignore taps.
bool isLevelValid() { return g_united.exerciseLevel >= 0; }

// Returns the table row of the room's level, or null if the room isn't built. A level above the highest one in the
// table counts as the highest one.
const _SGHExerciseRoomData* findRoom() {
  const int highestLevel = levelTable().GetGHExerciseRoomMaxLevel();
  const int level = std::min<int>(g_united.exerciseLevel, highestLevel);
  return level > 0 ? levelTable().GetGHExerciseRoomData(level) : nullptr;
}

// Returns the table row of the next level, or null if the room's level is invalid or the highest one.
const _SGHExerciseRoomData* findNextLevel() {
  const int nextLevel = g_united.exerciseLevel + 1;
  const bool exists = isLevelValid() && nextLevel <= levelTable().GetGHExerciseRoomMaxLevel();
  return exists ? levelTable().GetGHExerciseRoomData(nextLevel) : nullptr;
}

bool canGuildPay(int32_t price) { return static_cast<int64_t>(g_united.fund) >= price; }

// Returns whether the player's level is low enough for exercises in a room of this level. The room can't teach anything
// to players whose level is higher.
bool isPlayerLevelAllowed(const _SGHExerciseRoomData& room) { return g_player.level < room.playerLevelLimit; }

// Returns how often the player can still exercise today.
int exercisesLeft(const _SGHExerciseRoomData& room) { return std::max(room.times - g_player.exerciseTimes, 0); }

// Returns whether the player can exercise now. If not, shows a tip with the reason.
bool requireConditionsForExercise() {
  const auto* room = findRoom();
  if (!room) {
    showTip(texts::roomNotBuilt);
    return false;
  }
  if (!isPlayerLevelAllowed(*room)) {
    showTip(texts::playerLevelTooHigh, g_player.level);
    return false;
  }
  if (!requireIngots(room->price, texts::tooFewIngots)) return false;
  if (exercisesLeft(*room) == 0) {
    showTip(texts::noExercisesLeft);
    return false;
  }
  return true;
}

}  // namespace

CGHExerciseRoomLayer::CGHExerciseRoomLayer() {
  onClick("OnHead_Click", &CGHExerciseRoomLayer::OnHead_Click);
  onClick("OnBtn_Excercise_Click", &CGHExerciseRoomLayer::OnBtn_Excercise_Click);
  onClick("OnBtn_Build_Click", &CGHExerciseRoomLayer::OnBtn_Build_Click);
}

// --- What the popup shows ---

void CGHExerciseRoomLayer::updateLayer() {
  if (!isLevelValid()) Logger::LogError("Exception: Sociaty-ExpRoomLevel");
  const bool canBuild = g_united.post != Data::GuildMember::Ordinary;
  const auto* room = findRoom();
  showRoom(room);
  if (room) showExercise(*room);
  setShown(note, !room && !canBuild);  // says who can build
  setShown(m_pBuildNode, canBuild);
  showNextLevel(findNextLevel());
}

void CGHExerciseRoomLayer::showRoom(const _SGHExerciseRoomData* room) {
  const bool isBuilt = room != nullptr;
  setShown(m_pExcerciseCost, isBuilt);
  setShown(m_pExcerciseCountDesc, isBuilt);
  setShown(experience, isBuilt);
  if (room) {
    m_pExcerciseRoomLevel->setPicture(formatText("texture/picture/escort_txt_%d.png", room->level));
    m_lbExcerciseRoomLevel->setText(formatText("Lv.%d", room->level));
  } else {
    m_pExcerciseRoomLevel->setPicture("texture/picture/room_no_build.png");
    m_lbExcerciseRoomLevel->setText(GameString(texts::notBuilt));
  }
}

void CGHExerciseRoomLayer::showExercise(const _SGHExerciseRoomData& room) {
  const int timesLeft = exercisesLeft(room);
  setText(experience, texts::experienceGained, room.experience);
  setGreenOrRed(experience, isPlayerLevelAllowed(room));
  setText(m_pExcerciseCost, texts::exercisePrice, room.price, GameString(texts::ingots));
  setGreenOrRed(m_pExcerciseCost, hasIngots(room.price));
  setText(m_pExcerciseCountDesc, texts::exercisesLeft, timesLeft);
  setGreenOrRed(m_pExcerciseCountDesc, timesLeft > 0);
}

void CGHExerciseRoomLayer::showNextLevel(const _SGHExerciseRoomData* nextLevel) {
  constexpr float kCostWidth = 108;
  const bool hasNextLevel = nextLevel != nullptr;
  setShown(m_pSpriteCostIcon, hasNextLevel);
  setShown(m_pBtnBuild, hasNextLevel);
  setShown(teaches, hasNextLevel);

  if (nextLevel) {
    m_pBuildCost->setText(std::to_string(nextLevel->buildPrice));
    setGreenOrRed(m_pBuildCost, canGuildPay(nextLevel->buildPrice));
    const int highestPlayerLevel = nextLevel->playerLevelLimit - 1;
    setText(teaches, texts::highestPlayerLevel, highestPlayerLevel);
    setGreenOrRed(teaches, isPlayerLevelAllowed(*nextLevel));
  } else {
    m_pBuildCost->setText(isLevelValid() ? GameString(texts::roomHasHighestLevel) : "");
    m_pBuildCost->setColor(onPaper::good);
  }
  shrinkToWidth(m_pBuildCost, kCostWidth);
}

void CGHExerciseRoomLayer::showChosenPartner() {
  for (size_t i = 0; i < ticks_.size(); ++i) {
    const bool isChosen = static_cast<int>(i) == partner_;
    setShown(ticks_[i], isChosen);
  }
}

void CGHExerciseRoomLayer::clearPartnerChoice() {
  partner_ = kNoPartner;
  showChosenPartner();
}

// --- Taps ---

void CGHExerciseRoomLayer::OnHead_Click(engine::Node* sender) {
  if (isWaitingForReply() || !isLevelValid()) return;
  playClickSound();
  // Stores the choice even if the player can't exercise now, but shows the tick only if he can.
  partner_ = sender->tag();
  if (requireConditionsForExercise()) showChosenPartner();
}

void CGHExerciseRoomLayer::OnBtn_Excercise_Click() {
  if (isWaitingForReply() || !isLevelValid()) return;
  playClickSound();
  if (!requireConditionsForExercise()) return;
  if (partner_ == kNoPartner) return showTip(texts::choosePartnerFirst);

  report(kExerciseEvent, {{"times", "1"}});
  Request(21, GuildRequest::Exercise).Send(Wait::SpinnerAtOnce);
  ignoreRepeatedTaps();
}

void CGHExerciseRoomLayer::OnBtn_Build_Click() {
  if (isWaitingForReply() || !isLevelValid()) return;
  playClickSound();
  const auto* nextLevel = findNextLevel();
  if (!nextLevel) return showTip(texts::roomHasHighestLevel);
  if (g_united.level < nextLevel->guildLevel) return showTip(texts::guildLevelTooLow, nextLevel->guildLevel);
  if (!canGuildPay(nextLevel->buildPrice)) return showTip(texts::guildFundTooSmall);

  report(kBuildingEvent, {{"times", "1"}});
  Request(21, GuildRequest::BuildExerciseRoom).Send(Wait::SpinnerAtOnce);
  ignoreRepeatedTaps();
}

}  // namespace Halvorn
