#include "Classes/UI/Arena/ChallengeLayer.h"

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Guide.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/NetWork/Request.h"
#include "Classes/Requests/Player.h"
#include "Classes/UI/Arena/ChallengeShopLayer.h"
#include "Classes/UI/People/RankLayer.h"
#include "sdk/Analytics.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t noneLeftToBuy = 251, noIngots = 434, enough = 509, sure = 756, buyAttempts = 1581;
}

// The next purchase of attempts. A price of 0: none is sold.
struct Offer {
  int left = 0, price = 0;
};
Offer offer() {
  const auto* allowed =
      tables().zhanliTiliPurchase.GetZhanliTiliPurchaseByIndex(static_cast<int8_t>(g_player.vipLevel));
  const auto* next = tables().playerPowerVIPPurchasePrice.GetVipPurchaseYuanbaoByIndex(g_player.energyPurchases + 1);
  if (!allowed || !next) return {};
  return {.left = allowed->purchasesPerDay - g_player.energyPurchases, .price = next->staminaPrice};
}

void buyAttempts() {
  constexpr uint8_t kAttempts = 2;
  const int price = offer().price;
  GameNet::SEND_NGL_BuyTiliOrZhanli(kAttempts);
  report("购买竞技场次数");
  if (price > 0) analytics::reportPurchase("购买竞技场次数", 1, price);
}

}  // namespace

CChallengeLayer::CChallengeLayer() {
  onClick("OnBtn_BuyTime_Click", &CChallengeLayer::OnBtn_BuyTime_Click);
  onClick("OnBtn_Update_Click", &CChallengeLayer::OnBtn_Update_Click);
  onClick("OnBtn_Duihuan_Click", &CChallengeLayer::OnBtn_Duihuan_Click);
  onClick("OnBtn_Lunjian_Click", &CChallengeLayer::OnBtn_Lunjian_Click);
}

void CChallengeLayer::onNodeLoaded() {
  opponents_ = CChallengeListTableView::createAt(m_ChallengeListLayer, PlayerList::Opponents);
}

void CChallengeLayer::onEnter() {
  CGameLayer::onEnter();
  updateLayer();
  opponents_->showOwn();
  completeGuideAction(GuideAction::OpenArena);
}

void CChallengeLayer::requestData() { GameNet::Request(10, 1).Send(GameNet::Wait::SpinnerAfterSecond); }

void CChallengeLayer::updateLayer() {
  UpdataMyInfo();
  opponents_->updateItems();
  setShown(best, opponents_->count() == 1);
}

void CChallengeLayer::UpdataMyInfo() {
  const uint32_t rank = Data::g_arena.playerRankInfo.rank;
  m_MyName->setText(g_player.name);
  shrinkToWidth(m_MyName, 240);
  m_MyLevel->setText(formatText("Lv.%d", g_player.level));
  m_MyRank->setText(std::to_string(rank));
  m_MyZhanli->setText(std::to_string(g_player.UpdateBattleValue()));
  m_pChallengeTimes->setText(std::to_string(g_player.energy));
  setShown(award, showRankAward(rank, awardIcons_, awards_));
  if (const Data::CHero* lead = g_player.GetHeroFromDisplayList(0)) {
    showHead(m_MyHead, {.icon = lead->GetIconId(), .reincarnation = Data::g_skills.pReincarnationInfo.level});
    showTitleGlow(m_MyHead, g_player.roleId);
  }
}

// --- More attempts ---

void CChallengeLayer::OnBtn_BuyTime_Click() {
  constexpr int kMostAttempts = 30;
  playClickSound();
  if (g_player.energy >= kMostAttempts) return showTip(texts::enough);
  const auto [left, price] = offer();
  if (left <= 0 || price <= 0) return showTip(texts::noneLeftToBuy);
  if (!requireIngots(price, texts::noIngots)) return;
  showConfirmationBox({.text = gameText(texts::sure, price, +g_player.vipLevel, left),
                       .title = GameString(texts::buyAttempts),
                       .yes = buyAttempts});
}

// --- The other buttons ---

void CChallengeLayer::OnBtn_Update_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  requestData();
}

void CChallengeLayer::OnBtn_Duihuan_Click() {
  playClickSound();
  openPopup<CChallengeShopLayer>();
}

void CChallengeLayer::OnBtn_Lunjian_Click() { openPopup<CRankLayer>(CRankLayer::Arena); }

}  // namespace Halvorn
