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

enum BattlePageRequest : uint8_t { PageClosed = 2 };  // sub id of main id 13

namespace texts {
constexpr uint32_t nextBattle = 1079, arena = 1080;
}

// --- Time between battles ---

// Seconds that the client waits for the record of a requested battle, before it gives this battle up.
constexpr float kLongestWaitForRecord = 5.1f;

// Returns the server's time in seconds. It doesn't depend on the clock of the device, because the player can change
// that clock.
int serverTime() {
  const auto steadyTime = static_cast<int64_t>(engine::steadyClock());
  return static_cast<int>(steadyTime + g_player.clockOffset);
}

// Returns the time at which the last battle has begun. If the server has sent a time that is still in the future,
// replaces it with the present time. Otherwise, the player would wait longer than one interval for the next battle.
int correctLastStart(int now) {
  g_player.lastPlaybackStart = std::min(g_player.lastPlaybackStart, now);
  return g_player.lastPlaybackStart;
}

// Returns the seconds since the last battle has begun.
int secondsSinceLastStart() {
  const int now = serverTime();
  const int64_t seconds = int64_t{now} - correctLastStart(now);
  return static_cast<int>(std::min<int64_t>(seconds, INT32_MAX));
}

// Returns the seconds between the beginnings of two battles. The server sends them with the statistics of the idle
// battles. Until these arrive, the value of the chapter table is used.
int battleInterval() {
  constexpr int kDefaultInterval = 40;
  const Data::CStory* statistics = g_player.GetAStory(g_player.serverIdleChapter);
  if (statistics) return statistics->info.battleInterval;

  const auto* chapter = tables().chapterBaseDataList.GetChapterBaseByID(Data::g_campaign.LastSelectChapter);
  return chapter ? chapter->interval : kDefaultInterval;
}

// Returns whether the next battle can begin. All times are in whole seconds, so the interval since the beginning of the
// last battle has certainly passed only when one more second is counted.
bool isNextBattleDue() { return secondsSinceLastStart() > battleInterval(); }

// Returns the line of the log that shows the countdown.
LogLine countdownLine(int seconds) {
  return {{GameString(texts::nextBattle)}, {formatText("(%d)", seconds), colours::orange}};
}

// Called when the record of a season duel has arrived. If the record is late, the client has put the duel back into the
// queue to request it again. In this case, makes the duel the current battle again.
void resumeLateSeasonDuel() {
  Data::BattleQueue& queue = Data::g_battle.queue;
  const bool isLate = !queue.current() && queue.isWaiting<Data::SeasonDuel>();
  if (isLate) queue.startNext();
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

  // The list of partners has no width until the player opens it. It then grows from its right edge.
  partners_ = engine::make<CMercenaryTableViewBigLayer>(m_pContainerLayer->size());
  m_pContainerLayer->addChild(partners_);
  m_pContainerLayer->setAnchor(1, 0.5f);
  m_pContainerLayer->setScaleX(0);

  // An animated skull replaces the one in the layout.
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
  pausesNextBattle_ = true;
  if (!isPlaying()) field_->removeHeadstones();  // headstones of former battles
  updateBossHint();
}

void CBattleLayer::onExit() {
  CGameLayer::onExit();
  constexpr uint8_t kUnused = 0;
  GameNet::Request(13, PageClosed, 1).U8(kUnused).Send();
}

void CBattleLayer::updateLayer() {
  partners_->updateLayer();
  if (!hasPlayed_) showTeamBeforeBattle();
  showTitles();

  // The glow shows beginners that there are free quick battles.
  constexpr int kLastBeginnerLevel = 29;
  const bool isBeginner = g_player.level <= kLastBeginnerLevel;
  const bool hasFreeQuickBattles = areQuickBattlesFree();
  setMarker(m_BtnFastFight, Marker::Glow, isBeginner && hasFreeQuickBattles);

  // The boss hint glows only if the player can follow it now.
  const bool canChallengeBoss = g_player.bossAttempts > 0;
  setMarker(m_BtnTip, Marker::Glow, canChallengeBoss);
}

// Shows the player's team, so that the battlefield isn't empty until the first battle begins. If the team hasn't
// changed since the last call, does nothing, so that its animations continue.
void CBattleLayer::showTeamBeforeBattle() {
  const Team team = ownTeamBeforeBattle();
  const auto isUnchanged = [&](int place) {
    const Fighter& fighter = team[static_cast<size_t>(place)];
    const Fighter& shown = playback_.fighter({Side::Left, place});
    return fighter.heroId == shown.heroId && fighter.level == shown.level &&
           fighter.reincarnation == shown.reincarnation && fighter.maxEnergy == shown.maxEnergy;
  };
  const bool isTeamShown = std::ranges::all_of(std::views::iota(0, kFightersOnASide), isUnchanged);
  if (isTeamShown) return;

  // A playback without a record contains only the fighters.
  const Data::CBattleData emptyRecord{};
  const Team noOpponents{};
  constexpr bool kLeftIsFirst = true;
  playback_.start(emptyRecord, team, noOpponents, kLeftIsFirst);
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
  updateCountdown();
}

// If the record of the requested battle doesn't arrive, gives this battle up and requests an idle battle.
void CBattleLayer::updateRequested() {
  if (timer_ <= kLongestWaitForRecord) return;
  timer_ = 0;
  NextBattle::requestIdleBattleInstead();
  showTitles();

  // If the record was lost with the connection, the server has begun the battle all the same, and has sent its starting
  // time at the new login. So the next battle isn't due yet, and the server won't begin the one requested above.
  if (!isNextBattleDue()) waitForNextBattle();
}

// Continues the playback. A moment after its end, ends the battle.
void CBattleLayer::updatePlaying(float dt) {
  constexpr float kSecondsBeforeResult = 1.5f;
  field_->setSoundOn(Game::shownPageId() == Page::Battle);
  const bool hasSecondPassed = timer_ > 1;
  if (hasSecondPassed) {
    timer_ = 0;
    NextBattle::requestChosenChapter();
    showTitles();  // the player may have chosen another battle
  }

  playback_.step(dt);
  if (!playback_.hasEnded()) return;
  secondsSincePlaybackEnd_ += dt;
  if (secondsSincePlaybackEnd_ <= kSecondsBeforeResult) return;
  endBattle();

  // The report of a new level would cover the next battle. If the player has chosen this battle, he wants to see it, so
  // the report has to wait.
  const bool hasChosenNextBattle = Data::g_battle.queue.findNext() != nullptr;
  if (!hasChosenNextBattle) reportNewLevel();
}

void CBattleLayer::waitForNextBattle() {
  if (phase_ == Phase::Playing) return;
  if (phase_ == Phase::Requested) NextBattle::postpone();
  phase_ = Phase::Waiting;

  // The page waits for at least a second, even if the next battle is due. If the server's clock is behind, the server
  // refuses the request as too early, and this function is called again. Without the wait, the client would repeat the
  // request again and again.
  timer_ = 0;

  const int seconds = secondsUntilNextBattle();
  showSecondsLeft(seconds);
  log_->add(countdownLine(seconds));
  showTitles();
}

// Updates the countdown, and requests the next battle when it is due. Called each second of the wait.
void CBattleLayer::updateCountdown() {
  const bool isBattleDue = isNextBattleDue();
  if (!isBattleDue) NextBattle::requestChosenChapter();

  const int seconds = secondsUntilNextBattle();
  showSecondsLeft(seconds);
  log_->replaceLast(countdownLine(seconds));

  // The headstones of the last battle disappear shortly before the next one.
  constexpr int kSecondsWithoutHeadstones = 2;
  if (seconds == kSecondsWithoutHeadstones) field_->removeHeadstones();

  showTitles();
  if (isBattleDue) RequestBattle();
}

void CBattleLayer::RequestBattle() {
  phase_ = Phase::Requested;
  timer_ = 0;
  NextBattle::request();
}

void CBattleLayer::onChallengeRefused() {
  const bool isChosenBattle = Data::g_battle.queue.current() != nullptr;
  if (!isRequested() || !isChosenBattle) return;

  // Makes updateRequested() give up the battle in the next frame, as if its record hadn't arrived in time.
  timer_ = kLongestWaitForRecord;
}

void CBattleLayer::playRecord() {
  // Read the kind of the opponent before endBattle() ends the former battle, because endBattle() changes it.
  const Against against = Data::g_battle.against();
  if (isPlaying()) endBattle();
  against_ = against;

  if (against_ == Against::OtherServer) resumeLateSeasonDuel();
  NextBattle::begin(g_BattleData);

  phase_ = Phase::Playing;
  hasPlayed_ = true;
  isReplay_ = false;
  secondsSincePlaybackEnd_ = 0;
  loot_ = takePendingDrops();
  g_player.lastPlaybackStart = serverTime();

  const BattleTeams teams = readTeams(against_);
  const bool beginsWithPause = std::exchange(pausesNextBattle_, false);
  playback_.start(g_BattleData, teams.left, teams.right, teams.leftIsFirst, beginsWithPause);
  field_->enter(playback_);

  showTitles();
  for (const LogLine& line : encounterLines(playback_, against_)) {
    log_->add(line);
  }
}

void CBattleLayer::replay() {
  playRecord();
  isReplay_ = true;
}

// --- Countdown and titles ---

int CBattleLayer::secondsUntilNextBattle() const { return std::max(battleInterval() - secondsSinceLastStart(), 0); }

void CBattleLayer::showSecondsLeft(int seconds) { m_pBmfTime->setText(formatText("%d", seconds)); }

// Shows the title of the current battle, and announces the next one. Between two battles, the page already shows the
// title of the next one.
void CBattleLayer::showTitles() {
  const NextBattle::Title next = isRequested() ? NextBattle::currentTitle() : NextBattle::nextTitle();
  const NextBattle::Title shown = isPlaying() ? NextBattle::playedTitle(playback_.record()) : next;
  showTitle(shown);
  announceDuringWait(next);
  announceDuringBattle(next, shown.chapter);
}

void CBattleLayer::showTitle(const NextBattle::Title& shown) {
  // NextBattle has no title for the guided duel, because the player hasn't chosen this duel.
  const bool isGuidedDuel = isPlaying() && against_ == Against::Masters;
  constexpr int kNoChapter = 0;
  m_lbTitle->setText(isGuidedDuel ? GameString(texts::arena) : shown.title);
  nodeBossTitle->setVisible(shown.isBoss && !isGuidedDuel);
  showLevels(isGuidedDuel ? kNoChapter : shown.chapter);
}

// Shows the player levels for which a chapter is meant: from two levels below the chapter's own level to two above it.
// A chapter for beginners has no lowest level, and its highest level is one above its own. Hides the levels if there is
// no such chapter.
void CBattleLayer::showLevels(int chapter) {
  const auto* row = tables().chapterBaseDataList.GetChapterBaseByID(chapter);
  nodeLevels->setVisible(row != nullptr);

  const int level = row ? row->level : 0;
  const bool isForBeginners = level <= 2;
  if (isForBeginners) {
    labelPreLevel->setText("--");
    labelNextLevel->setText(level > 0 ? formatText("%d", level + 1) : "--");
  } else {
    labelPreLevel->setText(formatText("%d", level - 2));
    labelNextLevel->setText(formatText("%d", level + 2));
  }
}

// Between two battles, shows the countdown and announces the next battle, both in the middle of the battlefield.
void CBattleLayer::announceDuringWait(const NextBattle::Title& next) {
  constexpr float kWidthBetweenTeams = 210;
  m_pNextChallenge1->setText(next.line);
  shrinkToWidth(m_pNextChallenge1, kWidthBetweenTeams);
  m_pNextChallenge1->setVisible(!isPlaying());
  m_pBmfTime->setVisible(!isPlaying());
}

// Announces the next battle below the title of the current one, but only if the player has chosen the next battle or
// its chapter.
//
// An announcement of another chapter that he hasn't chosen would reveal the result of the current battle. The server
// moves the idle battles on to the next chapter only after a victory, and reports this before the playback ends.
void CBattleLayer::announceDuringBattle(const NextBattle::Title& next, int currentChapter) {
  constexpr float kWidthBetweenButtons = 180;
  const bool hasChosenChapter = Data::g_campaign.chapterChoice != Data::CampaignState::NotChosen;
  const bool isInOtherChapter = currentChapter > 0 && currentChapter != next.chapter;
  const bool hasPlayerChosen = next.isChosen() || (hasChosenChapter && isInOtherChapter);
  const bool isAnnounced = isPlaying() && hasPlayerChosen;

  m_pNextChallenge2->setText(next.shortLine.empty() ? next.line : next.shortLine);
  shrinkToWidth(m_pNextChallenge2, kWidthBetweenButtons);
  m_pNextChallenge2->setVisible(isAnnounced);
  if (isAnnounced) nodeLevels->setVisible(false);  // the levels are in the same place
}

// --- Buttons ---

void CBattleLayer::updateBossHint() {
  // The hint depends on the former statistics of the idle battles, and not on the current ones. The former statistics
  // can belong to another chapter.
  constexpr int kHighWinRate = 94;  // percent
  const GameNet::SSCTaskInfo& formerStatistics = Data::g_OldStory;
  const bool isSameChapter = formerStatistics.chapterId == g_player.serverIdleChapter;
  const bool isChapterEasy = isSameChapter && formerStatistics.winRate > kHighWinRate;

  // Each victory over a boss opens the next chapter. After the last boss, the highest open chapter doesn't exist.
  const bool hasUnbeatenBoss = tables().chapterBaseDataList.GetChapterBaseByID(g_player.highestOpenChapter) != nullptr;
  showBossHint(hasUnbeatenBoss && isChapterEasy);
}

// Shows or hides the boss hint. The announcement of the next battle moves aside for it.
void CBattleLayer::showBossHint(bool isShown) {
  constexpr float kMiddleX = 240, kXBesideHint = 216;
  m_BtnTip->setVisible(isShown);
  labelBOSSWord->setVisible(isShown);
  m_pNextChallenge2->setX(isShown ? kXBesideHint : kMiddleX);
}

// Opens the story map, where the player can challenge bosses. Hides the boss hint, because it is no longer needed.
void CBattleLayer::OnBtn_WorldMap_Click() {
  playClickSound();
  showBossHint(false);
  Game::OpenInterface(Page::StoryMap);
}

// Opens the story map at the highest open chapter. The boss hint is about the boss of this chapter.
void CBattleLayer::OnBtn_Tips_Click() {
  OnBtn_WorldMap_Click();
  if (g_pStoryMainLayer) g_pStoryMainLayer->OpenLastChapterInf();
}

void CBattleLayer::OnBtn_Select_Open_Click() { partners_->toggle(); }

void CBattleLayer::OnBtn_FastFight_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  offerQuickBattles();
}

}  // namespace Halvorn
