#pragma once

#include <arpa/inet.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>

#include <chrono>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

#include "peer/Bytes.h"
#include "peer/Des.h"
#include "peer/Sockets.h"
#include "peer/Wire.h"

// Returns a connection to a port of this computer.
inline peer::Descriptor connectTo(int port) {
  peer::Descriptor socket(::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0));
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_port = htons(static_cast<uint16_t>(port));
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  if (connect(socket.number(), reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0) {
    throw std::runtime_error("cannot connect");
  }
  return socket;
}

// A simple client of the login server or the game server. Every function that receives something waits until it has
// arrived, or until `patience` is over.
class Client {
 public:
  static constexpr int kLong = 30000;  // milliseconds

  // Connects and receives the keys of the connection.
  Client(int port, std::string handshakeKey, int milliseconds = kLong)
      : patience(milliseconds), socket_(connectTo(port)) {
    constexpr size_t kHandshakeKeySize = 8, kKeyBlockSize = 32;
    handshakeKey.resize(kHandshakeKeySize);
    const std::string block = peer::des(read(kKeyBlockSize), handshakeKey, peer::DesMode::Decrypt);
    if (block.empty()) return;

    peer::Reader reader(block);
    reader.u32();  // unused
    keys.mask = reader.u32();
    keys.scramble = reader.raw(16);
    keys.swap = reader.raw(4);
  }

  // Sends a message. Does nothing if the client has received no keys.
  void send(peer::MessageId id, const peer::Body& body = {}) { send(id.first, id.second, body); }
  void send(uint8_t main, uint8_t sub, const peer::Body& body = {}) {
    if (keys.scramble.empty()) return;
    const std::string frame = clientFrame({main, sub, body.bytes()}, keys, sequence_++);
    ::send(socket_.number(), frame.data(), frame.size(), MSG_NOSIGNAL);
  }

  // Returns the encrypted frame in which a client sends a packet. `sequence` is the number of the frame, from 0.
  static std::string clientFrame(const peer::Packet& packet, const peer::Keys& keys, uint32_t sequence) {
    const size_t size = packet.body.size();
    peer::Body frame;
    frame.u16(static_cast<uint16_t>((size + 12) ^ keys.mask)).u32(keys.mask ^ sequence);
    frame.u8(packet.sub).u8(packet.main).u16(static_cast<uint16_t>(size)).raw(packet.body);
    std::string bytes = frame.u32(peer::checksum(frame.bytes())).bytes();
    peer::scramble(bytes, 2, keys.scramble);
    return bytes;
  }

  // Returns the next message, or nothing if the connection has ended or no message arrives in time.
  std::optional<peer::Packet> receive() {
    const std::string lengthField = read(sizeof(uint16_t));
    if (lengthField.empty()) return std::nullopt;
    const uint16_t length = peer::Reader(lengthField).u16();
    std::string frame = read(length);
    if (frame.empty()) return std::nullopt;

    longest = std::max<size_t>(longest, length);
    peer::scramble(frame, 0, keys.scramble);
    peer::Reader reader(frame);
    const uint8_t sub = reader.u8(), main = reader.u8();
    const uint16_t size = reader.u16();
    return peer::Packet{main, sub, std::string(reader.raw(size))};
  }

  // Returns all messages up to the next one with this id. Throws if it doesn't arrive in time.
  std::vector<peer::Packet> receiveUntil(peer::MessageId id) { return receiveUntil(id.first, id.second); }
  std::vector<peer::Packet> receiveUntil(uint8_t main, uint8_t sub) {
    using Clock = std::chrono::steady_clock;
    // Other messages can arrive again and again, so the patience of receive() isn't enough.
    const auto end = Clock::now() + std::chrono::milliseconds(patience);
    std::vector<peer::Packet> packets;
    for (auto packet = receive(); packet && Clock::now() < end; packet = receive()) {
      packets.push_back(std::move(*packet));
      if (packets.back().main == main && packets.back().sub == sub) return packets;
    }
    throw std::runtime_error("message " + std::to_string(main) + "/" + std::to_string(sub) + " hasn't arrived");
  }
  // Waits for the next message with this id, and returns its body. Skips all messages before it.
  std::string expect(peer::MessageId id) { return expect(id.first, id.second); }
  std::string expect(uint8_t main, uint8_t sub) { return receiveUntil(main, sub).back().body; }

  peer::Keys keys;
  bool ended = false;  // whether the server has closed the connection
  size_t longest = 0;  // length of the longest received frame
  int patience;        // longest time that a function waits, in milliseconds

 private:
  // Returns exactly `size` bytes, or none if the connection ends or they don't arrive in time.
  std::string read(size_t size) {
    std::string bytes(size, '\0');
    for (size_t done = 0; done < size;) {
      pollfd polled{socket_.number(), POLLIN, 0};
      if (poll(&polled, 1, patience) != 1) return "";
      const ssize_t count = recv(socket_.number(), bytes.data() + done, size - done, 0);
      if (count <= 0) {
        ended = true;
        return "";
      }
      done += count;
    }
    return bytes;
  }

  peer::Descriptor socket_;
  uint32_t sequence_ = 0;
};
