#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <vector>

#include "Classes/Data/Goods.h"
#include "Classes/Data/Table.h"

// Tables of the board events: offers and contests that run for a limited time. Each game server has its own events, so
// the client reads most of these tables again before it connects to a game server.
//
// Nothing uses the fields named `unused`. Their numbers are those of their first columns.
namespace Halvorn {

// The numbers of the files with the board events of one game server. If `activityConfig` is 3, for example, the client
// reads ActivityConfig_3.txt.
struct _SActivityMappingData {
  int32_t server;  // server id
  int32_t activityConfig;
  int32_t serialChargegift;
  int32_t holidayChargegift;
  int32_t yuanbaoCostGift;
  int32_t silverCostGift;
  int32_t singleChargegift;
  int32_t foundationGift;
  int32_t businessProp;
  int32_t lotteryActivityData;
};

// The event files of each game server, from ActivityMapping.txt.
class CActivityMappingData : public Table<_SActivityMappingData> {
 public:
  CActivityMappingData();
  const _SActivityMappingData* GetActivityMappingData(int32_t serverId) const;
};

// A board event.
struct _SActivityConfigData {
  // A reward. Its fourth column is not read.
  struct Reward : Goods {
    static Columns<Reward> columns() { return {&Reward::kind, &Reward::id, &Reward::count, unread(3)}; }
  };

  int32_t id;
  const char* name;
  const char* description;

  int32_t oldPrice;  // ingots, shown beside `amount`
  int32_t amount;    // price in ingots, or the recharge that earns the rewards
  std::array<int32_t, 3> unused5;
  int32_t kind;  // selects title and banner
  std::array<Reward, 6> rewards;
};

// The board events, from ActivityConfig.txt.
class CActivityConfigData : public Table<_SActivityConfigData> {
 public:
  CActivityConfigData();
  const _SActivityConfigData* GetSActivityConfigDataByID(int32_t activityId) const;
};

// A reward for recharging, spending or reaching a level.
struct _SSerialChargegift {
  int32_t id;

  // What earns the reward: yuan recharged, ingots or silver spent, or the player's level, depending on the event.
  int32_t threshold;

  std::array<Goods, 6> rewards;
  int32_t unused20;
  const char* text;  // shown for level rewards
};

// The rewards of one board event, in the order of their thresholds. Six events have a table of this class each, see
// CGameDataManager.
class CSerialChargegift : public Table<_SSerialChargegift> {
 public:
  CSerialChargegift();
  // Returns the row at this position, counted from 0. The argument isn't a row id, in spite of the function's name.
  const _SSerialChargegift* GetSSerialChargegiftByID(int32_t position) const;
};

// Goods that the player can get from the merchant in exchange for others.
struct _SMerchantConfigData {
  int32_t id;
  int32_t activity;  // id of the board event
  std::array<Goods, 2> price;
  Goods goods;
};

// The merchants' offers, from BusinessProp.txt. Several board events can have a merchant.
class CMerchantConfigData : public Table<_SMerchantConfigData> {
 public:
  using List = std::vector<const _SMerchantConfigData*>;

  CMerchantConfigData();
  // Returns the offers of a board event, or null if it has none.
  const List* GetSMerchantConfigDataByType(int32_t activityId) const;

  const _SMerchantConfigData* GetSMerchantConfigDataByID(int32_t id, int32_t activityId) const;

 private:
  void loaded(bool whole) override;

  std::map<int32_t, List> offersByEvent_;
};

// --- Treasure hunt: draws for a price, with rewards for the score and for the rank that they bring ---

// A treasure hunt. Its rules and rewards are in the tables below.
struct _SLotteryActivityData {
  int32_t id;
  int32_t activity;  // id of the board event
  int32_t rule;      // id in CLotteryRule
  int32_t unused3;
  int32_t scoreAward;  // id in CLotteryScoreAward
  int32_t rankAward;   // id in CLotteryRankAward
  std::array<int32_t, 5> unused6;
};

// The treasure hunts, from LotteryActivityData.txt.
class CLotteryActivityData : public Table<_SLotteryActivityData> {
 public:
  CLotteryActivityData();
  const _SLotteryActivityData* GetSLotteryActivityData(int32_t activityId) const;
};

// The prices of a treasure hunt. They are in silver for the rule with the id 5, and in ingots for all others.
struct _SLotteryRule {
  int32_t id;
  int32_t price;     // price of one draw
  int32_t tenPrice;  // price of ten draws
  std::array<int32_t, 2> unused3;
  Goods prize;  // shown as the main prize
};

// The rules of treasure hunts, from LotteryRule.txt.
class CLotteryRule : public Table<_SLotteryRule> {
 public:
  CLotteryRule();
  const _SLotteryRule* GetSLotteryRule(int32_t ruleId) const;
};

// The rewards for the player's score in a treasure hunt.
struct _SLotteryScoreAward {
  // A reward and the score that earns it.
  struct Step {
    int32_t score;
    Goods reward;

    static Columns<Step> columns() { return {&Step::score, &Step::reward}; }
  };

  int32_t id;
  std::array<Step, 8> steps;
};

// The score rewards of treasure hunts, from LotteryScoreAward.txt.
class CLotteryScoreAward : public Table<_SLotteryScoreAward> {
 public:
  CLotteryScoreAward();
  const _SLotteryScoreAward* GetSLotteryScoreAward(int32_t id) const;
  // Returns the number of steps in each row.
  static int32_t GetSLotteryScoreAwardSize() { return std::tuple_size_v<decltype(Row::steps)>; }
};

// The rewards for the player's rank at the end of a treasure hunt.
struct _SLotteryRankAward {
  // A reward and the ranks that earn it.
  struct Range {
    int32_t best;
    int32_t worst;
    Goods reward;

    static Columns<Range> columns() { return {&Range::best, &Range::worst, &Range::reward}; }
  };

  int32_t id;
  std::array<Range, 8> ranges;
};

// The rank rewards of treasure hunts, from LotteryRankAward.txt.
class CLotteryRankAward : public Table<_SLotteryRankAward> {
 public:
  CLotteryRankAward();
  const _SLotteryRankAward* GetSLotteryRankAward(int32_t id) const;
};

}  // namespace Halvorn
