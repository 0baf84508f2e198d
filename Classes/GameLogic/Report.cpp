/*
 * Reads the player's name and level anew for each analytics event.
 */
#include "Classes/GameLogic/Report.h"

#include "Classes/GameLogic/Player.h"

namespace Halvorn {

void report(const std::string& event, const analytics::Details& details) {
  analytics::Details all = {{"name", Data::g_player.name}, {"level", std::to_string(Data::g_player.level)}};
  // Appends only: a detail named "level" doesn't replace the player's.
  all.insert(all.end(), details.begin(), details.end());
  analytics::reportEvent(event, all);
}

}  // namespace Halvorn
