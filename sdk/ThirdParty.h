#pragma once

#include <cstdint>
#include <string>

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

}  // namespace Halvorn::ThirdParty
