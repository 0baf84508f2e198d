#include <set>

#include "tests/peer/PeerTest.h"

namespace {

using namespace message;
using peer::Body;
using testing::Contains;
using testing::ElementsAre;

enum HeroUid : uint64_t { kLeadHero = 1, kPartner = 2, kHerbalist = 3 };
enum TradeSkill : uint8_t { kEscortSkill = 1, kHerbSkill = 2 };
constexpr uint8_t kFirstMap = 1, kSecondMap = 2;
constexpr uint32_t kBotInGuild = 951;
constexpr uint16_t kPartnerIcon = 10;

constexpr size_t kEscortSize = 176, kOffsetOfFirstEscort = 1;  // record of an escort, and its place in ListEscorts
constexpr FieldAt<uint32_t> kEscortId{0};                      // in the record of an escort
constexpr FieldAt<uint16_t> kOwnerIcon{15};                    // in the record of an escort
constexpr size_t kFoundEscortOffset = 1;                       // in SearchEscort
constexpr FieldAt<uint8_t> kTripState{4};                      // field of HerbTripState
constexpr FieldAt<uint64_t> kUidAfterBreakthrough{20};         // field of BreakThrough
constexpr FieldAt<uint8_t> kCount{0};                          // field of RobberiesLeft and of all lists

// Options of the servers.
const std::vector<std::string> kNoFailedBreakthroughs{"--breakthrough-failures", "0"};

// The leader of a guild that can afford a camp.
class Trade : public PreparedPlayer {
 protected:
  void SetUp() override {
    play(R"({"level": 40, "vip": 0, "silver": 1000000, "items": [{"uid": 9, "id": 6001, "count": 200}],
      "heroes": [{"uid": 1, "id": 1, "position": 0}, {"uid": 2, "id": 10}, {"uid": 3, "id": 13}],
      "world": {"guilds": {"founded": 1, "all": [{"id": 101, "name": "听潮阁", "level": 1, "fund": 200,
        "members": [{"id": 1001, "post": 2}, {"id": 951}]}]}}})",
         kNoFailedBreakthroughs);
  }

  // Build the camp, or raise its level from 1 to 2. The requests contain the present level.
  MessageIds buildCamp() { return request(BuildCamp, Body().u8(0)); }
  MessageIds raiseCamp() { return request(BuildCamp, Body().u8(1)); }
  MessageIds learn(uint64_t hero, TradeSkill skill) { return request(LearnTradeSkill, Body().u64(hero).u8(skill)); }
  MessageIds startEscort(uint64_t hero, uint8_t map = kFirstMap) {
    return request(StartEscort, Body().u64(hero).u8(map));
  }
  MessageIds viewEscort(uint32_t escort) { return request(ViewEscort, Body().u32(escort)); }
  MessageIds viewReport(uint32_t escort) { return request(EscortReport, Body().u32(escort)); }
  MessageIds collectEarnings(uint32_t escort) { return request(CollectEarnings, Body().u32(escort)); }
  MessageIds gatherHerbs() { return request(StartHerbTrip, Body().u64(kHerbalist).u8(kFirstMap)); }
  MessageIds collectHerbs() { return request(CollectHerbs, Body().u64(kHerbalist)); }

  // Searches for another guild's escort on the first map, and returns the reply.
  std::string searchEscort() {
    request(SearchEscort, Body().u8(kFirstMap));
    return received(SearchEscort);
  }

  // Searches for another guild's escort, and returns its id.
  uint32_t findEscort() { return kEscortId.in(searchEscort(), kFoundEscortOffset); }
  MessageIds rob(uint32_t escort) { return request(RobEscort, Body().u32(escort)); }
  // Begins the escort of a bot in the player's guild. The servers invent this escort when a player views it.
  void beginEscortOfBot() { viewEscort(kBotInGuild); }

  // Starts an escort with a hero, after all preparations for it. Returns the id of the escort.
  uint32_t prepareAndStartEscort(HeroUid hero) {
    buildCamp();
    learn(hero, kEscortSkill);
    EXPECT_THAT(startEscort(hero), ElementsAre(EscortUpdate, StartEscort));
    return kEscortId.in(received(EscortUpdate));
  }
  // Returns the level of the hero's trade skill after an escort. The reply to CollectEarnings ends with it.
  int skillLevelAfterEscort() { return received(CollectEarnings).back(); }

  // Returns the icon of the hero who leads the first escort in the last received list.
  uint16_t iconOfEscortLeader() { return kOwnerIcon.in(received(ListEscorts), kOffsetOfFirstEscort); }

  // Restarts the servers with a clock that is `seconds` ahead.
  void continueLater(int seconds) {
    restart({"--clock", std::to_string(seconds)});
    finishLogin();
  }
  // Restarts the servers at a time when a trip to the first map is over. It takes ten minutes.
  void continueAfterTrip() { continueLater(700); }
};

TEST_F(Trade, HeroesLearnOnlyTheirOwnTradeSkillAndMustPractiseIt) {
  EXPECT_EQ(learn(kLeadHero, kHerbSkill), kRefused) << "This hero can't learn to gather herbs.";
  EXPECT_THAT(learn(kLeadHero, kEscortSkill), ElementsAre(Balances, LearnTradeSkill));
  EXPECT_EQ(learn(kLeadHero, kEscortSkill), kRefused) << "The hero must practise before he can learn more.";
}

TEST_F(Trade, NextLevelOfTheCampNeedsABetterGuild) {
  EXPECT_THAT(buildCamp(), ElementsAre(GuildUpdate, BuildCamp));
  EXPECT_EQ(raiseCamp(), kRefused) << "The guild's level is too low.";
}

TEST_F(Trade, EscortsNeedATradeSkillAndACampForTheirMap) {
  buildCamp();  // opens the first map
  EXPECT_EQ(startEscort(kLeadHero), kRefused) << "The hero hasn't learnt the trade skill for escorts.";
  learn(kLeadHero, kEscortSkill);
  EXPECT_EQ(startEscort(kLeadHero, kSecondMap), kRefused) << "The second map needs a camp of a higher level.";
  EXPECT_THAT(startEscort(kLeadHero), ElementsAre(EscortUpdate, StartEscort));
}

TEST_F(Trade, PlayersWithoutAVipLevelCanHaveOneEscort) {
  prepareAndStartEscort(kLeadHero);
  EXPECT_EQ(startEscort(kLeadHero), kRefused) << "The hero is away.";
  learn(kPartner, kEscortSkill);
  EXPECT_EQ(startEscort(kPartner), kRefused) << "A second escort needs a VIP level.";
  EXPECT_THAT(request(ListEscorts), ElementsAre(ListEscorts));
  EXPECT_EQ(received(ListEscorts).size(), kOffsetOfFirstEscort + kEscortSize) << "The list must have one escort.";
}

TEST_F(Trade, FinishedEscortIsPaidOnceAndRaisesTheTradeSkill) {
  const uint32_t escort = prepareAndStartEscort(kLeadHero);
  EXPECT_EQ(collectEarnings(escort), kRefused) << "The escort is still on its way.";

  continueAfterTrip();
  EXPECT_THAT(viewReport(escort), ElementsAre(EscortReport));
  EXPECT_THAT(collectEarnings(escort), ElementsAre(Balances, CollectEarnings));
  EXPECT_EQ(skillLevelAfterEscort(), 1) << "The skill of the hero had level 0.";
  EXPECT_EQ(collectEarnings(escort), kRefused) << "The earnings are collected already.";
}

// The chat shows a player his own call for help, and he can tap it.
TEST_F(Trade, PlayersCanViewTheirOwnEscort) {
  const uint32_t escort = prepareAndStartEscort(kLeadHero);
  EXPECT_THAT(viewEscort(escort), ElementsAre(ViewEscort));
}

TEST_F(Trade, FinishedHerbTripsArePaidOnce) {
  enum TripState : uint8_t { Idle, Gathering };
  buildCamp();
  learn(kHerbalist, kHerbSkill);
  EXPECT_THAT(gatherHerbs(), ElementsAre(StartHerbTrip, HerbTripState));
  EXPECT_EQ(kTripState.in(received(HerbTripState)), Gathering);
  EXPECT_EQ(gatherHerbs(), kRefused) << "The hero is away.";
  EXPECT_EQ(collectHerbs(), kRefused) << "The hero is still gathering.";

  continueAfterTrip();
  EXPECT_THAT(request(HerbTripReport, Body().u64(kHerbalist)), ElementsAre(HerbTripReport));
  EXPECT_THAT(collectHerbs(), ElementsAre(Balances, CollectHerbs, HerbTripState));
  EXPECT_EQ(kTripState.in(received(HerbTripState)), Idle);
  EXPECT_EQ(collectHerbs(), kRefused) << "The herbs are collected already.";
}

TEST_F(Trade, TradeSkillsAreSentAgainAfterABreakthrough) {
  EXPECT_THAT(request(BreakThrough, breakthrough(kLeadHero)), Contains(TradeSkills))
      << "Clients forget the trade skills of a hero when he breaks through.";
}

// A breakthrough gives a hero another uid and another icon. If he leads an escort, its record must then contain these.
TEST_F(Trade, HeroesCanBreakThroughDuringAnEscort) {
  constexpr uint16_t kIconAfterBreakthrough = 4;
  const uint32_t escort = prepareAndStartEscort(kLeadHero);
  request(BreakThrough, breakthrough(kLeadHero));
  const auto newLeadUid = kUidAfterBreakthrough.in(received(BreakThrough));
  EXPECT_EQ(startEscort(newLeadUid), kRefused) << "The hero is still away.";

  continueAfterTrip();
  EXPECT_THAT(request(ListEscorts), ElementsAre(ListEscorts));
  EXPECT_EQ(iconOfEscortLeader(), kIconAfterBreakthrough);
  EXPECT_THAT(collectEarnings(escort), ElementsAre(Balances, CollectEarnings));
  EXPECT_THAT(startEscort(newLeadUid), ElementsAre(EscortUpdate, StartEscort));
}

// The player has four copies of his partner. They have the same id, but not the partner's trade skill.
class CopiesOfAPartner : public Trade {
 protected:
  enum CopyUid : uint64_t { kCopy = 20, kFirstUsedUp = 21, kSecondUsedUp = 22, kReceiver = 23 };

  void SetUp() override {
    Trade::SetUp();
    play(R"({"heroes": [{"uid": 1, "id": 1, "position": 0}, {"uid": 2, "id": 10},
      {"uid": 20, "id": 10, "level": 1}, {"uid": 21, "id": 10, "level": 1}, {"uid": 22, "id": 10, "level": 1},
      {"uid": 23, "id": 10, "level": 1}]})",
         kNoFailedBreakthroughs);
  }
  // Lets a copy break through, which uses up two others. Returns its new uid.
  uint64_t letCopyBreakThrough() {
    request(BreakThrough, breakthrough(kCopy, {kFirstUsedUp, kSecondUsedUp}));
    return kUidAfterBreakthrough.in(received(BreakThrough));
  }
};

// A copy is another hero with the same id as the partner. A breakthrough changes its id and its icon.
TEST_F(CopiesOfAPartner, BreakthroughOfACopyDoesNotChangeThePartnersEscort) {
  prepareAndStartEscort(kPartner);
  letCopyBreakThrough();
  request(ListEscorts);
  EXPECT_EQ(iconOfEscortLeader(), kPartnerIcon) << "The partner must still lead the escort.";
}

// A copy is another hero with the same id as the partner.
TEST_F(CopiesOfAPartner, EscortOfThePartnerContinuesWhenACopyDisappears) {
  const uint32_t escort = prepareAndStartEscort(kPartner);
  const uint64_t newUidOfCopy = letCopyBreakThrough();
  EXPECT_THAT(request(TransferPower, powerTransfer(kReceiver, {newUidOfCopy})),
              ElementsAre(TransferPower, HeroProperties))
      << "The copy must give its power to another hero, and disappear.";
  continueAfterTrip();
  EXPECT_THAT(viewReport(escort), ElementsAre(EscortReport));
  EXPECT_THAT(collectEarnings(escort), ElementsAre(Balances, CollectEarnings));
  EXPECT_EQ(skillLevelAfterEscort(), 1) << "Each escort must raise the trade skill of its hero by one level.";
}

// Older servers identified heroes by their ids. When a copy of the partner broke through, they also changed the id in
// the records of the partner's own trade skill and escort, from 10 to 16. Then they added a new skill for the hero 10.
TEST_F(Trade, PartnerKeepsHisEscortAndHisSkillFromAnOldFile) {
  constexpr uint32_t kEscort = 5001;
  constexpr int kSkillLevelInFile = 6;
  play(R"({"heroes": [{"uid": 1, "id": 1, "position": 0}, {"uid": 2, "id": 10}],
    "trade": {"skills": [{"hero": 16, "kind": 1, "quality": 2, "level": 6}, {"hero": 10, "kind": 1}]},
    "world": {"escorts": {"sent": 1, "all": [
      {"id": 5001, "map": 1, "start": 1, "members": [{"role": 1001, "hero": 16}, {}, {}, {}, {}]}]}}})");
  request(ListEscorts);
  EXPECT_EQ(iconOfEscortLeader(), kPartnerIcon) << "The partner must lead the escort.";
  EXPECT_THAT(collectEarnings(kEscort), ElementsAre(Balances, CollectEarnings));
  EXPECT_EQ(skillLevelAfterEscort(), kSkillLevelInFile + 1)
      << "Each finished escort raises the skill of its hero, which must be the partner's own one.";
}

// The player (1001) no longer has the heroes 14 and 15. Hero 14 has led an escort, and hero 15 has helped the escort of
// a bot (951). Both escorts are finished. The trade skill and the herb trip of hero 14 must not prevent the payment.
TEST_F(Trade, ServersPayTheEscortsOfMissingHeroes) {
  play(R"({"heroes": [{"uid": 1, "id": 1, "position": 0}, {"uid": 2, "id": 10}],
    "trade": {"skills": [{"hero": 14, "kind": 2}], "herbs": [{"hero": 14, "map": 1, "start": 1}]},
    "world": {"escorts": {"sent": 2, "all": [
      {"id": 5002, "map": 1, "start": 1, "members": [{"role": 1001, "hero": 14}, {}, {}, {}, {}]},
      {"id": 951, "map": 1, "start": 1, "members": [
        {"role": 951, "hero": 10}, {"role": 1001, "hero": 15}, {}, {}, {}]}]}}})");
  const auto countEscorts = [&] {
    request(ListEscorts);
    return kCount.in(received(ListEscorts));
  };
  // The servers pay escorts once a second.
  for (int tries = 0; tries < 100 && countEscorts() > 0; ++tries) {
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
  }
  EXPECT_EQ(countEscorts(), 0) << "Paid escorts disappear from the list.";
}

// The chat invents calls for help from bots. Their ids can be any small numbers, and each leads to a bot's escort.
TEST_F(Trade, CallsForHelpInTheChatLeadToAnEscort) {
  constexpr uint32_t kInventedId = 7;
  EXPECT_THAT(viewEscort(kInventedId), ElementsAre(ViewEscort));
  EXPECT_THAT(viewEscort(kBotInGuild), ElementsAre(ViewEscort));
}

TEST_F(Trade, HeroesNeedAGoodSkillToHelpAnEscort) {
  const auto join = [&] {
    constexpr uint8_t kSlot = 2;
    return request(JoinEscort, Body().u64(kLeadHero).u32(kBotInGuild).u8(kSlot));
  };
  beginEscortOfBot();
  EXPECT_EQ(join(), kRefused) << "The hero lacks the skill.";
  learn(kLeadHero, kEscortSkill);
  EXPECT_EQ(join(), kRefused) << "The quality of the hero's skill is too low for the map of this escort.";
}

// Members of a guild can send a hero to protect another member's escort, but not when it is nearly over.
TEST_F(Trade, EscortOfAnotherMemberCanStillBeViewedWhenItIsTooLateToHelp) {
  constexpr int kSecondsUntilTooLate = 4500;
  beginEscortOfBot();
  continueLater(kSecondsUntilTooLate);
  EXPECT_THAT(viewEscort(kBotInGuild), ElementsAre(ViewEscort)) << "Clients say themselves that it is too late.";
}

TEST_F(Trade, GuildNeedsACampToFindEscorts) {
  const std::string nothingFound = "\1";  // the whole reply
  EXPECT_EQ(searchEscort(), nothingFound);
  buildCamp();
  EXPECT_NE(searchEscort(), nothingFound);
}

TEST_F(Trade, FoundEscortIsShownWithThePowerOfItsDefenders) {
  constexpr size_t kEndOfEscort = kFoundEscortOffset + kEscortSize;
  constexpr FieldAt<uint32_t> kDefendersPower{kEndOfEscort};
  buildCamp();  // necessary to find escorts
  const std::string found = searchEscort();
  ASSERT_EQ(found.size(), kEndOfEscort + sizeof(uint32_t));
  EXPECT_GT(kDefendersPower.in(found), 0u);
}

constexpr size_t kRememberedEscorts = 50;  // number of found escorts that the servers remember for each player

// The servers remember the last escorts that a player has found, and don't let him find them again.
TEST_F(Trade, SearchFindsNoRememberedEscort) {
  buildCamp();  // necessary to find escorts
  std::set<uint32_t> escorts;
  for (size_t i = 0; i < kRememberedEscorts; ++i) {
    escorts.insert(findEscort());
  }
  EXPECT_EQ(escorts.size(), kRememberedEscorts) << "All found escorts must be different.";
}

// The servers remember the last 50 escorts that a player has found. He can rob each of them.
TEST_F(Trade, FoundEscortCanBeRobbedOnceEvenAfterFurtherSearches) {
  constexpr size_t kFurtherSearches = kRememberedEscorts - 1;
  buildCamp();  // necessary to find escorts
  const uint32_t escort = findEscort();
  for (size_t i = 0; i < kFurtherSearches; ++i) {
    findEscort();
  }
  EXPECT_NE(rob(escort), kRefused);
  EXPECT_EQ(rob(escort), kRefused) << "The escort is robbed already.";
}

TEST_F(Trade, PlayersCanRobThreeEscortsADay) {
  request(RobberiesLeft);
  EXPECT_EQ(kCount.in(received(RobberiesLeft)), 3);
  buildCamp();  // necessary to find escorts
  rob(findEscort());
  EXPECT_EQ(kCount.in(received(RobberiesLeft)), 2);
}

}  // namespace
