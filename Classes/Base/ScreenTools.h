#pragma once

#include <string>

#include "Classes/Base/Tips.h"
#include "Classes/Core/Strings.h"
#include "Classes/GameLogic/Report.h"
#include "engine/Label.h"
#include "engine/Node.h"
#include "engine/Touch.h"

// Helpers that nearly every screen uses. All of them do nothing if the node is null, because layouts may lack nodes.
namespace Halvorn {

// --- Taps ---

void playClickSound();

// Returns whether touches are still blocked because a request waits for its reply. Most buttons do nothing meanwhile.
bool isWaitingForReply();

// Ignores the rest of the present series of quick taps. Needed where the next tap at the same place would buy the same
// once more, or would lose or change something that the player hasn't seen yet. After a call right behind a request,
// the same happens once more when the wait for the reply ends.
void ignoreRepeatedTaps();

// Returns whether the touch is inside the node's bounding box, even if the node is hidden.
bool isInsideTouch(const engine::Touch& touch, const engine::Ref<engine::Node>& node);

// --- Texts ---

// Shows a floating tip with text `textId` of the string table. The values replace the text's placeholders.
template <class... Values>
void showTip(uint32_t textId, const Values&... values) {
  ShowSystemTips(gameText(textId, values...));
}

void setText(const engine::Ref<engine::Label>& label, const std::string& text);
// Sets text `textId` of the string table. The values replace the text's placeholders.
template <class... Values>
void setText(const engine::Ref<engine::Label>& label, uint32_t textId, const Values&... values) {
  setText(label, gameText(textId, values...));
}

// Scales a text down to `width` if it is wider.
void fitWidth(const engine::Ref<engine::Label>& label, float width);

// Colours a text on a paper background: green if there is enough of something, red if some is missing.
void setGreenOrRed(const engine::Ref<engine::Label>& label, bool isEnough);
// Shows "3/5", in green if the player owns enough and in red if not.
void showOwnedAndNeeded(const engine::Ref<engine::Label>& label, int64_t owned, int64_t needed);

// Returns a duration in days, hours and minutes, such as "1天2小时3分". Units with the value 0 are left out. A duration
// of less than a minute is given in seconds.
std::string formatDuration(int64_t seconds);

// --- Nodes ---

void setShown(const engine::Ref<engine::Node>& node, bool isShown);

}  // namespace Halvorn

namespace Halvorn::Game {

// Sets the outline of a text. It is at least 2 points wide, whatever `width` says.
void textAddStroke(const engine::Ref<engine::Label>& label, engine::Color color, float width);

// Puts the badge with one to three stars on the icon of a piece of equipment. Without stars, the icon stays as it is.
void setTheEquipStarNum(int stars, const engine::Ref<engine::Node>& icon);

}  // namespace Halvorn::Game
