#pragma once

// The state that reply handlers and screens share, besides the player and the guild. Each area of the game has a struct
// and one object of it, in a header of its own: Classes/GameLogic/State/Arena.h has ArenaState and `g_arena`.
namespace Halvorn::Data {

// Resets all of this state to its starting values, and ends the wait for replies. Called when the player returns to the
// login screen.
void ReInitializeData();

}  // namespace Halvorn::Data
