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

// Reports to the analytics service that the player attacks a boss. `id` is the id of the boss, or that of his stage or
// chapter.
void reportAttack(const char* event, int id) {
  analytics::reportEvent(event, {{"name", g_player.name}, {"bossId", formatText("%d", id)}});
}

// Returns how the player waits for the reply to a request for a stage. A sweep blocks touches until the reply arrives.
// A battle doesn't, because the battle page itself waits for the battle's record.
Wait waitForStage(uint16_t sweepFlag) { return sweepFlag ? Wait::SpinnerAtOnce : Wait::None; }

}  // namespace

// --- The story

bool Send_NET_GS_BATTLE_ENTER(uint16_t chapter, bool isBossBattle) {
  if (isBossBattle) analytics::reportMission(formatText("%d", chapter), analytics::Mission::Begun);
  return Request(8, Story, 6)
      .U16(chapter)
      .U16(isBossBattle)
      .U16(0)  // ignored by the test servers
      .Send();
}

bool Send_NET_GS_BATTLE_FLAG(uint8_t flags) { return Request(8, Settings, 1).U8(flags).Send(Wait::SpinnerAfterSecond); }

bool requestBossSweep(uint16_t chapter, BossPayment payment) {
  uint64_t paymentDetail = 0;  // its meaning depends on the payment
  switch (payment) {
    case BossPayment::Attempt:
      paymentDetail = static_cast<uint32_t>(g_player.bossAttempts);  // number of attempts left
      break;
    case BossPayment::Ticket: {
      const Data::CItem* tickets = g_player.GetItemById(kBossTicket);
      if (!tickets) return false;
      paymentDetail = tickets->uid;
      break;
    }
    case BossPayment::Purchase: {
      // The price depends on the number of today's purchases. By this number, the server can check that the player has
      // seen the current price. The protocol treats it as a signed byte.
      const auto purchasesToday = static_cast<int8_t>(g_player.bossAttemptsBought);
      paymentDetail = static_cast<uint64_t>(purchasesToday);
      break;
    }
  }
  return Request(8, SweepBoss, 12)
      .U16(chapter)
      .U16(static_cast<uint16_t>(payment))
      .U64(paymentDetail)
      .Send(Wait::SpinnerAfterSecond);
}

bool Send_Net_GS_BATTLE_SWEEP_END(uint16_t missionId, uint16_t battles) {
  const EndedSweep context{.mission = missionId, .battles = battles};
  g_player.lastDrops.clear();  // drops of an earlier battle
  return Request(8, EndSweep, 4).U16(missionId).U16(battles).Send(Wait::SpinnerAfterSecond, context);
}

// --- Stages

bool Send_NET_GS_MINGMEN_BATTLE_ENTER(uint16_t stage, uint16_t sweepFlag) {
  const auto* row = tables().nobleBattleData.GetNobleBattleById(stage);
  if (!row) return false;

  reportAttack("名门挑战", stage);
  g_player.lastDrops.clear();  // drops of an earlier battle
  return Request(8, NobleHouse, 6)
      .U16(stage)
      .U16(sweepFlag)
      .U16(static_cast<uint16_t>(row->missionId))  // ignored by the test servers
      .Send(waitForStage(sweepFlag));
}

bool Send_NET_GS_DEMONS_BATTLE_ENTER(uint16_t chapter, uint16_t stage, uint16_t sweepFlag) {
  const auto* row = tables().heartDemonsBattleData.getHeartDemonsBattleDataByType(chapter);
  if (!row || stage >= row->stages.size()) return false;

  reportAttack("心魔挑战", chapter);
  // The message numbers the stages of all chapters in one sequence. All chapters have the same number of stages.
  const size_t stagesOfFormerChapters = row->stages.size() * (chapter - 1u);
  const size_t stageNumber = stagesOfFormerChapters + stage + 1;

  std::any context;
  if (sweepFlag) context = TrialSweep{.chapter = chapter, .stage = stage};
  return Request(8, Trial, 8)
      .U16(static_cast<uint16_t>(stageNumber))
      .U16(sweepFlag)
      .U16(static_cast<uint16_t>(row->stages[stage].missionId))
      .U16(chapter)
      .Send(waitForStage(sweepFlag), context);
}

bool Send_NET_GS_REINCARNATION_BATTLE_ENTER(uint16_t stage, uint16_t sweepFlag) {
  const auto* row = tables().reincarnationGuanKaData.getReincarnationGuanKaConfigById(stage);
  if (!row) return false;

  reportAttack("转生关卡", stage);
  return Request(8, Reincarnation, 6)
      .U16(stage)
      .U16(sweepFlag)
      .U16(static_cast<uint16_t>(row->resetReward))  // ignored by the test servers
      .Send(waitForStage(sweepFlag));
}

// --- Other battles

bool Send_NET_GS_DREAMLAND_BATTLE_ENTER(uint16_t stage, uint16_t missionId) {
  const auto* row = tables().missionBaseDataList.GetMissionBaseByID(missionId);
  if (row) analytics::reportMission(row->name, analytics::Mission::Begun);

  g_player.lastDrops.clear();  // drops of an earlier battle
  return Request(8, Dreamland, 4).U16(stage).U16(missionId).Send(Wait::SpinnerAfterSecond);
}

bool Send_NET_GS_BOSS_BATTLE_ENTER(uint16_t bossId, uint16_t unknownValue) {
  reportAttack("BOSS战", bossId);
  return Request(8, WorldBoss, 6)
      .U16(bossId)
      .U16(0)  // ignored by the test servers
      .U16(unknownValue)
      .Send();
}

}  // namespace Halvorn::GameNet
