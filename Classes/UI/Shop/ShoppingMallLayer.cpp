#include "Classes/UI/Shop/ShoppingMallLayer.h"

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

namespace texts {
constexpr uint32_t fewIngots = 172, nextGoods = 470, noShakes = 508, refresh = 714, shakeMany = 838, shakesOfVip = 983,
                   treasuresOfVip = 1228, forHighVip = 1230, howToRaise = 1231, noRefreshes = 1232, question = 1591;
}

constexpr int kTreasureLevel = 50, kTreasureVip = 8;
constexpr const char* kHowToRaise = "how to raise";  // told after another tip

const GoodsShop kTreasures{.goods = [] { return &g_player.GetVIPSJMBParam(); },
                           .request = [](const GoodsShop::Goods& goods) { return buyStack(28, goods); },
                           .event = "奇珍阁商品购买"};

void ask(const std::string& text, std::function<void()> yes) {
  showConfirmationBox({.text = text, .title = GameString(texts::question), .yes = std::move(yes)});
}

void reportPaid(const char* event, int price) {
  report(event);
  analytics::reportPurchase(event, 1, price);
}

// --- The money tree ---

int shakesDone() { return static_cast<int>(std::min<uint32_t>(g_player.moneyTreeShakes, INT32_MAX)); }
int shakesLeft() {
  const auto* vip = tables().moneyTreeVipData.GetMoneyTreeVipData(g_player.vipLevel);
  return vip ? vip->shakes - shakesDone() : 0;
}
const _SMoneyTreeBaseData* shakeAfter(uint32_t more) {  // 1 for the next one
  return tables().moneyTreeData.GetShakeCostByCount(g_player.moneyTreeShakes + more);
}
uint32_t silverOf(const _SMoneyTreeBaseData& shake, int times = 1) {
  return static_cast<uint32_t>((50000 + g_player.level * 2000 * (1 + shake.tier * 0.75)) * times);
}

// --- Refreshing ---

int mallRefreshPrice() {
  constexpr int kOfMall = 1;
  return tables().refreshCostByCount.GetRefreshCostByCount(kOfMall, g_player.shopRefreshes + 1);
}
const _SVipShopTimesData* treasureRefreshes() {
  return tables().vipShopTimesData.GetVipShopTimesData(g_player.vipLevel);
}
int treasureRefreshPrice() {
  const auto* row = treasureRefreshes();
  return row ? (g_player.vipShopRefreshes + 1) * row->priceStep : 0;
}

void refreshGoods() {
  const int price = mallRefreshPrice();
  if (GameNet::refreshMall()) reportPaid("普通商店刷新", price);
}

void refreshTreasures() {
  const int price = treasureRefreshPrice();
  if (GameNet::refreshVipShop()) reportPaid("奇珍阁刷新", price);
}

}  // namespace

CShoppingMallLayer* g_ShoppingMallLayer = nullptr;

const GoodsShop kMall{.goods = [] { return &g_player.GetSJMBParam(); },
                      .request = [](const GoodsShop::Goods& goods) { return buyStack(13, goods); },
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
  goods_ = goodsList(m_AllGoodsLayerNew, kMall);
  treasures_ = goodsList(m_pHighShopView, kTreasures);
  refreshTimes_ = VM::Util::splitString(engine::files::readText("data/ShopRefreshTime.txt").value_or(""), "\n");
  if (!refreshTimes_.empty()) refreshTimes_.erase(refreshTimes_.begin());
  tabs_.add(m_BtnDiJing);
  tabs_.add(m_BtnJinBi);
  tabs_.add(m_BtnHighShop);
  tabs_.setChoiceCheck([this](int tab) { return mayChoose(tab); });
  tabs_.onChoose([this](int tab) { switchTo(static_cast<Tab>(tab)); });
  tabs_.choose(NormalShop);
}

void CShoppingMallLayer::onEnter() {
  CGameLayer::onEnter();
  if (!std::exchange(cameFromSweep_, false) && g_player.vipLevel < kTreasureVip && tabs_.chosenIndex() == HighShop) {
    tabs_.choose(NormalShop);
  }
  goods_->table().scrollToCell(0);
}

void CShoppingMallLayer::onExit() {
  unschedule(kHowToRaise);
  CGameLayer::onExit();
}

void CShoppingMallLayer::treeShaken() { UIExt::playEffect(*this, 903, {240, 420}); }

void CShoppingMallLayer::requestData() {
  GameNet::requestStaleGoods(GameNet::Wait::SpinnerAfterSecond);
  if (tabs_.chosenIndex() == HighShop) GameNet::requestGoods(GameNet::GoodsOf::VipShop);
}

void CShoppingMallLayer::updateLayer() {
  m_pNomalShop->setVisible(tabs_.chosenIndex() == NormalShop);
  m_pSharkLayer->setVisible(tabs_.chosenIndex() == MoneyTree);
  m_pHighShop->setVisible(tabs_.chosenIndex() == HighShop);
  const bool hasTreasures = g_player.level >= kTreasureLevel || tabs_.chosenIndex() == HighShop;
  m_BtnHighShop->setVisible(hasTreasures);
  m_pHighShopPumpkin->setVisible(hasTreasures);
  goods_->setCount(kMall.rows());
  empty->setVisible(goods_->count() == 0);
  showRefreshTime();
  upDateShakeLayer();
  loadVipShop();
}

void CShoppingMallLayer::showRefreshTime() {
  const size_t times = refreshTimes_.size();
  nextGoods->setText(times ? GameString(texts::nextGoods) + refreshTimes_[Data::g_shop.shopRefreshIndex % times] : "");
}

// --- Tabs ---

bool CShoppingMallLayer::mayChoose(int tab) {
  if (tab != HighShop || g_player.vipLevel >= kTreasureVip) return true;
  showTip(texts::forHighVip);
  scheduleOnce(kHowToRaise, 1.2f, [](float) { showTip(texts::howToRaise); });
  return false;
}

void CShoppingMallLayer::switchTo(Tab tab) {
  tabs_.choose(tab);
  if (tab == HighShop) GameNet::requestGoods(GameNet::GoodsOf::VipShop);
  updateLayer();
}

void CShoppingMallLayer::SwitchToHighShop() {
  cameFromSweep_ = true;
  switchTo(HighShop);
}

// --- Goods of the day ---

void CShoppingMallLayer::OnBtn_All_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  kMall.offerAll();
}

void CShoppingMallLayer::OnBtn_Refresh_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const int price = mallRefreshPrice();
  price > 0 ? ask(gameText(texts::refresh, price), refreshGoods) : ShowSystemTips("error");
}

// --- The money tree ---

void CShoppingMallLayer::upDateShakeLayer() {
  const auto* shake = shakeAfter(1);
  if (!shake) shake = shakeAfter(0);
  const int left = shakesLeft();
  m_ingots->setText(std::to_string(shake ? shake->cost : 0));
  m_silver->setText(std::to_string(shake ? silverOf(*shake) : 0));
  setText(m_labelLU, texts::shakesOfVip, +g_player.vipLevel, left + shakesDone());
  m_labelRD->setText(std::to_string(left));
}

void CShoppingMallLayer::OnBtn_Buy_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const auto* shake = shakeAfter(1);
  if (shakesLeft() <= 0 || !shake) return showTip(texts::noShakes);
  if (!requireIngots(shake->cost, texts::fewIngots)) return;
  if (!GameNet::shakeMoneyTree(1)) return;
  ignoreRepeatedTaps();
  reportPaid("摇钱一次", shake->cost);
}

// As many as the ingots allow, as long as each brings as much as the first.
void CShoppingMallLayer::OnBtn_All_Click_s() {
  if (isWaitingForReply()) return;
  playClickSound();
  const int left = shakesLeft();
  const auto* first = shakeAfter(1);
  if (left <= 0 || !first) return showTip(texts::noShakes);
  int count = 0;
  int64_t total = 0;
  for (const auto* next = first; next && count < left && next->tier == first->tier && total < g_player.ingots;
       next = shakeAfter(static_cast<uint32_t>(count) + 1)) {
    if (!hasIngots(total + next->cost)) break;
    total += next->cost;
    ++count;
  }
  if (count == 0) return showTip(texts::fewIngots);
  ask(gameText(texts::shakeMany, count, total, silverOf(*first, count)), [count] {
    GameNet::shakeMoneyTree(static_cast<uint32_t>(count));
    reportPaid("连续摇钱", count);  // the statistics count the shakes
  });
}

// --- Treasures ---

void CShoppingMallLayer::loadVipShop() {
  const auto* row = treasureRefreshes();
  const int allowed = row ? row->times : 0;
  setText(m_pDesc5, texts::treasuresOfVip, +g_player.vipLevel, allowed, allowed - g_player.vipShopRefreshes);
  treasures_->setCount(kTreasures.rows());
  noTreasure->setVisible(treasures_->count() == 0);
}

void CShoppingMallLayer::OnBtn_HighRefresh_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const auto* row = treasureRefreshes();
  if (!row || g_player.vipShopRefreshes >= row->times) return showTip(texts::noRefreshes);
  const int price = treasureRefreshPrice();
  if (!requireIngots(price, texts::fewIngots)) return;
  ask(gameText(texts::refresh, price), refreshTreasures);
}

}  // namespace Halvorn
