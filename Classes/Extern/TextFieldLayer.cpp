#include "Classes/Extern/TextFieldLayer.h"

#include <cmath>

#include "Classes/Base/RootScene.h"

namespace Halvorn {
namespace {

constexpr float kEndOfText = 1;  // as a fraction of the text

// Size of a field with two lines, and the boxes of its lines in the layer.
constexpr engine::Size kTwoLines{360, 55};
constexpr engine::Rect kFirstLine{{58, 112}, {361, 20}};
constexpr engine::Rect kSecondLine{{58, 92}, {361, 20}};

// Moves the part of the root scene that makes room for the keyboard. At present, no screen adds a node with this tag.
void moveRaisedPart(float y) {
  constexpr int kTag = 250000;
  engine::Node* part = Game::g_RootScene ? Game::g_RootScene->childByTag(kTag) : nullptr;
  if (part) part->setY(y);
}

}  // namespace

// --- Creation ---

void CTextFieldTTFLayer::InitTextFieldLayerInfo(const std::string& placeholder, int byteLimit) {
  createField(placeholder, byteLimit, box_.size);
}

void CTextFieldTTFLayer::InitTextFieldInfoWithOutDimensions(const std::string& placeholder, int byteLimit,
                                                            const engine::Ref<engine::Node>& tapArea) {
  hasTwoLines_ = true;
  tapArea_ = tapArea;
  createField(placeholder, byteLimit, kTwoLines);
}

void CTextFieldTTFLayer::createField(const std::string& placeholder, int byteLimit, engine::Size size) {
  field_ = UIExt::CCursorTextFieldTTF::textFieldWithPlaceHolder(placeholder, "Helvetica", 20);
  field_->setBox(size);
  field_->setMask(isMasked_);
  field_->setByteLimit(byteLimit);
  field_->setDelegate(this);
  field_->setAnchor(0, 0);
  field_->setPosition(box_.origin);
  addChild(field_);
}

// --- Text ---

void CTextFieldTTFLayer::setString(const std::string& text) {
  if (!field_) return;

  // setInput replaces only the text before the cursor.
  field_->UpdateInfoByTouch(kEndOfText);
  field_->setInput(text);
}

std::string CTextFieldTTFLayer::getString() const {
  return field_ ? field_->beforeCursor() + field_->afterCursor() : "";
}

// --- Taps and the keyboard ---

void CTextFieldTTFLayer::onTouchEnded(engine::Touch& touch) {
  constexpr float kLongestTap = 5;  // points that a finger may move and still tap
  const engine::Point distance = touch.location - touch.start;
  const bool isTap = std::abs(distance.x) <= kLongestTap && std::abs(distance.y) <= kLongestTap;
  if (!field_ || !isTap) return;

  if (!isInTapArea(touch)) {
    onClickTrackNode(false);
    return;
  }

  const engine::Point tap = toNodeSpace(touch.location);
  field_->UpdateInfoByTouch(hasTwoLines_ ? field_->GetCutPercent(tap, kFirstLine, kSecondLine) : kEndOfText);
  onClickTrackNode(true);
}

bool CTextFieldTTFLayer::isInTapArea(const engine::Touch& touch) const {
  constexpr float kSpaceAbove = 10;  // points above the field that also belong to it
  if (tapArea_) return engine::isTouched(*tapArea_, touch);
  engine::Rect box = field_->boundingBox();
  box.size.height += kSpaceAbove;
  return box.contains(toNodeSpace(touch.location));
}

void CTextFieldTTFLayer::onClickTrackNode(bool isAttached) {
  if (isAttached) {
    field_->attach();
  } else {
    field_->detach();
  }
}

void CTextFieldTTFLayer::onTextFieldAttached(engine::TextField&) { moveRaisedPart(450); }
void CTextFieldTTFLayer::onTextFieldDetached(engine::TextField&) { moveRaisedPart(300); }

}  // namespace Halvorn
