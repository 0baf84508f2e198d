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

extern int32_t g_iRegisterStatus;  // nothing uses it yet
extern std::string g_stringSid;    // the session id, or "$" if there is none

// Reads g_iRegisterStatus and g_stringSid.
void ReadSidTzoFromFile();

// Nobody outside LocalFiles.cpp calls these functions yet.
void SaveSidTzoToFile();                     // writes g_iRegisterStatus and g_stringSid
void SetSidSavaTzo(const std::string& sid);  // sets g_stringSid
const std::string& GetSidSavaTzo();          // returns g_stringSid

}  // namespace Game

// --- Markers for new features: "localFlag.bin"
namespace Data {

// Mask of the features that the player has already opened: 1 the guild, 2 its trade, 4 its exercise room, 8 its herb
// trips. The buttons of these features no longer have the marker "new". Those of the other features still have it.
extern uint16_t isShowNewFuture;

}  // namespace Data

void loadLocalFlag();
void saveLocalFlag();

// --- Declined offers of special training: "declined.bin"
namespace Data {

// Special training offers a hero new values of five properties. This map contains the values that the player has
// declined, by the hero's unique id. At each login, the server sends all offers again, and the client ignores those
// that are in this map.
extern std::map<uint64_t, std::array<uint8_t, 5>> g_declinedOffers;

}  // namespace Data

void readDeclinedOffers();
void writeDeclinedOffers();

// --- Sound: "Music.bin"
namespace Sound {

extern bool g_bMusicVolumeValid;    // true if the music is on
extern bool g_bEffectsVolumeValid;  // true if the sound effects are on

void readSwitches();
void writeSwitches();

}  // namespace Sound

}  // namespace Halvorn
