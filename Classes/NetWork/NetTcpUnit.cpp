#include "Classes/NetWork/NetTcpUnit.h"

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <iterator>

#include "Classes/Core/Logger.h"
#include "Classes/NetWork/Heartbeat.h"
#include "Classes/NetWork/NetException.h"

namespace Halvorn::Net {
namespace {

constexpr size_t kBufferSize = 65536;  // bytes
constexpr int kMaxConnectAttempts = 3;
constexpr int kMaxKeyExtensions = 2;
constexpr auto kLongestSleep = std::chrono::seconds(1);
constexpr short kNoPollEvents = 0;
constexpr int kUnknownError = 0;  // in place of an ENetError

}  // namespace

NetTcpUnit::NetTcpUnit(Timeouts timeouts)
    : timeouts_(timeouts),
      wakeUpHandle_(eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC)),
      output_(std::make_unique<uint8_t[]>(kBufferSize)),
      input_(std::make_unique<uint8_t[]>(kBufferSize)) {}

NetTcpUnit::~NetTcpUnit() { close(wakeUpHandle_); }

// --- Main thread ---

void NetTcpUnit::InitializeIpAdderss(std::string_view address, uint16_t port) {
  const size_t length = address.copy(nextTarget_.address, sizeof nextTarget_.address - 1);
  nextTarget_.address[length] = '\0';
  nextTarget_.port = port;
}

void NetTcpUnit::SetHandshakeKey(std::string_view key) {
  HandshakeKey& handshakeKey = nextTarget_.handshakeKey;
  handshakeKey.fill(0);
  std::memcpy(handshakeKey.data(), key.data(), std::min(key.size(), handshakeKey.size()));
}

// Gives the connection a new number, so that the network thread drops its work for the old one. `status` is NS_Connect
// for a new connection, or NS_Idle for none.
void NetTcpUnit::replaceConnection(ENetStatus status) {
  std::vector<_SNetPacket*> droppedPackets;
  {
    const CAutoLock guard(lock_);
    ++state_.connection;
    state_.status = status;
    state_.isClosing = false;
    state_.target = nextTarget_;
    droppedPackets.swap(sendQueue_);
  }
  for (_SNetPacket* packet : droppedPackets) {
    ReleaseSendPacket(packet);
  }
  wakeNetworkThread();
}

void NetTcpUnit::CloseConnect() {
  {
    const CAutoLock guard(lock_);
    state_.isClosing = true;
    closedConnection_ = state_.connection;
  }
  wakeNetworkThread();
}

void NetTcpUnit::ResetConnect() {
  replaceConnection(NS_Idle);

  // Drops the elements of the receive queue, and those that PopRecvPacket has taken from it, but not returned yet.
  std::vector<Received> dropped;
  {
    const CAutoLock guard(lock_);
    dropped.swap(recvQueue_);
  }
  std::move(incoming_.begin() + nextIncoming_, incoming_.end(), std::back_inserter(dropped));
  incoming_.clear();
  nextIncoming_ = 0;
  for (const Received& received : dropped) {
    if (received.packet) ReleaseRecvPacket(received.packet);
  }
}

NetTcpUnit::ENetStatus NetTcpUnit::GetNetStatus() const {
  const CAutoLock guard(lock_);
  return state_.status;
}

bool NetTcpUnit::LeadsTo(std::string_view address, uint16_t port) const {
  const CAutoLock guard(lock_);
  const bool isOpen = state_.status != NS_Idle && !state_.isClosing;
  return isOpen && state_.target.port == port && state_.target.address == address;
}

int NetTcpUnit::CheckSocketRecvStatus() const {
  const bool isLost = Data::isSignedIn() && GetNetStatus() == NS_Idle;
  return isLost ? 1 : 0;
}

void NetTcpUnit::PushSendPacket(_SNetPacket* packet) {
  bool mustWake;
  {
    const CAutoLock guard(lock_);
    sendQueue_.push_back(packet);
    mustWake = std::exchange(mustWakeForPacket_, false);
  }
  if (mustWake) wakeNetworkThread();
}

_SNetPacket* NetTcpUnit::PopRecvPacket() {
  if (incoming_.empty()) {
    const CAutoLock guard(lock_);
    incoming_.swap(recvQueue_);
  }

  while (nextIncoming_ < incoming_.size()) {
    // The element is moved out of the list first, because a callback can reset the connection, which clears the list.
    const Received received = std::move(incoming_[nextIncoming_]);
    ++nextIncoming_;
    if (received.packet) return received.packet;
    callBack(*received.event);
  }
  incoming_.clear();
  nextIncoming_ = 0;
  return nullptr;
}

void NetTcpUnit::callBack(const Event& event) {
  // Needs no lock, because only the main thread changes the number of the connection.
  const bool isObsolete = event.connection != state_.connection;
  const bool wasClosedOnPurpose = event.connection == closedConnection_;
  if (isObsolete || wasClosedOnPurpose) return;

  constexpr uint32_t kCallbackValue = 1;  // the only value so far
  if (event.isError) {
    if (errorCallback_) errorCallback_(event.code, event.text);
  } else if (callback_) {
    callback_(event.code, kCallbackValue, event.text);
  }
}

void NetTcpUnit::ReleaseRecvPacket(_SNetPacket* packet) {
  recvPool_.ReleasUsedPacket(packet);
  const bool mustWake = needsFreePacket_.exchange(false);
  if (mustWake) wakeNetworkThread();
}

void NetTcpUnit::RequestQuit() {
  {
    const CAutoLock guard(lock_);
    state_.isQuitting = true;
  }
  wakeNetworkThread();
}

void NetTcpUnit::wakeNetworkThread() {
  // Writing only fails if the counter of the eventfd is full. In this case, the network thread wakes up anyway.
  const uint64_t increment = 1;
  [[maybe_unused]] const ssize_t written = write(wakeUpHandle_, &increment, sizeof increment);
}

// --- Network thread ---

bool NetTcpUnit::Quit() const {
  const CAutoLock guard(lock_);
  return state_.isQuitting;
}

void NetTcpUnit::Dispatch() {
  beginPass();

  try {
    // Before a running connection is closed, it still sends its queued packets. Any other one is closed at once.
    const bool mustOnlyClose = pass_.isClosing && pass_.status != NS_Running;
    if (!mustOnlyClose) doStep();
  } catch (const NetException& exception) {
    Logger::LogError("NetTcpUnit::Dispatch - NetException[%d], [%s]", exception.code(),
                     exception.displayText().c_str());
    DealNetException(exception.code(), exception.message());
  } catch (const std::exception&) {
    Logger::LogError("Unknown socket error! NetStatus[%d], Error[%d]", pass_.status, errno);
    DealNetException(kUnknownError, "");
  }

  if (pass_.isClosing) finishClosing();
}

// Copies what the main thread has requested. If the connection was replaced, closes the old one and drops its packets.
void NetTcpUnit::beginPass() {
  const uint32_t previousConnection = pass_.connection;
  {
    const CAutoLock guard(lock_);
    pass_ = state_;
  }
  if (pass_.connection == previousConnection) return;

  Close();
  for (; nextToSend_ < sending_.size(); ++nextToSend_) {
    ReleaseSendPacket(sending_[nextToSend_]);
  }
}

void NetTcpUnit::doStep() {
  switch (pass_.status) {
    case NS_Idle:
      sleepUntilReady(kNoPollEvents, Clock::now() + kLongestSleep);
      break;
    case NS_Connect:
      connectAttempts_ = 0;
      Connect();
      break;
    case NS_Retry:
      if (connectAttempts_ == kMaxConnectAttempts) throw NetException("Connect Over Time!", NE_ConnectGivenUp);
      Connect();
      break;
    case NS_Key:
      if (!ReadKey()) break;
      SetNetStatus(NS_Running);
      queueEvent({.connection = pass_.connection, .isError = false, .code = kKeyRead, .text = "Read key successful!"});
      break;
    case NS_Running:
      exchangeData();
      break;
  }
}

// Makes one attempt to connect. Throws if it fails. Returns early if the main thread requests something else.
void NetTcpUnit::Connect() {
  ++connectAttempts_;
  const Target& target = pass_.target;
  socket_.Connect(target.address, target.port);

  const auto deadline = Clock::now() + timeouts_.connect;
  while (!sleepUntilReady(POLLOUT, deadline)) {
    if (Clock::now() >= deadline) break;
    // The sleep has ended early. The attempt continues, unless the main thread has requested something else.
    const CAutoLock guard(lock_);
    if (isPassInterrupted()) return;
  }
  socket_.RequireConnected(target.address, target.port);

  keyBlockLength_ = 0;
  keyExtensions_ = 0;
  keyDeadline_ = Clock::now() + timeouts_.key;
  SetNetStatus(NS_Key);
}

// Reads the bytes of the key block that have arrived. Returns whether the block is complete. Throws if it doesn't
// arrive in time.
bool NetTcpUnit::ReadKey() {
  while (keyBlockLength_ < keyBlock_.size()) {
    const ssize_t received = socket_.Recv(&keyBlock_[keyBlockLength_], keyBlock_.size() - keyBlockLength_);
    if (received <= 0) {
      const bool isStillOpen = received < 0 && errno == EAGAIN;
      waitForKey(isStillOpen);
      return false;
    }
    keyBlockLength_ += received;
  }

  frames_.ReadKey(keyBlock_, pass_.target.handshakeKey);
  Logger::LogInfo("NetTcpUnit::ReadKey Successful!");
  return true;
}

// Sleeps until more of the key block arrives, or until the deadline. After the deadline, gives the server more time or
// throws. Also throws if the connection isn't open any more.
void NetTcpUnit::waitForKey(bool isStillOpen) {
  if (isStillOpen && Clock::now() < keyDeadline_) {
    sleepUntilReady(POLLIN, keyDeadline_);
    return;
  }

  // Only a server that hasn't sent any part of the key block gets more time.
  const bool getsMoreTime = isStillOpen && keyBlockLength_ == 0 && keyExtensions_ < kMaxKeyExtensions;
  if (!getsMoreTime) {
    Logger::LogError("NetTcpUnit::ReadKey Failed!");
    throw NetException("ReadKey-error", NE_NoKey);
  }
  ++keyExtensions_;
  keyDeadline_ = Clock::now() + timeouts_.key;
}

// Sends and receives what is possible without waiting. If that is nothing, sleeps until there is something to do.
void NetTcpUnit::exchangeData() {
  const bool hasWritten = WriteSocket();
  if (pass_.isClosing) {
    // The connection is closed at the end of this pass, so everything that the socket accepts is sent now.
    while (WriteSocket()) {
    }
  }
  const bool hasRead = ReadSocket();
  if (hasWritten || hasRead || pass_.isClosing) return;

  const bool hasUnsentOutput = outputSent_ < outputLength_;
  short pollEvents = kNoPollEvents;
  if (!isInputBlocked_) pollEvents |= POLLIN;
  if (hasUnsentOutput) pollEvents |= POLLOUT;
  // A new packet can't be sent before the unsent output, so it needn't wake this thread while there is any.
  const bool wakeForPacket = !hasUnsentOutput;
  sleepUntilReady(pollEvents, Clock::now() + kLongestSleep, wakeForPacket);
}

// Sends as much of the output as the socket accepts. If the output was sent completely before, fills it with new frames
// first. Returns whether anything was sent.
bool NetTcpUnit::WriteSocket() {
  const bool isOutputSent = outputSent_ == outputLength_;
  if (isOutputSent) formatFrames();
  if (outputLength_ == 0) return false;  // no packets are queued

  const size_t sent = socket_.Send(&output_[outputSent_], outputLength_ - outputSent_);
  outputSent_ += sent;
  return sent > 0;
}

// Fills the empty output with the frames of queued packets.
void NetTcpUnit::formatFrames() {
  outputSent_ = 0;
  outputLength_ = 0;
  while (_SNetPacket* packet = PopSendPacket()) {
    const int length = frames_.FormatSend(*packet, &output_[outputLength_], kBufferSize - outputLength_);
    if (length == Frames::kNoRoom) {
      Logger::LogInfo("NetTcpUnit::WriteSocket-Buffer Overflow!");
      --nextToSend_;  // PopSendPacket returns the packet again
      return;
    }

    ReleaseSendPacket(packet);
    if (length == Frames::kBodyTooLong) {
      Logger::LogError("NetTcpUnit::WriteSocket, ErrorCode[%d]", length);
      throw NetException("[BSDSocket]. Send data failed!", NE_BodyTooLong);
    }
    outputLength_ += length;
  }
}

// Returns the next packet to be sent, or null if there is none. Takes the whole send queue at once, so that most calls
// need no lock.
_SNetPacket* NetTcpUnit::PopSendPacket() {
  const bool mustTakeQueue = nextToSend_ == sending_.size();
  if (mustTakeQueue) {
    sending_.clear();
    nextToSend_ = 0;
    const CAutoLock guard(lock_);
    if (isPassCurrent()) sending_.swap(sendQueue_);
  }
  if (sending_.empty()) return nullptr;

  _SNetPacket* packet = sending_[nextToSend_];
  ++nextToSend_;
  return packet;
}

// Receives bytes and parses them. Returns whether any were received.
bool NetTcpUnit::ReadSocket() {
  if (isInputBlocked_) {
    // The main thread may have released packets in the meantime, so the input is parsed again. `needsFreePacket_` is
    // set first: otherwise, a packet that is released just after parsing wouldn't wake this thread.
    needsFreePacket_ = true;
    parseInput();
    if (isInputBlocked_) return false;
  }

  const ssize_t received = socket_.Recv(&input_[inputLength_], kBufferSize - inputLength_);
  if (received < 0 && errno == EAGAIN) return false;
  if (received <= 0) {
    Logger::LogError("NetTcpUnit::ReadSocket failed[%zd]!", received);
    if (received == 0) throw NetException("Failed to read socket. Will Disconnect Server", NE_PeerClosed);
    throw NetException("Failed to read socket.", NE_ReceiveFailed);
  }
  inputLength_ += received;
  parseInput();
  return true;
}

// Converts the complete frames of the input to packets, and moves these to the receive queue. Drops them if the main
// thread has replaced the connection.
void NetTcpUnit::parseInput() {
  const Frames::Parsed parsed = frames_.ParseRecv(input_.get(), inputLength_, recvPool_, parsedPackets_);
  inputLength_ -= parsed.bytes;
  std::memmove(input_.get(), &input_[parsed.bytes], inputLength_);

  bool isConnectionReplaced;
  {
    const CAutoLock guard(lock_);
    isConnectionReplaced = !isPassCurrent();
    if (!isConnectionReplaced) {
      for (_SNetPacket* packet : parsedPackets_) {
        recvQueue_.push_back({packet, nullptr});
      }
    }
  }
  if (isConnectionReplaced) {
    for (_SNetPacket* packet : parsedPackets_) {
      recvPool_.ReleasUsedPacket(packet);
    }
  }
  parsedPackets_.clear();

  if (parsed.stopReason == Frames::Parsed::Broken) {
    throw NetException("Parse NetWork Packet out of range 1.", NE_FrameTooLong);
  }
  isInputBlocked_ = parsed.stopReason == Frames::Parsed::PoolFull;
}

// Closes the connection after an error. After a failed attempt to connect, the next pass makes another one. Other
// errors are reported to the main thread, except for NE_BodyTooLong and unknown exceptions.
void NetTcpUnit::DealNetException(int code, const std::string& text) {
  Logger::LogWarn("DealNetException-InCode[%d],Msg[%s]", code, text.c_str());
  Close();
  if (code == NE_ConnectFailed) {
    SetNetStatus(NS_Retry);
    return;
  }

  SetNetStatus(NS_Idle);
  const bool mustReport = code != NE_BodyTooLong && code != kUnknownError;
  if (!mustReport) return;
  queueEvent({.connection = pass_.connection, .isError = true, .code = static_cast<uint32_t>(code), .text = text});
}

void NetTcpUnit::Close() {
  socket_.Close();
  inputLength_ = 0;
  outputLength_ = 0;
  outputSent_ = 0;
  isInputBlocked_ = false;
}

// Closes the connection because CloseConnect was called, and sets its status to NS_Idle.
void NetTcpUnit::finishClosing() {
  Close();
  const CAutoLock guard(lock_);
  if (!isPassCurrent()) return;
  state_.status = NS_Idle;
  state_.isClosing = false;
}

void NetTcpUnit::SetNetStatus(ENetStatus status) {
  Logger::LogInfo("NetTcpUnit::SetNetStatus[%d]", status);
  const CAutoLock guard(lock_);
  if (isPassCurrent()) state_.status = status;
}

void NetTcpUnit::queueEvent(Event event) {
  const CAutoLock guard(lock_);
  recvQueue_.push_back({nullptr, std::make_unique<Event>(std::move(event))});
}

// Returns whether the connection of this pass is still the current one. The caller must have the lock.
bool NetTcpUnit::isPassCurrent() const { return state_.connection == pass_.connection; }

// Returns whether the main thread has requested something since the pass began. The caller must have the lock.
bool NetTcpUnit::isPassInterrupted() const {
  const bool isCloseRequested = state_.isClosing && !pass_.isClosing;
  return !isPassCurrent() || isCloseRequested || state_.isQuitting;
}

// Sleeps until the socket is ready for one of the events, until the deadline, or until the main thread requests
// something. With `wakeForPacket`, the sleep also ends when a packet is queued for sending. Returns whether the socket
// is ready.
bool NetTcpUnit::sleepUntilReady(short pollEvents, Clock::time_point deadline, bool wakeForPacket) {
  {
    const CAutoLock guard(lock_);
    if (isPassInterrupted()) return false;
    if (wakeForPacket && !sendQueue_.empty()) return false;
    mustWakeForPacket_ = wakeForPacket;
  }

  constexpr int kIgnoredHandle = -1;  // poll skips negative handles
  const int socketHandle = pollEvents == kNoPollEvents ? kIgnoredHandle : socket_.handle();
  pollfd watched[] = {
      {.fd = socketHandle, .events = pollEvents, .revents = 0},
      {.fd = wakeUpHandle_, .events = POLLIN, .revents = 0},
  };
  const pollfd& socket = watched[0];
  const pollfd& wakeUp = watched[1];

  const auto millisecondsLeft = std::chrono::ceil<std::chrono::milliseconds>(deadline - Clock::now()).count();
  poll(watched, std::size(watched), std::max(0, static_cast<int>(millisecondsLeft)));
  if (wakeUp.revents != 0) {
    // Reading sets the counter of the eventfd to 0, so that the next sleep doesn't end at once.
    uint64_t count;
    [[maybe_unused]] const ssize_t size = read(wakeUpHandle_, &count, sizeof count);
  }
  return socket.revents != 0;
}

}  // namespace Halvorn::Net
