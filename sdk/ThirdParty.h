#pragma once

#include <cstdint>
#include <cstdlib>
#include <string>

#include "sdk/Platform.h"

// The publisher's account and payment SDK. It lives on the platform side: what the game asks for goes out as calls of
// Platform::call, and the SDK's answers come in through the entry points. Main thread.
namespace Halvorn::ThirdParty {

struct Payment {
  std::string productId, productName, description;
  float price = 0;
  std::string orderId;
  int32_t first = -1, second = 0;  // always these
  std::string roleId;
  std::string callbackUrl;  // where the publisher reports the payment to
};
// Nothing comes back: the game server credits what was bought, and tells the new balance.
void payment(const Payment& order);

void binding(const std::string& text);  // who plays, after every login
void saveVerToDB(int32_t version);      // of the resources; comes back at the next start

// --- Nobody calls these yet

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

// Seven texts, and fifteen texts and numbers in the order that the SDK asks for.
void submitGameRoleData(const auto&... texts) { Platform::call("submitGameRoleData", std::string(texts)...); }
void submitQuarlGameRoleData(const auto&... values) { Platform::call("submitQuarlGameRoleData", values...); }

inline int16_t g_AccountType = 0;
inline void setAccountType(const std::string& accountType) {
  g_AccountType = static_cast<int16_t>(std::strtol(accountType.c_str(), nullptr, 10));
}
inline std::string userName;
inline void setUserName(const std::string& name) { userName = name.substr(0, 128); }
inline const std::string& getUserName() { return userName; }

}  // namespace Halvorn::ThirdParty
