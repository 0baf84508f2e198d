#include "Classes/GameLogic/State/Login.h"
#include "Classes/NetWork/Request.h"
#include "Classes/Requests/Login.h"
#include "Classes/Requests/Mail.h"
#include "Classes/UI/Login/RolePicker.h"
#include "tests/game/GameTest.h"

namespace Halvorn::GameNet {
namespace {

using peer::Body;
using testing::ElementsAre;

class LoginMessages : public GameTest {
 protected:
  // A list of servers with these numbers, and the accounts that the device has used.
  static Body servers(const std::vector<uint16_t>& numbers, const std::vector<std::string>& accounts = {}) {
    Body body;
    body.u16(static_cast<uint16_t>(numbers.size())).zeros(2);
    for (const uint16_t number : numbers) {
      body.text("127.0.0.1", 40).raw(std::string(28, 'n')).u16(number).u16(9).u32(0).u16(1).u8(0);
    }
    body.u32(static_cast<uint32_t>(accounts.size()));
    for (const std::string& account : accounts) {
      body.text(account, 40).text("pw-" + account, 24).u16(3).zeros(2);
    }
    return body;
  }
  static Body login(uint32_t result, bool hasAccount, const std::string& account) {
    return Body().u32(result).u64(0x0102030405060708).u16(hasAccount).text(account, 40).text("nick", 25);
  }
  static uint16_t selected() { return g_gsServerList.at(static_cast<size_t>(g_ServerIndex)).number; }
};

TEST_F(LoginMessages, TheServerListSelectsWhereThePlayerWasLast) {
  receive(1, 8, servers({}));
  EXPECT_TRUE(wasTipShown(246));

  receive(1, 8, servers({2, 3, 5}));
  EXPECT_EQ(selected(), 5) << "newcomers join the newest";
  EXPECT_TRUE(g_bFirstLogin);
  EXPECT_EQ(std::string(g_gsServerList[0].name), std::string(27, 'n')) << "the sender has left out the zero";

  ASSERT_TRUE(selectServer(2));
  EXPECT_FALSE(selectServer(4));
  receive(1, 8, servers({1, 2, 3, 5}));
  EXPECT_EQ(selected(), 2) << "the player's choice outlives the list it was made on";

  g_gsServerList.clear();
  receive(1, 8, servers({2, 3, 5}, {"first", "second"}));
  EXPECT_EQ(selected(), 3) << "that of the last account";
  EXPECT_FALSE(g_bFirstLogin);
  ASSERT_EQ(lastLoginInfo.size(), 2u);
  EXPECT_STREQ(getLoginInfo(1)->account, "second");
  EXPECT_EQ(loginPassword(*getLoginInfo(1)), "pw-second");

  receive(1, 8, servers({2, 3}, {"third"}));
  EXPECT_STREQ(getLoginInfo(0)->account, "first") << "what the device knows by itself wins";

  lastLoginInfo.clear();
  std::string cut = servers({2}, {"first", "second"}).bytes();
  cut.pop_back();
  receive(1, 8, Body().raw(cut));
  EXPECT_EQ(lastLoginInfo.size(), 1u);
}

TEST_F(LoginMessages, AnAcceptedAccountIsRemembered) {
  receive(1, 8, servers({2, 3, 5}));
  selectServer(3);
  initializeLoginInfo("ada", "secret1");

  receive(1, 6, login(1, true, "ada"));
  EXPECT_TRUE(wasTipShown(230));
  receive(1, 6, login(0, false, "ada"));
  EXPECT_TRUE(wasTipShown(246));
  EXPECT_TRUE(lastLoginInfo.empty());

  receive(1, 6, login(0, true, "ada"));
  ASSERT_EQ(lastLoginInfo.size(), 1u);
  EXPECT_EQ(getLoginInfo(0)->server.number, 3);
  EXPECT_EQ(loginPassword(*getLoginInfo(0)), "secret1");
  EXPECT_EQ(g_SelectedServerId, 3);
  EXPECT_EQ(g_qwRandKey[0], 8);
  EXPECT_EQ(g_TDAccountId, "127.0.0.1:9-ada");

  // The next one moves to the front, and it is the one that the login page offers.
  g_AccountIndex = 1;
  initializeLoginInfo("bob", "secret2");
  receive(1, 6, login(0, true, "bob"));
  EXPECT_STREQ(getLoginInfo(g_AccountIndex)->account, "bob");
}

TEST_F(LoginMessages, AMadeUpAccountJoinsTheNewestServerWithItsNameAsPassword) {
  receive(1, 8, servers({2, 3, 5}));
  selectServer(2);
  initializeLoginInfo("typed", "wrong1");  // and refused before
  sendAccountLogin("", "");
  receive(1, 6, login(0, true, "vorn1001"));
  EXPECT_EQ(g_SelectedServerId, 5);
  EXPECT_STREQ(g_szLoginAccount, "vorn1001");
  EXPECT_EQ(loginPassword(*getLoginInfo(0)), "vorn1001");
  EXPECT_EQ(text("mTipsInfo"), gameText(2203, "vorn1001")) << "for the next device";

  // It comes again until he has closed it, and for nobody else.
  const auto logIn = [](const char* account, const char* password) {
    root()->ClosePopups();
    initializeLoginInfo(account, password);
    receive(1, 6, login(0, true, account));
    return find("mTipsInfo") != nullptr;
  };
  EXPECT_FALSE(logIn("ada", "secret1"));
  EXPECT_TRUE(logIn("vorn1001", "vorn1001"));
  tap("mBtnClose");
  EXPECT_FALSE(logIn("vorn1001", "vorn1001"));

  // Where the device can't keep it, the player has to.
  const std::filesystem::path kept = folder_.path / "lastLoginInfo.bin";
  std::filesystem::remove(kept);
  std::filesystem::create_directory(kept);
  sendAccountLogin("", "");
  receive(1, 6, login(0, true, "vorn1002"));
  EXPECT_EQ(text("mTipsInfo"), gameText(1998, "vorn1002"));
}

TEST_F(LoginMessages, ARefusalAndANewConnectionEndEveryWait) {
  for (const uint8_t message : {1, 31}) {
    Request(10, 1).Send(Wait::SpinnerAfterSecond);
    receive(10, 5, Body().u8(0));
    EXPECT_EQ(Data::g_Loading, 1) << "this has come by itself";
    if (message == 31) sendHandleGameNetwork_Reconnect();
    receive(2, message, Body().i32(7));
    EXPECT_EQ(Data::g_Loading, 2) << +message;
  }
}

TEST_F(LoginMessages, HeartbeatsLostWithTheirConnectionAreForgotten) {
  Data::g_login.cWaitHeartBeatTime = 2;
  receive(2, 31);
  EXPECT_EQ(Data::g_login.cWaitHeartBeatTime, 0) << "or some lost connections end a healthy login";
}

TEST_F(LoginMessages, ALoginThatIsCutBetweenTwoPartsOfTheBagLosesNothing) {
  const auto role = Body().zeros(2).u16(1).padTo(588), item = Body().u16(1).zeros(6).u16(502).u8(0).u64(900).u32(3);
  receive(2, 8, role);
  receive(2, 9, item);
  g_bReconnectBlag = true;  // the heroes went with the connection
  receive(2, 8, role);
  receive(2, 9, item);
  receive(2, 7);
  ASSERT_TRUE(Data::g_player.GetItem(900));
  EXPECT_EQ(Data::g_player.GetItem(900)->GetPileNum(), 3u);
}

TEST_F(LoginMessages, WhatIsAskedBehindTheLoginOfALostConnectionIsAnswered) {
  const auto role = Body().zeros(2).u16(1).padTo(588);
  receive(2, 8, role);
  receive(16, 1, Body().u8(2).raw(Body().u32(5).padTo(389).bytes()).raw(Body().u32(9).padTo(389).bytes()));
  const auto isTaken = [](uint32_t mail) { return Data::g_player.mails.at(mail).taken != 0; };
  requestMailOpening(5);
  g_bReconnectBlag = true;
  sendHandleGameNetwork_Reconnect();
  Data::g_login.dwHeartBeatTime = 15;
  run(0.1f);
  EXPECT_EQ(Data::g_login.cWaitHeartBeatTime, 0) << "its answer would end the return too early";
  requestMailOpening(9);
  receive(2, 8, role);
  receive(16, 3, Body().u8(0));
  EXPECT_TRUE(isTaken(9));
  EXPECT_FALSE(isTaken(5)) << "that answer was lost";
}

TEST_F(LoginMessages, OneRoleEntersAtOnceAndOfSeveralThePlayerPicks) {
  receive(1, 8, servers({2}));
  Game::OpenInterface(Page::ReturningLogin);
  const auto roles = [](const std::vector<uint16_t>& levels) {
    Body body;
    body.u8(static_cast<uint8_t>(levels.size()));
    for (uint32_t id = 100; const uint16_t level : levels) {
      body.u32(id++).u16(level).text("role" + std::to_string(level), 24);
    }
    return body;
  };

  g_dlPlayerId = 9;
  receive(2, 72, roles({}));
  EXPECT_EQ(g_dlPlayerId, 0u);
  receive(2, 72, roles({7}));
  EXPECT_EQ(g_dlPlayerId, 100u);
  EXPECT_EQ(g_LoginSelectAccountLayer, nullptr);

  receive(2, 72, roles({5, 40, 12, 41, 1, 7}));
  ASSERT_TRUE(g_LoginSelectAccountLayer);
  run(0.1f);
  EXPECT_EQ(text(g_LoginSelectAccountLayer->find("role0")), "role41Lv.41");
  EXPECT_EQ(text(g_LoginSelectAccountLayer->find("role3")), "role7Lv.7");
  EXPECT_FALSE(find("role4"));

  // The page below is out of reach.
  tap(engine::Point{20, 20});
  tap("m_pBtnServer");
  EXPECT_EQ(shownPage(), Page::ReturningLogin);
  EXPECT_FALSE(wasTipShown(464));

  // The connection was made again: the same picker shows the new list.
  receive(2, 72, roles({3, 2}));
  run(0.1f);
  EXPECT_EQ(text("role0"), "role3Lv.3");
  EXPECT_FALSE(find("role2"));

  // Whoever taps on the login page means none of those who appear there.
  constexpr uint32_t kNoConnection = 2204;
  skipPendingReplies();
  const engine::Point first = find("role0")->toWorldSpace({20, 20});
  g_LoginSelectAccountLayer->removeFromParent();
  tapAtOnce(first);
  run(0.5f);
  receive(2, 72, roles({3, 2}));
  run(0.1f);
  tapAtOnce(first);
  EXPECT_FALSE(wasTipShown(kNoConnection));
  tap("role0");
  EXPECT_TRUE(wasTipShown(kNoConnection));
}

}  // namespace
}  // namespace Halvorn::GameNet
