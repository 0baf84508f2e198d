#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/Things.h"
#include "Classes/Requests/Shop.h"

// Functions for draws. A draw is a purchase that brings a hero by chance. A draw for ingots also brings a skill book,
// so the popup for skill books (CSkillLotteryLayer) uses these functions, too.
namespace Halvorn {

// Base class of the recruitment pages. It refreshes the page every second, because the page shows the time until the
// next free draw.
class RecruitingPage : public CGameLayer {
 public:
  void onNodeLoaded() override;
};

// Returns the current price of a draw, in silver or in ingots. Each day, the first single draw for ingots is free, and
// the first purchase of ten draws is cheaper.
int drawPrice(GameNet::Draw kind);

// If ten draws are cheaper now, returns a text that says so and names the usual price. Otherwise returns an empty text.
std::string discountText();
// Returns a text that says when a draw for ingots is free.
std::string freeDrawText();
// Returns a duration in the form "01:02:05".
std::string countdownText(int32_t seconds);

// Requests a draw. If the player has no room for more heroes, he can't draw for ingots, and a popup says so. Draws for
// silver have no such limit.
void recruit(GameNet::Draw kind);

// Returns a text such as "另得 秋水剑谱、清心琴谱*2". It lists the rewards of a draw that the screen doesn't show as
// pictures. Returns an empty text if there are none.
std::string alsoDrawnText(const std::vector<Thing>& things);

}  // namespace Halvorn
