#pragma once

#include <cstddef>
#include <cstdint>

#include "Classes/Base/Popups.h"
#include "Classes/GameLogic/GameObject.h"
#include "Classes/UI/Equipment/EquipEnhancement.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Popup of the best enhancement, which raises one further property of a piece of equipment. The player chooses one of
// three properties and one of four grades, and pays with silver and essences.
class CEquipBestQhLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/zb/EquipBestQhLayer.layout"};

  CEquipBestQhLayer();
  void Initialize(uint64_t pieceUid);
  void updateLayer() override;

 private:
  const SEquipBestQhBaseData* findEnhancement(size_t propertyButton) const;

  void showPieceDetails(const Data::CEquip& piece);
  void showPropertyButtons();
  void showGrades(const Data::CEquip& piece, const SEquipBestQhBaseData& enhancement);
  void showPrice(const Data::CEquip& piece, const SEquipBestQhBaseData* enhancement);

  void OnBtn_Item_Click(engine::Node* button);  // chooses a property
  void OnBtn_Bg_Click(engine::Node* row);       // chooses a grade
  void OnBtn_BestQh_Click();                    // enhances the piece
  void sendRequest();

  // The piece.
  Part<engine::Node> m_pBestQhEquipNode{this, "m_pBestQhEquipNode"};   // icon
  Part<engine::Label> m_pEquipNL{this, "m_pEquipNL"};                  // level and name
  Part<engine::Label> m_pBestQhEquipName{this, "m_pBestQhEquipName"};  // name of the piece's kind
  Part<engine::Label> m_pBestQhCurDesc{this, "m_pBestQhCurDesc"};      // present best enhancement

  // The choice: a button for each property, and a row for each grade of the chosen property.
  Parts<engine::Button, 3> propertyButtons_{this, "m_pBestQhMenuItem_", 1};
  Parts<engine::Button, kBestEnhancementGrades> gradeRows_{this, "m_pBestQhItemNode_", 1};
  Parts<engine::Sprite, kBestEnhancementGrades> gradeTicks_{this, "tick", 1};
  Parts<engine::Label, kBestEnhancementGrades> gradeValues_{this, "value", 1};
  Parts<engine::Label, kBestEnhancementGrades> gradePrices_{this, "cost", 1};

  // The price of the chosen grade.
  Part<engine::Label> m_lbJPJH_Cost{this, "m_lbJPJH_Cost"};  // in essences
  Part<engine::Label> m_lbSilverCost{this, "m_lbSilverCost"};

  // The player's essences and silver.
  Part<engine::Label> m_pBestQhEssence{this, "m_pBestQhEssence"};
  Part<engine::Label> m_pBestQhSliver{this, "m_pBestQhSliver"};

  uint64_t pieceUid_ = 0;
  size_t chosenButton_ = 0;  // index of the chosen property's button
  int chosenGrade_ = 0;      // 1 to 4, or 0 for none
};

}  // namespace Halvorn
