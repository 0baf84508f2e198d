#pragma once

#include <array>
#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/Data/GrowthTables.h"
#include "Classes/Extern/RowList.h"
#include "Classes/Extern/Tabs.h"
#include "Classes/UI/Skills/SkillBooks.h"
#include "engine/Label.h"

namespace Halvorn {

// A skill book on offer.
class CSkillExchangeItemLayer : public CGameLayer {
 public:
  CSkillExchangeItemLayer();
  void show(int item, int price);
  void onBuy(std::function<void()> buy) { buy_ = std::move(buy); }

 private:
  std::function<void()> buy_ = [] {};
  Part<engine::Node> m_pIcon{this, "m_pIcon"};
  Part<engine::Label> m_Name{this, "m_Name"}, m_pDesc{this, "m_pDesc"}, m_pCost{this, "m_pCost"};
};

// Skill books for points, by quality.
class CSkillExchangeLayer : public SkillBooks {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/skill/SkillExchangeLayer.layout"};
  using Offer = _SSkillExchangeBaseData::Offer;

  CSkillExchangeLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  engine::Ref<engine::Node> makeRow(int index);
  void buy(size_t place);

  Tabs tabs_;
  std::vector<Offer> offers_;
  engine::Ref<RowList> rows_;
  Part<engine::Layer> m_pTouchBtn{this, "m_pTouchBtn"};
  Part<engine::Label> m_pTotal{this, "m_pTotal"};
  Parts<engine::Button, 5> m_BtnSelect{this, "m_BtnSelect"};
};

}  // namespace Halvorn
