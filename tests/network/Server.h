#pragma once

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <string>
#include <string_view>

// Bytes from hexadecimal digits; blanks are for the reader.
inline std::string hex(std::string_view digits) {
  std::string bytes;
  int high = -1;
  for (const char digit : digits) {
    if (digit == ' ') continue;
    const int value = digit <= '9' ? digit - '0' : digit - 'a' + 10;
    if (high >= 0) bytes += static_cast<char>(high << 4 | value);
    high = high < 0 ? value : -1;
  }
  return bytes;
}

// A server at the end of a script: the test accepts, sends, receives and hangs up by hand.
class Server {
  static constexpr int kPatience = 5000;

 public:
  // The handshake as the servers do it, with the mask 12345678, the XOR key "ABCDEFGHIJKLMNOP" and the swap key "1234".
  static constexpr const char* kHandshakeKey = "1A2B3C4";
  static std::string keyBlock() { return hex("dc62c848cddc1e22 75c424036c6991c5 9c3e794e2ee300e8 3f2824d405cf2dda"); }
  // A frame whose scrambled part is the given bytes; the length that it announces can be a lie.
  static std::string scrambled(const std::string& content, int length = -1) {
    return number(length < 0 ? content.size() : length, 2) + scramble(content);
  }
  static std::string frame(int mainId, int subId, const std::string& body) {
    return scrambled(number(subId | mainId << 8, 2) + number(body.size(), 2) + body);
  }

  explicit Server(int backlog = 8) : listener_(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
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

  // False when nobody comes.
  bool accept(int milliseconds = kPatience) {
    hangUp();
    requests_ = 0;
    if (readable(listener_, milliseconds)) client_ = ::accept(listener_, nullptr, nullptr);
    return client_ >= 0;
  }
  // The client signs in, as far as the transport is concerned.
  bool welcome() { return accept() && send(keyBlock()); }

  bool send(std::string_view bytes) {
    while (!bytes.empty()) {
      const ssize_t sent = ::send(client_, bytes.data(), bytes.size(), MSG_NOSIGNAL);
      if (sent <= 0) return false;
      bytes.remove_prefix(sent);
    }
    return true;
  }
  // So many bytes, or fewer when no more come in time or the client hangs up.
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
  // The next request as "main/sub body", or "" when the client has left or says nothing.
  std::string request(int milliseconds = kPatience) {
    const std::string length = receive(2, milliseconds);
    if (length.size() < 2) return "";
    const std::string content = scramble(receive(value(length) ^ 0x5678));
    EXPECT_EQ(value(content.substr(0, 4)) ^ 0x12345678, requests_++);
    const size_t ids = value(content.substr(4, 2)), size = value(content.substr(6, 2));
    EXPECT_EQ(content.size(), size + 12);
    return std::to_string(ids >> 8) + '/' + std::to_string(ids & 255) + ' ' + content.substr(8, size);
  }
  bool clientHasLeft() { return readable(client_, kPatience) && receive(1).empty(); }
  void hangUp() {
    if (client_ >= 0) close(client_);
    client_ = -1;
  }

 private:
  static std::string number(size_t value, int bytes) {
    std::string result;
    for (; bytes > 0; --bytes, value >>= 8) {
      result += static_cast<char>(value);
    }
    return result;
  }
  static size_t value(const std::string& bytes) {
    size_t result = 0;
    for (size_t i = bytes.size(); i > 0; --i) {
      result = result << 8 | static_cast<uint8_t>(bytes[i - 1]);
    }
    return result;
  }
  static std::string scramble(std::string content) {
    const size_t words = content.size() / 4 * 4;
    for (size_t i = 0; i < content.size(); ++i) {
      content[i] ^= "ABCDEFGHIJKLMNOP"[i < words ? i % 16 : i - words];
    }
    return content;
  }
  static bool readable(int handle, int milliseconds) {
    pollfd watched{handle, POLLIN, 0};
    return poll(&watched, 1, milliseconds) == 1;
  }

  int listener_, client_ = -1;
  uint16_t port_;
  size_t requests_ = 0;
};
