#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>

// Small files that store settings and choices of the player on this device. The game reads them once when it starts. If
// a file is missing or damaged, its values stay as they are.
namespace Halvorn {

// --- The session with a distribution channel: "LastLoginWebInfo.bin", and the secure store for the session id
namespace Game {

extern int32_t g_iRegisterStatus;  // nothing reads it yet
extern std::string g_stringSid;    // the session id, or "$" if there is none

// Reads both values.
void ReadSidTzoFromFile();

// These functions write both values, set the session id and return it. Nobody calls them yet.
void SaveSidTzoToFile();
void SetSidSavaTzo(const std::string& sid);
const std::string& GetSidSavaTzo();

}  // namespace Game

// --- Markers for new features: "localFlag.bin"
namespace Data {

// A mask of the features that the player has already opened: 1 the guild, 2 its trade, 4 its exercise room, 8 its herb
// trips. In spite of the variable's name, the buttons of these features no longer have the marker "new".
extern uint16_t isShowNewFuture;

}  // namespace Data

void loadLocalFlag();
void saveLocalFlag();

// --- Offers of special training that the player has declined: "declined.bin"
namespace Data {

// The five values that the player has declined, by the hero's unique id. At each login, the server sends all offers
// again, and the client ignores those that are in this map.
extern std::map<uint64_t, std::array<uint8_t, 5>> g_declinedOffers;

}  // namespace Data

void readDeclinedOffers();
void writeDeclinedOffers();

// --- Sound: "Music.bin"
namespace Sound {

extern bool g_bMusicVolumeValid;    // the music is on
extern bool g_bEffectsVolumeValid;  // the sound effects are on

void readSwitches();
void writeSwitches();

}  // namespace Sound

}  // namespace Halvorn
