#pragma once

#include <cstdint>
#include <vector>

#include "peer/Bytes.h"

namespace peer {

// Reads the unique ids of `count` objects.
inline std::vector<uint64_t> readUids(Reader& request, size_t count) {
  std::vector<uint64_t> uids(count);
  for (uint64_t& uid : uids) {
    uid = request.u64();
  }
  return uids;
}

// Returns a list of objects for a message: their number in one byte, and then their unique ids.
inline Body uidList(const std::vector<uint64_t>& uids) {
  Body list;
  list.u8(static_cast<uint8_t>(uids.size()));
  for (const uint64_t uid : uids) {
    list.u64(uid);
  }
  return list;
}

}  // namespace peer
