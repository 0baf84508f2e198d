// The duels of the season.
//
// - A player who has joined the season can fight five duels a day, with the first three heroes of his lineup.
// - His opponents are bots of about his level. A duel is first announced, so that he sees his opponent, and then
//   fought.
// - Before the announcement, he can pay ingots for a weaker opponent. The first change of a day costs 20 ingots, and
//   each further one 20 more than the one before.
// - A victory raises his score and brings points, and a defeat lowers his score. When the score reaches certain values
//   for the first time, he receives a reward.
#include <algorithm>
#include <climits>
#include <utility>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Playback.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/Mount.h"
#include "peer/areas/Season.h"

namespace peer {
namespace {

// Sub ids of main id 2. A reply has the same sub id as its request.
enum DuelMessage : uint8_t { ChangeOpponent = 83, StartDuel = 84, ListResults = 87, ViewLeadHero = 95 };

constexpr size_t kHeroesPerTeam = 3;

// Returns whether the player has joined the season, and the season is in the phase of the duels.
bool canFight(Session& session) {
  return session.role->state<Season>().joined && seasonPhase(session.world) == SeasonPhase::Duels;
}

// --- The choice of the opponent ---

// The possible opponents of a player are the bots whose ids differ by at most this number from idOfEqualBot(). Bots
// with lower ids are stronger.
constexpr int kMostIdsApart = 19;

// Returns the id of a bot with about the role's level. For very high and very low levels, returns the nearest id that
// has kMostIdsApart possible opponents on both sides.
int idOfEqualBot(const Role& role) {
  // The levels of the first 300 bots fall evenly from the highest to the lowest one.
  constexpr int kBots = 300;
  constexpr int kHighestLevel = 80;
  constexpr int kLowestLevel = 10;
  const int id = (kHighestLevel - role.level) * kBots / (kHighestLevel - kLowestLevel);

  constexpr int kFirstOpponent = 1;
  constexpr int kLastOpponent = 299;
  return std::clamp(id, kFirstOpponent + kMostIdsApart, kLastOpponent - kMostIdsApart);
}

// Chooses a random opponent for the next duel, but not the same one again.
void chooseOpponent(World& world, const Role& role, Season& season) {
  const int equalBot = idOfEqualBot(role);
  const uint32_t formerOpponent = season.rival;
  while (season.rival == formerOpponent) {
    season.rival = static_cast<uint32_t>(world.random.between(equalBot - kMostIdsApart, equalBot + kMostIdsApart));
  }
}

// Returns the id of a random opponent who is weaker than the present one, or 0 if there is none. Looks only at bots
// from idOfEqualBot() on, because those before it are stronger than the player.
uint32_t findWeakerOpponent(World& world, const Role& role, const Season& season) {
  // If no opponent has been chosen yet, every bot counts as weaker.
  const Role* presentOpponent = world.player(season.rival);
  const int presentPower = presentOpponent ? combatPower(world, *presentOpponent) : INT_MAX;

  const auto equalBot = static_cast<uint32_t>(idOfEqualBot(role));
  std::vector<uint32_t> weaker;
  for (uint32_t id = equalBot; id <= equalBot + kMostIdsApart; ++id) {
    if (combatPower(world, *world.player(id)) < presentPower) weaker.push_back(id);
  }
  return weaker.empty() ? 0 : world.random.oneOf(weaker);
}

// Sells the player a weaker opponent for the next duel.
void changeOpponent(Session& session, Reader&) {
  constexpr uint8_t kIsChanged = 1;
  Season& season = session.role->state<Season>();
  const uint32_t opponent = findWeakerOpponent(session.world, *session.role, season);
  Transaction transaction(session);
  transaction.require(canFight(session), Refusal::NotOpen)
      .require(!season.isDue, Refusal::NotPossible)
      .require(opponent != 0, Refusal::NotFound)
      .addCost(ingots(opponentPrice(season)));
  if (!transaction.commit()) return;

  ++season.changes;
  season.rival = opponent;
  const uint32_t nextPrice = opponentPrice(season);  // rises with season.changes
  session.send(2, ChangeOpponent, Body().u32(nextPrice).u8(kIsChanged));
  transaction.sendBalances();
}

// --- Duels ---

// Returns the record of the next opponent, with the heroes who will fight.
Body opponentRecord(const World& world, const Role& opponent) {
  constexpr size_t kHeroSize = 970;  // bytes
  const auto level = static_cast<uint8_t>(opponent.level);
  const auto power = static_cast<uint32_t>(combatPower(world, opponent));
  Body body;
  body.u32(serverOf(world, opponent)).zeros(12).text(opponent.name, 24).zeros(6).u8(level).zeros(4).u32(power);

  std::vector<const Hero*> heroes = lineupHeroes(opponent);
  heroes.resize(kHeroesPerTeam);  // adds null if there are fewer
  for (const Hero* hero : heroes) {
    Body heroRecord;
    if (hero) {
      const auto life = static_cast<uint32_t>(totalProperties(world, opponent, *hero)[Properties::Life]);
      heroRecord.u16(hero->id).zeros(6).u32(life);
    }
    body.raw(heroRecord.padTo(kHeroSize).bytes());
  }
  return body.zeros(2);
}

// Announces the next duel, and sends its opponent. If the duel is already announced, sends the same opponent again.
void announceDuel(Session& session) {
  enum Result : uint8_t { Refused = 0, Announced = 1 };
  World& world = session.world;
  Season& season = session.role->state<Season>();
  bool& isAnnounced = season.isDue;
  const bool canAnnounce = canFight(session) && (isAnnounced || season.fightsLeft > 0);
  if (!canAnnounce) return session.send(2, StartDuel, Body().u8(Refused));

  const bool hasOpponent = world.player(season.rival) != nullptr;
  if (!hasOpponent) chooseOpponent(world, *session.role, season);
  if (!isAnnounced) {
    isAnnounced = true;
    --season.fightsLeft;
  }
  const Body opponent = opponentRecord(world, *world.player(season.rival));
  session.send(2, StartDuel, Body().u8(Announced).raw(opponent.bytes()));
}

// Changes the player's score and points after a duel. His grade decides by how much. Neither falls below 0.
void updateScoreAndPoints(const World& world, const Role& role, Season& season, bool isWon) {
  const Row* grade = findSeasonGrade(world, seasonGroup(role), season.score);
  if (!grade) return;
  using namespace SeasonGradeColumn;
  const int scoreChange = isWon ? grade->number(WinScore) : -grade->number(LoseScore);
  const int pointsChange = isWon ? grade->number(WinPoints) : -grade->number(LosePoints);
  season.score = static_cast<uint32_t>(std::max(static_cast<int>(season.score) + scoreChange, 0));
  season.points = static_cast<uint32_t>(std::max(static_cast<int>(season.points) + pointsChange, 0));
}

// Gives the player the rewards for his score that he hasn't received yet. Each group has rewards of its own, and the
// table sorts them by score.
void giveScoreRewards(Session& session, Season& season) {
  enum Column : size_t { Group = 1, Score = 2, FirstThing = 4, SecondThing = 7 };
  World& world = session.world;
  Role& role = *session.role;
  std::vector<const Row*> rewardsOfGroup;
  for (const Row& row : world.tables["typed/CrossPKLevelReward"]) {
    if (row.number(Group) == seasonGroup(role)) rewardsOfGroup.push_back(&row);
  }

  std::vector<Gain> gains;
  uint32_t& receivedRewards = season.levelRewards;
  while (receivedRewards < rewardsOfGroup.size()) {
    const Row& next = *rewardsOfGroup[receivedRewards];
    const bool isReached = next.number(Score) <= static_cast<int>(season.score);
    if (!isReached) break;
    ++receivedRewards;
    give(world, role, thingAt(next, FirstThing), gains);
    give(world, role, thingAt(next, SecondThing), gains);
  }
  if (!gains.empty()) sendGains(session, gains);
}

// Returns the heroes of the lineup who don't take part in the duel. Clients expect the complete lineup, but don't show
// heroes without life. So this function sets their life to 0.
std::vector<Fighter> absentHeroes(const World& world, const Role& role, size_t heroesInDuel) {
  std::vector<Fighter> heroes = lineup(world, role);
  heroes.erase(heroes.begin(), heroes.begin() + static_cast<ptrdiff_t>(heroesInDuel));
  for (Fighter& hero : heroes) {
    hero.fullLife = 0;
  }
  return heroes;
}

void storeResult(Season& season, const SeasonDuelResult& result) {
  constexpr size_t kMostResults = 10;
  season.fights.insert(season.fights.begin(), result);
  season.fights.resize(std::min(season.fights.size(), kMostResults));
}

// Fights the announced duel, and changes the player's score by its result. Then chooses the next opponent.
void fightAnnouncedDuel(Session& session) {
  World& world = session.world;
  Role& role = *session.role;
  Season& season = role.state<Season>();
  if (!season.isDue) return session.refuse(Refusal::NotPossible);
  if (!isBattleDue(world, role)) return session.refuse(Refusal::BattleTooEarly);
  season.isDue = false;
  role.lastBattle = world.now();

  const Role& opponent = *world.player(season.rival);
  const FoughtBattle duel =
      fightDuel(world, role, opponent, {.maxOwnHeroes = kHeroesPerTeam, .maxOpponents = kHeroesPerTeam});
  const std::vector<Fighter> absent = absentHeroes(world, role, duel.own.size());
  sendUnits(session, {&duel.own, &absent, &duel.opponents});
  finishDuel(session, duel);

  updateScoreAndPoints(world, role, season, duel.isWon());
  storeResult(season, {opponent.name, duel.isWon()});
  chooseOpponent(world, role, season);
  giveScoreRewards(session, season);
  sendMoney(session);  // the rewards can include silver and ingots
}

// Announces a duel or fights it. Clients use the same message for both steps.
void startDuel(Session& session, Reader& request) {
  constexpr uint8_t kAnnounce = 0;
  const uint8_t step = request.u8();
  if (step == kAnnounce) {
    announceDuel(session);
  } else {
    fightAnnouncedDuel(session);
  }
}

void sendResults(Session& session, Reader&) {
  const std::vector<SeasonDuelResult>& results = session.role->state<Season>().fights;
  Body body;
  body.u16(static_cast<uint16_t>(results.size()));
  for (const SeasonDuelResult& result : results) {
    body.text(result.name, 32).u8(result.won);
  }
  session.send(2, ListResults, body);
}

// --- Lead heroes in the ranking ---

// Sends the lead hero of a player or a bot in the ranking, with his equipment.
void sendLeadHero(Session& session, Reader& request) {
  constexpr size_t kMountLevelOffset = 44;
  // The reply ends with a record for each kind of equipment. If the hero wears no piece of a kind, its record is empty.
  constexpr size_t kFirstPieceOffset = 255;
  constexpr size_t kPieceSize = 76;
  constexpr size_t kEquipmentKinds = 10;
  const World& world = session.world;
  request.u32();  // ignored: the server
  request.u32();  // ignored: the group
  const uint32_t playerId = request.u32();
  const Role* player = world.player(playerId);
  if (!player) return session.refuse(Refusal::NotPossible);

  const Hero& leadHero = player->heroes.front();
  const auto mountLevel = static_cast<uint8_t>(player->state<Mount>().level);
  Body body;
  body.u32(player->id).text(player->name, 24).padTo(kMountLevelOffset).u8(mountLevel);
  body.u16(leadHero.id).u16(player->level).i32(leadHeroCombatPower(world, *player));
  for (const float property : totalProperties(world, *player, leadHero)) {
    body.f32(property);
  }

  Record reply(kFirstPieceOffset + kPieceSize * kEquipmentKinds);
  reply.put(0, body);
  for (const Equipment& piece : player->equipment) {
    if (piece.wearer != leadHero.uid) continue;
    const auto kind = static_cast<size_t>(world.tables["EquipBaseData"][piece.id].number(EquipmentColumn::Type));
    const bool hasRecord = kind >= 1 && kind <= kEquipmentKinds;
    if (!hasRecord) continue;
    reply.put(kFirstPieceOffset + kPieceSize * (kind - 1), record(world, *player, piece));
  }
  session.send(2, ViewLeadHero, Body().raw(reply.bytes()));
}

// --- Logins ---

// Cancels an announced duel, because clients forget the announcement when they log in. The player can fight another
// duel in its place, unless a new day has begun since the announcement: then he already has all duels of the day.
void cancelAnnouncement(Session& session) {
  Season& season = session.role->state<Season>();
  const bool wasAnnounced = std::exchange(season.isDue, false);
  if (wasAnnounced && season.fightsLeft < kSeasonDuelsPerDay) ++season.fightsLeft;
}

const AddArea seasonDuels({
    .requestHandlers = {{2, ChangeOpponent, changeOpponent},
                        {2, StartDuel, startDuel},
                        {2, ListResults, sendResults},
                        {2, ViewLeadHero, sendLeadHero}},
    .onLogin = cancelAnnouncement,
});

}  // namespace
}  // namespace peer
