#include "host/Options.h"

#include <cstdio>
#include <cstdlib>

namespace {

constexpr const char* kHelp =
    "usage: halvorn [OPTION...]\n"
    "Plays the game. It needs a game server: script/run starts both.\n"
    "\n"
    "  --content DIR      folder with the game's files (default: content)\n"
    "  --data DIR         folder for the files that the game writes (default: the user's data folder)\n"
    "  --size WxH         size of the window in pixels (default: as large as the display allows)\n"
    "  --speed N          run the game N times as fast as real time (default: 1; a tour without a\n"
    "                     window runs as fast as possible)\n"
    "  --account N:P      log in at once, with the account name N and the password P. Other users of\n"
    "                     this machine can see P in the list of processes. To hide the password, pass\n"
    "                     only N, and set the environment variable HALVORN_PASSWORD.\n"
    "  --tour FILE        play the steps in FILE, which host/Tour.h explains, and exit. The exit status\n"
    "                     is 0 if all steps have succeeded.\n"
    "  --headless         draw in memory instead of a window. A tour does so by itself if there is no\n"
    "                     display.\n"
    "  --layout FILE      show a layout file instead of the game\n"
    "  --verbose          write more details to game.log, which is in the folder of --data\n"
    "  --help             print this help and exit\n";

// Returns the field for an option whose value is any text, or null for other options.
std::string* findTextField(const std::string& option, Options& options) {
  if (option == "--content") return &options.contentFolder;
  if (option == "--data") return &options.dataFolder;
  if (option == "--account") return &options.account;
  if (option == "--tour") return &options.tourFile;
  if (option == "--layout") return &options.layoutFile;
  return nullptr;
}

// Reads a speed such as "2.5". Returns whether it is valid.
bool readSpeed(const std::string& value, Options& options) {
  const float speed = std::strtof(value.c_str(), nullptr);
  options.speed = speed;
  return speed > 0;
}

// Reads a size such as "480x800". Returns whether it is valid.
bool readSize(const std::string& value, Options& options) {
  const int numbersRead = std::sscanf(value.c_str(), "%dx%d", &options.width, &options.height);
  return numbersRead == 2 && options.width > 0 && options.height > 0;
}

// Stores the value of an option. Returns an error message, or "" if the option is valid.
std::string storeValue(const std::string& option, const std::string& value, Options& options) {
  std::string* const textField = findTextField(option, options);
  const bool isSpeed = option == "--speed";
  const bool isSize = option == "--size";
  const bool isKnown = textField || isSpeed || isSize;
  if (!isKnown) return "unknown option " + option;
  if (value.empty()) return option + " needs a value";

  bool isValid = true;
  if (textField) *textField = value;
  if (isSpeed) isValid = readSpeed(value, options);
  if (isSize) isValid = readSize(value, options);
  return isValid ? "" : "\"" + value + "\" is not a valid value for " + option;
}

}  // namespace

std::optional<Options> readOptions(int count, char** arguments) {
  Options options;
  for (int i = 1; i < count; ++i) {
    const std::string option = arguments[i];
    if (option == "--help") {
      std::fputs(kHelp, stdout);
      options.isHelp = true;
      return options;
    }
    if (option == "--headless") {
      options.isHeadless = true;
      continue;
    }
    if (option == "--verbose") {
      options.isVerbose = true;
      continue;
    }

    // All other options have a value.
    ++i;
    const std::string value = i < count ? arguments[i] : "";
    const std::string error = storeValue(option, value, options);
    if (!error.empty()) {
      std::fprintf(stderr, "halvorn: %s\n\n%s", error.c_str(), kHelp);
      return std::nullopt;
    }
  }
  return options;
}
