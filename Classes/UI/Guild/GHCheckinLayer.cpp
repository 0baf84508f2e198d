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

// Returns how many check-ins of a tier the player can still do today. The VIP level sets the daily limit.
int checkinsLeft(size_t tierIndex) {
  const auto* limits = tables().unitedCheckinBasedata.GetSUnitedCheckinBasedataByID(g_player.vipLevel);
  return limits ? limits->checkins[tierIndex] - g_united.checkins[tierIndex] : 0;
}

// Reports a check-in to the analytics. If it costs ingots, also reports the payment. Only the first tier costs silver.
void reportCheckIn(size_t tierIndex) {
  const char* reportName = kReportNames[tierIndex];
  report(reportName);
  const auto rewards = tables().unitedCheckinReward.GetSUnitedCheckinRewards();
  const bool costsIngots = tierIndex > 0 && tierIndex < rewards.size();
  if (costsIngots) analytics::reportPurchase(reportName, 1, rewards[tierIndex].price);
}

}  // namespace

CGHCheckinLayer::CGHCheckinLayer() {
  onClick("OnBtn0_Buy_Click", [this](engine::Node*) { checkIn(0); });
  onClick("OnBtn1_Buy_Click", [this](engine::Node*) { checkIn(1); });
  onClick("OnBtn2_Buy_Click", [this](engine::Node*) { checkIn(2); });
}

void CGHCheckinLayer::updateLayer() {
  // Only players with a high VIP level see the last panel. While it is hidden, the other two are centred.
  constexpr int kVipLevelOfLastTier = 8;
  constexpr float kXOfThreePanels[kTiers]{22, 168, 314};
  constexpr float kXOfTwoPanels[kTiers]{77, 251};  // 0 for the hidden one
  const bool hasLastTier = g_player.vipLevel >= kVipLevelOfLastTier;
  setShown(panels_.back(), hasLastTier);

  const auto rewards = tables().unitedCheckinReward.GetSUnitedCheckinRewards();
  for (size_t i = 0; i < std::min(rewards.size(), kTiers); ++i) {
    const _SUnitedCheckinReward& reward = rewards[i];
    panels_[i]->setX(hasLastTier ? kXOfThreePanels[i] : kXOfTwoPanels[i]);
    prices_[i]->setText(std::to_string(reward.price));
    guildExperienceGains_[i]->setText(formatText("+%d", reward.experience));
    // The guild's fund and the player's contribution rise by the same number.
    fundGains_[i]->setText(formatText("+%d", reward.contribution));
    ownContributionGains_[i]->setText(formatText("+%d", reward.contribution));
    buttons_[i]->setTitle(formatText("%s x%d", GameString(texts::checkIn), checkinsLeft(i)));
  }
  m_pCurPriContribution->setText(std::to_string(g_united.contribution));
}

void CGHCheckinLayer::checkIn(size_t tierIndex) {
  if (isWaitingForReply()) return;
  playClickSound();
  if (checkinsLeft(tierIndex) <= 0) return showTip(texts::noCheckinsLeft);

  const auto tier = static_cast<uint8_t>(tierIndex + 1);
  const uint8_t checkinsToday = g_united.checkins[tierIndex];
  GameNet::Request(21, GuildRequest::CheckIn, 2).U8(tier).U8(checkinsToday).Send(GameNet::Wait::SpinnerAfterSecond);
  ignoreRepeatedTaps();
  reportCheckIn(tierIndex);
}

}  // namespace Halvorn
