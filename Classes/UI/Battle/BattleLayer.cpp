#include "Classes/UI/Battle/BattleLayer.h"

#include <algorithm>
#include <cstdint>
#include <ranges>
#include <utility>

#include "Classes/Base/Pages.h"
#include "Classes/Base/Popups.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Battle/BattleSentences.h"
#include "Classes/UI/Battle/BattleSetLayer.h"
#include "Classes/UI/Battle/BattleStatisticalLayer.h"
#include "Classes/UI/Battle/BattleTeams.h"
#include "Classes/UI/Battle/QuickBattles.h"
#include "Classes/UI/Campaign/StoryMainLayer.h"
#include "Classes/UI/Hub/Markers.h"
#include "Classes/UI/People/PlayerShengJiLayer.h"
#include "engine/Device.h"
#include "engine/Skeleton.h"

namespace Halvorn {
namespace {

using Data::Against, Data::g_BattleData, Data::g_player;

enum BattlePageRequest : uint8_t { PageClosed = 2 };

namespace texts {
constexpr uint32_t nextBattle = 1079, arena = 1080;
}

// --- Time between battles ---

// Seconds until a requested battle is given up.
constexpr float kLongestWaitForRecord = 5.1f;

// Returns the time in seconds of the server's clock. The player can't change it by the clock of his device.
int serverTime() {
  const auto steadyTime = static_cast<int64_t>(engine::steadyClock());
  return static_cast<int>(steadyTime + g_player.clockOffset);
}

// Returns the seconds since the last battle has begun. If the server has sent a start in the future, replaces it by the
// present time, so that the player never waits for longer than a whole interval.
int secondsSinceLastStart() {
  const int now = serverTime();
  g_player.lastPlaybackStart = std::min(g_player.lastPlaybackStart, now);
  return static_cast<int>(std::min<int64_t>(int64_t{now} - g_player.lastPlaybackStart, INT32_MAX));
}

// Returns the seconds between the beginnings of two battles.
int battleInterval() {
  constexpr int kDefaultInterval = 40;
  const Data::CStory* statistics = g_player.GetAStory(g_player.serverIdleChapter);
  if (statistics) return statistics->info.battleInterval;

  const auto* chapter = tables().chapterBaseDataList.GetChapterBaseByID(Data::g_campaign.LastSelectChapter);
  return chapter ? chapter->interval : kDefaultInterval;
}

}  // namespace

CBattleLayer* g_pBattleLayer = nullptr;

CBattleLayer::CBattleLayer()
    : globalPointer_(g_pBattleLayer, this),
      field_(engine::make<BattleField>([this](FighterId actor, const Data::BattleAction& action, int round) {
        log_->add(actionLine(playback_, actor, action, round));
      })),
      playback_(*field_) {
  onClick("OnBtn_Tips_Click", &CBattleLayer::OnBtn_Tips_Click);
  onClick("OnBtn_Set_Click", [](engine::Node*) { openPopup<CBattleSetLayer>(); });
  onClick("OnBtn_Count_Click", [](engine::Node*) { openPopup<CBattleStatisticalLayer>(); });
  onClick("OnBtn_WorldMap_Click", &CBattleLayer::OnBtn_WorldMap_Click);
  onClick("OnBtn_FastFight_Click", &CBattleLayer::OnBtn_FastFight_Click);
  onClick("OnBtn_Select_Open_Click", &CBattleLayer::OnBtn_Select_Open_Click);
}

void CBattleLayer::onNodeLoaded() {
  m_FightLayer->addChild(field_);
  log_ = engine::make<BattleLog>(m_ContentLayer->size());
  m_ContentLayer->addChild(log_);

  // The list of partners is folded to the right edge until the player opens it.
  partners_ = engine::make<CMercenaryTableViewBigLayer>(m_pContainerLayer->size());
  m_pContainerLayer->addChild(partners_);
  m_pContainerLayer->setAnchor(1, 0.5f);
  m_pContainerLayer->setScaleX(0);

  const auto skull =
      engine::Skeleton::create("skeleton/other_effect/bosslogo.json", "skeleton/other_effect/bosslogo.atlas");
  if (skull) {
    spriteSkull->setVisible(false);
    skull->setPosition(spriteSkull->position() - engine::Point{1.5f, 5});
    skull->play("animation", true);
    nodeBossTitle->addChild(skull);
  }
  waitForNextBattle();
}

void CBattleLayer::onEnter() {
  CGameLayer::onEnter();
  updateLayer();
  isFirstBattle_ = true;
  if (!isPlaying()) field_->CleanHeadStone();
  BtnTipBlink();
}

void CBattleLayer::onExit() {
  CGameLayer::onExit();
  constexpr uint8_t kUnused = 0;
  GameNet::Request(13, PageClosed, 1).U8(kUnused).Send();
}

void CBattleLayer::updateLayer() {
  partners_->updateLayer();
  if (!hasPlayed_) showTeamBeforeBattle();
  showTitle();

  // The glow shows beginners that there are free quick battles.
  constexpr int kLastBeginnerLevel = 29;
  const bool hasFreeQuickBattles = areQuickBattlesFree();
  setMarker(m_BtnFastFight, Marker::Glow, g_player.level <= kLastBeginnerLevel && hasFreeQuickBattles);
  setMarker(m_BtnTip, Marker::Glow, g_player.bossAttempts > 0);
}

// Shows the player's team until the first battle begins, because the battlefield would be empty. If it is shown
// already, does nothing, so that its animations continue.
void CBattleLayer::showTeamBeforeBattle() {
  const Team team = ownTeamBeforeBattle();
  const auto isShown = [&](int place) {
    const Fighter& fighter = team[static_cast<size_t>(place)];
    const Fighter& shown = playback_.fighter({Side::Left, place});
    return fighter.heroId == shown.heroId && fighter.level == shown.level &&
           fighter.reincarnation == shown.reincarnation && fighter.maxEnergy == shown.maxEnergy;
  };
  const bool isTeamShown = std::ranges::all_of(std::views::iota(0, kFightersOnASide), isShown);
  if (isTeamShown) return;

  constexpr bool kLeftIsFirst = true;
  playback_.start({}, team, {}, kLeftIsFirst);
  field_->enter(playback_);
}

// --- The phases of a battle ---

void CBattleLayer::updateBattle(float dt) {
  timer_ += dt;
  field_->sortByDepth();
  switch (phase_) {
    case Phase::Waiting:
      updateWaiting();
      break;
    case Phase::Requested:
      updateRequested();
      break;
    case Phase::Playing:
      updatePlaying(dt);
      break;
  }
}

void CBattleLayer::updateWaiting() {
  if (timer_ < 1) return;
  timer_ = 0;
  OnRequestBattle();
}

// Requests an idle battle if no record has arrived for a while.
void CBattleLayer::updateRequested() {
  if (timer_ <= kLongestWaitForRecord) return;
  timer_ = 0;
  NextBattle::requestIdleBattleInstead();
  showTitle();

  // The record may have been lost with the connection. Then the new login has told the client when this battle has
  // begun, and the next one isn't due yet.
  const bool isTooEarly = secondsSinceLastStart() <= battleInterval();
  if (isTooEarly) waitForNextBattle();
}

void CBattleLayer::updatePlaying(float dt) {
  field_->setSounds(Game::shownPageId() == Page::Battle);
  if (timer_ > 1) {
    timer_ = 0;
    NextBattle::requestChosenChapter();
    showTitle();  // the player may have chosen another battle
  }

  playback_.step(dt);
  if (!playback_.hasEnded()) return;

  constexpr float kPauseBeforeResult = 1.5f;  // seconds
  secondsSinceLastAction_ += dt;
  if (secondsSinceLastAction_ <= kPauseBeforeResult) return;
  BattleEnd();

  // The report of a new level would hide the next battle. So it waits if the player has chosen this battle.
  const bool hasChosenBattle = Data::g_battle.queue.findNext() != nullptr;
  if (!hasChosenBattle) reportNewLevel();
}

void CBattleLayer::waitForNextBattle() {
  if (phase_ == Phase::Playing) return;
  if (phase_ == Phase::Requested) NextBattle::postpone();
  phase_ = Phase::Waiting;
  // Waits for at least a second. Otherwise, the client would send requests without a pause if the server's clock is
  // behind.
  timer_ = 0;
  log_->add(showCountdown());
  showTitle();
}

void CBattleLayer::OnRequestBattle() {
  constexpr int kSecondsWithoutHeadstones = 2;
  const int secondsLeft = battleInterval() - secondsSinceLastStart();
  const bool isBattleDue = secondsLeft < 0;
  if (!isBattleDue) NextBattle::requestChosenChapter();
  log_->replaceLast(showCountdown());
  if (secondsLeft == kSecondsWithoutHeadstones) field_->CleanHeadStone();
  showTitle();
  if (isBattleDue) RequestBattle();
}

void CBattleLayer::RequestBattle() {
  phase_ = Phase::Requested;
  timer_ = 0;
  NextBattle::request();
}

void CBattleLayer::refuseChallenge() {
  const bool isChosenBattle = Data::g_battle.queue.current() != nullptr;
  if (phase_ == Phase::Requested && isChosenBattle) timer_ = kLongestWaitForRecord;
}

void CBattleLayer::playRecord() {
  // The end of a battle that is still played back changes the kind of battle, so it must be read before.
  const Against against = Data::g_battle.against();
  if (phase_ == Phase::Playing) BattleEnd();
  against_ = against;

  // A duel of the season returns to the queue if its record is late. Now that the record has arrived, it is the current
  // battle.
  Data::BattleQueue& queue = Data::g_battle.queue;
  const bool isLateSeasonDuel =
      against_ == Against::OtherServer && !queue.current() && queue.isWaiting<Data::SeasonDuel>();
  if (isLateSeasonDuel) queue.startNext();
  NextBattle::begin(g_BattleData);

  phase_ = Phase::Playing;
  hasPlayed_ = true;
  isReplay_ = false;
  secondsSinceLastAction_ = 0;
  loot_ = takePendingDrops();
  g_player.lastPlaybackStart = serverTime();

  const BattleTeams teams = readTeams(against_);
  const bool pausesFirst = std::exchange(isFirstBattle_, false);
  playback_.start(g_BattleData, teams.left, teams.right, teams.leftIsFirst, pausesFirst);
  field_->enter(playback_);
  showTitle();
  for (const LogLine& line : encounterLines(playback_, against_)) {
    log_->add(line);
  }
}

void CBattleLayer::replay() {
  playRecord();
  isReplay_ = true;
}

// --- Countdown and titles ---

int CBattleLayer::secondsLeft() const { return std::max(battleInterval() - secondsSinceLastStart(), 0); }

// Shows the countdown above the battlefield, and returns its line for the log. So both always show the same seconds.
LogLine CBattleLayer::showCountdown() {
  const int seconds = secondsLeft();
  m_pBmfTime->setText(formatText("%d", seconds));
  return {{GameString(texts::nextBattle)}, {formatText("(%d)", seconds), colours::orange}};
}

// Shows the titles of the current and the next battle.
void CBattleLayer::showTitle() {
  const NextBattle::Title next = phase_ == Phase::Requested ? NextBattle::current() : NextBattle::next();
  const NextBattle::Title shown = isPlaying() ? NextBattle::playedTitle(playback_.record()) : next;

  // The duel of the beginner's guide has no title, because the player hasn't chosen it.
  const bool isGuidedDuel = isPlaying() && against_ == Against::Masters;
  m_lbTitle->setText(isGuidedDuel ? GameString(texts::arena) : shown.title);
  nodeBossTitle->setVisible(shown.isBoss && !isGuidedDuel);
  showLevels(isGuidedDuel ? 0 : shown.chapter);

  // During a battle, the next one is announced only if the player has chosen it, or its chapter. Otherwise, a new
  // chapter would reveal that the current battle, which opens this chapter, will be won.
  const bool isChapterChosen = Data::g_campaign.chapterChoice != Data::CampaignState::NotChosen;
  const bool isInAnotherChapter = shown.chapter > 0 && shown.chapter != next.chapter;
  const bool isNextChosen = next.isChosen() || (isChapterChosen && isInAnotherChapter);
  showNextBattle(next, isNextChosen);
}

void CBattleLayer::showNextBattle(const NextBattle::Title& next, bool isAnnouncedDuringBattle) {
  constexpr float kWidthBetweenTeams = 210;
  m_pNextChallenge1->setText(next.line);
  shrinkToWidth(m_pNextChallenge1, kWidthBetweenTeams);
  m_pNextChallenge1->setVisible(!isPlaying());
  m_pBmfTime->setVisible(!isPlaying());

  constexpr float kWidthBetweenButtons = 180;
  const bool isAnnounced = isPlaying() && isAnnouncedDuringBattle;
  m_pNextChallenge2->setText(next.aside.empty() ? next.line : next.aside);
  shrinkToWidth(m_pNextChallenge2, kWidthBetweenButtons);
  m_pNextChallenge2->setVisible(isAnnounced);
  if (isAnnounced) nodeLevels->setVisible(false);  // they are in the same place
}

// Shows the player levels for which the chapter is meant. Hides them if there is no such chapter.
void CBattleLayer::showLevels(int chapter) {
  const auto* row = tables().chapterBaseDataList.GetChapterBaseByID(chapter);
  nodeLevels->setVisible(row != nullptr);

  const int level = row ? row->level : 0;
  if (level > 2) {
    labelPreLevel->setText(formatText("%d", level - 2));
    labelNextLevel->setText(formatText("%d", level + 2));
  } else {
    labelPreLevel->setText("--");
    labelNextLevel->setText(level > 0 ? formatText("%d", level + 1) : "--");
  }
}

// --- Buttons ---

void CBattleLayer::BtnTipBlink() {
  constexpr int kEasyWinRate = 94;  // percent
  const bool hasOpenBoss = tables().chapterBaseDataList.GetChapterBaseByID(g_player.highestOpenChapter) != nullptr;
  const bool isSameChapter = Data::g_OldStory.chapterId == g_player.serverIdleChapter;
  const bool isEasy = isSameChapter && Data::g_OldStory.winRate > kEasyWinRate;
  showBossHint(hasOpenBoss && isEasy);
}

void CBattleLayer::showBossHint(bool isShown) {
  m_BtnTip->setVisible(isShown);
  labelBOSSWord->setVisible(isShown);
  m_pNextChallenge2->setX(isShown ? 216 : 240);  // makes room for the button
}

void CBattleLayer::OnBtn_WorldMap_Click() {
  playClickSound();
  showBossHint(false);
  Game::OpenInterface(Page::StoryMap);
}

void CBattleLayer::OnBtn_Tips_Click() {
  OnBtn_WorldMap_Click();
  if (g_pStoryMainLayer) g_pStoryMainLayer->OpenLastChapterInf();
}

void CBattleLayer::OnBtn_Select_Open_Click() { partners_->fold(); }

void CBattleLayer::OnBtn_FastFight_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  offerQuickBattles();
}

}  // namespace Halvorn
