#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/Things.h"
#include "Classes/Requests/Shop.h"

// Functions for draws, with which the player recruits heroes. The draws for ingots also bring skill books, so the popup
// for books uses these functions, too.
namespace Halvorn {

// Base class of the recruitment pages. It draws the page again every second, because the page shows the time until the
// next free draw.
class RecruitingPage : public CGameLayer {
 public:
  void onNodeLoaded() override;
};

// Returns the current price of a draw, in silver or in ingots. Each day, one draw for ingots is free, and ten draws are
// cheaper once.
int drawPrice(GameNet::Draw kind);

// Returns a text that says that ten draws are cheaper now, and names the usual price. Otherwise returns an empty text.
std::string discountText();
// Returns a text that says when a draw for ingots is free.
std::string freeDrawText();
// Returns a duration in the form "01:02:05".
std::string countdownText(int32_t seconds);

// Draws heroes. If the player has no room for more heroes, opens a popup that says so. Draws for silver don't check
// this.
void recruit(GameNet::Draw kind);

// Returns a text such as "另得 秋水剑谱、清心琴谱*2". It lists the rewards of a draw that the screen doesn't show as
// pictures. Returns an empty text if there are none.
std::string alsoDrawn(const std::vector<Thing>& things);

}  // namespace Halvorn
