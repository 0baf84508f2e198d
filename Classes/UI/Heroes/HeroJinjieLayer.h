#pragma once

#include <array>
#include <cstddef>

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// The page of the lineup. It shows the six slots with their heroes. The player chooses a slot, and then opens the
// picker of heroes with a button, to put another hero there.
class CHeroJinjieLayer : public CGameLayer {
 public:
  CHeroJinjieLayer();
  void onEnter() override;
  void updateLayer() override;

  // A frame marks the chosen slot. While a finger is on the page, the frame marks the open slot below the finger
  // instead. When the finger is lifted, this slot is chosen.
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
  void OnBtn_BuzhenExchange_Click();

  int chosenSlot_ = 0;
  int touchedSlot_ = kNoSlot;

  // By slot: HeroLook::pictureNumber() of the shown figure, or 0 without a figure.
  std::array<int, kSlots> shownPictures_{};

  // The slots.
  Parts<engine::Layer, kSlots> m_HeroImage{this, "m_HeroImage"};  // figures
  Parts<engine::Label, kSlots> captions_{this, "name"};           // texts below the figures
  Parts<engine::Node, kSlots> frames_{this, "frame"};
  Parts<engine::Button, kSlots> m_pBtnShenDian{this, "m_pBtnShenDian"};  // buttons as large as the slots
};

}  // namespace Halvorn
