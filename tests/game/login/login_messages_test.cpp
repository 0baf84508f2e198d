#include "Classes/GameLogic/State/Login.h"
#include "Classes/Requests/Login.h"
#include "Classes/Requests/Mail.h"
#include "Classes/UI/Login/RolePicker.h"
#include "tests/game/GameTest.h"
#include "tests/peer/Messages.h"

namespace Halvorn::GameNet {
namespace {

using peer::Body;

constexpr uint32_t kWrongPassword = 230, kNoAccountOrServer = 246;  // text ids

class LoginMessages : public GameTest {
 protected:
  enum Result : uint32_t { Accepted = 0, Refused = 1 };
  static constexpr uint64_t kSessionKey = 0x0102030405060708;
  static constexpr size_t kServerNameSize = 28;  // bytes
  static constexpr uint16_t kLastServer = 3;     // of all accounts in a server list

  // Returns a list of the game servers with these numbers. The list also contains the accounts that have logged in on
  // this device.
  static Body serverList(const std::vector<uint16_t>& numbers, const std::vector<std::string>& accounts = {}) {
    constexpr uint16_t kPort = 9, kIsOpen = 1;
    constexpr uint32_t kNormalStatus = 0;
    constexpr uint8_t kIsMerged = 0;
    Body body;
    body.u16(static_cast<uint16_t>(numbers.size())).zeros(2);
    for (const uint16_t number : numbers) {
      const std::string longestName(kServerNameSize, 'n');
      body.text("127.0.0.1", 40).raw(longestName).u16(number).u16(kPort);
      body.u32(kNormalStatus).u16(kIsOpen).u8(kIsMerged);
    }
    body.u32(static_cast<uint32_t>(accounts.size()));
    for (const std::string& account : accounts) {
      body.text(account, 40).text("pw-" + account, 24).u16(kLastServer).zeros(2);
    }
    return body;
  }
  static void receiveLoginResult(Result result, const std::string& account, bool hasAccount = true) {
    const Body reply = Body().u32(result).u64(kSessionKey).u16(hasAccount).text(account, 40).text("nick", 25);
    receive(message::LogIn, reply);
  }
  // The login server generates an account for a player who types neither a name nor a password.
  static void generateAccount(const std::string& account) {
    sendAccountLogin("", "");
    receiveLoginResult(Accepted, account);
  }
  static void loseConnection() { g_bReconnectBlag = true; }
  static Body playerRecord() {
    constexpr uint16_t kLevel = 1;
    return Body().zeros(2).u16(kLevel).padTo(sizeof(_SSCPlayerData));
  }
  static uint16_t selectedNumber() { return g_gsServerList.at(static_cast<size_t>(g_ServerIndex)).number; }
};

TEST_F(LoginMessages, TipSaysThatThereIsNoServer) {
  receive(message::ServerList, serverList({}));
  EXPECT_TRUE(wasTipShown(kNoAccountOrServer));
}

TEST_F(LoginMessages, NewPlayerGetsTheNewestServerUntilHeChoosesAnotherOne) {
  receive(message::ServerList, serverList({2, 3, 5}));
  EXPECT_EQ(selectedNumber(), 5);
  EXPECT_TRUE(g_bFirstLogin) << "the list contains no accounts";

  ASSERT_TRUE(selectServer(2));
  EXPECT_FALSE(selectServer(4)) << "there is no server with this number";
  receive(message::ServerList, serverList({1, 2, 3, 5}));
  EXPECT_EQ(selectedNumber(), 2) << "a new list must keep the player's choice";
}

TEST_F(LoginMessages, KnownPlayerGetsHisLastServer) {
  receive(message::ServerList, serverList({2, kLastServer, 5}, {"first", "second"}));
  EXPECT_EQ(selectedNumber(), kLastServer);
  EXPECT_FALSE(g_bFirstLogin);
}

TEST_F(LoginMessages, ServerNameThatFillsItsFieldLosesItsLastCharacter) {
  receive(message::ServerList, serverList({5}));
  EXPECT_EQ(std::string(g_gsServerList[0].name), std::string(kServerNameSize - 1, 'n'))
      << "the client needs the last byte for the final zero";
}

TEST_F(LoginMessages, AccountsOfTheServerListAreUsedIfNoneAreStored) {
  receive(message::ServerList, serverList({2, 3}, {"first", "second"}));
  ASSERT_EQ(lastLoginInfo.size(), 2u);
  EXPECT_STREQ(getLoginInfo(1)->account, "second");
  EXPECT_EQ(loginPassword(*getLoginInfo(1)), "pw-second");

  receive(message::ServerList, serverList({2, 3}, {"third"}));
  EXPECT_STREQ(getLoginInfo(0)->account, "first") << "the client must keep the accounts that it has already stored";
}

TEST_F(LoginMessages, IncompleteAccountOfTheServerListIsIgnored) {
  std::string incompleteList = serverList({2}, {"first", "second"}).bytes();
  incompleteList.pop_back();
  receive(message::ServerList, Body().raw(incompleteList));
  EXPECT_EQ(lastLoginInfo.size(), 1u) << "the last byte of the second account is missing";
}

TEST_F(LoginMessages, ClientRemembersOnlyAcceptedAccounts) {
  receive(message::ServerList, serverList({2, 3, 5}));
  selectServer(3);
  initializeLoginInfo("ada", "secret1");
  receiveLoginResult(Refused, "ada");
  EXPECT_TRUE(wasTipShown(kWrongPassword));
  constexpr bool kWithoutAccount = false;
  receiveLoginResult(Accepted, "ada", kWithoutAccount);
  EXPECT_TRUE(wasTipShown(kNoAccountOrServer));
  EXPECT_TRUE(lastLoginInfo.empty());

  receiveLoginResult(Accepted, "ada");
  ASSERT_EQ(lastLoginInfo.size(), 1u);
  EXPECT_EQ(getLoginInfo(0)->server.number, 3);
  EXPECT_EQ(loginPassword(*getLoginInfo(0)), "secret1");

  g_AccountIndex = 1;  // the login page offers another account
  initializeLoginInfo("bob", "secret2");
  receiveLoginResult(Accepted, "bob");
  EXPECT_STREQ(getLoginInfo(g_AccountIndex)->account, "bob") << "the login page must offer the latest account";
}

TEST_F(LoginMessages, AcceptedLoginSetsTheServerTheSessionKeyAndTheAnalyticsId) {
  receive(message::ServerList, serverList({2, 3, 5}));
  selectServer(3);
  initializeLoginInfo("ada", "secret1");
  receiveLoginResult(Accepted, "ada");
  EXPECT_EQ(g_SelectedServerId, 3);
  EXPECT_EQ(g_qwRandKey[0], static_cast<uint8_t>(kSessionKey)) << "the lowest byte of the session key comes first";
  EXPECT_EQ(g_TDAccountId, "127.0.0.1:9-ada") << "the analytics id consists of the game server and the account";
}

TEST_F(LoginMessages, GeneratedAccountHasTheNewestServerAndItsNameAsPassword) {
  receive(message::ServerList, serverList({2, 3, 5}));
  selectServer(2);
  initializeLoginInfo("typed", "wrong1");  // login data of an earlier attempt
  generateAccount("vorn1001");
  EXPECT_EQ(g_SelectedServerId, 5);
  EXPECT_STREQ(g_szLoginAccount, "vorn1001");
  EXPECT_EQ(loginPassword(*getLoginInfo(0)), "vorn1001");
}

// The player needs the name to log in on other devices.
TEST_F(LoginMessages, NameOfAGeneratedAccountIsShownAtEachLoginUntilThePlayerClosesTheBox) {
  constexpr uint32_t kYourAccount = 2203;
  receive(message::ServerList, serverList({2, 3, 5}));
  generateAccount("vorn1001");
  EXPECT_EQ(text(kQuestion), gameText(kYourAccount, "vorn1001"));

  const auto isNameShownAtLogin = [](const char* account, const char* password) {
    root()->ClosePopups();
    initializeLoginInfo(account, password);
    receiveLoginResult(Accepted, account);
    return find(kQuestion) != nullptr;
  };
  EXPECT_FALSE(isNameShownAtLogin("ada", "secret1")) << "the player has chosen this name himself";
  EXPECT_TRUE(isNameShownAtLogin("vorn1001", "vorn1001")) << "the player hasn't closed the box yet";
  tap(kNoButton);
  EXPECT_FALSE(isNameShownAtLogin("vorn1001", "vorn1001"));
}

TEST_F(LoginMessages, PlayerLearnsThatHisGeneratedAccountCouldntBeSaved) {
  constexpr uint32_t kAccountNotSaved = 1998;
  receive(message::ServerList, serverList({2, 3, 5}));

  // A folder replaces the file, so that the client can't save the account.
  const std::filesystem::path accountFile = folder_.path / "lastLoginInfo.bin";
  std::filesystem::remove(accountFile);
  std::filesystem::create_directory(accountFile);
  generateAccount("vorn1002");
  EXPECT_EQ(text(kQuestion), gameText(kAccountNotSaved, "vorn1002"));
}

TEST_F(LoginMessages, RefusalOrReconnectionEndsTheWait) {
  const auto requestOpponents = [] {
    constexpr peer::MessageId kOtherMessage{10, 5};
    makeRequest(message::RequestOpponents).Send(Wait::SpinnerAfterSecond);
    receive(kOtherMessage, Body().u8(0));
    EXPECT_EQ(Data::g_Loading, Data::WaitPhase::RequestSent) << "only the reply to the request may end the wait";
  };
  constexpr int32_t kAnyReason = 7;
  requestOpponents();
  receive(message::Refused, Body().i32(kAnyReason));
  EXPECT_EQ(Data::g_Loading, Data::WaitPhase::ReplyHandled);

  requestOpponents();
  sendHandleGameNetwork_Reconnect();
  receive(message::Reconnect);
  EXPECT_EQ(Data::g_Loading, Data::WaitPhase::ReplyHandled);
}

// Too many heartbeats without a reply end a connection.
TEST_F(LoginMessages, ReconnectionForgetsTheFormerHeartbeats) {
  uint8_t& heartbeatsWithoutReply = Data::g_login.cWaitHeartBeatTime;
  heartbeatsWithoutReply = 2;
  receive(message::Reconnect);
  EXPECT_EQ(heartbeatsWithoutReply, 0) << "otherwise, they would soon end the new connection";
}

// The server sends the player's items and heroes in several messages. After a lost connection, it sends all of them
// again.
TEST_F(LoginMessages, ItemsStayIfTheFirstLoginBreaksOffBeforeTheHeroes) {
  constexpr uint16_t kItems = 1, kItem = 502;
  constexpr uint32_t kCount = 3;
  constexpr uint64_t kPile = 900;
  const Body items = Body().u16(kItems).zeros(6).u16(kItem).u8(0).u64(kPile).u32(kCount);
  receive(message::PlayerRecord, playerRecord());
  receive(message::Bag, items);
  loseConnection();
  receive(message::PlayerRecord, playerRecord());
  receive(message::Bag, items);
  receive(message::Heartbeat);  // ends the reconnection
  ASSERT_TRUE(Data::g_player.GetItem(kPile));
  EXPECT_EQ(Data::g_player.GetItem(kPile)->GetPileNum(), kCount) << "the second message must not double the pile";
}

TEST_F(LoginMessages, RequestsSentDuringAReconnectionGetTheirReplies) {
  constexpr uint32_t kFirstMail = 5, kSecondMail = 9;
  const auto mail = [](uint32_t id) { return Body().u32(id).padTo(sizeof(_SDBMail)).bytes(); };
  constexpr uint8_t kMails = 2, kAttachments = 0;
  receive(message::PlayerRecord, playerRecord());
  receive(message::AllMails, Body().u8(kMails).raw(mail(kFirstMail)).raw(mail(kSecondMail)));
  const auto isClaimed = [](uint32_t id) { return Data::g_player.mails.at(id).taken != 0; };

  requestMailOpening(kFirstMail);
  loseConnection();
  sendHandleGameNetwork_Reconnect();

  // The next heartbeat is due, but the client must not send it yet.
  constexpr float kSecondsBetweenHeartbeats = 15;
  Data::g_login.dwHeartBeatTime = kSecondsBetweenHeartbeats;
  run(0.1f);
  const int heartbeatsWithoutReply = Data::g_login.cWaitHeartBeatTime;
  EXPECT_EQ(heartbeatsWithoutReply, 0) << "the reply to a heartbeat would end the reconnection too early";

  requestMailOpening(kSecondMail);
  receive(message::PlayerRecord, playerRecord());
  receive(message::ClaimMail, Body().u8(kAttachments));
  EXPECT_TRUE(isClaimed(kSecondMail));
  EXPECT_FALSE(isClaimed(kFirstMail)) << "the reply to the first request was lost with the connection";
}

// A player on the login page who has chosen his account.
class RoleChoice : public LoginMessages {
 protected:
  static constexpr uint32_t kFirstRole = 100;  // role id

  void SetUp() override {
    LoginMessages::SetUp();
    receive(message::ServerList, serverList({2}));
    Game::OpenInterface(Page::ReturningLogin);
  }
  // Receives a list of the account's roles with these levels. The names contain the levels, such as "role41".
  static void receiveRoles(const std::vector<uint16_t>& levels) {
    uint32_t id = kFirstRole;
    Body body;
    body.u8(static_cast<uint8_t>(levels.size()));
    for (const uint16_t level : levels) {
      body.u32(id).u16(level).text("role" + std::to_string(level), 24);
      ++id;
    }
    receive(message::RoleList, body);
  }
};

TEST_F(RoleChoice, PlayerPicksARoleOnlyIfThereAreSeveral) {
  auto& chosenRole = g_dlPlayerId;
  chosenRole = 9;  // role of an earlier login
  receiveRoles({});
  EXPECT_EQ(chosenRole, 0u) << "the account has no role";
  receiveRoles({7});
  EXPECT_EQ(chosenRole, kFirstRole);
  EXPECT_EQ(g_LoginSelectAccountLayer, nullptr) << "with a single role, the picker must not open";
  receiveRoles({5, 40});
  EXPECT_TRUE(g_LoginSelectAccountLayer) << "with two roles, the picker must open";
}

TEST_F(RoleChoice, PickerShowsTheFourHighestRolesOfTheLatestList) {
  receiveRoles({5, 40, 12, 41, 1, 7});
  run(0.1f);
  EXPECT_EQ(text("role0"), "role41Lv.41");
  EXPECT_EQ(text("role3"), "role7Lv.7");
  EXPECT_FALSE(find("role4"));

  receiveRoles({3, 2});  // after a new connection
  run(0.1f);
  EXPECT_EQ(text("role0"), "role3Lv.3");
  EXPECT_FALSE(find("role2"));
}

TEST_F(RoleChoice, PickerTakesTheTapsForThePageBelow) {
  constexpr uint32_t kNoSavedAccount = 464;  // this tip would follow a login
  constexpr engine::Point kBesideThePicker{20, 20};
  receiveRoles({5, 40, 12, 41, 1, 7});
  run(0.1f);
  tap(kBesideThePicker);
  tap("m_pBtnServer");
  EXPECT_EQ(shownPage(), Page::ReturningLogin) << "the page's button must not open the server list";
  EXPECT_FALSE(wasTipShown(kNoSavedAccount)) << "the page must not try to log in";
}

// The player taps the login page twice, and the picker opens in between. So he hits a role without meaning it.
TEST_F(RoleChoice, SecondTapOfADoubleTapPicksNoRole) {
  constexpr uint32_t kTapAgain = 2204;  // without a connection, this tip follows the choice of a role

  // Finds out where the picker shows the first role, and closes it.
  receiveRoles({3, 2});
  run(0.1f);
  skipPendingReplies();
  const engine::Point firstRole = find("role0")->toWorldSpace({20, 20});
  g_LoginSelectAccountLayer->removeFromParent();

  tapAtOnce(firstRole);
  run(0.5f);
  receiveRoles({3, 2});
  run(0.1f);
  tapAtOnce(firstRole);
  EXPECT_FALSE(wasTipShown(kTapAgain));
  tap("role0");
  EXPECT_TRUE(wasTipShown(kTapAgain)) << "a later tap must pick the role";
}

}  // namespace
}  // namespace Halvorn::GameNet
