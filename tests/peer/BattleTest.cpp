#include <algorithm>
#include <chrono>
#include <fstream>
#include <map>
#include <set>

#include "tests/peer/PeerTest.h"

namespace {

using namespace message;
using peer::Packet;
using peer::Reader;
using testing::IsSupersetOf;

bool hasId(const Packet& packet, MessageId id) { return MessageId{packet.main, packet.sub} == id; }

constexpr int kFirstMonsterSlot = 8;
constexpr int kBossSlot = 13;

// Plays a battle back as clients do, checks that it is possible, and collects the kinds of events in it.
class Playback {
 public:
  // `firstMonster` is the slot of the first monster.
  Playback(const std::vector<Packet>& messages, int heroes, int firstMonster) {
    for (const Packet& packet : messages) {
      if (hasId(packet, FightUnits)) readUnits(Reader(packet.body), heroes, firstMonster);
      if (hasId(packet, FightRounds)) readRounds(Reader(packet.body));
      if (hasId(packet, Gains)) seen.insert("loot");
    }
    EXPECT_EQ(receivedRounds_, announcedRounds_);

    const int fallenHeroes = countFallen(0);
    if (stars > 0) {
      const int monsters = static_cast<int>(lives_.size()) - heroes;
      EXPECT_EQ(countFallen(kFirstMonsterSlot), monsters);
      EXPECT_EQ(stars, 3 - fallenHeroes);
    } else {
      EXPECT_EQ(fallenHeroes, heroes);
    }
    seen.insert(stars > 0 ? "victory" : "defeat");
    if (fallenHeroes > 0) seen.insert("fallen hero");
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
      const int slot = i < heroes ? i : firstMonster + i - heroes;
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
    constexpr int kSlots = 16;
    constexpr uint8_t kCritical = 1, kMissed = 8;
    const uint8_t actor = body.u8();
    const uint16_t skill = body.u16();
    const int32_t actorLifeChange = body.i32();
    const int targets = body.u8();
    EXPECT_GT(lives_[actor].now, 0) << "A fighter without life has acted.";
    seen.insert(skill ? "skill" : "attack");
    if (targets > 1) seen.insert("several targets");

    for (int slot = 0; slot < kSlots; ++slot) {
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
  // Returns the number of fallen fighters in the team that begins with this slot.
  int countFallen(int firstSlot) {
    return std::ranges::count_if(lives_, [&](const auto& entry) {
      const auto& [slot, life] = entry;
      return slot / 8 == firstSlot / 8 && life.now == 0;
    });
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
  constexpr Field<uint16_t> kChapter{0}, kPlayerLevel{5};
  start();
  std::set<std::string> seen;
  uint16_t highestLevel = 1, highestChapter = 1;
  for (const uint8_t characterClass : {1, 2, 3}) {
    Client game = newcomer("LinChe" + std::to_string(characterClass), characterClass);
    uint16_t chapter = 1;
    uint32_t silver = 0;
    for (int i = 0; i < 20; ++i) {
      const bool isBoss = i < 3;
      const std::vector<Packet> messages = fight(game, chapter, isBoss);
      const Playback playback(messages, 2, isBoss ? kBossSlot : kFirstMonsterSlot);
      seen.insert(playback.seen.begin(), playback.seen.end());

      for (const Packet& packet : messages) {
        if (hasId(packet, Chapter)) {
          chapter = kChapter.in(packet.body);
          highestChapter = std::max(highestChapter, chapter);
        }
        if (!hasId(packet, Balances)) continue;
        const uint8_t group = kValueGroup.in(packet.body);
        if (group == kLevel) highestLevel = std::max(highestLevel, kPlayerLevel.in(packet.body));
        if (group != kMoney) continue;
        const bool hasMoreSilver = kSilver.in(packet.body) > silver;
        EXPECT_EQ(hasMoreSilver, playback.stars > 0 || i == 0) << "Only victories bring silver.";
        silver = kSilver.in(packet.body);
      }
    }
  }
  EXPECT_THAT(seen, IsSupersetOf({"attack", "skill", "several targets", "miss", "critical", "heal", "state",
                                  "fallen hero", "victory", "defeat", "loot"}));
  EXPECT_GT(highestLevel, 1);
  EXPECT_LE(highestChapter, 2) << "Idle battles must not open a chapter in which the player would lose.";
}

TEST_F(PeerTest, BattlesInClosedChaptersOrBeforeTheirTimeAreRefused) {
  constexpr int kSecondsBetweenBattles = 3600;
  start("", kSecondsBetweenBattles);
  Client game = newcomer();
  game.send(FightInChapter, battle(2));
  EXPECT_EQ(refusal(game), NotOpen);

  fight(game);
  const auto isReply = [](const Packet& packet) {
    constexpr uint8_t kWorldBoss = 19;  // main id of messages that can arrive at any time
    return packet.main != kWorldBoss;
  };
  EXPECT_EQ(std::ranges::count_if(fight(game), isReply), 1)
      << "A repeated request for the next idle battle gets no reply. Only that to the heartbeat may arrive.";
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
      << "A client that has lost a battle with its connection repeats the request. The battle comes when it is due.";
  EXPECT_TRUE(isRefused(FightInChapter, battle(2, true))) << "The boss can't be fought yet.";
  EXPECT_THAT(request(FightInChapter, battle(2)), testing::ElementsAre(Chapter));
  EXPECT_EQ(at<uint16_t>(received(Chapter), 0), 2);
  const auto quickBattles = peer::Body().u16(2).u16(0);
  EXPECT_TRUE(isRefused(StartSweep, quickBattles)) << "The player hasn't fought in this chapter yet.";
}

TEST_F(PeerTest, QuickBattlesAreSoldTwiceADay) {
  constexpr Field<uint32_t> kTimesToday{0}, kExperience{0};
  start();
  Client game = newcomer();
  const auto requestQuickBattles = [&] {
    constexpr uint16_t kChapter = 1, kNoSweep = 0;
    game.send(StartSweep, peer::Body().u16(kChapter).u16(kNoSweep));
  };
  requestQuickBattles();
  EXPECT_EQ(refusal(game), NotOpen) << "The player hasn't fought in this chapter yet.";
  for (int i = 0; i < 10; ++i) {
    fight(game);
  }

  uint32_t times = 0;
  for (const uint32_t ingotsLeft : {100, 80}) {
    ++times;
    requestQuickBattles();
    EXPECT_EQ(kTimesToday.in(game.expect(StartSweep)), times);
    EXPECT_EQ(kIngots.in(game.expect(Balances)), ingotsLeft);
    EXPECT_GT(kExperience.in(game.expect(BattleReport)), 0u);
  }
  requestQuickBattles();
  EXPECT_EQ(refusal(game), DoneForToday);
}

TEST_F(PeerTest, MonstersAndRewardsComeFromTheTables) {
  constexpr int kMission = 301, kBossMission = 310, kMonster = 4001, kDrop = 9, kPiece = 801;
  const auto content = folder_.path / "content", data = content / "data";
  std::filesystem::create_directories(content);
  std::filesystem::copy(kContentFolder + "/data", data);

  // Writes a table with one row. Cells that `cells` lacks are 0.
  const auto writeTable = [&](const char* name, const std::map<int, int>& cells, int columns) {
    std::ofstream file(data / name);
    file << "\xEF\xBB\xBF"
         << "1^1^" << columns << "\r\n";
    for (int column = 0; column < columns; ++column) {
      file << (column ? "^" : "") << (cells.contains(column) ? cells.at(column) : 0);
    }
  };
  // The columns are explained in peer/Columns.h.
  writeTable("StoryBaseData.txt", {{0, 1}, {3, 1}, {12, kBossMission}, {14, kMission}}, 34);
  writeTable("MissionBaseData.txt", {{0, kMission}, {9, 40}, {11, 7}, {14, kDrop}, {20, kMonster}, {26, kMonster}}, 57);
  writeTable("MonsterBaseData.txt", {{0, kMonster}, {12, 1}, {13, 20}}, 56);
  writeTable("DesignDrop.txt", {{0, kDrop}, {1, 1}, {2, 2}, {3, kPiece}, {4, 1}, {5, 50}}, 22);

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
