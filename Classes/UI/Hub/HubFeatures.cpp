#include "Classes/UI/Hub/HubFeatures.h"

#include <algorithm>

#include "Classes/Base/Guide.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/Screens.h"
#include "Classes/Core/LocalFiles.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Arena/CrossRealmLayer.h"
#include "Classes/UI/Hub/HubButtons.h"
#include "Classes/UI/Hub/MainLayer.h"

namespace Halvorn {
namespace {

using Data::g_player;
using GameNet::Request, GameNet::Wait;

enum ArenaRequest : uint8_t { Opponents = 1 };
enum GuildRequest : uint8_t { GuildList = 1, OwnGuild = 2 };
enum SeasonRequest : uint8_t { SeasonStatus = 81 };

// Returns whether the player has opened a feature.
bool wasSeen(GuideFlag feature) { return guideFlags[feature] != 0; }

// Stores that the player has opened a feature, and removes the marker from its button.
void markAsSeen(GuideFlag feature) {
  if (wasSeen(feature)) return;
  guideFlags[feature] = 1;
  g_WriteGuideNum();
  g_pMainLayer->updateLayer();
}

}  // namespace

// --- The arena ---

bool isArenaNew() { return !wasSeen(ArenaSeen) && g_player.LeadHeroCombatPower() >= kArenaCombatPower; }

void openArena() {
  markAsSeen(ArenaSeen);
  const bool areOpponentsKnown = !Data::g_arena.RankPlayerArray.empty();
  if (areOpponentsKnown) return Game::OpenInterface(Page::Arena);
  Request(10, Opponents).Send(Wait::SpinnerAfterSecond, Data::OpensArena{});  // the reply opens the page
}

// --- The world boss ---

int worldBossCombatPower() {
  const WorldBossData* rules = tables().worldBossData.getWorldBossConfig();
  return rules ? rules->power : 0;
}

bool isWorldBossNew() {
  const int32_t combatPower = g_player.LeadHeroCombatPower();
  const bool hasLeadHero = combatPower > 0;
  return !wasSeen(BossSeen) && hasLeadHero && combatPower >= worldBossCombatPower();
}

void openWorldBoss() {
  markAsSeen(BossSeen);
  const bool isBossAwaited = Data::g_events.iBossHuodongCountdown > 0;
  Game::OpenInterface(isBossAwaited ? Page::WorldBossIntro : Page::WorldBoss);
}

// --- The guild ---

namespace {
constexpr uint16_t kGuildSeen = 1;  // bit of isShowNewFuture
bool isGuildSeen() { return (Data::isShowNewFuture & kGuildSeen) != 0; }
}  // namespace

bool isGuildNew() { return g_player.level >= kGuildLevel && !isGuildSeen(); }

void openGuild() {
  if (!isGuildSeen()) {
    Data::isShowNewFuture |= kGuildSeen;
    saveLocalFlag();
    g_pMainLayer->updateLayer();
  }

  // The reply opens the guild hall, or the list of guilds that the player can join. If he comes from a daily task,
  // GHEnterFlag contains the part of the hall that opens with it. Without a reply, the flag is reset, so that this part
  // doesn't open at a later visit.
  const bool hasGuild = Data::g_united.id > 0;
  const auto resetEnterFlag = [] { Data::g_guild.GHEnterFlag = -1; };
  Request(21, hasGuild ? OwnGuild : GuildList).IfNoReply(resetEnterFlag).Send(Wait::SpinnerAtOnce);
}

// --- Trials ---

int trialLevel(const TrialGroup& group) {
  const auto* conditions = tables().heartDemonsBattleData.getDemonsAndRushTimesConfigDataByType(group.firstChapter);
  return conditions ? conditions->level : 0;
}

bool hasNewTrial(const TrialGroup& group) {
  const int lastMarkedLevel = group.buttonLevel + 5;
  const bool isGroupNew = g_player.level >= group.buttonLevel && g_player.level <= lastMarkedLevel;
  if (!isGroupNew) return false;

  for (int chapter = group.firstChapter; chapter <= group.lastChapter; ++chapter) {
    const auto index = static_cast<size_t>(chapter - 1);
    if (index >= g_player.trialChapters.size()) return false;
    const bool isOpen = g_player.trialChapters[index].open != 0;
    const auto attemptsLeft = Data::g_skills.chapterHasBattled[index];  // despite the name
    if (isOpen && attemptsLeft > 0) return true;
  }
  return false;
}

void openTrials(const TrialGroup& group) {
  Screens::openSharedPopup(Screens::SharedPopup::Trials, static_cast<uint64_t>(group.firstChapter));
}

// --- The season ---

void openSeason() {
  // During a duel, a new status would reveal the result.
  const bool isFighting = Data::g_battle.queue.isFighting<Data::SeasonDuel>();
  if (isFighting) return CCrossRealmLayer::open();
  Request(2, SeasonStatus).Send(Wait::SpinnerAfterSecond, Data::OpensSeason{});  // the reply opens the popup
}

// --- The furnace ---

bool shouldSmelt() {
  constexpr int kHighestLevel = 14;
  constexpr int kManyPieces = 30;
  if (g_player.level > kHighestLevel) return false;

  const auto isSpare = [](const auto& uidAndObject) {
    const auto& piece = static_cast<const Data::CEquip&>(*uidAndObject.second);
    const bool hasDivineAttribute = piece.divine[0] != 0;
    const bool hasGem = piece.gems[0] != 0;
    return !piece.GetOwner() && !hasDivineAttribute && !hasGem;
  };
  return std::ranges::count_if(g_player.GetObjects(Data::EType::Equip), isSpare) >= kManyPieces;
}

// --- Offers ---

bool isFirstRechargeOffered() {
  constexpr uint8_t kGiftClaimed = 0x0F;  // any of these bits
  return (g_player.firstRecharge & kGiftClaimed) == 0;
}

bool isSecondRechargeOffered() {
  constexpr uint8_t kClaimed = 2;
  return !isFirstRechargeOffered() && g_player.growGift != kClaimed;
}

bool isRechargeOffered() { return !isFirstRechargeOffered() && !isSecondRechargeOffered(); }

}  // namespace Halvorn
