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

// Messages about the player's name, signature and titles, about other players, and announcements: parts of main ids 2
// and 13.
namespace Halvorn::GameNet {

using Data::g_player;

namespace {

namespace texts {
constexpr uint32_t signatureChanged = 771, nameChanged = 1479;
}

// --- The player ---

// Handles the reply after the player has changed his signature. The new signature is in the request's context.
void Recv_NGL_SetSign(Net::Reader& in) {
  const bool isAccepted = in.U8() != 0;
  if (!isAccepted) return;  // the input stays open
  if (const auto* sentSignature = findRequestContext<Signature>()) g_player.signature = sentSignature->text;
  if (auto* screen = findWaitingScreen<CPlayerInfoLayer>()) screen->showSignature();
  showTip(texts::signatureChanged);
}

// Handles the reply after the player has changed his name.
void Recv_NGL_CAHNGE_ROLE_NAME(Net::Reader& in) {
  constexpr size_t kNameField = 24;  // bytes
  showTip(texts::nameChanged);
  const uint32_t roleId = in.U32();
  const std::string newName = in.Text(kNameField);
  if (roleId != g_player.roleId) return;

  g_player.name = newName;
  thirdLoginWithTT();                          // updates the name in chats
  Data::g_arena.FrontRankPlayerArray.clear();  // can contain the old name
  if (auto* screen = findWaitingScreen<CChangePlayerNameLayer>()) screen->removeFromParent();
}

// Handles the list of the player's titles, and the title that he shows. Titles improve the properties of his lead hero.
void Recv_NGL_TitleInfo(Net::Reader& in) {
  g_player.titles = in.U64();
  g_player.title = in.I32();
  showHeroChanges();
}

// Reply after the player has chosen a title. The client ignores it, because Recv_NGL_TitleInfo receives the new title.
constexpr Handler Recv_NGL_SetTitle = ignore;

// --- Other players ---

// Handles the data of another player's lead hero, and opens the popup that shows this hero.
void Recv_NGL_GetCharInfo(Net::Reader& in) {
  Data::g_people.DetailPlayerInfo = in.Read<_SDetailPlayerInfo>();
  openOrReplaceIfAwaited<CHeroChallengeLayer>();
}

// --- Announcements ---

// Handles an announcement. Its kind decides where the client shows it.
void Recv_NGL_Announce(Net::Reader& in) {
  enum Kind : int32_t { FromGameMaster = 1, News, ValuableFind, AboutPlayers };
  Net::Reader wholeMessage = in;  // _SItemAnnounce begins with the kind
  const int32_t kind = in.I32();
  const std::string text = in.UnterminatedText(in.BytesLeft());
  Logger::LogInfo("announcement %d: %s", kind, text.c_str());

  switch (kind) {
    case FromGameMaster:
      ShowGmAnnouncement(text);
      break;
    case News:
      Data::g_hub.NormalAnnounce = text;
      break;
    case ValuableFind:
      Data::g_hub.ItemAnnounce = wholeMessage.Read<_SItemAnnounce>();
      break;
    case AboutPlayers:
      Data::g_hub.PlayerAnnounce = text;
      break;
    default:
      break;
  }
}

// Chat messages of the game server. The client ignores them, because its chat uses the voice SDK.
constexpr Handler Recv_NET_GS_CHAT_NONE = ignore;
constexpr Handler Recv_NET_GS_CHAT_WORLD = ignore;
constexpr Handler Recv_NET_GS_CHAT_RECV = ignore;

}  // namespace

void registerPeople(MessageTable& table) {
  table.Register(24, Recv_NGL_Announce);
  table.Register(37, Recv_NGL_SetSign);
  table.Register(38, Recv_NGL_GetCharInfo);
  table.Register(41, Recv_NGL_TitleInfo, {42});  // requests 41 and 42 get this reply
  table.Register(42, Recv_NGL_SetTitle);
  table.Register(94, Recv_NGL_CAHNGE_ROLE_NAME);
}

void initialize_NMT_GS_CHAT(MessageTable& table) {
  table.Register(0, Recv_NET_GS_CHAT_NONE);
  table.Register(1, Recv_NET_GS_CHAT_WORLD);
  table.Register(2, Recv_NET_GS_CHAT_RECV);
}

}  // namespace Halvorn::GameNet
