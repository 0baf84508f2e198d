#pragma once

#include <cstdint>
#include <span>

#include "Classes/NetWork/Request.h"

namespace Halvorn::GameNet {

// Appends a list of unique ids to a request: their number in one byte, then eight bytes for each id.
inline Request& appendUidList(Request& request, std::span<const uint64_t> uids) {
  request.U8(static_cast<uint8_t>(uids.size()));
  for (const uint64_t uid : uids) {
    request.U64(uid);
  }
  return request;
}

}  // namespace Halvorn::GameNet
