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

// Id of the touches that this file simulates. Neither the mouse nor a tour uses it.
constexpr int kTouchId = 99;

// Returns the nodes of a class that a finger could reach: they are seen, and no popup lies above them. The topmost node
// is the last.
template <class Kind>
std::vector<Kind*> reachableNodes() {
  std::vector<Kind*> nodes;
  engine::forEachSeen([&](engine::Node& node) {
    const auto* screen = dynamic_cast<Halvorn::CGameLayer*>(&node);
    const bool isPopup = (screen && screen->isPopup()) || node.name() == kQuitQuestionNode;
    if (isPopup) nodes.clear();  // they lie below
    if (auto* wanted = dynamic_cast<Kind*>(&node)) nodes.push_back(wanted);
  });
  return nodes;
}

// Whether the button closes something, judging by its name in the layout, or by that of its handler.
bool isClosingButton(const engine::Button* button) {
  constexpr auto kNameParts = std::to_array({"Close", "Return", "Back", "BtnOk", "quitNo"});
  const std::string& name = button->name().empty() ? button->handlerName() : button->name();
  return std::ranges::any_of(kNameParts, [&](const char* part) { return name.find(part) != name.npos; });
}

}  // namespace

void turnWheel(engine::Point point, int notches) {
  // Points for each notch.
  constexpr float kVerticalDistance = 60;
  constexpr float kHorizontalDistance = 80;  // enough to turn a page
  if (Halvorn::isWaitingForReply()) return;

  const auto touch = engine::make<engine::Touch>(kTouchId, point);
  const auto lists = reachableNodes<engine::ScrollView>();
  for (engine::ScrollView* list : std::views::reverse(lists)) {
    const bool isHorizontal = list->direction() == engine::Direction::Horizontal;
    const engine::Point range = list->maxOffset() - list->minOffset();
    const bool canScroll = (isHorizontal ? range.x : range.y) > 0;
    const bool receivesTouches = director().touches().has(list);
    if (!canScroll || !receivesTouches || !isTouched(*list, *touch)) continue;

    const auto factor = static_cast<float>(notches);
    const engine::Point distance =
        isHorizontal ? engine::Point{kHorizontalDistance * factor, 0} : engine::Point{0, -kVerticalDistance * factor};
    list->nudge(point, distance);
    return;
  }
}

void pressEscape() {
  const auto buttons = reachableNodes<engine::Button>();
  const auto found = std::ranges::find_if(std::views::reverse(buttons), isClosingButton);
  if (found == buttons.rend()) {
    director().keys().back();
    return;
  }

  const engine::Ref<engine::Button> button(*found);  // the tap may remove it from its screen
  const engine::Point middle = middleOf(*button);
  engine::TouchDispatcher& touches = director().touches();
  touches.began(kTouchId, middle);

  // If another node lies above the button, that node has received the touch. It must not be tapped.
  const bool hasReachedButton = button->state() == engine::Button::State::Pressed;
  if (hasReachedButton) {
    touches.ended(kTouchId, middle);
  } else {
    touches.cancelled(kTouchId);
  }
}

void pressTab() {
  const auto fields = reachableNodes<engine::EditBox>();
  if (fields.empty()) return;

  const auto open = std::ranges::find_if(fields, &engine::EditBox::isAttached);
  const bool hasNext = open != fields.end() && open + 1 != fields.end();
  engine::EditBox* next = hasNext ? *(open + 1) : fields.front();
  next->attach();
}
