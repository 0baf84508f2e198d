#include <algorithm>
#include <cstddef>
#include <cstdlib>
#include <iterator>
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

// Battles that the client plays back: main id 7, and a part of main id 8. The server first sends the units that take
// part, then the drops, and at last the record of the battle.
namespace Halvorn::GameNet {

using Data::g_BattleData;

// First slot of the second team.
constexpr size_t kSecondTeamSlot = 8;

void setSecondTeamUnit(size_t index, const Data::BattleUnit& unit) {
  const size_t slot = kSecondTeamSlot + index;
  g_BattleData.monsters[index] = unit;
  g_BattleData.life[slot] = unit.life;
  g_BattleData.maxLife[slot] = unit.maxLife;
  g_BattleData.lifeGain[slot] = unit.lifeGain;
  g_BattleData.energyGain[slot] = unit.energyGain;
}

namespace {

// --- Units ---

// A hero or monster in the message about the units of a battle.
struct [[gnu::packed]] UnitRecord {
  uint16_t id;
  int32_t life;
  int32_t lifeGain;    // life gained each round
  int32_t energyGain;  // energy gained each round
};

// Sets the numbers with which the player's heroes begin the battle. These heroes are the first units in the message.
// Returns how many there are.
size_t setOwnTeam(std::span<const UnitRecord> units) {
  size_t heroCount = 0;
  for (size_t slot = 0; slot < Data::kLineupSlots && heroCount < units.size(); ++slot) {
    const bool isSlotEmpty = !Data::g_player.GetHeroFromDisplayList(slot);
    if (isSlotEmpty) continue;

    const UnitRecord& unit = units[heroCount];
    g_BattleData.life[slot] = unit.life;
    g_BattleData.maxLife[slot] = unit.life;
    g_BattleData.lifeGain[slot] = unit.lifeGain;
    g_BattleData.energyGain[slot] = unit.energyGain;
    ++heroCount;
  }
  return heroCount;
}

// Sets the second team to these monsters, or empties it if there are none.
void setMonsters(std::span<const UnitRecord> units) {
  const size_t count = std::min(units.size(), g_BattleData.monsters.size());
  g_BattleData.monsters = {};
  g_BattleData.monsterCount = static_cast<uint8_t>(count);
  for (size_t i = 0; i < count; ++i) {
    const UnitRecord& unit = units[i];
    setSecondTeamUnit(i, {.id = unit.id,
                          .life = unit.life,
                          .maxLife = unit.life,
                          .lifeGain = unit.lifeGain,
                          .energyGain = unit.energyGain});
  }
}

// Handles the announcement of a battle: the heroes of the player's lineup, and then the monsters. In a duel, there are
// no monsters, and the opponent's heroes follow in another message.
void Recv_NET_GS_BATTLE_IN(Net::Reader& in) {
  // If the client hasn't played back the previous battle, the drops of that battle are still pending, and so is the
  // attempt that it has cost. The player gets the drops now, and loses the attempt.
  addLootToBag(takePendingDrops());
  Data::takeDeferredBossAttempt();

  // While a battle loads, the wait overlay blocks touches longer than usual. This battle has loaded.
  Data::g_battle.guanka = false;

  const uint8_t unitCount = in.U8();
  const std::vector<UnitRecord> units = in.Records<UnitRecord>(unitCount, 2 * kSecondTeamSlot);
  const size_t ownHeroCount = setOwnTeam(units);
  setMonsters(std::span(units).subspan(ownHeroCount));
  Data::g_battle.bBattleBeginFlag = true;
}

// --- The record of a battle ---

bool isWon() { return g_BattleData.result != 0; }  // the result is a number of stars

// Moves a chapter's boss and his followers from the first slots of the second team to the last ones. The message about
// the units lists them first, but the battlefield expects the boss at kBossIndex.
void moveBossToLastSlots() {
  const auto bossTeamSize = std::ssize(g_BattleData.monsters) - Data::CBattleData::kBossIndex;
  const auto moveBossTeamToEnd = [bossTeamSize](auto teamBegin, auto teamEnd) {
    std::rotate(teamBegin, teamBegin + bossTeamSize, teamEnd);
  };
  moveBossTeamToEnd(g_BattleData.monsters.begin(), g_BattleData.monsters.end());
  for (auto* numbers : {&g_BattleData.life, &g_BattleData.maxLife, &g_BattleData.lifeGain, &g_BattleData.energyGain}) {
    moveBossTeamToEnd(numbers->begin() + kSecondTeamSlot, numbers->end());
  }
}

// Counts a victory over monsters in the player's progress.
void countVictory() {
  const Data::BattleInfo& info = g_BattleData.info;
  const bool isChapterBoss = info.boss == 1;
  if (isChapterBoss) Data::deferBossAttempt();

  const int32_t pveKind = g_BattleData.pveKind;
  if (const auto* dungeons = Data::EventDungeons::of(pveKind)) {
    const uint32_t dungeon = info.chapterId - 1u;  // messages number the dungeons from 1
    dungeons->win(dungeon, info.missionId);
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

// Shows the result and the rewards of a battle as tips if the player has started it in the adventure hub and is still
// there, because he doesn't see the playback on the battle page.
void showResultInAdventureHub(const SMissionBaseData* mission) {
  constexpr uint32_t kWon = 1077, kLost = 2238, kBagFull = 718;
  const bool isAdventure = Data::EventDungeons::of(g_BattleData.pveKind) || g_BattleData.pveKind == Data::PVE_DREAMLAND;
  if (!isAdventure || Game::shownPageId() != Page::Adventures) return;

  showTip(isWon() ? kWon : kLost);
  if (!isWon()) return;

  if (mission) showTipsInAdventureHub({experienceLine(mission->experience), silverLine(mission->silver)});
  showTipsInAdventureHub(addLootToBag(takePendingDrops()));
  if (!Data::hasRoomForEquipment()) showTip(kBagFull);
}

// Reads the chapter and the mission of a battle against monsters, and handles its result.
void readMonsterBattle(Net::Reader& in) {
  g_BattleData.pveKind = in.U8();
  g_BattleData.info = in.Read<Data::BattleInfo>();
  if (g_BattleData.isBoss()) moveBossToLastSlots();

  const auto* mission = tables().missionBaseDataList.GetMissionBaseByID(g_BattleData.info.missionId);
  if (mission) {
    analytics::reportMission(mission->name, isWon() ? analytics::Mission::Completed : analytics::Mission::Failed);
  }

  if (isWon()) {
    countVictory();
  } else if (g_BattleData.pveKind == Data::PVE_DREAMLAND) {
    endDreamlandRun();
  }
  showResultInAdventureHub(mission);
}

// Begins a new record, and reads the part that only its first message contains.
void beginRecord(Net::Reader& in, uint8_t result, uint8_t totalRounds) {
  enum BattleType : uint8_t { AgainstMonsters = 1, Duel = 2 };
  g_BattleData.Reset();
  g_BattleData.result = result;
  g_BattleData.totalRounds = std::min(totalRounds, static_cast<uint8_t>(g_BattleData.rounds.size()));

  const bool isDuel = in.U8() == Duel;
  Data::g_battle.mPVPorPVE = isDuel ? Duel : AgainstMonsters;
  if (isDuel) {
    in.Skip(4);  // unused
    // The player gets points for the duel. The server also sends the new balance, which is one number for the realm
    // points and the forge points.
    addClamped(Data::g_player.realmPoints, forgePointsForDuel(isWon()));
  } else {
    readMonsterBattle(in);
  }
  in.Skip(16);  // unused
}

// Reads an action. If it has more targets than a BattleAction can store, skips the surplus ones.
Data::BattleAction readAction(Net::Reader& in) {
  Data::BattleAction action{};
  action.head = in.Read<Data::BattleActionHead>();

  const auto targetCount = static_cast<size_t>(std::abs(int{action.head.targets}));
  for (size_t i = 0; i < targetCount; ++i) {
    const auto target = in.Read<Data::BattleTarget>();
    if (i < action.targets.size()) action.targets[i] = target;
  }
  return action;
}

// Reads a round. If it has more actions than a BattleRound can store, skips the surplus ones.
void readRound(Net::Reader& in, Data::BattleRound& round) {
  round.count = 0;
  const uint8_t actionCount = in.U8();
  for (int i = 0; i < actionCount && in.BytesLeft() > 0; ++i) {
    const Data::BattleAction action = readAction(in);
    const bool isRoundFull = round.count == round.actions.size();
    if (isRoundFull) continue;
    round.actions[round.count] = action;
    ++round.count;
  }
}

// Reads the next rounds of the record.
void readRounds(Net::Reader& in, uint8_t roundCount) {
  for (int i = 0; i < roundCount && in.BytesLeft() > 0; ++i) {
    if (g_BattleData.storedRounds == g_BattleData.rounds.size()) return;
    readRound(in, g_BattleData.rounds[g_BattleData.storedRounds]);
    ++g_BattleData.storedRounds;
  }
}

// Handles the record of a battle, which arrives in one message or several. The last one starts the playback.
void Recv_NET_GS_BATTLE_RESULT(Net::Reader& in) {
  Data::g_battle.bBattleBeginFlag = false;
  const bool isFirst = in.U8() != 0;
  const uint8_t roundCount = in.U8();
  const uint8_t result = in.U8();
  const uint8_t totalRounds = in.U8();

  if (isFirst) {
    beginRecord(in, result, totalRounds);
  } else {
    // If the stored record is complete, this message belongs to another record, whose first message is missing.
    const bool isStoredRecordComplete = g_BattleData.storedRounds >= g_BattleData.totalRounds;
    if (isStoredRecordComplete) return;
  }

  if (roundCount == 0) {
    Logger::LogError("cRounds error");
    g_BattleData.Reset();
    openIfAwaited(Page::Hub);
    return;
  }

  readRounds(in, roundCount);
  const bool isComplete = g_BattleData.totalRounds > 0 && g_BattleData.storedRounds >= g_BattleData.totalRounds;
  if (!isComplete) return;
  Logger::LogInfo("-Net-Battle-End--");
  if (g_pBattleLayer) g_pBattleLayer->playRecord();
}

// Handles the player's settings for the rewards of battles, for example which equipment the server sells at once.
void Recv_NET_GS_BATTLE_FLAG(Net::Reader& in) { Data::g_player.lootSettings = in.U8(); }

// Messages about the states of heroes (buffs and debuffs). The client ignores them, because states last only for a
// battle, and the record of the battle contains them.
constexpr Handler Recv_NGB_SETSPELL = ignore;
constexpr Handler Recv_NGB_DELSPELL = ignore;
constexpr Handler Recv_NGB_UPDATESPELL = ignore;

}  // namespace

void initialize_NMT_GS_BUFF(MessageTable& table) {
  table.Register(1, Recv_NGB_SETSPELL);
  table.Register(2, Recv_NGB_DELSPELL);
  table.Register(3, Recv_NGB_UPDATESPELL);
}

void initialize_NMT_GS_BATTLE(MessageTable& table) {
  // Requests whose replies are records, too, although they have other sub ids.
  constexpr uint8_t kRushRiver = 5, kValley = 6, kDreamland = 10;

  table.Register(2, Recv_NET_GS_BATTLE_IN);
  table.Register(3, Recv_NET_GS_BATTLE_RESULT, {kRushRiver, kValley, kDreamland});
  table.Register(12, Recv_NET_GS_BATTLE_FLAG);
}

}  // namespace Halvorn::GameNet
