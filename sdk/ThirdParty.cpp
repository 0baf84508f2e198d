/*
 * Passes orders, the login text and the resource version to the platform side. The order and types
 * of payment's arguments form the Java signature, so they must match the method there.
 */
#include "sdk/ThirdParty.h"

#include "sdk/Platform.h"

namespace Halvorn::ThirdParty {

void payment(const Payment& order) {
  Platform::call("payment", order.productId, order.productName, order.description, order.price, order.orderId,
                 order.first, order.second, order.roleId, order.callbackUrl);
}

void binding(const std::string& text) { Platform::call("binding", text); }

void saveVerToDB(int32_t version) { Platform::call("saveVerToDB", version); }

}  // namespace Halvorn::ThirdParty
