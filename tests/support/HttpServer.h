#pragma once

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <functional>
#include <limits>
#include <mutex>
#include <stdexcept>
#include <string>
#include <thread>
#include <utility>
#include <vector>

namespace test {

// A web server on a free port of this machine. The test's handler replies to the requests. Each request has its own
// connection and its own thread.
class HttpServer {
 public:
  struct Request {
    std::string method, path, body;
  };
  struct Reply {
    int status = 200;
    std::string body = {};
    std::string headers = {};  // additional lines, each with "\r\n" at the end

    // Number of bytes of the body after which the server closes the connection. By default, it sends the whole body.
    size_t cutAfter = std::numeric_limits<size_t>::max();

    // If true, the server sends nothing, and waits until the client closes the connection.
    bool silent = false;
  };
  // Returns the reply to a request. Each request calls this function on its own thread.
  using Handler = std::function<Reply(const Request&)>;

  explicit HttpServer(Handler handler) : handler_(std::move(handler)), listener_(socket(AF_INET, SOCK_STREAM, 0)) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t length = sizeof address;
    auto* generic = reinterpret_cast<sockaddr*>(&address);
    if (bind(listener_, generic, length) != 0 || listen(listener_, 128) != 0 ||
        getsockname(listener_, generic, &length) != 0) {
      throw std::runtime_error("no loopback port for the test's web server");
    }
    port_ = ntohs(address.sin_port);
    acceptor_ = std::thread([this] { accept(); });
  }
  HttpServer(const HttpServer&) = delete;
  HttpServer& operator=(const HttpServer&) = delete;
  ~HttpServer() {
    shutdown(listener_, SHUT_RDWR);  // ends accept()
    acceptor_.join();
    close(listener_);
    for (auto& [connection, thread] : connections_) {
      shutdown(connection, SHUT_RDWR);
      thread.join();
      close(connection);
    }
  }

  std::string url(const std::string& path = "/") const { return "http://127.0.0.1:" + std::to_string(port_) + path; }

  // Returns the paths of all requests so far, in the order of their arrival.
  std::vector<std::string> requestedPaths() const {
    const std::scoped_lock lock(mutex_);
    return requestedPaths_;
  }

 private:
  void accept() {
    for (;;) {
      const int connection = ::accept(listener_, nullptr, nullptr);
      if (connection < 0) return;
      connections_.emplace_back(connection, std::thread([this, connection] { serve(connection); }));
    }
  }

  void serve(int connection) {
    Request request;
    if (!receive(connection, request)) return;
    {
      const std::scoped_lock lock(mutex_);
      requestedPaths_.push_back(request.path);
    }
    const Reply reply = handler_(request);
    if (reply.silent) {
      waitForEndOf(connection);
    } else {
      send(connection, reply);
    }
    shutdown(connection, SHUT_RDWR);
  }

  static void waitForEndOf(int connection) {
    char byte = 0;
    recv(connection, &byte, 1, 0);
  }

  static void send(int connection, const Reply& reply) {
    const std::string text = "HTTP/1.1 " + std::to_string(reply.status) + " -\r\nConnection: close\r\n" +
                             reply.headers + "Content-Length: " + std::to_string(reply.body.size()) + "\r\n\r\n" +
                             reply.body.substr(0, reply.cutAfter);
    for (size_t sent = 0; sent < text.size();) {
      const ssize_t count = ::send(connection, text.data() + sent, text.size() - sent, MSG_NOSIGNAL);
      if (count <= 0) break;
      sent += static_cast<size_t>(count);
    }
  }

  // Returns false if the connection ends before the request is complete.
  static bool receive(int connection, Request& request) {
    std::string text;
    const auto receiveMore = [&] {
      char buffer[4096];
      const ssize_t count = recv(connection, buffer, sizeof buffer, 0);
      if (count <= 0) return false;
      text.append(buffer, static_cast<size_t>(count));
      return true;
    };

    const std::string endOfHeaders = "\r\n\r\n";
    while (text.find(endOfHeaders) == text.npos) {
      if (!receiveMore()) return false;
    }
    const size_t bodyStart = text.find(endOfHeaders) + endOfHeaders.size();

    // Requests without a body lack this header. A body could contain the same text, so only the headers count.
    const std::string lengthHeader = "\r\nContent-Length: ";
    const size_t position = text.find(lengthHeader);
    const bool hasBody = position < bodyStart;
    const size_t bodySize = hasBody ? std::stoul(text.substr(position + lengthHeader.size())) : 0;
    while (text.size() < bodyStart + bodySize) {
      if (!receiveMore()) return false;
    }

    // The first line has the form "GET /path HTTP/1.1".
    const size_t pathStart = text.find(' ') + 1;
    request.method = text.substr(0, pathStart - 1);
    request.path = text.substr(pathStart, text.find(' ', pathStart) - pathStart);
    request.body = text.substr(bodyStart);
    return true;
  }

  const Handler handler_;
  const int listener_;
  int port_ = 0;
  std::thread acceptor_;
  std::vector<std::pair<int, std::thread>> connections_;
  mutable std::mutex mutex_;
  std::vector<std::string> requestedPaths_;
};

}  // namespace test
