#include "Classes/UI/Events/JianghuXunbaoLayer.h"

#include <algorithm>
#include <utility>

#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Events/JianghuRewards.h"
#include "engine/Actions.h"

namespace Halvorn {

namespace {

using Data::g_events;
using Data::g_player;

enum TreasureHuntRequest : uint8_t { HuntState = 1, DrawOnce = 2, DrawTenTimes = 3, Ranking = 5 };

namespace texts {
constexpr uint32_t tooFewIngots = 434, tooLittleSilver = 435, drawAgain = 1203, drawTenAgain = 1204, ingots = 1341,
                   freeDraw = 1342, silver = 1353;
}

// Returns the table row with the prices and the main prize of the current treasure hunt, or null if there is no hunt.
const _SLotteryRule* findPrices() {
  const auto* hunt = findTreasureHunt();
  return hunt ? tables().lotteryRule.GetSLotteryRule(hunt->rule) : nullptr;
}

// Returns whether the prices are in silver. All other prices are in ingots.
bool areInSilver(const _SLotteryRule& prices) {
  constexpr int kSilverRule = 5;  // see _SLotteryRule
  return prices.id == kSilverRule;
}

std::string priceText(const _SLotteryRule& prices, int32_t price) {
  return formatText("%s:%d", GameString(areInSilver(prices) ? texts::silver : texts::ingots), price);
}

// Returns whether the player can pay the price. If he can't, shows a tip.
bool requirePrice(const _SLotteryRule& prices, int32_t price) {
  return areInSilver(prices) ? requireSilver(price, texts::tooLittleSilver) : requireIngots(price, texts::tooFewIngots);
}

}  // namespace

CJianghuXunbaoLayer::CJianghuXunbaoLayer() {
  onClick("OnBtn_One_Click", [this](engine::Node*) { requestDraws(OneDraw); });
  onClick("OnBtn_Ten_Click", [this](engine::Node*) { requestDraws(TenDraws); });
  onClick("OnBtn_Continue_Click", [this](engine::Node*) {
    if (!areResultButtonsBlocked_) requestDraws(lastDraws_);
  });
  onClick("OnBtn_CloseResult_Click", [this](engine::Node*) {
    if (!areResultButtonsBlocked_) closeResult();
  });

  onClick("OnBtn_ScoreReward_Click", [](engine::Node*) {
    playClickSound();
    openPopup<CJianghuScoreRewardLayer>();
  });
  onClick("OnBtn_RankReward_Click", [](engine::Node*) {
    playClickSound();
    openPopup<CJianghuRankRewardLayer>();
  });
}

void CJianghuXunbaoLayer::onNodeLoaded() {
  for (size_t i = 0; i < prizeSlots_.size(); ++i) {
    slotPositions_[i] = prizeSlots_[i]->position();
  }
  m_pResultLayer->setVisible(false);
  ranking_ = RowList::createAt(m_pScrollLayer, [this](int index) { return makeRankingRow(index); });
}

void CJianghuXunbaoLayer::requestData() {
  GameNet::Request(23, HuntState).Send(GameNet::Wait::SpinnerAtOnce);
  GameNet::Request(23, Ranking).Send(GameNet::Wait::SpinnerAtOnce);
}

void CJianghuXunbaoLayer::updateLayer() {
  constexpr int kMaxRankedPlayers = 10;
  m_pTtfMyScore->setText(std::to_string(g_events.LotteryData.score));
  m_pTtfMyRank->setText(std::to_string(g_events.LotteryData.rank));
  m_pRedPoint->setVisible(hasClaimableScoreReward());
  ranking_->setCount(std::min(kMaxRankedPlayers, static_cast<int>(g_events.LotteryRankItemArray.size())));
  showPrices();
}

// Shows the main prize, and the prices of the next draws.
void CJianghuXunbaoLayer::showPrices() {
  const _SLotteryRule* prices = findPrices();
  if (!prices) return;
  const bool isNextDrawFree = g_events.LotteryData.freeDraws > 0;
  const std::string priceOfOne = isNextDrawFree ? GameString(texts::freeDraw) : priceText(*prices, prices->price);
  const std::string priceOfTen = priceText(*prices, prices->tenPrice);
  m_pTtfCostOne->setText(priceOfOne);
  m_pTtfCostTen->setText(priceOfTen);
  m_pTtfCostContinue->setText(lastDraws_ == OneDraw ? priceOfOne : priceOfTen);
  showReward(m_pRewardNode, Thing::of(prices->prize));
}

engine::Ref<engine::Node> CJianghuXunbaoLayer::makeRankingRow(int index) {
  const GameNet::_SLotteryRankItem& player = g_events.LotteryRankItemArray[static_cast<size_t>(index)];
  const std::string playerName = GameNet::textOf(player.name);
  const auto row = engine::readLayout("layout/Active/JianghuRankItem.layout");
  if (!row) return nullptr;

  engine::Node* ownHighlight = row->find("own");
  if (ownHighlight) ownHighlight->setVisible(playerName == g_player.name);

  const auto fillLabel = [&row](const char* labelName, const std::string& text) {
    constexpr float kMaxWidth = 250;
    const engine::Ref label(dynamic_cast<engine::Label*>(row->find(labelName)));
    setText(label, text);
    shrinkToWidth(label, kMaxWidth);
  };
  fillLabel("rank", std::to_string(index + 1));
  fillLabel("name", formatText("%s(VIP%d)", playerName, player.vipLevel));
  fillLabel("score", std::to_string(player.score));
  return row;
}

void CJianghuXunbaoLayer::requestDraws(Draws draws) {
  if (isWaitingForReply()) return;
  playClickSound();
  const _SLotteryRule* prices = findPrices();
  if (!prices) return;

  // While the player has a free draw, the client checks no price at all. But ten draws are never free. If he can't pay
  // for them, the server refuses the request.
  const bool hasFreeDraw = g_events.LotteryData.freeDraws > 0;
  const int32_t price = draws == OneDraw ? prices->price : prices->tenPrice;
  if (!hasFreeDraw && !requirePrice(*prices, price)) return;

  lastDraws_ = draws;
  GameNet::Request(23, draws == OneDraw ? DrawOnce : DrawTenTimes, 2)
      .U16(g_events.LotteryData.activity)
      .Send(GameNet::Wait::SpinnerAtOnce);
  ignoreRepeatedTaps();
}

// --- The result of the draws ---

void CJianghuXunbaoLayer::openResultLayer() {
  const auto prizes = std::exchange(g_events.LotteryRewardArray, {});  // each result is shown only once
  if (prizes.empty()) return;

  constexpr float kSecondsPerTurn = 5;
  constexpr float kFullTurn = -360;  // degrees
  hidePrizes();
  m_pResultLayer->setVisible(true);
  m_pLight->stopAllActions();
  m_pLight->run(engine::act::forever(engine::act::rotateBy(kSecondsPerTurn, kFullTurn)));

  const bool isSinglePrize = prizes.size() == 1;
  lastDraws_ = isSinglePrize ? OneDraw : TenDraws;
  m_pBtnContinue->setTitle(GameString(isSinglePrize ? texts::drawAgain : texts::drawTenAgain));
  if (isSinglePrize) {
    showSinglePrize(prizes.front());
  } else {
    showSeveralPrizes(prizes);
  }
}

void CJianghuXunbaoLayer::hidePrizes() {
  for (const auto& slot : prizeSlots_) {
    slot->setVisible(false);
    slot->stopAllActions();
  }
  m_pNode10->setVisible(false);
  m_pNode10->stopAllActions();
}

// Shows a prize in the middle, and lets it grow to its full size.
void CJianghuXunbaoLayer::showSinglePrize(const GameNet::_RewardBase& prize) {
  constexpr float kFirstScale = 0.1f, kSecondsOfGrowth = 0.5f, kSecondsBlocked = 1;
  m_pNode10->setVisible(true);
  showReward(m_pNode10, Thing::of(prize));
  m_pNode10->setScale(kFirstScale);
  m_pNode10->run(engine::act::scaleTo(kSecondsOfGrowth, 1));
  blockResultButtons(kSecondsBlocked);
}

// Shows up to ten prizes. They move from the middle to their slots, one after the other. If there are more, the player
// finds the others only in his bag.
void CJianghuXunbaoLayer::showSeveralPrizes(const std::vector<GameNet::_RewardBase>& prizes) {
  constexpr float kScale = 0.8f, kSecondsPerPrize = 0.25f, kSecondsBlocked = 3.5f;
  const size_t shownPrizes = std::min(prizes.size(), prizeSlots_.size());
  for (size_t i = 0; i < shownPrizes; ++i) {
    const auto& slot = prizeSlots_[i];
    slot->setVisible(true);
    slot->setScale(kScale);
    showReward(slot, Thing::of(prizes[i]));

    const float secondsUntilMove = static_cast<float>(i) * kSecondsPerPrize;
    slot->setPosition(m_pNode10->position());
    slot->run(engine::act::sequence(engine::act::delay(secondsUntilMove),
                                    engine::act::moveTo(kSecondsPerPrize, slotPositions_[i])));
  }
  blockResultButtons(kSecondsBlocked);
}

// Makes the buttons of the result do nothing for some seconds. Otherwise, a quick tap could close the result, or pay
// for further draws, before the player has seen his prizes.
void CJianghuXunbaoLayer::blockResultButtons(float seconds) {
  areResultButtonsBlocked_ = true;
  scheduleOnce("unblockResultButtons", seconds, [this](float) { areResultButtonsBlocked_ = false; });
}

void CJianghuXunbaoLayer::closeResult() {
  m_pResultLayer->setVisible(false);
  m_pLight->stopAllActions();
}

}  // namespace Halvorn
