#pragma once

#include <any>
#include <cstdint>
#include <initializer_list>
#include <set>
#include <utility>
#include <vector>

#include "Classes/NetWork/Reader.h"
#include "Classes/NetWork/WaitState.h"

namespace Halvorn::GameNet {

// Handles one reply: reads its body and writes the model. The screens that are open follow at the end of the frame.
using Handler = void (*)(Net::Reader& in);
inline void ignore(Net::Reader&) {}  // for messages that this client has no use for, under their names

// In a handler: what the request was about, if this is its answer and it was about such a thing; otherwise null.
//
//   Request(16, 3, 4).U32(mail).Send(Wait::SpinnerAfterSecond, OpenedMail{mail});
//   ...
//   if (const auto* opened = findRequestContext<OpenedMail>()) ...
template <class T>
const T* findRequestContext() {
  return std::any_cast<T>(&Data::g_answeredRequest.about);
}

// In a handler: whether the player has given up the request that this answers. What it brings is his all the same, but
// he does something else by now: Classes/Replies/AwaitedScreens.h asks this for all screens.
inline bool isReplyLate() { return Data::g_answeredRequest.isLate; }

// All messages with one main id, and the handlers of their replies by sub id.
class MessageTable {
 public:
  // `refusal` is logged when a handler is registered outside the `slots`. Sub ids below `firstAccepted` are not
  // handled.
  MessageTable(uint8_t mainId, uint8_t slots, const char* refusal, uint8_t firstAccepted = 0)
      : mainId_(mainId), firstAccepted_(firstAccepted), refusal_(refusal), handlers_(slots) {}

  // A reply ends the player's wait for the request of its own sub id, and for the `requests` that have no such reply.
  void Register(uint8_t subId, Handler handler, std::initializer_list<uint8_t> requests = {});
  void Clear();

  // Runs the handler of the packet's sub id, if there is one.
  void Dispatch(const Net::_SNetPacket& packet) const;

  uint8_t mainId() const { return mainId_; }
  size_t slots() const { return handlers_.size(); }
  bool isHandled(uint8_t subId) const { return handlers_[subId] != nullptr; }

 private:
  Data::PendingRequest takeAnswered(uint8_t subId) const;

  uint8_t mainId_, firstAccepted_;
  const char* refusal_;
  std::vector<Handler> handlers_;
  std::set<std::pair<uint8_t, uint8_t>> answers_;  // request and reply, where their sub ids differ
};

}  // namespace Halvorn::GameNet
