#pragma once

#include <array>
#include <cstddef>

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// The page of the lineup. It shows the six slots with their heroes. The player chooses a slot, and a button then opens
// the picker for another hero.
class CHeroJinjieLayer : public CGameLayer {
 public:
  CHeroJinjieLayer();
  void onEnter() override;
  void updateLayer() override;

  // While a finger is on the page, a frame shows the open slot below it. The slot is chosen when the finger is lifted.
  bool onTouchBegan(engine::Touch& touch) override;
  void onTouchMoved(engine::Touch& touch) override { onMoveSelectFrame(openSlotAt(touch)); }
  void onTouchEnded(engine::Touch& touch) override;
  void onTouchCancelled(engine::Touch&) override { onMoveSelectFrame(kNoSlot); }

 private:
  static constexpr size_t kSlots = 6;
  static constexpr int kNoSlot = -1;

  static int firstFreeSlot();
  void showFigureInSlot(size_t slot);

  int openSlotAt(const engine::Touch& touch) const;
  void onMoveSelectFrame(int slot);
  void choose(int slot);
  void OnBtn_BuzhenExchange_Click();

  int chosenSlot_ = 0;
  int touchedSlot_ = kNoSlot;
  std::array<int, kSlots> shownPictures_{};  // numbers of the heroes' pictures, 0 for an empty slot

  // The slots.
  Parts<engine::Layer, kSlots> m_HeroImage{this, "m_HeroImage"};  // figures
  Parts<engine::Label, kSlots> names_{this, "name"};
  Parts<engine::Node, kSlots> frames_{this, "frame"};
  Parts<engine::Button, kSlots> m_pBtnShenDian{this, "m_pBtnShenDian"};  // cover the whole slots
};

}  // namespace Halvorn
