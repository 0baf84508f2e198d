#include "Classes/UI/Guild/CampUpgrade.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Guild/GuildRequests.h"

namespace Halvorn {
namespace {

using Data::g_united;

namespace texts {
constexpr uint32_t guildFundTooSmall = 897, campHasHighestLevel = 1364, upgradePrice = 1385, guildLevelTooLow = 1386;
}

// Returns null if the camp has the highest level.
const _SSociatyConvoyData* findNextCampLevel() {
  const CSociatyConvoyData& levels = tables().sociatyConvoyData;
  const auto highestLevel = levels.size();  // the first level is 1
  return g_united.campLevel < highestLevel ? levels.GetSociatyConvoyData(g_united.campLevel + 1) : nullptr;
}

bool canGuildPay(int32_t price) { return static_cast<int64_t>(g_united.fund) >= price; }

}  // namespace

void showCampUpgrade(const CampUpgradeNodes& nodes) {
  const bool mayUpgrade = g_united.post != Data::GuildMember::Ordinary;
  const auto* nextLevel = findNextCampLevel();
  const bool hasNextLevel = nextLevel != nullptr;

  nodes.note->setVisible(!mayUpgrade);
  nodes.caption->setVisible(mayUpgrade);
  nodes.price->setVisible(mayUpgrade && hasNextLevel);
  nodes.button->setVisible(mayUpgrade);
  nodes.button->setEnabled(hasNextLevel);
  setText(nodes.caption, hasNextLevel ? texts::upgradePrice : texts::campHasHighestLevel);

  if (!nextLevel) return;
  nodes.price->setText(std::to_string(nextLevel->price));
  setGreenOrRed(nodes.price, canGuildPay(nextLevel->price));
}

void onCampUpgradeTapped() {
  if (isWaitingForReply()) return;
  playClickSound();
  const auto* nextLevel = findNextCampLevel();
  if (!nextLevel) return;
  if (g_united.level < nextLevel->guildLevel) return showTip(texts::guildLevelTooLow, nextLevel->guildLevel);
  if (!canGuildPay(nextLevel->price)) return showTip(texts::guildFundTooSmall);

  // The request contains the current level, so that the server can refuse it if another officer has just upgraded the
  // camp. Otherwise, the guild would pay for two levels.
  const auto currentLevel = static_cast<uint8_t>(g_united.campLevel);
  GameNet::Request(25, CampRequest::Upgrade, 1).U8(currentLevel).Send(GameNet::Wait::SpinnerAfterSecond);
  ignoreRepeatedTaps();
}

}  // namespace Halvorn
