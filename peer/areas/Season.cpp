// The season: the calendar, the ranking and the shop. The duels are in SeasonDuels.cpp.
//
// - A season lasts a week. On its last day, it is closed. The first season begins on the first day of the world.
// - Players can join on each of the other days. Their level decides in which of five groups they compete. A player who
//   has joined stays in his group, even if his level rises.
// - Duels change a player's score and his points. The score decides his rank, and begins at 0 in each season. The
//   points are the currency of the season's shop. He keeps them when the season ends.
#include "peer/areas/Season.h"

#include <algorithm>
#include <array>
#include <tuple>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/Cultivation.h"

namespace peer {
namespace {

// Sub ids of main id 2. A reply has the same sub id as its request.
enum SeasonMessage : uint8_t { SeasonState = 81, JoinSeason = 82, ViewShop = 85, BuyGoods = 86 };

constexpr const char* kPhaseOption = "--season";
constexpr int kGroups = 5;

// --- The calendar ---

// The state that all roles share.
struct Seasons {
  static constexpr const char* kName = "seasons";
  // First day of the first season, in days since 1970. 0 before the first login on this server.
  int64_t begun = 0;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Seasons, begun)
};

constexpr int64_t kDaysPerSeason = 7;

int64_t daysSinceFirstSeasonBegan(const World& world) { return world.today() - world.shared<Seasons>().begun; }

// Returns the number of the current day within its season. The first day is 0.
int64_t dayOfSeason(const World& world) { return daysSinceFirstSeasonBegan(world) % kDaysPerSeason; }

int64_t seasonNumber(const World& world) { return 1 + daysSinceFirstSeasonBegan(world) / kDaysPerSeason; }

}  // namespace

SeasonPhase seasonPhase(const World& world) {
  const auto option = world.settings.areaOptions.find(kPhaseOption);
  if (option == world.settings.areaOptions.end()) {
    const bool isLastDay = dayOfSeason(world) == kDaysPerSeason - 1;
    return isLastDay ? SeasonPhase::Closed : SeasonPhase::Duels;
  }
  if (option->second == "fight") return SeasonPhase::Duels;
  if (option->second == "signup") return SeasonPhase::SigningUp;
  return SeasonPhase::Closed;
}

int seasonGroup(const Role& role) {
  // A player stays in the group that he has joined. Files of older servers lack this group.
  const Season& season = role.state<Season>();
  if (season.joined && season.group > 0) return season.group;

  // The groups divide the levels from 20 to 80, because few players have higher ones. All other levels belong to the
  // first or the last group.
  constexpr int kFirstLevel = 20;
  constexpr int kLevelsPerGroup = 12;
  return std::clamp(1 + (role.level - kFirstLevel) / kLevelsPerGroup, 1, kGroups);
}

uint32_t opponentPrice(const Season& season) {
  constexpr uint32_t kPriceRise = 20;  // ingots
  return kPriceRise * (season.changes + 1);
}

uint32_t serverOf(const World& world, const Role& player) {
  constexpr uint32_t kOtherServers[]{1, 2, 4, 6};
  const bool isBot = player.id < Roles::kFirstId;
  if (isBot) return kOtherServers[player.id % std::size(kOtherServers)];
  return world.accounts.lastServer(player.account);
}

const Row* findSeasonGrade(const World& world, int group, uint32_t score) {
  // The grades of a group are sorted by score, so the last reached one is the highest. If none is reached, the first
  // one counts.
  const Row* grade = nullptr;
  for (const Row& row : world.tables["typed/CrossPKReward"]) {
    if (row.number(SeasonGradeColumn::Group) != group) continue;
    const bool isFirst = grade == nullptr;
    const bool isReached = row.number(SeasonGradeColumn::Score) <= static_cast<int>(score);
    if (isFirst || isReached) grade = &row;
  }
  return grade;
}

namespace {

// --- The ranking ---

// A player or a bot in the ranking.
struct Participant {
  const Role* player;
  int power;  // combat power
  uint32_t score = 0;
};

// Returns for how long duels have been possible in this season, in days with fractions.
double daysOfDuels(const World& world) {
  constexpr int64_t kDay = 24 * 3600 * 1000;  // milliseconds
  const SeasonPhase phase = seasonPhase(world);
  if (phase == SeasonPhase::SigningUp) return 0;
  if (phase == SeasonPhase::Closed) return kDaysPerSeason - 1;  // the last day has no duels

  const int64_t millisecondsToday = world.localNow() % kDay;
  const double partOfToday = static_cast<double>(millisecondsToday) / static_cast<double>(kDay);
  return static_cast<double>(dayOfSeason(world)) + partOfToday;
}

// Returns the bots of a group, the weakest first. Their scores are invented, and grow all the time during the season.
// The stronger a bot is, the faster his score grows. The strongest one gets about the score of three victories a day.
std::vector<Participant> participatingBots(const World& world, int group) {
  constexpr uint32_t kBots = 300;
  constexpr double kVictoriesPerDay = 3;
  std::vector<Participant> bots;
  for (uint32_t id = 1; id <= kBots; ++id) {
    const Role* bot = world.player(id);
    if (seasonGroup(*bot) == group) bots.push_back({bot, combatPower(world, *bot)});
  }
  std::ranges::stable_sort(bots, {}, &Participant::power);

  const Row* grade = findSeasonGrade(world, group, 0);
  const int scorePerVictory = grade ? grade->number(SeasonGradeColumn::WinScore) : 0;
  const double highestScore = kVictoriesPerDay * daysOfDuels(world) * scorePerVictory;
  const auto botCount = static_cast<double>(bots.size());
  for (size_t i = 0; i < bots.size(); ++i) {
    const auto weakerBots = static_cast<double>(i);
    bots[i].score = static_cast<uint32_t>(highestScore * weakerBots / botCount);
  }
  return bots;
}

// Returns all participants of a group, the best first.
std::vector<Participant> ranking(const World& world, int group) {
  std::vector<Participant> participants = participatingBots(world, group);
  for (const auto& [id, role] : world.roles.all()) {
    const Season& season = role.state<Season>();
    // If a role hasn't been online in this season, its state still belongs to an earlier one.
    const bool participates = season.joined && season.number == seasonNumber(world);
    if (!participates || seasonGroup(role) != group) continue;
    participants.push_back({&role, combatPower(world, role), season.score});
  }
  std::ranges::stable_sort(participants, std::greater{}, [](const Participant& participant) {
    return std::tuple(participant.score, participant.power);
  });
  return participants;
}

Body participantRecord(const World& world, const Participant& participant, int group, uint32_t rank) {
  const Role& player = *participant.player;
  const Hero& leadHero = player.heroes.front();
  const auto icon = static_cast<uint16_t>(world.tables["HeroBaseData"][leadHero.id].number(HeroColumn::Icon));
  return Body()
      .text(player.name, 24)
      .u32(player.id)
      .i32(group)
      .i32(player.level)
      .i32(participant.power)
      .u32(serverOf(world, player))
      .u16(icon)
      .u32(rank)
      .u8(reincarnationLevel(player))
      .zeros(4);
}

// The ranking of one or several groups, as messages contain it.
struct SentRanking {
  Body body;             // for each group, the number of sent participants and their records
  uint32_t ownRank = 0;  // the player's rank in his group, or 0 if this ranking doesn't contain him
};

// Returns the ranking of a group. Its body contains the ten best participants, and also the player himself if he is in
// the ranking.
SentRanking groupRanking(const World& world, int group, const Role& ownRole) {
  constexpr uint32_t kShownRanks = 10;
  SentRanking result;
  Body records;
  uint16_t count = 0;
  uint32_t rank = 0;
  for (const Participant& participant : ranking(world, group)) {
    ++rank;
    const bool isOwn = participant.player == &ownRole;
    if (isOwn) result.ownRank = rank;
    if (rank > kShownRanks && !isOwn) continue;
    records.raw(participantRecord(world, participant, group, rank).bytes());
    ++count;
  }
  result.body.u16(count).raw(records.bytes());
  return result;
}

// Returns the rankings of all groups. The player's own group comes first. The others follow from the highest, whose
// players are the strongest.
SentRanking allRankings(const World& world, const Role& ownRole) {
  std::array groups{5, 4, 3, 2, 1};
  const int ownGroup = seasonGroup(ownRole);
  std::ranges::stable_partition(groups, [ownGroup](int group) { return group == ownGroup; });

  SentRanking result;
  for (const int group : groups) {
    const SentRanking ranking = groupRanking(world, group, ownRole);
    result.body.raw(ranking.body.bytes());
    if (ranking.ownRank > 0) result.ownRank = ranking.ownRank;
  }
  return result;
}

// --- The state of the season, and joining it ---

// Sends the state of the season, the player's own state in it, and the ranking of each group.
void sendSeason(Session& session) {
  enum ShownPhase : uint32_t { SigningUp = 1, Duels = 2 };
  const World& world = session.world;
  const Role& role = *session.role;
  const Season& season = role.state<Season>();
  const SentRanking rankings = allRankings(world, role);

  const SeasonPhase phase = seasonPhase(world);
  const bool isOpen = phase != SeasonPhase::Closed;
  const uint32_t shownPhase = phase == SeasonPhase::SigningUp ? SigningUp : Duels;
  // Clients expect the days since the beginning of the season or, if it is closed, the days until the next one.
  const int64_t days = isOpen ? dayOfSeason(world) : kDaysPerSeason - dayOfSeason(world);
  session.send(2, SeasonState,
               Body()
                   .u8(isOpen)
                   .u8(season.joined)
                   .u16(static_cast<uint16_t>(seasonGroup(role)))
                   .u32(season.points)
                   .u32(opponentPrice(season))
                   .u32(season.fightsLeft)
                   .u32(season.score)
                   .u32(rankings.ownRank)
                   .u16(static_cast<uint16_t>(season.levelRewards))
                   .u32(shownPhase)
                   .u32(static_cast<uint32_t>(days))
                   .raw(rankings.body.bytes()));
}

void joinSeason(Session& session, Reader&) {
  Season& season = session.role->state<Season>();
  const bool canJoin = seasonPhase(session.world) != SeasonPhase::Closed && !season.joined;
  if (canJoin) {
    season.group = seasonGroup(*session.role);
    season.joined = true;
  }
  session.send(2, JoinSeason, Body().u8(canJoin));
}

// --- The shop ---

// Currency of all offers. It stands for Season::points, which has no Thing::Kind.
constexpr uint8_t kSeasonPoints = 0;
constexpr Offer kGoods[] = {{Thing::Item, 502, 20, kSeasonPoints, 1},       {Thing::Item, 508, 10, kSeasonPoints, 6},
                            {Thing::Item, 1500, 5, kSeasonPoints, 12},      {Thing::Item, 700, 2, kSeasonPoints, 3},
                            {Thing::Item, 6001, 10, kSeasonPoints, 25},     {Thing::Item, 600, 3, kSeasonPoints, 18},
                            {Thing::Equipment, 104, 1, kSeasonPoints, 120}, {Thing::Hero, 13, 1, kSeasonPoints, 400}};

// Fills the shop with all goods. Those that are useless for the role are sold out from the beginning. They stay in the
// list, so that the others keep their numbers.
void restock(const World& world, const Role& role, std::vector<Offer>& offers) {
  offers.assign(std::begin(kGoods), std::end(kGoods));
  for (Offer& offer : offers) {
    if (!isUseful(world, role, offer)) offer.stock = 0;
  }
}

void sendShop(Session& session, Reader&) {
  Role& role = *session.role;
  std::vector<Offer>& offers = role.state<Season>().offers;
  if (offers.empty()) restock(session.world, role, offers);

  // offerList() writes the number of goods in one byte, but here clients expect two bytes.
  const auto count = static_cast<uint16_t>(offers.size());
  const Body countAndGoods = offerList(offers);
  const std::string_view goods = std::string_view(countAndGoods.bytes()).substr(1);
  session.send(2, ViewShop, Body().u16(count).raw(goods));
}

// Sells one piece of the goods.
void buyGoods(Session& session, Reader& request) {
  Season& season = session.role->state<Season>();
  const uint16_t number = request.u16();  // the first offer is 1
  const bool isOffered = number >= 1 && number <= season.offers.size();
  if (!isOffered) return session.refuse(Refusal::NotPossible);

  Offer& offer = season.offers[number - 1u];
  const uint32_t shownId = request.u32();  // id of the goods that the client shows
  Transaction transaction(session);
  transaction.require(offer.id == shownId && offer.stock > 0, Refusal::NotPossible)
      .require(season.points >= offer.price, Refusal::TooFewPoints)
      .sendStatsLater()  // the reply has no room for stats
      .addReward({static_cast<Thing::Kind>(offer.kind), offer.id, 1});
  if (!transaction.commit()) return;

  season.points -= offer.price;
  --offer.stock;
  const Body bought = rewardRecord(transaction.gains().front());
  session.send(2, BuyGoods, Body().u16(number).u32(season.points).raw(bought.bytes()));
}

// --- New days ---

// Renews the role's duels and the shop for the new day. If a new season has begun, resets everything except the points.
void beginDay(World& world, Role& role) {
  int64_t& firstDay = world.shared<Seasons>().begun;
  const bool isFirstLogin = firstDay == 0;  // of all players on this server
  if (isFirstLogin) firstDay = world.today();

  Season& season = role.state<Season>();
  const int64_t number = seasonNumber(world);
  if (season.number != number) season = {.number = number, .points = season.points};
  season.fightsLeft = kSeasonDuelsPerDay;
  season.changes = 0;
  season.offers.clear();  // sendShop() fills the shop again
}

const AddArea season({
    .requestHandlers = {{2, SeasonState, [](Session& session, Reader&) { sendSeason(session); }},
                        {2, JoinSeason, joinSeason},
                        {2, ViewShop, sendShop},
                        {2, BuyGoods, buyGoods}},
    .onDayStart = beginDay,
    .sendNewDay = sendSeason,
    .options = {{kPhaseOption, "how far the season of duels is, whatever the day: signup, fight or closed"}},
});

}  // namespace
}  // namespace peer
