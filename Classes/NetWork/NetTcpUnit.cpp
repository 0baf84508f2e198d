#include "Classes/NetWork/NetTcpUnit.h"

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <iterator>
#include <utility>

#include "Classes/Core/Logger.h"
#include "Classes/NetWork/Heartbeat.h"
#include "Classes/NetWork/NetException.h"

namespace Halvorn::Net {
namespace {
constexpr size_t kBufferSize = 65536;
constexpr int kAttempts = 3;
constexpr int kKeyWaits = 3;
constexpr auto kLongestWait = std::chrono::seconds(1);
}  // namespace

NetTcpUnit::NetTcpUnit(Patience patience)
    : patience_(patience),
      wakeUp_(eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC)),
      output_(std::make_unique<uint8_t[]>(kBufferSize)),
      input_(std::make_unique<uint8_t[]>(kBufferSize)) {}

NetTcpUnit::~NetTcpUnit() { close(wakeUp_); }

// --- The main thread's side

void NetTcpUnit::InitializeIpAdderss(std::string_view address, uint16_t port) {
  target_.address[address.copy(target_.address, sizeof target_.address - 1)] = 0;
  target_.port = port;
}

void NetTcpUnit::SetHandshakeKey(std::string_view key) {
  target_.handshakeKey.fill(0);
  std::memcpy(target_.handshakeKey.data(), key.data(), std::min(key.size(), target_.handshakeKey.size()));
}

void NetTcpUnit::replaceConnection(ENetStatus status) {
  std::vector<_SNetPacket*> dropped;
  {
    const CAutoLock guard(lock_);
    ++order_.connection;
    order_.status = status;
    order_.close = false;
    order_.target = target_;
    dropped.swap(sendQueue_);
  }
  for (_SNetPacket* packet : dropped) {
    ReleaseSendPacket(packet);
  }
  wake();
}

void NetTcpUnit::CloseConnect() {
  {
    const CAutoLock guard(lock_);
    order_.close = true;
    closed_ = order_.connection;
  }
  wake();
}

void NetTcpUnit::ResetConnect() {
  replaceConnection(NS_Idle);
  std::vector<Received> forgotten;
  {
    const CAutoLock guard(lock_);
    forgotten.swap(recvQueue_);
  }
  std::move(delivery_.begin() + delivered_, delivery_.end(), std::back_inserter(forgotten));
  delivery_.clear();
  delivered_ = 0;
  for (const Received& received : forgotten) {
    if (received.packet) ReleaseRecvPacket(received.packet);
  }
}

NetTcpUnit::ENetStatus NetTcpUnit::GetNetStatus() const {
  const CAutoLock guard(lock_);
  return order_.status;
}

bool NetTcpUnit::LeadsTo(std::string_view address, uint16_t port) const {
  const CAutoLock guard(lock_);
  return order_.status != NS_Idle && !order_.close && order_.target.port == port && order_.target.address == address;
}

int NetTcpUnit::CheckSocketRecvStatus() const { return Data::g_bLoginServerHeartBeat && GetNetStatus() == NS_Idle; }

void NetTcpUnit::PushSendPacket(_SNetPacket* packet) {
  bool asleep;
  {
    const CAutoLock guard(lock_);
    sendQueue_.push_back(packet);
    asleep = std::exchange(awaitsPackets_, false);
  }
  if (asleep) wake();
}

_SNetPacket* NetTcpUnit::PopRecvPacket() {
  if (delivery_.empty()) {
    const CAutoLock guard(lock_);
    delivery_.swap(recvQueue_);
  }
  while (delivered_ < delivery_.size()) {
    const Received next = std::move(delivery_[delivered_++]);
    if (next.packet) return next.packet;
    tell(*next.report);
  }
  delivery_.clear();
  delivered_ = 0;
  return nullptr;
}

void NetTcpUnit::tell(const Report& report) {
  if (report.connection != order_.connection || report.connection == closed_) return;
  if (report.error) {
    if (errorCallback_) errorCallback_(report.code, report.text);
  } else {
    if (callback_) callback_(report.code, report.value, report.text);
  }
}

void NetTcpUnit::ReleaseRecvPacket(_SNetPacket* packet) {
  recvPool_.ReleasUsedPacket(packet);
  if (awaitsRoom_.exchange(false)) wake();
}

void NetTcpUnit::RequestQuit() {
  {
    const CAutoLock guard(lock_);
    order_.quit = true;
  }
  wake();
}

void NetTcpUnit::wake() {
  const uint64_t one = 1;
  [[maybe_unused]] const ssize_t written = write(wakeUp_, &one, sizeof one);  // fails only when it is awake anyway
}

// --- The network thread's side

bool NetTcpUnit::Quit() const {
  const CAutoLock guard(lock_);
  return order_.quit;
}

void NetTcpUnit::Dispatch() {
  const uint32_t previous = pass_.connection;
  {
    const CAutoLock guard(lock_);
    pass_ = order_;
  }
  if (pass_.connection != previous) {
    Close();
    for (; sendingNext_ < sending_.size(); ++sendingNext_) {
      ReleaseSendPacket(sending_[sendingNext_]);
    }
  }

  try {
    // What was queued before a request to close is still written.
    if (!pass_.close || pass_.status == NS_Running) step();
  } catch (const NetException& exception) {
    Logger::LogError("NetTcpUnit::Dispatch - NetException[%d], [%s]", exception.code(),
                     exception.displayText().c_str());
    DealNetException(exception.code(), exception.message());
  } catch (const std::exception&) {
    Logger::LogError("Unknown socket error! NetStatus[%d], Error[%d]", pass_.status, errno);
    DealNetException(0, "");
  }

  if (pass_.close) {
    Close();
    const CAutoLock guard(lock_);
    if (order_.connection == pass_.connection) {
      order_.status = NS_Idle;
      order_.close = false;
    }
  }
}

void NetTcpUnit::step() {
  switch (pass_.status) {
    case NS_Connect:
      attempts_ = 0;
      [[fallthrough]];
    case NS_Retry:
      if (attempts_++ == kAttempts) throw NetException("Connect Over Time!", NE_ConnectGivenUp);
      Connect();
      break;
    case NS_Key:
      if (ReadKey()) {
        SetNetStatus(NS_Running);
        report(false, 1, 1, "Read key successful!");
      }
      break;
    case NS_Running: {
      bool busy = WriteSocket();
      while (pass_.close && WriteSocket()) {
      }
      busy |= ReadSocket();
      if (busy || pass_.close) break;
      const bool unsent = outputSent_ < outputLength_;
      wait((poolFull_ ? 0 : POLLIN) | (unsent ? POLLOUT : 0), Clock::now() + kLongestWait, !unsent);
      break;
    }
    case NS_Idle:
      wait(0, Clock::now() + kLongestWait);
  }
}

void NetTcpUnit::Connect() {
  const Target& target = pass_.target;
  socket_.Connect(target.address, target.port);
  const auto deadline = Clock::now() + patience_.connect;
  while (!wait(POLLOUT, deadline) && Clock::now() < deadline) {
    const CAutoLock guard(lock_);
    if (superseded()) return;
  }
  socket_.FinishConnect(target.address, target.port);
  keyLength_ = 0;
  keyWaits_ = 0;
  keyDeadline_ = Clock::now() + patience_.key;
  SetNetStatus(NS_Key);
}

bool NetTcpUnit::ReadKey() {
  while (keyLength_ < key_.size()) {
    const ssize_t received = socket_.Recv(&key_[keyLength_], key_.size() - keyLength_);
    if (received > 0) {
      keyLength_ += received;
      continue;
    }
    const bool open = received < 0 && errno == EAGAIN;
    if (open && Clock::now() < keyDeadline_) {
      wait(POLLIN, keyDeadline_);
      return false;
    }
    if (open && keyLength_ == 0 && ++keyWaits_ < kKeyWaits) {
      keyDeadline_ = Clock::now() + patience_.key;
      return false;
    }
    Logger::LogError("NetTcpUnit::ReadKey Failed!");
    throw NetException("ReadKey-error", NE_NoKey);
  }
  frames_.ReadKey(key_, pass_.target.handshakeKey);
  Logger::LogInfo("NetTcpUnit::ReadKey Successful!");
  return true;
}

// True when something was written.
bool NetTcpUnit::WriteSocket() {
  if (outputSent_ == outputLength_) formatFrames();
  if (outputSent_ == outputLength_) return false;
  const size_t sent = socket_.Send(&output_[outputSent_], outputLength_ - outputSent_);
  outputSent_ += sent;
  return sent > 0;
}

void NetTcpUnit::formatFrames() {
  outputSent_ = outputLength_ = 0;
  while (_SNetPacket* packet = PopSendPacket()) {
    const int length = frames_.FormatSend(*packet, &output_[outputLength_], kBufferSize - outputLength_);
    if (length == -2) {
      Logger::LogInfo("NetTcpUnit::WriteSocket-Buffer Overflow!");
      --sendingNext_;  // it stays the next one
      return;
    }
    ReleaseSendPacket(packet);
    if (length < 0) {
      Logger::LogError("NetTcpUnit::WriteSocket, ErrorCode[%d]", length);
      throw NetException("[BSDSocket]. Send data failed!", NE_BodyTooLong);
    }
    outputLength_ += length;
  }
}

_SNetPacket* NetTcpUnit::PopSendPacket() {
  if (sendingNext_ == sending_.size()) {
    sending_.clear();
    sendingNext_ = 0;
    const CAutoLock guard(lock_);
    if (order_.connection == pass_.connection) sending_.swap(sendQueue_);
  }
  return sendingNext_ < sending_.size() ? sending_[sendingNext_++] : nullptr;
}

// True when something was read.
bool NetTcpUnit::ReadSocket() {
  if (poolFull_) {
    awaitsRoom_ = true;  // before the last try, so that no packet can come back unnoticed
    parseInput();
    if (poolFull_) return false;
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

void NetTcpUnit::parseInput() {
  const Frames::Parsed parsed = frames_.ParseRecv(input_.get(), inputLength_, recvPool_, parsed_);
  inputLength_ -= parsed.bytes;
  std::memmove(input_.get(), &input_[parsed.bytes], inputLength_);
  {
    const CAutoLock guard(lock_);
    if (order_.connection == pass_.connection) {
      for (_SNetPacket* packet : parsed_) {
        recvQueue_.push_back({packet, nullptr});
      }
      parsed_.clear();
    }
  }
  for (_SNetPacket* packet : parsed_) {  // nobody waits for them any more
    recvPool_.ReleasUsedPacket(packet);
  }
  parsed_.clear();

  if (parsed.stoppedFor == Frames::Parsed::Broken) {
    throw NetException("Parse NetWork Packet out of range 1.", NE_FrameTooLong);
  }
  poolFull_ = parsed.stoppedFor == Frames::Parsed::PoolFull;
}

void NetTcpUnit::DealNetException(int code, const std::string& text) {
  Logger::LogWarn("DealNetException-InCode[%d],Msg[%s]", code, text.c_str());
  Close();
  if (code == NE_ConnectFailed) return SetNetStatus(NS_Retry);
  SetNetStatus(NS_Idle);
  if (isLoss(code) || code == NE_NoSocket || code == NE_SocketOption || code == NE_ConnectGivenUp || code == NE_NoKey) {
    report(true, code, 0, text);
  }
}

void NetTcpUnit::Close() {
  socket_.Close();
  inputLength_ = outputLength_ = outputSent_ = 0;
  poolFull_ = false;
}

void NetTcpUnit::SetNetStatus(ENetStatus status) {
  Logger::LogInfo("NetTcpUnit::SetNetStatus[%d]", status);
  const CAutoLock guard(lock_);
  if (order_.connection == pass_.connection) order_.status = status;
}

void NetTcpUnit::report(bool error, uint32_t code, uint32_t value, const std::string& text) {
  const CAutoLock guard(lock_);
  recvQueue_.push_back({nullptr, std::make_unique<Report>(Report{pass_.connection, error, code, value, text})});
}

// Whether the main thread wants something else since the pass began. Needs the lock.
bool NetTcpUnit::superseded() const {
  return order_.connection != pass_.connection || order_.quit || (order_.close && !pass_.close);
}

// Sleeps until the socket is ready for one of the events, the time is over or the main thread wants something, if only
// to send a packet. True when the socket is ready.
bool NetTcpUnit::wait(short events, Clock::time_point until, bool orPackets) {
  {
    const CAutoLock guard(lock_);
    if (superseded() || (orPackets && !sendQueue_.empty())) return false;
    awaitsPackets_ = orPackets;
  }
  pollfd watched[] = {{events ? socket_.handle() : -1, events, 0}, {wakeUp_, POLLIN, 0}};
  const auto left = std::chrono::ceil<std::chrono::milliseconds>(until - Clock::now()).count();
  poll(watched, 2, std::max(0, static_cast<int>(left)));
  uint64_t count;
  if (watched[1].revents) [[maybe_unused]]
    const ssize_t size = read(wakeUp_, &count, sizeof count);
  return watched[0].revents != 0;
}

}  // namespace Halvorn::Net
