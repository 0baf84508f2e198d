#include "Classes/Base/ConvenientUILayer.h"

#include <utility>

#include "Classes/Base/ScreenTools.h"

namespace Halvorn {
namespace {

// Number of calls of expireOpenConfirmation. An answer has an effect only if this number hasn't changed since the
// question.
int expirations = 0;

}  // namespace

void showConfirmationBox(const Confirmation& confirmation) {
  if (!confirmation.text.empty()) openPopup<CConvenientUILayer>(confirmation);
}

void expireOpenConfirmation() { ++expirations; }

std::function<void()> unlessExpired(std::function<void()> answer) {
  return [answer = std::move(answer), expirationsBefore = expirations] {
    const bool isExpired = expirations != expirationsBefore;
    if (answer && !isExpired) answer();
  };
}

CConvenientUILayer::CConvenientUILayer() {
  onRelease(mBtnClose, &CConvenientUILayer::On_Btn_Close);
  onRelease(mBtnBuy, &CConvenientUILayer::On_Btn_Go);
}

void CConvenientUILayer::Initialize(const Confirmation& confirmation) {
  yes_ = unlessExpired(confirmation.yes);
  onClosed_ = confirmation.onClosed;
  mTipsInfo->setText(confirmation.text);
  showTitle(confirmation);

  if (confirmation.isStillNeeded) {
    schedule("still needed", [this, isStillNeeded = confirmation.isStillNeeded](float) {
      if (!isStillNeeded()) removeFromParent();
    });
  }

  if (!confirmation.note.empty()) {
    constexpr engine::Color kRed{255, 0, 0};
    constexpr engine::Point kBelowText{0, -50};
    const auto note = engine::Label::create(confirmation.note, "Helvetica", 15);
    note->setColor(kRed);
    note->setPosition(mTipsInfo->position() + kBelowText);
    addChild(note);
  }
}

// Shows the picture or the text of the title. Without either of them, shows the usual title.
void CConvenientUILayer::showTitle(const Confirmation& confirmation) {
  constexpr uint32_t kUsualTitle = 1591;
  bool hasPicture = false;
  if (!confirmation.titlePicture.empty()) hasPicture = m_pTitle->setPicture(confirmation.titlePicture);
  m_pTitle->setVisible(hasPicture);

  const bool needsUsualTitle = confirmation.title.empty() && !hasPicture;
  m_lbTitle->setText(needsUsualTitle ? GameString(kUsualTitle) : confirmation.title);
}

void CConvenientUILayer::On_Btn_Close() {
  playClickSound();
  removeFromParent();
  if (onClosed_) onClosed_();
}

void CConvenientUILayer::On_Btn_Go() {
  // The box closes first, because the answer may open another one.
  const auto yes = std::exchange(yes_, nullptr);
  On_Btn_Close();
  if (yes) yes();
}

}  // namespace Halvorn
