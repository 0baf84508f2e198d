#pragma once

#include <cstdint>
#include <string>

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Progress.h"

namespace Halvorn::Data {
class CHero;
}

namespace Halvorn {
struct SHeroAptitudeInfo;

// Returns the name of a level of the primordial spirit. Level 0 has a name, too.
std::string spiritLevelName(int spiritLevel);

// The primordial spirit, a tab of the training page. The primordial spirit is a second level of each hero, which gives
// him strength, agility, intelligence and stamina. It rises when the player feeds items to it. He chooses between one
// feeding and ten in a row. The hero's evolutions decide which spirit level he can reach.
class CHeroYuanShenLayer : public CGameLayer {
 public:
  CHeroYuanShenLayer();
  void onEnter() override;
  void updateLayer() override;
  void update(float dt) override;

  // Plays effects, and continues a series of feedings. Called after the spirit was fed. `newLevel` is its level.
  void onSpiritFed(uint8_t newLevel);

 private:
  void showLevel(const Data::CHero* hero);
  void showExperience(const Data::CHero* hero);
  void showFood(const SHeroAptitudeInfo* levelRow);

  void chooseTimes(int times);
  void OnBtn_YSPY_Click();
  void feedSpirit();

  int times_ = 1;       // chosen number of feedings, 1 or 10
  int shownPrice_ = 0;  // items for one feeding, as the player sees them

  // A series of feedings. Each of them is a request of its own, which is sent after the reply to the one before.
  int feedingsLeft_ = 0;    // including the one that is waiting for its reply
  bool isNextDue_ = false;  // the reply has arrived, and the next feeding hasn't been sent yet
  int levelBeforeFeeding_ = 0;

  Part<engine::Label> mTTFYSLevel{this, "mTTFYSLevel"};  // names of the spirit level and of the highest one
  Part<engine::ProgressBar> mExpBar{this, "mExpBar"};    // experience within the level
  Part<engine::Label> mTTFExpVal{this, "mTTFExpVal"};

  // Bonuses from the spirit. The nodes are named after other properties.
  Part<engine::Label> mTTFLifeVal{this, "mTTFLifeVal"};  // strength
  Part<engine::Label> mTTFGJVal{this, "mTTFGJVal"};      // agility
  Part<engine::Label> mTTFWFVal{this, "mTTFWFVal"};      // intelligence
  Part<engine::Label> mTTFNFVal{this, "mTTFNFVal"};      // stamina

  // The food for the next feeding.
  Part<engine::Node> item{this, "item"};
  Part<engine::Label> mTTFItem{this, "mTTFItem"};          // name
  Part<engine::Label> mLeftPellets{this, "mLeftPellets"};  // owned and needed items
  Part<engine::Node> atTop{this, "atTop"};                 // visible at the last spirit level, in place of the food

  // The check boxes for one feeding and for ten, and the button that feeds the spirit.
  Part<engine::Button> mBtnOneTime{this, "mBtnOneTime"};
  Part<engine::Button> mBtnTenTimes{this, "mBtnTenTimes"};
  Part<engine::Button> mBtnPY{this, "mBtnPY"};
};

}  // namespace Halvorn
