#pragma once

#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/United.h"
#include "tests/game/heroes/HeroesTest.h"

namespace Halvorn {

// Somebody who leads a guild of level 1, and stands in its hall.
class GuildTest : public HeroesTest {
 protected:
  using Body = peer::Body;
  static constexpr uint32_t kOwn = 1001, kOther = 50, kGuild = 107;

  void SetUp() override {
    HeroesTest::SetUp();
    Data::g_player.roleId = kOwn;
    Data::g_player.vipLevel = 8;
    goHome(40);
    enterHall();
  }
  static void enterHall() {
    receive(21, 12, membership(kGuild));
    receive(21, 2, guild(kGuild).raw(member(kOwn, 2).bytes()));
    skipPendingReplies();
  }

  static Body guild(uint32_t id, uint8_t level = 1, uint32_t experience = 300, const std::string& notice = "hello") {
    Body body;
    body.u32(id).text("Tide", 24).raw(notice).padTo(156).u8(3).u8(level);
    return body.u32(experience).u32(500).u32(0).u32(1000).u32(1).u8(1).u8(0);
  }
  static Body member(uint32_t id, uint8_t post) {
    return Body().u32(id).text("Li" + std::to_string(id), 24).u8(post).u8(0).u32(40).zeros(8).u32(90);
  }
  static Body membership(uint32_t guild) { return Body().u32(guild).u32(90).u8(0).u8(0).u8(0).u32(0); }
  static void receiveMembers(uint8_t ownPost, uint8_t otherPost, int hoursAway = 0) {
    Body body;
    body.u32(2).raw(member(kOther, otherPost).bytes()).i32(hoursAway).raw(member(kOwn, ownPost).bytes()).i32(0);
    receive(21, 7, body);
    skipPendingReplies();
  }
};

}  // namespace Halvorn
