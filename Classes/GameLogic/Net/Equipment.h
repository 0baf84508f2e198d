#pragma once

#include <cstdint>

#include "Classes/GameLogic/GameObject.h"
#include "Classes/GameLogic/Hero.h"

// Wearing equipment and making it better: main id 4.
namespace Halvorn::GameNet {

// The hero wears the piece, in place of the one that he has there. Its gems go over to a new piece that has four holes
// or more, and no gems of its own.
bool Send_NGE_Equip_Wear(const Data::CHero& hero, const Data::CEquip& piece);
bool Send_NGE_Equip_TakeOff(const Data::CHero& hero, const Data::CEquip& piece);
// One step, for that many of its stones.
bool Send_NGE_Equip_Enhance(const Data::CEquip& piece, uint64_t stone, uint16_t stones);

}  // namespace Halvorn::GameNet
