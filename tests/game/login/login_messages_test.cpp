#include <bit>

#include "Classes/GameLogic/State/Login.h"
#include "Classes/Requests/Login.h"
#include "Classes/Requests/Mail.h"
#include "Classes/UI/Login/RolePicker.h"
#include "tests/game/GameTest.h"
#include "tests/peer/Messages.h"

namespace Halvorn::GameNet {
namespace {

using peer::Body;
using testing::ElementsAre;

constexpr uint32_t kNoServerTip = 246, kNoAccountTip = 246;  // the same text
constexpr uint32_t kWrongPasswordTip = 230, kNoSavedAccountTip = 464, kTapAgainTip = 2204;

class LoginMessages : public GameTest {
 protected:
  enum LoginResult { Accepted, WrongPassword, NoAccount };
  static constexpr uint64_t kSentSessionKey = 0x0102030405060708;
  static constexpr size_t kServerNameSize = 28;  // bytes
  static constexpr uint16_t kLastServer = 3;     // last server of each account in a server list
  static constexpr uint16_t kNewestServer = 5;   // last in each list
  static constexpr uint16_t kWine = 502;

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
      body.text(account, 40).text(sentPassword(account), 24).u16(kLastServer).zeros(2);
    }
    return body;
  }
  // Returns the password that serverList() contains for this account.
  static std::string sentPassword(const std::string& account) { return "pw-" + account; }

  // Returns the names of the accounts that this device remembers, latest login first.
  static std::vector<std::string> rememberedAccounts() {
    std::vector<std::string> names;
    for (const _SLastLoginInfo& login : lastLoginInfo) {
      names.emplace_back(login.account);
    }
    return names;
  }

  static void receiveLoginResult(LoginResult result, const std::string& account) {
    const bool isPasswordWrong = result == WrongPassword, hasAccount = result != NoAccount;
    Body reply;
    reply.u32(isPasswordWrong).u64(kSentSessionKey).u16(hasAccount).text(account, 40).text("nick", 25);
    receive(message::LogIn, reply);
  }
  // The login server generates an account for a player who types neither a name nor a password.
  static void generateAccount(const std::string& account) {
    sendAccountLogin("", "");
    receiveLoginResult(Accepted, account);
  }
  // Sends a request for whose reply the player has to wait.
  static void sendRequest() { makeRequest(message::RequestOpponents).Send(Wait::SpinnerAfterSecond); }
  // Returns whether the player's wait for a reply has just ended. The test fails if he hasn't waited.
  static bool hasWaitEnded() {
    EXPECT_NE(Data::g_Loading, Data::WaitPhase::None);
    return !Data::isWaiting();
  }

  static void makeHeartbeatDue() { Data::g_login.dwHeartBeatTime = 15; }  // seconds since the last one
  // Returns whether the client has sent a heartbeat to which the test hasn't replied.
  static bool wasHeartbeatSent() { return Data::g_login.cWaitHeartBeatTime > 0; }

  // The client loses the connection and sends its login again. The server hasn't replied to this login yet.
  static void beginReconnection() {
    g_bReconnectBlag = true;
    sendHandleGameNetwork_Reconnect();
  }
  // Signs the player in: the game server accepts his login, and sends the first message about him.
  static void signIn() {
    constexpr uint16_t kLevel = 1;
    receive(message::PlayerRecord, Body().zeros(2).u16(kLevel).padTo(sizeof(_SSCPlayerData)));
  }
  // Receives the reply to the heartbeat that follows the player's state.
  static void endReconnection() { receive(message::Heartbeat); }
  // Receives the player's items, which are only these bottles of wine.
  static void receiveWine(uint32_t bottles) {
    constexpr uint16_t kPiles = 1;
    constexpr uint64_t kPileUid = 900;
    receive(message::Bag, Body().u16(kPiles).zeros(6).u16(kWine).u8(0).u64(kPileUid).u32(bottles));
  }
  static void receiveUnopenedMails(const std::vector<uint32_t>& ids) {
    Body mails;
    mails.u8(static_cast<uint8_t>(ids.size()));
    for (const uint32_t id : ids) {
      mails.raw(Body().u32(id).padTo(sizeof(_SDBMail)).bytes());
    }
    receive(message::AllMails, mails);
  }
  static void receiveReplyToMailOpening() { receive(message::ClaimMail, Body().u8(0)); }  // without attachments
  static bool isMailOpened(uint32_t id) { return Data::g_player.mails.at(id).taken != 0; }

  static uint64_t sessionKey() { return std::bit_cast<uint64_t>(g_qwRandKey); }
  static bool isNewPlayer() { return g_bFirstLogin; }
  static uint16_t selectedServerNumber() { return g_gsServerList.at(static_cast<size_t>(g_ServerIndex)).number; }
};

TEST_F(LoginMessages, TipSaysThatThereIsNoServer) {
  receive(message::ServerList, serverList({}));
  EXPECT_TRUE(wasTipShown(kNoServerTip));
}

TEST_F(LoginMessages, NewPlayerGetsTheNewestServerUntilHeChoosesAnotherOne) {
  receive(message::ServerList, serverList({2, 3, kNewestServer}));
  EXPECT_TRUE(isNewPlayer()) << "the server has sent no accounts of this player";
  EXPECT_EQ(selectedServerNumber(), kNewestServer);

  ASSERT_TRUE(selectServer(2));
  receive(message::ServerList, serverList({1, 2, 3, kNewestServer}));
  EXPECT_EQ(selectedServerNumber(), 2) << "a new list must keep the player's choice";
}

TEST_F(LoginMessages, UnknownServerCannotBeSelected) {
  receive(message::ServerList, serverList({2, 3}));
  ASSERT_TRUE(selectServer(2));
  EXPECT_FALSE(selectServer(4)) << "the list has no server with this number";
  EXPECT_EQ(selectedServerNumber(), 2);
}

TEST_F(LoginMessages, KnownPlayerGetsHisLastServer) {
  receive(message::ServerList, serverList({2, kLastServer, 5}, {"first", "second"}));
  EXPECT_EQ(selectedServerNumber(), kLastServer);
  EXPECT_FALSE(isNewPlayer());
}

TEST_F(LoginMessages, ServerNameThatFillsItsFieldLosesItsLastCharacter) {
  receive(message::ServerList, serverList({5}));
  EXPECT_EQ(std::string(g_gsServerList[0].name), std::string(kServerNameSize - 1, 'n'))
      << "the client needs the last byte for the final zero";
}

// The list of game servers comes with the accounts that were used on this device, and with their passwords.
TEST_F(LoginMessages, OnlyADeviceWithoutAccountsRemembersTheAccountsFromTheServer) {
  const std::vector<std::string> sentAccounts = {"ada", "bob"};
  receive(message::ServerList, serverList({2, 3}, sentAccounts));
  ASSERT_EQ(rememberedAccounts(), sentAccounts);
  const _SLastLoginInfo& bob = lastLoginInfo.back();
  EXPECT_EQ(loginPassword(bob), sentPassword("bob"));

  receive(message::ServerList, serverList({2, 3}, {"cid"}));
  EXPECT_EQ(rememberedAccounts(), sentAccounts) << "the device now has accounts, so it must ignore cid";
}

TEST_F(LoginMessages, IncompleteAccountFromTheServerIsNotRemembered) {
  const std::vector<std::string> sentAccounts = {"ada", "bob"};
  std::string incompleteMessage = serverList({2}, sentAccounts).bytes();
  incompleteMessage.pop_back();  // the last byte of bob's account
  receive(message::ServerList, Body().raw(incompleteMessage));
  EXPECT_THAT(rememberedAccounts(), ElementsAre("ada"));
}

TEST_F(LoginMessages, GeneratedAccountPlaysOnTheNewestServer) {
  receive(message::ServerList, serverList({2, 3, kNewestServer}));
  selectServer(2);
  generateAccount("vorn1001");
  EXPECT_EQ(g_SelectedServerId, kNewestServer);
}

TEST_F(LoginMessages, RefusalEndsTheWaitForAReplyButAnUnrelatedMessageDoesNot) {
  constexpr peer::MessageId kUnrelatedMessage{10, 5};
  constexpr int32_t kAnyReason = 7;
  sendRequest();
  receive(kUnrelatedMessage, Body().u8(0));
  EXPECT_FALSE(hasWaitEnded());
  receive(message::Refused, Body().i32(kAnyReason));
  EXPECT_TRUE(hasWaitEnded());
}

TEST_F(LoginMessages, ReconnectionEndsTheWaitForAReply) {
  sendRequest();
  beginReconnection();
  receive(message::Reconnect);
  EXPECT_TRUE(hasWaitEnded()) << "the reply was lost with the former connection";
}

// Too many heartbeats without a reply end a connection.
TEST_F(LoginMessages, ReconnectionForgetsTheFormerHeartbeats) {
  uint8_t& heartbeatsWithoutReply = Data::g_login.cWaitHeartBeatTime;
  heartbeatsWithoutReply = 2;
  receive(message::Reconnect);
  EXPECT_EQ(heartbeatsWithoutReply, 0) << "otherwise, they would soon end the new connection";
}

// After a lost connection, the server sends all of the player's items again.
TEST_F(LoginMessages, ItemsThatArriveAgainAfterAReconnectionAreNotCountedTwice) {
  constexpr uint32_t kBottles = 3;
  signIn();
  receiveWine(kBottles);

  beginReconnection();
  signIn();
  receiveWine(kBottles);
  endReconnection();
  EXPECT_EQ(Data::g_player.CountOf(kWine), kBottles);
}

// The client takes the reply to a heartbeat for the end of the reconnection.
TEST_F(LoginMessages, NoHeartbeatIsSentDuringAReconnection) {
  signIn();
  beginReconnection();
  makeHeartbeatDue();
  run(0.1f);
  EXPECT_FALSE(wasHeartbeatSent()) << "the heartbeat must wait until the reconnection has ended";
}

// The server's reply doesn't say which mail the player has opened.
TEST_F(LoginMessages, ReplyAfterAReconnectionBelongsToTheRequestThatWasNotLost) {
  constexpr uint32_t kMailOfLostRequest = 5, kMailOfNewRequest = 9;
  signIn();
  receiveUnopenedMails({kMailOfLostRequest, kMailOfNewRequest});

  requestMailOpening(kMailOfLostRequest);
  beginReconnection();                    // the first request was lost with the former connection
  requestMailOpening(kMailOfNewRequest);  // the new connection transmits this request
  signIn();                               // again, over the new connection
  receiveReplyToMailOpening();
  EXPECT_TRUE(isMailOpened(kMailOfNewRequest));
  EXPECT_FALSE(isMailOpened(kMailOfLostRequest));
}

// A player who logs in with an account. He has chosen neither the first game server nor the newest one.
class AccountLogin : public LoginMessages {
 protected:
  static constexpr uint16_t kChosenServer = 3;

  // The box with the name of a generated account.
  static constexpr const char *kBoxText = kQuestion, *kCloseButton = kNoButton;

  void SetUp() override {
    LoginMessages::SetUp();
    receive(message::ServerList, serverList({2, kChosenServer, 5}));
    ASSERT_TRUE(selectServer(kChosenServer));
  }
  static void logIn(const char* account, const char* password = "secret1", LoginResult result = Accepted) {
    initializeLoginInfo(account, password);
    receiveLoginResult(result, account);
  }
  // Logs in after a restart of the game, which closes all popups.
  static void restartGameAndLogIn(const char* account, const char* password) {
    root()->ClosePopups();
    logIn(account, password);
  }
};

TEST_F(AccountLogin, TipSaysWhyTheServerRefusesALogin) {
  logIn("ada", "wrong1", WrongPassword);
  EXPECT_TRUE(wasTipShown(kWrongPasswordTip));
  logIn("bob", "secret2", NoAccount);
  EXPECT_TRUE(wasTipShown(kNoAccountTip));
}

TEST_F(AccountLogin, DeviceRemembersOnlyAcceptedAccountsWithTheirPasswordsAndServers) {
  logIn("ada", "wrong1", WrongPassword);
  logIn("bob", "secret2", NoAccount);
  logIn("cid", "secret3", Accepted);
  ASSERT_THAT(rememberedAccounts(), ElementsAre("cid"));
  const _SLastLoginInfo& cid = lastLoginInfo.front();
  EXPECT_EQ(loginPassword(cid), "secret3");
  EXPECT_EQ(cid.server.number, kChosenServer);
}

TEST_F(AccountLogin, LoginPageOffersTheLatestAccountEvenIfAnOlderOneWasChosenBefore) {
  const auto offeredAccount = [] { return std::string(getLoginInfo(g_AccountIndex)->account); };
  logIn("ada");
  logIn("bob");
  g_AccountIndex = 1;  // the player chooses the older account
  ASSERT_EQ(offeredAccount(), "ada");
  logIn("cid");
  EXPECT_EQ(offeredAccount(), "cid");
}

TEST_F(AccountLogin, AcceptedLoginLeadsToTheChosenServerWithTheSentSessionKey) {
  logIn("ada");
  EXPECT_EQ(g_SelectedServerId, kChosenServer);
  EXPECT_EQ(sessionKey(), kSentSessionKey);
}

TEST_F(AccountLogin, AnalyticsIdConsistsOfTheServersAddressAndTheAccount) {
  logIn("ada");
  EXPECT_EQ(g_TDAccountId, "127.0.0.1:9-ada");
}

TEST_F(AccountLogin, NameOfAGeneratedAccountIsAlsoItsPassword) {
  initializeLoginInfo("ada", "secret1");  // the player has tried another account before
  generateAccount("vorn1001");
  EXPECT_STREQ(g_szLoginAccount, "vorn1001") << "the generated account must replace the other one";
  EXPECT_EQ(loginPassword(lastLoginInfo.front()), "vorn1001");
}

// The login server chooses the name, which is also the password. The player needs it to log in on other devices.
TEST_F(AccountLogin, NameOfAGeneratedAccountIsShownAtEachLoginUntilThePlayerClosesTheBox) {
  constexpr uint32_t kYourAccountText = 2203;
  constexpr const char *kName = "vorn1001", *kPassword = kName;
  const auto isBoxOpen = [] { return find(kBoxText) != nullptr; };
  generateAccount(kName);
  EXPECT_EQ(text(kBoxText), gameText(kYourAccountText, kName));

  restartGameAndLogIn("ada", "secret1");
  EXPECT_FALSE(isBoxOpen()) << "the player has chosen this name himself";
  restartGameAndLogIn(kName, kPassword);
  EXPECT_TRUE(isBoxOpen()) << "the restart has closed the box, but the player hasn't";
  tap(kCloseButton);
  restartGameAndLogIn(kName, kPassword);
  EXPECT_FALSE(isBoxOpen());
}

TEST_F(AccountLogin, PlayerLearnsThatHisGeneratedAccountCouldntBeSaved) {
  constexpr uint32_t kAccountNotSaved = 1998;

  // A folder replaces the file, so that the client can't save the account.
  const std::filesystem::path accountFile = folder_.path / "lastLoginInfo.bin";
  std::filesystem::remove(accountFile);
  std::filesystem::create_directory(accountFile);
  generateAccount("vorn1002");
  EXPECT_EQ(text(kBoxText), gameText(kAccountNotSaved, "vorn1002"));
}

// A player on the page for returning players, who has chosen his account. The server then sends the account's roles.
class RoleChoice : public LoginMessages {
 protected:
  struct Role {
    const char* name = "Li";
    uint16_t level = 1;
    uint32_t id = 1;
  };

  void SetUp() override {
    LoginMessages::SetUp();
    receive(message::ServerList, serverList({2}));
    Game::OpenInterface(Page::ReturningLogin);
  }
  static void receiveRoles(const std::vector<Role>& roles) {
    Body body;
    body.u8(static_cast<uint8_t>(roles.size()));
    for (const Role& role : roles) {
      body.u32(role.id).u16(role.level).text(role.name, 24);
    }
    receive(message::RoleList, body);
    run(0.1f);
  }
  static void openRolePicker() { receiveRoles({{"Ada"}, {"Bob"}}); }

  // Returns the names and levels in the role picker, from top to bottom.
  static std::vector<std::string> shownRoles() {
    std::vector<std::string> roles;
    while (const engine::Node* row = find(formatText("role%d", static_cast<int>(roles.size())))) {
      const auto& nameAndLevel = row->children();
      roles.push_back(text(nameAndLevel[0].get()) + " " + text(nameAndLevel[1].get()));
    }
    return roles;
  }
  // Taps the login page twice at this place. Between the two taps, the server sends the roles, and the picker opens.
  static void doubleTapWhilePickerOpens(engine::Point place) {
    tapImpatiently(place);
    run(0.5f);
    openRolePicker();
    tapImpatiently(place);
  }
  // Returns the place where the role picker will show its first role.
  static engine::Point placeOfFirstRole() {
    openRolePicker();
    allowNextTap();
    const engine::Point place = find("role0")->toWorldSpace({20, 20});
    g_LoginSelectAccountLayer->removeFromParent();
    return place;
  }
  // Return whether the player has picked a role, or has tried to log in. Without a connection and a saved account, the
  // client only shows a tip.
  static bool wasRolePicked() { return wasTipShown(kTapAgainTip); }
  static bool wasLoginTried() { return wasTipShown(kNoSavedAccountTip); }
  static uint32_t chosenRole() { return g_dlPlayerId; }
};

TEST_F(RoleChoice, PlayerPicksARoleOnlyIfThereAreSeveral) {
  const auto isPickerOpen = [] { return g_LoginSelectAccountLayer != nullptr; };
  receiveRoles({{.id = 7}});
  EXPECT_EQ(chosenRole(), 7u) << "the game must choose the only role by itself";
  EXPECT_FALSE(isPickerOpen());

  receiveRoles({{.id = 7}, {.id = 8}});
  EXPECT_TRUE(isPickerOpen());
}

TEST_F(RoleChoice, RoleOfTheFirstAccountIsForgottenIfTheSecondAccountHasNoRole) {
  constexpr uint32_t kNoRole = 0;
  receiveRoles({{.id = 7}});  // roles of the first account
  ASSERT_EQ(chosenRole(), 7u);
  receiveRoles({});  // roles of the second account
  EXPECT_EQ(chosenRole(), kNoRole);
}

TEST_F(RoleChoice, PickerShowsTheFourHighestRolesOfTheLatestList) {
  receiveRoles({{"Ada", 5}, {"Bob", 40}, {"Cid", 12}, {"Dot", 41}, {"Eve", 1}, {"Fay", 7}});
  EXPECT_THAT(shownRoles(), ElementsAre("Dot Lv.41", "Bob Lv.40", "Cid Lv.12", "Fay Lv.7"));
  receiveRoles({{"Gus", 2}, {"Hal", 3}});
  EXPECT_THAT(shownRoles(), ElementsAre("Hal Lv.3", "Gus Lv.2"));
}

// The picker covers the login page, on which a tap beside the buttons logs in.
TEST_F(RoleChoice, NoTapReachesTheLoginPageBehindThePicker) {
  constexpr engine::Point kBesideThePicker{20, 20};
  constexpr const char* kServerListButton = "m_pBtnServer";
  openRolePicker();
  tap(kBesideThePicker);
  EXPECT_FALSE(wasLoginTried());
  tap(kServerListButton);
  EXPECT_EQ(shownPage(), Page::ReturningLogin) << "the button of the page must not open the server list";
}

// The player taps the login page twice, and the role picker opens in between. So the second tap hits a role by mistake.
TEST_F(RoleChoice, SecondTapOfADoubleTapPicksNoRole) {
  doubleTapWhilePickerOpens(placeOfFirstRole());
  EXPECT_FALSE(wasRolePicked());
  tap("role0");
  EXPECT_TRUE(wasRolePicked()) << "a later tap must pick the role";
}

}  // namespace
}  // namespace Halvorn::GameNet
