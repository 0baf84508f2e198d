// The dreamland: stage after stage until a battle is lost, with powers that last as long; and who came furthest.
#include <algorithm>
#include <array>

#include "peer/Area.h"
#include "peer/Battles.h"

namespace peer {
namespace {

constexpr int kRuns = 2, kStages = 100;

struct Dreamland {
  static constexpr const char* kName = "dreamland";
  int won = 0;    // stages of this run
  int ended = 0;  // runs of today
  int points = 0, allPoints = 0;
  std::array<int, 4> powers{};
  int best = 0, bestPoints = 0;  // of all runs
  int rewarded = 0;              // stages of the best, which have been paid for
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Dreamland, won, ended, points, allPoints, powers, best, bestPoints,
                                              rewarded)

  void end() {
    won = points = allPoints = 0;
    powers = {};
    ++ended;
  }
};

struct Choice {
  int mission;
  Thing reward;
};
// The same for everybody: the missions of the adventures, harder from stage to stage until the last ones come.
std::array<Choice, 3> choicesOf(int stage) {
  constexpr int kFirst = 1001, kStep = 3, kLast = 1040 - 2 * kStep;
  constexpr uint16_t kRewards[] = {500, 502, 601, 503, 604, 509};
  std::array<Choice, 3> choices{};
  for (int i = 0; i < 3; ++i) {
    choices[static_cast<size_t>(i)].mission = std::min(kFirst + (stage - 1) / 2, kLast) + i * kStep;
  }
  if (stage % 4 != 0) choices[static_cast<size_t>(stage % 3)].reward = item(kRewards[stage % 6]);
  return choices;
}

// With the points so far. After the last stage there is nothing else to tell.
void sendOffer(Session& session, int stage) {
  const Dreamland& dreamland = session.role->state<Dreamland>();
  Body body;
  body.u16(static_cast<uint16_t>(stage));
  for (const auto& [mission, reward] : stage ? choicesOf(stage) : std::array<Choice, 3>{}) {
    body.u16(static_cast<uint16_t>(mission)).u16(reward.id).u8(reward.kind);
  }
  body.u32(static_cast<uint32_t>(dreamland.points)).u32(static_cast<uint32_t>(dreamland.allPoints));
  session.send(8, 9, body);
}

void offerStage(Session& session, Reader& request) {
  const Dreamland& dreamland = session.role->state<Dreamland>();
  const int stage = request.u16();
  if (dreamland.ended >= kRuns || stage != dreamland.won + 1 || stage > kStages) {
    return session.refuse(Refusal::NotPossible);
  }
  sendOffer(session, stage);
}

// In percent. The missions end before the stages do, so their enemies grow with the stage.
int strengthOf(int stage, int choice) {
  constexpr int kPercent[] = {60, 95, 300};
  return kPercent[choice] + stage * stage / 5;
}

namespace PowerColumn {
enum : size_t { Bonus = 1, Price = 2 };  // of the first power
}

// Life, attack, defence and agility.
std::vector<std::pair<Properties::Index, int>> powersOf(const World& world, const Dreamland& dreamland) {
  const std::vector<Properties::Index> raised[] = {{Properties::Life},
                                                   {Properties::LowAttack, Properties::HighAttack},
                                                   {Properties::Defence},
                                                   {Properties::Dodging, Properties::Critical}};
  std::vector<std::pair<Properties::Index, int>> powers;
  for (size_t power = 0; power < dreamland.powers.size(); ++power) {
    const int percent = world.tables["DreamlandPower"][dreamland.powers[power]].number(PowerColumn::Bonus + 2 * power);
    for (const Properties::Index property : raised[power]) {
      powers.emplace_back(property, percent);
    }
  }
  return powers;
}

void fightStage(Session& session, Reader& request) {
  World& world = session.world;
  Role& role = *session.role;
  Dreamland& dreamland = role.state<Dreamland>();
  const int stage = request.u16(), mission = request.u16();
  const auto choices = choicesOf(stage);
  const auto chosen = std::ranges::find(choices, mission, &Choice::mission);
  if (dreamland.ended >= kRuns || stage != dreamland.won + 1 || chosen == choices.end()) {
    return session.refuse(Refusal::NotPossible);
  }

  const int choice = static_cast<int>(chosen - choices.begin());
  const Encounter encounter{.kind = Encounter::Dreamland,
                            .place = stage,
                            .mission = mission,
                            .strength = strengthOf(stage, choice),
                            .powers = powersOf(world, dreamland)};
  const FightOutcome fought = fight(session, encounter);
  if (fought.stars == 0) return dreamland.end();
  ++dreamland.won;
  dreamland.points += 10 * (choice + 1) + stage;
  dreamland.allPoints += 10 * (choice + 1) + stage;
  dreamland.best = std::max(dreamland.best, dreamland.won);
  dreamland.bestPoints = std::max(dreamland.bestPoints, dreamland.allPoints);
  if (dreamland.won == kStages) {
    sendOffer(session, 0);
    dreamland.end();
  }

  Gain gain;
  if (chosen->reward.kind != Thing::Nothing) gain = give(world, role, chosen->reward).front();
  const auto kind = static_cast<uint8_t>(std::max(gain.thing.kind - 1, 0));
  session.send(8, 10, Body().u8(kind).u16(gain.thing.id).u64(gain.uid).u32(fought.rewards.silver));
}

void raisePower(Session& session, Reader& request) {
  Dreamland& dreamland = session.role->state<Dreamland>();
  const uint8_t power = request.u8();
  if (power >= dreamland.powers.size()) return session.refuse(Refusal::NotPossible);
  const Table& levels = session.world.tables["DreamlandPower"];
  const int next = dreamland.powers[power] + 1, price = levels[next].number(PowerColumn::Price + 2 * size_t{power});
  if (!levels.has(next)) return session.refuse(Refusal::NotPossible);
  if (dreamland.points < price) return session.refuse(Refusal::TooFewPoints);
  dreamland.points -= price;
  dreamland.powers[power] = next;
  session.send(11, 5, Body().u8(power).u8(static_cast<uint8_t>(next)).u32(static_cast<uint32_t>(dreamland.points)));
}

// --- Who came furthest ---

// Those who are made up have dreamt as far as their level lets them, and the first of them further than that.
int bestOf(const Role& player) {
  constexpr int kFurther = 30;
  const int best = player.state<Dreamland>().best;
  return best || !player.account.empty() ? best : player.level / 3 + kFurther / static_cast<int>(player.id);
}

// Their points are those of fights that were mostly easy.
int pointsOf(const Role& player) {
  const int best = bestOf(player), points = player.state<Dreamland>().bestPoints;
  return points ? points : best * (best + 1) / 2 + best * (11 + static_cast<int>(player.id) % 7);
}

void giveRanks(Session& session, Reader&) {
  constexpr size_t kMost = 6;  // as many as a message holds
  const World& world = session.world;
  std::vector<const Role*> players = world.players();
  std::erase_if(players, [](const Role* player) { return bestOf(*player) == 0; });
  std::ranges::stable_sort(players, std::greater(), [](const Role* player) { return bestOf(*player); });
  players.resize(std::min(players.size(), kMost));
  Body body;
  body.u8(static_cast<uint8_t>(players.size()));
  for (const Role* player : players) {
    const size_t end = body.bytes().size() + 633;
    body.u32(player->id).text(player->name, 24).u8(player->race).u8(player->sex);
    body.u8(static_cast<uint8_t>(player->level)).u32(static_cast<uint32_t>(combatPower(world, *player)));
    body.u32(static_cast<uint32_t>(pointsOf(*player))).u16(static_cast<uint16_t>(bestOf(*player))).to(end);
  }
  session.send(10, 7, body);
}

// For the stages by which the player has come further since the last time.
void reward(Session& session, Reader&) {
  constexpr int kIngotsAStage = 2;
  Role& role = *session.role;
  Dreamland& dreamland = role.state<Dreamland>();
  const int amount = (dreamland.best - dreamland.rewarded) * kIngotsAStage;
  if (amount > 0) {
    dreamland.rewarded = dreamland.best;
    addCapped(role.ingots, static_cast<uint32_t>(amount));
    sendMoney(session);
  }
  session.send(10, 8, Body().i32(amount));
}

void describe(const World&, const Role& role, Record& record) {
  const Dreamland& dreamland = role.state<Dreamland>();
  record.set<uint16_t>(220, static_cast<uint16_t>(dreamland.ended << 8 | dreamland.won));
  record.set<uint32_t>(222, static_cast<uint32_t>(dreamland.points));
  for (size_t power = 0; power < dreamland.powers.size(); ++power) {
    record.set<uint8_t>(226 + power, static_cast<uint8_t>(dreamland.powers[power]));
  }
  record.set<uint8_t>(340, dreamland.best > 0 && dreamland.best == dreamland.rewarded);
}

const AddArea dreamland({
    .requestHandlers =
        {{8, 9, offerStage}, {8, 10, fightStage}, {11, 5, raisePower}, {10, 7, giveRanks}, {10, 8, reward}},
    .fillPlayerRecord = describe,
    .onDayStart = [](World&, Role& role) { role.state<Dreamland>().ended = 0; },
});

}  // namespace
}  // namespace peer
