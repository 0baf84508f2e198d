#include "Classes/UI/Shop/ShoppingMallLayer.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/EffectNode.h"
#include "Classes/GameLogic/State/Shop.h"
#include "Classes/Requests/Shop.h"
#include "Classes/UI/Shop/HDSJMBItemLayer.h"
#include "engine/Files.h"
#include "sdk/Analytics.h"
#include "vmlib/Util.h"

namespace Halvorn {
namespace {

using Data::g_player;

enum ShopRequest : uint8_t { BuyInMall = 13, BuyTreasure = 28 };

namespace texts {
constexpr uint32_t tooFewIngots = 172, title = 1591;

// The mall's goods.
constexpr uint32_t nextGoodsAt = 470, askToReplace = 714;

// The money tree.
constexpr uint32_t noShakesLeft = 508, askToShakeOften = 838, shakesOfVipLevel = 983;

// The treasures.
constexpr uint32_t replacementsOfVipLevel = 1228, noReplacementsLeft = 1232;
constexpr uint32_t vipLevelTooLow = 1230, howToRaiseVipLevel = 1231;
}  // namespace texts

constexpr int kVipLevelForTreasures = 8;

// Timer for the second tip of requireVipLevelFor.
constexpr const char* kSecondTipTimer = "second tip";

const GoodsShop kTreasureShop{
    .goods = [] { return &g_player.GetVIPSJMBParam(); },
    .request = [](const GoodsShop::Offer& offer) { return buyWholeStock(BuyTreasure, offer); },
    .event = "奇珍阁商品购买"};

void ask(const std::string& question, std::function<void()> onYes) {
  showConfirmationBox({.text = question, .title = GameString(texts::title), .yes = std::move(onYes)});
}

// Reports that the player has spent ingots on something other than goods.
void reportExpense(const char* event, int ingots) {
  report(event);
  analytics::reportPurchase(event, 1, ingots);
}

// --- Paying ingots to replace goods and treasures ---

// Returns the price for replacing the mall's goods by others. The price rises with each replacement of the day. Returns
// 0 if the table has no price for the next one.
int mallReplacementPrice() {
  constexpr int kMall = 1;
  return tables().refreshCostByCount.GetRefreshCostByCount(kMall, g_player.shopRefreshes + 1);
}

void replaceMallGoods() {
  const int price = mallReplacementPrice();
  if (GameNet::refreshMall()) reportExpense("普通商店刷新", price);
}

// Returns how often the player can replace the treasures per day, and the price. Returns null if the table lacks his
// VIP level.
const _SVipShopTimesData* treasureReplacementRules() {
  return tables().vipShopTimesData.GetVipShopTimesData(g_player.vipLevel);
}

int treasureReplacementPrice() {
  const _SVipShopTimesData* rules = treasureReplacementRules();
  return rules ? (g_player.vipShopRefreshes + 1) * rules->priceStep : 0;
}

void replaceTreasures() {
  const int price = treasureReplacementPrice();
  if (GameNet::refreshVipShop()) reportExpense("奇珍阁刷新", price);
}

// --- The money tree ---

// Returns the number of today's shakes. The limit prevents a negative result if the server sends a wrong number.
int shakesDone() { return static_cast<int>(std::min<uint32_t>(g_player.moneyTreeShakes, INT32_MAX)); }

int shakesLeft() {
  const auto* vipLevel = tables().moneyTreeVipData.GetMoneyTreeVipData(g_player.vipLevel);
  return vipLevel ? vipLevel->shakes - shakesDone() : 0;
}

// Returns the day's shake with this number, counted from 1. Returns null if the day has fewer shakes.
const _SMoneyTreeBaseData* findShake(uint32_t number) { return tables().moneyTreeData.GetShakeCostByCount(number); }

const _SMoneyTreeBaseData* findNextShake() { return findShake(g_player.moneyTreeShakes + 1); }

// Returns the silver that the player gets if he shakes the tree `times` times. The servers use the same formula.
uint32_t silverFrom(const _SMoneyTreeBaseData& shake, int times = 1) {
  constexpr int kBase = 50000, kPerLevel = 2000;
  constexpr double kGrowthPerTier = 0.75;
  const double silver = kBase + g_player.level * kPerLevel * (1 + shake.tier * kGrowthPerTier);
  return static_cast<uint32_t>(silver * times);
}

// Several shakes at once.
struct ShakeSeries {
  int count = 0;
  int64_t price = 0;
};

// Returns the longest series that the player can do and pay for. All its shakes belong to the tier of the first one, so
// that each of them gives the same silver.
ShakeSeries longestShakeSeries(const _SMoneyTreeBaseData& firstShake) {
  const int limit = shakesLeft();
  ShakeSeries series;
  while (series.count < limit) {
    const uint32_t numberOfNextShake = g_player.moneyTreeShakes + 1 + static_cast<uint32_t>(series.count);
    const _SMoneyTreeBaseData* shake = findShake(numberOfNextShake);
    const bool hasSameTier = shake && shake->tier == firstShake.tier;
    if (!hasSameTier) break;

    // The series ends when the player has spent all his ingots, even if the next shake is free.
    const bool areIngotsLeft = series.price < g_player.ingots;
    const bool canPay = hasIngots(series.price + shake->cost);
    if (!areIngotsLeft || !canPay) break;

    series.price += shake->cost;
    ++series.count;
  }
  return series;
}

}  // namespace

CShoppingMallLayer* g_ShoppingMallLayer = nullptr;

const GoodsShop kMallShop{.goods = [] { return &g_player.GetSJMBParam(); },
                          .request = [](const GoodsShop::Offer& offer) { return buyWholeStock(BuyInMall, offer); },
                          .event = "普通商品购买",
                          .requestAll = GameNet::buyAllOfMall,
                          .eventOfAll = "普通商店购买所有"};

CShoppingMallLayer::CShoppingMallLayer() : globalPointer_(g_ShoppingMallLayer, this) {
  onClick("OnBtn_All_Click", &CShoppingMallLayer::OnBtn_All_Click);
  onClick("OnBtn_Refresh_Click", &CShoppingMallLayer::OnBtn_Refresh_Click);
  onClick("OnBtn_Buy_Click", &CShoppingMallLayer::OnBtn_Buy_Click);
  onClick("OnBtn_All_Click_s", &CShoppingMallLayer::OnBtn_All_Click_s);
  onClick("OnBtn_HighRefresh_Click", &CShoppingMallLayer::OnBtn_HighRefresh_Click);
}

void CShoppingMallLayer::onNodeLoaded() {
  goods_ = createGoodsList(m_AllGoodsLayerNew, kMallShop);
  treasures_ = createGoodsList(m_pHighShopView, kTreasureShop);

  // The first line of the file isn't a time, but describes its format.
  changeTimes_ = VM::Util::splitString(engine::files::readText("data/ShopRefreshTime.txt").value_or(""), "\n");
  if (!changeTimes_.empty()) changeTimes_.erase(changeTimes_.begin());

  // The tabs have the indexes of the enum Tab.
  tabs_.add(m_BtnDiJing);
  tabs_.add(m_BtnJinBi);
  tabs_.add(m_BtnHighShop);
  tabs_.setChoiceCheck([this](int tab) { return requireVipLevelFor(static_cast<Tab>(tab)); });
  tabs_.onChoose([this](int tab) { switchTo(static_cast<Tab>(tab)); });
  tabs_.choose(MallGoods);
}

void CShoppingMallLayer::onEnter() {
  CGameLayer::onEnter();

  // The page keeps its tab while other pages are shown. But if the player's VIP level is too low for the treasures, he
  // can return to them only once (see SwitchToHighShop). After that, he gets the mall's goods.
  const bool canSeeTreasures = isInvitedToTreasures_ || g_player.vipLevel >= kVipLevelForTreasures;
  if (tabs_.chosenIndex() == Treasures && !canSeeTreasures) tabs_.choose(MallGoods);
  isInvitedToTreasures_ = false;

  goods_->table().scrollToCell(0);
}

void CShoppingMallLayer::onExit() {
  unschedule(kSecondTipTimer);
  CGameLayer::onExit();
}

void CShoppingMallLayer::requestData() {
  GameNet::requestStaleGoods(GameNet::Wait::SpinnerAfterSecond);
  if (tabs_.chosenIndex() == Treasures) GameNet::requestGoods(GameNet::GoodsOf::VipShop);
}

void CShoppingMallLayer::updateLayer() {
  constexpr int kPlayerLevelForTreasures = 50;
  const int tab = tabs_.chosenIndex();
  m_pNomalShop->setVisible(tab == MallGoods);
  m_pSharkLayer->setVisible(tab == MoneyTree);
  m_pHighShop->setVisible(tab == Treasures);

  // Players of a lower level only see this tab if they are invited to it.
  const bool hasTreasureTab = g_player.level >= kPlayerLevelForTreasures || tab == Treasures;
  m_BtnHighShop->setVisible(hasTreasureTab);
  m_pHighShopPumpkin->setVisible(hasTreasureTab);

  goods_->setCount(kMallShop.rows());
  empty->setVisible(goods_->count() == 0);
  showTimeOfNextGoods();
  upDateShakeLayer();
  loadVipShop();
}

// --- Switching tabs ---

// Returns whether the player can choose the tab. If his VIP level is too low, shows two tips, one after the other.
bool CShoppingMallLayer::requireVipLevelFor(Tab tab) {
  if (tab != Treasures || g_player.vipLevel >= kVipLevelForTreasures) return true;

  constexpr float kSecondsBetweenTips = 1.2f;
  showTip(texts::vipLevelTooLow);
  scheduleOnce(kSecondTipTimer, kSecondsBetweenTips, [](float) { showTip(texts::howToRaiseVipLevel); });
  return false;
}

void CShoppingMallLayer::switchTo(Tab tab) {
  tabs_.choose(tab);
  if (tab == Treasures) GameNet::requestGoods(GameNet::GoodsOf::VipShop);
  updateLayer();
}

void CShoppingMallLayer::SwitchToHighShop() {
  isInvitedToTreasures_ = true;
  switchTo(Treasures);
}

// --- The mall's goods ---

void CShoppingMallLayer::showTimeOfNextGoods() {
  std::string text;
  if (!changeTimes_.empty()) {
    // After the last time of a day, the first one of the next day follows.
    const size_t next = Data::g_shop.shopRefreshIndex % changeTimes_.size();
    text = GameString(texts::nextGoodsAt) + changeTimes_[next];
  }
  nextGoods->setText(text);
}

// Buys all goods.
void CShoppingMallLayer::OnBtn_All_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  kMallShop.askToBuyAll();
}

// Replaces the mall's goods.
void CShoppingMallLayer::OnBtn_Refresh_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const int price = mallReplacementPrice();
  const bool isPriceMissing = price <= 0;
  if (isPriceMissing) return ShowSystemTips("error");
  ask(gameText(texts::askToReplace, price), replaceMallGoods);
}

// --- The money tree ---

// Shows the price of the next shake, the silver that it brings, and how many shakes are left today.
void CShoppingMallLayer::upDateShakeLayer() {
  // After the last shake of the day, the labels still show its price and its silver.
  const _SMoneyTreeBaseData* shake = findNextShake();
  if (!shake) shake = findShake(g_player.moneyTreeShakes);
  m_ingots->setText(std::to_string(shake ? shake->cost : 0));
  m_silver->setText(std::to_string(shake ? silverFrom(*shake) : 0));

  const int leftToday = shakesLeft();
  const int allowedPerDay = leftToday + shakesDone();
  setText(m_labelLU, texts::shakesOfVipLevel, g_player.vipLevel, allowedPerDay);
  m_labelRD->setText(std::to_string(leftToday));
}

// Shakes the money tree once.
void CShoppingMallLayer::OnBtn_Buy_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const _SMoneyTreeBaseData* shake = findNextShake();
  if (shakesLeft() <= 0 || !shake) return showTip(texts::noShakesLeft);
  if (!requireIngots(shake->cost, texts::tooFewIngots)) return;
  if (!GameNet::shakeMoneyTree(1)) return;
  ignoreRepeatedTaps();
  reportExpense("摇钱一次", shake->cost);
}

// Shakes the money tree as often as possible, after the player has confirmed the price.
void CShoppingMallLayer::OnBtn_All_Click_s() {
  if (isWaitingForReply()) return;
  playClickSound();
  const _SMoneyTreeBaseData* firstShake = findNextShake();
  if (shakesLeft() <= 0 || !firstShake) return showTip(texts::noShakesLeft);

  const ShakeSeries series = longestShakeSeries(*firstShake);
  if (series.count == 0) return showTip(texts::tooFewIngots);

  const uint32_t silver = silverFrom(*firstShake, series.count);
  ask(gameText(texts::askToShakeOften, series.count, series.price, silver), [series] {
    GameNet::shakeMoneyTree(static_cast<uint32_t>(series.count));
    // This analytics event contains the number of shakes in place of the price.
    reportExpense("连续摇钱", series.count);
  });
}

void CShoppingMallLayer::playShakeEffect() {
  constexpr int kFallingCoins = 903;
  UIExt::playEffect(*this, kFallingCoins, {240, 420});
}

// --- The treasures ---

// Shows the treasures, and how often the player can still replace them today.
void CShoppingMallLayer::loadVipShop() {
  const _SVipShopTimesData* rules = treasureReplacementRules();
  const int replacementsAllowed = rules ? rules->times : 0;
  const int replacementsLeft = replacementsAllowed - g_player.vipShopRefreshes;
  setText(m_pDesc5, texts::replacementsOfVipLevel, g_player.vipLevel, replacementsAllowed, replacementsLeft);

  treasures_->setCount(kTreasureShop.rows());
  noTreasure->setVisible(treasures_->count() == 0);
}

// Replaces the treasures.
void CShoppingMallLayer::OnBtn_HighRefresh_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const _SVipShopTimesData* rules = treasureReplacementRules();
  const bool canReplace = rules && g_player.vipShopRefreshes < rules->times;
  if (!canReplace) return showTip(texts::noReplacementsLeft);

  const int price = treasureReplacementPrice();
  if (!requireIngots(price, texts::tooFewIngots)) return;
  ask(gameText(texts::askToReplace, price), replaceTreasures);
}

}  // namespace Halvorn
