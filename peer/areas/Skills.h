#pragma once

#include <cstdint>
#include <vector>

#include "peer/Session.h"
#include "peer/Things.h"

namespace peer {

// A role's progress with skills, and with the explorations in which heroes find skills.
struct SkillState {
  static constexpr const char* kName = "mastery";

  // The lead hero learns skills by himself when the player reaches certain levels. This is the highest player level for
  // which he has received them.
  int learnt = 0;

  // Number of times that the player has ever refreshed a partner's skills. The price rises with it.
  int refreshes = 0;

  // --- Explorations (see Exploration.cpp) ---

  int cave = 0;          // index of the next cave
  int64_t restedAt = 0;  // end of the heroes' rest, in milliseconds since 1970
  int silverTrips = 0;   // today's explorations for silver
  int goldTrips = 0;     // today's explorations for ingots

  // Whether the heroes have seen omens in the last exploration. If so, they find an additional skill in the next one.
  bool omens = false;

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(SkillState, learnt, cave, restedAt, silverTrips, goldTrips, refreshes,
                                              omens)
};

// Lets the lead hero use the skills that the player has just gained: each one replaces a lower level of the same skill
// in the hero's slots. If this changes any slot, sends the hero and all skills. `gains` can also contain other things.
void useBetterSkills(Session& session, const std::vector<Gain>& gains);

}  // namespace peer
