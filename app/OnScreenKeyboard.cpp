#include "app/OnScreenKeyboard.h"

#include <algorithm>

#include "Classes/Base/RootScene.h"
#include "engine/Director.h"
#include "engine/TextInput.h"
#include "sdk/Platform.h"

namespace Halvorn {
namespace {

constexpr const char* kMoveBackTimer = "move back after typing";

// Moves the game up, until the input box is above the keyboard. The keyboard covers `coveredPercent` of the screen's
// height.
void moveInputAboveKeyboard(Game::CRootScene& root, const engine::Node& input, int coveredPercent) {
  constexpr float kMargin = 10;
  // The game may already have been moved up, for another input box. Subtract this movement from the position.
  const float inputBottom = input.toWorldSpace({}).y - root.y();

  const float gameHeight = engine::director().view().designSize().height;
  const float keyboardTop = gameHeight * static_cast<float>(coveredPercent) / 100;
  root.setY(std::max(0.0f, keyboardTop + kMargin - inputBottom));
}

// Moves the game back to its normal position, as soon as no finger touches the screen. The player may have ended the
// typing by a tap on a button, and this button must stay under the finger.
void moveBackAfterTouch(Game::CRootScene& root) {
  root.schedule(kMoveBackTimer, [&root](float) {
    if (engine::director().touches().hasActiveFinger()) return;
    root.unschedule(kMoveBackTimer);
    root.setY(0);
  });
}

void hideKeyboard() {
  Platform::call("closeKeyboard");
  Game::CRootScene* root = Game::g_RootScene;
  if (root && root->y() != 0) moveBackAfterTouch(*root);
}

}  // namespace

void showOnScreenKeyboard(const std::string& kind) {
  if (kind.empty()) {
    hideKeyboard();
    return;
  }

  Game::CRootScene* root = Game::g_RootScene;
  if (root) root->unschedule(kMoveBackTimer);  // the game may stay up for this input box
  const int coveredPercent = std::clamp(Platform::call<int32_t>("openKeyboard", kind), 0, 100);
  const auto* input = dynamic_cast<engine::Node*>(engine::keyboard::receiver());
  if (root && input && coveredPercent > 0) moveInputAboveKeyboard(*root, *input, coveredPercent);
}

}  // namespace Halvorn
