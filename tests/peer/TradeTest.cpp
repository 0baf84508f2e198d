#include <set>

#include "tests/peer/PeerTest.h"

namespace {

using peer::Body;

enum Uid : uint64_t { kLead = 1, kPartner = 2, kGatherer = 3 };
constexpr uint8_t kEscort = 1, kHerbs = 2;
constexpr uint32_t kStranger = 951;

// The leader of a guild that can afford a camp.
class TradeAtTheServers : public PreparedPlayer {
 protected:
  const std::string& reply(uint8_t main, uint8_t sub) { return bodies_[{main, sub}]; }
  void SetUp() override {
    play(R"({"level": 40, "vip": 0, "silver": 1000000, "items": [{"uid": 9, "id": 6001, "count": 200}],
      "heroes": [{"uid": 1, "id": 1, "position": 0}, {"uid": 2, "id": 10}, {"uid": 3, "id": 13}],
      "world": {"guilds": {"founded": 1, "all": [{"id": 101, "name": "听潮阁", "level": 1, "fund": 200,
        "members": [{"id": 1001, "post": 2}, {"id": 951}]}]}}})");
  }
  std::string learn(uint64_t hero, uint8_t kind) { return ask(24, 2, Body().u64(hero).u8(kind)); }
  std::string send(uint64_t hero, uint8_t map) { return ask(25, 2, Body().u64(hero).u8(map)); }
  std::string gather(uint8_t map) { return ask(24, 4, Body().u64(kGatherer).u8(map)); }
  // Everybody comes back. From then on nobody fails to break through.
  void returnLater(int seconds) {
    game_.reset();
    start("", 0, {"--clock", std::to_string(seconds), "--breakthrough-failures", "0"});
    game_ = std::make_unique<Client>(enter("tour", "tour123"));
    game_->expect(22, 1);
    game_->send(2, 7);
    game_->expect(2, 7);
  }
};

TEST_F(TradeAtTheServers, IsLearntBeforeAnybodySetsOut) {
  EXPECT_EQ(ask(25, 1, Body().u8(0)), "21/20 25/1");
  EXPECT_EQ(ask(25, 1, Body().u8(1)), "2/1") << "the guild is too small";
  EXPECT_EQ(send(kLead, 1), "2/1") << "he has not learnt it";
  EXPECT_EQ(learn(kLead, kHerbs), "2/1") << "not his trade";
  EXPECT_EQ(learn(kLead, kEscort), "2/15 24/2");
  EXPECT_EQ(learn(kLead, kEscort), "2/1") << "practice comes first";
  EXPECT_EQ(send(kLead, 2), "2/1") << "for larger camps";
  EXPECT_EQ(send(kLead, 1), "25/11 25/2");
  EXPECT_EQ(send(kLead, 1), "2/1") << "away";
  learn(kPartner, kEscort);
  EXPECT_EQ(send(kPartner, 1), "2/1") << "one escort at VIP 0";
  EXPECT_EQ(ask(25, 9, {}), "25/9");
  EXPECT_EQ(reply(25, 9).size(), 1u + 176);
}

TEST_F(TradeAtTheServers, PaysThoseWhoReturn) {
  ask(25, 1, Body().u8(0));
  learn(kLead, kEscort);
  learn(kGatherer, kHerbs);
  send(kLead, 1);
  const auto team = at<uint32_t>(reply(25, 11), 0);
  EXPECT_EQ(ask(25, 4, Body().u32(team)), "25/4") << "the own call stands in the chat, too";
  EXPECT_EQ(gather(1), "24/4 24/3");
  EXPECT_EQ(reply(24, 3)[4], 1) << "on the way";
  EXPECT_EQ(gather(1), "2/1");
  EXPECT_EQ(ask(25, 7, Body().u32(team)), "2/1") << "too early";
  EXPECT_EQ(ask(24, 6, Body().u64(kGatherer)), "2/1");

  returnLater(700);
  EXPECT_EQ(ask(25, 8, Body().u32(team)), "25/8");
  EXPECT_EQ(ask(25, 7, Body().u32(team)), "2/15 25/7");
  const std::string award = reply(25, 7);
  EXPECT_EQ(award.back(), 1) << "the first level";
  EXPECT_EQ(ask(25, 7, Body().u32(team)), "2/1") << "only once";
  EXPECT_EQ(ask(24, 5, Body().u64(kGatherer)), "24/5");
  EXPECT_EQ(ask(24, 6, Body().u64(kGatherer)), "2/15 24/6 24/3");
  EXPECT_EQ(reply(24, 3)[4], 0) << "at home";
  EXPECT_EQ(ask(24, 6, Body().u64(kGatherer)), "2/1");
}

// He has another id then, and another face.
TEST_F(TradeAtTheServers, KnowsWhoHasBrokenThroughOnTheRoad) {
  ask(25, 1, Body().u8(0));
  learn(kLead, kEscort);
  send(kLead, 1);
  const auto team = at<uint32_t>(reply(25, 11), 0);
  returnLater(0);
  EXPECT_THAT(ask(5, 8, Body().u64(kLead).zeros(10).u8(0)), testing::HasSubstr("24/1")) << "else clients forget it";
  const auto lead = at<uint64_t>(reply(5, 8), 20);
  EXPECT_EQ(send(lead, 1), "2/1") << "away";
  returnLater(700);
  EXPECT_EQ(ask(25, 9, {}), "25/9");
  EXPECT_EQ(at<uint16_t>(reply(25, 9), 1 + 11 + 4), 4) << "as he looks now";
  EXPECT_EQ(ask(25, 7, Body().u32(team)), "2/15 25/7");
  EXPECT_EQ(send(lead, 1), "25/11 25/2");
}

// A recruit of the same name breaks through and leaves the player; the partner has nothing to do with it.
TEST_F(TradeAtTheServers, KnowsAPartnerFromARecruit) {
  play(R"({"heroes": [{"uid": 1, "id": 1, "position": 0}, {"uid": 2, "id": 10},
    {"uid": 20, "id": 10, "level": 1}, {"uid": 21, "id": 10, "level": 1}, {"uid": 22, "id": 10, "level": 1},
    {"uid": 23, "id": 10, "level": 1}]})");
  ask(25, 1, Body().u8(0));
  learn(kPartner, kEscort);
  ask(24, 1, {});
  EXPECT_EQ(reply(24, 1)[0], 2) << "one of each name: clients would take the recruit's skill for the partner's";
  EXPECT_EQ(send(kPartner, 1), "25/11 25/2");
  const auto team = at<uint32_t>(reply(25, 11), 0);
  returnLater(0);
  ask(5, 8, Body().u64(20).zeros(10).u8(2).u64(21).u64(22));
  const auto recruit = at<uint64_t>(reply(5, 8), 20);
  ask(25, 9, {});
  EXPECT_EQ(at<uint16_t>(reply(25, 9), 1 + 11 + 4), 10) << "the partner leads it";
  EXPECT_EQ(ask(5, 9, Body().u64(23).u8(1).u64(recruit)), "5/9 5/10");
  returnLater(700);
  EXPECT_EQ(ask(25, 8, Body().u32(team)), "25/8");
  EXPECT_EQ(ask(25, 7, Body().u32(team)), "2/15 25/7");
  EXPECT_EQ(reply(25, 7).back(), 1) << "and has learnt from it";
}

// Older servers knew heroes by their id alone, and let such a recruit take the partner's trade along.
TEST_F(TradeAtTheServers, TakesRolesOfOlderServers) {
  play(R"({"heroes": [{"uid": 1, "id": 1, "position": 0}, {"uid": 2, "id": 10}], "trade": {
    "skills": [{"hero": 16, "kind": 1, "quality": 2, "level": 6}, {"hero": 10, "kind": 1}, {"hero": 14, "kind": 2}],
    "herbs": [{"hero": 14, "map": 1, "start": 1}]}, "world": {"escorts": {"sent": 3, "all": [
    {"id": 5001, "map": 1, "start": 1, "members": [{"role": 1001, "hero": 16}, {}, {}, {}, {}]},
    {"id": 5002, "map": 1, "start": 1, "members": [{"role": 1001, "hero": 14}, {}, {}, {}, {}]},
    {"id": 951, "map": 1, "start": 1, "members": [{"role": 951, "hero": 10}, {"role": 1001, "hero": 15}, {}, {}, {}]}]}}})");
  const auto escorts = [&] {
    ask(25, 9, {});
    return +reply(25, 9)[0];
  };
  for (int tries = 0; tries < 100 && escorts() > 1; ++tries) {
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
  }
  EXPECT_EQ(escorts(), 1) << "who is no longer there has nothing to collect: it was paid";
  EXPECT_EQ(at<uint16_t>(reply(25, 9), 1 + 11 + 4), 10) << "the partner's";
  EXPECT_EQ(ask(25, 7, Body().u32(5001)), "2/15 25/7");
  EXPECT_EQ(reply(25, 7).back(), 7);
}

TEST_F(TradeAtTheServers, LetsPlayersHelpOneAnother) {
  const auto help = [&](uint8_t place) { return ask(25, 3, Body().u64(kLead).u32(kStranger).u8(place)); };
  EXPECT_EQ(ask(25, 4, Body().u32(7)), "25/4") << "the chat does not know who is in the guild";
  EXPECT_EQ(ask(25, 4, Body().u32(kStranger)), "25/4");
  EXPECT_EQ(help(2), "2/1") << "not learnt yet";
  learn(kLead, kEscort);
  EXPECT_EQ(help(2), "2/1") << "his quality is not good enough for that road";
  returnLater(7500 - 3000);
  EXPECT_EQ(ask(25, 4, Body().u32(kStranger)), "25/4") << "clients tell whoever is too late";
}

TEST_F(TradeAtTheServers, FindsSomebodyToRob) {
  EXPECT_EQ(ask(25, 10, {}), "25/10");
  EXPECT_EQ(reply(25, 10)[0], 3);
  ask(25, 5, Body().u8(1));
  EXPECT_EQ(reply(25, 5), std::string(1, 1)) << "nothing without a camp";
  ask(25, 1, Body().u8(0));
  ask(25, 5, Body().u8(1));
  ASSERT_EQ(reply(25, 5).size(), 181u);
  EXPECT_GT(at<uint32_t>(reply(25, 5), 177), 0u);
  const auto first = at<uint32_t>(reply(25, 5), 1);
  constexpr size_t kSearches = 40;
  std::set<uint32_t> others;
  for (size_t search = 0; search < kSearches; ++search) {
    ask(25, 5, Body().u8(1));
    others.insert(at<uint32_t>(reply(25, 5), 1));
  }
  EXPECT_EQ(others.size(), kSearches) << "each of them can still be robbed";
  EXPECT_FALSE(others.contains(first));
  ask(25, 6, Body().u32(first));
  EXPECT_EQ(reply(25, 10)[0], 2) << "it waited for its turn while somebody else was looked for";
  EXPECT_EQ(ask(25, 6, Body().u32(first)), "2/1") << "only once";
}

}  // namespace
