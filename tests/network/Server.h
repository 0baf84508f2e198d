#pragma once

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <string>
#include <string_view>

// Returns the bytes that the hexadecimal digits stand for. Ignores spaces.
inline std::string hex(std::string_view digits) {
  std::string bytes;
  int high = -1;  // first digit of an incomplete byte, or -1
  for (const char digit : digits) {
    if (digit == ' ') continue;
    const int value = digit <= '9' ? digit - '0' : digit - 'a' + 10;
    if (high >= 0) bytes += static_cast<char>(high << 4 | value);
    high = high < 0 ? value : -1;
  }
  return bytes;
}

// A server that does nothing by itself: the test accepts the client, sends, receives and closes the connection.
class Server {
  static constexpr int kPatience = 5000;  // milliseconds

 public:
  static constexpr const char* kHandshakeKey = "1A2B3C4";
  // Returns the key block, which a server sends first. It contains kHeaderMask, kXorKey and the swap key "1234",
  // encrypted with the handshake key.
  static std::string keyBlock() { return hex("dc62c848cddc1e22 75c424036c6991c5 9c3e794e2ee300e8 3f2824d405cf2dda"); }
  // Returns a frame with this content, which may be invalid. `length` replaces the length at the beginning of the
  // frame.
  static std::string rawFrame(const std::string& content, int length = -1) {
    return littleEndian(length < 0 ? content.size() : length, 2) + applyXorKey(content);
  }
  // Returns the frame of a message to the client. `bodyLength` replaces the length of the body in the header.
  static std::string frame(int mainId, int subId, const std::string& body, int bodyLength = -1) {
    return rawFrame(littleEndian(subId | mainId << 8, 2) + littleEndian(bodyLength < 0 ? body.size() : bodyLength, 2) +
                    body);
  }

  explicit Server(int backlog = 8) : listener_(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    address.sin_port = 0;  // lets the system choose a free port
    EXPECT_EQ(bind(listener_, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    EXPECT_EQ(listen(listener_, backlog), 0);
    socklen_t size = sizeof address;
    getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size);
    port_ = ntohs(address.sin_port);
  }
  ~Server() {
    hangUp();
    close(listener_);
  }

  uint16_t port() const { return port_; }
  // Returns a port at which no server listens.
  static uint16_t closedPort() { return Server().port(); }

  // Closes the former connection and waits for the next one. Returns false if no client connects in time.
  bool accept(int milliseconds = kPatience) {
    hangUp();
    requests_ = 0;
    if (readable(listener_, milliseconds)) client_ = ::accept(listener_, nullptr, nullptr);
    return client_ >= 0;
  }
  // Accepts a connection and sends the key block. After that, both sides can send messages.
  bool welcome() { return accept() && send(keyBlock()); }

  bool send(std::string_view bytes) {
    while (!bytes.empty()) {
      const ssize_t sent = ::send(client_, bytes.data(), bytes.size(), MSG_NOSIGNAL);
      if (sent <= 0) return false;
      bytes.remove_prefix(sent);
    }
    return true;
  }
  // Returns the next `size` bytes from the client. Returns fewer if the others don't arrive in time, or if the client
  // closes the connection.
  std::string receive(size_t size, int milliseconds = kPatience) {
    std::string bytes;
    while (bytes.size() < size && readable(client_, milliseconds)) {
      char buffer[4096];
      const ssize_t received = recv(client_, buffer, std::min(sizeof buffer, size - bytes.size()), 0);
      if (received <= 0) break;
      bytes.append(buffer, received);
    }
    return bytes;
  }
  // Returns the next request in the form "main id/sub id body". Returns "" if none arrives in time, or if the client
  // has closed the connection.
  std::string request(int milliseconds = kPatience) {
    const std::string length = receive(2, milliseconds);
    if (length.size() < 2) return "";

    // The client masks the length and the number of each frame.
    const std::string content = applyXorKey(receive(number(length) ^ (kHeaderMask & 0xFFFF)));
    EXPECT_EQ(number(content.substr(0, 4)) ^ kHeaderMask, requests_) << "the client must number its frames from 0";
    ++requests_;

    constexpr size_t kHeaderSize = 8, kChecksumSize = 4;
    const size_t ids = number(content.substr(4, 2)), bodySize = number(content.substr(6, 2));
    EXPECT_EQ(content.size(), kHeaderSize + bodySize + kChecksumSize);
    return std::to_string(ids >> 8) + '/' + std::to_string(ids & 255) + ' ' + content.substr(kHeaderSize, bodySize);
  }
  // Waits until the client closes the connection. Returns false if it sends something instead, or does neither.
  bool clientHasLeft() { return readable(client_, kPatience) && receive(1).empty(); }
  void hangUp() {
    if (client_ >= 0) close(client_);
    client_ = -1;
  }

 private:
  static constexpr size_t kHeaderMask = 0x12345678;
  static constexpr const char* kXorKey = "ABCDEFGHIJKLMNOP";

  static std::string littleEndian(size_t value, int size) {
    std::string bytes;
    for (; size > 0; --size, value >>= 8) {
      bytes += static_cast<char>(value);
    }
    return bytes;
  }
  static size_t number(const std::string& bytes) {
    size_t value = 0;
    for (size_t i = bytes.size(); i > 0; --i) {
      value = value << 8 | static_cast<uint8_t>(bytes[i - 1]);
    }
    return value;
  }
  // Encrypts or decrypts the content of a frame. The key begins anew for the bytes after the last group of four.
  static std::string applyXorKey(std::string content) {
    const size_t wholeGroups = content.size() / 4 * 4;
    for (size_t i = 0; i < content.size(); ++i) {
      content[i] ^= kXorKey[i < wholeGroups ? i % 16 : i - wholeGroups];
    }
    return content;
  }
  static bool readable(int handle, int milliseconds) {
    pollfd watched{handle, POLLIN, 0};
    return poll(&watched, 1, milliseconds) == 1;
  }

  int listener_, client_ = -1;
  uint16_t port_;
  size_t requests_ = 0;  // number of requests on this connection
};
