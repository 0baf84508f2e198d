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

// Messages about guilds and their members: main id 21. Those about the guild's dungeon have the same main id, see
// GuildDungeon.cpp.
namespace Halvorn::GameNet {
namespace {

using Data::g_guild, Data::g_united, Data::g_player;

using enum Data::GuildMember::Post;

namespace texts {
constexpr uint32_t playerLeft = 839, leaderCannotLeave = 840, memberLeft = 841, firstPost = 848, founded = 853,
                   newPost = 860, joined = 864, requiredPowerSet = 871, noticeSet = 872, checkedIn = 875, bought = 797,
                   roomLevelsGained = 1376, experienceGained = 1377, levelsGained = 1378, becameLeader = 1539,
                   leaderIsActive = 1540;
}

enum GuildRequest : uint8_t { MemberList = 7 };

// --- Lists of guilds ---

// Handles the list of guilds that the player can join.
void Recv_NET_GS_Sociaty_List(Net::Reader& in) {
  const uint32_t count = in.U32();
  g_guild.SociatyListArray = in.Records<_SociatyInfo>(count);
  openIfAwaited(Page::GuildList);
}

// Handles the guild that the player has searched for. The list of guilds then shows only this one.
void Recv_NET_GS_Sociaty_Find(Net::Reader& in) {
  g_guild.SociatyListArray = {in.Read<_SociatyInfo>()};
  if (auto* searchPopup = findWaitingScreen<CGHCreateLayer>()) searchPopup->removeFromParent();
}

// Handles the ranking of guilds.
void Recv_NET_GS_Sociaty_Rank(Net::Reader& in) {
  const uint32_t count = in.U32();
  g_guild.SociatyRankArray = in.Records<_SociatyInfo>(count);
}

// --- The player's guild ---

// Replaces the chat channels that the player has entered by those of his server and his present guild. Without a guild,
// he has only the server's channel.
void reenterChatChannels() { thirdLoginWithTT(); }

// Called after the guild's data was updated. If the player is in another guild than before, enters its chat channel.
void updateChatChannel(uint32_t formerGuildId) {
  if (g_united.id != formerGuildId) reenterChatChannels();
}

// Called when the server has reported that the player is in no guild. Resets the guild's data. If he was a member until
// now, also leaves the guild's chat channel, and closes the screens that only members can use.
void endMembership() {
  const bool wasMember = g_united.id > 0;
  g_united.clean();
  g_guild.SociatyMemberArray.clear();
  if (!wasMember) return;

  reenterChatChannels();

  // The popup with an escort can also be open outside the guild hall, because calls for help in the chat open it.
  const bool isInHall = Game::shownPageId() == Page::GuildHall;
  const bool isEscortOpen = findOpenScreen<CGHBusinessDefenseLayer>() != nullptr;
  if (isInHall || isEscortOpen) Game::g_RootScene->ClosePopups();
  if (isInHall) Game::OpenInterface(Page::Hub);
  showTip(texts::playerLeft);
}

// Handles the data of the player's guild and of his membership. Then opens the guild hall, unless the player does
// something else now, or an open screen has requested the data for itself.
void Recv_NET_GS_Sociaty_Info(Net::Reader& in) {
  const auto guild = in.Read<_SociatyInfo>();
  const auto membership = in.Read<_t_sociaty_player>();
  const uint32_t formerGuildId = g_united.id;
  g_united.setUnitedInfo(guild);
  g_united.setUnitedInfo(membership);
  updateChatChannel(formerGuildId);

  const bool isForOpenScreen = findRequestContext<ScreenRefresh>() != nullptr;
  if (isForOpenScreen) return;

  const bool mustHallStayClosed = std::exchange(g_guild.joinedElsewhere, false);  // set by keepHallClosedIfLate
  if (mustHallStayClosed || isReplyLate()) {
    // The player may have wanted to open a certain part of the hall. This part must not open at his next visit.
    constexpr int32_t kNoPart = -1;
    int32_t& partThatOpensWithHall = g_guild.GHEnterFlag;
    partThatOpensWithHall = kNoPart;
    return;
  }
  Game::OpenInterface(Page::GuildHall);
  openRequestedHallPart();
}

// Handles the player's own membership, which may have begun or ended.
void Recv_NET_GS_Sociaty_PlayerInfo(Net::Reader& in) {
  const auto membership = in.Read<_t_SSociatyPlayerInfo>();
  const bool isMember = membership.guildId != 0;
  if (!isMember) endMembership();

  const uint32_t formerGuildId = g_united.id;  // 0 after endMembership()
  g_united.setUnitedInfo(membership);
  updateChatChannel(formerGuildId);
}

// Handles the guild's current values. The server sends them to all members after each change.
void Recv_NET_GS_Sociaty_RefreshEvent(Net::Reader& in) {
  in.Skip(4);  // unused
  const uint8_t formerMemberCount = g_united.members;
  g_united.members = in.U8();
  g_united.level = in.U8();
  g_united.experience = in.U32();
  g_united.fund = in.U32();
  g_united.value = in.U32();  // unknown meaning
  g_united.requiredCombatPower = in.U32();
  g_united.dungeonProgress = in.U32();
  g_united.campLevel = in.I8();
  g_united.exerciseLevel = in.I8();

  // The message contains only the number of members. If it has changed, an open list of members requests new data.
  auto* memberList = findOpenScreen<CGHMemberListLayer>();
  const bool hasNumberChanged = g_united.members != formerMemberCount;
  if (memberList && hasNumberChanged) memberList->requestData();
}

// Called when the player has founded or joined a guild. Keeps the guild hall closed if he has stopped waiting for the
// reply, and has left the page with the list of guilds. Otherwise, the hall opens when the guild's data arrive, which
// the server sends next: see Recv_NET_GS_Sociaty_Info.
void keepHallClosedIfLate() { g_guild.joinedElsewhere = isReplyLate() && Game::shownPageId() != Page::GuildList; }

// Handles the reply after the player has founded a guild.
void Recv_NET_GS_Sociaty_Create(Net::Reader&) {
  keepHallClosedIfLate();
  // The popup closes even if the reply is late, because the player can't found a second guild.
  if (auto* foundingPopup = findOpenScreen<CGHCreateLayer>()) foundingPopup->removeFromParent();
  showTip(texts::founded);
}

// Handles the reply after the player has joined a guild.
void Recv_NET_GS_Sociaty_Join(Net::Reader&) {
  keepHallClosedIfLate();
  showTip(texts::joined);
}

// Handles the reply after the player has tried to leave his guild. The guild's leader can't leave.
void Recv_NET_GS_Sociaty_Exit(Net::Reader& in) {
  const bool hasLeft = in.U8() != 0;
  if (!hasLeft) return showTip(texts::leaderCannotLeave);
  endMembership();
}

// --- Members ---

// Returns the member of the player's guild with this role id, or null.
Data::GuildMember* findMember(uint32_t roleId) {
  for (Data::GuildMember& member : g_guild.SociatyMemberArray) {
    if (member.player.roleId == roleId) return &member;
  }
  return nullptr;
}

// Copies the player's own post from the list of members to g_united. Does nothing if he isn't in the list.
void updateOwnPost() {
  for (const Data::GuildMember& member : g_guild.SociatyMemberArray) {
    if (member.player.roleId == g_player.roleId) g_united.post = member.player.post;
  }
}

// Handles the list of members.
void Recv_NET_GS_Sociaty_PlayerList(Net::Reader& in) {
  struct [[gnu::packed]] MemberRecord {
    _t_sociaty_player player;
    int32_t hoursAway;  // 0 while online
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

// Makes the leader an ordinary member in the list of members. Called before another member becomes the leader.
void demoteLeader() {
  for (Data::GuildMember& member : g_guild.SociatyMemberArray) {
    if (member.player.post == Leader) member.player.post = Ordinary;
  }
}

// Updates the player's own post in g_united after a member has got a new post: the player himself, or another member
// who replaces him as the leader. Unlike updateOwnPost, this works without the list of members.
void applyNewPostToPlayer(uint32_t memberRoleId, uint32_t newPost) {
  if (memberRoleId == g_player.roleId) {
    g_united.post = static_cast<uint8_t>(newPost);
  } else if (newPost == Leader && g_united.post == Leader) {
    g_united.post = Ordinary;
  }
}

// Handles the new post of a member. If he is the new leader, the former leader becomes an ordinary member.
void Recv_NET_GS_Sociaty_ChangePosition(Net::Reader& in) {
  const uint32_t roleId = in.U32();
  const uint32_t post = in.U32();
  const bool isKnownPost = post <= Leader;
  if (!isKnownPost) return;

  applyNewPostToPlayer(roleId, post);
  Data::GuildMember* member = findMember(roleId);
  if (!member) {
    // The client has no list of members yet. So the player's own name is the only one that it can show.
    const bool isOwnPost = roleId == g_player.roleId;
    if (isOwnPost) showTip(texts::newPost, g_player.name, postName(post));
    return;
  }
  if (post == Leader) demoteLeader();
  member->player.post = static_cast<uint8_t>(post);
  showTip(texts::newPost, textOf(member->player.name), postName(post));
  updateOwnPost();
}

// Handles the reply after the player has expelled a member.
void Recv_NET_GS_Sociaty_KickPlayer(Net::Reader& in) {
  const uint32_t roleId = in.U32();
  auto& members = g_guild.SociatyMemberArray;
  const auto isExpelled = [roleId](const Data::GuildMember& member) { return member.player.roleId == roleId; };
  const auto expelledMember = std::ranges::find_if(members, isExpelled);
  if (expelledMember == members.end()) return;

  showTip(texts::memberLeft, textOf(expelledMember->player.name));
  members.erase(expelledMember);
  g_united.members = static_cast<uint8_t>(members.size());
  updateOwnPost();
}

// Handles the reply after the player has tried to take over the post of the leader. This is only possible if the leader
// has been away for a long time. If the player is the leader now, requests the list of members with the new posts.
void Recv_NET_GS_Sociaty_ApplyMaster(Net::Reader& in) {
  const bool isLeaderNow = in.U8() != 0;
  if (!isLeaderNow) return showTip(texts::leaderIsActive);
  showTip(texts::becameLeader);
  Request(21, MemberList).Send(Wait::SpinnerAtOnce);
}

// --- Management ---

// Handles the reply after the player has changed the guild's notice. The new notice is in the request's context.
void Recv_NET_GS_Sociaty_SetAnnounce(Net::Reader&) {
  if (const auto* sentNotice = findRequestContext<Data::SentNotice>()) g_united.notice = sentNotice->text;
  if (auto* screen = findWaitingScreen<CGHManageLayer>()) screen->removeFromParent();
  showTip(texts::noticeSet);
}

// Handles the reply after the player has set the combat power that new members need.
void Recv_NET_GS_Sociaty_SetZhanli(Net::Reader& in) {
  g_united.requiredCombatPower = in.U32();
  if (auto* screen = findWaitingScreen<CGHManageLayer>()) screen->removeFromParent();
  showTip(texts::requiredPowerSet);
}

// --- Check-ins, the shop and the exercise room ---

// Handles the reply to a check-in, which is a daily donation to the guild. There are three tiers of check-ins.
void Recv_NET_GS_Sociaty_Checkin(Net::Reader& in) {
  const uint8_t tier = in.U8();
  const uint8_t countToday = in.U8();  // check-ins of this tier
  Logger::LogInfo("iType = %d     and  iCount = %d", tier, countToday);
  g_united.SetUnitedCheckinCount(tier, countToday);
  showTip(texts::checkedIn);
}

// Handles the goods of the guild's shop. Opens the shop if the player waits for it.
void Recv_NET_GS_Sociaty_ShopView(Net::Reader& in) {
  const uint8_t count = in.U8();
  g_player.SetUnitedSJMBParam(readGoods<CGHShopLayer>(in, count, g_player.GetUnitedSJMBParam()));
  openIfAwaited<CGHShopLayer>();
}

void Recv_NET_GS_Sociaty_ShopBuy(Net::Reader& in) { handlePurchase(in, g_player.GetUnitedSJMBParam(), texts::bought); }

// Handles the reply after the player has raised the level of the exercise room. The guild's fund has paid for this.
void Recv_NET_GS_Sociaty_BuildExpRoom(Net::Reader& in) {
  constexpr int kGainedLevels = 1;
  g_united.fund = in.U32();
  g_united.exerciseLevel = in.I8();
  showTip(texts::roomLevelsGained, kGainedLevels);
}

// Handles the reply after the player has trained with a partner in the exercise room, which gives the player
// experience. The screen then forgets the chosen partner, because the player chooses one for each training.
void Recv_NET_GS_Sociaty_AddExp(Net::Reader& in) {
  g_player.exerciseTimes = in.U8();
  const uint32_t experience = in.U32();
  const uint8_t levels = in.U8();

  std::vector<TipLine> lines;
  if (experience > 0) lines.push_back({gameText(texts::experienceGained, experience), TipLine::Gain});
  if (levels > 0) lines.push_back({gameText(texts::levelsGained, levels), TipLine::Gain});
  ShowTipLines(lines);
  if (auto* screen = findWaitingScreen<CGHExerciseRoomLayer>()) screen->clearPartnerChoice();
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
