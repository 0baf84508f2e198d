#include <fstream>

#include "Classes/Base/NoticeParser.h"
#include "Classes/Requests/Shop.h"
#include "tests/game/GameTest.h"
#include "tests/network/Proxy.h"

namespace Halvorn {
namespace {

// A player with heroes and money, whose connection to the game server can be cut.
class LostConnection : public GameTest {
 protected:
  void SetUp() override {
    GameTest::SetUp();
    NoticeParser::inst().enabled = false;
    const std::filesystem::path role = folder_.path / "role.json";
    std::ofstream(role) << R"({"level": 40, "ingots": 5000, "silver": 900000})";
    servers_ = std::make_unique<Peer>(folder_.path, "", 0, std::vector<std::string>{"--prepare", role});
    proxy_ = std::make_unique<Proxy>(servers_->gamePort());
    Config::handshakeKey = Peer::kKey;
    Config::g_szIpAddress = "127.0.0.1";
    Config::g_szServerPort = std::to_string(servers_->loginPort());
    GameNet::LoadLoginServerInfo();
    GameNet::connectLoginServer();
    root()->setStatus(Game::CRootScene::WaitForServerList);
  }

  static bool isInGame() {
    return root()->status() == Game::CRootScene::InGame && !busy() && !GameNet::g_bReconnectBlag &&
           GameNet::getSocketStatus() == Net::NetTcpUnit::NS_Running;
  }

  // As often as it takes. With a cut, after so many bytes of the game server.
  void enter(int cutAfter = -1) {
    ASSERT_TRUE(until([] { return root()->status() == Game::CRootScene::Login && !busy(); }));
    for (auto& server : GameNet::g_gsServerList)
      server.port = proxy_->port();
    if (cutAfter >= 0) proxy_->cutAfter(cutAfter);
    for (int attempt = 0; attempt < 3 && !isInGame(); ++attempt) {
      GameNet::initializeLoginInfo("tour", "tour123");
      root()->doLsLogin();
      until([] { return isInGame() || (root()->status() == Game::CRootScene::Login && !busy()); }, 20);
    }
    ASSERT_TRUE(until(isInGame));
  }
  void leave() {
    root()->SetLoginStatus(1);
    run(0.2f);
  }

  static std::string owned() {
    const Data::CPlayer& player = Data::g_player;
    std::string all = "ingots " + std::to_string(player.ingots);
    for (const auto kind : {Data::EType::Item, Data::EType::Equip, Data::EType::Skill, Data::EType::Hero}) {
      all += "; ";
      for (const auto& [uid, object] : player.GetObjects(kind))
        all += " " + std::to_string(uid);
    }
    return all + "; mails " + std::to_string(player.mails.size()) + "; events " +
           std::to_string(player.GetServerEvent(1) ? Data::g_player.GetServerEvent(1)->placesLeft.size() : 0);
  }

  std::unique_ptr<Proxy> proxy_;
};

TEST_F(LostConnection, AmidTheLoginTakesNothing) {
  enter();
  run(2);
  const std::string whole = owned();
  for (const int bytes : {10, 60, 150, 700, 1000, 2500, 6000}) {
    leave();
    enter(bytes);
    EXPECT_TRUE(until([&] { return owned() == whole; }, 10)) << bytes << "\n" << owned() << "\n" << whole;
  }
}

TEST_F(LostConnection, BetweenAPurchaseAndItsAnswerTakesNothing) {
  enter();
  const size_t heroes = Data::g_player.GetObjects(Data::EType::Hero).size();
  const uint32_t ingots = Data::g_player.ingots;
  proxy_->cutAfter(0);
  GameNet::draw(GameNet::Draw::TenForIngots);
  ASSERT_TRUE(until([] { return tipped(2000); }));
  ASSERT_TRUE(until(isInGame));
  EXPECT_TRUE(until([&] { return Data::g_player.GetObjects(Data::EType::Hero).size() > heroes; }, 10));
  EXPECT_LT(Data::g_player.ingots, ingots);
  run(2);
  const std::string after = owned();
  leave();
  enter();
  EXPECT_TRUE(until([&] { return owned() == after; }, 10)) << owned() << "\n" << after;
}

// What was sold on the way out of the line is no longer there.
TEST_F(LostConnection, WhatTheServerNoLongerNamesLeavesTheBag) {
  enter();
  run(2);
  const std::string whole = owned();
  Data::g_player.Put(Data::CEquip::CreateEquip(101, 987654321));
  ASSERT_NE(owned(), whole);
  proxy_->cutAfter(0);
  GameNet::askForGoods(GameNet::GoodsOf::Mall);
  ASSERT_TRUE(until([] { return GameNet::g_bReconnectBlag; }));
  EXPECT_TRUE(until([&] { return isInGame() && owned() == whole; }, 20)) << owned() << "\n" << whole;
}

}  // namespace
}  // namespace Halvorn
