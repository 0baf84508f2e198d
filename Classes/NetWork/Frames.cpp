#include "Classes/NetWork/Frames.h"

#include <cstring>

#include "Classes/Core/Assert.h"
#include "Classes/Core/Logger.h"
#include "Classes/NetWork/Checksum.h"
#include "Classes/NetWork/Des.h"

namespace Halvorn::Net {
namespace {

// A sent frame consists of
// - the number of bytes after this field (2 bytes) and the frame's number (4 bytes), both XORed with the header mask,
// - the sub id, the main id and the length of the body (2 bytes),
// - the body,
// - the checksum of everything before it (4 bytes).
//
// A received frame consists of the number of bytes after this field (2 bytes), a Header and the body.
//
// In both kinds of frames, the XOR cipher encrypts everything after the first field.
constexpr size_t kLengthSize = 2;
constexpr size_t kSentBytesBesidesBody = kLengthSize + 4 + 1 + 1 + 2 + 4;

struct Header {
  uint8_t subId;
  uint8_t mainId;
  uint16_t bodyLength;
};
constexpr size_t kMaxReceivedLength = sizeof(Header) + NM_MaxPackDataLen;

template <class T>
T load(const uint8_t* bytes) {
  T value;
  std::memcpy(&value, bytes, sizeof value);
  return value;
}

// Stores the value and returns the position after it.
template <class T>
uint8_t* store(uint8_t* bytes, T value) {
  std::memcpy(bytes, &value, sizeof value);
  return bytes + sizeof value;
}

// Returns the decrypted header of a received frame, but doesn't change the frame itself. Returns zeros if the frame is
// too short for a header.
Header readHeader(const uint8_t* frame, size_t frameLength, const uint8_t* xorKey) {
  if (frameLength < sizeof(Header)) return {};
  uint8_t bytes[sizeof(Header)];
  std::memcpy(bytes, frame, sizeof bytes);
  XORDecrypt(bytes, sizeof bytes, xorKey);
  return load<Header>(bytes);
}

bool isBodyTooLong(const Header& header) { return header.bodyLength > NM_MaxPackDataLen; }

bool isValid(const Header& header, size_t frameLength) {
  return !isBodyTooLong(header) && sizeof header + header.bodyLength <= frameLength;
}

void logInvalidFrame(const Header& header, size_t frameLength) {
  if (isBodyTooLong(header)) {
    const int id = header.mainId << 8 | header.subId;
    Logger::LogWarn("1-NetTcpUnit::ParseRecv. Id[%d], Size[%d]", id, header.bodyLength);
  } else {
    Logger::LogWarn("1-NetTcpUnit::ParseRecv. Size[%d], Offset[%zu], iLen[%zu]", header.bodyLength, sizeof header,
                    frameLength);
  }
}

}  // namespace

void Frames::ReadKey(KeyBlock block, const HandshakeKey& handshakeKey) {
  constexpr size_t kHeaderMaskOffset = 4, kXorKeyOffset = 8;
  ecb_crypt(handshakeKey.data(), block.data(), block.size(), DES_DECRYPT);
  headerMask_ = load<uint32_t>(&block[kHeaderMaskOffset]);

  // If the key has fewer than 16 characters, zeros fill the rest.
  const auto* xorKey = reinterpret_cast<const char*>(&block[kXorKeyOffset]);
  const size_t xorKeyLength = strnlen(xorKey, xorKey_.size());
  HALVORN_CHECK(xorKeyLength == NP_XORKeyLen, "strlen(_XORKey) == NP_XORKeyLen");
  xorKey_.fill(0);
  std::memcpy(xorKey_.data(), xorKey, xorKeyLength);

  nextFrameNumber_ = 0;
  hasLoggedInvalidFrame_ = false;
}

int Frames::FormatSend(const _SNetPacket& packet, uint8_t* target, size_t room) {
  const uint16_t bodyLength = packet.bodyLength;
  if (bodyLength >= NM_MaxPackDataLen) return kBodyTooLong;
  const size_t frameSize = kSentBytesBesidesBody + bodyLength;
  if (frameSize > room) return kNoRoom;

  const auto frameLength = static_cast<uint16_t>(frameSize - kLengthSize);
  uint8_t* end = store(target, static_cast<uint16_t>(frameLength ^ headerMask_));
  end = store(end, headerMask_ ^ nextFrameNumber_);
  ++nextFrameNumber_;

  end = store(end, packet.subId);
  end = store(end, packet.mainId);
  end = store(end, bodyLength);
  std::memcpy(end, packet.body(), bodyLength);
  end += bodyLength;
  store(end, GenerateCRC32(target, end - target));

  XORCrypt(target + kLengthSize, frameLength, xorKey_.data());
  return static_cast<int>(frameSize);
}

Frames::Parsed Frames::ParseRecv(uint8_t* bytes, size_t length, CNetMemoryPool& pool,
                                 std::vector<_SNetPacket*>& packets) {
  size_t done = 0;
  while (length - done >= kLengthSize) {
    const size_t frameLength = load<uint16_t>(bytes + done);
    if (frameLength > kMaxReceivedLength) {
      Logger::LogError("1-Parse NetWork Packet out of range. PacketLen[%zu]", frameLength);
      return {done, Parsed::Broken};
    }
    const bool isComplete = length - done - kLengthSize >= frameLength;
    if (!isComplete) break;

    uint8_t* frame = bytes + done + kLengthSize;
    const Header header = readHeader(frame, frameLength, xorKey_.data());
    if (isValid(header, frameLength)) {
      // The frame is decrypted only after there is a packet for it. Without a packet, the same frame is parsed again
      // later, so it must stay encrypted.
      _SNetPacket* packet = pool.ExtractFreePacket(header.bodyLength);
      if (!packet) return {done, Parsed::PoolFull};
      XORDecrypt(frame, frameLength, xorKey_.data());

      packet->subId = header.subId;
      packet->mainId = header.mainId;
      std::memcpy(packet->body(), frame + sizeof header, header.bodyLength);
      packets.push_back(packet);
    } else if (!hasLoggedInvalidFrame_) {
      logInvalidFrame(header, frameLength);
      hasLoggedInvalidFrame_ = true;
    }
    done += kLengthSize + frameLength;
  }
  return {done, Parsed::FrameIncomplete};
}

}  // namespace Halvorn::Net
