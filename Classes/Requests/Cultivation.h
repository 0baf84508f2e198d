#pragma once

#include <cstdint>

#include "Classes/GameLogic/Hero.h"
#include "Classes/GameLogic/Records.h"
#include "Classes/Requests/Heroes.h"

// Requests about heart methods and reincarnation (main id 2). All functions return whether the request was sent; see
// Request::Send.
//
// Some structs below are request contexts: values that the client keeps with a request, because the reply doesn't
// repeat them.
namespace Halvorn::GameNet {

// --- Heart methods: techniques that a hero practises for better properties

// Lets a hero practise a heart method in one of his slots for heart methods, which are numbered from 1. `formerUid` is
// the unique id of the method that he practises there now, or 0. The request context is a HeroSnapshot.
bool requestHeartMethodPractice(const Data::CHero& hero, uint64_t methodUid, uint64_t formerUid, uint8_t slot);

// Spends the player's stored experience on a heart method, but at most as much as the method's next level needs.
bool requestHeartMethodLevelUp(const Data::CHero& hero, const _SoulMethod& method);
// Request context of requestHeartMethodLevelUp.
struct RaisedMethod {
  HeroSnapshot hero;
  uint64_t uid;    // the method's unique id
  uint32_t level;  // the method's level before the request
};

// Turns a heart method into stored experience.
bool requestHeartMethodConversion(uint64_t methodUid);
// Request context of requestHeartMethodConversion.
struct ConvertedMethod {
  uint64_t uid;  // the method's unique id
};

// --- Reincarnation: the lead hero's rebirth, which raises his properties

// Resets the stages of the reincarnation, so that the player begins with the first one again. He gets a reward for the
// stages that he has won.
bool requestReincarnationReset();
// Draws a new random property for one of the lead hero's three slots. `slot` is from 0 to 2.
bool requestReincarnationProperty(uint8_t slot);
// Lets the lead hero be reborn.
bool requestReincarnation();

}  // namespace Halvorn::GameNet
