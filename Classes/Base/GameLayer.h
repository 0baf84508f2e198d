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

// Base class of all screens: of pages, popups, bars and their parts.
//
// A screen is a class with a layout file. The layout creates the nodes. The class has a member for each node that it
// uses (see Part), and its constructor sets the handlers of the buttons (see onClick). docs/architecture.md shows a
// complete screen.
class CGameLayer : public engine::Layer, public engine::LayoutOwner {
 public:
  // --- For screens to override ---

  // Called once, when all nodes of the layout exist. Sets outlines and fixed texts, and creates further nodes.
  virtual void onNodeLoaded() {}

  // Shows the present state of the model. Called when the screen opens, and with each refresh: at the end of every
  // frame in which messages were handled (see CRootScene::updateScreens).
  virtual void updateLayer() {}

  // Requests the data that the screen shows and that only the servers have. Called whenever the screen is added to the
  // scene. An open screen requests its data again after a lost connection, when a day begins, and when its page is
  // opened for something else.
  virtual void requestData() {}

  // Called just before a cached page is destroyed. Drops what the page keeps outside its own nodes.
  virtual void ReleaseRelative() {}

  // --- Popups and closing ---

  // Makes the screen claim all touches that none of its own buttons and lists claims, so that nothing below it reacts.
  // showPopup does this for every popup.
  void becomePopup();
  bool isPopup() const { return isPopup_; }

  // Closes the screen after some seconds, for example at the end of its last animation.
  void delayRemove(float seconds) { scheduleOnce(&CGameLayer::cfDelayRemove, seconds); }
  void cfDelayRemove(float) { removeFromParent(); }

  // --- Called by the engine ---

  void onEnter() override;
  void onExit() override;

  // Highlight the buttons that have a handler set by onTap, and call these handlers.
  bool onTouchBegan(engine::Touch& touch) override;
  void onTouchEnded(engine::Touch& touch) override;
  void onTouchCancelled(engine::Touch&) override { highlight(nullptr); }

  // Called while the layout is read.
  bool bindMember(const std::string& name, engine::Node* node) final;
  engine::ClickHandler resolveHandler(const std::string& name) final;
  void onLoaded() final;

 protected:
  // Plays the sound of a click and closes the screen. If the screen is a page, the page before it opens. A popup fades
  // out.
  void close();

  // Sets the handler of the buttons that have `name` in their attribute `click`:
  //
  //   onClick("OnBtn_Login_Click", &CLoginLayer::OnBtn_Login_Click);
  //
  // Three names have a handler by default: OnBtn_Close_Click and OnBtn_Return_Click close the screen. OnBtn_Help_Click
  // opens the help, with the button's tag as its topic.
  template <class Screen>
  void onClick(const char* name, void (Screen::*method)()) {
    onClick(name, [this, method](engine::Node*) { (static_cast<Screen*>(this)->*method)(); });
  }
  // The same for a handler that several buttons share. `sender` is the tapped button.
  template <class Screen>
  void onClick(const char* name, void (Screen::*method)(engine::Node* sender)) {
    onClick(name, [this, method](engine::Node* sender) { (static_cast<Screen*>(this)->*method)(sender); });
  }
  void onClick(const char* name, engine::ClickHandler handler) { clickHandlers_.push_back({name, std::move(handler)}); }

  // Sets the handler of a button in a popup, for buttons between which a finger may slide. In contrast to onClick, the
  // tapped button is the one on which the finger is lifted, wherever it came down. If several buttons overlap there,
  // the first that was given a handler is the tapped one.
  template <class Kind, class Screen>
  void onTap(const Part<Kind>& button, void (Screen::*method)()) {
    releaseButtons_.push_back({[&button] { return engine::Ref<engine::Node>(button); },
                               [this, method] { (static_cast<Screen*>(this)->*method)(); }});
  }

 private:
  template <class>
  friend class Part;

  // Connects a node of the layout, by its name, with a Part of the screen.
  struct PartBinding {
    std::string nodeName;
    // Receives the layout's node, or null if the layout lacks it. Returns false if the node has the wrong type.
    std::function<bool(engine::Node*)> assign;
    bool isAssigned = false;
  };
  struct NamedHandler {
    const char* name;
    engine::ClickHandler handler;
  };
  // Button with a handler set by onTap.
  struct ReleaseButton {
    std::function<engine::Ref<engine::Node>()> node;
    std::function<void()> handler;
  };
  const ReleaseButton* findReleaseButton(const engine::Touch& touch) const;
  void highlight(const ReleaseButton* pressed);

  std::vector<PartBinding> partBindings_;
  std::vector<NamedHandler> clickHandlers_;
  std::vector<ReleaseButton> releaseButtons_;
  bool isPopup_ = false;
};

// Calls a method of `node`, if that is a screen, and then of all screens inside it. This is how pages, popups and tabs
// are drawn when they open, and with each refresh:
//
//   callScreens(page, &CGameLayer::updateLayer);
void callScreens(const engine::Ref<engine::Node>& node, void (CGameLayer::*method)());

// Pointer to a node of the screen's layout, as a member of the screen. The string is the node's name in the layout:
//
//   Part<engine::Label> m_pTtfVersion{this, "m_pTtfVersion"};
//
// No part is null once the layout has been read: for a node that the layout lacks, or has with another type, the part
// gets a substitute that isn't shown. A copy of a part is a plain reference to the same node.
template <class Kind>
class Part : public engine::Ref<Kind> {
 public:
  Part(CGameLayer* screen, std::string nodeName) {
    screen->partBindings_.push_back({std::move(nodeName), [this](engine::Node* node) { return assign(node); }});
  }
  Part(const Part&) = default;
  Part& operator=(const engine::Ref<Kind>& other) {
    engine::Ref<Kind>::operator=(other);
    return *this;
  }

 private:
  bool assign(engine::Node* node) {
    *this = node ? engine::Ref<Kind>(dynamic_cast<Kind*>(node)) : makeSubstitute();
    return static_cast<bool>(*this);
  }
  static engine::Ref<Kind> makeSubstitute() {
    auto node = engine::make<Kind>();
    // A screen's own parts need substitutes, too.
    if constexpr (std::is_base_of_v<CGameLayer, Kind>) node->onLoaded();
    return node;
  }
};

// Array of parts. Their names in the layout either end in consecutive numbers from `firstNumber`, or are listed:
//
//   Parts<engine::Node, 4> slots_{this, "m_pNode", 1};  // m_pNode1 to m_pNode4
//   Parts<engine::Sprite, 2> portraits_{this, {"mRoleImageRight", "mRoleImageLeft"}};
template <class Kind, size_t Count>
class Parts : public std::array<Part<Kind>, Count> {
 public:
  Parts(CGameLayer* screen, const std::string& name, size_t firstNumber = 0)
      : Parts(
            screen, [&](size_t i) { return name + std::to_string(firstNumber + i); },
            std::make_index_sequence<Count>()) {}
  Parts(CGameLayer* screen, const char* const (&names)[Count])
      : Parts(screen, [&](size_t i) { return names[i]; }, std::make_index_sequence<Count>()) {}

 private:
  template <class NameOf, size_t... Index>
  Parts(CGameLayer* screen, const NameOf& nameOf, std::index_sequence<Index...>)
      : std::array<Part<Kind>, Count>{{Part<Kind>(screen, nameOf(Index))...}} {}
};

// Returns the name of a class without its namespace, as layout files write it.
std::string layoutName(const std::type_info& type);

// Registers the class Screen at the start of the program, so that layout files can name it. makeScreen instantiates
// this variable, so all classes that the program creates in code are registered. Pages, and classes that only layouts
// create, need Screens::add instead.
template <class Screen>
inline const bool isRegisteredForLayouts = [] {
  engine::layoutClasses().add(layoutName(typeid(Screen)), [] { return engine::make<Screen>(); });
  return true;
}();

// Creates a screen without reading a layout.
template <class Screen>
engine::Ref<Screen> makeScreen() {
  static_cast<void>(&isRegisteredForLayouts<Screen>);  // instantiates the variable
  return engine::make<Screen>();
}

// Creates a screen from a layout file. The class that the file names is ignored. The result is never null: if the file
// can't be read, all parts are substitutes, and the list or page that contains the screen still works.
template <class Screen>
engine::Ref<Screen> createFromLayout(const std::string& layout) {
  auto screen = makeScreen<Screen>();
  const bool isRead = engine::readLayoutInto(screen, layout);
  if (!isRead) screen->onLoaded();
  return screen;
}

// Keeps a global pointer to a screen valid: sets the pointer when the screen is created, and clears it when the screen
// is destroyed. The pointer holds no reference.
//
//   GlobalScreenPointer<CLoginLayer> globalPointer_{g_pLoginLayer, this};
template <class Screen>
class GlobalScreenPointer {
 public:
  GlobalScreenPointer(Screen*& global, Screen* screen) : global_(global), screen_(screen) { global_ = screen_; }
  ~GlobalScreenPointer() {
    const bool isReplaced = global_ != screen_;  // by a newer screen of the class
    if (!isReplaced) global_ = nullptr;
  }
  GlobalScreenPointer(const GlobalScreenPointer&) = delete;
  GlobalScreenPointer& operator=(const GlobalScreenPointer&) = delete;

 private:
  Screen*& global_;
  Screen* screen_;
};

}  // namespace Halvorn
