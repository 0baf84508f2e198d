#include "Classes/UI/Guild/GHExerciseRoomLayer.h"

#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Logger.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"

namespace Halvorn {
namespace {

using Data::g_player, Data::g_united;
using GameNet::Request, GameNet::Wait;

namespace texts {
constexpr uint32_t ingots = 56, fewIngots = 434, fewFunds = 897, highest = 1346, lowGuild = 1348, price = 1351,
                   left = 1352, notBuilt = 1373, tooGood = 1374, usedUp = 1375, choosePartner = 1841, noRoom = 1842,
                   brings = 2201, teaches = 2249;
}

const CGHExerciseRoomData& rooms() { return tables().gHExerciseRoomData; }

// A level below 0 is none, and then nothing can be done here.
bool isValid() { return g_united.exerciseLevel >= 0; }

// None while it is not built.
const _SGHExerciseRoomData* room() {
  const int level = std::min<int>(g_united.exerciseLevel, rooms().GetGHExerciseRoomMaxLevel());
  return level > 0 ? rooms().GetGHExerciseRoomData(level) : nullptr;
}
const _SGHExerciseRoomData* nextRoom() {
  const int next = g_united.exerciseLevel + 1;
  return isValid() && next <= rooms().GetGHExerciseRoomMaxLevel() ? rooms().GetGHExerciseRoomData(next) : nullptr;
}

int exercisesLeft(const _SGHExerciseRoomData& room) { return std::max(room.times - g_player.exerciseTimes, 0); }

// If not, a tip says why.
bool canExercise() {
  const auto* here = room();
  if (!here) {
    showTip(texts::notBuilt);
  } else if (g_player.level >= here->playerLevelLimit) {
    showTip(texts::tooGood, g_player.level);
  } else if (requireIngots(here->price, texts::fewIngots)) {
    if (exercisesLeft(*here) > 0) return true;
    showTip(texts::usedUp);
  }
  return false;
}

}  // namespace

CGHExerciseRoomLayer::CGHExerciseRoomLayer() {
  onClick("OnHead_Click", &CGHExerciseRoomLayer::OnHead_Click);
  onClick("OnBtn_Excercise_Click", &CGHExerciseRoomLayer::OnBtn_Excercise_Click);
  onClick("OnBtn_Build_Click", &CGHExerciseRoomLayer::OnBtn_Build_Click);
}

void CGHExerciseRoomLayer::updateLayer() {
  const bool mayBuild = g_united.post > 0;
  setShown(m_pBuildNode, mayBuild);

  if (!isValid()) Logger::LogError("Exception: Sociaty-ExpRoomLevel");
  const auto* here = room();
  setShown(note, !here && !mayBuild);
  m_pExcerciseRoomLevel->setPicture(here ? formatText("texture/picture/escort_txt_%d.png", here->level)
                                         : "texture/picture/room_no_build.png");
  m_lbExcerciseRoomLevel->setText(here ? formatText("Lv.%d", here->level) : GameString(texts::noRoom));
  setShown(m_pExcerciseCost, here);
  setShown(m_pExcerciseCountDesc, here);
  setShown(experience, here);
  if (here) {
    setText(experience, texts::brings, here->experience);
    setGreenOrRed(experience, g_player.level < here->playerLevelLimit);  // else it teaches him nothing
    setText(m_pExcerciseCost, texts::price, here->price, GameString(texts::ingots));
    setGreenOrRed(m_pExcerciseCost, hasIngots(here->price));
    setText(m_pExcerciseCountDesc, texts::left, exercisesLeft(*here));
    setGreenOrRed(m_pExcerciseCountDesc, exercisesLeft(*here) > 0);
  }

  const auto* next = nextRoom();
  setShown(m_pSpriteCostIcon, next);
  setShown(m_pBtnBuild, next);
  m_pBuildCost->setText(next ? std::to_string(next->buildPrice) : isValid() ? GameString(texts::highest) : "");
  shrinkToWidth(m_pBuildCost, 108);
  setGreenOrRed(m_pBuildCost, !next || static_cast<int64_t>(g_united.fund) >= next->buildPrice);
  setShown(teaches, next);
  if (!next) return;
  setText(teaches, texts::teaches, next->playerLevelLimit - 1);
  setGreenOrRed(teaches, g_player.level < next->playerLevelLimit);
}

void CGHExerciseRoomLayer::choose(int head) {
  head_ = head;
  for (size_t i = 0; i < ticks_.size(); ++i) {
    setShown(ticks_[i], static_cast<int>(i) == head);
  }
}

void CGHExerciseRoomLayer::OnHead_Click(engine::Node* sender) {
  if (isWaitingForReply() || !isValid()) return;
  playClickSound();
  head_ = sender->tag();
  if (canExercise()) choose(head_);
}

void CGHExerciseRoomLayer::OnBtn_Excercise_Click() {
  if (isWaitingForReply() || !isValid()) return;
  playClickSound();
  if (!canExercise()) return;
  if (head_ < 0) return showTip(texts::choosePartner);
  report("练功房训练", {{"times", "1"}});
  Request(21, 24).Send(Wait::SpinnerAtOnce);
  ignoreRepeatedTaps();
}

void CGHExerciseRoomLayer::OnBtn_Build_Click() {
  if (isWaitingForReply() || !isValid()) return;
  playClickSound();
  const auto* next = nextRoom();
  if (!next) return showTip(texts::highest);
  if (g_united.level < next->guildLevel) return showTip(texts::lowGuild, next->guildLevel);
  if (static_cast<int64_t>(g_united.fund) < next->buildPrice) return showTip(texts::fewFunds);
  report("练功房建造", {{"times", "1"}});
  Request(21, 23).Send(Wait::SpinnerAtOnce);
  ignoreRepeatedTaps();
}

}  // namespace Halvorn
