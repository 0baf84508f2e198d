#pragma once

#include <any>
#include <compare>
#include <cstdint>
#include <initializer_list>
#include <set>
#include <vector>

#include "Classes/NetWork/Reader.h"
#include "Classes/NetWork/WaitState.h"

namespace Halvorn::GameNet {

// Function that handles one message from the server: it reads the body and updates the client's model. The open screens
// are refreshed after all messages of a frame.
using Handler = void (*)(Net::Reader& in);

// Handler of messages that the client doesn't use.
inline void ignore(Net::Reader&) {}

// For handlers: returns the context that was sent with the answered request. Returns null if there was no such request,
// or if its context has another type.
//
//   Request(16, 3, 4).U32(mailId).Send(Wait::SpinnerAfterSecond, OpenedMail{mailId});
//   ...
//   if (const auto* openedMail = findRequestContext<OpenedMail>()) ...
template <class T>
const T* findRequestContext() {
  return std::any_cast<T>(&Data::g_answeredRequest.about);
}

// For handlers: returns whether the player had stopped waiting before the reply arrived. The player still receives
// everything that the reply brings, but does something else by now, so no screen may open or close. The functions in
// Classes/Replies/AwaitedScreens.h check this for all screens.
inline bool isReplyLate() { return Data::g_answeredRequest.isGivenUp; }

// The handlers of all messages with one main id, by sub id.
class MessageTable {
 public:
  // The table has room for the sub ids from 0 to `slots` - 1, but never calls handlers below `firstSubId`.
  // `assertionText` is logged if a handler is registered for a higher sub id.
  MessageTable(uint8_t mainId, uint8_t slots, const char* assertionText, uint8_t firstSubId = 0)
      : mainId_(mainId), firstSubId_(firstSubId), assertionText_(assertionText), handlers_(slots) {}

  // Registers the handler of a message. The message counts as the reply to requests with the same sub id, and also to
  // requests with the sub ids in `otherRequests`.
  void Register(uint8_t subId, Handler handler, std::initializer_list<uint8_t> otherRequests = {});
  void Clear();

  // Ends the wait for the request that the message answers, and calls the message's handler if there is one.
  void Dispatch(const Net::_SNetPacket& packet) const;

  uint8_t mainId() const { return mainId_; }
  size_t slots() const { return handlers_.size(); }
  bool isHandled(uint8_t subId) const { return handlers_[subId] != nullptr; }

 private:
  // Sub ids of a request and its reply, if they differ.
  struct ReplyRule {
    uint8_t request;
    uint8_t reply;
    auto operator<=>(const ReplyRule&) const = default;
  };

  uint8_t findRequestOf(uint8_t replySubId) const;
  Data::PendingRequest takeAnsweredRequest(uint8_t replySubId) const;

  uint8_t mainId_;
  uint8_t firstSubId_;
  const char* assertionText_;
  std::vector<Handler> handlers_;
  std::set<ReplyRule> replyRules_;
};

}  // namespace Halvorn::GameNet
