#include <SDL.h>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Logger.h"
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

class LoginPages : public GameTest {
 protected:
  static _SGameServerInfo server(uint16_t number, const char* name, uint32_t status = 0, bool enterable = true,
                                 bool merged = false) {
    _SGameServerInfo server{};
    std::strcpy(server.name, name);
    server.number = number;
    server.status = status;
    server.enterable = enterable;
    server.merged = merged;
    return server;
  }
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
  static void closeBox() {  // that tells the new account's name
    EXPECT_TRUE(runUntil([] { return !isWaitingForReply(); }));
    tap("mBtnBuy");
  }
  static bool hasSentSomething() { return std::exchange(Data::g_Loading, uint8_t{0}) != 0; }
};

TEST_F(LoginPages, ATypedAccountIsCheckedBeforeItIsSent) {
  struct Case {
    const char *account, *password;
    uint32_t tip;
  };
  for (const Case& c : {Case{"", "", 121}, Case{"", "secret1", 228}, Case{"ada", "", 229}, Case{"a-b", "abc", 465},
                        Case{"阿达", "secret1", 465}, Case{"ada", "a_b", 467}, Case{"ada", "secret_1", 466}}) {
    open(Page::FirstLogin);
    type("account", c.account);
    type("password", c.password);
    tap("login");
    EXPECT_TRUE(wasTipShown(c.tip)) << c.tip;
    EXPECT_FALSE(hasSentSomething());
    open(Page::ReturningLogin);
    run(6);
  }

  open(Page::FirstLogin);
  EXPECT_EQ(text("account"), GameString(917)) << "what was typed does not outlive the page";
  type("account", "Ada_7");
  type("password", "secret1");
  Data::g_Loading = 3;
  tap("register");
  EXPECT_STREQ(GameNet::g_szLoginAccount, "") << "a request is under way";
  Data::g_Loading = 0;
  tap("register");
  EXPECT_TRUE(hasSentSomething());
  EXPECT_STREQ(GameNet::g_szLoginAccount, "Ada_7");
}

TEST_F(LoginPages, OnlyNewcomersAreOfferedANewAccount) {
  open(Page::FirstLogin);
  EXPECT_TRUE(find("m_pBtnFastRegist"));
  root()->ReleaseLoginInterface();
  remember("ada", 2);
  open(Page::FirstLogin);
  EXPECT_FALSE(find("m_pBtnFastRegist"));
}

TEST_F(LoginPages, ATapNearlyAnywhereLogsInAgain) {
  g_gsServerList = {server(2, "武当山"), server(3, "峨眉山"), server(5, "", 0, true, true)};
  open(Page::ReturningLogin);
  tap(engine::Point{20, 500});
  EXPECT_TRUE(wasTipShown(464)) << "no account to log in with";
  EXPECT_FALSE(hasSentSomething());

  remember("ada", 3);
  remember("", 2);
  remember("bob", 5);
  open(Page::FirstLogin);
  open(Page::ReturningLogin);
  EXPECT_EQ(text("m_UserName"), "ada");
  tap("accounts");
  EXPECT_FALSE(find("account1"));
  tap("account2");
  EXPECT_FALSE(find("account0")) << "the list closes";
  EXPECT_EQ(text("m_UserName"), "bob");
  EXPECT_EQ(text("m_ServerName"), "5-6" + std::string(GameString(1466)));

  tap(engine::Point{20, 500});
  EXPECT_TRUE(hasSentSomething());
  EXPECT_STREQ(GameNet::g_szLoginAccount, "bob");
  EXPECT_STREQ(GameNet::g_szLoginPassword, "secret");

  tap("m_pBtnUser");
  EXPECT_EQ(shownPage(), Page::FirstLogin);
  EXPECT_FALSE(hasSentSomething());
}

TEST_F(LoginPages, ARaceIsChosenByAButtonOrASwipe) {
  open(Page::ClassChoice);
  std::vector<std::string> races;
  for (const char* button : {"mBtnXian", "mBtnRen", "mBtnYao"}) {  // as they stand
    tap(button);
    races.push_back(text("mTTFZu"));
  }
  const auto swipe = [](float way) {
    drag({240, 540}, {240 + way, 540});
    return text("mTTFZu");
  };
  EXPECT_EQ(swipe(-15), races[2]) << "that was a tap";
  EXPECT_EQ(swipe(-16), races[0]) << "on to the next one, in a circle";
  EXPECT_EQ(swipe(-16), races[1]);
  EXPECT_EQ(swipe(16), races[0]);
  EXPECT_EQ(swipe(16), races[2]);
}

TEST_F(LoginPages, AServerIsChosenFromTheList) {
  constexpr uint32_t kMaintenance = 1, kNotOpen = 2, kFull = 6, kUnknown = 4000000000;
  g_gsServerList = {server(1, "青城山", kMaintenance, false), server(2, "武当合服区"), server(3, "华山", kUnknown),
                    server(4, "昆仑山", kFull, false), server(5, "泰山", kNotOpen, false)};
  remember("ada", 3);
  GameNet::selectServer(3);
  open(Page::ServerList);
  EXPECT_EQ(text("server2"), "2区武当合区");
  ASSERT_EQ(root()->find("mLastServer")->children().size(), 1u);
  EXPECT_EQ(text("mLastServer"), "3区华山");

  tap("server1");
  EXPECT_TRUE(wasTipShown(523));
  tap("server5");
  EXPECT_TRUE(wasTipShown(524));
  tap("server4");
  EXPECT_EQ(GameNet::g_ServerIndex, 2);
  tap("server2");
  EXPECT_EQ(GameNet::g_ServerIndex, 1);

  // The list has come anew while the page was open.
  g_gsServerList.erase(g_gsServerList.begin());
  run(0.05f);
  tap("server3");
  EXPECT_EQ(GameNet::g_ServerIndex, 1);
  tap("btnSure");
  run(0.05f);
  EXPECT_EQ(text("m_ServerName"), "华山");
}

TEST_F(LoginPages, NamesAreRefusedForWhatIsInThem) {
  for (const char* name : {"", "a b", "it's", "a-b", "50%", "a\\b", "a/b", "(a)", "Sigma", "GM01", "官方小二"}) {
    EXPECT_TRUE(g_IsIncludeForbidWords(name)) << name;
  }
  for (const char* name : {"青崖", "Gmax", "a_b.c", "秋水"}) {
    EXPECT_FALSE(g_IsIncludeForbidWords(name)) << name;
  }

  struct Case {
    const char* name;
    uint32_t tip;
  };
  for (const Case& c : {Case{"", 3}, Case{"霜", 448}, Case{"一二三四五六七", 122}}) {
    EXPECT_FALSE(requireValidRoleName(c.name));
    EXPECT_TRUE(wasTipShown(c.tip)) << c.name;
  }
  EXPECT_TRUE(requireValidRoleName("一二三四五六"));
  EXPECT_TRUE(requireValidRoleName("abcd"));
}

// --- With servers ---

TEST_F(LoginPages, ANewcomerMakesAHero) {
  Logger::uninitializeLogger();
  Logger::setFolder(folder_.path.string() + "/");
  Logger::setDetailed(true);
  Logger::initializeLogger();
  startTestServers();
  ASSERT_TRUE(appears("m_pBtnFastRegist"));
  tap("m_pBtnFastRegist");
  ASSERT_TRUE(appears("mTipsInfo"));
  EXPECT_THAT(text("mTipsInfo"), testing::HasSubstr(GameNet::g_szLoginAccount));
  saveGalleryPicture("new_account.png");
  ASSERT_TRUE(appears("roleName")) << "after the showcase";
  closeBox();
  const std::string first = text("m_lbHeroName");
  tap("m_pBtnPet2");
  EXPECT_NE(text("m_lbHeroName"), first);

  type("roleName", "霜");
  tap("m_pBtnEnter");
  EXPECT_TRUE(wasTipShown(448));
  const auto isDrawn = [](int kind) {
    tap("m_BtnRandom");
    const std::string name = dynamic_cast<engine::EditBox*>(find("roleName"))->text();
    EXPECT_TRUE(requireValidRoleName(name));
    return std::ranges::any_of(tables().roleNameBaseData.rows(),
                               [&](const auto& row) { return row.kind == kind && row.text == name; });
  };
  EXPECT_TRUE(isDrawn(3)) << "of the women's names";
  tap("m_pBtnPet1");
  EXPECT_TRUE(isDrawn(2));
  tap("m_pBtnPet2");
  type("roleName", "秋水");
  tap("m_pBtnEnter");
  ASSERT_TRUE(runUntil([&] { return root()->status() == Game::CRootScene::InGame; }));
  EXPECT_EQ(GameNet::g_CreateRace, 3);

  Logger::uninitializeLogger();
  Logger::setFolder("");
  Logger::setDetailed(false);
  Logger::initializeLogger();
  const std::string log = engine::files::readText((folder_.path / "game.log").string()).value_or("");
  EXPECT_THAT(log, testing::HasSubstr("analytics"));
  EXPECT_THAT(log, testing::Not(testing::HasSubstr(GameNet::g_szLoginAccount))) << "which is the password, too";

  // The next start finds account and server.
  root()->Logout();
  ASSERT_TRUE(appears("m_UserName"));
  EXPECT_EQ(text("m_UserName"), GameNet::g_szLoginAccount);
  tap(engine::Point{20, 500});
  EXPECT_TRUE(runUntil([&] { return root()->status() == Game::CRootScene::InGame; }));
}

// A device whose keyboard covers half of the screen.
class Phone : public Platform::Bridge {
 public:
  bool has(const Platform::Method& method) override { return method.name.ends_with("Keyboard"); }
  Platform::Value call(const Platform::Method& method, const std::vector<Platform::Value>& values) override {
    calls.push_back(method.name + (values.empty() ? "" : " " + std::get<std::string>(values[0])));
    return 50;
  }
  std::vector<std::string> calls;
};

TEST_F(LoginPages, APhoneShowsItsKeyboardAndTheInputAboveIt) {
  const auto phone = std::make_shared<Phone>();
  Platform::setBridge(phone);
  open(Page::FirstLogin);
  tap("password");
  EXPECT_THAT(phone->calls, testing::ElementsAre(testing::StartsWith("openKeyboard text password")));
  EXPECT_GE(find("password")->toWorldSpace({}).y, 400);
  engine::keyboard::insertText("secret1");
  engine::keyboard::pressReturn();
  EXPECT_EQ(phone->calls.back(), "closeKeyboard");
  run(0.1f);
  EXPECT_EQ(root()->y(), 0);
  EXPECT_EQ(dynamic_cast<engine::EditBox*>(find("password"))->text(), "secret1");

  tap("account");
  engine::keyboard::insertText("Ada_7");
  saveGalleryPicture("keyboard.png");
  tap("register");  // where it is seen now
  EXPECT_TRUE(hasSentSomething());
  EXPECT_STREQ(GameNet::g_szLoginAccount, "Ada_7");
  run(0.1f);
  EXPECT_EQ(root()->y(), 0);
  Platform::setBridge(nullptr);
}

TEST_F(LoginPages, ARefusedLoginCanBeRepeated) {
  startTestServers("refuse-login");
  ASSERT_TRUE(appears("account"));
  logIn();
  EXPECT_TRUE(runUntil([] { return wasTipShown(230); }));
  EXPECT_TRUE(runUntil([] { return !isWaitingForReply(); }));
  EXPECT_EQ(shownPage(), Page::FirstLogin);
  logIn();
  EXPECT_TRUE(isWaitingForReply());
}

TEST_F(LoginPages, AFallenLoginServerDoesNotHoldThePlayerUp) {
  startTestServers("login:mute=1/6");
  ASSERT_TRUE(appears("account"));
  logIn();
  run(0.1f);
  stopTestServers();
  ASSERT_TRUE(runUntil([] { return wasTipShown(831); }, 5)) << "amid the login";
  ASSERT_TRUE(runUntil([] { return !isWaitingForReply(); }, 1));
  run(6);  // until the tip has gone

  logIn();
  ASSERT_TRUE(runUntil([] { return wasTipShown(831); }, 5)) << "before the login";
  ASSERT_TRUE(runUntil([] { return !isWaitingForReply(); }, 1));
  EXPECT_EQ(shownPage(), Page::FirstLogin);

  restartTestServers("roles=2");
  logIn();
  EXPECT_TRUE(appears("role1"));
}

TEST_F(LoginPages, WhatWasTypedOutlivesASilentServer) {
  constexpr uint32_t kTimedOut = 277;
  for (const bool isKnown : {false, true}) {  // by another account
    SCOPED_TRACE(isKnown);
    startTestServers("login:mute=1/6");
    if (isKnown) {
      GameNet::g_bFirstLogin = false;
      remember("bob", 2);
      ASSERT_TRUE(appears("m_pBtnUser"));
      tap("m_pBtnUser");
    }
    ASSERT_TRUE(appears("account"));
    // The server has hung up meanwhile, and sends its list when the login is on its way already.
    GameNet::resetGameSocket();
    logIn();
    ASSERT_TRUE(runUntil([] { return wasTipShown(kTimedOut); }));
    run(0.5f);
    ASSERT_TRUE(find("account"));
    EXPECT_EQ(dynamic_cast<engine::EditBox*>(find("account"))->text(), "ada");
    EXPECT_EQ(dynamic_cast<engine::EditBox*>(find("password"))->text(), "secret1");
    root()->ReleaseLoginInterface();
    run(6);  // until the tip has gone
  }
}

// After a new installation the server still knows who has played on this device.
TEST_F(LoginPages, AnAccountThatWasMadeUpNeedsNoPassword) {
  startTestServers("roles=1");
  ASSERT_TRUE(appears("m_pBtnFastRegist"));
  tap("m_pBtnFastRegist");
  ASSERT_TRUE(appears("mBtnBuy"));
  const std::string account = GameNet::g_szLoginAccount;
  ASSERT_TRUE(runUntil([] { return root()->status() == Game::CRootScene::InGame; }));
  closeBox();
  secureStore().store(account, "");
  GameNet::lastLoginInfo.clear();
  root()->Logout();
  GameNet::LoadLoginServerInfo();
  ASSERT_TRUE(appears("m_UserName"));
  EXPECT_EQ(text("m_UserName"), account);
  tap(engine::Point{20, 500});
  EXPECT_TRUE(runUntil([] { return root()->status() == Game::CRootScene::InGame; }));
}

// A phone that keeps no secrets.
class NoStore : public SecureStore {
 public:
  std::string fetch(const std::string&) override { return ""; }
  bool store(const std::string&, const std::string&) override { return false; }
};

TEST_F(LoginPages, WhoHasTypedHisPasswordIsAskedForItAgain) {
  setSecureStore(std::make_unique<NoStore>());
  startTestServers("roles=1");
  const auto isPlaying = [] { return root()->status() == Game::CRootScene::InGame && !isWaitingForReply(); };
  ASSERT_TRUE(appears("account"));
  logIn();
  ASSERT_TRUE(runUntil(isPlaying));
  root()->Logout();
  ASSERT_TRUE(appears("m_UserName"));
  tap(engine::Point{20, 500});
  EXPECT_TRUE(runUntil(isPlaying)) << "he has just typed it";

  GameNet::lastLoginInfo.clear();  // as a new start does
  root()->Logout();
  GameNet::LoadLoginServerInfo();
  ASSERT_TRUE(appears("m_UserName"));
  tap(engine::Point{20, 500});
  ASSERT_TRUE(appears("account"));
  EXPECT_TRUE(wasTipShown(229));
  EXPECT_FALSE(wasTipShown(230)) << "he has typed no wrong one";
  EXPECT_EQ(text("account"), "ada");
  EXPECT_TRUE(runUntil([] { return !isWaitingForReply(); }));
  type("password", "secret1");
  tap("login");
  EXPECT_TRUE(runUntil(isPlaying));
  setSecureStore(nullptr);
}

TEST_F(LoginPages, AClosedGameServerDoesNotHoldThePlayerUp) {
  startTestServers();
  ASSERT_TRUE(appears("account"));
  for (_SGameServerInfo& server : g_gsServerList) {
    server.port = 1;
  }
  logIn();
  ASSERT_TRUE(runUntil([] { return wasTipShown(528); }));
  EXPECT_TRUE(runUntil([] { return !isWaitingForReply(); }, 1));
}

// The servers hang up as soon as the player has a page before them.
TEST_F(LoginPages, ALostConnectionIsMadeAgainWhereThePlayerStands) {
  const auto isLost = [] { return GameNet::getSocketStatus() == Net::NetTcpUnit::NS_Idle && !isWaitingForReply(); };
  const auto isBack = [] { return GameNet::getSocketStatus() == Net::NetTcpUnit::NS_Running; };
  startTestServers("login:close=1,game:close=2");
  ASSERT_TRUE(appears("account"));
  ASSERT_TRUE(runUntil(isLost));
  logIn();
  ASSERT_TRUE(appears("roleName"));
  type("roleName", "秋水");
  ASSERT_TRUE(runUntil(isLost));
  tap("m_pBtnEnter");
  EXPECT_TRUE(wasTipShown(2204)) << "one more tap is enough";
  EXPECT_TRUE(runUntil(isBack));
  EXPECT_EQ(dynamic_cast<engine::EditBox*>(find("roleName"))->text(), "秋水");

  root()->Logout();
  restartTestServers("game:close=1,roles=2");
  ASSERT_TRUE(appears("m_UserName"));
  tap(engine::Point{20, 500});
  ASSERT_TRUE(appears("role1"));
  ASSERT_TRUE(runUntil(isLost));
  tap("role1");
  EXPECT_TRUE(wasTipShown(2204));
  EXPECT_TRUE(runUntil(isBack));
  EXPECT_TRUE(find("role1"));
}

TEST_F(LoginPages, WhoseHeroIsLostWithTheLineIsAskedToTapAgain) {
  startTestServers("game:mute=2/4");
  ASSERT_TRUE(appears("account"));
  Proxy line;
  line.leadTo(g_gsServerList.front().port);
  for (_SGameServerInfo& server : g_gsServerList) {
    server.port = line.port();
  }
  logIn();
  ASSERT_TRUE(appears("roleName"));
  type("roleName", "秋水");
  EXPECT_TRUE(runUntil([] { return !isWaitingForReply(); }));
  tap("m_pBtnEnter");
  line.cutAfter(0);
  EXPECT_TRUE(runUntil([] { return wasTipShown(2204); }));
}

TEST_F(LoginPages, TheListOfRolesEndsWithItsLogin) {
  startTestServers("roles=2");
  ASSERT_TRUE(appears("account"));
  logIn();
  ASSERT_TRUE(appears("role1"));
  restartTestServers("game:mute=2/72,roles=2");
  ASSERT_TRUE(runUntil([] { return GameNet::getSocketStatus() == Net::NetTcpUnit::NS_Idle && !isWaitingForReply(); }));
  tap("role1");
  ASSERT_TRUE(runUntil([] { return wasTipShown(277); }));
  ASSERT_TRUE(appears("m_UserName"));
  EXPECT_FALSE(find("role1"));
  restartTestServers("roles=2");
  ASSERT_TRUE(runUntil([] { return !isWaitingForReply(); }));
  tap(engine::Point{20, 500});
  ASSERT_TRUE(appears("role1"));
  EXPECT_TRUE(runUntil([] { return !isWaitingForReply(); }));
  tap("role1");
  EXPECT_TRUE(runUntil([] { return root()->status() == Game::CRootScene::InGame; }));
}

// It knows nobody who had logged in before.
TEST_F(LoginPages, ARestartedServerLeadsBackToTheLoginAtOnce) {
  const auto isAtLogin = [] { return find("m_UserName") != nullptr; };
  const auto isLost = [] { return GameNet::getSocketStatus() == Net::NetTcpUnit::NS_Idle; };
  startTestServers();
  ASSERT_TRUE(appears("account"));
  logIn();
  ASSERT_TRUE(appears("roleName"));
  type("roleName", "秋水");
  restartTestServers();
  ASSERT_TRUE(runUntil(isLost));
  tap("m_pBtnEnter");
  ASSERT_TRUE(runUntil(isAtLogin, 10)) << "from the creation of a role";

  run(0.1f);  // the wait for the former answer ends with the next frame
  tap(engine::Point{20, 500});
  ASSERT_TRUE(appears("roleName"));
  EXPECT_EQ(dynamic_cast<engine::EditBox*>(find("roleName"))->text(), "秋水");

  restartTestServers("roles=1");
  ASSERT_TRUE(runUntil(isLost));
  tap("m_pBtnEnter");
  ASSERT_TRUE(runUntil(isAtLogin, 10));
  run(0.1f);
  tap(engine::Point{20, 500});
  ASSERT_TRUE(runUntil([] { return root()->status() == Game::CRootScene::InGame && !isWaitingForReply(); }, 100));
  restartTestServers();
  EXPECT_TRUE(runUntil(isAtLogin, 10)) << "from the game";
}

TEST_F(LoginPages, ASilentServerCostsNoNameAndShowsTheHeroesOnce) {
  const auto parts = [] { return root()->GetGameNode(Page::RoleCreation)->children().size(); };
  startTestServers("game:mute=2/4");
  ASSERT_TRUE(appears("account"));
  logIn();
  ASSERT_TRUE(appears("roleName"));
  const size_t before = parts();
  type("roleName", "秋水");
  tap("m_pBtnEnter");
  ASSERT_TRUE(appears("m_UserName"));
  run(0.1f);
  tap(engine::Point{20, 500});
  ASSERT_TRUE(appears("roleName"));
  EXPECT_EQ(dynamic_cast<engine::EditBox*>(find("roleName"))->text(), "秋水");
  run(10);  // another showcase would be over
  EXPECT_EQ(parts(), before);
}

TEST_F(LoginPages, WhoLosesTheGameServerForGoodLogsInAgain) {
  const auto isInGame = [] { return root()->status() == Game::CRootScene::InGame && !isWaitingForReply(); };
  startTestServers("roles=1");
  ASSERT_TRUE(appears("account"));
  logIn();
  ASSERT_TRUE(runUntil(isInGame));
  stopTestServers();
  Data::g_login.cWaitHeartBeatTime = 3;  // beats without an answer
  ASSERT_TRUE(runUntil([] { return wasTipShown(391); }));
  EXPECT_FALSE(wasTipShown(528)) << "only the first attempt tells that it has failed";
  ASSERT_TRUE(appears("m_UserName"));

  // The list of servers can still be read.
  tap("m_pBtnServer");
  run(0.1f);
  tap("btnSure");
  ASSERT_TRUE(appears("m_UserName"));
  restartTestServers();
  tap(engine::Point{20, 500});
  EXPECT_TRUE(runUntil(isInGame));
}

}  // namespace
}  // namespace Halvorn
