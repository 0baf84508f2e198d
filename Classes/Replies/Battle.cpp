#include <algorithm>

#include "Classes/Base/Pages.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Logger.h"
#include "Classes/Core/Sums.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/BattleRecord.h"
#include "Classes/GameLogic/BossAttempts.h"
#include "Classes/GameLogic/Dungeons.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/NetWork/WaitState.h"
#include "Classes/Replies/AwaitedScreens.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Replies/Opponents.h"
#include "Classes/Requests/Battle.h"
#include "Classes/UI/Battle/BattleLayer.h"
#include "Classes/UI/Battle/BattleRewards.h"
#include "Classes/UI/Campaign/HDQMHJLayer.h"
#include "sdk/Analytics.h"

namespace Halvorn::GameNet {

using Data::g_BattleData;

void setOpponent(size_t place, const Data::BattleUnit& opponent) {
  const size_t slot = kSecondTeam + place;
  g_BattleData.monsters[place] = opponent;
  g_BattleData.life[slot] = opponent.life;
  g_BattleData.maxLife[slot] = opponent.maxLife;
  g_BattleData.energy[slot] = opponent.energy;
  g_BattleData.maxEnergy[slot] = opponent.maxEnergy;
}

namespace {

struct [[gnu::packed]] UnitRecord {
  uint16_t id;
  int32_t life, energy, maxEnergy;
};

// Who is about to fight: the player's lineup, then the other team.
void Recv_NET_GS_BATTLE_IN(Net::Reader& in) {
  collect(takePendingDrops());  // of a battle that never was played
  Data::endBossVictory();
  Data::g_battle.guanka = false;  // the stage is there: what the player taps next is not held up for it
  const std::vector<UnitRecord> units = in.Records<UnitRecord>(in.U8(), 2 * kSecondTeam);
  auto unit = units.begin();
  for (size_t place = 0; place < Data::kLineupSlots && unit != units.end(); ++place) {
    if (!Data::g_player.GetHeroFromDisplayList(place)) continue;
    g_BattleData.life[place] = g_BattleData.maxLife[place] = unit->life;
    g_BattleData.energy[place] = unit->energy;
    g_BattleData.maxEnergy[place] = unit->maxEnergy;
    ++unit;
  }
  g_BattleData.monsters = {};
  g_BattleData.monsterCount = 0;
  for (; unit != units.end() && g_BattleData.monsterCount < g_BattleData.monsters.size(); ++unit) {
    setOpponent(g_BattleData.monsterCount++, {unit->id, unit->life, unit->life, unit->energy, unit->maxEnergy});
  }
  Data::g_battle.bBattleBeginFlag = true;
}

// A boss and its followers have the last places of their side.
void placeBoss() {
  const auto moveBack = [](auto first, auto last) { std::rotate(first, last - Data::CBattleData::kBossPlace, last); };
  moveBack(g_BattleData.monsters.begin(), g_BattleData.monsters.end());
  for (auto* numbers : {&g_BattleData.life, &g_BattleData.maxLife, &g_BattleData.energy, &g_BattleData.maxEnergy}) {
    moveBack(numbers->begin() + kSecondTeam, numbers->end());
  }
}

void readRounds(Net::Reader& in, size_t count) {
  for (size_t i = 0; i < count && g_BattleData.storedRounds < g_BattleData.rounds.size() && in.Left() > 0; ++i) {
    Data::BattleRound& round = g_BattleData.rounds[g_BattleData.storedRounds++];
    round.count = 0;
    // What has no room is read all the same, so that the next round begins where it should.
    for (int actions = in.U8(); actions > 0 && in.Left() > 0; --actions) {
      Data::BattleAction action{};
      action.head = in.Read<Data::BattleActionHead>();
      const int targets = std::abs(static_cast<int>(action.head.targets));
      for (int t = 0; t < targets; ++t) {
        const auto target = in.Read<Data::BattleTarget>();
        if (t < static_cast<int>(action.targets.size())) action.targets[static_cast<size_t>(t)] = target;
      }
      if (round.count < round.actions.size()) round.actions[round.count++] = action;
    }
  }
}

// What the player's records keep of it.
void countVictory() {
  if (g_BattleData.info.boss == 1) Data::beginBossVictory();
  const uint16_t missionId = g_BattleData.info.missionId;
  Data::CMission* mission = Data::g_player.GetMission(missionId);
  if (const auto* dungeons = Data::EventDungeons::of(g_BattleData.pveKind)) {
    dungeons->win(g_BattleData.info.chapterId - 1u, missionId);
  } else if (g_BattleData.pveKind == Data::PVE_DREAMLAND) {
    Data::DreamlandRun::win();
    Send_NET_GS_DREAMLAND_BATTLE_PREVIEW();
  } else if (g_BattleData.pveKind == Data::PVE_STORY && mission) {
    mission->stars = std::max(mission->stars, g_BattleData.result);
    ++mission->battlesToday;
  }
}

// Who fights in the adventure hub stays there, and sees at once how it ended and what it has brought.
void tellOutcome(const SMissionBaseData* mission) {
  constexpr uint32_t kWon = 1077, kLost = 2238, kBagFull = 718;
  const bool isAdventure = Data::EventDungeons::of(g_BattleData.pveKind) || g_BattleData.pveKind == Data::PVE_DREAMLAND;
  if (!isAdventure || Game::shownInterface() != Page::Adventures) return;
  showTip(g_BattleData.result ? kWon : kLost);
  if (!g_BattleData.result) return;
  if (mission) showLogLinesAsTips({experienceLine(mission->experience), silverLine(mission->silver)});
  showLogLinesAsTips(collect(takePendingDrops()));
  if (!Data::hasRoomForEquipment()) showTip(kBagFull);
}

// The course of the battle, in one packet or several.
void Recv_NET_GS_BATTLE_RESULT(Net::Reader& in) {
  Data::g_battle.bBattleBeginFlag = false;
  const bool isFirst = in.U8() != 0;
  const uint8_t rounds = in.U8(), result = in.U8(), total = in.U8();
  if (isFirst) {
    g_BattleData.Reset();
    g_BattleData.result = result;
    g_BattleData.totalRounds = std::min<uint8_t>(total, static_cast<uint8_t>(g_BattleData.rounds.size()));
    const bool isPvP = in.U8() == 2;
    Data::g_battle.mPVPorPVE = isPvP ? 2 : 1;
    if (isPvP) {
      in.Skip(4);
      addClamped(Data::g_player.realmPoints, forgePointsOf(result));
    } else {
      g_BattleData.pveKind = in.U8();
      g_BattleData.info = in.Read<Data::BattleInfo>();
      if (g_BattleData.isBoss()) placeBoss();
      const auto* mission = tables().missionBaseDataList.GetMissionBaseByID(g_BattleData.info.missionId);
      if (mission) {
        analytics::mission(mission->name, result ? analytics::Mission::Completed : analytics::Mission::Failed);
      }
      if (result) {
        countVictory();
      } else if (g_BattleData.pveKind == Data::PVE_DREAMLAND) {
        endDreamlandRun();
      }
      tellOutcome(mission);
    }
    in.Skip(16);
  } else if (g_BattleData.storedRounds >= g_BattleData.totalRounds) {
    return;  // the rest of a battle whose beginning nobody knows
  }
  if (rounds == 0) {
    Logger::LogError("cRounds error");
    g_BattleData.Reset();
    openIfAwaited(Page::Hub);
    return;
  }
  readRounds(in, rounds);
  if (g_BattleData.totalRounds == 0 || g_BattleData.storedRounds < g_BattleData.totalRounds) return;
  Logger::LogInfo("-Net-Battle-End--");
  if (g_pBattleLayer) g_pBattleLayer->InitializeBattaleInfo();
}

void Recv_NET_GS_BATTLE_FLAG(Net::Reader& in) { Data::g_player.battleFlags = in.U8(); }

}  // namespace

// States of heroes last for a battle, whose record tells them.
constexpr Handler Recv_NGB_SETSPELL = ignore, Recv_NGB_DELSPELL = ignore, Recv_NGB_UPDATESPELL = ignore;

void initialize_NMT_GS_BUFF(MessageTable& table) {
  table.Register(1, Recv_NGB_SETSPELL);
  table.Register(2, Recv_NGB_DELSPELL);
  table.Register(3, Recv_NGB_UPDATESPELL);
}

void initialize_NMT_GS_BATTLE(MessageTable& table) {
  table.Register(2, Recv_NET_GS_BATTLE_IN);
  table.Register(3, Recv_NET_GS_BATTLE_RESULT, {5, 6, 10});
  table.Register(12, Recv_NET_GS_BATTLE_FLAG);
}

}  // namespace Halvorn::GameNet
