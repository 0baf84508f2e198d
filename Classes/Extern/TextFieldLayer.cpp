#include "Classes/Extern/TextFieldLayer.h"

#include <cmath>

#include "Classes/Base/RootScene.h"

namespace Halvorn {
namespace {

constexpr float kEndOfText = 1;  // position as a fraction of the text

// Size of a field with two lines, and the boxes of its lines in the layer.
constexpr engine::Size kTwoLinesSize{360, 55};
constexpr engine::Rect kFirstLine{{58, 112}, {361, 20}};
constexpr engine::Rect kSecondLine{{58, 92}, {361, 20}};

// Moves the node of the root scene that the on-screen keyboard would cover. At present, no screen adds a node with this
// tag, so nothing moves.
void moveCoveredNode(float y) {
  constexpr int kTag = 250000;
  engine::Node* node = Game::g_RootScene ? Game::g_RootScene->childByTag(kTag) : nullptr;
  if (node) node->setY(y);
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
  createField(placeholder, byteLimit, kTwoLinesSize);
}

void CTextFieldTTFLayer::createField(const std::string& placeholder, int byteLimit, engine::Size size) {
  constexpr float kFontSize = 20;
  field_ = UIExt::CCursorTextFieldTTF::textFieldWithPlaceHolder(placeholder, "Helvetica", kFontSize);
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

  // With the cursor at the end, setTextBeforeCursor replaces the whole text.
  field_->moveCursorToFraction(kEndOfText);
  field_->setTextBeforeCursor(text);
}

std::string CTextFieldTTFLayer::getString() const {
  return field_ ? field_->beforeCursor() + field_->afterCursor() : "";
}

// --- Taps and the keyboard ---

void CTextFieldTTFLayer::onTouchEnded(engine::Touch& touch) {
  constexpr float kMaxTapDistance = 5;  // points
  const engine::Point distance = touch.location - touch.start;
  const bool isTap = std::abs(distance.x) <= kMaxTapDistance && std::abs(distance.y) <= kMaxTapDistance;
  if (!field_ || !isTap) return;

  if (!isInTapArea(touch)) {
    field_->detach();
    return;
  }

  float cursorPosition = kEndOfText;
  if (hasTwoLines_) cursorPosition = field_->fractionBefore(toNodeSpace(touch.location), kFirstLine, kSecondLine);
  field_->moveCursorToFraction(cursorPosition);
  field_->attach();
}

bool CTextFieldTTFLayer::isInTapArea(const engine::Touch& touch) const {
  if (tapArea_) return engine::isTouched(*tapArea_, touch);

  constexpr float kSpaceAboveField = 10;  // points in which a tap also counts
  engine::Rect box = field_->boundingBox();
  box.size.height += kSpaceAboveField;
  return box.contains(toNodeSpace(touch.location));
}

void CTextFieldTTFLayer::onClickTrackNode(bool isAttached) {
  if (isAttached) {
    field_->attach();
  } else {
    field_->detach();
  }
}

void CTextFieldTTFLayer::onTextFieldAttached(engine::TextField&) {
  constexpr float kRaisedY = 450;
  moveCoveredNode(kRaisedY);
}

void CTextFieldTTFLayer::onTextFieldDetached(engine::TextField&) {
  constexpr float kNormalY = 300;
  moveCoveredNode(kNormalY);
}

}  // namespace Halvorn
