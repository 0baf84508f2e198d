#pragma once

#include <string>

#include "Classes/Base/Tips.h"
#include "Classes/Core/Strings.h"
#include "Classes/GameLogic/Report.h"
#include "engine/Label.h"
#include "engine/Node.h"
#include "engine/Touch.h"

// What nearly every screen does, with a short name. Nodes may be missing (a layout need not have them all): then
// nothing happens.
namespace Halvorn {

// The click sound.
void playClickSound();

// Whether a request waits for its reply; most buttons then do nothing.
bool isWaitingForReply();

// The next tap there would buy the same once more, or lose or change something that the player has not seen yet: the
// rest of a series of quick taps does nothing. Said behind a request, it counts once more when touches pass again.
void ignoreRepeatedTaps();

// A floating tip from the string table, with values put in.
template <class... Values>
void showTip(uint32_t textId, const Values&... values) {
  ShowSystemTips(gameText(textId, values...));
}

void setText(const engine::Ref<engine::Label>& label, const std::string& text);
// Text `textId` of the string table, with values put in.
template <class... Values>
void setText(const engine::Ref<engine::Label>& label, uint32_t textId, const Values&... values) {
  setText(label, gameText(textId, values...));
}
void setShown(const engine::Ref<engine::Node>& node, bool shown);

// On paper: green when there is enough, red when something is missing.
void setGreenOrRed(const engine::Ref<engine::Label>& label, bool enough);
// "3/5", in these colours.
void showOwnedAndNeeded(const engine::Ref<engine::Label>& label, int64_t owned, int64_t needed);

// Shows a text that may be too long for its place smaller.
void fitWidth(const engine::Ref<engine::Label>& label, float width);

// "1天2小时3分": days, hours and minutes as far as there are any, and seconds when there is nothing else.
std::string formatDuration(int64_t seconds);

// Whether the touch is in the node's box. Hidden nodes count too.
bool isInsideTouch(const engine::Touch& touch, const engine::Ref<engine::Node>& node);

}  // namespace Halvorn

namespace Halvorn::Game {

// An outline of at least 2.
void textAddStroke(const engine::Ref<engine::Label>& label, engine::Color color, float width);

// The badge of one to three stars on the icon of a piece of equipment.
void setTheEquipStarNum(int stars, const engine::Ref<engine::Node>& icon);

}  // namespace Halvorn::Game
