#pragma once

#include "engine/Geometry.h"

// Effects of the mouse wheel and of keys that phones don't have. Like a touch, they don't reach nodes below a popup.

// Scrolls the topmost list at this point of the design space. A positive number of notches scrolls up, or to the left
// in a horizontal list. Has no effect while the player waits for a reply.
void turnWheel(engine::Point point, int notches);

// Taps the topmost button that closes something. If the topmost popup has no button at all, taps its middle. Otherwise
// has the effect of the phone's back key.
void pressEscape();

// Opens the next input field. If the last field is open, or none, opens the first one.
void pressTab();
