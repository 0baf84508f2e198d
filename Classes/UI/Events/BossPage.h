#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Data/EventTables.h"

namespace Halvorn {

// What the two screens of the world boss have in common. Each is a page, and stands in the adventure hub too.
class CBossPage : public CGameLayer {
 public:
  void onEnter() override;
  void requestData() override;

 protected:
  CBossPage();

  // Every second; leads to the other screen when it is time.
  virtual void goOn() = 0;
  void openPage(int page) const;  // in the adventure hub only its tab changes
  bool isPage() const;

  // Has the player strike by himself, or no longer.
  void applyOrWithdraw();

 private:
  void OnBtn_Boss_Rank();
  void everySecond(float);

  Part<engine::Node> ground{this, "ground"};
};

const WorldBossDataInfo* currentBoss();   // null when the table has none of that id
std::string bossRankText(uint32_t rank);  // "---" for somebody without one
bool isStrongEnoughForBoss();             // if not, a tip says so
// The ranking that the player wants to see has come: it opens if he is still here.
void showBossRanking();

}  // namespace Halvorn
