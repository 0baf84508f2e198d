#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Classes/NetWork/BSDSocket.h"
#include "Classes/NetWork/Frames.h"
#include "Classes/NetWork/Locks.h"
#include "Classes/NetWork/NetMemoryPool.h"

namespace Halvorn::Net {

// The client's one TCP connection: to the login server first, later to a game server, never to both.
//
// The network thread owns the socket and steps the connection. The main thread says what it wants (Start, CloseConnect,
// ResetConnect) and never waits for it; it hands in packets to send and takes out what has come. Whatever the network
// thread still does for a connection that the main thread has given up no longer counts.
class NetTcpUnit {
 public:
  enum ENetStatus : uint16_t {
    NS_Idle = 0,
    NS_Connect = 1,  // asked for
    NS_Retry = 2,    // the last attempt failed
    NS_Key = 3,      // connected; the key block is still to come
    NS_Running = 4,
  };
  struct Patience {
    std::chrono::milliseconds connect{4000};  // with one of three attempts
    std::chrono::milliseconds key{3000};      // with the key block, three times in a row
  };
  // Told that the key was read (kind 1, value 1).
  using Callback = std::function<void(uint32_t kind, uint32_t value, const std::string& text)>;
  // Told what ended or prevented a connection, an ENetError.
  using ErrorCallback = std::function<void(uint32_t code, const std::string& text)>;

  NetTcpUnit() : NetTcpUnit(Patience{}) {}
  explicit NetTcpUnit(Patience patience);
  ~NetTcpUnit();

  // --- For the main thread ---

  // Where the next Start leads, and who hears of it. PopRecvPacket makes the calls.
  void InitializeIpAdderss(std::string_view address, uint16_t port);
  void SetHandshakeKey(std::string_view key);
  void SetNetCallbackFunc(Callback callback) { callback_ = std::move(callback); }
  void SetNetCallbackErrorFunc(ErrorCallback callback) { errorCallback_ = std::move(callback); }

  // Makes a new connection in place of the present one. What was queued for sending is dropped: it was meant for
  // another server.
  void Start() { replaceConnection(NS_Connect); }
  // Closes the connection once what is queued for sending has been written.
  void CloseConnect();
  // Closes the connection at once and forgets what is queued, both ways.
  void ResetConnect();

  ENetStatus GetNetStatus() const;
  // Whether there is a connection to that server, or one is being made.
  bool LeadsTo(std::string_view address, uint16_t port) const;
  // 1 when the player is signed in, but the connection is gone.
  int CheckSocketRecvStatus() const;

  _SNetPacket* NewSendPacket(uint16_t length) { return sendPool_.ExtractFreePacket(length); }
  void ReleaseSendPacket(_SNetPacket* packet) { sendPool_.ReleasUsedPacket(packet); }
  void PushSendPacket(_SNetPacket* packet);

  // The oldest packet received, or none when all is handed out that had come at the first call: what comes meanwhile is
  // for the next round. The callbacks first hear what happened before a packet came.
  _SNetPacket* PopRecvPacket();
  void ReleaseRecvPacket(_SNetPacket* packet);

  // Asks the network thread to end. It does so within a moment, whatever it is waiting for.
  void RequestQuit();

  // --- For the network thread ---

  bool Quit() const;
  // One step of the connection. Sleeps when there is nothing to do, and wakes for what the main thread wants.
  void Dispatch();

 private:
  using Clock = std::chrono::steady_clock;

  struct Target {
    char address[32] = "";
    uint16_t port = 0;
    HandshakeKey handshakeKey{};
  };
  // What the main thread wants, and how far the network thread has come with it.
  struct Order {
    uint32_t connection = 0;  // counts up with every Start and ResetConnect
    ENetStatus status = NS_Idle;
    bool close = false;
    bool quit = false;
    Target target;
  };
  struct Report {
    uint32_t connection;
    bool error;
    uint32_t code, value;
    std::string text;
  };
  // What has come: a packet, or else a report.
  struct Received {
    _SNetPacket* packet;
    std::unique_ptr<Report> report;
  };

  void replaceConnection(ENetStatus status);
  void wake();
  void tell(const Report& report);

  void step();
  void Connect();
  bool ReadKey();
  bool WriteSocket();
  bool ReadSocket();
  void formatFrames();
  void parseInput();
  _SNetPacket* PopSendPacket();
  void DealNetException(int code, const std::string& text);
  void Close();
  void SetNetStatus(ENetStatus status);
  void report(bool error, uint32_t code, uint32_t value, const std::string& text);
  bool superseded() const;
  bool wait(short events, Clock::time_point until, bool orPackets = false);

  const Patience patience_;
  CNetMemoryPool sendPool_{2, 524288}, recvPool_{1, 524288};
  const int wakeUp_;  // an eventfd

  // Shared, under the lock, which is never held while a frame is written or read.
  mutable CLightLock lock_;
  Order order_;
  std::vector<_SNetPacket*> sendQueue_;
  std::vector<Received> recvQueue_;
  bool awaitsPackets_ = false;  // the network thread sleeps until there is something to send

  std::atomic<bool> awaitsRoom_ = false;  // the network thread needs a packet for what it has received

  // The main thread's own.
  Target target_;
  Callback callback_;
  ErrorCallback errorCallback_;
  uint32_t closed_ = 0;             // the connection that was closed on purpose, and has nothing more to tell
  std::vector<Received> delivery_;  // taken off the receive queue together
  size_t delivered_ = 0;

  // The network thread's own.
  Order pass_;  // the order as it stood when the pass began
  BSDSocket socket_;
  Frames frames_;
  int attempts_ = 0;
  KeyBlock key_{};
  size_t keyLength_ = 0;
  int keyWaits_ = 0;
  Clock::time_point keyDeadline_;
  std::vector<_SNetPacket*> sending_;  // taken off the send queue together
  size_t sendingNext_ = 0;
  std::vector<_SNetPacket*> parsed_;
  std::unique_ptr<uint8_t[]> output_, input_;
  size_t outputLength_ = 0, outputSent_ = 0, inputLength_ = 0;
  bool poolFull_ = false;  // the input holds whole frames for which there is no packet
};

}  // namespace Halvorn::Net
