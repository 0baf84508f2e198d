#include "Classes/UI/Battle/FirstDaysBonus.h"

#include <algorithm>
#include <optional>

#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/State/Events.h"

namespace Halvorn {
namespace {

// These functions return whether the bonus runs today, in the player's first week and in his first week as a VIP.
bool runsInFirstWeek(FirstDaysBonus bonus) { return Data::g_events.ServerBufId == bonus; }
bool runsInFirstVipWeek(FirstDaysBonus bonus) { return Data::g_events.OpenVipBufId == bonus; }

// Returns the number that the table has for today's bonus: the price for QuickBattleBonus, and the multiplier for all
// other ones. Returns nothing if the bonus doesn't run today.
std::optional<int> findBonusValue(FirstDaysBonus bonus) {
  if (!runsInFirstWeek(bonus) && !runsInFirstVipWeek(bonus)) return std::nullopt;

  // On a day that belongs to both weeks, the number is always that of the player's first week.
  const auto& table = tables().newCharGiftData;
  const auto* row = table.GetSNewCharGiftDataByDays(Data::g_events.NewCharDays);
  if (!row) row = table.GetSNewCharGiftDataByDays(Data::g_events.OpenVipDays);
  if (!row) return std::nullopt;
  return row->multiplier;
}

}  // namespace

int bonusMultiplier(FirstDaysBonus bonus) {
  const int multiplier = std::max(findBonusValue(bonus).value_or(1), 1);

  // If both weeks have the same bonus today, its multiplier counts twice.
  const bool countsTwice = runsInFirstWeek(bonus) && runsInFirstVipWeek(bonus);
  return countsTwice ? multiplier * multiplier : multiplier;
}

int quickBattlePrice(int usualPrice) { return findBonusValue(QuickBattleBonus).value_or(usualPrice); }

}  // namespace Halvorn
