#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Data/ForgeTables.h"
#include "Classes/Extern/RowList.h"
#include "engine/Label.h"

namespace Halvorn {

// A divine piece that can be made from smelting points.
class CEquipFastForgeItem : public CGameLayer {
 public:
  CEquipFastForgeItem();
  void Initialize(const _SpecialbuildBaseData::Offer& offer, int number);

 private:
  void OnBtn_Forge_Click();

  Part<engine::Node> m_pEquipIcon{this, "m_pEquipIcon"};
  Part<engine::Label> m_pTtfEquipName{this, "m_pTtfEquipName"};
  Part<engine::Label> m_pTtfAttrBind{this, "m_pTtfAttrBind"};
  Part<engine::Label> m_pTtfEquipType{this, "m_pTtfEquipType"};
  Part<engine::Label> m_pTtfAttrGod{this, "m_pTtfAttrGod"};
  Part<engine::Label> m_pTtfAttrGodEx{this, "m_pTtfAttrGodEx"};
  Part<engine::Label> m_pTtfCondition{this, "m_pTtfCondition"};
  Part<engine::Label> m_pTtfCostSmelt{this, "m_pTtfCostSmelt"};
  _SpecialbuildBaseData::Offer offer_{};
  int number_ = 0;
};

// What the forge always makes for a player of this race and level.
class CEquipFastForgeLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/zb/EquipFastForgeLayer.layout"};

  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  engine::Ref<engine::Node> makeRow(int index);

  Part<engine::Layer> m_pContentLayer{this, "m_pContentLayer"};
  Part<engine::Label> m_pTtfRealm{this, "m_pTtfRealm"};
  Part<engine::Label> m_pTtfSmeltValue{this, "m_pTtfSmeltValue"};
  Part<engine::Label> closed{this, "closed"};
  engine::Ref<RowList> rows_;
  const _SpecialbuildBaseData* offers_ = nullptr;
};

}  // namespace Halvorn
