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

// The client's end of a connection, as plain as can be: every call waits for what it wants.
class Client {
 public:
  static constexpr int kLong = 30000;  // ms

  Client(int port, std::string handshakeKey, int milliseconds = kLong)
      : patience(milliseconds), socket_(connectTo(port)) {
    handshakeKey.resize(8);
    const std::string block = peer::des(read(32), handshakeKey, peer::DesMode::Decrypt);
    if (block.empty()) return;
    peer::Reader reader(block);
    reader.u32();
    keys.mask = reader.u32();
    keys.scramble = reader.raw(16);
    keys.swap = reader.raw(4);
  }

  // Nothing without a key.
  void send(uint8_t main, uint8_t sub, const peer::Body& body = {}) {
    if (keys.scramble.empty()) return;
    const std::string frame = clientFrame({main, sub, body.bytes()}, keys, sequence_++);
    ::send(socket_.number(), frame.data(), frame.size(), MSG_NOSIGNAL);
  }

  static std::string clientFrame(const peer::Packet& packet, const peer::Keys& keys, uint32_t sequence) {
    const size_t size = packet.body.size();
    peer::Body frame;
    frame.u16(static_cast<uint16_t>((size + 12) ^ keys.mask)).u32(keys.mask ^ sequence);
    frame.u8(packet.sub).u8(packet.main).u16(static_cast<uint16_t>(size)).raw(packet.body);
    std::string bytes = frame.u32(peer::checksum(frame.bytes())).bytes();
    peer::scramble(bytes, 2, keys.scramble);
    return bytes;
  }

  // None when the connection has ended or nothing came in time.
  std::optional<peer::Packet> receive() {
    const std::string head = read(2);
    if (head.empty()) return std::nullopt;
    const uint16_t length = peer::Reader(head).u16();
    std::string rest = read(length);
    if (rest.empty()) return std::nullopt;
    longest = std::max<size_t>(longest, length);
    peer::scramble(rest, 0, keys.scramble);
    peer::Reader reader(rest);
    const uint8_t sub = reader.u8(), main = reader.u8();
    const uint16_t size = reader.u16();
    return peer::Packet{main, sub, std::string(reader.raw(size))};
  }

  // All messages up to the next one of this kind.
  std::vector<peer::Packet> receiveUntil(uint8_t main, uint8_t sub) {
    using Clock = std::chrono::steady_clock;
    const auto end = Clock::now() + std::chrono::milliseconds(patience);  // others may come for ever
    std::vector<peer::Packet> packets;
    for (auto packet = receive(); packet && Clock::now() < end; packet = receive()) {
      packets.push_back(std::move(*packet));
      if (packets.back().main == main && packets.back().sub == sub) return packets;
    }
    throw std::runtime_error("no " + std::to_string(main) + "/" + std::to_string(sub) + " came");
  }
  std::string expect(uint8_t main, uint8_t sub) { return receiveUntil(main, sub).back().body; }

  peer::Keys keys;
  bool ended = false;  // by the other side
  size_t longest = 0;  // length among the frames that came
  int patience;        // ms that each call waits at most

 private:
  // All of the bytes, or none.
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
