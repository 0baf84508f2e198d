#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <vector>

#include "Classes/NetWork/Ciphers.h"
#include "Classes/NetWork/NetMemoryPool.h"

namespace Halvorn::Net {

// Key that the client and the servers share. It encrypts the key block.
using HandshakeKey = std::array<uint8_t, 8>;

// The first 32 bytes that a server sends on each connection. They have the keys for its frames.
using KeyBlock = std::array<uint8_t, 32>;

// Turns the packets of one connection into frames, which are their scrambled form on the wire, and back.
class Frames {
 public:
  // Takes over the keys for a new connection. The numbers of sent frames begin at 0 again.
  void ReadKey(KeyBlock block, const HandshakeKey& handshakeKey);

  // Writes the frame of a packet to `target`, which has room for `room` bytes. Returns the length of the frame, or one
  // of these values if nothing was written:
  static constexpr int kBodyTooLong = -1;  // for any frame
  static constexpr int kNoRoom = -2;
  int FormatSend(const _SNetPacket& packet, uint8_t* target, size_t room);

  // Result of ParseRecv.
  struct Parsed {
    // Number of bytes that are done. The caller passes the other ones again, together with those received later.
    size_t bytes;

    // Why the other bytes aren't done.
    enum {
      More,      // there is no complete frame left
      PoolFull,  // there is no free packet for the next frame
      Broken,    // the next frame is impossibly long, so that nothing after it can be read
    } stoppedFor;
  };

  // Takes packets out of the pool for all complete frames in the received bytes, and appends them to `packets`. Frames
  // with invalid contents are left out.
  Parsed ParseRecv(uint8_t* bytes, size_t length, CNetMemoryPool& pool, std::vector<_SNetPacket*>& packets);

 private:
  uint32_t headerMask_ = 0;
  uint32_t nextFrameNumber_ = 0;
  std::array<uint8_t, NP_XORKeyLen> xorKey_{};
  bool hasLoggedInvalidFrame_ = false;  // logged once, or an attacker could fill the log
};

}  // namespace Halvorn::Net
