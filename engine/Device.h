#pragma once

#include <cstdint>
#include <string>

namespace engine {

// Returns the two-letter code of the device's language, such as "zh" for Chinese.
std::string deviceLanguage();
// Replaces the result of deviceLanguage(), for tests. An empty code restores the device's own language.
void setDeviceLanguage(const std::string& code);

// Returns the seconds of a monotonic clock, which also advances while the phone sleeps.
double steadyClock();
// Stops steadyClock() at this value until releaseClock() is called, for tests.
void setClock(double seconds);
void releaseClock();

// Random numbers for what the player sees, and for the encryption of messages. The server makes the random decisions of
// the game.
int randomInt(int smallest, int largest);  // both limits are possible results
size_t randomIndex(size_t count);          // from 0 to count - 1
float randomFloat();                       // from 0, always below 1

}  // namespace engine
