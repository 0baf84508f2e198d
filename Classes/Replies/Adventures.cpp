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

// Replies of the adventure hub (event dungeons, dreamland and heraldry exchange) and of the noble houses. The results
// of their battles and of most sweeps are in Battle.cpp and BattleEvents.cpp.
namespace Halvorn::GameNet {

using Data::EventDungeons;
using Data::g_player;

namespace {

// --- Event dungeons: the rush river and the valley ---

// Handles the reset of a dungeon, which the player has paid for.
void Recv_NET_GS_ACTIVY_RESET(Net::Reader& in) {
  const uint8_t pveKind = in.U8();
  const uint16_t dungeonNumber = in.U16();  // dungeons are counted from 1

  const EventDungeons* dungeons = EventDungeons::of(pveKind);
  if (dungeons && dungeonNumber > 0) dungeons->reset(dungeonNumber - 1u);
}

// Handles the server's permission for a sweep, and requests the rewards. The client does this even if the player has
// stopped waiting, because otherwise he wouldn't get them.
void Recv_NET_GS_TASK_SWEEP_START(Net::Reader&) {
  if (const auto* sweep = findRequestContext<DungeonSweep>()) Send_NET_GS_TASK_SWEEP_END(*sweep);
}

// Handles the end of a sweep. The rewards have arrived before this reply.
void Recv_NET_GS_TASK_SWEEP_END(Net::Reader&) {
  if (auto* popup = findWaitingScreen<CLDLHSaoDangLayer>()) {
    popup->showRewards();
  } else {
    showRewardTips(g_player.rewardDrops);
  }
}

// Handles the reply after the player has claimed the reward for a cleared chapter.
void Recv_NET_GS_TASK_TASKCLEARAWARD(Net::Reader& in) {
  constexpr uint32_t kPointsPerChapter = 10;
  const bool isClaimed = in.U8() == 1;
  if (isClaimed) g_player.chapterClearPoints = static_cast<uint16_t>(g_player.chapterClearPoints + kPointsPerChapter);
}

// --- The dreamland ---

// Handles the reply after the player has raised the level of a power for soul points.
void Recv_NET_GS_TASK_DREAMLANDPOWER(Net::Reader& in) {
  const size_t powerIndex = in.U8();
  const uint8_t level = in.U8();
  const uint32_t soulPointsLeft = in.U32();

  if (powerIndex < g_player.dreamlandPowerLevels.size()) g_player.dreamlandPowerLevels[powerIndex] = level;
  g_player.dreamlandSoulPoints = static_cast<uint16_t>(soulPointsLeft);
}

// Handles the dreamland's ranking, which arrives in one message or several. The first message replaces the old ranking.
// Only the first message has a request context, because it counts as the reply to the request.
void Recv_NET_GS_RANK_DREAM_DATA(Net::Reader& in) {
  const uint8_t count = in.U8();
  const auto players = in.Records<_t_SDreamRankInfo>(count);

  auto& ranking = Data::g_campaign.dreamlandRanks;
  const bool isFirstMessage = findRequestContext<DreamlandRanks>() != nullptr;
  if (isFirstMessage) ranking.clear();
  ranking.insert(ranking.end(), players.begin(), players.end());
}

// Handles the reply after the player has claimed ingots for his best run. He gets none if he hasn't come further since
// he last claimed them.
void Recv_NET_GS_RANK_DREAM_AWARD(Net::Reader& in) {
  constexpr uint32_t kReceivedText = 497, kIngotsText = 56, kNoRewardText = 522;
  const int32_t ingots = in.I32();
  if (ingots < 1) return showTip(kNoRewardText);

  ShowSystemTips(formatText("%s%d%s", GameString(kReceivedText), ingots, GameString(kIngotsText)));
  g_player.isDreamlandRewardClaimed = 1;
}

// --- The heraldry exchange ---

// Handles the numbers of the player's heraldry exchanges. The message contains one number for each of the goods.
void Recv_NET_GS_Heraldry_Send(Net::Reader& in) {
  for (uint8_t& exchanges : Data::g_campaign.heraldryExchanges) {
    exchanges = in.U8();
  }
}

// Adds an exchange to those that the player has made, and subtracts its price from his heraldry. The client computes
// both numbers itself, because the reply contains neither.
void applyExchange(const RequestedHeraldryExchange& exchange) {
  auto& exchanges = Data::g_campaign.heraldryExchanges;
  if (exchange.goods < exchanges.size()) {
    exchanges[exchange.goods] = static_cast<uint8_t>(exchanges[exchange.goods] + exchange.count);
  }

  const auto* row = tables().heraldryExchangeData.getHeraldryExchangeData(exchange.goods);
  if (!row) return;
  const auto price = static_cast<uint32_t>(row->price * exchange.count);
  g_player.heraldry -= std::min(g_player.heraldry, price);
}

// Handles the reply after the player has tried to exchange heraldry for goods.
void Recv_NET_GS_Heraldry_Exchange(Net::Reader& in) {
  constexpr uint32_t kExchangedText = 554, kNotExchangedText = 553;
  const bool isExchanged = in.U8() != 0;
  if (!isExchanged) return showTip(kNotExchangedText);

  if (const auto* exchange = findRequestContext<RequestedHeraldryExchange>()) applyExchange(*exchange);
  showTip(kExchangedText);
  if (auto* popup = findWaitingScreen<CHDExchangeQuantityLayer>()) popup->removeFromParent();
  if (auto* shop = findOpenScreen<CHDExchangeLayer>()) shop->heraldryExchangeSuccess();
}

// --- The noble houses ---

// Handles the list of the players who were the first to win each stage.
void Recv_NGL_MingmenInfo(Net::Reader& in) {
  constexpr size_t kRecordSize = sizeof(uint16_t) + sizeof(NobleStageFirstWinner);
  const uint16_t stageCount = in.U16();
  for (int i = 0; i < stageCount && in.BytesLeft() >= kRecordSize; ++i) {
    const uint16_t stage = in.U16();
    g_player.nobleFirstWins[stage] = in.Read<NobleStageFirstWinner>();
  }
}

// Returns whether the player's new progress would reveal the result of the battle that the client is playing back.
bool wouldProgressRevealResult() {
  const bool isPlaying = g_pBattleLayer && g_pBattleLayer->isPlaying();
  const bool isNobleBattle = Data::g_BattleData.pveKind == Data::PVE_NOBLE_HOUSE;

  // After a login or a sweep, iTempMingmenMaxID is 0. The next progress then comes from the login or the sweep, and not
  // from the battle that is played back.
  constexpr int16_t kNextProgressCountsAtOnce = 0;
  const bool countsAtOnce = Data::g_campaign.iTempMingmenMaxID == kNextProgressCountsAtOnce;
  return isPlaying && isNobleBattle && !countsAtOnce;
}

// Handles the player's progress. The server sends it with each login and each new day, after each sweep, and as soon as
// it has decided a battle.
//
// The player must not see the progress from a battle before the end of the playback. Until then, the client stores the
// progress in g_campaign. The end of the battle applies it.
void Recv_NGL_MingmenTask(Net::Reader& in) {
  const uint16_t highestOpenStage = in.U16();
  const uint64_t stagesDoneToday = in.U64();

  auto& campaign = Data::g_campaign;
  if (wouldProgressRevealResult()) {
    campaign.iTempMingmenMaxID = static_cast<int16_t>(highestOpenStage);
    campaign.iTempMingmenRecord = stagesDoneToday;
    return;
  }

  // After a victory in the last stage, the server sends one more than the number of stages.
  const int stageCount = tables().nobleBattleData.GetNobleBattleSize();
  if (highestOpenStage > stageCount) campaign.isPassNobleBattle = true;
  g_player.highestOpenNobleStage = static_cast<uint16_t>(std::min<int>(highestOpenStage, stageCount));
  g_player.nobleStagesDoneToday = stagesDoneToday;

  constexpr int16_t kNoStoredProgress = -1;
  campaign.iTempMingmenMaxID = kNoStoredProgress;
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
