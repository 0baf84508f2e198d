#pragma once

#include <array>
#include <functional>
#include <string>
#include <type_traits>
#include <typeinfo>
#include <utility>
#include <vector>

#include "engine/Button.h"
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

  // Called once, after the layout has been read. Sets outlines and fixed texts, and creates further nodes.
  virtual void onNodeLoaded() {}

  // Shows the current state of the model. Called when the screen opens, and at each refresh (see
  // CRootScene::updateScreens).
  virtual void updateLayer() {}

  // Requests the data that the screen shows and that only the servers have. Called whenever the screen is added to the
  // scene. Called again on open screens
  // - when a lost connection has been restored,
  // - when a day begins, and
  // - when openPage gives an open page something else to show, such as another hero.
  virtual void requestData() {}

  // Called on a page just before it is destroyed. Releases what the page uses outside its own nodes.
  virtual void ReleaseRelative() {}

  // --- Popups and closing ---

  // Makes the screen take all touches that its own buttons and lists don't use, so that nothing below it reacts.
  // showPopup calls this for every popup.
  void becomePopup();
  bool isPopup() const { return isPopup_; }

  // Closes the screen after some seconds, for example when its last animation ends.
  void delayRemove(float seconds) { scheduleOnce(&CGameLayer::cfDelayRemove, seconds); }
  void cfDelayRemove(float) { removeFromParent(); }  // timer of delayRemove

  // --- Called by the engine ---

  void onEnter() override;
  void onExit() override;

  // These three functions handle the touches of the buttons that were given to onRelease.
  bool onTouchBegan(engine::Touch& touch) override;
  void onTouchEnded(engine::Touch& touch) override;
  void onTouchCancelled(engine::Touch&) override { highlight(nullptr); }

  // Called while the layout is read: see engine::LayoutOwner.
  bool bindMember(const std::string& name, engine::Node* node) final;
  engine::ClickHandler resolveHandler(const std::string& name) final;
  void onLoaded() final;

 protected:
  // Plays the sound of a click and closes the screen. A popup fades out. A page gives way to the previous page.
  void close();

  // Sets the handler of the buttons that have `name` in their attribute `click`:
  //
  //   onClick("OnBtn_Login_Click", &CLoginLayer::OnBtn_Login_Click);
  //
  // Three names have a default handler: OnBtn_Close_Click and OnBtn_Return_Click close the screen. OnBtn_Help_Click
  // opens the help, with the button's tag as its topic.
  template <class Screen>
  void onClick(const char* name, void (Screen::*method)()) {
    onClick(name, [this, method](engine::Node*) { (static_cast<Screen*>(this)->*method)(); });
  }
  // Sets a handler that several buttons share. `sender` is the tapped button.
  template <class Screen>
  void onClick(const char* name, void (Screen::*method)(engine::Node* sender)) {
    onClick(name, [this, method](engine::Node* sender) { (static_cast<Screen*>(this)->*method)(sender); });
  }
  void onClick(const char* name, engine::ClickHandler handler) { clickHandlers_.push_back({name, std::move(handler)}); }

  // Sets the handler of a button that is tapped when a finger is lifted above it. In contrast to onClick, it doesn't
  // matter where the finger came down. If buttons overlap, the one that was given to onRelease first is tapped. This
  // works only in screens that receive touches themselves, such as popups.
  template <class Screen>
  void onRelease(const Part<engine::Button>& button, void (Screen::*method)()) {
    releaseButtons_.push_back({&button, [this, method] { (static_cast<Screen*>(this)->*method)(); }});
  }

 private:
  template <class>
  friend class Part;

  // Connects a Part of the screen with a node of the layout.
  struct PartBinding {
    std::string nodeName;
    std::function<bool(engine::Node*)> bind;  // returns false if the node has the wrong type
    std::function<void()> bindSubstitute;
    bool isBound = false;
  };
  struct NamedHandler {
    const char* name;
    engine::ClickHandler handler;
  };
  // Button that was given to onRelease.
  struct ReleaseButton {
    // Pointer to the part, because the part itself is null until the layout has been read.
    const Part<engine::Button>* part;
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
// are drawn when they open, and at each refresh:
//
//   callScreens(page, &CGameLayer::updateLayer);
void callScreens(const engine::Ref<engine::Node>& node, void (CGameLayer::*method)());

// Pointer to a node of the screen's layout, as a member of the screen. The string is the node's name in the layout:
//
//   Part<engine::Label> m_pTtfVersion{this, "m_pTtfVersion"};
//
// After the layout has been read, no part is null. If the layout has no such node, or one of another type, the part
// points to a substitute: a node that is never shown.
template <class Kind>
class Part : public engine::Ref<Kind> {
 public:
  Part(CGameLayer* screen, std::string nodeName) {
    screen->partBindings_.push_back({.nodeName = std::move(nodeName),
                                     .bind = [this](engine::Node* node) { return bind(node); },
                                     .bindSubstitute = [this] { *this = makeSubstitute(); }});
  }
  Part(const Part&) = default;  // the layout doesn't set copies
  Part& operator=(const engine::Ref<Kind>& other) {
    engine::Ref<Kind>::operator=(other);
    return *this;
  }

 private:
  bool bind(engine::Node* node) {
    auto* nodeOfRightType = dynamic_cast<Kind*>(node);
    *this = engine::Ref<Kind>(nodeOfRightType);
    return nodeOfRightType != nullptr;
  }
  static engine::Ref<Kind> makeSubstitute() {
    auto node = engine::make<Kind>();
    // If the part is a screen, its own parts need substitutes, too.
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
  // Creates each part with the name that nameOf(index) returns.
  template <class NameOf, size_t... Index>
  Parts(CGameLayer* screen, const NameOf& nameOf, std::index_sequence<Index...>)
      : std::array<Part<Kind>, Count>{{Part<Kind>(screen, nameOf(Index))...}} {}
};

// Returns the name of a class without its namespace, as layout files write it.
std::string classNameInLayouts(const std::type_info& type);

// Registers a class for layout files: the engine can then create objects of this class when a layout file contains its
// name. The initialization of this variable registers the class, at the start of the program. Its value isn't used.
//
// This happens for each class that makeScreen creates, because makeScreen uses the variable. Classes that the code
// never creates are registered with Screens::add instead: pages, and parts that only layout files contain.
template <class Screen>
inline const bool isRegisteredForLayouts = [] {
  engine::layoutClasses().add(classNameInLayouts(typeid(Screen)), [] { return engine::make<Screen>(); });
  return true;
}();

// Creates a screen without reading a layout.
template <class Screen>
engine::Ref<Screen> makeScreen() {
  static_cast<void>(&isRegisteredForLayouts<Screen>);
  return engine::make<Screen>();
}

// Creates a screen from a layout file, and ignores the class that the file names. The result is never null: if the file
// can't be read, all parts are substitutes, and the list or page that contains the screen still works.
template <class Screen>
engine::Ref<Screen> createFromLayout(const std::string& layout) {
  auto screen = makeScreen<Screen>();
  const bool isRead = engine::readLayoutInto(screen, layout);
  if (!isRead) screen->onLoaded();  // creates the substitutes
  return screen;
}

// Keeps a global pointer to a screen valid: sets the pointer when the screen is created, and clears it when the screen
// is destroyed. The pointer doesn't keep the screen alive.
//
//   GlobalScreenPointer<CLoginLayer> globalPointer_{g_pLoginLayer, this};
template <class Screen>
class GlobalScreenPointer {
 public:
  GlobalScreenPointer(Screen*& global, Screen* screen) : global_(global), screen_(screen) { global_ = screen_; }
  ~GlobalScreenPointer() {
    const bool isReplaced = global_ != screen_;  // a newer screen has registered itself
    if (!isReplaced) global_ = nullptr;
  }
  GlobalScreenPointer(const GlobalScreenPointer&) = delete;
  GlobalScreenPointer& operator=(const GlobalScreenPointer&) = delete;

 private:
  Screen*& global_;
  Screen* screen_;
};

}  // namespace Halvorn
