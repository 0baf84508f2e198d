#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <vector>

#include "Classes/Data/Goods.h"
#include "Classes/Data/Table.h"

// Tables of the board events: offers and contests that run for a limited time. Each game server has its own events.
// Before the client connects to a game server, CGameDataManager::RefreshActivityData loads the files of that server.
//
// Fields such as `unused3` store columns that nothing uses.
namespace Halvorn {

// The files with the board events of one game server.
struct _SActivityMappingData {
  int32_t server;  // server id

  // These numbers are part of the file names. If `activityConfig` is 3, the client reads ActivityConfig_3.txt.
  int32_t activityConfig;       // all board events
  int32_t serialChargegift;     // rewards for recharges
  int32_t holidayChargegift;    // rewards for holiday recharges
  int32_t yuanbaoCostGift;      // rewards for spent ingots
  int32_t silverCostGift;       // rewards for spent silver
  int32_t singleChargegift;     // rewards for one recharge
  int32_t foundationGift;       // rewards for player levels
  int32_t businessProp;         // merchants' offers
  int32_t lotteryActivityData;  // treasure hunts
};

// The files of each game server, from ActivityMapping.txt.
class CActivityMappingData : public Table<_SActivityMappingData> {
 public:
  CActivityMappingData();
  const _SActivityMappingData* GetActivityMappingData(int32_t serverId) const;
};

// A board event.
struct _SActivityConfigData {
  // A reward. In the file, it has a fourth column, which the client skips.
  struct Reward : Goods {
    static Columns<Reward> columns() { return {&Reward::kind, &Reward::id, &Reward::count, unread(3)}; }
  };

  int32_t id;
  const char* name;
  const char* description;

  // Price of the rewards in ingots. In some events, the player must recharge this number of ingots instead.
  int32_t amount;
  int32_t oldPrice;  // ingots, shown for comparison

  int32_t kind;  // selects title and banner
  std::array<Reward, 6> rewards;
  std::array<int32_t, 3> unused5;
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

  // Goal that the player must reach. Depending on the event, this is a number of recharged yuan, of spent ingots or of
  // spent silver, or his level.
  int32_t threshold;

  std::array<Goods, 6> rewards;
  int32_t unused20;
  const char* text;  // description of a level reward
};

// The rewards of one board event, in the order of their thresholds. Six events have such a table. Their files are those
// from `serialChargegift` to `foundationGift` in _SActivityMappingData.
class CSerialChargegift : public Table<_SSerialChargegift> {
 public:
  CSerialChargegift();
  // Returns the reward at this position, counted from 0. The argument is no id, in spite of the function's name.
  const _SSerialChargegift* GetSSerialChargegiftByID(int32_t position) const;
};

// An exchange that a merchant offers: the player gives him all goods in `price` and gets `goods`.
struct _SMerchantConfigData {
  int32_t id;
  int32_t activity;  // id of the board event
  std::array<Goods, 2> price;
  Goods goods;
};

// The merchants' offers, from BusinessProp.txt. Each merchant belongs to a board event.
class CMerchantConfigData : public Table<_SMerchantConfigData> {
 public:
  using List = std::vector<const _SMerchantConfigData*>;

  CMerchantConfigData();
  // Returns the offers of a board event's merchant, or null if the event has none.
  const List* GetSMerchantConfigDataByType(int32_t activityId) const;
  const _SMerchantConfigData* GetSMerchantConfigDataByID(int32_t id, int32_t activityId) const;

 private:
  void onLoaded(bool isComplete) override;

  std::map<int32_t, List> offersByEvent_;
};

// --- Treasure hunt ---

// A treasure hunt: a board event in which the player pays for draws. Each draw brings him a prize and points. His
// score, the sum of these points, earns him further rewards, and so does his rank among all players in the end.
struct _SLotteryActivityData {
  int32_t id;
  int32_t activity;    // id of the board event
  int32_t rule;        // id in CLotteryRule
  int32_t scoreAward;  // id in CLotteryScoreAward
  int32_t rankAward;   // id in CLotteryRankAward
  int32_t unused3;
  std::array<int32_t, 5> unused6;
};

// The treasure hunts, from LotteryActivityData.txt.
class CLotteryActivityData : public Table<_SLotteryActivityData> {
 public:
  CLotteryActivityData();
  const _SLotteryActivityData* GetSLotteryActivityData(int32_t activityId) const;
};

// The prices of a treasure hunt, and its main prize.
struct _SLotteryRule {
  int32_t id;

  // Prices in silver if `id` is 5, otherwise in ingots.
  int32_t price;     // price of one draw
  int32_t tenPrice;  // price of ten draws

  Goods prize;  // main prize
  std::array<int32_t, 2> unused3;
};

// The prices and main prizes of treasure hunts, from LotteryRule.txt.
class CLotteryRule : public Table<_SLotteryRule> {
 public:
  CLotteryRule();
  const _SLotteryRule* GetSLotteryRule(int32_t ruleId) const;
};

// The rewards for the player's score in a treasure hunt.
struct _SLotteryScoreAward {
  // A reward and the required score.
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
  // Returns the length of `steps`, which is the same in each row.
  static int32_t GetSLotteryScoreAwardSize() { return std::tuple_size_v<decltype(Row::steps)>; }
};

// The rewards for the player's rank at the end of a treasure hunt.
struct _SLotteryRankAward {
  // A reward for the ranks from `best` to `worst`. Rank 1 is the best of all.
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
