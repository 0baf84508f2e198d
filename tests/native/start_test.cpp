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
#include "Classes/GameLogic/Player.h"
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

// Beginnings of log lines. They contain the type and the number of a command. Without a voice SDK, the game logs its
// commands to the voice service.
constexpr const char *kVoiceLogin = "voice: 1/69634 ", *kDeviceInfo = "voice: 1/69650\n";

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
  void startAndLogIn() {
    start();
    ASSERT_TRUE(showsPage(Page::FirstLogin)) << log();
    logIn();
  }
  static constexpr double kTenMinutes = 600;  // time in the background after which a session ends
  // Lets the app be in the background for this time. A negative time means that the clock was set back.
  void spendInBackground(double seconds) {
    constexpr double kStart = 100000;
    engine::setClock(kStart);
    game_->pause();
    engine::setClock(kStart + seconds);
    game_->resume();
  }
  // Does the same, and returns whether the session ends.
  bool endsSessionInBackground(double secondsInBackground) {
    spendInBackground(secondsInBackground);
    engine::director().step(0.01f);
    return status() == Game::CRootScene::Idle;
  }

  // Stops the clock, so that time passes only in the background.
  static void stopClock() { engine::setClock(100600); }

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
  static std::string textOf(const char* label) {
    return dynamic_cast<engine::Label&>(*Game::g_RootScene->find(label)).text();
  }
  static void click(const char* button) { dynamic_cast<engine::Button&>(*Game::g_RootScene->find(button)).click(); }
  void startServers() { servers_ = std::make_unique<Peer>(folder_.path, kEachAccountHasARole); }
  static bool isDisconnected() { return GameNet::getSocketStatus() == Net::NetTcpUnit::NS_Idle; }
  // Connects the game to a server whose messages the test sends itself.
  void connectTo(Server& server) {
    GameNet::g_gsServerList[0].port = server.port();
    GameNet::connectGameServer(0);
    ASSERT_TRUE(server.welcome());
    ASSERT_TRUE(until([] { return GameNet::getSocketStatus() == Net::NetTcpUnit::NS_Running; }));
  }
  static void sendRefusal(Server& server, int32_t reason) {
    const auto [mainId, subId] = message::Refused;
    server.send(Server::frame(mainId, subId, peer::Body().i32(reason).bytes()));
  }
  // Handles a message with random ids and a random body, as if the server had sent it.
  static void processRandomMessage(std::mt19937& random) {
    constexpr uint32_t kMainIds = 26, kSubIds = 97;  // higher than all existing ids
    const size_t anyLength = random();
    const bool isShort = random() % 4 != 0;
    std::string body(anyLength % (isShort ? 64 : 2000), '\0');
    std::ranges::generate(body, [&] { return static_cast<char>(random()); });

    Net::_SNetPacket header{};
    const bool hasFrequentMainId = random() % 2 != 0;  // the main id 2 has the most sub ids
    header.mainId = static_cast<uint8_t>(hasFrequentMainId ? 2 : random() % kMainIds);
    header.subId = static_cast<uint8_t>(random() % kSubIds);
    header.bodyLength = static_cast<uint16_t>(body.size());
    SCOPED_TRACE(formatText("message %d/%d", header.mainId, header.subId));
    std::string packet = std::string(peer::bytesOf(header)) + body;
    GameNet::g_GameNetManager->ProcessMsg(*reinterpret_cast<Net::_SNetPacket*>(packet.data()));
  }
  // Waits until the connection ends. The game doesn't run meanwhile, as in the background.
  static void waitForDisconnection() {
    while (!isDisconnected()) {
      std::this_thread::yield();
    }
  }
  static Game::CRootScene::Status status() { return Game::g_RootScene->status(); }
  // Returns the line of the log with the player's login to the voice service.
  static std::string voiceLogin() {
    const std::string text = log();
    const size_t begin = std::min(text.find(kVoiceLogin), text.size());
    return text.substr(begin, text.find('\n', begin) - begin);
  }
  // Matches this login if it connects the player with the channel. The meaning of the last field is unknown.
  static auto connects(uint32_t roleId, const std::string& channel) {
    return testing::AllOf(HasSubstr(formatText(" 1={\"uid\":\"%d\"", roleId)),
                          testing::EndsWith(" 3=" + channel + " 4=1"));
  }
  static std::string log() { return engine::files::readText(engine::files::writablePath() + "game.log").value_or(""); }

  static constexpr const char* kEachAccountHasARole = "roles=1";

  TemporaryFolder folder_;
  std::unique_ptr<Peer> servers_ = serveContent(folder_.path, kEachAccountHasARole);
  const std::shared_ptr<Phone> phone_ = std::make_shared<Phone>();
  std::unique_ptr<GameApplication> game_;
};

TEST_F(StartTest, ASettingThatAnotherThreadSendsBeforeTheStartIsUsed) {
  std::thread([] { EntryPoints::setSavedResourceVersion(7); }).join();
  start();
  EXPECT_EQ(Config::g_iDBVersion, 7);
}

TEST_F(StartTest, TheGameAsksThePhoneForItsIds) {
  phone_->results["getIMEI"] = "device-7";
  start();
  EXPECT_EQ(Config::IMEI, "device-7");
  EXPECT_EQ(Config::MAC, "") << "this phone has no method for the MAC address";
}

// The simulated phone has only the following two methods. The name of a method ends with the type of its result: I for
// a number, or the class String.
TEST_F(StartTest, TheStartCallsTheMethodsOfTheJavaClassThatTheAppHasSet) {
  EntryPoints::setJniClassName("com/velmont/Utils");
  start();
  EXPECT_THAT(phone_->calls, ElementsAre("com/velmont/Utils wantsDetailedLog()I",
                                         "com/velmont/Utils getAppVersion()Ljava/lang/String;"));
}

// The tests have no SDKs for these services, so the game logs what it would send to them.
TEST_F(StartTest, TheVoiceServiceAndTheAnalyticsServiceStartWithTheGame) {
  const std::string voiceFolder = "/recordings";
  EntryPoints::setVoPath(voiceFolder);
  start();
  EXPECT_THAT(log(), HasSubstr("voice: start " + Config::voiceApplicationId + " " + voiceFolder + "\n"));
  EXPECT_THAT(log(), HasSubstr(kDeviceInfo)) << "the game must send this command to the voice service at each start";
  EXPECT_THAT(log(), HasSubstr("analytics: start application=" + Config::analyticsApplicationId +
                               " channel=" + Config::analyticsChannel + "\n"));
}

TEST_F(StartTest, LogAndResourcesAreKeptOnTheMemoryCard) {
  const std::string card = folder_.path / "card/game/";
  constexpr int kUsableCard = 1;  // type of the memory card
  phone_->results["getSdcardType"] = kUsableCard;
  phone_->results["GetGamePathInSdcard"] = card;
  start();
  EXPECT_EQ(Platform::g_RootFullPath, card + "Res/");
  EXPECT_THAT(folder_.read("card/game/game.log"), testing::Not(testing::IsEmpty()));
}

// The phone passes the text to the publisher with its method `binding`. The text always has this form, and only the ids
// of the server and the role change.
TEST_F(StartTest, ThePublisherReceivesTheIdsOfTheServerAndTheRole) {
  phone_->addMethodWithoutResult("binding");
  startAndLogIn();
  const std::string text = formatText("token=tk&uid=2_%d_%d", GameNet::g_SelectedServerId, Data::g_player.roleId);
  EXPECT_THAT(phone_->lastArguments, ElementsAre(Platform::Value(text)));
}

TEST_F(StartTest, TheVoiceServiceConnectsThePlayerWithTheChannelOfHisServer) {
  startAndLogIn();
  const std::string channel = "127.0.0.1_" + std::to_string(servers_->gamePort());  // address and port of the server
  EXPECT_THAT(voiceLogin(), connects(Data::g_player.roleId, channel));
}

TEST_F(StartTest, TheScriptedBattleIsLoadedBeforeTheLogin) {
  start();
  ASSERT_TRUE(showsPage(Page::FirstLogin)) << log();
  EXPECT_EQ(Data::g_BattleData.totalRounds, 3);
}

// In the game's tables, all servers have the lotteries with the number 1.
TEST_F(StartTest, TheLoginLoadsTheLotteriesOfTheChosenServer) {
  const std::string lineAboutLotteries = "LoadFromFile(data/ActivityConfig/LotteryActivityData_1.txt)";
  start();
  ASSERT_TRUE(showsPage(Page::FirstLogin)) << log();
  EXPECT_THAT(log(), testing::Not(HasSubstr(lineAboutLotteries))) << "the player hasn't chosen a server yet";
  logIn();
  EXPECT_THAT(log(), HasSubstr(lineAboutLotteries + " successful!"));
}

TEST_F(StartTest, OnlyANewerVersionOfTheAppIsAnUpdate) {
  constexpr const char* kInstalled = "1.0.0";
  EXPECT_FALSE(Game::checkNeedUpdateVersion(kInstalled, "0.9.9"));
  EXPECT_FALSE(Game::checkNeedUpdateVersion(kInstalled, kInstalled));
  EXPECT_TRUE(Game::checkNeedUpdateVersion(kInstalled, "1.0.1"));
  EXPECT_TRUE(Game::checkNeedUpdateVersion(kInstalled, "1.0"))
      << "a version with another number of parts counts as newer";
}

// Returns the response of an update server that offers this package of the app, and no new resources.
std::string packageOffer(const std::string& version, const std::string& url, const std::string& megabytes) {
  return "[" + version + "][" + url + "][" + megabytes + "][description][-1][]";
}

TEST_F(StartTest, ThePlayerCanDownloadANewerVersionOfTheApp) {
  const std::string version = "1.0.1", url = "http://halvorn.example/new.apk", megabytes = "86.5";
  constexpr const char *kSizeText = "m_pTtfFileSize", *kDownloadButton = "m_BtnDown";
  phone_->addMethodWithoutResult("downloadPackage");
  start();
  ASSERT_TRUE(Game::g_RootScene->parseUpdateCfg(packageOffer(version, url, megabytes)));
  EXPECT_EQ(status(), Game::CRootScene::Idle) << "the start must not continue before the player's decision";
  EXPECT_EQ(Game::shownPageId(), Page::Update);
  EXPECT_THAT(textOf(kSizeText), HasSubstr(megabytes));
  click(kDownloadButton);
  const std::string& folderForDownloads = Platform::g_RootFullPath;
  EXPECT_THAT(phone_->lastArguments, ElementsAre(url, folderForDownloads, version));
}

TEST_F(StartTest, TheGamePassesNoAddressesOfLocalFilesToThePhone) {
  const std::string localFile = "file:///etc/hostname", anyFolder = "/downloads", anyVersion = "1.0.2";
  phone_->addMethodWithoutResult("downloadPackage");
  phone_->addMethodWithoutResult("OpenWebViewFullScreen");
  start();
  phone_->calls.clear();
  Platform::downloadPackage(localFile, anyFolder, anyVersion);
  Platform::OpenWebViewFullScreen(localFile);
  EXPECT_THAT(phone_->calls, testing::IsEmpty());
}

// --- Updates of the resources ---

// Tests of downloaded resources. The game has started before with the app package 1.0.0.
class ResourcesTest : public StartTest {
 protected:
  enum StartResult { Failed, Successful };

  void SetUp() override {
    StartTest::SetUp();
    startAndGetVersion(Successful);
  }
  static void saveDownloadedResources(int version) {
    engine::files::write(Platform::g_RootFullPath + "res", formatText("Ver:%d\n", version));
  }
  // Starts the game and ends it. Returns the version of its resources. A start counts as successful if the update check
  // had time to begin, even if the server hasn't replied.
  int startAndGetVersion(StartResult result = Failed) {
    const float seconds = result == Successful ? 1.5f : 0;
    start();
    for (float passed = 0; passed < seconds; passed += 0.05f) {
      engine::director().step(0.05f);
    }
    const int version = Config::g_iResVersion;
    end();
    return version;
  }
};

TEST_F(ResourcesTest, ANewPackageReplacesDownloadedResourcesWhateverTheirVersion) {
  constexpr int kHighestVersion = std::numeric_limits<int>::max();
  saveDownloadedResources(kHighestVersion);
  EXPECT_EQ(startAndGetVersion(), kHighestVersion) << "the package is still the same";
  phone_->results["getAppVersion"] = "1.0.1";
  EXPECT_NE(startAndGetVersion(), kHighestVersion) << "the player has installed a new package";
}

// Damaged resources can keep the game from starting.
TEST_F(ResourcesTest, DownloadedResourcesAreDeletedAfterTwoFailedStarts) {
  constexpr int kDownloadedVersion = 7;
  saveDownloadedResources(kDownloadedVersion);
  for (int starts = 0; starts < 3; ++starts) {
    EXPECT_EQ(startAndGetVersion(Successful), kDownloadedVersion) << "successful starts must not count";
  }
  EXPECT_EQ(startAndGetVersion(Failed), kDownloadedVersion);
  EXPECT_EQ(startAndGetVersion(Failed), kDownloadedVersion) << "only one start has failed before this one";
  start();
  EXPECT_NE(Config::g_iResVersion, kDownloadedVersion) << "two starts have failed";
  EXPECT_TRUE(showsPage(Page::FirstLogin)) << log();
}

// Tests of an update server that offers version 7 of the resources. The game has already started with this version.
class UpdateTest : public StartTest {
 protected:
  void SetUp() override {
    StartTest::SetUp();
    offerVersion(kUpdate);
    ASSERT_EQ(startAndGetVersion(), kUpdate);
    playWithUpdate();
  }
  static constexpr int kUpdate = 7, kNextUpdate = 8;  // versions
  void offerVersion(int version) {
    const std::string number = std::to_string(version);
    folder_.write("update/res", "Ver:" + number + "\nnews.txt," + number + "\n");
    folder_.write("update/news.txt", "news");
    servers_.reset();
    servers_ = serveContent(folder_.path, kEachAccountHasARole, {"--update", folder_.path / "update"});
  }
  // Starts the game, and lets it download the update if necessary. Returns the version of its resources.
  int startAndGetVersion() {
    start();
    EXPECT_TRUE(until([] { return status() == Game::CRootScene::Login; })) << log();
    const auto isStartSuccessful = [] { return engine::settings::integer(Game::kUnfinishedStarts) == 0; };
    EXPECT_TRUE(until(isStartSuccessful));
    const int version = Config::g_iResVersion;
    end();
    return version;
  }
  // Starts the game with the downloaded update, so that the update counts as working.
  void playWithUpdate() { EXPECT_EQ(startAndGetVersion(), kUpdate); }
  // Lets two starts fail, so that the next start deletes the downloaded resources.
  void letTwoStartsFail() {
    for (int i = 0; i < 2; ++i) {
      start();
      end();
    }
  }
};

// A start also counts as failed if the player closes the game at once. So the update isn't necessarily damaged.
TEST_F(UpdateTest, AnUpdateThatHasWorkedIsDownloadedAgainWheneverTwoStartsHaveFailed) {
  for (int round = 0; round < 3; ++round) {
    playWithUpdate();
    letTwoStartsFail();
    EXPECT_EQ(startAndGetVersion(), kUpdate) << "the game must download the update again";
  }
}

// The game has downloaded the update for the first time before this test.
TEST_F(UpdateTest, AnUpdateIsGivenUpIfTwoStartsStillFailAfterItsSecondDownload) {
  letTwoStartsFail();
  EXPECT_EQ(startAndGetVersion(), kUpdate) << "the game must download the update for the second time";
  letTwoStartsFail();
  EXPECT_NE(startAndGetVersion(), kUpdate);
  EXPECT_NE(startAndGetVersion(), kUpdate) << "further starts must not download the update either";

  offerVersion(kNextUpdate);
  EXPECT_EQ(startAndGetVersion(), kNextUpdate) << "the next update must get a new chance";
}

// --- Servers and connections ---

TEST_F(StartTest, TheGameWaitsUntilTheServersAreThere) {
  servers_.reset();
  start();
  const auto hasFailedToConnect = [] { return status() == Game::CRootScene::WaitForServerList && isDisconnected(); };
  ASSERT_TRUE(until(hasFailedToConnect)) << log();
  startServers();
  ASSERT_TRUE(showsPage(Page::FirstLogin)) << log();
  EXPECT_NO_FATAL_FAILURE(logIn()) << "the player must reach the hub";
}

TEST_F(StartTest, TenMinutesInTheBackgroundEndTheSession) {
  constexpr double kClockSetBack = -50;
  stopClock();
  startAndLogIn();
  EXPECT_FALSE(endsSessionInBackground(kTenMinutes - 1));
  EXPECT_FALSE(endsSessionInBackground(kClockSetBack)) << "a clock that was set back shows no long absence";
  EXPECT_TRUE(endsSessionInBackground(kTenMinutes));
  EXPECT_TRUE(showsPage(Page::ReturningLogin));
}

TEST_F(StartTest, TheStartContinuesAfterTenMinutesInTheBackground) {
  start();
  spendInBackground(kTenMinutes);
  EXPECT_TRUE(showsPage(Page::FirstLogin)) << log();
}

TEST_F(StartTest, ALostConnectionInTheBackgroundEndsTheSession) {
  startAndLogIn();
  game_->pause();
  servers_->end();
  waitForDisconnection();
  game_->resume();
  EXPECT_TRUE(showsPage(Page::ReturningLogin));
  EXPECT_FALSE(GameNet::isReconnecting()) << "the player logs in again, so the client needn't reconnect";
}

// Somebody else logs in to the account while the app is in the background.
TEST_F(StartTest, ReturningPlayersSeeThatTheirAccountIsUsedElsewhere) {
  constexpr int32_t kUsedElsewhere = 19;       // reason of a refusal
  const std::string tip = "账号已在别处登录";  // "the account is used elsewhere"
  Server server;  // takes the place of the game server, so that the test can send the refusal
  startAndLogIn();
  connectTo(server);
  game_->pause();
  sendRefusal(server, kUsedElsewhere);
  server.hangUp();
  waitForDisconnection();
  game_->resume();
  EXPECT_TRUE(wasTipShown(tip));
  EXPECT_TRUE(showsPage(Page::ReturningLogin)) << log();
}

TEST_F(StartTest, RandomMessagesFromTheServerCauseNoCrash) {
  constexpr int kAnySeed = 12, kManyMessages = 3000, kMessagesPerFrame = 10;
  startAndLogIn();
  std::mt19937 random(kAnySeed);
  for (int i = 0; i < kManyMessages; ++i) {
    processRandomMessage(random);
    if (i % kMessagesPerFrame == 0) engine::director().step(0.05f);
  }
}

// --- The end of the game, and the platform side ---

// Some objects may stay after the first run of the game, because all runs in the same process share them. To repeat
// this test more often, use --gtest_repeat=10.
TEST_F(StartTest, FurtherRunsOfTheGameDeleteAllTheirObjects) {
  startAndLogIn();
  end();
  const int objectsAfterFirstRun = engine::Object::livingCount();
  for (int round = 0; round < 5; ++round) {
    start();
    ASSERT_TRUE(showsPage(Page::ReturningLogin)) << log();
    logIn();
    spendInBackground(kTenMinutes);  // ends the session
    ASSERT_TRUE(showsPage(Page::ReturningLogin));
    logIn();
    EntryPoints::logoutCallback();
    ASSERT_TRUE(showsPage(Page::ReturningLogin));

    end();
    ASSERT_EQ(engine::Object::livingCount(), objectsAfterFirstRun) << "round " << round;
    ASSERT_EQ(engine::director().textures().count(), 0u) << "round " << round;
  }
}

// The publisher's code calls EntryPoints::startGame when the player has logged in to the publisher.
TEST_F(StartTest, TheLoginUsesTheAccountAndTheTimeStampOfThePublisher) {
  constexpr const char* kNoFurtherData = "";
  start();
  EntryPoints::startGame(kNoFurtherData, "ada", "20260101");
  engine::director().step(0.01f);
  EXPECT_STREQ(GameNet::g_szLoginAccount, "ada");
  EXPECT_STREQ(GameNet::g_szTimeStamp, "20260101");
}

TEST_F(StartTest, ThePublishersSignatureIsTheFirstValueInItsLoginData) {
  start();
  const auto signatureIn = [](const char* loginData) {
    EntryPoints::startGame(loginData, "ada", "20260101");
    engine::director().step(0.01f);
    return std::string(GameNet::g_szServerSign);
  };
  EXPECT_EQ(signatureIn(R"({"sign":"abc"})"), "abc");
  EXPECT_EQ(signatureIn(R"({ "anyKey" : "abc" , "sign":"x"})"), "abc");
  EXPECT_EQ(signatureIn(R"({"sign":"a,b"})"), "ab") << "the game removes commas, for an unknown reason";
  EXPECT_EQ(signatureIn(R"({"sign":"cut)"), "cut") << "the end of the data is missing";
  EXPECT_EQ(signatureIn(R"({"sign":7})"), "") << "a number is no text";
  EXPECT_EQ(signatureIn(""), "");
}

// The phone's Java code calls this function when the player quits.
TEST_F(StartTest, ExitAppEndsTheGame) {
  start();
  EntryPoints::exitApp();
  engine::director().step(0.01f);
  EXPECT_TRUE(engine::director().hasEnded());
}

TEST_F(StartTest, MissingPlatformMethodsAndWrongTypesGiveZeroOrAnEmptyText) {
  phone_->results = {{"getNumber", 7}};  // the phone's only method
  EXPECT_EQ(Platform::call<int32_t>("getNumber"), 7);
  EXPECT_EQ(Platform::call<std::string>("getNumber"), "") << "the result isn't a text";
  EXPECT_EQ(Platform::call<int32_t>("missingMethod"), 0);
  EXPECT_EQ(Platform::call<std::string>("missingMethod", 7), "") << "an argument must make no difference";
}

// Java finds a method by its name and by the names of its types: first the parameters, then the result (V for none).
TEST_F(StartTest, APaymentCallsTheJavaMethodWithTheParametersOfThePublisher) {
  const std::string text = "Ljava/lang/String;", decimal = "F", number = "I";
  const std::string parameters = text + text + text +  // product: id, name and description
                                 decimal +             // price
                                 text +                // order id
                                 number + number +     // two values whose meaning is unknown
                                 text +                // role id
                                 text;                 // address for the publisher's report
  const ThirdParty::Payment anyOrder;
  phone_->addMethodWithoutResult("payment");
  Config::JNI_CLASSNAME = "AnyClass";
  ThirdParty::payment(anyOrder);
  EXPECT_THAT(phone_->calls, ElementsAre("AnyClass payment(" + parameters + ")V"));
}

// In spite of its name, the publisher's Java method sayHello opens a dialog with a question.
TEST_F(StartTest, TheJavaMethodForDialogsReceivesTheTitleAndTheQuestionAsAList) {
  const std::string listOfTexts = "[Ljava/lang/String;", noResult = "V";  // names of types
  phone_->addMethodWithoutResult("sayHello");
  Config::JNI_CLASSNAME = "AnyClass";
  Platform::OpenAlterDialog("any title", "any question");
  EXPECT_THAT(phone_->calls, ElementsAre("AnyClass sayHello(" + listOfTexts + ")" + noResult));
}

}  // namespace
}  // namespace Halvorn
