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

  CGameDataManager tables;
};

// --- Lookups by a range or by several values. If no row applies, they return 0. ---

TEST_F(LookupTest, ForgeOfAClassIsThatOfTheNextLowerLevel) {
  // Columns: id, character class, level.
  loadTable(tables.specialbuildBaseData, {"11^1^10", "12^1^20", "13^1^30", "21^2^10", "22^2^20", "23^2^30"});
  const auto forgeId = [this](int characterClass, int level) {
    const auto* row = tables.specialbuildBaseData.GetData(characterClass, level);
    return row ? row->id : 0;
  };
  EXPECT_EQ(forgeId(1, 25), 12);
  EXPECT_EQ(forgeId(1, 30), 13);
  EXPECT_EQ(forgeId(2, 10), 21);
  EXPECT_EQ(forgeId(1, 35), 0) << "Above the highest level, there is no forge.";
  EXPECT_EQ(forgeId(1, 5), 0) << "Below the first level, there is no forge.";
  EXPECT_EQ(forgeId(2, 5), 0) << "Below the first level, there is no forge.";
}

TEST_F(LookupTest, PriceOfNewSkillsDependsOnTheirNumberAndTheKeptOnes) {
  // Columns: first and last number of the replacement, and the prices for 0 to 3 kept skills.
  loadTable(tables.refreshSkillCost, {"1^5^10^20^30^40", "5^99^50^60^70^80"});
  EXPECT_EQ(tables.refreshSkillCost.GetSRefreshSkillCost(5, 2), 30) << "Of two ranges, the first one counts.";
  EXPECT_EQ(tables.refreshSkillCost.GetSRefreshSkillCost(6, 2), 70);
  EXPECT_THAT(reportedErrors(), IsEmpty());

  constexpr int kTooManyKeptSkills = 4;
  EXPECT_EQ(tables.refreshSkillCost.GetSRefreshSkillCost(6, kTooManyKeptSkills), 0);
  EXPECT_THAT(reportedErrors(), ElementsAre("CRefreshSkillCost::GetSRefreshSkillCost[6,4] failed"));
}

TEST_F(LookupTest, PriceOfNewGoodsDependsOnTheShopAndTheirNumber) {
  // Columns: unused, shop, first and last number of the replacement, unused, price.
  loadTable(tables.refreshCostByCount, {"0^1^1^3^0^10", "0^2^1^9^0^20", "0^3^1^9^0^30"});
  constexpr int kMall = 1, kArenaShop = 2;
  EXPECT_EQ(tables.refreshCostByCount.GetRefreshCostByCount(kArenaShop, 9), 20);
  EXPECT_EQ(tables.refreshCostByCount.GetRefreshCostByCount(kMall, 4), 0) << "The mall's range ends at 3.";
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

TEST_F(LookupTest, AttemptsAtTheWorldBossHaveAPriceAndALimit) {
  loadTable(tables.bossBuyData, {"1^10", "2^20", "3^40"});  // number of the purchase, price
  EXPECT_EQ(tables.bossBuyData.GetCostByID(0), 0);
  EXPECT_EQ(tables.bossBuyData.GetCostByID(3), 40);
  EXPECT_EQ(tables.bossBuyData.GetCostByID(4), 0) << "Only three attempts are for sale.";

  loadTable(tables.bossBuyVipData, {"0^3", "1^4"});  // VIP level, purchases per day
  EXPECT_EQ(tables.bossBuyVipData.GetBossBuyTImesByVipLevel(1), 4);
  EXPECT_EQ(tables.bossBuyVipData.GetBossBuyTImesByVipLevel(-1), 0);
}

TEST_F(LookupTest, FirstOfSeveralSuitableRowsIsFound) {
  loadTable(tables.equipXilianBaseData, {"70^7^0^0^0^0^0^0^0", "30^3^0^0^0^0^0^0^0"});  // the ids are 7 and 3
  EXPECT_EQ(tables.equipXilianBaseData.GetEquipXilianBase()->unused0, 30) << "This row has the lowest id.";

  loadTable(tables.openFunctionData, {"30^5", "12^5", "8^4"});  // level, page
  EXPECT_EQ(tables.openFunctionData.getOpenLevelofFunction(5), 12) << "This is the lowest level for page 5.";
  EXPECT_EQ(tables.openFunctionData.getOpenLevelofFunction(9), 0) << "This page never opens.";

  loadTable(tables.skillExchangeBaseData, {"5^1^1", "6^1^2", "7^1^2"});  // id, character class, page
  EXPECT_EQ(tables.skillExchangeBaseData.GetData(1, 2)->id, 6) << "Skill 7 is on this page, too.";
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

TEST_F(LookupTest, TradeSkillsHaveListsOfQualitiesAndLessons) {
  // The lists contain the maps, the highest level and the name of each quality.
  loadTable(tables.businessSkillBaseData, {"1^押镖^1|1,2|||||1,9|7^10|20|30^凡|良|精"});
  const auto& qualities = tables.businessSkillBaseData.GetBusinessSkillData(1)->qualities;
  EXPECT_TRUE(qualities[1].maps[2]);
  EXPECT_EQ(qualities[5].maps.count(), 0) << "This quality has no maps.";
  EXPECT_EQ(qualities[2].levelCap, 30);
  EXPECT_STREQ(qualities[1].name, "良");

  // The lists contain the player levels that the lessons require, and their prices: kind, id and number.
  loadTable(tables.businessSkillLearnData, {"1^押镖^10#1|20#2^1,500,3#6,0,1000|5,0,50"});
  const auto* lessons = tables.businessSkillLearnData.GetBusinessSkillLearnData(1);
  EXPECT_EQ(lessons->requirements[1].level, 20);
  std::vector<int32_t> costs;
  for (const auto& cost : lessons->costs) {
    costs.push_back(cost.count);  // the third number of a price
  }
  EXPECT_THAT(costs, ElementsAre(3, 1000, 50, 0, 0, 0, 0, 0, 0, 0));
}

TEST_F(LookupTest, MapsHaveAListOfTradeSkills) {
  // The first column is the id, and the last one the skills.
  loadTable(tables.businessMapData, {"7^b^60^0^2,0,5", "3^a^60^0^1,2,3,4,5,6,7"});
  const auto& maps = tables.businessMapData;
  EXPECT_THAT(maps.GetBusinessMaps(2), ElementsAre(3, 7)) << "The maps must be in the order of their ids.";
  EXPECT_THAT(maps.GetBusinessMaps(6), IsEmpty()) << "Only the first five skills of a map count.";
  EXPECT_EQ(maps.GetBusinessMapNumber(0), 0) << "The number 0 in a list means \"no skill\".";
  EXPECT_EQ(maps.GetBusinessMapInfoByIndex(1)->id, 7);
  EXPECT_EQ(maps.GetBusinessMapInfoByIndex(2), nullptr);
}

TEST_F(LookupTest, CampsHaveAListOfMaps) {
  loadTable(tables.sociatyConvoyData, {"1^1^0^3,7,9"});
  EXPECT_THAT(tables.sociatyConvoyData.GetSociatyConvoyData(1)->maps, ElementsAre(3, 7, 9, 0, 0));
}

TEST_F(LookupTest, TreasureHuntsHaveAListOfPrices) {
  loadTable(tables.lotteryRule, {"1^1,2^1,,30", "2^,,5^"});  // id, one draw, ten draws
  EXPECT_EQ(tables.lotteryRule.GetSLotteryRule(1)->price, 0) << "The third price counts, which is missing here.";
  EXPECT_EQ(tables.lotteryRule.GetSLotteryRule(1)->tenPrice, 30);
  EXPECT_EQ(tables.lotteryRule.GetSLotteryRule(2)->price, 5);
}

TEST_F(LookupTest, EquipmentSetsHaveListsOfPiecesAndBonuses) {
  // The columns after the pieces are pairs: the number of worn pieces, and their bonus (property and value).
  loadTable(tables.equipSuitData, {"4^寒江^1,2,3,4,5,6,7,8,9,10,11,12,13,14,15^2^7,100^4^8,200^6^9"});
  const auto* equipmentSet = tables.equipSuitData.GetEquipSuitData(4);
  EXPECT_EQ(equipmentSet->members.back(), 12) << "A set has at most 12 pieces.";
  EXPECT_EQ(equipmentSet->bonuses[1].value, 200);
  EXPECT_EQ(equipmentSet->bonuses[2].property, 9);
  EXPECT_EQ(equipmentSet->bonuses[2].value, 0) << "The last bonus has no value.";
}

}  // namespace
