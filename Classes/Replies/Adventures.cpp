#include <algorithm>

#include "Classes/Base/OpenScreens.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/BattleRecord.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/Replies/AwaitedScreens.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Replies/Rewards.h"
#include "Classes/Requests/Adventures.h"
#include "Classes/UI/Battle/BattleLayer.h"
#include "Classes/UI/Campaign/HDExchangeLayer.h"
#include "Classes/UI/Campaign/HDExchangeQuantityLayer.h"
#include "Classes/UI/Campaign/LDLHSaoDangLayer.h"

// Replies of the adventure hub and the noble houses, except for the results of battles and sweeps, which are in
// BattleEvents.cpp.
namespace Halvorn::GameNet {

using Data::EventDungeons;
using Data::g_player;

namespace {

// --- Event dungeons: the rush river and the valley ---

// Handles the reset of a dungeon, which the player has paid for.
void Recv_NET_GS_ACTIVY_RESET(Net::Reader& in) {
  const uint8_t pveKind = in.U8();
  const uint16_t number = in.U16();  // from 1

  const EventDungeons* dungeons = EventDungeons::of(pveKind);
  if (dungeons && number > 0) dungeons->reset(number - 1u);
}

// Handles the permission for a sweep. The server carries out the sweep only after a second request, so this request is
// sent even if the reply is late.
void Recv_NET_GS_TASK_SWEEP_START(Net::Reader&) {
  if (const auto* sweep = findRequestContext<DungeonSweep>()) Send_NET_GS_TASK_SWEEP_END(*sweep);
}

// Handles the end of a sweep. Its rewards have arrived before.
void Recv_NET_GS_TASK_SWEEP_END(Net::Reader&) {
  if (auto* screen = findWaitingScreen<CLDLHSaoDangLayer>()) {
    screen->finish();
  } else {
    showRewardTips(g_player.rewardDrops);
  }
}

// Handles the reward for a cleared chapter.
void Recv_NET_GS_TASK_TASKCLEARAWARD(Net::Reader& in) {
  constexpr uint32_t kPoints = 10;
  const bool isClaimed = in.U8() == 1;
  if (isClaimed) g_player.taskClear = static_cast<uint16_t>(g_player.taskClear + kPoints);
}

// --- The dreamland ---

// Handles the new level of a power, which the player has bought for soul points.
void Recv_NET_GS_TASK_DREAMLANDPOWER(Net::Reader& in) {
  const size_t power = in.U8();
  const uint8_t level = in.U8();
  const uint32_t soulPointsLeft = in.U32();

  if (power < g_player.dreamlandPowerLevels.size()) g_player.dreamlandPowerLevels[power] = level;
  g_player.dreamlandSoulPoints = static_cast<uint16_t>(soulPointsLeft);
}

// Handles a part of the dreamland's ranking. The first part replaces the old ranking. Only this part has the context of
// the request.
void Recv_NET_GS_RANK_DREAM_DATA(Net::Reader& in) {
  const uint8_t count = in.U8();
  const auto players = in.Records<_t_SDreamRankInfo>(count);

  auto& ranking = Data::g_campaign.dreamlandRanks;
  const bool isFirstPart = findRequestContext<DreamlandRanks>() != nullptr;
  if (isFirstPart) ranking.clear();
  ranking.insert(ranking.end(), players.begin(), players.end());
}

// Handles the ingots that the player gets if he has come further than in all runs before.
void Recv_NET_GS_RANK_DREAM_AWARD(Net::Reader& in) {
  constexpr uint32_t kReceived = 497, kIngots = 56, kNoReward = 522;
  const int32_t ingots = in.I32();
  if (ingots < 1) return showTip(kNoReward);

  ShowSystemTips(formatText("%s%d%s", GameString(kReceived), ingots, GameString(kIngots)));
  g_player.dreamlandRankAward = 1;  // the reward is claimed
}

// --- The heraldry exchange ---

// Handles the number of exchanges that the player has made, by goods.
void Recv_NET_GS_Heraldry_Send(Net::Reader& in) {
  for (uint8_t& exchanges : Data::g_campaign.heraldryExchanges) {
    exchanges = in.U8();
  }
}

// Counts an exchange and subtracts its price. The reply doesn't contain the new balance.
void countExchange(const HeraldryExchange& exchange) {
  auto& exchanges = Data::g_campaign.heraldryExchanges;
  if (exchange.goods < exchanges.size()) {
    exchanges[exchange.goods] = static_cast<uint8_t>(exchanges[exchange.goods] + exchange.count);
  }

  const auto* row = tables().heraldryExchangeData.getHeraldryExchangeData(exchange.goods);
  if (!row) return;
  const auto price = static_cast<uint32_t>(row->price * exchange.count);
  g_player.heraldry -= std::min(g_player.heraldry, price);
}

void Recv_NET_GS_Heraldry_Exchange(Net::Reader& in) {
  constexpr uint32_t kExchanged = 554, kNotExchanged = 553;
  const bool isExchanged = in.U8() != 0;
  if (!isExchanged) return showTip(kNotExchanged);

  if (const auto* exchange = findRequestContext<HeraldryExchange>()) countExchange(*exchange);
  showTip(kExchanged);
  if (auto* popup = findWaitingScreen<CHDExchangeQuantityLayer>()) popup->removeFromParent();
  if (auto* shop = findOpenScreen<CHDExchangeLayer>()) shop->heraldryExchangeSuccess();
}

// --- The noble houses ---

// Handles the first winner of each stage.
void Recv_NGL_MingmenInfo(Net::Reader& in) {
  constexpr size_t kRecordSize = sizeof(uint16_t) + sizeof(NobleStageFirstWinner);
  const uint16_t count = in.U16();
  for (int i = 0; i < count && in.Left() >= kRecordSize; ++i) {
    const uint16_t stage = in.U16();
    g_player.nobleFirstWins[stage] = in.Read<NobleStageFirstWinner>();
  }
}

// Handles the player's progress.
//
// The server sends it as soon as it has decided a battle. While the client still plays this battle back, the progress
// would reveal the result, so it is stored until the end of the battle. If iTempMingmenMaxID is 0, the progress counts
// at once nevertheless. This is so at the login, and after a sweep, which has no playback.
void Recv_NGL_MingmenTask(Net::Reader& in) {
  const uint16_t highestOpenStage = in.U16();
  const uint64_t stagesDoneToday = in.U64();

  auto& state = Data::g_campaign;
  const bool isPlaying = g_pBattleLayer && g_pBattleLayer->isPlaying();
  const bool isNobleBattle = Data::g_BattleData.pveKind == Data::PVE_NOBLE_HOUSE;
  const bool countsAtOnce = state.iTempMingmenMaxID == 0;
  if (isPlaying && isNobleBattle && !countsAtOnce) {
    state.iTempMingmenMaxID = static_cast<int16_t>(highestOpenStage);
    state.iTempMingmenRecord = stagesDoneToday;
    return;
  }

  // After the last victory, the server sends one more than the number of stages.
  const int stages = tables().nobleBattleData.GetNobleBattleSize();
  if (highestOpenStage > stages) state.isPassNobleBattle = true;
  g_player.nobleProgress = static_cast<uint16_t>(std::min<int>(highestOpenStage, stages));
  g_player.nobleStages = stagesDoneToday;
  state.iTempMingmenMaxID = -1;
}

}  // namespace

void registerAdventures(MessageTable& table) {
  table.Register(1, Recv_NET_GS_ACTIVY_RESET);
  table.Register(2, Recv_NET_GS_TASK_SWEEP_START);
  table.Register(3, Recv_NET_GS_TASK_SWEEP_END);
  table.Register(4, Recv_NET_GS_TASK_TASKCLEARAWARD);
  table.Register(5, Recv_NET_GS_TASK_DREAMLANDPOWER);
}

void registerDreamlandRanks(MessageTable& table) {
  table.Register(7, Recv_NET_GS_RANK_DREAM_DATA);
  table.Register(8, Recv_NET_GS_RANK_DREAM_AWARD);
}

void registerHeraldry(MessageTable& table) {
  table.Register(1, Recv_NET_GS_Heraldry_Send);
  table.Register(2, Recv_NET_GS_Heraldry_Exchange);
}

void registerNobleHouses(MessageTable& table) {
  table.Register(47, Recv_NGL_MingmenInfo);
  table.Register(48, Recv_NGL_MingmenTask);
}

}  // namespace Halvorn::GameNet
