#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Classes/NetWork/Ciphers.h"
#include "Classes/NetWork/NetMemoryPool.h"

namespace Halvorn::Net {

using HandshakeKey = std::array<uint8_t, 8>;
using KeyBlock = std::array<uint8_t, 32>;

// How the packets of one connection become bytes, and bytes packets. Knows no socket.
class Frames {
 public:
  // Takes the keys from the first 32 bytes that the server sends. Sent frames are numbered from 0 again.
  void ReadKey(KeyBlock block, const HandshakeKey& handshakeKey);

  // Writes the packet's frame and returns its length. Writes nothing and returns -1 for a body that is too long for
  // any frame, -2 for a frame that does not fit into the room.
  int FormatSend(const _SNetPacket& packet, uint8_t* target, size_t room);

  // Reads the whole frames at the head of what was received. Frames that make no sense are left out.
  struct Parsed {
    size_t bytes;                                // those done with; the others must come again, with what follows them
    enum { More, PoolFull, Broken } stoppedFor;  // more bytes, a free packet, or for good
  };
  Parsed ParseRecv(uint8_t* bytes, size_t length, CNetMemoryPool& pool, std::vector<_SNetPacket*>& packets);

 private:
  uint32_t headerMask_ = 0;
  uint32_t sequence_ = 0;
  std::array<uint8_t, NP_XORKeyLen> xorKey_{};
  bool isNonsenseTold_ = false;  // once a connection: whoever is on the line could fill the log
};

}  // namespace Halvorn::Net
