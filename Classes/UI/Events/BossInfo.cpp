#include "Classes/UI/Events/BossInfo.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"

namespace Halvorn {
namespace {

using Data::g_events;

// Indexes in Data::g_events.vBossRank: the player who has killed the boss, the signed-in player, and the first of the
// players with the most damage.
constexpr size_t kKiller = 0, kOwnRecord = 1, kFirstOfBest = 2;

// Returns null if the ranking lacks the record, or if the record is empty.
const GameNet::_str_worldboss_info* findRecord(size_t index) {
  const auto& ranking = g_events.vBossRank;
  const bool exists = index < ranking.size() && ranking[index].roleId != 0;
  return exists ? &ranking[index] : nullptr;
}

}  // namespace

const WorldBossData* findBossRules() { return tables().worldBossData.getWorldBossConfig(); }

const WorldBossDataInfo* findCurrentBoss() { return tables().worldBossList.getWorldBossList(g_events.iBossId); }

bool requireBossCombatPower() {
  constexpr uint32_t kTooWeakText = 365;
  const WorldBossData* rules = findBossRules();
  const bool isStrongEnough = rules && Data::g_player.LeadHeroCombatPower() >= rules->power;
  if (!isStrongEnough) showTip(kTooWeakText);
  return isStrongEnough;
}

bool areAutomaticBossAttacksOffered() {
  const WorldBossData* rules = findBossRules();
  return rules && Data::g_player.vipLevel >= rules->autoVipLevel;
}

const GameNet::_str_worldboss_info* findBossKiller() { return findRecord(kKiller); }
const GameNet::_str_worldboss_info* findOwnBossRecord() { return findRecord(kOwnRecord); }

std::span<const GameNet::_str_worldboss_info> bestBossAttackers() {
  constexpr size_t kMaxCount = 10;
  const std::span<const GameNet::_str_worldboss_info> ranking = g_events.vBossRank;
  if (ranking.size() <= kFirstOfBest) return {};
  const auto bestPlayers = ranking.subspan(kFirstOfBest);
  return bestPlayers.first(std::min(bestPlayers.size(), kMaxCount));
}

std::string formatBossRank(uint32_t rank) {
  constexpr uint32_t kNoRank = UINT32_MAX;
  const bool hasRank = rank != 0 && rank != kNoRank;
  return hasRank ? std::to_string(rank) : kNoBossResult;
}

}  // namespace Halvorn
