#pragma once

#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/United.h"
#include "tests/game/heroes/HeroesTest.h"
#include "tests/peer/Messages.h"

namespace Halvorn {

// Base class for tests of a player who leads a guild of level 1 and is in its hall.
class GuildTest : public HeroesTest {
 protected:
  using Body = peer::Body;
  using enum Data::GuildMember::Post;
  static constexpr uint32_t kPlayer = 1001, kOtherPlayer = 50;  // role ids of the player and of another member
  static constexpr uint32_t kGuild = 107, kNoGuild = 0;         // guild ids

  void SetUp() override {
    HeroesTest::SetUp();
    Data::g_player.roleId = kPlayer;
    Data::g_player.vipLevel = 8;
    openHub(kPlayerLevel);
    enterHall();
  }
  static void enterHall() {
    receiveMembership(kGuild);
    receiveGuild(Leader);
    allowNextTap();
  }

  // --- Messages of the server ---

  // Simulates the server's message with the data of the player's guild. The game then opens the guild hall, unless an
  // open screen has requested the data for its refresh, or the player has stopped waiting for the data.
  static void receiveGuild(uint8_t ownPost = Leader, uint8_t level = 1, const std::string& notice = "hello") {
    constexpr size_t kNameSize = 24, kNoticeSize = 128, kEndOfNotice = sizeof kGuild + kNameSize + kNoticeSize;
    constexpr uint8_t kMembers = 3, kExerciseLevel = 1, kCampLevel = 0;
    constexpr uint32_t kExperience = 300, kFund = 500, kRequiredPower = 1000, kDungeonProgress = 1;
    Body guild;
    guild.u32(kGuild).text("Tide", kNameSize).raw(notice).padTo(kEndOfNotice);
    guild.u8(kMembers).u8(level).u32(kExperience).u32(kFund).zeros(4);
    guild.u32(kRequiredPower).u32(kDungeonProgress).u8(kExerciseLevel).u8(kCampLevel);
    receive(message::OwnGuild, guild.raw(member(kPlayer, ownPost).bytes()));
  }

  // Values of the guild. All members receive them after each change.
  struct Values {
    uint8_t level = 1;
    uint32_t experience = 0;
    uint32_t fund = 500;
    uint32_t requiredPower = 1000;
  };
  static void receiveGuildValues(const Values& values) {
    constexpr uint32_t kDungeonProgress = 1;
    constexpr uint8_t kMembers = 3, kCampLevel = 0, kExerciseLevel = 1;
    Body body;
    body.u32(kGuild).u8(kMembers).u8(values.level).u32(values.experience).u32(values.fund).zeros(4);
    body.u32(values.requiredPower).u32(kDungeonProgress).u8(kCampLevel).u8(kExerciseLevel);
    receive(message::GuildUpdate, body);
  }

  // Simulates the server's message about the player's own membership. kNoGuild means that he isn't a member of any
  // guild now.
  static void receiveMembership(uint32_t guildId) {
    constexpr uint32_t kContribution = 90;
    receive(message::Membership, Body().u32(guildId).u32(kContribution).zeros(7));
  }
  struct Members {
    uint8_t ownPost, otherPost;
    int otherHoursAway = 0;  // 0 if the other member is online
  };
  // Simulates the server's list of the guild's members: first the other member, and then the player. The game then
  // opens the popup with the list, unless an open screen has requested the list for its refresh, or the player has
  // stopped waiting for the list.
  static void receiveMembers(const Members& members) {
    constexpr uint32_t kCount = 2;
    constexpr int kOnline = 0;
    const Body other = member(kOtherPlayer, members.otherPost).i32(members.otherHoursAway);
    const Body player = member(kPlayer, members.ownPost).i32(kOnline);
    receive(message::ListMembers, Body().u32(kCount).raw(other.bytes()).raw(player.bytes()));
    allowNextTap();
  }
  // Simulates the server's message about the new post of a member.
  static void receiveNewPost(uint32_t roleId, uint32_t post) {
    receive(message::ChangePost, Body().u32(roleId).u32(post));
  }

  // Returns how many requests with this id are waiting for their replies.
  static auto countPendingRequests(peer::MessageId id) {
    const auto idOf = [](const Data::PendingRequest& request) {
      return peer::MessageId(request.mainId, request.subId);
    };
    return std::ranges::count(Data::g_pendingRequests, id, idOf);
  }

  // --- Screens ---

  // Lets all open screens request their new data by themselves, as they do when a day begins.
  static void letOpenScreensRequestNewData() { root()->requestDataOfOpenScreens(); }
  static size_t countPopups() { return root()->popupNode()->children().size(); }

 private:
  static Body member(uint32_t roleId, uint8_t post) {
    constexpr uint32_t kLevel = 40, kContribution = 90;
    const std::string name = "Li" + std::to_string(roleId);
    return Body().u32(roleId).text(name, 24).u8(post).zeros(1).u32(kLevel).zeros(8).u32(kContribution);
  }
};

}  // namespace Halvorn
