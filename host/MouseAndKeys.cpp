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

// Id of the touches that this file simulates. It differs from the ids in Desktop.cpp (mouse) and Tour.cpp.
constexpr int kTouchId = 99;

bool isPopup(const engine::Node& node) {
  const auto* screen = dynamic_cast<const Halvorn::CGameLayer*>(&node);
  return (screen && screen->isPopup()) || node.name() == kQuitQuestionNode;
}

// Returns the topmost visible popup, or null.
const engine::Node* findTopmostPopup() {
  const engine::Node* topmost = nullptr;
  engine::forEachSeen([&](const engine::Node& node) {
    if (isPopup(node)) topmost = &node;
  });
  return topmost;
}

// Returns all visible nodes of a class, except those below a popup. The topmost node is the last.
template <class NodeClass>
std::vector<NodeClass*> reachableNodes() {
  std::vector<NodeClass*> nodes;
  engine::forEachSeen([&](engine::Node& node) {
    if (isPopup(node)) nodes.clear();  // the nodes so far are below it
    if (auto* wantedNode = dynamic_cast<NodeClass*>(&node)) nodes.push_back(wantedNode);
  });
  return nodes;
}

// Whether a tap on the button closes something. Buttons have no such property, so their names decide: the name in the
// layout or, without one, the name of the click handler.
bool isClosingButton(const engine::Button* button) {
  constexpr auto kNameParts = std::to_array({"Close", "Return", "Back", "BtnOk", "quitNo"});
  const std::string& name = button->name().empty() ? button->handlerName() : button->name();
  return std::ranges::any_of(kNameParts, [&](const char* part) { return name.find(part) != name.npos; });
}

bool canScroll(const engine::ScrollView& list) {
  const bool isHorizontal = list.direction() == engine::Direction::Horizontal;
  const engine::Point range = list.maxOffset() - list.minOffset();
  const float length = isHorizontal ? range.x : range.y;
  return length > 0 && director().touches().has(&list);
}

// Taps the middle of a button, unless another node covers it there.
void tapButton(engine::Button* reachableButton) {
  const engine::Ref<engine::Button> button(reachableButton);  // keeps the button alive: its handler may remove it
  const engine::Point middle = middleOf(*button);
  engine::TouchDispatcher& touches = director().touches();
  touches.began(kTouchId, middle);

  // Without this check, a node that covers the button would be tapped instead.
  const bool hasReachedButton = button->state() == engine::Button::State::Pressed;
  if (hasReachedButton) {
    touches.ended(kTouchId, middle);
  } else {
    touches.cancelled(kTouchId);
  }
}

}  // namespace

void turnWheel(engine::Point point, int notches) {
  // Points by which a notch scrolls.
  constexpr float kVerticalDistance = 60;
  constexpr float kHorizontalDistance = 80;  // more than half a cell, so that the list goes on to the next one
  if (Halvorn::isWaitingForReply()) return;

  const auto touch = engine::make<engine::Touch>(kTouchId, point);
  const auto lists = reachableNodes<engine::ScrollView>();
  for (engine::ScrollView* list : std::views::reverse(lists)) {
    if (!canScroll(*list) || !isTouched(*list, *touch)) continue;

    // Like a finger, the wheel drags the content: to the right or down for a positive number of notches.
    const bool isHorizontal = list->direction() == engine::Direction::Horizontal;
    const engine::Point distancePerNotch =
        isHorizontal ? engine::Point{kHorizontalDistance, 0} : engine::Point{0, -kVerticalDistance};
    list->simulateDrag(point, distancePerNotch * static_cast<float>(notches));
    return;
  }
}

void pressEscape() {
  const auto buttons = reachableNodes<engine::Button>();

  // A popup without any button closes by a tap anywhere.
  const engine::Node* popup = findTopmostPopup();
  if (popup && buttons.empty()) {
    const engine::Point middle = middleOf(*popup);
    director().touches().began(kTouchId, middle);
    director().touches().ended(kTouchId, middle);
    return;
  }

  const auto topmostFirst = std::views::reverse(buttons);
  const auto closingButton = std::ranges::find_if(topmostFirst, isClosingButton);
  if (closingButton == topmostFirst.end()) {
    director().keys().back();
  } else {
    tapButton(*closingButton);
  }
}

void pressTab() {
  const auto fields = reachableNodes<engine::EditBox>();
  if (fields.empty()) return;

  const auto openField = std::ranges::find_if(fields, &engine::EditBox::isAttached);
  const bool hasNext = openField != fields.end() && openField + 1 != fields.end();
  engine::EditBox* nextField = hasNext ? *(openField + 1) : fields.front();
  nextField->attach();
}
