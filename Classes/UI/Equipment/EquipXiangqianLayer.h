#pragma once

#include <cstddef>
#include <cstdint>

#include "Classes/Base/Popups.h"
#include "Classes/GameLogic/GameObject.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Popup with the four gem slots of a piece of equipment. The player opens the slots one by one, puts gems into them,
// merges these gems into better ones, and takes them out.
class CEquipXiangqianLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/zb/EquipXiangqianLayer.layout"};

  CEquipXiangqianLayer();
  void Initialize(uint64_t pieceUid);
  void updateLayer() override;

 private:
  void showSlot(const Data::CEquip& piece, size_t slot);

  void onSlotTapped(engine::Node* button);
  void onGemTapped(const SItemBaseData& gem, uint8_t slot);
  void OnBtn_Unload_Click();
  void OnBtn_Punch_Click();
  void openNextSlot();

  // The piece.
  Part<engine::Node> m_pSpriteEquipNode{this, "m_pSpriteEquipNode"};  // icon
  Part<engine::Label> m_pEquipName{this, "m_pEquipName"};

  // The slots with their gems.
  Parts<engine::Sprite, 4> slotPictures_{this, "hole"};
  Parts<engine::Node, 4> gems_{this, "m_pNodeIcon"};
  Parts<engine::Label, 4> gemNames_{this, "m_pGemName"};
  Parts<engine::Label, 4> gemEffects_{this, "m_pGemEffect"};

  Part<engine::Button> m_pBtnUnload{this, "m_pBtnUnload"};  // takes out all gems
  uint64_t pieceUid_ = 0;
};

}  // namespace Halvorn
