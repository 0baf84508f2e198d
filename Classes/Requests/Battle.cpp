#include "Classes/Requests/Battle.h"

#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"
#include "sdk/Analytics.h"

namespace Halvorn::GameNet {

using Data::g_player;

void reportChallenge(const char* event, int id) {
  analytics::event(event, {{"name", g_player.name}, {"bossId", formatText("%d", id)}});
}

bool Send_NET_GS_BATTLE_ENTER(uint16_t chapter, bool boss) {
  if (boss) analytics::mission(formatText("%d", chapter), analytics::Mission::Begun);
  return Request(8, 1, 6).U16(chapter).U16(boss).U16(0).Send();
}

bool Send_NET_GS_BATTLE_FLAG(uint8_t flags) { return Request(8, 12, 1).U8(flags).Send(Wait::SpinnerAfterSecond); }

bool Send_NET_GS_MINGMEN_BATTLE_ENTER(uint16_t stage, uint16_t sweep) {
  const auto* row = tables().nobleBattleData.GetNobleBattleById(stage);
  if (!row) return false;
  reportChallenge("名门挑战", stage);
  g_player.lastDrops.clear();
  return Request(8, 14, 6)
      .U16(stage)
      .U16(sweep)
      .U16(static_cast<uint16_t>(row->battle))
      .Send(sweep ? Wait::SpinnerAtOnce : Wait::None);
}

bool Send_NET_GS_DEMONS_BATTLE_ENTER(uint16_t chapter, uint16_t stage, uint16_t sweep) {
  const auto* row = tables().heartDemonsBattleData.getHeartDemonsBattleDataByType(chapter);
  if (!row || stage >= row->stages.size()) return false;
  reportChallenge("心魔挑战", chapter);
  return Request(8, 17, 8)
      .U16(static_cast<uint16_t>(row->stages.size() * (chapter - 1u) + stage + 1))
      .U16(sweep)
      .U16(static_cast<uint16_t>(row->stages[stage].battle))
      .U16(chapter)
      .Send(sweep ? Wait::SpinnerAtOnce : Wait::None, sweep ? std::any(TrialSweep{chapter, stage}) : std::any());
}

bool Send_NET_GS_REINCARNATION_BATTLE_ENTER(uint16_t stage, uint16_t sweep) {
  const auto* row = tables().reincarnationGuanKaData.getReincarnationGuanKaConfigById(stage);
  if (!row) return false;
  reportChallenge("转生关卡", stage);
  return Request(8, 20, 6)
      .U16(stage)
      .U16(sweep)
      .U16(static_cast<uint16_t>(row->resetRule))
      .Send(sweep ? Wait::SpinnerAtOnce : Wait::None);
}

bool Send_Net_GS_BATTLE_SWEEP_END(uint16_t mission, uint16_t battles) {
  g_player.lastDrops.clear();
  return Request(8, 8, 4).U16(mission).U16(battles).Send(Wait::SpinnerAfterSecond, EndedSweep{mission, battles});
}

bool Send_NET_GS_BATTLE_BOSS_SWEEP(uint16_t chapter, BossPayment payment) {
  uint64_t value = 0;  // what pays, as the player has it now
  if (payment == BossPayment::Attempt) value = static_cast<uint32_t>(g_player.bossAttempts);
  if (payment == BossPayment::Purchase) value = static_cast<uint64_t>(static_cast<int8_t>(g_player.bossAttemptsBought));
  if (payment == BossPayment::Ticket) {
    const Data::CItem* ticket = g_player.GetItemById(kBossTicket);
    if (!ticket) return false;
    value = ticket->uid;
  }
  return Request(8, 13, 12).U16(chapter).U16(static_cast<uint16_t>(payment)).U64(value).Send(Wait::SpinnerAfterSecond);
}

bool Send_NET_GS_DREAMLAND_BATTLE_ENTER(uint16_t stage, uint16_t mission) {
  const auto* row = tables().missionBaseDataList.GetMissionBaseByID(mission);
  if (row) analytics::mission(row->name, analytics::Mission::Begun);
  g_player.lastDrops.clear();
  return Request(8, 10, 4).U16(stage).U16(mission).Send(Wait::SpinnerAfterSecond);
}

bool Send_NET_GS_BOSS_BATTLE_ENTER(uint16_t boss, uint16_t value) {
  reportChallenge("BOSS战", boss);
  return Request(8, 11, 6).U16(boss).U16(0).U16(value).Send();
}

}  // namespace Halvorn::GameNet
