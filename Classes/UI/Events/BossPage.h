#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Base/Pages.h"

namespace Halvorn {

// Base class of the two pages of the world boss. One page is open until the boss appears, the other one while he can be
// attacked. Both are also contents of a tab in the adventure hub (CQiyuLayer).
class CBossPage : public CGameLayer {
 public:
  void onEnter() override;
  void requestData() override;

 protected:
  // `page` is the interface id of the derived class.
  explicit CBossPage(Page::Id page);

  // Returns whether the screen is a page of its own. Otherwise, it lies in the adventure hub.
  bool isPage() const;

  // Asks the server to attack the boss automatically for the player, or to stop doing so. Shows a tip if the player
  // doesn't meet the requirements.
  void toggleAutomaticAttacks();

 private:
  void onSecondPassed(float);
  void openDuePage() const;
  void OnBtn_Boss_Rank();

  const Page::Id page_;
  Part<engine::Node> ground{this, "ground"};  // background of a page of its own
};

// Opens the popup with the ranking of the attackers. Called when a ranking has arrived for which the player has asked.
// Does nothing if he has left the screens of the boss in the meantime.
void showBossRanking();

}  // namespace Halvorn
