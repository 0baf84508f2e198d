#pragma once

// What the player could claim, counted for the hub's markers and the welfare centre.
namespace Halvorn {

// Picks the main-line tasks that the player is offered, the next of each kind, into the first
// `Data::g_events.cMainLineRewardLen` places of g_MainLineRewardID: those whose reward can be claimed first. Tells how
// many these are.
int updateMainLineRewardNum();

// Whether the gift button should say that something can be claimed.
bool hasGifts();

}  // namespace Halvorn
