#pragma once

#include "peer/Session.h"
#include "peer/Things.h"

namespace peer {

// What the lead hero has learnt takes the place of the lower copy that he carries.
void carry(Session& session, const Gain& learnt);

}  // namespace peer
