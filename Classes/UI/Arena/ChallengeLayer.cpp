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

enum ArenaRequest : uint8_t { ListOpponents = 1 };

namespace texts {
constexpr uint32_t buyAttempts = 1581, sureToBuy = 756;
constexpr uint32_t enoughAttempts = 509, noPurchasesLeft = 251, tooFewIngots = 434;
}  // namespace texts

// The player's next purchase of attempts.
struct AttemptOffer {
  int purchasesLeft = 0;  // further purchases that he can make today
  int price = 0;          // ingots; 0 if no attempts are for sale
};

// Returns the current offer. Attempts have the same prices as stamina: the price depends on the number of purchases
// that the player has made today.
AttemptOffer currentOffer() {
  const auto vipLevel = static_cast<int8_t>(g_player.vipLevel);
  const int purchasesToday = g_player.energyPurchases;
  const int nextPurchase = purchasesToday + 1;
  const auto* limit = tables().zhanliTiliPurchase.GetZhanliTiliPurchaseByIndex(vipLevel);
  const auto* prices = tables().playerPowerVIPPurchasePrice.GetVipPurchaseYuanbaoByIndex(nextPurchase);
  if (!limit || !prices) return {};
  return {.purchasesLeft = limit->purchasesPerDay - purchasesToday, .price = prices->staminaPrice};
}

void buyAttempts() {
  const int price = currentOffer().price;
  GameNet::SEND_NGL_BuyTiliOrZhanli(static_cast<uint8_t>(GameNet::Refill::ArenaEnergy));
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
  updateLayer();  // creates the rows, without which the list can't scroll
  opponents_->scrollToPlayer();
  completeGuideAction(GuideAction::OpenArena);
}

void CChallengeLayer::requestData() { GameNet::Request(10, ListOpponents).Send(GameNet::Wait::SpinnerAfterSecond); }

void CChallengeLayer::updateLayer() {
  UpdataMyInfo();
  opponents_->updateItems();

  // The list always contains the player himself. If he is alone there, a text says that nobody has a better rank.
  const bool isPlayerAlone = opponents_->count() == 1;
  best->setVisible(isPlayerAlone);
}

// Shows the player himself.
void CChallengeLayer::UpdataMyInfo() {
  constexpr float kNameWidth = 240;
  const uint32_t rank = Data::g_arena.playerRankInfo.rank;
  const int32_t attemptsLeft = g_player.energy;
  m_MyName->setText(g_player.name);
  shrinkToWidth(m_MyName, kNameWidth);
  m_MyLevel->setText(formatText("Lv.%d", g_player.level));
  m_MyRank->setText(std::to_string(rank));
  m_MyZhanli->setText(std::to_string(g_player.UpdateBattleValue()));
  m_pChallengeTimes->setText(std::to_string(attemptsLeft));

  const bool hasReward = showDailyReward(rank, rewardIcons_, rewardAmounts_);
  award->setVisible(hasReward);

  const Data::CHero* leadHero = g_player.FindLeadHero();
  if (!leadHero) return;
  const int rebirths = Data::g_skills.pReincarnationInfo.level;
  showPlayerHead(m_MyHead, {.icon = leadHero->GetIconId(), .reincarnation = rebirths}, g_player.roleId);
}

// --- More attempts ---

void CChallengeLayer::OnBtn_BuyTime_Click() {
  constexpr int kMaxAttempts = 30;
  playClickSound();
  const int32_t attemptsLeft = g_player.energy;
  if (attemptsLeft >= kMaxAttempts) return showTip(texts::enoughAttempts);

  const auto [purchasesLeft, price] = currentOffer();
  if (purchasesLeft <= 0 || price <= 0) return showTip(texts::noPurchasesLeft);
  if (!requireIngots(price, texts::tooFewIngots)) return;
  showConfirmationBox({.text = gameText(texts::sureToBuy, price, g_player.vipLevel, purchasesLeft),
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

// Opens the ranking of the arena. CRankLayer plays the click sound itself.
void CChallengeLayer::OnBtn_Lunjian_Click() { openPopup<CRankLayer>(CRankLayer::Arena); }

}  // namespace Halvorn
