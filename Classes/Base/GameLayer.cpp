#include "Classes/Base/GameLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "engine/Button.h"

namespace Halvorn {

const Binding& CGameLayer::binding() const {
  static const Binding none;
  return none;
}

bool CGameLayer::bindMember(const std::string& name, engine::Node* node) {
  const auto& members = binding().members;
  const auto found = members.find(name);
  if (found == members.end()) return false;
  found->second(*this, node);
  return true;
}

engine::ClickHandler CGameLayer::resolveHandler(const std::string& name) {
  const auto& handlers = binding().handlers;
  const auto found = handlers.find(name);
  if (found == handlers.end()) return {};
  // The button stands inside this screen, so the screen outlives the handler.
  return [this, &handler = found->second](engine::Node* sender) { handler(*this, sender); };
}

const Binding::Tap* CGameLayer::tapAt(const engine::Touch& touch) const {
  for (const Binding::Tap& tap : binding().taps) {
    const auto node = tap.button(*this);
    const auto button = engine::cast<engine::Button>(node);
    if (isInsideTouch(touch, node) && node->isShown() && (!button || button->isEnabled())) return &tap;
  }
  return nullptr;
}

void CGameLayer::highlight(const Binding::Tap* pressed) {
  for (const Binding::Tap& tap : binding().taps) {
    if (const auto button = engine::cast<engine::Button>(tap.button(*this))) button->setHighlighted(&tap == pressed);
  }
}

bool CGameLayer::onTouchBegan(engine::Touch& touch) {
  highlight(tapAt(touch));
  return true;
}

void CGameLayer::onTouchEnded(engine::Touch& touch) {
  const Binding::Tap* tap = tapAt(touch);
  highlight(nullptr);
  if (tap) tap->handler(*this);
}

}  // namespace Halvorn
