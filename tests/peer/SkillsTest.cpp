#include "peer/Properties.h"
#include "tests/peer/PeerTest.h"
#include "tests/peer/PlayerMessages.h"

namespace {

using namespace message;
using peer::Body;
using peer::Properties;
using testing::Contains;
using testing::ElementsAre;

enum HeroUid : uint64_t { kLead = 1, kPartner = 2 };
enum SkillUid : uint64_t { kCarriedSkill = 31, kBetterSkill = 32, kSpareSkill = 33, kPartnersSkill = 34 };
enum ItemUid : uint64_t { kSpiritPills = 61, kBookForPartner = 62, kBooksToFuse = 63 };
enum MethodUid : uint64_t { kMethod = 50, kTrainedMethod = 51 };

// The id that the carried skill has at level 2.
constexpr uint16_t kSkillLevel2 = 101;

constexpr Field<int32_t> kStoredExperience{0};                // field of HeartMethods
constexpr Field<uint8_t> kMethodCount{4};                     // field of HeartMethods
constexpr Field<uint8_t> kRebirths{0};                        // field of ReincarnationState
constexpr Field<uint16_t> kSpiritLevel{4}, kLastStageWon{6};  // fields of ReincarnationState

// A rich player of level 50 with skills of one family, books, and a partner.
class Skills : public PreparedPlayer {
 protected:
  void SetUp() override {
    play(R"({"level": 50, "vip": 6, "silver": 100000, "ingots": 1000, "skillPoints": 40, "mastery": {"learnt": 50},
      "heroes": [{"uid": 1, "id": 1, "position": 0, "attributes": [2500, 2500, 2500, 2500], "battleSkills": [31, 0, 0, 0, 0]},
                 {"uid": 2, "id": 10, "position": 1, "battleSkills": [34, 0, 0, 0, 0]}],
      "skills": [{"uid": 31, "id": 100}, {"uid": 32, "id": 103}, {"uid": 33, "id": 100, "experience": 90},
                 {"uid": 34, "id": 110}],
      "items": [{"uid": 60, "id": 2, "count": 10}, {"uid": 61, "id": 10710, "count": 8}, {"uid": 62, "id": 801, "count": 1},
                {"uid": 63, "id": 803, "count": 7}, {"uid": 64, "id": 507, "count": 1}],
      "cultivation": {"methods": [{"uid": 50, "id": 1}, {"uid": 51, "id": 8, "level": 2, "experience": 5}]}})");
  }

  MessageIds arrange(MessageId id, std::vector<uint64_t> skills) {
    constexpr size_t kSlots = 5;
    skills.resize(kSlots);
    Body body;
    body.u64(kLead);
    for (const uint64_t skill : skills) {
      body.u64(skill);
    }
    return request(id, body);
  }
  MessageIds feed(uint64_t skill, uint64_t food) { return request(FeedSkill, Body().u8(2).u64(skill).u64(food)); }

  // These functions return parts of the last reply to feed(): the fed skill, which has a new uid, and the skills in the
  // slots of the lead hero.
  uint32_t fedId() { return at<uint32_t>(received(FeedSkill), 0); }
  uint64_t newUid() { return at<uint64_t>(received(FeedSkill), 4); }
  uint64_t formerUid() { return at<uint64_t>(received(FeedSkill), 12); }
  uint64_t battleSkill(size_t slot) { return at<uint64_t>(received(FeedSkill), 20 + sizeof(uint64_t) * slot); }
  uint64_t arenaSkill(size_t slot) { return at<uint64_t>(received(FeedSkill), 60 + sizeof(uint64_t) * slot); }

  int32_t storedExperience() { return kStoredExperience.in(received(HeartMethods)); }
};

TEST_F(Skills, SkillsCanBeArrangedAndFed) {
  EXPECT_THAT(arrange(ArrangeSkills, {kBetterSkill, kCarriedSkill}), ElementsAre(ArrangeSkills));
  constexpr Field<uint64_t> kFirstArranged{8};
  EXPECT_EQ(kFirstArranged.in(received(ArrangeSkills)), kBetterSkill);
  EXPECT_THAT(arrange(ArrangeArenaSkills, {kCarriedSkill}), ElementsAre(ArrangeArenaSkills))
      << "A skill can be in both arrangements at once.";
  EXPECT_EQ(arrange(ArrangeSkills, {kCarriedSkill, kCarriedSkill}), kRefused) << "A skill can't fill two slots.";
  EXPECT_EQ(arrange(ArrangeSkills, {kPartnersSkill}), kRefused) << "The partner uses this skill.";

  EXPECT_EQ(feed(kCarriedSkill, kBetterSkill), kRefused) << "The food must not have a higher quality.";
  EXPECT_EQ(feed(kCarriedSkill, kPartnersSkill), kRefused) << "The partner uses this skill.";
  EXPECT_THAT(feed(kCarriedSkill, kSpareSkill), ElementsAre(RemovedObjects, FeedSkill, Bag));
  constexpr uint32_t kOfferedByFood = 20, kExperienceOfFood = 90, kNeededForLevel2 = 100;
  EXPECT_EQ(fedId(), kSkillLevel2);
  EXPECT_EQ(formerUid(), kCarriedSkill);
  EXPECT_EQ(battleSkill(1), newUid()) << "The fed skill stays in its slot.";
  constexpr Field<uint32_t> kSkillExperience{15};
  EXPECT_EQ(kSkillExperience.in(received(Bag), kBagHeadSize), kOfferedByFood + kExperienceOfFood - kNeededForLevel2);
}

// The lead hero uses the skill 31 in a battle slot and in an arena slot. The skill 34 is another copy of it, and
// reaches level 2 when it is fed with the skill 35.
constexpr const char* kTwoCopies = R"("heroes": [{"uid": 1, "id": 1, "position": 0, "battleSkills": [31, 32, 33, 0, 0],
    "arenaSkills": [0, 31, 0, 0, 0]}], "skills": [{"uid": 31, "id": 100}, {"uid": 32, "id": 110}, {"uid": 33, "id": 120},
    {"uid": 34, "id": 100, "experience": 90}, {"uid": 35, "id": 130}])";
enum CopyUid : uint64_t { kUsedCopy = 31, kOtherUsedSkill = 32, kRisingCopy = 34, kFood = 35 };

TEST_F(Skills, FoundSkillReplacesALowerLevelInTheSlots) {
  play(R"({"level": 50, "vip": 6, "ingots": 1000, "mastery": {"learnt": 50, "cave": 3}, )" + std::string(kTwoCopies) +
       "}");
  EXPECT_THAT(request(Explore, Body().u8(1).u8(0)), ElementsAre(Gains, Balances, Explore, Bag, Bag, HeroProperties))
      << "This cave has all of the hero's skills at level 3, so he uses the found one.";
}

TEST_F(Skills, RaisedSkillReplacesALowerLevelInTheSlots) {
  play(R"({"level": 50, "mastery": {"learnt": 50}, )" + std::string(kTwoCopies) + "}");
  feed(kRisingCopy, kFood);
  EXPECT_EQ(battleSkill(0), newUid());
  EXPECT_EQ(battleSkill(1), kOtherUsedSkill);
  EXPECT_EQ(arenaSkill(1), newUid());
}

TEST_F(Skills, RaisedSkillOfAPartnerStaysWithHim) {
  play(R"({"level": 50, "mastery": {"learnt": 50}, "heroes": [{"uid": 1, "id": 1, "position": 0,
      "battleSkills": [31, 0, 0, 0, 0]}, {"uid": 2, "id": 10, "position": 1, "battleSkills": [34, 0, 0, 0, 0]}],
      "skills": [{"uid": 31, "id": 100}, {"uid": 34, "id": 100, "experience": 90}, {"uid": 35, "id": 130}]})");
  feed(kRisingCopy, kFood);
  EXPECT_EQ(fedId(), kSkillLevel2);
  EXPECT_EQ(battleSkill(0), kUsedCopy) << "The lead hero must keep his own copy of the skill.";
}

TEST_F(Skills, ExplorationsForSilverNeedRestAndThoseForIngotsDoNot) {
  constexpr uint8_t kForSilver = 0, kForIngots = 1;
  constexpr Field<int64_t> kSecondsOfRest{0};
  constexpr Field<uint8_t> kNextCave{8}, kHasOmens{14};
  constexpr Field<uint16_t> kIngotExplorationsLeft{12};
  constexpr uint8_t kDeepestCave = 5;
  const auto explore = [&](uint8_t payment) { return request(Explore, Body().u8(payment).u8(0)); };
  uint8_t cave = 0;
  for (int explorations = 1; explorations <= 7; ++explorations) {
    EXPECT_THAT(explore(kForIngots), StartsWithMessages(std::vector{Gains, Balances, Explore})) << explorations;
    const std::string result = received(Explore);
    EXPECT_EQ(kHasOmens.in(result), cave == kDeepestCave) << "Only the deepest cave has omens.";
    cave = kNextCave.in(result);
    EXPECT_EQ(kSecondsOfRest.in(result), 0);
    EXPECT_EQ(kIngotExplorationsLeft.in(result), 80 - explorations);
  }
  for (int explorations = 1; explorations <= 7; ++explorations) {
    EXPECT_THAT(explore(kForSilver), Contains(Explore)) << explorations;
    EXPECT_NEAR(kSecondsOfRest.in(received(Explore)), 300 * explorations, 5);
  }
  EXPECT_EQ(explore(kForSilver), kRefused) << "The heroes still need more than half an hour of rest.";
}

TEST_F(Skills, SkillPiecesBuySkillsAndPointsBuyBooks) {
  constexpr uint16_t kSkill = 166, kPiecesForSkill = 10, kBookRow = 7;
  constexpr Field<uint32_t> kItemId{0}, kItemsInBag{12};
  const auto buySkill = [&](uint16_t id, uint16_t price) { return request(BuySkillOrBook, Body().u16(id).u16(price)); };
  EXPECT_THAT(buySkill(kSkill, kPiecesForSkill), ElementsAre(Gains, BuySkillOrBook));
  EXPECT_EQ(kItemsInBag.in(received(BuySkillOrBook)), 0u) << "No skill pieces are left.";
  EXPECT_EQ(buySkill(kSkill, kPiecesForSkill), kRefused) << "No skill pieces are left.";
  EXPECT_EQ(buySkill(kBookRow, 2), kRefused) << "This row of the table has books, but no skill.";

  constexpr uint8_t kSwordsman = 1, kQuality = 2;
  const auto buyBook = [&] { return request(BuySkillOrBook, Body().u8(kSwordsman).u8(kQuality).u16(0)); };
  EXPECT_THAT(buyBook(), ElementsAre(Balances, BuySkillOrBook));
  EXPECT_EQ(kItemId.in(received(BuySkillOrBook)), 800u);
  EXPECT_EQ(buyBook(), kRefused) << "A book costs 30 skill points, and the player has only 10 left.";
}

TEST_F(Skills, FiveBooksFuseIntoANewOne) {
  constexpr Field<uint16_t> kGainedItems{0}, kUsedBooks{9};
  Body fiveBooks;
  for (int i = 0; i < 5; ++i) {
    fiveBooks.u64(kBooksToFuse);
  }
  EXPECT_THAT(request(FuseBooks, fiveBooks), ElementsAre(Gains, Balances, FuseBooks));
  EXPECT_EQ(kGainedItems.in(received(Gains)), 1) << "Five books always make a new one.";
  EXPECT_EQ(kUsedBooks.in(received(FuseBooks)), 5);
  EXPECT_EQ(request(FuseBooks, fiveBooks), kRefused) << "Only two books are left.";
}

TEST_F(Skills, SkillsOfPartnersCanBeRaisedAndRefreshed) {
  constexpr Field<uint16_t> kRaisedSkillId{1};
  constexpr Field<uint8_t> kNewSkills{10};
  const auto raiseSkill = [&] { return request(RaisePartnerSkill, Body().u64(kPartner).u64(kBookForPartner).u8(0)); };
  EXPECT_THAT(raiseSkill(), ElementsAre(RaisePartnerSkill));
  EXPECT_EQ(kRaisedSkillId.in(received(RaisePartnerSkill)), 111);
  EXPECT_EQ(raiseSkill(), kRefused) << "That was the only book.";
  EXPECT_THAT(request(RefreshPartnerSkills, Body().u64(kPartner).u8(true).u8(false).u8(false).u8(false)),
              ElementsAre(Balances, RefreshPartnerSkills));
  EXPECT_EQ(kNewSkills.in(received(RefreshPartnerSkills)), 3) << "One of the four skills is kept.";
  EXPECT_EQ(kIngots.in(received(Balances)), 1000u - 20 - 10) << "A kept skill costs 10 ingots more.";
}

TEST_F(Skills, HeartMethodsImproveTheirHero) {
  constexpr int kExperienceForLevel = 100;
  const auto practise = [&](MethodUid method) {
    return request(PractiseMethod, Body().u64(kLead).u64(method).u64(0).u8(1));
  };
  EXPECT_THAT(practise(kMethod), ElementsAre(HeroProperties, HeartMethods, PractiseMethod));
  const auto life = [&] { return propertyIn(received(HeroProperties), Properties::Life); };
  const float lifeBefore = life();
  EXPECT_THAT(request(ConvertMethod, Body().u64(kTrainedMethod)), ElementsAre(ConvertMethod, HeartMethods));
  EXPECT_EQ(storedExperience(), 500 + 100 + 5)
      << "The converted method brings its base value, a level and its experience.";
  EXPECT_THAT(request(RaiseMethod, Body().u64(kMethod)), ElementsAre(HeroProperties, HeartMethods, RaiseMethod));
  EXPECT_EQ(storedExperience(), 605 - kExperienceForLevel);
  EXPECT_EQ(life(), lifeBefore + 40);
}

// The list of heart methods has room for 140.
TEST_F(PreparedPlayer, SurplusHeartMethodsAreConvertedToExperience) {
  constexpr int kRoom = 140, kSurplus = 10, kExperienceBefore = 7, kExperienceOfWorstMethod = 60;
  std::string methods = R"({"uid": 100, "id": 8})";
  for (int i = 1; i < kRoom + kSurplus; ++i) {
    const std::string id = i < 10 ? "8" : "1";  // method 1 is the worst one
    methods += R"(, {"uid": )" + std::to_string(100 + i) + R"(, "id": )" + id + "}";
  }
  startWithRole(R"({"level": 50, "heroes": [{"uid": 1, "id": 1, "position": 0,
      "attributes": [2500, 2500, 2500, 2500]}], "cultivation": {"rebirths": 1, "stored": 7, "methods": [)" +
                methods + "]}}");
  game_ = std::make_unique<Client>(enterWithPreparedRole());
  game_->send(Heartbeat);
  for (const peer::Packet& packet : game_->receiveUntil(Heartbeat)) {
    bodies_[{packet.main, packet.sub}] = packet.body;
  }
  EXPECT_TRUE(bodies_.contains(ConvertMethod)) << "Clients show that methods were converted.";
  EXPECT_EQ(kStoredExperience.in(received(HeartMethods)), kExperienceBefore + kSurplus * kExperienceOfWorstMethod)
      << "The ten worst methods are converted.";
  EXPECT_EQ(kMethodCount.in(received(HeartMethods)), kRoom);
  EXPECT_EQ(kRebirths.in(received(ReincarnationState)), 1) << "This message must still follow after the list.";

  constexpr uint16_t kFirstHeartDemon = 16, kChapterOfTrials = 4;  // each victory brings a heart method
  request(FightTrial, Body().u16(kFirstHeartDemon).u16(false).u16(0).u16(kChapterOfTrials));
  const std::string& gains = received(Gains);
  EXPECT_NE(at<uint64_t>(gains, gains.size() - sizeof(uint64_t)), 0u) << "The new method replaces a worse one.";
  EXPECT_EQ(kStoredExperience.in(received(HeartMethods)),
            kExperienceBefore + (kSurplus + 1) * kExperienceOfWorstMethod);
  EXPECT_EQ(kMethodCount.in(received(HeartMethods)), kRoom);
}

TEST_F(Skills, BossesOfATrialMustBeBeatenInTheirOrder) {
  constexpr uint16_t kChapter = 4, kBossesBefore = 15;  // the first chapter of the heart demons
  constexpr size_t kChapterSize = 11, kOwnChapter = 1 + (kChapter - 1) * kChapterSize;
  constexpr Field<uint32_t> kNextBoss{kOwnChapter + 4};
  constexpr Field<uint16_t> kAttemptsLeft{kOwnChapter + 9};
  const auto enter = [&](uint16_t boss, bool isSweep) {
    return request(FightTrial, Body().u16(kBossesBefore + boss).u16(isSweep).u16(0).u16(kChapter));
  };
  const auto fight = [&](uint16_t boss) { return enter(boss, false); };
  const auto sweep = [&](uint16_t boss) { return enter(boss, true); };
  EXPECT_EQ(fight(2), kRefused) << "The first boss must be beaten before.";
  EXPECT_EQ(sweep(1), kRefused) << "Only beaten bosses can be swept.";
  EXPECT_THAT(fight(1), ContainsMessages(std::vector{FightRounds, Balances, Balances, HeartMethods, TrialProgress}));
  EXPECT_EQ(kNextBoss.in(received(TrialProgress)), kBossesBefore + 2u);
  EXPECT_THAT(sweep(1), StartsWithMessages(std::vector{Gains, TrialSweepRewards, TrialSweepResult}));
  EXPECT_EQ(kAttemptsLeft.in(received(TrialProgress)), 2);
  EXPECT_EQ(kMethodCount.in(received(HeartMethods)), 2 + 2) << "Each victory brings a heart method.";
  sweep(1);
  sweep(1);
  EXPECT_EQ(kAttemptsLeft.in(received(TrialProgress)), 0) << "The chapter allows four attempts a day.";
  EXPECT_EQ(fight(2), kRefused) << "No attempts are left.";
}

TEST_F(Skills, ReincarnationStagesMustBeWonInTheirOrder) {
  const auto fightStage = [&](uint16_t stage) {
    return request(FightForReincarnation, Body().u16(stage).u16(0).u16(0));
  };
  EXPECT_EQ(fightStage(2), kRefused) << "The first stage must be won before.";
  EXPECT_THAT(fightStage(1), Contains(FightRounds));
  request(ReincarnationState);
  EXPECT_EQ(kLastStageWon.in(received(ReincarnationState)), 1);
}

TEST_F(Skills, NextDifficultyOfTheReincarnationNeedsARebirth) {
  play(R"({"level": 50, "cultivation": {"rebirths": 0, "stagesWon": 12}})");
  EXPECT_EQ(request(FightForReincarnation, Body().u16(13).u16(0).u16(0)), kRefused)
      << "The first difficulty has only twelve stages.";
}

TEST_F(Skills, ReincarnationNeedsAStrongSpirit) {
  const auto drawProperty = [&](uint8_t slot) { return request(DrawProperty, Body().u8(slot)); };
  EXPECT_EQ(request(Reincarnate), kRefused) << "The spirit's level is too low.";
  EXPECT_THAT(request(UseItem, Body().u64(kSpiritPills).i32(8)),
              ElementsAre(Gains, UseItem, HeroProperties, ReincarnationState, SpiritFed));
  EXPECT_EQ(kSpiritLevel.in(received(ReincarnationState)), 5) << "The next rebirth needs this level.";
  EXPECT_EQ(drawProperty(1), kRefused) << "The first property must be drawn before.";
  EXPECT_THAT(drawProperty(0), ElementsAre(Balances, HeroProperties, ReincarnationState, DrawProperty));
  EXPECT_THAT(request(Reincarnate), ElementsAre(HeroProperties, ReincarnationState, Reincarnate));
  EXPECT_EQ(kLastStageWon.in(received(ReincarnationState)), 12) << "The reborn hero skips the easy stages.";
}

}  // namespace
