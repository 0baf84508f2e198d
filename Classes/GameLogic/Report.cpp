#include "Classes/GameLogic/Report.h"

#include "Classes/GameLogic/Player.h"

namespace Halvorn {

void report(const std::string& event, const analytics::Details& more) {
  analytics::Details details = {{"name", Data::g_player.name}, {"level", std::to_string(Data::g_player.level)}};
  details.insert(details.end(), more.begin(), more.end());
  analytics::event(event, details);
}

}  // namespace Halvorn
