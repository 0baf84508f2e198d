#include <algorithm>
#include <array>
#include <cstring>
#include <set>

#include "peer/Columns.h"
#include "peer/Fight.h"
#include "peer/Tables.h"
#include "peer/Things.h"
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
constexpr int kSecondsBetweenBattles = 3600;  // so long that no idle battle takes place during a test

Body dailyTask(DailyAction action) { return Body().u8(static_cast<uint8_t>(action)); }
Body useItems(uint64_t pile, int32_t count) { return Body().u64(pile).i32(count); }

// Returns the body of SweepBoss that uses one of the day's attempts.
Body sweepBossOfFirstChapter() {
  constexpr uint16_t kChapter = 1, kAttempt = 1;
  return Body().u16(kChapter).u16(kAttempt).u64(0);
}

// --- Fields of replies ---

// In BattleReport. There are five tiers of equipment, each with the number of pieces found and sold.
constexpr Field<uint32_t> kBattlesInReport{12};
constexpr Field<int16_t> kFound{16}, kSold{18};
int sumOfTiers(const std::string& report, Field<int16_t> field) {
  constexpr size_t kTiers = 5, kTierSize = 4;
  int sum = 0;
  for (size_t tier = 0; tier < kTiers; ++tier) {
    sum += field.in(report, kTierSize * tier);
  }
  return sum;
}

// In ShowPlayer.
constexpr Field<uint8_t> kReincarnationLevel{96};
constexpr Field<uint16_t> kLevel{99};
constexpr Field<int32_t> kCombatPower{101};
float shownProperty(const std::string& player, size_t property) {
  constexpr size_t kFirstProperty = 105;
  return at<float>(player, kFirstProperty + sizeof(float) * property);
}

constexpr Field<uint8_t> kCampOfGuild{179};  // field of FindGuild

// In UseItem.
constexpr Field<uint16_t> kItemsLeft{8}, kFirstGainedItem{13};
constexpr Field<int32_t> kFirstGainedCount{15};

// Fixture for rules of the game that its screens and texts explain to the player.
class GameRules : public PreparedPlayer {
 protected:
  // Starts the servers again, and enters the game with the same role.
  void restart(const std::vector<std::string>& options = {}) {
    start("", 0, options);
    game_ = std::make_unique<Client>(enterWithPreparedRole());
  }
  const std::string& showPlayer(uint32_t id) {
    request(ShowPlayer, Body().u8(1).u32(id));
    return received(ShowPlayer);
  }

  // Returns the seconds since 1970 in this machine's time zone, which also decides when the servers begin a new day.
  static int64_t localTime() {
    const std::time_t now = std::time(nullptr);
    return now + std::localtime(&now)->tm_gmtoff;
  }
  // Returns the number of a day as saved files contain it.
  static std::string dayNumber(int daysAgo) { return std::to_string(localTime() / kSecondsPerDay - daysAgo); }

  // Returns 50 swords for the list of a prepared role's equipment. They fill the bag.
  static std::string fullBag() {
    std::string pieces = R"({"id": 101})";
    for (int i = 1; i < 50; ++i) {
      pieces += R"(, {"id": 101})";
    }
    return pieces;
  }
};

TEST_F(GameRules, FullBagSellsPiecesFoundWhileThePlayerWasAway) {
  startWithRole(R"({"level": 20, "lastBattle": 1, "highestChapter": 2, "chapter": 2,
      "chapters": [[2, {"fights": 10, "wins": 10}]], "equipment": [)" +
                    fullBag() + "]}",
                kSecondsBetweenBattles);
  const std::string report = enterWithPreparedRole().expect(BattleReport);
  const int found = sumOfTiers(report, kFound);
  EXPECT_GT(found, 20);
  EXPECT_EQ(sumOfTiers(report, kSold), found);
}

// --- The first days ---

TEST_F(GameRules, FirstDaysHaveBonuses) {
  const peer::Tables tables(kContentFolder);
  const Row& boss = tables["MissionBaseData"][110];
  const auto usualExperience = static_cast<uint32_t>(boss.number(peer::MissionColumn::Experience));
  const auto usualSilver = static_cast<uint32_t>(boss.number(peer::MissionColumn::Silver));
  constexpr Field<uint32_t> kExperience{0}, kSilverReward{4};
  const auto roleSince = [](int daysAgo) { return R"("since": )" + dayNumber(daysAgo); };
  const auto vipSince = [](int daysAgo) { return R"("vipSince": )" + dayNumber(daysAgo); };
  const std::string oldRole = roleSince(30) + ", ";
  struct Case {
    const char* name;
    std::string welfare;
    uint32_t experienceFactor, silverFactor;
  };
  const std::vector<Case> cases = {
      {"first day of the role", roleSince(0), 2, 1},
      {"third day of the role", roleSince(2), 1, 2},
      {"first VIP day", oldRole + vipSince(0), 2, 1},
      {"third VIP day", oldRole + vipSince(2), 1, 2},
      {"fourth VIP day", oldRole + vipSince(3), 1, 1},
      {"tenth VIP day", oldRole + vipSince(9), 1, 1},
      {"first day of the role and first VIP day", roleSince(0) + ", " + vipSince(0), 4, 1},
  };
  for (const Case& c : cases) {
    play(R"({"level": 40, "vip": 3, "highestChapter": 3, "bossAttempts": 1, "welfare": {)" + c.welfare + "}}");
    request(SweepBoss, sweepBossOfFirstChapter());
    EXPECT_EQ(kExperience.in(received(SweepBoss)), c.experienceFactor * usualExperience) << c.name;
    EXPECT_EQ(kSilverReward.in(received(SweepBoss)), c.silverFactor * usualSilver) << c.name;
  }
}

TEST_F(GameRules, ThingsDropTwiceAsOftenOnTheSecondDay) {
  constexpr Field<uint16_t> kGainedItems{0};
  play(R"({"level": 40, "highestChapter": 3, "bossAttempts": 9, "welfare": {"since": )" + dayNumber(1) + "}}");
  for (int i = 0; i < 9; ++i) {
    request(SweepBoss, sweepBossOfFirstChapter());
    EXPECT_EQ(kGainedItems.in(received(Gains)), 2)
        << "This boss drops two items, each with a usual chance of 50 percent.";
  }
}

// On a day when things drop more often, clients multiply the rate from the statistics themselves.
TEST_F(GameRules, ChapterStatisticsIgnoreTheBonusOfTheDay) {
  constexpr int kBattles = 20, kHundredthsOfPercent = 10000;
  constexpr Field<uint16_t> kFindRate{12};
  struct Case {
    int daysSinceCreation, bonusFactor;
  };
  for (const Case& c : {Case{9, 1}, Case{1, 2}}) {
    play(R"({"level": 20, "welfare": {"since": )" + dayNumber(c.daysSinceCreation) +
         R"(}, "chapters": [[1, {"fights": 10, "wins": 10}]]})");
    game_->send(StartSweep, quickBattles());
    const int findRate = kFindRate.in(game_->expect(Chapter));
    const int found = sumOfTiers(game_->expect(BattleReport), kFound);
    EXPECT_GT(found, 0);
    EXPECT_EQ(findRate, kHundredthsOfPercent * found / c.bonusFactor / kBattles);
  }
}

// --- VIP levels ---

// A privilege of some VIP levels, with a request that needs it.
struct Privilege {
  const char* text;  // part of the line about the privilege
  MessageId id;
  Body request;
};

// Reads the lines about the privileges of each VIP level, and tries out every privilege as often as its line says.
TEST_F(GameRules, VipLevelsHaveThePrivilegesOfTheirTexts) {
  const peer::Tables tables(kContentFolder);
  constexpr uint16_t kMission = 101, kBattles = 5;
  for (const Row& vip : tables["VipInfo"]) {
    const int level = vip.number(peer::VipLevelColumn::Level);
    if (level == 0) continue;  // has no privileges
    play(R"({"today": 0, "level": 25, "ingots": 90000000, "stamina": 100, "highestChapter": 2, "bossAttempts": 1,
         "chapters": [[1, {"fights": 10, "wins": 10}]], "nobleHouses": {"open": 2},
         "dungeons": {"river": [[1, {"reached": 4}]]}, "heroes": [{"uid": 1, "id": 1, "position": 0}], "items": [],
         "equipment": [], "bagExpansions": 25, "vip": )" +
         std::to_string(level) + "}");
    // In the lines about these privileges, the number of times per day follows.
    const std::vector<Privilege> limited = {{"每日快速战斗", StartSweep, quickBattles()},
                                            {"每日可摇钱", ShakeMoneyTree, Body().u32(1)},
                                            {"每日可购买体力", BuyEnergy, Body().u8(1)},
                                            {"每日可购买首领挑战", BuyBossAttempt, {}},
                                            {"50级起奇珍阁开放，每日可换", RestockTreasures, {}}};
    const std::vector<Privilege> unlimited = {{"首领", SweepBoss, sweepBossOfFirstChapter()},
                                              {"名门", EnterNobleHouse, Body().u16(1).u16(1).u16(0)},
                                              {"激流", SweepDungeon, Body().u16(1)},
                                              {"进化缺少的材料可用元宝补齐", Evolve, Body().u8(0).u64(1)},
                                              {"关卡扫荡即刻完成", StartSweep, Body().u16(kMission).u16(kBattles)},
                                              {"礼包", BuyVipPackage, Body().u8(static_cast<uint8_t>(level))}};

    for (size_t column = peer::VipLevelColumn::Lines; column < peer::VipLevelColumn::LinesEnd; column += 2) {
      const std::string& line = vip.text(column);
      if (line == "0") continue;
      SCOPED_TRACE("VIP" + std::to_string(level) + ": " + line);

      const auto limit =
          std::ranges::find_if(limited, [&](const Privilege& privilege) { return line.starts_with(privilege.text); });
      if (limit != limited.end()) {
        const int timesPerDay = std::atoi(line.c_str() + std::strlen(limit->text));
        EXPECT_GT(timesPerDay, 0);
        for (int times = 0; times <= timesPerDay; ++times) {
          // The request for a boss attempt contains the number of those that the player has bought today.
          const bool containsTimes = limit->id == BuyBossAttempt;
          const Body body = containsTimes ? Body().u8(static_cast<uint8_t>(times)) : limit->request;
          const bool isTooOften = times == timesPerDay;
          EXPECT_EQ(isRefused(limit->id, body), isTooOften) << "after " << times << " times";
        }
        continue;
      }

      bool isKnown = false;
      for (const Privilege& privilege : unlimited) {
        if (line.find(privilege.text) == std::string::npos) continue;
        isKnown = true;
        EXPECT_FALSE(isRefused(privilege.id, privilege.request)) << privilege.text;
        if (privilege.id != StartSweep) continue;
        request(BattleReport);  // ends the sweep
        EXPECT_EQ(kBattlesInReport.in(received(BattleReport)), kBattles) << "The sweep must take no time.";
      }
      EXPECT_TRUE(isKnown) << "This test doesn't know the privilege.";
    }
  }
}

TEST_F(GameRules, FirstVipDayBeginsWithTheRecharge) {
  play(R"({"level": 40, "highestChapter": 3, "bossAttempts": 1, "welfare": {"since": )" + dayNumber(30) + "}}");
  constexpr Field<uint32_t> kDay{0};
  payOrder(orderRecharge(6480));
  EXPECT_EQ(kDay.in(game_->expect(DayOfFirstVipWeek)), 1u);
}

// --- Heroes ---

TEST_F(GameRules, FirstDrawsOfADayAreCheaper) {
  enum Draw : uint32_t { One = 2, Ten = 3 };
  struct Purchase {
    Draw draw;
    uint32_t price;
  };
  constexpr Purchase kFirstOne{One, 0}, kFirstTen{Ten, 2016}, kFurtherOne{One, 280}, kFurtherTen{Ten, 2520};
  for (const auto& purchases : {std::array{kFirstOne, kFirstTen, kFurtherOne, kFurtherTen},
                                std::array{kFirstTen, kFirstOne, kFurtherOne, kFurtherTen}}) {
    uint32_t ingots = 9000;
    play(R"({"level": 40, "ingots": 9000, "recruits": {"nextFree": 0, "nextCheapTen": 0}})");
    for (const auto& [draw, price] : purchases) {
      request(Recruit, Body().u32(draw));
      ingots -= price;
      const std::string& money = received(Balances);
      const bool wasAnythingPaid = !money.empty();
      if (wasAnythingPaid) {
        EXPECT_EQ(kIngots.in(money), ingots) << "kind of draw: " << draw;
      }
    }
  }
}

TEST_F(GameRules, AttributeTrainingStopsAtTheHighestValues) {
  constexpr size_t kTrainings = 10, kFirstTraining = 2, kTrainingSize = 17;
  constexpr Field<int16_t> kChangeOfFirstAttribute{8};
  play(R"({"vip": 8, "ingots": 90000, "heroes": [{"uid": 1, "id": 1, "position": 0},
      {"uid": 2, "id": 10, "position": 1, "attributes": [65530, 65535, 65535, 65535]}]})");
  constexpr uint64_t kPartner = 2;
  constexpr uint8_t kBestMode = 4;
  const Body tenTrainings = Body().u64(kPartner).u8(kBestMode).u8(kTrainings).zeros(3);
  EXPECT_THAT(request(TrainHero, tenTrainings), EndsWithMessage(TrainHero));
  int sum = 0;
  for (size_t i = 0; i < kTrainings; ++i) {
    sum += kChangeOfFirstAttribute.in(received(TrainHero), kFirstTraining + kTrainingSize * i);
  }
  EXPECT_EQ(sum, 65535 - 65530) << "The first attribute can rise only to the highest value.";
  EXPECT_TRUE(isRefused(TrainHero, tenTrainings)) << "The player must not pay for a training without an effect.";
}

TEST_F(GameRules, OpeningAMeridianCompletesTheDailyTask) {
  play(R"({"level": 60, "items": [{"uid": 7, "id": 6010, "count": 10}], "acupoints": {"next": 11}})");
  EXPECT_TRUE(isRefused(ClaimDailyTask, dailyTask(DailyAction::Meridian)));
  constexpr uint16_t kNextAcupoint = 11, kMaterialCount = 10;
  constexpr uint64_t kMaterials = 7;  // uid
  const Body nextMeridian = Body().u16(kNextAcupoint).u16(1).u64(kMaterials).u16(kMaterialCount);
  EXPECT_THAT(request(OpenMeridian, nextMeridian), Contains(OpenMeridian));
  EXPECT_THAT(request(ClaimDailyTask, dailyTask(DailyAction::Meridian)), EndsWithMessage(ClaimDailyTask));
}

// --- Items and skills ---

TEST_F(GameRules, LargePilesAreSentAsTheHighestNumber) {
  constexpr Field<uint16_t> kStonesLeft{93};
  constexpr uint64_t kSword = 201, kStones = 9, kCrystals = 10;  // uids
  play(R"({"level": 59, "equipment": [{"uid": 201, "id": 104}],
      "items": [{"uid": 9, "id": 502, "count": 65616}, {"uid": 10, "id": 503, "count": 8}]})");
  const Body twoMaterials = Body().u8(2).u64(kSword).u64(kStones).u16(80).u64(kCrystals).u16(8);
  EXPECT_THAT(request(RankUp, twoMaterials), EndsWithMessage(RankUp));
  EXPECT_EQ(kStonesLeft.in(received(RankUp)), 65535) << "65536 stones are left, which doesn't fit into the field.";
}

TEST_F(GameRules, LegendarySkillBooksFuseIntoPoints) {
  constexpr Field<uint16_t> kPoints{11};
  constexpr uint64_t kBooks = 9, kChests = 10;  // uids
  play(R"({"skillPoints": 0, "items": [{"uid": 9, "id": 812, "count": 5}, {"uid": 10, "id": 601, "count": 5}]})");
  const Body fiveBooks = Body().u64(kBooks).u64(kBooks).u64(kBooks).u64(kBooks).u64(kBooks);
  EXPECT_THAT(request(FuseBooks, fiveBooks), EndsWithMessage(FuseBooks));
  EXPECT_EQ(kPoints.in(received(FuseBooks)), 125);
  EXPECT_TRUE(isRefused(FuseBooks, Body().u64(kChests).zeros(32))) << "A chest is no skill book.";
}

TEST_F(GameRules, PaidDrawAlwaysChangesTheReincarnationProperty) {
  constexpr Field<uint8_t> kFirstProperty{1};
  play(R"({"level": 50, "ingots": 90000})");
  uint8_t formerProperty = 0;
  for (int i = 0; i < 30; ++i) {
    request(DrawProperty, Body().u8(0));
    const uint8_t property = kFirstProperty.in(received(ReincarnationState));
    EXPECT_NE(property, formerProperty);
    formerProperty = property;
  }
}

TEST_F(GameRules, SpiritPillIsRefusedAfterTheLastRebirth) {
  play(R"({"level": 50, "items": [{"uid": 9, "id": 10710, "count": 5}],
           "cultivation": {"rebirths": 3, "spiritLevel": 20, "spiritExperience": 0}})");
  EXPECT_TRUE(isRefused(UseItem, useItems(9, 1)));
}

TEST_F(GameRules, MoreReincarnationStagesBringAGreaterReward) {
  const auto rewardFor = [&](const std::string& stagesWon, MessageId newBeginning) {
    constexpr Field<uint32_t> kRewardCount{4};
    play(R"({"level": 50, "items": [{"id": 507, "count": 9}],
        "cultivation": {"resets": 0, "rebirths": 0, "spiritLevel": 5, "stagesWon": )" +
         stagesWon + "}}");
    bodies_.clear();
    request(newBeginning);
    return kRewardCount.in(received(ResetStages));  // also has the reward after a rebirth
  };
  uint32_t rewardForFewerStages = 0;
  for (const char* stages : {"4", "8", "12"}) {
    const uint32_t reward = rewardFor(stages, ResetStages);
    EXPECT_EQ(rewardFor(stages, Reincarnate), reward) << "A reset and a rebirth must bring the same reward.";
    EXPECT_GT(reward, rewardForFewerStages) << stages << " stages";
    rewardForFewerStages = reward;
  }
}

TEST_F(GameRules, EquipmentFromGiftsHasRandomProperties) {
  constexpr size_t kStats = 4;
  play(R"({"recharged": 60, "equipment": []})");
  // The reply to the claim has no room for the properties, so the piece follows in another message.
  ASSERT_THAT(request(ClaimFirstGift), ElementsAre(ClaimFirstGift, Bag));
  const std::string& bag = received(Bag);
  ASSERT_EQ(kPieceCount.in(bag), 1);
  for (size_t i = 0; i < kStats; ++i) {
    EXPECT_GT(kFirstStat.in(bag, kBagHeadSize + sizeof(int32_t) * i), 0);
  }
}

// --- Tasks ---

TEST_F(GameRules, EachOpenChapterHasAGift) {
  constexpr uint8_t kOpenChapter = 11;  // kind of main task
  const auto taskOf = [](uint16_t chapter) { return Body().u8(kOpenChapter).u16(chapter); };
  play(R"({"level": 70, "highestChapter": 7})");
  for (uint16_t chapter = 1; chapter <= 7; ++chapter) {
    EXPECT_THAT(request(ClaimMainTask, taskOf(chapter)), Contains(ClaimMainTask)) << chapter;
  }
  EXPECT_TRUE(isRefused(ClaimMainTask, taskOf(8))) << "The player hasn't opened this chapter.";
}

TEST_F(GameRules, DailyTaskCountsEachSmeltedPiece) {
  play(R"({"equipment": [{"uid": 11, "id": 101}, {"uid": 12, "id": 101}, {"uid": 13, "id": 101}, {"uid": 14, "id": 101},
      {"uid": 15, "id": 101}]})");
  request(Smelt, Body().u8(5).u64(11).u64(12).u64(13).u64(14).u64(15));
  EXPECT_THAT(request(ClaimDailyTask, dailyTask(DailyAction::Smelting)), Contains(ClaimDailyTask))
      << "Five pieces in one request must count as five.";
}

TEST_F(GameRules, DailyTaskCountsDefeatsInTheNobleHouses) {
  play(R"({"level": 30})");
  request(EnterNobleHouse, Body().u16(1).u16(0).u16(0));
  EXPECT_THAT(request(ClaimDailyTask, dailyTask(DailyAction::NobleHouse)), Contains(ClaimDailyTask));
}

TEST_F(GameRules, MainTaskIsReportedAsSoonAsItIsReached) {
  constexpr uint8_t kPartnersInLineup = 3;  // kind of main task
  play(R"({"level": 20, "heroes": [{"uid": 1, "id": 1, "position": 0}, {"uid": 2, "id": 10}]})");
  request(MoveInLineup, Body().i16(-1).i16(1).u64(2));
  EXPECT_EQ(at<uint8_t>(received(TaskReached), 0), kPartnersInLineup);
}

// --- Chests, the forge and the furnace ---

TEST_F(GameRules, EachChestNeedsAKey) {
  play(R"({"items": [{"uid": 9, "id": 601, "count": 3}, {"uid": 10, "id": 602, "count": 1}]})");
  request(UseItem, useItems(9, 3));
  EXPECT_EQ(kItemsLeft.in(received(UseItem)), 2) << "The player has only one key.";
  EXPECT_EQ(kFirstGainedCount.in(received(UseItem)), 1);
  EXPECT_EQ(refusalOf(UseItem, useItems(9, 2)), TooFewItems);
}

TEST_F(GameRules, TravelBagContainsMedicineSilverAndShoes) {
  constexpr uint16_t kMedicine = 501, kShoes = 1001;  // ids
  play(R"({"items": [{"uid": 9, "id": 605, "count": 1}], "equipment": []})");
  EXPECT_THAT(request(UseItem, useItems(9, 1)), ElementsAre(Gains, Balances, UseItem))
      << "Clients show all gains when they receive the last message.";
  EXPECT_EQ(kFirstGainedItem.in(received(UseItem)), kMedicine);
  EXPECT_EQ(kFirstGainedCount.in(received(UseItem)), 3);
  constexpr size_t kCountSize = 2, kGainedItemSize = 15;
  const std::string& gains = received(Gains);
  const size_t pieces = kCountSize + kGainedItemSize * at<uint16_t>(gains, 0);
  EXPECT_EQ(at<uint16_t>(gains, pieces), 1);
  EXPECT_EQ(at<uint16_t>(gains, pieces + kCountSize), kShoes);

  play(R"({"items": [{"uid": 9, "id": 605, "count": 1}], "equipment": [)" + fullBag() + "]}");
  EXPECT_EQ(refusalOf(UseItem, useItems(9, 1)), BagFull);
}

TEST_F(GameRules, ForgeMakesTheOfferedDivinePiece) {
  const auto firstOfferAtLevel = [](uint8_t level) { return Body().u8(1).u8(level).u16(0); };
  play(R"({"level": 60, "race": 1, "forgePoints": 5000, "smeltingPoints": 5000, "equipment": []})");
  EXPECT_TRUE(isRefused(ForgeDivine, firstOfferAtLevel(59))) << "The offer was another one at this level.";
  EXPECT_THAT(request(ForgeDivine, firstOfferAtLevel(60)), ElementsAre(Balances, ForgeDivine, Bag));
  const std::string& bag = received(Bag);
  constexpr Field<uint64_t> kForgedUid{4};
  EXPECT_EQ(kUid.in(bag, kBagHeadSize), kForgedUid.in(received(ForgeDivine)));
  const peer::Tables tables(kContentFolder);
  const Row& forged = tables["EquipBaseData"][kPieceId.in(bag, kBagHeadSize)];
  EXPECT_EQ(kFirstDivine.in(bag, kBagHeadSize), forged.number(peer::EquipmentColumn::Divine));
  EXPECT_EQ(kSecondDivine.in(bag, kBagHeadSize), forged.number(peer::EquipmentColumn::Divine + 1));
}

TEST_F(GameRules, ForgedPieceHasTheOfferedProperties) {
  constexpr size_t kStatsSize = 16, kStatsInOffer = 10, kStatsOfPiece = 14;
  play(R"({"smeltingPoints": 5000, "equipment": [], "forge": {"kind": 2, "id": 104, "stats": [7, 0, 3, 1]}})");
  request(ViewForge);
  const std::string offeredStats = received(ViewForge).substr(kStatsInOffer, kStatsSize);
  EXPECT_EQ(at<int32_t>(offeredStats, 0), 7);
  request(UseForge, Body().u8(1).u8(1));
  EXPECT_EQ(received(UseForge).substr(kStatsOfPiece, kStatsSize), offeredStats);
}

TEST_F(GameRules, SmeltingBringsHalfAsMuchMoreFromVipLevelFive) {
  const auto pointsAtVipLevel = [&](const char* level) {
    constexpr Field<uint16_t> kPoints{9};
    play(R"({"equipment": [{"uid": 11, "id": 104}], "vip": )" + std::string(level) + "}");
    request(Smelt, Body().u8(1).u64(11));
    return kPoints.in(received(Smelt));
  };
  const int usualPoints = pointsAtVipLevel("4");
  EXPECT_EQ(pointsAtVipLevel("5"), usualPoints * 3 / 2);
}

// --- Events and the wealth god ---

TEST_F(GameRules, UnclaimedEventRewardsComeByMail) {
  constexpr uint8_t kMail = 16;  // main id
  play(R"({"level": 40, "events": {"score": 5000, "scoreClaimed": 3, "claimed": [[107, 0]]},
      "cards": {"month": {"days": 30}}, "ledger": {"rechargedToday": 100, "recharged": 30, "largestRecharge": 30}})");
  restart({"--clock", std::to_string(8 * kSecondsPerDay)});
  std::string mails;
  game_->send(Heartbeat);
  for (const peer::Packet& packet : game_->receiveUntil(Heartbeat)) {
    if (packet.main == kMail) mails += packet.body;
  }
  for (const char* title : {"寻宝排名奖励", "江湖寻宝奖励", "累计充值奖励", "单笔充值奖励", "每日充值奖励",
                            "月卡豪礼奖励", "等级竞赛奖励"}) {
    EXPECT_THAT(mails, testing::HasSubstr(title));
  }

  constexpr Field<uint32_t> kScore{5};
  constexpr Field<uint16_t> kClaimedRewards{9};
  request(TreasureHunt);
  EXPECT_EQ(kScore.in(received(TreasureHunt)), 0u) << "A new treasure hunt begins.";
  EXPECT_EQ(kClaimedRewards.in(received(TreasureHunt)), 0);
}

TEST_F(GameRules, HigherWealthGodRaisesTheLeadHerosAttributes) {
  play(R"({"silver": 100000, "wealthGod": {"beaten": true}, "items": [{"id": 502, "count": 50}]})");
  request(RaiseWealthGod);
  const float strength = propertyIn(received(HeroProperties), Properties::Strength);
  const peer::Tables tables(kContentFolder);
  restart();
  EXPECT_EQ(propertyIn(game_->expect(HeroProperties), Properties::Strength), strength)
      << "The player must keep the strength after a restart.";
  EXPECT_GE(strength, tables["Goldgod"][2].number(peer::WealthGodColumn::Properties));
}

// --- Properties that clients receive ---

TEST_F(GameRules, PropertiesOfARecruitedHeroAreSent) {
  constexpr uint32_t kForSilver = 1;
  play(R"({"silver": 100000})");
  EXPECT_THAT(request(Recruit, Body().u32(kForSilver)), EndsWithMessage(HeroProperties));
  EXPECT_GT(propertyIn(received(HeroProperties), Properties::HighAttack), 0);
}

TEST_F(GameRules, PropertiesOfHeroesFoundWhileAwayAreSent) {
  startWithRole(R"({"level": 30, "lastBattle": 1, "highestChapter": 2, "chapter": 2,
      "chapters": [[2, {"fights": 10, "wins": 10}]]})",
                kSecondsBetweenBattles);
  Client game = enterWithPreparedRole();
  game.send(Heartbeat);
  std::set<uint64_t> foundHeroes, heroesWithProperties;  // uids
  for (const peer::Packet& packet : game.receiveUntil(Heartbeat)) {
    const MessageId id{packet.main, packet.sub};
    if (id == HeroProperties) heroesWithProperties.insert(at<uint64_t>(packet.body, 0));
    if (id != Gains) continue;

    // The heroes come after the lists of items, equipment and skills.
    constexpr size_t kCountSize = 2, kGainedItemSize = 15, kGainedPieceSize = 35, kGainedSkillSize = 15;
    constexpr size_t kGainedHeroSize = 23;
    constexpr Field<uint64_t> kHeroUid{7};
    size_t offset = 0;
    for (const size_t recordSize : {kGainedItemSize, kGainedPieceSize, kGainedSkillSize}) {
      offset += kCountSize + recordSize * at<uint16_t>(packet.body, offset);
    }
    const auto heroes = at<uint16_t>(packet.body, offset);
    for (size_t i = 0; i < heroes; ++i) {
      foundHeroes.insert(kHeroUid.in(packet.body, offset + kCountSize + kGainedHeroSize * i));
    }
  }
  EXPECT_FALSE(foundHeroes.empty());
  EXPECT_TRUE(std::ranges::includes(heroesWithProperties, foundHeroes));
}

TEST_F(GameRules, ActiveDivineAttributesAreSentAtLogin) {
  std::string pieces = R"({"uid": 11, "id": 104, "wearer": 1, "enhancement": 5, "divine": [1, 0]})";
  for (int kind = 2; kind <= 10; ++kind) {
    pieces += R"(, {"wearer": 1, "enhancement": 5, "id": )" + std::to_string(100 * kind + 4) + "}";
  }
  startWithRole(R"({"level": 40, "items": [], "heroes": [{"uid": 1, "id": 1, "position": 0}], "equipment": [)" +
                pieces + "]}");
  EXPECT_GT(kActiveDivine.in(enterWithPreparedRole().expect(Bag), kBagHeadSize), 0);
}

// --- Guilds ---

TEST_F(GameRules, GuildBossCanBeResetOnlyAfterAnAttack) {
  const Body firstChapter = Body().u32(1);
  play(R"({"level": 40, "world": {"guilds": {"founded": 1, "next": 9000000000000, "all": [
      {"id": 101, "fund": 100000, "members": [{"id": 1001, "post": 2}]}]}}})");
  EXPECT_TRUE(isRefused(ResetGuildBoss, firstChapter)) << "The guild must not pay for a boss who has all his life.";
  request(AttackGuildBoss, firstChapter);
  EXPECT_FALSE(isRefused(ResetGuildBoss, firstChapter));
}

TEST_F(GameRules, GuildsOfBotsHaveTheHighestPossibleCamp) {
  constexpr Field<uint8_t> kGuildLevel{157};
  play(R"({"level": 40})");
  const peer::Tables tables(kContentFolder);
  for (uint32_t id = 101; id <= 106; ++id) {
    request(FindGuild, Body().u32(id));
    const int guildLevel = kGuildLevel.in(received(FindGuild));
    const auto possibleCamps = std::ranges::count_if(tables["SociatyConvoy"], [&](const Row& camp) {
      return camp.number(peer::BuildingColumn::GuildLevel) <= guildLevel;
    });
    EXPECT_EQ(kCampOfGuild.in(received(FindGuild)), possibleCamps) << "guild of level " << guildLevel;
  }
}

TEST_F(GameRules, GuildsRequireCombatPowerOfTheLeadHeroAlone) {
  const std::string leadHero = R"({"uid": 1, "id": 1, "position": 0})";
  play(R"({"level": 40, "heroes": [)" + leadHero + "]}");
  const int power = kCombatPower.in(showPlayer(kPreparedRoleId));
  for (const int missingPower : {1, 0}) {
    play(R"({"level": 40, "heroes": [)" + leadHero + R"(, {"uid": 2, "id": 15, "position": 1}], "world": {"guilds":
        {"founded": 1, "next": 1, "all": [{"id": 101, "members": [{"id": 12, "post": 2}], "leastPower": )" +
         std::to_string(power + missingPower) + "}]}}}");
    EXPECT_EQ(isRefused(JoinGuild, Body().u32(101)), missingPower > 0) << "missing combat power: " << missingPower;
  }
}

TEST_F(GameRules, BotsJoinGuildsAndBuildCamps) {
  constexpr uint32_t kOtherGuild = 102;
  play(R"({"level": 40, "world": {"guilds": {"founded": 2, "next": 1, "all": [
      {"id": 101, "name": "听潮阁", "level": 2, "fund": 1000, "members": [{"id": 1001, "post": 2}]},
      {"id": 102, "name": "夜雨楼", "level": 2, "fund": 1000, "members": [{"id": 12, "post": 2}, {"id": 13}]}]}}})");
  request(ListMembers);
  EXPECT_EQ(at<uint32_t>(received(ListMembers), 0), 2u) << "A bot must have joined the player's guild.";
  request(FindGuild, Body().u32(kOtherGuild));
  EXPECT_EQ(kCampOfGuild.in(received(FindGuild)), 1) << "The leader of the other guild must have built a camp.";

  const Body firstCamp = Body().u8(0);
  EXPECT_THAT(request(BuildCamp, firstCamp), ElementsAre(GuildUpdate, BuildCamp));
  EXPECT_EQ(refusalOf(BuildCamp, firstCamp), FundJustUsed)
      << "The request shows that the client doesn't know the new camp yet.";
  constexpr uint64_t kUnknownHero = 0;
  EXPECT_TRUE(isRefused(LearnTradeSkill, Body().u64(kUnknownHero).u8(1)));
}

TEST_F(GameRules, RobbersHaveAboutThePlayersLevel) {
  constexpr uint32_t kEscort = 5002;  // escorts with odd ids aren't robbed
  play(R"({"level": 40, "world": {
    "guilds": {"founded": 1, "next": 9000000000000, "all": [{"id": 101, "members": [{"id": 1001, "post": 2}]}]},
    "escorts": {"sent": 2, "all": [{"id": 5002, "map": 1, "start": 1, "members": [
      {"role": 1001, "hero": 10}, {}, {}, {}, {}]}]}}})");
  // The report contains the robber's name, his role id and 1 for a successful robbery, separated by "#".
  request(EscortReport, Body().u32(kEscort));
  const std::string& report = received(EscortReport);
  const size_t endOfId = report.find("#1#");
  ASSERT_NE(endOfId, std::string::npos) << "A bot must have robbed the player's escort.";
  const size_t beginOfId = report.rfind('#', endOfId - 1) + 1;
  const auto robberId = static_cast<uint32_t>(std::stoul(report.substr(beginOfId, endOfId - beginOfId)));
  EXPECT_NEAR(kLevel.in(showPlayer(robberId)), 40, 5);
}

// --- Rebirths, the season, the world boss and the arena ---

// The text of a rebirth has the sums of the bonuses from this rebirth and all earlier ones.
TEST_F(GameRules, RebirthsHaveTheBonusesOfTheirTexts) {
  const auto playerAfterRebirths = [&](int rebirths) {
    play(R"({"level": 60, "heroes": [{"uid": 1, "id": 1, "position": 0}], "equipment": [{"uid": 11, "id": 105,
        "wearer": 1}, {"uid": 12, "id": 405, "wearer": 1}], "cultivation": {"rebirths": )" +
         std::to_string(rebirths) + "}}");
    return showPlayer(kPreparedRoleId);
  };
  const std::string usual = playerAfterRebirths(0);
  EXPECT_NEAR(shownProperty(usual, Properties::AvoidedDamage), 0, 0.001);

  const peer::Tables tables(kContentFolder);
  for (const Row& rebirth : tables["ReincarnationSpirit"]) {
    const std::string& text = rebirth.text(peer::RebirthColumn::Description);
    SCOPED_TRACE(text);
    int lifePercent = 0, attackPercent = 0, avoidedDamagePercent = 0;
    std::sscanf(text.c_str(), "生命+%d%%　伤害+%d%%　减伤%d%%", &lifePercent, &attackPercent, &avoidedDamagePercent);
    const std::string player = playerAfterRebirths(rebirth.number(peer::RebirthColumn::Id));
    const auto expectIncrease = [&](size_t property, int percent) {
      const float usualValue = shownProperty(usual, property);
      const float expectedValue = usualValue * static_cast<float>(100 + percent) / 100;
      EXPECT_NEAR(shownProperty(player, property), expectedValue, usualValue / 100) << "property " << property;
    };
    expectIncrease(Properties::Life, lifePercent);
    expectIncrease(Properties::LowAttack, attackPercent);
    expectIncrease(Properties::HighAttack, attackPercent);
    EXPECT_NEAR(shownProperty(player, Properties::AvoidedDamage), static_cast<float>(avoidedDamagePercent) / 100,
                0.001);
  }
}

TEST_F(GameRules, NewSeasonBeginsAfterAWeek) {
  constexpr Field<uint8_t> kIsOpen{0}, kHasJoined{1};
  constexpr Field<uint32_t> kPoints{4}, kScore{16}, kDays{30};
  play(R"({"level": 30, "season": {"joined": true, "score": 90, "points": 40}})");
  struct Case {
    int daysLater;
    bool isOpen, hasJoined;
    uint32_t score;
    // Days since the beginning of the season, or until the next season if this one is closed.
    uint32_t days;
  };
  for (const Case& c : {Case{0, true, true, 90, 0}, Case{5, true, true, 90, 5}, Case{6, false, true, 90, 1},
                        Case{7, true, false, 0, 0}}) {
    SCOPED_TRACE(std::to_string(c.daysLater) + " days later");
    restart({"--clock", std::to_string(c.daysLater * kSecondsPerDay)});
    request(SeasonState);
    const std::string& season = received(SeasonState);
    EXPECT_EQ(kIsOpen.in(season), c.isOpen);
    EXPECT_EQ(kHasJoined.in(season), c.hasJoined);
    EXPECT_EQ(kPoints.in(season), 40u) << "The player keeps his points.";
    EXPECT_EQ(kScore.in(season), c.score);
    EXPECT_EQ(kDays.in(season), c.days);
  }
}

TEST_F(GameRules, WorldBossPaysForDamageAndReturnsAtFixedTimes) {
  constexpr Field<uint32_t> kDamage{0}, kPoints{4}, kSecondsUntilBoss{4};
  constexpr int kHealthy = 8000000, kNearlyBeaten = 1, kHalfAnHour = 1800;
  const auto attack = [&](int playerLevel, int inspirations, int lifeOfBoss) {
    play(R"({"level": )" + std::to_string(playerLevel) +
         R"(, "bossFighter": {"ready": 0, "number": 3, "inspirations": )" + std::to_string(inspirations) +
         R"(}, "heroes": [
        {"uid": 1, "id": 1, "position": 0}, {"uid": 2, "id": 13, "position": 1}, {"uid": 3, "id": 14, "position": 2},
        {"uid": 4, "id": 15, "position": 3}], "world": {"worldBoss": {"number": 3, "life": )" +
         std::to_string(lifeOfBoss) + "}}}");
    request(AttackWorldBoss, Body().zeros(6));
    return received(AttackWorldBoss);
  };
  const std::string weak = attack(35, 0, kHealthy);
  const std::string strong = attack(100, 0, kHealthy);
  const std::string inspired = attack(100, 10, kHealthy);
  EXPECT_GT(kDamage.in(weak), 0u);
  EXPECT_GT(kPoints.in(weak), 0u);
  EXPECT_GT(kDamage.in(strong), kDamage.in(weak)) << "A higher level must raise the damage.";
  EXPECT_GT(kPoints.in(strong), kPoints.in(weak)) << "More damage must bring more points.";
  EXPECT_GT(kDamage.in(inspired), kDamage.in(strong)) << "Inspirations must raise the damage.";
  EXPECT_GT(kPoints.in(inspired), kPoints.in(strong)) << "More damage must bring more points.";

  attack(100, 0, kNearlyBeaten);
  request(WorldBossState);
  const int64_t arrival = localTime() + kSecondsUntilBoss.in(received(WorldBossState));
  const int64_t secondsAfterHalfHour = arrival % kHalfAnHour;
  EXPECT_LE(std::min(secondsAfterHalfHour, kHalfAnHour - secondsAfterHalfHour), 2)
      << "After a victory, the next boss must come at a full or a half hour.";
}

TEST_F(GameRules, SomeWeaponsAreForOneCharacterClass) {
  play(R"({"level": 40, "race": 1, "heroes": [{"uid": 1, "id": 1, "position": 0}],
      "equipment": [{"uid": 113, "id": 113}, {"uid": 123, "id": 123}, {"uid": 133, "id": 133}]})");
  const auto putOnWeapon = [](uint64_t uid) { return Body().u16(1).u16(1).u64(1).u64(uid); };
  EXPECT_TRUE(isRefused(PutOnOrTakeOff, putOnWeapon(123)));
  EXPECT_TRUE(isRefused(PutOnOrTakeOff, putOnWeapon(133)));
  EXPECT_THAT(request(PutOnOrTakeOff, putOnWeapon(113)), ElementsAre(HeroProperties, PutOnOrTakeOff));
}

TEST_F(GameRules, BestPlayersHaveBeenReborn) {
  constexpr size_t kFirstPlayer = 3;
  constexpr Field<uint8_t> kRankedReincarnation{701};
  play(R"({"level": 40})");
  request(BestPlayers);
  EXPECT_GT(kRankedReincarnation.in(received(BestPlayers), kFirstPlayer), 0);
  EXPECT_GT(kReincarnationLevel.in(showPlayer(1)), 0);
}

// The game announces the arena when the player reaches a certain level, but it requires a certain combat power.
TEST_F(GameRules, PlayersAreStrongEnoughForTheArenaWhenItIsAnnounced) {
  constexpr int kRequiredPower = 1000;
  const peer::Tables tables(kContentFolder);
  enum Column : size_t { Level = 0, Title = 2 };
  const Row& arena =
      *std::ranges::find_if(tables["OpenNewFunction"], [](const Row& row) { return row.text(Title) == "论剑"; });

  // Equipment that the first battles bring.
  std::string pieces;
  for (const char* id : {"101", "301", "401", "501", "601", "1001"}) {
    pieces += std::string(pieces.empty() ? "" : ", ") + R"({"wearer": 1, "stats": [3, 3, 3, 3], "id": )" + id + "}";
  }
  for (const char* characterClass : {"1", "2", "3"}) {
    play(R"({"level": )" + arena.text(Level) + R"(, "equipment": [)" + pieces +
         R"(], "heroes": [{"uid": 1, "position": 0, "id": )" + characterClass + "}]}");
    EXPECT_GE(kCombatPower.in(showPlayer(kPreparedRoleId)), kRequiredPower) << "character class " << characterClass;
  }
}

// --- The texts and tables of the content ---

TEST(Content, BetterDodgingSkillsAvoidMoreAttacks) {
  constexpr int kSword = 100, kDodging = 107, kBetterDodging = 160;  // ids of skills
  constexpr int kLevel = 40;
  const peer::Tables tables(kContentFolder);
  peer::Random random(1);
  const auto avoidedAttacksWith = [&](int skill) {
    int avoidedAttacks = 0;
    for (int i = 0; i < 300; ++i) {
      Properties hero = peer::heroProperties(tables["HeroBaseData"][1], kLevel);
      peer::addAttributeEffects(hero, tables["HeroBaseData"][1]);
      std::vector<peer::Fighter> heroes{{0, 1, kLevel, hero, {skill}}};
      std::vector<peer::Fighter> monsters{{8, 1001, kLevel, hero, {}}};
      for (const auto& round : peer::fight(heroes, monsters, tables, random).rounds) {
        for (const auto& action : round) {
          avoidedAttacks += static_cast<int>(std::ranges::count_if(action.targets, [](const auto& target) {
            return target.slot == 0 && target.flags == peer::FightRecord::Target::Missed;
          }));
        }
      }
    }
    return avoidedAttacks;
  };
  EXPECT_GT(avoidedAttacksWith(kDodging), avoidedAttacksWith(kSword) * 11 / 10);
  EXPECT_GT(avoidedAttacksWith(kBetterDodging), avoidedAttacksWith(kDodging) * 11 / 10);
}

TEST(Content, GoodSkillBooksTeachBetterSkillsThanHeroesLearnThemselves) {
  constexpr int kSkillBook = 7;  // type of items
  const peer::Tables tables(kContentFolder);
  const peer::Table& skills = tables["SkillBaseData"];
  for (const Row& book : tables["ItemBaseData"]) {
    if (book.number(peer::ItemColumn::Type) != kSkillBook || book.number(peer::ItemColumn::Quality) < 2) continue;
    const Row& taught = skills[book.number(peer::ItemColumn::Content)];
    // Returns whether the lead hero of the book's character class learns a lower level of the same skill.
    const auto isImproved = [&](const Row& learnt) {
      const Row& known = skills[learnt.number(peer::HeroSkillColumn::Skill)];
      return learnt.number(peer::HeroSkillColumn::Hero) == book.number(peer::ItemColumn::Race) &&
             known.number(peer::SkillColumn::Family) == taught.number(peer::SkillColumn::Family) &&
             known.number(peer::SkillColumn::Level) < taught.number(peer::SkillColumn::Level);
    };
    EXPECT_TRUE(std::ranges::any_of(tables["HeroskillBasedata"], isImproved)) << book.text(peer::ItemColumn::Name);
  }
}

// Returns the things that a row of DesignDrop contains.
std::vector<peer::Thing> thingsInDrop(const Row& drops) {
  using namespace peer::DropColumn;
  return peer::thingsAt(drops, Drops, (End - Drops) / DropWidth, DropWidth);
}

TEST(Content, DivinePiecesComeOnlyFromTheForge) {
  const peer::Tables tables(kContentFolder);
  const peer::Table& pieces = tables["EquipBaseData"];
  for (const Row& offers : tables["SpecialbuildBaseData"]) {
    constexpr size_t kOfferWidth = 3, kTenthOffer = peer::DivineForgeColumn::Piece + 9 * kOfferWidth;
    const int playerLevel = offers.number(peer::DivineForgeColumn::Level);
    EXPECT_TRUE(playerLevel < 100 || offers.number(kTenthOffer))
        << "At the highest levels, the forge must offer a piece of each of the ten kinds.";
    for (size_t column = peer::DivineForgeColumn::Piece; column < peer::DivineForgeColumn::End; column += kOfferWidth) {
      if (offers.number(column) == 0) break;
      const Row& piece = pieces[offers.number(column)];
      EXPECT_GT(piece.number(peer::EquipmentColumn::Divine), 0);
      EXPECT_LE(piece.number(peer::EquipmentColumn::LevelLimit), playerLevel + 10)
          << "The player must be able to wear it.";
    }
  }
  for (const Row& drops : tables["DesignDrop"]) {
    for (const peer::Thing& thing : thingsInDrop(drops)) {
      if (thing.kind != peer::Thing::Equipment) continue;
      EXPECT_EQ(pieces[thing.id].number(peer::EquipmentColumn::Divine), 0)
          << "row " << drops.number(peer::DropColumn::Id);
    }
  }
}

TEST(Content, EveryDivinePieceBringsExperienceAsFood) {
  const peer::Tables tables(kContentFolder);
  for (const Row& stage : tables["ArtifactBasedata"]) {
    EXPECT_GT(stage.number(peer::ArtifactColumn::TotalExperience), 0);
  }
}

TEST(Content, NumbersInTextsAreThoseOfTheTables) {
  const peer::Tables tables(kContentFolder);
  // If the text contains `prefix`, the number after it must be the expected one.
  const auto expectNumberAfter = [](const std::string& text, const std::string& prefix, int expected) {
    const size_t place = text.find(prefix);
    if (place == std::string::npos) return;
    EXPECT_EQ(std::atoi(text.c_str() + place + prefix.size()), expected) << text;
  };

  struct VipLimit {
    const char* prefix;
    const char* table;  // has a row for each VIP level
    size_t column;
  };
  for (const Row& vip : tables["VipInfo"]) {
    const int level = vip.number(peer::VipLevelColumn::Level);
    for (size_t column = peer::VipLevelColumn::Lines; column < peer::VipLevelColumn::LinesEnd; column += 2) {
      for (const VipLimit& limit : {VipLimit{"每日快速战斗", "Fastbattlebuyvip", 1},
                                    {"次，", "Fastbattlebuyvip", 2},  // free quick battles
                                    {"每日可摇钱", "Moneytreevip", peer::MoneyTreeVipColumn::Shakes},
                                    {"每日可购买体力", "PlayerPowerVIPPurchaseTimes", 2},
                                    {"每日可购买首领挑战", "Bossbuyvip", 1},
                                    {"每日可换", "VipShopTimes", 1}}) {
        expectNumberAfter(vip.text(column), limit.prefix, tables[limit.table][level].number(limit.column));
      }
    }
  }

  for (const Row& item : tables["ItemBaseData"]) {
    const std::string& description = item.text(peer::ItemColumn::Description);
    const Row& gemState = tables["StateBaseData"][item.number(peer::ItemColumn::GemState)];
    expectNumberAfter(description, "恢复", item.number(peer::ItemColumn::ConsumeValue));
    expectNumberAfter(description, "+", gemState.number(peer::StateColumn::Amount));
  }

  for (const Row& skill : tables["SkillBaseData"]) {
    for (const char* prefix : {"造成", "恢复", "各受"}) {
      expectNumberAfter(skill.text(peer::SkillColumn::Description), prefix, skill.number(peer::SkillColumn::Power));
    }
  }

  for (const Row& stage : tables["Reincarnation"]) {
    const std::string& description = stage.text(peer::ReincarnationStageColumn::SkillDescription);
    const auto isDescribed = [&](const Row& skill) {
      return skill.text(peer::SkillColumn::Name) == stage.text(peer::ReincarnationStageColumn::Skill) &&
             (skill.text(peer::SkillColumn::EffectText) == description ||
              skill.text(peer::SkillColumn::Description) == description);
    };
    EXPECT_TRUE(std::ranges::any_of(tables["SkillBaseData"], isDescribed))
        << stage.text(peer::ReincarnationStageColumn::Name);
  }
}

// The texts of items name their sources. This test checks those sources that tables describe.
TEST(Content, ItemsComeFromTheSourcesInTheirTexts) {
  const peer::Tables tables(kContentFolder);
  std::map<std::string, std::set<int>> itemsBySource;  // item ids
  const auto addItems = [&](const char* source, const std::vector<peer::Thing>& things) {
    for (const peer::Thing& thing : things) {
      if (thing.kind == peer::Thing::Item) itemsBySource[source].insert(thing.id);
    }
  };

  struct Rewards {
    const char* source;
    const char* table;
    size_t firstColumn, things, columnsPerThing;
  };
  for (const Rewards& rewards : {Rewards{"签到", "SignIn", 1, 1, 3},
                                 {"主线任务", "Task", 5, 5, 3},
                                 {"邀请好友", "InviteAward", 5, 4, 3},
                                 {"每日任务", "DataTask", 5, 1, 3},
                                 {"山洞探索", "SkillExplore", 4, 4, 2}}) {
    for (const Row& row : tables[rewards.table]) {
      addItems(rewards.source, peer::thingsAt(row, rewards.firstColumn, rewards.things, rewards.columnsPerThing));
    }
  }

  struct BattlePlace {
    const char* source;
    const char* table;
    size_t firstColumn, missions;
  };
  for (const BattlePlace& place : {BattlePlace{"历练", "StoryBaseData", peer::StoryColumn::Missions, 20},
                                   {"历练", "StoryBaseData", peer::StoryColumn::BossMission, 1},
                                   {"激流", "ldlhBaseData", peer::DungeonColumn::Missions, 20},
                                   {"百花谷", "bhgBaseData", peer::DungeonColumn::Missions, 20}}) {
    for (const Row& row : tables[place.table]) {
      for (const int mission : row.nonZeroNumbers(place.firstColumn, place.missions)) {
        const int drop = tables["MissionBaseData"][mission].number(peer::MissionColumn::Drop);
        addItems(place.source, thingsInDrop(tables["DesignDrop"][drop]));
      }
    }
  }

  for (const Row& row : tables["HeraldryExchange"]) {
    itemsBySource["纹章兑换"].insert(row.number(peer::HeraldryColumn::Item));
  }
  for (const Row& row : tables["Gem"]) {
    itemsBySource["宝石合成"].insert(row.number(peer::GemColumn::Result));
  }

  for (const Row& item : tables["ItemBaseData"]) {
    for (const auto& [source, items] : itemsBySource) {
      const bool isNamed = item.text(peer::ItemColumn::Sources).find(source) != std::string::npos;
      EXPECT_TRUE(!isNamed || items.contains(item.number(peer::ItemColumn::Id)))
          << item.text(peer::ItemColumn::Name) << " doesn't come from " << source;
    }
  }
}

// --- Tables that must fit together ---

using Finds = std::set<std::pair<int, int>>;  // kinds and ids of things

// Returns the things that can drop in a mission.
Finds findsOfMission(const peer::Tables& tables, int mission) {
  Finds finds;
  const Row& drops = tables["DesignDrop"][tables["MissionBaseData"][mission].number(peer::MissionColumn::Drop)];
  for (int i = 0; i < drops.number(peer::DropColumn::Count); ++i) {
    const size_t offset = peer::DropColumn::DropWidth * static_cast<size_t>(i);
    const size_t column = peer::DropColumn::Drops + offset;
    EXPECT_GT(drops.number(peer::DropColumn::Chances + offset), 0) << "row " << drops.number(peer::DropColumn::Id);
    finds.emplace(drops.number(column), drops.number(column + 1));
  }
  return finds;
}

TEST(Content, MissionsDropWhatTheirDungeonOrChapterShows) {
  const peer::Tables tables(kContentFolder);
  for (const char* table : {"ldlhBaseData", "bhgBaseData"}) {
    for (const Row& dungeon : tables[table]) {
      for (const int mission : dungeon.nonZeroNumbers(peer::DungeonColumn::Missions, 20)) {
        const Finds finds = findsOfMission(tables, mission);
        for (size_t column = peer::DungeonColumn::Finds; column < peer::DungeonColumn::Missions; column += 3) {
          EXPECT_TRUE(finds.contains({dungeon.number(column), dungeon.number(column + 1)})) << "mission " << mission;
        }
      }
    }
  }
  for (const Row& chapter : tables["StoryBaseData"]) {
    std::set<int> kindsOfEquipment;
    for (const int mission : chapter.nonZeroNumbers(peer::StoryColumn::Missions, 20)) {
      for (const auto& [kind, id] : findsOfMission(tables, mission)) {
        if (kind != peer::Thing::Equipment) continue;
        kindsOfEquipment.insert(tables["EquipBaseData"][id].number(peer::EquipmentColumn::Type));
      }
    }
    EXPECT_EQ(kindsOfEquipment.size(), 10u) << chapter.text(peer::StoryColumn::Name);
  }
}

TEST(Content, HeroesBreakThroughToTheNextQuality) {
  const peer::Tables tables(kContentFolder);
  const peer::Table& heroes = tables["HeroBaseData"];
  for (const Row& hero : heroes) {
    SCOPED_TRACE(hero.text(peer::HeroColumn::Name));
    const int nextHero = hero.number(peer::HeroColumn::BreakThroughHero);
    const int nextQuality = hero.number(peer::HeroColumn::Quality) + 1;
    EXPECT_TRUE(nextHero || peer::isBreakthroughResult(heroes, hero.number(peer::HeroColumn::Id)))
        << "A hero without a breakthrough has no use for his copies.";
    EXPECT_EQ(nextHero ? heroes[nextHero].number(peer::HeroColumn::Quality) : nextQuality, nextQuality);
  }
}

TEST(Content, HeroesHaveAffinitiesForPiecesOfTheHighestRank) {
  const peer::Tables tables(kContentFolder);
  for (const Row& hero : tables["HeroEquipGattai"]) {
    constexpr size_t kGroupWidth = 8, kLastPiece = 4;
    for (size_t group = peer::AffinityColumn::Groups; group < peer::AffinityColumn::GroupsEnd; group += kGroupWidth) {
      const int bestPiece = hero.number(group + kLastPiece);
      EXPECT_EQ(tables["EquipBaseData"][bestPiece].number(peer::EquipmentColumn::NextRank), 0)
          << "Piece " << bestPiece << " has a next rank, for which the hero has no affinity.";
    }
  }
}

TEST(Content, GiftsOfTheFirstDaysContainNoEquipment) {
  const peer::Tables tables(kContentFolder);
  for (const Row& gift : tables["Crazy7daysReward"]) {
    for (size_t column = peer::DayGiftColumn::Rewards; column < peer::DayGiftColumn::End; column += 3) {
      EXPECT_NE(gift.number(column), peer::Thing::Equipment) << "A piece would fit only players of one level.";
    }
  }
}

TEST(Content, NobleHousesNameTheMasterWhomThePlayerFights) {
  const peer::Tables tables(kContentFolder);
  for (const Row& stage : tables["MingmenTask"]) {
    const Row& mission = tables["MissionBaseData"][stage.number(peer::NobleHouseColumn::Mission)];
    const Row& firstMonster = tables["MonsterBaseData"][mission.number(peer::MissionColumn::Monsters)];
    EXPECT_EQ(firstMonster.text(peer::MonsterColumn::Name), stage.text(peer::NobleHouseColumn::Master));
  }
}

}  // namespace
