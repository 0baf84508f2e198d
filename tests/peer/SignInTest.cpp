/*
 * Checks how accounts, logins and roles behave on running servers, from the first login to
 * reconnecting after a lost connection. The usual path starts with logIn(), whose Account goes
 * through entry() into the body of EnterGame. An account without a role gets NoRole and sends
 * CreateRole, and the server then sends PlayerRecord, Bag, Chapter and HeroProperties in this
 * order. Tests call start() themselves before anything else, and a second start() restarts the
 * servers on the same folder, so that stored data can be checked.
 */
#include <fstream>

#include "peer/Properties.h"
#include "peer/Roles.h"
#include "tests/peer/PeerTest.h"

namespace {

using namespace message;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

// In the record of a hero in Bag.
constexpr FieldAt<uint16_t> kHeroId{0};
// Signed, because -1 stands for a hero outside the lineup. The lead hero has slot 0.
constexpr FieldAt<int16_t> kHeroSlot{13};
constexpr FieldAt<uint64_t> kFirstSkill{27};  // uid

// Adds helpers for logins that are tried several times and for reading the server list. It has no
// SetUp() that starts servers, because some tests need their own options or prepare files first.
class SignIn : public PeerTest {
 protected:
  // Starts servers on which each account has at least so many roles. This is one of the options for --misbehave.
  void startWithRolesPerAccount(int count) { start({"--misbehave", "roles=" + std::to_string(count)}); }

  // Enters the game with a role, and leaves it again at once. Returns false if the login isn't valid any more.
  bool enterGameWith(const Account& login, uint32_t role) {
    Client game = gameServer();
    game.send(EnterGame, entry(login, role));
    // Uses receive() instead of expect(), so that a refusal is a result for the caller and not a
    // failure of the test. No reply at all also gives false.
    const auto reply = game.receive();
    return reply && idOf(*reply) == PlayerRecord;
  }

  // Content of the server list: the ports of the servers, and the names of the accounts.
  struct ServersAndAccounts {
    std::vector<int> ports;
    // In the order of the list, which tests rely on.
    std::vector<std::string> accounts;
  };
  // Walks through the list by fixed sizes: a head of 4 bytes, the servers, the number of accounts,
  // and the accounts. With two servers, the number of accounts is at 4 + 2 * 79 = 162, the first
  // account at 166 and the second at 234.
  ServersAndAccounts requestServerList() {
    constexpr size_t kFirstServer = 4, kServerSize = 79, kAccountSize = 68;
    // The offset of the port counts from the start of a server's record, and that of the number of
    // accounts from the end of the servers. The second argument of in() adds this start.
    constexpr FieldAt<uint16_t> kServerCount{0}, kPort{70};
    constexpr FieldAt<uint32_t> kAccountCount{0};  // after the servers
    const std::string list = serverList();
    const size_t endOfServers = kFirstServer + kServerSize * kServerCount.in(list);
    const size_t firstAccount = endOfServers + sizeof(uint32_t);
    ServersAndAccounts result;
    for (size_t server = kFirstServer; server < endOfServers; server += kServerSize) {
      result.ports.push_back(kPort.in(list, server));
    }
    for (size_t i = 0; i < kAccountCount.in(list, endOfServers); ++i) {
      result.accounts.push_back(textAt(list, firstAccount + kAccountSize * i, kAccountNameSize));
    }
    return result;
  }
};

TEST_F(SignIn, AccountsNeedTheirPassword) {
  start();
  const Account account = logIn("lin_che", "secret7");  // the first login creates the account
  EXPECT_TRUE(account.accepted);
  EXPECT_EQ(account.name, "lin_che");
  EXPECT_FALSE(logIn("lin_che", "secret8").accepted) << "This is another password.";
  EXPECT_FALSE(logIn("lin_che", "").accepted) << "The password is missing.";
}

TEST_F(SignIn, AccountNamesCannotContainSpaces) {
  start();
  EXPECT_FALSE(logIn("lin chong", "secret7").accepted);
}

// If a client logs in without a name and a password, the server creates an account with a name of its own choice.
TEST_F(SignIn, NameFromTheServerIsAlsoThePassword) {
  start();
  const Account account = logIn();
  EXPECT_TRUE(account.accepted);
  EXPECT_TRUE(logIn(account.name, account.name).accepted);
}

TEST_F(SignIn, AccountsAreStoredWithoutThePlainPassword) {
  start();
  logIn("lin_che", "secret7");

  start();
  EXPECT_TRUE(logIn("lin_che", "secret7").accepted) << "The account must survive the restart.";
  std::ifstream file(folder_.path / "accounts.json");
  // Searches the whole text of the file, so the password must not appear in any of its fields.
  EXPECT_THAT(std::string(std::istreambuf_iterator(file), {}), Not(HasSubstr("secret7")));
}

TEST_F(SignIn, ServerListContainsTheAccountsOfTheDevice) {
  start();
  logIn("lin_che", "secret7");
  const Account other = logIn();  // the server creates this account and chooses its name
  // Logging in again must move the existing account to the front and not add a third entry.
  // Without this login, the order of the two accounts would not show which one was used last.
  logIn("lin_che", "secret7");
  EXPECT_THAT(requestServerList().accounts, ElementsAre("lin_che", other.name))
      << "The account of the last login comes first.";
}

TEST_F(SignIn, AllListedServersHaveThePortOfTheGameServer) {
  start();
  EXPECT_THAT(requestServerList().ports, testing::Each(peer_->gamePort()));
}

TEST_F(SignIn, NewRolesNeedALogin) {
  start();
  Client game = gameServer();
  // The connection has sent no EnterGame, so the server has no login to which the role could
  // belong.
  game.send(CreateRole, newRole("LinChe"));
  EXPECT_EQ(expectRefusal(game), LoginExpired);
}

TEST_F(SignIn, NewAccountHasNoRoles) {
  start();
  Client game = gameServer();
  EXPECT_THAT(listRoles(game, logIn()), testing::IsEmpty());
}

TEST_F(SignIn, NewRolesNeedAValidFreeName) {
  start();
  // Creates the role whose name is requested again at the end.
  Client otherPlayer = newcomer("WuCen");
  Client game = gameServer();
  game.send(EnterGame, entry(logIn()));
  // From here on, the connection has a valid login without a role, so the refusals below can only
  // come from the names.
  game.expect(NoRole);
  // Lengths count in bytes: "Lin" has 3 and the long name has 19, while "林冲" with its 6 is
  // accepted in another test. The last two cases are invalid UTF-8. E6 announces three bytes, but
  // just two follow the valid text. E0 81 A5 holds the bits of 0x65, the letter e, which UTF-8
  // must write as one byte.
  for (const auto& [name, reason] : {std::pair{"", "is empty"},
                                     {"Lin", "is too short"},
                                     {"a_name_of_nineteen_", "is too long"},
                                     {"Lin Chong", "has a space"},
                                     {"林冲\xE6\x9E", "ends with half a character"},
                                     {"LinCh\xE0\x81\xA5", "has an invalid e, with three bytes instead of one"}}) {
    game.send(CreateRole, newRole(name));
    EXPECT_EQ(expectRefusal(game), NameInvalid) << "The name " << reason << ".";
  }
  game.send(CreateRole, newRole("WuCen"));
  EXPECT_EQ(expectRefusal(game), NameTaken);
}

TEST_F(SignIn, NewRolesHaveHeroesAndSurviveARestart) {
  constexpr FieldAt<uint8_t> kCharacterClass{0}, kHighestChapter{142};
  constexpr size_t kRoleName = 82, kPlayerRecordSize = 588;
  constexpr uint8_t kSabreFighter = 2;
  start();
  const Account account = logIn("lin_che", "secret7");
  Client game = gameServer();
  game.send(EnterGame, entry(account));
  game.send(CreateRole, newRole("林冲", kSabreFighter));
  const std::string role = game.expect(PlayerRecord);
  // Stops the test if the size differs, because the fields below are read at fixed offsets.
  ASSERT_EQ(role.size(), kPlayerRecordSize);
  EXPECT_EQ(kCharacterClass.in(role), kSabreFighter);
  EXPECT_EQ(kPlayerLevel.in(role), 1);
  EXPECT_EQ(textAt(role, kRoleName, 24), "林冲");
  EXPECT_EQ(kHighestChapter.in(role), 1);

  const std::string bag = game.expect(Bag);
  const uint16_t heroes = kHeroCount.in(bag);
  EXPECT_EQ(heroes, 7) << "A new role has the lead hero and all partners.";
  // The records of the heroes follow each other without gaps: first the lead hero, then the
  // partner chosen in newRole(), then the others.
  const size_t lead = heroesAt(bag);
  const size_t chosenPartner = lead + kHeroSize;
  const size_t otherPartner = chosenPartner + kHeroSize;
  // The heroes are the last part of the message, so its end confirms both their start and the size
  // of a record.
  ASSERT_EQ(bag.size(), lead + kHeroSize * heroes);
  EXPECT_EQ(kHeroId.in(bag, lead), kSabreFighter) << "The id of a new lead hero is the number of his class.";
  EXPECT_EQ(kHeroSlot.in(bag, lead), 0);
  // A hero refers to his skill by uid. The skill itself has a record in another part of the same
  // message.
  EXPECT_EQ(kFirstSkill.in(bag, lead), kUid.in(bag, skillsAt(bag)));
  EXPECT_EQ(kHeroSlot.in(bag, chosenPartner), 1);
  constexpr int16_t kReserve = -1;
  EXPECT_EQ(kHeroSlot.in(bag, otherPartner), kReserve);
  constexpr FieldAt<uint16_t> kChapter{0};
  EXPECT_EQ(kChapter.in(game.expect(Chapter)), 1);
  EXPECT_GT(propertyIn(game.expect(HeroProperties), peer::Properties::Life), 0);

  start();
  Client later = gameServer();
  later.send(EnterGame, entry(account));
  EXPECT_EQ(expectRefusal(later), LoginExpired) << "The key of the login is from before the restart.";
  // The refusal leaves the connection open, so the list of roles can be requested on it.
  const std::vector<ListedRole> roles = listRoles(later, account);
  ASSERT_EQ(roles.size(), 1u);
  EXPECT_EQ(roles[0].name, "林冲");
  // A new login replaces the outdated key, and the id from the list chooses the stored role.
  later.send(EnterGame, entry(logIn("lin_che", "secret7"), roles[0].id));
  const std::string sameRole = later.expect(PlayerRecord);
  EXPECT_EQ(kRoleId.in(sameRole), kRoleId.in(role));
  EXPECT_EQ(textAt(sameRole, kRoleName, 24), "林冲");
}

TEST_F(SignIn, LargeBagsComeInSeveralMessages) {
  constexpr int kPieceTotal = 100;
  start();
  const Account account = logIn("lin_che", "secret7");
  // The test now writes the role into the servers' folder itself. It must call save() before the
  // next start(), so that the servers find the role when they load their files.
  stop();
  peer::Roles roles(folder_.path / "roles");
  peer::Role& role = roles.create(account.name, "LinChe");
  role.equipment.resize(kPieceTotal);
  // Leaves exactly one hero, so that the sums at the end are known.
  role.heroes.resize(1);
  roles.save();

  start();
  Client game = enter("lin_che", "secret7");
  int messages = 0, piecesSoFar = 0, heroesSoFar = 0;
  for (const peer::Packet& packet : game.receiveUntil(Chapter)) {
    if (idOf(packet) != Bag) continue;
    // Compares the heroes of earlier messages, before those of this one are added. A message may
    // therefore contain the last pieces together with the hero, but no Bag may follow it.
    EXPECT_EQ(heroesSoFar, 0) << "Heroes must come last, because they refer to the equipment that they wear.";
    const uint16_t piecesHere = kPieceCount.in(packet.body), heroesHere = kHeroCount.in(packet.body);
    // The counts in a message must describe that message and not the whole bag. The role has
    // nothing else in its bag that would need space.
    EXPECT_EQ(packet.body.size(), kBagHeadSize + kPieceSize * piecesHere + kHeroSize * heroesHere);
    ++messages;
    piecesSoFar += piecesHere;
    heroesSoFar += heroesHere;
  }
  EXPECT_GT(messages, 1);
  EXPECT_EQ(piecesSoFar, kPieceTotal);
  EXPECT_EQ(heroesSoFar, 1);
}

TEST_F(SignIn, ClientsCanReconnectAndReplaceTheLostConnection) {
  start();
  const Account account = logIn("lin_che", "secret7");
  Client lost = gameServer();
  lost.send(EnterGame, entry(account));
  lost.send(CreateRole, newRole("LinChe"));
  // Waits for the last message about the new role, so that the role exists before the second
  // connection asks for it.
  lost.expect(HeroProperties);

  Client game = gameServer();
  // Uses the same login as the lost connection. Neither another logIn() nor EnterGame is
  // necessary.
  game.send(Reconnect, entry(account));
  game.expect(Reconnect);
  game.expect(Membership);   // clients need it, because the guild may have expelled the player in the meantime
  game.expect(ListEscorts);  // clients need it, because an escort may have been paid in the meantime
  EXPECT_EQ(expectRefusal(lost), LoggedInElsewhere) << "The new connection must replace the lost one.";

  game.send(FightInChapter, idleBattle());
  game.expect(FightRounds);  // the player can go on fighting
}

// Several people can share an account, each with a role and a device.
TEST_F(SignIn, LoginStaysValidIfAnotherDeviceEntersWithAnotherRole) {
  startWithRolesPerAccount(2);
  const Account loginOnPhone = logIn("lin_che", "secret7");
  const Account loginOnTablet = logIn("lin_che", "secret7", "and_tablet");
  Client game = gameServer();
  // Both logins belong to the same account, so the list requested for the phone also has the role
  // for the tablet.
  const std::vector<ListedRole> roles = listRoles(game, loginOnPhone);
  EXPECT_TRUE(enterGameWith(loginOnPhone, roles[0].id));
  EXPECT_TRUE(enterGameWith(loginOnTablet, roles[1].id));
  // This is the decisive step: the phone's login must still work after the tablet has entered.
  EXPECT_TRUE(enterGameWith(loginOnPhone, roles[0].id));
}

TEST_F(SignIn, NewLoginTakesOverTheRoleOfAnOlderOne) {
  startWithRolesPerAccount(1);  // usually, a new account has no role
  const Account olderLogin = logIn("lin_che", "secret7");
  Client game = gameServer();
  const uint32_t role = listRoles(game, olderLogin).front().id;
  // The older login must work at first. Otherwise, its refusal at the end would prove nothing
  // about the takeover.
  EXPECT_TRUE(enterGameWith(olderLogin, role));
  const Account newLogin = logIn("lin_che", "secret7");
  EXPECT_TRUE(enterGameWith(newLogin, role));
  EXPECT_FALSE(enterGameWith(olderLogin, role)) << "The older login must not take the role back.";
}

// newRole() contains the chosen partner, whom the player can use from the beginning. The others require higher levels.
TEST_F(SignIn, OnlyTheChosenPartnerCanJoinTheLineupAtOnce) {
  start();
  Client game = gameServer();
  game.send(EnterGame, entry(logIn()));
  game.send(CreateRole, newRole("LinChe"));
  const std::string bag = game.expect(Bag);
  constexpr size_t kChosenPartner = 1, kOtherPartner = 2;  // indexes after the lead hero
  constexpr int16_t kFirstSlot = 0, kSecondSlot = 1;
  const auto moveTo = [&](size_t hero, int16_t slot) {
    // Finds the hero by his position in the bag. For index 2, the record begins two hero sizes
    // after that of the lead hero.
    const uint64_t uid = kUid.in(bag, heroesAt(bag) + kHeroSize * hero);
    game.send(MoveInLineup, lineupMove(uid, slot));
  };

  moveTo(kOtherPartner, kSecondSlot);
  EXPECT_EQ(expectRefusal(game), NotOpen) << "The player's level is too low for this partner.";
  moveTo(kChosenPartner, kFirstSlot);
  EXPECT_EQ(expectRefusal(game), NotPossible) << "The first slot belongs to the lead hero.";
  moveTo(kChosenPartner, kSecondSlot);
  // The new slot comes after the former one, as in the body from lineupMove(), where each takes
  // two bytes.
  constexpr FieldAt<int16_t> kNewSlot{2};
  EXPECT_EQ(kNewSlot.in(game.expect(MoveInLineup)), kSecondSlot);
}

// Clients send these requests while they show the hub, the page with which the game begins.
TEST_F(SignIn, ServersReplyToTheRequestsOfTheHub) {
  struct Case {
    const char* name;
    MessageId request;
    size_t replySize;
  };
  start();
  Client game = newcomer();
  // The list needs its explicit type, because the compiler can't deduce Case from nested braces.
  for (const auto& [name, request, replySize] :
       std::initializer_list<Case>{{"heartbeat without content", Heartbeat, 0},
                                   {"state of the wealth god", WealthGod, 17},
                                   {"empty list of red packets", ListRedPackets, 2},
                                   {"empty list of escorts", ListEscorts, 1}}) {
    game.send(request);
    // Each reply has the same message id as its request, so one field of Case is enough for both.
    EXPECT_EQ(game.expect(request).size(), replySize) << name;
  }
}

TEST_F(SignIn, TradeSkillsOfAllSevenHeroesAreListed) {
  constexpr FieldAt<uint8_t> kHeroesInList{0};
  start();
  Client game = newcomer();
  game.send(TradeSkills);
  // The lead hero and the six partners of a new role, including partners whom the player can't use
  // yet.
  EXPECT_EQ(kHeroesInList.in(game.expect(TradeSkills)), 7);
}

}  // namespace
