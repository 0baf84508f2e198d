#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

// Requests about the player and other players (main ids 2 and 10), and the commands of game masters (main id 3). All
// functions return whether the request was sent; see Request::Send.
namespace Halvorn::GameNet {

// --- The player

constexpr size_t kLongestSignature = 64;  // bytes

// Sets the text that the player shows on his page.
bool sendSignature(const std::string& signature);
// Request context of sendSignature: the client keeps the new signature with the request, because the reply doesn't
// repeat it.
struct Signature {
  std::string text;
};

bool requestNewName(const std::string& name);

// --- Other players

// Requests the lead hero of another player. The reply opens a popup that shows him.
bool requestPlayerDetails(uint32_t roleId);

// Requests the ranking of the best players in the arena.
bool requestArenaRanking();
// Requests the ranking of the best pieces of one kind of equipment.
bool requestEquipmentRanking(uint16_t kind);

// --- Commands of game masters

// Sends a command to the server, which only accepts it from a game master.
bool SEND_NET_GM_SEND(const std::string& command);

}  // namespace Halvorn::GameNet
