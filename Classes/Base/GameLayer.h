#pragma once

#include "Classes/Base/Binding.h"
#include "engine/Layout.h"
#include "engine/Node.h"

namespace Halvorn {

// Base of every screen of the game. A screen is a class with a layout file: the layout makes its nodes, its binding()
// says which of them it wants to know. docs/architecture.md shows one from top to bottom.
class CGameLayer : public engine::Layer, public engine::LayoutOwner {
 public:
  virtual const Binding& binding() const;
  // Everything is bound; the place for outlines, first texts and nodes made in code.
  virtual void onNodeLoaded() {}

  // Shows the model as it is now. Reply handlers and the shared bars call it.
  virtual void updateLayer() {}
  // Called just before a cached page is released: lets go of what the page holds outside its own nodes.
  virtual void ReleaseRelative() {}

  // Closes the screen after that many seconds, when its farewell has been seen.
  void delayRemove(float seconds) { scheduleOnce(&CGameLayer::cfDelayRemove, seconds); }
  void cfDelayRemove(float) { removeFromParent(); }

  // A screen that lies over others registers for touches (enableTouch) and then claims them all. The buttons that its
  // binding names with tap() look pressed where a finger comes down, and the one where it is lifted answers.
  bool onTouchBegan(engine::Touch& touch) override;
  void onTouchEnded(engine::Touch& touch) override;
  void onTouchCancelled(engine::Touch&) override { highlight(nullptr); }

  bool bindMember(const std::string& name, engine::Node* node) final;
  engine::ClickHandler resolveHandler(const std::string& name) final;
  void onLoaded() final { onNodeLoaded(); }

 private:
  const Binding::Tap* tapAt(const engine::Touch& touch) const;
  void highlight(const Binding::Tap* pressed);
};

// Keeps a screen's global pointer true: it is set while the screen lives, and holds no reference.
//   OpenScreen<CLoginLayer> open_{g_pLoginLayer, this};
template <class Screen>
class OpenScreen {
 public:
  OpenScreen(Screen*& global, Screen* screen) : global_(global), screen_(screen) { global_ = screen_; }
  ~OpenScreen() {
    if (global_ == screen_) global_ = nullptr;
  }
  OpenScreen(const OpenScreen&) = delete;
  OpenScreen& operator=(const OpenScreen&) = delete;

 private:
  Screen*& global_;
  Screen* screen_;
};

}  // namespace Halvorn
