#pragma once

#include <span>

#include "Classes/GameLogic/GameObject.h"

// What the player does with his bag, and what he refills: parts of main id 2.
namespace Halvorn::GameNet {

// What the player sells: equipment and heroes one by one, items by the pile.
struct [[gnu::packed]] Sale {
  Data::EType kind;
  uint64_t uid;
  uint16_t count;
};
bool Send_NGL_SellItem(std::span<const Sale> sales);  // about PlayerSells
struct PlayerSells {};
bool Send_NGL_Use_Item(uint64_t item, int32_t count);  // about PlayerUses
struct PlayerUses {
  uint32_t silver;  // that he has had before
};
bool Send_NGL_Extend_Package();  // by ten places

enum class Refill : uint8_t { Stamina = 1, ArenaEnergy = 2 };
bool SEND_NGL_BuyTiliOrZhanli(uint8_t choice);  // a Refill, which the answer is about

}  // namespace Halvorn::GameNet
