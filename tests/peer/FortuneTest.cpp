#include "peer/Roles.h"
#include "tests/peer/PeerTest.h"

namespace {

using namespace message;
using peer::Body;

// --- The wealth god ---

constexpr uint32_t kSilverAtFirst = 1000, kSilverPerTap = 1400;

// Returns the body of TapWealthGod and of ChallengeWealthGod: the number of taps in a run.
Body taps(uint16_t count) { return Body().u16(count); }

TEST_F(PeerTest, WealthGodPaysForTapsAndThenRests) {
  constexpr int kTaps = 20;
  constexpr Field<uint8_t> kNextRun{1};
  constexpr Field<uint32_t> kSecondsOfCoolDown{3};

  start();
  Client game = newcomer();
  game.send(TapWealthGod, taps(kTaps));
  EXPECT_EQ(kSilver.in(game.expect(Balances)), kSilverAtFirst + kTaps * kSilverPerTap);
  const std::string god = game.expect(WealthGod);
  EXPECT_EQ(kNextRun.in(god), 2);
  EXPECT_GT(kSecondsOfCoolDown.in(god), 50u) << "A cool-down must have begun.";

  game.expect(TapWealthGod);
  game.send(TapWealthGod, taps(kTaps));
  EXPECT_EQ(expectRefusal(game), NotPossible) << "The cool-down isn't over.";
  game.send(EndCoolDown);
  game.expect(EndCoolDown);
}

TEST_F(PeerTest, NewcomersCannotChallengeOrRaiseTheWealthGod) {
  start();
  Client game = newcomer();
  game.send(ChallengeWealthGod, taps(100));
  EXPECT_EQ(expectRefusal(game), NotPossible) << "A challenge is only possible after nine runs.";
  game.send(RaiseWealthGod);
  EXPECT_EQ(expectRefusal(game), NotPossible) << "The player must beat the god before.";
}

TEST_F(PreparedPlayer, VictoryOverTheWealthGodBringsARedPacketForOthers) {
  play(R"({"wealthGod": {"runs": 9}})");  // enough for a challenge
  Client& winner = *game_;
  winner.send(ChallengeWealthGod, taps(100));
  EXPECT_EQ(kSilver.in(winner.expect(Balances)), kSilverAtFirst + 100 * kSilverPerTap)
      << "A challenge pays as much as an ordinary run.";
  constexpr Field<uint8_t> kIsWon{0};
  EXPECT_EQ(kIsWon.in(winner.expect(ChallengeWealthGod)), 1);
  constexpr Field<uint32_t> kItemsInShare{2}, kPacketsOpenedToday{6};  // fields of OpenRedPacket
  const uint32_t itemsOfWinner = kItemsInShare.in(winner.expect(OpenRedPacket));

  // In ListRedPackets. The record of a packet begins with a head. The records of its shares follow.
  constexpr size_t kPacketHeadSize = 42, kFirstPacket = 2, kFirstShare = kFirstPacket + kPacketHeadSize;
  constexpr Field<uint16_t> kPacketCount{0};
  constexpr Field<uint64_t> kPacketUid{0};
  constexpr Field<uint32_t> kItemsInListedShare{32};
  Client other = newcomer();
  other.send(ListRedPackets);
  const std::string packets = other.expect(ListRedPackets);
  EXPECT_EQ(kPacketCount.in(packets), 1);
  EXPECT_EQ(kItemsInListedShare.in(packets, kFirstShare), itemsOfWinner);

  const Body packet = Body().u64(kPacketUid.in(packets, kFirstPacket));
  other.send(OpenRedPacket, packet);
  EXPECT_EQ(kPacketsOpenedToday.in(other.expect(OpenRedPacket)), 1u);
  other.send(OpenRedPacket, packet);
  EXPECT_EQ(expectRefusal(other), NotPossible) << "A player gets only one share of each red packet.";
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

TEST_F(PeerTest, InvitationCodeRewardsBothPlayers) {
  start();
  Client inviter = newcomer("WuCen");
  Client invited = newcomer("LinChe");

  constexpr Field<int32_t> kHasEnteredCode{24}, kInvitedCount{28};  // fields of InvitedPlayers
  constexpr size_t kNameOfFirstInvited = 36;
  constexpr Field<int32_t> kReward{0};  // field of ClaimableInvitation
  constexpr int kRewardForCode = 0, kRewardForFirstInvitation = 1;
  invited.send(EnterCode, invitationCode(kCodeOfFirstPlayer));
  invited.expect(EnterCode);
  EXPECT_EQ(kHasEnteredCode.in(invited.expect(InvitedPlayers)), 1);
  EXPECT_EQ(kReward.in(invited.expect(ClaimableInvitation)), kRewardForCode);

  const std::string invitedPlayers = inviter.expect(InvitedPlayers);
  EXPECT_EQ(kInvitedCount.in(invitedPlayers), 1);
  EXPECT_EQ(textAt(invitedPlayers, kNameOfFirstInvited, 24), "LinChe");
  EXPECT_EQ(kReward.in(inviter.expect(ClaimableInvitation)), kRewardForFirstInvitation);

  invited.send(EnterCode, invitationCode(kCodeOfFirstPlayer));
  EXPECT_EQ(expectRefusal(invited), NotPossible) << "A player can enter only one code.";

  constexpr Field<int32_t> kIsClaimed{4};
  invited.send(ClaimInvitation, Body().i32(kRewardForCode));
  EXPECT_EQ(kIsClaimed.in(invited.expect(ClaimInvitation)), 1);
  invited.send(ClaimInvitation, Body().i32(kRewardForCode));
  EXPECT_EQ(expectRefusal(invited), NotPossible) << "Each reward can be claimed once.";
}

TEST_F(PeerTest, FirstWorldBossComesAtOnceButNewcomersAreTooWeakForHim) {
  constexpr Field<int32_t> kSecondsUntilBoss{4}, kLife{8};
  start();
  Client game = newcomer();
  game.send(WorldBossState);
  const std::string state = game.expect(WorldBossState);
  ASSERT_EQ(state.size(), 7 * sizeof(int32_t));
  EXPECT_EQ(kSecondsUntilBoss.in(state), 0) << "The first boss must be there at once.";
  EXPECT_GT(kLife.in(state), 0);

  game.send(AttackWorldBoss);
  EXPECT_EQ(expectRefusal(game), NotPossible) << "A newcomer's combat power is too low.";
  game.send(Revive);
  EXPECT_EQ(expectRefusal(game), NotPossible) << "The player hasn't attacked, so he needs no revival.";
}

TEST_F(PeerTest, BotsAttackTheWorldBoss) {
  constexpr size_t kAttackSize = 37, kPlayerSize = 57;
  // The ranking begins with the records of the killer and of the player himself.
  constexpr size_t kFirstRanked = 2 * kPlayerSize + 1;
  constexpr Field<uint8_t> kPlayerCount{2 * kPlayerSize};
  start();
  Client game = newcomer();  // doesn't attack, so only a bot can
  EXPECT_EQ(game.expect(AttackOfAnyone).size(), kAttackSize);
  game.send(WorldBossRanking);
  const std::string ranking = game.expect(WorldBossRanking);
  EXPECT_EQ(ranking.size(), kFirstRanked + kPlayerSize * kPlayerCount.in(ranking));
}

TEST_F(PeerTest, EventRedPacketsOpenAtNoonInChina) {
  constexpr Field<uint32_t> kSecondsUntilOpening{22};
  // All times are in seconds. Noon in China is at four o'clock in UTC.
  constexpr int64_t kDay = 24 * 3600, kHalfPastNoonInChina = 4 * 3600 + 1800;
  const int64_t secondsSinceMidnight = std::time(nullptr) % kDay;
  const int64_t untilHalfPastNoonTomorrow = kDay - secondsSinceMidnight + kHalfPastNoonInChina;
  const std::string usualTimeZone = std::getenv("TZ");
  constexpr const char* kChina = "CST-8";
  setenv("TZ", kChina, 1);
  struct Case {
    const char* time;
    std::string clock;       // value of --clock: seconds to add, or a time of day
    const char* playerName;  // each case needs a new player, because the servers keep the others
    bool isOpen;
  };
  for (const Case& c :
       {Case{"half past twelve tomorrow", std::to_string(untilHalfPastNoonTomorrow), "LinChe", true},
        Case{"half past twelve", "12:30:00", "WuCen", true}, Case{"half past eleven", "11:30:00", "SuYu", false}}) {
    start({"--clock", c.clock});
    const bool isOpen = kSecondsUntilOpening.in(newcomer(c.playerName).expect(EventRedPacket)) == 0;
    EXPECT_EQ(isOpen, c.isOpen) << c.time;
  }
  setenv("TZ", usualTimeZone.c_str(), 1);
}

}  // namespace
