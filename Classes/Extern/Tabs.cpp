/*
 * Switches between tabs and creates their contents on demand. A tap plays the sound, asks the
 * check and then runs choose, which updates all buttons and contents before the callback is
 * called. Code that calls choose directly skips the sound, the check and the callback.
 */
#include "Classes/Extern/Tabs.h"

#include "Classes/Base/GameLayer.h"
#include "Classes/Base/ScreenTools.h"

namespace Halvorn {

void Tabs::add(const engine::Ref<engine::Button>& button, MakeContent makeContent,
               const engine::Ref<engine::Node>& holder) {
  // Tabs are only ever appended, so this index stays valid for the button's handler.
  const int index = static_cast<int>(tabs_.size());
  button->onClick([this, index](engine::Node*) { tap(index); });
  tabs_.push_back({.button = button, .makeContent = std::move(makeContent), .holder = holder, .content = nullptr});
}

void Tabs::tap(int index) {
  playClickSound();
  if (mayChoose_ && !mayChoose_(index)) return;
  choose(index);
  if (onChosen_) onChosen_(index);
}

void Tabs::choose(int index) {
  if (!hasTab(index)) return;
  chosenIndex_ = index;

  Tab& chosenTab = tabs_[static_cast<size_t>(index)];
  // If makeContent returned null, the content stays null, and the next choice of this tab calls
  // makeContent again.
  if (!chosenTab.content && chosenTab.makeContent) createContent(chosenTab);

  for (const Tab& tab : tabs_) {
    const bool isChosen = &tab == &chosenTab;
    tab.button->setEnabled(!isChosen);
    setShown(tab.content, isChosen);
  }
}

void Tabs::createContent(Tab& tab) {
  constexpr int kBelowButtons = -1;
  tab.content = tab.makeContent();
  if (!tab.content) return;

  if (tab.holder) {
    tab.holder->addChild(tab.content, 0);
  } else if (tab.button->parent()) {
    tab.button->parent()->addChild(tab.content, kBelowButtons);
  }

  // A screen updates its contents when it opens. If the screen is open already, this function must update the content.
  const bool isScreenOpen = tab.content->isRunning();
  // A content runs only once it is part of a running scene, so this check must follow addChild.
  if (isScreenOpen) callScreens(tab.content, &CGameLayer::updateLayer);
}

engine::Node* Tabs::content(int index) const {
  return hasTab(index) ? tabs_[static_cast<size_t>(index)].content.get() : nullptr;
}

}  // namespace Halvorn
