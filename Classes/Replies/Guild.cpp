#include "Classes/GameLogic/State/Guild.h"

#include <algorithm>
#include <utility>
#include <vector>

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

// Replies about the guild and its members: main id 21. GuildDungeon.cpp handles the guild's dungeon, which has the same
// main id.
namespace Halvorn::GameNet {
namespace {

using Data::g_guild, Data::g_united, Data::g_player;

using enum Data::GuildMember::Post;

namespace texts {
constexpr uint32_t playerLeft = 839, leaderCannotLeave = 840, memberLeft = 841, firstPost = 848, founded = 853,
                   newPost = 860, joined = 864, requiredPowerSet = 871, noticeSet = 872, checkedIn = 875, bought = 797,
                   roomBuilt = 1376, experienceGained = 1377, levelsGained = 1378, becameLeader = 1539,
                   leaderIsActive = 1540;
}

enum GuildRequest : uint8_t { MemberList = 7 };

// --- Lists of guilds ---

// Handles the guilds that the player can join.
void Recv_NET_GS_Sociaty_List(Net::Reader& in) {
  const uint32_t count = in.U32();
  g_guild.SociatyListArray = in.Records<_SociatyInfo>(count);
  openIfAwaited(Page::GuildList);
}

// Handles the guild that the player has searched for. The list of guilds shows only this one then.
void Recv_NET_GS_Sociaty_Find(Net::Reader& in) {
  g_guild.SociatyListArray = {in.Read<_SociatyInfo>()};
  if (auto* searchPopup = findWaitingScreen<CGHCreateLayer>()) searchPopup->removeFromParent();
}

void Recv_NET_GS_Sociaty_Rank(Net::Reader& in) {
  const uint32_t count = in.U32();
  g_guild.SociatyRankArray = in.Records<_SociatyInfo>(count);
}

// --- The player's guild ---

// Each guild has its own chat channel. Enters the right one if the player's guild has changed.
void updateChatChannel(uint32_t formerGuildId) {
  if (g_united.id != formerGuildId) thirdLoginWithTT();
}

// Called when the player is no longer in a guild. Closes the screens that only members can use.
void endMembership() {
  const bool wasMember = g_united.id > 0;
  g_united.clean();
  g_guild.SociatyMemberArray.clear();
  if (!wasMember) return;

  thirdLoginWithTT();  // leaves the guild's chat channel

  // The popup with an escort can be open outside the guild hall, because calls for help in the chat open it.
  const bool isInHall = Game::shownInterface() == Page::GuildHall;
  const bool isEscortOpen = findOpenScreen<CGHBusinessDefenseLayer>() != nullptr;
  if (isInHall || isEscortOpen) Game::g_RootScene->ClosePopups();
  if (isInHall) Game::OpenInterface(Page::Hub);
  showTip(texts::playerLeft);
}

// Handles the data of the guild and of the player's own membership. They open the guild hall.
void Recv_NET_GS_Sociaty_Info(Net::Reader& in) {
  const uint32_t formerGuildId = g_united.id;
  g_united.setUnitedInfo(in.Read<_SociatyInfo>());
  updateChatChannel(formerGuildId);
  g_united.setUnitedInfo(in.Read<_t_sociaty_player>());
  if (findRequestContext<ScreenRefresh>()) return;

  const bool hasJoinedElsewhere = std::exchange(g_guild.joinedElsewhere, false);
  if (hasJoinedElsewhere || isReplyLate()) {
    // The part of the hall that the player wanted to see must not open with his next visit.
    constexpr int32_t kNoPart = -1;
    g_guild.GHEnterFlag = kNoPart;
    return;
  }
  Game::OpenInterface(Page::GuildHall);
  openWaitingHouse();
}

// Handles the player's membership, which can have begun or ended.
void Recv_NET_GS_Sociaty_PlayerInfo(Net::Reader& in) {
  const auto membership = in.Read<_t_SSociatyPlayerInfo>();
  if (membership.guildId == 0) endMembership();

  const uint32_t formerGuildId = g_united.id;
  g_united.setUnitedInfo(membership);
  updateChatChannel(formerGuildId);
}

// Handles changes of the guild.
void Recv_NET_GS_Sociaty_RefreshEvent(Net::Reader& in) {
  in.Skip(4);
  const uint8_t formerMembers = g_united.members;
  g_united.members = in.U8();
  g_united.level = in.U8();
  g_united.experience = in.U32();
  g_united.fund = in.U32();
  g_united.value = in.U32();
  g_united.requiredCombatPower = in.U32();
  g_united.dungeonProgress = in.U32();
  g_united.campLevel = in.I8();
  g_united.exerciseLevel = in.I8();

  // The message has only the number of members. An open list needs the members themselves.
  auto* memberList = findOpenScreen<CGHMemberListLayer>();
  if (memberList && g_united.members != formerMembers) memberList->requestData();
}

// Called when the player has become a member of a guild. The server sends the guild's data next, and they open the
// guild hall. This function prevents that if the player has stopped waiting and left the list of guilds.
void keepHallClosedIfLate() { g_guild.joinedElsewhere = isReplyLate() && Game::shownInterface() != Page::GuildList; }

void Recv_NET_GS_Sociaty_Create(Net::Reader&) {
  keepHallClosedIfLate();
  // Even if the reply is late, the popup closes, because the player can't found a second guild.
  if (auto* foundingPopup = findOpenScreen<CGHCreateLayer>()) foundingPopup->removeFromParent();
  showTip(texts::founded);
}

void Recv_NET_GS_Sociaty_Join(Net::Reader&) {
  keepHallClosedIfLate();
  showTip(texts::joined);
}

void Recv_NET_GS_Sociaty_Exit(Net::Reader& in) {
  const bool hasLeft = in.U8() != 0;
  if (!hasLeft) return showTip(texts::leaderCannotLeave);
  endMembership();
}

// --- Members ---

Data::GuildMember* findMember(uint32_t roleId) {
  for (Data::GuildMember& member : g_guild.SociatyMemberArray) {
    if (member.player.roleId == roleId) return &member;
  }
  return nullptr;
}

// Takes the player's own post from the list of members.
void updateOwnPost() {
  for (const Data::GuildMember& member : g_guild.SociatyMemberArray) {
    if (member.player.roleId == g_player.roleId) g_united.post = member.player.post;
  }
}

void Recv_NET_GS_Sociaty_PlayerList(Net::Reader& in) {
  struct [[gnu::packed]] MemberRecord {
    _t_sociaty_player player;
    int32_t hoursAway;
  };
  const uint32_t count = in.U32();
  g_guild.SociatyMemberArray.clear();
  for (const MemberRecord& record : in.Records<MemberRecord>(count)) {
    g_guild.SociatyMemberArray.push_back({record.player, record.hoursAway});
  }
  updateOwnPost();
  openIfAwaited<CGHMemberListLayer>();
}

const char* postName(uint32_t post) { return GameString(texts::firstPost + post); }

// Handles the new post of a member. If he is the new leader, the former one becomes an ordinary member.
void Recv_NET_GS_Sociaty_ChangePosition(Net::Reader& in) {
  const uint32_t roleId = in.U32();
  const uint32_t post = in.U32();
  if (post > Leader) return;

  // The player's own post is stored separately, because the client has no list of members before he opens it.
  const bool isOwnPost = roleId == g_player.roleId;
  if (isOwnPost) {
    g_united.post = static_cast<uint8_t>(post);
  } else if (post == Leader && g_united.post == Leader) {
    g_united.post = Ordinary;
  }

  Data::GuildMember* member = findMember(roleId);
  if (!member) {
    if (isOwnPost) showTip(texts::newPost, g_player.name, postName(post));
    return;
  }
  if (post == Leader) {
    for (Data::GuildMember& other : g_guild.SociatyMemberArray) {
      if (other.player.post == Leader) other.player.post = Ordinary;
    }
  }
  member->player.post = static_cast<uint8_t>(post);
  showTip(texts::newPost, textOf(member->player.name), postName(post));
  updateOwnPost();
}

// Handles the expulsion of a member.
void Recv_NET_GS_Sociaty_KickPlayer(Net::Reader& in) {
  const uint32_t roleId = in.U32();
  const Data::GuildMember* member = findMember(roleId);
  if (!member) return;
  showTip(texts::memberLeft, textOf(member->player.name));

  auto& members = g_guild.SociatyMemberArray;
  members.erase(members.begin() + (member - members.data()));
  g_united.members = static_cast<uint8_t>(members.size());
  updateOwnPost();
}

// Handles the player's attempt to take the post of a leader who has been away for a long time.
void Recv_NET_GS_Sociaty_ApplyMaster(Net::Reader& in) {
  const bool isLeaderNow = in.U8() != 0;
  if (!isLeaderNow) return showTip(texts::leaderIsActive);
  showTip(texts::becameLeader);
  Request(21, MemberList).Send(Wait::SpinnerAtOnce);
}

// --- Management ---

// Handles the confirmation of a new notice. The notice itself is in the request's context.
void Recv_NET_GS_Sociaty_SetAnnounce(Net::Reader&) {
  if (const auto* sentNotice = findRequestContext<Data::SentNotice>()) g_united.notice = sentNotice->text;
  if (auto* screen = findWaitingScreen<CGHManageLayer>()) screen->removeFromParent();
  showTip(texts::noticeSet);
}

// Handles the combat power that new members need from now on.
void Recv_NET_GS_Sociaty_SetZhanli(Net::Reader& in) {
  g_united.requiredCombatPower = in.U32();
  if (auto* screen = findWaitingScreen<CGHManageLayer>()) screen->removeFromParent();
  showTip(texts::requiredPowerSet);
}

// --- Check-ins, the shop and the exercise room ---

void Recv_NET_GS_Sociaty_Checkin(Net::Reader& in) {
  const uint8_t tier = in.U8();
  const uint8_t countToday = in.U8();
  Logger::LogInfo("iType = %d     and  iCount = %d", tier, countToday);
  g_united.SetUnitedCheckinCount(tier, countToday);
  showTip(texts::checkedIn);
}

void Recv_NET_GS_Sociaty_ShopView(Net::Reader& in) {
  const uint8_t count = in.U8();
  g_player.SetUnitedSJMBParam(readGoods<CGHShopLayer>(in, count, g_player.GetUnitedSJMBParam()));
  openIfAwaited<CGHShopLayer>();
}

void Recv_NET_GS_Sociaty_ShopBuy(Net::Reader& in) { handlePurchase(in, g_player.GetUnitedSJMBParam(), texts::bought); }

// Handles the next level of the exercise room.
void Recv_NET_GS_Sociaty_BuildExpRoom(Net::Reader& in) {
  constexpr int kGainedLevels = 1;
  g_united.fund = in.U32();
  g_united.exerciseLevel = in.I8();
  showTip(texts::roomBuilt, kGainedLevels);
}

// Handles an exercise of the player in the exercise room, which gives him experience.
void Recv_NET_GS_Sociaty_AddExp(Net::Reader& in) {
  g_player.exerciseTimes = in.U8();
  const uint32_t experience = in.U32();
  const uint8_t levels = in.U8();

  std::vector<TipLine> lines;
  if (experience > 0) lines.push_back({gameText(texts::experienceGained, experience), TipLine::Gain});
  if (levels > 0) lines.push_back({gameText(texts::levelsGained, levels), TipLine::Gain});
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
