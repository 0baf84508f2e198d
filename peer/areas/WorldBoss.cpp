// The world boss, whom all players of the server attack together.
//
// - A new boss comes every half hour, unless the last one still lives.
// - Each attack takes about as much of the boss's life as the player's combat power. Then the player has to wait some
//   seconds until his next attack, or pays ingots to attack again at once.
// - He can also buy *inspirations*, which increase the damage and the points of all his attacks on this boss.
// - Attacks bring realm points and heraldry. The first ten attacks of a day bring the most, and the attack that kills
//   the boss brings an extra reward.
// - From a certain level or VIP level on, the player can let the server attack for him.
// - Bots attack, too, so that the boss is killed even if few players take part.
#include <algorithm>
#include <functional>
#include <map>
#include <ranges>
#include <utility>
#include <vector>

#include "peer/Area.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

// Sub id of main id 8, for the player's own attack.
enum AttackMessage : uint8_t { Attack = 11 };
// Sub ids of main id 19. A reply has the same sub id as its request.
enum WorldBossMessage : uint8_t {
  AttackOfAnyone = 1,
  Ranking = 2,
  State = 3,
  Revive = 4,
  Inspire = 5,
  AutomaticAttacks = 6,
};

// Columns of WorldBossConfig, which has a single row. A player who has reached AutomaticLevel or AutomaticVipLevel can
// let the server attack for him.
namespace ConfigColumn {
enum : size_t {
  MinCombatPower = 6,  // required power of the lead hero
  AutomaticVipLevel = 7,
  SecondsBetweenAttacks = 8,
  RevivePrice = 9,
  InspirationPrice = 10,
  InspirationBonus = 11,  // percent
  MaxInspirations = 12,
  AutomaticLevel = 16,  // level of the player
};
}

// Columns of WorldBossList, which has a row for each boss, in the order in which they come.
namespace BossColumn {
enum : size_t { Life = 1 };
}

// --- State ---

// The world boss who came last, alive or dead. Moments are in milliseconds since 1970.
struct WorldBoss {
  static constexpr const char* kName = "worldBoss";

  int number = 0;  // 1 for the server's first boss, 2 for the second one and so on
  // While the boss lives, the moment when he came. After his death, the moment when the next boss will come.
  int64_t comes = 0;
  int64_t life = 0;                     // 0 after his death
  uint32_t killer = 0;                  // role id
  std::map<uint32_t, uint32_t> damage;  // total damage by role id
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(WorldBoss, number, comes, life, killer, damage)

  bool isAlive() const { return life > 0; }
};

// A role's attacks on world bosses.
struct BossFighter {
  static constexpr const char* kName = "bossFighter";

  bool applied = false;  // see hasAutomaticAttacks()

  // Day of the last attack, in days since 1970, and the number of attacks on this day.
  int64_t day = 0;
  int strikesOfDay = 0;

  // Attacks can bring fractions of points. These are the hundredths that the player hasn't received yet. He receives
  // them as soon as they add up to a whole point.
  uint32_t realmParts = 0;
  uint32_t heraldryParts = 0;

  // WorldBoss::number of the boss to whom all fields below belong.
  int number = 0;
  // Moment from which the next attack is possible, or 0 before the first attack and after a revival.
  int64_t ready = 0;
  int strikes = 0;  // number of attacks on this boss
  int inspirations = 0;
  int newInspirations = 0;  // bought since the last attack

  // Points from attacks, without the extra reward for killing the boss.
  uint32_t realmPoints = 0;
  uint32_t heraldry = 0;

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(BossFighter, applied, day, strikesOfDay, realmParts, heraldryParts,
                                              number, ready, strikes, inspirations, newInspirations, realmPoints,
                                              heraldry)

  // Returns whether the server attacks for the player. As long as it does, the player himself can't attack.
  bool hasAutomaticAttacks() const { return applied; }
};

const Row& config(const World& world) { return world.tables["WorldBossConfig"].front(); }

// Returns the id of a boss in messages, which is the index of his row in WorldBossList. `number` is his
// WorldBoss::number. After the boss in the last row, the one in the first row comes again.
int bossId(const World& world, int number) {
  const auto rowCount = static_cast<int>(world.tables["WorldBossList"].size());
  if (number < 1 || rowCount == 0) return 0;  // no boss has come yet, or the table is empty
  return (number - 1) % rowCount;
}

// Returns the id of the boss whom clients show: the living one or, after his death, the next one.
int shownBossId(const World& world) {
  const WorldBoss& boss = world.shared<WorldBoss>();
  return bossId(world, boss.isAlive() ? boss.number : boss.number + 1);
}

int64_t fullLife(const World& world, const WorldBoss& boss) {
  const auto row = static_cast<size_t>(bossId(world, boss.number));
  return world.tables["WorldBossList"].at(row).number(BossColumn::Life);
}

// Returns the moment when the next boss comes. Bosses come at fixed times of the day, such as every full and half hour.
int64_t nextBossTime(const World& world) {
  constexpr int kDefaultInterval = 30 * 60;  // seconds
  const int64_t interval = int64_t{1000} * std::max(world.settings.numberOption("--boss", kDefaultInterval), 1);

  // A boss can come up to a second before his fixed time (see World::hasPassed), and can even be killed before it. Then
  // the next boss must not come at this fixed time, but at the one after it.
  const int64_t lastTime = world.shared<WorldBoss>().comes;
  const int64_t earliest = std::max(world.now(), lastTime);
  const int64_t localEarliest = earliest + 1000 * world.settings.utcOffset;  // in the players' time zone
  const int64_t timeSinceFixedTime = localEarliest % interval;
  return earliest - timeSinceFixedTime + interval;
}

// Returns the role's attacks on the current boss. If the role last attacked an earlier boss, first resets the fields
// that count for a single boss.
BossFighter& updatedFighter(const World& world, Role& role) {
  BossFighter& fighter = role.state<BossFighter>();
  const int number = world.shared<WorldBoss>().number;
  if (fighter.number == number) return fighter;

  // If the earlier boss was killed before the player could use his new inspirations, they count for the current one.
  const int unusedInspirations = fighter.newInspirations;
  fighter = {.applied = fighter.applied,
             .day = fighter.day,
             .strikesOfDay = fighter.strikesOfDay,
             .realmParts = fighter.realmParts,
             .heraldryParts = fighter.heraldryParts,
             .number = number,
             .inspirations = unusedInspirations,
             .newInspirations = unusedInspirations};
  return fighter;
}

// Sends the state of the world boss, and of the player's fight against him.
void sendState(Session& session) {
  const World& world = session.world;
  const WorldBoss& boss = world.shared<WorldBoss>();
  const BossFighter& fighter = updatedFighter(world, *session.role);

  // Clients take 0 seconds to mean that a boss is there. So if he is dead, the time is at least 1.
  const uint32_t secondsUntilBoss = boss.isAlive() ? 0 : std::max(1u, world.secondsUntil(boss.comes));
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
  std::ranges::stable_sort(attackers, std::greater{}, &Attacker::damage);
  return attackers;
}

// Returns the role's rank, or 0 if it hasn't attacked this boss.
uint32_t rankOf(const WorldBoss& boss, uint32_t role) {
  const std::vector<Attacker> ranking = rankingOf(boss);
  const auto found = std::ranges::find(ranking, role, &Attacker::role);
  return found == ranking.end() ? 0 : static_cast<uint32_t>(found - ranking.begin() + 1);
}

// --- Attacks ---

// The points that a player receives for an attack.
struct Points {
  uint32_t realm;
  uint32_t heraldry;
};

// The basic points for an attack. They are multiplied by the attack's strength and by factorForDamage(). The first
// attacks of a day bring more.
constexpr int kFirstAttacks = 10;  // per day
constexpr Points kPointsForFirstAttacks{.realm = 10, .heraldry = 5};
constexpr Points kPointsForLaterAttacks{.realm = 1, .heraldry = 1};

// The extra reward for the attack that kills the boss.
constexpr Points kKillReward{.realm = 200, .heraldry = 100};

// The strength of an attack without inspirations. Inspirations increase the strength, and with it the damage and the
// points of the attack.
constexpr int kPlainStrength = 100;  // percent

// Draws the damage of an attack. Without inspirations, it is about as high as the player's combat power.
uint32_t drawDamage(World& world, const Role& player, int strengthPercent) {
  const int power = std::max(1, combatPower(world, player));
  const int luckPercent = world.random.between(90, 110);
  return static_cast<uint32_t>(int64_t{power} * luckPercent * strengthPercent / (100 * 100));
}

// Takes life from the boss, and reports the attack to all players. If the boss dies, sets the time of the next one.
// Returns the damage, which is at most the life that the boss had left.
uint32_t hitBoss(World& world, const Role& player, uint32_t possibleDamage) {
  WorldBoss& boss = world.shared<WorldBoss>();
  const auto damage = static_cast<uint32_t>(std::min<int64_t>(possibleDamage, boss.life));
  boss.life -= damage;
  boss.damage[player.id] += damage;
  const bool isKilled = !boss.isAlive();
  if (isKilled) {
    boss.killer = player.id;
    boss.comes = nextBossTime(world);
  }

  const auto lifeLeft = static_cast<uint32_t>(boss.life);
  for (const auto& [id, session] : world.activeSessions) {
    // The killer himself learns about the boss's death from the reply to his attack.
    const bool announcesDeath = isKilled && id != player.id;
    session->send(19, AttackOfAnyone, Body().text(player.name, 28).u32(damage).u32(lifeLeft).u8(announcesDeath));
  }
  return damage;
}

// Returns the factor by which the damage of an attack multiplies its points. It is 1 for little damage, 2 from a
// thousandth of the boss's full life on, and 3 from two thousandths on.
uint32_t factorForDamage(const World& world, const WorldBoss& boss, uint32_t damage) {
  constexpr uint32_t kMaxFactor = 3;
  const auto thousandths = static_cast<uint32_t>(1000 * int64_t{damage} / fullLife(world, boss));
  return std::min(1 + thousandths, kMaxFactor);
}

// Returns the whole points in a number of hundredths, and subtracts them from it.
uint32_t takeWholePoints(uint32_t& hundredths) {
  const uint32_t points = hundredths / 100;
  hundredths %= 100;
  return points;
}

// Counts an attack, and returns the points for it.
//
// The points are multiplied by the factor for the attack's damage, and also by its strength, which inspirations
// increase. Otherwise, very weak and very strong players would buy inspirations in vain: their damage factor would stay
// the same.
Points countAttack(const World& world, BossFighter& fighter, uint32_t damageFactor, int strengthPercent) {
  if (fighter.day != world.today()) {
    fighter.day = world.today();
    fighter.strikesOfDay = 0;
  }
  const bool isFirstAttack = fighter.strikesOfDay < kFirstAttacks;
  const Points basePoints = isFirstAttack ? kPointsForFirstAttacks : kPointsForLaterAttacks;
  ++fighter.strikesOfDay;
  ++fighter.strikes;

  const uint32_t percent = damageFactor * static_cast<uint32_t>(strengthPercent);
  uint32_t& realmHundredths = fighter.realmParts;
  uint32_t& heraldryHundredths = fighter.heraldryParts;
  realmHundredths += basePoints.realm * percent;
  heraldryHundredths += basePoints.heraldry * percent;
  const uint32_t realmPoints = takeWholePoints(realmHundredths);
  const uint32_t heraldry = takeWholePoints(heraldryHundredths);
  fighter.realmPoints += realmPoints;
  fighter.heraldry += heraldry;
  return {.realm = realmPoints, .heraldry = heraldry};
}

// Lets a role attack the boss, and gives it the points. The player has requested the attack, or it is automatic.
void attackBoss(World& world, Role& role) {
  const WorldBoss& boss = world.shared<WorldBoss>();
  BossFighter& fighter = updatedFighter(world, role);
  const int bonusPercent = config(world).number(ConfigColumn::InspirationBonus) * fighter.inspirations;
  const int strengthPercent = kPlainStrength + bonusPercent;
  const uint32_t possibleDamage = drawDamage(world, role, strengthPercent);
  const uint32_t damage = hitBoss(world, role, possibleDamage);
  const bool isKilled = !boss.isAlive();

  const uint32_t damageFactor = factorForDamage(world, boss, damage);
  Points points = countAttack(world, fighter, damageFactor, strengthPercent);
  if (isKilled) {
    points.realm += kKillReward.realm;
    points.heraldry += kKillReward.heraldry;
  }

  addCapped(role.forgePoints, points.realm);  // realm points are forge points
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

// --- New bosses, and attacks without a request ---

// Replaces the dead boss by the next one.
void summonBoss(World& world) {
  WorldBoss& boss = world.shared<WorldBoss>();
  boss = {.number = boss.number + 1, .comes = boss.comes};
  boss.life = fullLife(world, boss);
  sendStateToAll(world);
}

// Returns whether the server should attack for the player now. It does so only every ten minutes. The player himself
// could attack much more often, but automatic attacks cost him no effort.
bool isAutomaticAttackDue(const World& world, const BossFighter& fighter) {
  constexpr int64_t kAutomaticInterval = 10 * 60 * 1000;  // milliseconds
  if (!fighter.hasAutomaticAttacks()) return false;

  // attackBoss() has set `ready` to the time of the last attack plus the usual waiting time.
  const int64_t usualWait = int64_t{1000} * config(world).number(ConfigColumn::SecondsBetweenAttacks);
  const int64_t lastAttack = fighter.ready - usualWait;
  return lastAttack + kAutomaticInterval <= world.now();
}

// Attacks for all players for whom an automatic attack is due, until the boss is dead.
void makeAutomaticAttacks(World& world) {
  const WorldBoss& boss = world.shared<WorldBoss>();
  for (const uint32_t roleId : std::views::keys(world.roles.all())) {
    if (!boss.isAlive()) return;
    Role& role = *world.roles.find(roleId);
    if (isAutomaticAttackDue(world, updatedFighter(world, role))) attackBoss(world, role);
  }
}

// Lets one of the thirty strongest bots attack. These are the ones with the lowest ids.
void letBotAttack(World& world) {
  constexpr int kLastId = 30;
  const Role* bot = world.player(static_cast<uint32_t>(world.random.between(1, kLastId)));
  if (!bot) return;

  hitBoss(world, *bot, drawDamage(world, *bot, kPlainStrength));
  const bool isKilled = !world.shared<WorldBoss>().isAlive();
  if (isKilled) sendStateToAll(world);
}

void everySecond(World& world) {
  constexpr int kSecondsBetweenBots = 3;
  if (world.tables["WorldBossList"].empty()) return;

  const WorldBoss& boss = world.shared<WorldBoss>();
  if (!boss.isAlive() && world.hasPassed(boss.comes)) summonBoss(world);
  makeAutomaticAttacks(world);
  const bool isBotDue = world.now() / 1000 % kSecondsBetweenBots == 0;
  if (boss.isAlive() && isBotDue) letBotAttack(world);
}

// --- Requests ---

bool isStrongEnough(const Session& session) {
  const int minPower = config(session.world).number(ConfigColumn::MinCombatPower);
  return leadHeroCombatPower(session.world, *session.role) >= minPower;
}

void handleAttack(Session& session, Reader&) {
  World& world = session.world;
  const BossFighter& fighter = updatedFighter(world, *session.role);
  const bool isBossAlive = world.shared<WorldBoss>().isAlive();
  const bool canAttack = isBossAlive && world.hasPassed(fighter.ready) && !fighter.hasAutomaticAttacks();
  if (!canAttack || !isStrongEnough(session)) return session.refuse(Refusal::NotPossible);
  attackBoss(world, *session.role);
}

// Returns the record of an attacker. It consists of zeros if nobody with this id has attacked the boss.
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

// Sends the records of the boss's killer, of the player himself, and of the ten attackers with the most damage.
void sendRanking(Session& session, Reader&) {
  constexpr size_t kMaxListed = 10;
  constexpr Points kNoPoints{};  // clients don't show them in the list
  const World& world = session.world;
  const WorldBoss& boss = world.shared<WorldBoss>();
  const uint32_t ownId = session.role->id;
  const BossFighter& fighter = updatedFighter(world, *session.role);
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

// Sends the reply to a player who has bought a revival or an inspiration.
void sendBought(Session& session, WorldBossMessage message) {
  constexpr int kSuccess = 1;
  session.send(19, message, Body().i32(shownBossId(session.world)).i32(kSuccess));
}

// Lets the player attack again at once, for ingots.
void revive(Session& session, Reader&) {
  const World& world = session.world;
  BossFighter& fighter = updatedFighter(world, *session.role);
  const bool isBossAlive = world.shared<WorldBoss>().isAlive();
  const bool hasAttackedSinceRevival = fighter.ready > 0;

  // If the waiting time is over already, the player pays nothing.
  const int price = world.hasPassed(fighter.ready) ? 0 : config(world).number(ConfigColumn::RevivePrice);
  Transaction transaction(session);
  transaction.require(isBossAlive && hasAttackedSinceRevival, Refusal::NotPossible)
      .require(!fighter.hasAutomaticAttacks(), Refusal::NotPossible)
      .addCost(ingots(static_cast<uint32_t>(price)));
  if (!transaction.commit()) return;

  fighter.ready = 0;
  transaction.sendBalances();
  sendBought(session, Revive);
}

// Sells the player an inspiration. Each one costs more than the one before.
void inspire(Session& session, Reader&) {
  const World& world = session.world;
  BossFighter& fighter = updatedFighter(world, *session.role);
  const bool isBossAlive = world.shared<WorldBoss>().isAlive();
  const int maxInspirations = config(world).number(ConfigColumn::MaxInspirations);
  const int price = config(world).number(ConfigColumn::InspirationPrice) * (fighter.inspirations + 1);
  Transaction transaction(session);
  transaction.require(isBossAlive && !fighter.hasAutomaticAttacks(), Refusal::NotPossible)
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
  // Clients check the same conditions before the request, so this refusal doesn't need the exact reason.
  const bool canTurnOn = isUnlocked && isStrongEnough(session);
  if (turnsOn && !canTurnOn) return session.refuse(Refusal::LevelTooLow);

  updatedFighter(session.world, role).applied = turnsOn;
  session.send(19, AutomaticAttacks, Body().u32(turnsOn));
}

// --- The player record and new days ---

void fillPlayerRecord(const World&, const Role& role, Record& record) {
  constexpr size_t kAutomaticAttacksOffset = 558;
  record.set<uint8_t>(kAutomaticAttacksOffset, role.state<BossFighter>().hasAutomaticAttacks());
}

// Adds the attacks that the player has already made today to the counters of the daily tasks, which were just reset.
// The server also attacks for players who aren't in the game, and their new day starts only at their next login.
void onDayStart(World& world, Role& role) {
  const BossFighter& fighter = role.state<BossFighter>();
  const bool hasAttackedToday = fighter.day == world.today() && fighter.strikesOfDay > 0;
  if (hasAttackedToday) role.countAction(DailyAction::WorldBoss, fighter.strikesOfDay);
}

const AddArea worldBoss({
    .requestHandlers = {{8, Attack, handleAttack},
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
