// The world boss: everybody strikes at the same life, by hand or signed up for it, and so do those who are made up.
#include <algorithm>
#include <utility>

#include "peer/Area.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

constexpr int kEvery = 30 * 60;       // seconds of the day at which a boss comes, unless --boss says otherwise
constexpr int kBetweenStrangers = 3;  // seconds
constexpr uint32_t kRealmPoints = 10, kHeraldry = 5;  // for each of a player's first strikes of a day
constexpr int kFirstStrikes = 10;                     // the others bring one of each
constexpr uint32_t kForTheKill = 20;                  // of them the last blow is worth besides

// Columns of WorldBossConfig.
enum Rule : size_t {
  Power = 6,
  VipLevel,
  CoolDown,
  RevivePrice,
  InspirePrice,
  InspireBonus,
  MostInspirations,
  PlayerLevel = 16
};

// A column of WorldBossList.
constexpr size_t kMaxLife = 1;

struct WorldBoss {
  static constexpr const char* kName = "worldBoss";
  int number = 0;                       // of all that have come
  int64_t comes = 0;                    // milliseconds since 1970
  int64_t life = 0;                     // 0 from its death until the next one comes
  uint32_t killer = 0;                  // a role
  std::map<uint32_t, uint32_t> damage;  // by role
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(WorldBoss, number, comes, life, killer, damage)
};

struct BossFighter {
  static constexpr const char* kName = "bossFighter";
  bool applied = false;  // strikes by himself
  int64_t day = 0;
  int strikesOfDay = 0;
  uint32_t realmParts = 0, heraldryParts = 0;  // hundredths of a point, which wait for the next strikes
  // Against the boss of this number:
  int number = 0;
  int64_t ready = 0;  // milliseconds since 1970
  int strikes = 0;
  int inspirations = 0, newInspirations = 0;  // new are those for which nobody has struck yet
  uint32_t realmPoints = 0, heraldry = 0;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(BossFighter, applied, day, strikesOfDay, realmParts, heraldryParts,
                                              number, ready, strikes, inspirations, newInspirations, realmPoints,
                                              heraldry)
};

const Row& rules(const World& world) { return world.tables["WorldBossConfig"].front(); }
// They come in the order of the list. Its position there is a boss's id.
int idOf(const World& world, int number) {
  const auto bosses = static_cast<int>(world.tables["WorldBossList"].size());
  return std::max(0, number - 1) % std::max(1, bosses);
}
// Of the one who is there, or else of the next one.
int idOf(const World& world, const WorldBoss& boss) { return idOf(world, boss.number + (boss.life == 0)); }
int64_t fullLife(const World& world, const WorldBoss& boss) {
  return world.tables["WorldBossList"].at(static_cast<size_t>(idOf(world, boss.number))).number(kMaxLife);
}
// The next one comes at a fixed time of the day, whenever the last one fell.
int64_t nextBoss(const World& world) {
  const int64_t every = int64_t{1000} * std::max(world.settings.number("--boss", kEvery), 1);
  const int64_t last = std::max(world.now(), world.shared<WorldBoss>().comes);  // he may have been early
  return last + every - (last + 1000 * world.settings.zone) % every;
}

BossFighter& fighter(const World& world, Role& role) {
  BossFighter& fighter = role.state<BossFighter>();
  const int number = world.shared<WorldBoss>().number;
  if (fighter.number != number) {
    fighter = {.applied = fighter.applied,
               .day = fighter.day,
               .strikesOfDay = fighter.strikesOfDay,
               .realmParts = fighter.realmParts,
               .heraldryParts = fighter.heraldryParts,
               .number = number,
               .inspirations = fighter.newInspirations,  // another one was quicker with the last boss
               .newInspirations = fighter.newInspirations};
  }
  return fighter;
}

void sendState(Session& session) {
  const World& world = session.world;
  const WorldBoss& boss = world.shared<WorldBoss>();
  const BossFighter& own = fighter(world, *session.role);
  const auto damage = boss.damage.find(session.role->id);
  session.send(19, 3,
               Body()
                   .i32(idOf(world, boss))
                   .u32(boss.life > 0 ? 0 : std::max(1u, world.secondsUntil(boss.comes)))
                   .i32(static_cast<int32_t>(boss.life))
                   .u32(world.secondsUntil(own.ready))
                   .i32(own.inspirations)
                   .u32(damage == boss.damage.end() ? 0 : damage->second)
                   .i32(own.strikes));
}

void tellAll(const World& world) {
  for (const auto& [id, session] : world.activeSessions) {
    sendState(*session);
  }
}

// --- Strikes ---

std::vector<std::pair<uint32_t, uint32_t>> ranking(const WorldBoss& boss) {
  std::vector<std::pair<uint32_t, uint32_t>> all(boss.damage.begin(), boss.damage.end());
  std::ranges::stable_sort(all, std::greater(), &std::pair<uint32_t, uint32_t>::second);
  return all;
}
uint32_t rankOf(const WorldBoss& boss, uint32_t role) {
  const auto all = ranking(boss);
  const auto place = std::ranges::find(all, role, &std::pair<uint32_t, uint32_t>::first);
  return place == all.end() ? 0 : static_cast<uint32_t>(place - all.begin() + 1);
}

// Everybody sees it. Who has struck learns of a last blow from his own result.
void strike(World& world, const Role& player, uint32_t damage) {
  WorldBoss& boss = world.shared<WorldBoss>();
  damage = static_cast<uint32_t>(std::min<int64_t>(damage, boss.life));
  boss.life -= damage;
  boss.damage[player.id] += damage;
  if (boss.life == 0) {
    boss.killer = player.id;
    boss.comes = nextBoss(world);
  }
  for (const auto& [id, session] : world.activeSessions) {
    Body report;
    report.text(player.name, 28)
        .u32(damage)
        .u32(static_cast<uint32_t>(boss.life))
        .u8(boss.life == 0 && id != player.id);
    session->send(19, 1, report);
  }
}

// What a player's blow takes, about as much as his strength, whoever he is.
uint32_t harm(World& world, const Role& player, int percent = 100) {
  const int power = std::max(1, combatPower(world, player));
  return static_cast<uint32_t>(int64_t{power} * world.random.between(90, 110) * percent / 10000);
}

void strikeAs(World& world, Role& role) {
  BossFighter& own = fighter(world, role);
  WorldBoss& boss = world.shared<WorldBoss>();
  const uint32_t before = boss.damage[role.id];
  const int inspired = 100 + rules(world).number(InspireBonus) * own.inspirations;  // percent
  strike(world, role, harm(world, role, inspired));

  // The harder the strike, the better it is paid: by the thousandths of his life that it takes. What was bought pays
  // however strong the player is, and however little a strike is worth.
  constexpr uint32_t kMost = 3;
  const uint32_t taken = boss.damage[role.id] - before;
  const auto worth = std::min(1 + static_cast<uint32_t>(1000 * int64_t{taken} / fullLife(world, boss)), kMost);
  const bool isLast = boss.life == 0;
  if (std::exchange(own.day, world.today()) != world.today()) own.strikesOfDay = 0;
  const bool isFirst = own.strikesOfDay++ < kFirstStrikes;
  const auto pay = [&](uint32_t most, uint32_t& parts) {
    parts += worth * (isFirst ? most : 1) * static_cast<uint32_t>(inspired);
    return std::exchange(parts, parts % 100) / 100;
  };
  const uint32_t forStrike = pay(kRealmPoints, own.realmParts), heraldryForStrike = pay(kHeraldry, own.heraldryParts);
  const uint32_t realmPoints = forStrike + (isLast ? kForTheKill * kRealmPoints : 0);
  const uint32_t heraldry = heraldryForStrike + (isLast ? kForTheKill * kHeraldry : 0);
  addCapped(role.forgePoints, realmPoints);
  addCapped(role.heraldry, heraldry);
  own.realmPoints += forStrike;
  own.heraldry += heraldryForStrike;
  ++own.strikes;
  own.newInspirations = 0;
  own.ready = world.now() + int64_t{1000} * rules(world).number(CoolDown);
  role.countAction(DailyAction::WorldBoss);
  if (Session* session = world.sessionOf(role.id)) {
    session->send(8, 11, Body().u32(taken).u32(realmPoints).u32(heraldry).i32(isLast).u32(rankOf(boss, role.id)));
    sendPoints(*session);
  }
  if (isLast) tellAll(world);
}

bool isStrongEnough(const Session& session) {
  return leadHeroCombatPower(session.world, *session.role) >= rules(session.world).number(Power);
}

void attack(Session& session, Reader&) {
  World& world = session.world;
  const BossFighter& own = fighter(world, *session.role);
  const bool can = world.shared<WorldBoss>().life > 0 && world.hasPassed(own.ready) && !own.applied;
  if (!can || !isStrongEnough(session)) return session.refuse(Refusal::NotPossible);
  strikeAs(world, *session.role);
}

// Whoever strikes by himself takes his time, since the player has nothing to do for it.
bool isDueAlone(const World& world, const BossFighter& fighter) {
  constexpr int64_t kBetween = 10 * 60;  // seconds
  return fighter.applied && fighter.ready + 1000 * (kBetween - rules(world).number(CoolDown)) <= world.now();
}

void everySecond(World& world) {
  if (world.tables["WorldBossList"].empty()) return;
  WorldBoss& boss = world.shared<WorldBoss>();
  if (boss.life == 0) {
    if (!world.hasPassed(boss.comes)) return;
    boss = {.number = boss.number + 1, .comes = boss.comes};
    boss.life = fullLife(world, boss);
    tellAll(world);
  }
  for (const auto& [id, known] : world.roles.all()) {
    Role& role = *world.roles.find(id);
    if (boss.life > 0 && isDueAlone(world, fighter(world, role))) strikeAs(world, role);
  }
  if (boss.life == 0 || world.now() / 1000 % kBetweenStrangers != 0) return;
  const Role* stranger = world.player(static_cast<uint32_t>(world.random.between(1, 30)));
  if (!stranger) return;
  strike(world, *stranger, harm(world, *stranger));
  if (boss.life == 0) tellAll(world);
}

// --- What players ask ---

// 57 bytes about somebody who has struck; zeros for nobody.
Body record(const World& world, const WorldBoss& boss, uint32_t id, uint32_t rank, uint32_t realmPoints = 0,
            uint32_t heraldry = 0) {
  const Role* player = world.player(id);
  const auto damage = boss.damage.find(id);
  if (!player || damage == boss.damage.end()) return Body().zeros(57);
  const auto share = static_cast<uint8_t>(int64_t{100} * damage->second / std::max<int64_t>(1, fullLife(world, boss)));
  return Body()
      .u32(id)
      .u32(player->level)
      .u32(damage->second)
      .u32(rank)
      .zeros(4)
      .u32(realmPoints)
      .u32(heraldry)
      .zeros(4)
      .u8(share)
      .text(player->name, 24);
}

void giveRanking(Session& session, Reader&) {
  constexpr size_t kListed = 10;
  const World& world = session.world;
  const WorldBoss& boss = world.shared<WorldBoss>();
  const BossFighter& own = fighter(world, *session.role);
  const auto all = ranking(boss);
  const size_t count = std::min(all.size(), kListed);
  Body body;
  body.raw(
      record(world, boss, boss.killer, rankOf(boss, boss.killer), kForTheKill * kRealmPoints, kForTheKill * kHeraldry)
          .bytes());
  body.raw(
      record(world, boss, session.role->id, rankOf(boss, session.role->id), own.realmPoints, own.heraldry).bytes());
  body.u8(static_cast<uint8_t>(count));
  for (size_t i = 0; i < count; ++i) {
    body.raw(record(world, boss, all[i].first, static_cast<uint32_t>(i + 1)).bytes());
  }
  session.send(19, 2, body);
}

void revive(Session& session, Reader&) {
  World& world = session.world;
  BossFighter& own = fighter(world, *session.role);
  Transaction transaction(session);
  transaction.require(world.shared<WorldBoss>().life > 0 && own.ready > 0 && !own.applied, Refusal::NotPossible);
  // Whoever can strike again already pays nothing.
  transaction.addCost(ingots(world.hasPassed(own.ready) ? 0 : static_cast<uint32_t>(rules(world).number(RevivePrice))));
  if (!transaction.commit()) return;
  own.ready = 0;
  transaction.sendBalances();
  session.send(19, 4, Body().i32(idOf(world, world.shared<WorldBoss>())).i32(1));
}

void inspire(Session& session, Reader&) {
  World& world = session.world;
  BossFighter& own = fighter(world, *session.role);
  Transaction transaction(session);
  transaction.require(world.shared<WorldBoss>().life > 0 && !own.applied, Refusal::NotPossible);
  transaction.require(own.inspirations < rules(world).number(MostInspirations), Refusal::NotPossible);
  transaction.addCost(ingots(static_cast<uint32_t>(rules(world).number(InspirePrice) * (own.inspirations + 1))));
  if (!transaction.commit()) return;
  ++own.inspirations;
  ++own.newInspirations;
  transaction.sendBalances();
  session.send(19, 5, Body().i32(idOf(world, world.shared<WorldBoss>())).i32(1));
}

// Who strikes by himself may have begun before he came.
void beginDay(World& world, Role& role) {
  const BossFighter& own = role.state<BossFighter>();
  if (own.day == world.today() && own.strikesOfDay > 0) role.countAction(DailyAction::WorldBoss, own.strikesOfDay);
}

void apply(Session& session, Reader& request) {
  const Role& role = *session.role;
  const Row& row = rules(session.world);
  const bool wants = request.u8() != 0;
  const bool may = role.vip >= row.number(VipLevel) || role.level >= row.number(PlayerLevel);
  if (wants && (!may || !isStrongEnough(session))) return session.refuse(Refusal::LevelTooLow);
  fighter(session.world, *session.role).applied = wants;
  session.send(19, 6, Body().u32(wants));
}

const AddArea worldBoss({
    .requestHandlers = {{8, 11, attack},
                        {19, 2, giveRanking},
                        {19, 3, [](Session& session, Reader&) { sendState(session); }},
                        {19, 4, revive},
                        {19, 5, inspire},
                        {19, 6, apply}},
    .fillPlayerRecord = [](const World&, const Role& role,
                           Record& record) { record.set<uint8_t>(558, role.state<BossFighter>().applied); },
    .onLogin = sendState,
    .onDayStart = beginDay,
    .everySecond = everySecond,
    .options = {{"--boss", "a world boss comes every so many seconds, if the one before has fallen"}},
});

}  // namespace
}  // namespace peer
