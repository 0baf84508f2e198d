#pragma once

#include <cstdint>

#include "Classes/Base/Popups.h"
#include "Classes/Data/ForgeTables.h"
#include "Classes/GameLogic/GameObject.h"
#include "engine/Label.h"
#include "engine/Progress.h"

namespace Halvorn {

// Popup in which the player raises the divine attributes of a piece of equipment. For this, he feeds other divine
// pieces to it, up to six at once. These pieces are its *food*, and are lost.
class CEquipGodFeedLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/zb/EquipGodFeedLayer.layout"};

  CEquipGodFeedLayer();
  void Initialize(uint64_t pieceUid);
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  void showPiece(const Data::CEquip& piece, const _SArtifactBasedata& stage);
  void showFood(const Data::CEquip& piece);

  void OnBtn_Equip_Click();  // opens the list in which the player picks food
  void OnBtn_AutoSelect_Click();
  void OnBtn_Feed_Click();
  void feedPickedPieces();

  // The piece.
  Part<engine::Node> m_pGodNode{this, "m_pGodNode"};                 // icon
  Part<engine::Label> m_pGodLevel{this, "m_pGodLevel"};              // name and number of the stage
  Part<engine::Label> m_pGodExp{this, "m_pGodExp"};                  // experience within the stage
  Part<engine::ProgressBar> m_pProgressExp{this, "m_pProgressExp"};  // the same experience
  Part<engine::Label> effect{this, "effect"};                        // descriptions of the attributes
  Part<engine::Label> next{this, "next"};                            // effect of the next stage

  // The food.
  Parts<engine::Node, 6> foodIcons_{this, "m_pNode"};
  Parts<engine::Label, 6> foodExperience_{this, "worth"};  // experience that each piece gives
  Part<engine::Label> gain{this, "gain"};                  // sum of this experience
  Part<engine::Label> m_pCostCoin{this, "m_pCostCoin"};    // price in silver

  uint64_t pieceUid_ = 0;
};

}  // namespace Halvorn
