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

// Row of HeartMethodListLayer: a heart method, with a button or with the hero who practises it.
class HeartMethodItemLayer : public HeartMethodCell {
 public:
  HeartMethodItemLayer();

  // Shows a button for the method.
  void showButton(uint32_t titleTextId, std::function<void()> onTapped);
  // Shows the stored experience that the player gets if he converts the method.
  void showExperience(int experience);

  // Shows the hero who practises the method. The row has no button then.
  void showOwner(const std::string& heroName);

 private:
  std::function<void()> onTapped_ = [] {};

  // At most one of these two labels, which are at the same place, has a text.
  Part<engine::Label> m_pSmeltValue{this, "m_pSmeltValue"};  // experience from the conversion
  Part<engine::Label> m_pOwner{this, "m_pOwner"};            // hero who practises the method

  // One of these two nodes, which are at the same place, is shown.
  Part<engine::Button> m_Equip{this, "m_Equip"};
  Part<engine::Label> m_lbStatus{this, "m_lbStatus"};  // says that a hero practises the method
};

// Popup with the heart methods that no hero practises. The player opens it for one of two purposes:
//
// - To choose a method for a slot of a hero. The best methods come first. If the hero practises a method in this slot
//   already, that method is shown above the list.
// - To convert methods to stored experience. The worst methods come first.
//
// HeartMethods.h explains the slots and the stored experience.
class HeartMethodListLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/wj/HeartMethodListLayer.layout"};

  // `heroUid` and `slot` (1 to 7) are the slot for which the player chooses a method. Without these arguments, the
  // player converts methods.
  void Initialize(uint64_t heroUid = 0, uint8_t slot = 0);
  void updateLayer() override;

  // Ignores taps on the "convert" buttons for a moment. Called after each conversion: the rows below the converted
  // method move up, so the next tap could convert a different method than the player means.
  void pauseConversions();

 private:
  bool isForSlot() const { return heroUid_ != 0; }
  const GameNet::_SoulMethod* findMethodInSlot() const;
  engine::Ref<engine::Node> makeRow(uint64_t methodUid);
  void practise(uint64_t methodUid);
  void convert(uint64_t methodUid);

  uint64_t heroUid_ = 0;
  uint8_t slot_ = 0;

  std::vector<uint64_t> methodUids_;  // in the order of the rows
  engine::Ref<RowList> rows_;

  Part<engine::Layer> m_EquipedLayer{this, "m_EquipedLayer"};        // contains the method that is in the slot
  Part<engine::Layer> m_ScrollViewLayer{this, "m_ScrollViewLayer"};  // placeholder of the list
  Part<engine::Node> empty{this, "empty"};                           // shown if the list is empty
};

}  // namespace Halvorn
