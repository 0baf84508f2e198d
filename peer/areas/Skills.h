#pragma once

#include <cstdint>
#include <vector>

#include "peer/Session.h"
#include "peer/Things.h"

namespace peer {

// State of the role's skills, and of the explorations in which heroes find skills.
struct SkillState {
  static constexpr const char* kName = "mastery";
  int learnt = 0;     // player level up to which the lead hero has learned his skills
  int refreshes = 0;  // all refreshes of partners' skills so far

  // Explorations, see Exploration.cpp.
  int cave = 0;          // index of the cave for the next exploration
  int64_t restedAt = 0;  // end of the heroes' rest, in milliseconds since 1970
  int silverTrips = 0;   // today's explorations for silver
  int goldTrips = 0;     // today's explorations for ingots
  bool omens = false;    // whether the next exploration finds one more skill

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(SkillState, learnt, cave, restedAt, silverTrips, goldTrips, refreshes,
                                              omens)
};

// Puts newly gained skills into the lead hero's slots, if he uses lower levels of the same skills there. Sends him and
// his skills if this has changed anything. `gains` can also contain other things.
void useBetterSkills(Session& session, const std::vector<Gain>& gains);

}  // namespace peer
