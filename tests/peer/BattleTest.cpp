#include <algorithm>
#include <chrono>
#include <fstream>
#include <functional>
#include <map>
#include <set>

#include "peer/Columns.h"
#include "peer/Things.h"
#include "tests/peer/PeerTest.h"

namespace {

using namespace message;
using peer::Packet;
using peer::Reader;
using testing::IsSupersetOf;

bool hasId(const Packet& packet, MessageId id) { return MessageId{packet.main, packet.sub} == id; }

// Each team has eight slots. The player's heroes have the first ones.
constexpr int kSlotsPerTeam = 8;
constexpr int kFirstMonsterSlot = kSlotsPerTeam;
constexpr int kBossSlot = 13;

// Plays a battle back as clients do, and checks that the battle is possible.
class Playback {
 public:
  // `messages` are those that arrive for the battle. The player has `heroes` heroes in the first slots, and the
  // monsters have the slots from `firstMonster` on.
  Playback(const std::vector<Packet>& messages, int heroes, int firstMonster) {
    for (const Packet& packet : messages) {
      if (hasId(packet, FightUnits)) readUnits(Reader(packet.body), heroes, firstMonster);
      if (hasId(packet, FightRounds)) readRounds(Reader(packet.body));
      if (hasId(packet, Gains)) seen.insert("loot");
    }
    EXPECT_EQ(receivedRounds_, announcedRounds_);
    checkResult(heroes);
  }

  int stars = 0;               // 0 after a defeat
  std::set<std::string> seen;  // kinds of events

 private:
  struct Life {
    int now = 0, full = 0;
  };

  void readUnits(Reader body, int heroes, int firstMonster) {
    const int count = body.u8();
    for (int i = 0; i < count; ++i) {
      body.u16();  // id
      const int life = body.i32();
      body.u64();  // gains of life and energy in each round
      const bool isHero = i < heroes;
      const int slot = isHero ? i : firstMonster + i - heroes;
      lives_[slot] = {life, life};
    }
    EXPECT_TRUE(body.atEnd());
  }

  void readRounds(Reader body) {
    constexpr size_t kOriginSize = 24;  // says what kind of fight it was
    const bool isFirstMessage = body.u8();
    const int count = body.u8();
    stars = body.u8();
    announcedRounds_ = body.u8();
    if (isFirstMessage) body.raw(kOriginSize);
    for (int round = 0; round < count; ++round) {
      for (int actions = body.u8(); actions > 0; --actions) {
        readAction(body);
      }
    }
    receivedRounds_ += count;
    EXPECT_TRUE(body.atEnd());
  }

  void readAction(Reader& body) {
    constexpr uint8_t kCritical = 1, kMissed = 8;
    const uint8_t actor = body.u8();
    const uint16_t skill = body.u16();
    const int32_t actorLifeChange = body.i32();
    const int targets = body.u8();
    EXPECT_GT(lives_[actor].now, 0) << "A fighter without life has acted.";
    seen.insert(skill ? "skill" : "attack");
    if (targets > 1) seen.insert("several targets");

    for (int slot = 0; slot < 2 * kSlotsPerTeam; ++slot) {
      const uint32_t states = body.u32();
      if (states) seen.insert("state");
    }
    for (int i = 0; i < targets; ++i) {
      const uint8_t slot = body.u8();
      const uint8_t flags = body.u8();
      const int32_t lifeChange = body.i32();
      EXPECT_GT(lives_[slot].now, 0) << "A fighter without life was the target of an action.";
      if (flags & kCritical) seen.insert("critical");
      if (flags & kMissed) seen.insert("miss");
      if (lifeChange > 0) seen.insert("heal");
      changeLife(slot, lifeChange);
    }
    if (actorLifeChange) seen.insert("poison");
    changeLife(actor, actorLifeChange);
  }

  void changeLife(int slot, int change) {
    Life& life = lives_[slot];
    life.now = std::clamp(life.now + change, 0, life.full);
  }

  // Checks that the number of stars matches the fallen heroes and monsters.
  void checkResult(int heroes) {
    enum Team { Heroes, Monsters };
    const auto countFallen = [&](Team team) {
      return std::ranges::count_if(lives_, [&](const auto& entry) {
        const auto& [slot, life] = entry;
        return slot / kSlotsPerTeam == team && life.now == 0;
      });
    };
    const auto fallenHeroes = static_cast<int>(countFallen(Heroes));
    if (stars > 0) {
      const int monsters = static_cast<int>(lives_.size()) - heroes;
      EXPECT_EQ(countFallen(Monsters), monsters);
      EXPECT_EQ(stars, 3 - fallenHeroes);
    } else {
      EXPECT_EQ(fallenHeroes, heroes);
    }
    seen.insert(stars > 0 ? "victory" : "defeat");
    if (fallenHeroes > 0) seen.insert("fallen hero");
  }

  std::map<int, Life> lives_;  // keys are slots
  int receivedRounds_ = 0, announcedRounds_ = 0;
};

// Starts a battle, and returns all messages that arrive for it.
std::vector<Packet> fight(Client& game, uint16_t chapter = 1, bool boss = false) {
  game.send(FightInChapter, battle(chapter, boss));
  game.send(Heartbeat);  // its reply arrives after those to the first request
  return game.receiveUntil(Heartbeat);
}

TEST_F(PeerTest, BattlesAreVariedAndBringRewards) {
  constexpr Field<uint8_t> kValueGroup{0};  // field of Balances
  constexpr uint8_t kMoney = 0, kLevel = 5;
  constexpr Field<uint16_t> kChapter{0}, kLevelInBalances{5};
  constexpr int kHeroes = 2, kBossBattles = 3, kBattles = 20;
  start();
  std::set<std::string> seen;
  uint16_t highestLevel = 1, highestChapter = 1;
  for (const uint8_t characterClass : {1, 2, 3}) {
    Client game = newcomer("LinChe" + std::to_string(characterClass), characterClass);
    uint16_t chapter = 1;
    uint32_t silver = 0;
    for (int i = 0; i < kBattles; ++i) {
      const bool isBoss = i < kBossBattles;
      const std::vector<Packet> messages = fight(game, chapter, isBoss);
      const Playback playback(messages, kHeroes, isBoss ? kBossSlot : kFirstMonsterSlot);
      seen.insert(playback.seen.begin(), playback.seen.end());

      for (const Packet& packet : messages) {
        if (hasId(packet, Chapter)) {
          chapter = kChapter.in(packet.body);
          highestChapter = std::max(highestChapter, chapter);
        }
        if (!hasId(packet, Balances)) continue;
        const uint8_t group = kValueGroup.in(packet.body);
        if (group == kLevel) highestLevel = std::max(highestLevel, kLevelInBalances.in(packet.body));
        if (group != kMoney) continue;
        const bool hasMoreSilver = kSilver.in(packet.body) > silver;
        const bool isFirstBattle = i == 0;  // the test counts the silver before it as 0
        EXPECT_EQ(hasMoreSilver, playback.stars > 0 || isFirstBattle) << "Only victories bring silver.";
        silver = kSilver.in(packet.body);
      }
    }
  }
  EXPECT_THAT(seen, IsSupersetOf({"attack", "skill", "several targets", "miss", "critical", "heal", "state",
                                  "fallen hero", "victory", "defeat", "loot"}));
  EXPECT_GT(highestLevel, 1) << "Victories must bring enough experience for a new level.";
  EXPECT_LE(highestChapter, 2) << "Idle battles must not move to a chapter in which the player would lose.";
}

TEST_F(PeerTest, BattlesInClosedChaptersOrBeforeTheirTimeAreRefused) {
  constexpr int kSecondsBetweenBattles = 3600;
  start("", kSecondsBetweenBattles);
  Client game = newcomer();
  game.send(FightInChapter, battle(2));
  EXPECT_EQ(refusal(game), NotOpen);

  fight(game);
  EXPECT_EQ(std::ranges::count_if(fight(game), std::not_fn(isAboutWorldBoss)), 1)
      << "A repeated request for the next idle battle gets no reply. Only the heartbeat does.";
  game.send(FightInChapter, battle(1, true));
  EXPECT_EQ(refusal(game), BattleTooEarly);
}

TEST_F(PreparedPlayer, ChapterCanChangeBeforeTheNextBattle) {
  constexpr int kSecondsBetweenBattles = 3600;
  const auto aMinuteAgo = std::chrono::system_clock::now() - std::chrono::minutes(1);
  const auto lastBattle = aMinuteAgo.time_since_epoch() / std::chrono::milliseconds(1);
  play(R"({"highestChapter": 3, "chapter": 3, "chapters": [[3, {"fights": 5, "wins": 5}]], "lastBattle": )" +
           std::to_string(lastBattle) + "}",
       kSecondsBetweenBattles);
  EXPECT_THAT(request(FightInChapter, battle(3)), testing::IsEmpty())
      << "The client may have requested this battle before it lost its connection. The next battle isn't due yet.";
  EXPECT_TRUE(isRefused(FightInChapter, battle(2, true))) << "A battle against a boss must wait for its time, too.";
  EXPECT_THAT(request(FightInChapter, battle(2)), testing::ElementsAre(Chapter));
  EXPECT_EQ(at<uint16_t>(received(Chapter), 0), 2);
  EXPECT_TRUE(isRefused(StartSweep, quickBattles(2))) << "The player hasn't fought in this chapter yet.";
}

TEST_F(PeerTest, QuickBattlesArePossibleTwiceADay) {
  constexpr Field<uint32_t> kTimesToday{0}, kExperience{0};
  constexpr uint32_t kIngotsAtFirst = 100, kPrice = 20;
  start();
  Client game = newcomer();
  game.send(StartSweep, quickBattles());
  EXPECT_EQ(refusal(game), NotOpen) << "The player hasn't fought in this chapter yet.";
  for (int i = 0; i < 10; ++i) {
    fight(game);
  }

  struct Case {
    uint32_t timesToday, ingotsLeft;
  };
  for (const Case& c : {Case{1, kIngotsAtFirst}, Case{2, kIngotsAtFirst - kPrice}}) {
    game.send(StartSweep, quickBattles());
    EXPECT_EQ(kTimesToday.in(game.expect(StartSweep)), c.timesToday);
    EXPECT_EQ(kIngots.in(game.expect(Balances)), c.ingotsLeft) << "Only the first time is free.";
    EXPECT_GT(kExperience.in(game.expect(BattleReport)), 0u);
  }
  game.send(StartSweep, quickBattles());
  EXPECT_EQ(refusal(game), DoneForToday);
}

TEST_F(PeerTest, MonstersAndRewardsComeFromTheTables) {
  constexpr int kMission = 301, kBossMission = 310, kMonster = 4001, kDrop = 9, kPiece = 801;
  const auto content = folder_.path / "content", data = content / "data";
  std::filesystem::create_directories(content);
  std::filesystem::copy(kContentFolder + "/data", data);

  // Writes a table with one row. `cells` has the cells by column. All others are 0.
  const auto writeTable = [&](const char* name, const std::map<size_t, int>& cells, size_t columns) {
    std::ofstream file(data / name);
    file << "\xEF\xBB\xBF"
         << "1^1^" << columns << "\r\n";
    for (size_t column = 0; column < columns; ++column) {
      file << (column ? "^" : "") << (cells.contains(column) ? cells.at(column) : 0);
    }
  };
  namespace Chapters = peer::StoryColumn;
  namespace Missions = peer::MissionColumn;
  namespace Monsters = peer::MonsterColumn;
  namespace Drops = peer::DropColumn;
  constexpr size_t kId = 0, kSecondMonster = Missions::Monsters + 2 * Missions::MonsterWidth;
  writeTable("StoryBaseData.txt",
             {{kId, 1}, {Chapters::Level, 1}, {Chapters::BossMission, kBossMission}, {Chapters::Missions, kMission}},
             34);
  writeTable("MissionBaseData.txt",
             {{kId, kMission},
              {Missions::Experience, 40},
              {Missions::Silver, 7},
              {Missions::Drop, kDrop},
              {Missions::Monsters, kMonster},
              {kSecondMonster, kMonster}},
             57);
  writeTable("MonsterBaseData.txt", {{kId, kMonster}, {Monsters::Level, 1}, {Monsters::Strength, 20}}, 56);
  writeTable("DesignDrop.txt",
             {{kId, kDrop},
              {Drops::Count, 1},
              {Drops::Drops, peer::Thing::Equipment},
              {Drops::Drops + 1, kPiece},
              {Drops::Drops + 2, 1},
              {Drops::Chances, 50}},
             Drops::End);

  start("", 0, {"--content", content});
  Client game = newcomer();
  bool hasDropped = false;
  for (int i = 0; i < 20; ++i) {
    for (const Packet& packet : fight(game)) {
      if (hasId(packet, FightUnits)) {
        constexpr size_t kCountSize = 1, kUnitSize = 14, kHeroes = 2, kMonsters = 2;
        ASSERT_EQ(packet.body.size(), kCountSize + (kHeroes + kMonsters) * kUnitSize);
        EXPECT_EQ(at<uint16_t>(packet.body, kCountSize + kHeroes * kUnitSize), kMonster);
      }
      if (hasId(packet, Gains)) {
        constexpr size_t kListsBefore = 4, kGainedPieceSize = 35, kListsAfter = 8;
        hasDropped = true;
        ASSERT_EQ(packet.body.size(), kListsBefore + kGainedPieceSize + kListsAfter);
        EXPECT_EQ(at<uint16_t>(packet.body, kListsBefore), kPiece);
      }
    }
  }
  EXPECT_TRUE(hasDropped);
}

}  // namespace
