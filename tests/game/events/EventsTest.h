#pragma once

#include "Classes/GameLogic/State/Events.h"
#include "Classes/UI/Events/OpenBoardEvent.h"
#include "tests/game/heroes/HeroesTest.h"

namespace Halvorn {

// A rich player of level 40. Tests send him home, and tell him which board events are open.
class EventsTest : public HeroesTest {
 protected:
  struct Event {
    uint16_t id;
    uint32_t progress = 0;  // has another meaning in each event, like `claimed`
    int32_t claimed = 0;
    uint32_t secondsLeft = 90000;
  };
  static void receiveEvents(std::initializer_list<Event> events) {
    peer::Body body;
    body.u16(static_cast<uint16_t>(events.size()));
    for (const Event& event : events) {
      body.u16(event.id).u32(event.secondsLeft).u32(event.progress).i32(event.claimed).zeros(8);
    }
    receive(12, 18, body);
  }
  // Taps a button, and returns whether the client has sent a request that the player waits for.
  static bool tapSendsRequest(const std::string& button) {
    skipPendingReplies();
    tap(button);
    const bool isRequestSent = Data::g_Loading != Data::WaitPhase::None;
    skipPendingReplies();
    return isRequestSent;
  }
  static peer::Body reward(uint8_t kind, uint16_t id, uint32_t count, uint64_t uid) {
    return peer::Body().u8(kind).u16(id).u32(count).u64(uid).zeros(8);
  }
  static peer::Body items(uint16_t id, uint32_t count, uint64_t uid) { return reward(Thing::Item, id, count, uid); }
};

}  // namespace Halvorn
