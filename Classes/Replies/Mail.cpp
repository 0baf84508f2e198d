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

namespace Halvorn::GameNet {

using Data::g_player;

namespace {

constexpr uint32_t kTaken = 425;

// True for one that was not there yet.
bool keep(const _SDBMail& mail) {
  Data::g_login.unconfirmedMails.erase(mail.id);
  return g_player.mails.insert_or_assign(mail.id, mail).second;
}

void Recv_NET_GS_MAIL_ALL_SEND(Net::Reader& in) {
  bool isNews = false;  // a lost connection that is back brings them all once more
  for (const _SDBMail& mail : in.Records<_SDBMail>(in.U8())) {
    isNews |= keep(mail);
  }
  if (isNews) Sound::playEffect("sound/s_reward.mp3");
}

void Recv_NET_GS_MAIL_SEND(Net::Reader& in) {
  if (!HALVORN_CHECK(in.BytesLeft() >= sizeof(_SDBMail), "error")) return;
  const auto mail = in.Read<_SDBMail>();
  const uint32_t replaced = in.U32();
  if (replaced && !HALVORN_CHECK(g_player.mails.erase(replaced), "error OldMailId")) return;
  keep(mail);
  if (auto* screen = findOpenScreen<CMailLayer>()) screen->showNewest();
  Sound::playEffect("sound/s_reward.mp3");
}

// What was in a mail.
void Recv_NET_GS_MAIL_OPEN(Net::Reader& in) {
  for (const Reward& reward : ReadRewards(in, in.U8())) {
    addReward(reward);
  }
  const auto* opened = findRequestContext<OpenedMail>();
  const auto mail = opened ? g_player.mails.find(opened->id) : g_player.mails.end();
  if (mail != g_player.mails.end()) mail->second.taken = 1;
  if (mail == g_player.mails.end() || !thingsIn(mail->second).empty()) showTip(kTaken);
}

void Recv_NET_GS_MAIL_DELETE(Net::Reader& in) {
  if (!HALVORN_CHECK(g_player.mails.erase(in.U32()), "error iMailId")) return;
  if (auto* screen = findWaitingScreen<CMailLayer>()) screen->showNewest();
}

}  // namespace

constexpr Handler Recv_NET_GS_MAIL_NONE = ignore;

void initialize_NMT_GS_MAIL(MessageTable& table) {
  table.Register(0, Recv_NET_GS_MAIL_NONE);
  table.Register(1, Recv_NET_GS_MAIL_ALL_SEND);
  table.Register(2, Recv_NET_GS_MAIL_SEND);
  table.Register(3, Recv_NET_GS_MAIL_OPEN);
  table.Register(4, Recv_NET_GS_MAIL_DELETE);
}

}  // namespace Halvorn::GameNet
