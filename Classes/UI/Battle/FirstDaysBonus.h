#pragma once

namespace Halvorn {

// The bonuses of the first days. Each day of a player's first week has one of them, and each day of his first week as a
// VIP has one, too.
enum FirstDaysBonus {
  ExperienceBonus = 1,
  DropBonus = 2,
  SilverBonus = 3,
  SmeltingBonus = 4,     // more smelting points
  SaleBonus = 5,         // more silver for sales
  QuickBattleBonus = 6,  // special price for quick battles
  EnhancementBonus = 7   // cheaper enhancement
};

// Returns the number by which the bonus multiplies gains or divides prices today. Returns 1 if the bonus doesn't run.
int bonusMultiplier(FirstDaysBonus bonus);

// Returns today's price of quick battles: a special one if QuickBattleBonus runs, and otherwise `usualPrice`.
int quickBattlePrice(int usualPrice);

}  // namespace Halvorn
