#include "Classes/NetWork/Frames.h"

#include <cstring>

#include "Classes/Core/Assert.h"
#include "Classes/Core/Logger.h"
#include "Classes/NetWork/Checksum.h"
#include "Classes/NetWork/Des.h"

namespace Halvorn::Net {
namespace {

// A frame begins with the length of its *content*, which is everything after this length. The XOR cipher encrypts the
// content.
//
// The content of a received frame is a Header and the body.
//
// The content of a sent frame is the frame's number, a Header, the body, and the checksum of the whole frame before it.
// The length and the number are XORed with the header mask.
constexpr size_t kLengthSize = 2;
constexpr size_t kFrameNumberSize = 4;
constexpr size_t kChecksumSize = 4;

struct Header {
  uint8_t subId;
  uint8_t mainId;
  uint16_t bodyLength;
};
constexpr size_t kMaxReceivedContent = sizeof(Header) + NM_MaxPackDataLen;
constexpr size_t kSentBytesBesidesBody = kLengthSize + kFrameNumberSize + sizeof(Header) + kChecksumSize;

template <class T>
T load(const uint8_t* bytes) {
  T value;
  std::memcpy(&value, bytes, sizeof value);
  return value;
}

// Stores the value and returns the address after it.
template <class T>
uint8_t* store(uint8_t* bytes, T value) {
  std::memcpy(bytes, &value, sizeof value);
  return bytes + sizeof value;
}

// Returns the decrypted header of a received frame, but leaves the frame itself encrypted. Returns zeros if the content
// is too short for a header.
Header readHeader(const uint8_t* content, size_t contentLength, const uint8_t* xorKey) {
  if (contentLength < sizeof(Header)) return {};
  uint8_t bytes[sizeof(Header)];
  std::memcpy(bytes, content, sizeof bytes);
  XORDecrypt(bytes, sizeof bytes, xorKey);
  return load<Header>(bytes);
}

bool isBodyTooLong(const Header& header) { return header.bodyLength > NM_MaxPackDataLen; }

// Returns whether the body has an allowed length, and the frame's content is long enough for the header and the body.
bool isValid(const Header& header, size_t contentLength) {
  return !isBodyTooLong(header) && sizeof header + header.bodyLength <= contentLength;
}

void logInvalidFrame(const Header& header, size_t contentLength) {
  if (isBodyTooLong(header)) {
    const int id = header.mainId << 8 | header.subId;
    Logger::LogWarn("1-NetTcpUnit::ParseRecv. Id[%d], Size[%d]", id, header.bodyLength);
  } else {
    Logger::LogWarn("1-NetTcpUnit::ParseRecv. Size[%d], Offset[%zu], iLen[%zu]", header.bodyLength, sizeof header,
                    contentLength);
  }
}

}  // namespace

void Frames::ReadKey(KeyBlock block, const HandshakeKey& handshakeKey) {
  // Offsets in the decrypted block. The client doesn't use the other bytes.
  constexpr size_t kHeaderMaskOffset = 4, kXorKeyOffset = 8;
  ecb_crypt(handshakeKey.data(), block.data(), block.size(), DES_DECRYPT);
  headerMask_ = load<uint32_t>(&block[kHeaderMaskOffset]);

  // The XOR key should have 16 characters. If it has fewer, this is logged, and zeros fill the rest.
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
  const size_t frameLength = kSentBytesBesidesBody + bodyLength;
  if (frameLength > room) return kNoRoom;

  const auto contentLength = static_cast<uint16_t>(frameLength - kLengthSize);
  uint8_t* end = store(target, static_cast<uint16_t>(contentLength ^ headerMask_));
  end = store(end, nextFrameNumber_ ^ headerMask_);
  ++nextFrameNumber_;

  end = store(end, Header{.subId = packet.subId, .mainId = packet.mainId, .bodyLength = bodyLength});
  std::memcpy(end, packet.body(), bodyLength);
  end += bodyLength;

  // The checksum is computed before the content is encrypted.
  const uint32_t checksum = GenerateCRC32(target, end - target);
  store(end, checksum);
  XORCrypt(target + kLengthSize, contentLength, xorKey_.data());
  return static_cast<int>(frameLength);
}

Frames::Parsed Frames::ParseRecv(uint8_t* bytes, size_t length, CNetMemoryPool& pool,
                                 std::vector<_SNetPacket*>& packets) {
  size_t parsedBytes = 0;
  while (length - parsedBytes >= kLengthSize) {
    uint8_t* frame = bytes + parsedBytes;
    const size_t contentLength = load<uint16_t>(frame);
    if (contentLength > kMaxReceivedContent) {
      Logger::LogError("1-Parse NetWork Packet out of range. PacketLen[%zu]", contentLength);
      return {parsedBytes, Parsed::Broken};
    }

    const size_t frameLength = kLengthSize + contentLength;
    const bool isComplete = length - parsedBytes >= frameLength;
    if (!isComplete) break;

    const bool isParsed = parseContent(frame + kLengthSize, contentLength, pool, packets);
    if (!isParsed) return {parsedBytes, Parsed::PoolFull};
    parsedBytes += frameLength;
  }
  return {parsedBytes, Parsed::FrameIncomplete};
}

// Decrypts the content of a received frame and appends its packet to `packets`. Skips a content that isn't valid.
//
// Returns false if the pool has no packet for the frame. The content then stays encrypted, because the same frame is
// parsed again later.
bool Frames::parseContent(uint8_t* content, size_t contentLength, CNetMemoryPool& pool,
                          std::vector<_SNetPacket*>& packets) {
  const Header header = readHeader(content, contentLength, xorKey_.data());
  if (!isValid(header, contentLength)) {
    if (!hasLoggedInvalidFrame_) logInvalidFrame(header, contentLength);
    hasLoggedInvalidFrame_ = true;
    return true;
  }

  _SNetPacket* packet = pool.ExtractFreePacket(header.bodyLength);
  if (!packet) return false;
  XORDecrypt(content, contentLength, xorKey_.data());

  packet->subId = header.subId;
  packet->mainId = header.mainId;
  std::memcpy(packet->body(), content + sizeof header, header.bodyLength);
  packets.push_back(packet);
  return true;
}

}  // namespace Halvorn::Net
