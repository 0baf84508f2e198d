#pragma once

#include "Classes/UI/Shop/Recruiting.h"
#include "engine/Label.h"

namespace Halvorn {

// Page on which the player recruits heroes for silver. He can do this only a few times a day, and has to wait after
// each draw.
class CSilverPointLayer : public RecruitingPage {
 public:
  CSilverPointLayer();
  void updateLayer() override;

 private:
  void OnBtn_One_Click();

  Part<engine::Label> m_pSpendSilver{this, "m_pSpendSilver"};  // price
  Part<engine::Label> m_pPointTime{this, "m_pPointTime"};      // draws left today
  Part<engine::Label> m_pCDTime{this, "m_pCDTime"};            // time until the next draw
};

}  // namespace Halvorn
