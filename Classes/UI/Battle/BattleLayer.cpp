#include "Classes/UI/Battle/BattleLayer.h"

#include <algorithm>
#include <ranges>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Battle/BattleSetLayer.h"
#include "Classes/UI/Battle/BattleStatisticalLayer.h"
#include "Classes/UI/Battle/BattleTeams.h"
#include "Classes/UI/Battle/NextBattle.h"
#include "Classes/UI/Campaign/Missions.h"
#include "Classes/UI/Campaign/StoryMainLayer.h"
#include "Classes/UI/Hub/Markers.h"
#include "Classes/UI/People/PlayerShengJiLayer.h"
#include "engine/Device.h"
#include "engine/Skeleton.h"
#include "sdk/Analytics.h"

namespace Halvorn {
namespace {

using Data::Against, Data::g_BattleData, Data::g_player;

constexpr float kResultDelay = 1.5f;  // after the last action
constexpr float kNoAnswer = 5.1f;     // then the battle is asked for again
constexpr int kUsualInterval = 40;    // seconds, when neither story nor chapter tells
constexpr int kHeadstonesGo = 2;      // seconds before the next battle

namespace texts {
constexpr uint32_t nextBattle = 1079, arena = 1080, noneLeft = 695, fastFight = 696, noIngots = 303, newcomers = 1106,
                   firstVipDays = 1196, notWonYet = 1855, fastFights = 743, bagFull = 2181;
}

// The server's seconds, whatever the player does to the clock of the phone.
int now() { return static_cast<int>(static_cast<int64_t>(engine::steadyClock()) + g_player.clockOffset); }

// Since the last battle began. One that lies ahead is none.
int elapsed() {
  g_player.lastPlaybackStart = std::min(g_player.lastPlaybackStart, now());
  return static_cast<int>(std::min<int64_t>(int64_t{now()} - g_player.lastPlaybackStart, INT32_MAX));
}

const SChapterBaseData* chapter() {
  return tables().chapterBaseDataList.GetChapterBaseByID(Data::g_campaign.LastSelectChapter);
}

int interval() {
  if (const Data::CStory* story = g_player.GetAStory(g_player.serverIdleChapter)) return story->info.battleInterval;
  return chapter() ? chapter()->interval : kUsualInterval;
}

struct FastBattles {
  int number, free, left, price;  // the next one's number and price
};

FastBattles fastBattles() {
  const auto& byVip = tables().fastBattleBuyVipData;
  const int bought = g_player.quickBattlesToday, free = byVip.GetBossFreeTImesByVipLevel(g_player.vipLevel);
  const int left = byVip.GetBossBuyTImesByVipLevel(g_player.vipLevel) - bought;
  if (bought < free) return {.number = bought + 1, .free = free - bought, .left = left, .price = 0};
  const std::optional<int> special = bonusValue(QuickBattleBonus);
  const int usual = tables().fastBattleBuyData.GetCostByID(bought - free + 1);
  return {.number = bought + 1, .free = 0, .left = left, .price = special.value_or(usual)};
}

// The text that says why there is none now, or 0.
uint32_t noFastBattle() {
  if (fastBattles().left <= 0) return texts::noneLeft;
  const bool isChosen = Data::g_campaign.chapterChoice == Data::CampaignState::Chosen;
  if (isChosen && Data::g_campaign.LastSelectChapter != g_player.serverIdleChapter) {
    return texts::notWonYet;  // he is still on his way there
  }
  const Data::CStory* story = g_player.GetAStory(g_player.serverIdleChapter);
  const bool isWon = !story || story->info.winRate > 0;  // they go as those of the chapter before them
  return isWon ? 0 : texts::notWonYet;
}

bool canFightFast() {
  const uint32_t reason = noFastBattle();
  if (reason) showTip(reason);
  return reason == 0;
}

// How much more they bring in a player's first days; or that the bag has no room for it.
std::string note() {
  constexpr int kBattles = 20;
  if (!Data::hasRoomForEquipment()) return GameString(texts::bagFull);
  const auto* row = tables().chapterBaseDataList.GetChapterBaseByID(g_player.serverIdleChapter);
  const std::string lack = row ? lackOfRoom(row->missions.front(), kBattles) : "";
  if (!lack.empty()) return lack;
  const Data::EventsState& events = Data::g_events;
  const bool isNew = events.ServerBufId == QuickBattleBonus;
  if (!isNew && events.OpenVipBufId != QuickBattleBonus) return "";
  const auto* gift =
      tables().newCharGiftData.GetSNewCharGiftDataByDays(isNew ? events.NewCharDays : events.OpenVipDays);
  return gift ? gameText(isNew ? texts::newcomers : texts::firstVipDays, gift->multiplier) : "";
}

}  // namespace

CBattleLayer* g_pBattleLayer = nullptr;

CBattleLayer::CBattleLayer()
    : globalPointer_(g_pBattleLayer, this),
      field_(engine::make<BattleField>(
          [this](FighterId who, const Data::BattleAction& action, int round) { tellAction(who, action, round); })),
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
  partners_ = engine::make<CMercenaryTableViewBigLayer>(m_pContainerLayer->size());
  m_pContainerLayer->addChild(partners_);
  m_pContainerLayer->setAnchor(1, 0.5f);  // it folds to the right
  m_pContainerLayer->setScaleX(0);
  if (const auto skull =
          engine::Skeleton::create("skeleton/other_effect/bosslogo.json", "skeleton/other_effect/bosslogo.atlas")) {
    spriteSkull->setVisible(false);
    skull->setPosition(spriteSkull->position() - engine::Point{1.5f, 5});
    skull->play("animation", true);
    nodeBossTitle->addChild(skull);
  }
  CheckBattleStatus();
}

void CBattleLayer::onEnter() {
  CGameLayer::onEnter();
  updateLayer();
  firstBattle_ = true;
  if (!isPlaying()) field_->CleanHeadStone();  // who comes to see the next battle
  BtnTipBlink();
}

void CBattleLayer::onExit() {
  CGameLayer::onExit();
  GameNet::Request(13, 2, 1).U8(0).Send();
}

void CBattleLayer::updateLayer() {
  partners_->updateLayer();
  if (!hasFought_) showOwnTeam();
  showTitle();
  // Beginners learn of what costs them nothing.
  constexpr int kBeginner = 29;
  const bool isFree = fastBattles().free > 0 && noFastBattle() == 0;
  setMarker(m_BtnFastFight, Marker::Glow, g_player.level <= kBeginner && isFree);
  setMarker(m_BtnTip, Marker::Glow, g_player.bossAttempts > 0);
}

// Nobody has to look at an empty field until the first battle comes.
void CBattleLayer::showOwnTeam() {
  const Team team = readOwnTeam();
  const auto stands = [&](int place) {
    const Fighter &now = team[static_cast<size_t>(place)], &shown = playback_.fighter({Side::Left, place});
    return now.heroId == shown.heroId && now.level == shown.level && now.reincarnation == shown.reincarnation &&
           now.maxRage == shown.maxRage;
  };
  if (std::ranges::all_of(std::views::iota(0, kFightersOnASide), stands)) return;
  playback_.start({}, team, {}, true);
  field_->enter(playback_);
}

// --- The cycle ---

void CBattleLayer::updateBattle(float dt) {
  clock_ += dt;
  field_->sortByDepth();
  switch (cycle_) {
    case Cycle::Waiting:
      if (clock_ < 1) return;
      clock_ = 0;
      OnRequestBattle();
      return;
    case Cycle::Requested:
      if (clock_ <= kNoAnswer) return;
      clock_ = 0;
      NextBattle::requestAgain();
      showTitle();
      if (elapsed() <= interval()) CheckBattleStatus();  // a login has told of one whose record was lost
      return;
    case Cycle::Playing:
      field_->setSounds(Game::shownPageId() == Page::Battle);
      if (clock_ > 1) {
        clock_ = 0;
        NextBattle::goToChosenChapter();
        showTitle();  // the player may have chosen a battle meanwhile
      }
      playback_.step(dt);
      if (!playback_.hasEnded()) return;
      endDelay_ += dt;
      if (endDelay_ <= kResultDelay) return;
      BattleEnd();
      if (!Data::g_battle.queue.findNext()) reportNewLevel();  // it would lie over what the player has asked for
      return;
  }
}

void CBattleLayer::refuseChallenge() {
  if (cycle_ == Cycle::Requested && Data::g_battle.queue.current()) clock_ = kNoAnswer;
}

int CBattleLayer::secondsLeft() const { return std::max(interval() - elapsed(), 0); }

// Over the field and in the log, which never say different seconds.
LogLine CBattleLayer::countDown() {
  const int left = secondsLeft();
  m_pBmfTime->setText(formatText("%d", left));
  return {{GameString(texts::nextBattle)}, {formatText("(%d)", left), colours::orange}};
}

void CBattleLayer::CheckBattleStatus() {
  if (cycle_ == Cycle::Playing) return;
  if (cycle_ == Cycle::Requested) NextBattle::postpone();
  cycle_ = Cycle::Waiting;
  clock_ = 0;  // at least a second, so that a server whose clock is behind is not asked without end
  log_->add(countDown());
  showTitle();
}

void CBattleLayer::OnRequestBattle() {
  const bool isDue = elapsed() > interval();
  if (!isDue) NextBattle::goToChosenChapter();
  log_->replaceLast(countDown());
  if (interval() - elapsed() == kHeadstonesGo) field_->CleanHeadStone();
  showTitle();
  if (isDue) RequestBattle();
}

void CBattleLayer::RequestBattle() {
  cycle_ = Cycle::Requested;
  clock_ = 0;
  NextBattle::request();
}

// What comes next, over the field as well until it has been asked for.
void CBattleLayer::showTitle() {
  const bool playing = cycle_ == Cycle::Playing;
  const NextBattle::Title next = cycle_ == Cycle::Requested ? NextBattle::current() : NextBattle::next();
  const NextBattle::Title shown = playing ? NextBattle::of(playback_.record()) : next;
  const bool guided = playing && against_ == Against::Masters;  // nobody has asked for it
  // A chapter that this very battle opens would tell how it ends.
  const bool isChapterChosen = Data::g_campaign.chapterChoice != Data::CampaignState::NotChosen;
  const bool goesElsewhere = next.isChosen() || (isChapterChosen && shown.chapter > 0 && shown.chapter != next.chapter);
  m_lbTitle->setText(guided ? GameString(texts::arena) : shown.title);
  nodeBossTitle->setVisible(shown.isBoss && !guided);
  showLevels(guided ? 0 : shown.chapter);
  m_pNextChallenge1->setText(next.line);
  shrinkToWidth(m_pNextChallenge1, 210);  // between the teams
  m_pNextChallenge2->setText(next.aside.empty() ? next.line : next.aside);
  shrinkToWidth(m_pNextChallenge2, 180);  // between the buttons
  m_pNextChallenge1->setVisible(!playing);
  m_pNextChallenge2->setVisible(playing && goesElsewhere);  // in place of the levels
  if (playing && goesElsewhere) nodeLevels->setVisible(false);
  m_pBmfTime->setVisible(!playing);
}

void CBattleLayer::InitializeBattaleInfo() {
  const Against against = Data::g_battle.against();  // the end of the one before makes room for the next
  if (cycle_ == Cycle::Playing) BattleEnd();
  against_ = against;
  // A duel whose answer comes late waits for its turn again, and has had it.
  Data::BattleQueue& queue = Data::g_battle.queue;
  if (against_ == Against::OtherServer && !queue.current() && queue.isWaiting<Data::SeasonDuel>()) queue.startNext();
  NextBattle::begin(g_BattleData);
  cycle_ = Cycle::Playing;
  hasFought_ = true;
  isReplay_ = false;
  endDelay_ = 0;
  loot_ = takePendingDrops();
  g_player.lastPlaybackStart = now();

  const BattleTeams teams = readTeams(against_);
  playback_.start(g_BattleData, teams.left, teams.right, teams.leftIsFirst, std::exchange(firstBattle_, false));
  field_->enter(playback_);
  showTitle();
  tellEncounter();
}

void CBattleLayer::replay() {
  InitializeBattaleInfo();
  isReplay_ = true;
}

// For which levels the chapter is meant.
void CBattleLayer::showLevels(int chapter) {
  const auto* row = tables().chapterBaseDataList.GetChapterBaseByID(chapter);
  nodeLevels->setVisible(row != nullptr);
  const int level = row ? row->level : 0;
  labelPreLevel->setText(level > 2 ? formatText("%d", level - 2) : "--");
  labelNextLevel->setText(level > 2 ? formatText("%d", level + 2) : level > 0 ? formatText("%d", level + 1) : "--");
}

// --- Buttons ---

void CBattleLayer::BtnTipBlink(bool canBegin) {
  constexpr int kEasy = 94;  // percent of the battles won
  const bool goesOn =
      tables().chapterBaseDataList.GetChapterBaseByID(g_player.highestOpenChapter);  // or all are beaten
  const bool isEasy = Data::g_OldStory.chapterId == g_player.serverIdleChapter && Data::g_OldStory.winRate > kEasy;
  showTipPanel(goesOn && isEasy && (canBegin || m_BtnTip->isVisible()));
}

void CBattleLayer::showTipPanel(bool shown) {
  m_BtnTip->setVisible(shown);
  labelBOSSWord->setVisible(shown);
  m_pNextChallenge2->setX(shown ? 216 : 240);
}

void CBattleLayer::OnBtn_WorldMap_Click() {
  playClickSound();
  showTipPanel(false);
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
  if (!canFightFast()) return;
  const FastBattles offer = fastBattles();
  showConfirmationBox(
      {.text = gameText(texts::fastFight, offer.number, offer.price, +g_player.vipLevel, offer.left, offer.free),
       .note = note(),
       .title = GameString(texts::fastFights),
       .yes = [held = engine::Ref(this)] { held->buyFastBattle(); }});
}

// The battles may have come to another chapter while he was asked.
void CBattleLayer::buyFastBattle() {
  if (!canFightFast()) return;
  const FastBattles offer = fastBattles();
  if (!requireIngots(offer.price, texts::noIngots)) return;
  GameNet::Request(8, 7, 4).U32(g_player.serverIdleChapter).Send(GameNet::Wait::SpinnerAfterSecond);
  const auto* chapter = tables().chapterBaseDataList.GetChapterBaseByID(g_player.serverIdleChapter);
  report("快速战斗", {{"missionName", chapter ? chapter->name : ""}});
  analytics::reportPurchase("快速战斗", 1, offer.price);
}

}  // namespace Halvorn
