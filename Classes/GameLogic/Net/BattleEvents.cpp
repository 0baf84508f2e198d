// Battles that are told by their result alone: sweeps, the dreamland, the noble houses and the world boss.
#include "Classes/Base/GuideMask.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Net/Battle.h"
#include "Classes/GameLogic/Net/Messages.h"
#include "Classes/GameLogic/Net/WorldBoss.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/GameLogic/Upward.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Battle/BattleRewards.h"

namespace Halvorn::GameNet {

using Data::g_player;

// --- Requests ---

bool Send_Net_GS_BATTLE_SWEEP_START(uint16_t mission, uint16_t battles) {
  // The third argument is the size of the body in bytes, here two fields of 16 bits. It has to
  // change with the fields.
  return Request(8, 7, 4).U16(mission).U16(battles).Send(Wait::AfterSecond);
}

bool Send_Net_GS_BATTLE_SWEEP_END(uint16_t mission, uint16_t battles) {
  g_player.lastDrops.clear();
  return Request(8, 8, 4).U16(mission).U16(battles).Send(Wait::AfterSecond);
}

bool Send_NET_GS_DREAMLAND_BATTLE_PREVIEW(uint16_t stage) {
  // A stage above 100 returns false and sends nothing.
  constexpr uint16_t kStages = 100;
  return stage <= kStages && Request(8, 9, 2).U16(stage).Send();
}

bool Send_NET_GS_DREAMLAND_BATTLE_ENTER(uint16_t stage, uint16_t mission) {
  const auto* row = CGameDataManager::Instance->missionBaseDataList.GetMissionBaseByID(mission);
  // A mission without a row only goes unreported; the request is sent all the same.
  if (row) Data::g_Upward.reportEvent(row->name, {});
  g_player.lastDrops.clear();
  return Request(8, 10, 4).U16(stage).U16(mission).Send(Wait::AfterSecond);
}

bool Send_NET_GS_BOSS_BATTLE_ENTER(uint16_t boss, uint16_t value) {
  reportChallenge("BOSS战", boss);
  return Request(8, 11, 6).U16(boss).U16(0).U16(value).Send();
}

// --- Sweeps ---

namespace {

// The count arrives with 32 bits, of which the lowest 8 are kept.
void Recv_Net_GS_BATTLE_SWEEP_START(Net::Reader& in) { g_player.quickBattlesBought = static_cast<uint8_t>(in.U32()); }

void Recv_Net_GS_BATTLE_SWEEP_END(Net::Reader& in) {
  constexpr size_t kChests = 36;
  const int32_t experience = in.I32(), silver = in.I32();
  in.Seek(kChests);
  // The 16-bit count stands directly before its records.
  const auto chests = in.Records<_t_SOpenBoxInfo>(in.U16());
  const std::vector<TipLine> lines = sweepLines(experience, silver, chests);
  if (!g_pGrayBackground) ShowTipLines(lines);  // the guide speaks alone
  Game::g_RootScene->UpdateRoleInfoLayer();
  Game::g_RootScene->UpdateMainTopLayerX();
  // The lists are emptied last, so whatever the calls above read from them is still there.
  g_player.lastDrops.clear();
  g_player.rewardDrops.clear();
}

void Recv_NET_GS_BATTLE_BOSS_SWEEP(Net::Reader& in) {
  enum Payment { Attempt = 1, Ticket = 2, BoughtAttempt = 3 };
  constexpr uint16_t kTicket = 600;
  in.Skip(10);  // experience, silver and chapter
  // The payment decides what the next value means: attempts, or bought attempts. For a ticket the
  // value is ignored, and the new size of the pile follows four bytes later.
  const uint16_t payment = in.U16();
  const int32_t value = in.I32();
  in.Skip(4);
  if (payment == Attempt) g_player.bossAttempts = value;
  if (payment == BoughtAttempt) g_player.bossAttemptsBought = static_cast<uint8_t>(value);
  Data::CItem* tickets = payment == Ticket ? g_player.GetItemById(kTicket) : nullptr;
  // Without a ticket to update, the rest of the message stays unread.
  if (!tickets) return;
  tickets->inUse = false;
  // The server sends what is left of the pile, not what was spent, so the number replaces the old
  // one. An empty pile is removed from the bag.
  tickets->SetPileNum(in.U16());
  if (tickets->GetPileNum() == 0) g_player.DestoryAssignItem(tickets->uid, Data::EType::Item, 0);
}

using Drop = _t_SMingmenDropItemInfo;

// The drops come before the result that shows them.
void Recv_NET_GS_MINGMEN_BATTLE_SWEEP_DROP(Net::Reader& in) {
  for (const Drop& drop : in.Records<Drop>(in.U16())) {
    // A drop counts only if the player has an item with its id, so the item must be known before
    // this message is handled. The list is appended to, so several messages add up.
    if (g_player.GetItemById(drop.id)) g_player.sweepDrops.push_back(drop);
  }
}
void Recv_NET_GS_SOULMAGIC_BATTLE_SWEEP_DROP(Net::Reader& in) {
  const auto& heartPractice = CGameDataManager::Instance->heartPracticeData;
  for (const Drop& drop : in.Records<Drop>(in.U16())) {
    // Ids from the heart practice table also count, even though no item with that id is in the
    // bag.
    if (g_player.GetItemById(drop.id) || heartPractice.GetHeartPracticeDataById(drop.id))
      g_player.sweepDrops.push_back(drop);
  }
}
void Recv_NET_GS_YUAN_GOD_SWEEP_BATTLE_DROP(Net::Reader& in) {
  // The skipped bytes are 2 + 4 + 4. Unlike the two handlers above, this one takes over every drop
  // without a lookup.
  in.Skip(10);  // stage, experience and silver
  for (const Drop& drop : in.Records<Drop>(in.U16()))
    g_player.sweepDrops.push_back(drop);
}

void Recv_NET_GS_MINGMEN_BATTLE_SWEEP(Net::Reader&) {
  Data::g_campaign.iTempMingmenMaxID = 0;  // no battle is played, so the progress counts at once
}

// --- The dreamland and the noble houses ---

void Recv_NET_GS_DREAMLAND_BATTLE_PREVIEW(Net::Reader& in) {
  constexpr size_t kPreview = 17;  // the stage with its three difficulties
  in.Skip(kPreview);
  const auto power = static_cast<uint16_t>(in.U32());
  // The gain needs the old power, so it is computed before the new one overwrites it: from 1200 to
  // 1500 it is 300.
  Data::g_campaign.iIncJingHunValue = power - static_cast<uint16_t>(g_player.dreamlandPower);
  g_player.dreamlandPower = power;
  Data::g_campaign.iAllJingHunValue = in.I32();
}

// What the stage that was just won has dropped.
void Recv_NET_GS_DREAMLAND_BATTLE_ENTER(Net::Reader& in) {
  const uint8_t kind = in.U8();
  const uint16_t id = in.U16();
  const uint64_t uid = in.U64();
  // The silver is stored before the test below, so a stage that drops no object still updates it.
  g_player.stageSilver = in.I32();
  if (id == 0 || uid == 0) return;
  g_player.lastDrops = {{.id = id, .count = 1, .kind = kind, .uid = uid}};
  constexpr uint8_t kHero = 3;
  // Kinds on the wire are one lower than those of the player's objects, so kind 3 is passed as 4.
  // Higher kinds are only listed in lastDrops and add no object.
  if (kind <= kHero) g_player.UpdatePlayerItemInfo(uid, id, static_cast<uint8_t>(kind + 1), 1);
}

// --- The world boss ---

void Recv_NET_GS_BOSS_BATTLE_ENTER(Net::Reader& in) {
  Data::g_events.BossMyDamage = in.I32();
  Data::g_events.BossMyRealm = in.I32();
  Data::g_events.BossMyHeraldry = in.I32();
  // The fields are read in the order of the message, so this flag has to be read between the
  // heraldry and the rank.
  const bool finished = in.I32() != 0;
  Data::g_events.BossMyRank = in.I32();
  g_player.realmPoints += static_cast<uint32_t>(Data::g_events.BossMyRealm);
  // Damage, realm points and heraldry are those of this battle alone, and are added to the running
  // totals here. Handling the same message twice would count them twice.
  Data::g_events.BossMySumDamage += Data::g_events.BossMyDamage;
  ++Data::g_events.BossMyBattleTimes;
  const auto* rules = CGameDataManager::Instance->worldBossData.getWorldBossConfig();
  // Without a configuration the countdown is 0.
  Data::g_events.iBossBattleCountdown = rules ? rules->countdown : 0;
  g_player.heraldry += static_cast<uint32_t>(Data::g_events.BossMyHeraldry);
  Game::g_RootScene->updateScreens();
  // Comes after the totals and the screens are updated. The player's own name is passed because
  // this reply belongs to the player's own battle.
  if (finished) worldBossFell(g_player.name);
}

}  // namespace

// The replies to the requests above have the same numbers as the requests, 7 to 11. Numbers 10 and
// 14 share one handler, so both messages must keep the same layout.
void registerBattleEvents(Area& area) {
  area.Register(7, Recv_Net_GS_BATTLE_SWEEP_START);
  area.Register(8, Recv_Net_GS_BATTLE_SWEEP_END);
  area.Register(9, Recv_NET_GS_DREAMLAND_BATTLE_PREVIEW);
  area.Register(10, Recv_NET_GS_DREAMLAND_BATTLE_ENTER);
  area.Register(11, Recv_NET_GS_BOSS_BATTLE_ENTER);
  area.Register(13, Recv_NET_GS_BATTLE_BOSS_SWEEP);
  area.Register(14, Recv_NET_GS_DREAMLAND_BATTLE_ENTER);
  area.Register(15, Recv_NET_GS_MINGMEN_BATTLE_SWEEP);
  area.Register(16, Recv_NET_GS_MINGMEN_BATTLE_SWEEP_DROP);
  area.Register(19, Recv_NET_GS_SOULMAGIC_BATTLE_SWEEP_DROP);
  area.Register(21, Recv_NET_GS_YUAN_GOD_SWEEP_BATTLE_DROP);
}

}  // namespace Halvorn::GameNet
