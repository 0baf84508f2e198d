// The dreamland: 100 stages in a row, which become harder and harder.
//
// For each stage, the player chooses one of three missions: an easy, a middle and a hard one. A victory brings *soul
// points*, more for a harder mission, and sometimes an item. With soul points, the player buys *powers*, which raise
// his heroes' properties in the dreamland. The first defeat ends the run, and the player loses his soul points and
// powers. He has two runs a day. If a run hasn't ended by midnight, it continues on the next day.
//
// The ranking shows the players who have won the most stages in one run. When the player has beaten his own record, he
// can claim two ingots for each stage by which he has beaten it.
#include <algorithm>
#include <array>
#include <functional>
#include <utility>
#include <vector>

#include "peer/Area.h"
#include "peer/Battles.h"

namespace peer {
namespace {

// Sub ids of main id 8.
enum DreamlandBattleMessage : uint8_t { OfferStage = 9, FightStage = 10 };
// Sub ids of main id 11.
enum DreamlandPowerMessage : uint8_t { RaisePower = 5 };
// Sub ids of main id 10.
enum DreamlandRankingMessage : uint8_t { SendRanking = 7, ClaimReward = 8 };

constexpr int kRunsPerDay = 2;
constexpr int kStages = 100;

// A role's progress in the dreamland.
struct Dreamland {
  static constexpr const char* kName = "dreamland";

  // The current run.
  int won = 0;                  // stages won
  int points = 0;               // soul points that the player can still spend
  int allPoints = 0;            // all soul points from this run
  std::array<int, 4> powers{};  // levels of the bought powers

  int ended = 0;  // runs that have ended today

  // The best run so far.
  int best = 0;        // stages won
  int bestPoints = 0;  // soul points from this run
  int rewarded = 0;    // stages for which the player has claimed ingots

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Dreamland, won, ended, points, allPoints, powers, best, bestPoints,
                                              rewarded)

  // Returns whether the player can fight in a stage: it is the next one, and today's runs haven't all ended.
  bool isOpen(int stage) const { return ended < kRunsPerDay && stage == won + 1; }

  void endRun() {
    won = 0;
    points = 0;
    allPoints = 0;
    powers = {};
    ++ended;
  }
};

// --- Stages ---

// One of the missions that the player can choose for a stage.
struct Choice {
  int mission = 0;
  // An item for a victory, in addition to the rewards of the mission. Most missions have none.
  Thing prize = {};
};

// Returns the easy, the middle and the hard mission of a stage. They are the same for all players. The dreamland has no
// missions of its own, but uses those of the event dungeons. The higher their ids, the harder they are.
std::array<Choice, 3> choicesOf(int stage) {
  constexpr int kFirstMission = 1001, kLastMission = 1040;
  constexpr int kDistance = 3;  // difference between the ids of two choices
  constexpr int kStagesWithSameMissions = 2;
  constexpr int kLastEasyMission = kLastMission - 2 * kDistance;
  const int easyMission = std::min(kFirstMission + (stage - 1) / kStagesWithSameMissions, kLastEasyMission);
  std::array<Choice, 3> choices{
      Choice{.mission = easyMission},
      Choice{.mission = easyMission + kDistance},
      Choice{.mission = easyMission + 2 * kDistance},
  };

  // In three of four stages, one of the missions has a prize. The number of the stage decides which mission has it, and
  // which item it is.
  constexpr std::array<uint16_t, 6> kPrizes{500, 502, 601, 503, 604, 509};  // item ids
  const bool hasPrize = stage % 4 != 0;
  const auto number = static_cast<size_t>(stage);
  if (hasPrize) choices[number % choices.size()].prize = item(kPrizes[number % kPrizes.size()]);
  return choices;
}

// Sends the missions that are offered for a stage, and the player's soul points.
void sendOffer(Session& session, const Body& offer) {
  const Dreamland& dreamland = session.role->state<Dreamland>();
  const auto points = static_cast<uint32_t>(dreamland.points);
  const auto allPoints = static_cast<uint32_t>(dreamland.allPoints);
  session.send(8, OfferStage, Body().raw(offer.bytes()).u32(points).u32(allPoints));
}

// Sends the soul points after a victory in the last stage. Clients show them when the run ends. There is no further
// stage, so the message has zeros in place of the missions.
void sendFinalPoints(Session& session) {
  constexpr size_t kOfferSize = 17;
  sendOffer(session, Body().zeros(kOfferSize));
}

void offerStage(Session& session, Reader& request) {
  const int stage = request.u16();
  const bool isOpen = session.role->state<Dreamland>().isOpen(stage);
  if (!isOpen || stage > kStages) return session.refuse(Refusal::NotPossible);

  Body offer;
  offer.u16(static_cast<uint16_t>(stage));
  for (const auto& [mission, prize] : choicesOf(stage)) {
    offer.u16(static_cast<uint16_t>(mission)).u16(prize.id).u8(prize.kind);
  }
  sendOffer(session, offer);
}

// --- Powers ---

// Columns of the table DreamlandPower. It has a row for each level that powers can have. Each of the four powers has
// two columns there: its bonus in percent, and its price in soul points.
constexpr size_t bonusColumn(size_t power) { return 1 + 2 * power; }
constexpr size_t priceColumn(size_t power) { return 2 + 2 * power; }

// Returns the properties that the player's powers raise, each with its bonus in percent.
std::vector<std::pair<Properties::Index, int>> bonusesOf(const World& world, const Dreamland& dreamland) {
  // The properties that each power raises. The powers are life, attack, defence and agility.
  const std::vector<Properties::Index> raisedProperties[] = {{Properties::Life},
                                                             {Properties::LowAttack, Properties::HighAttack},
                                                             {Properties::Defence},
                                                             {Properties::Dodging, Properties::Critical}};
  std::vector<std::pair<Properties::Index, int>> bonuses;
  for (size_t power = 0; power < dreamland.powers.size(); ++power) {
    const int level = dreamland.powers[power];
    const int percent = world.tables["DreamlandPower"][level].number(bonusColumn(power));
    for (const Properties::Index property : raisedProperties[power]) {
      bonuses.emplace_back(property, percent);
    }
  }
  return bonuses;
}

// Raises a power by one level, for soul points.
void raisePower(Session& session, Reader& request) {
  Dreamland& dreamland = session.role->state<Dreamland>();
  const uint8_t power = request.u8();
  if (power >= dreamland.powers.size()) return session.refuse(Refusal::NotPossible);

  const Table& levels = session.world.tables["DreamlandPower"];
  const int nextLevel = dreamland.powers[power] + 1;
  if (!levels.has(nextLevel)) return session.refuse(Refusal::NotPossible);
  const int price = levels[nextLevel].number(priceColumn(power));
  if (dreamland.points < price) return session.refuse(Refusal::TooFewPoints);

  dreamland.points -= price;
  dreamland.powers[power] = nextLevel;
  const auto pointsLeft = static_cast<uint32_t>(dreamland.points);
  session.send(11, RaisePower, Body().u8(power).u8(static_cast<uint8_t>(nextLevel)).u32(pointsLeft));
}

// --- Battles ---
//
// In these functions, `difficulty` is 0 for the easy mission of a stage, 1 for the middle one, and 2 for the hard one.

// Returns the strength of the monsters, in percent of what is usual at their level. The strength grows with the stage,
// so that the stages after 67 still become harder, although their missions are always the same.
int strengthOf(int stage, int difficulty) {
  constexpr int kPercentByDifficulty[] = {60, 95, 300};
  const int percentForStage = stage * stage / 5;
  return kPercentByDifficulty[difficulty] + percentForStage;
}

// Adds a won stage and its soul points to the run, and updates the player's best run.
void countVictory(Dreamland& dreamland, int stage, int difficulty) {
  const int pointsForMission = 10 * (difficulty + 1);
  const int points = pointsForMission + stage;
  ++dreamland.won;
  dreamland.points += points;
  dreamland.allPoints += points;
  dreamland.best = std::max(dreamland.best, dreamland.won);
  dreamland.bestPoints = std::max(dreamland.bestPoints, dreamland.allPoints);
}

// Sends the prize and the silver that the player has received for a won stage. If there was no prize, `prize` is empty.
void sendStageReward(Session& session, const Gain& prize, uint32_t silver) {
  constexpr uint8_t kItemKind = Thing::Item - 1;  // clients add 1 to the kind
  session.send(8, FightStage, Body().u8(kItemKind).u16(prize.thing.id).u64(prize.uid).u32(silver));
}

void fightStage(Session& session, Reader& request) {
  World& world = session.world;
  Role& role = *session.role;
  Dreamland& dreamland = role.state<Dreamland>();
  const int stage = request.u16();
  const int mission = request.u16();
  const auto choices = choicesOf(stage);
  const auto chosen = std::ranges::find(choices, mission, &Choice::mission);
  if (!dreamland.isOpen(stage) || chosen == choices.end()) return session.refuse(Refusal::NotPossible);

  const int difficulty = static_cast<int>(chosen - choices.begin());
  const FightOutcome outcome = fight(session, {.kind = Encounter::Dreamland,
                                               .place = stage,
                                               .mission = mission,
                                               .strength = strengthOf(stage, difficulty),
                                               .powers = bonusesOf(world, dreamland)});
  const bool isLost = outcome.stars == 0;
  if (isLost) {
    dreamland.endRun();  // clients do the same when they receive the record
    return;
  }

  countVictory(dreamland, stage, difficulty);
  const bool wasLastStage = dreamland.won == kStages;
  if (wasLastStage) {
    sendFinalPoints(session);
    dreamland.endRun();  // resets the points
  }

  Gain prize;  // stays empty if the mission has no prize
  const bool hasPrize = chosen->prize.kind != Thing::Nothing;
  if (hasPrize) prize = give(world, role, chosen->prize).front();
  sendStageReward(session, prize, outcome.rewards.silver);
}

// --- The ranking and the reward for the best run ---

// Returns the number of stages in the player's best run. Bots have no runs, so the number is made up from their level.
// The strongest bots, which have the smallest ids, get a bonus.
int stagesInBestRun(const Role& player) {
  constexpr int kBonusOfFirstBot = 30;
  const bool isBot = player.account.empty();
  if (!isBot) return player.state<Dreamland>().best;
  return player.level / 3 + kBonusOfFirstBot / static_cast<int>(player.id);
}

// Returns the soul points from the player's best run. For bots, no points are stored, so the number is made up from
// their stages.
int pointsInBestRun(const Role& player) {
  const int storedPoints = player.state<Dreamland>().bestPoints;
  if (storedPoints != 0) return storedPoints;

  // countVictory() gives the number of the stage as points, and 10 more for an easy mission or 20 for a middle one.
  // Bots get 11 to 17 for each mission, as if they had mostly chosen the easy ones.
  const int stages = stagesInBestRun(player);
  const int pointsForStages = stages * (stages + 1) / 2;  // 1 + 2 + ... + stages
  const int pointsPerMission = 11 + static_cast<int>(player.id) % 7;
  return pointsForStages + stages * pointsPerMission;
}

// Sends the players who have won the most stages in one run.
void sendRanking(Session& session, Reader&) {
  constexpr size_t kMaxPlayers = 6;  // no more fit into a message
  constexpr size_t kUnusedBytes = 592;
  const World& world = session.world;
  std::vector<const Role*> players = world.players();
  const auto stagesOf = [](const Role* player) { return stagesInBestRun(*player); };
  std::erase_if(players, [&](const Role* player) { return stagesOf(player) == 0; });
  std::ranges::stable_sort(players, std::greater(), stagesOf);
  players.resize(std::min(players.size(), kMaxPlayers));

  Body body;
  body.u8(static_cast<uint8_t>(players.size()));
  for (const Role* player : players) {
    const auto lineupPower = static_cast<uint32_t>(combatPower(world, *player));
    const auto points = static_cast<uint32_t>(pointsInBestRun(*player));
    const auto stages = static_cast<uint16_t>(stagesOf(player));
    body.u32(player->id).text(player->name, 24).u8(player->race).u8(player->sex);
    body.u8(static_cast<uint8_t>(player->level)).u32(lineupPower).u32(points).u16(stages).zeros(kUnusedBytes);
  }
  session.send(10, SendRanking, body);
}

// Gives the player ingots for each stage that he has won for the first time since he last claimed them. Sends the
// number of ingots, which can be 0.
void claimReward(Session& session, Reader&) {
  constexpr int kIngotsPerStage = 2;
  Role& role = *session.role;
  Dreamland& dreamland = role.state<Dreamland>();
  const int newStages = dreamland.best - dreamland.rewarded;
  const int amount = newStages * kIngotsPerStage;
  if (amount > 0) {
    dreamland.rewarded = dreamland.best;
    addCapped(role.ingots, static_cast<uint32_t>(amount));
    sendMoney(session);
  }
  session.send(10, ClaimReward, Body().i32(amount));
}

// --- Events ---

void fillPlayerRecord(const World&, const Role& role, Record& record) {
  constexpr size_t kStagesWonOffset = 220, kRunsEndedOffset = 221, kPointsOffset = 222, kPowersOffset = 226,
                   kIsRewardClaimedOffset = 340;
  const Dreamland& dreamland = role.state<Dreamland>();
  const bool isRewardClaimed = dreamland.best > 0 && dreamland.best == dreamland.rewarded;
  record.set<uint8_t>(kStagesWonOffset, static_cast<uint8_t>(dreamland.won));
  record.set<uint8_t>(kRunsEndedOffset, static_cast<uint8_t>(dreamland.ended));
  record.set<uint32_t>(kPointsOffset, static_cast<uint32_t>(dreamland.points));
  for (size_t power = 0; power < dreamland.powers.size(); ++power) {
    record.set<uint8_t>(kPowersOffset + power, static_cast<uint8_t>(dreamland.powers[power]));
  }
  record.set<uint8_t>(kIsRewardClaimedOffset, isRewardClaimed);
}

void onDayStart(World&, Role& role) { role.state<Dreamland>().ended = 0; }

const AddArea dreamland({
    .requestHandlers = {{8, OfferStage, offerStage},
                        {8, FightStage, fightStage},
                        {11, RaisePower, raisePower},
                        {10, SendRanking, sendRanking},
                        {10, ClaimReward, claimReward}},
    .fillPlayerRecord = fillPlayerRecord,
    .onDayStart = onDayStart,
});

}  // namespace
}  // namespace peer
