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

// Positions of fields in replies.
constexpr size_t kFedId = 0, kUidAfterFeeding = 4, kUidBeforeFeeding = 12;  // fields of FeedSkill
constexpr size_t kBattleSlots = 20, kArenaSlots = 60, kSlot = 8;            // fields of FeedSkill
constexpr size_t kMethodExperience = 0, kMethodCount = 4;                   // fields of HeartMethods
constexpr size_t kSpiritLevel = 4, kLastStageWon = 6;                       // fields of ReincarnationState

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
  // Returns a skill's uid from the last reply to feed().
  uint64_t uidInReply(size_t offset) { return at<uint64_t>(received(FeedSkill), offset); }
  int32_t methodExperience() { return at<int32_t>(received(HeartMethods), kMethodExperience); }
};

TEST_F(Skills, SkillsCanBeArrangedAndFed) {
  EXPECT_THAT(arrange(ArrangeSkills, {kBetterSkill, kCarriedSkill}), ElementsAre(ArrangeSkills));
  EXPECT_EQ(at<uint64_t>(received(ArrangeSkills), sizeof(uint64_t)), kBetterSkill);
  EXPECT_THAT(arrange(ArrangeArenaSkills, {kCarriedSkill}), ElementsAre(ArrangeArenaSkills))
      << "A skill can be in both arrangements at once.";
  EXPECT_EQ(arrange(ArrangeSkills, {kCarriedSkill, kCarriedSkill}), kRefused) << "A skill can't fill two slots.";
  EXPECT_EQ(arrange(ArrangeSkills, {kPartnersSkill}), kRefused) << "The partner uses this skill.";

  EXPECT_EQ(feed(kCarriedSkill, kBetterSkill), kRefused) << "The food must not have a higher quality.";
  EXPECT_EQ(feed(kCarriedSkill, kPartnersSkill), kRefused) << "The partner uses this skill.";
  EXPECT_THAT(feed(kCarriedSkill, kSpareSkill), ElementsAre(RemovedObjects, FeedSkill, Bag));
  EXPECT_EQ(at<uint32_t>(received(FeedSkill), kFedId), kSkillLevel2)
      << "The next level needs 100 points, and 20 + 90 are available.";
  EXPECT_EQ(uidInReply(kUidBeforeFeeding), kCarriedSkill);
  EXPECT_EQ(uidInReply(kBattleSlots + kSlot), uidInReply(kUidAfterFeeding)) << "The fed skill stays in its slot.";
  constexpr size_t kFirstSkill = 8, kExperience = 15;
  EXPECT_EQ(at<uint32_t>(received(Bag), kFirstSkill + kExperience), 20u + 90 - 100);
}

TEST_F(Skills, HigherLevelsReplaceTheSameSkillOfTheLeadHero) {
  enum Uid : uint64_t { kOtherCarriedSkill = 32, kRisingSkill = 34, kFood = 35 };
  const std::string skills = R"("heroes": [{"uid": 1, "id": 1, "position": 0, "battleSkills": [31, 32, 33, 0, 0],
      "arenaSkills": [0, 31, 0, 0, 0]}], "skills": [{"uid": 31, "id": 100}, {"uid": 32, "id": 110}, {"uid": 33, "id": 120},
      {"uid": 34, "id": 100, "experience": 90}, {"uid": 35, "id": 130}])";
  play(R"({"level": 50, "vip": 6, "ingots": 1000, "mastery": {"learnt": 50, "cave": 3}, )" + skills + "}");
  EXPECT_THAT(request(Explore, Body().u8(1).u8(0)), ElementsAre(Gains, Balances, Explore, Bag, Bag, HeroProperties))
      << "This cave has all of the hero's skills at level 3, so he uses the found one.";

  play(R"({"level": 50, "mastery": {"learnt": 50}, )" + skills + "}");
  feed(kRisingSkill, kFood);
  EXPECT_EQ(uidInReply(kBattleSlots), uidInReply(kUidAfterFeeding));
  EXPECT_EQ(uidInReply(kBattleSlots + kSlot), kOtherCarriedSkill);
  EXPECT_EQ(uidInReply(kArenaSlots + kSlot), uidInReply(kUidAfterFeeding));

  play(R"({"level": 50, "mastery": {"learnt": 50}, "heroes": [{"uid": 1, "id": 1, "position": 0,
      "battleSkills": [31, 0, 0, 0, 0]}, {"uid": 2, "id": 10, "position": 1, "battleSkills": [34, 0, 0, 0, 0]}],
      "skills": [{"uid": 31, "id": 100}, {"uid": 34, "id": 100, "experience": 90}, {"uid": 35, "id": 130}]})");
  feed(kRisingSkill, kFood);
  EXPECT_EQ(at<uint32_t>(received(FeedSkill), kFedId), kSkillLevel2);
  EXPECT_EQ(uidInReply(kBattleSlots), kCarriedSkill) << "The lead hero doesn't take a skill that a partner uses.";
}

TEST_F(Skills, ExplorationsForSilverNeedRestAndThoseForIngotsDoNot) {
  constexpr uint8_t kForSilver = 0, kForIngots = 1;
  constexpr size_t kSecondsOfRest = 0, kCave = 8, kIngotExplorationsLeft = 12, kHasOmens = 14;
  constexpr uint8_t kDeepestCave = 5;
  const auto explore = [&](uint8_t payment) { return request(Explore, Body().u8(payment).u8(0)); };
  uint8_t cave = 0;
  for (int explorations = 1; explorations <= 7; ++explorations) {
    EXPECT_THAT(explore(kForIngots), StartsWithMessages(std::vector{Gains, Balances, Explore})) << explorations;
    const std::string result = received(Explore);
    EXPECT_EQ(at<uint8_t>(result, kHasOmens), cave == kDeepestCave) << "Only the deepest cave has omens.";
    cave = at<uint8_t>(result, kCave);
    EXPECT_EQ(at<int64_t>(result, kSecondsOfRest), 0);
    EXPECT_EQ(at<uint16_t>(result, kIngotExplorationsLeft), 80 - explorations);
  }
  for (int explorations = 1; explorations <= 7; ++explorations) {
    EXPECT_THAT(explore(kForSilver), Contains(Explore)) << explorations;
    EXPECT_NEAR(at<int64_t>(received(Explore), kSecondsOfRest), 300 * explorations, 5);
  }
  EXPECT_EQ(explore(kForSilver), kRefused) << "The heroes still need more than half an hour of rest.";
}

TEST_F(Skills, SkillPiecesBuySkillsAndPointsBuyBooks) {
  constexpr uint16_t kSkill = 166, kPiecesForSkill = 10, kBookRow = 7;
  constexpr size_t kItemId = 0, kItemCount = 12;
  const auto buySkill = [&](uint16_t id, uint16_t price) { return request(BuySkillOrBook, Body().u16(id).u16(price)); };
  EXPECT_THAT(buySkill(kSkill, kPiecesForSkill), ElementsAre(Gains, BuySkillOrBook));
  EXPECT_EQ(at<uint32_t>(received(BuySkillOrBook), kItemCount), 0u) << "No skill pieces are left.";
  EXPECT_EQ(buySkill(kSkill, kPiecesForSkill), kRefused) << "No skill pieces are left.";
  EXPECT_EQ(buySkill(kBookRow, 2), kRefused) << "This row of the table has books, and no skill.";

  constexpr uint8_t kSwordsman = 1, kQuality = 2;
  const auto buyBook = [&] { return request(BuySkillOrBook, Body().u8(kSwordsman).u8(kQuality).u16(0)); };
  EXPECT_THAT(buyBook(), ElementsAre(Balances, BuySkillOrBook));
  EXPECT_EQ(at<uint32_t>(received(BuySkillOrBook), kItemId), 800u);
  EXPECT_EQ(buyBook(), kRefused) << "A book costs 30 skill points, and the player has only 10 left.";
}

TEST_F(Skills, BooksCanBeFusedAndRaiseSkillsOfPartners) {
  constexpr size_t kUsedBooks = 9;                           // field of FuseBooks
  constexpr size_t kRaisedSkillId = 1, kNewSkillCount = 10;  // fields of RaisePartnerSkill and RefreshPartnerSkills
  Body fiveBooks;
  for (int i = 0; i < 5; ++i) {
    fiveBooks.u64(kBooksToFuse);
  }
  EXPECT_THAT(request(FuseBooks, fiveBooks), ElementsAre(Gains, Balances, FuseBooks));
  EXPECT_EQ(at<uint16_t>(received(Gains), 0), 1) << "Five books always make a new one.";
  EXPECT_EQ(at<uint16_t>(received(FuseBooks), kUsedBooks), 5);
  EXPECT_EQ(request(FuseBooks, fiveBooks), kRefused) << "Only two books are left.";

  const auto raiseSkill = [&] { return request(RaisePartnerSkill, Body().u64(kPartner).u64(kBookForPartner).u8(0)); };
  EXPECT_THAT(raiseSkill(), ElementsAre(RaisePartnerSkill));
  EXPECT_EQ(at<uint16_t>(received(RaisePartnerSkill), kRaisedSkillId), 111);
  EXPECT_EQ(raiseSkill(), kRefused) << "That was the only book.";
  EXPECT_THAT(request(RefreshPartnerSkills, Body().u64(kPartner).u8(true).u8(false).u8(false).u8(false)),
              ElementsAre(Balances, RefreshPartnerSkills));
  EXPECT_EQ(at<uint8_t>(received(RefreshPartnerSkills), kNewSkillCount), 3) << "One of the four skills is kept.";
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
  EXPECT_EQ(methodExperience(), 500 + 100 + 5)
      << "The converted method brings its base value, a level and its experience.";
  EXPECT_THAT(request(RaiseMethod, Body().u64(kMethod)), ElementsAre(HeroProperties, HeartMethods, RaiseMethod));
  EXPECT_EQ(methodExperience(), 605 - kExperienceForLevel);
  EXPECT_EQ(life(), lifeBefore + 40);
}

// The list of heart methods has room for 140.
TEST_F(PreparedPlayer, SurplusHeartMethodsAreConvertedToExperience) {
  constexpr int kRoom = 140, kExperienceBefore = 7, kExperienceOfWorstMethod = 60;
  std::string methods;
  for (int uid = 100; uid < 100 + kRoom + 10; ++uid) {
    const bool isGood = uid < 110;
    methods +=
        (methods.empty() ? "" : ",") + (R"({"uid": )" + std::to_string(uid) + R"(, "id": )") + (isGood ? "8}" : "1}");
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
  EXPECT_EQ(at<int32_t>(received(HeartMethods), kMethodExperience), kExperienceBefore + 10 * kExperienceOfWorstMethod)
      << "The ten worst methods are converted.";
  EXPECT_EQ(at<uint8_t>(received(HeartMethods), kMethodCount), kRoom);
  EXPECT_EQ(at<uint8_t>(received(ReincarnationState), 0), 1) << "The login still sends the messages after the list.";

  constexpr uint16_t kFirstHeartDemon = 16, kChapterOfTrials = 4;  // each victory brings a heart method
  request(FightTrial, Body().u16(kFirstHeartDemon).u16(false).u16(0).u16(kChapterOfTrials));
  const std::string& gains = received(Gains);
  EXPECT_NE(at<uint64_t>(gains, gains.size() - sizeof(uint64_t)), 0u) << "The new method replaces a worse one.";
  EXPECT_EQ(at<int32_t>(received(HeartMethods), kMethodExperience), kExperienceBefore + 11 * kExperienceOfWorstMethod);
  EXPECT_EQ(at<uint8_t>(received(HeartMethods), kMethodCount), kRoom);
}

TEST_F(Skills, TrialsAndReincarnationStagesOpenOneAfterTheOther) {
  constexpr uint16_t kChapter = 4, kBossesBefore = 15;  // the first chapter of the heart demons
  constexpr size_t kChapterRecord = 1 + (kChapter - 1) * 11, kNextBoss = kChapterRecord + 4;
  constexpr size_t kAttemptsLeft = kChapterRecord + 9;
  const auto fight = [&](uint16_t boss, bool isSweep = false) {
    return request(FightTrial, Body().u16(kBossesBefore + boss).u16(isSweep).u16(0).u16(kChapter));
  };
  const auto sweep = [&](uint16_t boss) { return fight(boss, true); };
  EXPECT_EQ(fight(2), kRefused) << "The first boss must be beaten before.";
  EXPECT_EQ(sweep(1), kRefused) << "Only beaten bosses can be swept.";
  EXPECT_THAT(fight(1), ContainsMessages(std::vector{FightRounds, Balances, Balances, HeartMethods, TrialProgress}));
  EXPECT_EQ(at<uint32_t>(received(TrialProgress), kNextBoss), kBossesBefore + 2u);
  EXPECT_THAT(sweep(1), StartsWithMessages(std::vector{Gains, TrialSweepRewards, TrialSweepResult}));
  EXPECT_EQ(at<uint16_t>(received(TrialProgress), kAttemptsLeft), 2);
  EXPECT_EQ(at<uint8_t>(received(HeartMethods), kMethodCount), 2 + 2) << "Each victory brings a heart method.";
  sweep(1);
  sweep(1);
  EXPECT_EQ(at<uint16_t>(received(TrialProgress), kAttemptsLeft), 0) << "The chapter allows four attempts a day.";
  EXPECT_EQ(fight(2), kRefused) << "No attempts are left.";

  const auto fightStage = [&](uint16_t stage) {
    return request(FightForReincarnation, Body().u16(stage).u16(0).u16(0));
  };
  EXPECT_EQ(fightStage(2), kRefused) << "The first stage must be won before.";
  EXPECT_THAT(fightStage(1), Contains(FightRounds));
  request(ReincarnationState);
  EXPECT_EQ(at<uint16_t>(received(ReincarnationState), kLastStageWon), 1);
}

TEST_F(Skills, ReincarnationNeedsAStrongSpirit) {
  const auto drawProperty = [&](uint8_t slot) { return request(DrawProperty, Body().u8(slot)); };
  EXPECT_EQ(request(Reincarnate), kRefused) << "The spirit's level is too low.";
  EXPECT_THAT(request(UseItem, Body().u64(kSpiritPills).i32(8)),
              ElementsAre(Gains, UseItem, HeroProperties, ReincarnationState, SpiritFed));
  EXPECT_EQ(at<uint16_t>(received(ReincarnationState), kSpiritLevel), 5) << "the level that the next rebirth needs";
  EXPECT_EQ(drawProperty(1), kRefused) << "The first property must be drawn before.";
  EXPECT_THAT(drawProperty(0), ElementsAre(Balances, HeroProperties, ReincarnationState, DrawProperty));
  EXPECT_THAT(request(Reincarnate), ElementsAre(HeroProperties, ReincarnationState, Reincarnate));
  EXPECT_EQ(at<uint16_t>(received(ReincarnationState), kLastStageWon), 12) << "The reborn hero skips the easy stages.";
}

}  // namespace
