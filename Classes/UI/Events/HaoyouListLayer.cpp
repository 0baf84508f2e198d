#include "Classes/UI/Events/HaoyouListLayer.h"

#include <ctime>

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/UI/Events/ActiveLayer.h"

namespace Halvorn {

CHaoyouListLayer::CHaoyouListLayer() { onClick("OnBtn_SortUp_Click", &CHaoyouListLayer::OnBtn_SortUp_Click); }

void CHaoyouListLayer::onNodeLoaded() {
  players_ = RowList::createAt(mRoleListLayer, [this](int index) {
    const auto& players = Data::g_events.inviterList;
    const auto place = static_cast<size_t>(index);
    const auto row = createFromLayout<CHaoyouListItem>("layout/Active/HaoyouListItem.layout");
    row->SetHaoyouInfoFromServer(players[isAscending_ ? place : players.size() - 1 - place]);
    return row;
  });
}

void CHaoyouListLayer::onEnter() {
  CGameLayer::onEnter();
  begin(false);
}

void CHaoyouListLayer::updateLayer() {
  const auto& players = Data::g_events.inviterList;
  players_->setCount(static_cast<int>(players.size()));
  empty->setVisible(players.empty());
  // The order that the next tap gives.
  m_pSort->setPicture(isAscending_ ? "texture/btn/text/btn_msz_jxpl_1.png" : "texture/btn/text/btn_msz_sxpl_1.png");
}

void CHaoyouListLayer::OnBtn_SortUp_Click() {
  playClickSound();
  begin(!isAscending_);
}

void CHaoyouListLayer::begin(bool isAscending) {
  isAscending_ = isAscending;
  players_->setCount(0);  // it begins at its top
  updateLayer();
}

void CHaoyouListItem::SetHaoyouInfoFromServer(const GameNet::_str_invitation_info& player) {
  const auto time = static_cast<std::time_t>(player.time);
  const std::tm date = *std::localtime(&time);
  m_pRoleName->setText(GameNet::textOf(player.name));
  shrinkToWidth(m_pRoleName, 164);
  m_pLevel->setText(std::to_string(player.level));
  m_pInviteTime->setText(formatText("%d-%d-%d", date.tm_year + 1900, date.tm_mon + 1, date.tm_mday));
}

}  // namespace Halvorn
