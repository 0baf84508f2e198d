#include "Classes/UI/Guild/GHChapterBattleLayer.h"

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

namespace Halvorn {
namespace {

using Data::g_guild, Data::g_player, Data::g_united;
using GameNet::Request, GameNet::Wait;

namespace texts {
constexpr uint32_t recovers = 893, fought = 895, locked = 899, beaten = 901, storyTooShort = 964;
}

constexpr float kCellWidth = 125;
constexpr uint32_t kAttempts = 2;

std::string pictureOf(uint32_t chapter) { return formatText("texture/picture/chapter_battle_map_%d.png", chapter); }

uint32_t attemptsLeft(uint32_t chapter) {
  const auto* own = g_united.getPlayerUChapter(chapter);
  return own ? kAttempts - std::min(+own->attempts, kAttempts) : kAttempts;
}

bool isLocked(int chapter) { return static_cast<uint32_t>(chapter) > g_united.dungeonProgress; }

const _SUnitedChapterBasedata* chapterRow() {
  return tables().unitedChapterBasedata.GetSUnitedChapterBasedataByID(static_cast<int32_t>(g_guild.UnitedChapterIndex));
}

}  // namespace

void challengeBoss() {
  const uint32_t id = g_guild.UnitedChapterIndex;
  const auto* chapter = g_united.getUnitedChapter(id);
  if (!chapter || chapter->bossLife == 0) return showTip(texts::beaten);
  if (attemptsLeft(id) == 0) return showTip(texts::fought);
  Data::g_drops.DropItem.clear();
  Data::g_drops.DropEquip.clear();
  Request(21, 19, 4).U32(id).Send(Wait::SpinnerAtOnce);
}

CGHChapterBattleLayer::CGHChapterBattleLayer() {
  onClick("OnBtn_Battle_Click", &CGHChapterBattleLayer::OnBtn_Battle_Click);
  onClick("OnBtn_Rank_Click", [](engine::Node*) {
    if (isWaitingForReply()) return;
    playClickSound();
    Request(21, 21, 4).U32(g_guild.UnitedChapterIndex).Send(Wait::SpinnerAtOnce);
  });
}

void CGHChapterBattleLayer::onNodeLoaded() {
  chapters_ = Strip::createAt(m_pContainerLayer, kCellWidth, [](int index, bool chosen) {
    const auto* row = tables().unitedChapterBasedata.GetSUnitedChapterBasedataByID(index + 1);
    return mapCell({.picture = pictureOf(static_cast<uint32_t>(index + 1)),
                    .name = row ? row->name : "",
                    .chosen = chosen,
                    .locked = isLocked(index + 1)});
  });
  chapters_->setChoiceCheck([](int index) {
    if (isLocked(index + 1)) showTip(texts::locked);
    return !isLocked(index + 1);
  });
  chapters_->onChoose([this](int index) {
    g_guild.UnitedChapterIndex = static_cast<uint32_t>(index + 1);
    updateLayer();
  });
  addScrollArrows(*chapters_);
  g_guild.UnitedChapterIndex = 1;
  chapters_->setCount(tables().unitedChapterBasedata.GetSUnitedChapterBasedataSize());
  chapters_->choose(0);
}

void CGHChapterBattleLayer::onEnter() {
  CGameLayer::onEnter();
  if (isLocked(1)) showTip(texts::locked);
  schedule("countdown", [this](float) { showTime(); }, {.interval = 1});
}

void CGHChapterBattleLayer::requestData() { Request(21, 17).Send(Wait::SpinnerAfterSecond, GameNet::ScreenRefresh{}); }

void CGHChapterBattleLayer::updateLayer() {
  const uint32_t id = g_guild.UnitedChapterIndex;
  const auto* row = chapterRow();
  if (!row) return;
  chapters_->refresh();
  scene->setPicture(pictureOf(id));
  name->setText(row->name);
  story->setText(row->text);

  const auto* chapter = g_united.getUnitedChapter(id);
  const int64_t taken = chapter ? row->life - int64_t{chapter->bossLife} : 0;
  setShown(m_pNodeLeftInfo, chapter);
  setShown(m_lbWaitOpen, !chapter);
  m_pRemainCount->setText(std::to_string(attemptsLeft(id)));
  m_pCurProg->setPercent(row->life > 0 ? 100 * static_cast<float>(taken) / static_cast<float>(row->life) : 0);
  m_pProgressNum->setText(formatText("%d/%d", taken, row->life));
  showTime();

  for (size_t i = 0; i < items_.size(); ++i) {
    const Thing item{.kind = Thing::Item, .id = row->items[i]};
    showThing(items_[i], item);
    names_[i]->setText(lookOf(item).name);
  }
}

void CGHChapterBattleLayer::showTime() {
  constexpr int kMinute = 60, kHour = 60 * kMinute, kDay = 24 * kHour;
  const auto* chapter = g_united.getUnitedChapter(g_guild.UnitedChapterIndex);
  const int seconds = chapter ? static_cast<int>(chapter->countdown) : 0;
  setShown(m_pleftTime, seconds > 0);
  if (seconds <= 0) return;
  const std::string clock =
      formatText("%02d:%02d:%02d", seconds % kDay / kHour, seconds % kHour / kMinute, seconds % kMinute);
  const std::string days = seconds >= kDay ? formatText("%d:", seconds / kDay) : "";
  setText(m_pleftTime, texts::recovers, days + clock);
}

void CGHChapterBattleLayer::OnBtn_Battle_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (g_united.post > 0) {
    openPopup<CGHChapterTipLayer>();
    return;
  }
  const auto* row = chapterRow();
  if (row && g_player.highestOpenChapter < row->requiredStoryChapter) return showTip(texts::storyTooShort, row->name);
  challengeBoss();
}

}  // namespace Halvorn
