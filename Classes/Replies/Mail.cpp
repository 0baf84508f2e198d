#include "Classes/Requests/Mail.h"
#include "Classes/Base/OpenScreens.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"
#include "Classes/Core/Assert.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Login.h"
#include "Classes/NetWork/Rewards.h"
#include "Classes/Replies/AwaitedScreens.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Replies/Rewards.h"
#include "Classes/UI/People/MailInfoLayer.h"
#include "Classes/UI/People/MailLayer.h"

// Messages about the player's mails: main id 16.
namespace Halvorn::GameNet {

using Data::g_player;

namespace {

constexpr const char* kNewMailSound = "sound/s_reward.mp3";

// Stores a mail. Returns whether the client didn't have it yet.
bool storeMail(const _SDBMail& mail) {
  Data::g_login.unconfirmedMails.erase(mail.id);
  const auto [entry, isNew] = g_player.mails.insert_or_assign(mail.id, mail);
  return isNew;
}

// Handles a part of the player's mails. The server sends all of them after each login, and again after a lost
// connection. So the client plays a sound only if one of them is new.
void Recv_NET_GS_MAIL_ALL_SEND(Net::Reader& in) {
  const uint8_t count = in.U8();
  bool hasNewMail = false;
  for (const _SDBMail& mail : in.Records<_SDBMail>(count)) {
    const bool isNew = storeMail(mail);
    hasNewMail = hasNewMail || isNew;
  }
  if (hasNewMail) Sound::playEffect(kNewMailSound);
}

// Handles a mail that the player has just received. The new mail can replace an older one. If the client doesn't have
// this older mail, it ignores the new one.
void Recv_NET_GS_MAIL_SEND(Net::Reader& in) {
  if (!HALVORN_CHECK(in.BytesLeft() >= sizeof(_SDBMail), "error")) return;
  const auto mail = in.Read<_SDBMail>();
  const uint32_t replacedMailId = in.U32();  // 0 if none is replaced
  if (replacedMailId != 0) {
    const bool wasDeleted = g_player.mails.erase(replacedMailId) > 0;
    if (!HALVORN_CHECK(wasDeleted, "error OldMailId")) return;
  }
  storeMail(mail);
  if (auto* screen = findOpenScreen<CMailLayer>()) screen->scrollToNewest();
  Sound::playEffect(kNewMailSound);
}

// Handles the reply after the player has claimed the attachments of a mail. The request's context says which mail it
// is.
void Recv_NET_GS_MAIL_OPEN(Net::Reader& in) {
  constexpr uint32_t kClaimedText = 425;
  const uint8_t attachmentCount = in.U8();
  for (const Reward& attachment : ReadRewards(in, attachmentCount)) {
    addReward(attachment);
  }

  const auto* request = findRequestContext<OpenedMail>();
  const auto mail = request ? g_player.mails.find(request->id) : g_player.mails.end();
  const bool isMailKnown = mail != g_player.mails.end();
  if (!isMailKnown) return showTip(kClaimedText);
  mail->second.taken = 1;

  // For a mail without attachments, the client sends the request only to mark the mail as read. Then no tip is needed.
  const bool hasAttachments = !attachmentsOf(mail->second).empty();
  if (hasAttachments) showTip(kClaimedText);
}

// Handles the reply after the player has deleted a mail.
void Recv_NET_GS_MAIL_DELETE(Net::Reader& in) {
  const uint32_t mailId = in.U32();
  const bool wasDeleted = g_player.mails.erase(mailId) > 0;
  if (!HALVORN_CHECK(wasDeleted, "error iMailId")) return;
  if (auto* screen = findWaitingScreen<CMailLayer>()) screen->scrollToNewest();
}

// Message that the client doesn't use.
constexpr Handler Recv_NET_GS_MAIL_NONE = ignore;

}  // namespace

void initialize_NMT_GS_MAIL(MessageTable& table) {
  table.Register(0, Recv_NET_GS_MAIL_NONE);
  table.Register(1, Recv_NET_GS_MAIL_ALL_SEND);
  table.Register(2, Recv_NET_GS_MAIL_SEND);
  table.Register(3, Recv_NET_GS_MAIL_OPEN);
  table.Register(4, Recv_NET_GS_MAIL_DELETE);
}

}  // namespace Halvorn::GameNet
