/*
 * Keeps the state of the boss fight in g_events and sends the player's requests about it. A status
 * message brings the boss id and both countdowns, which TickBossTime then lowers between messages.
 * The other handlers change single parts of that state, and then refresh the screens or post a
 * notification for whoever listens.
 */
#include "Classes/GameLogic/Net/WorldBoss.h"

#include "Classes/Base/RootScene.h"
#include "Classes/Core/Logger.h"
#include "Classes/GameLogic/Net/Messages.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "engine/Director.h"

namespace Halvorn::GameNet {

using Data::g_events;

bool Send_NET_GS_Boss_Open_Status() { return g_events.canSycBossTime && Request(19, 3).Send(); }
bool requestBossRanking(Wait wait) { return Request(19, 2, 4).I32(g_events.iBossId).Send(wait); }
bool applyForBoss(bool applies) { return Request(19, 6, 1).U8(applies).Send(Wait::AfterSecond); }

// The new ranking arrives later, through Recv_NET_GS_Boss_Rank_Hurt.
void worldBossFell(const std::string& killer) {
  requestBossRanking();
  g_events.BossKillerName = killer;
  engine::director().notifications().post("bossFinished");
}

void TickBossTime(float dt) {
  g_events.sinceBossTick += dt;
  // Both countdowns share one timer, so the order matters: the first one that is running uses up
  // the second. With 2 and 30 seconds left, two ticks give 0 and 30, and only then does the 30
  // begin to fall.
  for (int32_t* countdown : {&g_events.iBossHuodongCountdown, &g_events.iBossBattleCountdown}) {
    if (*countdown <= 0 || g_events.sinceBossTick < 1) continue;
    --*countdown;
    g_events.sinceBossTick = 0;  // so the player's rest does not pass before the boss comes
  }
}

namespace {

void Recv_NET_GS_Boss_Battle_Hurt(Net::Reader& in) {
  const std::string name = in.Text(28);
  g_events.BossHurtName = name;
  g_events.BossDamage = in.I32();
  g_events.iBossRemainHp = in.I32();
  engine::director().notifications().post("updateBossHp");
  // The last byte says whether this blow was the final one; if so, the attacker is also the
  // killer.
  if (in.U8()) worldBossFell(name);
}

void Recv_NET_GS_Boss_Rank_Hurt(Net::Reader& in) {
  Logger::LogInfo("Recv_NET_GS_Boss_Rank_Hurt");
  // Two records always come first, without a count. The counted list of the best follows them, so
  // its entries start at index 2 of vBossRank.
  g_events.vBossRank = in.Records<_str_worldboss_info>(2);
  const auto best = in.Records<_str_worldboss_info>(in.U8());
  g_events.vBossRank.insert(g_events.vBossRank.end(), best.begin(), best.end());
  Game::g_RootScene->updateScreens();
  if (g_events.IsShowDamageRank) engine::director().notifications().post(kBossRanking);
}

void Recv_NET_GS_Boss_Open_Status(Net::Reader& in) {
  g_events.canSycBossTime = true;
  // The order of these pointers is the order of the values in the message; swapping two would
  // silently swap their contents.
  for (int32_t* value :
       {&g_events.iBossId, &g_events.iBossHuodongCountdown, &g_events.iBossRemainHp, &g_events.iBossBattleCountdown,
        &g_events.iBossInspireTimes, &g_events.BossMySumDamage, &g_events.BossMyBattleTimes})
    *value = in.I32();
  Logger::LogInfo("Recv_NET_GS_Boss_Open_Status %d, %d, %d, %d", g_events.iBossBattleCountdown,
                  g_events.iBossInspireTimes, g_events.BossMySumDamage, g_events.BossMyBattleTimes);
  Game::g_RootScene->updateScreens();
}

void Recv_NET_GS_Boss_Buy_CoolDown(Net::Reader& in) {
  in.Skip(4);
  // Zero means that nothing was bought, and the countdown goes on.
  if (in.I32() == 0) return;
  g_events.iBossBattleCountdown = 0;
  Game::g_RootScene->updateScreens();
}

void Recv_NET_GS_Boss_Buy_Inspire(Net::Reader& in) {
  in.Skip(4);
  if (in.I32() == 0) return;
  // The number in the reply is only tested and not stored, so the count is raised here.
  ++g_events.iBossInspireTimes;
  Game::g_RootScene->updateScreens();
  engine::director().notifications().post("inspireClose");
}

// The stored state comes from this reply alone; applyForBoss only sends the wish.
void Recv_NET_GS_Boss_Apply(Net::Reader& in) {
  Data::g_player.worldBossApplied = static_cast<uint8_t>(in.U32());
  Game::g_RootScene->updateScreens();
}

}  // namespace

void initialize_NMT_GS_WorldBoss(Area& area) {
  area.Register(1, Recv_NET_GS_Boss_Battle_Hurt);
  area.Register(2, Recv_NET_GS_Boss_Rank_Hurt);
  area.Register(3, Recv_NET_GS_Boss_Open_Status);
  area.Register(4, Recv_NET_GS_Boss_Buy_CoolDown);
  area.Register(5, Recv_NET_GS_Boss_Buy_Inspire);
  area.Register(6, Recv_NET_GS_Boss_Apply);
}

}  // namespace Halvorn::GameNet
