#pragma once

#include <vector>

#include "Classes/Extern/RowList.h"
#include "Classes/UI/Skills/SkillPage.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

struct SkillDuiHuanBaseData;

// A skill on offer.
class CSkillDuiHuanItem : public CGameLayer {
 public:
  CSkillDuiHuanItem();
  void show(const SkillDuiHuanBaseData& offer, int pieces);

 private:
  void OnBtn_DuiHuan_Click();

  const SkillDuiHuanBaseData* offer_ = nullptr;
  Part<engine::Node> m_pSpriteSkillNode{this, "m_pSpriteSkillNode"};
  Part<engine::Sprite> m_pSpriteQualityNode{this, "m_pSpriteQualityNode"}, m_pSkillTypeNode{this, "m_pSkillTypeNode"};
  Part<engine::Label> m_Name{this, "m_Name"}, m_Level{this, "m_Level"}, m_SuiPianNum{this, "m_SuiPianNum"},
      known{this, "known"};
  Part<engine::Button> m_pBtnExchange{this, "m_pBtnExchange"};
};

// Skills for the pieces that exploring brings home: those that the lead hero can learn.
class CSkillDuiHuanLayer : public SkillPage {
 public:
  CSkillDuiHuanLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  std::vector<const SkillDuiHuanBaseData*> offers_;
  engine::Ref<RowList> rows_;
  Part<engine::Layer> m_ScrollViewLayer{this, "m_ScrollViewLayer"};
  Part<engine::Node> icon{this, "icon"};
  Part<engine::Label> m_PileSumNim{this, "m_PileSumNim"};
};

}  // namespace Halvorn
