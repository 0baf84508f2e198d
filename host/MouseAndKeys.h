#pragma once

#include "engine/Geometry.h"

// Input that only a desktop has. As with touches, nodes below a popup don't react.

// Scrolls the topmost list at this point of the design space. Positive notches scroll up, or to the left in a
// horizontal list.
void turnWheel(engine::Point point, int notches);

// Taps the topmost button that closes something. If there is none, has the effect of the phone's back key.
void pressEscape();

// Opens the input field after the open one. After the last field follows the first.
void pressTab();
