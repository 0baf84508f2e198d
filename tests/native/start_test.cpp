#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <limits>
#include <map>
#include <random>
#include <thread>

#include "Classes/Base/RootScene.h"
#include "Classes/Base/Tips.h"
#include "Classes/Core/Config.h"
#include "Classes/Core/Format.h"
#include "Classes/GameLogic/BattleRecord.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/NetWork/GameNetManager.h"
#include "app/EntryPoints.h"
#include "app/Game.h"
#include "engine/Button.h"
#include "engine/Device.h"
#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Label.h"
#include "engine/Settings.h"
#include "peer/Bytes.h"
#include "sdk/Platform.h"
#include "sdk/ThirdParty.h"
#include "tests/network/Server.h"
#include "tests/peer/Messages.h"
#include "tests/peer/ServedContent.h"

namespace Halvorn {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::MatchesRegex;

// Beginnings of log lines. They contain the type and the number of a command. Without a voice SDK, the game logs its
// commands to the voice service.
constexpr const char *kVoiceLogin = "voice: 1/69634 ", *kVoiceDeviceInfo = "voice: 1/69650\n";

// Simulates the platform side: the part of the app outside the game, which knows the device and the shops. It has the
// methods in `results`, and records the calls of the game.
class Phone : public Platform::Bridge {
 public:
  bool has(const Platform::Method& method) override { return results.contains(method.name); }
  Platform::Value call(const Platform::Method& method, const std::vector<Platform::Value>& values) override {
    calls.push_back(method.className + " " + method.name + method.signature);
    lastArguments = values;
    return results.at(method.name);
  }
  void addMethodWithoutResult(const char* name) { results[name] = 0; }

  std::map<std::string, Platform::Value> results = {{"getAppVersion", "1.0.0"}, {"wantsDetailedLog", 1}};
  std::vector<std::string> calls;
  std::vector<Platform::Value> lastArguments;
};

// Tests that start and end the whole game. Each test has its own test servers.
class StartTest : public testing::Test {
 protected:
  // The view is small, so that drawing is fast.
  static void SetUpTestSuite() {
    engine::View& view = engine::director().view();
    ASSERT_TRUE(view.isOpen() || view.open({.width = 48, .height = 80, .headless = true}));
  }

  void SetUp() override {
    engine::files::setRoots({folder_.path / "content"});
    engine::files::setWritablePath(folder_.path);
    Platform::setBridge(phone_);
    // The next start is the first one on this device.
    GameNet::lastLoginInfo.clear();
    GameNet::g_bFirstLogin = true;
    GameNet::initializeLoginInfo("", "");
    for (const char* key : {Game::kUnfinishedStarts, Game::kLastUpdate, Game::kUpdateDeletions}) {
      engine::settings::set(key, 0);
    }
  }
  void TearDown() override {
    if (game_) end();
    Platform::setBridge(nullptr);
    engine::releaseClock();
  }

  void start() {
    game_ = std::make_unique<GameApplication>();
    ASSERT_TRUE(game_->start());
  }
  void end() {
    game_.reset();
    engine::director().reset();
  }
  // Seconds in the background after which a session ends.
  static constexpr double kBackgroundLimit = 600;
  // Lets the app be in the background for this time. A negative time means that the clock was set back.
  void spendInBackground(double seconds) {
    constexpr double kStart = 100000;
    engine::setClock(kStart);
    game_->pause();
    engine::setClock(kStart + seconds);
    game_->resume();
  }

  // Runs the game until the condition is true. Returns false if that takes too long. The game's time passes faster than
  // real time, but not while the game waits for a server.
  template <class Condition>
  bool until(Condition condition) {
    for (int frame = 0; frame < 10000 && !condition(); ++frame) {
      const float seconds = game_->isWaitingForServer() ? 0.001f : 0.05f;
      engine::director().step(seconds);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return condition();
  }
  // Runs the game until this page is shown. Returns false if that takes too long.
  bool showsPage(int id) {
    return until([=] { return Game::shownPageId() == id; });
  }
  // Logs in from a login page, and waits for the hub.
  void logIn() {
    Game::g_RootScene->doLsLogin();
    ASSERT_TRUE(showsPage(Page::Hub)) << log();
  }
  static bool isDisconnected() { return GameNet::getSocketStatus() == Net::NetTcpUnit::NS_Idle; }
  // Waits until the connection ends. The game doesn't run meanwhile, as in the background.
  static void waitForDisconnection() {
    while (!isDisconnected()) {
      std::this_thread::yield();
    }
  }
  static Game::CRootScene::Status status() { return Game::g_RootScene->status(); }
  static std::string log() { return engine::files::readText(engine::files::writablePath() + "game.log").value_or(""); }

  TemporaryFolder folder_;
  std::unique_ptr<Peer> servers_ = serveContent(folder_.path, "roles=1");
  const std::shared_ptr<Phone> phone_ = std::make_shared<Phone>();
  std::unique_ptr<GameApplication> game_;
};

TEST_F(StartTest, SettingsThatThePlatformSideSendsBeforeTheStartAreUsed) {
  std::thread([] {
    EntryPoints::setJniClassName("com/velmont/Utils");
    EntryPoints::setVoPath("/voice");
    EntryPoints::setSavedResourceVersion(7);
  }).join();
  phone_->results["getIMEI"] = "device-7";
  start();
  EXPECT_EQ(Config::g_iDBVersion, 7);
  EXPECT_EQ(Config::IMEI, "device-7");
  EXPECT_EQ(Config::MAC, "") << "this platform side has no method for the MAC address";
  EXPECT_THAT(phone_->calls, ElementsAre("com/velmont/Utils wantsDetailedLog()I",
                                         "com/velmont/Utils getAppVersion()Ljava/lang/String;",
                                         "com/velmont/Utils getIMEI()Ljava/lang/String;"));

  // The log shows what the voice service and the analytics service receive.
  EXPECT_THAT(log(), HasSubstr(std::string("voice: start 100001 /voice\n[I]") + kVoiceDeviceInfo +
                               "[I]analytics: start application=00000000000000000000000000000001 channel=Velmont\n"));
}

TEST_F(StartTest, LogAndResourcesAreKeptOnExternalStorage) {
  const std::string card = folder_.path / "card/game/";
  constexpr int kHasExternalFolder = 1;
  phone_->results["getSdcardType"] = kHasExternalFolder;
  phone_->results["GetGamePathInSdcard"] = card;
  start();
  EXPECT_EQ(Platform::g_RootFullPath, card + "Res/");
  EXPECT_THAT(engine::files::readText(card + "game.log").value_or(""), HasSubstr("RootFullPath {" + card));
}

TEST_F(StartTest, ThePublisherAndTheVoiceServiceReceiveThePlayersIds) {
  phone_->addMethodWithoutResult("binding");  // sends the ids to the publisher
  start();
  ASSERT_TRUE(showsPage(Page::FirstLogin)) << log();
  logIn();
  EXPECT_THAT(std::get<std::string>(phone_->lastArguments.at(0)), MatchesRegex("token=tk&uid=2_[0-9]+_[0-9]+"))
      << "the last two numbers are the ids of the server and the role";

  // The log shows each parameter of the voice login as "tag=value".
  const std::string channel = "127.0.0.1_" + std::to_string(servers_->gamePort());
  EXPECT_THAT(log(), HasSubstr(std::string(kVoiceLogin) + "1={\"uid\":\""));
  EXPECT_THAT(log(), HasSubstr(" 3=" + channel + " 4=1\n"));
}

TEST_F(StartTest, TheScriptedBattleIsLoadedBeforeTheLogin) {
  start();
  ASSERT_TRUE(showsPage(Page::FirstLogin)) << log();
  EXPECT_EQ(Data::g_BattleData.totalRounds, 3);
}

TEST_F(StartTest, TheLoginLoadsTheEventsOfTheServer) {
  const std::string tableOfEvents = "CLotteryActivityData::LoadFromFile(data/ActivityConfig/LotteryActivityData_1.txt)";
  start();
  ASSERT_TRUE(showsPage(Page::FirstLogin)) << log();
  EXPECT_THAT(log(), testing::Not(HasSubstr(tableOfEvents)));
  logIn();
  EXPECT_THAT(log(), HasSubstr(tableOfEvents + " successful!"));
}

TEST_F(StartTest, AnOlderVersionOfTheAppIsNoUpdate) {
  constexpr const char* kInstalled = "1.0.0";
  for (const char* notNewer : {kInstalled, "0.9.9"}) {
    EXPECT_FALSE(Game::checkNeedUpdateVersion(kInstalled, notNewer)) << notNewer;
  }
  for (const char* newer : {"1.0.1", "1.0"}) {  // a version with fewer parts counts as newer
    EXPECT_TRUE(Game::checkNeedUpdateVersion(kInstalled, newer)) << newer;
  }
}

TEST_F(StartTest, ThePlayerCanDownloadANewerVersionOfTheApp) {
  phone_->addMethodWithoutResult("downloadPackage");
  start();
  // Version, address, size and description of the app package, then version and address of the resources.
  ASSERT_TRUE(Game::g_RootScene->parseUpdateCfg("[1.0.1][http://halvorn.example/new.apk][86.5][A new guild][-1][]"));
  EXPECT_EQ(status(), Game::CRootScene::Idle);
  EXPECT_EQ(Game::shownPageId(), Page::Update);
  const auto* size = dynamic_cast<engine::Label*>(Game::g_RootScene->find("m_pTtfFileSize"));
  ASSERT_TRUE(size);
  EXPECT_THAT(size->text(), HasSubstr("86.5"));
  dynamic_cast<engine::Button&>(*Game::g_RootScene->find("m_BtnDown")).click();
  const std::vector<Platform::Value> download = {"http://halvorn.example/new.apk", Platform::g_RootFullPath, "1.0.1"};
  EXPECT_EQ(phone_->lastArguments, download);
}

TEST_F(StartTest, OnlyWebAddressesReachThePlatformSide) {
  phone_->addMethodWithoutResult("downloadPackage");
  phone_->addMethodWithoutResult("OpenWebViewFullScreen");
  start();
  phone_->calls.clear();
  Platform::downloadPackage("file:///etc/hostname", "", "1.0.2");
  Platform::OpenWebViewFullScreen("file:///etc/hostname");
  EXPECT_THAT(phone_->calls, testing::IsEmpty()) << "these are addresses of files";
}

// --- Updates of the resources ---

// A new app package replaces all updates of the resources, whatever version number they have.
TEST_F(StartTest, ANewPackageReplacesDownloadedResources) {
  start();
  end();
  constexpr int kHighestVersion = std::numeric_limits<int>::max();

  // The package of the first start has the version 1.0.0.
  for (const auto& [packageVersion, keepsResources] : {std::pair{"1.0.0", true}, {"1.0.1", false}}) {
    engine::files::write(Platform::g_RootFullPath + "res", "Ver:" + std::to_string(kHighestVersion) + "\n");
    phone_->results["getAppVersion"] = packageVersion;
    start();
    const bool hasKeptResources = Config::g_iResVersion == kHighestVersion;
    EXPECT_EQ(hasKeptResources, keepsResources) << "package " << packageVersion;
    end();
  }
}

// Damaged resources can keep the game from starting. So the game deletes them after two starts that ended before the
// update check. A start counts as successful if this check had time to begin, even if the server hasn't replied.
TEST_F(StartTest, DownloadedResourcesAreDeletedAfterTwoFailedStarts) {
  constexpr float kSuccessful = 1.5f, kFailed = 0;  // seconds until the end of the game
  constexpr int kDownloadedVersion = 7;
  const auto startFor = [&](float seconds) {
    start();
    for (float passed = 0; passed < seconds; passed += 0.05f) {
      engine::director().step(0.05f);
    }
  };
  startFor(2);
  engine::files::write(Platform::g_RootFullPath + "res", formatText("Ver:%d\n", kDownloadedVersion));
  for (const float seconds : {kSuccessful, kSuccessful, kSuccessful, kFailed, kFailed}) {
    end();
    startFor(seconds);
    EXPECT_EQ(Config::g_iResVersion, kDownloadedVersion);
  }
  end();
  start();
  EXPECT_NE(Config::g_iResVersion, kDownloadedVersion) << "the last two starts have failed";
  EXPECT_TRUE(showsPage(Page::FirstLogin)) << log();
}

TEST_F(StartTest, AnUpdateThatWasDeletedTwiceIsNotDownloadedAgain) {
  const auto offerVersion = [&](int version) {
    const std::string number = std::to_string(version);
    folder_.write("update/res", "Ver:" + number + "\nnews.txt," + number + "\n");
    folder_.write("update/news.txt", "news");
    servers_.reset();
    servers_ = serveContent(folder_.path, "roles=1", {"--update", folder_.path / "update"});
  };
  // Starts the game, lets it update itself, and returns the version of its resources.
  const auto startAndUpdate = [&] {
    start();
    EXPECT_TRUE(until([] { return status() == Game::CRootScene::Login; })) << log();
    EXPECT_TRUE(until([] { return engine::settings::integer(Game::kUnfinishedStarts) == 0; }));
    const int version = Config::g_iResVersion;
    end();
    return version;
  };
  const auto failTwice = [&] {
    for (int i = 0; i < 2; ++i) {
      start();
      end();
    }
  };

  offerVersion(7);
  EXPECT_EQ(startAndUpdate(), 7);
  for (int i = 0; i < 3; ++i) {
    failTwice();
    EXPECT_EQ(startAndUpdate(), 7)
        << "perhaps the player has just closed the game twice, so the update must be downloaded again";
    EXPECT_EQ(startAndUpdate(), 7) << "this start succeeds, which shows that the update isn't damaged";
  }
  failTwice();
  EXPECT_EQ(startAndUpdate(), 7) << "the update was deleted only once since the game last started with it";
  failTwice();
  EXPECT_NE(startAndUpdate(), 7) << "the update was deleted twice, and the game hasn't started with it in between";
  EXPECT_NE(startAndUpdate(), 7);
  offerVersion(8);
  EXPECT_EQ(startAndUpdate(), 8) << "the next update must get a new chance";
}

// --- Servers and connections ---

TEST_F(StartTest, TheGameWaitsUntilTheServersAreThere) {
  servers_.reset();
  start();
  const auto hasFailedToConnect = [] { return status() == Game::CRootScene::WaitForServerList && isDisconnected(); };
  ASSERT_TRUE(until(hasFailedToConnect)) << log();
  servers_ = std::make_unique<Peer>(folder_.path, "roles=1");
  ASSERT_TRUE(showsPage(Page::FirstLogin)) << log();
  logIn();
}

TEST_F(StartTest, TenMinutesInTheBackgroundEndTheSession) {
  start();
  spendInBackground(kBackgroundLimit);
  ASSERT_TRUE(showsPage(Page::FirstLogin)) << "there is no session yet, so the start must just continue";

  logIn();
  constexpr double kClockSetBack = -50;
  for (const double seconds : {kBackgroundLimit - 1, kClockSetBack}) {
    spendInBackground(seconds);
    engine::director().step(0.01f);
    EXPECT_EQ(status(), Game::CRootScene::InGame) << "after " << seconds << " seconds";
  }

  spendInBackground(kBackgroundLimit);
  engine::director().step(0.01f);
  EXPECT_EQ(status(), Game::CRootScene::Idle);
  EXPECT_TRUE(showsPage(Page::ReturningLogin));
}

TEST_F(StartTest, ALostConnectionInTheBackgroundEndsTheSession) {
  start();
  ASSERT_TRUE(showsPage(Page::FirstLogin)) << log();
  logIn();
  game_->pause();
  servers_->end();
  waitForDisconnection();
  game_->resume();
  EXPECT_TRUE(showsPage(Page::ReturningLogin));
  EXPECT_FALSE(GameNet::isReconnecting()) << "the player logs in again, so the client needn't reconnect";
}

// Somebody else logs in to the account while the app is in the background.
TEST_F(StartTest, ReturningPlayersSeeThatTheirAccountIsUsedElsewhere) {
  start();
  ASSERT_TRUE(showsPage(Page::FirstLogin)) << log();
  logIn();

  // Connects the game to a server whose messages the test sends itself.
  Server server;
  GameNet::g_gsServerList[0].port = server.port();
  GameNet::connectGameServer(0);
  ASSERT_TRUE(server.welcome());
  ASSERT_TRUE(until([] { return GameNet::getSocketStatus() == Net::NetTcpUnit::NS_Running; }));

  game_->pause();
  constexpr int32_t kUsedElsewhere = 19;  // reason of the refusal
  const auto [mainId, subId] = message::Refused;
  server.send(Server::frame(mainId, subId, peer::Body().i32(kUsedElsewhere).bytes()));
  server.hangUp();
  waitForDisconnection();
  game_->resume();
  EXPECT_TRUE(wasTipShown("账号已在别处登录"));
  EXPECT_TRUE(showsPage(Page::ReturningLogin)) << log();
}

TEST_F(StartTest, RandomMessagesFromTheServerCauseNoCrash) {
  start();
  ASSERT_TRUE(showsPage(Page::FirstLogin)) << log();
  logIn();
  constexpr uint32_t kMainIds = 26, kSubIds = 97;  // higher than all existing ids
  std::mt19937 random(12);
  for (int i = 0; i < 3000; ++i) {
    const size_t anyLength = random();
    const bool isShort = random() % 4 != 0;
    std::string body(anyLength % (isShort ? 64 : 2000), '\0');
    std::ranges::generate(body, [&] { return static_cast<char>(random()); });

    Net::_SNetPacket header{};
    const bool hasFrequentMainId = random() % 2 != 0;  // the main id 2 has the most sub ids
    header.mainId = static_cast<uint8_t>(hasFrequentMainId ? 2 : random() % kMainIds);
    header.subId = static_cast<uint8_t>(random() % kSubIds);
    header.bodyLength = static_cast<uint16_t>(body.size());
    SCOPED_TRACE(formatText("message %d: %d/%d", i, header.mainId, header.subId));
    std::string packet = std::string(peer::bytesOf(header)) + body;
    GameNet::g_GameNetManager->ProcessMsg(*reinterpret_cast<Net::_SNetPacket*>(packet.data()));
    if (i % 10 == 0) engine::director().step(0.05f);
  }
}

// --- The end of the game, and the platform side ---

// To repeat this test more often, use --gtest_repeat=10.
TEST_F(StartTest, AllObjectsAreDeletedAtTheEndOfTheGame) {
  start();
  ASSERT_TRUE(showsPage(Page::FirstLogin)) << log();
  logIn();
  end();
  const int objectsAfterFirstRun = engine::Object::livingCount();
  for (int round = 0; round < 5; ++round) {
    start();
    ASSERT_TRUE(showsPage(Page::ReturningLogin)) << log();
    logIn();
    spendInBackground(kBackgroundLimit);
    ASSERT_TRUE(showsPage(Page::ReturningLogin));
    logIn();
    EntryPoints::logoutCallback();
    ASSERT_TRUE(showsPage(Page::ReturningLogin));

    end();
    ASSERT_EQ(engine::Object::livingCount(), objectsAfterFirstRun) << "round " << round;
    ASSERT_EQ(engine::director().textures().count(), 0u) << "round " << round;
  }
}

TEST_F(StartTest, TheLoginUsesTheDataOfThePublisher) {
  start();
  struct Case {
    const char* loginData;
    const char* signature;  // first text value of the login data, without commas
  };
  for (const Case& each : {
           Case{R"({"sign":"abc"})", "abc"},
           {R"({ "sign" : "a,b" , "more":"x"})", "ab"},
           {R"({"sign":7})", ""},
           {R"({"sign":"cut)", "cut"},
           {"", ""},
       }) {
    EntryPoints::startGame(each.loginData, "ada", "20260101");
    engine::director().step(0.01f);
    EXPECT_STREQ(GameNet::g_szServerSign, each.signature) << each.loginData;
  }
  EXPECT_STREQ(GameNet::g_szLoginAccount, "ada");
  EXPECT_STREQ(GameNet::g_szTimeStamp, "20260101");
}

TEST_F(StartTest, ThePlatformSideCanEndTheGame) {
  start();
  EntryPoints::exitApp();
  engine::director().step(0.01f);
  EXPECT_TRUE(engine::director().hasEnded());
}

TEST_F(StartTest, MissingPlatformMethodsAndWrongTypesGiveEmptyResults) {
  phone_->results = {{"number", 7}};
  EXPECT_EQ(Platform::call<int32_t>("number"), 7);
  EXPECT_EQ(Platform::call<std::string>("number"), "") << "the result isn't a text";
  EXPECT_EQ(Platform::call<int32_t>("missingMethod"), 0);
  EXPECT_EQ(Platform::call<std::string>("missingMethod", 7), "") << "an argument must make no difference";
}

// Each call names the Java class, the method, and the types of its parameters and its result.
TEST_F(StartTest, PlatformMethodsAreCalledByNameAndTypes) {
  phone_->addMethodWithoutResult("payment");
  phone_->addMethodWithoutResult("sayHello");
  Config::JNI_CLASSNAME = "Desktop";
  ThirdParty::payment({.productId = "p1", .productName = "60元宝", .price = 6, .orderId = "o1", .roleId = "7"});
  Platform::OpenAlterDialog("退出", "?");
  EXPECT_THAT(phone_->calls,
              ElementsAre("Desktop payment(Ljava/lang/String;Ljava/lang/String;Ljava/lang/String;FLjava/lang/String;"
                          "IILjava/lang/String;Ljava/lang/String;)V",
                          "Desktop sayHello([Ljava/lang/String;)V"));
}

}  // namespace
}  // namespace Halvorn
