#include "Classes/UI/Shop/VipInfoLayer.h"

#include <algorithm>

#include "Classes/Base/Pages.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/PaperColours.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Shop/ChargeLayer.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t fewIngots = 172, privileges = 687, oldPrice = 1096, price = 1097, vipTooLow = 1098, isBought = 1099;
}

const _SVipGiftBasedata* giftOf(int vipLevel) { return tables().vipGiftBasedata.GetSVipGiftBasedataByID(vipLevel); }
bool isBought(int vipLevel) { return vipLevel < 32 && (g_player.vipGifts >> vipLevel & 1); }

}  // namespace

// --- The pages ---

void CVipPrivilegeInfoLayer::UpdateVipInfo(int vipLevel) {
  constexpr int32_t kOutstanding = 2;
  constexpr engine::Color kBright{190, 96, 0};
  const auto* row = tables().vipInfoData.getVipDetailInfo(static_cast<uint32_t>(vipLevel));
  if (!row) return;
  float top = lines->size().height;
  for (const auto& privilege : row->privileges) {
    const std::string text = privilege.text ? privilege.text : "0";
    const auto line = engine::Label::create(text == "0" ? " " : text, "Song", 21);
    line->setBox({lines->size().width, 0});
    line->setColor(privilege.kind == kOutstanding ? kBright : onPaper::ink);
    line->setAnchor(0, 1);
    line->setPosition(0, top);
    lines->addChild(line);
    top -= line->size().height;
  }
}

CVipInfoTableViewLayer::CVipInfoTableViewLayer(engine::Size page, std::function<void()> turned)
    : turned_(std::move(turned)) {
  setSize(page);
  SetTableViewinfo({.window = page, .cell = page, .direction = engine::Direction::Horizontal});
  InitTableViewLayer();
  table().setEnableAdjust(true);
  table().setFiducialScale(0.1f);
  table().setAdjustAnimVelocity(1000);
}

int CVipInfoTableViewLayer::levels() const {
  constexpr int kShownToAll = 15;
  return std::min(std::max(g_player.vipLevel + 1, kShownToAll), MAX_VIP_CLASS);
}

void CVipInfoTableViewLayer::showLevel(int vipLevel) {
  page_ = std::clamp(vipLevel, 1, std::max(levels(), 1)) - 1;
  table().scrollToCell(page_);
  turned_();
}

void CVipInfoTableViewLayer::UpdateCellAtIndex(engine::TableCell& cell, int index) {
  const auto page = createFromLayout<CVipPrivilegeInfoLayer>("layout/sc/VipPrivilegeInfo.layout");
  page->UpdateVipInfo(index + 1);
  cell.addChild(page);
}

void CVipInfoTableViewLayer::scrollViewDidScroll(engine::ScrollView*) {
  const int page = table().getCellByViewPoint(table().toWorldSpace({size().width / 2, size().height / 2}));
  if (page < 0 || page == page_ || !table().wasMovedByPlayer()) return;
  page_ = page;
  Sound::playEffect("sound/s_ui_slide.mp3");
  turned_();
}

// --- The screen ---

CVipInfoLayer::CVipInfoLayer() {
  onClick("OnBtn_Close_Click", &CVipInfoLayer::OnBtn_Close_Click);
  onClick("OnBtn_Chongzhi_Click", &CVipInfoLayer::OnBtn_Chongzhi_Click);
  onClick("OnBtn_Buy_Click", &CVipInfoLayer::OnBtn_Buy_Click);
  onClick("OnBtn_Left_Click", [this](engine::Node*) { turn(-1); });
  onClick("OnBtn_Right_Click", [this](engine::Node*) { turn(1); });
}

void CVipInfoLayer::onNodeLoaded() {
  pages_ = engine::make<CVipInfoTableViewLayer>(m_pVipTableLayer->size(), [this] {
    if (pages_) updateLayer();
  });
  m_pVipTableLayer->addChild(pages_);
  pages_->showLevel(g_player.vipLevel + 1);
}

void CVipInfoLayer::updateLayer() {
  setText(m_pVipTitle, texts::privileges, pages_->level());
  m_BtnLeft->setVisible(pages_->level() > 1);
  m_BtnRight->setVisible(pages_->level() < pages_->levels());
  UpDateRewarDate();
}

void CVipInfoLayer::UpDateRewarDate() {
  const _SVipGiftBasedata* gift = giftOf(pages_->level());
  for (size_t i = 0; i < gifts_.size(); ++i) {
    const Goods goods = gift ? gift->goods[i] : Goods{};
    showReward(gifts_[i], {.kind = goods.kind, .id = goods.id, .count = goods.count});
  }
  const bool isSold = isBought(pages_->level());
  noGift->setVisible(!gift);
  prices->setVisible(gift != nullptr);
  m_pSaled->setVisible(gift && isSold);
  m_pBuyBtn->setVisible(gift && !isSold);
  if (!gift) return;
  m_lbOldPrice->setText(formatText("%s: %d", GameString(texts::oldPrice), gift->oldPrice));
  m_lbNewPrice->setText(formatText("%s: %d", GameString(texts::price), gift->price));
}

void CVipInfoLayer::turn(int levels) {
  playClickSound();
  pages_->showLevel(pages_->level() + levels);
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
  if (isWaitingForReply()) return;
  playClickSound();
  const int level = pages_->level();
  const _SVipGiftBasedata* gift = giftOf(level);
  if (!gift) return;
  if (g_player.vipLevel < level) return showTip(texts::vipTooLow);
  if (isBought(level)) return showTip(texts::isBought);
  if (!requireIngots(gift->price, texts::fewIngots)) {
    removeFromParent();
    return openRecharge();
  }
  GameNet::Request(2, 44, 1).U8(static_cast<uint8_t>(level)).Send(GameNet::Wait::SpinnerAfterSecond);
}

}  // namespace Halvorn
