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

// A TCP client with one connection. It has its own thread, on which it connects, receives data, and calls the listener
// and the receiver.
//
// Nobody uses this class yet. The game connects to its servers by Net::NetTcpUnit.
class Network {
 public:
  class Listener {
   public:
    virtual ~Listener() = default;
    // `code` is always 0.
    virtual void onConnectFailed(int code, const std::string& message) = 0;
    virtual void onConnected() = 0;
    virtual void onDisconnected() = 0;
    // Called once per second while the server has been silent for longer than the idle time-out.
    virtual void onIdle() = 0;
  };
  // Function that receives the server's data.
  using Receiver = std::function<void(const uint8_t* data, int length)>;

  // Returns the shared client, and creates it at the first call.
  static Network* Inst();
  static void release();  // destroys the shared client
  ~Network();

  // Set the listener and the receiver before the first call of connectServer.
  void setListener(Listener* listener) { listener_ = listener; }
  void setReceiver(Receiver receiver) { receiver_ = std::move(receiver); }

  // Sets the idle time-out. After three times this period of silence, the client closes the connection.
  void setIdleTimeout(double seconds) { idleTimeout_ = seconds; }

  // Begins to connect, and returns at once. The listener receives the result. If the client is already connecting or
  // connected, this call is ignored.
  void connectServer(const char* host, int port);
  void disconnect();
  bool isConnected() const { return socket_.get() != nullptr; }

  // Sends data, and waits until the system has accepted all of it.
  void sendData(const uint8_t* data, int length);

  // Returns whether the text contains only digits and dots. Such a text is an address, and not the name of a host.
  static bool isIp(const char* text);

 private:
  class Socket;

  void recvData(const std::stop_token& stop);
  bool waitForRequest(const std::stop_token& stop);
  const char* connect();
  void receiveUntilConnectionEnds(const std::stop_token& stop);
  bool calculateDeltaTime();

  Listener* listener_ = nullptr;
  Receiver receiver_;
  std::atomic<double> idleTimeout_ = 100;  // seconds
  std::chrono::steady_clock::time_point lastReceived_;
  Shared<std::shared_ptr<Socket>> socket_;

  // The requested connection. The mutex guards these members. connectRequested_ stays true until the connection has
  // ended or the attempt to connect has failed.
  std::mutex mutex_;
  std::condition_variable_any wakeThread_;  // signalled when a connection is requested
  bool connectRequested_ = false;
  std::string host_;
  int port_ = 0;

  std::jthread thread_;
};

}  // namespace VM
