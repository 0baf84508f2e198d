#include "Classes/UI/Shop/ChargeLayer.h"

#include <cmath>
#include <vector>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Config.h"
#include "Classes/Core/Logger.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/Requests/Shop.h"
#include "Classes/UI/Shop/RechargeWaitLayer.h"
#include "Classes/UI/Shop/VipInfoLayer.h"
#include "engine/Http.h"
#include "sdk/Analytics.h"
#include "sdk/ThirdParty.h"

namespace Halvorn {
namespace {

using Data::g_player;
using Offer = SShopRechargeBaseData;

namespace texts {
constexpr uint32_t noOrder = 455, description = 457, days = 814, currency = 815, daysLeft = 816, hasCard = 817,
                   hasSupremacy = 1388, tripled = 2043;
}

enum OfferId { WeekCard = 1, MonthCard = 2, SupremacyCard = 10 };
constexpr int kSupremacyOrder = 3;
constexpr int kRenewable = 3;  // days left, from which on a card can be bought again

const CShopRechargeData& offers() { return tables().shopRechargeData; }
const Offer* offerAt(int displayOrder) { return offers().GetShopRechargeDataByDisplayOrder(displayOrder); }

// In the order in which they are shown. Some editions do without the supremacy card.
std::vector<int> shownOffers() {
  std::vector<int> orders;
  for (int order = 1; order <= g_mShopRechargeNum; ++order) {
    if (Config::isVerExtreme || g_mShopRechargeNum <= 2 || order != kSupremacyOrder) orders.push_back(order);
  }
  return orders;
}

bool isMarked(uint32_t mask, int offerId) { return offerId >= 1 && offerId <= 32 && (mask >> (offerId - 1) & 1); }

// The day cards' pictures have the numbers of their offers.
uint16_t cardOf(int offer) { return g_player.vipCards[offer == MonthCard ? 0 : 1]; }
// What is left of a day card. Today doesn't count once its share has been taken.
int daysOf(uint16_t card) { return (card & 0xFF) - (card >> 8 ? 1 : 0); }
bool isRenewable(uint16_t card) { return (card & 0xFF) <= kRenewable; }

float exactPrice(const Offer& offer) {
  return Config::UsDollarOrCNY ? offer.dollarPrice : static_cast<float>(offer.price);
}

bool offersBonus(const Offer& offer) {
  if (offer.id == WeekCard || offer.id == MonthCard || offer.id == SupremacyCard) return false;
  if (Data::g_events.isTripleActOpen) {
    return !isMarked(static_cast<uint32_t>(Data::g_events.iTripleChargeFlag), offer.id);
  }
  return offer.tag > 1 && !isMarked(g_player.rechargedOffers, offer.id);
}

// --- The purchase: an order from the web server, and on to the publisher's SDK. The game server tells of the rest. ---

void pay(const Offer& offer, const std::string& order) {
  const float price = std::trunc(exactPrice(offer));
  Logger::LogInfo("call for android callback url : %s", Config::URL_PAY.c_str());
  GameNet::expectPaymentReport();
  ThirdParty::payment({.productId = offer.product,
                       .productName = formatText("%dyuanbao", offer.ingots),
                       .description = GameString(texts::description),
                       .price = price,
                       .orderId = order,
                       .roleId = std::to_string(g_player.roleId),
                       .callbackUrl = Config::URL_PAY});
  analytics::reportChargeRequest({.orderId = order,
                                  .productId = offer.product,
                                  .price = price,
                                  .currency = "CNY",
                                  .ingots = static_cast<double>(offer.ingots),
                                  .channel = Config::g_szPlatformAlly});
}

// The text of a short answer; empty when it is none.
std::string orderIn(const engine::http::Response& response) {
  constexpr long kOk = 200;
  constexpr size_t kLongest = 127;  // what the game server tells of it has no room for more
  std::string order(response.body.begin(), response.body.end());
  const bool isOrder = response.status == kOk && order.size() <= kLongest && order != "fail" &&
                       order.find_first_of(" \r\n\t<") == order.npos;
  return isOrder ? order : "";
}

void giveUp(ScRechargeWaitLayer& wait, const std::string& form, long status) {
  Logger::LogError("doGetTransactionCode fail: url=%s, param=%s, respCode=%d", Config::URL_TRANSACTIONCODE.c_str(),
                   form.c_str(), static_cast<int>(status));
  showTip(texts::noOrder);
  wait.removeFromParent();
}

// Whoever is on an open line could answer with an order of his own, for the player to pay.
bool isPrivate(const std::string& url) { return url.starts_with("https://") || url.starts_with("http://127.0.0.1:"); }

void doGetTransactionCode(const Offer& offer) {
  constexpr int kAccount = 100, kPatience = 6;  // seconds
  const auto server = static_cast<size_t>(GameNet::g_ServerIndex);
  const int serverId = server < GameNet::g_gsServerList.size() ? GameNet::g_gsServerList[server].number : 0;
  const std::string form =
      formatText("serverId=%d&accountId=%d&playerId=%d&ingots=%d", serverId, kAccount, g_player.roleId, offer.ingots);
  if (!isPrivate(Config::URL_TRANSACTIONCODE)) {
    Logger::LogError("%s: orders need https", Config::URL_TRANSACTIONCODE.c_str());
    return showTip(texts::noOrder);
  }
  const engine::Ref<ScRechargeWaitLayer> wait(openPopup<ScRechargeWaitLayer>());
  if (!wait) return;
  wait->scheduleOnce("patience", kPatience, [form, layer = wait.get()](float) { giveUp(*layer, form, 0); });
  Logger::LogInfo("订单url=%s", Config::URL_TRANSACTIONCODE.c_str());
  Logger::LogInfo("请求参数: %s", form.c_str());
  const auto answered = [offer, form, wait](const engine::http::Response& response) {
    if (!wait->parent()) return;  // given up, or the player has left the game
    const std::string order = orderIn(response);
    Logger::LogInfo("响应码%ld  响应内容%s", response.status, order.c_str());
    if (order.empty()) return giveUp(*wait, form, response.status);
    wait->removeFromParent();
    Logger::LogNotice("pays order %s, %d ingots", order.c_str(), offer.ingots);
    pay(offer, order);
  };
  engine::http::send({.url = Config::URL_TRANSACTIONCODE, .done = answered, .post = form, .timeout = kPatience});
}

}  // namespace

void openRecharge() { openPopup<CChargeLayer>(); }

// --- The screen ---

CChargeLayer::CChargeLayer() { onClick("OnBtn_Vip_Click", &CChargeLayer::OnBtn_Vip_Click); }

void CChargeLayer::onNodeLoaded() {
  offers_ = RowList::createAt(m_pVipTableLayer, [](int row) {
    const auto offer = createFromLayout<CChargeItemLayer>("layout/sc/ScItemLayer.layout");
    offer->Initialize(shownOffers()[static_cast<size_t>(row)]);
    return offer;
  });
}

void CChargeLayer::updateLayer() { offers_->setCount(static_cast<int>(shownOffers().size())); }

void CChargeLayer::OnBtn_Vip_Click() {
  close();
  openPopup<CVipInfoLayer>();
}

// --- An offer ---

CChargeItemLayer::CChargeItemLayer() { onClick("On_charge_click", &CChargeItemLayer::On_charge_click); }

void CChargeItemLayer::Initialize(int displayOrder) {
  displayOrder_ = displayOrder;
  const Offer* offer = offerAt(displayOrder);
  if (!offer) return;
  m_PItemIcon->setPicture(formatText("texture/picture/ingots_%d.png", offer->picture));
  m_PItemName->setText(offer->name);
  const bool isBonusUsed = offer->tag > 1 && !offersBonus(*offer);
  const bool isTripled = Data::g_events.isTripleActOpen && offersBonus(*offer);
  m_PItemDesc->setText(isTripled ? GameString(texts::tripled) : isBonusUsed ? "" : offer->description);
  m_PBtnCharge->setTitle(formatText("%s%.2f", GameString(texts::currency), static_cast<double>(exactPrice(*offer))));
  m_pFirstChargeFlag->setVisible(offersBonus(*offer));

  const bool isCard = offer->picture == WeekCard || offer->picture == MonthCard;
  const bool isActive = offer->id == SupremacyCard && g_player.supremacyCard & 1;
  m_PStatusDesc->setVisible(isCard || isActive);
  if (isActive) setText(m_PStatusDesc, texts::hasSupremacy);
  if (!isCard) return;
  const uint16_t card = cardOf(offer->picture);
  m_PStatusDesc->setText(isRenewable(card) ? GameString(texts::days) : gameText(texts::daysLeft, daysOf(card)));
}

void CChargeItemLayer::On_charge_click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const Offer* offer = offerAt(displayOrder_);
  if (!offer) return;
  const bool isCard = offer->id == WeekCard || offer->id == MonthCard;
  if (isCard && !isRenewable(cardOf(offer->id))) return showTip(texts::hasCard);
  const bool hasSupremacy = g_player.supremacyCard & 1;
  if (offer->id == SupremacyCard && (hasSupremacy || !Config::isVerExtreme)) return showTip(texts::hasSupremacy);
  const int price = static_cast<int>(exactPrice(*offer));
  report("充值", {{"money", formatText("Velmont: %d-%d", price, offer->ingots)}});
  doGetTransactionCode(*offer);
}

}  // namespace Halvorn
