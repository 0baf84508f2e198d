// Battles that are told by their result alone: sweeps, the dreamland, the noble houses and the world boss.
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
#include "Classes/UI/Campaign/SaoDangLayer.h"
#include "Classes/UI/Campaign/SweepResult.h"
#include "Classes/UI/Events/BossDetailLayer.h"

namespace Halvorn::GameNet {

using Data::g_player;

namespace {

// --- Sweeps ---

void Recv_Net_GS_BATTLE_SWEEP_START(Net::Reader& in) {
  g_player.quickBattlesBought = static_cast<uint8_t>(in.U32());
  const auto* begun = findRequestContext<BegunSweep>();
  if (begun) beginSweep(*begun);
  Data::g_campaign.isFromSweep = !begun;
  // The report of quick battles names their chapter. An answer to who has chosen it would have come before.
  Data::g_campaign.requestedIdleChapter = 0;
}

// They have taken their keys, whether somebody sees them or not. The report counts what was found before that.
void takeKeys(const std::vector<_t_SOpenBoxInfo>& chests) {
  for (const _t_SOpenBoxInfo& chest : chests) {
    if (const SItemBaseData* key = useKey(chest)) report("使用道具", {{"goodsName", key->name}, {"number", "1"}});
  }
}

void Recv_Net_GS_BATTLE_SWEEP_END(Net::Reader& in) {
  const auto award = in.Read<SweepAward>();
  const auto chests = in.Records<_t_SOpenBoxInfo>(in.U16());
  const auto* ended = findRequestContext<EndedSweep>();
  if (ended) endSweep(*ended, static_cast<int>(award.battles));
  if (!isGuideShown()) showIdleResult(award, chests, ended != nullptr);
  takeKeys(chests);
  g_player.lastDrops.clear();
  g_player.rewardDrops.clear();
}

SweepGain readGain(Net::Reader& in) {
  const int experience = in.I32();
  return {.experience = experience, .silver = in.I32()};
}

void Recv_NET_GS_BATTLE_BOSS_SWEEP(Net::Reader& in) {
  const SweepGain gain = readGain(in);
  const uint16_t chapter = in.U16();
  const auto payment = static_cast<BossPayment>(in.U16());
  const int32_t value = in.I32();
  in.Skip(4);
  if (payment == BossPayment::Attempt) Data::setBossAttempts(value);
  if (payment == BossPayment::Purchase) g_player.bossAttemptsBought = static_cast<uint8_t>(value);
  if (payment == BossPayment::Ticket) {
    const uint16_t left = in.U16();
    if (Data::CItem* tickets = g_player.GetItemById(kBossTicket)) {
      tickets->inUse = false;
      g_player.SetPile(tickets->uid, left);
    }
  }
  const auto chests = in.Records<_t_SOpenBoxInfo>(in.U16());
  showBossSweep(chapter, gain, chests, in.U8() != 0);
  takeKeys(chests);
}

using Drop = _t_SMingmenDropItemInfo;

// The drops come before the result that shows them.
void Recv_NET_GS_MINGMEN_BATTLE_SWEEP_DROP(Net::Reader& in) {
  for (const Drop& drop : in.Records<Drop>(in.U16())) {
    if (g_player.GetItemById(drop.id)) g_player.sweepDrops.push_back(drop);
  }
}
void Recv_NET_GS_SOULMAGIC_BATTLE_SWEEP_DROP(Net::Reader& in) {
  const auto& heartPractice = tables().heartPracticeData;
  for (const Drop& drop : in.Records<Drop>(in.U16())) {
    if (g_player.GetItemById(drop.id) || heartPractice.find(drop.id)) g_player.sweepDrops.push_back(drop);
  }
}
void Recv_NET_GS_YUAN_GOD_SWEEP_BATTLE_DROP(Net::Reader& in) {
  const uint16_t stage = in.U16();
  const SweepGain gain = readGain(in);
  for (const Drop& drop : in.Records<Drop>(in.U16())) {
    g_player.sweepDrops.push_back(drop);
  }
  showReincarnationSweep(stage, gain);
}

// How often it was swept, and what for.
struct StageSweep {
  uint16_t stage;
  SweepGain gain;
};
StageSweep readStageSweep(Net::Reader& in) {
  const uint8_t times = in.U8();
  StageSweep sweep{.stage = in.U16(), .gain = readGain(in)};
  sweep.gain.times = times;
  return sweep;
}

void Recv_NET_GS_MINGMEN_BATTLE_SWEEP(Net::Reader& in) {
  const StageSweep sweep = readStageSweep(in);
  Data::g_campaign.iTempMingmenMaxID = 0;  // no battle is played, so the progress counts at once
  Data::g_battle.queue.withdraw(Data::NobleHouseBattle{sweep.stage});  // who was swept can't be fought today
  showNobleSweep(sweep.stage, sweep.gain);
}
void Recv_NET_GS_SOULMAGIC_BATTLE_SWEEP(Net::Reader& in) {
  showTrialSweep(findRequestContext<TrialSweep>(), readStageSweep(in).gain);
}

// --- The dreamland and the noble houses ---

void Recv_NET_GS_DREAMLAND_BATTLE_PREVIEW(Net::Reader& in) {
  const auto offer = in.Read<_SDreamlandInfo>();
  const auto power = static_cast<uint16_t>(in.U32());
  if (offer.stage == 0) {  // nothing comes after the last stage but its points
    if (auto* end = findOpenScreen<DreamlandEndLayer>()) end->showPoints(in.I32());
    return;
  }
  Data::g_campaign.dreamlandOffer = offer;
  Data::g_campaign.iIncJingHunValue = power - static_cast<uint16_t>(g_player.dreamlandSoulPoints);
  g_player.dreamlandSoulPoints = power;
  Data::g_campaign.iAllJingHunValue = in.I32();
}

// What the stage that was just won has dropped.
void Recv_NET_GS_DREAMLAND_BATTLE_ENTER(Net::Reader& in) {
  const uint8_t kind = in.U8();
  const uint16_t id = in.U16();
  const uint64_t uid = in.U64();
  g_player.stageSilver = in.I32();
  if (id == 0 || uid == 0) return;
  g_player.lastDrops = {{.id = id, .count = 1, .kind = kind, .uid = uid}};
  constexpr uint8_t kHero = 3;
  Data::g_battle.prize = g_player.lastDrops;
  if (kind <= kHero) addPurchase({{.kind = static_cast<uint8_t>(kind + 1), .id = id, .count = 1, .uid = uid}});
  showLogLinesAsTips({dropLine(g_player.lastDrops.front())});
}

void Recv_NET_GS_MINGMEN_BATTLE_ENTER(Net::Reader& in) { Recv_NET_GS_DREAMLAND_BATTLE_ENTER(in); }

// --- The world boss ---

// Whoever has signed up strikes behind other pages, too, where he would only be disturbed.
void tellPay() {
  constexpr uint32_t kRealmPoints = 671, kHeraldry = 1833;
  const auto* fight = findOpenScreen<CBossDetailLayer>();
  if (!fight || !fight->isShown()) return;
  ShowSystemTips(formatText("%s +%d　%s +%d", GameString(kRealmPoints), Data::g_events.BossMyRealm,
                            GameString(kHeraldry), Data::g_events.BossMyHeraldry));
}

void Recv_NET_GS_BOSS_BATTLE_ENTER(Net::Reader& in) {
  Data::g_events.BossMyDamage = in.I32();
  Data::g_events.BossMyRealm = in.I32();
  Data::g_events.BossMyHeraldry = in.I32();
  const bool finished = in.I32() != 0;
  Data::g_events.BossMyRank = in.I32();
  addClamped(g_player.realmPoints, Data::g_events.BossMyRealm);
  addClamped(g_player.heraldry, Data::g_events.BossMyHeraldry);
  Data::g_events.BossMySumDamage = changed(Data::g_events.BossMySumDamage, Data::g_events.BossMyDamage);
  addClamped(Data::g_events.BossMyBattleTimes, 1);
  const auto* rules = tables().worldBossData.getWorldBossConfig();
  Data::g_events.iBossBattleCountdown = rules ? rules->countdown : 0;
  tellPay();
  if (finished) worldBossFell(g_player.name);
}

}  // namespace

void registerBattleEvents(MessageTable& table) {
  table.Register(7, Recv_Net_GS_BATTLE_SWEEP_START);
  table.Register(8, Recv_Net_GS_BATTLE_SWEEP_END);
  table.Register(9, Recv_NET_GS_DREAMLAND_BATTLE_PREVIEW);
  table.Register(10, Recv_NET_GS_DREAMLAND_BATTLE_ENTER);
  table.Register(11, Recv_NET_GS_BOSS_BATTLE_ENTER);
  table.Register(13, Recv_NET_GS_BATTLE_BOSS_SWEEP);
  table.Register(14, Recv_NET_GS_MINGMEN_BATTLE_ENTER);
  table.Register(15, Recv_NET_GS_MINGMEN_BATTLE_SWEEP, {14});
  table.Register(16, Recv_NET_GS_MINGMEN_BATTLE_SWEEP_DROP);
  table.Register(18, Recv_NET_GS_SOULMAGIC_BATTLE_SWEEP, {17});
  table.Register(19, Recv_NET_GS_SOULMAGIC_BATTLE_SWEEP_DROP);
  table.Register(21, Recv_NET_GS_YUAN_GOD_SWEEP_BATTLE_DROP, {20});
}

}  // namespace Halvorn::GameNet
