#pragma once

#include <cstdint>
#include <string>

namespace engine {

// Returns the two-letter code of the device's language, such as "zh" for Chinese.
std::string deviceLanguage();
// Replaces the device's language, for tests. An empty code restores it.
void setDeviceLanguage(const std::string& code);

// Returns the seconds of a clock that never jumps. Nobody can change it, unlike the time of day, and it also advances
// while the phone sleeps.
double steadyClock();
// Stops the clock at this value until releaseClock() is called, for tests.
void setClock(double seconds);
void releaseClock();

// Random numbers for what the player sees, and for the encryption of messages. The server makes the random decisions of
// the game.
int randomInt(int smallest, int largest);  // both limits are possible results
size_t randomIndex(size_t count);          // from 0 to count - 1
float randomFloat();                       // from 0, always below 1

}  // namespace engine
