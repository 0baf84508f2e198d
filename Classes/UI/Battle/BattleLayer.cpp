#include "Classes/UI/Battle/BattleLayer.h"

#include <algorithm>

#include "Classes/Base/RolesAnimations.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/ClientState.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Battle/NextBattle.h"
#include "engine/Device.h"

namespace Halvorn {
namespace {

using Data::g_BattleData;
using Data::g_player;

constexpr int kBattlePage = 20, kStoryPage = 10;
constexpr float kResultDelay = 1.5f;  // after the last action
constexpr float kNoAnswer = 5.1f;     // then the battle is asked for again
constexpr int kUsualInterval = 40;    // seconds, when neither story nor chapter tells
constexpr int kHeadstonesGo = 2;      // seconds before the next battle

namespace texts {
constexpr uint32_t nextBattle = 1079, noneLeft = 695, fastFight = 696, noIngots = 303;
}

int now() { return static_cast<int>(engine::wallClock()); }

// Whole seconds since the last battle began, by the server's clock.
int elapsed() { return now() - g_player.lastPlaybackStart + g_player.clockOffset; }

int interval() {
  if (const Data::CStory* story = g_player.GetAStory(g_player.battleLoop)) return story->info.battleInterval;
  const auto* chapter = CGameDataManager::Instance->chapterBaseDataList.GetChapterBaseByID(Data::g_LastSelectChapter);
  return chapter ? chapter->interval : kUsualInterval;
}

void takeLife(Fighter& fighter, int slot) {
  const auto index = static_cast<size_t>(slot);
  fighter.life = g_BattleData.life[index];
  fighter.maxLife = g_BattleData.maxLife[index];
  fighter.lifeGain = g_BattleData.energy[index];
  fighter.energyGain = g_BattleData.maxEnergy[index];
}

Fighter heroOf(const SHeroBaseData& base, int level, const std::string& name) {
  Fighter fighter;
  fighter.present = true;
  fighter.name = name;
  fighter.level = level;
  fighter.heroId = base.id;
  fighter.icon = base.icon;
  fighter.attackKind = base.attackType;
  fighter.height = base.height > 0 ? base.height : fighter.height;
  fighter.leaps = base.distanceAttackType != 0;
  fighter.landing = {static_cast<float>(base.attackOffsetX), static_cast<float>(base.attackOffsetY)};
  fighter.attackAnimation = RolesAnimations::getInstance().getRoleAnimations(base.id).attack;
  return fighter;
}

}  // namespace

CBattleLayer* g_pBattleLayer = nullptr;

CBattleLayer::CBattleLayer()
    : open_(g_pBattleLayer, this),
      field_(engine::make<BattleField>(
          [this](FighterId who, const Data::BattleAction& action, int round) { tellAction(who, action, round); })),
      playback_(*field_) {
  onClick("OnBtn_WorldMap_Click", &CBattleLayer::OnBtn_WorldMap_Click);
  onClick("OnBtn_FastFight_Click", &CBattleLayer::OnBtn_FastFight_Click);
}

void CBattleLayer::onNodeLoaded() {
  if (m_FightLayer) m_FightLayer->addChild(field_);
  if (m_ContentLayer) {
    log_ = engine::make<BattleLog>(m_ContentLayer->size());
    m_ContentLayer->addChild(log_);
  }
  CheckBattleStatus();
}

void CBattleLayer::onEnter() {
  CGameLayer::onEnter();
  Game::g_RootScene->ShowMainTopLayer();
}

// --- The cycle ---

void CBattleLayer::updateBattle(float dt) {
  clock_ += dt;
  switch (cycle_) {
    case Cycle::Waiting:
      if (clock_ < 1) return;
      clock_ = 0;
      OnRequestBattle();
      return;
    case Cycle::Requested:
      if (clock_ > kNoAnswer) RequestBattle();
      return;
    case Cycle::Playing:
      field_->setSounds(Game::g_RootScene->shownInterface() == kBattlePage);
      field_->sortByDepth();
      playback_.step(dt);
      if (!playback_.hasEnded()) return;
      endDelay_ += dt;
      if (endDelay_ > kResultDelay) BattleEnd();
      return;
  }
}

int CBattleLayer::secondsLeft() const { return std::max(interval() - elapsed(), 0); }

LogLine CBattleLayer::countdown() const {
  return {{GameString(texts::nextBattle)}, {formatText("(%d)", secondsLeft()), colours::orange}};
}

void CBattleLayer::CheckBattleStatus() {
  if (cycle_ == Cycle::Playing) return;
  cycle_ = Cycle::Waiting;
  clock_ = 0;  // at least a second, so that a server whose clock is behind is not asked without end
  if (log_) log_->add(countdown());
}

void CBattleLayer::OnRequestBattle() {
  if (log_) log_->replaceLast(countdown());
  if (interval() - elapsed() == kHeadstonesGo) field_->CleanHeadStone();
  const NextBattle::Title next = NextBattle::title();
  setText(m_lbTitle, next.title);
  setText(m_pNextChallenge1, next.line);
  setShown(m_pNextChallenge1, true);
  if (auto* digits = dynamic_cast<engine::BitmapLabel*>(m_pBmfTime.get()))
    digits->setText(formatText("%d", secondsLeft()));
  setShown(m_pBmfTime, true);
  if (elapsed() > interval()) RequestBattle();
}

void CBattleLayer::RequestBattle() {
  cycle_ = Cycle::Requested;
  clock_ = 0;
  NextBattle::request();
}

// --- Playback ---

void CBattleLayer::InitializeBattaleInfo() {
  if (cycle_ == Cycle::Playing && playback_.isRunning()) BattleEnd();  // a new record settles the battle before it
  cycle_ = Cycle::Playing;
  endDelay_ = 0;
  g_player.lastPlaybackStart = now() + g_player.clockOffset;

  // The stronger team has the first slots when players fight each other; the player's stands on the left all the same.
  bool first = Data::g_mPVPorPVE == 1 || Data::g_mPVPBattleType == 1;
  if (!first) {
    const int64_t theirs = Data::g_mPVPBattleType == 2 ? static_cast<int32_t>(Data::g_crossPlayerInfo.battleValue)
                                                       : +Data::g_RankPlayerInfo.battleValue;
    first = theirs == -1 || g_player.UpdateBattleValue() > theirs;
  }
  Team enemies = Data::g_mPVPorPVE == 1 ? monsters() : opponents();
  for (int place = 0; place < kFightersOnASide; ++place) {
    Fighter& enemy = enemies[static_cast<size_t>(place)];
    if (enemy.present) takeLife(enemy, first ? kFightersOnASide + place : place);
  }
  playback_.start(g_BattleData, playersTeam(first), std::move(enemies), first);

  const Data::CHero* lead = g_player.GetHeroFromDisplayList(0);
  constexpr size_t kRage = 8;
  const int rage = lead ? static_cast<int>(lead->GetModifyPropValue(kRage)) : 0;
  field_->enter(playback_, 0, rage, rage);
  setShown(m_pNextChallenge1, false);
  setShown(m_pBmfTime, false);
  tellEncounter();
}

Team CBattleLayer::playersTeam(bool first) const {
  Team team;
  for (int place = 0; place < static_cast<int>(Data::kLineupSlots); ++place) {
    const Data::CHero* hero = g_player.GetHeroFromDisplayList(static_cast<size_t>(place));
    if (!hero || !hero->GetBase()) continue;
    const bool lead = place == 0;
    Fighter& fighter = team[static_cast<size_t>(place)];
    fighter =
        heroOf(*hero->GetBase(), lead ? g_player.level : hero->GetLevel(), lead ? g_player.name : hero->GetItemName());
    takeLife(fighter, first ? place : kFightersOnASide + place);
  }
  return team;
}

Team CBattleLayer::monsters() const {
  Team team;
  for (size_t place = 0; place < team.size(); ++place) {
    const int id = g_BattleData.monsters[place].id;
    const auto* row = id ? CGameDataManager::Instance->monsterBaseDataList.GetMonsterBaseByID(id) : nullptr;
    if (!row) continue;
    Fighter& fighter = team[place];
    fighter.present = true;
    fighter.name = row->name;
    fighter.level = row->level;
    fighter.icon = row->picture;
    fighter.height = row->height > 0 ? row->height : fighter.height;
    fighter.leaps = row->distanceAttackType != 0;
    fighter.landing = {static_cast<float>(row->attackOffsetX), static_cast<float>(row->attackOffsetY)};
  }
  return team;
}

Team CBattleLayer::opponents() const {
  Team team;
  const auto put = [&](size_t place, int heroId, int level, const std::string& leader) {
    const auto* base = heroId ? CGameDataManager::Instance->heroBaseDataList.GetHeroBaseByID(heroId) : nullptr;
    if (base) team[place] = heroOf(*base, level, place == 0 ? leader : base->name);
  };
  if (Data::g_mPVPBattleType == 1) {
    put(0, Data::g_PlunderInfo.hero.id, 1, GameNet::textOf(Data::g_PlunderInfo.name));
  } else if (Data::g_mPVPBattleType == 2) {
    const auto& opponent = Data::g_crossPlayerInfo;
    for (size_t i = 0; i < team.size(); ++i)
      put(i, opponent.heroes[i].id, opponent.level, GameNet::textOf(opponent.name));
  } else {
    const auto& opponent = Data::g_RankPlayerInfo;
    for (size_t i = 0; i < team.size(); ++i)
      put(i, opponent.heroes[i].id, opponent.level, GameNet::textOf(opponent.name));
  }
  return team;
}

// --- Buttons ---

void CBattleLayer::OnBtn_WorldMap_Click() {
  click();
  Game::OpenInterface(kStoryPage);
}

namespace {

struct FastBattles {
  int free, left, price;
};

FastBattles fastBattles() {
  const auto& byVip = CGameDataManager::Instance->fastBattleBuyVipData;
  const int bought = g_player.quickBattlesBought, free = byVip.GetBossFreeTImesByVipLevel(g_player.vipLevel);
  const int left = byVip.GetBossBuyTImesByVipLevel(g_player.vipLevel) - bought;
  const auto number = static_cast<uint32_t>(std::max(bought - free + 1, 0));
  return {std::max(free - bought, 0), left,
          free > bought ? 0 : CGameDataManager::Instance->fastBattleBuyData.GetCostByID(number)};
}

}  // namespace

void CBattleLayer::OnBtn_FastFight_Click() {
  if (busy()) return;
  click();
  const FastBattles offer = fastBattles();
  if (offer.left <= 0) return tip(texts::noneLeft);
  BuyFastBattleTimes();
}

void CBattleLayer::BuyFastBattleTimes() {
  const FastBattles offer = fastBattles();
  if (offer.left <= 0) return tip(texts::noneLeft);
  if (offer.price > static_cast<int64_t>(g_player.ingots)) return tip(texts::noIngots);
  Data::g_isFromSweep = true;
  GameNet::Request(8, 7, 4).U32(g_player.battleLoop).Send();
  report("快速战斗");
}

}  // namespace Halvorn
