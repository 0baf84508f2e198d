#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <vector>

#include "Classes/Data/Goods.h"
#include "Classes/Data/Table.h"

// Timed activities. Each game server runs its own: the mapping says which numbered files belong to it, and those tables
// load anew before the server is connected.
namespace Halvorn {

struct _SActivityMappingData {
  int32_t server;
  int32_t activityConfig, serialChargegift, holidayChargegift, yuanbaoCostGift, silverCostGift, singleChargegift,
      foundationGift, businessProp, lotteryActivityData;  // numbers of the server's files
};

class CActivityMappingData : public Table<_SActivityMappingData> {
 public:
  CActivityMappingData();
  const _SActivityMappingData* GetActivityMappingData(int32_t serverId) const;
};

struct _SActivityConfigData {
  // Goods with a fourth column that nobody reads.
  struct Reward : Goods {
    static Columns<Reward> columns() { return {&Reward::kind, &Reward::id, &Reward::count, unread(3)}; }
  };
  int32_t id;
  const char* name;
  const char* description;
  int32_t oldPrice;
  int32_t amount;  // the target, or the price in ingots
  std::array<int32_t, 3> values5;
  int32_t kind;  // picture and title of the activity
  std::array<Reward, 6> rewards;
};

class CActivityConfigData : public Table<_SActivityConfigData> {
 public:
  CActivityConfigData();
  const _SActivityConfigData* GetSActivityConfigDataByID(int32_t activityId) const;
};

// One step of a gift for charging or spending.
struct _SSerialChargegift {
  int32_t id;
  int32_t threshold;  // charged or spent
  std::array<Goods, 6> rewards;
  int32_t value20;
  const char* text;
};

class CSerialChargegift : public Table<_SSerialChargegift> {
 public:
  CSerialChargegift();
  const _SSerialChargegift* GetSSerialChargegiftByID(int32_t position) const;
};

struct _SMerchantConfigData {
  int32_t id;
  int32_t activity;
  std::array<Goods, 2> price;
  Goods goods;  // received
};

class CMerchantConfigData : public Table<_SMerchantConfigData> {
 public:
  using List = std::vector<const _SMerchantConfigData*>;

  CMerchantConfigData();
  const List* GetSMerchantConfigDataByType(int32_t activityId) const;
  const _SMerchantConfigData* GetSMerchantConfigDataByID(int32_t id, int32_t activityId) const;

 private:
  void loaded(bool whole) override;
  std::map<int32_t, List> activities_;
};

// --- Lottery ---

struct _SLotteryActivityData {
  int32_t id;
  int32_t activity;
  int32_t rule;
  int32_t value3;
  int32_t scoreAward, rankAward;
  std::array<int32_t, 5> values6;
};

class CLotteryActivityData : public Table<_SLotteryActivityData> {
 public:
  CLotteryActivityData();
  const _SLotteryActivityData* GetSLotteryActivityData(int32_t activityId) const;
};

struct _SLotteryRule {
  int32_t id;        // under rule 5 the prices are in silver, else in ingots
  int32_t price;     // of one draw
  int32_t tenPrice;  // of ten
  std::array<int32_t, 2> values3;
  Goods prize;  // shown on the lottery screen
};

class CLotteryRule : public Table<_SLotteryRule> {
 public:
  CLotteryRule();
  const _SLotteryRule* GetSLotteryRule(int32_t ruleId) const;
};

struct _SLotteryScoreAward {
  struct Step {
    int32_t score;
    Goods reward;

    static Columns<Step> columns() { return {&Step::score, &Step::reward}; }
  };
  int32_t id;
  std::array<Step, 8> steps;
};

class CLotteryScoreAward : public Table<_SLotteryScoreAward> {
 public:
  CLotteryScoreAward();
  const _SLotteryScoreAward* GetSLotteryScoreAward(int32_t id) const;
  static int32_t GetSLotteryScoreAwardSize() { return std::tuple_size_v<decltype(Row::steps)>; }
};

struct _SLotteryRankAward {
  struct Range {
    int32_t best, worst;
    Goods reward;

    static Columns<Range> columns() { return {&Range::best, &Range::worst, &Range::reward}; }
  };
  int32_t id;
  std::array<Range, 8> ranges;
};

class CLotteryRankAward : public Table<_SLotteryRankAward> {
 public:
  CLotteryRankAward();
  const _SLotteryRankAward* GetSLotteryRankAward(int32_t id) const;
};

}  // namespace Halvorn
