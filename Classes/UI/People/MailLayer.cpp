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

// --- A row ---

CMailItemLayer::CMailItemLayer() {
  onClick("OnBtn_Lingqu_Click", [this](engine::Node*) {
    if (isWaitingForReply() || !g_player.mails.contains(mail_)) return;
    playClickSound();
    openPopup<CMailInfoLayer>(mail_);
  });
  onClick("OnBtn_Delete_Click", [this](engine::Node*) {
    if (isWaitingForReply() || !g_player.mails.contains(mail_)) return;
    playClickSound();
    GameNet::requestMailDeletion(mail_);
  });
}

void CMailItemLayer::UpdateCellGift(uint32_t id) {
  mail_ = id;
  const auto found = g_player.mails.find(id);
  if (found == g_player.mails.end()) return;
  const GameNet::_SDBMail& mail = found->second;
  mMailTitle->setText(GameNet::textOf(mail.title));
  shrinkToWidth(mMailTitle, 204);
  mMailTime->setText(gameText(texts::daysLeft, +mail.time));
  mBtnGet->setVisible(!mail.taken);
  m_pBtnDelete->setVisible(mail.taken);
  taken->setVisible(mail.taken && !thingsIn(mail).empty());
}

// --- The mailbox ---

CMailLayer::CMailLayer() {}

void CMailLayer::onNodeLoaded() {
  rows_ = RowList::createAt(m_pList, [this](int index) { return makeRow(index); });
}

void CMailLayer::updateLayer() {
  mails_.clear();
  for (const uint32_t id : g_player.mails | std::views::keys | std::views::reverse) {
    mails_.push_back(id);
  }
  empty->setVisible(mails_.empty());
  rows_->setCount(static_cast<int>(mails_.size()));
}

void CMailLayer::showNewest() { rows_->table().scrollToOffset(rows_->table().minOffset(), 0.15f); }

engine::Ref<engine::Node> CMailLayer::makeRow(int index) {
  const auto row = createFromLayout<CMailItemLayer>("layout/GnYoujianItemLayer.layout");
  row->UpdateCellGift(mails_[static_cast<size_t>(index)]);
  return row;
}

}  // namespace Halvorn
