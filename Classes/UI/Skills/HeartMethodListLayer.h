#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "Classes/UI/Skills/HeartMethodCell.h"
#include "engine/Button.h"

namespace Halvorn {

// Slot in which a hero practises a heart method.
struct HeartMethodSlot {
  uint64_t heroUid = 0;
  uint8_t slot = 0;  // from 1
};

// Row of HeartMethodListLayer.
class HeartMethodItemLayer : public HeartMethodCell {
 public:
  HeartMethodItemLayer();

  // These functions show what the player can do with the method. Call one of them.
  void showPractiseButton(uint32_t titleText, std::function<void()> onTapped);
  void showConvertButton(int experience, std::function<void()> onTapped);
  // Shows the hero who practises the method, without a button.
  void showOwner(const std::string& heroName);

 private:
  void showButton(uint32_t titleText, std::function<void()> onTapped);

  std::function<void()> onTapped_ = [] {};

  // One of these labels is shown below the bonus.
  Part<engine::Label> m_pSmeltValue{this, "m_pSmeltValue"};  // experience for the conversion
  Part<engine::Label> m_pOwner{this, "m_pOwner"};

  // One of these two nodes is shown on the right.
  Part<engine::Button> m_Equip{this, "m_Equip"};
  Part<engine::Label> m_lbStatus{this, "m_lbStatus"};  // says that a hero practises the method
};

// Popup with the heart methods that no hero practises. The player opens it for one of two purposes:
//
// - For a slot, he chooses the method that a hero practises there. The best methods come first. If the hero already
//   practises a method in this slot, it stays above the list.
// - Without a slot, he converts methods to stored experience. The worst methods come first.
class HeartMethodListLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/wj/HeartMethodListLayer.layout"};

  void Initialize(const HeartMethodSlot& slot = {});
  void updateLayer() override;

  // Call this when a method has been converted. For a moment, the popup then ignores taps that would convert another
  // method: the rows have moved up, so the player may tap a method that he hasn't chosen.
  void converted();

 private:
  bool isForSlot() const { return slot_.heroUid != 0; }
  const GameNet::_SoulMethod* findMethodInSlot() const;
  engine::Ref<engine::Node> makeRow(uint64_t methodUid);
  void practise(uint64_t methodUid);
  void convert(uint64_t methodUid);

  HeartMethodSlot slot_;
  std::vector<uint64_t> methodUids_;  // in the order of the rows
  engine::Ref<RowList> rows_;

  Part<engine::Layer> m_EquipedLayer{this, "m_EquipedLayer"};        // contains the method in the slot
  Part<engine::Layer> m_ScrollViewLayer{this, "m_ScrollViewLayer"};  // placeholder of the list
  Part<engine::Node> empty{this, "empty"};                           // shown if the list is empty
};

}  // namespace Halvorn
