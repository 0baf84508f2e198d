#include "host/MouseAndKeys.h"

#include <algorithm>
#include <array>
#include <ranges>
#include <string>
#include <vector>

#include "Classes/Base/GameLayer.h"
#include "Classes/Base/ScreenTools.h"
#include "engine/Director.h"
#include "engine/ScrollView.h"
#include "engine/Seen.h"
#include "engine/TextInput.h"
#include "host/QuitQuestion.h"

using engine::director;

namespace {

constexpr int kFinger = 99;  // no touch of the mouse

// What a finger could reach of a kind, the topmost last.
template <class Kind>
std::vector<Kind*> reachable() {
  std::vector<Kind*> nodes;
  engine::forEachSeen([&](engine::Node& node) {
    const auto* screen = dynamic_cast<Halvorn::CGameLayer*>(&node);
    if ((screen && screen->isPopup()) || node.name() == kQuitQuestion) nodes.clear();
    if (auto* wanted = dynamic_cast<Kind*>(&node)) nodes.push_back(wanted);
  });
  return nodes;
}

bool closes(const engine::Button* button) {
  const std::string& name = button->name().empty() ? button->handlerName() : button->name();
  return std::ranges::any_of(std::to_array({"Close", "Return", "Back", "BtnOk", "quitNo"}),
                             [&](const char* word) { return name.find(word) != name.npos; });
}

}  // namespace

void turnWheel(engine::Point at, int notches) {
  constexpr float kNotch = 60;   // points
  constexpr float kAcross = 80;  // past the middle of a cell, so that the next one comes
  if (Halvorn::isWaitingForReply()) return;
  const auto place = engine::make<engine::Touch>(kFinger, at);
  const auto lists = reachable<engine::ScrollView>();
  for (engine::ScrollView* list : std::views::reverse(lists)) {
    const bool isAcross = list->direction() == engine::Direction::Horizontal;
    const engine::Point room = list->maxOffset() - list->minOffset();
    if ((isAcross ? room.x : room.y) <= 0 || !director().touches().has(list) || !isTouched(*list, *place)) continue;
    const auto turned = static_cast<float>(notches);
    return list->simulateDrag(at, isAcross ? engine::Point{kAcross * turned, 0} : engine::Point{0, -kNotch * turned});
  }
}

void pressEscape() {
  const auto buttons = reachable<engine::Button>();
  const auto found = std::ranges::find_if(std::views::reverse(buttons), closes);
  if (found == buttons.rend()) return director().keys().back();
  const engine::Ref<engine::Button> button(*found);
  const engine::Point middle = middleOf(*button);
  engine::TouchDispatcher& touches = director().touches();
  touches.began(kFinger, middle);
  // Something else may lie over it.
  button->state() == engine::Button::State::Pressed ? touches.ended(kFinger, middle) : touches.cancelled(kFinger);
}

void pressTab() {
  const auto inputs = reachable<engine::EditBox>();
  if (inputs.empty()) return;
  const auto open = std::ranges::find_if(inputs, &engine::EditBox::isAttached);
  (open == inputs.end() || open + 1 == inputs.end() ? inputs.front() : *(open + 1))->attach();
}
