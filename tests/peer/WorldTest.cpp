#include <ctime>
#include <filesystem>

#include "peer/Area.h"
#include "peer/Roles.h"
#include "peer/Transaction.h"
#include "peer/areas/Arena.h"
#include "tests/peer/PeerTest.h"

namespace {

using peer::Body;
using testing::ElementsAre;
using testing::HasSubstr;

TEST_F(PeerTest, ShowsPlayersToOneAnother) {
  start();
  for (const char* name : {"lin_che", "wu_song"}) {
    Client game = enter(name, "secret7");
    game.send(2, 4, newRole(name));
    game.expect(2, 11);
  }
  stop();
  peer::Roles roles(folder_.path / "roles");
  for (const char* name : {"lin_che", "wu_song"}) {
    peer::Role& role = *roles.of(name).front();
    role.state<peer::Arena>().rank = name[0] == 'w' ? 1 : 7;
  }
  roles.save();
  start();

  Client one = enter("lin_che", "secret7"), other = enter("wu_song", "secret7");
  for (Client* game : {&one, &other}) {
    game->expect(2, 11);
    game->send(10, 9);
    std::vector<std::string> names;
    uint32_t rank = 0;
    for (bool last = false; !last;) {
      const std::string page = game->expect(10, 9);
      EXPECT_EQ(page[0], rank == 0) << "first page";
      last = page[1];
      for (int i = 0; i < page[2]; ++i) {
        const std::string record = page.substr(3 + 702 * i, 702);
        names.push_back(textAt(record, 4, 24));
        EXPECT_EQ(at<uint32_t>(record, 95), ++rank);
      }
    }
    EXPECT_EQ(rank, 20u) << "there are always enough others";
    EXPECT_EQ(names[0], "wu_song");
    EXPECT_EQ(names[6], "lin_che");
  }
}

TEST_F(PeerTest, SurvivesAnAnswerThatFails) {
  start("roles=200");
  const Account account = logIn();
  Client game = gameServer();
  game.send(2, 72, Body().text(account.name, 40).u16(0));
  EXPECT_EQ(refusal(game), NotPossible);
  game.send(99, 1);
  game.send(2, 7);
  game.expect(2, 7);
  EXPECT_THAT(peer_->words(), HasSubstr("the handler of 2/72 failed: a body is too long"));
  EXPECT_THAT(peer_->words(), HasSubstr("no handler for 99/1"));
}

TEST_F(PeerTest, PreparesRoles) {
  start();
  const auto changes = folder_.path / "changes.json";
  std::ofstream(changes) << R"({"level": 40, "signs": {"days": 3}, "items": [{"id": 500, "count": 7}]})";
  start("", 0, {"--prepare", changes});
  Client game = enter("tour", "tour123");
  EXPECT_EQ(at<uint16_t>(game.expect(2, 8), 2), 40);
  const std::string bag = game.expect(2, 9);
  EXPECT_NE(at<uint64_t>(bag, 8 + 3), 0u) << "uid of the items";
  EXPECT_EQ(at<uint32_t>(bag, 8 + 11), 7u);
  EXPECT_EQ(at<int32_t>(game.expect(2, 63), 0), 3) << "days signed";
}

struct Guilds {
  static constexpr const char* kName = "guilds";
  std::vector<std::string> names{"青城派"};
  int founded = 1;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Guilds, names, founded)
};

// More heroes and friends than a message or its counter can name.
TEST_F(PreparedPlayer, NothingOutgrowsItsMessage) {
  constexpr int kHeroes = 350, kFirst = 100;
  std::string heroes, friends;
  for (int i = 0; i < kHeroes; ++i) {
    heroes += R"(, {"id": 11, "level": 1, "uid": )" + std::to_string(kFirst + i) + "}";
  }
  for (int i = 0; i < 120; ++i) {
    friends += (i > 0 ? "," : "") + (R"({"time": 0, "role": )" + std::to_string(i) + "}");
  }
  play(R"({"level": 50, "heroes": [{"uid": 1, "id": 1, "position": 0}, {"uid": 2, "id": 10, "position": 1})" + heroes +
       R"(], "invitations": {"invited": [)" + friends + "]}}");

  EXPECT_EQ(ask(24, 1, {}), "24/1");
  EXPECT_EQ(at<uint8_t>(bodies_[{24, 1}], 0), 3) << "one entry a name";
  EXPECT_EQ(ask(17, 0, {}), "17/0");
  EXPECT_EQ(at<uint32_t>(bodies_[{17, 0}], 32 + 38 * (at<uint32_t>(bodies_[{17, 0}], 28) - 1)), 119u) << "the last one";
  Body sale;
  sale.u16(kHeroes);
  for (int i = 0; i < kHeroes; ++i) {
    sale.u8(3).u64(static_cast<uint64_t>(kFirst + i)).u16(1);
  }
  EXPECT_EQ(ask(2, 12, sale), "2/13 2/13 2/15");
}

TEST(World, KeepsWhatAllRolesShare) {
  const TemporaryFolder folder;
  const peer::World::Settings settings{.data = folder.path, .content = kContentFolder};
  {
    peer::World world(settings);
    EXPECT_THAT(world.shared<Guilds>().names, ElementsAre("青城派"));
    world.shared<Guilds>().names.push_back("华山派");
    EXPECT_THROW(world.change({{"guilds", {{"fuonded", 2}}}}), std::runtime_error);
    world.change({{"guilds", {{"founded", 2}}}});
    world.save();
  }
  peer::World world(settings);
  EXPECT_THAT(world.shared<Guilds>().names, ElementsAre("青城派", "华山派"));
  EXPECT_EQ(world.shared<Guilds>().founded, 2);
}

// A session that nobody listens to.
class Deals : public testing::Test {
 protected:
  Deals() {
    role_.ingots = 50;
    role_.addItem(500, 3);
    session_.play(role_);
  }

  TemporaryFolder folder_;
  peer::World world_{{.data = folder_.path, .content = kContentFolder}};
  peer::Role& role_ = world_.roles.create("lin_che", "LinChe");
  peer::Session::Setup setup_{peer::ServerKind::Game};
  peer::Session session_{world_, setup_};
};

TEST_F(Deals, AreDoneWholeOrNotAtAll) {
  const uint64_t spare = addHero(world_, role_, 10, 1).uid, fielded = addHero(world_, role_, 11).uid;
  find(role_.heroes, fielded)->position = 1;
  const auto deal = [&](uint32_t price, uint32_t items, uint64_t hero) {
    peer::Transaction made(session_);
    made.addCost(peer::ingots(price)).addCost(peer::ingots(price)).addCost(peer::item(500, items)).addCost(hero);
    made.addReward(peer::silver(10)).addReward({peer::Thing::Equipment, 101, 2});
    return made.commit();
  };
  EXPECT_FALSE(deal(26, 1, spare)) << "26 ingots twice";
  EXPECT_FALSE(deal(20, 4, spare));
  EXPECT_FALSE(deal(20, 1, fielded));
  EXPECT_FALSE(deal(20, 1, 4711));
  EXPECT_EQ(role_.ingots, 50u);
  EXPECT_EQ(role_.equipment.size(), 0u);
  EXPECT_TRUE(deal(25, 3, spare));
  EXPECT_EQ(role_.ingots, 0u);
  EXPECT_EQ(role_.countOf(500), 0u);
  EXPECT_EQ(role_.silver, 1010u);
  EXPECT_EQ(role_.equipment.size(), 2u);
  EXPECT_EQ(find(role_.heroes, spare), nullptr);
}

TEST(Areas, MayNotAnswerTheSameMessage) {
  const auto answer = [](peer::Session&, peer::Reader&) {};
  peer::AddArea({.requestHandlers = {{250, 1, answer}}});
  EXPECT_NO_THROW(peer::checkAreas());
  peer::AddArea({.requestHandlers = {{250, 1, answer}}});
  EXPECT_THROW(peer::checkAreas(), std::runtime_error);
}

}  // namespace
