#include "Classes/UI/Shop/GoodsShop.h"

#include <algorithm>
#include <tuple>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Shop/ChargeLayer.h"
#include "Classes/UI/Shop/ShoppingMallLayer.h"
#include "sdk/Analytics.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t recharge = 433, fewIngots = 434, littleSilver = 435, shakeTree = 436, littleHonour = 770,
                   littleContribution = 869, soldOut = 1136, fewPoints = 1501, title = 1591, silver = 22, ingots = 56,
                   honour = 201, contribution = 954, points = 1340, sureToBuyAll = 713, buyAll = 1010;
}

constexpr GoodsShop::Money kMoney[] = {
    {GoodsShop::Silver, texts::silver, "texture/picture/pic_tubiao_036.png", [] { return g_player.silver; },
     offerSilver},
    {GoodsShop::Ingots, texts::ingots, "texture/picture/pic_tubiao_037.png", [] { return g_player.ingots; },
     offerRecharge},
    {GoodsShop::Honour, texts::honour, "texture/picture/pic_tubiao_rongyu_xiao.png", [] { return g_player.honour; },
     [] { showTip(texts::littleHonour); }},
    {GoodsShop::Contribution, texts::contribution, "texture/picture/pic_union_currency.png",
     [] { return Data::g_united.contribution; }, [] { showTip(texts::littleContribution); }, true},
    {GoodsShop::SeasonPoints, texts::points, nullptr, [] { return uint32_t{Data::g_arena.PVPInfo.points}; },
     [] { showTip(texts::fewPoints); }, true}};

void ask(uint32_t missing, uint32_t way, void (*lead)()) {
  showConfirmationBox(
      {.text = std::string(GameString(missing)) + GameString(way), .title = GameString(texts::title), .yes = lead});
}

void shakeTree() {
  Game::OpenInterface(Page::Mall);
  if (g_ShoppingMallLayer) g_ShoppingMallLayer->switchTo(CShoppingMallLayer::MoneyTree);
}

}  // namespace

void rechargeInMall() {
  Game::OpenInterface(Page::Mall);
  openRecharge();
}
void openGoodsOfDay() {
  Game::OpenInterface(Page::Mall);
  if (g_ShoppingMallLayer) g_ShoppingMallLayer->switchTo(CShoppingMallLayer::NormalShop);
}
bool areInMall(int item) {
  const auto& goods = g_player.GetSJMBParam();
  return goods.empty() || std::ranges::any_of(goods, [item](const GoodsShop::Goods& each) {
           const Thing thing = Thing::fromRecord(each.type, each.id, each.stock);
           return thing.kind == Thing::Item && thing.id == item && each.stock > 0;
         });
}
void offerRecharge() { ask(texts::fewIngots, texts::recharge, rechargeInMall); }
void offerSilver() { ask(texts::littleSilver, texts::shakeTree, shakeTree); }

bool buyStack(uint8_t subId, const GoodsShop::Goods& goods) {
  return GameNet::Request(12, subId, 4).U16(goods.goodsId).U16(goods.stock).Send(GameNet::Wait::SpinnerAfterSecond);
}

int GoodsShop::rows() const { return static_cast<int>((goods()->size() + 2) / 3); }

const GoodsShop::Goods* GoodsShop::at(size_t index) const {
  return index < goods()->size() ? &(*goods())[index] : nullptr;
}

bool GoodsShop::isKnown(const Goods& goods) {
  return goods.goodsId != 0 && !lookOf(Thing::fromRecord(goods.type, goods.id, 1)).name.empty();
}

bool GoodsShop::isSame(const Goods& one, const Goods& other) {
  const auto key = [](const Goods& goods) {
    return std::tuple(+goods.goodsId, +goods.type, +goods.id, +goods.currency, +goods.price);
  };
  return key(one) == key(other);
}

// Those of a currency that nobody knows cost ingots.
const GoodsShop::Money& GoodsShop::moneyOf(const Goods& goods) {
  const auto found = std::ranges::find(kMoney, goods.currency, &Money::currency);
  return found == std::end(kMoney) ? kMoney[1] : *found;
}

void GoodsShop::buy(const Goods& chosen) const {
  if (!isKnown(chosen) || chosen.stock == 0) return;
  const std::string name = lookOf(Thing::fromRecord(chosen.type, chosen.id, 1)).name;
  const Money& money = moneyOf(chosen);
  if (money.balance() < chosen.price) return money.tellShort();
  if (!request(chosen)) return;
  ignoreRepeatedTaps();
  report(event, {{"goodsName", name}, {"number", std::to_string(chosen.stock)}});
  constexpr uint8_t kLastOfBag = 1;  // items and equipment
  if (money.currency == Ingots && chosen.type <= kLastOfBag) {
    analytics::reportPurchase(name, chosen.stock, static_cast<int32_t>(chosen.price));
  }
}

// --- All at once ---

int64_t GoodsShop::sumIn(const Money& money) const {
  int64_t sum = 0;
  for (const Goods& each : *goods()) {
    if (isForSale(each) && &moneyOf(each) == &money) sum += each.price;
  }
  return sum;
}

void GoodsShop::offerAll() const {
  if (std::ranges::none_of(*goods(), isForSale)) return showTip(texts::soldOut);
  std::string prices;
  for (const Money& money : kMoney) {
    if (const int64_t sum = sumIn(money); sum > 0) {
      prices += (prices.empty() ? "" : "、") + std::to_string(sum) + GameString(money.name);
    }
  }
  showConfirmationBox(
      {.text = gameText(texts::sureToBuyAll, prices), .title = GameString(texts::buyAll), .yes = [this] { buyAll(); }});
}

void GoodsShop::buyAll() const {
  for (const Money& money : kMoney) {
    if (money.balance() < sumIn(money)) return money.tellShort();
  }
  const auto isUnseen = [](const Goods& each) { return each.goodsId != 0 && !isKnown(each); };
  if (std::ranges::any_of(*goods(), isUnseen)) {
    for (const Goods& each : Data::CPlayer::ShopGoods(*goods())) {
      buy(each);
    }
    return;
  }
  const int64_t ingots = sumIn(kMoney[1]);
  if (!requestAll()) return;
  report(eventOfAll);
  if (ingots > 0) analytics::reportPurchase(eventOfAll, 1, static_cast<double>(ingots));
}

}  // namespace Halvorn
