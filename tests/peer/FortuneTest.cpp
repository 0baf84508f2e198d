#include "tests/peer/PeerTest.h"

namespace {

using peer::Body;

class PeerFortuneTest : public PeerTest {
 protected:
  static uint32_t idOf(const std::string& record) { return at<uint32_t>(record, 78); }

  // A new player, whose record has come.
  Client player(const std::string& name, std::string& record) {
    Client game = gameServer();
    game.send(2, 29, entry(logIn()));
    game.send(2, 4, newRole(name));
    record = game.expect(2, 8);
    game.expect(2, 11);
    return game;
  }
};

TEST_F(PeerFortuneTest, TheGodOfWealthPaysForTapsAndRests) {
  start();
  Client game = newcomer();
  game.send(2, 74, Body().u16(20));
  EXPECT_EQ(at<uint32_t>(game.expect(2, 15), 5), 1000u + 20 * 1400) << "silver";
  const std::string god = game.expect(2, 73);
  EXPECT_EQ(at<uint8_t>(god, 1), 2) << "stage";
  EXPECT_GT(at<uint32_t>(god, 3), 50u) << "cool-down";
  game.expect(2, 74);
  game.send(2, 74, Body().u16(20));
  EXPECT_EQ(refusal(game), NotPossible) << "he rests";
  game.send(2, 75, Body().u16(100));
  EXPECT_EQ(refusal(game), NotPossible) << "only after nine runs";
  game.send(2, 76);
  game.expect(2, 76);
  game.send(2, 77);
  EXPECT_EQ(refusal(game), NotPossible) << "he has not been beaten";
}

TEST_F(PeerFortuneTest, WhoeverBeatsTheGodLeavesSomethingToOthers) {
  const auto changes = folder_.path / "changes.json";
  std::ofstream(changes) << R"({"wealthGod": {"runs": 9}})";
  start("", 0, {"--prepare", changes});
  Client winner = enter("tour", "tour123");
  winner.send(2, 7);
  winner.expect(2, 7);
  winner.send(2, 75, Body().u16(100));
  EXPECT_EQ(at<uint32_t>(winner.expect(2, 15), 5), 1000u + 100 * 1400) << "silver for each tap, as ever";
  EXPECT_EQ(at<uint8_t>(winner.expect(2, 75), 0), 1);
  const uint32_t own = at<uint32_t>(winner.expect(2, 79), 2);

  std::string record;
  Client other = player("LinChe", record);
  other.send(2, 78);
  const std::string packets = other.expect(2, 78);
  EXPECT_EQ(at<uint16_t>(packets, 0), 1);
  EXPECT_EQ(at<uint32_t>(packets, 2 + 42 + 32), own) << "the winner's share";
  other.send(2, 79, Body().u64(at<uint64_t>(packets, 2)));
  EXPECT_EQ(at<uint32_t>(other.expect(2, 79), 6), 1u) << "grabbed today";
  other.send(2, 79, Body().u64(at<uint64_t>(packets, 2)));
  EXPECT_EQ(refusal(other), NotPossible) << "once";
}

TEST_F(PeerFortuneTest, AnInvitationCountsForBoth) {
  start();
  std::string first, second;
  Client inviter = player("WuCen", first);
  Client invited = player("LinChe", second);
  for (const uint32_t code : {idOf(second), 4000000000u}) {
    invited.send(17, 2, Body().u32(code));
    EXPECT_EQ(refusal(invited), InviterUnknown) << code;
  }
  invited.send(17, 2, Body().u32(idOf(first)));
  invited.expect(17, 2);
  EXPECT_EQ(at<int32_t>(invited.expect(17, 0), 24), 1) << "has an inviter";
  EXPECT_EQ(at<int32_t>(invited.expect(17, 3), 0), 0);
  const std::string list = inviter.expect(17, 0);
  EXPECT_EQ(at<int32_t>(list, 28), 1);
  EXPECT_EQ(textAt(list, 36, 24), "LinChe");
  EXPECT_EQ(at<int32_t>(inviter.expect(17, 3), 0), 1);

  invited.send(17, 2, Body().u32(idOf(first)));
  EXPECT_EQ(refusal(invited), NotPossible) << "once";
  invited.send(17, 4, Body().i32(0));
  EXPECT_EQ(at<int32_t>(invited.expect(17, 4), 4), 1);
  invited.send(17, 4, Body().i32(0));
  EXPECT_EQ(refusal(invited), NotPossible);
}

TEST_F(PeerFortuneTest, TheWorldBossIsThereForEverybody) {
  start();
  Client game = newcomer();
  game.send(19, 3);
  const std::string state = game.expect(19, 3);
  ASSERT_EQ(state.size(), 28u);
  EXPECT_EQ(at<int32_t>(state, 4), 0) << "he has come";
  EXPECT_GT(at<int32_t>(state, 8), 0) << "life";
  game.send(8, 11, Body().u16(0).u16(0).u16(0));
  EXPECT_EQ(refusal(game), NotPossible) << "too weak";
  game.send(19, 4, Body().i32(0));
  EXPECT_EQ(refusal(game), NotPossible) << "nothing to revive from";
  EXPECT_EQ(game.expect(19, 1).size(), 37u) << "others strike";
  game.send(19, 2, Body().i32(0));
  const std::string ranking = game.expect(19, 2);
  EXPECT_EQ(ranking.size(), 115 + 57u * at<uint8_t>(ranking, 114));
}

// Where they play, which is eight hours earlier in China.
TEST_F(PeerFortuneTest, RedPacketsOpenAtNoon) {
  constexpr int64_t kDay = 24 * 3600, kHalfPastNoon = 4 * 3600 + 1800;
  const std::string seconds = std::to_string(kDay + kHalfPastNoon - std::time(nullptr) % kDay);
  const std::string zone = std::getenv("TZ");
  setenv("TZ", "CST-8", 1);
  for (const auto& [clock, name, isOpen] :
       {std::tuple{seconds, "LinChe", true}, {"12:30:00", "WuCen", true}, {"11:30:00", "SuYu", false}}) {
    start("", 0, {"--clock", clock});
    EXPECT_EQ(at<uint32_t>(newcomer(name).expect(18, 1), 22) == 0, isOpen) << clock;
  }
  setenv("TZ", zone.c_str(), 1);
}

}  // namespace
