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

// The tab for the primordial spirit on the training page. Besides his ordinary level, each hero has a spirit level,
// which adds to his strength, agility, intelligence and stamina. It rises when the player feeds items to the spirit. He
// feeds it once, or ten times in a row. The hero's evolutions decide which spirit level he can reach.
class CHeroYuanShenLayer : public CGameLayer {
 public:
  CHeroYuanShenLayer();
  void onEnter() override;
  void updateLayer() override;
  void update(float dt) override;

  // Called after the reply to each feeding, with the hero's present spirit level. Plays effects. If the player feeds
  // the spirit ten times, the next feeding follows.
  void onSpiritFed(uint8_t newLevel);

 private:
  void showLevel(const Data::CHero* hero);
  void showBonuses(const Data::CHero* hero);
  void showExperience(const Data::CHero* hero);
  void showFood(const SHeroAptitudeInfo* levelRow);

  void chooseTimes(int times);
  void OnBtn_YSPY_Click();
  void feedSpirit();
  bool requestFeeding();
  void playNewLevelEffect(uint8_t newLevel);

  int times_ = 1;       // number of feedings, 1 or 10
  int shownPrice_ = 0;  // items for one feeding

  // The current series of feedings. Each feeding needs a request of its own, which is sent after the reply to the
  // previous one.
  int feedingsLeft_ = 0;        // feedings without a reply
  bool isNextDue_ = false;      // whether `update` must request the next feeding
  int levelBeforeFeeding_ = 0;  // spirit level before the last feeding

  // The spirit level.
  Part<engine::Label> mTTFYSLevel{this, "mTTFYSLevel"};  // present and highest reachable level
  Part<engine::ProgressBar> mExpBar{this, "mExpBar"};    // experience within the level
  Part<engine::Label> mTTFExpVal{this, "mTTFExpVal"};    // present and needed experience

  // The bonuses from the spirit. The names of these labels wrongly mention other properties.
  Part<engine::Label> mTTFLifeVal{this, "mTTFLifeVal"};  // strength
  Part<engine::Label> mTTFGJVal{this, "mTTFGJVal"};      // agility
  Part<engine::Label> mTTFWFVal{this, "mTTFWFVal"};      // intelligence
  Part<engine::Label> mTTFNFVal{this, "mTTFNFVal"};      // stamina

  // The food for the next feeding.
  Part<engine::Node> item{this, "item"};                   // icon
  Part<engine::Label> mTTFItem{this, "mTTFItem"};          // name
  Part<engine::Label> mLeftPellets{this, "mLeftPellets"};  // owned and needed items
  Part<engine::Node> atTop{this, "atTop"};                 // replaces the food at the last level

  // Check boxes for one feeding and for ten.
  Part<engine::Button> mBtnOneTime{this, "mBtnOneTime"};
  Part<engine::Button> mBtnTenTimes{this, "mBtnTenTimes"};

  Part<engine::Button> mBtnPY{this, "mBtnPY"};  // feeds the spirit
};

}  // namespace Halvorn
