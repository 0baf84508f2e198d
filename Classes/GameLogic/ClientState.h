#pragma once

// The state that reply handlers and screens share, besides the player and his guild. It is in Classes/GameLogic/State:
// each area of the game has a header with a struct and its one object. Arena.h, for example, has ArenaState and
// `g_arena`.
namespace Halvorn::Data {

// Resets `g_arena` and the other objects of Classes/GameLogic/State to their starting values, and cancels the wait for
// replies. Called when the player returns to the login screen, together with CPlayer::ReloadAllData, which resets
// `g_drops`.
void ReInitializeData();

}  // namespace Halvorn::Data
