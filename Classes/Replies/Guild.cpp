#include "Classes/GameLogic/State/Guild.h"
#include "Classes/Base/Chat.h"
#include "Classes/Base/Popups.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Logger.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/Replies/AwaitedScreens.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Replies/Shop.h"
#include "Classes/UI/Guild/GHBusinessDefenseLayer.h"
#include "Classes/UI/Guild/GHCreateLayer.h"
#include "Classes/UI/Guild/GHExerciseRoomLayer.h"
#include "Classes/UI/Guild/GHMainLayer.h"
#include "Classes/UI/Guild/GHManageLayer.h"
#include "Classes/UI/Guild/GHMemberListLayer.h"
#include "Classes/UI/Guild/GHShopLayer.h"

// Main id 21: the guild and its members.
namespace Halvorn::GameNet {
namespace {

using Data::g_guild, Data::g_united, Data::g_player;

using enum Data::GuildMember::Post;

namespace texts {
constexpr uint32_t left = 839, mayNotLeave = 840, memberLeft = 841, post = 848, founded = 853, promoted = 860,
                   joined = 864, powerSet = 871, noticeSet = 872, checkedIn = 875, bought = 797, roomBuilt = 1376,
                   experience = 1377, levels = 1378, tookOver = 1539, leaderIsThere = 1540;
}

// With the guild go its hall and all that lies over it. Elsewhere an escort can be open that has called for help.
void endMembership() {
  const bool wasMember = g_united.id > 0;
  g_united.clean();
  g_guild.SociatyMemberArray.clear();
  if (!wasMember) return;
  thirdLoginWithTT();  // its chat is no longer the player's
  const bool isInHall = Game::shownPageId() == Page::GuildHall;
  if (isInHall || findOpenScreen<CGHBusinessDefenseLayer>()) Game::g_RootScene->ClosePopups();
  if (isInHall) Game::OpenInterface(Page::Hub);
  showTip(texts::left);
}

// --- Finding one

void Recv_NET_GS_Sociaty_List(Net::Reader& in) {
  g_guild.SociatyListArray = in.Records<_SociatyInfo>(in.U32());
  openIfAwaited(Page::GuildList);
}

void Recv_NET_GS_Sociaty_Find(Net::Reader& in) {
  g_guild.SociatyListArray = {in.Read<_SociatyInfo>()};
  if (auto* screen = findWaitingScreen<CGHCreateLayer>()) screen->removeFromParent();
}

void Recv_NET_GS_Sociaty_Rank(Net::Reader& in) { g_guild.SociatyRankArray = in.Records<_SociatyInfo>(in.U32()); }

// --- The player's own

// Another guild talks elsewhere.
void changeChannel(uint32_t formerGuild) {
  if (g_united.id != formerGuild) thirdLoginWithTT();
}

void Recv_NET_GS_Sociaty_Info(Net::Reader& in) {
  const uint32_t former = g_united.id;
  g_united.setUnitedInfo(in.Read<_SociatyInfo>());
  changeChannel(former);
  g_united.setUnitedInfo(in.Read<_t_sociaty_player>());
  if (findRequestContext<ScreenRefresh>()) return;
  if (std::exchange(g_guild.joinedElsewhere, false) || isReplyLate()) {
    g_guild.GHEnterFlag = -1;  // nobody waits in front of a house any longer
    return;
  }
  Game::OpenInterface(Page::GuildHall);
  openWaitingHouse();
}

void Recv_NET_GS_Sociaty_PlayerInfo(Net::Reader& in) {
  const auto membership = in.Read<_t_SSociatyPlayerInfo>();
  if (membership.guildId == 0) endMembership();
  const uint32_t former = g_united.id;
  g_united.setUnitedInfo(membership);
  changeChannel(former);
}

void Recv_NET_GS_Sociaty_RefreshEvent(Net::Reader& in) {
  in.Skip(4);
  const uint8_t former = std::exchange(g_united.members, in.U8());
  g_united.level = in.U8();
  g_united.experience = in.U32();
  g_united.fund = in.U32();
  g_united.value = in.U32();
  g_united.requiredCombatPower = in.U32();
  g_united.dungeonProgress = in.U32();
  g_united.campLevel = in.I8();
  g_united.exerciseLevel = in.I8();
  // Only the list tells who has come or gone.
  auto* list = findOpenScreen<CGHMemberListLayer>();
  if (list && g_united.members != former) list->requestData();
}

// The guild itself follows, and leads into its hall whoever still stands before the list.
void welcome() { g_guild.joinedElsewhere = isReplyLate() && Game::shownPageId() != Page::GuildList; }

void Recv_NET_GS_Sociaty_Create(Net::Reader&) {
  welcome();
  if (auto* screen = findOpenScreen<CGHCreateLayer>()) screen->removeFromParent();  // nobody founds a second one
  showTip(texts::founded);
}

void Recv_NET_GS_Sociaty_Join(Net::Reader&) {
  welcome();
  showTip(texts::joined);
}

void Recv_NET_GS_Sociaty_Exit(Net::Reader& in) {
  if (in.U8() == 0) return showTip(texts::mayNotLeave);
  endMembership();
}

// --- Members

void membersChanged() {
  for (const Data::GuildMember& member : g_guild.SociatyMemberArray) {
    if (member.player.roleId == g_player.roleId) g_united.post = member.player.post;
  }
}

Data::GuildMember* findMember(uint32_t role) {
  for (Data::GuildMember& member : g_guild.SociatyMemberArray) {
    if (member.player.roleId == role) return &member;
  }
  return nullptr;
}

void Recv_NET_GS_Sociaty_PlayerList(Net::Reader& in) {
  struct [[gnu::packed]] Entry {
    _t_sociaty_player player;
    int32_t hoursAway;
  };
  g_guild.SociatyMemberArray.clear();
  for (const Entry& entry : in.Records<Entry>(in.U32())) {
    g_guild.SociatyMemberArray.push_back({entry.player, entry.hoursAway});
  }
  membersChanged();
  openIfAwaited<CGHMemberListLayer>();
}

void Recv_NET_GS_Sociaty_ChangePosition(Net::Reader& in) {
  const uint32_t role = in.U32(), post = in.U32();
  if (post > Leader) return;
  // The player may not have looked at the members yet.
  const bool isOwn = role == g_player.roleId;
  if (isOwn) {
    g_united.post = static_cast<uint8_t>(post);
  } else if (post == Leader && g_united.post == Leader) {
    g_united.post = Ordinary;
  }
  Data::GuildMember* member = findMember(role);
  if (!member) {
    if (isOwn) showTip(texts::promoted, g_player.name, GameString(texts::post + post));
    return;
  }
  if (post == Leader) {
    for (Data::GuildMember& other : g_guild.SociatyMemberArray) {
      if (other.player.post == Leader) other.player.post = Ordinary;
    }
  }
  member->player.post = static_cast<uint8_t>(post);
  showTip(texts::promoted, textOf(member->player.name), GameString(texts::post + post));
  membersChanged();
}

void Recv_NET_GS_Sociaty_KickPlayer(Net::Reader& in) {
  const uint32_t role = in.U32();
  auto& members = g_guild.SociatyMemberArray;
  const Data::GuildMember* member = findMember(role);
  if (!member) return;
  showTip(texts::memberLeft, textOf(member->player.name));
  members.erase(members.begin() + (member - members.data()));
  g_united.members = static_cast<uint8_t>(members.size());
  membersChanged();
}

void Recv_NET_GS_Sociaty_ApplyMaster(Net::Reader& in) {
  if (in.U8() == 0) return showTip(texts::leaderIsThere);
  showTip(texts::tookOver);
  Request(21, 7).Send(Wait::SpinnerAtOnce);
}

// --- Management. The replies do not repeat the notice.

void Recv_NET_GS_Sociaty_SetAnnounce(Net::Reader&) {
  if (const auto* sent = findRequestContext<Data::SentNotice>()) g_united.notice = sent->text;
  if (auto* screen = findWaitingScreen<CGHManageLayer>()) screen->removeFromParent();
  showTip(texts::noticeSet);
}

void Recv_NET_GS_Sociaty_SetZhanli(Net::Reader& in) {
  g_united.requiredCombatPower = in.U32();
  if (auto* screen = findWaitingScreen<CGHManageLayer>()) screen->removeFromParent();
  showTip(texts::powerSet);
}

// --- Check-ins, the shop, the exercise room

void Recv_NET_GS_Sociaty_Checkin(Net::Reader& in) {
  const uint8_t tier = in.U8(), count = in.U8();
  Logger::LogInfo("iType = %d     and  iCount = %d", tier, count);
  g_united.SetUnitedCheckinCount(tier, count);
  showTip(texts::checkedIn);
}

void Recv_NET_GS_Sociaty_ShopView(Net::Reader& in) {
  g_player.SetUnitedSJMBParam(readGoods<CGHShopLayer>(in, in.U8(), g_player.GetUnitedSJMBParam()));
  openIfAwaited<CGHShopLayer>();
}

void Recv_NET_GS_Sociaty_ShopBuy(Net::Reader& in) { readPurchase(in, g_player.GetUnitedSJMBParam(), texts::bought); }

void Recv_NET_GS_Sociaty_BuildExpRoom(Net::Reader& in) {
  g_united.fund = in.U32();
  g_united.exerciseLevel = in.I8();
  showTip(texts::roomBuilt, 1);
}

void Recv_NET_GS_Sociaty_AddExp(Net::Reader& in) {
  g_player.exerciseTimes = in.U8();
  std::vector<TipLine> lines;
  if (const uint32_t experience = in.U32()) lines.push_back({gameText(texts::experience, experience), TipLine::Gain});
  if (const uint8_t levels = in.U8()) lines.push_back({gameText(texts::levels, levels), TipLine::Gain});
  ShowTipLines(lines);
  if (auto* screen = findWaitingScreen<CGHExerciseRoomLayer>()) screen->forgetPartner();
}

}  // namespace

void initialize_NMT_GS_Sociaty(MessageTable& table) {
  table.Register(1, Recv_NET_GS_Sociaty_List);
  table.Register(2, Recv_NET_GS_Sociaty_Info);
  table.Register(3, Recv_NET_GS_Sociaty_Join);
  table.Register(4, Recv_NET_GS_Sociaty_Exit);
  table.Register(5, Recv_NET_GS_Sociaty_Create);
  table.Register(6, Recv_NET_GS_Sociaty_KickPlayer);
  table.Register(7, Recv_NET_GS_Sociaty_PlayerList);
  table.Register(8, Recv_NET_GS_Sociaty_Rank);
  table.Register(9, Recv_NET_GS_Sociaty_Find);
  table.Register(10, Recv_NET_GS_Sociaty_ChangePosition);
  table.Register(11, Recv_NET_GS_Sociaty_Checkin);
  table.Register(12, Recv_NET_GS_Sociaty_PlayerInfo);
  table.Register(13, Recv_NET_GS_Sociaty_ShopView);
  table.Register(14, Recv_NET_GS_Sociaty_ShopBuy);
  table.Register(15, Recv_NET_GS_Sociaty_SetAnnounce);
  table.Register(16, Recv_NET_GS_Sociaty_SetZhanli);
  table.Register(20, Recv_NET_GS_Sociaty_RefreshEvent);
  table.Register(23, Recv_NET_GS_Sociaty_BuildExpRoom);
  table.Register(24, Recv_NET_GS_Sociaty_AddExp);
  table.Register(25, Recv_NET_GS_Sociaty_ApplyMaster);
}

}  // namespace Halvorn::GameNet
