#pragma once

#include <cstdint>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>

// The encryption and the format of the connections between clients and the login and game servers. In memory, a message
// is a packet. On the wire, it is a frame.
namespace peer {

constexpr size_t kLongestBody = 4095;  // bytes, in both directions

using MessageId = std::pair<uint8_t, uint8_t>;  // main id and sub id

struct Packet {
  uint8_t main = 0;  // main id
  uint8_t sub = 0;   // sub id
  std::string body;
};

// The keys of one connection. The server generates them, and sends them to the client in the key block.
struct Keys {
  uint32_t mask = 0;     // XORed with the length and the number of each frame that the client sends
  std::string scramble;  // key for scramble(): 16 letters and digits
  std::string swap;      // a permutation of "1234", which clients store, but never use

  static Keys random();
};

// Returns the key block, which consists of the first 32 bytes that a server sends on each connection. It contains the
// keys, encrypted with the handshake key. The handshake key has 8 bytes, and is the same for the client and all
// servers.
std::string keyBlock(const Keys& keys, std::string_view handshakeKey);

// XORs the bytes from the offset `from` on with the repeated key. A second call restores the old bytes.
void scramble(std::string& bytes, size_t from, std::string_view key);

// Returns the checksum at the end of each frame that a client sends. It uses the table of the common CRC-32, but shifts
// the sum to the left instead of to the right. So the results differ.
uint32_t checksum(std::string_view bytes);

// Returns the frame in which a server sends the packet. Throws if the body is longer than kLongestBody.
std::string serverFrame(const Packet& packet, const Keys& keys);

// Parses the frames that one client sends. The client numbers them from 0. This object checks the numbers, so it must
// receive all frames.
class ClientFrames {
 public:
  // Exception for bytes that aren't the client's next frame. The bytes after them can't be parsed either.
  struct Damaged : std::runtime_error {
    using std::runtime_error::runtime_error;
  };

  explicit ClientFrames(Keys keys) : keys_(std::move(keys)) {}

  // Removes the first frame from `bytes`, and returns its packet. If the frame isn't complete yet, returns nothing and
  // leaves `bytes` unchanged. Throws `Damaged` if `bytes` don't begin with the client's next frame.
  std::optional<Packet> takePacket(std::string_view& bytes);

 private:
  Keys keys_;
  uint32_t nextFrameNumber_ = 0;
};

}  // namespace peer
