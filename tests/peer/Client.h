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
#include "tests/peer/Messages.h"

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
// arrived, but at most for the time in `patience`.
class Client {
 public:
  static constexpr int kLongPatience = 30000;  // milliseconds

  // Connects and receives the keys of the connection.
  Client(int port, std::string handshakeKey, int patienceInMilliseconds = kLongPatience)
      : patience(patienceInMilliseconds), socket_(connectTo(port)) {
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
  void send(peer::MessageId id, const peer::Body& body = {}) {
    if (keys.scramble.empty()) return;
    const std::string frame = clientFrame({id.first, id.second, body.bytes()}, keys, nextFrameNumber_);
    ++nextFrameNumber_;
    ::send(socket_.number(), frame.data(), frame.size(), MSG_NOSIGNAL);
  }

  // Returns the encrypted frame in which a client sends a packet. Clients number their frames from 0.
  static std::string clientFrame(const peer::Packet& packet, const peer::Keys& keys, uint32_t frameNumber) {
    constexpr size_t kLengthFieldSize = 2;
    constexpr size_t kOtherFieldsSize = 12;  // all fields but the length and the body
    const size_t bodySize = packet.body.size();
    const size_t length = kOtherFieldsSize + bodySize;  // the length field doesn't count itself
    peer::Body frame;
    frame.u16(static_cast<uint16_t>(length ^ keys.mask)).u32(frameNumber ^ keys.mask);
    frame.u8(packet.sub).u8(packet.main).u16(static_cast<uint16_t>(bodySize)).raw(packet.body);
    frame.u32(peer::checksum(frame.bytes()));
    std::string bytes = frame.bytes();
    peer::scramble(bytes, kLengthFieldSize, keys.scramble);
    return bytes;
  }

  // Returns the next message, or nothing if the connection has ended or no message arrives in time.
  std::optional<peer::Packet> receive() {
    const std::string lengthField = read(sizeof(uint16_t));
    if (lengthField.empty()) return std::nullopt;
    const uint16_t length = peer::Reader(lengthField).u16();
    std::string frame = read(length);
    if (frame.empty()) return std::nullopt;

    longestFrame = std::max<size_t>(longestFrame, length);
    peer::scramble(frame, 0, keys.scramble);
    peer::Reader reader(frame);
    const uint8_t sub = reader.u8(), main = reader.u8();
    const uint16_t bodySize = reader.u16();
    return peer::Packet{main, sub, std::string(reader.raw(bodySize))};
  }

  // Returns all messages up to the next one with this id. Throws if it doesn't arrive in time.
  std::vector<peer::Packet> receiveUntil(peer::MessageId id) {
    using Clock = std::chrono::steady_clock;
    // Each receive() begins to wait anew. Without a limit for all of them together, this function could wait forever,
    // because other messages can arrive again and again.
    const auto end = Clock::now() + std::chrono::milliseconds(patience);
    std::vector<peer::Packet> packets;
    std::string refusal;
    for (auto packet = receive(); packet && Clock::now() < end; packet = receive()) {
      const peer::MessageId receivedId(packet->main, packet->sub);
      if (receivedId == message::Refused) {
        refusal =
            ", but the server has refused a request for reason " + std::to_string(message::kReason.in(packet->body));
      }
      packets.push_back(std::move(*packet));
      if (receivedId == id) return packets;
    }
    throw std::runtime_error("message " + std::to_string(id.first) + "/" + std::to_string(id.second) +
                             " hasn't arrived" + refusal);
  }
  // Waits for the next message with this id, and returns its body. Skips all messages before it.
  std::string expect(peer::MessageId id) { return receiveUntil(id).back().body; }

  peer::Keys keys;
  bool hasServerClosed = false;  // whether the server has closed the connection
  size_t longestFrame = 0;       // length of the longest received frame
  int patience;                  // milliseconds

 private:
  // Returns exactly `size` bytes. Returns none if the connection ends or they don't arrive in time.
  std::string read(size_t size) {
    std::string bytes(size, '\0');
    size_t received = 0;
    while (received < size) {
      pollfd polled{socket_.number(), POLLIN, 0};
      const bool canRead = poll(&polled, 1, patience) == 1;
      if (!canRead) return "";
      const ssize_t count = recv(socket_.number(), bytes.data() + received, size - received, 0);
      if (count <= 0) {
        hasServerClosed = true;
        return "";
      }
      received += static_cast<size_t>(count);
    }
    return bytes;
  }

  peer::Descriptor socket_;
  uint32_t nextFrameNumber_ = 0;
};
