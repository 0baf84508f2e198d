#include "Classes/Data/GameDataManager.h"
#include "tests/data/Fixture.h"

using namespace Halvorn;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class LookupTest : public test::DataTest {
 protected:
  void load(CProperty& table, int columns, const std::vector<std::string>& rows) {
    folder.write("t.txt", test::textTable(columns, rows));
    ASSERT_TRUE(table.LoadFromFile("t.txt"));
  }

  CGameDataManager tables;
};

// Lookups that do more than find a key: what they answer, 0 for nothing.
TEST_F(LookupTest, FindsRowsInWaysOfTheirOwn) {
  load(tables.specialbuildBaseData, 63, {"11^1^10", "12^1^20", "13^1^30", "21^2^10", "22^2^20", "23^2^30"});
  load(tables.refreshSkillCost, 6, {"1^5^10^20^30^40", "5^99^50^60^70^80"});
  load(tables.refreshCostByCount, 6, {"0^1^1^3^0^10", "0^2^1^9^0^20", "0^3^1^9^0^30"});
  load(tables.heroSpecialEnhanceCost, 3, {"1^20^100", "21^40^200"});
  load(tables.rankAwardData, 6, {"1^1^7", "2^3^8", "4^10^9"});
  load(tables.bossBuyData, 2, {"1^10", "2^20", "3^40"});
  load(tables.bossBuyVipData, 2, {"0^3", "1^4"});
  load(tables.equipXilianBaseData, 9, {"70^7^0^0^0^0^0^0^0", "30^3^0^0^0^0^0^0^0"});
  load(tables.openFunctionData, 5, {"30^5", "12^5", "8^4"});
  load(tables.skillExchangeBaseData, 63, {"5^1^1", "6^1^2", "7^1^2"});

  const auto forge = [this](int race, int level) {
    const auto* row = tables.specialbuildBaseData.GetData(race, level);
    return row ? row->id : 0;
  };
  const auto award = [this](uint32_t rank) {
    const auto* row = tables.rankAwardData.GetRankAwardData(rank);
    return row ? row->silver : 0;
  };
  const struct {
    const char* what;
    int32_t found, expected;
  } cases[] = {
      {"quick forge between two levels", forge(1, 25), 12},
      {"quick forge at the highest level", forge(1, 30), 13},
      {"quick forge above it", forge(1, 35), 0},
      {"quick forge below the first level", forge(1, 5), 0},
      {"quick forge below the first level of the second race", forge(2, 5), 0},
      {"quick forge of the second race", forge(2, 10), 21},
      {"two ranges with one refresh: the first", tables.refreshSkillCost.GetSRefreshSkillCost(5, 2), 30},
      {"a refresh of the second range", tables.refreshSkillCost.GetSRefreshSkillCost(6, 2), 70},
      {"shop refresh", tables.refreshCostByCount.GetRefreshCostByCount(2, 9), 20},
      {"shop refresh behind the last range", tables.refreshCostByCount.GetRefreshCostByCount(1, 4), 0},
      {"training", tables.heroSpecialEnhanceCost.GetHeroSpecialEnhanceCost(21), 200},
      {"arena rank 3", award(3), 8},
      {"arena rank 11", award(11), 0},
      {"no purchase", tables.bossBuyData.GetCostByID(0), 0},
      {"third purchase", tables.bossBuyData.GetCostByID(3), 40},
      {"fourth purchase", tables.bossBuyData.GetCostByID(4), 0},
      {"purchases of a VIP level", tables.bossBuyVipData.GetBossBuyTImesByVipLevel(1), 4},
      {"purchases below the VIP levels", tables.bossBuyVipData.GetBossBuyTImesByVipLevel(-1), 0},
      {"reforging: the smallest id", tables.equipXilianBaseData.GetEquipXilianBase()->unused0, 30},
      {"a function that opens twice: the lower level", tables.openFunctionData.getOpenLevelofFunction(5), 12},
      {"a function that never opens", tables.openFunctionData.getOpenLevelofFunction(9), 0},
      {"skill exchange: the first of the page", tables.skillExchangeBaseData.GetData(1, 2)->id, 6},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(c.found, c.expected) << c.what;
  }
  EXPECT_THAT(complaints(), IsEmpty());

  EXPECT_EQ(tables.refreshSkillCost.GetSRefreshSkillCost(6, 4), 0);
  EXPECT_EQ(tables.heroSpecialEnhanceCost.GetHeroSpecialEnhanceCost(41), 0);
  EXPECT_THAT(complaints(), ElementsAre("CRefreshSkillCost::GetSRefreshSkillCost[6,4] failed",
                                        "CHeroSpecialEnhanceCost::GetHeroSpecialEnhanceCost[41] failed"));
}

// Guild trade, a lottery and suits keep lists within a cell.
TEST_F(LookupTest, TakesListsWithinACellApart) {
  load(tables.businessSkillRoleData, 2, {"10^1,3", "11^1,2"});
  load(tables.businessSkillBaseData, 5, {"1^押镖^1|1,2|||||1,9|7^10|20|30^凡|良|精"});
  load(tables.businessSkillLearnData, 4, {"1^押镖^10#1|20#2^1,500,3#6,0,1000|5,0,50"});
  load(tables.businessMapData, 8, {"7^b^60^0^2,0,5", "3^a^60^0^1,2,3,4,5,6,7"});
  load(tables.sociatyConvoyData, 4, {"1^1^0^3,7,9"});
  load(tables.lotteryRule, 16, {"1^1,2^1,,30", "2^,,5^"});
  load(tables.equipSuitData, 9, {"4^寒江^1,2,3,4,5,6,7,8,9,10,11,12,13,14,15^2^7,100^4^8,200^6^9"});

  const auto& roles = tables.businessSkillRoleData;
  EXPECT_TRUE(roles.CheckRoleHaveSKill(10, 3));
  EXPECT_FALSE(roles.CheckRoleHaveSKill(11, 3));
  EXPECT_FALSE(roles.CheckRoleHaveSKill(12, 3));

  const auto& qualities = tables.businessSkillBaseData.GetBusinessSkillData(1)->qualities;
  EXPECT_TRUE(qualities[1].maps[2]);
  EXPECT_EQ(qualities[5].maps.count(), 0);
  EXPECT_EQ(qualities[2].levelCap, 30);
  EXPECT_STREQ(qualities[1].name, "良");

  const auto* learn = tables.businessSkillLearnData.GetBusinessSkillLearnData(1);
  EXPECT_EQ(learn->requirements[1].level, 20);
  std::vector<int32_t> costs;
  for (const auto& cost : learn->costs) {
    costs.push_back(cost.count);
  }
  EXPECT_THAT(costs, ElementsAre(3, 1000, 50, 0, 0, 0, 0, 0, 0, 0));

  const auto& maps = tables.businessMapData;
  EXPECT_THAT(maps.GetBusinessMaps(2), ElementsAre(3, 7)) << "in the order of the ids";
  EXPECT_THAT(maps.GetBusinessMaps(6), IsEmpty()) << "five skills are kept";
  EXPECT_EQ(maps.GetBusinessMapNumber(0), 0);
  EXPECT_EQ(maps.GetBusinessMapInfoByIndex(1)->id, 7);
  EXPECT_EQ(maps.GetBusinessMapInfoByIndex(2), nullptr);
  EXPECT_THAT(tables.sociatyConvoyData.GetSociatyConvoyData(1)->maps, ElementsAre(3, 7, 9, 0, 0));

  EXPECT_EQ(tables.lotteryRule.GetSLotteryRule(1)->price, 0) << "the third number is meant";
  EXPECT_EQ(tables.lotteryRule.GetSLotteryRule(1)->tenPrice, 30);
  EXPECT_EQ(tables.lotteryRule.GetSLotteryRule(2)->price, 5);

  const auto* suit = tables.equipSuitData.GetEquipSuitData(4);
  EXPECT_EQ(suit->members.back(), 12);
  EXPECT_EQ(suit->bonuses[1].value, 200);
  EXPECT_EQ(suit->bonuses[2].property, 9);
  EXPECT_EQ(suit->bonuses[2].value, 0);
  EXPECT_THAT(complaints(), IsEmpty());
}

}  // namespace
