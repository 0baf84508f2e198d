// The arena: a ranking of 300 players, most of whom are bots.
//
// - A newcomer gets the worst rank that still belongs to a bot.
// - Each player can challenge up to nine players with better ranks. A duel costs one point of arena energy. If the
//   challenger wins, the two players exchange their ranks.
// - The player with rank 1 can challenge the next nine players. He keeps his rank even if he loses.
// - Each day brings a player honour, silver and ingots: the better his rank, the more. He receives them when he opens
//   the arena.
// - Arena energy is renewed each day. Players can also buy arena energy and stamina for ingots. Their VIP level limits
//   the number of these purchases.
// - The honour shop sells seven random goods for honour. It has new goods each day. A player who doesn't want to wait
//   can pay ingots for new goods.
#include <algorithm>
#include <numeric>
#include <optional>
#include <span>
#include <utility>

#include "peer/Area.h"
#include "peer/Playback.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/Arena.h"
#include "peer/areas/Cells.h"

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
constexpr uint8_t kBuyStaminaOrArenaEnergy = 22;

constexpr uint32_t kRanks = 300;
// Rank of all roles that don't fit into the ranking. In contrast to the ranks before it, several roles can have it.
constexpr uint32_t kRankBehindAll = kRanks + 1;

// --- Ranks ---

// Returns the role with this rank, or null. If several roles have it, returns the one with the lowest id.
const Role* findRoleWithRank(const World& world, uint32_t rank) {
  for (const auto& [id, role] : world.roles.all()) {
    if (role.state<Arena>().rank == rank) return &role;
  }
  return nullptr;
}

// Returns the player with this rank. If no role has it, it belongs to the bot whose id is equal to the rank.
const Role& playerWithRank(const World& world, uint32_t rank) {
  const Role* role = findRoleWithRank(world, rank);
  return role ? *role : *world.player(rank);
}

// Returns whether a player still has this rank. A bot loses its rank when a role gets the same one.
bool hasRank(const World& world, const Role& player, uint32_t rank) { return &playerWithRank(world, rank) == &player; }

// Returns the worst rank that belongs to a bot. If roles have all ranks, returns kRankBehindAll.
uint32_t worstRankOfBots(const World& world) {
  for (uint32_t rank = kRanks; rank > 0; --rank) {
    if (!findRoleWithRank(world, rank)) return rank;
  }
  return kRankBehindAll;
}

// Returns the role's rank. If the role has no valid rank, gives it one first. A new role has the rank 0. Roles from
// older files or from the option --prepare can have a rank that is too high, or one that another role has, too.
uint32_t ensureRank(const World& world, Role& role) {
  uint32_t& rank = role.state<Arena>().rank;
  if (rank == 0 || rank > kRankBehindAll) {
    rank = worstRankOfBots(world);
    return rank;
  }

  // If several roles have the same rank, only the one with the lowest id keeps it, which findRoleWithRank() returns.
  // Any other role moves down to the next rank that it can keep.
  while (rank <= kRanks && findRoleWithRank(world, rank) != &role) {
    ++rank;
  }
  return rank;
}

// Sends the list of all players with special titles. The only one is the champion, who has rank 1. Clients show his
// title in lists and in the chat.
void sendSpecialTitles(Session& session) {
  constexpr uint8_t kTitleCount = 1;
  constexpr uint16_t kChampionTitle = 1;
  const uint32_t championId = playerWithRank(session.world, 1).id;
  session.send(12, SpecialTitles, Body().u8(kTitleCount).zeros(2).u32(championId).u16(kChampionTitle));
}

// --- Lists of players ---

constexpr uint32_t kMostOpponents = 9;

// Returns the ranks from 1 to `worstRank`.
std::vector<uint32_t> bestRanks(uint32_t worstRank) {
  std::vector<uint32_t> ranks(worstRank);
  std::iota(ranks.begin(), ranks.end(), 1u);
  return ranks;
}

// Chooses the opponents whom a player can challenge. Returns their ranks and his own one, the best rank first.
std::vector<uint32_t> chooseOpponents(World& world, uint32_t ownRank) {
  // Nobody is better than the player with rank 1, so he gets the players behind him as opponents.
  if (ownRank == 1) return bestRanks(1 + kMostOpponents);

  // The opponents come from the ranks just before the player's own one. These ranks are divided into equal groups, and
  // one opponent is drawn from each group. The worse the player's rank, the larger the groups, so that he can rise
  // faster.
  const uint32_t groupSize = std::max(2u, 1 + ownRank / 30);
  const uint32_t betterRanks = ownRank - 1;
  const uint32_t groups = std::min(betterRanks, kMostOpponents);
  const uint32_t reachableRanks = std::min(betterRanks, kMostOpponents * groupSize);
  std::vector<uint32_t> ranks{ownRank};
  for (uint32_t group = 0; group < groups; ++group) {
    const uint32_t worstInGroup = ownRank - 1 - group * reachableRanks / groups;
    const uint32_t bestInGroup = ownRank - (group + 1) * reachableRanks / groups;
    const int rank = world.random.between(static_cast<int>(bestInGroup), static_cast<int>(worstInGroup));
    ranks.push_back(static_cast<uint32_t>(rank));
  }
  std::ranges::reverse(ranks);
  return ranks;
}

// Sends the players with these ranks, in several messages if there are many. The first message also contains the fields
// in `header`.
void sendPlayers(Session& session, ArenaMessage subId, std::span<const uint32_t> ranks, const Body& header = {}) {
  constexpr size_t kPlayersPerMessage = 5;
  for (size_t begin = 0; begin < ranks.size(); begin += kPlayersPerMessage) {
    const size_t count = std::min(kPlayersPerMessage, ranks.size() - begin);
    const bool isFirst = begin == 0;
    const bool isLast = begin + count == ranks.size();

    Body body;
    body.u8(isFirst).u8(isLast).u8(static_cast<uint8_t>(count));
    if (isFirst) body.raw(header.bytes());
    for (const uint32_t rank : ranks.subspan(begin, count)) {
      body.raw(rankRecord(session.world, playerWithRank(session.world, rank), rank).bytes());
    }
    session.send(10, subId, body);
  }
}

void sendBestPlayers(Session& session, Reader&) {
  constexpr uint32_t kPlayers = 20;
  sendPlayers(session, BestPlayers, bestRanks(kPlayers));
}

// --- Opening the arena: opponents and rewards ---

// Columns of the table RankAward. Each row has the daily reward for a range of ranks.
namespace RankAwardColumn {
enum : size_t { BestRank = 0, WorstRank = 1, Silver = 2, Honour = 4, Ingots = 5 };
}

// Returns the row with the daily reward for a rank, or null.
const Row* findRankReward(const World& world, uint32_t rank) {
  for (const Row& row : world.tables["RankAward"]) {
    const int bestRank = row.number(RankAwardColumn::BestRank);
    const int worstRank = row.number(RankAwardColumn::WorstRank);
    const bool isInRange = static_cast<int>(rank) >= bestRank && static_cast<int>(rank) <= worstRank;
    if (isInRange) return &row;
  }
  return nullptr;
}

// Gives the player the daily reward for his rank, unless he has already received it today. If he hasn't opened the
// arena for several days, he gets the rewards for all these days at once.
void giveRankReward(Session& session, uint32_t rank) {
  const World& world = session.world;
  Role& role = *session.role;
  int64_t& paidDay = role.state<Arena>().paidDay;
  if (paidDay >= world.today()) return;
  const bool isFirstReward = paidDay == 0;
  const auto days = static_cast<uint32_t>(isFirstReward ? 1 : world.today() - paidDay);
  paidDay = world.today();

  const Row* reward = findRankReward(world, rank);
  if (!reward) return;
  addCapped(role.honour, days * amountAt(*reward, RankAwardColumn::Honour));
  addCapped(role.silver, days * amountAt(*reward, RankAwardColumn::Silver));
  addCapped(role.ingots, days * amountAt(*reward, RankAwardColumn::Ingots));

  // Clients only open the popup with the reward if a message before it has said that the player can claim currencies.
  constexpr uint8_t kCurrencies = 1;
  session.send(10, ClaimableRewards, Body().u8(kCurrencies));
  session.send(10, RankReward, Body().u32(role.honour).u32(role.silver).u32(role.ingots));
}

// Gives a beginner the reward for the duel of the beginner's guide. The client plays this duel without the server. But
// it requests the list of opponents before and after the duel, so the second request shows that the duel is over.
void giveGuidedDuelReward(Session& session) {
  constexpr int kLastBeginnerLevel = 29;
  constexpr uint8_t kRequestAfterDuel = 2;
  constexpr uint32_t kSilverPerLevel = 60, kHonour = 10;
  Role& role = *session.role;
  uint8_t& listRequests = role.state<Arena>().looks;
  const bool isBeginner = role.level <= kLastBeginnerLevel;
  const bool wasRewarded = listRequests == kRequestAfterDuel;
  if (!isBeginner || wasRewarded) return;

  ++listRequests;
  if (listRequests < kRequestAfterDuel) return;
  role.countAction(DailyAction::ArenaFight);
  addCapped(role.silver, role.level * kSilverPerLevel);
  addCapped(role.honour, kHonour);
  sendMoney(session);
  sendPoints(session);
}

// Handles the request for a list of opponents. Clients send it when the player opens the arena or wants other
// opponents. He also gets the rewards that are ready for him.
void sendOpponentsAndRewards(Session& session, Reader&) {
  constexpr uint8_t kNoClaimableRewards = 0;  // the player gets all rewards at once
  const uint32_t ownRank = ensureRank(session.world, *session.role);
  const std::vector<uint32_t> ranks = chooseOpponents(session.world, ownRank);
  sendPlayers(session, Opponents, ranks, Body().u32(ownRank).u8(kNoClaimableRewards));
  giveRankReward(session, ownRank);
  giveGuidedDuelReward(session);
}

// --- Duels ---

// Exchanges the ranks of two players after a duel. If the winner is the new champion, all players receive his title.
// `loser` is null for a bot. The rank of a bot isn't stored, because each rank that no role has belongs to a bot.
void exchangeRanks(World& world, Role& winner, Role* loser, uint32_t loserRank) {
  const uint32_t winnerRank = std::exchange(winner.state<Arena>().rank, loserRank);
  if (loser) loser->state<Arena>().rank = winnerRank;

  const bool isNewChampion = loserRank == 1;
  if (!isNewChampion) return;
  for (const auto& [id, session] : world.activeSessions) {
    sendSpecialTitles(*session);
  }
}

// Lets the player fight a duel against another player or a bot.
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
  const bool isOpponentBetter = opponentRank < ownRank && hasRank(world, *opponent, opponentRank);

  // Only the champion has opponents with worse ranks. If another player challenges such an opponent, the ranks have
  // changed since his client received the list. The duel is refused, because he would pay energy and couldn't rise.
  const bool isChampion = ownRank == 1;
  if (!isOpponentBetter && !isChampion) return session.refuse(Refusal::OthersWereFaster);
  if (!isBattleDue(world, role)) return session.refuse(Refusal::BattleTooEarly);

  --role.arenaEnergy;
  role.lastBattle = world.now();
  role.countAction(DailyAction::ArenaFight);
  const FoughtBattle duel = fightDuel(world, role, *opponent);
  if (duel.isWon() && isOpponentBetter) exchangeRanks(world, role, opponentRole, opponentRank);

  sendUnits(session, {&duel.own});
  session.send(10, DuelAnnouncement, rankRecord(world, *opponent, opponentRank));
  finishDuel(session, duel);
}

// --- Purchases of arena energy and stamina ---

// Returns the price in ingots of the player's next purchase, or nothing if he can't buy any more today. Arena energy
// and stamina have the same prices and the same daily limit. `purchasesToday` is the number for one of them.
std::optional<uint32_t> nextPurchasePrice(const World& world, const Role& role, int purchasesToday) {
  enum LimitColumn : size_t { PurchasesPerDay = 2 };
  enum PriceColumn : size_t { Price = 2 };
  const Table& limits = world.tables["PlayerPowerVIPPurchaseTimes"];  // one row for each VIP level
  const Table& prices = world.tables["PlayerPowerVIPPurchasePrice"];  // one row for each daily purchase
  const bool isLimitReached = purchasesToday >= limits[role.vip].number(PurchasesPerDay);
  const int purchaseNumber = purchasesToday + 1;
  if (isLimitReached || !prices.has(purchaseNumber)) return std::nullopt;
  return amountAt(prices[purchaseNumber], Price);
}

// Sells the player arena energy or stamina.
void buyStaminaOrArenaEnergy(Session& session, Reader& request) {
  enum Kind : uint8_t { Stamina = 1, ArenaEnergy = 2 };
  constexpr uint32_t kStaminaPerPurchase = 50;
  constexpr uint32_t kEnergyPerPurchase = 5;
  constexpr uint32_t kEnoughEnergy = 30;  // with this much, players can't buy more
  const World& world = session.world;
  Role& role = *session.role;
  Arena& arena = role.state<Arena>();

  const uint8_t kind = request.u8();
  const bool hasEnoughEnergy = role.arenaEnergy >= kEnoughEnergy;
  const bool canBuy = kind == Stamina || (kind == ArenaEnergy && !hasEnoughEnergy);
  if (!canBuy) return session.refuse(Refusal::NotPossible);

  uint8_t& purchasesToday = kind == Stamina ? arena.staminaPurchases : arena.purchases;
  const std::optional<uint32_t> price = nextPurchasePrice(world, role, purchasesToday);
  if (!price) return session.refuse(Refusal::DoneForToday);
  Transaction transaction(session);
  transaction.addCost(ingots(*price));
  if (!transaction.commit()) return;

  ++purchasesToday;
  if (kind == Stamina) {
    role.stamina += kStaminaPerPurchase;
  } else {
    role.arenaEnergy += kEnergyPerPurchase;
    arena.bought += kEnergyPerPurchase;
  }

  // This message always contains the number of energy purchases, even if the player has bought stamina.
  session.send(2, kBuyStaminaOrArenaEnergy, Body().u32(arena.purchases));
  transaction.sendBalances();
  sendPoints(session);
}

// --- The honour shop ---

// The possible offers. Each has the kind, the id and the number of the goods, and their price in honour.
constexpr Offer kOffers[] = {
    {Thing::Item, 500, 5, Thing::Honour, 6},       {Thing::Item, 502, 20, Thing::Honour, 12},
    {Thing::Item, 504, 1, Thing::Honour, 80},      {Thing::Item, 508, 5, Thing::Honour, 100},
    {Thing::Item, 601, 2, Thing::Honour, 5},       {Thing::Item, 700, 1, Thing::Honour, 16},
    {Thing::Item, 1500, 2, Thing::Honour, 90},     {Thing::Item, 6001, 5, Thing::Honour, 140},
    {Thing::Equipment, 103, 1, Thing::Honour, 30}, {Thing::Equipment, 303, 1, Thing::Honour, 30},
};

// Replaces the offers that the player sees in the shop.
void restock(World& world, Role& role) {
  constexpr size_t kShownOffers = 7;
  role.state<Arena>().offers = chooseOffers(world, role, kOffers, kShownOffers);
}

void sendShop(Session& session, Reader&) {
  Arena& arena = session.role->state<Arena>();
  const bool isFirstViewToday = arena.offers.empty();
  if (isFirstViewToday) restock(session.world, *session.role);
  const auto restocksToday = static_cast<uint16_t>(arena.refreshes);
  session.send(12, ViewShop, Body().u16(restocksToday).zeros(1).raw(offerList(arena.offers).bytes()));
}

// Replaces the offers in the shop at once. The player pays for this in ingots.
void buyRestock(Session& session, Reader&) {
  constexpr int kHonourShop = 2;  // number in the table of prices
  int& restocksToday = session.role->state<Arena>().refreshes;
  const std::optional<uint32_t> price = restockPrice(session.world, kHonourShop, restocksToday + 1);
  if (!price) return session.refuse(Refusal::DoneForToday);
  Transaction transaction(session);
  transaction.addCost(ingots(*price));
  if (!transaction.commit()) return;

  ++restocksToday;
  restock(session.world, *session.role);
  session.send(12, RestockShop, offerList(session.role->state<Arena>().offers));
  transaction.sendBalances();
}

void buyGoods(Session& session, Reader& request) {
  sellOffers(session, request, session.role->state<Arena>().offers, BuyGoods);
}

// --- Events ---

void onDayStart(World&, Role& role) {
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
    .requestHandlers = {{10, RequestOpponents, sendOpponentsAndRewards},
                        {10, Challenge, challenge},
                        {10, BestPlayers, sendBestPlayers},
                        {2, kBuyStaminaOrArenaEnergy, buyStaminaOrArenaEnergy},
                        {12, ViewShop, sendShop},
                        {12, RestockShop, buyRestock},
                        {12, BuyGoods, buyGoods}},
    .fillPlayerRecord = fillPlayerRecord,
    .onLogin = sendSpecialTitles,
    .onDayStart = onDayStart,
    .sendNewDay = [](Session& session) { session.send(12, NewGoods); },
});

}  // namespace
}  // namespace peer
