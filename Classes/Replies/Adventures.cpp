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

namespace Halvorn::GameNet {

using Data::EventDungeons;
using Data::g_player;

namespace {

namespace texts {
constexpr uint32_t rewarded = 497, unit = 56, noReward = 522;
constexpr uint32_t exchanged = 554, notExchanged = 553;
}  // namespace texts

void Recv_NET_GS_ACTIVY_RESET(Net::Reader& in) {
  const EventDungeons* dungeons = EventDungeons::of(in.U8());
  const uint16_t number = in.U16();
  if (dungeons && number > 0) dungeons->reset(number - 1u);
}

void Recv_NET_GS_TASK_SWEEP_START(Net::Reader&) {
  // Only its end brings anything, whoever still looks.
  if (const auto* sweep = findRequestContext<DungeonSweep>()) Send_NET_GS_TASK_SWEEP_END(*sweep);
}
void Recv_NET_GS_TASK_SWEEP_END(Net::Reader&) {
  auto* screen = findWaitingScreen<CLDLHSaoDangLayer>();
  screen ? screen->finish() : showRewardTips(g_player.rewardDrops);
}

void Recv_NET_GS_TASK_TASKCLEARAWARD(Net::Reader& in) {
  constexpr uint32_t kPoints = 10;
  if (in.U8() != 1) return;
  g_player.taskClear = static_cast<uint16_t>(g_player.taskClear + kPoints);
}

void Recv_NET_GS_TASK_DREAMLANDPOWER(Net::Reader& in) {
  const size_t power = in.U8();
  const uint8_t level = in.U8();
  if (power < g_player.dreamlandPowerLevels.size()) g_player.dreamlandPowerLevels[power] = level;
  g_player.dreamlandSoulPoints = static_cast<uint16_t>(in.U32());
}

void Recv_NET_GS_RANK_DREAM_DATA(Net::Reader& in) {
  const auto records = in.Records<_t_SDreamRankInfo>(in.U8());
  auto& ranks = Data::g_campaign.dreamlandRanks;
  if (findRequestContext<DreamlandRanks>()) ranks.clear();
  ranks.insert(ranks.end(), records.begin(), records.end());
}

void Recv_NET_GS_RANK_DREAM_AWARD(Net::Reader& in) {
  const int32_t amount = in.I32();
  if (amount < 1) return showTip(texts::noReward);
  ShowSystemTips(formatText("%s%d%s", GameString(texts::rewarded), amount, GameString(texts::unit)));
  g_player.dreamlandRankAward = 1;
}

void Recv_NET_GS_Heraldry_Send(Net::Reader& in) {
  for (uint8_t& count : Data::g_campaign.heraldryExchanges) {
    count = in.U8();
  }
}

void Recv_NET_GS_Heraldry_Exchange(Net::Reader& in) {
  if (in.U8() == 0) return showTip(texts::notExchanged);
  if (const auto* exchange = findRequestContext<HeraldryExchange>()) {
    const auto [goods, count] = *exchange;
    auto& exchanges = Data::g_campaign.heraldryExchanges;
    if (goods < exchanges.size()) exchanges[goods] = static_cast<uint8_t>(exchanges[goods] + count);
    if (const auto* row = tables().heraldryExchangeData.getHeraldryExchangeData(goods)) {
      g_player.heraldry -= std::min(g_player.heraldry, static_cast<uint32_t>(row->price * count));
    }
  }
  showTip(texts::exchanged);
  if (auto* popup = findWaitingScreen<CHDExchangeQuantityLayer>()) popup->removeFromParent();
  if (auto* shop = findOpenScreen<CHDExchangeLayer>()) shop->heraldryExchangeSuccess();
}

// --- The noble houses ---

void Recv_NGL_MingmenInfo(Net::Reader& in) {
  constexpr size_t kRecord = sizeof(uint16_t) + sizeof(NobleStageFirstWinner);
  for (int left = in.U16(); left > 0 && in.Left() >= kRecord; --left) {
    const uint16_t stage = in.U16();
    g_player.nobleFirstWins[stage] = in.Read<NobleStageFirstWinner>();
  }
}

// What a battle has changed shows when that is over; see the battle's end. A new day shows at once.
void Recv_NGL_MingmenTask(Net::Reader& in) {
  const uint16_t highest = in.U16();
  const uint64_t stages = in.U64();
  auto& state = Data::g_campaign;
  const bool isFighting =
      g_pBattleLayer && g_pBattleLayer->isPlaying() && Data::g_BattleData.pveKind == Data::PVE_NOBLE_HOUSE;
  if (isFighting && state.iTempMingmenMaxID != 0) {
    state.iTempMingmenMaxID = static_cast<int16_t>(highest);
    state.iTempMingmenRecord = stages;
    return;
  }
  const int rows = tables().nobleBattleData.GetNobleBattleSize();
  if (highest > rows) state.isPassNobleBattle = true;
  g_player.nobleProgress = static_cast<uint16_t>(std::min<int>(highest, rows));
  g_player.nobleStages = stages;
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
