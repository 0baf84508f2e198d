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
  // A higher number means that the connection has got further.
  enum ENetStatus : uint16_t {
    NS_Idle = 0,     // no connection
    NS_Connect = 1,  // new connection requested
    NS_Retry = 2,    // attempt to connect failed
    NS_Key = 3,      // connected, key block still missing
    NS_Running = 4,  // packets are exchanged
  };

  struct Timeouts {
    // Time limit for each of the three attempts to connect.
    std::chrono::milliseconds connect{4000};
    // Time limit for the key block. If the server hasn't sent any part of the block by then, it gets the same time
    // again, at most twice.
    std::chrono::milliseconds key{3000};
  };

  // Called once the key block was read, so that the connection is ready. `kind` is always kKeyRead, and `value` is 1.
  using Callback = std::function<void(uint32_t kind, uint32_t value, const std::string& text)>;
  static constexpr uint32_t kKeyRead = 1;
  // Called when a connection was lost or couldn't be made. The code is an ENetError.
  using ErrorCallback = std::function<void(uint32_t code, const std::string& text)>;

  NetTcpUnit() : NetTcpUnit(Timeouts{}) {}
  explicit NetTcpUnit(Timeouts timeouts);
  ~NetTcpUnit();

  // --- For the main thread: the connection ---

  // Server and handshake key of the next connection that Start makes.
  void InitializeIpAdderss(std::string_view address, uint16_t port);
  void SetHandshakeKey(std::string_view key);

  // PopRecvPacket calls these callbacks.
  void SetNetCallbackFunc(Callback callback) { callback_ = std::move(callback); }
  void SetNetCallbackErrorFunc(ErrorCallback callback) { errorCallback_ = std::move(callback); }

  // Replaces the current connection by a new one. Packets that are still queued for sending are dropped, because they
  // were meant for the old one.
  void Start() { replaceConnection(NS_Connect); }
  // Closes the connection after sending the queued packets, or as many of them as the socket accepts at once. The
  // callbacks aren't called for this connection any more.
  void CloseConnect();
  // Closes the connection at once. Drops the packets that are queued for sending, and the received ones that
  // PopRecvPacket hasn't returned yet.
  void ResetConnect();

  ENetStatus GetNetStatus() const;
  // Returns whether there is a connection to this server, or one is being made.
  bool LeadsTo(std::string_view address, uint16_t port) const;
  // Returns 1 if the player is signed in, but there is no connection. Otherwise returns 0.
  int CheckSocketRecvStatus() const;

  // Makes Quit return true, and wakes the network thread if it sleeps.
  void RequestQuit();

  // --- For the main thread: packets ---

  // Returns a packet for a body of this length, or null if too many packets are queued. The caller gives the packet
  // back with PushSendPacket, which queues it for sending, or unsent with ReleaseSendPacket.
  _SNetPacket* NewSendPacket(uint16_t length) { return sendPool_.ExtractFreePacket(length); }
  void PushSendPacket(_SNetPacket* packet);
  void ReleaseSendPacket(_SNetPacket* packet) { sendPool_.ReleasUsedPacket(packet); }

  // Returns the oldest received packet, which the caller gives back with ReleaseRecvPacket. Callers repeat the call
  // until it returns null. Packets that arrive during such a loop are kept for the next one, so that every loop ends.
  //
  // Also calls the callbacks for everything that happened to the connection before the returned packet arrived.
  _SNetPacket* PopRecvPacket();
  void ReleaseRecvPacket(_SNetPacket* packet);

  // --- For the network thread, which calls Dispatch until Quit returns true ---

  bool Quit() const;
  // Does the next step for the connection: makes an attempt to connect, reads the key block, or sends and receives
  // packets. If there is nothing to do, sleeps until there is, or until a time limit.
  void Dispatch();

 private:
  using Clock = std::chrono::steady_clock;
  static constexpr uint32_t kPoolSize = 512 * 1024;  // bytes

  // A server and its handshake key.
  struct Target {
    char address[32] = "";
    uint16_t port = 0;
    HandshakeKey handshakeKey{};
  };

  // The connection that the main thread has requested, and its current status.
  struct State {
    uint32_t connection = 0;  // number, increases with each replacement
    ENetStatus status = NS_Idle;
    bool isClosing = false;   // CloseConnect was called
    bool isQuitting = false;  // RequestQuit was called
    Target target;
  };

  // Something that happened to a connection. PopRecvPacket passes it to one of the callbacks.
  struct Event {
    uint32_t connection;  // number, see State
    bool isError;         // for ErrorCallback
    uint32_t code;        // kKeyRead or an ENetError
    std::string text;
  };

  // An element of the receive queue. It contains either a packet or an event; the other pointer is null.
  struct Received {
    _SNetPacket* packet;
    std::unique_ptr<Event> event;
  };

  // Functions of the main thread.
  void replaceConnection(ENetStatus status);
  void wakeNetworkThread();
  void callBack(const Event& event);

  // Functions of the network thread. A pass is one call of Dispatch.
  void beginPass();
  void doStep();
  void Connect();
  bool ReadKey();
  void waitForKey(bool isStillOpen);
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
  bool sleepUntilReady(short pollEvents, Clock::time_point deadline, bool wakeForPacket = false);

  // --- Shared by both threads ---

  const Timeouts timeouts_;
  CNetMemoryPool sendPool_{SendPool, kPoolSize};
  CNetMemoryPool recvPool_{ReceivePool, kPoolSize};
  const int wakeUpHandle_;  // an eventfd that wakes the network thread

  // The lock protects the four members after it. To keep the main thread from waiting, the network thread never has the
  // lock while it encrypts, decrypts or transmits frames.
  mutable CLightLock lock_;
  State state_;
  std::vector<_SNetPacket*> sendQueue_;
  std::vector<Received> recvQueue_;
  bool mustWakeForPacket_ = false;  // the next packet in sendQueue_ must wake the network thread

  // Whether the network thread has received a frame for which recvPool_ has no packet. The next released packet must
  // then wake the thread.
  std::atomic<bool> needsFreePacket_ = false;

  // --- Used by the main thread only ---

  Target nextTarget_;
  Callback callback_;
  ErrorCallback errorCallback_;
  uint32_t closedConnection_ = 0;  // number of the connection that CloseConnect closed last

  // Elements that PopRecvPacket has taken from the receive queue, and the index of the next one to be returned.
  std::vector<Received> incoming_;
  size_t nextIncoming_ = 0;

  // --- Used by the network thread only ---

  State pass_;  // copy of state_ from the beginning of the pass
  BSDSocket socket_;
  Frames frames_;
  int connectAttempts_ = 0;

  // The received part of the key block, and the time limit for the rest.
  KeyBlock keyBlock_{};
  size_t keyBlockLength_ = 0;
  int keyExtensions_ = 0;  // how often the server got more time
  Clock::time_point keyDeadline_;

  // Packets taken from the send queue, and the index of the next one to be sent.
  std::vector<_SNetPacket*> sending_;
  size_t nextToSend_ = 0;

  // The *output*: frames to be sent, and the number of their bytes that the socket has already accepted.
  std::unique_ptr<uint8_t[]> output_;
  size_t outputLength_ = 0;
  size_t outputSent_ = 0;

  // The *input*: received bytes that aren't parsed yet.
  std::unique_ptr<uint8_t[]> input_;
  size_t inputLength_ = 0;
  bool isInputBlocked_ = false;  // recvPool_ has no packet for the next frame

  std::vector<_SNetPacket*> parsedPackets_;
};

}  // namespace Halvorn::Net
