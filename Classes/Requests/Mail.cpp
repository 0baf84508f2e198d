/*
 * Sends a mail's id to the server to open or delete the mail. Only opening keeps the id as context
 * for the reply.
 */
#include "Classes/Requests/Mail.h"

#include "Classes/NetWork/Request.h"

namespace Halvorn::GameNet {

namespace {

enum MailRequest : uint8_t { Open = 3, Delete = 4 };

}  // namespace

bool requestMailOpening(uint32_t mailId) {
  return Request(16, Open, 4).U32(mailId).Send(Wait::SpinnerAfterSecond, OpenedMail{mailId});
}

bool requestMailDeletion(uint32_t mailId) { return Request(16, Delete, 4).U32(mailId).Send(Wait::SpinnerAfterSecond); }

}  // namespace Halvorn::GameNet
