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

// The primordial spirit, a tab of the training page. Besides his ordinary level, each hero has a spirit level. It
// raises his strength, agility, intelligence and stamina. The player raises the spirit level by feeding items to the
// spirit. He chooses between one feeding and ten in a row. The hero's evolutions decide which spirit level he can
// reach.
class CHeroYuanShenLayer : public CGameLayer {
 public:
  CHeroYuanShenLayer();
  void onEnter() override;
  void updateLayer() override;
  void update(float dt) override;

  // Called after each feeding, with the spirit level that the hero has now. Plays effects, and continues the series of
  // feedings.
  void onSpiritFed(uint8_t newLevel);

 private:
  void showLevel(const Data::CHero* hero);
  void showExperience(const Data::CHero* hero);
  void showFood(const SHeroAptitudeInfo* levelRow);

  void chooseTimes(int times);
  void OnBtn_YSPY_Click();
  void feedSpirit();
  bool requestFeeding();
  void playNewLevelEffect(uint8_t newLevel);

  int times_ = 1;       // chosen number of feedings, 1 or 10
  int shownPrice_ = 0;  // items for one feeding, when last shown

  // A series of one or ten feedings. Each feeding is a request of its own. It is sent after the reply to the previous
  // one.
  int feedingsLeft_ = 0;        // including the one without a reply
  bool isNextDue_ = false;      // the next feeding must be sent
  int levelBeforeFeeding_ = 0;  // spirit level

  // The hero's spirit level and the highest one that he can reach, and his experience within the level.
  Part<engine::Label> mTTFYSLevel{this, "mTTFYSLevel"};
  Part<engine::ProgressBar> mExpBar{this, "mExpBar"};
  Part<engine::Label> mTTFExpVal{this, "mTTFExpVal"};

  // The bonuses from the spirit. The names of these nodes mean other properties.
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
