#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/SecureStore.h"
#include "Classes/GameLogic/State/Login.h"
#include "Classes/UI/Login/RoleNames.h"
#include "Classes/UI/Login/Servers.h"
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

// Misbehaviour of the test servers: a server refuses or ignores one kind of request.
constexpr const char* kRefuseEveryLogin = "refuse-login";
constexpr const char* kNoReplyToLogin = "login:mute=1/6";
constexpr const char* kNoReplyToNewRole = "game:mute=2/4";
constexpr const char* kNoReplyToRoleList = "game:mute=2/72,roles=2";
// Misbehaviour of the test servers: a server closes each connection after one or two messages. By then, the client has
// the list of game servers, is creating a role, or shows the role picker with two roles.
constexpr const char* kHangUpAfterEachReply = "login:close=1";
constexpr const char* kHangUpAtRoleCreation = "game:close=2";
constexpr const char* kHangUpAtRolePicker = "game:close=1,roles=2";
// The test servers give roles to each account.
constexpr const char *kAccountsHaveARole = "roles=1", *kTwoRoles = "roles=2";

// Status of a server that players can't enter.
constexpr uint32_t kMaintenance = 1, kNotOpenYet = 2, kFull = 6;

struct ServerState {
  uint32_t status = 0;  // normal
  bool isOpen = true;
  bool isMerged = false;  // merged with the next server
};

class LoginPages : public GameTest {
 protected:
  static constexpr const char *kGenerateAccountButton = "m_pBtnFastRegist", *kTypeAccountButton = "m_pBtnUser";
  static constexpr const char* kCreateRoleButton = "m_pBtnEnter";
  static constexpr const char *kAccountName = "m_UserName", *kServerName = "m_ServerName";  // for known players
  static constexpr const char *kAccount = "ada", *kPassword = "secret1";                    // for logIn()
  static constexpr const char* kSavedPassword = "secret";                                   // for remember()
  static constexpr engine::Point kBesideButtons{20, 500};  // logs in on the page for known players
  static constexpr float kSecondsBeforeTimeout = 10;       // the game waits twelve seconds for a reply

  static _SGameServerInfo server(uint16_t number, const char* name, const ServerState& state = {}) {
    _SGameServerInfo server{};
    std::strcpy(server.name, name);
    server.number = number;
    server.status = state.status;
    server.enterable = state.isOpen;
    server.merged = state.isMerged;
    return server;
  }
  static _SGameServerInfo unavailableServer(uint16_t number, uint32_t status) {
    return server(number, "青城山", {.status = status, .isOpen = false});
  }
  static int selectedServer() { return GameNet::selectedServer()->number; }
  // Adds an account to those that the device remembers.
  static void remember(const char* account, uint16_t lastServer = 2) {
    GameNet::g_bFirstLogin = false;
    GameNet::_SLastLoginInfo login{};
    std::strcpy(login.account, account);
    std::strcpy(login.password, kSavedPassword);
    login.server.number = lastServer;
    GameNet::lastLoginInfo.push_back(login);
    Data::g_lastLoginServerNum = static_cast<uint8_t>(GameNet::lastLoginInfo.size());
  }

  static void open(Page::Id id) {
    Game::OpenInterface(id);
    run(0.05f);
  }
  // Generates an account, and closes the box with its name in the game. Returns this name.
  static std::string generateAccount() {
    tap(kGenerateAccountButton);
    EXPECT_TRUE(runUntil(isInGame));
    EXPECT_TRUE(pageAcceptsTaps());
    tap(kYesButton);
    return GameNet::g_szLoginAccount;
  }
  static void logIn(const char* account = kAccount, const char* password = kPassword) {
    type("account", account);
    type("password", password);
    tap("login");
  }
  // `misbehaviour` is a fault that the servers simulate. Returns false if the login page doesn't appear.
  bool startServersAndLogIn(const std::string& misbehaviour = "") {
    startTestServers(misbehaviour);
    if (!appears("account")) return false;
    logIn();
    return true;
  }
  // Ends the game and starts it again. The device has lost its list of accounts, so the client gets them from the
  // server.
  static void restartGame() {
    GameNet::lastLoginInfo.clear();
    root()->Logout();
    GameNet::LoadLoginServerInfo();
  }
  // Removes the game with its data from the device, and installs it again.
  static void reinstallGame() {
    const std::string noPassword;
    secureStore().store(GameNet::g_szLoginAccount, noPassword);
    restartGame();
  }
  static void setPortOfGameServers(uint16_t port) {
    for (_SGameServerInfo& server : g_gsServerList) {
      server.port = port;
    }
  }
  // Logs in on the login page for known players, as soon as it accepts taps. The client uses the saved password.
  static void logInWithOneTap() {
    run(0.1f);  // after a lost connection, touches are still blocked in the page's first frame
    EXPECT_TRUE(pageAcceptsTaps());
    tap(kBesideButtons);
  }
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
  static bool pageAcceptsTaps(float seconds = 30) {
    return runUntil([] { return !isWaitingForReply(); }, seconds);
  }
  static bool tipAppears(uint32_t textId, float seconds = 30) {
    return runUntil([textId] { return wasTipShown(textId); }, seconds);
  }
  static bool loginPageAppears(float seconds = 30) {
    return runUntil([] { return find(kAccountName) != nullptr; }, seconds);
  }
  static bool loginFailsSoon() { return tipAppears(tips::noLoginServer, /*seconds=*/5) && pageAcceptsTaps(1); }
};

TEST_F(LoginPages, InvalidAccountOrPasswordIsNotSent) {
  const struct {
    const char *account, *password;
    uint32_t tip;
  } cases[] = {
      {"", "", tips::typeAccountAndPassword},
      {"", "secret1", tips::typeAccount},
      {"ada", "", tips::typePassword},
      {"阿达", "secret1", tips::invalidAccount},
      {"ada", "secret_1", tips::invalidPassword},
      // If there are two mistakes, the tip names the first one that the page finds.
      {"a-b", "abc", tips::invalidAccount},
      {"ada", "a_b", tips::passwordTooShort},
  };
  open(Page::FirstLogin);
  for (const auto& [account, password, tip] : cases) {
    SCOPED_TRACE(formatText("account \"%s\", password \"%s\"", account, password));
    type("account", account);
    type("password", password);
    tap("login");
    EXPECT_TRUE(wasTipShown(tip));
    EXPECT_FALSE(wasRequestSent());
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

TEST_F(LoginPages, RegisterButtonIsIgnoredWhileThePlayerWaitsForAReply) {
  open(Page::FirstLogin);
  type("account", "Ada_7");
  type("password", "secret1");
  const auto registeredAccount = [] { return std::string(GameNet::g_szLoginAccount); };

  Data::g_Loading = Data::WaitPhase::OverlayWaiting;  // the player waits
  tap("register");
  EXPECT_EQ(registeredAccount(), "") << "the first tap must be ignored";
  Data::g_Loading = Data::WaitPhase::None;  // the reply has arrived
  tap("register");
  EXPECT_EQ(registeredAccount(), "Ada_7");
  EXPECT_TRUE(wasRequestSent());
}

TEST_F(LoginPages, OnlyNewPlayersCanGenerateAnAccount) {
  open(Page::FirstLogin);
  EXPECT_TRUE(find(kGenerateAccountButton));
  root()->ReleaseLoginInterface();  // closes the page
  remember("ada");
  open(Page::FirstLogin);
  EXPECT_FALSE(find(kGenerateAccountButton)) << "the device remembers an account, so the player isn't new";
}

TEST_F(LoginPages, PlayerCannotLogInAgainWithoutASavedAccount) {
  g_gsServerList = {server(2, "武当山")};
  open(Page::ReturningLogin);
  logInWithOneTap();
  EXPECT_TRUE(wasTipShown(tips::noSavedAccount));
  EXPECT_FALSE(wasRequestSent());
}

TEST_F(LoginPages, KnownPlayerLogsInWithTheAccountThatHeChooses) {
  constexpr const char* kBobInList = "account1";
  g_gsServerList = {server(2, "武当山"), server(3, "峨眉山")};
  remember("ada", /*lastServer=*/2);
  remember("bob", /*lastServer=*/3);
  open(Page::ReturningLogin);
  EXPECT_EQ(text(kAccountName), "ada") << "the first account must be chosen at first";
  tap("accounts");
  tap(kBobInList);
  EXPECT_FALSE(find(kBobInList)) << "the list of accounts must close after the choice";
  EXPECT_EQ(text(kAccountName), "bob");
  EXPECT_EQ(text(kServerName), "峨眉山") << "bob has played on server 3";

  logInWithOneTap();
  EXPECT_TRUE(wasRequestSent());
  EXPECT_STREQ(GameNet::g_szLoginAccount, "bob");
  EXPECT_STREQ(GameNet::g_szLoginPassword, kSavedPassword);
}

TEST_F(LoginPages, ListOfAccountsOmitsAnAccountWithoutAName) {
  remember("ada");
  remember("");
  open(Page::ReturningLogin);
  tap("accounts");
  EXPECT_TRUE(find("account0"));
  EXPECT_FALSE(find("account1")) << "the list must only contain ada";
}

TEST_F(LoginPages, NamesOfMergedServersAreShort) {
  EXPECT_EQ(serverName(server(2, "武当合服区")), "武当合区") << "the long word for merged servers must become shorter";
  EXPECT_EQ(serverName(server(5, "", {.isMerged = true})), "5-6合区") << "server 5 is merged with server 6";
}

TEST_F(LoginPages, KnownPlayerCanTypeAnotherAccount) {
  g_gsServerList = {server(3, "峨眉山")};
  remember("ada", /*lastServer=*/3);
  open(Page::ReturningLogin);
  tap(kTypeAccountButton);
  EXPECT_EQ(shownPage(), Page::FirstLogin) << "this page has the input for an account";
  EXPECT_FALSE(wasRequestSent()) << "the tap must not log in with the saved account";
}

// Three buttons stand in a row, one for each character class. A swipe of more than 15 points to the left chooses the
// next class, and one to the right the class before. The first class follows the last one.
TEST_F(LoginPages, CharacterClassIsChosenByAButtonOrASwipe) {
  struct CharacterClass {
    const char *button, *motto;  // the page shows the motto of the chosen class
  };
  constexpr CharacterClass kFirst{"mBtnXian", "刀势沉雄"}, kSecond{"mBtnRen", "剑走轻灵"}, kLast{"mBtnYao", "琴心济世"};
  constexpr float kToTheLeft = -16, kToTheRight = 16, kTooShort = -15;  // points
  constexpr engine::Point kPortraits{240, 540};                         // where the player can swipe
  const struct {
    CharacterClass tapped;
    float swipe;
    CharacterClass chosenAfterSwipe;
  } cases[] = {{kFirst, kToTheLeft, kSecond},
               {kLast, kToTheLeft, kFirst},
               {kSecond, kToTheRight, kFirst},
               {kFirst, kToTheRight, kLast},
               {kLast, kTooShort, kLast}};
  const auto shownMotto = [] { return text("mTTFZu"); };
  open(Page::ClassChoice);
  for (const auto& [tapped, swipe, chosenAfterSwipe] : cases) {
    tap(tapped.button);
    EXPECT_EQ(shownMotto(), tapped.motto);
    drag(kPortraits, kPortraits + engine::Point{swipe, 0});
    EXPECT_EQ(shownMotto(), chosenAfterSwipe.motto) << "after a swipe of " << swipe << " points";
  }
}

// A tap on a closed server shows a tip with the reason, but a tap on a full server shows none.
TEST_F(LoginPages, UnavailableServersCannotBeChosen) {
  g_gsServerList = {server(1, "华山"), unavailableServer(2, kMaintenance), unavailableServer(3, kNotOpenYet),
                    unavailableServer(4, kFull)};
  GameNet::selectServer(1);
  open(Page::ServerList);
  for (const char* button : {"server2", "server3", "server4"}) {
    tap(button);
    EXPECT_EQ(selectedServer(), 1) << button;
  }
  EXPECT_TRUE(wasTipShown(tips::maintenance)) << "a tip must say why the second server is closed";
  EXPECT_TRUE(wasTipShown(tips::serverNotOpen)) << "a tip must say why the third server is closed";
}

TEST_F(LoginPages, LoginPageShowsTheChosenServer) {
  g_gsServerList = {server(1, "华山"), server(2, "泰山")};
  open(Page::ServerList);
  tap("server2");
  EXPECT_EQ(selectedServer(), 2);
  tap("btnSure");
  run(0.05f);
  EXPECT_EQ(text(kServerName), "泰山");
}

TEST_F(LoginPages, ServerWithAnUnknownStatusCanBeChosen) {
  constexpr uint32_t kUnknownStatus = 4000000000;
  g_gsServerList = {server(1, "华山"), server(2, "泰山", {.status = kUnknownStatus})};
  open(Page::ServerList);
  tap("server2");
  EXPECT_EQ(selectedServer(), 2);
}

TEST_F(LoginPages, ServerListShowsTheServerOnWhichTheAccountWasUsedLast) {
  g_gsServerList = {server(1, "华山"), server(2, "泰山"), server(3, "昆仑山")};
  remember("ada", /*lastServer=*/2);
  open(Page::ServerList);
  EXPECT_EQ(text("mLastServer"), "2区泰山") << "\"2区\" is the number of the server";
}

TEST_F(LoginPages, ButtonStillChoosesItsServerAfterANewListHasArrived) {
  g_gsServerList = {server(1, "华山"), server(2, "泰山"), server(3, "昆仑山")};
  open(Page::ServerList);
  g_gsServerList.erase(g_gsServerList.begin());  // the new list lacks the first server
  tap("server3");
  EXPECT_EQ(selectedServer(), 3);
}

TEST_F(LoginPages, RoleNamesCannotContainCharactersWithAMeaningForTheServers) {
  for (const char* name : {"a b", "it's", "a-b", "50%", "a\\b", "a/b", "(a)"}) {
    EXPECT_TRUE(isTextForbidden(name)) << name;
  }
  for (const char* name : {"青崖", "秋水", "a_b.c"}) {
    EXPECT_FALSE(isTextForbidden(name)) << name;
  }
  EXPECT_TRUE(isTextForbidden("")) << "a name can't be empty either";
}

// A player could pretend to be a game master with the words "GM", "gm" and "官方" (official).
TEST_F(LoginPages, RoleNamesCannotContainWordsForGameMasters) {
  for (const char* name : {"GM01", "01gm", "官方小二"}) {
    EXPECT_TRUE(isTextForbidden(name)) << name;
  }
  EXPECT_FALSE(isTextForbidden("Gmax")) << "only the spellings \"GM\" and \"gm\" are forbidden";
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
  EXPECT_TRUE(pageAcceptsTaps());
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
  ASSERT_TRUE(loginPageAppears());
  EXPECT_EQ(text("m_UserName"), GameNet::g_szLoginAccount);
  logInWithOneTap();
  EXPECT_TRUE(runUntil(isInGame));
}

// A phone whose keyboard covers the lower half of the screen.
class Phone : public Platform::Bridge {
 public:
  bool has(const Platform::Method& method) override { return method.name.ends_with("Keyboard"); }
  Platform::Value call(const Platform::Method& method, const std::vector<Platform::Value>& values) override {
    constexpr int kCoveredPercent = 50;
    openKeyboard_ = method.name == "openKeyboard" ? std::get<std::string>(values[0]) : "";
    return kCoveredPercent;
  }
  static constexpr float kKeyboardHeight = 400;  // points
  bool isKeyboardOpen() const { return !openKeyboard_.empty(); }
  bool isPasswordKeyboardOpen() const { return openKeyboard_.starts_with("text password"); }

 private:
  std::string openKeyboard_;  // words that describe the keyboard; "" while it is closed
};

TEST_F(LoginPages, KeyboardOfAPhoneDoesNotCoverThePasswordInput) {
  const auto phone = std::make_shared<Phone>();
  Platform::setBridge(phone);
  open(Page::FirstLogin);
  tap("password");
  EXPECT_TRUE(phone->isPasswordKeyboardOpen());
  const float heightOfInput = find("password")->toWorldSpace({}).y;  // above the bottom of the screen
  EXPECT_GE(heightOfInput, Phone::kKeyboardHeight);
  Platform::setBridge(nullptr);
}

TEST_F(LoginPages, ReturnKeyClosesTheKeyboardOfAPhone) {
  const auto phone = std::make_shared<Phone>();
  Platform::setBridge(phone);
  open(Page::FirstLogin);
  tap("password");
  engine::keyboard::insertText("secret1");
  engine::keyboard::pressReturn();
  run(0.1f);
  EXPECT_FALSE(phone->isKeyboardOpen());
  EXPECT_EQ(root()->y(), 0) << "the page must move back to its place";
  EXPECT_EQ(typedText("password"), "secret1") << "the input must keep its text";
  Platform::setBridge(nullptr);
}

TEST_F(LoginPages, ButtonsWorkWhileThePageIsMovedUpForTheKeyboardOfAPhone) {
  Platform::setBridge(std::make_shared<Phone>());
  open(Page::FirstLogin);
  type("password", "secret1");
  typeAndKeepKeyboardOpen("account", "Ada_7");
  EXPECT_GT(root()->y(), 0) << "the page must move up";
  saveGalleryPicture("keyboard.png");
  tap("register");
  EXPECT_TRUE(wasRequestSent());
  EXPECT_STREQ(GameNet::g_szLoginAccount, "Ada_7");
  run(0.1f);
  EXPECT_EQ(root()->y(), 0) << "the page must move back to its place";
  Platform::setBridge(nullptr);
}

TEST_F(LoginPages, PlayerCanTryAgainAfterARefusedLogin) {
  ASSERT_TRUE(startServersAndLogIn(kRefuseEveryLogin));
  EXPECT_TRUE(tipAppears(tips::wrongPassword));
  EXPECT_TRUE(pageAcceptsTaps());
  EXPECT_EQ(shownPage(), Page::FirstLogin);
  logIn();
  EXPECT_TRUE(isWaitingForReply()) << "the game must send the new attempt";
}

TEST_F(LoginPages, LoginFailsSoonIfTheLoginServerStops) {
  ASSERT_TRUE(startServersAndLogIn(kNoReplyToLogin));  // so the login still goes on when the server stops
  run(0.1f);
  stopTestServers();
  EXPECT_TRUE(tipAppears(tips::noLoginServer, /*seconds=*/5)) << "the player must not have to wait for a timeout";
  EXPECT_TRUE(pageAcceptsTaps(/*seconds=*/1)) << "the player must be able to try again";
}

TEST_F(LoginPages, PlayerCanLogInOnceTheLoginServerIsBack) {
  startTestServers();
  ASSERT_TRUE(appears("account"));
  stopTestServers();
  ASSERT_TRUE(runUntil(isDisconnected));
  logIn();
  ASSERT_TRUE(loginFailsSoon());
  EXPECT_EQ(shownPage(), Page::FirstLogin) << "the player must be able to try again";

  restartTestServers(kTwoRoles);
  logIn();
  EXPECT_TRUE(appears("role1")) << "after the login, the player must be able to choose one of his two roles";
}

// Tests with servers that don't reply to a login.
class UnansweredLogin : public LoginPages {
 protected:
  void SetUp() override {
    LoginPages::SetUp();
    startTestServers(kNoReplyToLogin);
  }
  // Types this account, and waits until the client gives up the login.
  static void typeAndLogInInVain(const char* account, const char* password) {
    ASSERT_TRUE(appears("account"));
    // Without a connection, the login has to connect again. So another server list arrives after the login request. It
    // must not count as a sign that the server responds to the login.
    GameNet::resetGameSocket();
    logIn(account, password);
    ASSERT_TRUE(tipAppears(tips::timedOut));
    run(0.5f);
    ASSERT_TRUE(find("account")) << "the player must be able to try again";
  }
};

TEST_F(UnansweredLogin, InputsKeepTheAccountOfANewPlayer) {
  typeAndLogInInVain("ada", "secret1");
  EXPECT_EQ(typedText("account"), "ada");
  EXPECT_EQ(typedText("password"), "secret1");
}

TEST_F(UnansweredLogin, InputsKeepTheAccountThatAKnownPlayerHasTyped) {
  remember("bob");  // makes him a known player
  ASSERT_TRUE(appears(kTypeAccountButton));
  tap(kTypeAccountButton);
  typeAndLogInInVain("ada", "secret1");
  EXPECT_EQ(typedText("account"), "ada");
  EXPECT_EQ(typedText("password"), "secret1");
}

// After a new installation, the login server sends the names of the accounts that have logged in on the device. The
// name of a generated account is also its password.
TEST_F(LoginPages, GeneratedAccountNeedsNoPasswordAfterANewInstallation) {
  startTestServers(kAccountsHaveARole);
  ASSERT_TRUE(appears(kGenerateAccountButton));
  const std::string generatedAccount = generateAccount();
  reinstallGame();
  ASSERT_TRUE(loginPageAppears());
  EXPECT_EQ(text(kAccountName), generatedAccount);
  logInWithOneTap();
  EXPECT_TRUE(runUntil(isInGame));
}

// A device that can't store passwords.
class NoStore : public SecureStore {
 public:
  std::string fetch(const std::string&) override { return ""; }
  bool store(const std::string&, const std::string&) override { return false; }
};

class DeviceThatCannotStorePasswords : public LoginPages {
 protected:
  void SetUp() override {
    LoginPages::SetUp();
    setSecureStore(std::make_unique<NoStore>());
  }
  void TearDown() override {
    LoginPages::TearDown();
    setSecureStore(nullptr);
  }
  bool typePasswordAndPlay() { return startServersAndLogIn(kAccountsHaveARole) && runUntil(isPlaying); }
};

TEST_F(DeviceThatCannotStorePasswords, PlayerTypesHisPasswordOnlyOnceWhileTheGameIsRunning) {
  ASSERT_TRUE(typePasswordAndPlay());
  root()->Logout();
  ASSERT_TRUE(loginPageAppears());
  logInWithOneTap();
  EXPECT_TRUE(runUntil(isPlaying));
}

TEST_F(DeviceThatCannotStorePasswords, PlayerMustOnlyTypeHisPasswordAfterARestartOfTheGame) {
  ASSERT_TRUE(typePasswordAndPlay());
  restartGame();
  ASSERT_TRUE(loginPageAppears());
  logInWithOneTap();
  ASSERT_TRUE(appears("password"));
  EXPECT_TRUE(wasTipShown(tips::typePassword));
  EXPECT_FALSE(wasTipShown(tips::wrongPassword)) << "the player hasn't typed a wrong password";
  EXPECT_EQ(text("account"), kAccount);
  EXPECT_TRUE(pageAcceptsTaps());
  type("password", kPassword);
  tap("login");
  EXPECT_TRUE(runUntil(isPlaying));
}

TEST_F(LoginPages, PlayerCanSoonTryAgainIfTheGameServerIsClosed) {
  startTestServers();
  ASSERT_TRUE(appears("account"));
  constexpr uint16_t kPortWithoutServer = 1;
  setPortOfGameServers(kPortWithoutServer);
  logIn();
  ASSERT_TRUE(tipAppears(tips::noGameServer));
  EXPECT_TRUE(pageAcceptsTaps(/*seconds=*/1));
}

TEST_F(LoginPages, PlayerCanLogInAfterTheLoginServerHasHungUp) {
  startTestServers(kHangUpAfterEachReply);  // the first reply is the list of game servers
  ASSERT_TRUE(appears("account"));
  ASSERT_TRUE(runUntil(isConnectionLost));
  logIn();  // connects again
  EXPECT_TRUE(appears("roleName")) << "the next page must open, where the player creates a role";
}

TEST_F(LoginPages, RoleCreationStaysOpenWhileATapRestoresALostConnection) {
  ASSERT_TRUE(startServersAndLogIn(kHangUpAtRoleCreation));
  ASSERT_TRUE(appears("roleName"));
  type("roleName", "秋水");
  ASSERT_TRUE(runUntil(isConnectionLost));
  tap(kCreateRoleButton);
  EXPECT_TRUE(wasTipShown(tips::tapAgain));
  EXPECT_TRUE(runUntil(isConnected));
  EXPECT_EQ(typedText("roleName"), "秋水");
}

TEST_F(LoginPages, RolePickerStaysOpenWhileATapRestoresALostConnection) {
  ASSERT_TRUE(startServersAndLogIn(kHangUpAtRolePicker));
  ASSERT_TRUE(appears("role1"));
  ASSERT_TRUE(runUntil(isConnectionLost));
  tap("role1");
  EXPECT_TRUE(wasTipShown(tips::tapAgain));
  EXPECT_TRUE(runUntil(isConnected));
  EXPECT_TRUE(find("role1"));
}

// A proxy cuts the connection right after the request for a new role. If the request still reaches the server, the
// server ignores it, as if it were lost.
TEST_F(LoginPages, PlayerIsAskedToTapAgainIfTheRequestForANewRoleIsLost) {
  startTestServers(kNoReplyToNewRole);
  ASSERT_TRUE(appears("account"));
  Proxy proxy;  // between the game and its server
  proxy.leadTo(g_gsServerList.front().port);
  setPortOfGameServers(proxy.port());

  logIn();
  ASSERT_TRUE(appears("roleName"));
  type("roleName", "秋水");
  ASSERT_TRUE(pageAcceptsTaps());
  tap(kCreateRoleButton);
  proxy.cutNow();
  EXPECT_TRUE(tipAppears(tips::tapAgain));
}

// After a lost connection, a tap on a role only connects again. Then the client waits for a new list of roles.
TEST_F(LoginPages, RolePickerWorksAfterANewLoginIfTheReconnectionHasTimedOut) {
  ASSERT_TRUE(startServersAndLogIn(kTwoRoles));
  ASSERT_TRUE(appears("role1"));
  restartTestServers(kNoReplyToRoleList);
  ASSERT_TRUE(runUntil(isConnectionLost));
  tap("role1");
  ASSERT_TRUE(tipAppears(tips::timedOut));
  ASSERT_TRUE(loginPageAppears());
  EXPECT_FALSE(find("role1")) << "the player must log in before he can pick a role again";

  restartTestServers(kTwoRoles);  // now the server replies again
  logInWithOneTap();
  ASSERT_TRUE(appears("role1"));
  EXPECT_TRUE(pageAcceptsTaps());
  tap("role1");
  EXPECT_TRUE(runUntil(isInGame));
}

// Restarted servers don't know the earlier logins, so the player has to log in again.
TEST_F(LoginPages, PlayerSoonGetsBackToHisTypedRoleNameIfTheServersRestart) {
  ASSERT_TRUE(startServersAndLogIn());
  ASSERT_TRUE(appears("roleName"));
  type("roleName", "秋水");
  restartTestServers();
  ASSERT_TRUE(runUntil(isDisconnected));
  tap(kCreateRoleButton);  // only connects again
  ASSERT_TRUE(loginPageAppears(kSecondsBeforeTimeout)) << "the player must not have to wait for a timeout";
  logInWithOneTap();
  ASSERT_TRUE(appears("roleName"));
  EXPECT_EQ(typedText("roleName"), "秋水");
}

// Restarted servers don't know the earlier logins, so the player has to log in again.
TEST_F(LoginPages, PlayerReturnsFromTheGameToTheLoginIfTheServersRestart) {
  ASSERT_TRUE(startServersAndLogIn(kAccountsHaveARole));
  ASSERT_TRUE(runUntil(isPlaying));
  restartTestServers();
  EXPECT_TRUE(loginPageAppears(kSecondsBeforeTimeout)) << "the player must not have to wait for a timeout";
}

// If the server doesn't reply to the request for a new role, the player has to log in again. Then the page for the role
// opens a second time.
TEST_F(LoginPages, RoleCreationShowsNothingTwiceWhenItOpensAgainAfterATimeout) {
  const auto countNodes = [] { return root()->GetGameNode(Page::RoleCreation)->children().size(); };
  ASSERT_TRUE(startServersAndLogIn(kNoReplyToNewRole));
  ASSERT_TRUE(appears("roleName"));
  const size_t nodesAtFirst = countNodes();
  type("roleName", "秋水");
  tap(kCreateRoleButton);
  ASSERT_TRUE(loginPageAppears());
  logInWithOneTap();
  ASSERT_TRUE(appears("roleName"));
  EXPECT_EQ(typedText("roleName"), "秋水");
  run(10);  // a second copy of a node could appear late
  EXPECT_EQ(countNodes(), nodesAtFirst) << "the page must have no more nodes than the first time";
}

// The servers stop while the player is in the game.
class StoppedServers : public LoginPages {
 protected:
  void SetUp() override {
    LoginPages::SetUp();
    ASSERT_TRUE(startServersAndLogIn(kAccountsHaveARole));
    ASSERT_TRUE(runUntil(isPlaying));
    stopTestServers();
    uint8_t& heartbeatsWithoutReply = Data::g_login.cWaitHeartBeatTime;
    heartbeatsWithoutReply = 3;  // ends the connection
  }
};

TEST_F(StoppedServers, PlayerReturnsToTheLoginWithoutATipForEachAttemptToReconnect) {
  ASSERT_TRUE(tipAppears(tips::connectionLost));
  EXPECT_FALSE(wasTipShown(tips::noGameServer)) << "only the first of several attempts may show this tip";
  EXPECT_TRUE(loginPageAppears());
}

TEST_F(StoppedServers, PlayerCanStillOpenAndCloseTheServerList) {
  constexpr const char *kServerListButton = "m_pBtnServer", *kConfirmServerButton = "btnSure";
  ASSERT_TRUE(loginPageAppears());
  tap(kServerListButton);
  run(0.1f);
  EXPECT_EQ(shownPage(), Page::ServerList);
  tap(kConfirmServerButton);
  EXPECT_TRUE(loginPageAppears());
}

TEST_F(StoppedServers, PlayerCanLogInOnceTheServersAreBack) {
  ASSERT_TRUE(loginPageAppears());
  restartTestServers();
  logInWithOneTap();
  EXPECT_TRUE(runUntil(isPlaying));
}

}  // namespace
}  // namespace Halvorn
