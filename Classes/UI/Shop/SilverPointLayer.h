#pragma once

#include "Classes/UI/Shop/Recruiting.h"
#include "engine/Label.h"

namespace Halvorn {

// Heroes for silver: a few a day, and not one right after the other.
class CSilverPointLayer : public RecruitingPage {
 public:
  CSilverPointLayer();
  void updateLayer() override;

 private:
  void OnBtn_One_Click();

  Part<engine::Label> m_pSpendSilver{this, "m_pSpendSilver"}, m_pCDTime{this, "m_pCDTime"};
  Part<engine::Label> m_pPointTime{this, "m_pPointTime"};
};

}  // namespace Halvorn
