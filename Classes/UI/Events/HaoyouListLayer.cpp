/*
 * Lists the invited players from the shared model without copying or sorting them. The direction
 * is only a flag: makeRow translates a row's position into an index of the model's list. Entering
 * the page and tapping the button both go through showFromTop, which rebuilds the rows.
 */
#include "Classes/UI/Events/HaoyouListLayer.h"

#include <ctime>

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/State/Events.h"

namespace Halvorn {

CHaoyouListLayer::CHaoyouListLayer() { onClick("OnBtn_SortUp_Click", &CHaoyouListLayer::OnBtn_SortUp_Click); }

void CHaoyouListLayer::onNodeLoaded() {
  players_ = RowList::createAt(mRoleListLayer, [this](int index) { return makeRow(index); });
}

void CHaoyouListLayer::onEnter() {
  CGameLayer::onEnter();
  // Each visit starts with the highest level, whatever order was chosen before.
  isAscending_ = false;
  showFromTop();
}

void CHaoyouListLayer::updateLayer() {
  const auto& invitedPlayers = Data::g_events.inviterList;
  players_->setCount(static_cast<int>(invitedPlayers.size()));
  empty->setVisible(invitedPlayers.empty());

  // The button says which order the next tap gives.
  constexpr const char* kSortDescending = "texture/btn/text/btn_msz_jxpl_1.png";
  constexpr const char* kSortAscending = "texture/btn/text/btn_msz_sxpl_1.png";
  m_pSort->setPicture(isAscending_ ? kSortDescending : kSortAscending);
}

engine::Ref<engine::Node> CHaoyouListLayer::makeRow(int index) const {
  // The list in the model begins with the lowest level, so the descending order begins at its end.
  const auto& invitedPlayers = Data::g_events.inviterList;
  const auto rowIndex = static_cast<size_t>(index);
  // With three players in descending order, row 0 gets index 2 and row 2 gets index 0. The
  // subtraction can't wrap around as long as the row count matches the list's size.
  const size_t playerIndex = isAscending_ ? rowIndex : invitedPlayers.size() - 1 - rowIndex;

  const auto row = createFromLayout<CHaoyouListItem>("layout/Active/HaoyouListItem.layout");
  row->SetHaoyouInfoFromServer(invitedPlayers[playerIndex]);
  return row;
}

void CHaoyouListLayer::showFromTop() {
  players_->setCount(0);  // otherwise, the list would keep its scroll position
  updateLayer();
}

void CHaoyouListLayer::OnBtn_SortUp_Click() {
  playClickSound();
  isAscending_ = !isAscending_;
  showFromTop();
}

void CHaoyouListItem::SetHaoyouInfoFromServer(const GameNet::_str_invitation_info& player) {
  constexpr float kNameWidth = 164;
  m_pRoleName->setText(GameNet::textOf(player.name));
  shrinkToWidth(m_pRoleName, kNameWidth);
  m_pLevel->setText(std::to_string(player.level));

  const auto entryTime = static_cast<std::time_t>(player.time);
  // Copies the result, because localtime returns a pointer to storage that later calls may
  // overwrite.
  const std::tm date = *std::localtime(&entryTime);
  // The library counts years from 1900 and months from 0, so 124 and 2 become 2024 and 3.
  const int year = date.tm_year + 1900;
  const int month = date.tm_mon + 1;
  m_pInviteTime->setText(formatText("%d-%d-%d", year, month, date.tm_mday));
}

}  // namespace Halvorn
