#pragma once

#include "Classes/UI/Shop/Recruiting.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Where heroes are recruited: for ingots, for silver, or for tokens.
class CPointMainLayer : public RecruitingPage {
 public:
  CPointMainLayer();
  void onEnter() override;
  void updateLayer() override;

 private:
  void OnBtn_Gold_Click(engine::Node* sender);
  void OnBtn_Silver_Click();

  Part<engine::Sprite> m_pSpriteFirst{this, "m_pSpriteFirst"};
  Part<engine::Node> draws{this, "draws"}, ownTokens{this, "ownTokens"};
  Part<engine::Button> gold{this, "gold"};
  Part<engine::Label> m_pGoldLabel{this, "m_pGoldLabel"}, m_pSilverLabel{this, "m_pSilverLabel"};
};

}  // namespace Halvorn
