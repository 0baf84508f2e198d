#pragma once

#include <array>
#include <cstddef>

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// The page of the lineup. It shows the six slots with their heroes. To put another hero into a slot, the player chooses
// the slot, and then taps a button that opens the picker of heroes.
class CHeroJinjieLayer : public CGameLayer {
 public:
  CHeroJinjieLayer();
  void onEnter() override;
  void updateLayer() override;

  // The player can slide his finger to a slot, and chooses the slot by lifting the finger there. A frame marks the open
  // slot below the finger. While no finger is on an open slot, the frame marks the chosen slot.
  bool onTouchBegan(engine::Touch& touch) override;
  void onTouchMoved(engine::Touch& touch) override { onMoveSelectFrame(openSlotAt(touch)); }
  void onTouchEnded(engine::Touch& touch) override;
  void onTouchCancelled(engine::Touch&) override { onMoveSelectFrame(kNoSlot); }

 private:
  static constexpr size_t kSlots = 6;
  static constexpr int kNoSlot = -1;

  static int firstFreeSlot();
  void showFigureInSlot(int slot);

  int openSlotAt(const engine::Touch& touch) const;
  void onMoveSelectFrame(int slot);
  void choose(int slot);
  void OnBtn_BuzhenExchange_Click();  // opens the picker

  int chosenSlot_ = 0;
  int touchedSlot_ = kNoSlot;

  // Number of the figure in each slot (see HeroLook::pictureNumber), or 0 for an empty slot.
  std::array<int, kSlots> shownPictures_{};

  // The nodes of each slot.
  Parts<engine::Layer, kSlots> m_HeroImage{this, "m_HeroImage"};  // figures
  Parts<engine::Label, kSlots> captions_{this, "name"};           // texts below the figures
  Parts<engine::Node, kSlots> frames_{this, "frame"};
  Parts<engine::Button, kSlots> m_pBtnShenDian{this, "m_pBtnShenDian"};  // buttons as large as the slots
};

}  // namespace Halvorn
