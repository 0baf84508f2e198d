#include "Classes/UI/Guild/GHMemberListLayer.h"

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/MoreArrows.h"
#include "Classes/Extern/PaperColours.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Guild/GHManageLayer.h"
#include "Classes/UI/Guild/GHMemberSetLayer.h"
#include "Classes/UI/Guild/GuildRequests.h"

namespace Halvorn {
namespace {

using Data::g_guild, Data::g_united;
using GameNet::Request, GameNet::Wait;
using enum Data::GuildMember::Post;

namespace texts {
constexpr uint32_t days = 417, hours = 418, sureToLeave = 837, online = 842, offlineFor = 843, noCheckIn = 844,
                   firstPost = 848, leaderCannotLeave = 885, leaveTitle = 957;
}

// Returns "" for an unknown post.
const char* postName(uint8_t post) { return post <= Leader ? GameString(texts::firstPost + post) : ""; }

// Returns the text about a member's check-ins today. `tier` is the highest tier of these check-ins, or 0 if there was
// none. For an unknown tier, returns "".
const char* checkInText(uint8_t tier) {
  constexpr uint8_t kHighestTier = 3;
  return tier <= kHighestTier ? GameString(texts::noCheckIn + tier) : "";
}

std::string offlineText(int hours) {
  constexpr int kHoursPerDay = 24;
  const char* offlineFor = GameString(texts::offlineFor);
  if (hours < kHoursPerDay) return formatText("%s%d%s", offlineFor, hours, GameString(texts::hours));
  return formatText("%s%d%s", offlineFor, hours / kHoursPerDay, GameString(texts::days));
}

// Returns whether the player can take over the post of the leader. This is possible if the leader has been away for six
// days. He is always the first one in the list of members.
bool canTakeOverLeadership() {
  constexpr int kSixDays = 6 * 24;  // hours
  if (g_guild.SociatyMemberArray.empty() || g_united.post == Leader) return false;
  const Data::GuildMember& leader = g_guild.SociatyMemberArray.front();
  return leader.hoursAway >= kSixDays;
}

}  // namespace

// --- A row ---

CGHMemberItemLayer::CGHMemberItemLayer() {
  onClick("OnBtn_Task_Click", [this](engine::Node*) {
    playClickSound();
    openPopup<CGHMemberSetLayer>(roleId_);
  });
}

void CGHMemberItemLayer::Initialize(const Data::GuildMember& member) {
  constexpr float kNameWidth = 122, kContributionWidth = 84;
  const GameNet::_t_sociaty_player& player = member.player;
  roleId_ = player.roleId;

  m_pTtfPosition->setText(postName(player.post));
  m_pTtfName->setText(GameNet::textOf(player.name));
  shrinkToWidth(m_pTtfName, kNameWidth);
  m_pTtfLevel->setText(formatText("Lv%d", player.level));
  m_pTtfContribution->setText(std::to_string(player.contribution));
  shrinkToWidth(m_pTtfContribution, kContributionWidth);
  m_pTtfJuyiNum->setText(checkInText(player.checkin));
  showStatus(member.hoursAway);

  const bool isOwnRow = roleId_ == Data::g_player.roleId;
  const bool canChangePosts = g_united.post != Ordinary;
  setShown(own, isOwnRow);
  setShown(m_pBtnTask, canChangePosts && !isOwnRow);
}

void CGHMemberItemLayer::showStatus(int hoursAway) {
  constexpr engine::Color kOfflineColor{130, 120, 108};
  const bool isOnline = hoursAway <= 0;
  m_pTtfStatus->setText(isOnline ? GameString(texts::online) : offlineText(hoursAway));
  m_pTtfStatus->setColor(isOnline ? onPaper::good : kOfflineColor);
}

// --- The popup ---

CGHMemberListLayer::CGHMemberListLayer() {
  onClick("OnBtn_Quit_Click", &CGHMemberListLayer::OnBtn_Quit_Click);
  onClick("OnBtn_Manage_Click", &CGHMemberListLayer::OnBtn_Manage_Click);
  onClick("OnBtn_BecomeManage_Click", &CGHMemberListLayer::OnBtn_BecomeManage_Click);
}

void CGHMemberListLayer::onNodeLoaded() {
  members_ = RowList::createAt(m_pListLayer, [](int index) {
    const auto row = createFromLayout<CGHMemberItemLayer>("layout/gh/GHMemberItemLayer.layout");
    row->Initialize(g_guild.SociatyMemberArray[static_cast<size_t>(index)]);
    return row;
  });
  addScrollArrows(*members_);
}

void CGHMemberListLayer::requestData() {
  Request(21, GuildRequest::MemberList).Send(Wait::SpinnerAfterSecond, GameNet::ScreenRefresh{});
}

void CGHMemberListLayer::updateLayer() {
  members_->setCount(static_cast<int>(g_guild.SociatyMemberArray.size()));
  showGuild();
  showButtons();
}

void CGHMemberListLayer::showGuild() {
  constexpr float kNameWidth = 186;
  m_pTtfGHName->setText(g_united.name);
  shrinkToWidth(m_pTtfGHName, kNameWidth);
  m_pTtfGHLevel->setText(std::to_string(g_united.level));
  if (const auto* level = tables().unitedBasedata.GetSUnitedBasedataByID(g_united.level)) {
    const int maxMembers = level->members;
    m_pTtfGHMemberNum->setText(formatText("%d/%d", g_united.members, maxMembers));
  }
}

// Officers have a button on the left for leaving the guild, and one on the right for managing it. Ordinary members have
// only the first one, in the middle. The button for taking over the leadership appears rarely, and then in a free
// place: if the other buttons moved, the player could tap the new one by habit.
void CGHMemberListLayer::showButtons() {
  constexpr float kLeft = 131, kMiddle = 240, kRight = 349;
  const bool isOfficer = g_united.post != Ordinary;
  setShown(m_pBtnManage, isOfficer);
  setShown(m_lbProhibitTip1, isOfficer);
  setShown(m_pBtnBecomeManage, canTakeOverLeadership());
  m_pBtnQuit->setX(isOfficer ? kLeft : kMiddle);
  m_pBtnBecomeManage->setX(isOfficer ? kMiddle : kRight);
}

void CGHMemberListLayer::OnBtn_Quit_Click() {
  if (g_united.post == Leader) return showTip(texts::leaderCannotLeave);
  playClickSound();
  const auto leaveGuild = [] { Request(21, GuildRequest::Leave).Send(Wait::SpinnerAtOnce); };
  showConfirmationBox(
      {.text = GameString(texts::sureToLeave), .title = GameString(texts::leaveTitle), .yes = leaveGuild});
}

void CGHMemberListLayer::OnBtn_Manage_Click() {
  playClickSound();
  openPopup<CGHManageLayer>();
}

void CGHMemberListLayer::OnBtn_BecomeManage_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  Request(21, GuildRequest::TakeOverLeadership).Send(Wait::SpinnerAtOnce);
}

}  // namespace Halvorn
