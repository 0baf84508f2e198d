/*
 * Supplies the device's language, a clock in seconds and random numbers. The language and the
 * clock each have a replacement value in this file: while one is set, its function returns it
 * without asking the system. The random functions share one generator, seeded once.
 */
#include "engine/Device.h"

#include <cstdlib>
#include <ctime>
#include <optional>
#include <random>

namespace engine {
namespace {
std::string languageForTests;
std::optional<double> clockForTests;
std::mt19937 generator{std::random_device{}()};
}  // namespace

std::string deviceLanguage() {
  if (!languageForTests.empty()) return languageForTests;

  // The first variable that is set and not empty decides. For example, "de_DE.UTF-8" gives "de".
  for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
    const char* locale = std::getenv(name);
    if (locale && *locale) return std::string(locale).substr(0, 2);
  }
  return "en";
}

void setDeviceLanguage(const std::string& code) { languageForTests = code; }

double steadyClock() {
  if (clockForTests) return *clockForTests;

  timespec time{};
  clock_gettime(CLOCK_BOOTTIME, &time);
  return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

void setClock(double seconds) { clockForTests = seconds; }
void releaseClock() { clockForTests.reset(); }

int randomInt(int smallest, int largest) { return std::uniform_int_distribution(smallest, largest)(generator); }
// `count` must be at least 1, because 0 - 1 wraps around to the largest size_t.
size_t randomIndex(size_t count) { return std::uniform_int_distribution<size_t>(0, count - 1)(generator); }

float randomFloat() {
  // Uses only as many random bits as a float can represent exactly. With more, the result could be rounded up to 1.
  constexpr int kFloatBits = 24;
  // The shift by 8 leaves 0 to 16777215, and the divisor is 16777216.
  return static_cast<float>(generator() >> (32 - kFloatBits)) / (1 << kFloatBits);
}

}  // namespace engine
