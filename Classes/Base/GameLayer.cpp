#include "Classes/Base/GameLayer.h"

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

}  // namespace Halvorn
