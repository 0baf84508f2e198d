/*
 * Opens the mall at a chosen tab or with the recharge popup, and offers the player this way when
 * he lacks money. Both askTo functions go through askAfterShortage, which only shows a question:
 * the mall opens if he agrees. isItemInMall answers from the offers that the client has received.
 */
#include "Classes/UI/Shop/OpenMall.h"

#include <algorithm>
#include <string>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Shop/ChargeLayer.h"
#include "Classes/UI/Shop/GoodsShop.h"
#include "Classes/UI/Shop/ShoppingMallLayer.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t tooFewIngots = 434, rechargeQuestion = 433;
constexpr uint32_t tooLittleSilver = 435, moneyTreeQuestion = 436;
constexpr uint32_t title = 1591;
}  // namespace texts

void openMall(CShoppingMallLayer::Tab tab) {
  Game::OpenInterface(Page::Mall);
  // The tab can be switched only after OpenInterface, when the mall's layer exists. If the pointer
  // is still null, no tab is chosen.
  if (g_ShoppingMallLayer) g_ShoppingMallLayer->switchTo(tab);
}

// Tells the player what he lacks, and asks whether he wants to get more. The two texts form one sentence.
void askAfterShortage(uint32_t shortageText, uint32_t questionText, void (*onYes)()) {
  showConfirmationBox({.text = std::string(GameString(shortageText)) + GameString(questionText),
                       .title = GameString(texts::title),
                       .yes = onYes});
}

}  // namespace

void openRechargeInMall() {
  Game::OpenInterface(Page::Mall);
  openRecharge();
}

void openMallGoods() { openMall(CShoppingMallLayer::MallGoods); }

bool isItemInMall(int itemId) {
  const auto& offers = Data::g_player.GetSJMBParam();
  const bool areGoodsUnknown = offers.empty();
  if (areGoodsUnknown) return true;

  // Compares the kind as well as the id, because things of another kind may have the same number.
  // Sold-out offers don't count.
  return std::ranges::any_of(offers, [itemId](const GoodsShop::Offer& offer) {
    const Thing goods = Thing::fromRecord(offer.type, offer.id, offer.stock);
    return goods.kind == Thing::Item && goods.id == itemId && offer.stock > 0;
  });
}

void askToRecharge() { askAfterShortage(texts::tooFewIngots, texts::rechargeQuestion, openRechargeInMall); }

void askToShakeMoneyTree() {
  askAfterShortage(texts::tooLittleSilver, texts::moneyTreeQuestion, [] { openMall(CShoppingMallLayer::MoneyTree); });
}

}  // namespace Halvorn
