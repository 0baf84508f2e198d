#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// Heroes for ingots, one or ten at a time. Now and then one is free.
class CGoldPointLayer : public CGameLayer {
 public:
  CGoldPointLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void onExit() override;
  void updateLayer() override;

 private:
  void OnBtn_One_Click();
  void OnBtn_Ten_Click();

  Part<engine::Label> m_pSpendGold{this, "m_pSpendGold"}, m_pSpendGoldTen{this, "m_pSpendGoldTen"};
  Part<engine::Label> m_pCDTime{this, "m_pCDTime"};
};

}  // namespace Halvorn
