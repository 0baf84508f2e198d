#pragma once

#include <cstdint>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

namespace peer {

constexpr size_t kLongestBody = 4095;

struct Packet {
  uint8_t main = 0;
  uint8_t sub = 0;
  std::string body;
};

// What both ends of a connection scramble with. The server makes it up and sends it first, in the key block.
struct Keys {
  uint32_t mask = 0;
  std::string scramble;  // 16 characters
  std::string swap;      // a permutation of 1234; clients keep it and never use it

  static Keys random();
};

// The 32 bytes that open every connection, encrypted under the 8 bytes that clients and servers share.
std::string keyBlock(const Keys& keys, std::string_view handshakeKey);

// Scrambles and, applied again, restores.
void scramble(std::string& bytes, size_t from, std::string_view key);

uint32_t checksum(std::string_view bytes);

// A packet as a server sends it.
std::string serverFrame(const Packet& packet, const Keys& keys);

// Takes apart what one client sends, from its first frame on.
class ClientFrames {
 public:
  struct Damaged : std::runtime_error {
    using std::runtime_error::runtime_error;
  };

  explicit ClientFrames(Keys keys) : keys_(std::move(keys)) {}

  // Takes the next frame off the front of `bytes`; none while it has not come whole. Throws `Damaged` when it cannot be
  // a client's next frame; nothing after it can be read then.
  std::optional<Packet> next(std::string_view& bytes);

 private:
  Keys keys_;
  uint32_t sequence_ = 0;
};

}  // namespace peer
