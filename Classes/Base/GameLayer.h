#pragma once

#include <array>
#include <functional>
#include <string>
#include <type_traits>
#include <typeinfo>
#include <utility>
#include <vector>

#include "engine/Layout.h"
#include "engine/Node.h"

namespace Halvorn {

template <class Kind>
class Part;

// Base of every screen of the game. A screen is a class with a layout file: the layout makes its nodes, the screen
// names those that it wants to know (see Part), and its constructor says who answers the buttons. docs/architecture.md
// shows one from top to bottom.
class CGameLayer : public engine::Layer, public engine::LayoutOwner {
 public:
  // Everything is there; the place for outlines, first texts and nodes made in code.
  virtual void onNodeLoaded() {}

  // Shows the model as it is now: called when the screen opens, and behind every frame in which messages were handled.
  virtual void updateLayer() {}
  // Asks for what the screen shows and only the servers know. Called whenever it comes on stage, and while it is open
  // when it is opened for something else, when a lost connection is back, and when a day begins.
  virtual void requestData() {}
  // Called just before a cached page is released: lets go of what the page holds outside its own nodes.
  virtual void ReleaseRelative() {}

  void onEnter() override;

  // Lies over the page: takes every touch that its own buttons and lists leave. showPopup does it.
  void becomePopup();
  bool isPopup() const { return isPopup_; }

  // Closes the screen after that many seconds, when its farewell has been seen.
  void delayRemove(float seconds) { scheduleOnce(&CGameLayer::cfDelayRemove, seconds); }
  void cfDelayRemove(float) { removeFromParent(); }

  void onExit() override;

  // The buttons given to onTap look pressed where a finger comes down, and the one where it is lifted answers.
  bool onTouchBegan(engine::Touch& touch) override;
  void onTouchEnded(engine::Touch& touch) override;
  void onTouchCancelled(engine::Touch&) override { highlight(nullptr); }

  bool bindMember(const std::string& name, engine::Node* node) final;
  engine::ClickHandler resolveHandler(const std::string& name) final;
  void onLoaded() final;

 protected:
  // With the sound of a click. It is what OnBtn_Close_Click does in every layout, unless the screen answers it itself.
  void close();

  // Who answers the handler of that name in the layout:
  //
  //   onClick("OnBtn_Login_Click", &CLoginLayer::OnBtn_Login_Click);
  //
  // Every screen closes by OnBtn_Close_Click, and explains itself by OnBtn_Help_Click: the button's tag is the topic.
  template <class Screen>
  void onClick(const char* name, void (Screen::*method)()) {
    handlers_.push_back({name, [this, method](engine::Node*) { (static_cast<Screen*>(this)->*method)(); }});
  }
  // For handlers that several buttons share: they get the one that was tapped.
  template <class Screen>
  void onClick(const char* name, void (Screen::*method)(engine::Node* sender)) {
    handlers_.push_back(
        {name, [this, method](engine::Node* sender) { (static_cast<Screen*>(this)->*method)(sender); }});
  }
  void onClick(const char* name, engine::ClickHandler answer) { handlers_.push_back({name, std::move(answer)}); }
  // For buttons that a finger may slide between, in a popup. They are asked in this order.
  template <class Kind, class Screen>
  void onTap(const Part<Kind>& button, void (Screen::*method)()) {
    taps_.push_back({[&button] { return engine::Ref<engine::Node>(button); },
                     [this, method] { (static_cast<Screen*>(this)->*method)(); }});
  }

 private:
  template <class>
  friend class Part;

  struct Place {
    std::string name;
    std::function<bool(engine::Node*)> take;  // a node of the layout, or none for a stand-in; false for a wrong kind
    bool taken = false;
  };
  struct Handler {
    const char* name;
    engine::ClickHandler answer;
  };
  struct Tap {
    std::function<engine::Ref<engine::Node>()> button;
    std::function<void()> answer;
  };
  const Tap* tapAt(const engine::Touch& touch) const;
  void highlight(const Tap* pressed);

  std::vector<Place> places_;
  std::vector<Handler> handlers_;
  std::vector<Tap> taps_;
  bool isPopup_ = false;
};

// Calls the screens that a node is and holds, those around others first:
//
//   callScreens(page, &CGameLayer::updateLayer);
//
// It is how every screen is drawn: with the page, popup or tab that it is on, and with each refresh.
void callScreens(const engine::Ref<engine::Node>& node, void (CGameLayer::*call)());

// A node of the screen's layout, as a member of the screen, with its name there:
//
//   Part<engine::Label> m_pTtfVersion{this, "m_pTtfVersion"};
//
// Once the layout is read no part is empty: for a node that it lacks, or has as another kind, one stands in that nobody
// sees. A copy is a plain reference.
template <class Kind>
class Part : public engine::Ref<Kind> {
 public:
  Part(CGameLayer* screen, std::string name) {
    screen->places_.push_back({std::move(name), [this](engine::Node* node) {
                                 *this = node ? engine::Ref<Kind>(dynamic_cast<Kind*>(node)) : standIn();
                                 return static_cast<bool>(*this);
                               }});
  }
  Part(const Part&) = default;
  Part& operator=(const engine::Ref<Kind>& other) {
    engine::Ref<Kind>::operator=(other);
    return *this;
  }

 private:
  static engine::Ref<Kind> standIn() {
    auto node = engine::make<Kind>();
    if constexpr (std::is_base_of_v<CGameLayer, Kind>) node->onLoaded();  // its own parts need theirs
    return node;
  }
};

// Several of a kind. Where their names end in numbers, these begin at 0 unless it says otherwise; other names are
// listed:
//
//   Parts<engine::Node, 4> slots_{this, "m_pNode", 1};
//   Parts<engine::Sprite, 2> portraits_{this, {"mRoleImageRight", "mRoleImageLeft"}};
template <class Kind, size_t Count>
class Parts : public std::array<Part<Kind>, Count> {
 public:
  Parts(CGameLayer* screen, const std::string& name, size_t first = 0)
      : Parts(screen, [&](size_t i) { return name + std::to_string(first + i); }, std::make_index_sequence<Count>()) {}
  Parts(CGameLayer* screen, const char* const (&names)[Count])
      : Parts(screen, [&](size_t i) { return names[i]; }, std::make_index_sequence<Count>()) {}

 private:
  template <class NameOf, size_t... Index>
  Parts(CGameLayer* screen, const NameOf& nameOf, std::index_sequence<Index...>)
      : std::array<Part<Kind>, Count>{{Part<Kind>(screen, nameOf(Index))...}} {}
};

// The name of a class, as layouts write it.
std::string layoutName(const std::type_info& type);

// Layouts know every class that is made by createFromLayout or openPopup anywhere in the program. Others, which only
// layouts make, and pages are named in their area's Screens.cpp.
template <class Screen>
inline const bool isKnownToLayouts = [] {
  engine::layoutClasses().add(layoutName(typeid(Screen)), [] { return engine::make<Screen>(); });
  return true;
}();

template <class Screen>
engine::Ref<Screen> makeScreen() {
  static_cast<void>(&isKnownToLayouts<Screen>);
  return engine::make<Screen>();
}

// Makes a screen from a layout file, whatever class that file names. It is never none: of a file that cannot be read
// all parts are stand-ins, and the list or page around it goes on.
template <class Screen>
engine::Ref<Screen> createFromLayout(const std::string& layout) {
  auto screen = makeScreen<Screen>();
  if (!engine::readLayoutInto(screen, layout)) screen->onLoaded();
  return screen;
}

// Keeps a screen's global pointer true: it is set while the screen lives, and holds no reference.
//
//   GlobalScreenPointer<CLoginLayer> globalPointer_{g_pLoginLayer, this};
template <class Screen>
class GlobalScreenPointer {
 public:
  GlobalScreenPointer(Screen*& global, Screen* screen) : global_(global), screen_(screen) { global_ = screen_; }
  ~GlobalScreenPointer() {
    if (global_ == screen_) global_ = nullptr;
  }
  GlobalScreenPointer(const GlobalScreenPointer&) = delete;
  GlobalScreenPointer& operator=(const GlobalScreenPointer&) = delete;

 private:
  Screen*& global_;
  Screen* screen_;
};

}  // namespace Halvorn
