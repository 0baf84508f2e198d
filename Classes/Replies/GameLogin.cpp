#include <algorithm>
#include <map>
#include <string>

#include "Classes/Base/Chat.h"
#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Guide.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/WaitLayer.h"
#include "Classes/Core/LastLogin.h"
#include "Classes/Core/Logger.h"
#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/GameLogic/State/Guide.h"
#include "Classes/GameLogic/State/Login.h"
#include "Classes/GameLogic/State/People.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/NetWork/Heartbeat.h"
#include "Classes/NetWork/WaitState.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Replies/Resync.h"
#include "Classes/Requests/Login.h"
#include "Classes/Requests/Shop.h"
#include "Classes/UI/Battle/BattleLayer.h"
#include "Classes/UI/Login/RolePicker.h"
#include "Classes/UI/Shop/GetPointHeroLayer.h"
#include "sdk/Analytics.h"
#include "sdk/ThirdParty.h"
#include "vmlib/ExcelParser.h"

// Messages about the login to a game server: the account's roles, the chosen role and its objects. Also heartbeats and
// refusals. All of these messages are a part of main id 2.
namespace Halvorn::GameNet {
namespace {

// --- The roles of the account ---

// Handles the list of the account's roles on this server. If there are several, the player chooses one. Otherwise the
// login continues at once, with the only role or without any.
void Recv_NGL_GetPlayerList(Net::Reader& in) {
  constexpr size_t kNameSize = 24;
  constexpr size_t kRecordSize = sizeof(uint32_t) + sizeof(uint16_t) + kNameSize;
  const uint8_t roleCount = in.U8();

  g_DBPlayerList.clear();
  for (int i = 0; i < roleCount && in.BytesLeft() >= kRecordSize; ++i) {
    const uint32_t id = in.U32();
    const uint16_t level = in.U16();
    g_DBPlayerList.push_back({.id = id, .level = level, .name = in.Text(kNameSize)});
  }
  Logger::LogInfo("playerNum = %zu", g_DBPlayerList.size());
  std::ranges::stable_sort(g_DBPlayerList, std::greater(), &_DBPlayerList::level);

  // If the list of roles can't open, the login continues with the role that has the highest level.
  const bool mustPlayerChoose = g_DBPlayerList.size() > 1;
  if (mustPlayerChoose && openRolePicker()) return;

  constexpr uint32_t kNoRole = 0;
  g_dlPlayerId = g_DBPlayerList.empty() ? kNoRole : g_DBPlayerList.front().id;
  loginServer();
}

// Handles the login of an account that has no role yet: the player creates one.
void Recv_NGL_Register(Net::Reader&) {
  constexpr uint32_t kNoRoleYet = 2205, kTapAgain = 2204;
  constexpr uint16_t kCreatingRole = 5;
  g_pLoginFlag = false;  // the login waits for the player
  g_uLoginAction = kCreatingRole;

  // The player may have mistyped the name of his account, and now expects his own hero. So a tip says that this account
  // has no role yet. The player doesn't need this tip if a confirmation box already shows him the name of his new
  // account, or if he is creating a role.
  const bool isNewAccountShown = findOpenScreen<CConvenientUILayer>() != nullptr;
  const bool isCreatingRole = Game::shownPageId() == Page::RoleCreation;
  if (!isNewAccountShown && !isCreatingRole) showTip(kNoRoleYet, g_szLoginAccount);

  // The connection can have been lost while the player was creating a role. This message means that the server hasn't
  // created it, so the player must tap the button again.
  if (g_wasRoleCreationInterrupted) showTip(kTapAgain);
  Game::OpenInterface(Page::RoleCreation);
}

// --- Entering the game ---

// Continues the beginner's guide after a login, if the player's step takes place on another page than the hub. There
// are two such steps: his first battle, and his first draw, which has given him a hero whom he hasn't seen yet.
void resumeGuide() {
  constexpr uint16_t kFirstBattle = 1102, kFirstDraw = 1107;  // steps of the guide
  if (g_guide.GuideId == kFirstDraw) {
    constexpr bool kHasDrawAgainButton = false;
    Game::OpenInterface(Page::Mall);
    openPopup<CGetPointHeroLayer>(kHasDrawAgainButton);
    g_AddGrayLayer();  // shows the step
  } else if (g_guide.GuideId == kFirstBattle) {
    const SFreshmanGuide* step = tables().freshmanGuideData.getFreshmanGuideInfo(kFirstBattle);
    const bool continuesOnOtherPage = step && step->canResume && step->resumePageId != Page::Hub;
    if (!continuesOnOtherPage) return;
    Game::OpenInterface(step->resumePageId);
    g_AddGrayLayer();  // shows the step
  }
}

// Resets data that are left from the former login.
void resetLoginData() {
  // The server sends the entries of these lists one by one, and the handlers add them. So the former entries must go.
  Data::g_events.vHbActivity.clear();
  Data::g_events.InviterAwardStatus.clear();

  // The server sends the list of daily tasks with each login and at midnight. Without this reset, the first list after
  // a login would look like the beginning of a new day.
  Data::g_events.finishCount = {};
  Data::g_events.areTasksKnown = false;

  // In spite of its name, isFromSweep says that the next report is about quick battles. But after a login, the next
  // report is about the idle battles during the player's absence.
  Data::g_campaign.isFromSweep = false;

  // If the idle battles have left their chapter during the absence, because it was too hard, the report names this
  // chapter.
  Data::g_campaign.chapterAtLogin = Data::g_player.serverIdleChapter;

  // The page for a new role keeps the chosen name until the role exists. Now it exists.
  g_szCreateName[0] = '\0';
}

// Reports the login to the chat, the platform and the analytics service.
void reportLogin() {
  const auto& player = Data::g_player;
  thirdLoginWithTT();  // the chat
  ThirdParty::binding(formatText("token=tk&uid=2_%d_%d", g_SelectedServerId, player.roleId));
  analytics::reportAccount({.id = g_TDAccountId,
                            .name = player.name,
                            .server = {},
                            .level = player.level,
                            .gender = player.sex == 0 ? analytics::Account::Female : analytics::Account::Male});
  analytics::reportEvent("进入主城", {{"accountId", g_TDAccountId}});
}

// Handles the data of the player's role, and opens the hub. But if the client has logged in again after a lost
// connection, the player is in the game already, so a resync begins instead.
void Recv_NGL_RoleInfo(Net::Reader& in) {
  constexpr uint32_t kRechargeCredited = 278;
  Data::g_bLoginServerHeartBeat = true;  // the player is signed in
  Data::g_player.InitializeActorData(in.Read<_SSCPlayerData>());

  // If the player has left the game to pay for a recharge, he may have missed the server's report of the payment.
  if (isPaymentReportPending()) {
    showTip(kRechargeCredited);
    onPaymentReported();
  }
  resetLoginData();

  const auto& player = Data::g_player;
  Logger::LogNotice("%s, %d, plays at level %d", player.name.c_str(), player.roleId, player.level);
  if (isReconnecting()) {
    onReconnected();
    beginResync();
    return;
  }

  // The next report of a new level shows the changes since this login.
  Data::g_people.lastLevelReport = {player.level, player.openLineupSlots, player.stamina};
  reportLogin();
  Game::g_RootScene->setStatus(Game::CRootScene::InGame);
  Game::OpenInterface(Page::Hub);
  resumeGuide();
}

// --- The player's objects ---

using Scores = std::map<uint64_t, int32_t>;

// Returns the scores of all pieces of equipment, by unique id.
Scores equipmentScores() {
  Scores scores;
  for (const auto& [uid, object] : Data::g_player.GetObjects(Data::EType::Equip)) {
    scores[uid] = static_cast<const Data::CEquip&>(*object).GetScore();
  }
  return scores;
}

// Updates the markers for better equipment after a message with new pieces, or with new values of known pieces.
// `scoresBefore` and `wasLeadHeroKnown` describe the player's objects before this message.
void updateMarkers(const Scores& scoresBefore, bool wasLeadHeroKnown) {
  for (const auto& [uid, object] : Data::g_player.GetObjects(Data::EType::Equip)) {
    const auto& piece = static_cast<const Data::CEquip&>(*object);
    const auto scoreBefore = scoresBefore.find(uid);
    const bool isChanged = scoreBefore == scoresBefore.end() || scoreBefore->second != piece.GetScore();

    // A marker means that a piece is better than the one that the lead hero wears. At a login, he arrives after the
    // equipment. So when he has arrived, all pieces must be compared with his.
    if (isChanged || !wasLeadHeroKnown) Data::UpdateBlink(piece);
  }
}

// Handles the list of the player's objects, which arrives in one message or several. During a resync, the markers for
// better equipment stay as they are.
void Recv_NGL_ItemInfo(Net::Reader& in) {
  Logger::LogInfo("Recv_NGL_ItemInfo");
  const bool isResyncing = Data::g_login.isResyncing;
  if (isResyncing) confirmObjects(in);

  const Scores scoresBefore = equipmentScores();
  const bool wasLeadHeroKnown = Data::g_player.FindLeadHero() != nullptr;
  Data::g_player.ReadBag(in);
  if (!isResyncing) updateMarkers(scoresBefore, wasLeadHeroKnown);
  g_pLoginFlag = false;  // the login is complete
}

// --- Heartbeats and refusals ---

// Handles the reply to a heartbeat.
void Recv_NGL_TimeLapse(Net::Reader&) {
  if (Data::g_login.cWaitHeartBeatTime > 0) --Data::g_login.cWaitHeartBeatTime;
  endResyncIfComplete();
}

// Handles the reply to the short login for lost connections (request 2/31). This client doesn't send that request, but
// repeats the complete login.
void Recv_NGL_Login_ReConnect(Net::Reader&) { onReconnected(); }

// Returns the text that explains an error code of the server to the player.
std::string getErrorTips(int32_t code) {
  const VM::ExcelParser* table = VM::ExcelParser::Get("errorcode");
  const VM::ExcelRow* row = table ? table->FindByKeyInt(code) : nullptr;
  return row ? row->QueryString("ChineseSimp") : formatText("ErrorCode:%d", code);
}

// Logs that the server has refused a request. `request` is null if it is unknown.
void logRefusal(const Data::PendingRequest* request, const std::string& reason) {
  const std::string ids = request ? formatText("%d/%d", request->mainId, request->subId) : "something";
  Logger::LogNotice("the servers refuse %s: %s", ids.c_str(), reason.c_str());
}

// Error codes to which the client reacts. For the others, it only shows their text.
enum ErrorCode : int32_t {
  Kicked = 4,
  SessionExpired = 18,
  LoggedInElsewhere = 19,
  NoMealNow = 105,
  BattleTooEarly = 131
};

// Handles the refusal of a request, or the end of the session.
void Recv_NGL_ERROR(Net::Reader& in) {
  const int32_t code = in.I32();
  const std::string reason = getErrorTips(code);
  const bool wasWaiting = Data::isWaiting();  // endRefusedRequest can end the wait

  // The message doesn't say which request the server refuses. Usually it is the oldest pending request. But
  // BattleTooEarly always refers to a request of the battle page. Such requests aren't in the list of pending requests,
  // because the player doesn't wait for their replies.
  const bool isPendingRefused = code != BattleTooEarly && !Data::g_pendingRequests.empty();
  logRefusal(isPendingRefused ? &Data::g_pendingRequests.front() : nullptr, reason);
  if (code != BattleTooEarly) Data::endRefusedRequest();
  ShowSystemTips(reason);

  switch (code) {
    case Kicked:
    case LoggedInElsewhere:
      g_bKicked = true;
      Game::g_RootScene->Logout();
      break;
    case SessionExpired:
      Game::g_RootScene->CleanNetwork(wasWaiting);
      Game::g_RootScene->beginRelogin();
      break;
    case NoMealNow:
      Data::g_events.CanEatChicken = false;
      break;
    case BattleTooEarly:
      if (g_pBattleLayer) g_pBattleLayer->waitForNextBattle();
      break;
    default:
      // Without a pending request, the server has probably refused the battle that the player has chosen.
      if (!isPendingRefused && g_pBattleLayer) g_pBattleLayer->onChallengeRefused();
      break;
  }
  g_pLoginFlag = false;  // if this was a login, it has failed
}

// --- Messages that the client doesn't use ---

constexpr Handler Recv_NGL_NONE = ignore;
constexpr Handler Recv_NGL_Login = ignore;
constexpr Handler Recv_NGL_Logout = ignore;
constexpr Handler Recv_NGL_CreatRole = ignore;
constexpr Handler Recv_NGL_DeleteRole = ignore;
constexpr Handler Recv_NGL_ChangeLine = ignore;
constexpr Handler Recv_NGL_SetItem = ignore;

}  // namespace

void initialize_NMT_GS_Login(MessageTable& table) {
  // Sub ids of requests whose replies have another sub id.
  constexpr uint8_t kCreateRole = 4, kLogin = 29;

  table.Register(0, Recv_NGL_NONE);
  table.Register(1, Recv_NGL_ERROR);
  table.Register(2, Recv_NGL_Login);
  table.Register(3, Recv_NGL_Logout);
  table.Register(4, Recv_NGL_CreatRole);
  table.Register(5, Recv_NGL_DeleteRole);
  table.Register(6, Recv_NGL_Register, {kLogin});
  table.Register(7, Recv_NGL_TimeLapse);
  table.Register(8, Recv_NGL_RoleInfo, {kCreateRole, kLogin});
  table.Register(9, Recv_NGL_ItemInfo);
  table.Register(10, Recv_NGL_ChangeLine);
  table.Register(14, Recv_NGL_SetItem);
  table.Register(31, Recv_NGL_Login_ReConnect, {kLogin});
  table.Register(72, Recv_NGL_GetPlayerList);
}

}  // namespace Halvorn::GameNet
