#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Base/Pages.h"

namespace Halvorn {

// Base class of the two screens of the world boss: CBossIntroLayer until he appears, and CBossDetailLayer while players
// can attack him. Each of them can be open as a standalone page, or as the content of a tab in the adventure hub
// (CQiyuLayer).
class CBossPage : public CGameLayer {
 public:
  void onEnter() override;
  void requestData() override;

 protected:
  // `page` is the id with which Game::OpenInterface opens the derived class as a standalone page.
  explicit CBossPage(Page::Id page);

  // Returns false if the screen is in the adventure hub.
  bool isStandalonePage() const;

  // Asks the server to attack the boss automatically for the player, or to stop doing so. Shows a tip if the player
  // doesn't meet the requirements.
  void toggleAutomaticAttacks();

 private:
  void onSecondPassed(float);
  void openDueScreen() const;
  void OnBtn_Boss_Rank();

  const Page::Id page_;
  Part<engine::Node> ground{this, "ground"};  // background of the standalone page
};

// Opens the popup with the ranking of the attackers. Called when the ranking arrives that the player has requested by a
// tap. Does nothing if he has left the screens of the boss in the meantime.
void showBossRanking();

}  // namespace Halvorn
