#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "Classes/Core/Assert.h"
#include "engine/Node.h"

namespace Halvorn {

class CGameLayer;

// What a screen's layout may name: members that take nodes, and handlers for its buttons.
struct Binding {
  std::map<std::string, std::function<void(CGameLayer&, engine::Node*)>> members, handlers;

  // Buttons of a screen that takes the touches itself, in the order in which they are asked.
  struct Tap {
    std::function<engine::Ref<engine::Node>(const CGameLayer&)> button;
    std::function<void(CGameLayer&)> handler;
  };
  std::vector<Tap> taps;
};

// Writes a binding down, in the screen's own binding():
//
//   static const Binding table = Bind<CLoginLayer>()
//       .member("m_pBtnEnter", &CLoginLayer::m_pBtnEnter)
//       .click("OnBtn_Login_Click", &CLoginLayer::OnBtn_Login_Click);
//   return table;
//
// A node of another class than its member is reported, and the member stays empty: screens tolerate empty members.
template <class Screen>
class Bind : public Binding {
 public:
  template <class Kind, class Owner>
  Bind& member(const char* name, engine::Ref<Kind> Owner::*field) {
    members[name] = [name, field](CGameLayer& screen, engine::Node* node) {
      auto* typed = dynamic_cast<Kind*>(node);
      HALVORN_CHECK(typed, name);
      static_cast<Screen&>(screen).*field = engine::Ref<Kind>(typed);
    };
    return *this;
  }
  Bind& click(const char* name, void (Screen::*method)()) {
    handlers[name] = [method](CGameLayer& screen, engine::Node*) { (static_cast<Screen&>(screen).*method)(); };
    return *this;
  }
  // For handlers that several buttons share: they get the one that was tapped.
  Bind& click(const char* name, void (Screen::*method)(engine::Node* sender)) {
    handlers[name] = [method](CGameLayer& screen, engine::Node* sender) {
      (static_cast<Screen&>(screen).*method)(sender);
    };
    return *this;
  }
  // For a screen that takes all touches itself, as boxes over a page do (see CGameLayer::onTouchBegan).
  template <class Kind, class Owner>
  Bind& tap(engine::Ref<Kind> Owner::*button, void (Screen::*method)()) {
    taps.push_back({[button](const CGameLayer& screen) { return static_cast<const Screen&>(screen).*button; },
                    [method](CGameLayer& screen) { (static_cast<Screen&>(screen).*method)(); }});
    return *this;
  }
};

}  // namespace Halvorn
