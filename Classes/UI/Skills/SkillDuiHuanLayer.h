#pragma once

#include <vector>

#include "Classes/Extern/RowList.h"
#include "Classes/UI/Skills/SkillPage.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

struct SkillDuiHuanBaseData;

// A row of CSkillDuiHuanLayer: a skill, its price, and the button that buys it.
class CSkillDuiHuanItem : public CGameLayer {
 public:
  CSkillDuiHuanItem();
  void show(const SkillDuiHuanBaseData& offer);

 private:
  void OnBtn_DuiHuan_Click();

  const SkillDuiHuanBaseData* offer_ = nullptr;

  Part<engine::Node> m_pSpriteSkillNode{this, "m_pSpriteSkillNode"};  // icon
  Part<engine::Label> m_Name{this, "m_Name"};
  Part<engine::Label> m_Level{this, "m_Level"};
  Part<engine::Sprite> m_pSpriteQualityNode{this, "m_pSpriteQualityNode"};
  Part<engine::Sprite> m_pSkillTypeNode{this, "m_pSkillTypeNode"};
  Part<engine::Label> known{this, "known"};  // shown if the lead hero has learned the skill

  Part<engine::Label> m_SuiPianNum{this, "m_SuiPianNum"};  // price
  Part<engine::Button> m_pBtnExchange{this, "m_pBtnExchange"};
};

// Page on which the player buys skills that the lead hero can learn. He pays with skill pieces, which are items that he
// finds in explorations.
class CSkillDuiHuanLayer : public SkillPage {
 public:
  CSkillDuiHuanLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  // The icon and the number of the player's skill pieces.
  Part<engine::Node> icon{this, "icon"};
  Part<engine::Label> m_PileSumNim{this, "m_PileSumNim"};

  std::vector<const SkillDuiHuanBaseData*> offers_;
  Part<engine::Layer> m_ScrollViewLayer{this, "m_ScrollViewLayer"};
  engine::Ref<RowList> rows_;
};

}  // namespace Halvorn
