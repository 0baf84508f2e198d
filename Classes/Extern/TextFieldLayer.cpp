#include "Classes/Extern/TextFieldLayer.h"

#include <cmath>

#include "Classes/Base/RootScene.h"

namespace Halvorn {
namespace {

constexpr engine::Size kTwoLines{360, 55};
constexpr engine::Rect kFirstLine{{58, 112}, {361, 20}}, kSecondLine{{58, 92}, {361, 20}};

// The part of the root scene that makes room for the keyboard.
void moveRaisedPart(float y) {
  constexpr int kTag = 250000;
  engine::Node* part = Game::g_RootScene ? Game::g_RootScene->childByTag(kTag) : nullptr;
  if (part) part->setY(y);
}

}  // namespace

void CTextFieldTTFLayer::InitTextFieldLayerInfo(const std::string& placeholder, int limit) {
  makeField(placeholder, limit, box_.size);
}

void CTextFieldTTFLayer::InitTextFieldInfoWithOutDimensions(const std::string& placeholder, int limit,
                                                            const engine::Ref<engine::Node>& tapArea) {
  twoLines_ = true;
  tapArea_ = tapArea;
  makeField(placeholder, limit, kTwoLines);
}

void CTextFieldTTFLayer::makeField(const std::string& placeholder, int limit, engine::Size size) {
  field_ = UIExt::CCursorTextFieldTTF::textFieldWithPlaceHolder(placeholder, "Helvetica", 20);
  field_->setBox(size);
  field_->setMask(mask_);
  field_->setByteLimit(limit);
  field_->setDelegate(this);
  field_->setAnchor(0, 0);
  field_->setPosition(box_.origin);
  addChild(field_);
}

void CTextFieldTTFLayer::setString(const std::string& text) {
  if (!field_) return;
  field_->UpdateInfoByTouch(1);
  field_->setInput(text);
}

std::string CTextFieldTTFLayer::getString() const {
  return field_ ? field_->beforeCursor() + field_->afterCursor() : "";
}

bool CTextFieldTTFLayer::isInTapArea(const engine::Touch& touch) const {
  if (tapArea_) return engine::isTouched(*tapArea_, touch);
  engine::Rect box = field_->boundingBox();
  box.size.height += 10;
  return box.contains(toNodeSpace(touch.location));
}

void CTextFieldTTFLayer::onTouchEnded(engine::Touch& touch) {
  constexpr float kSlack = 5;
  const engine::Point way = touch.location - touch.start;
  if (!field_ || std::abs(way.x) > kSlack || std::abs(way.y) > kSlack) return;
  if (!isInTapArea(touch)) return onClickTrackNode(false);
  const engine::Point tap = toNodeSpace(touch.location);
  field_->UpdateInfoByTouch(twoLines_ ? field_->GetCutPercent(tap, kFirstLine, kSecondLine) : 1);
  onClickTrackNode(true);
}

void CTextFieldTTFLayer::onClickTrackNode(bool attach) { attach ? field_->attach() : field_->detach(); }

void CTextFieldTTFLayer::onTextFieldAttached(engine::TextField&) { moveRaisedPart(450); }
void CTextFieldTTFLayer::onTextFieldDetached(engine::TextField&) { moveRaisedPart(300); }

}  // namespace Halvorn
