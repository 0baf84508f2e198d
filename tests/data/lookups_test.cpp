#include "Classes/Data/GameDataManager.h"
#include "tests/data/Fixture.h"

using namespace Halvorn;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class LookupTest : public test::DataTest {
 protected:
  void loadTable(TableFile& table, const std::vector<std::string>& rows) {
    folder.write("t.txt", test::textTable(static_cast<int>(table.format().columnCount), rows));
    ASSERT_TRUE(table.LoadFromFile("t.txt"));
  }

  CGameDataManager tables;
};

// Checks the lookups that search by a range or by several values instead of a key. If no row applies, they return 0.
TEST_F(LookupTest, SpecialLookupsFindTheRightRow) {
  loadTable(tables.specialbuildBaseData, {"11^1^10", "12^1^20", "13^1^30", "21^2^10", "22^2^20", "23^2^30"});
  loadTable(tables.refreshSkillCost, {"1^5^10^20^30^40", "5^99^50^60^70^80"});
  loadTable(tables.refreshCostByCount, {"0^1^1^3^0^10", "0^2^1^9^0^20", "0^3^1^9^0^30"});
  loadTable(tables.heroSpecialEnhanceCost, {"1^20^100", "21^40^200"});
  loadTable(tables.rankAwardData, {"1^1^7", "2^3^8", "4^10^9"});
  loadTable(tables.bossBuyData, {"1^10", "2^20", "3^40"});
  loadTable(tables.bossBuyVipData, {"0^3", "1^4"});
  loadTable(tables.equipXilianBaseData, {"70^7^0^0^0^0^0^0^0", "30^3^0^0^0^0^0^0^0"});
  loadTable(tables.openFunctionData, {"30^5", "12^5", "8^4"});
  loadTable(tables.skillExchangeBaseData, {"5^1^1", "6^1^2", "7^1^2"});

  const auto forgeId = [this](int characterClass, int level) {
    const auto* row = tables.specialbuildBaseData.GetData(characterClass, level);
    return row ? row->id : 0;
  };
  const auto arenaReward = [this](uint32_t rank) {
    const auto* row = tables.rankAwardData.GetRankAwardData(rank);
    return row ? row->silver : 0;
  };
  const struct {
    const char* what;
    int32_t found, expected;
  } cases[] = {
      {"forge between two levels: the lower one", forgeId(1, 25), 12},
      {"forge at the highest level", forgeId(1, 30), 13},
      {"forge above the highest level", forgeId(1, 35), 0},
      {"forge below the first level", forgeId(1, 5), 0},
      {"forge below the first level of the second character class", forgeId(2, 5), 0},
      {"forge of the second character class", forgeId(2, 10), 21},
      {"new skills in two ranges: the first one", tables.refreshSkillCost.GetSRefreshSkillCost(5, 2), 30},
      {"new skills in the second range", tables.refreshSkillCost.GetSRefreshSkillCost(6, 2), 70},
      {"new goods in the arena shop", tables.refreshCostByCount.GetRefreshCostByCount(2, 9), 20},
      {"new goods in the mall, after the last range", tables.refreshCostByCount.GetRefreshCostByCount(1, 4), 0},
      {"special training at player level 21", tables.heroSpecialEnhanceCost.GetHeroSpecialEnhanceCost(21), 200},
      {"reward of arena rank 3", arenaReward(3), 8},
      {"no reward for arena rank 11", arenaReward(11), 0},
      {"price of no purchase", tables.bossBuyData.GetCostByID(0), 0},
      {"price of the third purchase", tables.bossBuyData.GetCostByID(3), 40},
      {"price of a purchase that isn't in the table", tables.bossBuyData.GetCostByID(4), 0},
      {"number of purchases at VIP level 1", tables.bossBuyVipData.GetBossBuyTImesByVipLevel(1), 4},
      {"number of purchases below all VIP levels", tables.bossBuyVipData.GetBossBuyTImesByVipLevel(-1), 0},
      {"reforging: the row with the lowest id", tables.equipXilianBaseData.GetEquipXilianBase()->unused0, 30},
      {"function that opens at two levels: the lower one", tables.openFunctionData.getOpenLevelofFunction(5), 12},
      {"function that never opens", tables.openFunctionData.getOpenLevelofFunction(9), 0},
      {"skill exchange: the first row of the page", tables.skillExchangeBaseData.GetData(1, 2)->id, 6},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(c.found, c.expected) << c.what;
  }
  EXPECT_THAT(reportedErrors(), IsEmpty());

  constexpr int kTooManyKeptSkills = 4, kLevelAfterLastRange = 41;
  EXPECT_EQ(tables.refreshSkillCost.GetSRefreshSkillCost(6, kTooManyKeptSkills), 0);
  EXPECT_EQ(tables.heroSpecialEnhanceCost.GetHeroSpecialEnhanceCost(kLevelAfterLastRange), 0);
  EXPECT_THAT(reportedErrors(), ElementsAre("CRefreshSkillCost::GetSRefreshSkillCost[6,4] failed",
                                            "CHeroSpecialEnhanceCost::GetHeroSpecialEnhanceCost[41] failed"));
}

// The tables of guild trade, of treasure hunts and of equipment sets have cells that contain lists.
TEST_F(LookupTest, ListsWithinCellsAreSplit) {
  loadTable(tables.businessSkillRoleData, {"10^1,3", "11^1,2"});
  const auto& heroes = tables.businessSkillRoleData;
  constexpr uint8_t kTradeSkill = 3;
  constexpr uint16_t kHeroWithSkill = 10, kHeroWithOtherSkills = 11, kUnknownHero = 12;
  EXPECT_TRUE(heroes.CheckRoleHaveSKill(kHeroWithSkill, kTradeSkill));
  EXPECT_FALSE(heroes.CheckRoleHaveSKill(kHeroWithOtherSkills, kTradeSkill));
  EXPECT_FALSE(heroes.CheckRoleHaveSKill(kUnknownHero, kTradeSkill));

  // The lists contain the maps, the highest level and the name of each quality.
  loadTable(tables.businessSkillBaseData, {"1^押镖^1|1,2|||||1,9|7^10|20|30^凡|良|精"});
  const auto& qualities = tables.businessSkillBaseData.GetBusinessSkillData(1)->qualities;
  EXPECT_TRUE(qualities[1].maps[2]);
  EXPECT_EQ(qualities[5].maps.count(), 0);
  EXPECT_EQ(qualities[2].levelCap, 30);
  EXPECT_STREQ(qualities[1].name, "良");

  // The lists contain the player levels that the lessons require, and their prices: kind, id and number.
  loadTable(tables.businessSkillLearnData, {"1^押镖^10#1|20#2^1,500,3#6,0,1000|5,0,50"});
  const auto* lessons = tables.businessSkillLearnData.GetBusinessSkillLearnData(1);
  EXPECT_EQ(lessons->requirements[1].level, 20);
  std::vector<int32_t> costs;
  for (const auto& cost : lessons->costs) {
    costs.push_back(cost.count);
  }
  EXPECT_THAT(costs, ElementsAre(3, 1000, 50, 0, 0, 0, 0, 0, 0, 0));

  // The lists contain the trade skills that heroes can use on a map.
  loadTable(tables.businessMapData, {"7^b^60^0^2,0,5", "3^a^60^0^1,2,3,4,5,6,7"});
  const auto& maps = tables.businessMapData;
  EXPECT_THAT(maps.GetBusinessMaps(2), ElementsAre(3, 7)) << "The maps must be in the order of their ids.";
  EXPECT_THAT(maps.GetBusinessMaps(6), IsEmpty()) << "Only the first five skills of a map count.";
  EXPECT_EQ(maps.GetBusinessMapNumber(0), 0);
  EXPECT_EQ(maps.GetBusinessMapInfoByIndex(1)->id, 7);
  EXPECT_EQ(maps.GetBusinessMapInfoByIndex(2), nullptr);

  loadTable(tables.sociatyConvoyData, {"1^1^0^3,7,9"});
  EXPECT_THAT(tables.sociatyConvoyData.GetSociatyConvoyData(1)->maps, ElementsAre(3, 7, 9, 0, 0));

  loadTable(tables.lotteryRule, {"1^1,2^1,,30", "2^,,5^"});
  EXPECT_EQ(tables.lotteryRule.GetSLotteryRule(1)->price, 0) << "The price is the third number, which is missing here.";
  EXPECT_EQ(tables.lotteryRule.GetSLotteryRule(1)->tenPrice, 30);
  EXPECT_EQ(tables.lotteryRule.GetSLotteryRule(2)->price, 5);

  loadTable(tables.equipSuitData, {"4^寒江^1,2,3,4,5,6,7,8,9,10,11,12,13,14,15^2^7,100^4^8,200^6^9"});
  const auto* equipmentSet = tables.equipSuitData.GetEquipSuitData(4);
  EXPECT_EQ(equipmentSet->members.back(), 12) << "A set has at most 12 pieces.";
  EXPECT_EQ(equipmentSet->bonuses[1].value, 200);
  EXPECT_EQ(equipmentSet->bonuses[2].property, 9);
  EXPECT_EQ(equipmentSet->bonuses[2].value, 0);
  EXPECT_THAT(reportedErrors(), IsEmpty());
}

}  // namespace
