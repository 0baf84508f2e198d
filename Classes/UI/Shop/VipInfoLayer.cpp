/*
 * Shows one VIP level at a time, with its privileges and the package that can be bought for it.
 * The pager holds the shown level; the arrow buttons and drags change it there, and its callback
 * runs updateLayer, which redraws the title, the arrows and the package. Buying checks the
 * conditions locally and then sends a request for the shown level.
 */
#include "Classes/UI/Shop/VipInfoLayer.h"

#include "Classes/Base/Pages.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Bits.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Shop/ChargeLayer.h"

namespace Halvorn {
namespace {

using Data::g_player;

enum VipRequest : uint8_t { BuyPackage = 44 };

namespace texts {
constexpr uint32_t privilegesOfLevel = 687, formerPrice = 1096, price = 1097;
constexpr uint32_t tooFewIngots = 172, vipLevelTooLow = 1098, alreadyBought = 1099;
}  // namespace texts

const _SVipGiftBasedata* findPackage(int vipLevel) {
  return tables().vipGiftBasedata.GetSVipGiftBasedataByID(vipLevel);
}

// The VIP level itself is the bit number in vipGifts, with no offset.
bool isPackageBought(int vipLevel) { return isBitSet(g_player.vipGifts, vipLevel); }

}  // namespace

CVipInfoLayer::CVipInfoLayer() {
  onClick("OnBtn_Close_Click", &CVipInfoLayer::OnBtn_Close_Click);
  onClick("OnBtn_Chongzhi_Click", &CVipInfoLayer::OnBtn_Chongzhi_Click);
  onClick("OnBtn_Buy_Click", &CVipInfoLayer::OnBtn_Buy_Click);
  onClick("OnBtn_Left_Click", [this](engine::Node*) { turnPage(-1); });
  onClick("OnBtn_Right_Click", [this](engine::Node*) { turnPage(1); });
}

void CVipInfoLayer::onNodeLoaded() {
  const auto onTurned = [this] {
    if (pager_) updateLayer();  // null while `make` creates the pager
  };
  pager_ = engine::make<CVipInfoTableViewLayer>(m_pVipTableLayer->size(), onTurned);
  m_pVipTableLayer->addChild(pager_);

  // A player at level 3 starts on the page for level 4. At the top level showLevel falls back to
  // the last page. The call also runs onTurned, which fills the popup for the first time.
  const int nextLevelOfPlayer = g_player.vipLevel + 1;
  pager_->showLevel(nextLevelOfPlayer);
}

// Reads pager_ without a check, so it must not run before onNodeLoaded has stored it.
void CVipInfoLayer::updateLayer() {
  const int level = pager_->level();
  setText(m_pVipTitle, texts::privilegesOfLevel, level);
  m_BtnLeft->setVisible(level > 1);
  m_BtnRight->setVisible(level < pager_->highestLevel());
  UpDateRewarDate();
}

// Shows the package of goods for the shown VIP level.
void CVipInfoLayer::UpDateRewarDate() {
  const int level = pager_->level();
  const _SVipGiftBasedata* package = findPackage(level);
  for (size_t i = 0; i < goods_.size(); ++i) {
    // The same nodes serve every level, so a level without a package passes empty goods instead of
    // skipping them.
    const Goods goods = package ? package->goods[i] : Goods{};
    showReward(goods_[i], Thing::of(goods));
  }

  const bool isBought = isPackageBought(level);
  noGift->setVisible(!package);
  prices->setVisible(package != nullptr);
  m_pSaled->setVisible(package && isBought);
  m_pBuyBtn->setVisible(package && !isBought);
  // The visibility above has to be set for a missing package too; only the prices need the row.
  if (!package) return;

  m_lbOldPrice->setText(formatText("%s: %d", GameString(texts::formerPrice), package->oldPrice));
  m_lbNewPrice->setText(formatText("%s: %d", GameString(texts::price), package->price));
}

// Shows another level. `levels` is 1 for the next one, and -1 for the previous one.
void CVipInfoLayer::turnPage(int levels) {
  playClickSound();
  pager_->showLevel(pager_->level() + levels);
}

void CVipInfoLayer::OnBtn_Close_Click() {
  close();
  Game::OpenInterface(Page::Hub);
}

void CVipInfoLayer::OnBtn_Chongzhi_Click() {
  close();
  openRecharge();
}

void CVipInfoLayer::OnBtn_Buy_Click() {
  // Comes before the sound, so a click during a pending request does nothing at all.
  if (isWaitingForReply()) return;
  playClickSound();
  const int level = pager_->level();
  const _SVipGiftBasedata* package = findPackage(level);
  if (!package) return;
  if (g_player.vipLevel < level) return showTip(texts::vipLevelTooLow);
  if (isPackageBought(level)) return showTip(texts::alreadyBought);

  // Checked last, because a failure replaces this popup with the one for recharges.
  if (!requireIngots(package->price, texts::tooFewIngots)) {
    removeFromParent();  // close() would play a second click sound
    openRecharge();
    return;
  }
  // Nothing is marked as bought here. The button gives way to m_pSaled only when vipGifts has the
  // bit and updateLayer runs again.
  GameNet::Request(2, BuyPackage, 1).U8(static_cast<uint8_t>(level)).Send(GameNet::Wait::SpinnerAfterSecond);
}

}  // namespace Halvorn
