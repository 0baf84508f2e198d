// The season of duels between servers. Those who are made up play on the others.
#include <algorithm>
#include <array>
#include <tuple>
#include <utility>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Playback.h"
#include "peer/Reports.h"
#include "peer/Shops.h"
#include "peer/Transaction.h"
#include "peer/areas/Cultivation.h"
#include "peer/areas/Mount.h"

namespace peer {
namespace {

constexpr const char* kOption = "--season";
constexpr int kFightsADay = 5, kGroups = 5;
constexpr size_t kHeroes = 3;

struct FightOutcome {
  std::string name;
  bool won = false;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(FightOutcome, name, won)
};

struct Season {
  static constexpr const char* kName = "season";
  int64_t number = 1;  // of the season to which the rest belongs, but for the points and the shop
  bool joined = false;
  int group = 0;  // of who has joined: he stays in it whatever his level becomes
  uint32_t points = 0, score = 0, levelRewards = 0;
  uint32_t fightsLeft = kFightsADay, changes = 0;  // today
  uint32_t rival = 0;
  bool isDue = false;                // the fight against him is announced
  std::vector<FightOutcome> fights;  // the last one first
  std::vector<Offer> offers;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Season, number, joined, group, points, score, levelRewards, fightsLeft,
                                              changes, rival, isDue, fights, offers)
};

// A season lasts a week from the first day of the world on, and rests on its last day.
constexpr int64_t kDays = 7;
struct Seasons {
  static constexpr const char* kName = "seasons";
  int64_t begun = 0;  // the first one, in days since 1970
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Seasons, begun)
};
int64_t daysSoFar(const World& world) { return world.today() - world.shared<Seasons>().begun; }
int64_t dayOfSeason(const World& world) { return daysSoFar(world) % kDays; }  // from 0
int64_t seasonNumber(const World& world) { return 1 + daysSoFar(world) / kDays; }

enum class Phase { SigningUp, Fighting, Closed };
Phase phase(const World& world) {
  const auto chosen = world.settings.more.find(kOption);
  if (chosen == world.settings.more.end()) return dayOfSeason(world) < kDays - 1 ? Phase::Fighting : Phase::Closed;
  return chosen->second == "fight" ? Phase::Fighting : chosen->second == "signup" ? Phase::SigningUp : Phase::Closed;
}

// By level, so that each has enough players: few have come further than 80.
int groupOf(const Role& role) {
  constexpr int kFirstLevel = 20, kLevels = 12;
  const Season& season = role.state<Season>();
  if (season.joined && season.group > 0) return season.group;
  return std::clamp(1 + (role.level - kFirstLevel) / kLevels, 1, kGroups);
}
uint32_t priceOfChange(const Season& season) { return 20 * (season.changes + 1); }
uint32_t serverOf(const World& world, const Role& player) {
  constexpr uint32_t kOthers[]{1, 2, 4, 6};
  const bool isMadeUp = player.id < Roles::kFirstId;
  return isMadeUp ? kOthers[player.id % std::size(kOthers)] : world.accounts.lastServer(player.account);
}

// Those who are of about the player's level stand around him, the better ones first.
constexpr int kAround = 19;
int placeAmongRivals(const Role& role) { return std::clamp((80 - role.level) * 300 / 70, kAround + 1, 280); }

void chooseRival(World& world, const Role& role, Season& season) {
  const int middle = placeAmongRivals(role);
  const uint32_t former = season.rival;
  while (season.rival == former) {
    season.rival = static_cast<uint32_t>(world.random.between(middle - kAround, middle + kAround));
  }
}

// Who pays for another rival gets one of the lesser half, who is weaker than the former. 0: nobody is.
uint32_t weakerRival(World& world, const Role& role, const Season& season) {
  const auto first = static_cast<uint32_t>(placeAmongRivals(role));
  const Role* former = world.player(season.rival);
  std::vector<uint32_t> weaker;
  for (uint32_t id = first; id <= first + kAround; ++id) {
    if (!former || combatPower(world, *world.player(id)) < combatPower(world, *former)) weaker.push_back(id);
  }
  return weaker.empty() ? 0 : world.random.oneOf(weaker);
}

// --- How it stands ---

// What fights of that group change with such a score.
const Row* gradeOf(const World& world, int group, uint32_t score) {
  enum { Group = 1, Score };
  const Row* grade = nullptr;
  for (const Row& row : world.tables["typed/CrossPKReward"]) {
    if (row.number(Group) != group) continue;
    if (!grade || row.number(Score) <= static_cast<int>(score)) grade = &row;
  }
  return grade;
}
enum Grade { WinScore = 4, WinPoints, LoseScore, LosePoints };

struct Participant {
  const Role* player;
  int power;
  uint32_t score = 0;
};

// Those of a group, the best first. Of those who are made up the strongest win most.
std::vector<Participant> ranking(const World& world, int group) {
  constexpr uint32_t kMadeUp = 300;
  constexpr double kMostWins = 3;  // a day more than lost fights
  constexpr double kDay = 24 * 3600 * 1000;
  const double today = static_cast<double>(world.localNow() % static_cast<int64_t>(kDay)) / kDay;
  const double days = phase(world) == Phase::SigningUp ? 0
                      : phase(world) == Phase::Closed  ? kDays - 1
                                                       : static_cast<double>(dayOfSeason(world)) + today;
  const Row* grade = gradeOf(world, group, 0);
  const double mostScore = kMostWins * days * (grade ? grade->number(WinScore) : 0);
  std::vector<Participant> all;
  for (uint32_t id = 1; id <= kMadeUp; ++id) {
    const Role* player = world.player(id);
    if (groupOf(*player) == group) all.push_back({player, combatPower(world, *player)});
  }
  std::ranges::stable_sort(all, {}, &Participant::power);
  for (size_t weaker = 0; weaker < all.size(); ++weaker) {
    all[weaker].score =
        static_cast<uint32_t>(mostScore * static_cast<double>(weaker) / static_cast<double>(all.size()));
  }
  for (const auto& [id, role] : world.roles.all()) {
    const Season& season = role.state<Season>();
    const bool takesPart = season.joined && season.number == seasonNumber(world);
    if (takesPart && groupOf(role) == group) all.push_back({&role, combatPower(world, role), season.score});
  }
  std::ranges::stable_sort(all, std::greater{},
                           [](const Participant& each) { return std::tuple(each.score, each.power); });
  return all;
}

Body rankRecord(const World& world, const Role& player, int group, uint32_t rank) {
  Body body;
  body.text(player.name, 24).u32(player.id).i32(group).i32(player.level).i32(combatPower(world, player));
  body.u32(serverOf(world, player));
  body.u16(static_cast<uint16_t>(world.tables["HeroBaseData"][player.heroes.front().id].number(HeroColumn::Icon)));
  return body.u32(rank).u8(reincarnationLevel(player)).i32(0);
}

void sendSeason(Session& session) {
  constexpr size_t kBest = 10;  // of each group, and the player
  const World& world = session.world;
  const Role& role = *session.role;
  const Season& season = role.state<Season>();
  const Phase now = phase(world);
  // The player's own group, and then from the highest down, which has the strongest.
  std::array groups{5, 4, 3, 2, 1};
  std::ranges::stable_partition(groups, [own = groupOf(role)](int group) { return group == own; });
  Body lists;
  uint32_t ownRank = 0;
  for (const int group : groups) {
    const std::vector<Participant> all = ranking(world, group);
    Body list;
    uint16_t count = 0;
    for (size_t i = 0; i < all.size(); ++i) {
      const auto rank = static_cast<uint32_t>(i + 1);
      const bool isOwn = all[i].player == &role;
      if (isOwn) ownRank = rank;
      if (i >= kBest && !isOwn) continue;
      list.raw(rankRecord(world, *all[i].player, group, rank).bytes());
      ++count;
    }
    lists.u16(count).raw(list.bytes());
  }
  Body body;
  body.u8(now != Phase::Closed).u8(season.joined).u16(static_cast<uint16_t>(groupOf(role))).u32(season.points);
  body.u32(priceOfChange(season)).u32(season.fightsLeft).u32(season.score).u32(ownRank);
  body.u16(static_cast<uint16_t>(season.levelRewards)).u32(now == Phase::SigningUp ? 1 : 2);
  const int64_t day = dayOfSeason(world);
  body.u32(static_cast<uint32_t>(now == Phase::Closed ? kDays - day : day));  // until the next one, or gone by
  session.send(2, 81, body.raw(lists.bytes()));
}
void giveSeason(Session& session, Reader&) { sendSeason(session); }

void join(Session& session, Reader&) {
  Season& season = session.role->state<Season>();
  const bool possible = phase(session.world) != Phase::Closed && !season.joined;
  if (possible) {
    season.group = groupOf(*session.role);
    season.joined = true;
  }
  session.send(2, 82, Body().u8(possible));
}

// --- Fights ---

bool canFight(Session& session) {
  return session.role->state<Season>().joined && phase(session.world) == Phase::Fighting;
}

void changeRival(Session& session, Reader&) {
  Season& season = session.role->state<Season>();
  const uint32_t weaker = weakerRival(session.world, *session.role, season);
  Transaction transaction(session);
  transaction.require(canFight(session), Refusal::NotOpen)
      .require(!season.isDue, Refusal::NotPossible)
      .require(weaker != 0, Refusal::NotFound)
      .addCost(ingots(priceOfChange(season)));
  if (!transaction.commit()) return;
  ++season.changes;
  season.rival = weaker;
  session.send(2, 83, Body().u32(priceOfChange(season)).u8(1));
  transaction.sendBalances();
}

void announce(Session& session) {
  const World& world = session.world;
  Season& season = session.role->state<Season>();
  const bool isPossible = canFight(session) && (season.isDue || season.fightsLeft > 0);
  if (!isPossible) return session.send(2, 84, Body().u8(0));
  if (!world.player(season.rival)) chooseRival(session.world, *session.role, season);
  if (!std::exchange(season.isDue, true)) --season.fightsLeft;  // who asks again is told the same
  const Role& rival = *world.player(season.rival);
  Body body;
  body.u8(1)
      .u32(serverOf(world, rival))
      .zeros(12)
      .text(rival.name, 24)
      .zeros(4 + 2)
      .u8(static_cast<uint8_t>(rival.level));
  body.zeros(4).u32(static_cast<uint32_t>(combatPower(world, rival)));
  size_t next = body.bytes().size();
  for (const Hero* hero : lineupHeroes(rival)) {
    if (next >= 56 + kHeroes * 970) break;
    body.to(next).u16(hero->id).zeros(6);
    body.u32(static_cast<uint32_t>(totalProperties(world, rival, *hero)[Properties::Life]));
    next += 970;
  }
  session.send(2, 84, body.to(2968));
}

// What the grade says that a fight changes.
void count(const World& world, const Role& role, Season& season, bool won) {
  const Row* grade = gradeOf(world, groupOf(role), season.score);
  if (!grade) return;
  const auto change = [&](uint32_t& number, size_t gain, size_t loss) {
    const int by = won ? grade->number(gain) : -grade->number(loss);
    number = static_cast<uint32_t>(std::max(static_cast<int>(number) + by, 0));
  };
  change(season.score, WinScore, LoseScore);
  change(season.points, WinPoints, LosePoints);
}

// Each comes once, when the score is high enough.
void giveLevelRewards(Session& session, Season& season) {
  enum { Group = 1, Score, FirstItem = 4, SecondItem = 7 };
  std::vector<Gain> gains;
  uint32_t number = 0;
  for (const Row& row : session.world.tables["typed/CrossPKLevelReward"]) {
    if (row.number(Group) != groupOf(*session.role) || number++ < season.levelRewards) continue;
    if (row.number(Score) > static_cast<int>(season.score)) break;
    ++season.levelRewards;
    give(session.world, *session.role, thingAt(row, FirstItem), gains);
    give(session.world, *session.role, thingAt(row, SecondItem), gains);
  }
  if (!gains.empty()) sendGains(session, gains);
}

void fightRival(Session& session) {
  constexpr size_t kRemembered = 10;
  World& world = session.world;
  Role& role = *session.role;
  Season& season = role.state<Season>();
  if (!season.isDue) return session.refuse(Refusal::NotPossible);
  if (!isBattleDue(world, role)) return session.refuse(Refusal::TooEarly);
  season.isDue = false;
  role.lastBattle = world.now();
  const Role& rival = *world.player(season.rival);
  const Duel duel = fightDuel(world, role, rival, {.own = kHeroes, .rivals = kHeroes});
  // Clients expect the whole lineup. Who has no life in it stays away.
  std::vector<Fighter> others = lineup(world, role);
  others.erase(others.begin(), others.begin() + static_cast<ptrdiff_t>(duel.own.size()));
  for (Fighter& hero : others) {
    hero.fullLife = 0;
  }
  sendUnits(session, {&duel.own, &others, &duel.rival});
  sendRecord(session, duel);

  count(world, role, season, duel.isWon());
  season.fights.insert(season.fights.begin(), {rival.name, duel.isWon()});
  season.fights.resize(std::min(season.fights.size(), kRemembered));
  chooseRival(world, role, season);
  giveLevelRewards(session, season);
  sendMoney(session);
}

void fight(Session& session, Reader& request) { request.u8() == 0 ? announce(session) : fightRival(session); }

void giveFights(Session& session, Reader&) {
  const auto& fights = session.role->state<Season>().fights;
  Body body;
  body.u16(static_cast<uint16_t>(fights.size()));
  for (const FightOutcome& fought : fights) {
    body.text(fought.name, 32).u8(fought.won);
  }
  session.send(2, 87, body);
}

// --- The shop ---

constexpr uint8_t kPoints = 0;  // no money of the role
constexpr Offer kWares[] = {{Thing::Item, 502, 20, kPoints, 1},       {Thing::Item, 508, 10, kPoints, 6},
                            {Thing::Item, 1500, 5, kPoints, 12},      {Thing::Item, 700, 2, kPoints, 3},
                            {Thing::Item, 6001, 10, kPoints, 25},     {Thing::Item, 600, 3, kPoints, 18},
                            {Thing::Equipment, 104, 1, kPoints, 120}, {Thing::Hero, 13, 1, kPoints, 400}};

void giveGoods(Session& session, Reader&) {
  Season& season = session.role->state<Season>();
  if (season.offers.empty()) {
    season.offers.assign(std::begin(kWares), std::end(kWares));
    for (Offer& offer : season.offers) {
      if (!isUseful(session.world, *session.role, offer)) offer.stock = 0;
    }
  }
  // The other shops count their goods in one byte, this one in two.
  const Body goods = goodsList(season.offers);
  session.send(2, 85,
               Body().u16(static_cast<uint16_t>(season.offers.size())).raw(std::string_view(goods.bytes()).substr(1)));
}

void sellGoods(Session& session, Reader& request) {
  Season& season = session.role->state<Season>();
  const uint16_t number = request.u16();
  Offer* offer = number > 0 && number <= season.offers.size() ? &season.offers[number - 1u] : nullptr;
  Transaction transaction(session);
  transaction.require(offer && offer->id == request.u32() && offer->stock > 0, Refusal::NotPossible);
  transaction.require(offer && season.points >= offer->price, Refusal::TooFewPoints).withoutStats();
  if (offer) transaction.addReward({static_cast<Thing::Kind>(offer->kind), offer->id, 1});
  if (!transaction.commit()) return;
  season.points -= offer->price;
  --offer->stock;
  session.send(2, 86, Body().u16(number).u32(season.points).raw(reward(transaction.gains().front()).bytes()));
}

// --- Somebody's lead hero ---

void showRival(Session& session, Reader& request) {
  const World& world = session.world;
  request.u32();  // his server
  request.u32();  // and group
  const Role* player = world.player(request.u32());
  if (!player) return session.refuse(Refusal::NotPossible);
  const Hero& lead = player->heroes.front();
  Body body;
  body.u32(player->id).text(player->name, 24).to(44).u8(static_cast<uint8_t>(player->state<Mount>().level));
  body.u16(lead.id).u16(player->level);
  body.i32(leadHeroCombatPower(world, *player));
  for (const float property : totalProperties(world, *player, lead)) {
    body.f32(property);
  }
  constexpr size_t kPieces = 255, kPiece = 76, kKinds = 10;
  Record record(kPieces + kPiece * kKinds);
  record.put(0, body);
  for (const Equipment& piece : player->equipment) {
    const auto kind = static_cast<size_t>(world.tables["EquipBaseData"][piece.id].number(EquipmentColumn::Type));
    if (piece.wearer == lead.uid && kind >= 1 && kind <= kKinds) {
      record.put(kPieces + kPiece * (kind - 1), peer::record(world, *player, piece));
    }
  }
  session.send(2, 95, Body().raw(record.bytes()));
}

void renew(World& world, Role& role) {
  int64_t& begun = world.shared<Seasons>().begun;
  if (begun == 0) begun = world.today();
  Season& season = role.state<Season>();
  const int64_t number = seasonNumber(world);
  if (season.number != number) season = {.number = number, .points = season.points};
  season.fightsLeft = kFightsADay;
  season.changes = 0;
  season.offers.clear();
}

// Whoever logs in knows nothing of a fight that was announced to him: he asks for it again.
void takeBack(Session& session) {
  Season& season = session.role->state<Season>();
  if (std::exchange(season.isDue, false) && season.fightsLeft < kFightsADay) ++season.fightsLeft;
}

const AddArea season({
    .requestHandlers = {{2, 81, giveSeason},
                        {2, 82, join},
                        {2, 83, changeRival},
                        {2, 84, fight},
                        {2, 85, giveGoods},
                        {2, 86, sellGoods},
                        {2, 87, giveFights},
                        {2, 95, showRival}},
    .onLogin = takeBack,
    .onDayStart = renew,
    .sendNewDay = sendSeason,
    .options = {{kOption, "how far the season of duels is, whatever the day: signup, fight or closed"}},
});

}  // namespace
}  // namespace peer
