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

// --- The second question ---

void askToBecomeVip() {
  const int vipLevel = lowestVipLevelWithPurchases();
  ask({.text = GameString(texts::onlyForVipPlayers),
       .details = formatText("%s%d%s%d", GameString(texts::rechargeAtLeast), requiredRecharge(vipLevel),
                             GameString(texts::yuanForVipLevel), vipLevel),
       .yesText = texts::recharge,
       .onYes = openRecharge});
}

void askToRaiseVipLevel() {
  const int vipLevel = g_player.vipLevel;
  const int missingYuan = std::max(requiredRecharge(vipLevel + 1) - g_player.rechargeTotal, 0);
  ask({.text = GameString(texts::noPurchasesLeft),
       .details =
           formatText("%s%d,%s%d%s%d", GameString(texts::yourVipLevel), vipLevel, GameString(texts::rechargeFurther),
                      missingYuan, GameString(texts::yuanForVipLevel), vipLevel + 1),
       .yesText = texts::recharge,
       .onYes = openRecharge});
}

void askToPay(int price, int purchasesLeft) {
  const auto buyStamina = [] {
    constexpr auto kStamina = static_cast<uint8_t>(GameNet::Refill::Stamina);
    GameNet::SEND_NGL_BuyTiliOrZhanli(kStamina);
  };
  ask({.text = formatText("%s%d%s", GameString(texts::costs), price, GameString(texts::ingotsForStamina)),
       .details = formatText("%s%d%s", GameString(texts::purchasesLeft), purchasesLeft, GameString(texts::times)),
       .yesText = texts::buy,
       .onYes = buyStamina});
}

// Asks the second question, or shows a tip if nobody can buy more stamina today.
void askSecondQuestion() {
  const int vipLevel = g_player.vipLevel;
  if (vipLevel == 0) return askToBecomeVip();

  const int purchasesLeft = purchasesAllowed(vipLevel) - g_player.staminaPurchases;
  const bool isLimitReached = purchasesLeft <= 0;
  if (isLimitReached && vipLevel < MAX_VIP_CLASS) return askToRaiseVipLevel();

  const int nextPurchase = g_player.staminaPurchases + 1;
  const auto* prices = tables().playerPowerVIPPurchasePrice.GetVipPurchaseYuanbaoByIndex(nextPurchase);
  if (isLimitReached || !prices) return showTip(texts::noPurchasesLeftForAnyone);

  if (!hasIngots(prices->staminaPrice)) {
    return ask(
        {.text = GameString(texts::tooFewIngots), .details = {}, .yesText = texts::recharge, .onYes = openRecharge});
  }
  askToPay(prices->staminaPrice, purchasesLeft);
}

}  // namespace

void offerStamina() {
  ask({.text = GameString(texts::askToBuyStamina), .details = {}, .yesText = texts::buy, .onYes = askSecondQuestion});
}

CTiliZhanliPaylayer::CTiliZhanliPaylayer() { onClick("OnLeftBtn", &CTiliZhanliPaylayer::OnLeftBtn); }

void CTiliZhanliPaylayer::Initialize(const Question& question) {
  text->setText(question.text);
  more->setText(question.details);
  left->setTitle(GameString(question.yesText));
  // When a new day begins, the answer expires, because the price in the question may have become wrong.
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
