#pragma once

#include <string>

#include "Classes/Base/Tips.h"
#include "Classes/Core/Strings.h"
#include "engine/Label.h"
#include "engine/Node.h"

// What nearly every screen does, with a short name. Nodes may be missing (a layout need not have them all): then
// nothing happens.
namespace Halvorn {

// The click sound.
void click();

// Whether a request waits for its reply; most buttons then do nothing.
bool busy();

// A floating tip from the string table, with values put in.
template <class... Values>
void tip(uint32_t textId, const Values&... values) {
  ShowSystemTips(gameText(textId, values...));
}

void setText(engine::Label* label, const std::string& text);
// Text `textId` of the string table, with values put in.
template <class... Values>
void setText(engine::Label* label, uint32_t textId, const Values&... values) {
  setText(label, gameText(textId, values...));
}
void setVisible(engine::Node* node, bool visible);

}  // namespace Halvorn

namespace Halvorn::Game {

// An outline of at least 2.
void textAddStroke(engine::Label* label, engine::Color color, float width);

}  // namespace Halvorn::Game
