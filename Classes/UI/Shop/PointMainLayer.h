#pragma once

#include "Classes/UI/Shop/Recruiting.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Page for recruiting heroes. It leads to the draws for ingots, to the draws for silver, and to the player's tokens if
// he has any (see CShoppingMallContentLayer).
class CPointMainLayer : public RecruitingPage {
 public:
  CPointMainLayer();
  void onEnter() override;
  void updateLayer() override;

 private:
  void OnBtn_Gold_Click();
  void OnBtn_Silver_Click();
  int levelForIngotDraws() const;

  // Panels of the two kinds of draws, and of the tokens.
  Part<engine::Node> draws{this, "draws"};
  Part<engine::Node> ownTokens{this, "ownTokens"};

  // Draws for ingots.
  Part<engine::Sprite> m_pSpriteFirst{this, "m_pSpriteFirst"};  // says "new"
  Part<engine::Label> m_pGoldLabel{this, "m_pGoldLabel"};       // says when a draw is free
  Part<engine::Button> gold{this, "gold"};

  // Says how many draws for silver are left today, or when the next one is possible.
  Part<engine::Label> m_pSilverLabel{this, "m_pSilverLabel"};
};

}  // namespace Halvorn
