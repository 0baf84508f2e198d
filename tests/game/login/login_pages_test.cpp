#include <SDL.h>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/SecureStore.h"
#include "Classes/GameLogic/State/Login.h"
#include "Classes/UI/Login/LoginAginLayer.h"
#include "Classes/UI/Login/LoginLayer.h"
#include "Classes/UI/Login/RoleNames.h"
#include "sdk/Platform.h"
#include "tests/game/GameTest.h"
#include "tests/network/Proxy.h"

namespace Halvorn {
namespace {

using GameNet::_SGameServerInfo;
using GameNet::g_gsServerList;

// Ids of the texts that tips show.
namespace tips {
constexpr uint32_t typeAccountAndPassword = 121, typeAccount = 228, typePassword = 229, wrongPassword = 230;
constexpr uint32_t invalidAccount = 465, invalidPassword = 466, passwordTooShort = 467, noSavedAccount = 464;
constexpr uint32_t typeRoleName = 3, roleNameTooShort = 448, roleNameTooLong = 122;
constexpr uint32_t maintenance = 523, serverNotOpen = 524;
constexpr uint32_t noLoginServer = 831, noGameServer = 528, timedOut = 277, connectionLost = 391, tapAgain = 2204;
}  // namespace tips

// Misbehaviour of the test servers: a server ignores one kind of request.
constexpr const char* kNoReplyToLogin = "login:mute=1/6";
constexpr const char* kNoReplyToNewRole = "game:mute=2/4";
constexpr const char* kNoListOfRoles = "game:mute=2/72";

struct ServerState {
  uint32_t status = 0;  // normal
  bool isOpen = true;
  bool isMerged = false;  // merged with the next server
};

class LoginPages : public GameTest {
 protected:
  static constexpr const char *kGenerateAccountButton = "m_pBtnFastRegist", *kTypeAccountButton = "m_pBtnUser";
  static constexpr const char* kCreateRoleButton = "m_pBtnEnter";

  static _SGameServerInfo server(uint16_t number, const char* name, const ServerState& state = {}) {
    _SGameServerInfo server{};
    std::strcpy(server.name, name);
    server.number = number;
    server.status = state.status;
    server.enterable = state.isOpen;
    server.merged = state.isMerged;
    return server;
  }
  // Adds an account to those that the device remembers.
  static void remember(const char* account, uint16_t serverNumber) {
    GameNet::_SLastLoginInfo login{};
    std::strcpy(login.account, account);
    std::strcpy(login.password, "secret");
    login.server.number = serverNumber;
    GameNet::lastLoginInfo.push_back(login);
    Data::g_lastLoginServerNum = static_cast<uint8_t>(GameNet::lastLoginInfo.size());
  }

  static void open(Page::Id id) {
    Game::OpenInterface(id);
    run(0.05f);
  }
  static void logIn() {
    type("account", "ada");
    type("password", "secret1");
    tap("login");
  }
  // `misbehaviour` is a fault that the servers simulate. Returns false if the login page doesn't appear.
  bool startServersAndLogIn(const std::string& misbehaviour = "") {
    startTestServers(misbehaviour);
    if (!appears("account")) return false;
    logIn();
    return true;
  }
  // Simulates a restart of the game without the list of accounts, which is on the device.
  static void restartWithoutAccounts() {
    GameNet::lastLoginInfo.clear();
    root()->Logout();
    GameNet::LoadLoginServerInfo();
  }
  static void setPortOfGameServers(uint16_t port) {
    for (_SGameServerInfo& server : g_gsServerList) {
      server.port = port;
    }
  }
  // Taps the page for known players, where a tap nearly anywhere logs in.
  static void logInAgain() { tap(engine::Point{20, 500}); }
  static std::string typedText(const char* input) { return dynamic_cast<engine::EditBox*>(find(input))->text(); }
  // Returns whether the player waits for the reply to a request. Ends this wait, so that the next call only reports a
  // later request.
  static bool wasRequestSent() {
    const bool isWaiting = isWaitingForReply();
    Data::g_Loading = Data::WaitPhase::None;
    return isWaiting;
  }

  static bool isInGame() { return root()->status() == Game::CRootScene::InGame; }
  static bool isPlaying() { return isInGame() && !isWaitingForReply(); }
  static bool isConnected() { return GameNet::getSocketStatus() == Net::NetTcpUnit::NS_Running; }
  static bool isDisconnected() { return GameNet::getSocketStatus() == Net::NetTcpUnit::NS_Idle; }
  static bool isConnectionLost() { return isDisconnected() && !isWaitingForReply(); }
  // These functions run the game until the event. They return false if it doesn't happen in time.
  static bool waitEnds(float seconds = 30) {
    return runUntil([] { return !isWaitingForReply(); }, seconds);
  }
  static bool tipAppears(uint32_t textId, float seconds = 30) {
    return runUntil([textId] { return wasTipShown(textId); }, seconds);
  }
  static bool pageForKnownPlayersAppears() { return appears("m_UserName"); }
};

TEST_F(LoginPages, InvalidAccountIsNotSent) {
  const struct {
    const char *account, *password;
    uint32_t tip;
  } cases[] = {
      {"", "", tips::typeAccountAndPassword},
      {"", "secret1", tips::typeAccount},
      {"ada", "", tips::typePassword},
      {"a-b", "abc", tips::invalidAccount},
      {"阿达", "secret1", tips::invalidAccount},
      {"ada", "a_b", tips::passwordTooShort},
      {"ada", "secret_1", tips::invalidPassword},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(formatText("account \"%s\", password \"%s\"", each.account, each.password));
    open(Page::FirstLogin);
    type("account", each.account);
    type("password", each.password);
    tap("login");
    EXPECT_TRUE(wasTipShown(each.tip));
    EXPECT_FALSE(wasRequestSent());
    open(Page::ReturningLogin);
    forgetTips();
  }
}

TEST_F(LoginPages, InputsAreEmptyWhenThePageOpensAgain) {
  constexpr uint32_t kAccountHint = 917;  // text of the empty input
  open(Page::FirstLogin);
  type("account", "ada");
  open(Page::ReturningLogin);
  open(Page::FirstLogin);
  EXPECT_EQ(text("account"), GameString(kAccountHint));
}

TEST_F(LoginPages, NothingIsSentWhileThePlayerWaitsForAReply) {
  open(Page::FirstLogin);
  type("account", "Ada_7");
  type("password", "secret1");
  Data::g_Loading = Data::WaitPhase::OverlayWaiting;
  tap("register");
  EXPECT_STREQ(GameNet::g_szLoginAccount, "") << "the game must ignore the typed account";
  Data::g_Loading = Data::WaitPhase::None;
  tap("register");
  EXPECT_TRUE(wasRequestSent());
  EXPECT_STREQ(GameNet::g_szLoginAccount, "Ada_7");
}

TEST_F(LoginPages, OnlyNewPlayersCanGenerateAnAccount) {
  open(Page::FirstLogin);
  EXPECT_TRUE(find(kGenerateAccountButton));
  root()->ReleaseLoginInterface();
  remember("ada", 2);
  open(Page::FirstLogin);
  EXPECT_FALSE(find(kGenerateAccountButton));
}

TEST_F(LoginPages, PlayerCannotLogInAgainWithoutASavedAccount) {
  g_gsServerList = {server(2, "武当山")};
  open(Page::ReturningLogin);
  logInAgain();
  EXPECT_TRUE(wasTipShown(tips::noSavedAccount));
  EXPECT_FALSE(wasRequestSent());
}

TEST_F(LoginPages, KnownPlayerChoosesAnAccountAndLogsInWithATapNearlyAnywhere) {
  constexpr uint32_t kMergedText = 1466;  // text behind the numbers of merged servers
  g_gsServerList = {server(2, "武当山"), server(3, "峨眉山"), server(5, "", {.isMerged = true})};
  remember("ada", 3);
  remember("", 2);
  remember("bob", 5);
  open(Page::ReturningLogin);
  EXPECT_EQ(text("m_UserName"), "ada");

  tap("accounts");
  EXPECT_FALSE(find("account1")) << "the list must omit the account without a name";
  tap("account2");
  EXPECT_FALSE(find("account0")) << "the list must close after the choice";
  EXPECT_EQ(text("m_UserName"), "bob");
  EXPECT_EQ(text("m_ServerName"), "5-6" + std::string(GameString(kMergedText)))
      << "server 5 has no name, and is merged with server 6";

  logInAgain();
  EXPECT_TRUE(wasRequestSent());
  EXPECT_STREQ(GameNet::g_szLoginAccount, "bob");
  EXPECT_STREQ(GameNet::g_szLoginPassword, "secret");
}

TEST_F(LoginPages, KnownPlayerCanTypeAnotherAccount) {
  g_gsServerList = {server(3, "峨眉山")};
  remember("ada", 3);
  open(Page::ReturningLogin);
  tap(kTypeAccountButton);
  EXPECT_EQ(shownPage(), Page::FirstLogin);
  EXPECT_FALSE(wasRequestSent()) << "the tap must not log in with the saved account";
}

TEST_F(LoginPages, CharacterClassIsChosenByAButtonOrASwipe) {
  open(Page::ClassChoice);
  std::vector<std::string> classes;
  for (const char* button : {"mBtnXian", "mBtnRen", "mBtnYao"}) {  // buttons from left to right
    tap(button);
    classes.push_back(text("mTTFZu"));
  }

  constexpr float kShortestSwipe = 16, kToTheLeft = -kShortestSwipe, kToTheRight = kShortestSwipe;
  const auto classAfterSwipe = [](float distance) {
    drag({240, 540}, {240 + distance, 540});
    return text("mTTFZu");
  };
  EXPECT_EQ(classAfterSwipe(kToTheLeft + 1), classes[2]) << "the swipe is too short";
  EXPECT_EQ(classAfterSwipe(kToTheLeft), classes[0]) << "the first class must follow the last one";
  EXPECT_EQ(classAfterSwipe(kToTheLeft), classes[1]);
  EXPECT_EQ(classAfterSwipe(kToTheRight), classes[0]);
  EXPECT_EQ(classAfterSwipe(kToTheRight), classes[2]);
}

TEST_F(LoginPages, OnlyOpenServersCanBeChosen) {
  constexpr uint32_t kMaintenance = 1, kNotOpen = 2, kFull = 6, kUnknown = 4000000000;
  g_gsServerList = {server(1, "青城山", {.status = kMaintenance, .isOpen = false}), server(2, "武当合服区"),
                    server(3, "华山", {.status = kUnknown}), server(4, "昆仑山", {.status = kFull, .isOpen = false}),
                    server(5, "泰山", {.status = kNotOpen, .isOpen = false})};
  remember("ada", 3);
  GameNet::selectServer(3);
  open(Page::ServerList);
  EXPECT_EQ(text("server2"), "2区武当合区") << "the page must shorten the names of merged servers";
  ASSERT_EQ(root()->find("mLastServer")->children().size(), 1u);
  EXPECT_EQ(text("mLastServer"), "3区华山");

  const auto selectedNumber = [] { return GameNet::selectedServer()->number; };
  tap("server1");
  EXPECT_TRUE(wasTipShown(tips::maintenance)) << "server 1 is closed, so a tap must only show the reason";
  tap("server5");
  EXPECT_TRUE(wasTipShown(tips::serverNotOpen)) << "server 5 is closed, so a tap must only show the reason";
  tap("server4");
  EXPECT_EQ(selectedNumber(), 3) << "server 4 is full, so the player must stay on his last server";
  tap("server2");
  EXPECT_EQ(selectedNumber(), 2) << "server 2 is open";

  // A new list without the first server arrives while the page is open.
  g_gsServerList.erase(g_gsServerList.begin());
  run(0.05f);
  tap("server3");
  EXPECT_EQ(selectedNumber(), 3) << "the button must still lead to the server with its number";
  tap("btnSure");
  run(0.05f);
  EXPECT_EQ(text("m_ServerName"), "华山");
}

TEST_F(LoginPages, RoleNamesCannotContainCertainCharactersOrWords) {
  // "GM" and "gm" stand for the game master, but "Gm" doesn't.
  const auto isForbidden = g_IsIncludeForbidWords;
  for (const char* name : {"", "a b", "it's", "a-b", "50%", "a\\b", "a/b", "(a)", "Sigma", "GM01", "官方小二"}) {
    EXPECT_TRUE(isForbidden(name)) << name;
  }
  for (const char* name : {"青崖", "Gmax", "a_b.c", "秋水"}) {
    EXPECT_FALSE(isForbidden(name)) << name;
  }
}

TEST_F(LoginPages, RoleNameMustHaveTheRightLength) {
  // A name has 4 to 18 bytes, and each Chinese character has 3.
  const std::pair<const char*, uint32_t> namesAndTips[] = {
      {"", tips::typeRoleName}, {"霜", tips::roleNameTooShort}, {"一二三四五六七", tips::roleNameTooLong}};
  for (const auto& [name, tip] : namesAndTips) {
    EXPECT_FALSE(requireValidRoleName(name)) << name;
    EXPECT_TRUE(wasTipShown(tip)) << name;
  }
  EXPECT_TRUE(requireValidRoleName("一二三四五六"));
  EXPECT_TRUE(requireValidRoleName("abcd"));
}

// --- With servers ---

TEST_F(LoginPages, NewPlayerGeneratesAnAccountAndCreatesARole) {
  constexpr bool kIsDetailed = true;
  writeLogToTestFolder(kIsDetailed);
  startTestServers();
  ASSERT_TRUE(appears(kGenerateAccountButton));

  // The player gets an account.
  tap(kGenerateAccountButton);
  ASSERT_TRUE(appears(kQuestion));
  EXPECT_THAT(text(kQuestion), testing::HasSubstr(GameNet::g_szLoginAccount));
  saveGalleryPicture("new_account.png");
  ASSERT_TRUE(appears("roleName")) << "the page first presents the heroes";
  EXPECT_TRUE(waitEnds());
  tap(kYesButton);  // closes the box with the account's name

  // The player chooses a hero and a name.
  const std::string firstHero = text("m_lbHeroName");
  tap("m_pBtnPet2");
  EXPECT_NE(text("m_lbHeroName"), firstHero);

  type("roleName", "霜");
  tap(kCreateRoleButton);
  EXPECT_TRUE(wasTipShown(tips::roleNameTooShort));
  enum NameKind { MansName = 2, WomansName = 3 };
  const auto drawsNameOfKind = [](NameKind kind) {
    tap("m_BtnRandom");
    const std::string name = typedText("roleName");
    EXPECT_TRUE(requireValidRoleName(name));
    return std::ranges::any_of(tables().roleNameBaseData.rows(),
                               [&](const auto& row) { return row.kind == kind && row.text == name; });
  };
  EXPECT_TRUE(drawsNameOfKind(WomansName));
  tap("m_pBtnPet1");
  EXPECT_TRUE(drawsNameOfKind(MansName));
  tap("m_pBtnPet2");
  type("roleName", "秋水");
  tap(kCreateRoleButton);
  ASSERT_TRUE(runUntil(isInGame));
  constexpr int kZitherPlayer = 3;
  EXPECT_EQ(GameNet::g_CreateRace, kZitherPlayer);

  // The log must not contain the player's password.
  restoreLog();
  const std::string log = folder_.read("game.log");
  EXPECT_THAT(log, testing::HasSubstr("analytics"));
  EXPECT_THAT(log, testing::Not(testing::HasSubstr(GameNet::g_szLoginAccount))) << "the name is also the password";

  // The player logs in again.
  root()->Logout();
  ASSERT_TRUE(pageForKnownPlayersAppears());
  EXPECT_EQ(text("m_UserName"), GameNet::g_szLoginAccount);
  logInAgain();
  EXPECT_TRUE(runUntil(isInGame));
}

// A device whose keyboard covers half of the screen.
class Phone : public Platform::Bridge {
 public:
  bool has(const Platform::Method& method) override { return method.name.ends_with("Keyboard"); }
  Platform::Value call(const Platform::Method& method, const std::vector<Platform::Value>& values) override {
    constexpr int kCoveredPercent = 50;
    calls.push_back(method.name + (values.empty() ? "" : " " + std::get<std::string>(values[0])));
    return kCoveredPercent;
  }
  std::vector<std::string> calls;
};

TEST_F(LoginPages, InputMovesAboveTheKeyboardOfAPhone) {
  constexpr float kTopOfKeyboard = 400;
  const auto phone = std::make_shared<Phone>();
  Platform::setBridge(phone);
  open(Page::FirstLogin);
  tap("password");
  EXPECT_THAT(phone->calls, testing::ElementsAre(testing::StartsWith("openKeyboard text password")));
  EXPECT_GE(find("password")->toWorldSpace({}).y, kTopOfKeyboard);
  engine::keyboard::insertText("secret1");
  engine::keyboard::pressReturn();
  EXPECT_EQ(phone->calls.back(), "closeKeyboard");
  run(0.1f);
  EXPECT_EQ(root()->y(), 0) << "the screen must move back";
  EXPECT_EQ(typedText("password"), "secret1");
  Platform::setBridge(nullptr);
}

TEST_F(LoginPages, ButtonAboveTheKeyboardWorksWhileThePlayerTypes) {
  open(Page::FirstLogin);
  type("password", "secret1");
  Platform::setBridge(std::make_shared<Phone>());
  tap("account");
  engine::keyboard::insertText("Ada_7");
  saveGalleryPicture("keyboard.png");
  tap("register");
  EXPECT_TRUE(wasRequestSent()) << "the screen has moved up with the button, so a tap must reach it";
  EXPECT_STREQ(GameNet::g_szLoginAccount, "Ada_7");
  run(0.1f);
  EXPECT_EQ(root()->y(), 0) << "the screen must move back";
  Platform::setBridge(nullptr);
}

TEST_F(LoginPages, PlayerCanTryAgainAfterARefusedLogin) {
  ASSERT_TRUE(startServersAndLogIn("refuse-login"));
  EXPECT_TRUE(tipAppears(tips::wrongPassword));
  EXPECT_TRUE(waitEnds());
  EXPECT_EQ(shownPage(), Page::FirstLogin);
  logIn();
  EXPECT_TRUE(isWaitingForReply()) << "the game must send the new attempt";
}

TEST_F(LoginPages, WaitEndsSoonIfTheLoginServerStops) {
  ASSERT_TRUE(startServersAndLogIn(kNoReplyToLogin));
  run(0.1f);
  stopTestServers();  // during the login
  ASSERT_TRUE(tipAppears(tips::noLoginServer, 5));
  ASSERT_TRUE(waitEnds(1));
  forgetTips();

  logIn();  // while there is no server
  ASSERT_TRUE(tipAppears(tips::noLoginServer, 5));
  ASSERT_TRUE(waitEnds(1));
  EXPECT_EQ(shownPage(), Page::FirstLogin);

  restartTestServers("roles=2");
  logIn();
  EXPECT_TRUE(appears("role1")) << "the player must be able to log in as soon as the server is back";
}

// Tests with servers that don't reply to a login.
class UnansweredLogin : public LoginPages {
 protected:
  void SetUp() override {
    LoginPages::SetUp();
    startTestServers(kNoReplyToLogin);
  }
  static void logInAndExpectTypedAccountToStay() {
    ASSERT_TRUE(appears("account"));
    // Without a connection, the login has to connect again. So another server list arrives after the login request. It
    // must not count as a sign that the server responds to the login.
    GameNet::resetGameSocket();
    logIn();
    ASSERT_TRUE(tipAppears(tips::timedOut));
    run(0.5f);
    ASSERT_TRUE(find("account"));
    EXPECT_EQ(typedText("account"), "ada");
    EXPECT_EQ(typedText("password"), "secret1");
  }
};

TEST_F(UnansweredLogin, TypedAccountOfANewPlayerStays) { logInAndExpectTypedAccountToStay(); }

TEST_F(UnansweredLogin, TypedAccountOfAKnownPlayerStays) {
  GameNet::g_bFirstLogin = false;
  remember("bob", 2);
  ASSERT_TRUE(appears(kTypeAccountButton));
  tap(kTypeAccountButton);
  logInAndExpectTypedAccountToStay();
}

// After a new installation, the server still knows the accounts of the device.
TEST_F(LoginPages, GeneratedAccountNeedsNoPasswordAfterANewInstallation) {
  startTestServers("roles=1");
  ASSERT_TRUE(appears(kGenerateAccountButton));
  tap(kGenerateAccountButton);
  ASSERT_TRUE(appears(kYesButton));
  const std::string account = GameNet::g_szLoginAccount;
  ASSERT_TRUE(runUntil(isInGame));
  EXPECT_TRUE(waitEnds());
  tap(kYesButton);  // closes the box with the account's name

  // After a new installation, the device has neither the password nor the list of accounts.
  secureStore().store(account, "");
  restartWithoutAccounts();
  ASSERT_TRUE(pageForKnownPlayersAppears());
  EXPECT_EQ(text("m_UserName"), account);
  logInAgain();
  EXPECT_TRUE(runUntil(isInGame));
}

// A device that can't store passwords.
class NoStore : public SecureStore {
 public:
  std::string fetch(const std::string&) override { return ""; }
  bool store(const std::string&, const std::string&) override { return false; }
};

TEST_F(LoginPages, PlayerTypesHisPasswordAgainIfTheDeviceCannotStoreIt) {
  setSecureStore(std::make_unique<NoStore>());
  ASSERT_TRUE(startServersAndLogIn("roles=1"));
  ASSERT_TRUE(runUntil(isPlaying));
  root()->Logout();
  ASSERT_TRUE(pageForKnownPlayersAppears());
  logInAgain();
  EXPECT_TRUE(runUntil(isPlaying)) << "the game must keep the password until it closes";

  restartWithoutAccounts();
  ASSERT_TRUE(pageForKnownPlayersAppears());
  logInAgain();
  ASSERT_TRUE(appears("account"));
  EXPECT_TRUE(wasTipShown(tips::typePassword));
  EXPECT_FALSE(wasTipShown(tips::wrongPassword)) << "the player hasn't typed a wrong password";
  EXPECT_EQ(text("account"), "ada");
  EXPECT_TRUE(waitEnds());
  type("password", "secret1");
  tap("login");
  EXPECT_TRUE(runUntil(isPlaying));
  setSecureStore(nullptr);
}

TEST_F(LoginPages, WaitEndsSoonIfTheGameServerIsClosed) {
  startTestServers();
  ASSERT_TRUE(appears("account"));
  constexpr uint16_t kPortWithoutServer = 1;
  setPortOfGameServers(kPortWithoutServer);
  logIn();
  ASSERT_TRUE(tipAppears(tips::noGameServer));
  EXPECT_TRUE(waitEnds(1));
}

// The servers close each connection after N frames ("close=N"). By then, the player's next page is open.
TEST_F(LoginPages, TapRestoresALostConnectionOnTheSamePage) {
  startTestServers("login:close=1,game:close=2");
  ASSERT_TRUE(appears("account"));
  ASSERT_TRUE(runUntil(isConnectionLost));
  logIn();
  ASSERT_TRUE(appears("roleName"));
  type("roleName", "秋水");
  ASSERT_TRUE(runUntil(isConnectionLost));
  tap(kCreateRoleButton);
  EXPECT_TRUE(wasTipShown(tips::tapAgain));
  EXPECT_TRUE(runUntil(isConnected));
  EXPECT_EQ(typedText("roleName"), "秋水") << "the page must stay open, with the typed name";

  root()->Logout();
  restartTestServers("game:close=1,roles=2");
  ASSERT_TRUE(pageForKnownPlayersAppears());
  logInAgain();
  ASSERT_TRUE(appears("role1"));
  ASSERT_TRUE(runUntil(isConnectionLost));
  tap("role1");
  EXPECT_TRUE(wasTipShown(tips::tapAgain));
  EXPECT_TRUE(runUntil(isConnected));
  EXPECT_TRUE(find("role1")) << "the role picker must stay open";
}

TEST_F(LoginPages, PlayerIsAskedToTapAgainIfTheRequestForANewRoleIsLost) {
  startTestServers(kNoReplyToNewRole);
  ASSERT_TRUE(appears("account"));

  // The game reaches its server through this proxy, which later cuts the connection.
  Proxy proxy;
  proxy.leadTo(g_gsServerList.front().port);
  setPortOfGameServers(proxy.port());

  logIn();
  ASSERT_TRUE(appears("roleName"));
  type("roleName", "秋水");
  EXPECT_TRUE(waitEnds());
  tap(kCreateRoleButton);
  constexpr int kNow = 0;
  proxy.cutAfter(kNow);
  EXPECT_TRUE(tipAppears(tips::tapAgain));
}

TEST_F(LoginPages, RolePickerClosesIfItsLoginTimesOut) {
  ASSERT_TRUE(startServersAndLogIn("roles=2"));
  ASSERT_TRUE(appears("role1"));
  restartTestServers(kNoListOfRoles + std::string(",roles=2"));
  ASSERT_TRUE(runUntil(isConnectionLost));
  tap("role1");
  ASSERT_TRUE(tipAppears(tips::timedOut));
  ASSERT_TRUE(pageForKnownPlayersAppears());
  EXPECT_FALSE(find("role1"));

  restartTestServers("roles=2");
  ASSERT_TRUE(waitEnds());
  logInAgain();
  ASSERT_TRUE(appears("role1"));
  EXPECT_TRUE(waitEnds());
  tap("role1");
  EXPECT_TRUE(runUntil(isInGame)) << "the server replies again, so the choice must work";
}

// A restarted server doesn't know the earlier logins.
TEST_F(LoginPages, PlayerReturnsToTheLoginIfTheServerRestarts) {
  const auto returnsToLogin = [] { return runUntil([] { return find("m_UserName") != nullptr; }, 10); };
  // Restarts the servers while the player creates a role, and logs in again.
  const auto restartDuringRoleCreation = [&](const char* misbehaviour) {
    restartTestServers(misbehaviour);
    ASSERT_TRUE(runUntil(isDisconnected));
    tap(kCreateRoleButton);
    ASSERT_TRUE(returnsToLogin());
    run(0.1f);  // the wait for the former reply ends with the next frame
    logInAgain();
  };
  ASSERT_TRUE(startServersAndLogIn());
  ASSERT_TRUE(appears("roleName"));
  type("roleName", "秋水");
  restartDuringRoleCreation("");
  ASSERT_TRUE(appears("roleName"));
  EXPECT_EQ(typedText("roleName"), "秋水") << "the page must still have the typed name";

  restartDuringRoleCreation("roles=1");
  ASSERT_TRUE(runUntil(isPlaying, 100)) << "on the restarted server, the account already has a role";
  restartTestServers();
  EXPECT_TRUE(returnsToLogin());
}

TEST_F(LoginPages, RoleNameStaysAndHeroesAreNotPresentedAgainAfterATimeout) {
  const auto countNodes = [] { return root()->GetGameNode(Page::RoleCreation)->children().size(); };
  ASSERT_TRUE(startServersAndLogIn(kNoReplyToNewRole));
  ASSERT_TRUE(appears("roleName"));
  const size_t nodesBefore = countNodes();
  type("roleName", "秋水");
  tap(kCreateRoleButton);
  ASSERT_TRUE(pageForKnownPlayersAppears());
  run(0.1f);
  logInAgain();
  ASSERT_TRUE(appears("roleName"));
  EXPECT_EQ(typedText("roleName"), "秋水");
  run(10);  // longer than the presentation of the heroes
  EXPECT_EQ(countNodes(), nodesBefore) << "another presentation would add nodes";
}

TEST_F(LoginPages, PlayerReturnsToTheLoginIfTheGameServerStops) {
  ASSERT_TRUE(startServersAndLogIn("roles=1"));
  ASSERT_TRUE(runUntil(isPlaying));
  stopTestServers();
  uint8_t& heartbeatsWithoutReply = Data::g_login.cWaitHeartBeatTime;
  heartbeatsWithoutReply = 3;  // ends the connection
  ASSERT_TRUE(tipAppears(tips::connectionLost));
  EXPECT_FALSE(wasTipShown(tips::noGameServer)) << "only the first failed attempt shows this tip";
  ASSERT_TRUE(pageForKnownPlayersAppears());

  // The player can still open the server list, and log in once the server is back.
  tap("m_pBtnServer");
  run(0.1f);
  tap("btnSure");
  ASSERT_TRUE(pageForKnownPlayersAppears());
  restartTestServers();
  logInAgain();
  EXPECT_TRUE(runUntil(isPlaying));
}

}  // namespace
}  // namespace Halvorn
