#include "Classes/GameLogic/State/People.h"
#include "Classes/Base/Chat.h"
#include "Classes/Base/Popups.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Logger.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/Hub.h"
#include "Classes/Replies/AwaitedScreens.h"
#include "Classes/Replies/Heroes.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Requests/People.h"
#include "Classes/UI/People/ChangePlayerNameLayer.h"
#include "Classes/UI/People/GmAnnouncementLayer.h"
#include "Classes/UI/People/HeroChallengeLayer.h"
#include "Classes/UI/People/PlayerInfoLayer.h"

namespace Halvorn::GameNet {

using Data::g_player;

namespace {

namespace texts {
constexpr uint32_t signatureSet = 771, renamed = 1479;
}

constexpr size_t kNameField = 24;

void Recv_NGL_SetSign(Net::Reader& in) {
  if (in.U8() == 0) return;  // the player can try again
  if (const auto* sent = findRequestContext<Signature>()) g_player.signature = sent->text;
  if (auto* screen = findWaitingScreen<CPlayerInfoLayer>()) screen->showSignature();
  showTip(texts::signatureSet);
}

void Recv_NGL_Announce(Net::Reader& in) {
  enum Kind : int32_t { Banner = 1, News, Found, Players };
  Net::Reader record = in;
  const int32_t kind = in.I32();
  const std::string text = in.Text(in.BytesLeft() + 1);
  Logger::LogInfo("announcement %d: %s", kind, text.c_str());
  switch (kind) {
    case Banner:
      return ShowGmAnnouncement(text);
    case News:
      Data::g_hub.NormalAnnounce = text;
      break;
    case Found:
      Data::g_hub.ItemAnnounce = record.Read<_SItemAnnounce>();
      break;
    case Players:
      Data::g_hub.PlayerAnnounce = text;
      break;
    default:
      break;
  }
}

void Recv_NGL_TitleInfo(Net::Reader& in) {
  g_player.titles = in.U64();
  g_player.title = in.I32();
  showHeroChanges();  // a title makes its bearer stronger
}

void Recv_NGL_CAHNGE_ROLE_NAME(Net::Reader& in) {
  showTip(texts::renamed);
  const uint32_t roleId = in.U32();
  const std::string name = in.Text(kNameField);
  if (roleId != g_player.roleId) return;
  g_player.name = name;
  thirdLoginWithTT();                          // the chat names him, too
  Data::g_arena.FrontRankPlayerArray.clear();  // and so may the list of the best, which is kept
  if (auto* screen = findWaitingScreen<CChangePlayerNameLayer>()) screen->removeFromParent();
}

void Recv_NGL_GetCharInfo(Net::Reader& in) {
  Data::g_people.DetailPlayerInfo = in.Read<_SDetailPlayerInfo>();
  openOrReplaceIfAwaited<CHeroChallengeLayer>();
}

}  // namespace

constexpr Handler Recv_NGL_SetTitle = ignore;  // the titles follow

void registerPeople(MessageTable& table) {
  table.Register(24, Recv_NGL_Announce);
  table.Register(37, Recv_NGL_SetSign);
  table.Register(38, Recv_NGL_GetCharInfo);
  table.Register(41, Recv_NGL_TitleInfo, {42});
  table.Register(42, Recv_NGL_SetTitle);
  table.Register(94, Recv_NGL_CAHNGE_ROLE_NAME);
}

// Players talk through the voice SDK.
constexpr Handler Recv_NET_GS_CHAT_NONE = ignore, Recv_NET_GS_CHAT_WORLD = ignore, Recv_NET_GS_CHAT_RECV = ignore;

void initialize_NMT_GS_CHAT(MessageTable& table) {
  table.Register(0, Recv_NET_GS_CHAT_NONE);
  table.Register(1, Recv_NET_GS_CHAT_WORLD);
  table.Register(2, Recv_NET_GS_CHAT_RECV);
}

}  // namespace Halvorn::GameNet
