#pragma once

#include <cstdint>
#include <string>

// What the platform side tells the game by itself; sdk/Platform.h goes the other way. All but the last may be called
// from any thread, and before the game starts: the main thread takes them up in their order.
namespace Halvorn::EntryPoints {

void setJniClassName(const std::string& name);  // the class that answers for the platform side, "com/velmont/Utils"
void setVoPath(const std::string& path);        // the folder for voice recordings
void getVerFromDB(int32_t version);             // what saveVerToDB gave it to keep

void loginCallback(const std::string& userId, const std::string& token);
void logoutCallback();
void alertTipForMessenger();  // the partner's messenger, which logs in, is not installed
// The publisher's login: the first value of `loginData`, a JSON object, is the server's signature.
void startGame(const std::string& loginData, const std::string& account, const std::string& timeStamp);

void pauseMusic();
void openLumoGlintExchangeLayer();
void exitApp();

int32_t getLumoMoney();  // the player's Glint; main thread

}  // namespace Halvorn::EntryPoints
