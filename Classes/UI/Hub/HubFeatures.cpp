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

// Bit in the mask isShowNewFuture, which contains the features that the player has opened.
constexpr uint16_t kGuildSeen = 1;

bool isGuildSeen() { return (Data::isShowNewFuture & kGuildSeen) != 0; }

void markGuildAsSeen() {
  if (isGuildSeen()) return;
  Data::isShowNewFuture |= kGuildSeen;
  saveLocalFlag();
  g_pMainLayer->updateLayer();
}

}  // namespace

bool isGuildNew() { return g_player.level >= kGuildLevel && !isGuildSeen(); }

void openGuild() {
  markGuildAsSeen();

  // If the player comes from a daily task, GHEnterFlag says which part of the guild hall opens together with the hall.
  // If no reply arrives, this part must not open at a later visit.
  constexpr int32_t kNoPart = -1;
  const auto forgetPart = [] { Data::g_guild.GHEnterFlag = kNoPart; };

  // The reply opens the hall of the player's guild, or the list of guilds that he can join.
  const bool hasGuild = Data::g_united.id > 0;
  Request(21, hasGuild ? OwnGuild : GuildList).IfNoReply(forgetPart).Send(Wait::SpinnerAtOnce);
}

// --- Trials ---

int trialLevel(const TrialGroup& group) {
  const auto* conditions = tables().heartDemonsBattleData.getDemonsAndRushTimesConfigDataByType(group.firstChapter);
  return conditions ? conditions->level : 0;
}

bool hasNewTrial(const TrialGroup& group) {
  constexpr int kLevelsWhileNew = 5;
  const int levelsSinceOpening = g_player.level - group.buttonLevel;
  const bool isGroupNew = levelsSinceOpening >= 0 && levelsSinceOpening <= kLevelsWhileNew;
  if (!isGroupNew) return false;

  const auto& attemptsLeftToday = Data::g_skills.chapterHasBattled;  // in spite of its name
  for (int chapter = group.firstChapter; chapter <= group.lastChapter; ++chapter) {
    const auto index = static_cast<size_t>(chapter - 1);
    if (index >= g_player.trialChapters.size()) return false;
    const bool isOpen = g_player.trialChapters[index].open != 0;
    if (isOpen && attemptsLeftToday[index] > 0) return true;
  }
  return false;
}

void openTrials(const TrialGroup& group) {
  Screens::openSharedPopup(Screens::SharedPopup::Trials, static_cast<uint64_t>(group.firstChapter));
}

// --- The season ---

void openSeason() {
  // While the client plays a duel back, a new status from the server would reveal the result. So the popup opens with
  // the old status.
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
  constexpr uint8_t kGiftClaimed = 0x0F;  // one of these bits suffices
  return (g_player.firstRecharge & kGiftClaimed) == 0;
}

bool isSecondRechargeOffered() {
  constexpr uint8_t kClaimed = 2;
  return !isFirstRechargeOffered() && g_player.growGift != kClaimed;
}

bool isRechargeOffered() { return !isFirstRechargeOffered() && !isSecondRechargeOffered(); }

}  // namespace Halvorn
