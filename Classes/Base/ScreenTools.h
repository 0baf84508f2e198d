#pragma once

#include <string>

#include "Classes/Base/Tips.h"
#include "Classes/Core/Strings.h"
#include "Classes/GameLogic/Report.h"  // for the many screens that call report()
#include "engine/Label.h"
#include "engine/Node.h"
#include "engine/Touch.h"

// Helpers that nearly every screen uses. If a node is null, they do nothing.
namespace Halvorn {

// --- Taps ---

void playClickSound();

// Returns whether the player waits for a reply, or got it only a moment ago. The handlers of most buttons do nothing
// then. The wait overlay isn't enough to prevent a second request, because it doesn't block touches that began before
// the first one.
bool isWaitingForReply();

// Ignores further quick taps at the place of the last tap. Call this after a tap if the next one would buy the same
// thing again, or would lose or change something that the player hasn't seen yet.
//
// If the tap has sent a request, call this after the request. Quick taps are then also ignored when the wait for the
// reply ends.
void ignoreRepeatedTaps();

// Returns whether the touch is inside the node's bounding box. The node may be hidden.
bool isInsideTouch(const engine::Touch& touch, const engine::Ref<engine::Node>& node);

// --- Texts ---

// Shows a floating tip with a text of the string table. The values replace the placeholders in the text.
template <class... Values>
void showTip(uint32_t textId, const Values&... values) {
  ShowSystemTips(gameText(textId, values...));
}

void setText(const engine::Ref<engine::Label>& label, const std::string& text);
// Sets a text of the string table. The values replace the placeholders in the text.
template <class... Values>
void setText(const engine::Ref<engine::Label>& label, uint32_t textId, const Values&... values) {
  setText(label, gameText(textId, values...));
}

// Scales the label down to `width` if its text is wider.
void shrinkToWidth(const engine::Ref<engine::Label>& label, float width);

// Colours the text green if the player has enough of something, and red if not. The two colours are made for paper
// backgrounds.
void setGreenOrRed(const engine::Ref<engine::Label>& label, bool isEnough);
// Shows the two numbers in the form "3/5", in green or red.
void showOwnedAndNeeded(const engine::Ref<engine::Label>& label, int64_t owned, int64_t needed);

// Returns a duration in days, hours and minutes, such as "1天2小时3分", without those that are 0. A duration of less
// than a minute is in seconds.
std::string formatDuration(int64_t seconds);

// --- Nodes ---

// Calls setVisible.
void setShown(const engine::Ref<engine::Node>& node, bool isShown);

}  // namespace Halvorn

namespace Halvorn::Game {

// Sets the outline of the text. A width below 2 points counts as 2.
void textAddStroke(const engine::Ref<engine::Label>& label, engine::Color color, float width);

// Puts a badge with one to three stars on the icon of a piece of equipment. If `stars` is 0, the icon doesn't change.
void setTheEquipStarNum(int stars, const engine::Ref<engine::Node>& icon);

}  // namespace Halvorn::Game
