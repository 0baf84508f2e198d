#include <algorithm>

#include "tests/peer/PeerTest.h"

namespace {

using namespace message;
using peer::Body;

// Fixture for players of the arena and of the season.
class Arena : public PeerTest {
 protected:
  void play(const std::string& role, const std::vector<std::string>& options = {}) {
    startWithRole(role, options);
    logInAgain();
  }
  void logInAgain() {
    game_.reset();
    game_ = std::make_unique<Client>(enterWithPreparedRole());
    game_->expect(Chapter);
  }
  // Sends a request, and returns the body of the reply.
  std::string requestReply(MessageId id, const Body& body = {}) {
    game_->send(id, body);
    return game_->expect(id);
  }

  // Requests the opponents whom a player can challenge, and returns his own rank, which the reply also contains. A new
  // player gets his rank with the first request. The first request of each day also gives him the honour for his rank.
  static uint32_t requestRank(Client& player) {
    constexpr FieldAt<uint32_t> kOwnRank{3};
    player.send(RequestOpponents);
    const std::string firstHalf = player.expect(Opponents);
    player.expect(Opponents);  // second half
    return kOwnRank.in(firstHalf);
  }
  uint32_t requestOwnRank() { return requestRank(*game_); }
  void openArena() { requestOwnRank(); }

  // Returns the id of the bot with this rank.
  static uint32_t botWithRank(uint32_t rank) { return rank; }
  void challenge(uint32_t opponentId) { game_->send(Challenge, Body().u32(opponentId)); }

  void buyArenaEnergy() {
    constexpr uint8_t kArenaEnergy = 2;
    game_->send(BuyStaminaOrArenaEnergy, Body().u8(kArenaEnergy));
  }
  // Returns the player's honour. Buys arena energy, because his balances arrive after a purchase.
  uint32_t balanceOfHonour() {
    buyArenaEnergy();
    game_->expect(BuyStaminaOrArenaEnergy);
    game_->expect(Balances);  // money
    return kHonour.in(game_->expect(Balances));
  }
  // Lets a day pass, and returns the player's arena energy after his next login.
  int32_t readEnergyOnNextDay() {
    constexpr FieldAt<int32_t> kArenaEnergy{12};
    const std::string oneDay = std::to_string(24 * 3600);
    start({"--clock", oneDay});
    return kArenaEnergy.in(enterWithPreparedRole().expect(PlayerRecord));
  }

  std::unique_ptr<Client> game_;
};

// The worst rank, which the strong player has, and better ones.
constexpr uint32_t kWorstRank = 300, kBetterRank = 299, kEvenBetterRank = 298, kBestRank = 1;
// A player with this rank, who is stronger than the next bots.
constexpr const char* kStrongPlayer = R"({"level": 80, "ingots": 100, "arenaEnergy": 2, "arena": {"rank": 300},
  "heroes": [{"uid": 1, "id": 7, "position": 0}, {"uid": 2, "id": 10, "position": 1}, {"uid": 3, "id": 11, "position": 2}]})";
constexpr const char* kChampion =
    R"({"level": 80, "arena": {"rank": 1}, "heroes": [{"uid": 1, "id": 7, "position": 0}]})";

TEST_F(Arena, WinnerOfADuelTakesTheRankOfABot) {
  constexpr FieldAt<uint32_t> kOpponentId{0};
  play(kStrongPlayer);
  EXPECT_EQ(requestOwnRank(), kWorstRank);

  challenge(botWithRank(kBetterRank));
  EXPECT_EQ(kOpponentId.in(game_->expect(DuelAnnouncement)), botWithRank(kBetterRank));
  EXPECT_TRUE(isVictory(game_->expect(FightRounds)));
  EXPECT_EQ(requestOwnRank(), kBetterRank);
}

TEST_F(Arena, DuelIsShownWithTheStrongerTeamInTheFirstSlots) {
  constexpr FieldAt<uint8_t> kFightKind{4}, kSlotOfFirstActor{26};
  constexpr uint8_t kDuel = 2, kFirstSlotOfSecondTeam = 8;
  play(kStrongPlayer);
  challenge(botWithRank(kBetterRank));
  const std::string rounds = game_->expect(FightRounds);
  EXPECT_EQ(kFightKind.in(rounds), kDuel);
  const uint8_t slotOfPlayersHero = kSlotOfFirstActor.in(rounds);  // challengers act first
  EXPECT_LT(slotOfPlayersHero, kFirstSlotOfSecondTeam)
      << "The player is stronger than the bot, so his heroes must be the first team.";
}

TEST_F(Arena, BestBotIsChampionBeforeTheFirstDuel) {
  constexpr FieldAt<uint32_t> kChampionId{3};
  constexpr uint32_t kBestBot = 1;
  play(kStrongPlayer);
  EXPECT_EQ(kChampionId.in(game_->expect(SpecialTitles)), kBestBot);
}

TEST_F(Arena, DuelsCostEnergyThatPlayersCanBuyTwiceADay) {
  constexpr FieldAt<uint32_t> kPurchasesToday{0};
  play(kStrongPlayer);
  for (int duel = 1; duel <= 2; ++duel) {
    challenge(botWithRank(kBestRank));
    game_->expect(FightRounds);
  }
  challenge(botWithRank(kBestRank));
  EXPECT_EQ(expectRefusal(*game_), DoneForToday)
      << "The player had energy for two duels, and gets new energy only tomorrow.";

  for (uint32_t purchase = 1; purchase <= 2; ++purchase) {
    buyArenaEnergy();
    EXPECT_EQ(kPurchasesToday.in(game_->expect(BuyStaminaOrArenaEnergy)), purchase);
  }
  buyArenaEnergy();
  EXPECT_EQ(expectRefusal(*game_), DoneForToday) << "Further purchases need a VIP level.";
}

TEST_F(Arena, RankBringsHonourOnceADay) {
  constexpr uint32_t kHonourForRank = 100;
  constexpr FieldAt<uint32_t> kHonourAfterReward{0};
  play(kStrongPlayer);  // this player has no honour yet
  openArena();
  EXPECT_EQ(kHonourAfterReward.in(game_->expect(RankReward)), kHonourForRank);
  openArena();
  EXPECT_EQ(balanceOfHonour(), kHonourForRank) << "The second visit of the day must not bring honour again.";
}

// The list of opponents also contains the player himself. It arrives in two halves.
TEST_F(Arena, ChampionHasNineOpponentsAlthoughNobodyIsBetter) {
  constexpr FieldAt<uint8_t> kPlayersInMessage{.offset = 2};
  constexpr int kPlayerHimself = 1, kOpponents = 9;
  play(kChampion);
  game_->send(RequestOpponents);
  const int firstHalf = kPlayersInMessage.in(game_->expect(Opponents));
  const int secondHalf = kPlayersInMessage.in(game_->expect(Opponents));
  EXPECT_EQ(firstHalf + secondHalf, kPlayerHimself + kOpponents);
  EXPECT_EQ(firstHalf, secondHalf);
}

TEST_F(Arena, ChampionKeepsHisRankAfterDuels) {
  play(kChampion);
  constexpr uint32_t kSecondBestRank = 2;
  for (const uint32_t opponentRank : {kSecondBestRank, kWorstRank}) {
    challenge(botWithRank(opponentRank));
    game_->expect(FightRounds);
    EXPECT_EQ(requestOwnRank(), kBestRank) << "after a duel with the bot of rank " << opponentRank;
  }
}

// The strong player has the worst rank. His opponent is a newcomer, who is weak but begins with a better rank.
TEST_F(Arena, WinnerAndBeatenPlayerExchangeTheirRanks) {
  constexpr uint32_t kOpponentId = kPreparedRoleId + 1;  // the next free id
  play(kStrongPlayer);
  Client opponent = newcomer();
  ASSERT_EQ(requestRank(opponent), kBetterRank);

  challenge(kOpponentId);
  EXPECT_TRUE(isVictory(game_->expect(FightRounds)));
  EXPECT_EQ(requestOwnRank(), kBetterRank);
  EXPECT_EQ(requestRank(opponent), kWorstRank);
}

// The player has energy for one duel. While he chooses an opponent, a newcomer takes the place of the next bot.
TEST_F(Arena, ChallengingABotWhoHasLostHisRankCostsNoEnergy) {
  play(R"({"level": 80, "arenaEnergy": 1, "arena": {"rank": 300}, "heroes": [{"uid": 1, "id": 7, "position": 0}]})");
  Client other = newcomer();
  ASSERT_EQ(requestRank(other), kBetterRank);
  challenge(botWithRank(kBetterRank));
  EXPECT_EQ(expectRefusal(*game_), OthersWereFaster) << "The rank belongs to the newcomer now.";

  challenge(botWithRank(kEvenBetterRank));
  EXPECT_TRUE(isVictory(game_->expect(FightRounds))) << "The player must still have his energy for one duel.";
  EXPECT_EQ(requestOwnRank(), kEvenBetterRank);
}

TEST_F(Arena, NewDayRenewsFreeEnergyAndKeepsBoughtEnergy) {
  constexpr int kFreeEnergy = 10;  // per day
  struct Case {
    const char* rule;
    int energyLeft, boughtEnergy, energyNextDay;
  };
  const Case cases[] = {
      {.rule = "Unused free energy is lost.", .energyLeft = 3, .boughtEnergy = 0, .energyNextDay = kFreeEnergy},
      {.rule = "Free energy is used first, so all four remaining points are bought ones.",
       .energyLeft = 4,
       .boughtEnergy = 5,
       .energyNextDay = kFreeEnergy + 4},
      {.rule = "Only ten of 12 points can be free, so two are bought ones, although older servers didn't record them.",
       .energyLeft = 12,
       .boughtEnergy = 0,
       .energyNextDay = kFreeEnergy + 2}};
  for (const auto& [rule, energyLeft, boughtEnergy, energyNextDay] : cases) {
    play(R"({"arenaEnergy": )" + std::to_string(energyLeft) + R"(, "arena": {"bought": )" +
         std::to_string(boughtEnergy) + "}}");
    EXPECT_EQ(readEnergyOnNextDay(), energyNextDay) << rule;
  }
}

// --- The season ---

constexpr FieldAt<uint32_t> kDuelsLeft{12}, kScore{16}, kSeasonRank{20};  // fields of SeasonState
constexpr FieldAt<uint8_t> kIsAccepted{0};  // field of the replies to JoinSeason and StartDuel

// Fixture for players of the season. Its duels are first announced and then fought.
class SeasonDuels : public Arena {
 protected:
  static constexpr uint32_t kDuelsPerDay = 5;

  void playAndJoinSeason() {
    play(kStrongPlayer);
    joinSeason();
  }
  // Returns whether the player has joined.
  bool joinSeason() { return kIsAccepted.in(requestReply(JoinSeason)); }
  uint32_t duelsLeft() { return kDuelsLeft.in(requestReply(SeasonState)); }

  // Announces a duel, and returns the reply. Unless the duel is refused, this contains the opponent's three heroes.
  std::string announceDuel() {
    constexpr uint8_t kAnnounce = 0;
    constexpr size_t kRefusalSize = 1, kHeroSize = 970, kOtherFieldsSize = 58;
    const std::string reply = requestReply(StartDuel, Body().u8(kAnnounce));
    EXPECT_EQ(reply.size(), kIsAccepted.in(reply) ? kOtherFieldsSize + 3 * kHeroSize : kRefusalSize);
    return reply;
  }
  void fightDuel() {
    constexpr uint8_t kFight = 1;
    game_->send(StartDuel, Body().u8(kFight));
  }

  // Ids of bots. The higher the id, the weaker the bot. A player of level 50 can only get opponents whose ids differ by
  // up to 19 from that of the bot with his level.
  static constexpr int kBotWithLevel50 = 128, kWeakestOpponent = kBotWithLevel50 + 19;

  // Lets a player of level 50 begin, whose next opponent is this bot.
  void playWithOpponent(int botId) {
    play(R"({"level": 50, "ingots": 20, "season": {"joined": true, "rival": )" + std::to_string(botId) + "}}",
         {"--season", "fight"});
  }
  // Returns the opponent's combat power from the reply to an announcement.
  static uint32_t opponentsPower(const std::string& announcement) { return FieldAt<uint32_t>{52}.in(announcement); }
};

// Players announce a duel, which shows them the opponent, before they fight it.
TEST_F(SeasonDuels, CanOnlyBeAnnouncedByPlayersWhoHaveJoined) {
  play(kStrongPlayer);
  EXPECT_FALSE(kIsAccepted.in(announceDuel())) << "The player hasn't joined the season.";
  EXPECT_TRUE(joinSeason());
  EXPECT_TRUE(kIsAccepted.in(announceDuel()));
}

TEST_F(SeasonDuels, CannotBeFoughtWithoutAnAnnouncement) {
  playAndJoinSeason();
  fightDuel();
  EXPECT_EQ(expectRefusal(*game_), NotPossible) << "No duel is announced.";
}

TEST_F(SeasonDuels, AnnouncedOpponentCannotBeChanged) {
  playAndJoinSeason();
  const std::string opponent = announceDuel();
  game_->send(ChangeOpponent);
  EXPECT_EQ(expectRefusal(*game_), NotPossible);
  EXPECT_EQ(announceDuel(), opponent) << "Another announcement must not change the opponent, either.";
}

TEST_F(SeasonDuels, AnnouncementCountsAsOneOfTheDaysDuels) {
  playAndJoinSeason();
  EXPECT_EQ(duelsLeft(), kDuelsPerDay);
  announceDuel();
  EXPECT_EQ(duelsLeft(), kDuelsPerDay - 1);
  announceDuel();
  EXPECT_EQ(duelsLeft(), kDuelsPerDay - 1) << "It is still the same duel, because it hasn't been fought yet.";
}

// An announcement counts as one of the day's duels. But clients forget it at the next login, so the login cancels it.
TEST_F(SeasonDuels, DuelCanBeAnnouncedAgainAndFoughtAfterALogin) {
  playAndJoinSeason();
  const std::string opponent = announceDuel();
  logInAgain();
  EXPECT_EQ(duelsLeft(), kDuelsPerDay) << "The login must give the announced duel back.";
  EXPECT_EQ(announceDuel(), opponent) << "The player must not get another opponent by logging in.";
  fightDuel();
  game_->expect(FightRounds);
}

TEST_F(SeasonDuels, VictoriesRaiseTheScoreAndAllResultsAreListed) {
  constexpr size_t kCountSize = 2, kResultSize = 33;
  playAndJoinSeason();
  announceDuel();
  fightDuel();
  const bool isWon = isVictory(game_->expect(FightRounds));
  const bool hasScore = kScore.in(requestReply(SeasonState)) > 0;
  EXPECT_EQ(hasScore, isWon)
      << "Chance decides the duel. Only if the player has won, his score must have risen from 0.";
  EXPECT_EQ(requestReply(DuelResults).size(), kCountSize + kResultSize) << "The list must have one result.";
}

TEST_F(SeasonDuels, OpponentCanBeChangedForAWeakerOneIfThereIsOne) {
  playWithOpponent(kWeakestOpponent);
  game_->send(ChangeOpponent);
  EXPECT_EQ(expectRefusal(*game_), NotFound) << "The player must not pay if there is no weaker opponent.";

  playWithOpponent(kBotWithLevel50);
  const uint32_t powerWithoutChange = opponentsPower(announceDuel());
  playWithOpponent(kBotWithLevel50);  // begins again, because an announced opponent can't be changed
  requestReply(ChangeOpponent);
  EXPECT_LT(opponentsPower(announceDuel()), powerWithoutChange);
}

TEST_F(SeasonDuels, PlayerStaysInTheGroupThatHeJoined) {
  constexpr FieldAt<uint16_t> kGroup{2};
  play(R"({"level": 45, "season": {"joined": true, "group": 2}})");
  EXPECT_EQ(kGroup.in(requestReply(SeasonState)), 2) << "Players who join at level 45 get into group 3.";
}

// In ViewLeadHero. The pieces of equipment come last, beginning with the weapon.
constexpr size_t kShownNameOffset = 4, kWeaponOffset = 255, kSizeOfLeadHero = kWeaponOffset + 10 * kPieceSize;
constexpr FieldAt<uint8_t> kShownMountLevel{44};
constexpr FieldAt<uint16_t> kShownHeroId{45}, kShownLevel{47};
constexpr FieldAt<int32_t> kShownPower{49};

// The player views his own lead hero, whom other players see in the same way.
TEST_F(SeasonDuels, LeadHeroesOfKnownPlayersCanBeViewed) {
  const auto viewLeadHero = [&](uint32_t playerId) {
    constexpr uint32_t kServer = 5, kGroup = 4;  // ignored by the server
    game_->send(ViewLeadHero, Body().u32(kServer).u32(kGroup).u32(playerId));
  };
  play(R"({"level": 60, "mount": {"level": 3}, "heroes": [{"uid": 1, "position": 0, "id": 7}],
      "equipment": [{"uid": 9, "wearer": 1, "id": 103, "enhancement": 12}]})");
  viewLeadHero(kPreparedRoleId);
  const std::string reply = game_->expect(ViewLeadHero);
  EXPECT_EQ(reply.size(), kSizeOfLeadHero);
  EXPECT_EQ(textAt(reply, kShownNameOffset, kPlayerNameSize), kPreparedRoleName);
  EXPECT_EQ(kShownLevel.in(reply), 60);
  EXPECT_EQ(kShownMountLevel.in(reply), 3);
  EXPECT_EQ(kShownHeroId.in(reply), 7);
  EXPECT_EQ(kPieceId.in(reply, kWeaponOffset), 103);
  EXPECT_EQ(kEnhancement.in(reply, kWeaponOffset), 12);
  EXPECT_GT(kShownPower.in(reply), 0);

  constexpr uint32_t kUnknownId = 4711;
  viewLeadHero(kUnknownId);
  EXPECT_EQ(expectRefusal(*game_), NotPossible) << "No player has this id.";
}

// A player or a bot in a ranking of the season.
struct Participant {
  uint32_t id, power, rank;
};

// Returns the rankings of the five groups from the body of SeasonState.
std::vector<std::vector<Participant>> rankingsOfGroups(const std::string& season) {
  constexpr size_t kGroups = 5, kFirstRanking = 34, kParticipantSize = 55;
  constexpr FieldAt<uint32_t> kId{24}, kPower{36}, kRank{46};
  std::vector<std::vector<Participant>> rankings(kGroups);
  size_t offset = kFirstRanking;
  for (std::vector<Participant>& ranking : rankings) {
    const auto count = at<uint16_t>(season, offset);
    offset += sizeof count;
    for (int i = 0; i < count; ++i) {
      ranking.push_back({kId.in(season, offset), kPower.in(season, offset), kRank.in(season, offset)});
      offset += kParticipantSize;
    }
  }
  EXPECT_EQ(season.size(), offset);
  return rankings;
}

// Returns the prepared player's ranks in the rankings of the groups, or 0 for a ranking that doesn't contain him.
std::vector<uint32_t> playersRankInEachGroup(const std::string& season) {
  std::vector<uint32_t> ranks;
  for (const std::vector<Participant>& ranking : rankingsOfGroups(season)) {
    const auto player = std::ranges::find(ranking, kPreparedRoleId, &Participant::id);
    ranks.push_back(player == ranking.end() ? 0 : player->rank);
  }
  return ranks;
}

// Players compete in five groups. The ranking of a group has the ten best participants, and the player himself. His own
// group is the first one.
TEST_F(SeasonDuels, ClosedSeasonShowsThePlayersRankInHisGroup) {
  constexpr uint32_t kNoRank = 0, kBestRank = 1, kTenthRank = 10;
  struct Case {
    const char* name;
    const char* role;
    testing::Matcher<uint32_t> rank;
  };
  for (const Case& c :
       {Case{"highest score", R"({"season": {"joined": true, "score": 5000}})", testing::Eq(kBestRank)},
        Case{"lowest score, so he isn't one of the ten best", R"({"season": {"joined": true, "score": 0}})",
             testing::Gt(kTenthRank)},
        Case{"player hasn't joined", R"({"season": {"joined": false, "score": 5000}})", testing::Eq(kNoRank)}}) {
    SCOPED_TRACE(c.name);
    play(c.role, {"--season", "closed"});
    const std::string season = requestReply(SeasonState);
    const std::vector<uint32_t> ranks = playersRankInEachGroup(season);
    EXPECT_THAT(ranks, testing::ElementsAre(c.rank, kNoRank, kNoRank, kNoRank, kNoRank));
    EXPECT_EQ(kSeasonRank.in(season), ranks.front()) << "The reply must repeat the player's rank in its own field.";
  }
}

// Players compete in five groups, each with its own ranking. These rankings only contain bots, because the player
// hasn't joined the season. They are final, because the season is closed.
TEST_F(SeasonDuels, BotsWithABetterRankAreStronger) {
  play(R"({"season": {"joined": false}})", {"--season", "closed"});
  for (const std::vector<Participant>& ranking : rankingsOfGroups(requestReply(SeasonState))) {
    EXPECT_FALSE(ranking.empty());
    EXPECT_TRUE(std::ranges::is_sorted(ranking, std::greater(), &Participant::power));
  }
}

TEST_F(SeasonDuels, ClosedSeasonCannotBeJoined) {
  play(kStrongPlayer, {"--season", "closed"});
  EXPECT_FALSE(joinSeason());
}

}  // namespace
