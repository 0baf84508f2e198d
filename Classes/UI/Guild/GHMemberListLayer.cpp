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

namespace Halvorn {
namespace {

using Data::g_guild, Data::g_united;
using enum Data::GuildMember::Post;

namespace texts {
constexpr uint32_t days = 417, hours = 418, sureToLeave = 837, leave = 957, online = 842, offline = 843, checkIn = 844,
                   post = 848, leaderStays = 885;
}

std::string away(int32_t hours) {
  constexpr int kDay = 24;
  const bool isDays = hours >= kDay;
  return formatText("%s%d%s", GameString(texts::offline), isDays ? hours / kDay : hours,
                    GameString(isDays ? texts::days : texts::hours));
}

// A guild whose leader stays away can have another one.
bool canTakeOver() {
  constexpr int kLongAway = 144;
  return !g_guild.SociatyMemberArray.empty() && g_guild.SociatyMemberArray.front().hoursAway >= kLongAway &&
         g_united.post != Leader;
}

}  // namespace

CGHMemberItemLayer::CGHMemberItemLayer() {
  onClick("OnBtn_Task_Click", [this](engine::Node*) {
    playClickSound();
    openPopup<CGHMemberSetLayer>(role_);
  });
}

void CGHMemberItemLayer::Initialize(const Data::GuildMember& member) {
  constexpr uint32_t kBestCheckIn = 3;
  constexpr engine::Color kAway{130, 120, 108};
  const GameNet::_t_sociaty_player& player = member.player;
  role_ = player.roleId;
  const bool isOwn = role_ == Data::g_player.roleId;
  setShown(own, isOwn);
  m_pTtfPosition->setText(player.post <= Leader ? GameString(texts::post + player.post) : "");
  m_pTtfName->setText(GameNet::textOf(player.name));
  shrinkToWidth(m_pTtfName, 122);
  m_pTtfLevel->setText(formatText("Lv%d", +player.level));
  m_pTtfContribution->setText(std::to_string(+player.contribution));
  shrinkToWidth(m_pTtfContribution, 84);
  m_pTtfJuyiNum->setText(player.checkin <= kBestCheckIn ? GameString(texts::checkIn + player.checkin) : "");
  m_pTtfStatus->setText(member.hoursAway > 0 ? away(member.hoursAway) : GameString(texts::online));
  m_pTtfStatus->setColor(member.hoursAway > 0 ? kAway : onPaper::good);
  setShown(m_pBtnTask, g_united.post != Ordinary && !isOwn);
}

CGHMemberListLayer::CGHMemberListLayer() {
  onClick("OnBtn_Quit_Click", &CGHMemberListLayer::OnBtn_Quit_Click);
  onClick("OnBtn_Manage_Click", [](engine::Node*) {
    playClickSound();
    openPopup<CGHManageLayer>();
  });
  onClick("OnBtn_BecomeManage_Click", [](engine::Node*) {
    if (isWaitingForReply()) return;
    playClickSound();
    GameNet::Request(21, 25).Send(GameNet::Wait::SpinnerAtOnce);
  });
}

void CGHMemberListLayer::onNodeLoaded() {
  rows_ = RowList::createAt(m_pListLayer, [](int index) {
    const auto row = createFromLayout<CGHMemberItemLayer>("layout/gh/GHMemberItemLayer.layout");
    row->Initialize(g_guild.SociatyMemberArray[static_cast<size_t>(index)]);
    return row;
  });
  addScrollArrows(*rows_);
}

void CGHMemberListLayer::requestData() {
  GameNet::Request(21, 7).Send(GameNet::Wait::SpinnerAfterSecond, GameNet::ScreenRefresh{});
}

void CGHMemberListLayer::updateLayer() {
  rows_->setCount(static_cast<int>(g_guild.SociatyMemberArray.size()));
  m_pTtfGHName->setText(g_united.name);
  shrinkToWidth(m_pTtfGHName, 186);
  m_pTtfGHLevel->setText(std::to_string(g_united.level));
  const _SUnitedBasedata* level = tables().unitedBasedata.GetSUnitedBasedataByID(g_united.level);
  if (level) m_pTtfGHMemberNum->setText(formatText("%d/%d", +g_united.members, level->members));

  // Nobody becomes the leader by a tap where another button is on other evenings: those stay where they are.
  constexpr float kLeft = 131, kMiddle = 240, kRight = 349;
  const bool isOfficer = g_united.post != Ordinary;
  setShown(m_pBtnManage, isOfficer);
  setShown(m_lbProhibitTip1, isOfficer);
  setShown(m_pBtnBecomeManage, canTakeOver());
  m_pBtnQuit->setX(isOfficer ? kLeft : kMiddle);
  m_pBtnBecomeManage->setX(isOfficer ? kMiddle : kRight);
}

void CGHMemberListLayer::OnBtn_Quit_Click() {
  if (g_united.post == Leader) return showTip(texts::leaderStays);
  playClickSound();
  showConfirmationBox({.text = GameString(texts::sureToLeave), .title = GameString(texts::leave), .yes = [] {
                         GameNet::Request(21, 4).Send(GameNet::Wait::SpinnerAtOnce);
                       }});
}

}  // namespace Halvorn
