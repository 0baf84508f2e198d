#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Data/ForgeTables.h"
#include "Classes/Extern/RowList.h"
#include "engine/Label.h"

namespace Halvorn {

// The forge for divine pieces: a popup in which the player forges divine pieces of equipment for smelting points. The
// offered pieces depend only on his character class and level. (The other forge is CEquipNormalForgeLayer.)
class CEquipFastForgeLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/zb/EquipFastForgeLayer.layout"};

  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  engine::Ref<engine::Node> makeRow(int index);

  Part<engine::Label> m_pTtfRealm{this, "m_pTtfRealm"};            // the player's forge points
  Part<engine::Label> m_pTtfSmeltValue{this, "m_pTtfSmeltValue"};  // the player's smelting points
  Part<engine::Layer> m_pContentLayer{this, "m_pContentLayer"};    // placeholder of the list
  Part<engine::Label> closed{this, "closed"};                      // shown if there are no offers

  engine::Ref<RowList> list_;
  const _SpecialbuildBaseData* offers_ = nullptr;  // null if there are none for the player's level
};

// Row of the list: a piece that the player can forge.
class CEquipFastForgeItem : public CGameLayer {
 public:
  CEquipFastForgeItem();
  // `offerIndex` is the offer's index in _SpecialbuildBaseData::offers.
  void Initialize(const _SpecialbuildBaseData::Offer& offer, int offerIndex);

 private:
  void showPiece(int32_t equipId);
  void showPrice();
  void OnBtn_Forge_Click();  // asks whether to forge the piece

  // The piece.
  Part<engine::Node> m_pEquipIcon{this, "m_pEquipIcon"};
  Part<engine::Label> m_pTtfEquipName{this, "m_pTtfEquipName"};
  Part<engine::Label> m_pTtfEquipType{this, "m_pTtfEquipType"};  // kind of equipment
  Part<engine::Label> m_pTtfAttrBind{this, "m_pTtfAttrBind"};    // main property
  Part<engine::Label> m_pTtfAttrGod{this, "m_pTtfAttrGod"};      // first divine attribute
  Part<engine::Label> m_pTtfAttrGodEx{this, "m_pTtfAttrGodEx"};  // second divine attribute

  Part<engine::Label> m_pTtfCondition{this, "m_pTtfCondition"};  // required forge points
  Part<engine::Label> m_pTtfCostSmelt{this, "m_pTtfCostSmelt"};  // price in smelting points

  _SpecialbuildBaseData::Offer offer_{};
  int offerIndex_ = 0;
};

}  // namespace Halvorn
