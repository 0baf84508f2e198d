#include "Classes/UI/Skills/HeartDemonsLayer.h"

#include <algorithm>

#include "Classes/Base/Pictures.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Screens.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/Requests/Battle.h"
#include "Classes/UI/Campaign/Missions.h"
#include "Classes/UI/Skills/HeadCell.h"

namespace Halvorn {
namespace {

using Data::g_player;
using Data::g_skills;

namespace texts {
constexpr uint32_t level = 227, noAttempts = 261, notYet = 1124, demons = 1437, river = 1439, chapterOpens = 1441,
                   stageNumber = 1442, fight = 1443, practiceOpens = 1451, levelTooLow = 1485, enter = 1620;
}

constexpr int kStages = 5, kPracticeLevel = 20;
constexpr float kCellWidth = 92;

const auto& table() { return tables().heartDemonsBattleData; }

int bossIcon(int chapter) { return 1590 + 10 * chapter; }

bool isChapterOpen(int chapter) {
  return std::ranges::any_of(g_player.trialChapters, [&](const GameNet::_SoulMagicTypeInfo& each) {
    return each.chapterId == static_cast<uint32_t>(chapter) && each.open;
  });
}

int attemptsLeft(int chapter) { return g_skills.chapterHasBattled.at(static_cast<size_t>(chapter) - 1); }

}  // namespace

const TrialMode& TrialMode::of(int chapter) {
  static constexpr TrialMode kModes[] = {{1, 3, texts::river, false}, {4, 4, texts::demons, true}};
  return kModes[chapter >= kModes[1].firstChapter];
}

// --- What both show ---

HeartDemonsLayer::HeartDemonsLayer() {
  onClick("Btn_Enter_HeartPractice", [this](engine::Node*) {
    playClickSound();
    if (g_player.level < kPracticeLevel) return showTip(texts::practiceOpens, kPracticeLevel);
    const Data::CHero* lead = g_player.GetHeroFromDisplayList(0);
    leave();
    Game::OpenInterface(Page::Heroes);
    if (lead) Screens::openSharedPopup(Screens::SharedPopup::HeartPractice, lead->uid);
  });
}

void HeartDemonsLayer::leave() {
  Game::g_RootScene->popupNode()->removeChildByTag(HeartDemonsChapterLayer::kPlace.tag);
  removeFromParent();
}

void HeartDemonsLayer::showStage(int chapter, const _HeartDemonsLine& stage) {
  enum { Name = 2, Description, Reward };
  const TrialMode& mode = TrialMode::of(chapter);
  setText(m_lbDemonName, mode.name);
  m_pHeartPractice->setVisible(mode.hasPractice);
  if (!mode.hasPractice) {  // what is beside it comes into the middle
    const auto centre = [](const auto& action) { action->setPosition(240, action->y()); };
    centre(m_pBattleEnter);
    centre(m_pBattleSweep);
    centre(hint);
  }
  m_pBossHead->setPicture(formatText(g_szTemplateMonsterIconFileHead, bossIcon(chapter)));
  lb_name->setText(stage.texts[Name]);
  lb_description->setText(stage.texts[Description]);
  lb_bossReward->setText(stage.texts[Reward]);
  lb_battleTimes->setText(std::to_string(attemptsLeft(chapter)));
}

// --- The map ---

HeartDemonsChapterLayer::HeartDemonsChapterLayer() {
  onClick("Btn_Enter_HeartDemons", [this](engine::Node*) {
    playClickSound();
    if (isChapterOpen(chapter())) openPopup<HeartDemonsBattleLayer>(chapter());
  });
  onClick("Btn_Sweep_HeartDemons", [](engine::Node*) {});  // only stages are swept
}

void HeartDemonsChapterLayer::Initialize(int firstChapter) {
  first_ = firstChapter;
  const int count = TrialMode::of(first_).chapters;
  chapters_ = Strip::createAt(strip, kCellWidth, [this](int index, bool chosen) { return makeCell(index, chosen); });
  chapters_->setChoiceCheck([this](int index) {
    if (isChapterOpen(first_ + index)) return true;
    const auto* row = table().getDemonsAndRushTimesConfigDataByType(first_ + index);
    if (row) showTip(texts::chapterOpens, row->level);
    return false;
  });
  chapters_->onChoose([this](int) { updateLayer(); });
  chapters_->setCount(count);
  int open = 0;
  while (open + 1 < count && !isChapterOpen(first_ + open)) {
    ++open;
  }
  chapters_->choose(isChapterOpen(first_ + open) ? open : 0);
  m_pBattleEnter->setTitle(GameString(texts::enter));
  m_pBattleSweep->setVisible(false);
  hint->setVisible(false);
}

void HeartDemonsChapterLayer::updateLayer() {
  if (!chapters_) return;
  chapters_->refresh();
  m_pBattleEnter->setEnabled(isChapterOpen(chapter()));
  if (const auto* row = table().getHeartDemonsBattleDataByType(chapter())) showStage(chapter(), row->stages[0]);
}

engine::Ref<engine::Node> HeartDemonsChapterLayer::makeCell(int index, bool chosen) const {
  const int chapter = first_ + index;
  const auto* row = table().getHeartDemonsBattleDataByType(chapter);
  if (!row) return nullptr;
  const auto cell = createFromLayout<HeadCell>("layout/hd/HeadCell.layout");
  cell->showBoss(bossIcon(chapter), 0, row->stages[0].texts[0], isChapterOpen(chapter), chosen);
  return cell;
}

// --- The stages ---

HeartDemonsBattleLayer::HeartDemonsBattleLayer() {
  onClick("Btn_Enter_HeartDemons", &HeartDemonsBattleLayer::btn_Enter);
  onClick("Btn_Sweep_HeartDemons", &HeartDemonsBattleLayer::btn_sweep);
}

void HeartDemonsBattleLayer::Initialize(int chapter) {
  chapter_ = chapter;
  row_ = table().getHeartDemonsBattleDataByType(chapter);
  if (!row_) return;
  stages_ = Strip::createAt(strip, kCellWidth, [this](int index, bool chosen) { return makeCell(index, chosen); });
  stages_->setChoiceCheck([this](int index) {
    if (reachable(index) == index) return true;
    showTip(texts::levelTooLow);
    stages_->choose(reachable(index));
    updateLayer();
    return false;
  });
  stages_->onChoose([this](int) { updateLayer(); });
  stages_->setCount(kStages);
  stages_->choose(reachable(std::min(current(), kStages - 1)));
  m_pBattleEnter->setTitle(GameString(texts::fight));
}

const _HeartDemonsLine& HeartDemonsBattleLayer::stage(int index) const {
  return row_->stages.at(static_cast<size_t>(index));
}

bool HeartDemonsBattleLayer::isOpen(int index) const { return g_player.level >= stage(index).level; }

int HeartDemonsBattleLayer::current() const {
  return static_cast<int>(g_skills.chapterMaxIdBattled.at(static_cast<size_t>(chapter_) - 1)) - 1;
}

void HeartDemonsBattleLayer::updateLayer() {
  if (!stages_) return;
  stages_->refresh();
  const int chosen = stages_->chosenIndex();
  showStage(chapter_, stage(chosen));
  m_lbDemonName->setText(formatText("%s·%s", GameString(TrialMode::of(chapter_).name), stage(chosen).texts[0]));
  m_pBattleSweep->setVisible(chosen < current());
  m_pBattleEnter->setVisible(chosen == current());
  hint->setVisible(chosen > current());
}

engine::Ref<engine::Node> HeartDemonsBattleLayer::makeCell(int index, bool chosen) const {
  const auto cell = createFromLayout<HeadCell>("layout/hd/HeadCell.layout");
  cell->showBoss(bossIcon(chapter_), index + 1, gameText(texts::stageNumber, index + 1), isOpen(index), chosen);
  cell->showNeed(gameText(texts::level, stage(index).level));
  return cell;
}

// The battle page asks for it as soon as the running battle has ended.
void HeartDemonsBattleLayer::btn_Enter() {
  playClickSound();
  if (!stages_) return;  // a chapter that the tables lack
  if (!isOpen(stages_->chosenIndex())) return showTip(texts::levelTooLow);
  if (attemptsLeft(chapter_) == 0) return showTip(texts::noAttempts);
  const Data::TrialBattle battle{.chapter = chapter_, .stage = stages_->chosenIndex()};
  const bool isHeartDemon = TrialMode::of(chapter_).hasPractice;
  Data::g_battle.queue.add(isHeartDemon ? Data::Challenge(Data::HeartDemonBattle{battle}) : battle);
  leave();
  Game::OpenInterface(Page::Battle);
}

void HeartDemonsBattleLayer::btn_sweep() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (!stages_) return;
  if (attemptsLeft(chapter_) == 0) return showTip(texts::noAttempts);
  if (!requireRoomForDrops()) return;
  GameNet::Send_NET_GS_DEMONS_BATTLE_ENTER(static_cast<uint16_t>(chapter_),
                                           static_cast<uint16_t>(stages_->chosenIndex()), 1);
}

}  // namespace Halvorn
