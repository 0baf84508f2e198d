#include "host/Options.h"

#include <cstdio>
#include <cstdlib>

namespace {

constexpr const char* kHelp =
    "usage: halvorn [OPTION...]\n"
    "Starts the game. The game needs a game server: script/run starts both programs.\n"
    "\n"
    "  --content DIR      folder with the game's files (default: content)\n"
    "  --data DIR         folder for the files that the game writes (default: the user's data folder)\n"
    "  --size WxH         size of the window in pixels (default: as large as the display allows)\n"
    "  --speed N          run the game N times as fast as real time (default: 1, but as fast as possible\n"
    "                     for a tour without a window)\n"
    "  --account N:P      log in automatically, with the account name N and the password P. Other users\n"
    "                     of this machine can see P in the list of processes. To hide the password, pass\n"
    "                     only N, and put the password into the environment variable HALVORN_PASSWORD.\n"
    "  --tour FILE        play the tour in FILE, and exit with status 0 if all its steps have succeeded.\n"
    "                     host/Tour.h lists the steps that a tour can have.\n"
    "  --headless         draw in memory instead of a window. A tour does this even without the option if\n"
    "                     there is no display.\n"
    "  --layout FILE      show a layout file instead of the game\n"
    "  --verbose          write more details to game.log, which is in the folder of --data\n"
    "  --help             print this help and exit\n";

// Returns the field for an option that accepts any text, or null for all other options.
std::string* findTextField(const std::string& option, Options& options) {
  if (option == "--content") return &options.contentFolder;
  if (option == "--data") return &options.dataFolder;
  if (option == "--account") return &options.account;
  if (option == "--tour") return &options.tourFile;
  if (option == "--layout") return &options.layoutFile;
  return nullptr;
}

// Reads a speed such as "2.5". Returns false if it is invalid.
bool readSpeed(const std::string& value, Options& options) {
  const float speed = std::strtof(value.c_str(), nullptr);
  options.speed = speed;
  return speed > 0;
}

// Reads a size such as "480x800". Returns false if it is invalid.
bool readSize(const std::string& value, Options& options) {
  const int numbersRead = std::sscanf(value.c_str(), "%dx%d", &options.width, &options.height);
  return numbersRead == 2 && options.width > 0 && options.height > 0;
}

// Stores the value of an option. Returns an error message, or "" if option and value are valid.
std::string storeValue(const std::string& option, const std::string& value, Options& options) {
  std::string* const textField = findTextField(option, options);
  const bool isKnown = textField || option == "--speed" || option == "--size";
  if (!isKnown) return "unknown option " + option;
  if (value.empty()) return option + " needs a value";

  if (textField) {
    *textField = value;
    return "";
  }
  const bool isValid = option == "--speed" ? readSpeed(value, options) : readSize(value, options);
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
