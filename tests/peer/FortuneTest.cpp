#include "peer/Roles.h"
#include "tests/peer/PeerTest.h"

namespace {

using namespace message;
using peer::Body;

// --- The wealth god ---

constexpr uint32_t kSilverAtFirst = 1000, kSilverPerTap = 1400;
constexpr uint16_t kTapsToBeatGod = 100;

// Returns the body of TapWealthGod and of ChallengeWealthGod: the number of taps in a run.
Body taps(uint16_t count) { return Body().u16(count); }

// The player taps the god in runs of a few seconds. After each run, he has to wait.
TEST_F(PeerTest, WealthGodPaysForTapsAndThenNeedsACoolDown) {
  constexpr int kTaps = 20;
  constexpr uint32_t kOneMinute = 60;
  constexpr FieldAt<uint8_t> kNextRun{1};
  constexpr FieldAt<uint32_t> kSecondsOfCoolDown{3};

  start();
  Client game = newcomer();
  game.send(TapWealthGod, taps(kTaps));
  EXPECT_EQ(kSilver.in(game.expect(Balances)), kSilverAtFirst + kTaps * kSilverPerTap);
  const std::string god = game.expect(WealthGod);
  EXPECT_EQ(kNextRun.in(god), 2) << "The taps were the first run.";
  EXPECT_GT(kSecondsOfCoolDown.in(god), kOneMinute) << "A long cool-down must have begun.";
  game.expect(TapWealthGod);  // the reply itself comes last

  game.send(TapWealthGod, taps(kTaps));
  EXPECT_EQ(expectRefusal(game), NotPossible) << "The cool-down isn't over.";
}

TEST_F(PeerTest, PlayersCanEndTheCoolDownOfTheWealthGod) {
  start();
  Client game = newcomer();
  game.send(TapWealthGod, taps(1));  // begins a cool-down
  game.send(EndCoolDown);
  game.expect(EndCoolDown);
}

TEST_F(PeerTest, NewcomersCannotChallengeTheWealthGodOrRaiseHisLevel) {
  start();
  Client game = newcomer();
  game.send(ChallengeWealthGod, taps(kTapsToBeatGod));
  EXPECT_EQ(expectRefusal(game), NotPossible)
      << "The player must tap the god in nine ordinary runs before a challenge.";
  game.send(RaiseWealthGod);
  EXPECT_EQ(expectRefusal(game), NotPossible) << "The player must beat the god before.";
}

constexpr const char* kReadyForChallenge = R"({"wealthGod": {"runs": 9}})";

struct RedPacket {
  uint64_t uid;
  uint32_t itemsInFirstShare;
};
// Returns the red packets that the player can open.
std::vector<RedPacket> listRedPackets(Client& player) {
  constexpr size_t kFirstRecord = 2, kRecordSize = 330;
  constexpr FieldAt<uint64_t> kPacketUid{0};
  constexpr FieldAt<uint32_t> kItemsInFirstShare{74};
  player.send(ListRedPackets);
  const std::string list = player.expect(ListRedPackets);
  std::vector<RedPacket> redPackets;
  for (size_t record = kFirstRecord; record < list.size(); record += kRecordSize) {
    redPackets.push_back({kPacketUid.in(list, record), kItemsInFirstShare.in(list, record)});
  }
  return redPackets;
}

TEST_F(PreparedPlayer, ChallengeOfTheWealthGodPaysForEachTap) {
  constexpr FieldAt<uint8_t> kIsWon{0};
  play(kReadyForChallenge);
  game_->send(ChallengeWealthGod, taps(kTapsToBeatGod));
  EXPECT_EQ(kSilver.in(game_->expect(Balances)), kSilverAtFirst + kTapsToBeatGod * kSilverPerTap);
  EXPECT_EQ(kIsWon.in(game_->expect(ChallengeWealthGod)), 1);
}

// The winner gets his share at once. The others must open the red packet.
TEST_F(PreparedPlayer, VictoryOverTheWealthGodBringsARedPacketWithOneShareForEachPlayer) {
  constexpr FieldAt<uint32_t> kItemsInShare{2}, kPacketsOpenedToday{6};
  play(kReadyForChallenge);
  game_->send(ChallengeWealthGod, taps(kTapsToBeatGod));
  const uint32_t itemsOfWinner = kItemsInShare.in(game_->expect(OpenRedPacket));

  Client other = newcomer();
  const std::vector<RedPacket> redPackets = listRedPackets(other);
  ASSERT_EQ(redPackets.size(), 1u);
  EXPECT_EQ(redPackets[0].itemsInFirstShare, itemsOfWinner) << "The first share is that of the winner.";

  const Body redPacket = Body().u64(redPackets[0].uid);
  other.send(OpenRedPacket, redPacket);
  EXPECT_EQ(kPacketsOpenedToday.in(other.expect(OpenRedPacket)), 1u);
  other.send(OpenRedPacket, redPacket);
  EXPECT_EQ(expectRefusal(other), NotPossible) << "The player has his share already.";
}

// --- Other events ---

// The invitation code of a player is his role id. New players get the next free ids.
constexpr uint32_t kCodeOfFirstPlayer = peer::Roles::kFirstId;
// Returns the body of EnterCode.
Body invitationCode(uint32_t code) { return Body().u32(code); }

TEST_F(PeerTest, InvitationCodeMustBelongToAnotherPlayer) {
  constexpr uint32_t kOwnCode = kCodeOfFirstPlayer, kUnknownCode = 4000000000;
  start();
  Client game = newcomer();
  for (const uint32_t code : {kOwnCode, kUnknownCode}) {
    game.send(EnterCode, invitationCode(code));
    EXPECT_EQ(expectRefusal(game), InviterUnknown) << "No other player has the code " << code << '.';
  }
}

// Two players. The second one, LinChe, has just entered the code of the first one.
class Invitation : public PeerTest {
 protected:
  static constexpr int kRewardForCode = 0, kRewardForFirstInvited = 1;  // ids

  void SetUp() override {
    start();
    inviter_ = std::make_unique<Client>(newcomer("WuCen"));
    invited_ = std::make_unique<Client>(newcomer("LinChe"));
    enterCode();
    invited_->expect(EnterCode);
  }
  void enterCode() { invited_->send(EnterCode, invitationCode(kCodeOfFirstPlayer)); }
  // Waits for the message about a reward that the player can claim, and returns the id of the reward.
  static int expectClaimableReward(Client& player) {
    return FieldAt<int32_t>{0}.in(player.expect(ClaimableInvitation));
  }

  std::unique_ptr<Client> inviter_, invited_;
};

TEST_F(Invitation, RewardsBothPlayers) {
  EXPECT_EQ(expectClaimableReward(*invited_), kRewardForCode);
  EXPECT_EQ(expectClaimableReward(*inviter_), kRewardForFirstInvited);
}

TEST_F(Invitation, IsShownToBothPlayers) {
  constexpr FieldAt<int32_t> kHasEnteredCode{24}, kInvitedCount{28};
  constexpr size_t kNameOfFirstInvited = 36;
  EXPECT_EQ(kHasEnteredCode.in(invited_->expect(InvitedPlayers)), 1);

  const std::string shownToInviter = inviter_->expect(InvitedPlayers);
  EXPECT_EQ(kInvitedCount.in(shownToInviter), 1);
  EXPECT_EQ(textAt(shownToInviter, kNameOfFirstInvited, kPlayerNameSize), "LinChe");
}

TEST_F(Invitation, PlayersCanEnterOnlyOneCode) {
  enterCode();
  EXPECT_EQ(expectRefusal(*invited_), NotPossible) << "The player has entered a code before.";
}

TEST_F(Invitation, RewardCanBeClaimedOnce) {
  constexpr FieldAt<int32_t> kIsClaimed{4};
  invited_->send(ClaimInvitation, Body().i32(kRewardForCode));
  EXPECT_EQ(kIsClaimed.in(invited_->expect(ClaimInvitation)), 1);
  invited_->send(ClaimInvitation, Body().i32(kRewardForCode));
  EXPECT_EQ(expectRefusal(*invited_), NotPossible);
}

TEST_F(PeerTest, FirstWorldBossComesAtOnce) {
  constexpr size_t kReplySize = 28;
  constexpr FieldAt<int32_t> kSecondsUntilBoss{4}, kLife{8};
  start();
  Client game = newcomer();
  game.send(WorldBossState);
  const std::string state = game.expect(WorldBossState);
  ASSERT_EQ(state.size(), kReplySize);
  EXPECT_EQ(kSecondsUntilBoss.in(state), 0);
  EXPECT_GT(kLife.in(state), 0);
}

TEST_F(PeerTest, NewcomersAreTooWeakForTheWorldBoss) {
  start();
  Client game = newcomer();
  game.send(AttackWorldBoss);
  EXPECT_EQ(expectRefusal(game), NotPossible) << "A newcomer's combat power is too low.";
}

TEST_F(PeerTest, PlayersWhoHaveNotAttackedTheWorldBossCannotRevive) {
  start();
  Client game = newcomer();
  game.send(Revive);
  EXPECT_EQ(expectRefusal(game), NotPossible);
}

// Returns the number of ranked players in a WorldBossRanking message. Before them, it has the records of the killer and
// of the player himself.
int rankedPlayersIn(const std::string& ranking) {
  constexpr size_t kPlayerSize = 57, kFirstRanked = 2 * kPlayerSize + 1;
  constexpr FieldAt<uint8_t> kPlayerCount{2 * kPlayerSize};
  const int count = kPlayerCount.in(ranking);
  EXPECT_EQ(ranking.size(), kFirstRanked + kPlayerSize * static_cast<size_t>(count));
  return count;
}

TEST_F(PeerTest, BotsAttackTheWorldBossAndAreRanked) {
  constexpr size_t kAttackSize = 37;
  start();
  Client game = newcomer();  // doesn't attack, so only a bot can
  EXPECT_EQ(game.expect(WorldBossAttacked).size(), kAttackSize);
  game.send(WorldBossRanking);
  EXPECT_GT(rankedPlayersIn(game.expect(WorldBossRanking)), 0) << "At least the bot that has attacked must be ranked.";
}

// Fixture for the red packets that all players get each day. The servers are in China, where noon is at four o'clock
// UTC.
class DailyRedPackets : public PeerTest {
 protected:
  void SetUp() override { setenv("TZ", "CST-8", 1); }
  void TearDown() override {
    PeerTest::TearDown();
    setenv("TZ", usualTimeZone_.c_str(), 1);
  }
  // Starts the servers with this value of --clock, which is a time of day, or a number of seconds to add.
  bool areOpenAt(const std::string& clock) {
    constexpr FieldAt<uint32_t> kSecondsUntilOpening{22};
    startWithRole("{}", {"--clock", clock});
    return kSecondsUntilOpening.in(enterWithPreparedRole().expect(EventRedPacket)) == 0;
  }
  // Returns the seconds until a time on the next day in UTC. The time is in seconds, too.
  static std::string secondsUntilTomorrowUtc(int64_t time) {
    constexpr int64_t kDay = 24 * 3600;
    return std::to_string(kDay - std::time(nullptr) % kDay + time);
  }

  const std::string usualTimeZone_ = std::getenv("TZ");
};

TEST_F(DailyRedPackets, OpenAtNoon) {
  EXPECT_FALSE(areOpenAt("11:30:00"));
  EXPECT_TRUE(areOpenAt("12:30:00"));
}

TEST_F(DailyRedPackets, OpenAtNoonInTheTimeZoneOfTheServers) {
  constexpr int64_t kHalfPastNoonInChina = 4 * 3600 + 1800;  // in UTC
  EXPECT_TRUE(areOpenAt(secondsUntilTomorrowUtc(kHalfPastNoonInChina)));
}

}  // namespace
