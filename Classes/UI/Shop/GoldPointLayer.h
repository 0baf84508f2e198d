#pragma once

#include "Classes/UI/Shop/Recruiting.h"
#include "engine/Label.h"

namespace Halvorn {

// Heroes for ingots, one or ten at a time. Now and then one is free.
class CGoldPointLayer : public RecruitingPage {
 public:
  CGoldPointLayer();
  void onEnter() override;
  void updateLayer() override;

 private:
  void drawLots(GameNet::Draw kind);

  Part<engine::Label> m_pSpendGold{this, "m_pSpendGold"}, m_pSpendGoldTen{this, "m_pSpendGoldTen"};
  Part<engine::Label> m_pCDTime{this, "m_pCDTime"}, discount{this, "discount"};
};

}  // namespace Halvorn
