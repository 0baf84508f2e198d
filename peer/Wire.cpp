#include "peer/Wire.h"

#include <sodium.h>

#include <array>

#include "peer/Bytes.h"
#include "peer/Des.h"

namespace peer {
namespace {

// Returns the lookup table of the common CRC-32 (the reflected one), which has a value for each byte.
constexpr std::array<uint32_t, 256> checksumTable() {
  constexpr uint32_t kPolynomial = 0xEDB88320;
  std::array<uint32_t, 256> table{};
  for (uint32_t byte = 0; byte < table.size(); ++byte) {
    uint32_t value = byte;
    for (int bit = 0; bit < 8; ++bit) {
      const bool isLowestBitSet = value & 1;
      value >>= 1;
      if (isLowestBitSet) value ^= kPolynomial;
    }
    table[byte] = value;
  }
  return table;
}

}  // namespace

Keys Keys::random() {
  static constexpr std::string_view kCharacters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";
  Keys keys{.mask = randombytes_random(), .scramble = std::string(16, ' '), .swap = "1234"};
  for (char& character : keys.scramble) {
    character = kCharacters[randombytes_uniform(kCharacters.size())];
  }

  // Shuffles the digits: from the last position on, swaps the digit there with a random one that isn't behind it.
  constexpr uint32_t kLastPosition = 3;
  for (uint32_t position = kLastPosition; position > 0; --position) {
    const uint32_t otherPosition = randombytes_uniform(position + 1);
    std::swap(keys.swap[position], keys.swap[otherPosition]);
  }
  return keys;
}

std::string keyBlock(const Keys& keys, std::string_view handshakeKey) {
  constexpr size_t kSize = 32;
  const Body block = Body().zeros(4).u32(keys.mask).raw(keys.scramble).raw(keys.swap).padTo(kSize);
  return des(block.bytes(), handshakeKey, DesMode::Encrypt);
}

void scramble(std::string& bytes, size_t from, std::string_view key) {
  // The key repeats for all complete words of 4 bytes. If one to three bytes follow them, the key begins anew there.
  // The client does the same.
  const size_t length = bytes.size() - from;
  const size_t wordsEnd = length - length % 4;
  for (size_t i = 0; i < wordsEnd; ++i) {
    bytes[from + i] ^= key[i % key.size()];
  }
  for (size_t i = wordsEnd; i < length; ++i) {
    bytes[from + i] ^= key[i - wordsEnd];
  }
}

uint32_t checksum(std::string_view bytes) {
  static constexpr auto kTable = checksumTable();
  uint32_t sum = 0;
  for (const char byte : bytes) {
    sum = kTable[sum >> 24] ^ (sum << 8 | static_cast<uint8_t>(byte));
  }
  return sum;
}

std::string serverFrame(const Packet& packet, const Keys& keys) {
  if (packet.body.size() > kLongestBody) throw std::logic_error("a body is too long for one frame");

  // The length counts all bytes after itself, and isn't scrambled.
  constexpr size_t kLengthSize = 2;
  constexpr uint16_t kHeadSize = 4;  // sub id, main id and body size
  const auto bodySize = static_cast<uint16_t>(packet.body.size());
  const auto length = static_cast<uint16_t>(kHeadSize + bodySize);
  std::string frame = Body().u16(length).u8(packet.sub).u8(packet.main).u16(bodySize).raw(packet.body).bytes();
  scramble(frame, kLengthSize, keys.scramble);
  return frame;
}

std::optional<Packet> ClientFrames::takePacket(std::string_view& bytes) {
  // A frame consists of
  // - the number of bytes after this field (2 bytes) and the frame's number (4 bytes), both XORed with the mask,
  // - the sub id, the main id and the size of the body (2 bytes),
  // - the body,
  // - the checksum of everything before it (4 bytes).
  //
  // Everything after the first two bytes is scrambled.
  constexpr size_t kLengthSize = 2;
  constexpr size_t kChecksumSize = 4;
  constexpr size_t kLengthWithoutBody = 4 + 1 + 1 + 2 + kChecksumSize;  // number, ids, body size, checksum

  if (bytes.size() < kLengthSize) return std::nullopt;
  const size_t length = Reader(bytes).u16() ^ (keys_.mask & 0xFFFF);
  const bool isPossible = length >= kLengthWithoutBody && length <= kLengthWithoutBody + kLongestBody;
  if (!isPossible) throw Damaged("a frame has an impossible length");
  const size_t frameSize = kLengthSize + length;
  if (bytes.size() < frameSize) return std::nullopt;

  std::string frame(bytes.substr(0, frameSize));
  bytes.remove_prefix(frameSize);
  scramble(frame, kLengthSize, keys_.scramble);

  Reader reader(frame);
  reader.raw(kLengthSize);
  const uint32_t frameNumber = reader.u32() ^ keys_.mask;
  if (frameNumber != nextFrameNumber_) throw Damaged("a frame does not have the next number");

  Packet packet;
  packet.sub = reader.u8();
  packet.main = reader.u8();
  const size_t bodySize = reader.u16();
  if (bodySize != length - kLengthWithoutBody) throw Damaged("the size of a body does not fit the length of its frame");
  packet.body = reader.raw(bodySize);

  const uint32_t receivedChecksum = reader.u32();
  const std::string_view checkedBytes = std::string_view(frame).substr(0, frameSize - kChecksumSize);
  if (receivedChecksum != checksum(checkedBytes)) throw Damaged("a frame has a wrong checksum");

  ++nextFrameNumber_;
  return packet;
}

}  // namespace peer
