#include "Classes/Replies/WorldBoss.h"

#include "Classes/Base/OpenScreens.h"
#include "Classes/Core/Logger.h"
#include "Classes/Core/Sums.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/Replies/AwaitedScreens.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Requests/WorldBoss.h"
#include "Classes/UI/Events/BossDetailLayer.h"
#include "Classes/UI/Events/BossPage.h"

namespace Halvorn::GameNet {

using Data::g_events;

void onWorldBossKilled(const std::string& killer) {
  requestBossRanking();
  g_events.BossKillerName = killer;
  if (auto* page = findOpenScreen<CBossDetailLayer>()) page->bossFinished();
}

namespace {

void Recv_NET_GS_Boss_Battle_Hurt(Net::Reader& in) {
  const std::string name = in.UnterminatedText(28);
  g_events.BossHurtName = name;
  g_events.BossDamage = in.I32();
  g_events.iBossRemainHp = in.I32();
  if (auto* page = findOpenScreen<CBossDetailLayer>()) page->updateHp();
  if (in.U8()) onWorldBossKilled(name);
}

void Recv_NET_GS_Boss_Rank_Hurt(Net::Reader& in) {
  Logger::LogInfo("Recv_NET_GS_Boss_Rank_Hurt");
  g_events.vBossRank = in.Records<_str_worldboss_info>(2);
  // Others may have done more since the player's last strike.
  if (g_events.vBossRank.size() == 2) g_events.BossMyRank = static_cast<int32_t>(g_events.vBossRank[1].rank);
  const auto best = in.Records<_str_worldboss_info>(in.U8());
  g_events.vBossRank.insert(g_events.vBossRank.end(), best.begin(), best.end());
  if (isReplyLate()) g_events.IsShowDamageRank = false;
  if (g_events.IsShowDamageRank) showBossRanking();
}

void Recv_NET_GS_Boss_Open_Status(Net::Reader& in) {
  g_events.canSycBossTime = true;
  for (int32_t* value :
       {&g_events.iBossId, &g_events.iBossHuodongCountdown, &g_events.iBossRemainHp, &g_events.iBossBattleCountdown,
        &g_events.iBossInspireTimes, &g_events.BossMySumDamage, &g_events.BossMyBattleTimes}) {
    *value = in.I32();
  }
  if (g_events.BossMyBattleTimes == 0) g_events.BossMyRank = 0;  // it was about the last boss
  Logger::LogInfo("Recv_NET_GS_Boss_Open_Status %d, %d, %d, %d", g_events.iBossBattleCountdown,
                  g_events.iBossInspireTimes, g_events.BossMySumDamage, g_events.BossMyBattleTimes);
}

void Recv_NET_GS_Boss_Buy_CoolDown(Net::Reader& in) {
  in.Skip(4);
  if (in.I32() == 0) return;
  g_events.iBossBattleCountdown = 0;
}

void Recv_NET_GS_Boss_Buy_Inspire(Net::Reader& in) {
  in.Skip(4);
  if (in.I32() == 0) return;
  addClamped(g_events.iBossInspireTimes, 1);
  if (auto* page = findWaitingScreen<CBossDetailLayer>()) page->inspireClose();
}

void Recv_NET_GS_Boss_Apply(Net::Reader& in) { Data::g_player.isWorldBossAutomatic = static_cast<uint8_t>(in.U32()); }

}  // namespace

void initialize_NMT_GS_WorldBoss(MessageTable& table) {
  table.Register(1, Recv_NET_GS_Boss_Battle_Hurt);
  table.Register(2, Recv_NET_GS_Boss_Rank_Hurt);
  table.Register(3, Recv_NET_GS_Boss_Open_Status);
  table.Register(4, Recv_NET_GS_Boss_Buy_CoolDown);
  table.Register(5, Recv_NET_GS_Boss_Buy_Inspire);
  table.Register(6, Recv_NET_GS_Boss_Apply);
}

}  // namespace Halvorn::GameNet
