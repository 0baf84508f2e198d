#include "Classes/UI/Guild/GHManageLayer.h"

#include <algorithm>
#include <array>

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Guild/GuildRequests.h"

namespace Halvorn {
namespace {

using Data::g_united;
using GameNet::Request, GameNet::Wait;

namespace texts {
constexpr uint32_t noticePlaceholder = 836;
}

constexpr int kHighestRequiredPower = 2'000'000;
constexpr size_t kNoticeBytes = 128;

// Returns the step from a value of the required combat power to the next higher one. It grows with the value.
int stepAbove(int value) {
  if (value < 10'000) return 1'000;
  if (value < 50'000) return 5'000;
  if (value < 100'000) return 10'000;
  return 100'000;
}

}  // namespace

int nextHigherPower(int value) {
  // A value above the limit stays as it is.
  const int raised = std::min(value + stepAbove(value), kHighestRequiredPower);
  return std::max(raised, value);
}

int nextLowerPower(int value) {
  // Step that leads up to `value`. The next step is larger where the size of the steps changes: 10,000 is followed by
  // 15,000, but preceded by 9,000.
  const int step = stepAbove(value - 1);
  return std::max(value - step, 0);
}

CGHManageLayer::CGHManageLayer() {
  onClick("OnBtn_Plus_Click", [this](engine::Node*) { setRequiredPower(nextHigherPower(requiredPower())); });
  onClick("OnBtn_PlusMax_Click", [this](engine::Node*) { setRequiredPower(kHighestRequiredPower); });
  onClick("OnBtn_Sub_Click", [this](engine::Node*) { setRequiredPower(nextLowerPower(requiredPower())); });
  onClick("OnBtn_SubMax_Click", [this](engine::Node*) { setRequiredPower(0); });
  onClick("OnBtn_OK_Click", &CGHManageLayer::OnBtn_OK_Click);
}

void CGHManageLayer::onNodeLoaded() {
  notice_ = CTextFieldTTFLayer::create();
  notice_->SetSizePos(m_pNoticeLayer->boundingBox());
  notice_->InitTextFieldLayerInfo(GameString(texts::noticePlaceholder), kNoticeBytes);
  addChild(notice_);
}

void CGHManageLayer::requestData() { Request(21, GuildRequest::OwnGuild).Send(Wait::None, GameNet::ScreenRefresh{}); }

void CGHManageLayer::updateLayer() {
  const bool hasPlayerChangedNotice = notice_->getString() != formerNotice_;
  const bool isNoticeNew = g_united.notice != formerNotice_;
  if (isNoticeNew && !hasPlayerChangedNotice) {
    formerNotice_ = g_united.notice;
    notice_->setString(formerNotice_);
  }
  m_pTtfCondition->setText(std::to_string(requiredPower()));
}

// Returns the required combat power that the popup shows: the value that the player has chosen, or the guild's present
// value as long as he has chosen none.
int CGHManageLayer::requiredPower() const {
  return chosenPower_.value_or(static_cast<int>(g_united.requiredCombatPower));
}

void CGHManageLayer::setRequiredPower(int power) {
  playClickSound();
  chosenPower_ = power;
  updateLayer();
}

// Sends only the values that the player has changed.
void CGHManageLayer::OnBtn_OK_Click() {
  if (isWaitingForReply()) return;
  playClickSound();

  const std::string notice = notice_->getString();
  if (notice != formerNotice_) sendNotice(notice);

  const int power = requiredPower();
  const bool isPowerChanged = power != static_cast<int>(g_united.requiredCombatPower);
  if (isPowerChanged) {
    Request(21, GuildRequest::SetRequiredPower, 4).U32(static_cast<uint32_t>(power)).Send(Wait::SpinnerAtOnce);
  }
}

void CGHManageLayer::sendNotice(const std::string& notice) {
  // Not sent with Request::Text, which ends each text with a zero byte: it would cut a notice that fills the whole
  // field.
  std::array<char, kNoticeBytes> field{};
  notice.copy(field.data(), field.size());
  Request(21, GuildRequest::SetNotice, 128)
      .Bytes(field.data(), field.size())
      .Send(Wait::SpinnerAtOnce, Data::SentNotice{notice});
}

}  // namespace Halvorn
