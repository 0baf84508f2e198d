#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn::Data {
class CHero;
}

namespace Halvorn {

// The tab for aptitude training on the training page. Each training raises either the hero's critical hits or his
// toughness, at random. It spends some of his *potential*: points that he gets with new levels and evolutions. The
// first trainings of a day are free, and the others cost ingots. The player trains the hero once, or ten times at once.
class CHeroGenGuLayer : public CGameLayer {
 public:
  CHeroGenGuLayer();
  void onEnter() override;
  void updateLayer() override;

 private:
  void showHero(const Data::CHero* hero);
  void showOptions();
  void chooseTimes(int times);
  void OnBtn_PY_Click();  // trains the hero

  int times_ = 1;       // number of trainings, 1 or 10
  int shownPrice_ = 0;  // ingots for the chosen number of trainings

  // The hero's values.
  Part<engine::Label> mTTFQianLi{this, "mTTFQianLi"};  // potential
  Part<engine::Label> mBaoJi{this, "mBaoJi"};          // critical hits
  Part<engine::Label> mRenXin{this, "mRenXin"};        // toughness

  Part<engine::Label> cost{this, "cost"};                        // potential for one training
  Part<engine::Label> mFreePYTimes{this, "mFreePYTimes"};        // free trainings left today
  Part<engine::Label> mYuanBaoPYTimes{this, "mYuanBaoPYTimes"};  // trainings for ingots left today

  // The two options, one training or ten. Each has a check box and a price. The names of the check boxes mean "free"
  // and "ingots", but both options can be free or cost ingots.
  Part<engine::Button> mBtnFree{this, "mBtnFree"};        // one training
  Part<engine::Button> mBtnYuanBao{this, "mBtnYuanBao"};  // ten trainings
  Part<engine::Label> mTTFPY1{this, "mTTFPY1"};           // price of one
  Part<engine::Label> mTTFPY10{this, "mTTFPY10"};         // price of ten

  Part<engine::Button> mBtn2{this, "mBtn2"};  // trains the hero
};

}  // namespace Halvorn
