// The treasure hunt, a board event.
//
// The player pays for draws, one or ten at a time. Three single draws a day are free. Each draw brings one of eight
// items and ten points. The sum of a player's points is his score. From certain scores on, he can claim further
// rewards. When the week ends, all players also get rewards for their ranks.
#include "peer/areas/TreasureHunt.h"

#include <algorithm>
#include <functional>
#include <string>
#include <vector>

#include "peer/Area.h"
#include "peer/Transaction.h"
#include "peer/areas/BoardEvents.h"
#include "peer/areas/Mails.h"

namespace peer {
namespace {

// The replies have the same sub ids.
enum TreasureHuntRequest : uint8_t { HuntState = 1, DrawOnce = 2, DrawTenTimes = 3, ClaimScoreReward = 4, Ranking = 5 };

constexpr uint32_t kPointsPerDraw = 10;

// --- Tables ---

// LotteryActivityData: the treasure hunts. The last three columns are the ids of their rows in the other tables.
namespace HuntColumn {
enum : size_t { Event = 1, Rule = 2, ScoreRewards = 4, RankRewards = 5 };
}

// LotteryRule: prices and prizes.
namespace RuleColumn {
enum : size_t {
  Id = 0,
  Price = 1,
  TenPrice = 2,  // price of ten draws
  Prizes = 5     // eight item ids
};
}

// LotteryScoreAward: eight rewards, each after the required score.
namespace ScoreRewardColumn {
enum : size_t { Scores = 1, Rewards = 2, Width = 4 };
}
constexpr size_t kScoreRewards = 8;

// LotteryRankAward: eight rewards, each after the best and the worst rank that earn it.
namespace RankRewardColumn {
enum : size_t { BestRanks = 1, WorstRanks = 2, Rewards = 3, Width = 5 };
}
constexpr size_t kRankRewards = 8;

// Returns the running hunt, or an empty row if there is none. Only one hunt runs at a time.
const Row& currentHunt(const World& world) {
  static const Row kNone;
  for (const Row& row : world.tables["ActivityConfig/LotteryActivityData_1"]) {
    if (isEventRunning(world, row.number(HuntColumn::Event))) return row;
  }
  return kNone;
}

const Row& currentRule(const World& world) {
  return world.tables["LotteryRule"][currentHunt(world).number(HuntColumn::Rule)];
}
const Row& currentScoreRewards(const World& world) {
  return world.tables["LotteryScoreAward"][currentHunt(world).number(HuntColumn::ScoreRewards)];
}

// --- Scores and ranks ---

// Returns the invented score of a bot.
uint32_t botScore(uint32_t botId) {
  // 37 and 900 have no common factor. So the remainders spread the bots evenly over all scores below 900.
  constexpr uint32_t kFactor = 37, kScores = 900;
  const uint32_t score = botId * kFactor % kScores;

  // The nearer a score is to 900, the more points are added, so that the best bots are far ahead of the others.
  constexpr uint32_t kMaxLead = 400;
  const uint32_t lead = kMaxLead / (kScores - score);
  return (score + lead) / kPointsPerDraw * kPointsPerDraw;
}

uint32_t scoreOf(const Role& player) {
  const bool isBot = player.id < Roles::kFirstId;
  return isBot ? botScore(player.id) : player.state<BoardEventState>().score;
}

// Returns the rank that a score has among all players. 1 is the best rank.
int rankOf(const World& world, uint32_t score) {
  const auto isBetter = [score](const Role* player) { return scoreOf(*player) > score; };
  return 1 + static_cast<int>(std::ranges::count_if(world.players(), isBetter));
}

void sendRanking(Session& session) {
  constexpr size_t kShownPlayers = 10, kNameSize = 24;
  std::vector<const Role*> players = session.world.players();
  std::ranges::sort(players, std::greater(), [](const Role* player) { return scoreOf(*player); });
  players.resize(std::min(players.size(), kShownPlayers));

  Body body;
  body.u16(static_cast<uint16_t>(players.size()));
  for (const Role* player : players) {
    body.zeros(2).u32(player->id).text(player->name, kNameSize).u32(scoreOf(*player)).u8(player->vip);
  }
  session.send(23, Ranking, body);
}

// --- Draws ---

// Returns a price from LotteryRule. Returns 0 ingots if no hunt is running.
Thing drawPrice(const Row& rule, size_t column) {
  constexpr int kSilverRule = 5;  // the only rule with prices in silver

  // The table has a text with three numbers, such as "1,2,30". The last one is the amount.
  const std::string& text = rule.text(column);
  const size_t lastComma = text.rfind(',');
  if (lastComma == std::string::npos) return ingots(0);

  const auto amount = static_cast<uint32_t>(std::stoul(text.substr(lastComma + 1)));
  return rule.number(RuleColumn::Id) == kSilverRule ? silver(amount) : ingots(amount);
}

// Gives the player a random prize, and returns its record.
Body drawPrize(Session& session, const Row& rule) {
  constexpr int kPrizes = 8;
  const auto prize = static_cast<size_t>(session.world.random.between(0, kPrizes - 1));
  const auto itemId = static_cast<uint16_t>(rule.number(RuleColumn::Prizes + prize));
  const std::vector<Gain> gains = give(session.world, *session.role, item(itemId));
  return reward(gains.front());
}

void drawOnce(Session& session, Reader&) {
  BoardEventState& state = session.role->state<BoardEventState>();
  const Row& rule = currentRule(session.world);
  const Thing price = drawPrice(rule, RuleColumn::Price);
  const bool isFree = state.freeDraws > 0;

  Transaction transaction(session);
  transaction.require(price.count > 0, Refusal::NotOpen);
  if (!isFree) transaction.addCost(price);
  if (!transaction.commit()) return;

  if (isFree) --state.freeDraws;
  state.score += kPointsPerDraw;
  transaction.sendBalances();
  session.send(23, DrawOnce, drawPrize(session, rule));
  sendTreasureHunt(session);
  sendRanking(session);
}

void drawTenTimes(Session& session, Reader&) {
  constexpr int kDraws = 10;
  const Row& rule = currentRule(session.world);
  const Thing price = drawPrice(rule, RuleColumn::TenPrice);

  Transaction transaction(session);
  transaction.require(price.count > 0, Refusal::NotOpen).addCost(price);
  if (!transaction.commit()) return;

  session.role->state<BoardEventState>().score += kDraws * kPointsPerDraw;
  transaction.sendBalances();

  Body reply;
  reply.u8(kDraws);
  for (int i = 0; i < kDraws; ++i) {
    reply.raw(drawPrize(session, rule).bytes());
  }
  session.send(23, DrawTenTimes, reply);
  sendTreasureHunt(session);
  sendRanking(session);
}

// --- Rewards for scores ---

uint32_t requiredScore(const Row& scoreRewards, size_t index) {
  return static_cast<uint32_t>(scoreRewards.number(ScoreRewardColumn::Scores + index * ScoreRewardColumn::Width));
}
Thing scoreReward(const Row& scoreRewards, size_t index) {
  return thingAt(scoreRewards, ScoreRewardColumn::Rewards + index * ScoreRewardColumn::Width);
}

void claimScoreReward(Session& session, Reader& request) {
  request.u16();  // id of the event, which isn't needed because only one hunt runs
  const uint32_t score = request.u32();

  // The request identifies the reward by its required score.
  const Row& rewards = currentScoreRewards(session.world);
  size_t index = 0;
  while (index < kScoreRewards && requiredScore(rewards, index) != score) {
    ++index;
  }
  // While no hunt is running, all required scores are 0, so 0 must not identify a reward.
  const bool isKnown = score > 0 && index < kScoreRewards;

  BoardEventState& state = session.role->state<BoardEventState>();
  const auto claimedBit = static_cast<uint16_t>(1 << index);
  const bool isReached = score <= state.score;
  const bool isClaimed = (state.scoreClaimed & claimedBit) != 0;
  Transaction transaction(session);
  transaction.require(isKnown && isReached && !isClaimed, Refusal::NotPossible);
  if (isKnown) transaction.addReward(scoreReward(rewards, index));
  if (!transaction.commit()) return;

  state.scoreClaimed |= claimedBit;
  transaction.sendBalances();
  session.send(23, ClaimScoreReward, rewardWithStats(transaction.gains().front()));
  sendTreasureHunt(session);
}

const AddArea treasureHunt({
    .requestHandlers = {{23, HuntState, [](Session& session, Reader&) { sendTreasureHunt(session); }},
                        {23, DrawOnce, drawOnce},
                        {23, DrawTenTimes, drawTenTimes},
                        {23, ClaimScoreReward, claimScoreReward},
                        {23, Ranking, [](Session& session, Reader&) { sendRanking(session); }}},
});

}  // namespace

void sendTreasureHunt(Session& session) {
  const BoardEventState& state = session.role->state<BoardEventState>();
  const auto eventId = static_cast<uint8_t>(currentHunt(session.world).number(HuntColumn::Event));
  const auto freeDraws = static_cast<uint16_t>(state.freeDraws);
  const auto rank = static_cast<uint16_t>(rankOf(session.world, state.score));
  Body body;
  body.u8(eventId).u16(freeDraws).zeros(2).u32(state.score).u16(state.scoreClaimed).u16(rank);
  session.send(23, HuntState, body);
}

void mailScoreRewards(World& world, Role& role) {
  const BoardEventState& state = role.state<BoardEventState>();
  const Row& rewards = currentScoreRewards(world);
  std::vector<Thing> unclaimedRewards;
  for (size_t i = 0; i < kScoreRewards; ++i) {
    const uint32_t score = requiredScore(rewards, i);
    const bool isReached = score > 0 && score <= state.score;
    const bool isClaimed = (state.scoreClaimed >> i & 1) != 0;
    if (isReached && !isClaimed) unclaimedRewards.push_back(scoreReward(rewards, i));
  }
  mailEventRewards(world, role, currentHunt(world).number(HuntColumn::Event), std::move(unclaimedRewards));
}

void mailRankRewards(World& world) {
  const Row& rewards = world.tables["LotteryRankAward"][currentHunt(world).number(HuntColumn::RankRewards)];
  for (const auto& [roleId, role] : world.roles.all()) {
    const uint32_t score = scoreOf(role);
    if (score == 0) continue;

    const int rank = rankOf(world, score);
    for (size_t i = 0; i < kRankRewards; ++i) {
      const size_t offset = i * RankRewardColumn::Width;
      const int bestRank = rewards.number(RankRewardColumn::BestRanks + offset);
      const int worstRank = rewards.number(RankRewardColumn::WorstRanks + offset);
      if (rank < bestRank || rank > worstRank) continue;
      sendMail(world, *world.roles.find(roleId),
               {.title = "寻宝排名奖励",
                .text = "本期寻宝已经结束，你位居第" + std::to_string(rank) + "名。薄礼奉上，下期再会。",
                .things = {thingAt(rewards, RankRewardColumn::Rewards + offset)}});
    }
  }
}

}  // namespace peer
