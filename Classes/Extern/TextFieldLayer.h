#pragma once

#include "Classes/Extern/CursorTextField.h"

namespace Halvorn {

// A text field for screens, which place it over a node of their layout:
//
//   input_ = CTextFieldTTFLayer::create();
//   input_->SetSizePos(m_TextLayer->boundingBox());
//   input_->InitTextFieldLayerInfo("Input command", 48);
//   addChild(input_);
//
// A tap on the text opens the keyboard, and a tap elsewhere closes it.
class CTextFieldTTFLayer : public engine::Layer, private engine::TextField::Delegate {
 public:
  static engine::Ref<CTextFieldTTFLayer> create() { return engine::make<CTextFieldTTFLayer>(); }
  CTextFieldTTFLayer() { enableTouch(); }

  // --- Settings, which must be made before the text field is created ---

  void SetSizePos(const engine::Rect& box) { box_ = box; }
  // Sets whether the field shows asterisks instead of the text, as for a password.
  void setMask(bool isMasked) { isMasked_ = isMasked; }

  // --- Creation of the text field ---

  // Creates a field with one line, into which the player can type up to `byteLimit` bytes. A tap on the field moves the
  // cursor to the end of the text.
  void InitTextFieldLayerInfo(const std::string& placeholder = "input your info", int byteLimit = 256);

  // Creates a field with two lines. Its size is fixed, so SetSizePos sets only the position. A tap moves the cursor to
  // the tapped character. If there is a `tapArea`, the field reacts to taps on that node instead of taps on its own
  // box.
  void InitTextFieldInfoWithOutDimensions(const std::string& placeholder, int byteLimit,
                                          const engine::Ref<engine::Node>& tapArea = nullptr);

  // --- Use ---

  void setString(const std::string& text);
  std::string getString() const;

  bool onTouchBegan(engine::Touch&) override { return true; }
  void onTouchEnded(engine::Touch& touch) override;

  // --- Nobody calls this yet; it is kept for code that builds on the client ---

  // Attaches the field to the keyboard, or detaches it.
  void onClickTrackNode(bool isAttached);

 private:
  void createField(const std::string& placeholder, int byteLimit, engine::Size size);
  bool isInTapArea(const engine::Touch& touch) const;
  void onTextFieldAttached(engine::TextField&) override;
  void onTextFieldDetached(engine::TextField&) override;

  engine::Rect box_;
  bool isMasked_ = false;
  bool hasTwoLines_ = false;
  engine::Ref<engine::Node> tapArea_;
  engine::Ref<UIExt::CCursorTextFieldTTF> field_;
};

}  // namespace Halvorn
