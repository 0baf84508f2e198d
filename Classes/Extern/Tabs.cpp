#include "Classes/Extern/Tabs.h"

#include "Classes/Base/GameLayer.h"
#include "Classes/Base/ScreenTools.h"

namespace Halvorn {

void Tabs::add(const engine::Ref<engine::Button>& button, Make make, const engine::Ref<engine::Node>& holder) {
  const int index = static_cast<int>(tabs_.size());
  button->onClick([this, index](engine::Node*) { tap(index); });
  tabs_.push_back({.button = button, .make = std::move(make), .holder = holder, .content = nullptr});
}

void Tabs::tap(int index) {
  playClickSound();
  if (allowed_ && !allowed_(index)) return;
  choose(index);
  if (told_) told_(index);
}

void Tabs::choose(int index) {
  if (index < 0 || index >= static_cast<int>(tabs_.size())) return;
  chosen_ = index;
  Tab& chosen = tabs_[static_cast<size_t>(index)];
  if (!chosen.content && chosen.make) {
    chosen.content = chosen.make();
    engine::Node* holder = chosen.holder ? chosen.holder.get() : chosen.button->parent();
    if (chosen.content && holder) holder->addChild(chosen.content, chosen.holder ? 0 : -1);
    if (chosen.content && chosen.content->isRunning()) callScreens(chosen.content, &CGameLayer::updateLayer);
  }
  for (const Tab& tab : tabs_) {
    const bool shown = &tab == &chosen;
    tab.button->setEnabled(!shown);
    setShown(tab.content, shown);
  }
}

engine::Node* Tabs::content(int index) const {
  return index >= 0 && index < static_cast<int>(tabs_.size()) ? tabs_[static_cast<size_t>(index)].content.get()
                                                              : nullptr;
}

}  // namespace Halvorn
