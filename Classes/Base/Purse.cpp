/*
 * Checks prices against the balances in g_player without deducting anything.
 */
#include "Classes/Base/Purse.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {

bool hasIngots(int64_t price) { return Data::g_player.ingots >= price; }

bool hasSilver(int64_t price) { return Data::g_player.silver >= price; }

// With 50 ingots, a price of 50 passes, while 51 shows the tip and returns false.
bool requireIngots(int64_t price, uint32_t tipText) {
  if (hasIngots(price)) return true;
  showTip(tipText);
  return false;
}

bool requireSilver(int64_t price, uint32_t tipText) {
  if (hasSilver(price)) return true;
  showTip(tipText);
  return false;
}

}  // namespace Halvorn
