/*
 * Fills the mailbox from g_player.mails and handles the buttons of its rows. updateLayer collects
 * the mail ids, and the list's callback turns a row index into one of these ids. A row keeps only
 * the id and looks the mail up again when needed, so it holds no reference to a mail that may be
 * gone.
 */
#include "Classes/UI/People/MailLayer.h"

#include <ranges>

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Mail.h"
#include "Classes/UI/People/MailInfoLayer.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t daysLeft = 429;
}

}  // namespace

// --- The row of a mail ---

CMailItemLayer::CMailItemLayer() {
  onClick("OnBtn_Lingqu_Click", &CMailItemLayer::OnBtn_Lingqu_Click);
  onClick("OnBtn_Delete_Click", &CMailItemLayer::OnBtn_Delete_Click);
}

void CMailItemLayer::UpdateCellGift(uint32_t mailId) {
  constexpr float kTitleWidth = 204;
  mailId_ = mailId;
  const auto idAndMail = g_player.mails.find(mailId);
  // mailId_ is already set here, so canHandleTap ignores taps on a row whose mail is missing.
  if (idAndMail == g_player.mails.end()) return;

  const GameNet::_SDBMail& mail = idAndMail->second;
  const bool isRead = mail.taken != 0;
  const uint32_t daysLeft = mail.time;
  mMailTitle->setText(GameNet::textOf(mail.title));
  shrinkToWidth(mMailTitle, kTitleWidth);
  mMailTime->setText(gameText(texts::daysLeft, daysLeft));
  mBtnGet->setVisible(!isRead);
  m_pBtnDelete->setVisible(isRead);
  // A read mail without attachments gets no stamp, because there was nothing to claim.
  claimedStamp->setVisible(isRead && !attachmentsOf(mail).empty());
}

// Returns false while the player waits for a reply, or if a new mail has replaced this one while the finger was on the
// button.
bool CMailItemLayer::canHandleTap() const { return !isWaitingForReply() && g_player.mails.contains(mailId_); }

void CMailItemLayer::OnBtn_Lingqu_Click() {
  if (!canHandleTap()) return;
  playClickSound();
  openPopup<CMailInfoLayer>(mailId_);
}

void CMailItemLayer::OnBtn_Delete_Click() {
  if (!canHandleTap()) return;
  playClickSound();
  GameNet::requestMailDeletion(mailId_);
}

// --- The mailbox ---

void CMailLayer::onNodeLoaded() {
  rows_ = RowList::createAt(m_pList, [this](int index) {
    const auto row = createFromLayout<CMailItemLayer>("layout/GnYoujianItemLayer.layout");
    // With the mails 3, 7 and 9, mailIds_ is {9, 7, 3}, so index 0 shows mail 9.
    row->UpdateCellGift(mailIds_[static_cast<size_t>(index)]);
    return row;
  });
}

void CMailLayer::updateLayer() {
  // Newer mails have higher ids.
  mailIds_.clear();
  for (const uint32_t mailId : g_player.mails | std::views::keys | std::views::reverse) {
    mailIds_.push_back(mailId);
  }
  empty->setVisible(mailIds_.empty());
  // Comes after mailIds_ is filled, because the row callback indexes it without a bounds check.
  // Needs rows_ from onNodeLoaded.
  rows_->setCount(static_cast<int>(mailIds_.size()));
}

void CMailLayer::scrollToNewest() {
  constexpr float kSeconds = 0.15f;
  rows_->table().scrollToOffset(rows_->table().minOffset(), kSeconds);
}

}  // namespace Halvorn
