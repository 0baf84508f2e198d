#pragma once

#include <array>
#include <cstdint>
#include <utility>

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"

namespace Halvorn {

// The kinds of equipment, counted from 1 in tables and messages, as layouts and texts name them.
struct EquipKind {
  const char* node;
  const char* handler;
  uint32_t name;
};
inline constexpr std::array kEquipKinds = {
    EquipKind{"m_pWipe", "OnBtn_Wipe_Click", 1000},    EquipKind{"m_pShield", "OnBtn_Shield_Click", 1001},
    EquipKind{"m_pArmor", "OnBtn_Armor_Click", 657},   EquipKind{"m_pTrousers", "OnBtn_Trousers_Click", 658},
    EquipKind{"m_pHat", "OnBtn_Hat_Click", 659},       EquipKind{"m_pMustard", "OnBtn_Mustard_Click", 660},
    EquipKind{"m_pBelt", "OnBtn_Belt_Click", 661},     EquipKind{"m_pNecklace", "OnBtn_Necklace_Click", 662},
    EquipKind{"m_pGloves", "OnBtn_Gloves_Click", 999}, EquipKind{"m_pBoots", "OnBtn_Boots_Click", 664}};

// The place of each kind in a screen's layout.
class EquipSlots : public std::array<Part<engine::Button>, kEquipKinds.size()> {
 public:
  explicit EquipSlots(CGameLayer* screen) : EquipSlots(screen, std::make_index_sequence<kEquipKinds.size()>()) {}

 private:
  template <size_t... Index>
  EquipSlots(CGameLayer* screen, std::index_sequence<Index...>)
      : array{{Part<engine::Button>(screen, kEquipKinds[Index].node)...}} {}
};

}  // namespace Halvorn
