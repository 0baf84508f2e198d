#include <algorithm>
#include <map>
#include <utility>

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
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/GameLogic/State/Guide.h"
#include "Classes/GameLogic/State/Heroes.h"
#include "Classes/GameLogic/State/Hub.h"
#include "Classes/GameLogic/State/Login.h"
#include "Classes/GameLogic/State/People.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/NetWork/Heartbeat.h"
#include "Classes/NetWork/Request.h"
#include "Classes/NetWork/WaitState.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Requests/Login.h"
#include "Classes/Requests/Shop.h"
#include "Classes/UI/Arena/CrossFightPlayerInfoLayer.h"
#include "Classes/UI/Battle/BattleLayer.h"
#include "Classes/UI/Battle/NextBattle.h"
#include "Classes/UI/Login/RolePicker.h"
#include "Classes/UI/Shop/GetPointHeroLayer.h"
#include "sdk/Analytics.h"
#include "sdk/ThirdParty.h"
#include "vmlib/ExcelParser.h"

namespace Halvorn::GameNet {
namespace {

constexpr uint32_t kLookWhetherItWorked = 2000, kNoRoleYet = 2205, kCredited = 278, kTapAgain = 2204;

// The account's roles. A single one enters the game at once, of several the player picks one.
void Recv_NGL_GetPlayerList(Net::Reader& in) {
  constexpr size_t kRecord = 30;
  const uint8_t count = in.U8();
  g_DBPlayerList.clear();
  for (int i = 0; i < count && in.Left() >= kRecord; ++i) {
    g_DBPlayerList.push_back({.id = in.U32(), .level = in.U16(), .name = in.Text(24)});
  }
  Logger::LogInfo("playerNum = %zu", g_DBPlayerList.size());
  std::ranges::stable_sort(g_DBPlayerList, std::greater(), &_DBPlayerList::level);
  if (g_DBPlayerList.size() > 1 && openRolePicker()) return;
  g_dlPlayerId = g_DBPlayerList.empty() ? 0 : g_DBPlayerList.front().id;
  loginServer();
}

// The account has no role yet.
void Recv_NGL_Register(Net::Reader&) {
  g_pLoginFlag = false;
  g_uLoginAction = 5;
  // Who has mistyped his account would look for his hero. Who has just got one reads of it already, and who makes one
  // knows.
  if (!findOpenScreen<CConvenientUILayer>() && Game::shownInterface() != Page::RoleCreation)
    showTip(kNoRoleYet, g_szLoginAccount);
  if (g_isRoleLost) showTip(kTapAgain);
  Game::OpenInterface(Page::RoleCreation);
}

// Who left the game at the guide's first battle goes on at the page that this step names, and who left before the hero
// of his first draw, with him.
void resumeGuide() {
  constexpr uint16_t kFirstBattle = 1102, kFirstDraw = 1107;
  if (g_guide.GuideId == kFirstDraw) {
    Game::OpenInterface(Page::Mall);
    openPopup<CGetPointHeroLayer>(false);
    return g_AddGrayLayer();
  }
  if (g_guide.GuideId != kFirstBattle) return;
  const SFreshmanGuide* step = tables().freshmanGuideData.getFreshmanGuideInfo(kFirstBattle);
  if (!step || !step->active || step->interface == Page::Hub) return;
  Game::OpenInterface(step->interface);
  g_AddGrayLayer();
}

// The connection is there again. What was still to be answered went with the former one, and has ended with this
// answer. Only what was asked behind the login has an answer to come.
void endReconnect() {
  g_bReconnectBlag = false;
  const bool isAnswerLost =
      Data::isWaiting() && std::ranges::none_of(Data::g_pendingRequests, &Data::PendingRequest::holdsTouches);
  const bool isFightLost = g_pBattleLayer && g_pBattleLayer->isRequested() && Data::g_battle.queue.isOutcomeUnknown();
  if (isAnswerLost || isFightLost) showTip(kLookWhetherItWorked);
  if (isAnswerLost) Data::g_Loading = 2;
  Data::g_login.cWaitHeartBeatTime = 0;
  Data::g_battle.bBattleBeginFlag = false;  // its record is lost
  Data::g_campaign.requestedIdleChapter = 0;
}

// The servers take back what they have announced before.
void withdrawDuel() {
  if (auto* card = findOpenScreen<CCrossFightPlayerInfoLayer>()) card->removeFromParent();  // the duel is due with that
  if (Data::g_battle.queue.isWaiting<Data::SeasonDuel>()) showTip(kLookWhetherItWorked);
  Data::g_battle.queue.withdraw<Data::SeasonDuel>();
  const bool isAskedFor = g_pBattleLayer && g_pBattleLayer->isRequested();
  if (isAskedFor && Data::g_battle.queue.isFighting<Data::SeasonDuel>()) NextBattle::end();
}

struct ToldEverything {};

// The login goes on as usual, but the player stays where he is. Whatever it brings comes before the answer to a
// heartbeat; until then he can't tap what may be gone or cost more by now.
void returnToGame() {
  endReconnect();
  withdrawDuel();
  expireOpenQuestion();  // a day may have begun
  auto& player = Data::g_player;
  Data::LoginState& login = Data::g_login;
  login.isResyncing = !player.GetObjects(Data::EType::Hero).empty();  // or the first login was cut
  login.heroes.clear();
  for (size_t kind = 0; login.isResyncing && kind < login.unconfirmed.size(); ++kind) {
    for (const auto& [uid, object] : player.GetObjects(static_cast<Data::EType>(kind))) {
      login.unconfirmed[kind].insert(uid);
    }
  }
  for (const auto& [id, mail] : player.mails) {
    login.unconfirmedMails.insert(id);
  }
  player.sweptToday.clear();
  markGoodsStale();
  Data::g_hub.areHubRequestsDue = true;
  Data::g_heroes.specialTrainingOffers.clear();  // those that still stand come again
  Request(2, 7).Send(Wait::SpinnerAfterSecond, ToldEverything{});
}

// The player is in the game.
void Recv_NGL_RoleInfo(Net::Reader& in) {
  Data::g_bLoginServerHeartBeat = true;
  Data::g_player.InitializeActorData(in.Read<_SSCPlayerData>());
  if (isPaymentReportPending()) {
    showTip(kCredited);
    onPaymentReported();
  }
  // These come one by one after each login.
  Data::g_events.vHbActivity.clear();
  Data::g_events.InviterAwardStatus.clear();
  // The record is of today: the list of daily tasks that follows is no news of a midnight.
  Data::g_events.finishCount = {};
  Data::g_events.areTasksKnown = false;
  g_szCreateName[0] = '\0';  // the role is there
  // The next report is that of the time away.
  Data::g_campaign.isFromSweep = false;
  Data::g_campaign.chapterAtLogin = Data::g_player.serverIdleChapter;
  Logger::LogNotice("%s, %d, plays at level %d", Data::g_player.name.c_str(), Data::g_player.roleId,
                    Data::g_player.level);
  if (g_bReconnectBlag) return returnToGame();

  const auto& player = Data::g_player;
  Data::g_people.lastLevelReport = {player.level, player.openLineupSlots, player.stamina};
  thirdLoginWithTT();
  ThirdParty::binding(formatText("token=tk&uid=2_%d_%d", g_SelectedServerId, player.roleId));
  analytics::account({.id = g_TDAccountId,
                      .name = player.name,
                      .server = {},
                      .level = player.level,
                      .gender = player.sex == 0 ? analytics::Account::Female : analytics::Account::Male});
  analytics::event("进入主城", {{"accountId", g_TDAccountId}});

  Game::g_RootScene->setStatus(Game::CRootScene::InGame);
  Game::OpenInterface(Page::Hub);
  resumeGuide();
}

template <class Record>
void confirm(Net::Reader& in, size_t count, Data::EType kind) {
  for (const Record& record : in.Records<Record>(count)) {
    const uint64_t uid = record.uid;
    Data::g_login.unconfirmed[static_cast<size_t>(kind)].erase(uid);
    if (kind == Data::EType::Hero) Data::g_login.heroes.push_back(uid);
  }
}

// What the server no longer names was sold or used up while the connection was lost.
void dropUnconfirmed() {
  for (const uint32_t mail : std::exchange(Data::g_login.unconfirmedMails, {})) {
    Data::g_player.mails.erase(mail);
  }
  for (size_t kind = 0; kind < Data::g_login.unconfirmed.size(); ++kind) {
    for (const uint64_t uid : std::exchange(Data::g_login.unconfirmed[kind], {})) {
      const auto type = static_cast<Data::EType>(kind);
      if (type == Data::EType::Item) {
        Data::g_player.SetPile(uid, 0);
      } else {
        Data::g_player.DestoryAssignItem(uid, type);
      }
    }
  }
}

// The model is that of the server again. Partners are known by their places in the bag.
void endReturn() {
  if (g_bReconnectBlag) return;  // lost again: the next login tells
  Data::g_login.isResyncing = false;
  dropUnconfirmed();
  Data::g_player.GetBag().seatHeroes(Data::g_login.heroes);
  Game::g_RootScene->requestDataOfOpenScreens();
}

// Everything that the player owns, in one message or several.
void Recv_NGL_ItemInfo(Net::Reader& in) {
  Logger::LogInfo("Recv_NGL_ItemInfo");
  const bool isResyncing = Data::g_login.isResyncing;
  if (isResyncing) {
    Net::Reader names = in;
    const uint16_t items = names.U16(), equips = names.U16(), skills = names.U16(), heroes = names.U16();
    confirm<SSCItem>(names, items, Data::EType::Item);
    confirm<SSCEquip>(names, equips, Data::EType::Equip);
    confirm<SSCSkill>(names, skills, Data::EType::Skill);
    confirm<SSCHero>(names, heroes, Data::EType::Hero);
  }
  std::map<uint64_t, int32_t> scores;
  for (const auto& [uid, piece] : Data::g_player.GetObjects(Data::EType::Equip)) {
    scores[uid] = static_cast<const Data::CEquip&>(*piece).GetScore();
  }
  const bool wasLeadThere = Data::g_player.GetHeroFromDisplayList(0);
  Data::g_player.ReadBag(in);
  // What has just come, or got its attributes, may be better than what the lead hero wears, who himself comes last.
  for (const auto& [uid, object] : Data::g_player.GetObjects(Data::EType::Equip)) {
    const auto& piece = static_cast<const Data::CEquip&>(*object);
    const auto former = scores.find(uid);
    const bool isNews = !wasLeadThere || former == scores.end() || former->second != piece.GetScore();
    if (!isResyncing && isNews) Data::UpdateBlink(piece);
  }
  g_pLoginFlag = false;
}

void Recv_NGL_TimeLapse(Net::Reader&) {
  if (Data::g_login.cWaitHeartBeatTime > 0) --Data::g_login.cWaitHeartBeatTime;
  // A refusal may have taken the question along.
  if (findRequestContext<ToldEverything>() || Data::g_login.isResyncing) endReturn();
}

void Recv_NGL_Login_ReConnect(Net::Reader&) { endReconnect(); }

// What a server's error code means.
std::string getErrorTips(int32_t code) {
  const VM::ExcelParser* table = VM::ExcelParser::Get("errorcode");
  const VM::ExcelRow* row = table ? table->FindByKeyInt(code) : nullptr;
  return row ? row->QueryString("ChineseSimp") : formatText("ErrorCode:%d", code);
}

// The server has refused something, or ends the session.
void Recv_NGL_ERROR(Net::Reader& in) {
  enum Code : int32_t { Kicked = 4, LoginOver = 18, PlaysElsewhere = 19, NoMealNow = 105, BattleTooEarly = 131 };
  const int32_t code = in.I32();
  const std::string reason = getErrorTips(code);
  const bool wasWaiting = Data::isWaiting();
  const bool isAwaited = code != BattleTooEarly;  // nobody waits for battles, which come by themselves
  const bool isKnown = isAwaited && !Data::g_pendingRequests.empty();
  const std::string request =
      isKnown ? formatText("%d/%d", Data::g_pendingRequests.front().mainId, Data::g_pendingRequests.front().subId)
              : "something";
  Logger::LogNotice("the servers refuse %s: %s", request.c_str(), reason.c_str());
  if (isAwaited) Data::endRefused();
  ShowSystemTips(reason);
  switch (code) {
    case Kicked:
    case PlaysElsewhere:
      g_bKicked = true;
      Game::g_RootScene->Logout();
      break;
    case LoginOver:
      Game::g_RootScene->CleanNetwork(wasWaiting);
      Game::g_RootScene->SetLoginStatus(1);
      break;
    case NoMealNow:
      Data::g_events.CanEatChicken = false;
      break;
    case BattleTooEarly:
      if (g_pBattleLayer) g_pBattleLayer->CheckBattleStatus();
      break;
    default:
      if (!isKnown && g_pBattleLayer) g_pBattleLayer->refuseChallenge();
      break;
  }
  g_pLoginFlag = false;
}

}  // namespace

constexpr Handler Recv_NGL_NONE = ignore, Recv_NGL_Login = ignore, Recv_NGL_Logout = ignore,
                  Recv_NGL_CreatRole = ignore, Recv_NGL_DeleteRole = ignore, Recv_NGL_ChangeLine = ignore,
                  Recv_NGL_SetItem = ignore;

void initialize_NMT_GS_Login(MessageTable& table) {
  table.Register(0, Recv_NGL_NONE);
  table.Register(1, Recv_NGL_ERROR);
  table.Register(2, Recv_NGL_Login);
  table.Register(3, Recv_NGL_Logout);
  table.Register(4, Recv_NGL_CreatRole);
  table.Register(5, Recv_NGL_DeleteRole);
  table.Register(6, Recv_NGL_Register, {29});
  table.Register(7, Recv_NGL_TimeLapse);
  table.Register(8, Recv_NGL_RoleInfo, {4, 29});
  table.Register(9, Recv_NGL_ItemInfo);
  table.Register(10, Recv_NGL_ChangeLine);
  table.Register(14, Recv_NGL_SetItem);
  table.Register(31, Recv_NGL_Login_ReConnect, {29});
  table.Register(72, Recv_NGL_GetPlayerList);
}

}  // namespace Halvorn::GameNet
