#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <limits>
#include <map>
#include <random>
#include <thread>

#include "Classes/Base/RootScene.h"
#include "Classes/Base/Tips.h"
#include "Classes/Core/Config.h"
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
#include "sdk/Platform.h"
#include "sdk/ThirdParty.h"
#include "tests/network/Server.h"
#include "tests/peer/ServedContent.h"

namespace Halvorn {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::MatchesRegex;

// A platform side with these answers, which remembers what it was asked.
class Phone : public Platform::Bridge {
 public:
  bool has(const Platform::Method& method) override { return answers.contains(method.name); }
  Platform::Value call(const Platform::Method& method, const std::vector<Platform::Value>& values) override {
    calls.push_back(method.className + " " + method.name + method.signature);
    lastValues = values;
    return answers.at(method.name);
  }

  std::map<std::string, Platform::Value> answers = {{"getAppVersion", "1.0.0"}, {"wantsDetailedLog", 1}};
  std::vector<std::string> calls;
  std::vector<Platform::Value> lastValues;
};

// The whole game from its start to its end, with a phone and servers of its own.
class Start : public testing::Test {
 protected:
  // Small, because nobody looks at it.
  static void SetUpTestSuite() {
    engine::View& view = engine::director().view();
    ASSERT_TRUE(view.isOpen() || view.open({.width = 48, .height = 80, .headless = true}));
  }

  void SetUp() override {
    engine::files::setRoots({folder_.path / "content"});
    engine::files::setWritablePath(folder_.path);
    Platform::setBridge(phone_);
    // Nobody has played here yet.
    GameNet::lastLoginInfo.clear();
    GameNet::g_bFirstLogin = true;
    GameNet::initializeLoginInfo("", "");
    for (const char* key : {Game::kUnfinishedStarts, Game::kLastUpdate, Game::kUpdateDrops}) {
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
  void stayAway(double seconds) {
    engine::setClock(100000);
    game_->pause();
    engine::setClock(100000 + seconds);
    game_->resume();
  }

  // Lets the game run until it is so. Its clock hurries, but for the time that the servers need.
  template <class Condition>
  bool until(Condition holds) {
    for (int frame = 0; frame < 10000 && !holds(); ++frame) {
      engine::director().step(game_->isWaitingForServer() ? 0.001f : 0.05f);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return holds();
  }
  bool showsPage(int id) {
    return until([=] { return Game::shownPageId() == id; });
  }
  void logIn() {
    Game::g_RootScene->doLsLogin();
    ASSERT_TRUE(showsPage(Page::Hub)) << log();
  }
  static Game::CRootScene::Status status() { return Game::g_RootScene->status(); }
  static std::string log() { return engine::files::readText(engine::files::writablePath() + "game.log").value_or(""); }

  TemporaryFolder folder_;
  std::unique_ptr<Peer> servers_ = serveContent(folder_.path, "roles=1");
  const std::shared_ptr<Phone> phone_ = std::make_shared<Phone>();
  std::unique_ptr<GameApplication> game_;
};

TEST_F(Start, HearsWhatThePlatformSideHasSaidBefore) {
  std::thread([] {
    EntryPoints::setJniClassName("com/velmont/Utils");
    EntryPoints::setVoPath("/voice");
    EntryPoints::setSavedResourceVersion(7);
  }).join();
  phone_->answers["getIMEI"] = "device-7";
  start();
  EXPECT_EQ(Config::g_iDBVersion, 7);
  EXPECT_EQ(Config::IMEI, "device-7");
  EXPECT_EQ(Config::MAC, "") << "the phone doesn't tell";
  EXPECT_THAT(phone_->calls, ElementsAre("com/velmont/Utils wantsDetailedLog()I",
                                         "com/velmont/Utils getAppVersion()Ljava/lang/String;",
                                         "com/velmont/Utils getIMEI()Ljava/lang/String;"));
  EXPECT_THAT(log(), HasSubstr("voice: start 100001 /voice\n"
                               "[I]voice: 1/69650\n"
                               "[I]analytics: start application=00000000000000000000000000000001 channel=Velmont\n"));
}

TEST_F(Start, KeepsLogAndResourcesOnExternalStorage) {
  const std::string card = folder_.path / "card/game/";
  phone_->answers["getSdcardType"] = 1;
  phone_->answers["GetGamePathInSdcard"] = card;
  start();
  EXPECT_EQ(Platform::g_RootFullPath, card + "Res/");
  EXPECT_THAT(engine::files::readText(card + "game.log").value_or(""), HasSubstr("RootFullPath {" + card));
}

TEST_F(Start, TellsTheSdksWhoPlays) {
  phone_->answers["binding"] = 0;
  start();
  ASSERT_TRUE(showsPage(Page::FirstLogin)) << log();
  logIn();
  EXPECT_THAT(std::get<std::string>(phone_->lastValues.at(0)), MatchesRegex("token=tk&uid=2_[0-9]+_[0-9]+"));
  EXPECT_THAT(log(), HasSubstr("voice: 1/69634 1={\"uid\":\""));
  EXPECT_THAT(log(), HasSubstr(" 3=127.0.0.1_" + std::to_string(servers_->gamePort()) + " 4=1\n"));
}

TEST_F(Start, LoadsTheActivitiesOfTheServer) {
  start();
  ASSERT_TRUE(showsPage(Page::FirstLogin)) << log();
  EXPECT_EQ(Data::g_BattleData.totalRounds, 3) << "the scripted battle, until the server sends another";
  const std::string table = "CLotteryActivityData::LoadFromFile(data/ActivityConfig/LotteryActivityData_1.txt)";
  EXPECT_THAT(log(), testing::Not(HasSubstr(table)));
  logIn();
  EXPECT_THAT(log(), HasSubstr(table + " successful!"));
}

TEST_F(Start, OffersANewerPackage) {
  for (const auto& [offered, isNewer] : {std::pair{"1.0.0", false}, {"0.9.9", false}, {"1.0.1", true}, {"1.0", true}}) {
    EXPECT_EQ(Game::checkNeedUpdateVersion("1.0.0", offered), isNewer) << offered;
  }

  phone_->answers["downloadPackage"] = 0;
  start();
  ASSERT_TRUE(Game::g_RootScene->parseUpdateCfg("[1.0.1][http://halvorn.example/new.apk][86.5][A new guild][-1][]"));
  EXPECT_EQ(status(), Game::CRootScene::Idle);
  EXPECT_EQ(Game::shownPageId(), Page::Update);
  const auto* size = dynamic_cast<engine::Label*>(Game::g_RootScene->find("m_pTtfFileSize"));
  ASSERT_TRUE(size);
  EXPECT_THAT(size->text(), HasSubstr("86.5"));
  dynamic_cast<engine::Button&>(*Game::g_RootScene->find("m_BtnDown")).click();
  const std::vector<Platform::Value> package = {"http://halvorn.example/new.apk", Platform::g_RootFullPath, "1.0.1"};
  EXPECT_EQ(phone_->lastValues, package);
  phone_->answers["OpenWebViewFullScreen"] = 0;
  Platform::downloadPackage("file:///etc/hostname", "", "1.0.2");
  Platform::OpenWebViewFullScreen("file:///etc/hostname");
  EXPECT_EQ(phone_->lastValues, package) << "no web page";
}

// Whatever version an update has given itself, an app package that comes after it is newer.
TEST_F(Start, ANewPackageBringsItsOwnResources) {
  start();
  end();
  const int forged = std::numeric_limits<int>::max();
  for (const char* version : {"1.0.0", "1.0.1"}) {
    engine::files::write(Platform::g_RootFullPath + "res", "Ver:" + std::to_string(forged) + "\n");
    phone_->answers["getAppVersion"] = version;
    start();
    EXPECT_EQ(Config::g_iResVersion == forged, version == std::string("1.0.0")) << version;
    end();
  }
}

// A download may keep the game from beginning in ways that nobody has thought of. Who starts it anew while the update
// check still waits for its answer loses nothing.
TEST_F(Start, AfterTwoThatHangTheThirdPlays) {
  const auto startFor = [&](float seconds) {
    start();
    for (float passed = 0; passed < seconds; passed += 0.05f) {
      engine::director().step(0.05f);
    }
  };
  startFor(2);
  engine::files::write(Platform::g_RootFullPath + "res", "Ver:7\n");
  for (const float seconds : {1.5f, 1.5f, 1.5f, 0.0f, 0.0f}) {
    end();
    startFor(seconds);
    EXPECT_EQ(Config::g_iResVersion, 7);
  }
  end();
  start();
  EXPECT_NE(Config::g_iResVersion, 7);
  EXPECT_TRUE(showsPage(Page::FirstLogin)) << log();
}

TEST_F(Start, GivesUpAnUpdateThatWasDroppedTwice) {
  const auto offer = [&](int version) {
    const auto update = folder_.path / "update";
    std::filesystem::create_directories(update);
    std::ofstream(update / "res") << "Ver:" << version << "\nnews.txt," << version << "\n";
    std::ofstream(update / "news.txt") << "news";
    servers_.reset();
    servers_ = serveContent(folder_.path, "roles=1", {"--update", update});
  };
  const auto versionOfTheNextStart = [&] {
    start();
    EXPECT_TRUE(until([] { return status() == Game::CRootScene::Login; })) << log();
    EXPECT_TRUE(until([] { return engine::settings::integer(Game::kUnfinishedStarts) == 0; }));
    const int version = Config::g_iResVersion;
    end();
    return version;
  };
  const auto hangTwice = [&] {
    for (int i = 0; i < 2; ++i) {
      start();
      end();
    }
  };
  offer(7);
  EXPECT_EQ(versionOfTheNextStart(), 7);
  for (int evening = 0; evening < 3; ++evening) {
    hangTwice();
    EXPECT_EQ(versionOfTheNextStart(), 7) << "the player may have closed the game";
    EXPECT_EQ(versionOfTheNextStart(), 7) << "it is a good one";
  }
  for (int drop = 0; drop < 2; ++drop) {
    hangTwice();
    EXPECT_EQ(versionOfTheNextStart() == 7, drop == 0);
  }
  EXPECT_NE(versionOfTheNextStart(), 7);
  offer(8);
  EXPECT_EQ(versionOfTheNextStart(), 8);
}

TEST_F(Start, WaitsForServersThatAreOff) {
  servers_.reset();
  start();
  const auto gaveUp = [] {
    return status() == Game::CRootScene::WaitForServerList && GameNet::getSocketStatus() == Net::NetTcpUnit::NS_Idle;
  };
  ASSERT_TRUE(until(gaveUp)) << log();
  servers_ = std::make_unique<Peer>(folder_.path, "roles=1");
  ASSERT_TRUE(showsPage(Page::FirstLogin)) << log();
  logIn();
}

TEST_F(Start, ComesBackFromTheBackground) {
  start();
  stayAway(600);
  ASSERT_TRUE(showsPage(Page::FirstLogin)) << "nothing of the start is skipped";
  logIn();
  for (const double seconds : {599.0, -50.0}) {
    stayAway(seconds);
    engine::director().step(0.01f);
    EXPECT_EQ(status(), Game::CRootScene::InGame) << seconds;
  }
  stayAway(600);
  engine::director().step(0.01f);
  EXPECT_EQ(status(), Game::CRootScene::Idle);
  EXPECT_TRUE(showsPage(Page::ReturningLogin));

  // The connection is lost meanwhile: a login from the start, not one more attempt to go on.
  logIn();
  game_->pause();
  servers_->end();
  while (GameNet::getSocketStatus() != Net::NetTcpUnit::NS_Idle) {
    std::this_thread::yield();
  }
  game_->resume();
  EXPECT_TRUE(showsPage(Page::ReturningLogin));
  EXPECT_FALSE(GameNet::g_bReconnectBlag);
}

TEST_F(Start, TellsWhoHasSleptThatTheAccountPlaysElsewhere) {
  start();
  ASSERT_TRUE(showsPage(Page::FirstLogin)) << log();
  logIn();
  Server other;
  GameNet::g_gsServerList[0].port = other.port();
  GameNet::connectGameServer(0);
  ASSERT_TRUE(other.welcome());
  ASSERT_TRUE(until([] { return GameNet::getSocketStatus() == Net::NetTcpUnit::NS_Running; }));
  game_->pause();
  other.send(Server::frame(2, 1, hex("13000000")));
  other.hangUp();
  while (GameNet::getSocketStatus() != Net::NetTcpUnit::NS_Idle) {
    std::this_thread::yield();
  }
  game_->resume();
  EXPECT_TRUE(wasTipShown("账号已在别处登录"));
  EXPECT_TRUE(showsPage(Page::ReturningLogin)) << log();
}

// Messages of any content, in any order.
TEST_F(Start, SurvivesWhateverAServerSays) {
  start();
  ASSERT_TRUE(showsPage(Page::FirstLogin)) << log();
  logIn();
  std::mt19937 random(12);
  for (int i = 0; i < 3000; ++i) {
    const size_t length = random() % (random() % 4 ? 64 : 2000);
    std::string packet(sizeof(Net::_SNetPacket) + length, '\0');
    std::generate(packet.begin() + sizeof(Net::_SNetPacket), packet.end(), [&] { return static_cast<char>(random()); });
    auto* head = reinterpret_cast<Net::_SNetPacket*>(packet.data());
    head->mainId = static_cast<uint8_t>(random() % 2 ? 2 : random() % 26);
    head->subId = static_cast<uint8_t>(random() % 97);
    head->bodyLength = static_cast<uint16_t>(length);
    SCOPED_TRACE(testing::Message() << i << ": " << +head->mainId << '/' << +head->subId);
    GameNet::g_GameNetManager->ProcessMsg(*head);
    if (i % 10 == 0) engine::director().step(0.05f);
  }
}

TEST_F(Start, LeavesNothingBehind) {
  start();
  ASSERT_TRUE(showsPage(Page::FirstLogin)) << log();
  logIn();
  end();
  const int living = engine::Object::livingCount();
  // More often with --gtest_repeat=10.
  for (int round = 0; round < 5; ++round) {
    start();
    ASSERT_TRUE(showsPage(Page::ReturningLogin)) << log();
    logIn();
    stayAway(600);
    ASSERT_TRUE(showsPage(Page::ReturningLogin));
    logIn();
    EntryPoints::logoutCallback();
    ASSERT_TRUE(showsPage(Page::ReturningLogin));
    end();
    ASSERT_EQ(engine::Object::livingCount(), living) << round;
    ASSERT_EQ(engine::director().textures().count(), 0u);
  }
}

TEST_F(Start, TakesThePublishersLogin) {
  start();
  struct Case {
    const char *loginData, *sign;
  };
  for (const Case& c : {Case{R"({"sign":"abc"})", "abc"}, Case{R"({ "sign" : "a,b" , "more":"x"})", "ab"},
                        Case{R"({"sign":7})", ""}, Case{"", ""}, Case{R"({"sign":"cut)", "cut"}}) {
    EntryPoints::startGame(c.loginData, "ada", "20260101");
    engine::director().step(0.01f);
    EXPECT_STREQ(GameNet::g_szServerSign, c.sign) << c.loginData;
  }
  EXPECT_STREQ(GameNet::g_szLoginAccount, "ada");
  EXPECT_STREQ(GameNet::g_szTimeStamp, "20260101");

  EntryPoints::exitApp();
  engine::director().step(0.01f);
  EXPECT_TRUE(engine::director().hasEnded());
}

TEST_F(Start, CallsThePlatformSideByNameAndTypes) {
  EXPECT_EQ(Platform::call<int32_t>("nothing"), 0);
  EXPECT_EQ(Platform::call<std::string>("nothing", 7), "");
  phone_->answers = {{"number", 7}, {"payment", 0}, {"sayHello", 0}};
  EXPECT_EQ(Platform::call<int32_t>("number"), 7);
  EXPECT_EQ(Platform::call<std::string>("number"), "") << "an answer of another kind";

  Config::JNI_CLASSNAME = "Desktop";
  phone_->calls.clear();
  ThirdParty::payment({.productId = "p1", .productName = "60元宝", .price = 6, .orderId = "o1", .roleId = "7"});
  Platform::OpenAlterDialog("退出", "?");
  EXPECT_THAT(phone_->calls,
              ElementsAre("Desktop payment(Ljava/lang/String;Ljava/lang/String;Ljava/lang/String;FLjava/lang/String;"
                          "IILjava/lang/String;Ljava/lang/String;)V",
                          "Desktop sayHello([Ljava/lang/String;)V"));
}

}  // namespace
}  // namespace Halvorn
