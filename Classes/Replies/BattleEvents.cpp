#include <vector>

#include "Classes/Base/Guide.h"
#include "Classes/Base/OpenScreens.h"
#include "Classes/Base/Tips.h"
#include "Classes/Core/Strings.h"
#include "Classes/Core/Sums.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/BossAttempts.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/Report.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Replies/Rewards.h"
#include "Classes/Replies/WorldBoss.h"
#include "Classes/Requests/Battle.h"
#include "Classes/UI/Battle/BattleRewards.h"
#include "Classes/UI/Campaign/DreamlandEndLayer.h"
#include "Classes/UI/Campaign/MissionSweep.h"
#include "Classes/UI/Campaign/SweepResult.h"
#include "Classes/UI/Events/BossDetailLayer.h"

// Results of battles that the client doesn't play back (sweeps, quick battles, attacks on the world boss), and
// additional messages about battles of the dreamland and the noble houses: a part of main id 8.
namespace Halvorn::GameNet {

using Data::g_player;

namespace {

// --- Sweeps of missions, quick battles, and idle battles ---

// Handles the reply to two requests with the same ids: one begins a sweep, the other one quick battles. Only the
// request for a sweep has a context.
void Recv_Net_GS_BATTLE_SWEEP_START(Net::Reader& in) {
  g_player.quickBattlesToday = static_cast<uint8_t>(in.U32());

  const auto* sweep = findRequestContext<BegunSweep>();
  const bool areQuickBattles = sweep == nullptr;
  if (sweep) beginSweep(*sweep);
  Data::g_campaign.isFromSweep = areQuickBattles;  // in spite of its name

  // The server's next message about a chapter names the chapter of the quick battles. This message must not count as
  // the confirmation of a chapter that the player has chosen, so the client stops waiting for a confirmation. It would
  // have arrived by now, because the server replies in order.
  Data::g_campaign.requestedIdleChapter = 0;
}

// Removes the keys of opened chests from the bag, because the server has used them up.
//
// Must be called after the result of the battles is shown. The result lists the new items, and some of the keys can be
// among them. If the last key of a pile is removed from the bag, it also disappears from this list.
void useKeys(const std::vector<_t_SOpenBoxInfo>& chests) {
  for (const _t_SOpenBoxInfo& chest : chests) {
    const SItemBaseData* usedKey = useKey(chest);
    if (usedKey) report("使用道具", {{"goodsName", usedKey->name}, {"number", "1"}});
  }
}

// Handles the report about battles that the player hasn't watched: a sweep, quick battles, or the idle battles during
// his absence. While the beginner's guide is shown, the client doesn't show this report.
void Recv_Net_GS_BATTLE_SWEEP_END(Net::Reader& in) {
  const auto award = in.Read<SweepAward>();
  const uint16_t chestCount = in.U16();
  const auto chests = in.Records<_t_SOpenBoxInfo>(chestCount);

  const auto* sweep = findRequestContext<EndedSweep>();
  if (sweep) endSweep(*sweep, static_cast<int>(award.battles));
  const bool isSweep = sweep != nullptr;
  if (!isGuideShown()) showIdleResult(award, chests, isSweep);

  useKeys(chests);

  // Later popups must not show the drops of these battles again.
  g_player.lastDrops.clear();
  g_player.rewardDrops.clear();
}

// --- Sweeps of bosses ---

SweepGain readGain(Net::Reader& in) {
  SweepGain gain;
  gain.experience = in.I32();
  gain.silver = in.I32();
  return gain;
}

// Stores how many tickets for bosses the player has left.
void setTickets(uint16_t ticketsLeft) {
  Data::CItem* tickets = g_player.GetItemById(kBossTicket);
  if (!tickets) return;
  tickets->inUse = false;  // their use is complete
  g_player.SetPile(tickets->uid, ticketsLeft);
}

// Handles the result of a sweep of a chapter's boss.
void Recv_NET_GS_BATTLE_BOSS_SWEEP(Net::Reader& in) {
  const SweepGain gain = readGain(in);
  const uint16_t chapter = in.U16();
  const auto payment = static_cast<BossPayment>(in.U16());
  const int32_t attempts = in.I32();  // attempts left, or attempts bought
  in.Skip(4);                         // unused

  switch (payment) {
    case BossPayment::Attempt:
      Data::setBossAttempts(attempts);
      break;
    case BossPayment::Purchase:
      g_player.bossAttemptsBought = static_cast<uint8_t>(attempts);
      break;
    case BossPayment::Ticket:
      setTickets(in.U16());
      break;
  }

  const uint16_t chestCount = in.U16();
  const auto chests = in.Records<_t_SOpenBoxInfo>(chestCount);
  const bool offersTreasureShop = in.U8() != 0;
  showBossSweep(chapter, gain, chests, offersTreasureShop);
  useKeys(chests);
}

// --- Sweeps of noble houses, trials and reincarnation stages ---
//
// The drops of these sweeps are in the bag already. The messages list them again for the popup with the result, which
// shows g_player.sweepDrops.

using Drop = _t_SMingmenDropItemInfo;

std::vector<Drop> readDrops(Net::Reader& in) {
  const uint16_t count = in.U16();
  return in.Records<Drop>(count);
}

// Handles the drops of a sweep of a noble house. The result follows in another message.
void Recv_NET_GS_MINGMEN_BATTLE_SWEEP_DROP(Net::Reader& in) {
  for (const Drop& drop : readDrops(in)) {
    const bool isInBag = g_player.GetItemById(drop.id) != nullptr;
    if (isInBag) g_player.sweepDrops.push_back(drop);
  }
}

// Handles the drops of a sweep of a trial: items, and heart methods, which don't go into the bag. The result follows in
// another message.
void Recv_NET_GS_SOULMAGIC_BATTLE_SWEEP_DROP(Net::Reader& in) {
  for (const Drop& drop : readDrops(in)) {
    const bool isInBag = g_player.GetItemById(drop.id) != nullptr;
    const bool isHeartMethod = tables().heartPracticeData.find(drop.id) != nullptr;
    if (isInBag || isHeartMethod) g_player.sweepDrops.push_back(drop);
  }
}

// Handles the result of a sweep of a reincarnation stage, together with the drops.
void Recv_NET_GS_YUAN_GOD_SWEEP_BATTLE_DROP(Net::Reader& in) {
  const uint16_t stage = in.U16();
  const SweepGain gain = readGain(in);
  for (const Drop& drop : readDrops(in)) {
    g_player.sweepDrops.push_back(drop);
  }
  showReincarnationSweep(stage, gain);
}

// Result of the sweep of a noble house or a trial.
struct StageSweep {
  uint16_t stage;
  SweepGain gain;
};

StageSweep readStageSweep(Net::Reader& in) {
  const uint8_t times = in.U8();
  const uint16_t stage = in.U16();
  SweepGain gain = readGain(in);
  gain.times = times;
  return {.stage = stage, .gain = gain};
}

// Handles the result of a sweep of a noble house.
void Recv_NET_GS_MINGMEN_BATTLE_SWEEP(Net::Reader& in) {
  const auto [stage, gain] = readStageSweep(in);

  // The next message contains the player's new progress (see Recv_NGL_MingmenTask in Adventures.cpp). It comes from
  // this sweep, so it counts at once, even while the client plays back a battle against a noble house.
  constexpr int16_t kNextProgressCountsAtOnce = 0;
  Data::g_campaign.iTempMingmenMaxID = kNextProgressCountsAtOnce;

  // After the sweep, the stage is closed until tomorrow. So if the queue contains a battle there, it can't take place.
  Data::g_battle.queue.withdraw(Data::NobleHouseBattle{stage});
  showNobleSweep(stage, gain);
}

// Handles the result of a sweep of a trial.
void Recv_NET_GS_SOULMAGIC_BATTLE_SWEEP(Net::Reader& in) {
  const StageSweep sweep = readStageSweep(in);
  showTrialSweep(findRequestContext<TrialSweep>(), sweep.gain);
}

// --- Stages of the dreamland and the noble houses ---

// Handles the next stage of the dreamland, for which the server offers three battles, and the player's soul points.
void Recv_NET_GS_DREAMLAND_BATTLE_PREVIEW(Net::Reader& in) {
  const auto offer = in.Read<_SDreamlandInfo>();
  const auto soulPoints = static_cast<uint16_t>(in.U32());
  const int32_t soulPointsOfRun = in.I32();

  // After a victory in the last stage, there is no next stage. The message then only contains the soul points of the
  // whole run, which the popup at the end of the run shows.
  const bool hasNextStage = offer.stage != 0;
  if (!hasNextStage) {
    if (auto* popup = findOpenScreen<DreamlandEndLayer>()) popup->showPoints(soulPointsOfRun);
    return;
  }

  const int soulPointsOfStage = soulPoints - static_cast<uint16_t>(g_player.dreamlandSoulPoints);
  auto& campaign = Data::g_campaign;
  campaign.dreamlandOffer = offer;
  campaign.iIncJingHunValue = soulPointsOfStage;
  campaign.iAllJingHunValue = soulPointsOfRun;
  g_player.dreamlandSoulPoints = soulPoints;
}

// Handles the reward for a stage that the player has just won: silver, and sometimes an object as an extra reward. Adds
// the object to the bag.
void receiveStageReward(Net::Reader& in) {
  const uint8_t dropKind = in.U8();  // a ThingKind, minus 1
  const uint16_t id = in.U16();
  const uint64_t uid = in.U64();
  g_player.stageSilver = in.I32();
  const bool hasExtraReward = id != 0 && uid != 0;
  if (!hasExtraReward) return;

  // Stores the extra reward for the end of the battle, which shows it.
  const _t_SDropItemInfo drop{.id = id, .count = 1, .kind = dropKind, .uid = uid};
  g_player.lastDrops = {drop};
  Data::g_battle.prize = {drop};

  Reward reward{};
  reward.kind = static_cast<uint8_t>(dropKind + 1);  // a ThingKind
  reward.id = id;
  reward.count = 1;
  reward.uid = uid;
  if (ThingKind::isObject(reward.kind)) addRewardByItemId(reward);
  showTipsInAdventureHub({dropLine(drop)});
}

// These two handlers receive the reward for a stage, one in the dreamland and the other in the noble houses.
void Recv_NET_GS_DREAMLAND_BATTLE_ENTER(Net::Reader& in) { receiveStageReward(in); }
void Recv_NET_GS_MINGMEN_BATTLE_ENTER(Net::Reader& in) { receiveStageReward(in); }

// --- The world boss ---

// Shows a tip with the points and the heraldry for the player's last attack, but only if he is looking at the world
// boss. The server can also attack for a player who is on another page, where these tips would disturb him.
void showAttackReward() {
  constexpr uint32_t kRealmPoints = 671, kHeraldry = 1833;
  const auto* bossScreen = findOpenScreen<CBossDetailLayer>();
  if (!bossScreen || !bossScreen->isShown()) return;
  ShowSystemTips(formatText("%s +%d　%s +%d", GameString(kRealmPoints), Data::g_events.BossMyRealm,
                            GameString(kHeraldry), Data::g_events.BossMyHeraldry));
}

// Handles the result of the player's attack on the world boss.
void Recv_NET_GS_BOSS_BATTLE_ENTER(Net::Reader& in) {
  auto& events = Data::g_events;
  events.BossMyDamage = in.I32();
  events.BossMyRealm = in.I32();
  events.BossMyHeraldry = in.I32();
  const bool isKilled = in.I32() != 0;
  events.BossMyRank = in.I32();

  addClamped(g_player.realmPoints, events.BossMyRealm);
  addClamped(g_player.heraldry, events.BossMyHeraldry);
  events.BossMySumDamage = clampedSum(events.BossMySumDamage, events.BossMyDamage);
  addClamped(events.BossMyBattleTimes, 1);
  const auto* config = tables().worldBossData.getWorldBossConfig();
  events.iBossBattleCountdown = config ? config->countdown : 0;

  showAttackReward();
  if (isKilled) onWorldBossKilled(g_player.name);
}

}  // namespace

void registerBattleEvents(MessageTable& table) {
  // Sub ids of requests whose replies have another sub id.
  constexpr uint8_t kNobleHouse = 14, kTrial = 17, kReincarnation = 20;

  table.Register(7, Recv_Net_GS_BATTLE_SWEEP_START);
  table.Register(8, Recv_Net_GS_BATTLE_SWEEP_END);
  table.Register(9, Recv_NET_GS_DREAMLAND_BATTLE_PREVIEW);
  table.Register(10, Recv_NET_GS_DREAMLAND_BATTLE_ENTER);
  table.Register(11, Recv_NET_GS_BOSS_BATTLE_ENTER);
  table.Register(13, Recv_NET_GS_BATTLE_BOSS_SWEEP);
  table.Register(14, Recv_NET_GS_MINGMEN_BATTLE_ENTER);
  table.Register(15, Recv_NET_GS_MINGMEN_BATTLE_SWEEP, {kNobleHouse});
  table.Register(16, Recv_NET_GS_MINGMEN_BATTLE_SWEEP_DROP);
  table.Register(18, Recv_NET_GS_SOULMAGIC_BATTLE_SWEEP, {kTrial});
  table.Register(19, Recv_NET_GS_SOULMAGIC_BATTLE_SWEEP_DROP);
  table.Register(21, Recv_NET_GS_YUAN_GOD_SWEEP_BATTLE_DROP, {kReincarnation});
}

}  // namespace Halvorn::GameNet
