#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <stop_token>
#include <string>
#include <thread>

#include "vmlib/Shared.h"

namespace VM {

// A small TCP client: one connection, and one thread that makes it and reads from it. The callback and the listener are
// called on that thread. Nobody uses it yet: the game talks to its servers through Net::NetTcpUnit.
class Network {
 public:
  class Listener {
   public:
    virtual ~Listener() = default;
    virtual void onConnectFailed(int code, const std::string& message) = 0;  // the code is always 0
    virtual void onDisconnected() = 0;
    virtual void onConnected() = 0;
    virtual void onIdle() = 0;  // once a second while the silence lasts longer than the time-out
  };
  using Receiver = std::function<void(const uint8_t* data, int length)>;

  static Network* Inst();
  static void release();
  ~Network();

  // Both are needed before the first connectServer.
  void setReceiver(Receiver receiver) { receiver_ = std::move(receiver); }
  void setListener(Listener* listener) { listener_ = listener; }
  // A silence three times as long ends the connection.
  void setIdleTimeout(double seconds) { idleTimeout_ = seconds; }

  // Returns at once; the listener hears how it went. One attempt at a time, and none while connected.
  void connectServer(const char* host, int port);
  void sendData(const uint8_t* data, int length);  // returns when everything is on its way
  void disconnect();
  bool isConnected() const { return socket_.get() != nullptr; }

  // Whether the text is made of digits and dots only, so that no name has to be looked up.
  static bool isIp(const char* text);

 private:
  class Socket;

  void recvData(const std::stop_token& stop);
  const char* connect();  // what failed, or null
  void receive(const std::stop_token& stop);
  bool calculateDeltaTime();

  Receiver receiver_;
  Listener* listener_ = nullptr;
  std::atomic<double> idleTimeout_ = 100;
  std::chrono::steady_clock::time_point lastReceived_;
  Shared<std::shared_ptr<Socket>> socket_;

  std::mutex mutex_;  // guards the request
  std::condition_variable_any requested_;
  bool connectRequested_ = false;
  std::string host_;
  int port_ = 0;

  std::jthread thread_;
};

}  // namespace VM
