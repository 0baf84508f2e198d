#pragma once

#include <cstdint>
#include <span>

#include "Classes/GameLogic/GameObject.h"

// Requests about the bag, and about the player's stamina and arena energy (main id 2). All functions return whether the
// request was sent; see Request::Send.
//
// Some types below are request contexts: values that the client keeps with a request, because the reply doesn't repeat
// them.
namespace Halvorn::GameNet {

// --- The bag

// An object that the player sells.
struct [[gnu::packed]] Sale {
  Data::EType kind;
  uint64_t uid;
  uint16_t count;  // number of items; 1 for other objects
};
bool requestSale(std::span<const Sale> sales);
// Request context of requestSale. The reply is a message about lost objects. The server also sends this message when
// objects were used up, for example heroes. The handler recognises a sale by this context.
struct PlayerSells {};

// Uses items of a pile.
bool requestItemUse(uint64_t pileUid, int32_t count);
// Request context of requestItemUse.
struct PlayerUses {
  uint32_t silver;  // the player's silver before the request
};

// Buys room for ten further pieces of equipment.
bool requestBagExpansion();

// --- Stamina and arena energy

enum class Refill : uint8_t { Stamina = 1, ArenaEnergy = 2 };

// Buys stamina or arena energy. `choice` is a Refill as a number, and the function returns false for any other number.
// The request context is the Refill.
bool SEND_NGL_BuyTiliOrZhanli(uint8_t choice);

}  // namespace Halvorn::GameNet
