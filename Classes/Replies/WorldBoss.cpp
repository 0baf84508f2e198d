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

// Messages about the world boss, whom all players of a server attack together: main id 19. The reply to the player's
// own attack has main id 8, see BattleEvents.cpp.
namespace Halvorn::GameNet {

using Data::g_events;

void onWorldBossKilled(const std::string& killerName) {
  requestBossRanking();
  g_events.BossKillerName = killerName;
  if (auto* screen = findOpenScreen<CBossDetailLayer>()) screen->bossFinished();
}

namespace {

// Handles the message about an attack on the boss, which the server sends to all players.
void Recv_NET_GS_Boss_Battle_Hurt(Net::Reader& in) {
  constexpr size_t kNameField = 28;  // bytes
  const std::string attackerName = in.UnterminatedText(kNameField);
  g_events.BossHurtName = attackerName;
  g_events.BossDamage = in.I32();
  g_events.iBossRemainHp = in.I32();
  if (auto* screen = findOpenScreen<CBossDetailLayer>()) screen->updateHp();

  const bool wasKilled = in.U8() != 0;
  if (wasKilled) onWorldBossKilled(attackerName);
}

// Handles the ranking of the attackers. It begins with the records of the boss's killer and of the signed-in player.
// The best players follow.
void Recv_NET_GS_Boss_Rank_Hurt(Net::Reader& in) {
  constexpr size_t kFirstRecords = 2;
  constexpr size_t kOwnRecord = 1;  // index
  Logger::LogInfo("Recv_NET_GS_Boss_Rank_Hurt");
  auto& ranking = g_events.vBossRank;
  ranking = in.Records<_str_worldboss_info>(kFirstRecords);

  // The player's rank may have changed since his last attack.
  if (ranking.size() == kFirstRecords) g_events.BossMyRank = static_cast<int32_t>(ranking[kOwnRecord].rank);

  const uint8_t bestCount = in.U8();
  const auto bestPlayers = in.Records<_str_worldboss_info>(bestCount);
  ranking.insert(ranking.end(), bestPlayers.begin(), bestPlayers.end());

  // IsShowDamageRank is true if the player has asked for the ranking, which then opens. If he has stopped waiting for
  // it, the flag is reset, so that a later ranking doesn't open either.
  if (isReplyLate()) g_events.IsShowDamageRank = false;
  if (g_events.IsShowDamageRank) showBossRanking();
}

// Handles the state of the boss, and of the player's fight against him.
void Recv_NET_GS_Boss_Open_Status(Net::Reader& in) {
  g_events.canSycBossTime = true;  // allows requests for this state
  g_events.iBossId = in.I32();
  g_events.iBossHuodongCountdown = in.I32();  // seconds until the boss appears
  g_events.iBossRemainHp = in.I32();
  g_events.iBossBattleCountdown = in.I32();  // seconds until the player's next attack
  g_events.iBossInspireTimes = in.I32();     // damage bonuses that the player has bought
  g_events.BossMySumDamage = in.I32();
  g_events.BossMyBattleTimes = in.I32();  // number of the player's attacks

  // Before the player's first attack on this boss, BossMyRank still has his rank against the previous boss.
  if (g_events.BossMyBattleTimes == 0) g_events.BossMyRank = 0;
  Logger::LogInfo("Recv_NET_GS_Boss_Open_Status %d, %d, %d, %d", g_events.iBossBattleCountdown,
                  g_events.iBossInspireTimes, g_events.BossMySumDamage, g_events.BossMyBattleTimes);
}

// Handles the reply after the player has paid to attack again at once.
void Recv_NET_GS_Boss_Buy_CoolDown(Net::Reader& in) {
  in.Skip(4);  // unused
  const bool isBought = in.I32() != 0;
  if (isBought) g_events.iBossBattleCountdown = 0;
}

// Handles the reply after the player has paid for an inspiration, which increases his damage.
void Recv_NET_GS_Boss_Buy_Inspire(Net::Reader& in) {
  in.Skip(4);  // unused
  const bool isBought = in.I32() != 0;
  if (!isBought) return;
  addClamped(g_events.iBossInspireTimes, 1);
  if (auto* screen = findWaitingScreen<CBossDetailLayer>()) screen->inspireClose();  // plays an effect
}

// Handles the reply after the player has switched automatic attacks on or off. The reply contains the new state.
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
