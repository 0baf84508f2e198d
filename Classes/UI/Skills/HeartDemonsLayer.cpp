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
#include "Classes/UI/Campaign/BagRoom.h"
#include "Classes/UI/Skills/HeadCell.h"

namespace Halvorn {
namespace {

using Data::g_player;
using Data::g_skills;

namespace texts {
constexpr uint32_t venture = 1439, heartDemons = 1437;
constexpr uint32_t showStages = 1620, fight = 1443;  // titles of m_pBattleEnter
constexpr uint32_t requiredLevel = 227, stageNumber = 1442;
constexpr uint32_t chapterOpensAtLevel = 1441, heartMethodsOpenAtLevel = 1451, levelTooLow = 1485, noAttemptsLeft = 261;
}  // namespace texts

constexpr int kStages = 5;

// One of the two kinds of trials: the venture or the heart demons.
struct TrialKind {
  int firstChapter;
  int chapterCount;
  uint32_t nameText;
};
constexpr TrialKind kVenture{.firstChapter = 1, .chapterCount = 3, .nameText = texts::venture};
constexpr TrialKind kHeartDemons{.firstChapter = 4, .chapterCount = 4, .nameText = texts::heartDemons};

bool isHeartDemonChapter(int chapter) { return chapter >= kHeartDemons.firstChapter; }
const TrialKind& kindOf(int chapter) { return isHeartDemonChapter(chapter) ? kHeartDemons : kVenture; }

const HeartDemonsBattleData& trialTable() { return tables().heartDemonsBattleData; }

// Returns the number of the picture that shows all bosses of a chapter: 1600 for the first chapter, then 1610, 1620 and
// so on.
int bossIcon(int chapter) {
  constexpr int kFirstChapterIcon = 1600;
  return kFirstChapterIcon + 10 * (chapter - 1);
}

bool isChapterOpen(int chapter) {
  return std::ranges::any_of(g_player.trialChapters, [chapter](const GameNet::_SoulMagicTypeInfo& trial) {
    return trial.chapterId == static_cast<uint32_t>(chapter) && trial.open;
  });
}

// Returns whether a chapter is open. If not, shows a tip with the level that opens it.
bool requireOpenChapter(int chapter) {
  if (isChapterOpen(chapter)) return true;
  const auto* conditions = trialTable().getDemonsAndRushTimesConfigDataByType(chapter);
  if (conditions) showTip(texts::chapterOpensAtLevel, conditions->level);
  return false;
}

// Returns how often the player can still fight or sweep in a chapter today.
int attemptsLeft(int chapter) {
  const auto& attemptsLeftToday = g_skills.chapterHasBattled;  // in spite of its name
  const auto chapterIndex = static_cast<size_t>(chapter) - 1;
  return attemptsLeftToday.at(chapterIndex);
}

}  // namespace

// --- Common parts of both popups ---

TrialLayer::TrialLayer() { onClick("Btn_Enter_HeartPractice", &TrialLayer::openHeartMethods); }

void TrialLayer::showStage(int chapter, const _HeartDemonsLine& stage) {
  m_pBossHead->setPicture(formatText(g_szTemplateMonsterIconFileHead, bossIcon(chapter)));
  lb_name->setText(stage.bossName);
  lb_description->setText(stage.bossDescription);
  lb_bossReward->setText(stage.rewardNames);
  lb_battleTimes->setText(std::to_string(attemptsLeft(chapter)));

  // Only the heart demons have heart methods as rewards. In the venture, the button for heart methods is hidden, and
  // the buttons beside it move to the middle.
  const bool hasHeartMethods = isHeartDemonChapter(chapter);
  m_pHeartPractice->setVisible(hasHeartMethods);
  if (!hasHeartMethods) moveButtonsToMiddle();
}

void TrialLayer::moveButtonsToMiddle() {
  constexpr float kMiddle = 240;
  m_pBattleEnter->setPosition(kMiddle, m_pBattleEnter->y());
  m_pBattleSweep->setPosition(kMiddle, m_pBattleSweep->y());
  hint->setPosition(kMiddle, hint->y());
}

// Opens the heart methods of the lead hero, above the page with the heroes.
void TrialLayer::openHeartMethods() {
  constexpr int kRequiredLevel = 20;
  playClickSound();
  if (g_player.level < kRequiredLevel) return showTip(texts::heartMethodsOpenAtLevel, kRequiredLevel);

  const Data::CHero* leadHero = g_player.FindLeadHero();
  closeTrialPopups();
  Game::OpenInterface(Page::Heroes);
  if (leadHero) Screens::openSharedPopup(Screens::SharedPopup::HeartPractice, leadHero->uid);
}

void TrialLayer::closeTrialPopups() {
  Game::g_RootScene->popupNode()->removeChildByTag(HeartDemonsChapterLayer::kPlace.tag);
  removeFromParent();
}

// --- Popup with the chapters ---

HeartDemonsChapterLayer::HeartDemonsChapterLayer() {
  onClick("Btn_Enter_HeartDemons", [this](engine::Node*) {
    playClickSound();
    if (isChapterOpen(chosenChapter())) openPopup<HeartDemonsBattleLayer>(chosenChapter());
  });

  // The shared layout needs a handler for its sweep button, too. This popup hides the button, because the player sweeps
  // single stages and not whole chapters.
  onClick("Btn_Sweep_HeartDemons", [](engine::Node*) {});
}

void HeartDemonsChapterLayer::Initialize(int firstChapter) {
  firstChapter_ = firstChapter;
  chapters_ =
      Strip::createAt(strip, HeadCell::kWidth, [this](int index, bool isChosen) { return makeCell(index, isChosen); });
  chapters_->setChoiceCheck([this](int index) { return requireOpenChapter(chapterAt(index)); });
  chapters_->onChoose([this](int) { updateLayer(); });
  chapters_->setCount(kindOf(firstChapter).chapterCount);
  chapters_->choose(indexOfFirstOpenChapter());

  m_pBattleEnter->setTitle(GameString(texts::showStages));
  m_pBattleSweep->setVisible(false);
  hint->setVisible(false);
}

// Returns the index of the first open chapter, or 0 if none is open.
int HeartDemonsChapterLayer::indexOfFirstOpenChapter() const {
  for (int index = 0; index < chapters_->count(); ++index) {
    if (isChapterOpen(chapterAt(index))) return index;
  }
  return 0;
}

void HeartDemonsChapterLayer::updateLayer() {
  if (!chapters_) return;  // before Initialize
  chapters_->refresh();
  m_pBattleEnter->setEnabled(isChapterOpen(chosenChapter()));

  const auto* row = trialTable().getHeartDemonsBattleDataByType(chosenChapter());
  if (!row) return;
  const _HeartDemonsLine& firstStage = row->stages[0];  // represents the chapter
  showStage(chosenChapter(), firstStage);
  setText(m_lbDemonName, kindOf(chosenChapter()).nameText);
}

engine::Ref<engine::Node> HeartDemonsChapterLayer::makeCell(int index, bool isChosen) const {
  constexpr int kLowestQuality = 0;  // gives the boss a plain frame
  const int chapter = chapterAt(index);
  const auto* row = trialTable().getHeartDemonsBattleDataByType(chapter);
  if (!row) return nullptr;

  const auto cell = createFromLayout<HeadCell>(HeadCell::kLayout);
  cell->showBoss(bossIcon(chapter), kLowestQuality);
  cell->setCaption(row->stages[0].chapterName);
  if (isChosen) cell->markAsChosen();
  if (!isChapterOpen(chapter)) cell->showLock();
  return cell;
}

// --- Popup with the stages of a chapter ---

HeartDemonsBattleLayer::HeartDemonsBattleLayer() {
  onClick("Btn_Enter_HeartDemons", &HeartDemonsBattleLayer::btn_Enter);
  onClick("Btn_Sweep_HeartDemons", &HeartDemonsBattleLayer::btn_sweep);
}

void HeartDemonsBattleLayer::Initialize(int chapter) {
  chapter_ = chapter;
  chapterRow_ = trialTable().getHeartDemonsBattleDataByType(chapter);
  if (!chapterRow_) return;

  stages_ =
      Strip::createAt(strip, HeadCell::kWidth, [this](int index, bool isChosen) { return makeCell(index, isChosen); });
  stages_->setChoiceCheck([this](int index) { return requireChoosableStage(index); });
  stages_->onChoose([this](int) { updateLayer(); });
  stages_->setCount(kStages);

  // At first, the next stage is chosen. If the player's level is too low for it, the stage before it is chosen.
  const int lastIndex = kStages - 1;
  const int nextIndex = std::min(nextStageIndex(), lastIndex);
  stages_->choose(isChoosable(nextIndex) ? nextIndex : nextIndex - 1);
  m_pBattleEnter->setTitle(GameString(texts::fight));
}

const _HeartDemonsLine& HeartDemonsBattleLayer::stageAt(int index) const {
  return chapterRow_->stages.at(static_cast<size_t>(index));
}

// Returns whether the player has the level that a stage requires.
bool HeartDemonsBattleLayer::hasRequiredLevel(int index) const { return g_player.level >= stageAt(index).level; }

// Returns whether the player's level is high enough for a stage. Always returns true for the first stage, because there
// is no stage before it that could be chosen instead.
bool HeartDemonsBattleLayer::isChoosable(int index) const { return index == 0 || hasRequiredLevel(index); }

// Returns whether the player may choose a stage in the list. If not, shows a tip and chooses the stage before it.
bool HeartDemonsBattleLayer::requireChoosableStage(int index) {
  if (isChoosable(index)) return true;
  showTip(texts::levelTooLow);
  stages_->choose(index - 1);
  updateLayer();
  return false;
}

// Returns the index of the next stage, which is the first one that the player hasn't won yet. Returns 5 if he has won
// all stages.
int HeartDemonsBattleLayer::nextStageIndex() const {
  const auto& nextBosses = g_skills.chapterMaxIdBattled;  // in spite of its name
  const auto chapterIndex = static_cast<size_t>(chapter_) - 1;
  const auto nextBoss = static_cast<int>(nextBosses.at(chapterIndex));  // counted from 1
  return nextBoss - 1;
}

void HeartDemonsBattleLayer::updateLayer() {
  if (!stages_) return;  // before Initialize, or unknown chapter
  stages_->refresh();

  const int chosenIndex = stages_->chosenIndex();
  const _HeartDemonsLine& chosenStage = stageAt(chosenIndex);
  showStage(chapter_, chosenStage);
  const char* kindName = GameString(kindOf(chapter_).nameText);
  m_lbDemonName->setText(formatText("%s·%s", kindName, chosenStage.chapterName));

  // The player can sweep the stages that he has won, and fight the next one. The stages after it aren't open yet.
  m_pBattleSweep->setVisible(chosenIndex < nextStageIndex());
  m_pBattleEnter->setVisible(chosenIndex == nextStageIndex());
  hint->setVisible(chosenIndex > nextStageIndex());
}

engine::Ref<engine::Node> HeartDemonsBattleLayer::makeCell(int index, bool isChosen) const {
  const int stageNumber = index + 1;
  const int quality = stageNumber;  // gives each stage a different frame

  const auto cell = createFromLayout<HeadCell>(HeadCell::kLayout);
  cell->showBoss(bossIcon(chapter_), quality);
  cell->setCaption(gameText(texts::stageNumber, stageNumber));
  if (isChosen) cell->markAsChosen();
  if (!hasRequiredLevel(index)) cell->showLock(gameText(texts::requiredLevel, stageAt(index).level));
  return cell;
}

// Adds the battle against the chosen boss to the queue, and opens the battle page. This page requests the battle as
// soon as the current one has ended.
void HeartDemonsBattleLayer::btn_Enter() {
  playClickSound();
  if (!stages_) return;  // unknown chapter
  if (!hasRequiredLevel(stages_->chosenIndex())) return showTip(texts::levelTooLow);
  if (attemptsLeft(chapter_) == 0) return showTip(texts::noAttemptsLeft);

  // The type of the battle decides which title the battle page shows.
  const Data::TrialBattle battle{.chapter = chapter_, .stage = stages_->chosenIndex()};
  if (isHeartDemonChapter(chapter_)) {
    Data::g_battle.queue.add(Data::HeartDemonBattle{battle});
  } else {
    Data::g_battle.queue.add(battle);
  }
  closeTrialPopups();
  Game::OpenInterface(Page::Battle);
}

// Requests a sweep of the chosen stage.
void HeartDemonsBattleLayer::btn_sweep() {
  constexpr uint16_t kSweep = 1;
  if (isWaitingForReply()) return;
  playClickSound();
  if (!stages_) return;  // unknown chapter
  if (attemptsLeft(chapter_) == 0) return showTip(texts::noAttemptsLeft);
  if (!requireRoomForDrops()) return;

  const auto chapter = static_cast<uint16_t>(chapter_);
  const auto stageIndex = static_cast<uint16_t>(stages_->chosenIndex());
  GameNet::Send_NET_GS_DEMONS_BATTLE_ENTER(chapter, stageIndex, kSweep);
}

}  // namespace Halvorn
