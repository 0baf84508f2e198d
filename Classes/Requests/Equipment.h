#pragma once

#include <any>
#include <cstdint>
#include <span>

#include "Classes/GameLogic/GameObject.h"
#include "Classes/GameLogic/Hero.h"

// Wearing equipment and making it better: main id 4, and 9 for gems.
namespace Halvorn::GameNet {

// The hero wears the piece, in place of the one that he has there. Its gems go over to a new piece that has four holes
// or more, and no gems of its own.
bool Send_NGE_Equip_Wear(const Data::CHero& hero, const Data::CEquip& piece);
bool Send_NGE_Equip_TakeOff(const Data::CHero& hero, const Data::CEquip& piece);
// One step, for that many of its stones.
bool Send_NGE_Equip_Enhance(const Data::CEquip& piece, uint64_t stone, uint16_t stones);

bool Send_NGE_Equip_Pure(const Data::CEquip& piece);
// The next hole, with an item or, for the first one, for silver.
bool Send_NGE_Equip_Make_Hole(const Data::CEquip& piece, uint64_t item);
struct OpenedGemSlot {
  uint64_t uid;
};
bool Send_NGE_Equip_Embed(const Data::CEquip& piece, uint64_t gem, uint8_t hole);
bool Send_NGE_Equip_UnEmbed(const Data::CEquip& piece, uint8_t hole);
// Several gems become a better one: in the bag, or in the hole where one of them is set.
struct GemSlot {
  uint64_t piece = 0;
  uint8_t hole = 255;
};
bool Send_NEI_Gem_Merge(uint64_t gem, uint32_t count, GemSlot place = {});
bool Send_NGE_Equip_Ride_Level_Up();

// The pieces that are picked go into the furnace, for points.
bool Send_NGE_Equip_Smelt();
// The next rank, for the materials of its recipe.
struct Material {
  uint64_t item;
  uint16_t count;
};
bool Send_NGE_Equip_Evolution(const Data::CEquip& piece, std::span<const Material> materials);
bool Send_NGE_Equip_Utmost_Enhance(const Data::CEquip& piece, uint8_t property, uint8_t grade);
// Divine attributes grow by eating others, and can go over to another piece.
bool Send_NGE_Equip_God_Feed(const Data::CEquip& piece, std::span<const uint64_t> eaten);
bool Send_NGE_Equip_God_Transform(const Data::CEquip& from, const Data::CEquip& to);
bool Send_NEI_Gem_Up(uint64_t gem, uint16_t target);  // 1 to 4

// Asks what the forge offers; has it made, or another one offered.
bool Send_NGE_Equip_Normal_View(std::any about = {});
enum class ForgeAction : uint8_t { Forge = 1, Refresh = 2 };
bool Send_NGE_Equip_Normal_Forge(ForgeAction action);

}  // namespace Halvorn::GameNet
