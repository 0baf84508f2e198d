#pragma once

#include <cstdint>

#include "Classes/Base/Popups.h"
#include "Classes/Data/ForgeTables.h"
#include "Classes/GameLogic/GameObject.h"
#include "engine/Label.h"
#include "engine/Progress.h"

namespace Halvorn {

// Popup in which the player raises the divine attributes of a piece of equipment. For this, he feeds other divine
// pieces to it, up to six at once. They are consumed.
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

  void OnBtn_Equip_Click();
  void OnBtn_AutoSelect_Click();
  void OnBtn_Feed_Click();
  void feedPickedPieces();

  // The piece: its icon, its stage, the experience within the stage, and the effects of this stage and the next one.
  Part<engine::Node> m_pGodNode{this, "m_pGodNode"};
  Part<engine::Label> m_pGodLevel{this, "m_pGodLevel"};
  Part<engine::Label> m_pGodExp{this, "m_pGodExp"};
  Part<engine::ProgressBar> m_pProgressExp{this, "m_pProgressExp"};
  Part<engine::Label> effect{this, "effect"};
  Part<engine::Label> next{this, "next"};

  // The food: the picked pieces, the experience that each one gives, the whole experience, and the price in silver.
  Parts<engine::Node, 6> foodIcons_{this, "m_pNode"};
  Parts<engine::Label, 6> foodExperience_{this, "worth"};
  Part<engine::Label> gain{this, "gain"};
  Part<engine::Label> m_pCostCoin{this, "m_pCostCoin"};

  uint64_t pieceUid_ = 0;
};

}  // namespace Halvorn
