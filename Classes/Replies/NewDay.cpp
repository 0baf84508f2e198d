#include "Classes/Replies/NewDay.h"

#include <cstdint>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Dungeons.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Shop.h"
#include "Classes/GameLogic/United.h"
#include "Classes/Requests/Shop.h"
#include "engine/Device.h"

namespace Halvorn::GameNet {

using Data::g_player;

std::time_t serverTime() { return static_cast<std::time_t>(engine::steadyClock()) + g_player.clockOffset; }

bool canBeMidnight() {
  // The client doesn't know the server's time zone. But all time zones differ by whole quarters of an hour, so midnight
  // always falls on the beginning of such a quarter.
  constexpr int kQuarterOfHour = 15 * 60;  // seconds

  // The message that the server sends at midnight can arrive up to a minute late. It can also seem to arrive two
  // seconds early, because the client's copy of the server's clock can be slow.
  constexpr int kMaxSecondsEarly = 2, kMaxSecondsLate = 60;
  const std::time_t secondsAfterEarliestArrival = (serverTime() + kMaxSecondsEarly) % kQuarterOfHour;
  return secondsAfterEarliestArrival < kMaxSecondsEarly + kMaxSecondsLate;
}

namespace {

void resetAptitudeTrainings() {
  if (tables().matureCostInfo.size() == 0) return;
  const SMatureCostInfo& limits = *tables().matureCostInfo.at(0);  // the only row

  // VIPs get additional trainings for ingots.
  const bool isVip = g_player.vipLevel > 0;
  const auto* vipRow = isVip ? tables().heroMatureVipInfo.GetHeroMatureIntervalByLevel(g_player.vipLevel) : nullptr;
  const int32_t extraTrainings = vipRow ? vipRow->extraTrainings : 0;
  g_player.freeAptitudeTrainingsLeft = static_cast<uint16_t>(limits.freeTrainings);
  g_player.ingotAptitudeTrainingsLeft = static_cast<uint16_t>(limits.ingotTrainings + extraTrainings);
}

void resetExplorations() {
  const auto* row = tables().skillTanSuoSpendData.GetSkillTanSuoSpendDataByID(g_player.vipLevel);
  if (!row) return;
  g_player.silverExplorationsLeft = static_cast<uint16_t>(row->silverExplorations);
  g_player.ingotExplorationsLeft = static_cast<uint16_t>(row->ingotExplorations);
}

void resetDraws() {
  constexpr int32_t kSilverRow = 0;
  const auto* silverDraw = tables().pointMoneyData.GetPointMoneyDataByIndex(kSilverRow);
  if (silverDraw) g_player.silverDrawsLeft = static_cast<uint16_t>(silverDraw->draws);

  // The free draw for ingots and the lower price for ten draws are available again at once.
  Data::g_shop.GoldPointCoolTime = 0;
  Data::g_shop.TenDrawsCoolTime = 0;
}

}  // namespace

void beginNewDay() {
  ++g_player.serverOpenDays;
  g_player.vitality = 0;
  g_player.dailyActionCounts = {};
  g_player.openedVitalityChests = 0;
  g_player.isDailyVipRewardClaimed = 0;
  g_player.moneyTreeShakes = 0;
  g_player.staminaPurchases = 0;
  g_player.energyPurchases = 0;
  g_player.bossAttemptsBought = 0;
  g_player.sweptToday.clear();
  Data::DreamlandRun::beginDay();
  Data::g_united.beginDay();
  resetDraws();
  markGoodsStale();
  resetAptitudeTrainings();
  resetExplorations();

  // An open confirmation box and the open screens still show yesterday's numbers and prices.
  expireOpenConfirmation();
  Game::g_RootScene->requestDataOfOpenScreens();
}

}  // namespace Halvorn::GameNet
