#include <fstream>

#include "peer/Roles.h"
#include "tests/peer/PeerTest.h"

namespace {

using peer::Body;
using testing::HasSubstr;
using testing::Not;

TEST_F(PeerTest, KnowsAccountsByTheirPasswords) {
  start();
  const Account account = logIn("lin_che", "secret7");
  EXPECT_TRUE(account.accepted);
  EXPECT_EQ(account.name, "lin_che");
  EXPECT_FALSE(logIn("lin_che", "secret8").accepted);
  EXPECT_FALSE(logIn("lin_che", "").accepted);
  EXPECT_FALSE(logIn("lin chong", "secret7").accepted);

  const Account fast = logIn();
  EXPECT_TRUE(fast.accepted);
  EXPECT_TRUE(logIn(fast.name, fast.name).accepted);

  start();
  EXPECT_TRUE(logIn("lin_che", "secret7").accepted);
  Client client = loginServer();
  client.send(1, 8, Body().i32(0).text(kDevice, 64));
  const std::string list = client.expect(1, 8);
  const uint16_t servers = at<uint16_t>(list, 0);
  EXPECT_EQ(at<uint16_t>(list, 4 + 79 * (servers - 1) + 70), peer_->gamePort());
  const size_t accounts = 4 + 79 * servers;
  ASSERT_EQ(at<uint32_t>(list, accounts), 2u);
  EXPECT_EQ(textAt(list, accounts + 4, 40), "lin_che") << "the last one first";
  EXPECT_EQ(textAt(list, accounts + 4 + 68, 40), fast.name);

  std::ifstream file(folder_.path / "accounts.json");
  EXPECT_THAT(std::string(std::istreambuf_iterator(file), {}), Not(HasSubstr("secret7")));
}

TEST_F(PeerTest, MakesARoleAndKeepsIt) {
  start();
  Client first = newcomer("WuCen");
  const Account account = logIn("lin_che", "secret7");
  Client game = gameServer();
  game.send(2, 4, newRole("LinChe"));
  EXPECT_EQ(refusal(game), LoginExpired) << "nobody has logged in yet";
  game.send(2, 72, Body().text(account.name, 40).u16(0));
  EXPECT_EQ(game.expect(2, 72), std::string(1, '\0'));
  game.send(2, 29, entry(account));
  game.expect(2, 6);
  for (const char* unfit : {"", "Lin", "Lin Chong", "a_name_of_nineteen_", "林冲\xE6\x9E"}) {
    game.send(2, 4, newRole(unfit));
    EXPECT_EQ(refusal(game), NameInvalid) << unfit;
  }
  game.send(2, 4, newRole("WuCen"));
  EXPECT_EQ(refusal(game), NameTaken);

  game.send(2, 4, newRole("林冲"));
  const std::string role = game.expect(2, 8);
  ASSERT_EQ(role.size(), 588u);
  EXPECT_EQ(at<uint8_t>(role, 0), 2) << "race";
  EXPECT_EQ(at<uint16_t>(role, 2), 1) << "level";
  EXPECT_EQ(textAt(role, 82, 24), "林冲");
  EXPECT_EQ(at<uint8_t>(role, 142), 1) << "open chapters";
  const std::string bag = game.expect(2, 9);
  const uint16_t heroes = at<uint16_t>(bag, 6);
  EXPECT_EQ(heroes, 7) << "the lead hero and all partners";
  const size_t lead = heroesAt(bag);
  ASSERT_EQ(bag.size(), lead + 234 * heroes);
  EXPECT_EQ(at<uint16_t>(bag, lead), 2);
  EXPECT_EQ(at<int16_t>(bag, lead + 13), 0) << "position";
  EXPECT_EQ(at<uint64_t>(bag, lead + 27), at<uint64_t>(bag, skillsAt(bag) + 3)) << "its first skill";
  EXPECT_EQ(at<int16_t>(bag, lead + 234 + 13), 1) << "the chosen partner stands beside it";
  EXPECT_EQ(at<int16_t>(bag, lead + 468 + 13), -1);
  EXPECT_EQ(at<uint16_t>(game.expect(2, 11), 0), 1);
  EXPECT_GT(at<float>(game.expect(5, 10), 24 + 4 * 7), 0) << "life";

  start();
  game.send(2, 7);
  Client later = gameServer();
  later.send(2, 29, entry(account));
  EXPECT_EQ(refusal(later), LoginExpired) << "with the key of an earlier run";
  later.send(2, 72, Body().text(account.name, 40).u16(0));
  const std::string roles = later.expect(2, 72);
  ASSERT_EQ(roles.size(), 31u);
  EXPECT_EQ(textAt(roles, 7, 24), "林冲");
  later.send(2, 29, entry(logIn("lin_che", "secret7"), at<uint32_t>(roles, 1)));
  EXPECT_EQ(later.expect(2, 8).substr(78, 28), role.substr(78, 28)) << "id and name";
}

TEST_F(PeerTest, SendsALargeBagInSeveralMessages) {
  start();
  const Account account = logIn("lin_che", "secret7");
  stop();
  constexpr int kPieces = 100;
  peer::Roles roles(folder_.path / "roles");
  peer::Role& role = roles.create(account.name, "LinChe");
  role.equipment.resize(kPieces);
  role.heroes.resize(1);
  roles.save();

  start();
  Client game = enter("lin_che", "secret7");
  int pieces = 0, heroes = 0;
  for (const peer::Packet& packet : game.receiveUntil(2, 11)) {
    if (packet.main != 2 || packet.sub != 9) continue;
    EXPECT_EQ(heroes, 0) << "heroes come after what they may wear";
    pieces += at<uint16_t>(packet.body, 2);
    heroes += at<uint16_t>(packet.body, 6);
    EXPECT_EQ(packet.body.size(), 8u + 76 * at<uint16_t>(packet.body, 2) + 234 * at<uint16_t>(packet.body, 6));
  }
  EXPECT_EQ(pieces, kPieces);
  EXPECT_EQ(heroes, 1);
}

TEST_F(PeerTest, TakesUpALostConnection) {
  start();
  const Account account = logIn("lin_che", "secret7");
  Client lost = gameServer();
  lost.send(2, 29, entry(account));
  lost.send(2, 4, newRole("LinChe"));
  lost.expect(5, 10);

  Client game = gameServer();
  game.send(2, 31, entry(account));
  game.expect(2, 31);
  game.expect(21, 12);  // nobody may have been expelled without knowing it
  game.expect(25, 9);   // nor wait for an escort that has been paid
  EXPECT_EQ(refusal(lost), LoggedInElsewhere);
  game.send(8, 1, battle());
  game.expect(8, 3);
}

// Two of a family share an account.
TEST_F(PeerTest, PlaysEachRoleOnADeviceOfItsOwn) {
  start("roles=2");
  const Account phone = logIn("lin_che", "secret7"), tablet = logIn("lin_che", "secret7", "and_tablet");
  Client list = gameServer();
  list.send(2, 72, Body().text(phone.name, 40).u16(0));
  const std::string roles = list.expect(2, 72);
  const uint32_t mine = at<uint32_t>(roles, 1), other = at<uint32_t>(roles, 31);
  const auto play = [&](const Account& account, uint32_t role) {
    Client game = gameServer();
    game.send(2, 29, entry(account, role));
    const auto answer = game.receive();
    return answer && answer->sub == 8;
  };
  EXPECT_TRUE(play(phone, mine));
  EXPECT_TRUE(play(tablet, other));
  EXPECT_TRUE(play(phone, mine)) << "after a short break";
  EXPECT_TRUE(play(logIn("lin_che", "secret7", "and_tablet"), mine));
  EXPECT_FALSE(play(phone, mine)) << "it would throw out who plays it now";
}

TEST_F(PeerTest, SendsPartnersIntoTheLineup) {
  start();
  const Account account = logIn();
  Client game = gameServer();
  game.send(2, 29, entry(account));
  game.send(2, 4, newRole("LinChe"));
  const std::string bag = game.expect(2, 9);
  const size_t heroes = heroesAt(bag);
  const auto move = [&](int hero, int16_t to) {
    game.send(5, 2, Body().i16(-1).i16(to).u64(at<uint64_t>(bag, heroes + 234 * hero + 3)));
  };
  move(2, 1);
  EXPECT_EQ(refusal(game), NotOpen) << "below the partner's level";
  move(1, 0);
  EXPECT_EQ(refusal(game), NotPossible) << "the place of the lead hero";
  move(1, 1);
  EXPECT_EQ(at<int16_t>(game.expect(5, 2), 2), 1);
}

TEST_F(PeerTest, AnswersTheHub) {
  start();
  Client game = newcomer();
  for (const auto& [main, sub, size] : {std::array{2, 7, 0}, {2, 73, 17}, {2, 78, 2}, {25, 9, 1}}) {
    game.send(main, sub);
    EXPECT_EQ(game.expect(main, sub).size(), static_cast<size_t>(size)) << main << "/" << sub;
  }
  game.send(24, 1);
  EXPECT_EQ(at<uint8_t>(game.expect(24, 1), 0), 7);
}

}  // namespace
