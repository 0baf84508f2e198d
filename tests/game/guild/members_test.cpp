#include <fstream>

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/United.h"
#include "tests/game/GameTest.h"
#include "tests/peer/PeerTest.h"

namespace Halvorn {
namespace {

using enum Data::GuildMember::Post;

// Two members of a guild at the same test servers. One plays in the game, and the test sends the requests of the other
// one, who is the leader. The guild has two further members.
class GuildMembersTest : public GameTest {
 protected:
  static constexpr uint32_t kPlayer = 1001, kOtherMember = 951;
  enum GuildRequest : uint8_t { Expel = 6, SetPost = 10 };

  void SetUp() override {
    GameTest::SetUp();
    const auto role = folder_.path / "role.json";
    std::ofstream(role) << R"({"level": 20, "world": {"guilds": {"founded": 1, "all": [{"id": 101, "name": "Tide",
        "level": 3, "members": [{"id": 1002, "post": 2}, {"id": 1001}, {"id": 951}, {"id": 952}]}]}}})";
    Peer(folder_.path, "", 0, {"--prepare", role}).end();  // saves the role and the guild
    startTestServers();
    signInPlayer();
    signInLeader();
  }
  void signInPlayer() {
    ASSERT_TRUE(appears("account"));
    type("account", "tour");
    type("password", "tour123");
    tap("login");
    ASSERT_TRUE(runUntil([] { return root()->status() == Game::CRootScene::InGame && !isWaitingForReply(); }));
  }
  void signInLeader() {
    Client login(servers_->loginPort(), Peer::kKey);
    login.send(1, 6, peer::Body().i32(0).text("", 40).text("", 24).text("and_0123456789", 64).zeros(6));
    const std::string account = login.expect(1, 6);
    const auto accountKey = at<uint64_t>(account, 4);
    const std::string accountName = textAt(account, 14, 40);
    leader_ = std::make_unique<Client>(servers_->gamePort(), Peer::kKey);
    leader_->send(2, 29, entry({true, accountKey, accountName}));
    leader_->expect(2, 6);
    leader_->send(2, 4, newRole("LinQiuye"));
    leader_->expect(2, 11);
  }
  void setPlayersPost(uint32_t post) { leader_->send(21, SetPost, peer::Body().u32(kPlayer).u32(post)); }

  std::unique_ptr<Client> leader_;
};

TEST_F(GuildMembersTest, PlayerSeesAtOnceWhatTheLeaderChanges) {
  constexpr uint32_t kOfficerText = 849;
  ASSERT_TRUE(appears("m_BtnUnion"));
  setPlayersPost(Officer);
  EXPECT_TRUE(runUntil([] { return wasTipShown(kOfficerText); })) << "the tip doesn't need the list of members";
  EXPECT_EQ(Data::g_united.post, Officer);

  root()->ClosePopups();  // the announcement board
  tap("m_BtnUnion");
  ASSERT_TRUE(appears("m_pMemBtn"));
  ASSERT_TRUE(runUntil([] { return !isWaitingForReply(); }));
  tap("m_pMemBtn");
  ASSERT_TRUE(appears("row3"));
  EXPECT_TRUE(find("m_pBtnManage"));
  leader_->send(21, Expel, peer::Body().u32(kOtherMember));
  EXPECT_TRUE(runUntil([] { return !find("row3"); })) << "the open list loses the expelled member";
  setPlayersPost(Ordinary);
  EXPECT_TRUE(runUntil([] { return !find("m_pBtnManage"); }));
}

}  // namespace
}  // namespace Halvorn
