#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <memory>
#include <string>
#include <thread>

#include "Classes/Base/ActionFactory.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/Tips.h"
#include "Classes/Base/WaitLayer.h"
#include "Classes/Core/Config.h"
#include "Classes/Core/LastLogin.h"
#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/ClientState.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/NetWork/GameNetManager.h"
#include "Classes/NetWork/WaitState.h"
#include "Classes/Requests/Login.h"
#include "app/Game.h"
#include "engine/Device.h"
#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Seen.h"
#include "engine/TextInput.h"
#include "peer/Bytes.h"
#include "tests/network/Server.h"
#include "tests/peer/PeerProgram.h"
#include "tests/support/Places.h"

// The game runs from the first test to the last.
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
    // Without the overlay nobody would notice that an answer has come.
    Halvorn::Game::g_RootScene->addChild(Halvorn::CWaitLayer::create(), 10);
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

// The whole game with its real content, stepped by hand. Each test begins on an empty stage with nobody logged in. It
// hands the game messages, or lets it log in to servers of its own.
class GameTest : public testing::Test {
 protected:
  void SetUp() override {
    disconnectFromOtherServers();
    engine::files::setWritablePath(folder_.path);
    root()->setStatus(Halvorn::Game::CRootScene::Idle);
  }

  void TearDown() override {
    using namespace Halvorn;
    engine::releaseClock();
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
    Data::g_Loading = 2;  // nobody waits for an answer any longer
    run(6);               // until no tip is left
    Data::g_Loading = 0;
  }

  static Halvorn::Game::CRootScene* root() { return Halvorn::Game::g_RootScene; }

  // --- Servers ---

  // The configuration names servers that may run on this machine for somebody who plays. Tests ask where nobody
  // listens.
  static void disconnectFromOtherServers() {
    using namespace Halvorn;
    Config::g_szIpAddress = "127.0.0.1";
    Config::g_szServerPort = "1";
    GameNet::LoadLoginServerInfo();
    const std::string theirs = ":7080/";
    for (std::string* url : {&Config::g_szUpdateCfgUrl, &Config::g_szNotifyUrl, &Config::URL_TRANSACTIONCODE,
                             &Config::URL_VERIFYRECEIPT, &Config::URL_PAY, &Config::g_szFeedbackUrl}) {
      if (const size_t at = url->find(theirs); at != url->npos) url->replace(at, theirs.size(), ":1/");
    }
  }

  // Starts them, and the game goes where it goes after its update check. The first page shows once they have answered.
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
  // With the same accounts, at the same place.
  void restartTestServers(const std::string& misbehaviour = "") {
    stopTestServers();
    const int firstPort = std::stoi(Halvorn::Config::g_szServerPort) - 1;
    servers_ = std::make_unique<Peer>(folder_.path, misbehaviour, 0, std::vector<std::string>(), firstPort);
    ASSERT_EQ(std::to_string(servers_->loginPort()), Halvorn::Config::g_szServerPort);
  }

  // To a server that the test plays itself.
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

  // A message as it comes from a server.
  static void process(uint8_t mainId, uint8_t subId, const peer::Body& body) {
    std::string bytes(sizeof(Halvorn::Net::_SNetPacket), '\0');
    auto* head = reinterpret_cast<Halvorn::Net::_SNetPacket*>(bytes.data());
    head->mainId = mainId;
    head->subId = subId;
    head->bodyLength = static_cast<uint16_t>(body.bytes().size());
    bytes += body.bytes();
    Halvorn::GameNet::g_GameNetManager->ProcessMsg(*reinterpret_cast<Halvorn::Net::_SNetPacket*>(bytes.data()));
  }
  // The same, and what the end of its frame does.
  static void receive(uint8_t mainId, uint8_t subId, const peer::Body& body = {}) {
    process(mainId, subId, body);
    root()->updateScreens();
  }

  // Whatever the last tap has asked for: the player can go on. He has given up nothing, so an answer that the test
  // hands over later is not late.
  static void unblockPendingRequests() {
    for (Halvorn::Data::PendingRequest& request : Halvorn::Data::g_pendingRequests) {
      request.blocksTouches = false;
    }
    Halvorn::Data::g_Loading = 2;
  }
  static void skipPendingReplies() {
    unblockPendingRequests();
    EXPECT_TRUE(runUntil([] { return Halvorn::Data::g_Loading == 0; }));
  }

  // --- Time ---

  // Lets the clocks go on while the game sleeps. They stand still from then on; who counts seconds exactly stops them
  // before, with engine::setClock.
  static void sleep(int seconds) {
    engine::setClock(engine::steadyClock() + seconds);
    engine::director().step(1.0f / 60);
  }

  // Only the last frame is drawn.
  static void run(float seconds) {
    for (int frames = static_cast<int>(seconds * 60); frames > 0; --frames) {
      engine::director().step(1.0f / 60, frames == 1);
    }
  }
  // Lets the game run until it is so; false when it never is. The servers get time to answer.
  template <class Condition>
  static bool runUntil(Condition holds, float seconds = 30) {
    constexpr int kSoon = 60;
    int waited = 0;
    for (int frames = static_cast<int>(seconds * 60); frames > 0; --frames) {
      if (holds()) return true;
      engine::director().step(1.0f / 60);
      const bool waits = Halvorn::Data::g_Loading != 0 || Halvorn::GameNet::g_bReconnectBlag ||
                         Halvorn::GameNet::getSocketStatus() != Halvorn::Net::NetTcpUnit::NS_Running;
      waited = waits ? waited + 1 : 0;
      // On a busy machine the servers need longer: the game must not have given up by then.
      if (waits) std::this_thread::sleep_for(std::chrono::milliseconds(waited < kSoon ? 2 : 8));
    }
    return holds();
  }

  // --- What the player sees and does ---

  // To look at, in build/<preset>/gallery.
  static void saveGalleryPicture(const std::string& name) {
    run(0.1f);
    const std::filesystem::path folder = std::filesystem::path(kContentFolder) / "../gallery";
    std::filesystem::create_directories(folder);
    EXPECT_TRUE(engine::director().saveScreenshot(folder / name));
  }

  // The topmost one of that name; "row1/m_pBtnBuy" is the one in the row.
  static engine::Node* find(const std::string& name) { return engine::findSeen(name); }
  static bool appears(const std::string& name) {
    return runUntil([&] { return find(name) != nullptr; });
  }
  static int shownPage() { return Halvorn::Game::shownPageId(); }

  static void tap(engine::Point at) {
    // A person looks first at what has come under the finger.
    while (engine::director().touches().isRepeatedTap(at)) {
      engine::director().stepWithoutDrawing(1.0f / 60);
    }
    tapAtOnce(at);
  }
  static void tapAtOnce(engine::Point at) {
    engine::director().touches().began(0, at);
    engine::director().touches().ended(0, at);
  }
  static void tap(const std::string& name) {
    const engine::Node* node = find(name);
    ASSERT_TRUE(node) << name;
    tap(engine::middleOf(*node));
  }
  static void drag(engine::Point from, engine::Point to) {
    engine::director().touches().began(0, from);
    engine::director().touches().moved(0, to);
    engine::director().touches().ended(0, to);
  }
  static void type(const std::string& name, const std::string& text) {
    auto* input = dynamic_cast<engine::EditBox*>(find(name));
    ASSERT_TRUE(input) << name;
    input->setText("");
    input->attach();
    engine::keyboard::insertText(text);
    input->detach();
  }
  // Of the label, or of the labels in it.
  static std::string text(const engine::Node* node) {
    if (!node) return "";
    const auto* label = dynamic_cast<const engine::Label*>(node);
    std::string all = label ? label->text() : "";
    for (const auto& child : node->children()) {
      all += text(child.get());
    }
    return all;
  }
  static std::string text(const std::string& name) {
    const engine::Node* node = find(name);
    EXPECT_TRUE(node) << name;
    return text(node);
  }
  // Whether a floating tip that contains this text was requested in the last five seconds.
  static bool wasTipShown(const std::string& text) { return Halvorn::wasTipShown(text); }
  static bool wasTipShown(uint32_t textId) { return Halvorn::wasTipShown(Halvorn::GameString(textId)); }

  TemporaryFolder folder_;
  std::unique_ptr<Peer> servers_;
};
