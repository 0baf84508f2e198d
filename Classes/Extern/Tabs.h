#pragma once

#include <functional>
#include <vector>

#include "engine/Button.h"

namespace Halvorn {

// Tabs of a screen. Each tab has a button and a content, and only the content of the chosen tab is visible.
//
// A content is created when its tab is chosen for the first time. Afterwards, it is only hidden and shown, so it keeps
// its state. The button of the chosen tab is disabled. This gives it the look of an active tab (see "tab" in
// layout/looks.xml).
//
//   tabs_.add(m_pBtnItems, [this] { return makeItems(); });
//   tabs_.add(m_pBtnEquips, [this] { return makeEquips(); });
//   tabs_.choose(0);
class Tabs {
 public:
  using MakeContent = std::function<engine::Ref<engine::Node>()>;

  Tabs() = default;
  // Not copyable, because the handlers of the buttons have a pointer to this object.
  Tabs(const Tabs&) = delete;
  Tabs& operator=(const Tabs&) = delete;

  // Adds a tab. Its content becomes a child of `holder`. Without a `holder`, it becomes a child of the button's parent
  // and lies below the buttons. A tab without `makeContent` only calls the function that onChoose has set.
  void add(const engine::Ref<engine::Button>& button, MakeContent makeContent = {},
           const engine::Ref<engine::Node>& holder = {});

  // Index of the chosen tab, or -1 before the first choice.
  int chosenIndex() const { return chosenIndex_; }
  // Chooses a tab. Plays no sound, and doesn't call the functions that onChoose and setChoiceCheck have set. Does
  // nothing for an unknown index.
  void choose(int index);
  // Has the same effect as a tap on the tab's button.
  void tap(int index);

  // Returns the content of a tab, or null if the tab has never been chosen.
  engine::Node* content(int index) const;

  // Sets the function that is called after the player has chosen a tab by a tap.
  void onChoose(std::function<void(int index)> onChosen) { onChosen_ = std::move(onChosen); }
  // Sets the function that decides whether a tapped tab may be chosen. If `mayChoose` returns false, it must also show
  // the player a tip with the reason.
  void setChoiceCheck(std::function<bool(int index)> mayChoose) { mayChoose_ = std::move(mayChoose); }

 private:
  struct Tab {
    engine::Ref<engine::Button> button;
    MakeContent makeContent;
    engine::Ref<engine::Node> holder;   // may be null
    engine::Ref<engine::Node> content;  // null until the first choice
  };
  bool hasTab(int index) const { return index >= 0 && index < static_cast<int>(tabs_.size()); }
  static void createContent(Tab& tab);

  std::vector<Tab> tabs_;
  int chosenIndex_ = -1;
  std::function<void(int index)> onChosen_;
  std::function<bool(int index)> mayChoose_;
};

}  // namespace Halvorn
