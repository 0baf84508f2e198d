#pragma once

#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/United.h"
#include "tests/game/heroes/HeroesTest.h"

namespace Halvorn {

// A player who leads a guild of level 1 and is in its hall.
class GuildTest : public HeroesTest {
 protected:
  using Body = peer::Body;
  using enum Data::GuildMember::Post;
  static constexpr uint32_t kOwnRole = 1001, kOtherRole = 50;  // role ids of two members
  static constexpr uint32_t kGuild = 107, kNoGuild = 0;

  // Sub ids of messages with main id 21.
  enum GuildMessage : uint8_t { GuildData = 2, JoinReply = 3, Membership = 12, ShopGoods = 13, GuildValues = 20 };
  enum MemberMessage : uint8_t { MemberExpelled = 6, MemberList = 7, NewPost = 10, ExerciseResult = 24 };

  void SetUp() override {
    HeroesTest::SetUp();
    Data::g_player.roleId = kOwnRole;
    Data::g_player.vipLevel = 8;
    goHome(40);
    enterHall();
  }
  static void enterHall() {
    receiveMembership(kGuild);
    receiveGuild(Leader);
    skipPendingReplies();
  }

  // Sends the data of the player's guild. This opens the hall, unless the player has stopped waiting for the data or an
  // open screen has requested them for itself.
  static void receiveGuild(uint8_t ownPost, uint8_t level = 1, const std::string& notice = "hello") {
    constexpr size_t kEndOfNotice = 156;  // offset
    constexpr uint8_t kMembers = 3, kExerciseLevel = 1, kCampLevel = 0;
    constexpr uint32_t kExperience = 300, kFund = 500, kRequiredPower = 1000, kDungeonProgress = 1;
    Body body;
    body.u32(kGuild).text("Tide", 24).raw(notice).padTo(kEndOfNotice).u8(kMembers).u8(level).u32(kExperience);
    body.u32(kFund).zeros(4).u32(kRequiredPower).u32(kDungeonProgress).u8(kExerciseLevel).u8(kCampLevel);
    receive(21, GuildData, body.raw(member(kOwnRole, ownPost).bytes()));
  }

  // Sends the values that all members receive after each change. The guild's fund is always kNewFund.
  struct Values {
    uint8_t members = 3;
    uint8_t level = 1;
    uint32_t experience = 0;
    uint32_t requiredPower = 1000;
  };
  static constexpr uint32_t kNewFund = 700;
  static void receiveGuildValues(const Values& values) {
    constexpr uint32_t kDungeonProgress = 1;
    constexpr uint8_t kCampLevel = 0, kExerciseLevel = 1;
    Body body;
    body.u32(kGuild).u8(values.members).u8(values.level).u32(values.experience).u32(kNewFund).zeros(4);
    body.u32(values.requiredPower).u32(kDungeonProgress).u8(kCampLevel).u8(kExerciseLevel);
    receive(21, GuildValues, body);
  }

  // Sends the player's membership in this guild. With kNoGuild, he has left his guild.
  static void receiveMembership(uint32_t guildId) {
    constexpr uint32_t kContribution = 90;
    receive(21, Membership, Body().u32(guildId).u32(kContribution).zeros(7));
  }
  // Sends a list of two members, the other one and then the player. This opens the list, with the same exceptions as
  // receiveGuild.
  static void receiveMembers(uint8_t ownPost, uint8_t otherPost, int otherHoursAway = 0) {
    constexpr uint32_t kCount = 2;
    constexpr int kOnline = 0;
    Body body;
    body.u32(kCount).raw(member(kOtherRole, otherPost).bytes()).i32(otherHoursAway);
    receive(21, MemberList, body.raw(member(kOwnRole, ownPost).bytes()).i32(kOnline));
    skipPendingReplies();
  }
  static void receiveNewPost(uint32_t roleId, uint32_t post) { receive(21, NewPost, Body().u32(roleId).u32(post)); }

 private:
  static Body member(uint32_t roleId, uint8_t post) {
    constexpr uint32_t kLevel = 40, kContribution = 90;
    const std::string name = "Li" + std::to_string(roleId);
    return Body().u32(roleId).text(name, 24).u8(post).zeros(1).u32(kLevel).zeros(8).u32(kContribution);
  }
};

}  // namespace Halvorn
