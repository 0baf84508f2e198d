#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>

// Small files of the writable folder that are read once at start-up. A missing or damaged one leaves the defaults.
namespace Halvorn {

namespace Game {
// The session of a distribution channel: "LastLoginWebInfo.bin", and the secure store for the id itself.
extern int32_t g_iRegisterStatus;
extern std::string g_stringSid;  // "$" when there is none

void ReadSidTzoFromFile();
void SaveSidTzoToFile();
void SetSidSavaTzo(const std::string& sid);
const std::string& GetSidSavaTzo();
}  // namespace Game

namespace Data {
// Hints on new features that the player has seen: 1 guild, 2 trade city, 4 trade ranking, 8 herb gathering.
extern uint16_t isShowNewFuture;
// What special training has offered last, by hero, where the player declined it.
extern std::map<uint64_t, std::array<uint8_t, 5>> g_declinedOffers;
}  // namespace Data

void loadLocalFlag();  // "localFlag.bin"
void saveLocalFlag();
void readDeclinedOffers();  // "declined.bin"
void writeDeclinedOffers();

namespace Sound {
extern bool g_bMusicVolumeValid, g_bEffectsVolumeValid;

void readSwitches();  // "Music.bin"
void writeSwitches();
}  // namespace Sound

}  // namespace Halvorn
