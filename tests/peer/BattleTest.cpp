#include <algorithm>
#include <chrono>
#include <fstream>
#include <map>
#include <set>

#include "peer/Columns.h"
#include "peer/Things.h"
#include "tests/peer/PeerTest.h"

namespace {

using namespace message;
using peer::Packet;
using peer::Reader;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::IsSupersetOf;
using testing::Not;

// Each team has eight slots. The player's heroes have the first ones.
constexpr int kSlotsPerTeam = 8;
constexpr int kFirstMonsterSlot = kSlotsPerTeam;
constexpr int kBossSlot = 13;

// Plays a battle back as clients do, and checks that the battle is possible.
class Playback {
 public:
  // `messages` are those that arrive for the battle. The player has `heroCount` heroes in the first slots, and the
  // monsters have the slots from `firstMonsterSlot` on.
  Playback(const std::vector<Packet>& messages, int heroCount, int firstMonsterSlot) {
    for (const Packet& packet : messages) {
      if (idOf(packet) == FightUnits) readUnits(Reader(packet.body), heroCount, firstMonsterSlot);
      if (idOf(packet) == FightRounds) readRounds(Reader(packet.body));
      if (idOf(packet) == Gains) events.insert("loot");
    }
    EXPECT_EQ(receivedRounds_, announcedRounds_);
    checkResult(heroCount);
  }

  int stars = 0;                 // 0 after a defeat
  std::set<std::string> events;  // kinds of events that have happened in the battle

 private:
  struct Life {
    int now = 0, full = 0;
  };

  void readUnits(Reader body, int heroCount, int firstMonsterSlot) {
    const int unitCount = body.u8();
    for (int i = 0; i < unitCount; ++i) {
      body.u16();  // id
      const int life = body.i32();
      body.u64();  // life and energy that the unit gains in each round
      const bool isHero = i < heroCount;
      const int slot = isHero ? i : firstMonsterSlot + (i - heroCount);
      lives_[slot] = {.now = life, .full = life};
    }
    EXPECT_TRUE(body.atEnd());
  }

  void readRounds(Reader body) {
    constexpr size_t kOriginSize = 24;  // says what kind of fight it was
    const bool isFirstMessage = body.u8();
    const int roundsInMessage = body.u8();
    stars = body.u8();
    announcedRounds_ = body.u8();
    if (isFirstMessage) body.raw(kOriginSize);
    for (int round = 0; round < roundsInMessage; ++round) {
      const int actionCount = body.u8();
      for (int action = 0; action < actionCount; ++action) {
        readAction(body);
      }
    }
    receivedRounds_ += roundsInMessage;
    EXPECT_TRUE(body.atEnd());
  }

  void readAction(Reader& body) {
    constexpr uint8_t kCritical = 1, kMissed = 8;
    const uint8_t actor = body.u8();
    const uint16_t skill = body.u16();
    const int32_t actorLifeChange = body.i32();
    const int targetCount = body.u8();
    EXPECT_GT(lives_[actor].now, 0) << "A fighter without life has acted.";
    events.insert(skill ? "skill" : "attack");
    if (targetCount > 1) events.insert("several targets");

    for (int slot = 0; slot < 2 * kSlotsPerTeam; ++slot) {
      const uint32_t states = body.u32();
      if (states) events.insert("state");
    }
    for (int i = 0; i < targetCount; ++i) {
      const uint8_t slot = body.u8();
      const uint8_t flags = body.u8();
      const int32_t lifeChange = body.i32();
      EXPECT_GT(lives_[slot].now, 0) << "A fighter without life was the target of an action.";
      if (flags & kCritical) events.insert("critical");
      if (flags & kMissed) events.insert("miss");
      if (lifeChange > 0) events.insert("heal");
      changeLife(slot, lifeChange);
    }
    if (actorLifeChange) events.insert("poison");
    changeLife(actor, actorLifeChange);
  }

  void changeLife(int slot, int change) {
    Life& life = lives_[slot];
    life.now = std::clamp(life.now + change, 0, life.full);
  }

  // Checks that one team has fallen. A victory brings three stars, minus one for each fallen hero.
  void checkResult(int heroCount) {
    int fallenHeroes = 0, fallenMonsters = 0;
    for (const auto& [slot, life] : lives_) {
      if (life.now > 0) continue;
      const bool isHero = slot < kSlotsPerTeam;
      int& fallen = isHero ? fallenHeroes : fallenMonsters;
      ++fallen;
    }
    if (stars > 0) {
      const int monsterCount = static_cast<int>(lives_.size()) - heroCount;
      EXPECT_EQ(fallenMonsters, monsterCount);
      EXPECT_EQ(stars, 3 - fallenHeroes);
    } else {
      EXPECT_EQ(fallenHeroes, heroCount);
    }
    events.insert(stars > 0 ? "victory" : "defeat");
    if (fallenHeroes > 0) events.insert("fallen hero");
  }

  std::map<int, Life> lives_;  // keys are slots
  int receivedRounds_ = 0, announcedRounds_ = 0;
};

// Player's values in the messages that a client has received for his battles, and the events of these battles.
struct Progress {
  uint32_t silver = 1000;  // balance of new players
  uint16_t level = 1;
  uint16_t chapter = 1;         // chapter of the idle battles
  uint16_t highestChapter = 1;  // highest chapter that any message has contained
  std::set<std::string> events;

  void update(const std::vector<Packet>& messages) {
    constexpr FieldAt<uint16_t> kChapter{0};
    for (const Packet& packet : messages) {
      if (idOf(packet) == Chapter) {
        chapter = kChapter.in(packet.body);
        highestChapter = std::max(highestChapter, chapter);
      }
      if (idOf(packet) != Balances) continue;
      const uint8_t group = kValueGroup.in(packet.body);
      if (group == Money) silver = kSilver.in(packet.body);
      if (group == Level) level = kNewLevel.in(packet.body);
    }
  }
};

// Requests a battle, and returns all messages that arrive for it.
std::vector<Packet> fight(Client& game, const Body& battle = idleBattle()) {
  game.send(FightInChapter, battle);
  std::vector<Packet> messages = receiveAll(game);
  std::erase_if(messages, isAboutWorldBoss);
  return messages;
}

// Lets a new player fight a boss three times, and then idle battles. Playback checks each battle.
Progress fightManyBattles(Client& game) {
  constexpr int kHeroCount = 2, kBossBattles = 3, kBattles = 20;
  constexpr uint16_t kLastWinnableChapter = 2;  // for new players
  Progress progress;
  for (int i = 0; i < kBattles; ++i) {
    const bool isBoss = i < kBossBattles;
    const Body battle = isBoss ? bossBattle(progress.chapter) : idleBattle(progress.chapter);
    const std::vector<Packet> messages = fight(game, battle);
    const Playback playback(messages, kHeroCount, isBoss ? kBossSlot : kFirstMonsterSlot);
    progress.events.insert(playback.events.begin(), playback.events.end());

    const uint32_t silverBefore = progress.silver;
    progress.update(messages);
    const bool hasMoreSilver = progress.silver > silverBefore;
    const bool isVictory = playback.stars > 0;
    EXPECT_EQ(hasMoreSilver, isVictory) << "Only victories bring silver.";
  }
  EXPECT_LE(progress.highestChapter, kLastWinnableChapter) << "Idle battles must not move on too early.";
  return progress;
}

TEST_F(PeerTest, BattlesHaveAllKindsOfEventsAndBringRewards) {
  start();
  std::set<std::string> events;
  uint16_t highestLevel = 1;
  for (const uint8_t characterClass : {1, 2, 3}) {
    Client game = newcomer("LinChe" + std::to_string(characterClass), characterClass);
    const Progress progress = fightManyBattles(game);
    events.insert(progress.events.begin(), progress.events.end());
    highestLevel = std::max(highestLevel, progress.level);
  }
  EXPECT_THAT(events, IsSupersetOf({"attack", "skill", "several targets", "miss", "critical", "heal", "state",
                                    "fallen hero", "victory", "defeat", "loot"}));
  EXPECT_GT(highestLevel, 1) << "Victories must bring enough experience for a new level.";
}

TEST_F(PeerTest, BattlesInClosedChaptersAreRefused) {
  constexpr uint16_t kClosedChapter = 2;
  start();
  Client game = newcomer();
  game.send(FightInChapter, idleBattle(kClosedChapter));
  EXPECT_EQ(expectRefusal(game), NotOpen) << "A newcomer has opened only the first chapter.";
}

// Clients request idle battles by themselves, and repeat a request if the battle arrives late. So the server must
// ignore an early request. But a player who has chosen to fight a boss needs a reply.
TEST_F(PeerTest, EarlyIdleBattleIsIgnoredAndEarlyBossBattleIsRefused) {
  start(kOneBattlePerHour);
  Client game = newcomer();
  fight(game);
  const std::vector<Packet> repliesToSecondRequest = fight(game);
  EXPECT_THAT(repliesToSecondRequest, IsEmpty());
  game.send(FightInChapter, bossBattle());
  EXPECT_EQ(expectRefusal(game), BattleTooEarly);
}

// The player has fought an idle battle a minute ago, in the present chapter. The next one is due in an hour.
class BetweenBattles : public PreparedPlayer {
 protected:
  static constexpr uint16_t kPresentChapter = 3, kOtherChapter = 2;

  void SetUp() override {
    const auto aMinuteAgo = std::chrono::system_clock::now() - std::chrono::minutes(1);
    const auto lastBattle = aMinuteAgo.time_since_epoch() / std::chrono::milliseconds(1);
    play(R"({"highestChapter": 3, "chapter": 3, "chapters": [[3, {"fights": 5, "wins": 5}]], "lastBattle": )" +
             std::to_string(lastBattle) + "}",
         kOneBattlePerHour);
  }
  MessageIds requestIdleBattle(uint16_t chapter) { return request(FightInChapter, idleBattle(chapter)); }
};

TEST_F(BetweenBattles, RequestsForIdleBattlesOnlyChangeTheChapter) {
  constexpr FieldAt<uint16_t> kChapter{0};
  EXPECT_THAT(requestIdleBattle(kPresentChapter), IsEmpty())
      << "The client may only have repeated its request for the last battle.";
  EXPECT_THAT(requestIdleBattle(kOtherChapter), ElementsAre(Chapter))
      << "The server must only confirm the chosen chapter, because no battle is due yet.";
  EXPECT_EQ(kChapter.in(received(Chapter)), kOtherChapter);
}

TEST_F(BetweenBattles, BossesCannotBeFought) {
  EXPECT_TRUE(isRefused(FightInChapter, bossBattle(kOtherChapter)))
      << "The player must wait until the next battle is due, in whichever chapter the boss is.";
}

TEST_F(BetweenBattles, QuickBattlesNeedAnEarlierBattleInTheirChapter) {
  requestIdleBattle(kOtherChapter);  // only chooses the chapter, because no battle is due yet
  EXPECT_TRUE(isRefused(StartQuickBattles, quickBattles(kOtherChapter)));
}

TEST_F(PeerTest, QuickBattlesArePossibleTwiceADay) {
  constexpr FieldAt<uint32_t> kTimesToday{0};          // field of the reply
  constexpr FieldAt<uint32_t> kRewardedExperience{0};  // field of BattleReport
  constexpr uint32_t kIngotsAtFirst = 100, kPrice = 20;

  startWithRole(R"({"level": 20, "ingots": 100})");
  Client game = enterWithPreparedRole();
  game.send(StartQuickBattles, quickBattles());
  EXPECT_EQ(expectRefusal(game), NotOpen) << "The player must fight an ordinary battle in this chapter before.";
  fight(game);

  struct Case {
    uint32_t timesToday, ingotsLeft;
  };
  for (const auto& [timesToday, ingotsLeft] : {Case{1, kIngotsAtFirst}, Case{2, kIngotsAtFirst - kPrice}}) {
    game.send(StartQuickBattles, quickBattles());
    EXPECT_EQ(kTimesToday.in(game.expect(StartQuickBattles)), timesToday);
    EXPECT_EQ(kIngots.in(game.expect(Balances)), ingotsLeft) << "Only the first time is free.";
    EXPECT_GT(kRewardedExperience.in(game.expect(BattleReport)), 0u);
  }
  game.send(StartQuickBattles, quickBattles());
  EXPECT_EQ(expectRefusal(game), DoneForToday) << "A third time needs a VIP level.";
}

// Ids in small tables, in which the only chapter has one mission. Its two monsters are of the same kind, and often
// leave a necklace behind.
constexpr int kMission = 301, kBossMission = 310, kMonster = 4001, kDrop = 9, kNecklace = 801;

// Replaces tables in the folder by the small ones.
void writeSmallTables(const std::filesystem::path& folder) {
  // Writes a table that has one row with this number of columns. All cells that `cells` lacks are 0.
  const auto writeTable = [&](const char* name, size_t columnCount, const std::map<size_t, int>& cells) {
    constexpr const char* kByteOrderMark = "\xEF\xBB\xBF";
    constexpr int kVersion = 1, kRowCount = 1;
    std::ofstream file(folder / name);
    file << kByteOrderMark << kVersion << '^' << kRowCount << '^' << columnCount << "\r\n";
    for (size_t column = 0; column < columnCount; ++column) {
      const int cell = cells.contains(column) ? cells.at(column) : 0;
      file << (column > 0 ? "^" : "") << cell;
    }
  };
  namespace Chapters = peer::StoryColumn;
  namespace Missions = peer::MissionColumn;
  namespace Monsters = peer::MonsterColumn;
  namespace Drops = peer::DropColumn;
  constexpr size_t kId = 0, kSecondMonster = Missions::Monsters + 2 * Missions::MonsterWidth;
  constexpr size_t kChapterColumns = 34, kMissionColumns = 57, kMonsterColumns = 56;  // numbers of columns
  writeTable("StoryBaseData.txt", kChapterColumns,
             {{kId, 1}, {Chapters::Level, 1}, {Chapters::BossMission, kBossMission}, {Chapters::Missions, kMission}});
  writeTable("MissionBaseData.txt", kMissionColumns,
             {{kId, kMission},
              {Missions::Experience, 40},
              {Missions::Silver, 7},
              {Missions::Drop, kDrop},
              {Missions::Monsters, kMonster},
              {kSecondMonster, kMonster}});
  writeTable("MonsterBaseData.txt", kMonsterColumns, {{kId, kMonster}, {Monsters::Level, 1}, {Monsters::Strength, 20}});
  constexpr size_t kDropKind = Drops::Drops, kDropId = kDropKind + 1, kDropCount = kDropKind + 2;
  writeTable("DesignDrop.txt", Drops::End,
             {{kId, kDrop},
              {Drops::Count, 1},
              {kDropKind, peer::Thing::Equipment},
              {kDropId, kNecklace},
              {kDropCount, 1},
              {Drops::Chances, 50}});
}

// Returns the ids of the monsters in a new player's battle.
std::vector<int> monstersIn(const std::vector<Packet>& battle) {
  constexpr size_t kFirstUnit = 1, kUnitSize = 14, kHeroCount = 2;  // the heroes are the first units
  constexpr FieldAt<uint16_t> kUnitId{0};
  std::vector<int> monsters;
  for (const Packet& packet : battle) {
    if (idOf(packet) != FightUnits) continue;
    for (size_t unit = kFirstUnit + kHeroCount * kUnitSize; unit < packet.body.size(); unit += kUnitSize) {
      monsters.push_back(kUnitId.in(packet.body, unit));
    }
  }
  return monsters;
}

// Returns the ids of the pieces of equipment that a battle has brought. Each Gains message must contain one piece, and
// nothing else.
std::vector<int> gainedPiecesIn(const std::vector<Packet>& battle) {
  constexpr size_t kFirstPiece = 4, kGainedPieceSize = 35, kOtherListsSize = 8;
  constexpr FieldAt<uint16_t> kGainedId{0};
  std::vector<int> pieces;
  for (const Packet& packet : battle) {
    if (idOf(packet) != Gains) continue;
    EXPECT_EQ(packet.body.size(), kFirstPiece + kGainedPieceSize + kOtherListsSize);
    pieces.push_back(kGainedId.in(packet.body, kFirstPiece));
  }
  return pieces;
}

// In the small tables, each battle has two monsters of one kind, and only a necklace can drop.
TEST_F(PeerTest, MonstersAndRewardsComeFromTheTables) {
  const auto content = folder_.path / "content", data = content / "data";
  std::filesystem::create_directories(content);
  std::filesystem::copy(kContentFolder + "/data", data);
  writeSmallTables(data);
  start({"--content", content});
  Client game = newcomer();

  std::vector<int> drops;  // ids of the gained pieces
  for (int battle = 0; battle < 20; ++battle) {
    const std::vector<Packet> messages = fight(game);
    EXPECT_THAT(monstersIn(messages), ElementsAre(kMonster, kMonster));
    for (const int piece : gainedPiecesIn(messages)) {
      drops.push_back(piece);
    }
  }
  EXPECT_THAT(drops, Not(IsEmpty())) << "So many battles must bring at least one necklace.";
  EXPECT_THAT(drops, Each(kNecklace));
}

}  // namespace
