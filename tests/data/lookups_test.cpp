#include <sstream>

#include "Classes/Data/GameDataManager.h"
#include "tests/data/Fixture.h"

using namespace Halvorn;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class LookupTest : public test::DataTest {
 protected:
  void TearDown() override { EXPECT_THAT(reportedErrors(), IsEmpty()); }

  void loadTable(TableFile& table, const std::vector<std::string>& rows) {
    folder.write("t.txt", test::textTable(static_cast<int>(table.format().columnCount), rows));
    ASSERT_TRUE(table.LoadFromFile("t.txt"));
  }

  // Returns the row of a table that consists of these cells.
  template <class... Cells>
  static std::string row(const Cells&... cells) {
    std::ostringstream line;
    ((line << cells << '^'), ...);
    return line.str();
  }
  // Returns the row of a map on which heroes can use the listed trade skills.
  static std::string tradeMap(int id, const std::string& skills) { return row(id, "name", 60, 0, skills); }

  // Returns the row of a shop whose goods the player can replace three times a day, each time for this price.
  static std::string threeReplacements(int shop, int price) { return row(0, shop, 1, 3, 0, price); }

  static constexpr int kEscorts = 1;  // a trade skill
  static constexpr int kSet = 4;      // an equipment set

  CGameDataManager tables;
};

// --- Lookups by a range or by several values. If no row applies, they return 0. ---

// The forge's offers depend on the player's character class and level. Each row applies from its level on, until the
// player reaches the level of the next row for his class. The last row has no next one, and applies only at its level.
TEST_F(LookupTest, ForgeOffersApplyUntilTheLevelOfTheNextRow) {
  // Columns: id, character class, level. Each id consists of the class and the level.
  loadTable(tables.specialbuildBaseData, {"110^1^10", "120^1^20", "130^1^30", "210^2^10", "220^2^20", "230^2^30"});
  const auto appliedRowId = [this](int characterClass, int level) {
    const auto* offers = tables.specialbuildBaseData.GetData(characterClass, level);
    return offers ? offers->id : 0;
  };
  EXPECT_EQ(appliedRowId(1, 25), 120);
  EXPECT_EQ(appliedRowId(1, 30), 130);
  EXPECT_EQ(appliedRowId(2, 10), 210);
  EXPECT_EQ(appliedRowId(1, 35), 0) << "The last row for this class applies only at level 30.";
  EXPECT_EQ(appliedRowId(1, 5), 0) << "The offers begin at level 10.";
  EXPECT_EQ(appliedRowId(2, 5), 0) << "The offers begin at level 10.";
}

// A player can replace a partner's skills by random ones, again and again, and keep up to three of the old ones.
TEST_F(LookupTest, PriceOfReplacingSkillsDependsOnEarlierReplacementsAndKeptSkills) {
  // Columns: first and last replacement for which the row applies, and the prices for 0, 1, 2 and 3 kept skills. The
  // last digit of each price is this number of kept skills.
  loadTable(tables.refreshSkillCost, {"1^5^100^101^102^103", "5^99^200^201^202^203"});
  const auto price = [this](int replacement, int keptSkills) {
    return tables.refreshSkillCost.GetSRefreshSkillCost(replacement, keptSkills);
  };
  EXPECT_EQ(price(5, 2), 102) << "Both rows apply to the fifth replacement, so the first row counts.";
  EXPECT_EQ(price(6, 2), 202);
  EXPECT_THAT(reportedErrors(), IsEmpty());

  constexpr int kTooManyKeptSkills = 4, kNoPrice = 0;
  EXPECT_EQ(price(6, kTooManyKeptSkills), kNoPrice);
  EXPECT_THAT(reportedErrors(), ElementsAre("CRefreshSkillCost::GetSRefreshSkillCost[6,4] failed"));
}

// A player can pay a shop to replace all its goods by others. Names in the code call this a refresh.
TEST_F(LookupTest, EachShopHasAPriceForItsThreeDailyReplacements) {
  constexpr int kMall = 1, kArenaShop = 2, kOtherShop = 3;
  loadTable(tables.refreshCostByCount,
            {threeReplacements(kMall, 10), threeReplacements(kArenaShop, 20), threeReplacements(kOtherShop, 30)});
  constexpr int kThirdReplacement = 3, kFourthReplacement = 4;
  EXPECT_EQ(tables.refreshCostByCount.GetRefreshCostByCount(kArenaShop, kThirdReplacement), 20);
  EXPECT_EQ(tables.refreshCostByCount.GetRefreshCostByCount(kMall, kFourthReplacement), 0);
}

TEST_F(LookupTest, PriceOfSpecialTrainingDependsOnThePlayersLevel) {
  loadTable(tables.heroSpecialEnhanceCost, {"1^20^100", "21^40^200"});  // first level, last level, price
  EXPECT_EQ(tables.heroSpecialEnhanceCost.GetHeroSpecialEnhanceCost(21), 200);
  EXPECT_THAT(reportedErrors(), IsEmpty());

  EXPECT_EQ(tables.heroSpecialEnhanceCost.GetHeroSpecialEnhanceCost(41), 0);
  EXPECT_THAT(reportedErrors(), ElementsAre("CHeroSpecialEnhanceCost::GetHeroSpecialEnhanceCost[41] failed"));
}

TEST_F(LookupTest, RewardOfTheArenaDependsOnTheRank) {
  loadTable(tables.rankAwardData, {"1^1^7", "2^3^8", "4^10^9"});  // first rank, last rank, silver
  const auto* rewardOfRank3 = tables.rankAwardData.GetRankAwardData(3);
  EXPECT_EQ(rewardOfRank3 ? rewardOfRank3->silver : 0, 8);
  EXPECT_EQ(tables.rankAwardData.GetRankAwardData(11), nullptr) << "The last range ends at rank 10.";
}

// A player can buy further attempts at the boss of a chapter. Each purchase of a day has its own price.
TEST_F(LookupTest, PriceOfABossAttemptDependsOnEarlierPurchases) {
  loadTable(tables.bossBuyData, {"1^10", "2^20", "3^40"});  // number of the purchase, price
  EXPECT_EQ(tables.bossBuyData.GetCostByID(0), 0) << "The first purchase has the number 1.";
  EXPECT_EQ(tables.bossBuyData.GetCostByID(3), 40);
  EXPECT_EQ(tables.bossBuyData.GetCostByID(4), 0) << "The table has no price for a fourth purchase.";
}

TEST_F(LookupTest, NumberOfBossAttemptsForSaleDependsOnTheVipLevel) {
  loadTable(tables.bossBuyVipData, {"0^3", "1^4"});  // VIP level, purchases per day
  EXPECT_EQ(tables.bossBuyVipData.GetBossBuyTImesByVipLevel(1), 4);
  EXPECT_EQ(tables.bossBuyVipData.GetBossBuyTImesByVipLevel(-1), 0) << "The lowest VIP level is 0.";
}

TEST_F(LookupTest, ReforgingUsesTheRowWithTheLowestId) {
  const std::string otherCells = "^0^0^0^0^0^0^0";
  loadTable(tables.equipXilianBaseData, {"0^7" + otherCells, "0^3" + otherCells});  // unused, id
  EXPECT_EQ(tables.equipXilianBaseData.GetEquipXilianBase()->id, 3);
}

TEST_F(LookupTest, PageOpensAtTheLowestLevelOfItsFunctions) {
  loadTable(tables.openFunctionData, {"30^5", "12^5", "8^4"});  // level, page
  EXPECT_EQ(tables.openFunctionData.getOpenLevelofFunction(5), 12);
  EXPECT_EQ(tables.openFunctionData.getOpenLevelofFunction(9), 0) << "The table has no functions on page 9.";
}

TEST_F(LookupTest, FirstOfTwoRowsForTheSamePageOfSkillBooksCounts) {
  loadTable(tables.skillExchangeBaseData, {"5^1^1", "6^1^2", "7^1^2"});  // id, character class, page
  constexpr int kCharacterClass = 1, kPage = 2;
  EXPECT_EQ(tables.skillExchangeBaseData.GetData(kCharacterClass, kPage)->id, 6);
}

// --- Cells that contain lists ---

TEST_F(LookupTest, HeroesHaveAListOfTradeSkills) {
  loadTable(tables.businessSkillRoleData, {"10^1,3", "11^1,2"});  // hero, his trade skills
  const auto& heroes = tables.businessSkillRoleData;
  constexpr uint8_t kTradeSkill = 3;
  constexpr uint16_t kHeroWithSkill = 10, kHeroWithOtherSkills = 11, kUnknownHero = 12;
  EXPECT_TRUE(heroes.CheckRoleHaveSKill(kHeroWithSkill, kTradeSkill));
  EXPECT_FALSE(heroes.CheckRoleHaveSKill(kHeroWithOtherSkills, kTradeSkill));
  EXPECT_FALSE(heroes.CheckRoleHaveSKill(kUnknownHero, kTradeSkill));
}

TEST_F(LookupTest, EachQualityOfATradeSkillHasMapsAndALevelCapAndAName) {
  // Each list has one entry per quality. The maps of a quality are a list, too.
  const std::string maps = "7|7,8|7,8,9", levelCaps = "10|20|30", names = "凡|良|精";
  loadTable(tables.businessSkillBaseData, {row(kEscorts, "押镖", maps, levelCaps, names)});
  const auto& lastQuality = tables.businessSkillBaseData.GetBusinessSkillData(kEscorts)->qualities[2];
  EXPECT_TRUE(lastQuality.maps[9]) << "The list contains map 9.";
  EXPECT_EQ(lastQuality.levelCap, 30);
  EXPECT_STREQ(lastQuality.name, "精");
}

TEST_F(LookupTest, TradeSkillHasAtMostSixQualities) {
  const std::string mapOfEachQuality = "1|2|3|4|5||7";  // the sixth of these seven qualities has no map
  loadTable(tables.businessSkillBaseData, {row(kEscorts, "押镖", mapOfEachQuality)});
  const auto& sixthQuality = tables.businessSkillBaseData.GetBusinessSkillData(kEscorts)->qualities.back();
  EXPECT_EQ(sixthQuality.maps.count(), 0) << "The surplus seventh map must not be added to the last quality.";
}

TEST_F(LookupTest, EachLessonOfATradeSkillHasARequiredLevel) {
  loadTable(tables.businessSkillLearnData, {row(kEscorts, "押镖", "10|20")});
  const auto& secondLesson = tables.businessSkillLearnData.GetBusinessSkillLearnData(kEscorts)->requirements[1];
  EXPECT_EQ(secondLesson.level, 20);
}

// A hero learns a trade skill in up to five lessons. The game keeps their costs in a single list.
TEST_F(LookupTest, LessonOfATradeSkillHasUpToTwoCosts) {
  // A cost consists of its kind (6 is silver), an id (0, because silver has none) and the amount. In the table, "#"
  // separates the costs of a lesson, and "|" separates the lessons.
  const auto silver = [](int amount) { return "6,0," + std::to_string(amount); };
  const std::string firstLesson = silver(100) + "#" + silver(200), secondLesson = silver(300);
  const std::string requiredLevels = "10|20";
  loadTable(tables.businessSkillLearnData, {row(kEscorts, "押镖", requiredLevels, firstLesson + "|" + secondLesson)});

  std::vector<int32_t> amounts;
  for (const auto& cost : tables.businessSkillLearnData.GetBusinessSkillLearnData(kEscorts)->costs) {
    amounts.push_back(cost.count);
  }
  EXPECT_THAT(amounts, ElementsAre(100, 200,           // first lesson
                                   300, 0,             // second lesson, which has only one cost
                                   0, 0, 0, 0, 0, 0))  // three further lessons, which the table lacks
      << "The list must have two places for each lesson.";
}

TEST_F(LookupTest, MapsAreFoundByTheirTradeSkills) {
  constexpr uint8_t kTradeSkill = 2;
  loadTable(tables.businessMapData, {tradeMap(7, "2"), tradeMap(3, "1,2")});  // id, trade skills
  EXPECT_THAT(tables.businessMapData.GetBusinessMaps(kTradeSkill), ElementsAre(3, 7))
      << "The maps must be in the order of their ids.";
}

TEST_F(LookupTest, MapHasAtMostFiveTradeSkills) {
  constexpr uint8_t kSixthSkill = 60;
  loadTable(tables.businessMapData, {tradeMap(3, "10,20,30,40,50,60")});  // id, trade skills
  EXPECT_THAT(tables.businessMapData.GetBusinessMaps(kSixthSkill), IsEmpty());
}

TEST_F(LookupTest, ZeroInAListOfTradeSkillsIsNoSkill) {
  constexpr uint8_t kNoSkill = 0;
  loadTable(tables.businessMapData, {tradeMap(7, "2,0,5")});  // id, trade skills
  const int32_t mapsForThisSkill = tables.businessMapData.GetBusinessMapNumber(kNoSkill);
  EXPECT_EQ(mapsForThisSkill, 0) << "The map must not be counted as one for a skill 0.";
}

TEST_F(LookupTest, MapsAreCountedInTheOrderOfTheirIds) {
  loadTable(tables.businessMapData, {tradeMap(7, "1"), tradeMap(3, "1")});  // id, trade skills
  EXPECT_EQ(tables.businessMapData.GetBusinessMapInfoByIndex(1)->id, 7) << "Map 7 must follow map 3.";
  EXPECT_EQ(tables.businessMapData.GetBusinessMapInfoByIndex(2), nullptr) << "There are only two maps.";
}

TEST_F(LookupTest, CampsHaveAListOfMaps) {
  loadTable(tables.sociatyConvoyData, {"1^1^0^3,7,9"});
  EXPECT_THAT(tables.sociatyConvoyData.GetSociatyConvoyData(1)->maps, ElementsAre(3, 7, 9, 0, 0));
}

// A treasure hunt is a lottery, in which players pay for one draw or for ten draws at once.
TEST_F(LookupTest, ThirdNumberInACellIsThePriceOfDrawsInATreasureHunt) {
  constexpr int kHunt = 1, kHuntWithoutPrice = 2;
  // The first two numbers of a cell don't matter.
  const std::string oneDrawFor5 = "1,2,5", tenDrawsFor30 = ",,30", noPrice = "1,2";
  loadTable(tables.lotteryRule, {row(kHunt, oneDrawFor5, tenDrawsFor30), row(kHuntWithoutPrice, noPrice)});
  EXPECT_EQ(tables.lotteryRule.GetSLotteryRule(kHunt)->price, 5);
  EXPECT_EQ(tables.lotteryRule.GetSLotteryRule(kHunt)->tenPrice, 30);
  EXPECT_EQ(tables.lotteryRule.GetSLotteryRule(kHuntWithoutPrice)->price, 0);
}

TEST_F(LookupTest, EquipmentSetHasAtMostTwelvePieces) {
  const std::string fifteenPieces = "1,2,3,4,5,6,7,8,9,10,11,12,13,14,15";
  loadTable(tables.equipSuitData, {row(kSet, "寒江", fifteenPieces)});
  EXPECT_EQ(tables.equipSuitData.GetEquipSuitData(kSet)->members.back(), 12);
}

TEST_F(LookupTest, BonusOfAnEquipmentSetHasAPropertyAndUsuallyAValue) {
  const std::string pieces = "11,12,13,14";                    // ids
  const std::string bonus = "7,100", bonusWithoutValue = "8";  // each begins with the property
  constexpr int kTwoPieces = 2, kFourPieces = 4;  // a hero gets the bonus if he wears so many pieces of the set
  loadTable(tables.equipSuitData, {row(kSet, "寒江", pieces, kTwoPieces, bonus, kFourPieces, bonusWithoutValue)});
  const auto& bonuses = tables.equipSuitData.GetEquipSuitData(kSet)->bonuses;
  EXPECT_EQ(bonuses[0].property, 7);
  EXPECT_EQ(bonuses[0].value, 100);
  EXPECT_EQ(bonuses[1].property, 8);
  EXPECT_EQ(bonuses[1].value, 0);
}

}  // namespace
