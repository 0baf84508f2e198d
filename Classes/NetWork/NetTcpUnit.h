#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "Classes/NetWork/BSDSocket.h"
#include "Classes/NetWork/Frames.h"
#include "Classes/NetWork/Locks.h"
#include "Classes/NetWork/NetMemoryPool.h"

namespace Halvorn::Net {

// The client's only TCP connection. It leads to the login server first and to a game server later, never to both.
//
// The main thread starts and ends connections, queues packets for sending and takes received ones. It never waits for
// the network thread, which owns the socket and does everything else in Dispatch. Once the main thread has replaced or
// reset a connection, the network thread's work for the old one has no effect any more.
class NetTcpUnit {
 public:
  enum ENetStatus : uint16_t {
    NS_Idle = 0,
    NS_Connect = 1,  // a new connection was requested
    NS_Retry = 2,    // an attempt to connect has failed
    NS_Key = 3,      // connected, but without the key block
    NS_Running = 4,
  };

  struct Timeouts {
    std::chrono::milliseconds connect{4000};  // for each of three attempts
    std::chrono::milliseconds key{3000};      // for the key block; tripled if nothing arrives
  };

  // Called after the key block was read, with kKeyRead and the value 1.
  using Callback = std::function<void(uint32_t kind, uint32_t value, const std::string& text)>;
  static constexpr uint32_t kKeyRead = 1;
  // Called after a connection was lost or couldn't be made. The code is an ENetError.
  using ErrorCallback = std::function<void(uint32_t code, const std::string& text)>;

  NetTcpUnit() : NetTcpUnit(Timeouts{}) {}
  explicit NetTcpUnit(Timeouts timeouts);
  ~NetTcpUnit();

  // --- For the main thread: the connection ---

  // Settings for the next Start. PopRecvPacket calls the callbacks.
  void InitializeIpAdderss(std::string_view address, uint16_t port);
  void SetHandshakeKey(std::string_view key);
  void SetNetCallbackFunc(Callback callback) { callback_ = std::move(callback); }
  void SetNetCallbackErrorFunc(ErrorCallback callback) { errorCallback_ = std::move(callback); }

  // Replaces the current connection by a new one. Packets that are still queued for sending are dropped, because they
  // were meant for the old one.
  void Start() { replaceConnection(NS_Connect); }
  // Closes the connection after sending the queued packets. No callback is called for it any more.
  void CloseConnect();
  // Closes the connection at once, and drops all queued packets, both sent and received ones.
  void ResetConnect();

  ENetStatus GetNetStatus() const;
  // Returns whether there is a connection to this server, or one is being made.
  bool LeadsTo(std::string_view address, uint16_t port) const;
  // Returns 1 if the player is signed in, but the connection is lost. Otherwise returns 0.
  int CheckSocketRecvStatus() const;

  // Makes the network thread end soon, whatever it waits for.
  void RequestQuit();

  // --- For the main thread: packets ---

  // Returns a packet for a body of this length, or null if too many packets are queued. The caller gives it back with
  // PushSendPacket, which queues it for sending, or unsent with ReleaseSendPacket.
  _SNetPacket* NewSendPacket(uint16_t length) { return sendPool_.ExtractFreePacket(length); }
  void PushSendPacket(_SNetPacket* packet);
  void ReleaseSendPacket(_SNetPacket* packet) { sendPool_.ReleasUsedPacket(packet); }

  // Returns the received packets one by one, oldest first, and then null. Packets that arrive after the first call are
  // only returned after this null. The callbacks are called from here, too, in the right order between the packets. The
  // caller gives each packet back with ReleaseRecvPacket.
  _SNetPacket* PopRecvPacket();
  void ReleaseRecvPacket(_SNetPacket* packet);

  // --- For the network thread, which calls Dispatch until Quit returns true ---

  bool Quit() const;
  // Does the next step for the connection. If there is nothing to do, sleeps until there is, but at most a few seconds.
  void Dispatch();

 private:
  using Clock = std::chrono::steady_clock;
  static constexpr uint32_t kPoolSize = 512 * 1024;  // bytes

  struct Target {
    char address[32] = "";
    uint16_t port = 0;
    HandshakeKey handshakeKey{};
  };

  // What the main thread has requested, and how far the network thread has got with it.
  struct State {
    uint32_t connection = 0;  // number of the connection; grows with each replacement
    ENetStatus status = NS_Idle;
    bool isClosing = false;
    bool isQuitting = false;
    Target target;
  };

  // Something that happened to a connection, for one of the callbacks.
  struct Event {
    uint32_t connection;
    bool isError;
    uint32_t code;  // the kind, or an ENetError
    uint32_t value;
    std::string text;
  };

  // An element of the receive queue: either a packet, or else an event.
  struct Received {
    _SNetPacket* packet;
    std::unique_ptr<Event> event;
  };

  // For the main thread.
  void replaceConnection(ENetStatus status);
  void wakeNetworkThread();
  void callBack(const Event& event);

  // For the network thread. A pass is one call of Dispatch.
  void beginPass();
  void doStep();
  void Connect();
  bool ReadKey();
  void exchangeData();
  bool WriteSocket();
  bool ReadSocket();
  void formatFrames();
  void parseInput();
  _SNetPacket* PopSendPacket();
  void DealNetException(int code, const std::string& text);
  void Close();
  void finishClosing();
  void SetNetStatus(ENetStatus status);
  void queueEvent(Event event);
  bool isPassCurrent() const;
  bool isPassInterrupted() const;
  bool waitForSocket(short pollEvents, Clock::time_point deadline, bool wakeForPackets = false);

  // --- Shared by both threads ---

  const Timeouts timeouts_;
  CNetMemoryPool sendPool_{SendPool, kPoolSize};
  CNetMemoryPool recvPool_{ReceivePool, kPoolSize};
  const int wakeUpHandle_;  // an eventfd that wakes the network thread

  // Protected by the lock, which is never held while a frame is written or read.
  mutable CLightLock lock_;
  State state_;
  std::vector<_SNetPacket*> sendQueue_;
  std::vector<Received> recvQueue_;
  bool wakesForPackets_ = false;  // the network thread sleeps until there is a packet to send

  // The network thread has received frames for which recvPool_ has no packets.
  std::atomic<bool> needsFreePacket_ = false;

  // --- Used by the main thread only ---

  Target nextTarget_;
  Callback callback_;
  ErrorCallback errorCallback_;
  uint32_t closedConnection_ = 0;  // number of the last connection that CloseConnect has closed

  // What PopRecvPacket has taken from the receive queue, up to the next null, and the index of the next element.
  std::vector<Received> incoming_;
  size_t nextIncoming_ = 0;

  // --- Used by the network thread only ---

  State pass_;  // copy of state_ from the beginning of the pass
  BSDSocket socket_;
  Frames frames_;
  int connectAttempts_ = 0;

  // The received part of the key block.
  KeyBlock key_{};
  size_t keyLength_ = 0;
  int keyTimeouts_ = 0;
  Clock::time_point keyDeadline_;

  // Packets taken from the send queue, and the index of the next one to be written.
  std::vector<_SNetPacket*> sending_;
  size_t nextToSend_ = 0;

  // Formatted frames, and how much of them the socket has accepted.
  std::unique_ptr<uint8_t[]> output_;
  size_t outputLength_ = 0;
  size_t outputSent_ = 0;

  // Received bytes that aren't parsed yet.
  std::unique_ptr<uint8_t[]> input_;
  size_t inputLength_ = 0;
  bool isInputBlocked_ = false;  // recvPool_ has no packet for the next frame
  std::vector<_SNetPacket*> parsedPackets_;
};

}  // namespace Halvorn::Net
