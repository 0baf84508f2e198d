#include "peer/Wire.h"

#include <sodium.h>

#include <algorithm>
#include <array>

#include "peer/Bytes.h"
#include "peer/Des.h"

namespace peer {
namespace {

constexpr std::array<uint32_t, 256> checksumTable() {
  std::array<uint32_t, 256> table{};
  for (uint32_t i = 0; i < table.size(); ++i) {
    uint32_t value = i;
    for (int bit = 0; bit < 8; ++bit) {
      value = (value & 1 ? 0xEDB88320u : 0) ^ value >> 1;
    }
    table[i] = value;
  }
  return table;
}

}  // namespace

Keys Keys::random() {
  static constexpr std::string_view kLetters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";
  Keys keys{.mask = randombytes_random(), .scramble = std::string(16, ' '), .swap = "1234"};
  for (char& letter : keys.scramble) {
    letter = kLetters[randombytes_uniform(kLetters.size())];
  }
  for (uint32_t left = 4; left > 1; --left) {
    std::swap(keys.swap[left - 1], keys.swap[randombytes_uniform(left)]);
  }
  return keys;
}

std::string keyBlock(const Keys& keys, std::string_view handshakeKey) {
  const Body plain = Body().to(4).u32(keys.mask).raw(keys.scramble).raw(keys.swap).to(32);
  return des(plain.bytes(), handshakeKey, DesMode::Encrypt);
}

void scramble(std::string& bytes, size_t from, std::string_view key) {
  const size_t length = bytes.size() - from;
  const size_t whole = length - length % 4;
  for (size_t i = 0; i < length; ++i) {
    // What is left after the last whole word starts the key anew.
    bytes[from + i] ^= i < whole ? key[i % key.size()] : key[i - whole];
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
  const uint16_t size = static_cast<uint16_t>(packet.body.size());
  std::string frame = Body().u16(size + 4).u8(packet.sub).u8(packet.main).u16(size).raw(packet.body).bytes();
  scramble(frame, 2, keys.scramble);
  return frame;
}

std::optional<Packet> ClientFrames::next(std::string_view& bytes) {
  // length (masked), sequence (masked), sub id, main id, body length, body, checksum
  constexpr size_t kLengthSize = 2, kHeadSize = 10, kChecksumSize = 4;
  constexpr size_t kSmallest = kHeadSize - kLengthSize + kChecksumSize;
  if (bytes.size() < kLengthSize) return std::nullopt;
  const size_t length = Reader(bytes).u16() ^ (keys_.mask & 0xFFFF);
  if (length < kSmallest || length > kSmallest + kLongestBody) throw Damaged("a frame has an impossible length");
  if (bytes.size() < kLengthSize + length) return std::nullopt;

  std::string frame(bytes.substr(0, kLengthSize + length));
  bytes.remove_prefix(frame.size());
  scramble(frame, kLengthSize, keys_.scramble);

  Reader reader(frame);
  reader.raw(kLengthSize);
  if (reader.u32() != (keys_.mask ^ sequence_)) throw Damaged("a frame does not carry the next number");
  Packet packet;
  packet.sub = reader.u8();
  packet.main = reader.u8();
  if (reader.u16() != length - kSmallest) throw Damaged("a frame and its body disagree about the length");
  packet.body = reader.raw(length - kSmallest);
  if (reader.u32() != checksum(std::string_view(frame).substr(0, frame.size() - kChecksumSize))) {
    throw Damaged("a frame has a wrong checksum");
  }
  ++sequence_;
  return packet;
}

}  // namespace peer
