#include "Classes/UI/Guild/GHManageLayer.h"

#include <algorithm>
#include <array>

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"

namespace Halvorn {
namespace {

using Data::g_united;
using GameNet::Request, GameNet::Wait;

namespace texts {
constexpr uint32_t placeholder = 836;
}

constexpr int kHighest = 2'000'000;
constexpr size_t kLongest = 128;  // bytes

}  // namespace

int raisedCondition(int value) {
  const int step = value < 10'000 ? 1'000 : value < 50'000 ? 5'000 : value < 100'000 ? 10'000 : 100'000;
  return std::max(value, std::min(value + step, kHighest));
}

int loweredCondition(int value) {
  const int step = value > 100'000 ? 100'000 : value > 50'000 ? 10'000 : value > 10'000 ? 5'000 : 1'000;
  return std::max(value - step, 0);
}

CGHManageLayer::CGHManageLayer() {
  onClick("OnBtn_Plus_Click", [this](engine::Node*) { setCondition(raisedCondition(condition())); });
  onClick("OnBtn_PlusMax_Click", [this](engine::Node*) { setCondition(kHighest); });
  onClick("OnBtn_Sub_Click", [this](engine::Node*) { setCondition(loweredCondition(condition())); });
  onClick("OnBtn_SubMax_Click", [this](engine::Node*) { setCondition(0); });
  onClick("OnBtn_OK_Click", &CGHManageLayer::OnBtn_OK_Click);
}

void CGHManageLayer::onNodeLoaded() {
  notice_ = CTextFieldTTFLayer::create();
  notice_->SetSizePos(m_pNoticeLayer->boundingBox());
  notice_->InitTextFieldLayerInfo(GameString(texts::placeholder), kLongest);
  addChild(notice_);
}

void CGHManageLayer::requestData() { Request(21, 2).Send(Wait::None, GameNet::ScreenRefresh{}); }

void CGHManageLayer::updateLayer() {
  if (notice_->getString() == known_ && known_ != g_united.notice) notice_->setString(known_ = g_united.notice);
  m_pTtfCondition->setText(std::to_string(condition()));
}

int CGHManageLayer::condition() const { return condition_.value_or(static_cast<int>(g_united.requiredCombatPower)); }

void CGHManageLayer::setCondition(int value) {
  playClickSound();
  condition_ = value;
  updateLayer();
}

void CGHManageLayer::OnBtn_OK_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (const std::string notice = notice_->getString(); notice != known_) {
    std::array<char, kLongest> body{};  // a full one has no zero at its end
    notice.copy(body.data(), body.size());
    Request(21, 15, kLongest).Bytes(body.data(), body.size()).Send(Wait::SpinnerAtOnce, Data::SentNotice{notice});
  }
  if (condition() != static_cast<int>(g_united.requiredCombatPower)) {
    Request(21, 16, 4).U32(static_cast<uint32_t>(condition())).Send(Wait::SpinnerAtOnce);
  }
}

}  // namespace Halvorn
