#include "Classes/Requests/Battle.h"

#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"
#include "sdk/Analytics.h"

namespace Halvorn::GameNet {

using Data::g_player;

namespace {

enum BattleRequest : uint8_t {
  Story = 1,
  EndSweep = 8,
  Dreamland = 10,
  WorldBoss = 11,
  Settings = 12,
  SweepBoss = 13,
  NobleHouse = 14,
  Trial = 17,
  Reincarnation = 20,
};

// Reports to the statistics that the player attacks a boss.
void reportChallenge(const char* event, int bossId) {
  analytics::event(event, {{"name", g_player.name}, {"bossId", formatText("%d", bossId)}});
}

// Battles don't block touches, because the battle page itself waits for them.
Wait waitForStage(uint16_t sweep) { return sweep ? Wait::SpinnerAtOnce : Wait::None; }

}  // namespace

// --- The story

bool Send_NET_GS_BATTLE_ENTER(uint16_t chapter, bool boss) {
  if (boss) analytics::mission(formatText("%d", chapter), analytics::Mission::Begun);
  return Request(8, Story, 6).U16(chapter).U16(boss).U16(0).Send();
}

bool Send_NET_GS_BATTLE_FLAG(uint8_t flags) { return Request(8, Settings, 1).U8(flags).Send(Wait::SpinnerAfterSecond); }

bool Send_NET_GS_BATTLE_BOSS_SWEEP(uint16_t chapter, BossPayment payment) {
  // The number of attempts left, the number of attempts bought today, or the unique id of the ticket. By the number of
  // purchases, the server checks that the player has seen the current price.
  uint64_t value = 0;
  switch (payment) {
    case BossPayment::Attempt:
      value = static_cast<uint32_t>(g_player.bossAttempts);
      break;
    case BossPayment::Purchase:
      value = static_cast<uint64_t>(static_cast<int8_t>(g_player.bossAttemptsBought));
      break;
    case BossPayment::Ticket: {
      const Data::CItem* ticket = g_player.GetItemById(kBossTicket);
      if (!ticket) return false;
      value = ticket->uid;
      break;
    }
  }
  return Request(8, SweepBoss, 12)
      .U16(chapter)
      .U16(static_cast<uint16_t>(payment))
      .U64(value)
      .Send(Wait::SpinnerAfterSecond);
}

bool Send_Net_GS_BATTLE_SWEEP_END(uint16_t mission, uint16_t battles) {
  const EndedSweep context{.mission = mission, .battles = battles};
  g_player.lastDrops.clear();
  return Request(8, EndSweep, 4).U16(mission).U16(battles).Send(Wait::SpinnerAfterSecond, context);
}

// --- Stages

bool Send_NET_GS_MINGMEN_BATTLE_ENTER(uint16_t stage, uint16_t sweep) {
  const auto* row = tables().nobleBattleData.GetNobleBattleById(stage);
  if (!row) return false;

  reportChallenge("名门挑战", stage);
  g_player.lastDrops.clear();
  return Request(8, NobleHouse, 6)
      .U16(stage)
      .U16(sweep)
      .U16(static_cast<uint16_t>(row->battle))
      .Send(waitForStage(sweep));
}

bool Send_NET_GS_DEMONS_BATTLE_ENTER(uint16_t chapter, uint16_t stage, uint16_t sweep) {
  const auto* row = tables().heartDemonsBattleData.getHeartDemonsBattleDataByType(chapter);
  if (!row || stage >= row->stages.size()) return false;

  reportChallenge("心魔挑战", chapter);
  // The server numbers the stages of all chapters from 1.
  const size_t stageNumber = row->stages.size() * (chapter - 1u) + stage + 1;
  std::any context;
  if (sweep) context = TrialSweep{.chapter = chapter, .stage = stage};
  return Request(8, Trial, 8)
      .U16(static_cast<uint16_t>(stageNumber))
      .U16(sweep)
      .U16(static_cast<uint16_t>(row->stages[stage].battle))
      .U16(chapter)
      .Send(waitForStage(sweep), context);
}

bool Send_NET_GS_REINCARNATION_BATTLE_ENTER(uint16_t stage, uint16_t sweep) {
  const auto* row = tables().reincarnationGuanKaData.getReincarnationGuanKaConfigById(stage);
  if (!row) return false;

  reportChallenge("转生关卡", stage);
  return Request(8, Reincarnation, 6)
      .U16(stage)
      .U16(sweep)
      .U16(static_cast<uint16_t>(row->resetRule))
      .Send(waitForStage(sweep));
}

// --- Other battles

bool Send_NET_GS_DREAMLAND_BATTLE_ENTER(uint16_t stage, uint16_t mission) {
  const auto* row = tables().missionBaseDataList.GetMissionBaseByID(mission);
  if (row) analytics::mission(row->name, analytics::Mission::Begun);

  g_player.lastDrops.clear();
  return Request(8, Dreamland, 4).U16(stage).U16(mission).Send(Wait::SpinnerAfterSecond);
}

bool Send_NET_GS_BOSS_BATTLE_ENTER(uint16_t boss, uint16_t value) {
  reportChallenge("BOSS战", boss);
  return Request(8, WorldBoss, 6).U16(boss).U16(0).U16(value).Send();
}

}  // namespace Halvorn::GameNet
