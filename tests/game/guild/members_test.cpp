#include <fstream>

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/United.h"
#include "tests/game/GameTest.h"
#include "tests/peer/PeerTest.h"

namespace Halvorn {
namespace {

// Two players at the same servers: one plays the game, and the other one leads their guild.
class TwoMembers : public GameTest {
 protected:
  static constexpr uint32_t kPlayer = 1001, kStranger = 951;

  void SetUp() override {
    GameTest::SetUp();
    const auto role = folder_.path / "role.json";
    std::ofstream(role) << R"({"level": 20, "world": {"guilds": {"founded": 1, "all": [{"id": 101, "name": "Tide",
        "level": 3, "members": [{"id": 1002, "post": 2}, {"id": 1001}, {"id": 951}, {"id": 952}]}]}}})";
    Peer(folder_.path, "", 0, {"--prepare", role}).end();  // which leaves all that behind
    startTestServers();
    ASSERT_TRUE(appears("account"));
    type("account", "tour");
    type("password", "tour123");
    tap("login");
    ASSERT_TRUE(runUntil([] { return root()->status() == Game::CRootScene::InGame && !isWaitingForReply(); }));

    Client login(servers_->loginPort(), Peer::kKey);
    login.send(1, 6, peer::Body().i32(0).text("", 40).text("", 24).text("and_0123456789", 64).zeros(6));
    const std::string account = login.expect(1, 6);
    leader_ = std::make_unique<Client>(servers_->gamePort(), Peer::kKey);
    leader_->send(2, 29, entry({true, at<uint64_t>(account, 4), textAt(account, 14, 40)}));
    leader_->expect(2, 6);
    leader_->send(2, 4, newRole("LinQiuye"));
    leader_->expect(2, 11);
  }

  std::unique_ptr<Client> leader_;
};

TEST_F(TwoMembers, SeeWhatBecomesOfTheOther) {
  ASSERT_TRUE(appears("m_BtnUnion"));
  leader_->send(21, 10, peer::Body().u32(kPlayer).u32(1));
  EXPECT_TRUE(runUntil([] { return wasTipShown(849); })) << "who has never looked at the members";
  EXPECT_EQ(Data::g_united.post, 1);

  root()->ClosePopups();  // the board of the day's events
  tap("m_BtnUnion");
  ASSERT_TRUE(appears("m_pMemBtn"));
  ASSERT_TRUE(runUntil([] { return !isWaitingForReply(); }));
  tap("m_pMemBtn");
  ASSERT_TRUE(appears("row3"));
  EXPECT_TRUE(find("m_pBtnManage"));
  leader_->send(21, 6, peer::Body().u32(kStranger));
  EXPECT_TRUE(runUntil([] { return !find("row3"); })) << "in the list that stands open";
  leader_->send(21, 10, peer::Body().u32(kPlayer).u32(0));
  EXPECT_TRUE(runUntil([] { return !find("m_pBtnManage"); }));
}

}  // namespace
}  // namespace Halvorn
