#include <algorithm>
#include <cstddef>
#include <cstdlib>
#include <span>
#include <vector>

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

// Battles that the client plays back. The server first sends the units that take part, then the drops, and at last the
// record of the battle.
namespace Halvorn::GameNet {

using Data::g_BattleData;

void setOpponent(size_t index, const Data::BattleUnit& unit) {
  const size_t slot = kSecondTeamSlot + index;
  g_BattleData.monsters[index] = unit;
  g_BattleData.life[slot] = unit.life;
  g_BattleData.maxLife[slot] = unit.maxLife;
  g_BattleData.energy[slot] = unit.energy;
  g_BattleData.maxEnergy[slot] = unit.maxEnergy;
}

namespace {

// --- Units ---

// A hero or monster in the message about the units of a battle.
struct [[gnu::packed]] UnitRecord {
  uint16_t id;
  int32_t life;
  int32_t lifeGain;    // each round
  int32_t energyGain;  // each round
};

// Sets the numbers with which the player's heroes begin the battle. Returns the number of these heroes, who are the
// first units.
size_t setOwnTeam(std::span<const UnitRecord> units) {
  size_t heroes = 0;
  for (size_t slot = 0; slot < Data::kLineupSlots && heroes < units.size(); ++slot) {
    if (!Data::g_player.GetHeroFromDisplayList(slot)) continue;

    const UnitRecord& unit = units[heroes];
    g_BattleData.life[slot] = unit.life;
    g_BattleData.maxLife[slot] = unit.life;
    g_BattleData.energy[slot] = unit.lifeGain;
    g_BattleData.maxEnergy[slot] = unit.energyGain;
    ++heroes;
  }
  return heroes;
}

void setMonsters(std::span<const UnitRecord> units) {
  const size_t count = std::min(units.size(), g_BattleData.monsters.size());
  g_BattleData.monsters = {};
  g_BattleData.monsterCount = static_cast<uint8_t>(count);
  for (size_t i = 0; i < count; ++i) {
    const UnitRecord& unit = units[i];
    setOpponent(i, {unit.id, unit.life, unit.life, unit.lifeGain, unit.energyGain});
  }
}

// Handles the announcement of a battle: the heroes of the player's lineup, and then the monsters. In a duel, the
// opponent's heroes are in another message.
void Recv_NET_GS_BATTLE_IN(Net::Reader& in) {
  // If the client hasn't played the battle before this one, its drops are still pending. The player gets them now.
  collect(takePendingDrops());
  Data::endBossVictory();

  // While a battle loads, the wait overlay of any request stays for at least a second. The loading ends here.
  Data::g_battle.guanka = false;

  const uint8_t count = in.U8();
  const std::vector<UnitRecord> units = in.Records<UnitRecord>(count, 2 * kSecondTeamSlot);
  const size_t ownHeroes = setOwnTeam(units);
  setMonsters(std::span(units).subspan(ownHeroes));
  Data::g_battle.bBattleBeginFlag = true;
}

// --- The record of a battle ---

// Moves a boss and its followers to the last slots of the second team. The message about the units lists them first.
void moveBossToLastSlots() {
  const auto moveBack = [](auto first, auto last) {
    const auto newFirst = last - Data::CBattleData::kBossPlace;
    std::rotate(first, newFirst, last);
  };
  moveBack(g_BattleData.monsters.begin(), g_BattleData.monsters.end());
  for (auto* numbers : {&g_BattleData.life, &g_BattleData.maxLife, &g_BattleData.energy, &g_BattleData.maxEnergy}) {
    moveBack(numbers->begin() + kSecondTeamSlot, numbers->end());
  }
}

// Counts a victory over monsters in the player's progress.
void countVictory() {
  const Data::BattleInfo& info = g_BattleData.info;
  if (info.boss == 1) Data::beginBossVictory();

  const int32_t pveKind = g_BattleData.pveKind;
  if (const auto* dungeons = Data::EventDungeons::of(pveKind)) {
    dungeons->win(info.chapterId - 1u, info.missionId);
  } else if (pveKind == Data::PVE_DREAMLAND) {
    Data::DreamlandRun::win();
    Send_NET_GS_DREAMLAND_BATTLE_PREVIEW();
  } else if (pveKind == Data::PVE_STORY) {
    Data::CMission* mission = Data::g_player.GetMission(info.missionId);
    if (!mission) return;
    mission->stars = std::max(mission->stars, g_BattleData.result);
    ++mission->battlesToday;
  }
}

// Shows the result and the rewards of a battle as tips, if the player has started it on the page of the adventure hub.
// He stays on this page and doesn't see the playback.
void showResultInAdventureHub(const SMissionBaseData* mission) {
  constexpr uint32_t kWon = 1077, kLost = 2238, kBagFull = 718;
  const bool isAdventure = Data::EventDungeons::of(g_BattleData.pveKind) || g_BattleData.pveKind == Data::PVE_DREAMLAND;
  if (!isAdventure || Game::shownInterface() != Page::Adventures) return;

  const bool isWon = g_BattleData.result != 0;
  showTip(isWon ? kWon : kLost);
  if (!isWon) return;

  if (mission) showLogLinesAsTips({experienceLine(mission->experience), silverLine(mission->silver)});
  showLogLinesAsTips(collect(takePendingDrops()));
  if (!Data::hasRoomForEquipment()) showTip(kBagFull);
}

// Reads the origin of a battle against monsters, and handles its result.
void readMonsterBattle(Net::Reader& in) {
  g_BattleData.pveKind = in.U8();
  g_BattleData.info = in.Read<Data::BattleInfo>();
  if (g_BattleData.isBoss()) moveBossToLastSlots();

  const bool isWon = g_BattleData.result != 0;
  const auto* mission = tables().missionBaseDataList.GetMissionBaseByID(g_BattleData.info.missionId);
  if (mission) {
    analytics::mission(mission->name, isWon ? analytics::Mission::Completed : analytics::Mission::Failed);
  }

  if (isWon) {
    countVictory();
  } else if (g_BattleData.pveKind == Data::PVE_DREAMLAND) {
    endDreamlandRun();
  }
  showResultInAdventureHub(mission);
}

// Begins a new record. Reads the part that only the first message of a record contains.
void beginRecord(Net::Reader& in, uint8_t result, uint8_t totalRounds) {
  enum BattleType : uint8_t { AgainstMonsters = 1, Duel = 2 };
  g_BattleData.Reset();
  g_BattleData.result = result;
  g_BattleData.totalRounds = std::min(totalRounds, static_cast<uint8_t>(g_BattleData.rounds.size()));

  const bool isDuel = in.U8() == Duel;
  Data::g_battle.mPVPorPVE = isDuel ? Duel : AgainstMonsters;
  if (isDuel) {
    in.Skip(4);  // unused
    const bool isWon = result != 0;
    addClamped(Data::g_player.realmPoints, forgePointsOf(isWon));
  } else {
    readMonsterBattle(in);
  }
  in.Skip(16);  // unused
}

// Reads an action. It can have more targets than the record has room for. The surplus ones are read, but not stored.
Data::BattleAction readAction(Net::Reader& in) {
  Data::BattleAction action{};
  action.head = in.Read<Data::BattleActionHead>();

  const auto targets = static_cast<size_t>(std::abs(int{action.head.targets}));
  for (size_t i = 0; i < targets; ++i) {
    const auto target = in.Read<Data::BattleTarget>();
    if (i < action.targets.size()) action.targets[i] = target;
  }
  return action;
}

// Reads a round. Surplus actions are read, but not stored.
void readRound(Net::Reader& in, Data::BattleRound& round) {
  round.count = 0;
  const uint8_t actions = in.U8();
  for (int i = 0; i < actions && in.Left() > 0; ++i) {
    const Data::BattleAction action = readAction(in);
    if (round.count == round.actions.size()) continue;
    round.actions[round.count] = action;
    ++round.count;
  }
}

// Handles the record of a battle, which arrives in one message or several. The last one starts the playback.
void Recv_NET_GS_BATTLE_RESULT(Net::Reader& in) {
  Data::g_battle.bBattleBeginFlag = false;
  const bool isFirst = in.U8() != 0;
  const uint8_t rounds = in.U8();
  const uint8_t result = in.U8();
  const uint8_t totalRounds = in.U8();

  if (isFirst) {
    beginRecord(in, result, totalRounds);
  } else if (g_BattleData.storedRounds >= g_BattleData.totalRounds) {
    return;  // the first message of this record is missing
  }

  if (rounds == 0) {
    Logger::LogError("cRounds error");
    g_BattleData.Reset();
    openIfAwaited(Page::Hub);
    return;
  }

  for (int i = 0; i < rounds && in.Left() > 0; ++i) {
    if (g_BattleData.storedRounds == g_BattleData.rounds.size()) break;
    readRound(in, g_BattleData.rounds[g_BattleData.storedRounds]);
    ++g_BattleData.storedRounds;
  }

  const bool isComplete = g_BattleData.totalRounds > 0 && g_BattleData.storedRounds >= g_BattleData.totalRounds;
  if (!isComplete) return;
  Logger::LogInfo("-Net-Battle-End--");
  if (g_pBattleLayer) g_pBattleLayer->InitializeBattaleInfo();
}

// Handles the player's settings for the rewards of battles.
void Recv_NET_GS_BATTLE_FLAG(Net::Reader& in) { Data::g_player.battleFlags = in.U8(); }

}  // namespace

// Messages about the states of heroes (buffs and debuffs). The client ignores them, because states last only for a
// battle, and the record of the battle contains them.
constexpr Handler Recv_NGB_SETSPELL = ignore;
constexpr Handler Recv_NGB_DELSPELL = ignore;
constexpr Handler Recv_NGB_UPDATESPELL = ignore;

void initialize_NMT_GS_BUFF(MessageTable& table) {
  table.Register(1, Recv_NGB_SETSPELL);
  table.Register(2, Recv_NGB_DELSPELL);
  table.Register(3, Recv_NGB_UPDATESPELL);
}

void initialize_NMT_GS_BATTLE(MessageTable& table) {
  // Requests for battles of the rush river, the valley and the dreamland, whose replies are records, too.
  constexpr uint8_t kRushRiver = 5, kValley = 6, kDreamland = 10;

  table.Register(2, Recv_NET_GS_BATTLE_IN);
  table.Register(3, Recv_NET_GS_BATTLE_RESULT, {kRushRiver, kValley, kDreamland});
  table.Register(12, Recv_NET_GS_BATTLE_FLAG);
}

}  // namespace Halvorn::GameNet
