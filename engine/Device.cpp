#include "engine/Device.h"

#include <cstdlib>
#include <ctime>
#include <optional>
#include <random>

namespace engine {
namespace {
std::string language;
std::optional<double> fixedClock;
std::mt19937 generator{std::random_device{}()};
}  // namespace

std::string deviceLanguage() {
  if (!language.empty()) return language;
  for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
    if (const char* value = std::getenv(name); value && *value) return std::string(value).substr(0, 2);
  }
  return "en";
}
void setDeviceLanguage(const std::string& code) { language = code; }

double steadyClock() {
  if (fixedClock) return *fixedClock;
  timespec time{};
  clock_gettime(CLOCK_BOOTTIME, &time);
  return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}
void setClock(double seconds) { fixedClock = seconds; }
void releaseClock() { fixedClock.reset(); }

int randomInt(int smallest, int largest) { return std::uniform_int_distribution(smallest, largest)(generator); }
size_t randomIndex(size_t count) { return std::uniform_int_distribution<size_t>(0, count - 1)(generator); }
float randomFloat() { return static_cast<float>(generator() >> 8) / (1 << 24); }

}  // namespace engine
