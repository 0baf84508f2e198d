// The program `halvorn-peer`: a login server, a game server and a web server for one machine. Tests use it, and so does
// everybody who wants to play without real servers.
#include <sodium.h>
#include <unistd.h>
#include <pugixml.hpp>

#include <algorithm>
#include <charconv>
#include <csignal>
#include <ctime>
#include <iostream>
#include <random>

#include "peer/Area.h"
#include "peer/NewRole.h"
#include "peer/Session.h"
#include "peer/Update.h"
#include "peer/Web.h"

namespace {

// --- Options ---

constexpr const char* kHelp = R"(halvorn-peer: the servers of the game, on 127.0.0.1

  --port-base N      the login server has port N + 1, the game server N + 2, the web server N + 80 (7000)
  --data DIR         folder in which accounts and roles are saved (build/peer-data)
  --content DIR      folder with the game's tables and configuration (content)
  --key KEY          handshake key, in place of handshakeKey in localization/config.xml of the content
  --interval N       seconds between battles (default: each chapter has an interval of its own)
  --seed N           seed of the random numbers: with the same one, battles and rewards are the same
  --clock WHEN       puts the clock of the game forward, by a number of seconds or to a time of day such as 23:59:50.
                     Days change at midnight of this machine's time zone, or of the one in the environment variable TZ.
  --update-config S  response to the update check (default: one without updates)
  --update DIR       offers clients the files that the list DIR/res names. Its first line is a version such as
                     "Ver:2", each further one "path,revision".
  --prepare FILE     prepares a role for the account "tour" with the password "tour123". FILE is a JSON merge patch for
                     the saved role. Its field "world" is a patch for what all roles share.
  --with-parent      ends the program when the one that has started it ends
  --verbose          logs every message
)";

constexpr const char* kMisbehaveHelp =
    R"(  --misbehave LIST   shows faults on purpose, such as "bytewise,game:close=3". With "login:" or "game:", only this server
                     shows the fault. On each connection, frames are counted from 1. These are the faults:
)";

struct Options {
  int portBase = 7000;
  std::filesystem::path data = "build/peer-data";
  std::filesystem::path content = "content";
  std::string handshakeKey;                                 // if empty, the content has the key
  std::optional<int> battleInterval;                        // seconds
  uint64_t seed = std::random_device{}();                   // seed of the random numbers
  int64_t clockOffset = 0;                                  // seconds by which the game's clock is put forward
  std::filesystem::path preparedRole;                       // file with a role's JSON merge patch, or empty
  std::string updateConfiguration = "[1.0.0][][][][-1][]";  // offers no updates
  std::filesystem::path updateFolder;                       // empty if no files are offered
  bool endsWithParent = false;
  bool isVerbose = false;
  peer::Misbehaviours misbehaviours;
  std::map<std::string, std::string> areaOptions;  // values by name
};

template <typename Number>
Number toNumber(const std::string& text) {
  Number value{};
  const char* const textEnd = text.data() + text.size();
  const auto [parsedEnd, error] = std::from_chars(text.data(), textEnd, value);
  const bool isNumber = error == std::errc{} && parsedEnd == textEnd;
  if (!isNumber) throw std::invalid_argument("\"" + text + "\" is not a number that fits here");
  return value;
}

// Returns the seconds by which this machine's time zone is ahead of UTC.
int64_t secondsAheadOfUtc() {
  const std::time_t now = std::time(nullptr);
  return std::localtime(&now)->tm_gmtoff;
}

// Returns the number of seconds until a time of day such as "23:59:50". If this is less than an hour, adds a day. So
// when the clock is put forward by the result, all players have been away for at least an hour, and get a report about
// their absence.
int64_t secondsUntilTimeOfDay(const std::string& text) {
  constexpr int64_t kHour = 3600;
  constexpr int64_t kDay = 24 * kHour;

  std::tm parsed{};
  const char* const parsedEnd = strptime(text.c_str(), "%H:%M:%S", &parsed);
  const bool isTime = parsedEnd && *parsedEnd == '\0';
  if (!isTime) throw std::invalid_argument("\"" + text + "\" is no time of day such as 23:59:50");

  // Both times are in seconds since midnight.
  const int64_t wantedTime = parsed.tm_hour * kHour + parsed.tm_min * 60 + parsed.tm_sec;
  const int64_t currentTime = (std::time(nullptr) + secondsAheadOfUtc()) % kDay;
  const int64_t secondsUntil = (wantedTime - currentTime + kDay) % kDay;
  return secondsUntil < kHour ? secondsUntil + kDay : secondsUntil;
}

// Returns the seconds by which the value of `--clock` puts the game's clock forward.
int64_t toClockOffset(const std::string& text) {
  const bool isTimeOfDay = text.find(':') != text.npos;
  return isTimeOfDay ? secondsUntilTimeOfDay(text) : toNumber<int64_t>(text);
}

using SetOption = std::function<void(const std::string& value)>;

// Returns the options that have a value, by name. Each function stores the value in `options`.
std::map<std::string, SetOption> optionsWithValue(Options& options) {
  std::map<std::string, SetOption> result{
      {"--port-base", [&](const std::string& value) { options.portBase = toNumber<uint16_t>(value); }},
      {"--data", [&](const std::string& value) { options.data = value; }},
      {"--content", [&](const std::string& value) { options.content = value; }},
      {"--key", [&](const std::string& value) { options.handshakeKey = value; }},
      {"--interval", [&](const std::string& value) { options.battleInterval = toNumber<uint16_t>(value); }},
      {"--seed", [&](const std::string& value) { options.seed = toNumber<uint64_t>(value); }},
      {"--clock", [&](const std::string& value) { options.clockOffset = toClockOffset(value); }},
      {"--prepare", [&](const std::string& value) { options.preparedRole = value; }},
      {"--update-config", [&](const std::string& value) { options.updateConfiguration = value; }},
      {"--update", [&](const std::string& value) { options.updateFolder = value; }},
      {"--misbehave", [&](const std::string& value) { options.misbehaviours = peer::Misbehaviours::parse(value); }},
  };
  for (const peer::Area& area : peer::areas()) {
    for (const peer::Area::Option& option : area.options) {
      result[option.name] = [&options, name = option.name](const std::string& value) {
        options.areaOptions[name] = value;
      };
    }
  }
  return result;
}

Options parse(const std::vector<std::string>& arguments) {
  Options options;
  const std::map<std::string, SetOption> withValue = optionsWithValue(options);
  for (size_t i = 0; i < arguments.size(); ++i) {
    const std::string& name = arguments[i];
    if (name == "--with-parent") {
      options.endsWithParent = true;
      continue;
    }
    if (name == "--verbose") {
      options.isVerbose = true;
      continue;
    }

    const auto option = withValue.find(name);
    if (option == withValue.end()) throw std::invalid_argument("unknown option " + name + " (--help lists them)");
    ++i;
    if (i == arguments.size()) throw std::invalid_argument(name + " wants a value");
    option->second(arguments[i]);
  }

  if (options.portBase == 0) throw std::invalid_argument("there is no port 0");
  return options;
}

void printHelp() {
  constexpr size_t kHelpColumn = 21;
  std::cout << kHelp;
  for (const peer::Area& area : peer::areas()) {
    for (const peer::Area::Option& option : area.options) {
      std::string line = "  " + option.name + " VALUE  ";
      line.resize(std::max(line.size(), kHelpColumn), ' ');
      std::cout << line << option.help << '\n';
    }
  }
  std::cout << kMisbehaveHelp << peer::Misbehaviour::help();
}

// --- The servers ---

// Returns the handshake key from the options or, by default, from the content. Zeros fill it up to the size that the
// cipher needs.
std::string handshakeKey(const Options& options) {
  constexpr size_t kSize = 8;
  std::string key = options.handshakeKey;
  if (key.empty()) {
    // The file has pairs of elements: <key>handshakeKey</key><string>VALUE</string>
    const auto path = options.content / "localization/config.xml";
    pugi::xml_document document;
    document.load_file(path.c_str());
    key = document.select_node("//key[.='handshakeKey']/following-sibling::*[1]").node().text().get();
    if (key.empty()) throw std::runtime_error("no handshake key: give --key or put handshakeKey into " + path.string());
  }
  if (key.size() > kSize) throw std::runtime_error("the handshake key has more than 8 characters");
  key.resize(kSize);
  return key;
}

peer::World::Settings worldSettings(const Options& options, int gamePort) {
  constexpr int64_t kMillisecondsPerSecond = 1000;
  return {.data = options.data,
          .content = options.content,
          .seed = options.seed,
          .battleInterval = options.battleInterval,
          .clockOffset = options.clockOffset * kMillisecondsPerSecond,
          .utcOffset = secondsAheadOfUtc(),
          .gamePort = static_cast<uint16_t>(gamePort),
          .areaOptions = options.areaOptions};
}

volatile std::sig_atomic_t g_shouldStop = 0;

// Runs the servers until the program is stopped.
void serve(const Options& options) {
  const int loginPort = options.portBase + 1;
  const int gamePort = options.portBase + 2;
  const int webPort = options.portBase + 80;

  const std::string key = handshakeKey(options);
  const auto tables = options.content / "data";
  if (!std::filesystem::exists(tables)) throw std::runtime_error("there are no tables: " + tables.string());
  peer::checkAreas();

  peer::World world(worldSettings(options, gamePort));
  if (!options.preparedRole.empty()) peer::prepareTour(world, options.preparedRole);

  const peer::Update update = options.updateFolder.empty() ? peer::Update(options.updateConfiguration)
                                                           : peer::Update(options.updateFolder, webPort);

  using peer::ServerKind, peer::Session;
  Session::Setup loginSetup{ServerKind::Login, key, options.misbehaviours.login, options.isVerbose};
  Session::Setup gameSetup{ServerKind::Game, key, options.misbehaviours.game, options.isVerbose};
  peer::Loop loop;
  loop.listen(loginPort, [&] { return std::make_unique<Session>(world, loginSetup); });
  loop.listen(gamePort, [&] { return std::make_unique<Session>(world, gameSetup); });
  loop.listen(webPort, [&] { return std::make_unique<peer::WebRequest>(world, update); });

  // If files can't be written, this call ends the program now, and not only after minutes of play.
  world.save();

  // Programs that start the servers wait for this output. It shows that clients can connect.
  std::cout << "listening on 127.0.0.1: login " << loginPort << ", game " << gamePort << ", web " << webPort
            << std::endl;

  const pid_t parent = getppid();
  const auto tick = [&] {
    const bool hasParentEnded = getppid() != parent;  // orphans get another parent
    if (g_shouldStop || (options.endsWithParent && hasParentEnded)) return false;
    world.tick();
    return true;
  };
  loop.run(tick);
  world.save();
}

}  // namespace

int main(int count, char** values) {
  const std::vector<std::string> arguments(values + 1, values + count);
  if (std::ranges::find(arguments, "--help") != arguments.end()) {
    printHelp();
    return 0;
  }

  std::signal(SIGTERM, [](int) { g_shouldStop = 1; });
  std::signal(SIGINT, [](int) { g_shouldStop = 1; });
  try {
    if (sodium_init() < 0) throw std::runtime_error("no source of secure random numbers");
    serve(parse(arguments));
  } catch (const std::exception& error) {
    std::cerr << "halvorn-peer: " << error.what() << std::endl;
    return 1;
  }
}
