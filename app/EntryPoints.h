#pragma once

#include <cstdint>
#include <string>

// Functions that the platform side calls. Calls in the other direction are in sdk/Platform.h.
//
// Any thread may call these functions, even before the game starts. The main thread executes the calls later, in their
// order. Only getLumoMoney returns a result, so it must be called on the main thread.
namespace Halvorn::EntryPoints {

// --- Settings, which the platform side sends before the game starts ---

// Sets the Java class with the methods for Platform::call, for example "com/velmont/Utils".
void setJniClassName(const std::string& name);
// Sets the folder for voice recordings.
void setVoPath(const std::string& path);
// Receives the version that ThirdParty::saveVerToDB has stored, or 0.
void getVerFromDB(int32_t version);

// --- Results from the publisher's SDK ---

// Logs in with the account that the publisher's SDK returned. `loginData` is a JSON object, whose first value is the
// signature for the login server.
void startGame(const std::string& loginData, const std::string& account, const std::string& timeStamp);

// Passes the result of another login to the page for returning players. The page ignores it so far.
void loginCallback(const std::string& userId, const std::string& token);
// Logs the player out.
void logoutCallback();
// Shows a tip: the player can't log in, because a messenger app isn't installed.
void alertTipForMessenger();

// --- Others ---

void pauseMusic();
void exitApp();

// Glint is the currency of the platform that sells the game.
void openLumoGlintExchangeLayer();  // only while the hub is open
int32_t getLumoMoney();             // the player's Glint; main thread only

}  // namespace Halvorn::EntryPoints
