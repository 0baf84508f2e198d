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

// Function that handles one message from the server: it reads the body and updates the client's model. It needn't
// update the open screens: they are refreshed after all received messages were handled.
using Handler = void (*)(Net::Reader& in);

// Handler of messages that the client doesn't use.
inline void ignore(Net::Reader&) {}

// For handlers: returns the context that was passed to Request::Send with the request whose reply is being handled.
// Returns null if the message isn't the reply to a request, or if the context has another type.
//
//   Request(16, 3, 4).U32(mailId).Send(Wait::SpinnerAfterSecond, OpenedMail{mailId});
//   ...
//   if (const auto* openedMail = findRequestContext<OpenedMail>()) ...
template <class T>
const T* findRequestContext() {
  return std::any_cast<T>(&Data::g_answeredRequest.context);
}

// For handlers: returns whether the reply is late, which means that the player had stopped waiting for it. A handler
// still updates the model then, and gives the player all rewards. But it must not open or close a screen, because the
// player does something else now. The functions in Classes/Replies/AwaitedScreens.h check this for all screens.
inline bool isReplyLate() { return Data::g_answeredRequest.isGivenUp; }

// The handlers of all messages with the same main id, by sub id.
class MessageTable {
 public:
  // The table has room for the sub ids from 0 to `slots` - 1. If the messages of a main id begin with sub id 1,
  // `firstSubId` is 1, and the table ignores messages with sub id 0. `assertionText` is logged if a handler is
  // registered for a sub id that is too high.
  MessageTable(uint8_t mainId, uint8_t slots, const char* assertionText, uint8_t firstSubId = 0)
      : mainId_(mainId), firstSubId_(firstSubId), assertionText_(assertionText), handlers_(slots) {}

  // Registers the handler of a message. The message is the reply to requests with the same sub id. If it is also the
  // reply to other requests, `otherRequests` has their sub ids.
  void Register(uint8_t subId, Handler handler, std::initializer_list<uint8_t> otherRequests = {});
  void Clear();

  // Handles a received message: ends the player's wait if this is the awaited reply, and then calls the message's
  // handler if there is one.
  void Dispatch(const Net::_SNetPacket& packet) const;

  uint8_t mainId() const { return mainId_; }
  size_t slots() const { return handlers_.size(); }
  bool isHandled(uint8_t subId) const { return handlers_[subId] != nullptr; }

 private:
  // The sub ids of a request and its reply. There is a rule only if they differ.
  struct ReplyRule {
    uint8_t request;
    uint8_t reply;
    auto operator<=>(const ReplyRule&) const = default;
  };

  bool isReplyTo(const Data::PendingRequest& request, uint8_t replySubId) const;
  uint8_t requestSubIdOf(uint8_t replySubId) const;
  void endWaitFor(const Data::PendingRequest& answered, uint8_t replySubId) const;
  Data::PendingRequest endAnsweredRequest(uint8_t replySubId) const;

  uint8_t mainId_;
  uint8_t firstSubId_;
  const char* assertionText_;
  std::vector<Handler> handlers_;
  std::set<ReplyRule> replyRules_;
};

}  // namespace Halvorn::GameNet
