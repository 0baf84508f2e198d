#pragma once

#include "Classes/UI/Shop/Recruiting.h"
#include "engine/Label.h"

namespace Halvorn {

// Page on which the player recruits heroes for ingots, one or ten at once.
class CGoldPointLayer : public RecruitingPage {
 public:
  CGoldPointLayer();
  void onEnter() override;
  void updateLayer() override;

 private:
  void drawHeroes(GameNet::Draw kind);

  // Prices of one draw and of ten draws.
  Part<engine::Label> m_pSpendGold{this, "m_pSpendGold"};
  Part<engine::Label> m_pSpendGoldTen{this, "m_pSpendGoldTen"};

  Part<engine::Label> discount{this, "discount"};    // says that ten draws are cheaper
  Part<engine::Label> m_pCDTime{this, "m_pCDTime"};  // says when a draw is free
};

}  // namespace Halvorn
