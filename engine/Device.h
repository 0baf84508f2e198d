#pragma once

#include <cstdint>
#include <string>

namespace engine {

// Two-letter code of the device language, from the user's locale; "zh" is Chinese.
std::string deviceLanguage();
void setDeviceLanguage(const std::string& code);  // for tests; "" returns to the real one

// Wall clock in seconds since 1970, and a clock that only runs forward, in a sleeping phone too. Tests can fix both.
double wallClock();
double steadyClock();
void setClock(double seconds);  // both clocks stand at this value until releaseClock
void releaseClock();

// Random numbers for what the player sees; the server draws all others.
int randomInt(int smallest, int largest);  // both ends included
float randomFloat();                       // 0 up to, but not including, 1

}  // namespace engine
