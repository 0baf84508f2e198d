#include "peer/Misbehaviour.h"

#include <algorithm>
#include <charconv>
#include <functional>
#include <stdexcept>

namespace peer {
namespace {

int number(std::string_view text) {
  int value = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  if (error != std::errc{} || end != text.data() + text.size() || value < 0) {
    throw std::invalid_argument("\"" + std::string(text) + "\" is not a number");
  }
  return value;
}

std::pair<uint8_t, uint8_t> message(std::string_view text) {
  const size_t slash = text.find('/');
  if (slash == text.npos) throw std::invalid_argument("a message is written MAIN/SUB, such as 8/1");
  return {number(text.substr(0, slash)), number(text.substr(slash + 1))};
}

struct Switch {
  std::string_view name;
  std::string_view value;
  std::string_view help;
  std::function<void(Misbehaviour&, std::string_view)> set;
};

auto flag(bool Misbehaviour::* field) {
  return [=](Misbehaviour& misbehaviour, std::string_view) { misbehaviour.*field = true; };
}

auto count(int Misbehaviour::* field) {
  return [=](Misbehaviour& misbehaviour, std::string_view value) { misbehaviour.*field = number(value); };
}

void delayKey(Misbehaviour& misbehaviour, std::string_view value) {
  misbehaviour.keyLate = std::chrono::milliseconds(number(value));
}

void muteMessage(Misbehaviour& misbehaviour, std::string_view value) { misbehaviour.mute.insert(message(value)); }

auto at(std::pair<uint8_t, uint8_t> Misbehaviour::* field) {
  return [=](Misbehaviour& misbehaviour, std::string_view value) { misbehaviour.*field = message(value); };
}

const Switch kSwitches[]{
    {"key-late", "MS", "the key block comes so many milliseconds late", delayKey},
    {"key-split", "", "the key block comes in two pieces", flag(&Misbehaviour::keySplit)},
    {"key-cut", "", "the key block lacks its last byte, and the connection ends", flag(&Misbehaviour::keyCut)},
    {"bytewise", "", "frames come byte by byte", flag(&Misbehaviour::bytewise)},
    {"joined", "", "frames that belong together come in one write", flag(&Misbehaviour::joined)},
    {"short-packets", "", "battles come one round a packet", flag(&Misbehaviour::shortPackets)},
    {"overlong", "N", "the Nth frame is longer than any may be", count(&Misbehaviour::overlong)},
    {"silent", "N", "nothing comes after the Nth frame; 0: not even the key block", count(&Misbehaviour::silent)},
    {"close", "N", "the connection ends after the Nth frame; 0: after the key block", count(&Misbehaviour::close)},
    {"close-after", "MAIN/SUB", "the connection ends after this message", at(&Misbehaviour::closeAfter)},
    {"close-once", "MAIN/SUB", "the same, but only the first time", at(&Misbehaviour::closeOnce)},
    {"lose", "MAIN/SUB", "this message is lost with the connection, once", at(&Misbehaviour::lose)},
    {"mute", "MAIN/SUB", "this request gets no answer; may be given several times", muteMessage},
    {"roles", "N", "every account that asks has at least N roles", count(&Misbehaviour::roles)},
    {"no-servers", "", "the server list is empty", flag(&Misbehaviour::noServers)},
    {"refuse-login", "", "every account login is refused", flag(&Misbehaviour::refuseLogin)},
};

}  // namespace

std::string Misbehaviour::help() {
  std::string lines;
  for (const Switch& entry : kSwitches) {
    std::string line = "    " + std::string(entry.name);
    if (!entry.value.empty()) line.append("=").append(entry.value);
    line.resize(26, ' ');
    lines += line.append(entry.help).append("\n");
  }
  return lines;
}

Misbehaviours Misbehaviours::parse(std::string_view list) {
  Misbehaviours result;
  while (!list.empty()) {
    const std::string_view entry = list.substr(0, list.find(','));
    list.remove_prefix(std::min(entry.size() + 1, list.size()));

    std::string_view name = entry.substr(0, entry.find('='));
    const std::string_view value = entry.substr(std::min(name.size() + 1, entry.size()));
    const size_t colon = name.find(':');
    const std::string_view server = colon == name.npos ? "" : name.substr(0, colon);
    name.remove_prefix(colon == name.npos ? 0 : colon + 1);

    const auto found = std::ranges::find(kSwitches, name, &Switch::name);
    if (found == std::end(kSwitches) || (!server.empty() && server != "login" && server != "game")) {
      throw std::invalid_argument("unknown misbehaviour \"" + std::string(entry) + "\"");
    }
    if (server != "game") found->set(result.login, value);
    if (server != "login") found->set(result.game, value);
  }
  return result;
}

}  // namespace peer
