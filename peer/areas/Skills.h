#pragma once

#include <cstdint>
#include <vector>

#include "peer/Session.h"
#include "peer/Things.h"

namespace peer {

// What the role remembers about its skills and explorations.
struct Mastery {
  static constexpr const char* kName = "mastery";
  int learnt = 0;     // the lead hero has learned all his skills up to this level
  int refreshes = 0;  // paid replacements of partners' skills

  // Explorations, see Exploration.cpp.
  int cave = 0;          // index of the cave where the next exploration leads
  int64_t restedAt = 0;  // end of the heroes' rest, in milliseconds since 1970
  int silverTrips = 0;   // today's explorations for silver
  int goldTrips = 0;     // today's explorations for ingots
  bool omens = false;    // the next exploration finds one more skill

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Mastery, learnt, cave, restedAt, silverTrips, goldTrips, refreshes, omens)
};

// Lets the lead hero use new skills: each of them replaces a lower level of the same skill in his slots. Sends him and
// his skills if this has changed anything. `gains` can also contain other things.
void carry(Session& session, const std::vector<Gain>& gains);

}  // namespace peer
