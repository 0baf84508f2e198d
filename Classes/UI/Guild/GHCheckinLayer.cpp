#include "Classes/UI/Guild/GHCheckinLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "sdk/Analytics.h"

namespace Halvorn {
namespace {

using Data::g_player, Data::g_united;

namespace texts {
constexpr uint32_t usedUp = 874, checkIn = 900;
}

constexpr const char* kNames[]{"初级聚义", "中级聚义", "高级聚义"};  // for the statistics
constexpr int kVipOfThird = 8;

int left(size_t tier) {
  const _SUnitedCheckinBasedata* limits =
      tables().unitedCheckinBasedata.GetSUnitedCheckinBasedataByID(g_player.vipLevel);
  return limits ? limits->checkins[tier] - g_united.checkins[tier] : 0;
}

}  // namespace

CGHCheckinLayer::CGHCheckinLayer() {
  onClick("OnBtn0_Buy_Click", [this](engine::Node*) { buy(0); });
  onClick("OnBtn1_Buy_Click", [this](engine::Node*) { buy(1); });
  onClick("OnBtn2_Buy_Click", [this](engine::Node*) { buy(2); });
}

void CGHCheckinLayer::updateLayer() {
  constexpr float kTwo[]{77, 251, 0}, kThree[]{22, 168, 314};
  const bool hasThird = g_player.vipLevel >= kVipOfThird;
  const auto awards = tables().unitedCheckinReward.GetSUnitedCheckinRewards();
  for (size_t i = 0; i < std::min(awards.size(), kTiers); ++i) {
    tiers_[i]->setX(hasThird ? kThree[i] : kTwo[i]);
    costs_[i]->setText(std::to_string(awards[i].price));
    fund_[i]->setText(formatText("+%d", awards[i].contribution));
    contribution_[i]->setText(formatText("+%d", awards[i].contribution));
    experience_[i]->setText(formatText("+%d", awards[i].experience));
    buy_[i]->setTitle(formatText("%s x%d", GameString(texts::checkIn), left(i)));
  }
  setShown(tiers_.back(), hasThird);
  m_pCurPriContribution->setText(std::to_string(g_united.contribution));
}

void CGHCheckinLayer::buy(size_t tier) {
  if (isWaitingForReply()) return;
  playClickSound();
  if (left(tier) <= 0) return showTip(texts::usedUp);
  const auto awards = tables().unitedCheckinReward.GetSUnitedCheckinRewards();
  GameNet::Request(21, 11, 2)
      .U8(static_cast<uint8_t>(tier + 1))
      .U8(g_united.checkins[tier])
      .Send(GameNet::Wait::SpinnerAfterSecond);
  ignoreRepeatedTaps();
  report(kNames[tier]);
  if (tier > 0 && tier < awards.size()) analytics::reportPurchase(kNames[tier], 1, awards[tier].price);
}

}  // namespace Halvorn
