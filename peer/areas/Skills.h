#pragma once

#include "peer/Session.h"
#include "peer/Things.h"

namespace peer {

// Each skill among what has come takes the place of the lower copy that the lead hero carries.
void carry(Session& session, const std::vector<Gain>& gains);

}  // namespace peer
