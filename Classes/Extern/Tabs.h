#pragma once

#include <functional>
#include <vector>

#include "engine/Button.h"

namespace Halvorn {

// Several contents of which one is shown. Each is made when it is chosen for the first time; after that it is only
// shown or hidden, and keeps what the player did there. The button of the one that shows is disabled: its look for that
// state (see "tab" in looks.xml) says which it is.
//
//   tabs_.add(m_pBtnItems, [this] { return makeItems(); });
//   tabs_.add(m_pBtnEquips, [this] { return makeEquips(); });
//   tabs_.choose(0);
class Tabs {
 public:
  using Make = std::function<engine::Ref<engine::Node>()>;

  Tabs() = default;
  Tabs(const Tabs&) = delete;  // the buttons know it
  Tabs& operator=(const Tabs&) = delete;

  // The content is added to `holder`, or to the button's parent, below the buttons. Without a maker the tab only calls
  // onChoose.
  void add(const engine::Ref<engine::Button>& button, Make make = {}, const engine::Ref<engine::Node>& holder = {});
  void choose(int index);  // with neither sound nor onChoose; an unknown one changes nothing
  void tap(int index);     // what a finger on the button does
  int chosen() const { return chosen_; }
  engine::Node* content(int index) const;  // none until it has been chosen

  // After a tap on another tab.
  void onChoose(std::function<void(int index)> chosen) { told_ = std::move(chosen); }
  // Whether a tap may choose that tab; the answer says why not, with a tip.
  void setChoiceCheck(std::function<bool(int index)> allowed) { allowed_ = std::move(allowed); }

 private:
  struct Tab {
    engine::Ref<engine::Button> button;
    Make make;
    engine::Ref<engine::Node> holder, content;
  };

  std::vector<Tab> tabs_;
  int chosen_ = -1;
  std::function<void(int)> told_;
  std::function<bool(int)> allowed_;
};

}  // namespace Halvorn
