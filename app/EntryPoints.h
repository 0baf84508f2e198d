#pragma once

#include <cstdint>
#include <string>

// Functions that the platform side calls. The game calls the platform side through sdk/Platform.h.
//
// Any thread may call these functions, even before the game starts. The main thread executes the calls later, in their
// order. Only getLumoMoney is executed at once, so it must be called on the main thread.
namespace Halvorn::EntryPoints {

// --- Settings, which the platform side sends before the game starts ---

// Sets the Java class whose methods Platform::call calls, for example "com/velmont/Utils".
void setJniClassName(const std::string& name);
// Sets the folder for voice recordings.
void setVoPath(const std::string& path);
// Sets the version of the resources that ThirdParty::saveVerToDB stored when the game ran before. 0 means none.
void setSavedResourceVersion(int32_t version);

// --- Results from the publisher's SDK ---

// Called after the player has logged in to the publisher. Logs in to the game with this account. `loginData` is a JSON
// object. Its first value is the publisher's signature, which nobody reads yet.
void startGame(const std::string& loginData, const std::string& account, const std::string& timeStamp);

// Called after the player has logged in to a partner of the publisher. Has no effect yet, because the login page
// ignores such logins.
void loginCallback(const std::string& userId, const std::string& token);
// Logs the player out.
void logoutCallback();
// Shows a tip that the player can't log in, because the partner's messenger app isn't installed.
void alertTipForMessenger();

// --- Others ---

void pauseMusic();
void exitApp();

// Glint is the currency of the platform that sells the game. The names of the next two functions also call it Lumo.

// Opens the popup in which the player exchanges Glint for ingots. Does nothing if the hub isn't loaded.
void openLumoGlintExchangeLayer();
// Returns how much Glint the player has. Main thread only.
int32_t getLumoMoney();

}  // namespace Halvorn::EntryPoints
