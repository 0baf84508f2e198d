#pragma once

#include <cstdint>
#include <cstdlib>
#include <string>

#include "sdk/Platform.h"

// The publisher's SDK for accounts and payments, which is a part of the platform side. The game calls it through
// Platform::call. It calls the game through app/EntryPoints.h. Main thread only.
namespace Halvorn::ThirdParty {

// An order for which the player pays real money.
struct Payment {
  std::string productId, productName, description;
  float price = 0;
  std::string orderId;

  // Values that are the same in each payment. Their meaning is unknown.
  int32_t first = -1;
  int32_t second = 0;

  std::string roleId;
  std::string callbackUrl;  // the publisher reports payments there
};

// Starts the payment of an order. The SDK doesn't report the result to the game. Instead, the game server gives the
// player what he has bought, and sends the new balance.
void payment(const Payment& order);

// Reports which role has logged in. `text` is "token=tk&uid=2_SERVER_ROLE", with the number of the game server and the
// id of the role.
void binding(const std::string& text);

// Stores the version of the resources on the device. At the next start, the platform side passes it to
// EntryPoints::setSavedResourceVersion.
void saveVerToDB(int32_t version);

// --- Nobody calls these yet ---

inline void updateCheck() { Platform::call("updateCheck"); }
inline void initSdk() { Platform::call("initSdk"); }
inline void login() { Platform::call("login"); }
inline void logout() { Platform::call("logout"); }
inline void openMemberCenter() { Platform::call("openMemberCenter"); }
inline void payInit() { Platform::call("payInit"); }
inline void getSdkPlatform() { Platform::call("getSdkPlatformFormCPP"); }
inline void showPlayListView() { Platform::call("goToPlayListActivity"); }
inline void doSdkQuit(const std::string& text) { Platform::call("doSdkQuit", text); }
inline void doSdkRealNameRegister(const std::string& text) { Platform::call("doSdkRealNameRegister", text); }
inline void doSdkAntiAddictionQuery(const std::string& text) { Platform::call("doSdkAntiAddictionQuery", text); }

// Sends data about the player's role: seven texts.
void submitGameRoleData(const auto&... texts) { Platform::call("submitGameRoleData", std::string(texts)...); }
// Sends more data about the role: fifteen texts and numbers. The SDK defines their types and their order.
void submitQuarlGameRoleData(const auto&... values) { Platform::call("submitQuarlGameRoleData", values...); }

inline int16_t g_AccountType = 0;
// Stores the number that a text contains in g_AccountType.
inline void setAccountType(const std::string& accountType) {
  g_AccountType = static_cast<int16_t>(std::strtol(accountType.c_str(), nullptr, 10));
}

inline std::string userName;
// Stores the first 128 bytes of the name.
inline void setUserName(const std::string& name) { userName = name.substr(0, 128); }
inline const std::string& getUserName() { return userName; }

}  // namespace Halvorn::ThirdParty
