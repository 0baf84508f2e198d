#include "host/Options.h"

#include <cstdio>
#include <cstdlib>
#include <string_view>

namespace {

constexpr const char* kUsage =
    "halvorn [OPTION...]\n"
    "  --headless      draw offscreen; a tour also does so when there is no display\n"
    "  --content DIR   folder of the game's files (content)\n"
    "  --data DIR      folder that the game writes to (the user's data folder)\n"
    "  --speed N       let the game's clock run N times as fast\n"
    "  --size WxH      size of the window in pixels (as the display has room)\n"
    "  --tour FILE     play the steps of a file, then end; status 0 when all of them held\n"
    "  --account N:P   log in at once, with this account's name and password; others can see\n"
    "                  them in the list of processes, unless the password stands in HALVORN_PASSWORD\n"
    "  --layout FILE   show a layout instead of the game\n"
    "  --verbose       write every detail into game.log, in the folder that the game writes to\n"
    "  --help          list these options\n";

bool take(const std::string_view name, const char* value, Options& options) {
  if (name == "--content") {
    options.content = value;
  } else if (name == "--data") {
    options.data = value;
  } else if (name == "--tour") {
    options.tour = value;
  } else if (name == "--account") {
    options.account = value;
  } else if (name == "--layout") {
    options.layout = value;
  } else if (name == "--speed") {
    options.speed = std::strtof(value, nullptr);
    return *options.speed > 0;
  } else if (name == "--size") {
    return std::sscanf(value, "%dx%d", &options.width, &options.height) == 2 && options.width > 0 && options.height > 0;
  } else {
    return false;
  }
  return true;
}

}  // namespace

std::optional<Options> readOptions(int count, char** arguments) {
  Options options;
  for (int i = 1; i < count; ++i) {
    const std::string_view name = arguments[i];
    if (name == "--help") {
      std::fputs(kUsage, stdout);
      options.help = true;
      return options;
    }
    if (name == "--headless" || name == "--verbose") {
      (name == "--headless" ? options.headless : options.verbose) = true;
      continue;
    }
    const std::string value = ++i < count ? arguments[i] : "";
    if (value.empty() || !take(name, value.c_str(), options)) {
      std::fprintf(stderr, "halvorn: what is \"%s %s\"?\n%s", arguments[i - 1], value.c_str(), kUsage);
      return std::nullopt;
    }
  }
  return options;
}
