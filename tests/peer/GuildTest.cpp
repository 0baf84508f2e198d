#include "tests/peer/PeerTest.h"
#include "tests/peer/PlayerMessages.h"

namespace {

using namespace message;
using peer::Body;
using testing::ElementsAre;

// Guilds that every new world has. The name says what keeps others out of it.
constexpr uint32_t kFullGuild = 101, kGuildForStrongPlayers = 102, kGuildWithAbsentLeader = 103, kOpenGuild = 104;
constexpr uint32_t kFirstNewGuild = 107;

enum Post : uint32_t { Ordinary, Officer, Leader };

// Positions of fields in replies.
constexpr size_t kGuildRecord = 180, kGuildName = 4, kGuildNotice = 28, kGuildMemberCount = 156;
constexpr size_t kMemberRecord = 50, kMemberPost = 28, kMemberContribution = 42, kMemberHoursAway = 46;
constexpr size_t kUpdatedExperience = 6, kUpdatedFund = 10;    // fields of GuildUpdate
constexpr size_t kOwnContribution = 4, kTopTierCheckIns = 10;  // fields of Membership

// A player of level 20 who can afford everything.
class Guild : public PreparedPlayer {
 protected:
  static inline const MessageIds kJoined{Membership, JoinGuild, OwnGuild, GuildUpdate};

  struct Member {
    uint32_t id;
    uint8_t post;
    uint32_t contribution;
    int32_t hoursAway;
  };

  void SetUp() override { play(R"({"level": 20, "vip": 8, "silver": 100000, "ingots": 5000, "contribution": 100})"); }

  MessageIds join(uint32_t guild) { return request(JoinGuild, Body().u32(guild)); }
  MessageIds createGuild(const std::string& name) { return request(CreateGuild, Body().text(name, 24)); }
  MessageIds expel(uint32_t member) { return request(ExpelMember, Body().u32(member)); }
  MessageIds changePost(uint32_t member, Post post) { return request(ChangePost, Body().u32(member).u32(post)); }
  MessageIds checkIn(uint8_t tier) { return request(CheckIn, Body().u8(tier).u8(0)); }

  int32_t refusalReason() { return kReason.in(received(Refused)); }

  // Requests the list of members, the player first.
  std::vector<Member> members() {
    EXPECT_THAT(request(ListMembers), ElementsAre(ListMembers));
    const std::string& body = received(ListMembers);
    std::vector<Member> list;
    for (size_t record = 4; record < body.size(); record += kMemberRecord) {
      list.push_back({at<uint32_t>(body, record), at<uint8_t>(body, record + kMemberPost),
                      at<uint32_t>(body, record + kMemberContribution), at<int32_t>(body, record + kMemberHoursAway)});
    }
    return list;
  }
};

TEST_F(Guild, PlayersFindJoinLeaveAndTakeOverGuilds) {
  EXPECT_THAT(request(ListGuilds), ElementsAre(ListGuilds));
  const std::string list = received(ListGuilds);
  ASSERT_EQ(list.size(), 4u + 4 * kGuildRecord);
  EXPECT_EQ(at<uint32_t>(list, 4), kFullGuild);
  EXPECT_EQ(at<uint8_t>(list, 4 + kGuildMemberCount), 10);
  request(ListGuilds);
  EXPECT_EQ(at<uint32_t>(received(ListGuilds), 4), 105u) << "The second request lists the next guilds.";

  EXPECT_THAT(request(FindGuild, Body().u32(kOpenGuild)), ElementsAre(FindGuild));
  EXPECT_EQ(request(FindGuild, Body().u32(999)), kRefused) << "There is no such guild.";
  EXPECT_EQ(join(kFullGuild), kRefused);
  EXPECT_EQ(join(kGuildForStrongPlayers), kRefused);
  EXPECT_EQ(request(OwnGuild), kRefused) << "The player is in no guild yet.";
  EXPECT_EQ(join(kOpenGuild), kJoined);
  EXPECT_EQ(at<uint32_t>(received(Membership), 0), kOpenGuild);
  EXPECT_EQ(received(OwnGuild).size(), 226u);
  EXPECT_EQ(join(kOpenGuild), kRefused) << "The player is in a guild already.";
  EXPECT_EQ(expel(48), kRefused) << "Ordinary members can't expel anybody.";
  EXPECT_EQ(request(ChangeNotice, Body().text("x", 128)), kRefused) << "Ordinary members can't change the notice.";
  EXPECT_THAT(request(LeaveGuild), ElementsAre(LeaveGuild));
  EXPECT_EQ(received(LeaveGuild)[0], 1) << "The player has left the guild.";

  EXPECT_EQ(join(kGuildWithAbsentLeader), kJoined);
  EXPECT_GE(members().front().hoursAway, 7 * 24);
  request(TakeOverGuild);
  EXPECT_EQ(received(TakeOverGuild)[0], 1) << "A member can replace a leader who has been away for a week.";
  EXPECT_EQ(members().front().post, Leader);
  request(TakeOverGuild);
  EXPECT_EQ(received(TakeOverGuild)[0], 0) << "The player is the leader already.";
}

TEST_F(Guild, FounderLeadsTheNewGuild) {
  EXPECT_EQ(createGuild("沧浪会"), kRefused) << "Another guild has this name.";
  EXPECT_EQ(createGuild("两 字"), kRefused) << "Names can't contain spaces.";
  EXPECT_THAT(createGuild("沧海一声笑听潮"), ElementsAre(Balances, Membership, CreateGuild, OwnGuild, GuildUpdate))
      << "The longest possible name is allowed.";
  const std::string guild = received(OwnGuild);
  EXPECT_EQ(textAt(guild, kGuildName, 24), "沧海一声笑听潮");
  EXPECT_EQ(at<uint32_t>(guild, 0), kFirstNewGuild);
  EXPECT_EQ(at<uint8_t>(guild, kGuildRecord + kMemberPost), Leader);
  EXPECT_THAT(request(LeaveGuild), ElementsAre(LeaveGuild));
  EXPECT_EQ(received(LeaveGuild)[0], 0) << "The leader can't leave.";

  const std::vector<Member> all = members();
  ASSERT_GE(all.size(), 4u) << "A new guild has some other members from the beginning.";
  const uint32_t founder = all[0].id, officer = all[1].id, expelled = all[2].id, ordinary = all[3].id;
  EXPECT_THAT(changePost(officer, Officer), ElementsAre(ChangePost));
  EXPECT_EQ(changePost(expelled, Officer), kRefused) << "A guild of level 1 has only one officer.";
  EXPECT_EQ(refusalReason(), OthersWereFaster) << "The client only offers posts that it believes to be vacant.";
  EXPECT_EQ(changePost(founder, Ordinary), kRefused) << "The leader can't give up his post.";
  EXPECT_EQ(expel(founder), kRefused) << "The leader can't expel himself.";
  EXPECT_THAT(expel(expelled), ElementsAre(GuildUpdate, ExpelMember));
  EXPECT_EQ(members().size(), all.size() - 1);

  const std::string longestNotice(128, 'x');
  EXPECT_THAT(request(ChangeNotice, Body().raw(longestNotice)), ElementsAre(ChangeNotice));
  EXPECT_EQ(request(ChangeRequiredPower, Body().u32(3'000'000)), kRefused) << "Nobody has so much combat power.";
  EXPECT_THAT(request(ChangeRequiredPower, Body().u32(1000)), ElementsAre(ChangeRequiredPower));
  request(OwnGuild);
  EXPECT_EQ(received(OwnGuild).substr(kGuildNotice, 128), longestNotice) << "The text can fill its whole field.";

  EXPECT_THAT(changePost(officer, Leader), ElementsAre(ChangePost));
  EXPECT_EQ(changePost(ordinary, Officer), kRefused) << "The former leader can't assign posts any more.";
}

TEST_F(Guild, CheckInsPayForTheExerciseRoomAndTheShop) {
  createGuild("听潮阁");
  EXPECT_THAT(checkIn(3), ElementsAre(Balances, Membership, GuildUpdate, CheckIn));
  EXPECT_EQ(at<uint32_t>(received(Membership), kOwnContribution), 100u + 240);
  EXPECT_EQ(at<uint32_t>(received(GuildUpdate), kUpdatedFund), 240u);
  EXPECT_EQ(checkIn(3), kRefused) << "VIP 8 allows one check-in of this tier a day.";
  EXPECT_EQ(checkIn(4), kRefused) << "There are only three tiers.";

  EXPECT_EQ(request(Exercise), kRefused) << "The guild has no exercise room yet.";
  EXPECT_THAT(request(BuildExerciseRoom), ElementsAre(GuildUpdate, BuildExerciseRoom));
  EXPECT_EQ(at<uint32_t>(received(BuildExerciseRoom), 0), 40u) << "remaining fund";
  EXPECT_EQ(request(BuildExerciseRoom), kRefused) << "The guild's level is too low for the next level of the room.";
  for (int exercises = 1; exercises <= 3; ++exercises) {
    EXPECT_THAT(request(Exercise), EndsWithMessage(Exercise));
    EXPECT_EQ(received(Exercise)[0], exercises);
  }
  EXPECT_EQ(request(Exercise), kRefused) << "A player can exercise three times a day.";

  EXPECT_THAT(request(ViewGuildShop), ElementsAre(ViewGuildShop));
  EXPECT_EQ(received(ViewGuildShop)[0], 2) << "A guild of level 1 has two offers.";
  const auto buy = [&](uint16_t offer) { return request(BuyInGuildShop, Body().u16(offer).u16(1)); };
  for (int stock = 4; stock >= 0; --stock) {
    EXPECT_THAT(buy(1), ElementsAre(Balances, Membership, BuyInGuildShop));
    EXPECT_EQ(at<uint16_t>(received(BuyInGuildShop), 2), stock);
  }
  EXPECT_EQ(received(BuyInGuildShop).size(), 4u + 43);
  EXPECT_EQ(buy(1), kRefused) << "The offer is sold out.";
  EXPECT_EQ(buy(3), kRefused) << "The guild's level is too low for this offer.";
  EXPECT_EQ(members().front().contribution, 240u) << "Purchases don't reduce the sum in the list of members.";
}

// Several officers can see the same fund and try to spend it at the same time.
TEST_F(Guild, OfficersCannotSpendTheFundRightAfterAnotherOfficer) {
  constexpr size_t kRoomLevel = 4;
  play(R"({"level": 40, "world": {"guilds": {"founded": 1, "all": [{"id": 101, "name": "听潮阁", "level": 10,
    "experience": 235, "fund": 50000, "members": [{"id": 1001, "post": 2}, {"id": 1002, "post": 1}]}]}}})");
  Client officer = newcomer();
  for (int level = 1; level <= 2; ++level) {
    officer.send(BuildExerciseRoom);
    EXPECT_EQ(at<uint8_t>(officer.expect(BuildExerciseRoom), kRoomLevel), level)
        << "The same officer can spend the fund twice in a row.";
  }
  EXPECT_THAT(request(BuildExerciseRoom), EndsWithMessage(Refused));
  EXPECT_EQ(refusalReason(), FundJustUsed);
  EXPECT_EQ(at<uint32_t>(received(GuildUpdate), kUpdatedExperience), 50000u)
      << "At the highest level, the bar for the experience is full.";
  EXPECT_EQ(request(BuildCamp, Body().u8(0)), kRefused);

  game_.reset();
  start("", 0, {"--clock", "10"});
  game_ = std::make_unique<Client>(enterWithPreparedRole());
  game_->send(BuildExerciseRoom);
  EXPECT_EQ(at<uint8_t>(game_->expect(BuildExerciseRoom), kRoomLevel), 3) << "Ten seconds later it is possible.";
}

TEST_F(Guild, MembersAttackTheBossesOfTheDungeon) {
  constexpr size_t kLifeInDungeon = 8;
  constexpr size_t kLifeInAttack = 4, kDamageInAttack = 8;
  constexpr size_t kLifeInUpdate = 8, kSecondsUntilRecovery = 12;
  constexpr size_t kFirstRank = 8, kRankRecord = 37, kDamageInRank = 33;
  join(kOpenGuild);
  const auto attack = [&](uint32_t chapter) { return request(AttackGuildBoss, Body().u32(chapter)); };
  EXPECT_THAT(request(ViewGuildDungeon), ElementsAre(GuildUpdate, ViewGuildDungeon));
  const uint32_t lifeBefore = at<uint32_t>(received(ViewGuildDungeon), kLifeInDungeon);
  EXPECT_EQ(attack(5), kRefused) << "The guild hasn't opened this chapter.";
  EXPECT_THAT(attack(1), ElementsAre(Gains, Balances, Membership, GuildUpdate, AttackGuildBoss, GuildBossUpdate));
  const std::string result = received(AttackGuildBoss);
  const uint32_t life = at<uint32_t>(result, kLifeInAttack);
  EXPECT_EQ(life, lifeBefore - at<uint32_t>(result, kDamageInAttack));
  EXPECT_EQ(at<uint32_t>(received(GuildBossUpdate), kLifeInUpdate), life);
  EXPECT_NE(at<uint32_t>(received(GuildBossUpdate), kSecondsUntilRecovery), 0u);
  attack(1);
  EXPECT_EQ(attack(1), kRefused) << "A member can attack twice a day.";
  EXPECT_EQ(request(ResetGuildBoss, Body().u32(1)), kRefused) << "Only officers can reset a boss.";

  EXPECT_THAT(request(DamageRanking, Body().u32(1)), ElementsAre(DamageRanking));
  const std::string ranking = received(DamageRanking);
  ASSERT_EQ(ranking.size(), kFirstRank + kRankRecord * at<uint32_t>(ranking, 4));
  EXPECT_GE(at<uint32_t>(ranking, kFirstRank + kDamageInRank),
            at<uint32_t>(ranking, kFirstRank + kRankRecord + kDamageInRank))
      << "The member with the most damage comes first.";
}

TEST_F(Guild, MembershipAndCheckInsSurviveARestart) {
  createGuild("听潮阁");
  checkIn(3);
  game_.reset();
  start();
  Client again = enterWithPreparedRole();
  const std::string membership = again.expect(Membership);
  EXPECT_EQ(at<uint32_t>(membership, 0), kFirstNewGuild);
  EXPECT_EQ(at<uint8_t>(membership, kTopTierCheckIns), 1);
}

}  // namespace
