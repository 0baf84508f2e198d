#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn::Data {
class CHero;
}

namespace Halvorn {

// Aptitude training, a tab of the training page. Each training raises the hero's critical hits or his toughness, and
// spends some of his *potential*, which he gets with new levels and evolutions. The first trainings of a day are free,
// and further ones cost ingots. The player chooses between one training and ten at once.
class CHeroGenGuLayer : public CGameLayer {
 public:
  CHeroGenGuLayer();
  void onEnter() override;
  void updateLayer() override;

 private:
  void showHero(const Data::CHero* hero);
  void chooseTimes(int times);
  void OnBtn_PY_Click();

  int times_ = 1;       // chosen number of trainings, 1 or 10
  int shownPrice_ = 0;  // ingots for the chosen trainings, as the player sees them

  // The hero's values.
  Part<engine::Label> mTTFQianLi{this, "mTTFQianLi"};  // potential
  Part<engine::Label> mBaoJi{this, "mBaoJi"};          // critical hits
  Part<engine::Label> mRenXin{this, "mRenXin"};        // toughness

  Part<engine::Label> cost{this, "cost"};                        // potential for one training
  Part<engine::Label> mFreePYTimes{this, "mFreePYTimes"};        // free trainings left today
  Part<engine::Label> mYuanBaoPYTimes{this, "mYuanBaoPYTimes"};  // trainings for ingots left today

  // The two options, as check boxes with their prices. In spite of their names, the boxes don't choose between free
  // trainings and those for ingots.
  Part<engine::Button> mBtnFree{this, "mBtnFree"};        // once
  Part<engine::Button> mBtnYuanBao{this, "mBtnYuanBao"};  // ten times
  Part<engine::Label> mTTFPY1{this, "mTTFPY1"};
  Part<engine::Label> mTTFPY10{this, "mTTFPY10"};

  Part<engine::Button> mBtn2{this, "mBtn2"};  // trains the hero
};

}  // namespace Halvorn
