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
  std::string scramble;  // 16 letters and digits, for scramble()
  std::string swap;      // a permutation of "1234", which clients store, but never use

  static Keys random();
};

// Returns the first 32 bytes that a server sends on each connection: the keys, encrypted with the handshake key. The
// client and all servers have the same handshake key, which has 8 bytes.
std::string keyBlock(const Keys& keys, std::string_view handshakeKey);

// XORs the bytes with the key, beginning at the offset `from`. A second call restores them.
void scramble(std::string& bytes, size_t from, std::string_view key);

// Returns the checksum at the end of each frame that a client sends. It isn't the common CRC-32, although it uses the
// same table: here, each byte shifts the checksum to the left and becomes its lowest byte.
uint32_t checksum(std::string_view bytes);

// Returns the frame in which a server sends the packet. Throws if the body is longer than kLongestBody.
std::string serverFrame(const Packet& packet, const Keys& keys);

// Parses the frames that one client sends. It must receive all of them, because it checks their numbers.
class ClientFrames {
 public:
  // Exception for bytes that aren't the client's next frame. The bytes after them can't be parsed either.
  struct Damaged : std::runtime_error {
    using std::runtime_error::runtime_error;
  };

  explicit ClientFrames(Keys keys) : keys_(std::move(keys)) {}

  // Removes the first frame from `bytes`, and returns its packet. If the frame isn't complete yet, returns nothing and
  // leaves `bytes` unchanged. Throws `Damaged`.
  std::optional<Packet> takePacket(std::string_view& bytes);

 private:
  Keys keys_;
  uint32_t nextFrameNumber_ = 0;
};

}  // namespace peer
