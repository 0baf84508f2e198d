#include "tests/peer/PeerTest.h"

namespace {

using peer::Body;

constexpr uint32_t kFull = 101, kStrong = 102, kOrphaned = 103, kOpen = 104, kOwn = 107;

// A player of level 20 who can afford everything.
class GuildAtTheServers : public PreparedPlayer {
 protected:
  const std::string& reply(uint8_t main, uint8_t sub) { return bodies_[{main, sub}]; }
  void SetUp() override { play(R"({"level": 20, "vip": 8, "silver": 100000, "ingots": 5000, "contribution": 100})"); }
  std::string join(uint32_t guild) { return ask(21, 3, Body().u32(guild)); }
  std::string found(const std::string& name) { return ask(21, 5, Body().text(name, 24)); }
  // The records of the member list.
  struct Member {
    uint32_t id;
    uint8_t post;
    uint32_t contribution;
    int32_t hoursAway;
  };
  std::vector<Member> members() {
    EXPECT_EQ(ask(21, 7, {}), "21/7");
    const std::string& body = reply(21, 7);
    std::vector<Member> list;
    for (size_t at0 = 4; at0 < body.size(); at0 += 50) {
      list.push_back({at<uint32_t>(body, at0), at<uint8_t>(body, at0 + 28), at<uint32_t>(body, at0 + 42),
                      at<int32_t>(body, at0 + 46)});
    }
    return list;
  }
  uint32_t refusedWith() { return at<uint32_t>(reply(2, 1), 0); }
  static constexpr const char* kWelcome = "21/12 21/3 21/2 21/20";
};

TEST_F(GuildAtTheServers, IsFoundAndJoined) {
  EXPECT_EQ(ask(21, 1, {}), "21/1");
  const std::string list = reply(21, 1);
  ASSERT_EQ(list.size(), 4u + 4 * 180);
  EXPECT_EQ(at<uint32_t>(list, 4), kFull);
  EXPECT_EQ(at<uint8_t>(list, 4 + 156), 10) << "members";
  ask(21, 1, {});
  EXPECT_EQ(at<uint32_t>(reply(21, 1), 4), 105u) << "others, when asked again";

  EXPECT_EQ(ask(21, 9, Body().u32(kOpen)), "21/9");
  EXPECT_EQ(ask(21, 9, Body().u32(999)), "2/1");
  EXPECT_EQ(join(kFull), "2/1");
  EXPECT_EQ(join(kStrong), "2/1");
  EXPECT_EQ(ask(21, 2, {}), "2/1") << "in no guild yet";
  EXPECT_EQ(join(kOpen), kWelcome);
  EXPECT_EQ(at<uint32_t>(reply(21, 12), 0), kOpen);
  EXPECT_EQ(reply(21, 2).size(), 226u);
  EXPECT_EQ(join(kOpen), "2/1") << "in one already";
  EXPECT_EQ(ask(21, 6, Body().u32(48)), "2/1") << "members do not expel";
  EXPECT_EQ(ask(21, 15, Body().text("x", 128)), "2/1");
  EXPECT_EQ(ask(21, 4, {}), "21/4");
  EXPECT_EQ(reply(21, 4)[0], 1);

  EXPECT_EQ(join(kOrphaned), kWelcome);
  EXPECT_GE(members().front().hoursAway, 7 * 24);
  ask(21, 25, {});
  EXPECT_EQ(reply(21, 25)[0], 1) << "nobody has seen the leader for a week";
  EXPECT_EQ(members().front().post, 2);
  ask(21, 25, {});
  EXPECT_EQ(reply(21, 25)[0], 0);
}

TEST_F(GuildAtTheServers, IsFoundedAndLed) {
  EXPECT_EQ(found("沧浪会"), "2/1") << "taken";
  EXPECT_EQ(found("两 字"), "2/1") << "unfit";
  EXPECT_EQ(found("沧海一声笑听潮"), "2/15 21/12 21/5 21/2 21/20") << "as long as a name may be";
  EXPECT_EQ(textAt(reply(21, 2), 4, 24), "沧海一声笑听潮");
  EXPECT_EQ(at<uint32_t>(reply(21, 2), 0), kOwn);
  EXPECT_EQ(at<uint8_t>(reply(21, 2), 180 + 28), 2) << "the leader";
  EXPECT_EQ(ask(21, 4, {}), "21/4");
  EXPECT_EQ(reply(21, 4)[0], 0) << "who cannot leave";

  const std::vector<Member> others = members();
  ASSERT_GE(others.size(), 4u) << "nobody founds a guild alone";
  const auto setPost = [&](uint32_t member, uint32_t post) { return ask(21, 10, Body().u32(member).u32(post)); };
  EXPECT_EQ(setPost(others[1].id, 1), "21/10");
  EXPECT_EQ(setPost(others[2].id, 1), "2/1") << "one officer at level 1";
  EXPECT_EQ(refusedWith(), OthersWereFaster) << "as who asks has still seen a place";
  EXPECT_EQ(setPost(others[0].id, 0), "2/1") << "the leader himself";
  EXPECT_EQ(ask(21, 6, Body().u32(others[0].id)), "2/1");
  EXPECT_EQ(ask(21, 6, Body().u32(others[2].id)), "21/20 21/6");
  EXPECT_EQ(members().size(), others.size() - 1);

  const std::string full(128, 'x');
  EXPECT_EQ(ask(21, 15, Body().raw(full)), "21/15");
  EXPECT_EQ(ask(21, 16, Body().u32(3'000'000)), "2/1");
  EXPECT_EQ(ask(21, 16, Body().u32(1000)), "21/16");
  ask(21, 2, {});
  EXPECT_EQ(reply(21, 2).substr(28, 128), full) << "without a zero at its end";

  EXPECT_EQ(setPost(others[1].id, 2), "21/10");
  EXPECT_EQ(setPost(others[3].id, 1), "2/1") << "an ordinary member now";
}

TEST_F(GuildAtTheServers, IsPaidAndPays) {
  found("听潮阁");
  const auto checkIn = [&](uint8_t kind) { return ask(21, 11, Body().u8(kind).u8(0)); };
  EXPECT_EQ(checkIn(3), "2/15 21/12 21/20 21/11");
  EXPECT_EQ(at<uint32_t>(reply(21, 12), 4), 340u) << "contribution";
  EXPECT_EQ(at<uint32_t>(reply(21, 20), 10), 240u) << "fund";
  EXPECT_EQ(checkIn(3), "2/1") << "once a day at VIP 8";
  EXPECT_EQ(checkIn(4), "2/1");

  EXPECT_EQ(ask(21, 24, {}), "2/1") << "no exercise room yet";
  EXPECT_EQ(ask(21, 23, {}), "21/20 21/23");
  EXPECT_EQ(at<uint32_t>(reply(21, 23), 0), 40u);
  EXPECT_EQ(ask(21, 23, {}), "2/1") << "the guild is too small for the next level";
  for (int i = 1; i <= 3; ++i) {
    EXPECT_THAT(ask(21, 24, {}), testing::EndsWith("21/24"));
    EXPECT_EQ(reply(21, 24)[0], i);
  }
  EXPECT_EQ(ask(21, 24, {}), "2/1") << "three a day";

  EXPECT_EQ(ask(21, 13, {}), "21/13");
  EXPECT_EQ(reply(21, 13)[0], 2) << "goods, at level 1";
  const auto buy = [&](uint16_t goods) { return ask(21, 14, Body().u16(goods).u16(1)); };
  for (int i = 4; i >= 0; --i) {
    EXPECT_EQ(buy(1), "2/15 21/12 21/14");
    EXPECT_EQ(at<uint16_t>(reply(21, 14), 2), i);
  }
  EXPECT_EQ(reply(21, 14).size(), 4u + 43);
  EXPECT_EQ(buy(1), "2/1") << "sold out";
  EXPECT_EQ(buy(3), "2/1") << "not on offer yet";
  EXPECT_EQ(members().front().contribution, 240u) << "what he has given, and not what he has left";
}

// Both see what the next level costs, and tap.
TEST_F(GuildAtTheServers, PaysForWhatItsOfficersHaveSeen) {
  play(R"({"level": 40, "world": {"guilds": {"founded": 1, "all": [{"id": 101, "name": "听潮阁", "level": 10,
    "experience": 235, "fund": 50000, "members": [{"id": 1001, "post": 2}, {"id": 1002, "post": 1}]}]}}})");
  Client officer = newcomer();
  for (int level = 1; level <= 2; ++level) {
    officer.send(21, 23);
    EXPECT_EQ(at<uint8_t>(officer.expect(21, 23), 4), level) << "who pays knows what he does";
  }
  EXPECT_THAT(ask(21, 23, {}), testing::EndsWith("2/1"));
  EXPECT_EQ(refusedWith(), FundJustUsed);
  EXPECT_EQ(at<uint32_t>(reply(21, 20), 6), 50000u) << "nothing comes after the last level";
  EXPECT_EQ(ask(25, 1, Body().u8(0)), "2/1");
  game_.reset();
  start("", 0, {"--clock", "10"});
  game_ = std::make_unique<Client>(enter("tour", "tour123"));
  game_->send(21, 23);
  EXPECT_EQ(at<uint8_t>(game_->expect(21, 23), 4), 3);
}

TEST_F(GuildAtTheServers, FightsBosses) {
  join(kOpen);
  const auto fight = [&](uint32_t chapter) { return ask(21, 19, Body().u32(chapter)); };
  EXPECT_EQ(ask(21, 17, {}), "21/20 21/17");
  const uint32_t life = at<uint32_t>(reply(21, 17), 8);
  EXPECT_EQ(fight(5), "2/1") << "closed";
  EXPECT_EQ(fight(1), "2/16 2/15 21/12 21/20 21/19 21/22");
  const std::string result = reply(21, 19);
  EXPECT_EQ(at<uint32_t>(result, 4), life - at<uint32_t>(result, 8));
  EXPECT_EQ(at<uint32_t>(reply(21, 22), 8), at<uint32_t>(result, 4));
  EXPECT_NE(at<uint32_t>(reply(21, 22), 12), 0u) << "he recovers";
  fight(1);
  EXPECT_EQ(fight(1), "2/1") << "twice a day";
  EXPECT_EQ(ask(21, 18, Body().u32(1)), "2/1") << "only officers wake him";

  EXPECT_EQ(ask(21, 21, Body().u32(1)), "21/21");
  const std::string ranks = reply(21, 21);
  ASSERT_EQ(ranks.size(), 8u + 37 * at<uint32_t>(ranks, 4));
  EXPECT_GE(at<uint32_t>(ranks, 8 + 33), at<uint32_t>(ranks, 8 + 37 + 33)) << "the best first";
}

TEST_F(GuildAtTheServers, IsThereAgainAfterARestart) {
  found("听潮阁");
  ask(21, 11, Body().u8(3).u8(0));
  game_.reset();
  start();
  Client again = enter("tour", "tour123");
  const std::string state = again.expect(21, 12);
  EXPECT_EQ(at<uint32_t>(state, 0), kOwn);
  EXPECT_EQ(at<uint8_t>(state, 10), 1) << "checked in today";
}

}  // namespace
