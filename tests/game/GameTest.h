#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <memory>
#include <source_location>
#include <string>
#include <thread>

#include "Classes/Base/ActionFactory.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/Tips.h"
#include "Classes/Base/WaitLayer.h"
#include "Classes/Core/Config.h"
#include "Classes/Core/LastLogin.h"
#include "Classes/Core/Logger.h"
#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/ClientState.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/NetWork/GameNetManager.h"
#include "Classes/NetWork/Request.h"
#include "Classes/NetWork/WaitState.h"
#include "Classes/Requests/Login.h"
#include "app/Game.h"
#include "engine/Device.h"
#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Seen.h"
#include "engine/TextInput.h"
#include "peer/Bytes.h"
#include "peer/Wire.h"
#include "tests/network/Server.h"
#include "tests/peer/PeerProgram.h"
#include "tests/support/Places.h"

// Starts the game before the first test, and ends it after the last one.
class RunningGame : public testing::Environment {
 public:
  void SetUp() override {
    engine::files::setRoots({kContentFolder});
    engine::files::setWritablePath(folder_.path);
    ASSERT_TRUE(engine::director().view().open({.headless = true}));
    game_ = std::make_unique<Halvorn::GameApplication>();
    ASSERT_TRUE(game_->start());
    Halvorn::CGameDataManager::StaticInit();
    Halvorn::tables().InitAllData();
    Halvorn::ActionFactory::StaticInit();
    Halvorn::ActionFactory::Instance->InitAllData();

    // When the player waits for a reply, only this overlay can end the wait. The game creates it at the first login,
    // but many tests send requests without a login.
    constexpr int kAboveScreens = 10;
    Halvorn::Game::g_RootScene->addChild(Halvorn::CWaitLayer::create(), kAboveScreens);
  }
  void TearDown() override {
    game_.reset();
    engine::director().reset();
  }
  static Halvorn::GameApplication& game() { return *game_; }

 private:
  TemporaryFolder folder_;
  static inline std::unique_ptr<Halvorn::GameApplication> game_;
};
inline const testing::Environment* const runningGame = testing::AddGlobalTestEnvironment(new RunningGame);

// Base class for tests of the whole game with its real content. Each test begins without open screens and without a
// login. It passes messages to the game with `receive`, or lets the game log in to test servers. Time passes only when
// the test calls a function such as `run`.
class GameTest : public testing::Test {
 protected:
  void SetUp() override {
    setUnreachableServers();
    engine::files::setWritablePath(folder_.path);
    root()->setStatus(Halvorn::Game::CRootScene::Idle);
  }

  void TearDown() override {
    using namespace Halvorn;
    engine::releaseClock();

    // Ends the connection, closes all screens, and resets the player and the login.
    GameNet::resetGameSocket();
    root()->ReleaseLoginInterface();
    root()->ReleaseGameInterface();
    Data::g_player.ReloadAllData();
    Data::ReInitializeData();
    Data::g_BattleData = {};
    GameNet::lastLoginInfo.clear();
    GameNet::g_gsServerList.clear();
    GameNet::g_lastServerInfo = {};
    GameNet::initializeLoginInfo("", "");
    GameNet::g_ServerIndex = GameNet::g_AccountIndex = 0;
    GameNet::g_bFirstLogin = true;
    Data::g_lastLoginServerNum = 0;
    g_pLoginFlag = false;

    // Closes the wait overlay, and runs until all tips have disappeared.
    Data::g_Loading = Data::WaitPhase::ReplyHandled;
    run(6);
    Data::g_Loading = Data::WaitPhase::None;
  }

  static Halvorn::Game::CRootScene* root() { return Halvorn::Game::g_RootScene; }

  // --- Servers ---

  // Replaces the ports of all servers in the configuration with port 1, where no server listens. On the configured
  // ports, there may be servers with which somebody plays on this machine.
  static void setUnreachableServers() {
    using namespace Halvorn;
    Config::g_szIpAddress = "127.0.0.1";
    Config::g_szServerPort = "1";
    GameNet::LoadLoginServerInfo();
    const std::string configuredPort = ":7080/";
    for (std::string* url : {&Config::g_szUpdateCfgUrl, &Config::g_szNotifyUrl, &Config::URL_TRANSACTIONCODE,
                             &Config::URL_VERIFYRECEIPT, &Config::URL_PAY, &Config::g_szFeedbackUrl}) {
      const size_t position = url->find(configuredPort);
      if (position != url->npos) url->replace(position, configuredPort.size(), ":1/");
    }
  }

  // Starts the test servers and connects the game to them, as after its check for updates. The game shows its first
  // page when the login server has replied. `misbehaviour` contains the faults that the servers simulate, in the form
  // of the option --misbehave of halvorn-peer.
  void startTestServers(const std::string& misbehaviour = "") {
    servers_ = std::make_unique<Peer>(folder_.path, misbehaviour);
    Halvorn::Config::handshakeKey = Peer::kKey;
    Halvorn::Config::g_szIpAddress = "127.0.0.1";
    Halvorn::Config::g_szServerPort = std::to_string(servers_->loginPort());
    Halvorn::GameNet::LoadLoginServerInfo();
    Halvorn::GameNet::connectLoginServer();
    root()->setStatus(Halvorn::Game::CRootScene::WaitForServerList);
  }
  void stopTestServers() { servers_.reset(); }
  // Restarts the test servers with the same accounts and the same ports.
  void restartTestServers(const std::string& misbehaviour = "") {
    stopTestServers();

    // The ports of the servers follow one another, and the login server has the second one.
    const int firstPort = std::stoi(Halvorn::Config::g_szServerPort) - 1;
    constexpr int kSecondsBetweenBattles = 0;
    const std::vector<std::string> noFurtherOptions;
    servers_ = std::make_unique<Peer>(folder_.path, misbehaviour, kSecondsBetweenBattles, noFurtherOptions, firstPort);
    ASSERT_EQ(std::to_string(servers_->loginPort()), Halvorn::Config::g_szServerPort);
  }

  // Connects the game to a server whose messages the test sends itself.
  static void connectTo(Server& server) {
    using namespace Halvorn;
    Config::handshakeKey = Server::kHandshakeKey;
    Config::g_szIpAddress = "127.0.0.1";
    Config::g_szServerPort = std::to_string(server.port());
    GameNet::LoadLoginServerInfo();
    GameNet::connectLoginServer();
    ASSERT_TRUE(server.welcome());
    ASSERT_TRUE(runUntil([] { return GameNet::getSocketStatus() == Net::NetTcpUnit::NS_Running; }));
  }

  // Handles a message as if a server had sent it, but doesn't refresh the screens.
  static void process(uint8_t mainId, uint8_t subId, const peer::Body& body) {
    Halvorn::Net::_SNetPacket header{};
    header.mainId = mainId;
    header.subId = subId;
    header.bodyLength = static_cast<uint16_t>(body.bytes().size());
    std::string packet(peer::bytesOf(header));
    packet += body.bytes();
    Halvorn::GameNet::g_GameNetManager->ProcessMsg(*reinterpret_cast<Halvorn::Net::_SNetPacket*>(packet.data()));
  }
  // Handles a message as if a server had sent it, and refreshes the screens.
  static void receive(uint8_t mainId, uint8_t subId, const peer::Body& body = {}) {
    process(mainId, subId, body);
    root()->updateScreens();
  }
  // tests/peer/Messages.h has names for the ids.
  static void receive(peer::MessageId id, const peer::Body& body = {}) { receive(id.first, id.second, body); }

  // Creates a request that the test can complete and send.
  static Halvorn::GameNet::Request makeRequest(peer::MessageId id, uint16_t bodyLength = 0) {
    return Halvorn::GameNet::Request(id.first, id.second, bodyLength);
  }
  // Ends the player's wait for the replies to all requests so far, although none has arrived. If the test passes a
  // reply to the game afterwards, the game still accepts it, and doesn't treat it as a late reply.
  static void unblockPendingRequests() {
    for (Halvorn::Data::PendingRequest& request : Halvorn::Data::g_pendingRequests) {
      request.blocksTouches = false;
    }
    Halvorn::Data::g_Loading = Halvorn::Data::WaitPhase::ReplyHandled;
  }
  // Lets the player tap again, as if all replies had arrived. The game blocks taps from a request until a moment after
  // its reply. This function runs the game until that moment is over.
  static void allowNextTap() {
    unblockPendingRequests();
    EXPECT_TRUE(runUntil([] { return Halvorn::Data::g_Loading == Halvorn::Data::WaitPhase::None; }));
  }
  // Returns whether the player can tap again. Touches are blocked from a request until a moment after its reply.
  static bool isWaitOver() { return Halvorn::Data::g_Loading == Halvorn::Data::WaitPhase::None; }

  // --- Time ---

  // Advances the clock by this time, but runs only one frame, as if the device had been asleep. After that, the clock
  // stands still until the end of the test. A test that counts exact seconds must stop the clock before, with
  // engine::setClock.
  static void sleep(int seconds) {
    engine::setClock(engine::steadyClock() + seconds);
    engine::director().step(1.0f / 60);
  }

  // Runs the game for this time. Draws only the last frame.
  static void run(float seconds) {
    for (int frames = static_cast<int>(seconds * 60); frames > 0; --frames) {
      engine::director().step(1.0f / 60, frames == 1);
    }
  }
  // Runs the game until the condition is true. Returns false if it is still false after `seconds` of the game's time.
  template <class Condition>
  static bool runUntil(Condition condition, float seconds = 30) {
    int framesOfWait = 0;
    for (int frames = static_cast<int>(seconds * 60); frames > 0; --frames) {
      if (condition()) return true;
      engine::director().step(1.0f / 60);

      const bool isWaitingForServer = !isWaitOver() || Halvorn::GameNet::g_bReconnectBlag ||
                                      Halvorn::GameNet::getSocketStatus() != Halvorn::Net::NetTcpUnit::NS_Running;
      if (!isWaitingForServer) {
        framesOfWait = 0;
        continue;
      }

      // The game's time passes faster than real time, but the servers need real time to reply. So there is a pause
      // after each frame of the wait. After a second, the pauses become longer: the machine may be busy, and the game
      // gives up after twelve seconds of its own time.
      ++framesOfWait;
      const int milliseconds = framesOfWait < 60 ? 2 : 8;
      std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
    }
    return condition();
  }

  // --- What the player sees and does ---

  // Saves a screenshot in build/<preset>/gallery. Nothing compares these pictures: they are for people to look at.
  static void saveGalleryPicture(const std::string& name) {
    run(0.1f);
    const std::filesystem::path folder = std::filesystem::path(kContentFolder) / "../gallery";
    std::filesystem::create_directories(folder);
    EXPECT_TRUE(engine::director().saveScreenshot(folder / name));
  }

  // Returns the topmost visible node with this name, or null. "row1/m_pBtnBuy" finds the node inside row1.
  static engine::Node* find(const std::string& name) { return engine::findSeen(name); }
  // Runs the game until there is a visible node with this name. Returns false if none appears.
  static bool appears(const std::string& name) {
    return runUntil([&] { return find(name) != nullptr; });
  }
  static int shownPage() { return Halvorn::Game::shownPageId(); }

  // Names of the text and of the buttons in the confirmation box.
  static constexpr const char* kQuestion = "mTipsInfo";
  static constexpr const char* kYesButton = "mBtnBuy";
  static constexpr const char* kNoButton = "mBtnClose";

  // Adds the test's line to the message if `tap`, `type` or `text` fails. Otherwise, it would only name this header.
  using Caller = std::source_location;
  static testing::ScopedTrace traceOf(Caller caller) {
    return {caller.file_name(), static_cast<int>(caller.line()), "called by the test"};
  }

  // Taps like a person who looks at the screen first: waits until the engine accepts the tap. The engine ignores a
  // quick second tap at the same place.
  static void tap(engine::Point point) {
    while (engine::director().touches().isRepeatedTap(point)) {
      engine::director().stepWithoutDrawing(1.0f / 60);
    }
    tapImpatiently(point);
  }
  // Taps like an impatient player: at once, even if the engine ignores the tap because it follows another one at the
  // same place.
  static void tapImpatiently(engine::Point point) {
    engine::director().touches().began(0, point);
    engine::director().touches().ended(0, point);
  }
  static void tap(const std::string& name, Caller caller = Caller::current()) {
    const testing::ScopedTrace trace = traceOf(caller);
    const engine::Node* node = find(name);
    ASSERT_TRUE(node) << "no node with this name is visible: " << name;
    tap(engine::middleOf(*node));
  }
  static void drag(engine::Point from, engine::Point to) {
    engine::director().touches().began(0, from);
    engine::director().touches().moved(0, to);
    engine::director().touches().ended(0, to);
  }
  // Replaces the text of an input field.
  static void type(const std::string& name, const std::string& text, Caller caller = Caller::current()) {
    const testing::ScopedTrace trace = traceOf(caller);
    auto* input = dynamic_cast<engine::EditBox*>(find(name));
    ASSERT_TRUE(input) << "no input field with this name is visible: " << name;
    input->setText("");
    input->attach();
    engine::keyboard::insertText(text);
    input->detach();
  }
  // Types into an input field like a player who hasn't finished his text yet.
  static void typeAndKeepKeyboardOpen(const std::string& name, const std::string& text,
                                      Caller caller = Caller::current()) {
    tap(name, caller);
    engine::keyboard::insertText(text);
  }
  // Returns the texts of the node and all its descendants, joined without separators. Invisible descendants count, too.
  // Returns "" for null.
  static std::string text(const engine::Node* node) {
    if (!node) return "";
    const auto* label = dynamic_cast<const engine::Label*>(node);
    std::string joined = label ? label->text() : "";
    for (const auto& child : node->children()) {
      joined += text(child.get());
    }
    return joined;
  }
  static std::string text(const std::string& name, Caller caller = Caller::current()) {
    const testing::ScopedTrace trace = traceOf(caller);
    const engine::Node* node = find(name);
    EXPECT_TRUE(node) << "no node with this name is visible: " << name;
    return text(node);
  }
  // Returns how often `part` occurs in the text.
  static int countIn(const std::string& text, const std::string& part) {
    int count = 0;
    for (size_t at = text.find(part); at != text.npos; at = text.find(part, at + part.size())) {
      ++count;
    }
    return count;
  }
  // Returns whether a floating tip that contains this text was requested in the last five seconds.
  static bool wasTipShown(const std::string& text) { return Halvorn::wasTipShown(text); }
  static bool wasTipShown(uint32_t textId) { return Halvorn::wasTipShown(Halvorn::GameString(textId)); }
  // Runs the game for so long that wasTipShown ignores all earlier tips.
  static void forgetTips() { run(6); }

  // --- Log ---

  // Makes the game write its log to game.log in the test's folder. Call restoreLog before the end of the test.
  void writeLogToTestFolder(bool isDetailed = false) const { reopenLog(folder_.path.string() + "/", isDetailed); }
  static void restoreLog() { reopenLog("", false); }

  TemporaryFolder folder_;  // the game's writable folder
  std::unique_ptr<Peer> servers_;

 private:
  static void reopenLog(const std::string& folder, bool isDetailed) {
    Halvorn::Logger::uninitializeLogger();
    Halvorn::Logger::setFolder(folder);
    Halvorn::Logger::setDetailed(isDetailed);
    Halvorn::Logger::initializeLogger();
  }
};
