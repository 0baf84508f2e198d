#include "Classes/Base/ConvenientUILayer.h"

#include <utility>

#include "Classes/Base/ScreenTools.h"

namespace Halvorn {
namespace {

// Number of calls of expireOpenQuestion. An answer has an effect only if the number is still that of the question.
int expirations = 0;

}  // namespace

void showConfirmationBox(const Question& question) {
  if (!question.text.empty()) openPopup<CConvenientUILayer>(question);
}

void expireOpenQuestion() { ++expirations; }

std::function<void()> unlessForgotten(std::function<void()> answer) {
  return [answer = std::move(answer), expirationsBefore = expirations] {
    const bool isExpired = expirations != expirationsBefore;
    if (answer && !isExpired) answer();
  };
}

CConvenientUILayer::CConvenientUILayer() {
  onTap(mBtnClose, &CConvenientUILayer::On_Btn_Close);
  onTap(mBtnBuy, &CConvenientUILayer::On_Btn_Go);
}

void CConvenientUILayer::Initialize(const Question& question) {
  constexpr uint32_t kUsualTitle = 1591;
  yes_ = unlessForgotten(question.yes);
  closed_ = question.closed;
  mTipsInfo->setText(question.text);

  bool hasPicture = false;
  if (!question.titlePicture.empty()) hasPicture = m_pTitle->setPicture(question.titlePicture);
  const bool needsUsualTitle = question.title.empty() && !hasPicture;
  m_pTitle->setVisible(hasPicture);
  m_lbTitle->setText(needsUsualTitle ? GameString(kUsualTitle) : question.title);

  if (question.isOpen) {
    schedule("still asked", [this, isOpen = question.isOpen](float) {
      if (!isOpen()) removeFromParent();
    });
  }

  if (!question.note.empty()) {
    constexpr engine::Color kRed{255, 0, 0};
    constexpr engine::Point kBelowText{0, -50};
    const auto note = engine::Label::create(question.note, "Helvetica", 15);
    note->setColor(kRed);
    note->setPosition(mTipsInfo->position() + kBelowText);
    addChild(note);
  }
}

void CConvenientUILayer::On_Btn_Close() {
  playClickSound();
  removeFromParent();
  if (closed_) closed_();
}

void CConvenientUILayer::On_Btn_Go() {
  // The box closes first, because the answer may open another one.
  const auto yes = std::exchange(yes_, nullptr);
  On_Btn_Close();
  if (yes) yes();
}

}  // namespace Halvorn
