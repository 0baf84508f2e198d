#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/Things.h"
#include "Classes/Requests/Shop.h"

// What the pages of recruitment share with one another, and with the draw of skill books.
namespace Halvorn {

// A page of recruitment. It is drawn anew every second, since free draws come nearer.
class RecruitingPage : public CGameLayer {
 public:
  void onNodeLoaded() override;
};

// What a draw costs now. Once a day one for ingots is free, and once ten are cheaper.
int drawPrice(GameNet::Draw kind);
std::string discountText();                  // says that ten are, with the usual price; else empty
std::string freeDrawText();                  // that the next one for ingots is free, or when
std::string countdownText(int32_t seconds);  // "01:02:05"

// Asks for heroes, unless there is no room for more.
void recruit(GameNet::Draw kind);

// "另得 秋水剑谱、清心琴谱*2": what a draw has brought besides what its screen shows.
std::string alsoDrawn(const std::vector<Thing>& things);

}  // namespace Halvorn
