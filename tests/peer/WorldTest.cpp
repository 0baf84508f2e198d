#include <ctime>
#include <filesystem>

#include "peer/Area.h"
#include "peer/Roles.h"
#include "peer/Transaction.h"
#include "peer/areas/Arena.h"
#include "tests/peer/PeerTest.h"

namespace {

using namespace message;
using peer::Body;
using testing::ElementsAre;
using testing::HasSubstr;

class Servers : public PeerTest {
 protected:
  // Requests the arena's ranking of the best players, and returns their names, the best one first.
  static std::vector<std::string> bestPlayers(Client& game) {
    constexpr FieldAt<uint8_t> kIsFirstPage{0}, kIsLastPage{1}, kPlayersOnPage{2};
    constexpr size_t kFirstPlayer = 3, kPlayerSize = 702, kName = 4;
    constexpr FieldAt<uint32_t> kRank{95};
    game.send(BestPlayers);
    std::vector<std::string> names;
    bool isLastPage = false;
    while (!isLastPage) {
      const std::string page = game.expect(BestPlayers);
      EXPECT_EQ(kIsFirstPage.in(page), names.empty());
      isLastPage = kIsLastPage.in(page);
      for (size_t i = 0; i < kPlayersOnPage.in(page); ++i) {
        const std::string player = page.substr(kFirstPlayer + kPlayerSize * i, kPlayerSize);
        names.push_back(textAt(player, kName, 24));
        EXPECT_EQ(kRank.in(player), names.size());
      }
    }
    return names;
  }
};

TEST_F(Servers, PlayersSeeOneAnotherInTheRankingOfTheArena) {
  start();
  for (const char* name : {"lin_che", "wu_song"}) {
    Client game = enter(name, "secret7");
    game.send(CreateRole, newRole(name));
    game.expect(Chapter);  // arrives when the role exists
  }

  // Gives the players their ranks in the saved files, while the servers don't run.
  stop();
  peer::Roles roles(folder_.path / "roles");
  for (const auto& [name, rank] : {std::pair{"lin_che", 7}, {"wu_song", 1}}) {
    roles.of(name).front()->state<peer::Arena>().rank = static_cast<uint32_t>(rank);
  }
  roles.save();
  start();

  Client first = enter("lin_che", "secret7"), second = enter("wu_song", "secret7");
  for (Client* game : {&first, &second}) {
    const std::vector<std::string> names = bestPlayers(*game);
    ASSERT_EQ(names.size(), 20u) << "Bots fill the ranking.";
    constexpr size_t kRank1 = 0, kRank7 = 6;
    EXPECT_EQ(names[kRank1], "wu_song");
    EXPECT_EQ(names[kRank7], "lin_che");
  }
}

TEST_F(Servers, FailedAndUnknownRequestsAreLogged) {
  constexpr MessageId kUnknown{99, 1};
  start({"--misbehave", "roles=200"});  // message 2/72, the list of roles, has no room for so many
  const Account account = logIn();
  Client game = gameServer();
  game.send(RoleList, rolesOf(account));
  EXPECT_EQ(expectRefusal(game), NotPossible);

  game.send(kUnknown);
  receiveAll(game);  // waits until the server has handled the request
  EXPECT_THAT(peer_->errorOutput(), HasSubstr("the handler of 2/72 failed: a body is too long"));
  EXPECT_THAT(peer_->errorOutput(), HasSubstr("no handler for 99/1"));
}

// The option --prepare names a file with changes to a role, which the servers create if necessary.
TEST_F(Servers, PreparedRoleHasTheChangesFromTheFile) {
  constexpr FieldAt<uint32_t> kCountInPile{11};
  constexpr FieldAt<int32_t> kDays{0};
  start();  // The option must also work if the servers have run before.
  startWithRole(R"({"level": 40, "signs": {"days": 3}, "items": [{"id": 500, "count": 7}]})");
  Client game = enterWithPreparedRole();
  EXPECT_EQ(kPlayerLevel.in(game.expect(PlayerRecord)), 40);

  const std::string bag = game.expect(Bag);
  EXPECT_NE(kUid.in(bag, kFirstInBag), 0u) << "The server adds missing uids.";
  EXPECT_EQ(kCountInPile.in(bag, kFirstInBag), 7u);
  EXPECT_EQ(kDays.in(game.expect(SignInState)), 3);
}

// A player with more heroes and invited players than a message has room for. Nearly all of the heroes have the same id.
class LongLists : public PreparedPlayer {
 protected:
  static constexpr int kHeroCount = 350, kFirstUid = 100, kInvitedCount = 120;
  static constexpr uint32_t kNewestInvitedPlayer = kInvitedCount - 1;  // the first one has the id 0

  void SetUp() override {
    std::string heroes, invited;
    for (int i = 0; i < kHeroCount; ++i) {
      heroes += R"(, {"id": 11, "level": 1, "uid": )" + std::to_string(kFirstUid + i) + "}";
    }
    for (int i = 0; i < kInvitedCount; ++i) {
      if (i > 0) invited += ",";
      invited += R"({"time": 0, "role": )" + std::to_string(i) + "}";
    }
    play(R"({"level": 50, "heroes": [{"uid": 1, "id": 1, "position": 0}, {"uid": 2, "id": 10, "position": 1})" +
         heroes + R"(], "invitations": {"invited": [)" + invited + "]}}");
  }

  // Requests the list of invited players, and returns the id of the last one in it.
  uint32_t lastListedPlayer() {
    constexpr FieldAt<uint32_t> kCount{28}, kId{0};
    constexpr size_t kFirstPlayer = 32, kPlayerSize = 38;
    EXPECT_THAT(request(InvitedPlayers), ElementsAre(InvitedPlayers));
    const std::string& list = received(InvitedPlayers);
    return kId.in(list, kFirstPlayer + kPlayerSize * (kCount.in(list)-1));
  }
};

// The player has a lead hero, a partner, and 350 copies of another hero, who all have the same id.
TEST_F(LongLists, TradeSkillsHaveOneEntryForEachHeroId) {
  constexpr FieldAt<uint8_t> kSkillCount{0};
  constexpr int kDifferentIds = 3;
  EXPECT_THAT(request(TradeSkills), ElementsAre(TradeSkills));
  EXPECT_EQ(kSkillCount.in(received(TradeSkills)), kDifferentIds) << "Clients find skills by the hero's id.";
}

TEST_F(LongLists, ListOfInvitedPlayersEndsWithTheNewestOne) {
  EXPECT_EQ(lastListedPlayer(), kNewestInvitedPlayer)
      << "The message has no room for all players, but must not lack the newest ones.";
}

TEST_F(LongLists, RemovedHeroesAreListedInTwoMessages) {
  std::vector<SoldThing> soldHeroes;
  for (int i = 0; i < kHeroCount; ++i) {
    soldHeroes.push_back({static_cast<uint64_t>(kFirstUid + i)});
  }
  EXPECT_THAT(request(SellThings, sale(soldHeroes)), ElementsAre(RemovedObjects, RemovedObjects, Balances))
      << "One message has no room for all sold heroes.";
}

// An example of an object that a world stores for all roles together.
struct Example {
  static constexpr const char* kName = "example";
  std::vector<std::string> texts{"initial"};
  int number = 1;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Example, texts, number)
};

TEST(WorldState, StateThatAllRolesShareIsSavedAndCanBeChanged) {
  const TemporaryFolder folder;
  const peer::World::Settings settings{.data = folder.path, .content = kContentFolder};
  {
    peer::World world(settings);
    EXPECT_THAT(world.shared<Example>().texts, ElementsAre("initial")) << "A new world has the initial state.";
    world.shared<Example>().texts.push_back("added");
    world.change({{"example", {{"number", 2}}}});
    world.save();
  }

  peer::World world(settings);
  EXPECT_THAT(world.shared<Example>().texts, ElementsAre("initial", "added"));
  EXPECT_EQ(world.shared<Example>().number, 2);
}

TEST(WorldState, ChangeOfAnUnknownFieldIsAnError) {
  const TemporaryFolder folder;
  peer::World world({.data = folder.path, .content = kContentFolder});
  EXPECT_THROW(world.change({{"example", {{"unknown", 2}}}}), std::runtime_error);
}

// A player with 50 ingots, three items, and two heroes. His session has no client.
class Transactions : public testing::Test {
 protected:
  static constexpr uint16_t kItem = 500, kPiece = 101;
  static constexpr uint32_t kSilverReward = 10;

  struct Costs {
    std::vector<uint32_t> ingots;  // several amounts, whose sum counts
    uint32_t items;
    uint64_t hero;
  };

  Transactions() {
    constexpr uint16_t kHeroId = 10, kOtherHeroId = 11, kLevel = 1;
    session_.play(role_);
    role_.ingots = 50;
    role_.addItem(kItem, 3);
    reserveHero_ = addHero(world_, role_, kHeroId, kLevel).uid;
    lineupHero_ = addHero(world_, role_, kOtherHeroId).uid;
    find(role_.heroes, lineupHero_)->position = 1;
  }
  // Exchanges these costs for silver and two pieces of equipment. Returns whether the player has paid.
  bool exchange(const Costs& costs) {
    peer::Transaction transaction(session_);
    for (const uint32_t ingots : costs.ingots) {
      transaction.addCost(peer::ingots(ingots));
    }
    transaction.addCost(peer::item(kItem, costs.items)).addCost(costs.hero);
    transaction.addReward(peer::silver(kSilverReward)).addReward({peer::Thing::Equipment, kPiece, 2});
    return transaction.commit();
  }

  TemporaryFolder folder_;
  peer::World world_{{.data = folder_.path, .content = kContentFolder}};
  peer::Role& role_ = world_.roles.create("lin_che", "LinChe");
  peer::Session::Setup setup_{peer::ServerKind::Game};
  peer::Session session_{world_, setup_};
  uint64_t reserveHero_ = 0, lineupHero_ = 0;  // uids
};

// The player has 50 ingots and three items. Each exchange would bring him silver and two pieces of equipment.
TEST_F(Transactions, AllCostsArePaidOrNone) {
  constexpr uint64_t kUnknownHero = 4711;
  const uint32_t silverBefore = role_.silver;
  EXPECT_FALSE(exchange({.ingots = {30, 30}, .items = 1, .hero = reserveHero_}))
      << "The sum of the ingots is too high.";
  EXPECT_FALSE(exchange({.ingots = {40}, .items = 4, .hero = reserveHero_})) << "An item is missing.";
  EXPECT_FALSE(exchange({.ingots = {40}, .items = 1, .hero = lineupHero_})) << "Heroes in the lineup can't be used up.";
  EXPECT_FALSE(exchange({.ingots = {40}, .items = 1, .hero = kUnknownHero}));
  EXPECT_EQ(role_.ingots, 50u) << "The player must have paid nothing.";
  EXPECT_EQ(role_.equipment.size(), 0u) << "The player must have received nothing.";

  EXPECT_TRUE(exchange({.ingots = {25, 25}, .items = 3, .hero = reserveHero_}));
  EXPECT_EQ(role_.ingots, 0u);
  EXPECT_EQ(role_.countOf(kItem), 0u);
  EXPECT_EQ(find(role_.heroes, reserveHero_), nullptr);
  EXPECT_EQ(role_.silver, silverBefore + kSilverReward);
  EXPECT_EQ(role_.equipment.size(), 2u);
}

TEST(Areas, TwoHandlersForTheSameRequestAreAnError) {
  constexpr uint8_t kMainId = 250, kSubId = 1;  // no area uses them
  const auto ignore = [](peer::Session&, peer::Reader&) {};
  peer::AddArea({.requestHandlers = {{kMainId, kSubId, ignore}}});
  EXPECT_NO_THROW(peer::checkAreas());
  peer::AddArea({.requestHandlers = {{kMainId, kSubId, ignore}}});
  EXPECT_THROW(peer::checkAreas(), std::runtime_error);
}

}  // namespace
