#include "Classes/UI/Shop/TiliZhanliPaylayer.h"

#include <algorithm>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Player.h"
#include "Classes/UI/Shop/ChargeLayer.h"

namespace Halvorn {
namespace {

using Data::g_player;
using Question = CTiliZhanliPaylayer::Question;

namespace texts {
constexpr uint32_t askToBuyStamina = 161, recharge = 255, buy = 258;

// Reasons against a purchase.
constexpr uint32_t onlyForVipPlayers = 381, noPurchasesLeft = 250, noPurchasesLeftForAnyone = 263, tooFewIngots = 257;

// Parts of sentences with numbers between them, such as "[rechargeAtLeast] 10 [yuanForVipLevel] 1".
constexpr uint32_t rechargeAtLeast = 382, yourVipLevel = 252, rechargeFurther = 253, yuanForVipLevel = 254;
constexpr uint32_t costs = 264, ingotsForStamina = 265, purchasesLeft = 378, times = 379;
}  // namespace texts

void ask(const Question& question) { openPopup<CTiliZhanliPaylayer>(question); }

// --- The rules ---

// Returns the recharges in yuan that a VIP level requires in total.
int requiredRecharge(int vipLevel) {
  const auto* row = tables().vipInfoData.getVipDetailInfo(static_cast<uint32_t>(vipLevel));
  return row ? row->recharge : 0;
}

int purchasesAllowed(int vipLevel) {
  const auto* row = tables().zhanliTiliPurchase.GetZhanliTiliPurchaseByIndex(static_cast<int8_t>(vipLevel));
  return row ? row->purchasesPerDay : 0;
}

// Returns the lowest VIP level that allows purchases of stamina.
int lowestVipLevelWithPurchases() {
  int vipLevel = 1;
  while (vipLevel < MAX_VIP_CLASS && purchasesAllowed(vipLevel) <= 0) {
    ++vipLevel;
  }
  return vipLevel;
}

// --- Naming the price, or the reason why the player can't buy stamina ---

void askToBecomeVip() {
  const int vipLevel = lowestVipLevelWithPurchases();
  // "Recharge 10 yuan in total to reach VIP 1"
  const std::string advice = formatText("%s%d%s%d", GameString(texts::rechargeAtLeast), requiredRecharge(vipLevel),
                                        GameString(texts::yuanForVipLevel), vipLevel);
  ask({.text = GameString(texts::onlyForVipPlayers),
       .details = advice,
       .yesText = texts::recharge,
       .onYes = openRecharge});
}

void askToRaiseVipLevel() {
  const int vipLevel = g_player.vipLevel;
  const int nextLevel = vipLevel + 1;
  const int missingYuan = std::max(requiredRecharge(nextLevel) - g_player.rechargeTotal, 0);
  // "You are VIP 1, recharge 90 more yuan to reach VIP 2"
  const std::string advice =
      formatText("%s%d,%s%d%s%d", GameString(texts::yourVipLevel), vipLevel, GameString(texts::rechargeFurther),
                 missingYuan, GameString(texts::yuanForVipLevel), nextLevel);
  ask({.text = GameString(texts::noPurchasesLeft),
       .details = advice,
       .yesText = texts::recharge,
       .onYes = openRecharge});
}

void askToPay(int price, int purchasesLeft) {
  const auto buyStamina = [] {
    constexpr auto kStamina = static_cast<uint8_t>(GameNet::Refill::Stamina);
    GameNet::SEND_NGL_BuyTiliOrZhanli(kStamina);
  };
  // "Spend 10 ingots to buy 50 stamina?", "You can buy stamina 3 more times today"
  ask({.text = formatText("%s%d%s", GameString(texts::costs), price, GameString(texts::ingotsForStamina)),
       .details = formatText("%s%d%s", GameString(texts::purchasesLeft), purchasesLeft, GameString(texts::times)),
       .yesText = texts::buy,
       .onYes = buyStamina});
}

// Asks whether the player wants to buy stamina at its current price. If he can't, names the reason and offers a
// recharge. If a recharge wouldn't help either, only shows a tip.
void askToPayOrRecharge() {
  const int vipLevel = g_player.vipLevel;
  if (vipLevel == 0) return askToBecomeVip();

  const int purchasesLeft = purchasesAllowed(vipLevel) - g_player.staminaPurchases;
  const bool isLimitReached = purchasesLeft <= 0;
  const bool canRaiseVipLevel = vipLevel < MAX_VIP_CLASS;
  if (isLimitReached && canRaiseVipLevel) return askToRaiseVipLevel();
  if (isLimitReached) return showTip(texts::noPurchasesLeftForAnyone);

  const int nextPurchase = g_player.staminaPurchases + 1;
  const auto* prices = tables().playerPowerVIPPurchasePrice.GetVipPurchaseYuanbaoByIndex(nextPurchase);
  if (!prices) return showTip(texts::noPurchasesLeftForAnyone);

  if (!hasIngots(prices->staminaPrice)) {
    return ask(
        {.text = GameString(texts::tooFewIngots), .details = {}, .yesText = texts::recharge, .onYes = openRecharge});
  }
  askToPay(prices->staminaPrice, purchasesLeft);
}

}  // namespace

void offerStamina() {
  ask({.text = GameString(texts::askToBuyStamina), .details = {}, .yesText = texts::buy, .onYes = askToPayOrRecharge});
}

CTiliZhanliPaylayer::CTiliZhanliPaylayer() { onClick("OnLeftBtn", &CTiliZhanliPaylayer::OnLeftBtn); }

void CTiliZhanliPaylayer::Initialize(const Question& question) {
  text->setText(question.text);
  details->setText(question.details);
  yesButton->setTitle(GameString(question.yesText));
  // At the beginning of a new day, the button stops working, because the price in the question may have become wrong.
  onYes_ = unlessExpired(question.onYes);
}

void CTiliZhanliPaylayer::OnLeftBtn() {
  if (isWaitingForReply()) return;
  // A copy, because close() can delete this popup.
  const std::function<void()> onYes = onYes_;
  close();
  onYes();
}

}  // namespace Halvorn
