#pragma once

#include "Classes/GameLogic/State/Events.h"
#include "Classes/UI/Events/OpenBoardEvent.h"
#include "tests/game/heroes/HeroesTest.h"

namespace Halvorn {

// A rich player of level 40 at home, with events that the server has told of.
class EventsTest : public HeroesTest {
 protected:
  struct Event {
    uint16_t id;
    uint32_t progress = 0;
    int32_t claimed = 0;
    uint32_t seconds = 90000;
  };
  static void tell(std::initializer_list<Event> events) {
    peer::Body body;
    body.u16(static_cast<uint16_t>(events.size()));
    for (const Event& event : events) {
      body.u16(event.id).u32(event.seconds).u32(event.progress).i32(event.claimed).zeros(8);
    }
    receive(12, 18, body);
  }
  // Whether the tap has asked the server for something.
  static bool asks(const std::string& button) {
    skipPendingReplies();
    tap(button);
    const bool asked = Data::g_Loading != 0;
    skipPendingReplies();
    return asked;
  }
  static peer::Body reward(uint8_t kind, uint16_t id, uint32_t count, uint64_t uid) {
    return peer::Body().u8(kind).u16(id).u32(count).u64(uid).u64(0);
  }
};

}  // namespace Halvorn
