/*
 * Shows the chapters of the guild's dungeon with their bosses, and starts battles and ranking
 * requests. The id of the shown chapter lives in g_guild, not in the popup, so the free functions
 * at the top and other popups can read it. Choosing a cell stores the id and then calls
 * updateLayer(), which redraws the popup from the chapter's table row and from the boss's record
 * in g_united. The table gives fixed values such as the full life, and the record gives changing
 * ones such as the remaining life. A timer refreshes only the recovery time between these updates.
 */
#include "Classes/UI/Guild/GHChapterBattleLayer.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/MoreArrows.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Drops.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Guild/GHChapterTipsLayer.h"
#include "Classes/UI/Guild/GHMapCell.h"
#include "Classes/UI/Guild/GuildRequests.h"

namespace Halvorn {
namespace {

using Data::g_guild, Data::g_player, Data::g_united;
using GameNet::Request, GameNet::Wait;

namespace texts {
constexpr uint32_t bossRecoversIn = 893, noAttemptsLeft = 895, chapterNotOpenYet = 899, bossBeaten = 901,
                   storyChapterTooLow = 964;
}

const CUnitedChapterBasedata& chapterTable() { return tables().unitedChapterBasedata; }

std::string chapterPicture(uint32_t chapterId) {
  return formatText("texture/picture/chapter_battle_map_%d.png", chapterId);
}

// Chapters open in the order of their ids, so one number is enough. With a progress of 3, chapters
// 1 to 3 are open and 4 is locked. With 0, even the first one is locked.
bool isLocked(uint32_t chapterId) {
  const uint32_t highestOpenChapter = g_united.dungeonProgress;
  return chapterId > highestOpenChapter;
}

// Ids start at 1 but cells at 0, so cell 0 holds chapter 1 and cell 4 holds chapter 5.
constexpr uint32_t kFirstChapterId = 1;

// Returns the id of the chapter in a cell of the list.
uint32_t chapterIdAt(int index) { return kFirstChapterId + static_cast<uint32_t>(index); }

// Returns how often the player can still fight the chapter's boss today.
uint32_t attemptsLeft(uint32_t chapterId) {
  constexpr uint32_t kAttemptsPerDay = 2;
  const auto* ownBattles = g_united.getPlayerUChapter(chapterId);
  const uint32_t usedAttempts = ownBattles ? ownBattles->attempts : 0;
  // The minimum keeps the unsigned subtraction from wrapping. Three used attempts count as 2 and
  // leave 0, whereas 2 - 3 would give a huge number.
  return kAttemptsPerDay - std::min(usedAttempts, kAttemptsPerDay);
}

// Call this before updateLayer(), which finds the chapter to draw through shownChapterId().
void setShownChapter(uint32_t chapterId) { g_guild.UnitedChapterIndex = chapterId; }

}  // namespace

uint32_t shownChapterId() { return g_guild.UnitedChapterIndex; }

const _SUnitedChapterBasedata* findShownChapter() {
  return chapterTable().GetSUnitedChapterBasedataByID(static_cast<int32_t>(shownChapterId()));
}

void fightBoss() {
  const uint32_t chapterId = shownChapterId();
  const auto* boss = g_united.getUnitedChapter(chapterId);
  // A chapter without a record has no boss to fight, and is treated like one whose boss has no
  // life left.
  const bool isBossAlive = boss && boss->bossLife > 0;
  if (!isBossAlive) return showTip(texts::bossBeaten);
  if (attemptsLeft(chapterId) == 0) return showTip(texts::noAttemptsLeft);

  // CGHChapterResultLayer will show all drops in g_drops, so the drops of earlier battles are removed.
  Data::g_drops.DropItem.clear();
  Data::g_drops.DropEquip.clear();
  Request(21, GuildDungeonRequest::FightBoss, 4).U32(chapterId).Send(Wait::SpinnerAtOnce);
}

CGHChapterBattleLayer::CGHChapterBattleLayer() {
  onClick("OnBtn_Battle_Click", &CGHChapterBattleLayer::OnBtn_Battle_Click);
  onClick("OnBtn_Rank_Click", &CGHChapterBattleLayer::OnBtn_Rank_Click);
}

void CGHChapterBattleLayer::onNodeLoaded() {
  createChapterList();
  // The id is set directly, so shownChapterId() is valid whatever the list does with the choice
  // below.
  setShownChapter(kFirstChapterId);
  chapters_->setCount(chapterTable().GetSUnitedChapterBasedataSize());
  chapters_->choose(0);
}

void CGHChapterBattleLayer::createChapterList() {
  constexpr float kCellWidth = 125;
  chapters_ = Strip::createAt(m_pContainerLayer, kCellWidth, [](int index, bool isChosen) {
    const uint32_t chapterId = chapterIdAt(index);
    const auto* chapter = chapterTable().GetSUnitedChapterBasedataByID(static_cast<int32_t>(chapterId));
    // A chapter that the table lacks still gets a cell, but with an empty name.
    return createMapCell({.picture = chapterPicture(chapterId),
                          .name = chapter ? chapter->name : "",
                          .isChosen = isChosen,
                          .isLocked = isLocked(chapterId)});
  });
  // Turns down locked chapters and tells the player why. With a progress of 3, the cell with index
  // 3 holds chapter 4 and is refused.
  chapters_->setChoiceCheck([](int index) {
    const bool isOpen = !isLocked(chapterIdAt(index));
    if (!isOpen) showTip(texts::chapterNotOpenYet);
    return isOpen;
  });
  chapters_->onChoose([this](int index) {
    setShownChapter(chapterIdAt(index));
    updateLayer();
  });
  addScrollArrows(*chapters_);
}

void CGHChapterBattleLayer::onEnter() {
  CGameLayer::onEnter();
  // If the first chapter is locked, all others are too, because their ids are higher.
  const bool isDungeonLocked = isLocked(kFirstChapterId);
  if (isDungeonLocked) showTip(texts::chapterNotOpenYet);
  schedule("countdown", [this](float) { showRecoveryTime(); }, {.interval = 1});
}

void CGHChapterBattleLayer::requestData() {
  Request(21, GuildDungeonRequest::ChapterList).Send(Wait::SpinnerAfterSecond, GameNet::ScreenRefresh{});
}

void CGHChapterBattleLayer::updateLayer() {
  const auto* chapter = findShownChapter();
  // Without a table row, the popup keeps what it showed before.
  if (!chapter) return;
  chapters_->refresh();
  scene->setPicture(chapterPicture(shownChapterId()));
  name->setText(chapter->name);
  story->setText(chapter->text);
  showBoss(*chapter);
  showRecoveryTime();
  showPossibleRewards(*chapter);
}

void CGHChapterBattleLayer::showBoss(const _SUnitedChapterBasedata& chapter) {
  const auto* boss = g_united.getUnitedChapter(shownChapterId());
  // Only open chapters have a record, so its absence switches from the attempts to the waiting
  // text.
  const bool isChapterOpen = boss != nullptr;
  setShown(m_pNodeLeftInfo, isChapterOpen);
  setShown(m_lbWaitOpen, !isChapterOpen);
  m_pRemainCount->setText(std::to_string(attemptsLeft(shownChapterId())));

  const int32_t fullLife = chapter.life;
  // The 64-bit subtraction keeps its sign and can't wrap. A full life of 50000 and a remaining
  // life of 20000 give a damage of 30000, and the bar stands at 60 percent. Without a record, the
  // damage is 0.
  const int64_t damage = boss ? fullLife - int64_t{boss->bossLife} : 0;
  // The check avoids a division by zero if the table gives no life.
  const float percent = fullLife > 0 ? 100 * static_cast<float>(damage) / static_cast<float>(fullLife) : 0;
  m_pCurProg->setPercent(percent);
  m_pProgressNum->setText(formatText("%d/%d", damage, fullLife));
}

// Shows the time until the boss recovers, such as "2:03:04:05" for two days and some hours. On the last day, the form
// is "03:04:05".
void CGHChapterBattleLayer::showRecoveryTime() {
  constexpr int kMinute = 60, kHour = 60 * kMinute, kDay = 24 * kHour;
  const auto* boss = g_united.getUnitedChapter(shownChapterId());
  const int seconds = boss ? static_cast<int>(boss->countdown) : 0;
  const bool isRecovering = seconds > 0;
  setShown(m_pleftTime, isRecovering);
  if (!isRecovering) return;

  const std::string days = seconds >= kDay ? formatText("%d:", seconds / kDay) : "";
  // Each remainder drops the larger units before the division. For 183845 seconds, the days are 2,
  // the rest of 11045 seconds gives 3 hours, and 245 seconds remain for 4 minutes and 5 seconds,
  // so the text is "2:03:04:05".
  const std::string time =
      formatText("%02d:%02d:%02d", seconds % kDay / kHour, seconds % kHour / kMinute, seconds % kMinute);
  setText(m_pleftTime, texts::bossRecoversIn, days + time);
}

void CGHChapterBattleLayer::showPossibleRewards(const _SUnitedChapterBasedata& chapter) {
  for (size_t i = 0; i < items_.size(); ++i) {
    // The table row must hold at least as many item ids as the popup has item panels.
    const Thing item{.kind = Thing::Item, .id = chapter.items[i]};
    showThing(items_[i], item);
    itemNames_[i]->setText(lookOf(item).name);
  }
}

// Ordinary members can fight the boss only if they have reached a certain chapter of the story. Officers and the leader
// don't need this chapter. Before they fight him, a popup lets them choose between fighting and healing him.
void CGHChapterBattleLayer::OnBtn_Battle_Click() {
  // Taps are ignored while a reply is pending, so a quick second tap doesn't send another request.
  if (isWaitingForReply()) return;
  playClickSound();
  const bool canHealBoss = g_united.post != Data::GuildMember::Ordinary;
  if (canHealBoss) {
    openPopup<CGHChapterTipLayer>();
    return;
  }

  const auto* chapter = findShownChapter();
  // If the table lacks the chapter, this check is skipped and fightBoss() decides alone.
  const bool isStoryChapterTooLow = chapter && g_player.highestOpenChapter < chapter->requiredStoryChapter;
  if (isStoryChapterTooLow) return showTip(texts::storyChapterTooLow, chapter->name);
  fightBoss();
}

void CGHChapterBattleLayer::OnBtn_Rank_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  Request(21, GuildDungeonRequest::DamageRanking, 4).U32(shownChapterId()).Send(Wait::SpinnerAtOnce);
}

}  // namespace Halvorn
