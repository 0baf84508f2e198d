#include "Classes/Base/ConvenientUILayer.h"

#include <utility>

#include "Classes/Base/ScreenTools.h"

namespace Halvorn {
namespace {

int timesForgotten = 0;

}  // namespace

void QuickBuyTips(const Question& question) {
  if (!question.text.empty()) openPopup<CConvenientUILayer>(question);
}

void expireOpenQuestion() { ++timesForgotten; }

std::function<void()> unlessForgotten(std::function<void()> answer) {
  return [answer = std::move(answer), asked = timesForgotten] {
    if (answer && asked == timesForgotten) answer();
  };
}

CConvenientUILayer::CConvenientUILayer() {
  onTap(mBtnClose, &CConvenientUILayer::On_Btn_Close);
  onTap(mBtnBuy, &CConvenientUILayer::On_Btn_Go);
}

void CConvenientUILayer::Initialize(const Question& question) {
  constexpr uint32_t kTitle = 1591;
  yes_ = unlessForgotten(question.yes);
  closed_ = question.closed;
  mTipsInfo->setText(question.text);
  const bool hasPicture = !question.titlePicture.empty() && m_pTitle->setPicture(question.titlePicture);
  m_pTitle->setVisible(hasPicture);
  m_lbTitle->setText(question.title.empty() && !hasPicture ? GameString(kTitle) : question.title);
  if (question.isOpen) {
    schedule("still asked", [this, isOpen = question.isOpen](float) {
      if (!isOpen()) removeFromParent();
    });
  }
  if (question.note.empty()) return;
  const auto note = engine::Label::create(question.note, "Helvetica", 15);
  note->setColor({255, 0, 0});
  note->setPosition(mTipsInfo->position() - engine::Point{0, 50});
  addChild(note);
}

void CConvenientUILayer::On_Btn_Close() {
  playClickSound();
  removeFromParent();
  if (closed_) closed_();
}

void CConvenientUILayer::On_Btn_Go() {
  const auto yes = std::exchange(yes_, nullptr);
  On_Btn_Close();  // first: the answer may be another question
  if (yes) yes();
}

}  // namespace Halvorn
