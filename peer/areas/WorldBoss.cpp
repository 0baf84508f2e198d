// The world boss, whom all players of the server attack together.
//
// A boss comes every half hour, if the one before has been killed. Each attack takes as much of his life as the
// player's combat power allows. Then the player has to wait some seconds until his next attack, or pays ingots to
// attack again at once. He can also buy *inspirations*, which increase the damage and the points of all his attacks on
// this boss.
//
// Attacks bring realm points and heraldry: most for the first ten attacks of a day, and an extra reward for the one
// that kills the boss. From a certain level or VIP level on, the player can let the server attack for him. Bots attack,
// too, so that the boss is killed even if few players take part.
#include <algorithm>
#include <functional>
#include <map>
#include <utility>
#include <vector>

#include "peer/Area.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

// Sub ids of main id 8.
enum AttackMessage : uint8_t { Attack = 11 };
// Sub ids of main id 19.
enum WorldBossMessage : uint8_t {
  AttackOfAnyone = 1,
  Ranking = 2,
  State = 3,
  Revive = 4,
  Inspire = 5,
  AutomaticAttacks = 6,
};

// WorldBossConfig, which has a single row
namespace ConfigColumn {
enum : size_t {
  MinCombatPower = 6,     // required power of the lead hero
  AutomaticVipLevel = 7,  // opens the automatic attacks
  SecondsBetweenAttacks = 8,
  RevivePrice = 9,
  InspirationPrice = 10,
  InspirationBonus = 11,  // percent
  MaxInspirations = 12,
  AutomaticLevel = 16,  // opens them, too
};
}

// WorldBossList: the bosses, in the order in which they come
namespace BossColumn {
enum : size_t { Life = 1 };
}

// --- State ---

// The present world boss, or the last one if he is dead. Moments are in milliseconds since 1970.
struct WorldBoss {
  static constexpr const char* kName = "worldBoss";
  int number = 0;  // counts all bosses since the first one, from 1
  // The moment when he has come. After his death, the moment when the next boss will come.
  int64_t comes = 0;
  int64_t life = 0;                     // 0 after his death
  uint32_t killer = 0;                  // role id
  std::map<uint32_t, uint32_t> damage;  // total damage by role id
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(WorldBoss, number, comes, life, killer, damage)
};

// A role's attacks on world bosses.
struct BossFighter {
  static constexpr const char* kName = "bossFighter";
  bool applied = false;  // the server attacks for the player

  // The day of the last attack, and the number of attacks on this day.
  int64_t day = 0;
  int strikesOfDay = 0;

  // Hundredths of points from earlier attacks, which the player hasn't received yet. He gets them as soon as they make
  // a whole point.
  uint32_t realmParts = 0;
  uint32_t heraldryParts = 0;

  // The number of a boss (see WorldBoss::number). All fields below are only about this boss.
  int number = 0;
  int64_t ready = 0;  // moment from which the next attack is possible
  int strikes = 0;    // number of attacks
  int inspirations = 0;
  int newInspirations = 0;  // bought since the last attack

  // Points from attacks, without the extra reward for killing the boss.
  uint32_t realmPoints = 0;
  uint32_t heraldry = 0;

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(BossFighter, applied, day, strikesOfDay, realmParts, heraldryParts,
                                              number, ready, strikes, inspirations, newInspirations, realmPoints,
                                              heraldry)
};

const Row& config(const World& world) { return world.tables["WorldBossConfig"].front(); }

// Returns the id of a boss in messages, which is the index of his row in WorldBossList. After the last row, the first
// boss comes again. `number` is his WorldBoss::number.
int bossId(const World& world, int number) {
  const auto rowCount = static_cast<int>(world.tables["WorldBossList"].size());
  return std::max(0, number - 1) % std::max(1, rowCount);
}

// Returns the id of the present boss, or of the next one if the last one is dead.
int shownBossId(const World& world) {
  const WorldBoss& boss = world.shared<WorldBoss>();
  const bool isDead = boss.life == 0;
  return bossId(world, isDead ? boss.number + 1 : boss.number);
}

int64_t fullLife(const World& world, const WorldBoss& boss) {
  const auto row = static_cast<size_t>(bossId(world, boss.number));
  return world.tables["WorldBossList"].at(row).number(BossColumn::Life);
}

// Returns the moment when the next boss comes. Bosses come at fixed times of the day, no matter when the last one was
// killed.
int64_t nextBossTime(const World& world) {
  constexpr int kDefaultInterval = 30 * 60;  // seconds
  const int64_t interval = int64_t{1000} * std::max(world.settings.number("--boss", kDefaultInterval), 1);

  // A boss can come up to a second before his time (see World::hasPassed), and can even be killed before it. The next
  // boss must not come at the same time again.
  const int64_t lastMoment = std::max(world.now(), world.shared<WorldBoss>().comes);
  const int64_t localLastMoment = lastMoment + 1000 * world.settings.utcOffset;
  const int64_t timeSinceInterval = localLastMoment % interval;
  return lastMoment - timeSinceInterval + interval;
}

// Returns the role's attacks on the present boss. If they are about an earlier boss, begins to count anew.
BossFighter& fighterOf(const World& world, Role& role) {
  BossFighter& fighter = role.state<BossFighter>();
  const int number = world.shared<WorldBoss>().number;
  if (fighter.number != number) {
    // If the last boss was killed before the player could use his new inspirations, they count for this boss.
    const int unusedInspirations = fighter.newInspirations;
    fighter = {.applied = fighter.applied,
               .day = fighter.day,
               .strikesOfDay = fighter.strikesOfDay,
               .realmParts = fighter.realmParts,
               .heraldryParts = fighter.heraldryParts,
               .number = number,
               .inspirations = unusedInspirations,
               .newInspirations = unusedInspirations};
  }
  return fighter;
}

void sendState(Session& session) {
  const World& world = session.world;
  const WorldBoss& boss = world.shared<WorldBoss>();
  const BossFighter& fighter = fighterOf(world, *session.role);

  // Clients take 0 seconds to mean that the boss is there.
  const bool isAlive = boss.life > 0;
  const uint32_t secondsUntilBoss = isAlive ? 0 : std::max(1u, world.secondsUntil(boss.comes));
  const uint32_t secondsUntilAttack = world.secondsUntil(fighter.ready);
  const auto found = boss.damage.find(session.role->id);
  const uint32_t damage = found == boss.damage.end() ? 0 : found->second;

  Body body;
  body.i32(shownBossId(world)).u32(secondsUntilBoss).i32(static_cast<int32_t>(boss.life)).u32(secondsUntilAttack);
  body.i32(fighter.inspirations).u32(damage).i32(fighter.strikes);
  session.send(19, State, body);
}

void sendStateToAll(const World& world) {
  for (const auto& [id, session] : world.activeSessions) {
    sendState(*session);
  }
}

// --- The ranking by damage ---

struct Attacker {
  uint32_t role;
  uint32_t damage;
};

// Returns all attackers of the boss, the one with the most damage first.
std::vector<Attacker> rankingOf(const WorldBoss& boss) {
  std::vector<Attacker> attackers;
  for (const auto& [role, damage] : boss.damage) {
    attackers.push_back({role, damage});
  }
  std::ranges::stable_sort(attackers, std::greater(), &Attacker::damage);
  return attackers;
}

// Returns the role's rank, or 0 if it hasn't attacked this boss.
uint32_t rankOf(const WorldBoss& boss, uint32_t role) {
  const std::vector<Attacker> ranking = rankingOf(boss);
  const auto found = std::ranges::find(ranking, role, &Attacker::role);
  return found == ranking.end() ? 0 : static_cast<uint32_t>(found - ranking.begin() + 1);
}

// --- Attacks ---

// The points that a player gets for an attack.
struct Points {
  uint32_t realm;
  uint32_t heraldry;
};

// The points for an attack with the lowest worth (see worthOf). The first attacks of a day bring more.
constexpr int kFirstAttacks = 10;
constexpr Points kPointsForFirstAttacks{.realm = 10, .heraldry = 5};
constexpr Points kPointsForLaterAttacks{.realm = 1, .heraldry = 1};

// The extra reward for the attack that kills the boss.
constexpr Points kKillReward{.realm = 200, .heraldry = 100};

// Draws the damage of an attack. It is about as high as the player's combat power, and doesn't depend on the boss.
// Inspirations raise it: `inspiredPercent` is 100 without any.
uint32_t drawDamage(World& world, const Role& player, int inspiredPercent) {
  const int power = std::max(1, combatPower(world, player));
  const int luckPercent = world.random.between(90, 110);
  return static_cast<uint32_t>(int64_t{power} * luckPercent * inspiredPercent / (100 * 100));
}

// Takes life from the boss, and reports the attack to all players. Returns the damage, which is at most the life that
// the boss had left.
uint32_t hitBoss(World& world, const Role& player, uint32_t possibleDamage) {
  WorldBoss& boss = world.shared<WorldBoss>();
  const auto damage = static_cast<uint32_t>(std::min<int64_t>(possibleDamage, boss.life));
  boss.life -= damage;
  boss.damage[player.id] += damage;
  const bool isKilled = boss.life == 0;
  if (isKilled) {
    boss.killer = player.id;
    boss.comes = nextBossTime(world);
  }

  for (const auto& [id, session] : world.activeSessions) {
    // The attacker himself learns from the result of his attack that he has killed the boss.
    const bool announcesDeath = isKilled && id != player.id;
    const auto lifeLeft = static_cast<uint32_t>(boss.life);
    session->send(19, AttackOfAnyone, Body().text(player.name, 28).u32(damage).u32(lifeLeft).u8(announcesDeath));
  }
  return damage;
}

// Returns the factor for the points of an attack: 3 if it has taken at least two thousandths of the boss's full life, 2
// for at least one thousandth, and otherwise 1.
uint32_t worthOf(const World& world, const WorldBoss& boss, uint32_t damage) {
  constexpr uint32_t kMaxWorth = 3;
  const auto thousandths = static_cast<uint32_t>(1000 * int64_t{damage} / fullLife(world, boss));
  return std::min(1 + thousandths, kMaxWorth);
}

// Removes the whole points from a number of hundredths, and returns them.
uint32_t takeWholePoints(uint32_t& hundredths) {
  const uint32_t points = hundredths / 100;
  hundredths %= 100;
  return points;
}

// Counts an attack, and returns the points for it. Inspirations multiply these points, too. Otherwise, very weak and
// very strong players would buy them in vain, because the greater damage doesn't change the worth of their attacks.
Points countAttack(const World& world, BossFighter& fighter, uint32_t worth, int inspiredPercent) {
  if (fighter.day != world.today()) {
    fighter.day = world.today();
    fighter.strikesOfDay = 0;
  }
  const bool isFirstAttack = fighter.strikesOfDay < kFirstAttacks;
  const Points basePoints = isFirstAttack ? kPointsForFirstAttacks : kPointsForLaterAttacks;
  ++fighter.strikesOfDay;
  ++fighter.strikes;

  const uint32_t percent = worth * static_cast<uint32_t>(inspiredPercent);
  fighter.realmParts += basePoints.realm * percent;
  fighter.heraldryParts += basePoints.heraldry * percent;
  const uint32_t realmPoints = takeWholePoints(fighter.realmParts);
  const uint32_t heraldry = takeWholePoints(fighter.heraldryParts);
  fighter.realmPoints += realmPoints;
  fighter.heraldry += heraldry;
  return {.realm = realmPoints, .heraldry = heraldry};
}

// Lets a role attack the boss, because its player has requested it, or automatically. Gives it the points.
void attackFor(World& world, Role& role) {
  const WorldBoss& boss = world.shared<WorldBoss>();
  BossFighter& fighter = fighterOf(world, role);
  const int inspiredPercent = 100 + config(world).number(ConfigColumn::InspirationBonus) * fighter.inspirations;
  const uint32_t damage = hitBoss(world, role, drawDamage(world, role, inspiredPercent));
  const bool isKilled = boss.life == 0;

  Points points = countAttack(world, fighter, worthOf(world, boss, damage), inspiredPercent);
  if (isKilled) {
    points.realm += kKillReward.realm;
    points.heraldry += kKillReward.heraldry;
  }

  // Realm points and forge points are the same number.
  addCapped(role.forgePoints, points.realm);
  addCapped(role.heraldry, points.heraldry);

  fighter.newInspirations = 0;
  fighter.ready = world.now() + int64_t{1000} * config(world).number(ConfigColumn::SecondsBetweenAttacks);
  role.countAction(DailyAction::WorldBoss);
  if (Session* session = world.sessionOf(role.id)) {
    const uint32_t rank = rankOf(boss, role.id);
    session->send(8, Attack, Body().u32(damage).u32(points.realm).u32(points.heraldry).i32(isKilled).u32(rank));
    sendPoints(*session);
  }
  if (isKilled) sendStateToAll(world);
}

// --- What happens every second ---

// Lets the next boss come.
void summonBoss(World& world) {
  WorldBoss& boss = world.shared<WorldBoss>();
  boss = {.number = boss.number + 1, .comes = boss.comes};
  boss.life = fullLife(world, boss);
  sendStateToAll(world);
}

// Returns whether the server should attack for the player now. These attacks are rarer than those that he can make
// himself, because he has nothing to do for them.
bool isAutomaticAttackDue(const World& world, const BossFighter& fighter) {
  constexpr int64_t kSecondsBetweenAutomaticAttacks = 10 * 60;
  if (!fighter.applied) return false;

  const int64_t usualSeconds = config(world).number(ConfigColumn::SecondsBetweenAttacks);
  const int64_t lastAttack = fighter.ready - 1000 * usualSeconds;
  return lastAttack + 1000 * kSecondsBetweenAutomaticAttacks <= world.now();
}

// Lets all roles attack whose players have turned this on.
void makeAutomaticAttacks(World& world) {
  const WorldBoss& boss = world.shared<WorldBoss>();
  for (const auto& [id, unused] : world.roles.all()) {
    if (boss.life == 0) return;
    Role& role = *world.roles.find(id);
    if (isAutomaticAttackDue(world, fighterOf(world, role))) attackFor(world, role);
  }
}

void attackForBot(World& world) {
  constexpr int kLastBot = 30;  // the strongest bots have the smallest ids
  const Role* bot = world.player(static_cast<uint32_t>(world.random.between(1, kLastBot)));
  if (!bot) return;

  hitBoss(world, *bot, drawDamage(world, *bot, 100));
  const bool isKilled = world.shared<WorldBoss>().life == 0;
  if (isKilled) sendStateToAll(world);
}

void everySecond(World& world) {
  constexpr int kSecondsBetweenBots = 3;
  if (world.tables["WorldBossList"].empty()) return;

  const WorldBoss& boss = world.shared<WorldBoss>();
  if (boss.life == 0 && world.hasPassed(boss.comes)) summonBoss(world);
  makeAutomaticAttacks(world);
  const bool isBotDue = world.now() / 1000 % kSecondsBetweenBots == 0;
  if (boss.life > 0 && isBotDue) attackForBot(world);
}

// --- Requests ---

bool isStrongEnough(const Session& session) {
  const int minPower = config(session.world).number(ConfigColumn::MinCombatPower);
  return leadHeroCombatPower(session.world, *session.role) >= minPower;
}

void attack(Session& session, Reader&) {
  World& world = session.world;
  const BossFighter& fighter = fighterOf(world, *session.role);
  const bool isAlive = world.shared<WorldBoss>().life > 0;
  const bool isReady = world.hasPassed(fighter.ready) && !fighter.applied;
  if (!isAlive || !isReady || !isStrongEnough(session)) return session.refuse(Refusal::NotPossible);
  attackFor(world, *session.role);
}

// Returns the 57 bytes that describe an attacker. They are zeros if nobody with this id has attacked the boss.
Body attackerRecord(const World& world, uint32_t id, uint32_t rank, const Points& points) {
  constexpr size_t kRecordSize = 57;
  const WorldBoss& boss = world.shared<WorldBoss>();
  const Role* player = world.player(id);
  const auto found = boss.damage.find(id);
  if (!player || found == boss.damage.end()) return Body().zeros(kRecordSize);

  const uint32_t damage = found->second;
  const auto percent = static_cast<uint8_t>(int64_t{100} * damage / std::max<int64_t>(1, fullLife(world, boss)));
  Body record;
  record.u32(id).u32(player->level).u32(damage).u32(rank).zeros(4);
  record.u32(points.realm).u32(points.heraldry).zeros(4).u8(percent).text(player->name, 24);
  return record;
}

// Sends the records of the player who has killed the boss, of the player himself, and of those with the most damage.
void sendRanking(Session& session, Reader&) {
  constexpr size_t kMaxListed = 10;
  constexpr Points kNoPoints{};  // clients show none in the list
  const World& world = session.world;
  const WorldBoss& boss = world.shared<WorldBoss>();
  const uint32_t ownId = session.role->id;
  const BossFighter& fighter = fighterOf(world, *session.role);
  const Points ownPoints{.realm = fighter.realmPoints, .heraldry = fighter.heraldry};

  std::vector<Attacker> ranking = rankingOf(boss);
  ranking.resize(std::min(ranking.size(), kMaxListed));
  Body body;
  body.raw(attackerRecord(world, boss.killer, rankOf(boss, boss.killer), kKillReward).bytes());
  body.raw(attackerRecord(world, ownId, rankOf(boss, ownId), ownPoints).bytes());
  body.u8(static_cast<uint8_t>(ranking.size()));
  uint32_t rank = 0;
  for (const Attacker& attacker : ranking) {
    ++rank;
    body.raw(attackerRecord(world, attacker.role, rank, kNoPoints).bytes());
  }
  session.send(19, Ranking, body);
}

// Confirms that the player has bought a revival or an inspiration.
void sendBought(Session& session, WorldBossMessage message) {
  constexpr int kSuccess = 1;
  session.send(19, message, Body().i32(shownBossId(session.world)).i32(kSuccess));
}

// Lets the player attack again at once, for ingots.
void revive(Session& session, Reader&) {
  const World& world = session.world;
  BossFighter& fighter = fighterOf(world, *session.role);
  const bool isAlive = world.shared<WorldBoss>().life > 0;
  const bool hasAttackedSinceRevival = fighter.ready > 0;

  // If the waiting time is over already, the player pays nothing.
  const int price = world.hasPassed(fighter.ready) ? 0 : config(world).number(ConfigColumn::RevivePrice);
  Transaction transaction(session);
  transaction.require(isAlive && hasAttackedSinceRevival && !fighter.applied, Refusal::NotPossible)
      .addCost(ingots(static_cast<uint32_t>(price)));
  if (!transaction.commit()) return;

  fighter.ready = 0;
  transaction.sendBalances();
  sendBought(session, Revive);
}

// Sells the player an inspiration. Each one costs more than the one before.
void inspire(Session& session, Reader&) {
  const World& world = session.world;
  BossFighter& fighter = fighterOf(world, *session.role);
  const bool isAlive = world.shared<WorldBoss>().life > 0;
  const int maxInspirations = config(world).number(ConfigColumn::MaxInspirations);
  const int price = config(world).number(ConfigColumn::InspirationPrice) * (fighter.inspirations + 1);
  Transaction transaction(session);
  transaction.require(isAlive && !fighter.applied, Refusal::NotPossible)
      .require(fighter.inspirations < maxInspirations, Refusal::NotPossible)
      .addCost(ingots(static_cast<uint32_t>(price)));
  if (!transaction.commit()) return;

  ++fighter.inspirations;
  ++fighter.newInspirations;
  transaction.sendBalances();
  sendBought(session, Inspire);
}

// Turns the automatic attacks on or off.
void changeAutomaticAttacks(Session& session, Reader& request) {
  Role& role = *session.role;
  const Row& row = config(session.world);
  const bool turnsOn = request.u8() != 0;
  const bool isUnlocked =
      role.vip >= row.number(ConfigColumn::AutomaticVipLevel) || role.level >= row.number(ConfigColumn::AutomaticLevel);
  if (turnsOn && (!isUnlocked || !isStrongEnough(session))) return session.refuse(Refusal::LevelTooLow);

  fighterOf(session.world, role).applied = turnsOn;
  session.send(19, AutomaticAttacks, Body().u32(turnsOn));
}

// --- Events ---

void fillPlayerRecord(const World&, const Role& role, Record& record) {
  constexpr size_t kAttacksAutomatically = 558;
  record.set<uint8_t>(kAttacksAutomatically, role.state<BossFighter>().applied);
}

// Counts today's attacks for the daily tasks. There can be some already: the server also attacks for players who aren't
// in the game, and their day starts only with their next login.
void onDayStart(World& world, Role& role) {
  const BossFighter& fighter = role.state<BossFighter>();
  const bool hasAttackedToday = fighter.day == world.today() && fighter.strikesOfDay > 0;
  if (hasAttackedToday) role.countAction(DailyAction::WorldBoss, fighter.strikesOfDay);
}

const AddArea worldBoss({
    .requestHandlers = {{8, Attack, attack},
                        {19, Ranking, sendRanking},
                        {19, State, [](Session& session, Reader&) { sendState(session); }},
                        {19, Revive, revive},
                        {19, Inspire, inspire},
                        {19, AutomaticAttacks, changeAutomaticAttacks}},
    .fillPlayerRecord = fillPlayerRecord,
    .onLogin = sendState,
    .onDayStart = onDayStart,
    .everySecond = everySecond,
    .options = {{"--boss", "a world boss comes every so many seconds, if the one before has fallen"}},
});

}  // namespace
}  // namespace peer
