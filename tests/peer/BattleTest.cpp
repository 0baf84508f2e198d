#include <algorithm>
#include <chrono>
#include <fstream>
#include <map>
#include <set>

#include "tests/peer/PeerTest.h"

namespace {

using peer::Packet;
using peer::Reader;
using testing::IsSupersetOf;

// Plays a record back as clients do, and tells what there was to see.
class Playback {
 public:
  Playback(const std::vector<Packet>& messages, int heroes, int firstMonster = 8) {
    for (const Packet& packet : messages) {
      if (packet.main == 8 && packet.sub == 2) readUnits(Reader(packet.body), heroes, firstMonster);
      if (packet.main == 8 && packet.sub == 3) readRounds(Reader(packet.body));
      if (packet.main == 2 && packet.sub == 16) seen.insert("loot");
    }
    EXPECT_EQ(rounds, total);
    const int fallen = fallenFrom(0);
    if (stars > 0) {
      EXPECT_EQ(fallenFrom(8), static_cast<int>(life_.size()) - heroes);
      EXPECT_EQ(stars, 3 - fallen);
    } else {
      EXPECT_EQ(fallen, heroes);
    }
    seen.insert(stars > 0 ? "victory" : "defeat");
    if (fallen) seen.insert("fallen hero");
  }

  int packets = 0, rounds = 0, total = 0, stars = 0;
  std::set<std::string> seen;

 private:
  void readUnits(Reader body, int heroes, int firstMonster) {
    const int count = body.u8();
    for (int i = 0; i < count; ++i) {
      body.u16();
      const int life = body.i32();
      body.u64();
      life_[i < heroes ? i : firstMonster + i - heroes] = {life, life};
    }
    EXPECT_TRUE(body.atEnd());
  }

  void readRounds(Reader body) {
    ++packets;
    const bool first = body.u8();
    const int count = body.u8();
    stars = body.u8();
    total = body.u8();
    if (first) body.raw(24);
    for (int round = 0; round < count; ++round) {
      for (int actions = body.u8(); actions > 0; --actions) {
        readAction(body);
      }
    }
    rounds += count;
    EXPECT_TRUE(body.atEnd());
  }

  void readAction(Reader& body) {
    const uint8_t actor = body.u8();
    const uint16_t skill = body.u16();
    const int32_t own = body.i32();
    const int targets = body.u8();
    EXPECT_GT(life_[actor].now, 0) << "only the living act";
    seen.insert(skill ? "skill" : "attack");
    if (targets > 1) seen.insert("several targets");
    for (int slot = 0; slot < 16; ++slot) {
      if (body.u32()) seen.insert("state");
    }
    for (int i = 0; i < targets; ++i) {
      const uint8_t slot = body.u8(), flags = body.u8();
      const int32_t value = body.i32();
      EXPECT_GT(life_[slot].now, 0) << "only the living are hit";
      if (flags & 1) seen.insert("critical");
      if (flags & 8) seen.insert("miss");
      if (value > 0) seen.insert("heal");
      change(slot, value);
    }
    if (own) seen.insert("poison");
    change(actor, own);
  }

  struct Life {
    int now = 0, full = 0;
  };
  void change(int slot, int by) { life_[slot].now = std::clamp(life_[slot].now + by, 0, life_[slot].full); }
  int fallenFrom(int firstSlot) {
    return std::ranges::count_if(
        life_, [&](const auto& entry) { return entry.first / 8 == firstSlot / 8 && entry.second.now == 0; });
  }

  std::map<int, Life> life_;
};

// All that comes for one battle.
std::vector<Packet> fight(Client& game, uint16_t chapter = 1, bool boss = false) {
  game.send(8, 1, battle(chapter, boss));
  game.send(2, 7);  // answered behind it
  return game.receiveUntil(2, 7);
}

TEST_F(PeerTest, MakesUpVariedBattles) {
  start();
  std::set<std::string> seen;
  uint16_t level = 1, newest = 1;
  constexpr uint8_t kMoney = 0, kLevel = 5;
  for (const uint8_t race : {1, 2, 3}) {
    Client game = newcomer("LinChe" + std::to_string(race), race);
    uint16_t chapter = 1;
    uint32_t silver = 0;
    for (int i = 0; i < 20; ++i) {
      const bool boss = i < 3;
      const std::vector<Packet> packets = fight(game, chapter, boss);
      const Playback playback(packets, 2, boss ? 13 : 8);
      seen.insert(playback.seen.begin(), playback.seen.end());
      for (const Packet& packet : packets) {
        if (packet.main == 2 && packet.sub == 11) newest = std::max(newest, chapter = at<uint16_t>(packet.body, 0));
        if (packet.main != 2 || packet.sub != 15) continue;
        if (packet.body[0] == kLevel) level = std::max(level, at<uint16_t>(packet.body, 5));
        if (packet.body[0] != kMoney) continue;
        EXPECT_EQ(at<uint32_t>(packet.body, 5) > silver, playback.stars > 0 || i == 0);
        silver = at<uint32_t>(packet.body, 5);
      }
    }
  }
  EXPECT_THAT(seen, IsSupersetOf({"attack", "skill", "several targets", "miss", "critical", "heal", "state",
                                  "fallen hero", "victory", "defeat", "loot"}));
  EXPECT_GT(level, 1);
  EXPECT_LE(newest, 2) << "the battles only move on to where they would be won";
}

TEST_F(PeerTest, RefusesBattlesThatCannotBe) {
  start("", 3600);
  Client game = newcomer();
  game.send(8, 1, battle(2));
  EXPECT_EQ(refusal(game), NotOpen);
  fight(game);
  const auto isAnswer = [](const Packet& packet) { return packet.main != 19; };  // events go on at any second
  EXPECT_EQ(std::ranges::count_if(fight(game), isAnswer), 1) << "who asks again because it is late hears nothing of it";
  game.send(8, 1, battle(1, true));
  EXPECT_EQ(refusal(game), BattleTooEarly);
}

// He is there at once, and fights when it is time.
TEST_F(PreparedPlayer, GoesToAnotherChapterBeforeTheNextBattle) {
  const auto before = std::chrono::system_clock::now() - std::chrono::minutes(1);
  const auto last = before.time_since_epoch() / std::chrono::milliseconds(1);
  play(R"({"highestChapter": 3, "chapter": 3, "chapters": [[3, {"fights": 5, "wins": 5}]], "lastBattle": )" +
           std::to_string(last) + "}",
       3600);
  EXPECT_EQ(ask(8, 1, battle(3)), "") << "he has lost a battle with the connection, and the next one comes in time";
  EXPECT_EQ(ask(8, 1, battle(2, true)), "2/1") << "too early";
  EXPECT_EQ(ask(8, 1, battle(2)), "2/11");
  EXPECT_EQ(at<uint16_t>(bodies_[{2, 11}], 0), 2);
  EXPECT_EQ(ask(8, 7, peer::Body().u16(2).u16(0)), "2/1") << "nobody knows yet how quick battles there would end";
}

TEST_F(PeerTest, SellsQuickBattles) {
  start();
  Client game = newcomer();
  const auto buy = [&] { game.send(8, 7, peer::Body().u32(1)); };
  buy();
  EXPECT_EQ(refusal(game), NotOpen) << "nobody knows yet how they would end";
  for (int i = 0; i < 10; ++i) {
    fight(game);
  }
  uint32_t number = 0;
  for (const uint32_t ingotsLeft : {100, 80}) {
    buy();
    EXPECT_EQ(at<uint32_t>(game.expect(8, 7), 0), ++number);
    EXPECT_EQ(at<uint32_t>(game.expect(2, 15), 9), ingotsLeft);
    EXPECT_GT(at<uint32_t>(game.expect(8, 8), 0), 0u) << "experience";
  }
  buy();
  EXPECT_EQ(refusal(game), DoneForToday);
}

TEST_F(PeerTest, TakesMonstersAndRewardsFromTheContent) {
  const auto content = folder_.path / "content", data = content / "data";
  std::filesystem::create_directories(content);
  std::filesystem::copy(kContentFolder + "/data", data);
  const auto write = [&](const char* name, const std::map<int, int>& cells, int columns) {
    std::ofstream file(data / name);
    file << "\xEF\xBB\xBF"
         << "1^1^" << columns << "\r\n";
    for (int i = 0; i < columns; ++i) {
      file << (i ? "^" : "") << (cells.contains(i) ? cells.at(i) : 0);
    }
  };
  write("StoryBaseData.txt", {{0, 1}, {3, 1}, {12, 310}, {14, 301}}, 34);
  write("MissionBaseData.txt", {{0, 301}, {9, 40}, {11, 7}, {14, 9}, {20, 4001}, {26, 4001}}, 57);
  write("MonsterBaseData.txt", {{0, 4001}, {12, 1}, {13, 20}}, 56);
  write("DesignDrop.txt", {{0, 9}, {1, 1}, {2, 2}, {3, 801}, {4, 1}, {5, 50}}, 22);
  start("", 0, {"--content", content});
  Client game = newcomer();
  bool dropped = false;
  for (int i = 0; i < 20; ++i) {
    for (const Packet& packet : fight(game)) {
      if (packet.main == 8 && packet.sub == 2) {
        ASSERT_EQ(packet.body.size(), 1u + 4 * 14);
        EXPECT_EQ(at<uint16_t>(packet.body, 1 + 2 * 14), 4001);
      }
      if (packet.main == 2 && packet.sub == 16) {
        dropped = true;
        ASSERT_EQ(packet.body.size(), 4u + 35 + 8);
        EXPECT_EQ(at<uint16_t>(packet.body, 4), 801);
      }
    }
  }
  EXPECT_TRUE(dropped);
}

}  // namespace
