#pragma once

#include "Classes/Extern/CursorTextField.h"

namespace Halvorn {

// A place to type into, for screens that put it over a node of their layout:
//
//   input_ = CTextFieldTTFLayer::create();
//   input_->SetSizePos(m_TextLayer->boundingBox());
//   input_->InitTextFieldLayerInfo("Input command", 48);
//   addChild(input_);
//
// A tap on the text opens the keyboard, one elsewhere closes it.
class CTextFieldTTFLayer : public engine::Layer, private engine::TextField::Delegate {
 public:
  static engine::Ref<CTextFieldTTFLayer> create() { return engine::make<CTextFieldTTFLayer>(); }
  CTextFieldTTFLayer() { enableTouch(); }

  // Before the text is made:
  void SetSizePos(const engine::Rect& box) { box_ = box; }
  void setMask(bool hidden) { mask_ = hidden; }

  // Makes the text, of so many bytes at most.
  void InitTextFieldLayerInfo(const std::string& placeholder = "input your info", int limit = 256);
  // The same with two lines, in which a tap places the cursor. They answer in the box of `tapArea`, if there is one.
  void InitTextFieldInfoWithOutDimensions(const std::string& placeholder, int limit,
                                          const engine::Ref<engine::Node>& tapArea = nullptr);

  void setString(const std::string& text);
  std::string getString() const;

  bool onTouchBegan(engine::Touch&) override { return true; }
  void onTouchEnded(engine::Touch& touch) override;
  void onClickTrackNode(bool attach);  // to the keyboard

 private:
  void makeField(const std::string& placeholder, int limit, engine::Size size);
  bool isInTapArea(const engine::Touch& touch) const;
  void onTextFieldAttached(engine::TextField&) override;
  void onTextFieldDetached(engine::TextField&) override;

  engine::Rect box_;
  bool mask_ = false, twoLines_ = false;
  engine::Ref<engine::Node> tapArea_;
  engine::Ref<UIExt::CCursorTextFieldTTF> field_;
};

}  // namespace Halvorn
