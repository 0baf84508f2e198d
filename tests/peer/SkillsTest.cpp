#include "peer/Properties.h"
#include "tests/peer/PeerTest.h"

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

constexpr uint16_t kIdAtLevel2 = 101;  // id of the carried skill at level 2

constexpr Field<int32_t> kStoredExperience{0};                // field of HeartMethods
constexpr Field<uint8_t> kMethodCount{4};                     // field of HeartMethods
constexpr Field<uint8_t> kRebirths{0};                        // field of ReincarnationState
constexpr Field<uint16_t> kSpiritLevel{4}, kLastStageWon{6};  // fields of ReincarnationState

// A rich player of level 50 with skills of one family, books, and a partner.
class Skills : public PreparedPlayer {
 protected:
  void SetUp() override {
    play(R"({"level": 50, "vip": 6, "silver": 100000, "ingots": 1000, "skillPoints": 40, "mastery": {"learnt": 50},
      "heroes": [{"uid": 1, "id": 1, "position": 0, "attributes": [2500, 2500, 2500, 2500],
                  "battleSkills": [31, 0, 0, 0, 0]},
                 {"uid": 2, "id": 10, "position": 1, "battleSkills": [34, 0, 0, 0, 0]}],
      "skills": [{"uid": 31, "id": 100}, {"uid": 32, "id": 103}, {"uid": 33, "id": 100, "experience": 90},
                 {"uid": 34, "id": 110}],
      "items": [{"uid": 60, "id": 2, "count": 10}, {"uid": 61, "id": 10710, "count": 8},
                {"uid": 62, "id": 801, "count": 1}, {"uid": 63, "id": 803, "count": 7},
                {"uid": 64, "id": 507, "count": 1}],
      "cultivation": {"methods": [{"uid": 50, "id": 1}, {"uid": 51, "id": 8, "level": 2, "experience": 5}]}})");
  }

  // Puts skills into the lead hero's slots, the first skill into the first slot. `id` is ArrangeSkills for battles, or
  // ArrangeArenaSkills for duels.
  MessageIds arrange(MessageId id, std::vector<uint64_t> skills) {
    constexpr size_t kSlots = 5;
    skills.resize(kSlots);  // the other slots stay empty
    Body body;
    body.u64(kLead);
    for (const uint64_t skill : skills) {
      body.u64(skill);
    }
    return request(id, body);
  }
  MessageIds feed(uint64_t skill, uint64_t food) { return request(FeedSkill, uidList({skill, food})); }

  // These functions return parts of the last reply to feed(): the fed skill, which has a new uid, and the skills in the
  // slots of the lead hero.
  uint32_t fedId() { return Field<uint32_t>{0}.in(received(FeedSkill)); }
  uint64_t newUid() { return Field<uint64_t>{4}.in(received(FeedSkill)); }
  uint64_t formerUid() { return Field<uint64_t>{12}.in(received(FeedSkill)); }
  uint64_t battleSkill(size_t slot) { return skillInSlot(20, slot); }
  uint64_t arenaSkill(size_t slot) { return skillInSlot(60, slot); }
  uint64_t skillInSlot(size_t firstSlot, size_t slot) {
    return at<uint64_t>(received(FeedSkill), firstSlot + sizeof(uint64_t) * slot);
  }

  int32_t storedExperience() { return kStoredExperience.in(received(HeartMethods)); }
};

TEST_F(Skills, SkillsCanBeArrangedOnceInEachSetOfSlots) {
  EXPECT_THAT(arrange(ArrangeSkills, {kBetterSkill, kCarriedSkill}), ElementsAre(ArrangeSkills));
  constexpr Field<uint64_t> kFirstArranged{8};
  EXPECT_EQ(kFirstArranged.in(received(ArrangeSkills)), kBetterSkill);
  EXPECT_THAT(arrange(ArrangeArenaSkills, {kCarriedSkill}), ElementsAre(ArrangeArenaSkills))
      << "A skill can be in both arrangements at once.";
  EXPECT_EQ(arrange(ArrangeSkills, {kCarriedSkill, kCarriedSkill}), kRefused) << "A skill can't fill two slots.";
  EXPECT_EQ(arrange(ArrangeSkills, {kPartnersSkill}), kRefused) << "The partner uses this skill.";
}

TEST_F(Skills, FedSkillRisesAndStaysInItsSlot) {
  arrange(ArrangeSkills, {kBetterSkill, kCarriedSkill});
  arrange(ArrangeArenaSkills, {kCarriedSkill});
  EXPECT_EQ(feed(kCarriedSkill, kBetterSkill), kRefused) << "The food must not have a higher quality.";
  EXPECT_EQ(feed(kCarriedSkill, kPartnersSkill), kRefused) << "The partner uses this skill.";

  EXPECT_THAT(feed(kCarriedSkill, kSpareSkill), ElementsAre(RemovedObjects, FeedSkill, Bag));
  constexpr uint32_t kOfferedByFood = 20, kExperienceOfFood = 90, kNeededForLevel2 = 100;
  EXPECT_EQ(fedId(), kIdAtLevel2);
  EXPECT_EQ(formerUid(), kCarriedSkill);
  EXPECT_EQ(battleSkill(1), newUid()) << "The skill must stay in the second slot.";

  constexpr Field<uint32_t> kSkillExperience{15};
  EXPECT_EQ(kSkillExperience.in(received(Bag), kFirstInBag), kOfferedByFood + kExperienceOfFood - kNeededForLevel2)
      << "The experience that level 2 doesn't need must be kept.";
}

// The lead hero uses a skill in a battle slot and in an arena slot. The player has another copy of this skill, which
// reaches level 2 when it is fed.
enum CopyUid : uint64_t { kUsedCopy = 31, kOtherUsedSkill = 32, kRisingCopy = 34, kFood = 35 };
const std::string kTwoCopies = R"("heroes": [{"uid": 1, "id": 1, "position": 0, "battleSkills": [31, 32, 33, 0, 0],
    "arenaSkills": [0, 31, 0, 0, 0]}], "skills": [{"uid": 31, "id": 100}, {"uid": 32, "id": 110}, {"uid": 33, "id": 120},
    {"uid": 34, "id": 100, "experience": 90}, {"uid": 35, "id": 130}])";

TEST_F(Skills, FoundSkillReplacesALowerLevelInTheSlots) {
  play(R"({"level": 50, "vip": 6, "ingots": 1000, "mastery": {"learnt": 50, "cave": 3}, )" + kTwoCopies + "}");
  EXPECT_THAT(request(Explore, explorationForIngots()), ElementsAre(Gains, Balances, Explore, Bag, Bag, HeroProperties))
      << "This cave has all of the hero's skills at level 3, so he uses the found one.";
}

TEST_F(Skills, RaisedSkillReplacesALowerLevelInTheSlots) {
  play(R"({"level": 50, "mastery": {"learnt": 50}, )" + kTwoCopies + "}");
  feed(kRisingCopy, kFood);
  EXPECT_EQ(battleSkill(0), newUid()) << "The raised copy must take the place of the used one.";
  EXPECT_EQ(battleSkill(1), kOtherUsedSkill) << "The other skill must stay in its slot.";
  EXPECT_EQ(arenaSkill(1), newUid()) << "The raised copy must take the place of the used one.";
}

// Here, the partner uses the copy that reaches level 2.
TEST_F(Skills, RaisedSkillOfAPartnerDoesNotReplaceTheLeadHerosCopy) {
  play(R"({"level": 50, "mastery": {"learnt": 50}, "heroes": [{"uid": 1, "id": 1, "position": 0,
      "battleSkills": [31, 0, 0, 0, 0]}, {"uid": 2, "id": 10, "position": 1, "battleSkills": [34, 0, 0, 0, 0]}],
      "skills": [{"uid": 31, "id": 100}, {"uid": 34, "id": 100, "experience": 90}, {"uid": 35, "id": 130}]})");
  feed(kRisingCopy, kFood);
  EXPECT_EQ(fedId(), kIdAtLevel2) << "The partner's copy must rise.";
  EXPECT_EQ(battleSkill(0), kUsedCopy) << "The lead hero must keep his own copy of the skill.";
}

constexpr Field<int64_t> kSecondsOfRest{0};  // field of Explore

TEST_F(Skills, ExplorationsForIngotsNeedNoRest) {
  constexpr Field<uint8_t> kNextCave{8}, kHasOmens{14};
  constexpr Field<uint16_t> kExplorationsLeft{12};
  constexpr uint8_t kDeepestCave = 5;
  constexpr int kExplorationsPerDay = 80;
  uint8_t cave = 0;
  for (int explorations = 1; explorations <= 7; ++explorations) {
    EXPECT_THAT(request(Explore, explorationForIngots()), StartsWithMessages(std::vector{Gains, Balances, Explore}))
        << explorations;
    const std::string result = received(Explore);
    const bool isDeepestCave = cave == kDeepestCave;
    EXPECT_EQ(kHasOmens.in(result), isDeepestCave) << "Only the deepest cave has omens.";
    cave = kNextCave.in(result);
    EXPECT_EQ(kSecondsOfRest.in(result), 0) << "The player pays for going on at once.";
    EXPECT_EQ(kExplorationsLeft.in(result), kExplorationsPerDay - explorations);
  }
}

// The heroes can go again while they still need up to half an hour of rest. So the seventh exploration is the last one.
TEST_F(Skills, ExplorationsForSilverNeedRest) {
  constexpr int kRestPerExploration = 300;  // seconds
  for (int explorations = 1; explorations <= 7; ++explorations) {
    EXPECT_THAT(request(Explore, explorationForSilver()), Contains(Explore)) << explorations;
    EXPECT_NEAR(kSecondsOfRest.in(received(Explore)), kRestPerExploration * explorations, 5);
  }
  EXPECT_EQ(request(Explore, explorationForSilver()), kRefused)
      << "The heroes must rest before the eighth exploration.";
}

TEST_F(Skills, SkillPiecesBuySkills) {
  constexpr uint16_t kSkill = 166, kPiecesForSkill = 10, kBookRow = 7;
  constexpr Field<uint32_t> kItemsInBag{12};
  const auto buySkill = [&](uint16_t id, uint16_t price) { return request(BuySkillOrBook, Body().u16(id).u16(price)); };
  EXPECT_THAT(buySkill(kSkill, kPiecesForSkill), ElementsAre(Gains, BuySkillOrBook));
  EXPECT_EQ(kItemsInBag.in(received(BuySkillOrBook)), 0u) << "No skill pieces are left.";
  EXPECT_EQ(buySkill(kSkill, kPiecesForSkill), kRefused) << "No skill pieces are left.";
  EXPECT_EQ(buySkill(kBookRow, 2), kRefused) << "This row of the table has books, but no skill.";
}

TEST_F(Skills, SkillPointsBuyBooks) {
  constexpr Field<uint32_t> kItemId{0};
  constexpr uint8_t kSwordsman = 1, kQuality = 2;
  constexpr uint16_t kFirstBook = 0, kFirstBookId = 800;
  const auto buyBook = [&] { return request(BuySkillOrBook, Body().u8(kSwordsman).u8(kQuality).u16(kFirstBook)); };
  EXPECT_THAT(buyBook(), ElementsAre(Balances, BuySkillOrBook));
  EXPECT_EQ(kItemId.in(received(BuySkillOrBook)), kFirstBookId) << "The player has chosen the first book.";
  EXPECT_EQ(buyBook(), kRefused) << "A book costs 30 skill points, and the player has only 10 left.";
}

TEST_F(Skills, FiveBooksFuseIntoANewOne) {
  constexpr Field<uint16_t> kGainedItems{0}, kUsedBooks{9};
  EXPECT_THAT(request(FuseBooks, fiveBooks(kBooksToFuse)), ElementsAre(Gains, Balances, FuseBooks));
  EXPECT_EQ(kGainedItems.in(received(Gains)), 1) << "Five books always make a new one.";
  EXPECT_EQ(kUsedBooks.in(received(FuseBooks)), 5);
  EXPECT_EQ(request(FuseBooks, fiveBooks(kBooksToFuse)), kRefused) << "Only two books are left.";
}

TEST_F(Skills, BookRaisesASkillOfThePartner) {
  constexpr Field<uint16_t> kRaisedSkillId{1};
  constexpr uint16_t kNextLevelOfSkill = 111;  // id
  const auto raiseFirstSkill = [&] {
    constexpr uint8_t kFirstSlot = 0;
    return request(RaisePartnerSkill, Body().u64(kPartner).u64(kBookForPartner).u8(kFirstSlot));
  };
  EXPECT_THAT(raiseFirstSkill(), ElementsAre(RaisePartnerSkill));
  EXPECT_EQ(kRaisedSkillId.in(received(RaisePartnerSkill)), kNextLevelOfSkill);
  EXPECT_EQ(raiseFirstSkill(), kRefused) << "That was the only book.";
}

TEST_F(Skills, RefreshCanKeepSomeOfThePartnersSkills) {
  constexpr Field<uint8_t> kNewSkillCount{10};
  constexpr uint32_t kIngotsAtFirst = 1000, kPriceOfRefresh = 20, kPriceOfKeptSkill = 10;
  constexpr std::array kOnlyFirst{true, false, false, false};
  EXPECT_THAT(request(RefreshPartnerSkills, skillRefresh(kPartner, kOnlyFirst)),
              ElementsAre(Balances, RefreshPartnerSkills));
  EXPECT_EQ(kNewSkillCount.in(received(RefreshPartnerSkills)), 3) << "One of the four skills is kept.";
  EXPECT_EQ(kIngots.in(received(Balances)), kIngotsAtFirst - kPriceOfRefresh - kPriceOfKeptSkill)
      << "The player must pay for the kept skill, too.";
}

// The lead hero practises a method. The player converts another one to experience, with which he raises the first one.
TEST_F(Skills, HeartMethodsImproveTheirHero) {
  constexpr int kBaseValue = 500, kExperienceForLevel = 100, kExperienceInLevel = 5;
  constexpr int kExperienceOfConverted = kBaseValue + kExperienceForLevel + kExperienceInLevel;
  constexpr uint8_t kFirstSlot = 1;
  const Body practice = Body().u64(kLead).u64(kMethod).zeros(8).u8(kFirstSlot);
  EXPECT_THAT(request(PractiseMethod, practice), ElementsAre(HeroProperties, HeartMethods, PractiseMethod));

  const auto life = [&] { return propertyIn(received(HeroProperties), Properties::Life); };
  const float lifeBefore = life();
  EXPECT_THAT(request(ConvertMethod, Body().u64(kTrainedMethod)), ElementsAre(ConvertMethod, HeartMethods));
  EXPECT_EQ(storedExperience(), kExperienceOfConverted);

  EXPECT_THAT(request(RaiseMethod, Body().u64(kMethod)), ElementsAre(HeroProperties, HeartMethods, RaiseMethod));
  EXPECT_EQ(storedExperience(), kExperienceOfConverted - kExperienceForLevel);
  EXPECT_EQ(life(), lifeBefore + 40) << "Each level of this method brings 40 points of life.";
}

// Return the bodies of FightTrial.
Body trialBattle(uint16_t chapter, uint16_t boss) { return Body().u16(boss).u16(false).zeros(2).u16(chapter); }
Body trialSweep(uint16_t chapter, uint16_t boss) { return Body().u16(boss).u16(true).zeros(2).u16(chapter); }

// The message with the player's heart methods has room for 140. At the login, he has ten more.
class SurplusMethods : public PreparedPlayer {
 protected:
  static constexpr int kRoom = 140, kSurplus = 10, kExperienceBefore = 7, kExperienceOfWorstMethod = 60;

  void SetUp() override {
    constexpr int kGoodMethods = 10;
    std::string methods = R"({"uid": 100, "id": 8})";
    for (int i = 1; i < kRoom + kSurplus; ++i) {
      const std::string id = i < kGoodMethods ? "8" : "1";  // method 1 is the worst one
      methods += R"(, {"uid": )" + std::to_string(100 + i) + R"(, "id": )" + id + "}";
    }
    startWithRole(R"({"level": 50, "heroes": [{"uid": 1, "id": 1, "position": 0,
        "attributes": [2500, 2500, 2500, 2500]}], "cultivation": {"rebirths": 1, "stored": 7, "methods": [)" +
                  methods + "]}}");
    game_ = std::make_unique<Client>(enterWithPreparedRole());
    for (const peer::Packet& packet : receiveAll(*game_)) {
      bodies_[idOf(packet)] = packet.body;
    }
  }
};

TEST_F(SurplusMethods, AreConvertedToExperience) {
  EXPECT_TRUE(bodies_.contains(ConvertMethod)) << "Clients show that methods were converted.";
  EXPECT_EQ(kStoredExperience.in(received(HeartMethods)), kExperienceBefore + kSurplus * kExperienceOfWorstMethod)
      << "The ten worst methods are converted.";
  EXPECT_EQ(kMethodCount.in(received(HeartMethods)), kRoom) << "The other methods must fill the list.";
  EXPECT_EQ(kRebirths.in(received(ReincarnationState)), 1) << "This message must still follow after the list.";
}

// A victory over a heart demon brings another method. Gains ends with its uid.
TEST_F(SurplusMethods, NewMethodReplacesTheWorstOne) {
  constexpr uint16_t kChapterOfHeartDemons = 4, kFirstHeartDemon = 16;
  request(FightTrial, trialBattle(kChapterOfHeartDemons, kFirstHeartDemon));
  const std::string& gains = received(Gains);
  const auto newMethodUid = at<uint64_t>(gains, gains.size() - sizeof(uint64_t));
  EXPECT_NE(newMethodUid, 0u) << "The player must get the new method, because it is better than others.";
  EXPECT_EQ(kStoredExperience.in(received(HeartMethods)), kExperienceBefore + (kSurplus + 1) * kExperienceOfWorstMethod)
      << "One more method must be converted.";
  EXPECT_EQ(kMethodCount.in(received(HeartMethods)), kRoom);
}

TEST_F(Skills, TrialAllowsFourAttemptsADayAtItsBossesInTheirOrder) {
  // The first chapter of the heart demons. Requests number the bosses through all chapters.
  constexpr uint16_t kChapter = 4, kBossesBefore = 15;
  constexpr int kAttemptsPerDay = 4;
  constexpr size_t kChapterSize = 11, kOwnChapter = 1 + (kChapter - 1) * kChapterSize;  // record in TrialProgress
  constexpr Field<uint32_t> kNextBoss{kOwnChapter + 4};
  constexpr Field<uint16_t> kAttemptsLeft{kOwnChapter + 9};
  const auto fight = [&](uint16_t boss) { return request(FightTrial, trialBattle(kChapter, kBossesBefore + boss)); };
  const auto sweep = [&](uint16_t boss) { return request(FightTrial, trialSweep(kChapter, kBossesBefore + boss)); };

  EXPECT_EQ(fight(2), kRefused) << "The first boss must be beaten before.";
  EXPECT_EQ(sweep(1), kRefused) << "Only beaten bosses can be swept.";

  EXPECT_THAT(fight(1), ContainsMessages(std::vector{FightRounds, Balances, Balances, HeartMethods, TrialProgress}));
  EXPECT_EQ(kNextBoss.in(received(TrialProgress)), kBossesBefore + 2u);

  EXPECT_THAT(sweep(1), StartsWithMessages(std::vector{Gains, TrialSweepRewards, TrialSweepResult}));
  EXPECT_EQ(kAttemptsLeft.in(received(TrialProgress)), kAttemptsPerDay - 2);
  constexpr int kMethodsAtFirst = 2;
  EXPECT_EQ(kMethodCount.in(received(HeartMethods)), kMethodsAtFirst + 2)
      << "The victory and the sweep have each brought a heart method.";

  sweep(1);
  sweep(1);
  EXPECT_EQ(kAttemptsLeft.in(received(TrialProgress)), 0);
  EXPECT_EQ(fight(2), kRefused) << "No attempts are left.";
}

// Returns the body of FightForReincarnation.
Body reincarnationStage(uint16_t stage) { return Body().u16(stage).zeros(4); }

TEST_F(Skills, ReincarnationStagesMustBeWonInTheirOrder) {
  EXPECT_EQ(request(FightForReincarnation, reincarnationStage(2)), kRefused) << "The first stage must be won before.";
  EXPECT_THAT(request(FightForReincarnation, reincarnationStage(1)), Contains(FightRounds));
  request(ReincarnationState);
  EXPECT_EQ(kLastStageWon.in(received(ReincarnationState)), 1) << "The player must have won the first stage.";
}

TEST_F(Skills, NextDifficultyOfTheReincarnationNeedsARebirth) {
  play(R"({"level": 50, "cultivation": {"rebirths": 0, "stagesWon": 12}})");
  EXPECT_EQ(request(FightForReincarnation, reincarnationStage(13)), kRefused)
      << "The first difficulty has only twelve stages.";
}

TEST_F(Skills, ReincarnationNeedsAStrongSpirit) {
  constexpr int kSpiritLevelForRebirth = 5, kEasyStages = 12;
  constexpr uint8_t kFirstSlot = 0, kSecondSlot = 1;
  const auto drawProperty = [&](uint8_t slot) { return request(DrawProperty, Body().u8(slot)); };
  EXPECT_EQ(request(Reincarnate), kRefused) << "The spirit's level is too low.";

  EXPECT_THAT(request(UseItem, useItems(kSpiritPills, 8)),
              ElementsAre(Gains, UseItem, HeroProperties, ReincarnationState, SpiritFed));
  EXPECT_EQ(kSpiritLevel.in(received(ReincarnationState)), kSpiritLevelForRebirth);

  EXPECT_EQ(drawProperty(kSecondSlot), kRefused) << "The first property must be drawn before.";
  EXPECT_THAT(drawProperty(kFirstSlot), ElementsAre(Balances, HeroProperties, ReincarnationState, DrawProperty));

  EXPECT_THAT(request(Reincarnate), ElementsAre(HeroProperties, ReincarnationState, Reincarnate));
  EXPECT_EQ(kLastStageWon.in(received(ReincarnationState)), kEasyStages) << "The reborn hero skips the easy stages.";
}

}  // namespace
