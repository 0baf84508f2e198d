#include <fstream>

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/United.h"
#include "tests/game/GameTest.h"
#include "tests/peer/Messages.h"
#include "tests/peer/PeerTest.h"

namespace Halvorn {
namespace {

using enum Data::GuildMember::Post;

namespace texts {
constexpr uint32_t officer = 849;
}

// Two members of a guild who are signed in to the same test servers: the player and the leader. The game sends the
// player's requests, and the test itself sends those of the leader. The other two members are bots.
class GuildMembersTest : public GameTest {
 protected:
  static constexpr uint32_t kPlayer = 1001, kBot = 951;  // role ids
  static constexpr const char* kGuildButton = "m_BtnUnion";
  static constexpr const char* kLastOfFourMembers = "row3";

  void SetUp() override {
    GameTest::SetUp();
    saveGuild();
    startTestServers();  // the servers load the guild
    signInPlayer();
    signInLeader();
    ASSERT_TRUE(appears(kGuildButton));
  }
  // Saves the player's role and a guild. The member 1002 will be the leader, who has post 2.
  void saveGuild() const {
    const auto role = folder_.path / "role.json";
    std::ofstream(role) << R"({"level": 20, "world": {"guilds": {"founded": 1, "all": [{"id": 101, "name": "Tide",
        "level": 3, "members": [{"id": 1002, "post": 2}, {"id": 1001}, {"id": 951}, {"id": 952}]}]}}})";

    // Starts test servers that only save the contents of the file, and end.
    const std::string noMisbehaviour;
    constexpr int kSecondsBetweenBattles = 0;
    Peer(folder_.path, noMisbehaviour, kSecondsBetweenBattles, {"--prepare", role}).end();
  }
  void signInPlayer() {
    ASSERT_TRUE(appears("account"));
    type("account", "tour");
    type("password", "tour123");
    tap("login");
    ASSERT_TRUE(runUntil([] { return root()->status() == Game::CRootScene::InGame && !isWaitingForReply(); }));
  }
  // Creates an account and a role for the leader. The role gets the next free id, which is 1002. So it is the member
  // 1002 of the saved guild.
  void signInLeader() {
    constexpr size_t kKeyOffset = 4, kNameOffset = 14, kNameSize = 40;  // in the reply
    // Without a name and a password, the server creates a new account.
    const std::string device = "and_0123456789", noName, noPassword;
    Client login(servers_->loginPort(), Peer::kKey);
    login.send(message::LogIn, peer::Body().i32(0).text(noName, 40).text(noPassword, 24).text(device, 64).zeros(6));
    const std::string reply = login.expect(message::LogIn);
    const Account account{
        .accepted = true, .key = at<uint64_t>(reply, kKeyOffset), .name = textAt(reply, kNameOffset, kNameSize)};

    leader_ = std::make_unique<Client>(servers_->gamePort(), Peer::kKey);
    leader_->send(message::EnterGame, entry(account));
    leader_->expect(message::NoRole);
    leader_->send(message::CreateRole, newRole("LinQiuye"));
    leader_->expect(message::Chapter);
  }
  void leaderChangesPlayersPost(uint32_t newPost) {
    leader_->send(message::ChangePost, peer::Body().u32(kPlayer).u32(newPost));
  }
  void leaderExpelsABot() { leader_->send(message::ExpelMember, peer::Body().u32(kBot)); }
  void openMemberListAsOfficer() {
    leaderChangesPlayersPost(Officer);
    ASSERT_TRUE(runUntil([] { return Data::g_united.post == Officer; }));
    root()->ClosePopups();  // the announcement board has opened after the login
    tap(kGuildButton);
    ASSERT_TRUE(runUntil([] { return shownPage() == Page::GuildHall && !isWaitingForReply(); }));
    tap("m_pMemBtn");
    ASSERT_TRUE(appears(kLastOfFourMembers));
  }

  std::unique_ptr<Client> leader_;
};

TEST_F(GuildMembersTest, TipNamesThePlayersNewPost) {
  leaderChangesPlayersPost(Officer);
  EXPECT_TRUE(runUntil([] { return wasTipShown(texts::officer); }));
  EXPECT_EQ(Data::g_united.post, Officer);
}

TEST_F(GuildMembersTest, ExpelledMemberDisappearsFromTheOpenList) {
  openMemberListAsOfficer();
  leaderExpelsABot();
  EXPECT_TRUE(runUntil([] { return !find(kLastOfFourMembers); })) << "the list must only have three members now";
}

TEST_F(GuildMembersTest, ButtonToManageTheGuildDisappearsWhenThePlayerIsNoLongerAnOfficer) {
  const char* const manageGuild = "m_pBtnManage";
  openMemberListAsOfficer();
  EXPECT_TRUE(find(manageGuild));
  leaderChangesPlayersPost(Ordinary);
  EXPECT_TRUE(runUntil([&] { return !find(manageGuild); })) << "the player is an ordinary member now";
}

}  // namespace
}  // namespace Halvorn
