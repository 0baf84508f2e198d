#include "Classes/UI/Guild/GHCheckinLayer.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Guild/GuildRequests.h"
#include "sdk/Analytics.h"

namespace Halvorn {
namespace {

using Data::g_player, Data::g_united;

namespace texts {
constexpr uint32_t noCheckinsLeft = 874, checkIn = 900;
}

// Names of the tiers in the analytics reports.
constexpr const char* kReportNames[]{"初级聚义", "中级聚义", "高级聚义"};

// Returns the remaining number of today's check-ins of a tier. The VIP level sets the daily limit.
int checkinsLeft(size_t tier) {
  const auto* limits = tables().unitedCheckinBasedata.GetSUnitedCheckinBasedataByID(g_player.vipLevel);
  return limits ? limits->checkins[tier] - g_united.checkins[tier] : 0;
}

}  // namespace

CGHCheckinLayer::CGHCheckinLayer() {
  onClick("OnBtn0_Buy_Click", [this](engine::Node*) { checkIn(0); });
  onClick("OnBtn1_Buy_Click", [this](engine::Node*) { checkIn(1); });
  onClick("OnBtn2_Buy_Click", [this](engine::Node*) { checkIn(2); });
}

void CGHCheckinLayer::updateLayer() {
  // Only players with a high VIP level see the last panel. Without it, the other two are centred.
  constexpr int kVipLevelOfLastTier = 8;
  constexpr float kXOfThreePanels[kTiers]{22, 168, 314};
  constexpr float kXOfTwoPanels[kTiers]{77, 251, 0};
  const bool hasLastTier = g_player.vipLevel >= kVipLevelOfLastTier;
  setShown(panels_.back(), hasLastTier);

  const auto rewards = tables().unitedCheckinReward.GetSUnitedCheckinRewards();
  for (size_t tier = 0; tier < std::min(rewards.size(), kTiers); ++tier) {
    const _SUnitedCheckinReward& reward = rewards[tier];
    panels_[tier]->setX(hasLastTier ? kXOfThreePanels[tier] : kXOfTwoPanels[tier]);
    prices_[tier]->setText(std::to_string(reward.price));
    guildFunds_[tier]->setText(formatText("+%d", reward.contribution));
    guildExperience_[tier]->setText(formatText("+%d", reward.experience));
    ownContributions_[tier]->setText(formatText("+%d", reward.contribution));
    buttons_[tier]->setTitle(formatText("%s x%d", GameString(texts::checkIn), checkinsLeft(tier)));
  }
  m_pCurPriContribution->setText(std::to_string(g_united.contribution));
}

void CGHCheckinLayer::checkIn(size_t tier) {
  if (isWaitingForReply()) return;
  playClickSound();
  if (checkinsLeft(tier) <= 0) return showTip(texts::noCheckinsLeft);

  const auto tierNumber = static_cast<uint8_t>(tier + 1);
  const uint8_t checkinsToday = g_united.checkins[tier];
  GameNet::Request(21, GuildRequest::CheckIn, 2)
      .U8(tierNumber)
      .U8(checkinsToday)
      .Send(GameNet::Wait::SpinnerAfterSecond);
  ignoreRepeatedTaps();

  const char* reportName = kReportNames[tier];
  report(reportName);
  // The first tier costs silver, and the others cost ingots.
  const auto rewards = tables().unitedCheckinReward.GetSUnitedCheckinRewards();
  const bool costsIngots = tier > 0 && tier < rewards.size();
  if (costsIngots) analytics::reportPurchase(reportName, 1, rewards[tier].price);
}

}  // namespace Halvorn
