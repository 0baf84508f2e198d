#include "Classes/UI/Events/JianghuXunbaoLayer.h"

#include <algorithm>

#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Events/ClaimRow.h"
#include "Classes/UI/Events/JianghuRewards.h"
#include "engine/Actions.h"

namespace Halvorn {

namespace {

using Data::g_events;
using Data::g_player;

namespace texts {
constexpr uint32_t fewIngots = 434, littleSilver = 435, again = 1203, tenAgain = 1204, ingots = 1341, free = 1342,
                   silver = 1353;
}

constexpr int kRanks = 10;
constexpr int kSilverRule = 5;

const _SLotteryRule* ruleOfHunt() {
  const auto* hunt = huntOf(g_events.LotteryData.activity);
  return hunt ? tables().lotteryRule.GetSLotteryRule(hunt->rule) : nullptr;
}

std::string priceText(const _SLotteryRule& rule, int32_t price) {
  return formatText("%s:%d", GameString(rule.id == kSilverRule ? texts::silver : texts::ingots), price);
}

bool isScoreRewardWaiting() {
  const _SLotteryScoreAward* award = scoreAwardOfHunt();
  if (!award) return false;
  for (size_t i = 0; i < award->steps.size(); ++i) {
    if (!isMarked(g_events.LotteryData.claimed, static_cast<int>(i)) &&
        award->steps[i].score <= static_cast<int64_t>(g_events.LotteryData.score)) {
      return true;
    }
  }
  return false;
}

}  // namespace

CJianghuXunbaoLayer::CJianghuXunbaoLayer() {
  for (const char* name : {"m_pNode0", "m_pNode1", "m_pNode2", "m_pNode3", "m_pNode4", "m_pNode5", "m_pNode6",
                           "m_pNode7", "m_pNode8", "m_pNode9", "m_pNode10"}) {
    slots_.emplace_back(this, name);
  }
  onClick("OnBtn_One_Click", [this](engine::Node*) { drawLots(One); });
  onClick("OnBtn_Ten_Click", [this](engine::Node*) { drawLots(Ten); });
  onClick("OnBtn_Continue_Click", [this](engine::Node*) {
    if (!animated_) drawLots(last_);
  });
  onClick("OnBtn_CloseResult_Click", [this](engine::Node*) { dismiss(); });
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
  for (const auto& slot : slots_) {
    homes_.push_back(slot->position());
  }
  m_pResultLayer->setVisible(false);
  ranks_ = RowList::createAt(m_pScrollLayer, [this](int index) { return makeRow(index); });
}

void CJianghuXunbaoLayer::requestData() {
  GameNet::Request(23, 1).Send(GameNet::Wait::SpinnerAtOnce);
  GameNet::Request(23, 5).Send(GameNet::Wait::SpinnerAtOnce);
}

void CJianghuXunbaoLayer::updateLayer() {
  m_pTtfMyScore->setText(std::to_string(g_events.LotteryData.score));
  m_pTtfMyRank->setText(std::to_string(g_events.LotteryData.rank));
  m_pRedPoint->setVisible(isScoreRewardWaiting());
  ranks_->setCount(std::min(kRanks, static_cast<int>(g_events.LotteryRankItemArray.size())));

  const _SLotteryRule* rule = ruleOfHunt();
  if (!rule) return;
  m_pTtfCostOne->setText(g_events.LotteryData.freeDraws ? GameString(texts::free) : priceText(*rule, rule->price));
  m_pTtfCostTen->setText(priceText(*rule, rule->tenPrice));
  m_pTtfCostContinue->setText(last_ == One ? m_pTtfCostOne->text() : m_pTtfCostTen->text());
  showReward(m_pRewardNode, Thing::of(rule->prize));
}

engine::Ref<engine::Node> CJianghuXunbaoLayer::makeRow(int index) {
  const GameNet::_SLotteryRankItem& player = g_events.LotteryRankItemArray[static_cast<size_t>(index)];
  const auto row = engine::readLayout("layout/Active/JianghuRankItem.layout");
  if (!row) return nullptr;
  const auto write = [&](const char* name, const std::string& text) {
    const engine::Ref label(dynamic_cast<engine::Label*>(row->find(name)));
    if (label) label->setText(text);
    shrinkToWidth(label, 250);
  };
  if (engine::Node* own = row->find("own")) own->setVisible(GameNet::textOf(player.name) == g_player.name);
  write("rank", std::to_string(index + 1));
  write("name", formatText("%s(VIP%d)", GameNet::textOf(player.name), +player.vipLevel));
  write("score", std::to_string(+player.score));
  return row;
}

void CJianghuXunbaoLayer::drawLots(Draws draws) {
  if (isWaitingForReply()) return;
  playClickSound();
  const _SLotteryRule* rule = ruleOfHunt();
  if (!rule) return;
  if (g_events.LotteryData.freeDraws == 0) {
    const int64_t price = draws == One ? rule->price : rule->tenPrice;
    const bool canPay =
        rule->id == kSilverRule ? requireSilver(price, texts::littleSilver) : requireIngots(price, texts::fewIngots);
    if (!canPay) return;
  }
  last_ = draws;
  GameNet::Request(23, draws == One ? 2 : 3, 2).U16(g_events.LotteryData.activity).Send(GameNet::Wait::SpinnerAtOnce);
  ignoreRepeatedTaps();
}

void CJianghuXunbaoLayer::openResultLayer() {
  const auto prizes = std::exchange(g_events.LotteryRewardArray, {});
  if (prizes.empty()) return;
  constexpr float kScale = 0.8f, kTurn = 5;
  for (size_t i = 0; i < slots_.size(); ++i) {
    slots_[i]->setVisible(false);
    slots_[i]->stopAllActions();
    slots_[i]->setPosition(homes_[i]);
    slots_[i]->setScale(kScale);
  }
  m_pResultLayer->setVisible(true);
  m_pLight->stopAllActions();
  m_pLight->run(engine::act::forever(engine::act::rotateBy(kTurn, -360)));
  animated_ = true;

  last_ = prizes.size() == 1 ? One : Ten;
  m_pBtnContinue->setTitle(GameString(last_ == One ? texts::again : texts::tenAgain));
  if (last_ == Ten) return showSeveral(prizes);
  constexpr float kGrow = 0.5f, kSmall = 0.1f;
  const auto& slot = slots_.back();
  slot->setVisible(true);
  showReward(slot, Thing::of(prizes.front()));
  slot->setScale(kSmall);
  slot->run(engine::act::scaleTo(kGrow, 1));
  scheduleOnce("shown", 1, [this](float) { animated_ = false; });
}

// They come out of the middle, one after the other. More than there is room for stay in the bag.
void CJianghuXunbaoLayer::showSeveral(const std::vector<GameNet::_RewardBase>& prizes) {
  constexpr float kApart = 0.25f, kAll = 3.5f;
  const size_t shown = std::min(prizes.size(), slots_.size() - 1);
  for (size_t i = 0; i < shown; ++i) {
    const auto& slot = slots_[i];
    slot->setVisible(true);
    showReward(slot, Thing::of(prizes[i]));
    slot->setPosition(homes_.back());
    slot->run(engine::act::sequence(engine::act::delay(static_cast<float>(i) * kApart),
                                    engine::act::moveTo(kApart, homes_[i])));
  }
  scheduleOnce("shown", kAll, [this](float) { animated_ = false; });
}

void CJianghuXunbaoLayer::dismiss() {
  if (animated_) return;
  m_pResultLayer->setVisible(false);
  m_pLight->stopAllActions();
}

}  // namespace Halvorn
