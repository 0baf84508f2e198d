#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Progress.h"

namespace Halvorn {

// Cultivates the primordial spirit of a hero, once or ten times in a row. It climbs ten realms, as far as his aptitude
// lets it, and each gives him strength.
class CHeroYuanShenLayer : public CGameLayer {
 public:
  CHeroYuanShenLayer();
  void onEnter() override;
  void updateLayer() override;
  void update(float dt) override;
  void onSpiritFed(uint8_t level);

 private:
  void choose(bool ten);
  void OnBtn_YSPY_Click();
  void cultivate();

  bool ten_ = false;
  int price_ = 0;              // in items, as the player sees it
  int remaining_ = 0;          // cultivations of the run that is under way
  bool waitsForNext_ = false;  // the last one is answered
  int level_ = 0;              // of the spirit, before it

  Part<engine::Label> mTTFYSLevel{this, "mTTFYSLevel"}, mTTFExpVal{this, "mTTFExpVal"};
  Part<engine::Label> mTTFLifeVal{this, "mTTFLifeVal"}, mTTFGJVal{this, "mTTFGJVal"};
  Part<engine::Label> mTTFWFVal{this, "mTTFWFVal"}, mTTFNFVal{this, "mTTFNFVal"};
  Part<engine::Label> mTTFItem{this, "mTTFItem"}, mLeftPellets{this, "mLeftPellets"};
  Part<engine::ProgressBar> mExpBar{this, "mExpBar"};
  Part<engine::Node> item{this, "item"}, atTop{this, "atTop"};
  Part<engine::Button> mBtnPY{this, "mBtnPY"}, mBtnOneTime{this, "mBtnOneTime"}, mBtnTenTimes{this, "mBtnTenTimes"};
};

}  // namespace Halvorn
