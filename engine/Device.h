#pragma once

#include <cstdint>
#include <string>

namespace engine {

// Returns the two-letter code of the device's language, such as "zh" for Chinese.
std::string deviceLanguage();
void setDeviceLanguage(const std::string& code);  // for tests; "" returns to the language of the device

// Returns the seconds of a clock that never jumps. Unlike the time of day, nobody can change it, and it also advances
// while the phone sleeps.
double steadyClock();
// For tests: lets steadyClock() return this value until releaseClock() is called.
void setClock(double seconds);
void releaseClock();

// Random numbers for effects and for the keys of network packets. The server makes all other random choices.
int randomInt(int smallest, int largest);  // can be `smallest` and `largest`, too
size_t randomIndex(size_t count);          // for a list of `count` entries, which must not be empty
float randomFloat();                       // from 0 to less than 1

}  // namespace engine
