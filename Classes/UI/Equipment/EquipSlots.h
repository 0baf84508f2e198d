#pragma once

#include <array>
#include <cstdint>
#include <utility>

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"

namespace Halvorn {

// A kind of equipment. The lead hero has a slot for each kind. The layouts that show his equipment have a button for
// each slot, and use the same names for these buttons.
struct EquipKind {
  const char* node;     // name of the button
  const char* handler;  // name of its click handler
  uint32_t name;        // text id of the kind's name
};

// All kinds of equipment. Tables and messages number them from 1, so the index is the kind - 1.
inline constexpr std::array kEquipKinds = {EquipKind{"m_pWipe", "OnBtn_Wipe_Click", 1000},         // weapon
                                           EquipKind{"m_pShield", "OnBtn_Shield_Click", 1001},     // shield
                                           EquipKind{"m_pArmor", "OnBtn_Armor_Click", 657},        // armour
                                           EquipKind{"m_pTrousers", "OnBtn_Trousers_Click", 658},  // trousers
                                           EquipKind{"m_pHat", "OnBtn_Hat_Click", 659},            // hat
                                           EquipKind{"m_pMustard", "OnBtn_Mustard_Click", 660},    // cape
                                           EquipKind{"m_pBelt", "OnBtn_Belt_Click", 661},          // belt
                                           EquipKind{"m_pNecklace", "OnBtn_Necklace_Click", 662},  // necklace
                                           EquipKind{"m_pGloves", "OnBtn_Gloves_Click", 999},      // gloves
                                           EquipKind{"m_pBoots", "OnBtn_Boots_Click", 664}};       // boots

// The buttons of all equipment slots in a screen's layout. The index is the kind of equipment - 1.
class EquipSlots : public std::array<Part<engine::Button>, kEquipKinds.size()> {
 public:
  explicit EquipSlots(CGameLayer* screen) : EquipSlots(screen, std::make_index_sequence<kEquipKinds.size()>()) {}

 private:
  template <size_t... Index>
  EquipSlots(CGameLayer* screen, std::index_sequence<Index...>)
      : array{{Part<engine::Button>(screen, kEquipKinds[Index].node)...}} {}
};

}  // namespace Halvorn
