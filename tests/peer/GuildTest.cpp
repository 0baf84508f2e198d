#include "tests/peer/PeerTest.h"

namespace {

using namespace message;
using peer::Body;
using testing::ElementsAre;

// Ids of guilds that every new world has. Their names say why the player can't join a guild, or that he can.
constexpr uint32_t kFullGuild = 101, kGuildForStrongPlayers = 102, kGuildWithAbsentLeader = 103, kOpenGuild = 104;
constexpr uint32_t kFirstNewGuild = 107;  // id of the next guild that a player creates

enum Post : uint32_t { Ordinary, Officer, Leader };

// In the record of a guild.
constexpr size_t kGuildSize = 180, kGuildName = 4, kGuildNameSize = 24, kGuildNotice = 28, kNoticeSize = 128;
constexpr FieldAt<uint32_t> kGuildId{0};
constexpr FieldAt<uint8_t> kMemberCount{156};

// In the record of a member.
constexpr size_t kMemberSize = 46;
constexpr FieldAt<uint32_t> kMemberId{0}, kContribution{42};
constexpr FieldAt<uint8_t> kPost{28};
constexpr FieldAt<int32_t> kHoursAway{kMemberSize};  // follows after each record in ListMembers

constexpr FieldAt<uint32_t> kExperience{6}, kFund{10};            // fields of GuildUpdate
constexpr FieldAt<uint32_t> kOwnGuildId{0}, kOwnContribution{4};  // fields of Membership
constexpr FieldAt<uint8_t> kTopTierCheckIns{10};                  // field of Membership
constexpr FieldAt<uint8_t> kIsDone{0};                            // field of LeaveGuild and of TakeOverGuild

// A player of level 20 who can afford everything.
class Guild : public PreparedPlayer {
 protected:
  static inline const MessageIds kJoined{Membership, JoinGuild, OwnGuild, GuildUpdate};
  static constexpr uint8_t kTopTier = 3;  // highest tier of check-ins
  static constexpr uint32_t kContributionAtFirst = 100, kContributionOfTopTier = 240;
  static constexpr uint16_t kFirstOffer = 1, kThirdOffer = 3;  // in the guild's shop
  static constexpr uint32_t kFirstChapter = 1;                 // first chapter of the guild's dungeon

  struct Member {
    uint32_t id;
    uint8_t post;
    uint32_t contribution;
    int32_t hoursAway;
  };

  void SetUp() override { play(R"({"level": 20, "vip": 8, "silver": 100000, "ingots": 5000, "contribution": 100})"); }

  MessageIds join(uint32_t guild) { return request(JoinGuild, Body().u32(guild)); }
  MessageIds createGuild(const std::string& name = "听潮阁") { return request(CreateGuild, Body().text(name, 24)); }
  MessageIds expel(uint32_t member) { return request(ExpelMember, Body().u32(member)); }
  MessageIds changePost(uint32_t member, Post post) { return request(ChangePost, Body().u32(member).u32(post)); }
  MessageIds checkIn(uint8_t tier) { return request(CheckIn, Body().u8(tier).zeros(1)); }
  MessageIds attackBoss(uint32_t chapter) { return request(AttackGuildBoss, Body().u32(chapter)); }

  // Buys one thing in the guild's shop. Also checks the size of the reply.
  MessageIds buyInShop(uint16_t offer) {
    constexpr uint16_t kCount = 1;
    constexpr size_t kBoughtThing = 4, kThingSize = 43;
    const MessageIds replies = request(BuyInGuildShop, Body().u16(offer).u16(kCount));
    if (replies != kRefused) {
      EXPECT_EQ(received(BuyInGuildShop).size(), kBoughtThing + kThingSize);
    }
    return replies;
  }

  // Builds the exercise room of the officer's guild, or raises its level. Returns the new level.
  static int raiseExerciseRoom(Client& officer) {
    constexpr FieldAt<uint8_t> kRoomLevel{4};
    officer.send(BuildExerciseRoom);
    return kRoomLevel.in(officer.expect(BuildExerciseRoom));
  }

  // Returns the damage of a member from the last received ranking of a boss's attackers. The best rank is 1.
  uint32_t damageOfRank(size_t rank) {
    constexpr FieldAt<uint32_t> kAttackerCount{4}, kDamage{33};
    constexpr size_t kFirstAttacker = 8, kAttackerSize = 37;
    const std::string& ranking = received(DamageRanking);
    EXPECT_EQ(ranking.size(), kFirstAttacker + kAttackerSize * kAttackerCount.in(ranking));
    return kDamage.in(ranking, kFirstAttacker + kAttackerSize * (rank - 1));
  }

  // Requests the members of the player's guild, and returns them, the leader first.
  std::vector<Member> members() {
    constexpr size_t kFirstMember = 4, kMemberWithHoursSize = kMemberSize + sizeof(int32_t);
    EXPECT_THAT(request(ListMembers), ElementsAre(ListMembers));
    const std::string& body = received(ListMembers);
    std::vector<Member> list;
    for (size_t record = kFirstMember; record < body.size(); record += kMemberWithHoursSize) {
      list.push_back({kMemberId.in(body, record), kPost.in(body, record), kContribution.in(body, record),
                      kHoursAway.in(body, record)});
    }
    return list;
  }
};

constexpr size_t kOffsetOfFirstGuild = 4;  // in ListGuilds

TEST_F(Guild, EachListOfGuildsContinuesTheOneBefore) {
  constexpr size_t kGuildsInList = 4;
  constexpr uint32_t kFirstGuild = 101, kFifthGuild = 105;  // ids
  EXPECT_THAT(request(ListGuilds), ElementsAre(ListGuilds));
  const std::string list = received(ListGuilds);
  ASSERT_EQ(list.size(), kOffsetOfFirstGuild + kGuildsInList * kGuildSize);
  EXPECT_EQ(kGuildId.in(list, kOffsetOfFirstGuild), kFirstGuild);
  request(ListGuilds);
  EXPECT_EQ(kGuildId.in(received(ListGuilds), kOffsetOfFirstGuild), kFifthGuild);
}

TEST_F(Guild, ListOfGuildsShowsTheirNumberOfMembers) {
  constexpr int kMembersOfFullGuild = 10;
  request(ListGuilds);  // the full guild comes first
  EXPECT_EQ(kMemberCount.in(received(ListGuilds), kOffsetOfFirstGuild), kMembersOfFullGuild);
}

TEST_F(Guild, GuildsCanBeFoundByTheirId) {
  constexpr uint32_t kUnknownGuild = 999;
  EXPECT_THAT(request(FindGuild, Body().u32(kOpenGuild)), ElementsAre(FindGuild));
  EXPECT_EQ(request(FindGuild, Body().u32(kUnknownGuild)), kRefused);
}

TEST_F(Guild, FullOrDemandingGuildsCannotBeJoined) {
  EXPECT_EQ(join(kFullGuild), kRefused);
  EXPECT_EQ(join(kGuildForStrongPlayers), kRefused) << "The player's combat power is too low.";
}

TEST_F(Guild, PlayersCanJoinOnlyOneGuild) {
  EXPECT_EQ(join(kOpenGuild), kJoined);
  EXPECT_EQ(kOwnGuildId.in(received(Membership)), kOpenGuild);
  EXPECT_EQ(join(kGuildWithAbsentLeader), kRefused) << "The player is in another guild already.";
}

TEST_F(Guild, NewMemberReceivesTheGuildAndHisOwnRecord) {
  EXPECT_EQ(request(OwnGuild), kRefused) << "The player is in no guild yet.";
  join(kOpenGuild);
  EXPECT_EQ(received(OwnGuild).size(), kGuildSize + kMemberSize);
}

TEST_F(Guild, OrdinaryMembersHaveNoRightsButCanLeave) {
  constexpr uint32_t kLeaderOfOpenGuild = 48;
  join(kOpenGuild);
  EXPECT_EQ(expel(kLeaderOfOpenGuild), kRefused);
  EXPECT_EQ(request(ChangeNotice, Body().text("x", kNoticeSize)), kRefused);
  attackBoss(kFirstChapter);  // makes a reset possible
  EXPECT_EQ(request(ResetGuildBoss, Body().u32(kFirstChapter)), kRefused);

  EXPECT_THAT(request(LeaveGuild), ElementsAre(LeaveGuild));
  EXPECT_TRUE(kIsDone.in(received(LeaveGuild)));
}

TEST_F(Guild, MemberCanReplaceALeaderWhoHasBeenAwayForAWeek) {
  constexpr int kHoursInAWeek = 7 * 24;
  EXPECT_EQ(join(kGuildWithAbsentLeader), kJoined);
  EXPECT_GE(members().front().hoursAway, kHoursInAWeek);

  request(TakeOverGuild);
  EXPECT_TRUE(kIsDone.in(received(TakeOverGuild)));
  EXPECT_EQ(members().front().post, Leader) << "The player comes first now, because he is the leader.";
  request(TakeOverGuild);
  EXPECT_FALSE(kIsDone.in(received(TakeOverGuild))) << "The player is the leader already.";
}

TEST_F(Guild, NewGuildHasAValidNameAndItsFounderAsLeader) {
  EXPECT_EQ(createGuild("沧浪会"), kRefused) << "Another guild has this name.";
  EXPECT_EQ(createGuild("两 字"), kRefused) << "Names can't contain spaces.";
  const std::string longestName = "沧海一声笑听潮";  // names have at most seven characters
  EXPECT_THAT(createGuild(longestName), ElementsAre(Balances, Membership, CreateGuild, OwnGuild, GuildUpdate));

  const std::string guild = received(OwnGuild);
  EXPECT_EQ(textAt(guild, kGuildName, kGuildNameSize), longestName);
  EXPECT_EQ(kGuildId.in(guild), kFirstNewGuild);
  constexpr size_t kRecordOfFounder = kGuildSize;  // offset, because it follows after the guild's record
  EXPECT_EQ(kPost.in(guild, kRecordOfFounder), Leader);
}

TEST_F(Guild, LeaderCannotLeave) {
  createGuild();
  EXPECT_THAT(request(LeaveGuild), ElementsAre(LeaveGuild));
  EXPECT_FALSE(kIsDone.in(received(LeaveGuild)));
}

TEST_F(Guild, LeaderAssignsPosts) {
  createGuild();
  const std::vector<Member> all = members();
  ASSERT_GE(all.size(), 4u) << "A new guild has some other members from the beginning.";
  const uint32_t founder = all[0].id, firstMember = all[1].id, secondMember = all[2].id, thirdMember = all[3].id;
  EXPECT_THAT(changePost(firstMember, Officer), ElementsAre(ChangePost));
  EXPECT_EQ(changePost(secondMember, Officer), kRefused) << "A guild of level 1 has only one officer.";
  EXPECT_EQ(kReason.in(received(Refused)), OthersWereFaster)
      << "The refusal must say that somebody else has this post now.";
  EXPECT_EQ(changePost(founder, Ordinary), kRefused) << "The leader can't give up his post.";

  EXPECT_THAT(changePost(firstMember, Leader), ElementsAre(ChangePost));
  EXPECT_EQ(changePost(thirdMember, Officer), kRefused)
      << "The officer's post is vacant now, but the former leader can't assign it any more.";
}

TEST_F(Guild, LeaderCanExpelOtherMembers) {
  createGuild();
  const std::vector<Member> all = members();
  const uint32_t founder = all[0].id, otherMember = all[1].id;
  EXPECT_EQ(expel(founder), kRefused);
  EXPECT_THAT(expel(otherMember), ElementsAre(GuildUpdate, ExpelMember));
  EXPECT_EQ(members().size(), all.size() - 1);
}

TEST_F(Guild, LeaderChangesTheNotice) {
  createGuild();
  const std::string longestNotice(kNoticeSize, 'x');
  EXPECT_THAT(request(ChangeNotice, Body().raw(longestNotice)), ElementsAre(ChangeNotice));
  request(OwnGuild);
  EXPECT_EQ(received(OwnGuild).substr(kGuildNotice, kNoticeSize), longestNotice);
}

TEST_F(Guild, LeaderCannotRequireAnImpossibleCombatPowerOfNewMembers) {
  createGuild();
  const auto requirePower = [&](uint32_t power) { return request(ChangeRequiredPower, Body().u32(power)); };
  EXPECT_EQ(requirePower(3'000'000), kRefused) << "Nobody has so much combat power.";
  EXPECT_THAT(requirePower(1000), ElementsAre(ChangeRequiredPower));
}

TEST_F(Guild, CheckInsBringContributionToThePlayerAndTheFund) {
  createGuild();
  EXPECT_THAT(checkIn(kTopTier), ElementsAre(Balances, Membership, GuildUpdate, CheckIn));
  EXPECT_EQ(kOwnContribution.in(received(Membership)), kContributionAtFirst + kContributionOfTopTier);
  EXPECT_EQ(kFund.in(received(GuildUpdate)), kContributionOfTopTier);
}

TEST_F(Guild, CheckInsOfTheTopTierArePossibleOnceADay) {
  createGuild();
  EXPECT_NE(checkIn(kTopTier), kRefused);
  EXPECT_EQ(checkIn(kTopTier), kRefused);
}

TEST_F(Guild, CheckInsAboveTheTopTierAreRefused) {
  createGuild();
  EXPECT_EQ(checkIn(kTopTier + 1), kRefused);
}

TEST_F(Guild, ExerciseRoomIsPaidFromTheFund) {
  constexpr uint32_t kPriceOfRoom = 200;
  constexpr FieldAt<uint32_t> kRemainingFund{0};
  createGuild();
  checkIn(kTopTier);  // brings the first contribution to the fund
  EXPECT_THAT(request(BuildExerciseRoom), ElementsAre(GuildUpdate, BuildExerciseRoom));
  EXPECT_EQ(kRemainingFund.in(received(BuildExerciseRoom)), kContributionOfTopTier - kPriceOfRoom);
  EXPECT_EQ(request(BuildExerciseRoom), kRefused)
      << "A second request would raise the room to level 2, but the guild's level is too low.";
}

TEST_F(Guild, MembersCanExerciseThreeTimesADayInTheExerciseRoom) {
  constexpr FieldAt<uint8_t> kExercisesToday{0};
  createGuild();
  EXPECT_EQ(request(Exercise), kRefused) << "The guild has no exercise room yet.";
  checkIn(kTopTier);  // fills the fund, which pays for the room
  request(BuildExerciseRoom);
  for (int exercises = 1; exercises <= 3; ++exercises) {
    EXPECT_THAT(request(Exercise), EndsWithMessage(Exercise));
    EXPECT_EQ(kExercisesToday.in(received(Exercise)), exercises);
  }
  EXPECT_EQ(request(Exercise), kRefused);
}

TEST_F(Guild, ShopSellsItsStockForContribution) {
  constexpr FieldAt<uint16_t> kStockLeft{2};
  createGuild();
  checkIn(kTopTier);  // brings contribution
  for (const int stockLeft : {4, 3, 2, 1, 0}) {
    EXPECT_THAT(buyInShop(kFirstOffer), ElementsAre(Balances, Membership, BuyInGuildShop));
    EXPECT_EQ(kStockLeft.in(received(BuyInGuildShop)), stockLeft);
  }
  EXPECT_EQ(buyInShop(kFirstOffer), kRefused) << "The offer is sold out.";
}

TEST_F(Guild, ShopHasTwoOffersForAGuildOfLevelOne) {
  constexpr FieldAt<uint8_t> kOfferCount{0};
  createGuild();
  EXPECT_THAT(request(ViewGuildShop), ElementsAre(ViewGuildShop));
  EXPECT_EQ(kOfferCount.in(received(ViewGuildShop)), 2);
  EXPECT_EQ(buyInShop(kThirdOffer), kRefused);
}

TEST_F(Guild, ListOfMembersShowsAllContributionEvenIfItIsSpent) {
  createGuild();
  checkIn(kTopTier);
  buyInShop(kFirstOffer);
  EXPECT_EQ(members().front().contribution, kContributionOfTopTier);
}

// The player leads a guild of the highest level. Its officer has the id that the next new role gets.
constexpr const char* kLeaderOfBestGuild = R"({"level": 40, "world": {"guilds": {"founded": 1, "all": [
  {"id": 101, "name": "听潮阁", "level": 10, "experience": 235, "fund": 50000,
   "members": [{"id": 1001, "post": 2}, {"id": 1002, "post": 1}]}]}}})";

// Clients show the experience for the next level as a bar. There is no next level here, so the bar must be full.
TEST_F(Guild, ShownExperienceIsFullAtTheHighestLevel) {
  constexpr uint32_t kFullExperience = 50000;
  play(kLeaderOfBestGuild);
  request(BuildExerciseRoom);  // only to receive the guild's experience
  EXPECT_EQ(kExperience.in(received(GuildUpdate)), kFullExperience);
}

// The leader and the officer could decide at the same time how to spend the fund. So after a payment by one of them,
// the other one must wait ten seconds. The player is the leader, and the next new role is the officer.
TEST_F(Guild, LeaderCannotSpendTheFundRightAfterAnOfficer) {
  constexpr uint8_t kLevelOfCamp = 0;
  play(kLeaderOfBestGuild);
  Client officer = newcomer();
  EXPECT_EQ(raiseExerciseRoom(officer), 1);
  EXPECT_EQ(raiseExerciseRoom(officer), 2) << "The officer himself needn't wait.";
  EXPECT_EQ(refusalOf(BuildExerciseRoom), FundJustUsed);
  EXPECT_EQ(refusalOf(BuildCamp, Body().u8(kLevelOfCamp)), FundJustUsed) << "A camp costs money from the fund, too.";

  const std::string tenSecondsLater = "10";
  restart({"--clock", tenSecondsLater});
  EXPECT_EQ(raiseExerciseRoom(*game_), 3) << "After ten seconds, the leader can spend it, too.";
}

constexpr FieldAt<uint32_t> kLifeAfterAttack{4}, kDamage{8};  // fields of AttackGuildBoss

TEST_F(Guild, BossLosesLifeByAnAttack) {
  constexpr FieldAt<uint32_t> kLifeBeforeAttack{8};  // field of ViewGuildDungeon
  join(kOpenGuild);
  EXPECT_THAT(request(ViewGuildDungeon), ElementsAre(GuildUpdate, ViewGuildDungeon));
  const uint32_t lifeBefore = kLifeBeforeAttack.in(received(ViewGuildDungeon));

  EXPECT_THAT(attackBoss(kFirstChapter),
              ElementsAre(Gains, Balances, Membership, GuildUpdate, AttackGuildBoss, GuildBossUpdate));
  const std::string& attack = received(AttackGuildBoss);
  EXPECT_EQ(kLifeAfterAttack.in(attack), lifeBefore - kDamage.in(attack));
}

TEST_F(Guild, UpdateShowsTheLifeOfABossAndWhenHeRecovers) {
  constexpr FieldAt<uint32_t> kLife{8}, kSecondsUntilRecovery{12};
  join(kOpenGuild);
  attackBoss(kFirstChapter);
  const std::string& update = received(GuildBossUpdate);
  EXPECT_EQ(kLife.in(update), kLifeAfterAttack.in(received(AttackGuildBoss)));
  EXPECT_GT(kSecondsUntilRecovery.in(update), 0u);
}

TEST_F(Guild, BossesOfOpenChaptersCanBeAttackedTwiceADay) {
  constexpr uint32_t kClosedChapter = 5;
  join(kOpenGuild);
  EXPECT_EQ(attackBoss(kClosedChapter), kRefused);
  attackBoss(kFirstChapter);
  attackBoss(kFirstChapter);
  EXPECT_EQ(attackBoss(kFirstChapter), kRefused) << "The player has attacked this boss twice.";
}

// The bots in the guild attack its boss every day, so the player isn't the only attacker.
TEST_F(Guild, MembersAreRankedByTheirDamageToABoss) {
  join(kOpenGuild);
  attackBoss(kFirstChapter);
  EXPECT_THAT(request(DamageRanking, Body().u32(kFirstChapter)), ElementsAre(DamageRanking));
  EXPECT_GE(damageOfRank(1), damageOfRank(2)) << "The member with the most damage must come first.";
}

TEST_F(Guild, MembershipAndCheckInsSurviveARestart) {
  createGuild();
  checkIn(kTopTier);
  restart();
  const std::string membership = game_->expect(Membership);
  EXPECT_EQ(kOwnGuildId.in(membership), kFirstNewGuild);
  EXPECT_EQ(kTopTierCheckIns.in(membership), 1) << "The player has checked in once.";
}

}  // namespace
