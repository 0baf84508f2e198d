#pragma once

#include "engine/Geometry.h"

// What a hand does at a desk, and no finger on a phone. A popup keeps all of it from what lies below.

void turnWheel(engine::Point at, int notches);  // scrolls the list there; up is above 0
void pressEscape();  // taps the topmost button that closes something; without one it is the phone's back key
void pressTab();     // goes on to the next input
