#include "Classes/UI/Shop/RechargeOrder.h"

#include <cmath>
#include <string>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Config.h"
#include "Classes/Core/Logger.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Login.h"
#include "Classes/Requests/Shop.h"
#include "Classes/UI/Shop/RechargeWaitLayer.h"
#include "engine/Http.h"
#include "sdk/Analytics.h"
#include "sdk/ThirdParty.h"

namespace Halvorn {
namespace {

using Data::g_player;
using Offer = SShopRechargeBaseData;

namespace texts {
constexpr uint32_t noOrder = 455, productDescription = 457;
}

constexpr int kSecondsToWaitForOrder = 6;

// Returns whether the connection to this URL is safe: it is encrypted, or leads to a test server on the same device. On
// another connection, an attacker could answer with an order of his own, and the player would pay it.
bool isSecure(const std::string& url) { return url.starts_with("https://") || url.starts_with("http://127.0.0.1:"); }

// Returns the body of the request for an order.
std::string orderForm(const Offer& offer) {
  constexpr int kAccountId = 100;  // the same for all players; its meaning is unknown
  const GameNet::_SGameServerInfo* server = GameNet::selectedServer();
  const int serverNumber = server ? server->number : 0;
  return formatText("serverId=%d&accountId=%d&playerId=%d&ingots=%d", serverNumber, kAccountId, g_player.roleId,
                    offer.ingots);
}

// Returns the id of the order, which is the whole body of the response. Returns an empty text if there is no order.
std::string orderIdIn(const engine::http::Response& response) {
  constexpr long kStatusOk = 200;
  // The game server repeats the id in its message about the payment. This message has a field of 128 bytes for it,
  // which ends with a zero.
  constexpr size_t kMaxLength = 127;

  const std::string body(response.body.begin(), response.body.end());
  const bool isFailure = response.status != kStatusOk || body == "fail";  // the web server's word for a refusal
  const bool isWebPage = body.find_first_of(" \r\n\t<") != body.npos;
  const bool isId = !isFailure && !isWebPage && body.size() <= kMaxLength;
  return isId ? body : "";
}

// Closes the popup that waits for the order, and tells the player that there is no order. `status` is the HTTP status
// of the response, or 0 if no response has arrived.
void giveUp(ScRechargeWaitLayer& waitPopup, const std::string& form, long status) {
  Logger::LogError("doGetTransactionCode fail: url=%s, param=%s, respCode=%d", Config::URL_TRANSACTIONCODE.c_str(),
                   form.c_str(), static_cast<int>(status));
  showTip(texts::noOrder);
  waitPopup.removeFromParent();
}

// Lets the player pay an order in the publisher's SDK.
void startPayment(const Offer& offer, const std::string& orderId) {
  const float priceWithoutCents = std::trunc(rechargePrice(offer));
  Logger::LogInfo("call for android callback url : %s", Config::URL_PAY.c_str());
  GameNet::expectPaymentReport();
  ThirdParty::payment({.productId = offer.product,
                       .productName = formatText("%dyuanbao", offer.ingots),
                       .description = GameString(texts::productDescription),
                       .price = priceWithoutCents,
                       .orderId = orderId,
                       .roleId = std::to_string(g_player.roleId),
                       .callbackUrl = Config::URL_PAY});
  analytics::reportChargeRequest({.orderId = orderId,
                                  .productId = offer.product,
                                  .price = priceWithoutCents,
                                  .currency = "CNY",  // even if the price is in dollars
                                  .ingots = static_cast<double>(offer.ingots),
                                  .channel = Config::g_szPlatformAlly});
}

}  // namespace

float rechargePrice(const Offer& offer) {
  const bool isInDollars = Config::UsDollarOrCNY;
  return isInDollars ? offer.dollarPrice : static_cast<float>(offer.price);
}

void doGetTransactionCode(const Offer& offer) {
  const std::string& url = Config::URL_TRANSACTIONCODE;
  if (!isSecure(url)) {
    Logger::LogError("%s: orders need https", url.c_str());
    return showTip(texts::noOrder);
  }

  const engine::Ref<ScRechargeWaitLayer> waitPopup(openPopup<ScRechargeWaitLayer>());
  if (!waitPopup) return;

  const std::string form = orderForm(offer);
  // The timer ends together with the popup, so a plain pointer to the popup is enough.
  const auto onTimeOut = [form, popup = waitPopup.get()](float) {
    constexpr long kNoResponse = 0;
    giveUp(*popup, form, kNoResponse);
  };
  waitPopup->scheduleOnce("time-out", kSecondsToWaitForOrder, onTimeOut);

  const auto onResponse = [offer, form, waitPopup](const engine::http::Response& response) {
    // The popup has closed if the time was up, or if the player has left the game.
    const bool isStillWaiting = waitPopup->parent() != nullptr;
    if (!isStillWaiting) return;

    const std::string orderId = orderIdIn(response);
    Logger::LogInfo("响应码%ld  响应内容%s", response.status, orderId.c_str());
    if (orderId.empty()) return giveUp(*waitPopup, form, response.status);

    waitPopup->removeFromParent();
    Logger::LogNotice("pays order %s, %d ingots", orderId.c_str(), offer.ingots);
    startPayment(offer, orderId);
  };
  Logger::LogInfo("订单url=%s", url.c_str());
  Logger::LogInfo("请求参数: %s", form.c_str());
  engine::http::send({.url = url, .done = onResponse, .post = form, .timeout = kSecondsToWaitForOrder});
}

}  // namespace Halvorn
