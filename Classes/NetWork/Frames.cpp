#include "Classes/NetWork/Frames.h"

#include <cstring>
#include <optional>
#include <utility>

#include "Classes/Core/Assert.h"
#include "Classes/Core/Logger.h"
#include "Classes/NetWork/Checksum.h"

namespace Halvorn::Net {
namespace {

// Stands before the body in every received frame.
struct Header {
  uint8_t subId, mainId;
  uint16_t bodyLength;
};
constexpr size_t kLongestReceived = sizeof(Header) + NM_MaxPackDataLen;

template <class T>
T load(const uint8_t* bytes) {
  T value;
  std::memcpy(&value, bytes, sizeof value);
  return value;
}

template <class T>
uint8_t* store(uint8_t* bytes, T value) {
  std::memcpy(bytes, &value, sizeof value);
  return bytes + sizeof value;
}

// None when the frame cannot hold what it says; the first time the log tells. Leaves the frame as it is.
std::optional<Header> readHeader(const uint8_t* frame, size_t length, const uint8_t* key, bool& isTold) {
  Header header{};
  if (length >= sizeof header) {
    std::array<uint8_t, sizeof header> bytes = load<decltype(bytes)>(frame);
    XORDecrypt(bytes.data(), bytes.size(), key);
    header = load<Header>(bytes.data());
  }
  const bool isTooLong = header.bodyLength > NM_MaxPackDataLen;
  if (!isTooLong && header.bodyLength + sizeof header <= length) return header;
  if (std::exchange(isTold, true)) return {};
  if (isTooLong) {
    Logger::LogWarn("1-NetTcpUnit::ParseRecv. Id[%d], Size[%d]", header.mainId << 8 | header.subId, header.bodyLength);
  } else {
    Logger::LogWarn("1-NetTcpUnit::ParseRecv. Size[%d], Offset[%zu], iLen[%zu]", header.bodyLength, sizeof header,
                    length);
  }
  return {};
}

}  // namespace

void Frames::ReadKey(KeyBlock block, const HandshakeKey& handshakeKey) {
  ecb_crypt(handshakeKey.data(), block.data(), block.size(), DES_DECRYPT);
  headerMask_ = load<uint32_t>(&block[4]);
  const auto* key = reinterpret_cast<const char*>(&block[8]);
  const size_t length = strnlen(key, xorKey_.size());
  HALVORN_CHECK(length == NP_XORKeyLen, "strlen(_XORKey) == NP_XORKeyLen");
  xorKey_.fill(0);
  std::memcpy(xorKey_.data(), key, length);
  sequence_ = 0;
  isNonsenseTold_ = false;
}

int Frames::FormatSend(const _SNetPacket& packet, uint8_t* target, size_t room) {
  const uint16_t body = packet.bodyLength;
  if (body >= NM_MaxPackDataLen) return -1;
  if (body + 14u > room) return -2;
  uint8_t* at = store(target, static_cast<uint16_t>((body + 12) ^ headerMask_));
  at = store(at, headerMask_ ^ sequence_++);
  *at++ = packet.subId;
  *at++ = packet.mainId;
  at = store(at, body);
  std::memcpy(at, packet.body(), body);
  at += body;
  at = store(at, GenerateCRC32(target, at - target));
  XORCrypt(target + 2, at - target - 2, xorKey_.data());
  return static_cast<int>(at - target);
}

Frames::Parsed Frames::ParseRecv(uint8_t* bytes, size_t length, CNetMemoryPool& pool,
                                 std::vector<_SNetPacket*>& packets) {
  size_t done = 0;
  while (length - done >= 2) {
    const size_t frameLength = load<uint16_t>(bytes + done);
    if (frameLength > kLongestReceived) {
      Logger::LogError("1-Parse NetWork Packet out of range. PacketLen[%zu]", frameLength);
      return {done, Parsed::Broken};
    }
    if (length - done - 2 < frameLength) break;
    uint8_t* frame = bytes + done + 2;
    if (const auto header = readHeader(frame, frameLength, xorKey_.data(), isNonsenseTold_)) {
      _SNetPacket* packet = pool.ExtractFreePacket(header->bodyLength);
      if (!packet) return {done, Parsed::PoolFull};  // the frame is still scrambled, and can come again
      XORDecrypt(frame, frameLength, xorKey_.data());
      packet->subId = header->subId;
      packet->mainId = header->mainId;
      std::memcpy(packet->body(), frame + sizeof(Header), header->bodyLength);
      packets.push_back(packet);
    }
    done += 2 + frameLength;
  }
  return {done, Parsed::More};
}

}  // namespace Halvorn::Net
