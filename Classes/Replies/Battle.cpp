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
// part, then the drops, and finally the record of the battle.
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

// Stores the life of the player's heroes at the start of the battle, and what they gain each round. `units` begins with
// these heroes, in the order of their slots. Returns the number of heroes.
size_t setOwnTeam(std::span<const UnitRecord> units) {
  size_t heroCount = 0;
  for (size_t slot = 0; slot < Data::kLineupSlots && heroCount < units.size(); ++slot) {
    const bool isSlotEmpty = !Data::g_player.GetHeroFromDisplayList(slot);
    if (isSlotEmpty) continue;

    const UnitRecord& unit = units[heroCount];
    g_BattleData.life[slot] = unit.life;
    g_BattleData.maxLife[slot] = unit.life;  // heroes begin with full life
    g_BattleData.lifeGain[slot] = unit.lifeGain;
    g_BattleData.energyGain[slot] = unit.energyGain;
    ++heroCount;
  }
  return heroCount;
}

// Makes these monsters the second team. If there are none, the team is empty.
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

// Handles the announcement of a battle. It lists the heroes of the player's lineup, and then the monsters. Before a
// duel, it lists no monsters, and another message contains the opponent's heroes.
void Recv_NET_GS_BATTLE_IN(Net::Reader& in) {
  constexpr size_t kMostUnits = 2 * kSecondTeamSlot;  // two full teams

  // The end of a playback adds the drops to the bag, and subtracts the attempt that a victory over a boss costs. If the
  // playback of the previous battle was cut short, this happens now.
  addLootToBag(takePendingDrops());
  Data::takeDeferredBossAttempt();

  bool& isBattleLoading = Data::g_battle.guanka;  // makes the wait overlay stay longer
  isBattleLoading = false;

  const uint8_t unitCount = in.U8();
  const std::vector<UnitRecord> units = in.Records<UnitRecord>(unitCount, kMostUnits);
  const size_t ownHeroCount = setOwnTeam(units);
  setMonsters(std::span(units).subspan(ownHeroCount));

  // From now on, drops belong to this battle, until its record arrives.
  Data::g_battle.bBattleBeginFlag = true;
}

// --- The record of a battle ---

bool isWon() { return g_BattleData.result != 0; }  // 0 for a defeat, otherwise stars

// Moves a chapter's boss and his followers from the first slots of the second team to the last ones. The server lists
// them first, but the battlefield expects the boss at kBossIndex, and his followers in the slots after it.
void moveBossToLastSlots() {
  // The boss and his followers fill all slots from kBossIndex to the end.
  const auto bossTeamSize = std::ssize(g_BattleData.monsters) - Data::CBattleData::kBossIndex;
  const auto moveBossTeamToEnd = [bossTeamSize](auto teamBegin, auto teamEnd) {
    std::rotate(teamBegin, teamBegin + bossTeamSize, teamEnd);
  };
  moveBossTeamToEnd(g_BattleData.monsters.begin(), g_BattleData.monsters.end());
  for (auto* numbers : {&g_BattleData.life, &g_BattleData.maxLife, &g_BattleData.lifeGain, &g_BattleData.energyGain}) {
    moveBossTeamToEnd(numbers->begin() + kSecondTeamSlot, numbers->end());
  }
}

// Updates the player's progress after a victory over monsters. In the dreamland, also requests the next stage.
void applyVictory() {
  const Data::BattleInfo& info = g_BattleData.info;
  const bool isChapterBoss = info.boss == 1;
  if (isChapterBoss) Data::deferBossAttempt();  // subtracted after the playback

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

// If the player has started the battle in the adventure hub and is still there, shows the result and the rewards as
// tips, because he doesn't see the battle page. Also adds the drops to the bag.
void showResultInAdventureHub(const SMissionBaseData* mission) {
  constexpr uint32_t kWonText = 1077, kLostText = 2238, kBagFullText = 718;
  const bool isAdventure = Data::EventDungeons::of(g_BattleData.pveKind) || g_BattleData.pveKind == Data::PVE_DREAMLAND;
  if (!isAdventure || Game::shownPageId() != Page::Adventures) return;

  showTip(isWon() ? kWonText : kLostText);
  if (!isWon()) return;

  if (mission) showTipsInAdventureHub({experienceLine(mission->experience), silverLine(mission->silver)});
  showTipsInAdventureHub(addLootToBag(takePendingDrops()));
  if (!Data::hasRoomForEquipment()) showTip(kBagFullText);
}

// Handles the result of a battle against monsters. This happens as soon as the record arrives, before the playback.
void handleMonsterBattleResult() {
  const auto* mission = tables().missionBaseDataList.GetMissionBaseByID(g_BattleData.info.missionId);
  if (mission) {
    analytics::reportMission(mission->name, isWon() ? analytics::Mission::Completed : analytics::Mission::Failed);
  }

  if (isWon()) {
    applyVictory();
  } else if (g_BattleData.pveKind == Data::PVE_DREAMLAND) {
    endDreamlandRun();
  }
  showResultInAdventureHub(mission);
}

// Begins a new record, and reads the part that only its first message contains. Also handles the result of the battle.
void beginRecord(Net::Reader& in, uint8_t result, uint8_t totalRounds) {
  enum BattleType : uint8_t { AgainstMonsters = 1, Duel = 2 };
  g_BattleData.Reset();
  g_BattleData.result = result;
  g_BattleData.totalRounds = std::min(totalRounds, static_cast<uint8_t>(g_BattleData.rounds.size()));

  const bool isDuel = in.U8() == Duel;
  Data::g_battle.mPVPorPVE = isDuel ? Duel : AgainstMonsters;
  if (isDuel) {
    in.Skip(4);  // unused
    // A duel brings as many realm points as forge points, because the server has one balance for both. It sends the new
    // balance after the record.
    const int realmPointsForDuel = forgePointsForDuel(isWon());
    addClamped(Data::g_player.realmPoints, realmPointsForDuel);
  } else {
    g_BattleData.pveKind = in.U8();
    g_BattleData.info = in.Read<Data::BattleInfo>();
    if (g_BattleData.isBoss()) moveBossToLastSlots();
    handleMonsterBattleResult();
  }
  in.Skip(16);  // unused
}

// Reads an action. If it has more targets than a BattleAction can store, skips the surplus ones.
Data::BattleAction readAction(Net::Reader& in) {
  Data::BattleAction action{};
  action.head = in.Read<Data::BattleActionHead>();

  // A negative number only means that the actor attacks without leaping to its target.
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

// Reads the next rounds of the record, as long as CBattleData has room for them.
void readRounds(Net::Reader& in, uint8_t roundCount) {
  for (int i = 0; i < roundCount && in.BytesLeft() > 0; ++i) {
    if (g_BattleData.storedRounds == g_BattleData.rounds.size()) return;
    readRound(in, g_BattleData.rounds[g_BattleData.storedRounds]);
    ++g_BattleData.storedRounds;
  }
}

// Handles the record of a battle, which arrives in one message or several. The last message starts the playback.
void Recv_NET_GS_BATTLE_RESULT(Net::Reader& in) {
  Data::g_battle.bBattleBeginFlag = false;  // the announced record has arrived
  const bool isFirstMessage = in.U8() != 0;
  const uint8_t roundCount = in.U8();
  const uint8_t result = in.U8();
  const uint8_t totalRounds = in.U8();

  if (isFirstMessage) {
    beginRecord(in, result, totalRounds);
  } else {
    // If the stored record is complete, this message belongs to another record, whose first message is missing.
    const bool isStoredRecordComplete = g_BattleData.storedRounds >= g_BattleData.totalRounds;
    if (isStoredRecordComplete) return;
  }

  // Without rounds, there is nothing to play back. The client opens the hub instead.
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
  // Sub ids of requests for battles in the adventure hub. The server replies to them with a record (sub id 3).
  constexpr uint8_t kRushRiver = 5, kValley = 6, kDreamland = 10;

  table.Register(2, Recv_NET_GS_BATTLE_IN);
  table.Register(3, Recv_NET_GS_BATTLE_RESULT, {kRushRiver, kValley, kDreamland});
  table.Register(12, Recv_NET_GS_BATTLE_FLAG);
}

}  // namespace Halvorn::GameNet
