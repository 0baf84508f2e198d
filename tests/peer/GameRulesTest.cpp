#include <algorithm>
#include <array>
#include <cstring>
#include <set>

#include "peer/Columns.h"
#include "peer/Properties.h"
#include "peer/Tables.h"
#include "tests/peer/PeerTest.h"

namespace {

using namespace message;
using peer::Body;
using peer::DailyAction;
using peer::Properties;
using peer::Row;
using testing::Contains;
using testing::ElementsAre;

constexpr int kSecondsPerDay = 24 * 3600;

// Returns the body of SweepBoss for the first boss. The sweep uses one of the day's attempts.
Body sweepOfFirstBoss() { return bossSweep(1, SweepPayment::Attempt); }

// --- Fields of replies ---

// In BattleReport. There are five tiers of equipment. For each, the report has the numbers of found and sold pieces.
constexpr FieldAt<uint32_t> kBattlesInReport{12};
// Returns the sum of one of these numbers over all tiers.
int sumOfTiers(const std::string& report, FieldAt<int16_t> field) {
  constexpr size_t kTiers = 5, kTierSize = 4;
  int sum = 0;
  for (size_t tier = 0; tier < kTiers; ++tier) {
    sum += field.in(report, kTierSize * tier);
  }
  return sum;
}
int foundPiecesIn(const std::string& report) { return sumOfTiers(report, {16}); }
int soldPiecesIn(const std::string& report) { return sumOfTiers(report, {18}); }

// In ShowPlayer.
constexpr FieldAt<uint8_t> kReincarnationLevel{96};
constexpr FieldAt<uint16_t> kLevel{99};
constexpr FieldAt<int32_t> kCombatPower{101};
float shownProperty(const std::string& player, size_t property) {
  constexpr size_t kFirstProperty = 105;
  return at<float>(player, kFirstProperty + sizeof(float) * property);
}

constexpr FieldAt<uint8_t> kCampOfGuild{179};  // field of FindGuild

// In UseItem.
constexpr FieldAt<uint16_t> kItemsLeft{8}, kFirstGainedItem{13};
constexpr FieldAt<int32_t> kFirstGainedCount{15};

// Fixture for rules of the game that its screens and texts explain to the player.
class GameRules : public PreparedPlayer {
 protected:
  // Requests the details of a player or a bot, and returns the reply.
  const std::string& showPlayer(uint32_t id) {
    request(ShowPlayer, playerDetails(id));
    return received(ShowPlayer);
  }

  // Returns the seconds since 1970 in this machine's time zone, which also decides when the servers begin a new day.
  static int64_t localTime() {
    const std::time_t now = std::time(nullptr);
    return now + std::localtime(&now)->tm_gmtoff;
  }
  // Return the date of a day as saved files contain it. The second function returns that of the first day in a period
  // whose second, third or later day is today.
  static std::string daysAgo(int days) { return std::to_string(localTime() / kSecondsPerDay - days); }
  static std::string firstDayIfTodayIs(int dayOfPeriod) { return daysAgo(dayOfPeriod - 1); }

  // Lets a player with these heroes begin, in a world with a guild that requires this combat power.
  void playWithGuildRequiringPower(int requiredPower, const std::string& heroes) {
    play(R"({"level": 40, "heroes": [)" + heroes + R"(], "world": {"guilds": {"founded": 1, "next": 1,
        "all": [{"id": 101, "members": [{"id": 12, "post": 2}], "leastPower": )" +
         std::to_string(requiredPower) + "}]}}}");
  }

  // Restarts the servers, and returns the lead hero's strength, which they send at each login.
  float strengthSentAtNextLogin() {
    restart();
    const float strength = propertyIn(game_->expect(HeroProperties), Properties::Strength);
    receiveAll(*game_);  // skips the other messages of the login
    return strength;
  }

  // Returns 50 swords for the list of a prepared role's equipment. They fill the bag.
  static std::string fullBag() {
    std::string pieces = R"({"id": 101})";
    for (int i = 1; i < 50; ++i) {
      pieces += R"(, {"id": 101})";
    }
    return pieces;
  }
};

// The player's last battle was long ago. So at the login, he gets the rewards for twelve hours of battles.
TEST_F(GameRules, FullBagSellsPiecesFoundWhileThePlayerWasAway) {
  startWithRole(R"({"level": 20, "lastBattle": 1, "highestChapter": 2, "chapter": 2,
      "chapters": [[2, {"fights": 10, "wins": 10}]], "equipment": [)" +
                fullBag() + "]}");
  const std::string report = enterWithPreparedRole().expect(BattleReport);
  const int foundPieces = foundPiecesIn(report);
  EXPECT_GT(foundPieces, 20) << "So many battles must bring many pieces.";
  EXPECT_EQ(soldPiecesIn(report), foundPieces) << "The bag has no room for any of them.";
}

// --- The first days ---

// The first day of a role doubles its experience, and the third day its silver. So do the first and the third day as a
// VIP. All other days must change neither.
TEST_F(GameRules, FirstDaysDoubleExperienceOrSilver) {
  constexpr int kMissionOfFirstBoss = 110;
  constexpr FieldAt<uint32_t> kExperience{0}, kSilverReward{4};
  const peer::Tables tables(kContentFolder);
  const Row& mission = tables["MissionBaseData"][kMissionOfFirstBoss];
  const auto usualExperience = static_cast<uint32_t>(mission.number(peer::MissionColumn::Experience));
  const auto usualSilver = static_cast<uint32_t>(mission.number(peer::MissionColumn::Silver));
  constexpr int kLater = 30;
  struct Case {
    int dayOfRole, dayAsVip;  // the first day is 1
    uint32_t experienceFactor, silverFactor;
  };
  for (const auto& [dayOfRole, dayAsVip, experienceFactor, silverFactor] :
       {Case{.dayOfRole = 1, .dayAsVip = kLater, .experienceFactor = 2, .silverFactor = 1},
        Case{.dayOfRole = 3, .dayAsVip = kLater, .experienceFactor = 1, .silverFactor = 2},
        Case{.dayOfRole = kLater, .dayAsVip = 1, .experienceFactor = 2, .silverFactor = 1},
        Case{.dayOfRole = kLater, .dayAsVip = 3, .experienceFactor = 1, .silverFactor = 2},
        Case{.dayOfRole = kLater, .dayAsVip = 4, .experienceFactor = 1, .silverFactor = 1},
        Case{.dayOfRole = kLater, .dayAsVip = 10, .experienceFactor = 1, .silverFactor = 1},
        Case{.dayOfRole = 1, .dayAsVip = 1, .experienceFactor = 2 * 2, .silverFactor = 1}}) {
    SCOPED_TRACE("day " + std::to_string(dayOfRole) + " of the role, and day " + std::to_string(dayAsVip) +
                 " as a VIP");
    play(R"({"level": 40, "vip": 3, "highestChapter": 3, "bossAttempts": 1, "welfare": {"since": )" +
         firstDayIfTodayIs(dayOfRole) + R"(, "vipSince": )" + firstDayIfTodayIs(dayAsVip) + "}}");
    request(SweepBoss, sweepOfFirstBoss());
    EXPECT_EQ(kExperience.in(received(SweepBoss)), experienceFactor * usualExperience);
    EXPECT_EQ(kSilverReward.in(received(SweepBoss)), silverFactor * usualSilver);
  }
}

// Two items usually drop with a chance of 50 percent each. So on the second day of the role, both drop every time.
TEST_F(GameRules, ThingsDropTwiceAsOftenOnTheSecondDay) {
  constexpr int kAttempts = 9;
  constexpr FieldAt<uint16_t> kGainedItems{0};
  const std::string yesterday = daysAgo(1);
  play(R"({"level": 40, "highestChapter": 3, "bossAttempts": 9, "welfare": {"since": )" + yesterday + "}}");
  for (int i = 0; i < kAttempts; ++i) {
    request(SweepBoss, sweepOfFirstBoss());
    EXPECT_EQ(kGainedItems.in(received(Gains)), 2) << "Both items must drop.";
  }
}

// On the second day of a role, battles bring twice as many pieces of equipment. Clients double the average number on
// this day, so the server must always send the usual one. It calculates the average from the battles in this test.
TEST_F(GameRules, AverageNumberOfFoundPiecesIsSentWithoutTheBonusOfTheSecondDay) {
  constexpr double kQuickBattles = 20;
  constexpr FieldAt<uint16_t> kPiecesPerBattle{12};  // in ten-thousandths
  for (const int dayOfRole : {2, 10}) {
    const int bonusFactor = dayOfRole == 2 ? 2 : 1;
    play(R"({"level": 20, "chapters": [[1, {"fights": 1}]], "welfare": {"since": )" + firstDayIfTodayIs(dayOfRole) +
         "}}");
    game_->send(StartQuickBattles, quickBattles());
    const double sentAverage = kPiecesPerBattle.in(game_->expect(Chapter)) / 10000.0;
    const int foundPieces = foundPiecesIn(game_->expect(BattleReport));
    EXPECT_GT(foundPieces, 0);
    EXPECT_DOUBLE_EQ(sentAverage, foundPieces / kQuickBattles / bonusFactor) << "day " << dayOfRole;
  }
}

// --- VIP levels ---

// Fixture for the privileges of VIP levels.
class VipPrivileges : public GameRules {
 protected:
  // A privilege of some VIP levels, with a request that needs it.
  struct Privilege {
    const char* text;  // part of the line about the privilege
    MessageId id;
    Body request;
  };

  // Checks that the player can use the privilege so many times on a day, and not once more.
  void expectDailyLimit(const Privilege& privilege, int timesPerDay) {
    EXPECT_GT(timesPerDay, 0);
    for (int times = 0; times <= timesPerDay; ++times) {
      // Only the request for a boss attempt changes: it contains the number of attempts bought today.
      const bool isForBossAttempt = privilege.id == BuyBossAttempt;
      const Body body = isForBossAttempt ? Body().u8(static_cast<uint8_t>(times)) : privilege.request;
      const bool isTooOften = times == timesPerDay;
      EXPECT_EQ(isRefused(privilege.id, body), isTooOften) << "after " << times << " times";
    }
  }
};

// Reads the lines about the privileges of each VIP level, and tries out every privilege as often as its line says.
TEST_F(VipPrivileges, AreThoseOfTheTextsForEachLevel) {
  constexpr uint16_t kMission = 101, kSweptBattles = 5;
  constexpr uint8_t kStamina = 1;  // kind of points that the player buys
  const peer::Tables tables(kContentFolder);
  for (const Row& vip : tables["VipInfo"]) {
    const int level = vip.number(peer::VipLevelColumn::Level);
    if (level == 0) continue;  // has no privileges
    play(R"({"today": 0, "level": 25, "ingots": 90000000, "stamina": 100, "highestChapter": 2, "bossAttempts": 1,
         "chapters": [[1, {"fights": 10, "wins": 10}]], "nobleHouses": {"open": 2},
         "dungeons": {"river": [[1, {"reached": 4}]]}, "heroes": [{"uid": 1, "id": 1, "position": 0}], "items": [],
         "equipment": [], "bagExpansions": 25, "vip": )" +
         std::to_string(level) + "}");
    // Privileges with a daily limit. A line about one of them begins with this text, and the limit follows.
    const std::vector<Privilege> limited = {{"每日快速战斗", StartSweep, quickBattles()},
                                            {"每日可摇钱", ShakeMoneyTree, Body().u32(1)},
                                            {"每日可购买体力", BuyStaminaOrArenaEnergy, Body().u8(kStamina)},
                                            {"每日可购买首领挑战", BuyBossAttempt, {}},
                                            {"50级起奇珍阁开放，每日可换", RestockTreasures, {}}};
    const std::vector<Privilege> unlimited = {{"首领", SweepBoss, sweepOfFirstBoss()},
                                              {"名门", EnterNobleHouse, nobleHouseSweep(1)},
                                              {"激流", SweepDungeon, Body().u16(1)},
                                              {"进化缺少的材料可用元宝补齐", Evolve, evolution(kLeadHero, 0)},
                                              {"关卡扫荡即刻完成", StartSweep, missionSweep(kMission, kSweptBattles)},
                                              {"礼包", BuyVipPackage, Body().u8(static_cast<uint8_t>(level))}};

    for (size_t column = peer::VipLevelColumn::Lines; column < peer::VipLevelColumn::LinesEnd; column += 2) {
      const std::string& line = vip.text(column);
      const bool isEmpty = line == "0";
      if (isEmpty) continue;
      SCOPED_TRACE("VIP" + std::to_string(level) + ": " + line);

      const auto limit =
          std::ranges::find_if(limited, [&](const Privilege& privilege) { return line.starts_with(privilege.text); });
      if (limit != limited.end()) {
        expectDailyLimit(*limit, std::atoi(line.c_str() + std::strlen(limit->text)));
        continue;
      }

      bool isKnown = false;
      for (const Privilege& privilege : unlimited) {
        if (line.find(privilege.text) == std::string::npos) continue;
        isKnown = true;
        EXPECT_FALSE(isRefused(privilege.id, privilege.request)) << privilege.text;
        if (privilege.id != StartSweep) continue;
        request(BattleReport);  // ends the sweep
        EXPECT_EQ(kBattlesInReport.in(received(BattleReport)), kSweptBattles) << "The sweep must take no time.";
      }
      EXPECT_TRUE(isKnown) << "This test doesn't know the privilege.";
    }
  }
}

// The role is a month old. A recharge makes the player a VIP.
TEST_F(GameRules, FirstVipWeekBeginsWithTheRecharge) {
  play(R"({"level": 40, "welfare": {"since": )" + daysAgo(30) + "}}");
  constexpr FieldAt<uint32_t> kDay{0};
  constexpr int kRecharge = 6480;  // ingots
  payOrder(orderRecharge(kRecharge));
  EXPECT_EQ(kDay.in(game_->expect(DayOfFirstVipWeek)), 1u) << "The age of the role must not count.";
}

// --- Heroes ---

// Each day, one draw is free, and ten draws at once are cheaper one time. Both must work whichever the player uses
// first.
TEST_F(GameRules, FirstDrawsOfADayAreCheaper) {
  using enum DrawKind;
  constexpr uint32_t kIngotsAtFirst = 9000, kCheapTenDraws = 2016, kUsualDraw = 280, kUsualTenDraws = 2520;
  const auto ingotsAfter = [&](DrawKind draw) {
    request(Recruit, heroDraw(draw));
    return kIngots.in(received(Balances));
  };
  for (const auto& [first, second] : {std::pair{ForIngots, TenForIngots}, {TenForIngots, ForIngots}}) {
    play(R"({"level": 40, "ingots": 9000, "recruits": {"nextFree": 0, "nextCheapTen": 0}})");
    request(Recruit, heroDraw(first));
    uint32_t ingots = kIngotsAtFirst - kCheapTenDraws;
    EXPECT_EQ(ingotsAfter(second), ingots) << "The single draw must be free, and the ten draws must be cheaper.";
    ingots -= kUsualDraw;
    EXPECT_EQ(ingotsAfter(ForIngots), ingots) << "Only one single draw a day is free.";
    ingots -= kUsualTenDraws;
    EXPECT_EQ(ingotsAfter(TenForIngots), ingots) << "Ten draws are cheaper only once a day.";
  }
}

// Each of these trainings raises an attribute by up to 50 points. The partner's first attribute lacks only five, and
// the others none.
TEST_F(GameRules, AttributeTrainingStopsAtTheHighestValues) {
  constexpr size_t kTrainings = 10;
  constexpr size_t kOffsetOfResults = 2, kResultSize = 17;  // bytes in the reply
  constexpr FieldAt<int16_t> kChangeOfFirstAttribute{8};
  constexpr uint64_t kPartner = 2;
  constexpr int kHighestValue = 65535, kValueBefore = 65530;  // values of the first attribute
  play(R"({"vip": 8, "ingots": 90000, "heroes": [{"uid": 1, "id": 1, "position": 0},
      {"uid": 2, "id": 10, "position": 1, "attributes": [65530, 65535, 65535, 65535]}]})");
  const Body tenTrainings = attributeTraining(kPartner, TrainingPrice::Ingots200, kTrainings);
  EXPECT_THAT(request(TrainHero, tenTrainings), EndsWithMessage(TrainHero));
  int gainedPoints = 0;
  for (size_t i = 0; i < kTrainings; ++i) {
    gainedPoints += kChangeOfFirstAttribute.in(received(TrainHero), kOffsetOfResults + kResultSize * i);
  }
  EXPECT_EQ(gainedPoints, kHighestValue - kValueBefore);
  EXPECT_TRUE(isRefused(TrainHero, tenTrainings)) << "The player must not pay for a training without an effect.";
}

// A meridian is a group of ten acupoints. The first one is complete, so the player can open the second one.
TEST_F(GameRules, OpeningAMeridianCompletesTheDailyTask) {
  constexpr uint16_t kSecondMeridian = 11;  // requests name a meridian by its first acupoint
  play(R"({"level": 60, "items": [{"uid": 7, "id": 6010, "count": 10}], "acupoints": {"next": 11}})");
  EXPECT_TRUE(isRefused(ClaimDailyTask, dailyTask(DailyAction::Meridian))) << "The task isn't done yet.";
  EXPECT_THAT(request(OpenMeridian, meridianOpening(kSecondMeridian)), Contains(OpenMeridian));
  EXPECT_THAT(request(ClaimDailyTask, dailyTask(DailyAction::Meridian)), EndsWithMessage(ClaimDailyTask));
}

// --- Items and skills ---

// The rank-up costs 80 stones. So 65536 are left, one more than the field in the reply can contain.
TEST_F(GameRules, LargePilesAreSentAsTheHighestNumber) {
  constexpr int kHighestNumber = 65535;
  constexpr FieldAt<uint16_t> kStonesLeft{93};
  constexpr uint64_t kSword = 201, kStones = 9, kCrystals = 10;  // uids
  play(R"({"level": 59, "equipment": [{"uid": 201, "id": 104}],
      "items": [{"uid": 9, "id": 502, "count": 65616}, {"uid": 10, "id": 503, "count": 8}]})");
  EXPECT_THAT(request(RankUp, rankUp(kSword, {kStones, kCrystals})), EndsWithMessage(RankUp));
  EXPECT_EQ(kStonesLeft.in(received(RankUp)), kHighestNumber) << "Without a limit, the field would contain 0.";
}

// The player has a pile of legendary skill books, and a pile of chests.
TEST_F(GameRules, LegendarySkillBooksFuseIntoPoints) {
  constexpr FieldAt<uint16_t> kPoints{11};
  constexpr uint64_t kPileOfBooks = 9, kPileOfChests = 10;  // uids
  constexpr int kPointsPerBook = 25;
  play(R"({"skillPoints": 0, "items": [{"uid": 9, "id": 812, "count": 5}, {"uid": 10, "id": 601, "count": 5}]})");
  EXPECT_THAT(request(FuseBooks, fiveBooks(kPileOfBooks)), EndsWithMessage(FuseBooks));
  EXPECT_EQ(kPoints.in(received(FuseBooks)), 5 * kPointsPerBook);
  EXPECT_TRUE(isRefused(FuseBooks, fiveBooks(kPileOfChests))) << "Chests are no skill books.";
}

TEST_F(GameRules, PaidDrawAlwaysChangesTheReincarnationProperty) {
  constexpr FieldAt<uint8_t> kFirstProperty{1};
  constexpr uint8_t kFirstSlot = 0;
  play(R"({"level": 50, "ingots": 90000})");
  uint8_t formerProperty = 0;
  for (int i = 0; i < 30; ++i) {
    request(DrawProperty, Body().u8(kFirstSlot));
    const uint8_t property = kFirstProperty.in(received(ReincarnationState));
    EXPECT_NE(property, formerProperty) << "The player has paid for another property.";
    formerProperty = property;
  }
}

// The lead hero can be reborn three times. His spirit only rises until it is strong enough for the next rebirth.
TEST_F(GameRules, SpiritPillIsRefusedAfterTheLastRebirth) {
  constexpr uint64_t kPills = 9;  // uid
  play(R"({"level": 50, "items": [{"uid": 9, "id": 10710, "count": 5}],
           "cultivation": {"rebirths": 3, "spiritLevel": 20}})");
  EXPECT_TRUE(isRefused(UseItem, useItems(kPills, 1))) << "The spirit can't rise any more, so the pill would be lost.";
}

// The player gets the reward for the stages that he has won when he reincarnates, or when he resets them before.
TEST_F(GameRules, RewardForReincarnationStagesDependsOnlyOnTheirNumber) {
  // Returns the number of items that the player gets after so many victories.
  const auto rewardOf = [&](MessageId resetOrReincarnation, int stagesWon) {
    constexpr FieldAt<uint32_t> kItemsInReward{4};
    // The player has enough items and a strong enough spirit to reincarnate.
    play(R"({"level": 50, "items": [{"id": 507, "count": 9}],
        "cultivation": {"resets": 0, "rebirths": 0, "spiritLevel": 5, "stagesWon": )" +
         std::to_string(stagesWon) + "}}");
    request(resetOrReincarnation);
    return kItemsInReward.in(received(ResetStages));  // in both cases, this message contains the reward
  };
  uint32_t rewardForFewerStages = 0;
  for (const int stagesWon : {4, 8, 12}) {
    const uint32_t rewardOfReset = rewardOf(ResetStages, stagesWon);
    EXPECT_GT(rewardOfReset, rewardForFewerStages) << stagesWon << " stages";
    EXPECT_EQ(rewardOf(Reincarnate, stagesWon), rewardOfReset) << stagesWon << " stages";
    rewardForFewerStages = rewardOfReset;
  }
}

// The player has recharged for the first time, which brings him a gift.
TEST_F(GameRules, EquipmentFromGiftsHasFourStats) {
  constexpr size_t kStatCount = 4;
  play(R"({"recharged": 60, "equipment": []})");
  ASSERT_THAT(request(ClaimFirstGift), ElementsAre(ClaimFirstGift, Bag))
      << "The reply to the claim has no room for the stats of the piece, so the piece must follow in a Bag message.";
  const std::string& bag = received(Bag);
  ASSERT_EQ(kPieceCount.in(bag), 1) << "The gift contains one piece.";
  for (size_t i = 0; i < kStatCount; ++i) {
    EXPECT_GT(kFirstStat.in(bag, kFirstInBag + sizeof(int32_t) * i), 0)
        << "The piece must have four stats, but the one with index " << i << " is missing.";
  }
}

// --- Tasks ---

TEST_F(GameRules, EachOpenChapterCompletesAMainTask) {
  constexpr uint16_t kHighestChapter = 7;
  const auto taskOf = [](uint16_t chapter) { return mainTask(MainTask::Chapter, chapter); };
  play(R"({"level": 70, "highestChapter": 7})");
  for (uint16_t chapter = 1; chapter <= kHighestChapter; ++chapter) {
    EXPECT_THAT(request(ClaimMainTask, taskOf(chapter)), Contains(ClaimMainTask)) << "chapter " << chapter;
  }
  EXPECT_TRUE(isRefused(ClaimMainTask, taskOf(kHighestChapter + 1))) << "The player hasn't opened this chapter.";
}

TEST_F(GameRules, DailyTaskCountsEachSmeltedPiece) {
  play(R"({"equipment": [{"uid": 11, "id": 101}, {"uid": 12, "id": 101}, {"uid": 13, "id": 101}, {"uid": 14, "id": 101},
      {"uid": 15, "id": 101}]})");
  request(Smelt, uidList({11, 12, 13, 14, 15}));
  EXPECT_THAT(request(ClaimDailyTask, dailyTask(DailyAction::Smelting)), Contains(ClaimDailyTask))
      << "The task needs five pieces, and all pieces in a request must count.";
}

TEST_F(GameRules, DailyTaskCountsDefeatsInTheNobleHouses) {
  play(R"({"level": 30})");
  request(EnterNobleHouse, nobleHouseBattle(1));
  EXPECT_THAT(request(ClaimDailyTask, dailyTask(DailyAction::NobleHouse)), Contains(ClaimDailyTask));
}

// The task is to have a partner in the lineup.
TEST_F(GameRules, MainTaskIsReportedAsSoonAsItIsReached) {
  constexpr uint64_t kPartner = 2;
  constexpr FieldAt<MainTask> kTaskKind{0};
  play(R"({"level": 20, "heroes": [{"uid": 1, "id": 1, "position": 0}, {"uid": 2, "id": 10}]})");
  request(MoveInLineup, lineupMove(kPartner, 1));
  EXPECT_EQ(kTaskKind.in(received(TaskReached)), MainTask::PartnersInLineup);
}

// --- Chests, the forge and the furnace ---

// The player has three chests, but only one key.
TEST_F(GameRules, EachChestNeedsAKey) {
  constexpr uint64_t kChests = 9;  // uid
  constexpr uint16_t kWine = 500;  // id of the item in these chests
  play(R"({"items": [{"uid": 9, "id": 601, "count": 3}, {"uid": 10, "id": 602, "count": 1}]})");
  request(UseItem, useItems(kChests, 3));
  EXPECT_EQ(kItemsLeft.in(received(UseItem)), 2) << "Two chests must stay closed.";
  EXPECT_EQ(kFirstGainedItem.in(received(UseItem)), kWine);
  EXPECT_EQ(kFirstGainedCount.in(received(UseItem)), 1) << "The opened chest contains one item.";
  EXPECT_EQ(refusalOf(UseItem, useItems(kChests, 2)), TooFewItems) << "No key is left.";
}

constexpr uint64_t kTravelBag = 9;  // uid

// Returns the ids of the pieces of equipment in a Gains message. Their list follows after that of the items. Each list
// begins with the number of its records.
std::vector<int> gainedPieces(const std::string& gains) {
  constexpr size_t kCountSize = 2, kGainedItemSize = 15, kGainedPieceSize = 35;
  constexpr FieldAt<uint16_t> kCount{0}, kId{0};
  const size_t pieces = kCountSize + kGainedItemSize * kCount.in(gains);
  std::vector<int> ids;
  for (size_t i = 0; i < kCount.in(gains, pieces); ++i) {
    ids.push_back(kId.in(gains, pieces + kCountSize + kGainedPieceSize * i));
  }
  return ids;
}

TEST_F(GameRules, TravelBagContainsMedicineSilverAndShoes) {
  constexpr uint16_t kMedicine = 501, kShoes = 1001;  // ids
  play(R"({"items": [{"uid": 9, "id": 605, "count": 1}], "equipment": []})");
  EXPECT_THAT(request(UseItem, useItems(kTravelBag, 1)), ElementsAre(Gains, Balances, UseItem))
      << "Clients show all gains when they receive UseItem. So the silver, which is in Balances, must come before it.";
  EXPECT_EQ(kFirstGainedItem.in(received(UseItem)), kMedicine);
  EXPECT_EQ(kFirstGainedCount.in(received(UseItem)), 3);
  EXPECT_THAT(gainedPieces(received(Gains)), ElementsAre(kShoes));
}

TEST_F(GameRules, TravelBagStaysClosedIfItsShoesHaveNoRoom) {
  play(R"({"items": [{"uid": 9, "id": 605, "count": 1}], "equipment": [)" + fullBag() + "]}");
  EXPECT_EQ(refusalOf(UseItem, useItems(kTravelBag, 1)), BagFull);
}

constexpr const char* kForger =
    R"({"level": 60, "race": 1, "forgePoints": 5000, "smeltingPoints": 5000, "equipment": []})";
// Returns the body of ForgeDivine for the first piece that players see at this level.
Body firstOfferAtLevel(uint8_t level) {
  constexpr uint8_t kSwordsman = 1;
  constexpr uint16_t kFirstOffer = 0;
  return Body().u8(kSwordsman).u8(level).u16(kFirstOffer);
}

// The player has just reached level 60, at which the forge makes other pieces than before.
TEST_F(GameRules, ForgeRefusesOffersOfTheFormerLevel) {
  play(kForger);
  EXPECT_TRUE(isRefused(ForgeDivine, firstOfferAtLevel(59)));
  EXPECT_THAT(request(ForgeDivine, firstOfferAtLevel(60)), ElementsAre(Balances, ForgeDivine, Bag));
}

TEST_F(GameRules, ForgedPieceHasTheDivineAttributesOfItsTableRow) {
  constexpr FieldAt<uint64_t> kForgedUid{4};
  play(kForger);
  request(ForgeDivine, firstOfferAtLevel(60));
  const std::string& bag = received(Bag);
  EXPECT_EQ(kUid.in(bag, kFirstInBag), kForgedUid.in(received(ForgeDivine))) << "This must be the forged piece.";
  constexpr size_t kFirstColumn = peer::EquipmentColumn::Divine, kSecondColumn = kFirstColumn + 1;
  const peer::Tables tables(kContentFolder);
  const Row& forged = tables["EquipBaseData"][kPieceId.in(bag, kFirstInBag)];
  EXPECT_EQ(kFirstDivine.in(bag, kFirstInBag), forged.number(kFirstColumn));
  EXPECT_EQ(kSecondDivine.in(bag, kFirstInBag), forged.number(kSecondColumn));
}

TEST_F(GameRules, ForgedPieceHasTheOfferedStats) {
  constexpr size_t kSizeOfStats = 4 * sizeof(int32_t);
  constexpr size_t kStatsInViewForge = 10, kStatsInUseForge = 14;  // offsets
  constexpr FieldAt<int32_t> kFirstOfferedStat{kStatsInViewForge};
  play(R"({"smeltingPoints": 5000, "equipment": [], "forge": {"kind": 2, "id": 104, "stats": [7, 0, 3, 1]}})");
  request(ViewForge);
  const std::string offeredStats = received(ViewForge).substr(kStatsInViewForge, kSizeOfStats);
  EXPECT_EQ(kFirstOfferedStat.in(received(ViewForge)), 7) << "The offer is the one in the saved role.";
  request(UseForge, forging());
  EXPECT_EQ(received(UseForge).substr(kStatsInUseForge, kSizeOfStats), offeredStats)
      << "The player must get the piece that he has seen.";
}

TEST_F(GameRules, PlayersWithVipLevelFiveGetFiftyPercentMoreSmeltingPoints) {
  const auto pointsAtVipLevel = [&](const char* level) {
    constexpr FieldAt<uint16_t> kPoints{9};
    play(R"({"equipment": [{"uid": 11, "id": 104}], "vip": )" + std::string(level) + "}");
    request(Smelt, uidList({11}));
    return kPoints.in(received(Smelt));
  };
  const int usualPoints = pointsAtVipLevel("4");  // without a bonus
  EXPECT_EQ(pointsAtVipLevel("5"), usualPoints * 150 / 100);
}

// --- Events and the wealth god ---

// Events run for a week. In this test, the player has earned some rewards and comes back after eight days.
TEST_F(GameRules, UnclaimedEventRewardsComeByMail) {
  play(R"({"events": {"score": 5000, "scoreClaimed": 3},)"                              // treasure hunt
       R"("ledger": {"recharged": 30, "largestRecharge": 30, "rechargedToday": 100},)"  // recharges
       R"("cards": {"month": {"days": 30}},)"                                           // month card
       R"("level": 40})");                                                              // race for levels
  restart({"--clock", std::to_string(8 * kSecondsPerDay)});
  std::string mails;
  constexpr uint8_t kMail = 16;  // main id
  for (const peer::Packet& packet : receiveAll(*game_)) {
    if (packet.main == kMail) mails += packet.body;
  }
  for (const char* title : {"寻宝排名奖励",     // rank in the treasure hunt
                            "江湖寻宝奖励",     // score in the treasure hunt
                            "累计充值奖励",     // sum of recharges
                            "单笔充值奖励",     // single recharge
                            "每日充值奖励",     // daily recharge
                            "月卡豪礼奖励",     // month card
                            "等级竞赛奖励"}) {  // race for levels
    EXPECT_THAT(mails, testing::HasSubstr(title)) << "The player hasn't claimed this reward.";
  }
}

TEST_F(GameRules, NewTreasureHuntBeginsEachWeek) {
  constexpr FieldAt<uint32_t> kScore{5};
  constexpr FieldAt<uint16_t> kClaimedRewards{9};
  play(R"({"level": 40, "events": {"score": 5000, "scoreClaimed": 3}})");
  const int64_t moreThanAWeek = 8 * kSecondsPerDay;
  restart({"--clock", std::to_string(moreThanAWeek)});
  request(TreasureHunt);
  EXPECT_EQ(kScore.in(received(TreasureHunt)), 0u) << "The score was that of the last week.";
  EXPECT_EQ(kClaimedRewards.in(received(TreasureHunt)), 0);
}

// The player has beaten the wealth god, and can pay for the god's next level.
TEST_F(GameRules, NextLevelOfTheWealthGodRaisesTheLeadHerosStrength) {
  constexpr size_t kStrengthColumn = peer::WealthGodColumn::Properties;  // the first property
  const peer::Tables tables(kContentFolder);
  const auto strengthFromGod = [&](int level) { return tables["Goldgod"][level].number(kStrengthColumn); };
  play(R"({"silver": 100000, "wealthGod": {"level": 1, "beaten": true}, "items": [{"id": 502, "count": 50}]})");
  const float strengthBefore = strengthSentAtNextLogin();
  request(RaiseWealthGod);
  const float strength = propertyIn(received(HeroProperties), Properties::Strength);
  EXPECT_NEAR(strength - strengthBefore, strengthFromGod(2) - strengthFromGod(1), 0.01);
  EXPECT_EQ(strengthSentAtNextLogin(), strength) << "The hero must keep the strength after a restart.";
}

// --- Properties that clients receive ---

TEST_F(GameRules, PropertiesOfARecruitedHeroAreSent) {
  play(R"({"silver": 100000})");
  EXPECT_THAT(request(Recruit, heroDraw(DrawKind::ForSilver)), EndsWithMessage(HeroProperties));
  EXPECT_GT(propertyIn(received(HeroProperties), Properties::HighAttack), 0) << "Every hero has some attack.";
}

// Returns the uids of the heroes in a Gains message.
std::set<uint64_t> gainedHeroes(const std::string& gains) {
  constexpr size_t kCountSize = 2, kItemSize = 15, kPieceSize = 35, kSkillSize = 15, kHeroSize = 23;
  constexpr FieldAt<uint16_t> kCount{0};
  constexpr FieldAt<uint64_t> kHeroUid{7};
  size_t heroes = 0;  // offset of the list of heroes, which comes after the three other lists
  for (const size_t recordSize : {kItemSize, kPieceSize, kSkillSize}) {
    heroes += kCountSize + recordSize * kCount.in(gains, heroes);
  }
  std::set<uint64_t> uids;
  for (size_t i = 0; i < kCount.in(gains, heroes); ++i) {
    uids.insert(kHeroUid.in(gains, heroes + kCountSize + kHeroSize * i));
  }
  return uids;
}

// The player's last battle was long ago. So at the login, he gets the heroes that his battles have brought since then.
TEST_F(GameRules, PropertiesOfHeroesFoundWhileAwayAreSent) {
  constexpr FieldAt<uint64_t> kHero{0};  // field of HeroProperties
  startWithRole(R"({"level": 30, "lastBattle": 1, "highestChapter": 2, "chapter": 2,
      "chapters": [[2, {"fights": 10, "wins": 10}]]})",
                kOneBattlePerHour);
  Client game = enterWithPreparedRole();
  std::set<uint64_t> foundHeroes, heroesWithProperties;  // uids
  for (const peer::Packet& packet : receiveAll(game)) {
    if (idOf(packet) == HeroProperties) heroesWithProperties.insert(kHero.in(packet.body));
    if (idOf(packet) == Gains) foundHeroes.merge(gainedHeroes(packet.body));
  }
  EXPECT_FALSE(foundHeroes.empty()) << "So many battles must bring some heroes.";
  EXPECT_THAT(heroesWithProperties, testing::IsSupersetOf(foundHeroes))
      << "The client must receive the properties of all found heroes, who are listed here by their uids.";
}

// Returns enhanced pieces of all ten kinds, which the lead hero wears. The first one has a divine attribute. It is only
// active because of the others.
std::string piecesWithActiveDivineAttribute() {
  std::string pieces = R"({"uid": 11, "id": 104, "wearer": 1, "enhancement": 5, "divine": [1, 0]})";
  for (int kind = 2; kind <= 10; ++kind) {
    const int pieceId = 100 * kind + 4;  // ids begin with the kind
    pieces += R"(, {"wearer": 1, "enhancement": 5, "id": )" + std::to_string(pieceId) + "}";
  }
  return pieces;
}

TEST_F(GameRules, ActiveDivineAttributesAreSentAtLogin) {
  startWithRole(R"({"level": 40, "items": [], "heroes": [{"uid": 1, "id": 1, "position": 0}], "equipment": [)" +
                piecesWithActiveDivineAttribute() + "]}");
  EXPECT_GT(kActiveDivine.in(enterWithPreparedRole().expect(Bag), kFirstInBag), 0)
      << "0 would mean that the attribute of the first piece isn't active.";
}

// --- Guilds ---
//
// In the prepared guilds, "next" is the time of the bots' next actions. With 1, they act at once. Without this field,
// they wait for half an hour.

// The player (1001) leads a guild (post 2), and is its only member.
TEST_F(GameRules, GuildBossCanBeResetOnlyAfterAnAttack) {
  const Body bossOfFirstChapter = Body().u32(1);
  play(R"({"level": 40, "world": {"guilds": {"founded": 1, "all": [
      {"id": 101, "fund": 100000, "members": [{"id": 1001, "post": 2}]}]}}})");
  EXPECT_TRUE(isRefused(ResetGuildBoss, bossOfFirstChapter)) << "Nobody has hurt the boss yet.";
  request(AttackGuildBoss, bossOfFirstChapter);
  EXPECT_FALSE(isRefused(ResetGuildBoss, bossOfFirstChapter)) << "The boss has lost some of his life.";
}

// Returns the highest level that the camp of a guild can have. The table has a row for each level of the camp, with the
// level that the guild needs.
int highestCampLevel(const peer::Tables& tables, int guildLevel) {
  return static_cast<int>(std::ranges::count_if(tables["SociatyConvoy"], [guildLevel](const Row& campLevel) {
    return campLevel.number(peer::BuildingColumn::GuildLevel) <= guildLevel;
  }));
}

TEST_F(GameRules, GuildsOfBotsHaveTheHighestPossibleCamp) {
  constexpr FieldAt<uint8_t> kGuildLevel{157};
  play(R"({"level": 40})");
  const peer::Tables tables(kContentFolder);
  constexpr uint32_t kFirstGuild = 101, kLastGuild = 106;  // guilds of bots in a new world
  for (uint32_t id = kFirstGuild; id <= kLastGuild; ++id) {
    request(FindGuild, Body().u32(id));
    const int guildLevel = kGuildLevel.in(received(FindGuild));
    EXPECT_EQ(kCampOfGuild.in(received(FindGuild)), highestCampLevel(tables, guildLevel))
        << "guild of level " << guildLevel;
  }
}

TEST_F(GameRules, GuildsRequireCombatPowerOfTheLeadHeroAlone) {
  constexpr uint32_t kGuild = 101;
  const std::string leadHero = R"({"uid": 1, "id": 1, "position": 0})";
  const std::string leadHeroAndPartner = leadHero + R"(, {"uid": 2, "id": 15, "position": 1})";
  playWithGuildRequiringPower(0, leadHero);
  const int powerOfLeadHero = kCombatPower.in(showPlayer(kPreparedRoleId));

  playWithGuildRequiringPower(powerOfLeadHero + 1, leadHeroAndPartner);
  EXPECT_TRUE(isRefused(JoinGuild, Body().u32(kGuild))) << "The lead hero is too weak, and his partner must not count.";
  playWithGuildRequiringPower(powerOfLeadHero, leadHeroAndPartner);
  EXPECT_FALSE(isRefused(JoinGuild, Body().u32(kGuild))) << "The lead hero is just strong enough.";
}

// The player leads a guild, and a bot leads another one. Both guilds can afford a camp.
constexpr const char* kGuildLeader = R"({"level": 40, "world": {"guilds": {"founded": 2, "next": 1, "all": [
  {"id": 101, "name": "听潮阁", "level": 2, "fund": 1000, "members": [{"id": 1001, "post": 2}]},
  {"id": 102, "name": "夜雨楼", "level": 2, "fund": 1000, "members": [{"id": 12, "post": 2}, {"id": 13}]}]}}})";

// At first, the player is the only member of his guild. The next actions of the bots are due at once.
TEST_F(GameRules, BotsJoinGuildsAndBuildCamps) {
  constexpr uint32_t kOtherGuild = 102;
  constexpr FieldAt<uint32_t> kMemberCount{0};
  play(kGuildLeader);
  request(ListMembers);
  EXPECT_EQ(kMemberCount.in(received(ListMembers)), 2u) << "A bot must have joined the player's guild.";
  request(FindGuild, Body().u32(kOtherGuild));
  EXPECT_EQ(kCampOfGuild.in(received(FindGuild)), 1) << "The leader of the other guild must have built a camp.";
}

// Two officers of a guild could pay for its camp at the same time. So a request contains the camp's level that the
// officer sees. Here, the player sends the requests of both.
TEST_F(GameRules, CampIsNotRaisedForAnOfficerWhoSeesItsFormerLevel) {
  constexpr uint8_t kNoCamp = 0;
  play(kGuildLeader);
  EXPECT_THAT(request(BuildCamp, Body().u8(kNoCamp)), ElementsAre(GuildUpdate, BuildCamp));
  EXPECT_EQ(refusalOf(BuildCamp, Body().u8(kNoCamp)), FundJustUsed) << "The other officer has paid for the camp.";
}

TEST_F(GameRules, UnknownHeroCannotLearnATradeSkill) {
  constexpr uint64_t kUnknownHero = 0;
  constexpr uint8_t kEscortSkill = 1;
  play(R"({"level": 40})");
  EXPECT_TRUE(isRefused(LearnTradeSkill, Body().u64(kUnknownHero).u8(kEscortSkill)));
}

// Returns the id of the robber from the report on an escort, or 0. The report contains a text such as "LinChe#57#1#…":
// the robber's name, his id, and 1 for a successful robbery.
uint32_t robberIn(const std::string& report) {
  const size_t endOfId = report.find("#1#");
  if (endOfId == std::string::npos) return 0;
  const size_t beginOfId = report.rfind('#', endOfId - 1) + 1;
  return static_cast<uint32_t>(std::stoul(report.substr(beginOfId, endOfId - beginOfId)));
}

// A bot has robbed the player's escort, because bots rob each escort with an even id. The player (1001) is in a
// guild, because the servers remove a finished escort and its report if the owner has none.
TEST_F(GameRules, RobbersHaveAboutThePlayersLevel) {
  constexpr int kLevelOfPlayer = 40;
  constexpr uint32_t kRobbedEscort = 5002;
  play(R"({"level": 40, "world": {
    "guilds": {"founded": 1, "all": [{"id": 101, "members": [{"id": 1001, "post": 2}]}]},
    "escorts": {"sent": 2, "all": [{"id": 5002, "map": 1, "start": 1, "members": [
      {"role": 1001, "hero": 10}, {}, {}, {}, {}]}]}}})");
  request(EscortReport, Body().u32(kRobbedEscort));
  const uint32_t robber = robberIn(received(EscortReport));
  ASSERT_NE(robber, 0u) << "A bot must have robbed the player's escort.";
  EXPECT_NEAR(kLevel.in(showPlayer(robber)), kLevelOfPlayer, 5);
}

// --- Rebirths, the season, the world boss and the arena ---

struct RebirthBonuses {
  int lifePercent = 0, attackPercent = 0;
  float avoidedDamage = 0;  // as a fraction
};
// Reads the bonuses for life, damage and avoided damage from the text of a rebirth.
RebirthBonuses bonusesIn(const std::string& text) {
  RebirthBonuses bonuses;
  std::sscanf(text.c_str(), "生命+%d%%　伤害+%d%%　减伤%f%%", &bonuses.lifePercent, &bonuses.attackPercent,
              &bonuses.avoidedDamage);
  bonuses.avoidedDamage /= 100;
  return bonuses;
}

class Rebirths : public GameRules {
 protected:
  // Returns the message with the properties of a player who has been reborn so many times. His hero wears two pieces of
  // equipment, because the bonuses count for their properties, too.
  std::string propertiesAfterRebirths(int rebirths) {
    play(R"({"level": 60, "heroes": [{"uid": 1, "id": 1, "position": 0}], "equipment": [{"uid": 11, "id": 105,
        "wearer": 1}, {"uid": 12, "id": 405, "wearer": 1}], "cultivation": {"rebirths": )" +
         std::to_string(rebirths) + "}}");
    return showPlayer(kPreparedRoleId);
  }
  // Returns by how many percent a property is higher for one player than for another one.
  static float percentMore(size_t property, const std::string& player, const std::string& other) {
    return 100 * shownProperty(player, property) / shownProperty(other, property) - 100;
  }
};

// Players read the text of a rebirth. It has the sums of the bonuses from all rebirths up to this one.
TEST_F(Rebirths, HaveTheBonusesOfTheirTexts) {
  constexpr float kOnePercent = 1;
  const std::string usual = propertiesAfterRebirths(0);
  EXPECT_EQ(shownProperty(usual, Properties::AvoidedDamage), 0.0f) << "Only a rebirth brings this property.";

  const peer::Tables tables(kContentFolder);
  for (const Row& rebirth : tables["ReincarnationSpirit"]) {
    const std::string& text = rebirth.text(peer::RebirthColumn::Description);
    SCOPED_TRACE(text);
    const RebirthBonuses expected = bonusesIn(text);
    const std::string reborn = propertiesAfterRebirths(rebirth.number(peer::RebirthColumn::Id));
    EXPECT_NEAR(percentMore(Properties::Life, reborn, usual), expected.lifePercent, kOnePercent);
    EXPECT_NEAR(percentMore(Properties::LowAttack, reborn, usual), expected.attackPercent, kOnePercent);
    EXPECT_NEAR(percentMore(Properties::HighAttack, reborn, usual), expected.attackPercent, kOnePercent);
    EXPECT_FLOAT_EQ(shownProperty(reborn, Properties::AvoidedDamage), expected.avoidedDamage);
  }
}

// A player who has joined the season on its first day.
class Season : public GameRules {
 protected:
  static constexpr uint32_t kScoreAtFirst = 90, kPointsAtFirst = 40;
  void SetUp() override { play(R"({"level": 30, "season": {"joined": true, "score": 90, "points": 40}})"); }
  const std::string& stateAfterDays(int days) {
    restart({"--clock", std::to_string(days * kSecondsPerDay)});
    request(SeasonState);
    return received(SeasonState);
  }
};

TEST_F(Season, LastsAWeekAndIsClosedOnItsLastDay) {
  constexpr FieldAt<uint8_t> kIsOpen{0};
  EXPECT_TRUE(kIsOpen.in(stateAfterDays(0)));
  EXPECT_TRUE(kIsOpen.in(stateAfterDays(5)));
  EXPECT_FALSE(kIsOpen.in(stateAfterDays(6))) << "This is the last day.";
  EXPECT_TRUE(kIsOpen.in(stateAfterDays(7))) << "The next season has begun.";
}

// The score decides the player's rank in a season. The points are a currency.
TEST_F(Season, PlayerKeepsHisPointsButNotHisScoreForTheNextOne) {
  constexpr FieldAt<uint8_t> kHasJoined{1};
  constexpr FieldAt<uint32_t> kPoints{4}, kScore{16};
  constexpr int kFirstDay = 0, kLastOpenDay = 5, kClosedDay = 6, kNextSeason = 7;
  for (const int day : {kFirstDay, kLastOpenDay, kClosedDay}) {
    SCOPED_TRACE("after " + std::to_string(day) + " days");
    const std::string& sameSeason = stateAfterDays(day);
    EXPECT_TRUE(kHasJoined.in(sameSeason));
    EXPECT_EQ(kPoints.in(sameSeason), kPointsAtFirst);
    EXPECT_EQ(kScore.in(sameSeason), kScoreAtFirst);
  }
  const std::string& nextSeason = stateAfterDays(kNextSeason);
  EXPECT_FALSE(kHasJoined.in(nextSeason)) << "Players must join each season.";
  EXPECT_EQ(kPoints.in(nextSeason), kPointsAtFirst);
  EXPECT_EQ(kScore.in(nextSeason), 0u);
}

TEST_F(Season, ShowsItsAgeOrTheDaysUntilTheNextOne) {
  constexpr FieldAt<uint32_t> kShownDays{.offset = 30};
  EXPECT_EQ(kShownDays.in(stateAfterDays(0)), 0u) << "The season has just begun.";
  EXPECT_EQ(kShownDays.in(stateAfterDays(5)), 5u) << "The season began five days ago.";
  EXPECT_EQ(kShownDays.in(stateAfterDays(6)), 1u) << "The season is closed, and the next one begins tomorrow.";
  EXPECT_EQ(kShownDays.in(stateAfterDays(7)), 0u) << "The next season has just begun.";
}

class WorldBoss : public GameRules {
 protected:
  static constexpr int kHealthy = 8000000, kNearlyBeaten = 1;  // life of the boss
  struct Attack {
    int playerLevel;
    int inspirations;
    int lifeOfBoss;
  };
  // Lets a player attack the boss in this situation, and returns the reply.
  std::string attack(const Attack& situation) {
    play(R"({"level": )" + std::to_string(situation.playerLevel) +
         R"(, "bossFighter": {"ready": 0, "number": 3, "inspirations": )" + std::to_string(situation.inspirations) +
         R"(}, "heroes": [
        {"uid": 1, "id": 1, "position": 0}, {"uid": 2, "id": 13, "position": 1}, {"uid": 3, "id": 14, "position": 2},
        {"uid": 4, "id": 15, "position": 3}], "world": {"worldBoss": {"number": 3, "life": )" +
         std::to_string(situation.lifeOfBoss) + "}}}");
    request(AttackWorldBoss);
    return received(AttackWorldBoss);
  }
};

TEST_F(WorldBoss, PaysForDamage) {
  constexpr FieldAt<uint32_t> kDamage{0}, kPoints{4};
  const std::string weak = attack({.playerLevel = 35, .inspirations = 0, .lifeOfBoss = kHealthy});
  const std::string strong = attack({.playerLevel = 100, .inspirations = 0, .lifeOfBoss = kHealthy});
  const std::string inspired = attack({.playerLevel = 100, .inspirations = 10, .lifeOfBoss = kHealthy});
  EXPECT_GT(kDamage.in(weak), 0u);
  EXPECT_GT(kPoints.in(weak), 0u);
  EXPECT_GT(kDamage.in(strong), kDamage.in(weak)) << "A higher level must raise the damage.";
  EXPECT_GT(kPoints.in(strong), kPoints.in(weak)) << "More damage must bring more points.";
  EXPECT_GT(kDamage.in(inspired), kDamage.in(strong)) << "Inspirations must raise the damage.";
  EXPECT_GT(kPoints.in(inspired), kPoints.in(strong)) << "Inspirations must raise the points, too.";
}

TEST_F(WorldBoss, NextOneComesAtAFullOrAHalfHour) {
  constexpr int64_t kHalfAnHour = 1800, kRoundingError = 2;  // seconds
  constexpr FieldAt<uint32_t> kSecondsUntilBoss{4};
  attack({.playerLevel = 100, .inspirations = 0, .lifeOfBoss = kNearlyBeaten});  // kills the present boss
  request(WorldBossState);
  const int64_t arrivalOfNextBoss = localTime() + kSecondsUntilBoss.in(received(WorldBossState));
  const int64_t secondsAfterHalfHour = arrivalOfNextBoss % kHalfAnHour;
  const int64_t secondsFromNearestHalfHour = std::min(secondsAfterHalfHour, kHalfAnHour - secondsAfterHalfHour);
  EXPECT_LE(secondsFromNearestHalfHour, kRoundingError) << "The next boss must come at a full or a half hour.";
}

// The player is a swordsman.
TEST_F(GameRules, SomeWeaponsAreForOneCharacterClass) {
  play(R"({"level": 40, "race": 1, "heroes": [{"uid": 1, "id": 1, "position": 0}],
      "equipment": [{"uid": 113, "id": 113}, {"uid": 123, "id": 123}, {"uid": 133, "id": 133}]})");
  constexpr uint64_t kSword = 113, kSabre = 123, kZither = 133;  // uids
  EXPECT_TRUE(isRefused(PutOnOrTakeOff, putOn(Weapon, kSabre))) << "Sabres are for sabre fighters.";
  EXPECT_TRUE(isRefused(PutOnOrTakeOff, putOn(Weapon, kZither))) << "Zithers are for zither players.";
  EXPECT_THAT(request(PutOnOrTakeOff, putOn(Weapon, kSword)), ElementsAre(HeroProperties, PutOnOrTakeOff));
}

TEST_F(GameRules, BestBotHasAReincarnationLevel) {
  constexpr size_t kRecordOfBestPlayer = 3;  // offset
  constexpr FieldAt<uint8_t> kLevelInRanking{701};
  constexpr uint32_t kBestBot = 1;  // id
  play(R"({"level": 40})");
  request(BestPlayers);
  EXPECT_GT(kLevelInRanking.in(received(BestPlayers), kRecordOfBestPlayer), 0) << "The ranking must show the level.";
  EXPECT_GT(kReincarnationLevel.in(showPlayer(kBestBot)), 0) << "The bot's details must show it, too.";
}

// Pieces that the first battles bring, with their usual stats.
constexpr const char* kEquipmentOfBeginners = R"([
  {"wearer": 1, "id": 101, "stats": [3, 3, 3, 3]}, {"wearer": 1, "id": 301, "stats": [3, 3, 3, 3]},
  {"wearer": 1, "id": 401, "stats": [3, 3, 3, 3]}, {"wearer": 1, "id": 501, "stats": [3, 3, 3, 3]},
  {"wearer": 1, "id": 601, "stats": [3, 3, 3, 3]}, {"wearer": 1, "id": 1001, "stats": [3, 3, 3, 3]}])";

// Returns the player level at which clients announce the arena.
std::string levelOfArenaAnnouncement() {
  enum Column : size_t { PlayerLevel = 0, Title = 2 };
  const peer::Tables tables(kContentFolder);
  const auto isAboutArena = [](const Row& announcement) { return announcement.text(Title) == "论剑"; };
  return std::ranges::find_if(tables["OpenNewFunction"], isAboutArena)->text(PlayerLevel);
}

// Returns a role with this lead hero, who has the level and the equipment of a player when the arena is announced.
std::string roleAtArenaAnnouncement(const std::string& leadHeroId) {
  return R"({"level": )" + levelOfArenaAnnouncement() + R"(, "heroes": [{"uid": 1, "position": 0, "id": )" +
         leadHeroId + R"(}], "equipment": )" + kEquipmentOfBeginners + "}";
}

// The game announces the arena when the player reaches a certain level, but it requires a certain combat power.
TEST_F(GameRules, PlayersAreStrongEnoughForTheArenaWhenItIsAnnounced) {
  constexpr int kRequiredPower = 1000;
  for (const char* leadHeroId : {"1", "2", "3"}) {  // one for each character class
    play(roleAtArenaAnnouncement(leadHeroId));
    EXPECT_GE(kCombatPower.in(showPlayer(kPreparedRoleId)), kRequiredPower) << "lead hero " << leadHeroId;
  }
}

}  // namespace
