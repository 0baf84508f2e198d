#include "peer/Properties.h"
#include "tests/peer/PeerTest.h"

namespace {

using namespace message;
using peer::Body;
using peer::Properties;
using testing::Contains;
using testing::ElementsAre;

enum HeroUid : uint64_t { kLead = 1, kPartner = 2 };
enum SkillUid : uint64_t { kSkill = 31, kOtherSkill = 32, kBetterSkill = 32, kSpareSkill = 33, kPartnersSkill = 34 };
enum ItemUid : uint64_t { kSpiritPills = 61, kBookForPartner = 62, kBooksToFuse = 63 };
enum MethodUid : uint64_t { kMethod = 50, kOtherMethod = 51 };

constexpr uint16_t kIdAtLevel2 = 101;  // id of `kSkill` at level 2

constexpr FieldAt<int32_t> kStoredExperience{0};                // field of HeartMethods
constexpr FieldAt<uint8_t> kMethodCount{4};                     // field of HeartMethods
constexpr FieldAt<uint8_t> kRebirths{0};                        // field of ReincarnationState
constexpr FieldAt<uint16_t> kSpiritLevel{4}, kLastStageWon{6};  // fields of ReincarnationState

// A rich player of level 50 with skills of one family, books, and a partner.
class Skills : public PreparedPlayer {
 protected:
  // The value of the method itself, that of its second level, and what it has gained on this level.
  static constexpr int kExperienceOfOtherMethod = 500 + 100 + 5;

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

  // Put skills into the lead hero's slots for battles and for duels, the first skill into the first slot.
  MessageIds putIntoBattleSlots(const std::vector<uint64_t>& skills) { return arrange(ArrangeSkills, skills); }
  MessageIds putIntoArenaSlots(const std::vector<uint64_t>& skills) { return arrange(ArrangeArenaSkills, skills); }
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
  struct Feeding {
    uint64_t skill;  // rises
    uint64_t food;   // another skill, which disappears
  };
  MessageIds feed(const Feeding& feeding) { return request(FeedSkill, uidList({feeding.skill, feeding.food})); }

  // These functions return parts of the last reply to feed(): the raised skill, which has a new uid, and the skills in
  // the slots of the lead hero.
  uint32_t idOfRaisedSkill() { return FieldAt<uint32_t>{0}.in(received(FeedSkill)); }
  uint64_t uidOfRaisedSkill() { return FieldAt<uint64_t>{4}.in(received(FeedSkill)); }
  uint64_t formerUidOfRaisedSkill() { return FieldAt<uint64_t>{12}.in(received(FeedSkill)); }
  uint64_t battleSkillOfLead(size_t slot) { return skillInSlot(20, slot); }
  uint64_t arenaSkillOfLead(size_t slot) { return skillInSlot(60, slot); }
  uint64_t skillInSlot(size_t firstSlot, size_t slot) {
    return at<uint64_t>(received(FeedSkill), firstSlot + sizeof(uint64_t) * slot);
  }

  MessageIds payIngotsAndExplore() { return request(Explore, explorationForIngots()); }
  MessageIds paySilverAndExplore() { return request(Explore, explorationForSilver()); }

  // Lets the lead hero practise a heart method in his first slot for it.
  MessageIds practise(MethodUid method) {
    constexpr uint64_t kNoFormerMethod = 0;
    constexpr uint8_t kFirstSlot = 1;
    return request(PractiseMethod, Body().u64(kLead).u64(method).u64(kNoFormerMethod).u8(kFirstSlot));
  }
  float lastSentLife() { return propertyIn(received(HeroProperties), Properties::Life); }
  int32_t storedExperience() { return kStoredExperience.in(received(HeartMethods)); }
};

TEST_F(Skills, SkillCanHaveOneBattleSlotAndOneArenaSlot) {
  EXPECT_THAT(putIntoBattleSlots({kSkill}), ElementsAre(ArrangeSkills));
  EXPECT_THAT(putIntoArenaSlots({kSkill}), ElementsAre(ArrangeArenaSkills));
  EXPECT_EQ(putIntoBattleSlots({kSkill, kSkill}), kRefused) << "A skill can't have two battle slots.";
}

TEST_F(Skills, SkillsKeepTheirOrderInTheSlots) {
  constexpr FieldAt<uint64_t> kSkillInFirstSlot{8};
  putIntoBattleSlots({kOtherSkill, kSkill});
  EXPECT_EQ(kSkillInFirstSlot.in(received(ArrangeSkills)), kOtherSkill);
}

TEST_F(Skills, LeadHeroCannotUseTheSkillOfAPartner) { EXPECT_EQ(putIntoBattleSlots({kPartnersSkill}), kRefused); }

TEST_F(Skills, BetterSkillsAndThoseOfPartnersCannotBeFood) {
  EXPECT_EQ(feed({.skill = kSkill, .food = kBetterSkill}), kRefused);
  EXPECT_EQ(feed({.skill = kSkill, .food = kPartnersSkill}), kRefused);
}

// Players raise a skill by feeding another one to it, which disappears. The raised skill gets a new uid.
TEST_F(Skills, SkillRisesByFoodAndStaysInItsSlot) {
  constexpr size_t kSecondSlot = 1;
  putIntoBattleSlots({kOtherSkill, kSkill});
  EXPECT_THAT(feed({.skill = kSkill, .food = kSpareSkill}), ElementsAre(RemovedObjects, FeedSkill, Bag));
  EXPECT_EQ(idOfRaisedSkill(), kIdAtLevel2);
  EXPECT_EQ(formerUidOfRaisedSkill(), kSkill) << "Clients replace this skill by the raised one.";
  EXPECT_EQ(battleSkillOfLead(kSecondSlot), uidOfRaisedSkill());
}

TEST_F(Skills, RaisedSkillKeepsTheSurplusExperience) {
  constexpr FieldAt<uint32_t> kSkillExperience{15};
  constexpr uint32_t kExperienceFromFood = 110, kNeededForLevel2 = 100;
  feed({.skill = kSkill, .food = kSpareSkill});
  EXPECT_EQ(kSkillExperience.in(received(Bag), kFirstInBag), kExperienceFromFood - kNeededForLevel2);
}

// The player has two copies of a skill. The lead hero uses one, and the other one reaches level 2 when it is fed.
enum CopyUid : uint64_t { kUnrelatedSkill = 32, kUnusedCopy = 34, kFood = 35 };
constexpr const char* kTwoCopies = R"({"level": 50, "vip": 6, "ingots": 1000, "mastery": {"learnt": 50, "cave": 3},
    "heroes": [{"uid": 1, "id": 1, "position": 0, "battleSkills": [31, 32, 33, 0, 0],
    "arenaSkills": [0, 31, 0, 0, 0]}], "skills": [{"uid": 31, "id": 100}, {"uid": 32, "id": 110}, {"uid": 33, "id": 120},
    {"uid": 34, "id": 100, "experience": 90}, {"uid": 35, "id": 130}]})";

TEST_F(Skills, FoundSkillReplacesALowerLevelInTheSlots) {
  play(kTwoCopies);
  EXPECT_THAT(payIngotsAndExplore(), ElementsAre(Gains, Balances, Explore, Bag, Bag, HeroProperties))
      << "This cave has all of the hero's skills at level 3, so he uses the found one.";
}

// The player has two copies of a skill at level 1. The lead hero uses one of them, in his first battle slot and in his
// second arena slot. When the other copy rises to level 2, it must take its place there.
TEST_F(Skills, RaisedCopyOfASkillReplacesTheLowerCopyInTheSlots) {
  constexpr size_t kFirstSlot = 0, kSecondSlot = 1;
  play(kTwoCopies);
  feed({.skill = kUnusedCopy, .food = kFood});
  const uint64_t raisedCopy = uidOfRaisedSkill();
  EXPECT_EQ(battleSkillOfLead(kFirstSlot), raisedCopy);
  EXPECT_EQ(arenaSkillOfLead(kSecondSlot), raisedCopy);
  EXPECT_EQ(battleSkillOfLead(kSecondSlot), kUnrelatedSkill) << "Another skill must stay in its slot.";
}

// The lead hero and his partner each use a copy of the same skill. The partner's copy reaches level 2 when it is fed.
// It would only replace a lower copy in his own slots.
TEST_F(Skills, RaisedSkillOfAPartnerDoesNotReplaceTheLeadHerosCopy) {
  constexpr uint64_t kLeadHerosCopy = 31, kPartnersCopy = 34, kUnusedSkill = 35;  // uids
  constexpr size_t kFirstSlot = 0;
  play(R"({"level": 50, "mastery": {"learnt": 50}, "heroes": [{"uid": 1, "id": 1, "position": 0,
      "battleSkills": [31, 0, 0, 0, 0]}, {"uid": 2, "id": 10, "position": 1, "battleSkills": [34, 0, 0, 0, 0]}],
      "skills": [{"uid": 31, "id": 100}, {"uid": 34, "id": 100, "experience": 90}, {"uid": 35, "id": 130}]})");
  feed({.skill = kPartnersCopy, .food = kUnusedSkill});
  EXPECT_EQ(idOfRaisedSkill(), kIdAtLevel2);
  EXPECT_EQ(battleSkillOfLead(kFirstSlot), kLeadHerosCopy) << "The lead hero must keep his own copy of the skill.";
}

constexpr FieldAt<int64_t> kSecondsOfRest{0};  // field of Explore

TEST_F(Skills, ExplorationsPaidWithIngotsNeedNoRest) {
  constexpr int kManyExplorations = 7;
  for (int explorations = 1; explorations <= kManyExplorations; ++explorations) {
    EXPECT_THAT(payIngotsAndExplore(), StartsWithMessages(std::vector{Gains, Balances, Explore}));
    EXPECT_EQ(kSecondsOfRest.in(received(Explore)), 0) << "after " << explorations << " explorations";
  }
}

TEST_F(Skills, PlayersCanPayIngotsForEightyExplorationsADay) {
  constexpr FieldAt<uint16_t> kExplorationsLeft{12};
  payIngotsAndExplore();
  EXPECT_EQ(kExplorationsLeft.in(received(Explore)), 80 - 1);
  payIngotsAndExplore();
  EXPECT_EQ(kExplorationsLeft.in(received(Explore)), 80 - 2);
}

TEST_F(Skills, OnlyTheDeepestCaveHasOmens) {
  constexpr FieldAt<uint8_t> kHasOmens{14};
  constexpr int kDeepestCave = 5;
  for (int cave = 0; cave <= kDeepestCave; ++cave) {
    play(R"({"mastery": {"cave": )" + std::to_string(cave) + "}}");
    payIngotsAndExplore();
    EXPECT_EQ(kHasOmens.in(received(Explore)), cave == kDeepestCave) << "cave " << cave;
  }
}

// The heroes can put off their rest until they have explored seven times in a row.
TEST_F(Skills, ExplorationsPaidWithSilverNeedRest) {
  constexpr int kRestPerExploration = 300;  // seconds
  for (int explorations = 1; explorations <= 7; ++explorations) {
    EXPECT_THAT(paySilverAndExplore(), Contains(Explore)) << explorations;
    EXPECT_NEAR(kSecondsOfRest.in(received(Explore)), kRestPerExploration * explorations, 5);
  }
  EXPECT_EQ(paySilverAndExplore(), kRefused) << "The heroes must rest before the eighth exploration.";
}

TEST_F(Skills, SkillPiecesBuySkills) {
  constexpr uint16_t kOfferedSkill = 166, kPiecesForSkill = 10, kOfferedBooks = 7, kPiecesForBooks = 2;
  constexpr FieldAt<uint32_t> kPiecesLeft{12};
  const auto buyForPieces = [&](uint16_t offer, uint16_t price) {
    return request(BuySkillOrBook, Body().u16(offer).u16(price));
  };
  EXPECT_EQ(buyForPieces(kOfferedBooks, kPiecesForBooks), kRefused) << "Books are sold for skill points.";
  EXPECT_THAT(buyForPieces(kOfferedSkill, kPiecesForSkill), ElementsAre(Gains, BuySkillOrBook));
  EXPECT_EQ(kPiecesLeft.in(received(BuySkillOrBook)), 0u) << "The player had ten skill pieces.";
  EXPECT_EQ(buyForPieces(kOfferedSkill, kPiecesForSkill), kRefused) << "No skill pieces are left.";
}

TEST_F(Skills, SkillPointsBuyBooks) {
  constexpr FieldAt<uint32_t> kItemId{0};
  constexpr uint8_t kSwordsman = 1, kQuality = 2;
  constexpr uint16_t kFirstBook = 0, kFirstBookId = 800;
  const auto buyBook = [&] { return request(BuySkillOrBook, Body().u8(kSwordsman).u8(kQuality).u16(kFirstBook)); };
  EXPECT_THAT(buyBook(), ElementsAre(Balances, BuySkillOrBook));
  EXPECT_EQ(kItemId.in(received(BuySkillOrBook)), kFirstBookId) << "The player has chosen the first book.";
  EXPECT_EQ(buyBook(), kRefused) << "A book costs 30 skill points, and the player has only 10 left.";
}

TEST_F(Skills, FiveBooksFuseIntoANewOne) {
  constexpr FieldAt<uint16_t> kGainedItems{0}, kUsedBooks{9};
  EXPECT_THAT(request(FuseBooks, fiveBooks(kBooksToFuse)), ElementsAre(Gains, Balances, FuseBooks));
  EXPECT_EQ(kGainedItems.in(received(Gains)), 1) << "Five books always make a new one.";
  EXPECT_EQ(kUsedBooks.in(received(FuseBooks)), 5);
  EXPECT_EQ(request(FuseBooks, fiveBooks(kBooksToFuse)), kRefused) << "Only two books are left.";
}

TEST_F(Skills, BookRaisesASkillOfThePartner) {
  constexpr FieldAt<uint16_t> kRaisedSkillId{1};
  constexpr uint16_t kIdAtNextLevel = 111;  // each level of a skill has an id
  const auto raiseFirstSkill = [&] {
    constexpr uint8_t kFirstSlot = 0;
    return request(RaisePartnerSkill, Body().u64(kPartner).u64(kBookForPartner).u8(kFirstSlot));
  };
  EXPECT_THAT(raiseFirstSkill(), ElementsAre(RaisePartnerSkill));
  EXPECT_EQ(kRaisedSkillId.in(received(RaisePartnerSkill)), kIdAtNextLevel);
  EXPECT_EQ(raiseFirstSkill(), kRefused) << "That was the only book.";
}

TEST_F(Skills, RefreshCanKeepSomeOfThePartnersSkills) {
  constexpr FieldAt<uint8_t> kNewSkillCount{10};
  constexpr uint32_t kIngotsAtFirst = 1000, kPriceOfRefresh = 20, kPriceOfKeptSkill = 10;
  constexpr std::array kOnlyFirst{true, false, false, false};
  EXPECT_THAT(request(RefreshPartnerSkills, skillRefresh(kPartner, kOnlyFirst)),
              ElementsAre(Balances, RefreshPartnerSkills));
  EXPECT_EQ(kNewSkillCount.in(received(RefreshPartnerSkills)), 3) << "One of the four skills is kept.";
  EXPECT_EQ(kIngots.in(received(Balances)), kIngotsAtFirst - kPriceOfRefresh - kPriceOfKeptSkill)
      << "The player must pay for the kept skill, too.";
}

// Players convert heart methods to experience, which raises other ones. A method has an effect on the hero who
// practises it, which means that he has it in one of his slots.
TEST_F(Skills, HeartMethodRisesByTheExperienceOfAConvertedOne) {
  constexpr int kExperienceForLevel = 100, kLifePerLevel = 40;
  EXPECT_THAT(request(ConvertMethod, Body().u64(kOtherMethod)), ElementsAre(ConvertMethod, HeartMethods));
  EXPECT_EQ(storedExperience(), kExperienceOfOtherMethod);
  EXPECT_THAT(practise(kMethod), ElementsAre(HeroProperties, HeartMethods, PractiseMethod));
  const float lifeBefore = lastSentLife();

  EXPECT_THAT(request(RaiseMethod, Body().u64(kMethod)), ElementsAre(HeroProperties, HeartMethods, RaiseMethod));
  EXPECT_EQ(storedExperience(), kExperienceOfOtherMethod - kExperienceForLevel);
  EXPECT_EQ(lastSentLife(), lifeBefore + kLifePerLevel) << "The next level of a method must make its hero stronger.";
}

// Return the bodies of FightTrial.
Body trialBattle(uint16_t chapter, uint16_t boss) { return Body().u16(boss).u16(false).zeros(2).u16(chapter); }
Body trialSweep(uint16_t chapter, uint16_t boss) { return Body().u16(boss).u16(true).zeros(2).u16(chapter); }

// A player can have 140 heart methods, because the message with them has no room for more.
class HeartMethodLimit : public PreparedPlayer {
 protected:
  static constexpr int kMethodLimit = 140, kExperienceBefore = 7, kExperienceOfWorstMethod = 60;

  // Logs in with so many methods. Ten of them are good, and the others have the lowest value.
  void logInWithMethods(int count) {
    constexpr int kGoodMethods = 10;
    std::string methods = R"({"uid": 100, "id": 8})";
    for (int i = 1; i < count; ++i) {
      const std::string id = i < kGoodMethods ? "8" : "1";
      methods += R"(, {"uid": )" + std::to_string(100 + i) + R"(, "id": )" + id + "}";
    }
    startWithRole(R"({"level": 50, "heroes": [{"uid": 1, "id": 1, "position": 0,
        "attributes": [2500, 2500, 2500, 2500]}], "cultivation": {"rebirths": 1, "stored": 7, "methods": [)" +
                  methods + "]}}");
    game_ = std::make_unique<Client>(enterWithPreparedRole());
    for (const peer::Packet& packet : receiveAll(*game_)) {
      bodies_[idOf(packet)] = packet.body;
    }
    EXPECT_EQ(kRebirths.in(received(ReincarnationState)), 1) << "This message must still follow after the methods.";
  }
  // Beats a heart demon, who leaves a better heart method than the worst one. Returns whether the player gets it.
  bool winBetterMethod() {
    constexpr uint16_t kChapterOfHeartDemons = 4, kFirstHeartDemon = 16;
    request(FightTrial, trialBattle(kChapterOfHeartDemons, kFirstHeartDemon));
    const std::string& gains = received(Gains);
    const auto methodUid = at<uint64_t>(gains, gains.size() - sizeof(uint64_t));
    return methodUid != 0;
  }
  int32_t storedExperience() { return kStoredExperience.in(received(HeartMethods)); }
};

TEST_F(HeartMethodLimit, SurplusMethodsBecomeExperienceAtLogin) {
  constexpr int kSurplus = 10;
  logInWithMethods(kMethodLimit + kSurplus);
  EXPECT_TRUE(bodies_.contains(ConvertMethod)) << "The server must tell the player that methods were converted.";
  EXPECT_EQ(kMethodCount.in(received(HeartMethods)), kMethodLimit);
  EXPECT_EQ(storedExperience(), kExperienceBefore + kSurplus * kExperienceOfWorstMethod)
      << "The worst methods must become experience.";
}

TEST_F(HeartMethodLimit, NewMethodReplacesTheWorstOne) {
  logInWithMethods(kMethodLimit);
  EXPECT_TRUE(winBetterMethod()) << "The player must get the new method.";
  EXPECT_EQ(kMethodCount.in(received(HeartMethods)), kMethodLimit);
  EXPECT_EQ(storedExperience(), kExperienceBefore + kExperienceOfWorstMethod)
      << "The worst method must become experience.";
}

// The first chapter of the heart demons. Messages number the bosses through all chapters.
class HeartDemons : public Skills {
 protected:
  static constexpr uint16_t kChapter = 4, kBossesBefore = 15;
  static constexpr size_t kChapterSize = 11, kOwnChapter = 1 + (kChapter - 1) * kChapterSize;  // in TrialProgress

  MessageIds fightDemon(uint16_t demon) { return request(FightTrial, trialBattle(kChapter, kBossesBefore + demon)); }
  MessageIds sweepDemon(uint16_t demon) { return request(FightTrial, trialSweep(kChapter, kBossesBefore + demon)); }
  uint32_t nextDemon() {
    constexpr FieldAt<uint32_t> kNextBoss{kOwnChapter + 4};
    return kNextBoss.in(received(TrialProgress))-kBossesBefore;
  }
  int attemptsLeft() { return FieldAt<uint16_t>{kOwnChapter + 9}.in(received(TrialProgress)); }
};

TEST_F(HeartDemons, MustBeBeatenInTheirOrder) {
  EXPECT_EQ(fightDemon(2), kRefused) << "The first demon must be beaten before.";
  EXPECT_EQ(sweepDemon(1), kRefused) << "Only beaten demons can be swept.";
  fightDemon(1);
  EXPECT_EQ(nextDemon(), 2u) << "The player has beaten the first demon.";
}

TEST_F(HeartDemons, BringMoneyAndExperienceBeforeTheNewProgress) {
  EXPECT_THAT(fightDemon(1),
              ContainsMessages(std::vector{FightRounds, Balances, Balances, HeartMethods, TrialProgress}))
      << "There must be one Balances message for the money, and one for the level.";
}

TEST_F(HeartDemons, RewardsOfASweepAreSentBeforeItsResult) {
  fightDemon(1);
  EXPECT_THAT(sweepDemon(1), StartsWithMessages(std::vector{Gains, TrialSweepRewards, TrialSweepResult}));
}

TEST_F(HeartDemons, CanBeFoughtOrSweptFourTimesADay) {
  fightDemon(1);
  sweepDemon(1);
  EXPECT_EQ(attemptsLeft(), 2);
  sweepDemon(1);
  sweepDemon(1);
  EXPECT_EQ(attemptsLeft(), 0);
  EXPECT_EQ(fightDemon(2), kRefused) << "The second demon is the next one, but the player has no attempt left.";
}

TEST_F(HeartDemons, BringAHeartMethodWithEachVictoryAndSweep) {
  constexpr int kMethodsAtFirst = 2;
  fightDemon(1);
  EXPECT_EQ(kMethodCount.in(received(HeartMethods)), kMethodsAtFirst + 1);
  sweepDemon(1);
  EXPECT_EQ(kMethodCount.in(received(HeartMethods)), kMethodsAtFirst + 2);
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
  constexpr int kRequiredSpiritLevel = 5, kPillsForThisLevel = 8;
  EXPECT_EQ(request(Reincarnate), kRefused) << "The spirit's level is too low.";
  EXPECT_THAT(request(UseItem, useItems(kSpiritPills, kPillsForThisLevel)),
              ElementsAre(Gains, UseItem, HeroProperties, ReincarnationState, SpiritFed));
  EXPECT_EQ(kSpiritLevel.in(received(ReincarnationState)), kRequiredSpiritLevel);
  EXPECT_THAT(request(Reincarnate), ElementsAre(HeroProperties, ReincarnationState, Reincarnate));
}

TEST_F(Skills, EasyStagesCountAsWonAfterAReincarnation) {
  request(UseItem, useItems(kSpiritPills, 8));  // makes the spirit strong enough for the reincarnation
  request(Reincarnate);
  EXPECT_EQ(kLastStageWon.in(received(ReincarnationState)), 12) << "There are twelve easy stages.";
}

TEST_F(Skills, RandomPropertiesAreDrawnForOneSlotAfterTheOther) {
  constexpr uint8_t kFirstSlot = 0, kSecondSlot = 1;
  const auto drawPropertyFor = [&](uint8_t slot) { return request(DrawProperty, Body().u8(slot)); };
  EXPECT_EQ(drawPropertyFor(kSecondSlot), kRefused) << "The first slot must get a property before.";
  EXPECT_THAT(drawPropertyFor(kFirstSlot), ElementsAre(Balances, HeroProperties, ReincarnationState, DrawProperty));
}

}  // namespace
