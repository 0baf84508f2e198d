#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <vector>

#include "Classes/NetWork/Ciphers.h"
#include "Classes/NetWork/NetMemoryPool.h"

namespace Halvorn::Net {

// The first 32 bytes that a server sends on each connection. They contain the keys for the connection's frames.
using KeyBlock = std::array<uint8_t, 32>;

// DES key with which the key block is encrypted. The client and all servers have the same one.
using HandshakeKey = std::array<uint8_t, 8>;

// Converts the packets of one connection to frames, and received frames to packets. A frame is the encrypted form in
// which a packet is transmitted.
class Frames {
 public:
  // Reads the keys for a new connection from its key block. The next sent frame has the number 0 again.
  void ReadKey(KeyBlock block, const HandshakeKey& handshakeKey);

  // Results of FormatSend if it has written nothing.
  static constexpr int kBodyTooLong = -1;
  static constexpr int kNoRoom = -2;

  // Writes the frame of a packet to `target`, which has room for `room` bytes. Returns the length of the frame, or
  // kNoRoom if it is longer than that. Returns kBodyTooLong if no frame can contain the packet's body.
  int FormatSend(const _SNetPacket& packet, uint8_t* target, size_t room);

  // Result of ParseRecv.
  struct Parsed {
    // Number of parsed bytes. The caller keeps the bytes after them, and passes them again when more bytes have arrived
    // or a packet was released.
    size_t bytes;

    // Reason why the remaining bytes weren't parsed.
    enum {
      // The next frame hasn't arrived completely, or there are no more bytes.
      FrameIncomplete,
      // The pool has no packet for the next frame.
      PoolFull,
      // The next frame has an impossible length, so nothing after it can be read.
      Broken,
    } stopReason;
  };

  // Decrypts all complete frames at the beginning of the received bytes. Appends a packet from the pool to `packets`
  // for each frame. Frames with invalid contents are skipped.
  Parsed ParseRecv(uint8_t* bytes, size_t length, CNetMemoryPool& pool, std::vector<_SNetPacket*>& packets);

 private:
  bool parseContent(uint8_t* content, size_t contentLength, CNetMemoryPool& pool, std::vector<_SNetPacket*>& packets);

  // Mask with which the length and the number of each sent frame are XORed.
  uint32_t headerMask_ = 0;
  uint32_t nextFrameNumber_ = 0;
  std::array<uint8_t, NP_XORKeyLen> xorKey_{};

  // Only the first invalid frame of a connection is logged. Otherwise an attacker could fill the log.
  bool hasLoggedInvalidFrame_ = false;
};

}  // namespace Halvorn::Net
