// The arena: a ranking of 300 players, most of whom are bots.
//
// - A newcomer takes the place of the last bot in the ranking.
// - Each player can challenge up to nine players with better ranks. A duel costs one point of arena energy. If he wins,
//   the two exchange their ranks.
// - The player with rank 1 can challenge the next nine players. He keeps his rank even if he loses.
// - Each day brings honour, silver and ingots. The rank decides how much.
// - Arena energy is renewed each day. Players can also buy arena energy and stamina for ingots. The VIP level decides
//   how often.
// - The honour shop offers seven random goods for honour. They change each day. A player can also pay ingots to change
//   them earlier.
#include <algorithm>
#include <numeric>
#include <span>

#include "peer/Area.h"
#include "peer/Playback.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/Arena.h"

namespace peer {
namespace {

// Sub ids of main id 10.
enum ArenaMessage : uint8_t {
  RequestOpponents = 1,
  Opponents = 2,
  RankReward = 3,
  Challenge = 4,
  ClaimableRewards = 5,
  DuelAnnouncement = 6,
  BestPlayers = 9
};

// Sub ids of main id 12. A reply has the same sub id as its request.
enum ShopMessage : uint8_t { ViewShop = 14, NewGoods = 15, RestockShop = 16, BuyGoods = 17, SpecialTitles = 34 };

// Sub id of main id 2, of the request and of its reply.
constexpr uint8_t kBuyEnergy = 22;

constexpr uint32_t kRanks = 300;
constexpr uint32_t kRankBehindAll = kRanks + 1;  // shared by all players without a rank

// --- Ranks ---

const Role* findRoleWithRank(const World& world, uint32_t rank) {
  for (const auto& [id, role] : world.roles.all()) {
    if (role.state<Arena>().rank == rank) return &role;
  }
  return nullptr;
}

// Returns the player with a rank. If no role has it, he is the bot whose id equals the rank.
const Role& playerWithRank(const World& world, uint32_t rank) {
  const Role* role = findRoleWithRank(world, rank);
  return role ? *role : *world.player(rank);
}

// Returns the last rank that belongs to a bot. Returns kRankBehindAll if there is none.
uint32_t lastFreeRank(const World& world) {
  for (uint32_t rank = kRanks; rank > 0; --rank) {
    if (!findRoleWithRank(world, rank)) return rank;
  }
  return kRankBehindAll;
}

// Returns the role's rank. Gives the role a rank if it has none, or if it can't keep the one that it has.
uint32_t ensureRank(const World& world, Role& role) {
  uint32_t& rank = role.state<Arena>().rank;
  // Beyond the ranking, there may be no players whom the role could challenge.
  if (rank > kRankBehindAll) rank = 0;

  // If another role has the same rank, this role gets the next one that no other role has.
  while (rank > 0 && rank <= kRanks && findRoleWithRank(world, rank) != &role) {
    ++rank;
  }
  if (rank == 0) rank = lastFreeRank(world);
  return rank;
}

// Sends the special title that the player with rank 1 has. Clients show it in lists and in the chat.
void sendChampion(Session& session) {
  constexpr uint8_t kTitleCount = 1;
  constexpr uint16_t kChampionTitle = 1;
  const uint32_t championId = playerWithRank(session.world, 1).id;
  session.send(12, SpecialTitles, Body().u8(kTitleCount).zeros(2).u32(championId).u16(kChampionTitle));
}

// --- Lists of players ---

constexpr uint32_t kMostOpponents = 9;

// Chooses the opponents whom a player can challenge. Returns their ranks and his own one, the best rank first.
std::vector<uint32_t> chooseOpponents(World& world, uint32_t ownRank) {
  // Nobody is better than the player with rank 1. He can challenge the next ones, but gains nothing by it.
  if (ownRank == 1) {
    std::vector<uint32_t> ranks(1 + kMostOpponents);
    std::iota(ranks.begin(), ranks.end(), ownRank);
    return ranks;
  }

  // Divide the better ranks next to the player's own one into equal ranges, and choose an opponent from each. The worse
  // the player's rank, the larger the ranges.
  const uint32_t betterRanks = ownRank - 1;
  const uint32_t opponents = std::min(betterRanks, kMostOpponents);
  const uint32_t ranksPerOpponent = std::max(2u, 1 + ownRank / 30);
  const uint32_t reachableRanks = std::min(betterRanks, kMostOpponents * ranksPerOpponent);
  std::vector<uint32_t> ranks{ownRank};
  for (uint32_t i = 0; i < opponents; ++i) {
    const uint32_t bestRank = ownRank - (i + 1) * reachableRanks / opponents;
    const uint32_t endRank = ownRank - i * reachableRanks / opponents;  // behind the range
    const int lastIndex = static_cast<int>(endRank - bestRank) - 1;
    ranks.push_back(bestRank + static_cast<uint32_t>(world.random.between(0, lastIndex)));
  }
  std::ranges::reverse(ranks);
  return ranks;
}

// Sends the players with these ranks, in several messages if there are many. Only the first message contains
// `firstFields`.
void sendPlayers(Session& session, ArenaMessage subId, std::span<const uint32_t> ranks, const Body& firstFields = {}) {
  constexpr size_t kPlayersPerMessage = 5;
  for (size_t begin = 0; begin < ranks.size(); begin += kPlayersPerMessage) {
    const size_t count = std::min(kPlayersPerMessage, ranks.size() - begin);
    const bool isFirst = begin == 0;
    const bool isLast = begin + count == ranks.size();

    Body body;
    body.u8(isFirst).u8(isLast).u8(static_cast<uint8_t>(count));
    if (isFirst) body.raw(firstFields.bytes());
    for (const uint32_t rank : ranks.subspan(begin, count)) {
      body.raw(rankRecord(session.world, playerWithRank(session.world, rank), rank).bytes());
    }
    session.send(10, subId, body);
  }
}

// Gives the player the reward for his rank, once for each day since the last reward.
void payForRank(Session& session, uint32_t rank) {
  enum Column : size_t { BestRank = 0, WorstRank = 1, Silver = 2, Honour = 4, Ingots = 5 };
  constexpr uint8_t kCurrencies = 1;
  const World& world = session.world;
  Role& role = *session.role;
  int64_t& paidDay = role.state<Arena>().paidDay;
  if (paidDay >= world.today()) return;
  const auto days = static_cast<uint32_t>(paidDay == 0 ? 1 : world.today() - paidDay);
  paidDay = world.today();

  for (const Row& row : world.tables["RankAward"]) {
    const bool isForRank =
        static_cast<int>(rank) >= row.number(BestRank) && static_cast<int>(rank) <= row.number(WorstRank);
    if (!isForRank) continue;
    addCapped(role.honour, days * static_cast<uint32_t>(row.number(Honour)));
    addCapped(role.silver, days * static_cast<uint32_t>(row.number(Silver)));
    addCapped(role.ingots, days * static_cast<uint32_t>(row.number(Ingots)));
    // Clients show the balances as a reward only if they know that currencies can be claimed.
    session.send(10, ClaimableRewards, Body().u8(kCurrencies));
    session.send(10, RankReward, Body().u32(role.honour).u32(role.silver).u32(role.ingots));
    return;
  }
}

// Gives a beginner the reward for his first duel. It is a part of the beginner's guide: the client plays it without the
// server, and the player always wins. The client requests the opponents before and after this duel, so the duel is over
// at the second request.
void payForGuidedDuel(Session& session) {
  constexpr int kLastBeginnerLevel = 29;
  constexpr uint8_t kRequestsUntilOver = 2;
  Role& role = *session.role;
  uint8_t& requests = role.state<Arena>().looks;
  if (role.level > kLastBeginnerLevel || requests == kRequestsUntilOver) return;
  ++requests;
  if (requests < kRequestsUntilOver) return;

  role.countAction(DailyAction::ArenaFight);
  addCapped(role.silver, role.level * 60u);
  addCapped(role.honour, 10);
  sendMoney(session);
  sendPoints(session);
}

void sendOpponents(Session& session, Reader&) {
  constexpr uint8_t kNoClaimableRewards = 0;
  const uint32_t ownRank = ensureRank(session.world, *session.role);
  const std::vector<uint32_t> ranks = chooseOpponents(session.world, ownRank);
  sendPlayers(session, Opponents, ranks, Body().u32(ownRank).u8(kNoClaimableRewards));
  payForRank(session, ownRank);
  payForGuidedDuel(session);
}

void sendBestPlayers(Session& session, Reader&) {
  constexpr size_t kPlayers = 20;
  std::vector<uint32_t> ranks(kPlayers);
  std::iota(ranks.begin(), ranks.end(), 1u);
  sendPlayers(session, BestPlayers, ranks);
}

// --- Duels ---

void challenge(Session& session, Reader& request) {
  World& world = session.world;
  Role& role = *session.role;
  const uint32_t opponentId = request.u32();
  const Role* opponent = world.player(opponentId);
  if (!opponent || opponentId == role.id) return session.refuse(Refusal::NotPossible);
  if (role.arenaEnergy == 0) return session.refuse(Refusal::DoneForToday);

  Role* opponentRole = world.roles.find(opponentId);  // null for a bot
  const uint32_t ownRank = ensureRank(world, role);
  const uint32_t opponentRank = opponentRole ? ensureRank(world, *opponentRole) : opponentId;
  // A bot loses his rank as soon as a role has the same one.
  const bool isBetter = opponentRank < ownRank && &playerWithRank(world, opponentRank) == opponent;
  // Clients show only better opponents, except to the player with rank 1. So the ranks have changed since the client
  // has received them.
  if (!isBetter && ownRank > 1) return session.refuse(Refusal::OthersWereFaster);
  if (!isBattleDue(world, role)) return session.refuse(Refusal::BattleTooEarly);

  --role.arenaEnergy;
  role.lastBattle = world.now();
  role.countAction(DailyAction::ArenaFight);
  const FoughtBattle duel = fightDuel(world, role, *opponent);

  if (duel.isWon() && isBetter) {
    role.state<Arena>().rank = opponentRank;
    if (opponentRole) opponentRole->state<Arena>().rank = ownRank;
    const bool isNewChampion = opponentRank == 1;
    if (isNewChampion) {
      for (const auto& [id, other] : world.activeSessions) {
        sendChampion(*other);
      }
    }
  }

  sendUnits(session, {&duel.own});
  session.send(10, DuelAnnouncement, rankRecord(world, *opponent, opponentRank));
  finishDuel(session, duel);
}

// --- Purchases of arena energy and stamina ---

void buyEnergy(Session& session, Reader& request) {
  enum Kind : uint8_t { Stamina = 1, ArenaEnergy = 2 };
  enum LimitColumn : size_t { PurchasesPerDay = 2 };
  enum PriceColumn : size_t { Price = 2 };
  constexpr uint32_t kStaminaPerPurchase = 50;
  constexpr uint32_t kEnergyPerPurchase = 5;
  constexpr uint32_t kMostEnergy = 30;
  const World& world = session.world;
  Role& role = *session.role;
  Arena& arena = role.state<Arena>();

  const uint8_t kind = request.u8();
  const bool canBuy = kind == Stamina || (kind == ArenaEnergy && role.arenaEnergy < kMostEnergy);
  if (!canBuy) return session.refuse(Refusal::NotPossible);

  uint8_t& purchases = kind == Stamina ? arena.staminaPurchases : arena.purchases;
  const Table& limits = world.tables["PlayerPowerVIPPurchaseTimes"];  // one row for each VIP level
  const Table& prices = world.tables["PlayerPowerVIPPurchasePrice"];  // one row for each daily purchase
  const int purchaseNumber = purchases + 1;
  const bool isWithinLimit =
      limits.has(role.vip) && prices.has(purchaseNumber) && purchaseNumber <= limits[role.vip].number(PurchasesPerDay);
  if (!isWithinLimit) return session.refuse(Refusal::DoneForToday);

  Transaction transaction(session);
  transaction.addCost(ingots(static_cast<uint32_t>(prices[purchaseNumber].number(Price))));
  if (!transaction.commit()) return;

  ++purchases;
  if (kind == Stamina) {
    role.stamina += kStaminaPerPurchase;
  } else {
    role.arenaEnergy += kEnergyPerPurchase;
    arena.bought += kEnergyPerPurchase;
  }
  // Clients expect the purchases of arena energy here, even if the player has bought stamina.
  session.send(2, kBuyEnergy, Body().u32(arena.purchases));
  transaction.sendBalances();
  sendPoints(session);
}

// --- The honour shop ---

constexpr Offer kGoods[] = {
    {Thing::Item, 500, 5, Thing::Honour, 6},       {Thing::Item, 502, 20, Thing::Honour, 12},
    {Thing::Item, 504, 1, Thing::Honour, 80},      {Thing::Item, 508, 5, Thing::Honour, 100},
    {Thing::Item, 601, 2, Thing::Honour, 5},       {Thing::Item, 700, 1, Thing::Honour, 16},
    {Thing::Item, 1500, 2, Thing::Honour, 90},     {Thing::Item, 6001, 5, Thing::Honour, 140},
    {Thing::Equipment, 103, 1, Thing::Honour, 30}, {Thing::Equipment, 303, 1, Thing::Honour, 30},
};

void restock(World& world, Role& role) {
  constexpr size_t kOffers = 7;
  role.state<Arena>().offers = chooseOffers(world, role, kGoods, kOffers);
}

void sendShop(Session& session, Reader&) {
  Arena& arena = session.role->state<Arena>();
  if (arena.offers.empty()) restock(session.world, *session.role);
  const auto restocks = static_cast<uint16_t>(arena.refreshes);
  session.send(12, ViewShop, Body().u16(restocks).zeros(1).raw(offerList(arena.offers).bytes()));
}

// Replaces the goods of the honour shop for ingots.
void buyRestock(Session& session, Reader&) {
  constexpr int kHonourShop = 2;  // number in the table of prices
  Arena& arena = session.role->state<Arena>();
  const std::optional<uint32_t> price = restockPrice(session.world, kHonourShop, arena.refreshes + 1);
  if (!price) return session.refuse(Refusal::DoneForToday);
  Transaction transaction(session);
  transaction.addCost(ingots(*price));
  if (!transaction.commit()) return;

  ++arena.refreshes;
  restock(session.world, *session.role);
  session.send(12, RestockShop, offerList(arena.offers));
  transaction.sendBalances();
}

void buyGoods(Session& session, Reader& request) {
  sellOffers(session, request, session.role->state<Arena>().offers, BuyGoods);
}

// --- The area ---

void beginDay(World&, Role& role) {
  constexpr uint32_t kEnergyPerDay = 10;
  Arena& arena = role.state<Arena>();
  renewAttempts(role.arenaEnergy, arena.bought, kEnergyPerDay);
  arena.purchases = 0;
  arena.staminaPurchases = 0;
  arena.refreshes = 0;
  arena.offers.clear();
}

void fillPlayerRecord(const World&, const Role& role, Record& record) {
  constexpr size_t kStaminaPurchasesOffset = 175;
  constexpr size_t kEnergyPurchasesOffset = 176;
  const Arena& arena = role.state<Arena>();
  record.set<uint8_t>(kStaminaPurchasesOffset, arena.staminaPurchases);
  record.set<uint8_t>(kEnergyPurchasesOffset, arena.purchases);
}

const AddArea arena({
    .requestHandlers = {{10, RequestOpponents, sendOpponents},
                        {10, Challenge, challenge},
                        {10, BestPlayers, sendBestPlayers},
                        {2, kBuyEnergy, buyEnergy},
                        {12, ViewShop, sendShop},
                        {12, RestockShop, buyRestock},
                        {12, BuyGoods, buyGoods}},
    .fillPlayerRecord = fillPlayerRecord,
    .onLogin = sendChampion,
    .onDayStart = beginDay,
    .sendNewDay = [](Session& session) { session.send(12, NewGoods); },
});

}  // namespace
}  // namespace peer
