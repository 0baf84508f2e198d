#pragma once

#include <cstdint>

// Requests about the player's mails (main id 16). A mail id is also the key of the mail in PlayerNumbers::mails. The
// functions return whether the request was sent; see Request::Send.
namespace Halvorn::GameNet {

// Claims the attachments of a mail, and marks the mail as read.
bool requestMailOpening(uint32_t mailId);
// Request context of requestMailOpening: a value that the client keeps with the request, because the reply doesn't name
// the mail.
struct OpenedMail {
  uint32_t id;
};

bool requestMailDeletion(uint32_t mailId);

}  // namespace Halvorn::GameNet
