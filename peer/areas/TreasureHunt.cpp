// The treasure hunt, a board event.
//
// The player pays for draws, one or ten at a time. Three single draws a day are free. Each draw brings one of eight
// items and ten points. The sum of a player's points is his score. When the score reaches certain values, he can claim
// further rewards. When the week ends, each player also gets a reward for his rank.
#include "peer/areas/TreasureHunt.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <ranges>
#include <string>
#include <utility>
#include <vector>

#include "peer/Area.h"
#include "peer/Transaction.h"
#include "peer/areas/BoardEvents.h"
#include "peer/areas/Mails.h"

namespace peer {
namespace {

// Sub ids of main id 23, of the requests and of their replies.
enum TreasureHuntRequest : uint8_t { HuntState = 1, DrawOnce = 2, DrawTenTimes = 3, ClaimScoreReward = 4, Ranking = 5 };

constexpr uint32_t kPointsPerDraw = 10;

// --- Tables ---

// LotteryActivityData: the treasure hunts.
namespace HuntColumn {
enum : size_t {
  Event = 1,
  Rule = 2,          // row of LotteryRule
  ScoreRewards = 4,  // row of LotteryScoreAward
  RankRewards = 5    // row of LotteryRankAward
};
}

// LotteryRule: prices and prizes.
namespace RuleColumn {
enum : size_t {
  Id = 0,
  Price = 1,     // price of one draw
  TenPrice = 2,  // price of ten draws
  Prizes = 5     // ids of eight items
};
}
constexpr int kPrizes = 8;

// LotteryScoreAward: rewards for scores. Each row has eight groups of columns: a score, and the reward for reaching it.
namespace ScoreRewardColumn {
enum : size_t { Score = 1, Reward = 2, GroupWidth = 4 };
}
constexpr size_t kScoreRewards = 8;

// LotteryRankAward: rewards for ranks. Each row has eight groups of columns: the best and the worst rank of a range,
// and the reward for each player in this range.
namespace RankRewardColumn {
enum : size_t { BestRank = 1, WorstRank = 2, Reward = 3, GroupWidth = 5 };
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

// The three functions below return the running hunt's row in a table, or an empty row if no hunt is running.

const Row& currentRule(const World& world) {
  return world.tables["LotteryRule"][currentHunt(world).number(HuntColumn::Rule)];
}
const Row& currentScoreRewards(const World& world) {
  return world.tables["LotteryScoreAward"][currentHunt(world).number(HuntColumn::ScoreRewards)];
}
const Row& currentRankRewards(const World& world) {
  return world.tables["LotteryRankAward"][currentHunt(world).number(HuntColumn::RankRewards)];
}

// --- Scores and ranks ---

// Returns the score of a bot. Bots make no draws, so the score is calculated from the bot's id.
uint32_t botScore(uint32_t botId) {
  // Gives 900 successive bots all scores from 0 to 899, in a mixed order. This works with any step that has no common
  // factor with 900.
  constexpr uint32_t kStep = 37, kScores = 900;
  const uint32_t mixedScore = botId * kStep % kScores;

  // Puts the best bots far ahead of the others: the best one gets 400 extra points, the second one 200, the third one
  // 133, and most bots none.
  constexpr uint32_t kMaxExtraPoints = 400;
  const uint32_t extraPoints = kMaxExtraPoints / (kScores - mixedScore);

  // Rounds down, because real players only have multiples of 10 points.
  const uint32_t draws = (mixedScore + extraPoints) / kPointsPerDraw;
  return draws * kPointsPerDraw;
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

// Returns the price in a column of a LotteryRule row. Returns 0 ingots for the empty row that currentRule() returns
// while no hunt is running.
Thing drawPrice(const Row& rule, size_t column) {
  constexpr int kSilverRule = 5;  // the only rule with prices in silver

  // The cell is a text such as "1,2,30". The last number is the price, and the meaning of the others is unknown.
  const std::string& cell = rule.text(column);
  const size_t lastComma = cell.rfind(',');
  if (lastComma == std::string::npos) return ingots(0);

  const auto price = static_cast<uint32_t>(std::stoul(cell.substr(lastComma + 1)));
  return rule.number(RuleColumn::Id) == kSilverRule ? silver(price) : ingots(price);
}

// Gives the player a random prize for a draw, and returns the prize's record for the reply.
//
// The prize isn't a reward of the transaction in which the player pays for the draw. A transaction adds up equal items,
// but the reply to ten draws needs ten records.
Body givePrize(Session& session, const Row& rule) {
  const auto index = static_cast<size_t>(session.world.random.between(0, kPrizes - 1));
  const auto itemId = static_cast<uint16_t>(rule.number(RuleColumn::Prizes + index));
  const std::vector<Gain> gains = give(session.world, *session.role, item(itemId));
  return rewardRecord(gains.front());
}

void drawOnce(Session& session, Reader&) {
  BoardEventState& state = session.role->state<BoardEventState>();
  const Row& rule = currentRule(session.world);
  const Thing price = drawPrice(rule, RuleColumn::Price);
  const bool isHuntRunning = price.count > 0;  // see drawPrice()
  const bool isFree = state.freeDraws > 0;

  Transaction transaction(session);
  transaction.require(isHuntRunning, Refusal::NotOpen);
  if (!isFree) transaction.addCost(price);
  if (!transaction.commit()) return;

  if (isFree) --state.freeDraws;
  state.score += kPointsPerDraw;
  transaction.sendBalances();

  const Body prize = givePrize(session, rule);
  session.send(23, DrawOnce, prize);
  sendTreasureHunt(session);
  sendRanking(session);
}

void drawTenTimes(Session& session, Reader&) {
  constexpr int kDraws = 10;
  const Row& rule = currentRule(session.world);
  const Thing price = drawPrice(rule, RuleColumn::TenPrice);
  const bool isHuntRunning = price.count > 0;  // see drawPrice()

  Transaction transaction(session);
  transaction.require(isHuntRunning, Refusal::NotOpen).addCost(price);
  if (!transaction.commit()) return;

  session.role->state<BoardEventState>().score += kDraws * kPointsPerDraw;
  transaction.sendBalances();

  Body prizes;
  for (int i = 0; i < kDraws; ++i) {
    prizes.raw(givePrize(session, rule).bytes());
  }
  session.send(23, DrawTenTimes, Body().u8(kDraws).raw(prizes.bytes()));
  sendTreasureHunt(session);
  sendRanking(session);
}

// --- Rewards for scores ---

// Returns the score that a reward requires. Returns 0 for the empty row that currentScoreRewards() returns while no
// hunt is running.
uint32_t requiredScore(const Row& scoreRewards, size_t index) {
  const size_t firstColumn = index * ScoreRewardColumn::GroupWidth;
  return static_cast<uint32_t>(scoreRewards.number(firstColumn + ScoreRewardColumn::Score));
}

Thing scoreReward(const Row& scoreRewards, size_t index) {
  const size_t firstColumn = index * ScoreRewardColumn::GroupWidth;
  return thingAt(scoreRewards, firstColumn + ScoreRewardColumn::Reward);
}

// Returns the index of the reward that requires exactly this score, or nothing if there is none.
std::optional<size_t> findScoreReward(const Row& scoreRewards, uint32_t score) {
  if (score == 0) return std::nullopt;  // without a hunt, requiredScore() returns 0 for every reward
  for (size_t i = 0; i < kScoreRewards; ++i) {
    if (requiredScore(scoreRewards, i) == score) return i;
  }
  return std::nullopt;
}

// Returns whether the player has earned the reward with this index, and hasn't claimed it yet.
bool canClaimScoreReward(const BoardEventState& state, const Row& scoreRewards, size_t index) {
  const uint32_t neededScore = requiredScore(scoreRewards, index);
  const bool isHuntRunning = neededScore > 0;
  const bool isClaimed = (state.scoreClaimed & (1 << index)) != 0;
  return isHuntRunning && state.score >= neededScore && !isClaimed;
}

// Handles the claim of a reward, which the request identifies by its required score.
void claimScoreReward(Session& session, Reader& request) {
  request.u16();  // id of the event, which isn't needed, because only one hunt runs at a time
  const uint32_t neededScore = request.u32();
  const Row& rewards = currentScoreRewards(session.world);
  const std::optional<size_t> index = findScoreReward(rewards, neededScore);
  if (!index) return session.refuse(Refusal::NotPossible);

  BoardEventState& state = session.role->state<BoardEventState>();
  Transaction transaction(session);
  transaction.require(canClaimScoreReward(state, rewards, *index), Refusal::NotPossible);
  transaction.addReward(scoreReward(rewards, *index));
  if (!transaction.commit()) return;

  state.scoreClaimed |= static_cast<uint16_t>(1 << *index);
  transaction.sendBalances();
  session.send(23, ClaimScoreReward, rewardWithStats(transaction.gains().front()));
  sendTreasureHunt(session);
}

// --- Rewards for ranks ---

// Mails the player the reward for the range of ranks to which his rank belongs.
void mailRewardForRank(World& world, Role& role, int rank) {
  const Row& rewards = currentRankRewards(world);
  for (size_t i = 0; i < kRankRewards; ++i) {
    const size_t firstColumn = i * RankRewardColumn::GroupWidth;
    const int bestRank = rewards.number(firstColumn + RankRewardColumn::BestRank);
    const int worstRank = rewards.number(firstColumn + RankRewardColumn::WorstRank);
    const bool isInRange = bestRank <= rank && rank <= worstRank;
    if (!isInRange) continue;

    sendMail(world, role,
             {.title = "寻宝排名奖励",
              .text = "本期寻宝已经结束，你位居第" + std::to_string(rank) + "名。薄礼奉上，下期再会。",
              .things = {thingAt(rewards, firstColumn + RankRewardColumn::Reward)}});
  }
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
    if (canClaimScoreReward(state, rewards, i)) unclaimedRewards.push_back(scoreReward(rewards, i));
  }
  const int eventId = currentHunt(world).number(HuntColumn::Event);
  mailEventRewards(world, role, eventId, std::move(unclaimedRewards));
}

void mailRankRewards(World& world) {
  for (const uint32_t roleId : std::views::keys(world.roles.all())) {
    Role& role = *world.roles.find(roleId);
    const uint32_t score = scoreOf(role);
    const bool hasTakenPart = score > 0;
    if (hasTakenPart) mailRewardForRank(world, role, rankOf(world, score));
  }
}

}  // namespace peer
