#include "Classes/UI/Events/BossInfo.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"

namespace Halvorn {
namespace {

using Data::g_events;

// The first records of Data::g_events.vBossRank. The best players follow.
constexpr size_t kKillerRecord = 0, kOwnRecord = 1, kFirstRecords = 2;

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

const GameNet::_str_worldboss_info* findBossKiller() { return findRecord(kKillerRecord); }
const GameNet::_str_worldboss_info* findOwnBossRecord() { return findRecord(kOwnRecord); }

std::span<const GameNet::_str_worldboss_info> bestBossAttackers() {
  constexpr size_t kMostShown = 10;
  const std::span<const GameNet::_str_worldboss_info> ranking = g_events.vBossRank;
  if (ranking.size() <= kFirstRecords) return {};
  const auto bestPlayers = ranking.subspan(kFirstRecords);
  return bestPlayers.first(std::min(bestPlayers.size(), kMostShown));
}

std::string formatBossRank(uint32_t rank) {
  constexpr uint32_t kNoRank = UINT32_MAX;
  const bool hasRank = rank != 0 && rank != kNoRank;
  return hasRank ? std::to_string(rank) : kNoBossValue;
}

}  // namespace Halvorn
