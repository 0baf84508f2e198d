#pragma once

#include <cstdint>
#include <string>

namespace engine {

// Two-letter code of the device language, from the user's locale; "zh" is Chinese.
std::string deviceLanguage();
void setDeviceLanguage(const std::string& code);  // for tests; "" returns to the real one

// Seconds of a clock that only runs forward, in a sleeping phone too, and that nobody sets. Tests can fix it.
double steadyClock();
void setClock(double seconds);  // it stands at this value until releaseClock
void releaseClock();

// Random numbers for what the player sees; the server draws all others.
int randomInt(int smallest, int largest);  // both ends included
size_t randomIndex(size_t count);          // of a list that isn't empty
float randomFloat();                       // 0 up to, but not including, 1

}  // namespace engine
