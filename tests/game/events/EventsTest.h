#pragma once

#include "Classes/GameLogic/State/Events.h"
#include "Classes/UI/Events/OpenBoardEvent.h"
#include "tests/game/heroes/HeroesTest.h"

namespace Halvorn {

// A rich player of level 40. The hub is still closed, so that tests can change the player before they call openHub().
class EventsTest : public HeroesTest {
 protected:
  // A board event. `progress` is usually a number of ingots that the player has recharged or spent, and `claimed` a
  // mask of the rewards that he has claimed. In some events, these two fields mean something else. Then a comment
  // explains them.
  struct Event {
    uint16_t id;
    uint32_t progress = 0;
    int32_t claimed = 0;
    uint32_t secondsLeft = 90000;
  };
  // Simulates the server's list of the open board events.
  static void receiveEvents(std::initializer_list<Event> events) {
    constexpr uint8_t kEventList = 18;  // sub id
    peer::Body body;
    body.u16(static_cast<uint16_t>(events.size()));
    for (const Event& event : events) {
      body.u16(event.id).u32(event.secondsLeft).u32(event.progress).i32(event.claimed).zeros(8);
    }
    receive(12, kEventList, body);
  }
  // Taps a button. Returns whether this sends a request that makes the player wait for its reply.
  static bool tapSendsRequest(const std::string& button) {
    allowNextTap();
    tap(button);
    const bool isRequestSent = hasSentRequest();
    allowNextTap();
    return isRequestSent;
  }

  static constexpr uint16_t kWine = 500;  // item id

  // These functions return the record of a reward, in the format that most messages use. The items go to the pile with
  // the unique id pileUid(id).
  static peer::Body items(uint16_t id, uint32_t count) {
    return peer::Body().u8(Thing::Item).u16(id).u32(count).u64(pileUid(id)).zeros(8);
  }
  static peer::Body silver(uint32_t amount) {
    constexpr size_t kIdsOfObjects = 16;  // bytes
    return peer::Body().u8(Thing::Silver).zeros(2).u32(amount).zeros(kIdsOfObjects);
  }
};

}  // namespace Halvorn
