// The servers' side of the wire: a login server, a game server and a web server on this machine, for tests and for
// playing by hand.
#include <sodium.h>
#include <unistd.h>
#include <pugixml.hpp>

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

constexpr const char* kHelp = R"(halvorn-peer: the servers of the game on 127.0.0.1

  --port-base N      login server on N + 1, game server on N + 2, web server on N + 80 (7000)
  --data DIR         where accounts and roles are kept (build/peer-data)
  --content DIR      where the game's tables and configuration are (content)
  --key KEY          the handshake key, in place of handshakeKey in localization/config.xml of the content
  --interval N       seconds between battles, in place of what the chapters say
  --seed N           makes fights and loot repeat themselves
  --clock WHEN       lets the world be ahead: by so many seconds, or until it is 23:59:50, say; its days turn at
                     midnight of this machine's time zone, or of the one that the environment variable TZ names
  --update-config S  the answer to the update check, in place of "nothing new"
  --update DIR       have clients download the files that DIR/res lists: "Ver:2", then "path,revision" in each line
  --prepare FILE     have the account "tour", password "tour123", with a role that this JSON merge patch changes; what
                     it has below "world" changes what all roles share
  --with-parent      end when the program that started this one has ended
  --verbose          tell of every message
  --misbehave LIST   go wrong on purpose; several are separated by commas, and login: or game: in front of one keeps it to
                     that server:
)";

struct Options {
  int portBase = 7000;
  std::filesystem::path data = "build/peer-data";
  std::filesystem::path content = "content";
  std::string key;
  std::optional<int> interval;
  uint64_t seed = std::random_device{}();
  int64_t clock = 0;  // seconds
  std::filesystem::path prepare;
  std::string updateConfiguration = "[1.0.0][][][][-1][]";
  std::filesystem::path update;
  bool withParent = false;
  bool verbose = false;
  peer::Misbehaviours misbehaviours;
  std::map<std::string, std::string> more;
};

template <typename Number>
Number toNumber(const std::string& text) {
  Number value{};
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  if (error != std::errc{} || end != text.data() + text.size()) {
    throw std::invalid_argument("\"" + text + "\" is not a number that fits here");
  }
  return value;
}

// Seconds by which this machine's clock differs from universal time.
int64_t localZone() {
  const std::time_t now = std::time(nullptr);
  return std::localtime(&now)->tm_gmtoff;
}

// Seconds from now on: a number of them, or until the clock shows a time of day such as 23:59:50. That is an hour off
// at least, so that who played before has been away, whatever the time is now.
int64_t toClock(const std::string& text) {
  if (text.find(':') == text.npos) return toNumber<int64_t>(text);
  constexpr int64_t kHour = 3600, kDay = 24 * kHour;
  std::tm time{};
  const char* end = strptime(text.c_str(), "%H:%M:%S", &time);
  if (!end || *end) throw std::invalid_argument("\"" + text + "\" is no time of day such as 23:59:50");
  const int64_t wanted = time.tm_hour * 3600 + time.tm_min * 60 + time.tm_sec;
  const int64_t ahead = (wanted - (std::time(nullptr) + localZone()) % kDay + kDay) % kDay;
  return ahead < kHour ? ahead + kDay : ahead;
}

Options parse(const std::vector<std::string>& arguments) {
  Options options;
  std::map<std::string, std::function<void(const std::string&)>> withValue{
      {"--port-base", [&](const std::string& value) { options.portBase = toNumber<uint16_t>(value); }},
      {"--data", [&](const std::string& value) { options.data = value; }},
      {"--content", [&](const std::string& value) { options.content = value; }},
      {"--key", [&](const std::string& value) { options.key = value; }},
      {"--interval", [&](const std::string& value) { options.interval = toNumber<uint16_t>(value); }},
      {"--seed", [&](const std::string& value) { options.seed = toNumber<uint64_t>(value); }},
      {"--clock", [&](const std::string& value) { options.clock = toClock(value); }},
      {"--prepare", [&](const std::string& value) { options.prepare = value; }},
      {"--update-config", [&](const std::string& value) { options.updateConfiguration = value; }},
      {"--update", [&](const std::string& value) { options.update = value; }},
      {"--misbehave", [&](const std::string& value) { options.misbehaviours = peer::Misbehaviours::parse(value); }},
  };
  for (const peer::Area& area : peer::areas()) {
    for (const auto& [name, help] : area.options) {
      withValue[name] = [&options, &name](const std::string& value) { options.more[name] = value; };
    }
  }
  for (size_t i = 0; i < arguments.size(); ++i) {
    if (arguments[i] == "--with-parent") {
      options.withParent = true;
    } else if (arguments[i] == "--verbose") {
      options.verbose = true;
    } else if (const auto option = withValue.find(arguments[i]); option == withValue.end()) {
      throw std::invalid_argument("unknown option " + arguments[i] + " (--help lists them)");
    } else if (++i == arguments.size()) {
      throw std::invalid_argument(option->first + " wants a value");
    } else {
      option->second(arguments[i]);
    }
  }
  if (options.portBase == 0) throw std::invalid_argument("there is no port 0");
  return options;
}

// Eight bytes, as the cipher wants them.
std::string handshakeKey(const Options& options) {
  constexpr size_t kSize = 8;
  std::string key = options.key;
  if (key.empty()) {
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

volatile std::sig_atomic_t g_stop = 0;

void serve(const Options& options) {
  const int login = options.portBase + 1, game = options.portBase + 2, web = options.portBase + 80;
  const std::string key = handshakeKey(options);
  const auto tables = options.content / "data";
  if (!std::filesystem::exists(tables)) throw std::runtime_error("there are no tables: " + tables.string());
  peer::checkAreas();
  peer::World world({.data = options.data,
                     .content = options.content,
                     .seed = options.seed,
                     .interval = options.interval,
                     .clock = options.clock * 1000,
                     .zone = localZone(),
                     .gamePort = static_cast<uint16_t>(game),
                     .more = options.more});
  if (!options.prepare.empty()) peer::prepareTour(world, options.prepare);

  const peer::Update update =
      options.update.empty() ? peer::Update(options.updateConfiguration) : peer::Update(options.update, web);

  using peer::ServerKind, peer::Session;
  Session::Setup loginSetup{ServerKind::Login, key, options.misbehaviours.login, options.verbose};
  Session::Setup gameSetup{ServerKind::Game, key, options.misbehaviours.game, options.verbose};
  peer::Loop loop;
  loop.listen(login, [&] { return std::make_unique<Session>(world, loginSetup); });
  loop.listen(game, [&] { return std::make_unique<Session>(world, gameSetup); });
  loop.listen(web, [&] { return std::make_unique<peer::WebRequest>(world, update); });
  world.save();  // or say why it can't be kept
  std::cout << "listening on 127.0.0.1: login " << login << ", game " << game << ", web " << web << std::endl;

  const pid_t parent = getppid();
  loop.run([&] {
    if (g_stop || (options.withParent && getppid() != parent)) return false;
    world.tick();
    return true;
  });
  world.save();
}

}  // namespace

int main(int count, char** values) {
  const std::vector<std::string> arguments(values + 1, values + count);
  if (std::ranges::find(arguments, "--help") != arguments.end()) {
    std::cout << kHelp << peer::Misbehaviour::help();
    for (const peer::Area& area : peer::areas()) {
      for (const auto& [name, help] : area.options) {
        std::cout << "  " << name << "  " << help << '\n';
      }
    }
    return 0;
  }
  std::signal(SIGTERM, [](int) { g_stop = 1; });
  std::signal(SIGINT, [](int) { g_stop = 1; });
  try {
    if (sodium_init() < 0) throw std::runtime_error("no source of secure random numbers");
    serve(parse(arguments));
  } catch (const std::exception& error) {
    std::cerr << "halvorn-peer: " << error.what() << std::endl;
    return 1;
  }
}
