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
    constexpr Field<uint32_t> kOwnRank{3};
    player.send(RequestOpponents);
    const std::string firstHalf = player.expect(Opponents);
    player.expect(Opponents);  // second half
    return kOwnRank.in(firstHalf);
  }
  uint32_t requestOwnRank() { return requestRank(*game_); }
  // `opponent` is the role id of a player or the rank of a bot.
  void challenge(uint32_t opponent) { game_->send(Challenge, Body().u32(opponent)); }
  void buyArenaEnergy() {
    constexpr uint8_t kArenaEnergy = 2;
    game_->send(BuyStaminaOrArenaEnergy, Body().u8(kArenaEnergy));
  }

  std::unique_ptr<Client> game_;
};

// Rank of the prepared players, which is the worst one, and the next better ranks. The id of a bot is also his rank.
constexpr uint32_t kRankAtFirst = 300, kNextRank = 299, kRankAfterNext = 298;
// A player with this rank, who is stronger than the next bots.
constexpr const char* kStrongPlayer = R"({"level": 80, "ingots": 100, "arenaEnergy": 2, "arena": {"rank": 300},
  "heroes": [{"uid": 1, "id": 7, "position": 0}, {"uid": 2, "id": 10, "position": 1}, {"uid": 3, "id": 11, "position": 2}]})";

TEST_F(Arena, WinnerOfADuelTakesTheRankOfABot) {
  constexpr Field<uint32_t> kOpponentId{0};  // field of DuelAnnouncement
  play(kStrongPlayer);
  EXPECT_EQ(requestOwnRank(), kRankAtFirst);

  challenge(kNextRank);
  const std::string opponent = game_->expect(DuelAnnouncement);
  const std::string rounds = game_->expect(FightRounds);
  EXPECT_EQ(kOpponentId.in(opponent), kNextRank);
  EXPECT_TRUE(isVictory(rounds));
  EXPECT_EQ(requestOwnRank(), kNextRank);

  constexpr Field<uint8_t> kFightKind{4}, kFirstActor{26};  // fields of FightRounds
  constexpr uint8_t kDuel = 2, kFirstSlotOfSecondTeam = 8;
  EXPECT_EQ(kFightKind.in(rounds), kDuel);
  EXPECT_LT(kFirstActor.in(rounds), kFirstSlotOfSecondTeam)
      << "The player's hero acts first. The player is stronger than the bot, so his team must have the first slots.";
}

TEST_F(Arena, BestBotIsTheFirstChampion) {
  constexpr Field<uint32_t> kChampionId{3};
  constexpr uint32_t kBestBot = 1;
  play(kStrongPlayer);
  EXPECT_EQ(kChampionId.in(game_->expect(SpecialTitles)), kBestBot);
}

TEST_F(Arena, DuelsCostEnergyThatPlayersCanBuyTwiceADay) {
  constexpr Field<uint32_t> kPurchasesToday{0};
  constexpr uint32_t kBestBot = 1;
  play(kStrongPlayer);
  for (const uint32_t opponent : {kNextRank, kBestBot}) {
    challenge(opponent);
    game_->expect(FightRounds);
  }
  challenge(kBestBot);
  EXPECT_EQ(expectRefusal(*game_), DoneForToday) << "The player had energy for two duels.";

  for (uint32_t purchase = 1; purchase <= 2; ++purchase) {
    buyArenaEnergy();
    EXPECT_EQ(kPurchasesToday.in(game_->expect(BuyStaminaOrArenaEnergy)), purchase);
  }
  buyArenaEnergy();
  EXPECT_EQ(expectRefusal(*game_), DoneForToday) << "Further purchases need a VIP level.";
}

TEST_F(Arena, RankBringsHonourOnceADay) {
  constexpr uint32_t kHonourForRank = 100;
  constexpr Field<uint32_t> kHonourBalance{0};  // field of RankReward
  play(kStrongPlayer);
  requestOwnRank();
  EXPECT_EQ(kHonourBalance.in(game_->expect(RankReward)), kHonourForRank);
  requestOwnRank();  // must bring nothing more

  buyArenaEnergy();  // only to receive the balances
  game_->expect(BuyStaminaOrArenaEnergy);
  game_->expect(Balances);  // money
  EXPECT_EQ(kHonour.in(game_->expect(Balances)), kHonourForRank) << "The second request must not bring honour again.";
}

TEST_F(Arena, ChampionCanChallengeOthersAndKeepsHisRank) {
  constexpr Field<uint8_t> kPlayersInMessage{2};
  play(R"({"level": 80, "arena": {"rank": 1}, "heroes": [{"uid": 1, "id": 7, "position": 0}]})");
  game_->send(RequestOpponents);
  constexpr int kPlayersInFullMessage = 5;
  EXPECT_EQ(kPlayersInMessage.in(game_->expect(Opponents)), kPlayersInFullMessage)
      << "Nobody is better than the champion, so his opponents must be the players behind him.";
  game_->expect(Opponents);  // second half of the list

  constexpr uint32_t kBestOpponent = 2, kWorstOpponent = 300;
  for (const uint32_t opponent : {kBestOpponent, kWorstOpponent}) {
    challenge(opponent);
    game_->expect(FightRounds);
    EXPECT_EQ(requestOwnRank(), 1u) << "after a duel with the bot of rank " << opponent;
  }
}

TEST_F(Arena, BeatenPlayerGetsTheRankOfTheWinner) {
  constexpr uint32_t kNewcomerId = kPreparedRoleId + 1;
  play(kStrongPlayer);
  Client other = newcomer();
  ASSERT_EQ(requestRank(other), kNextRank) << "A newcomer gets the worst rank that no other player has.";

  challenge(kNewcomerId);
  EXPECT_TRUE(isVictory(game_->expect(FightRounds)));
  EXPECT_EQ(requestOwnRank(), kNextRank);
  EXPECT_EQ(requestRank(other), kRankAtFirst) << "The two players must have exchanged their ranks.";
}

TEST_F(Arena, ChallengeOfABotWhoLostHisRankCostsNoEnergy) {
  play(R"({"level": 80, "arenaEnergy": 1, "arena": {"rank": 300}, "heroes": [{"uid": 1, "id": 7, "position": 0}]})");
  Client other = newcomer();
  requestRank(other);  // gives the newcomer the next rank, which has belonged to a bot
  challenge(kNextRank);
  EXPECT_EQ(expectRefusal(*game_), OthersWereFaster) << "The bot no longer has the rank that the client shows.";

  challenge(kRankAfterNext);
  EXPECT_TRUE(isVictory(game_->expect(FightRounds))) << "The player must still have his energy for one duel.";
  EXPECT_EQ(requestOwnRank(), kRankAfterNext);
}

TEST_F(Arena, NewDayRenewsFreeEnergyAndKeepsBoughtEnergy) {
  constexpr int kFreeEnergy = 10;  // per day
  constexpr Field<int32_t> kArenaEnergy{12};
  const std::string oneDayLater = std::to_string(24 * 3600);
  struct Case {
    const char* rule;
    int energyLeft, boughtToday, energyNextDay;
  };
  for (const auto& [rule, energyLeft, boughtToday, energyNextDay] :
       {Case{"Unused free energy is lost.", 3, 0, kFreeEnergy}, Case{"A new day never reduces the energy.", 12, 0, 12},
        Case{"Free energy is used first, so the four remaining points are bought ones.", 4, 5, kFreeEnergy + 4}}) {
    play(R"({"arenaEnergy": )" + std::to_string(energyLeft) + R"(, "arena": {"bought": )" +
         std::to_string(boughtToday) + "}}");
    start({"--clock", oneDayLater});
    EXPECT_EQ(kArenaEnergy.in(enterWithPreparedRole().expect(PlayerRecord)), energyNextDay) << rule;
  }
}

// --- The season ---

constexpr Field<uint32_t> kDuelsLeft{12}, kScore{16}, kSeasonRank{20};  // fields of SeasonState
constexpr Field<uint8_t> kIsDone{0};  // field of the replies to JoinSeason and StartDuel

constexpr uint32_t kDuelsPerDay = 5;

// Return the bodies of StartDuel for its two steps. The reply to the first one has the opponent.
Body announceDuel() { return Body().u8(0); }
Body fightDuel() { return Body().u8(1); }

TEST_F(Arena, SeasonDuelsMustBeAnnounced) {
  play(kStrongPlayer);
  EXPECT_EQ(kDuelsLeft.in(requestReply(SeasonState)), kDuelsPerDay);
  EXPECT_FALSE(kIsDone.in(requestReply(StartDuel, announceDuel()))) << "The player hasn't joined the season.";
  EXPECT_TRUE(kIsDone.in(requestReply(JoinSeason)));
  game_->send(StartDuel, fightDuel());
  EXPECT_EQ(expectRefusal(*game_), NotPossible) << "No duel is announced.";

  constexpr size_t kHeroesInDuel = 3, kHeroRecordSize = 970, kOtherFieldsSize = 58;
  const std::string opponent = requestReply(StartDuel, announceDuel());
  EXPECT_EQ(opponent.size(), kOtherFieldsSize + kHeroesInDuel * kHeroRecordSize);
  game_->send(ChangeOpponent);
  EXPECT_EQ(expectRefusal(*game_), NotPossible) << "An announced opponent can't be changed.";

  EXPECT_EQ(kDuelsLeft.in(requestReply(SeasonState)), kDuelsPerDay - 1) << "The announcement already counts as a duel.";
  EXPECT_EQ(requestReply(StartDuel, announceDuel()), opponent) << "The opponent must stay the same.";
  EXPECT_EQ(kDuelsLeft.in(requestReply(SeasonState)), kDuelsPerDay - 1)
      << "A repeated announcement isn't another duel.";
}

TEST_F(Arena, AnnouncedSeasonDuelCanStillBeFoughtAfterALogin) {
  play(kStrongPlayer);
  requestReply(JoinSeason);
  const std::string opponent = requestReply(StartDuel, announceDuel());
  logInAgain();
  EXPECT_EQ(kDuelsLeft.in(requestReply(SeasonState)), kDuelsPerDay) << "A login cancels the announcement.";
  EXPECT_EQ(requestReply(StartDuel, announceDuel()), opponent) << "The opponent must be the same.";

  game_->send(StartDuel, fightDuel());
  const bool isWon = isVictory(game_->expect(FightRounds));
  EXPECT_EQ(kScore.in(requestReply(SeasonState)) > 0, isWon) << "Only a victory raises the score.";
  constexpr size_t kCountSize = 2, kResultSize = 33;
  EXPECT_EQ(requestReply(DuelResults).size(), kCountSize + kResultSize) << "The list must have one duel.";
}

TEST_F(Arena, PaidChangeOfTheSeasonOpponentBringsAWeakerOne) {
  const auto playWithOpponent = [&](int botId) {
    play(R"({"level": 50, "ingots": 20, "season": {"joined": true, "rival": )" + std::to_string(botId) + "}}",
         {"--season", "fight"});
  };
  const auto powerOfOpponent = [&] {
    constexpr Field<uint32_t> kPower{52};
    return kPower.in(requestReply(StartDuel, announceDuel()));
  };
  // The higher the id of a bot, the weaker he is. The possible opponents of a player with level 50 are an equal bot,
  // and the next 19 on both sides.
  constexpr int kEqualBot = 128, kWeakestBot = kEqualBot + 19;

  playWithOpponent(kEqualBot);
  const uint32_t formerPower = powerOfOpponent();
  playWithOpponent(kEqualBot);  // begins again, because an announced opponent can't be changed
  requestReply(ChangeOpponent);
  EXPECT_LT(powerOfOpponent(), formerPower) << "The player has paid for a weaker opponent.";

  playWithOpponent(kWeakestBot);
  game_->send(ChangeOpponent);
  EXPECT_EQ(expectRefusal(*game_), NotFound) << "The player must not pay if there is no weaker opponent.";
}

TEST_F(Arena, PlayerStaysInTheSeasonGroupThatHeJoined) {
  constexpr Field<uint16_t> kGroup{2};
  play(R"({"level": 45, "season": {"joined": true, "group": 2}})");
  EXPECT_EQ(kGroup.in(requestReply(SeasonState)), 2) << "Players who join at level 45 get into group 3.";
}

TEST_F(Arena, PlayersCanViewTheLeadHeroOfAParticipant) {
  // Offsets and fields in the reply to ViewLeadHero.
  constexpr Field<uint8_t> kMountLevel{44};
  constexpr Field<uint16_t> kHeroId{45}, kLevel{47};
  constexpr Field<int32_t> kPower{49};
  constexpr size_t kName = 4, kPieces = 255, kKindsOfEquipment = 10;
  play(R"({"level": 60, "mount": {"level": 3}, "heroes": [{"uid": 1, "id": 7, "position": 0}],
    "equipment": [{"uid": 9, "id": 103, "wearer": 1, "enhancement": 12}]})");
  const auto participant = [](uint32_t id) {
    constexpr uint32_t kServer = 5, kGroup = 4;
    return Body().u32(kServer).u32(kGroup).u32(id);
  };

  const std::string leadHero = requestReply(ViewLeadHero, participant(kPreparedRoleId));
  EXPECT_EQ(leadHero.size(), kPieces + kKindsOfEquipment * kPieceSize);
  EXPECT_EQ(textAt(leadHero, kName, 24), kPreparedRoleName);
  EXPECT_EQ(kMountLevel.in(leadHero), 3);
  EXPECT_EQ(kHeroId.in(leadHero), 7);
  EXPECT_EQ(kLevel.in(leadHero), 60);
  EXPECT_GT(kPower.in(leadHero), 0);
  EXPECT_EQ(kPieceId.in(leadHero, kPieces), 103) << "The weapon is the first piece.";
  EXPECT_EQ(kEnhancement.in(leadHero, kPieces), 12);

  constexpr uint32_t kUnknownId = 4711;
  game_->send(ViewLeadHero, participant(kUnknownId));
  EXPECT_EQ(expectRefusal(*game_), NotPossible);
}

// A player or a bot in a ranking of the season.
struct Participant {
  uint32_t id, power, rank;
};

// Returns the rankings of the five groups from the body of SeasonState.
std::vector<std::vector<Participant>> rankingsIn(const std::string& season) {
  constexpr size_t kGroups = 5, kFirstRanking = 34, kParticipantSize = 55;
  constexpr Field<uint32_t> kId{24}, kPower{36}, kRank{46};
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

// Each ranking has the best participants of a group. The player's own group comes first, and its ranking also contains
// him if he has a worse rank.
TEST_F(Arena, ClosedSeasonShowsTheFinalRankings) {
  constexpr uint32_t kNoRank = 0;
  struct Case {
    const char* name;
    const char* role;
    testing::Matcher<uint32_t> rank;
  };
  for (const Case& c :
       {Case{"best player", R"({"level": 85, "season": {"joined": true, "score": 5000}})", testing::Eq(1u)},
        Case{"player without a score", R"({"level": 30, "season": {"joined": true, "score": 0}})", testing::Gt(10u)},
        Case{"player who hasn't joined", R"({"level": 30, "season": {"joined": false, "score": 5000}})",
             testing::Eq(kNoRank)}}) {
    SCOPED_TRACE(c.name);
    play(c.role, {"--season", "closed"});
    const std::string season = requestReply(SeasonState);
    const uint32_t rankInOwnGroup = kSeasonRank.in(season);
    EXPECT_THAT(rankInOwnGroup, c.rank);

    std::vector<std::vector<Participant>> rankings = rankingsIn(season);
    for (std::vector<Participant>& ranking : rankings) {
      EXPECT_FALSE(ranking.empty());
      const auto player = std::ranges::find(ranking, kPreparedRoleId, &Participant::id);
      const bool isListed = player != ranking.end();
      const uint32_t listedRank = isListed ? player->rank : kNoRank;
      const bool isOwnGroup = &ranking == &rankings.front();
      EXPECT_EQ(listedRank, isOwnGroup ? rankInOwnGroup : kNoRank);

      if (isListed) ranking.erase(player);
      EXPECT_TRUE(std::ranges::is_sorted(ranking, std::greater(), &Participant::power))
          << "Bots with a better rank must have a greater combat power.";
    }
  }
  EXPECT_FALSE(kIsDone.in(requestReply(JoinSeason))) << "Nobody can join a closed season.";
}

}  // namespace
