/*
 * Turns the text of the option `--misbehave` into two sets of faults, one for the login server and
 * one for the game server. Misbehaviours::parse() cuts the list into elements, looks up the name
 * of each in the table `kFaults`, and lets the function stored there write the value into one set
 * or both. The help text comes from the same table, so a new row extends both the parser and the
 * help. Malformed input throws std::invalid_argument, and the caller then gets no partial result.
 */
#include "peer/Misbehaviour.h"

#include <algorithm>
#include <charconv>
#include <functional>
#include <iterator>
#include <stdexcept>

#include "peer/Text.h"

namespace peer {
namespace {

// --- Values ---

int parseNumber(std::string_view text) {
  int value = 0;
  const char* const textEnd = text.data() + text.size();
  const auto [parsedEnd, error] = std::from_chars(text.data(), textEnd, value);
  // std::from_chars stops at the first character that isn't a digit, so "3x" parses as 3 but ends
  // too early. Empty text and numbers too large for an int give an error. A minus sign is
  // accepted, hence the separate check for negative values.
  const bool isNumber = error == std::errc{} && parsedEnd == textEnd;
  if (!isNumber || value < 0) throw std::invalid_argument("\"" + std::string(text) + "\" is not a number");
  return value;
}

// "8/1" has its slash at index 1, which gives main 8 and sub 1. Both parts must be complete
// numbers: "8/" fails on the empty second part, and "8/1/2" fails on "1/2".
MessageId parseMessageId(std::string_view text) {
  const size_t slash = text.find('/');
  if (slash == text.npos) throw std::invalid_argument("a message is written MAIN/SUB, such as 8/1");
  const int main = parseNumber(text.substr(0, slash));
  const int sub = parseNumber(text.substr(slash + 1));
  return {static_cast<uint8_t>(main), static_cast<uint8_t>(sub)};
}

// --- The faults ---

// Function that sets a fault. `value` is the text after the "=", such as "3" in "close=3".
using SetFault = std::function<void(Misbehaviour& misbehaviour, std::string_view value)>;

// The member pointer selects the field, so one function serves all flags. The text after the "="
// is ignored.
SetFault setFlag(bool Misbehaviour::* field) {
  return [field](Misbehaviour& misbehaviour, std::string_view) { misbehaviour.*field = true; };
}

SetFault setNumber(int Misbehaviour::* field) {
  return [field](Misbehaviour& misbehaviour, std::string_view value) { misbehaviour.*field = parseNumber(value); };
}

SetFault setMessage(MessageId Misbehaviour::* field) {
  return [field](Misbehaviour& misbehaviour, std::string_view value) { misbehaviour.*field = parseMessageId(value); };
}

void setKeyDelay(Misbehaviour& misbehaviour, std::string_view value) {
  misbehaviour.keyDelay = std::chrono::milliseconds(parseNumber(value));
}

// Adds to a collection, whereas the other setters overwrite their field. So "mute=8/1,mute=8/2"
// keeps both messages, but "close=2,close=5" keeps only 5.
void addIgnoredRequest(Misbehaviour& misbehaviour, std::string_view value) {
  misbehaviour.ignoredRequests.insert(parseMessageId(value));
}

// A fault, as the option `--misbehave` and its help describe it.
struct Fault {
  std::string_view name;
  std::string_view valueName;  // empty if there is no value
  std::string_view help;
  SetFault set;
};

// The help lists the faults in this order. The search takes the first match, so names must be
// unique.
const Fault kFaults[]{
    {"key-late", "MS", "the key block arrives MS milliseconds late", setKeyDelay},
    {"key-split", "", "the key block arrives in two pieces", setFlag(&Misbehaviour::keySplit)},
    {"key-cut", "", "the key block lacks its last byte, and the connection ends", setFlag(&Misbehaviour::keyCut)},
    {"bytewise", "", "frames arrive byte by byte", setFlag(&Misbehaviour::bytewise)},
    {"joined", "", "frames that are sent together arrive in one piece", setFlag(&Misbehaviour::joined)},
    {"short-packets", "", "each packet of a battle has only one round", setFlag(&Misbehaviour::shortPackets)},
    {"overlong", "N", "the Nth frame is longer than allowed", setNumber(&Misbehaviour::overlongFrame)},
    {"silent", "N", "nothing is sent after the Nth frame; 0: not even the key block",
     setNumber(&Misbehaviour::lastSentFrame)},
    {"close", "N", "the connection ends after the Nth frame; 0: after the key block",
     setNumber(&Misbehaviour::closeAfterFrame)},
    {"close-after", "MAIN/SUB", "the connection ends after this message", setMessage(&Misbehaviour::closeAfterMessage)},
    {"close-once", "MAIN/SUB", "the same, but only the first time", setMessage(&Misbehaviour::closeOnceAfterMessage)},
    {"lose", "MAIN/SUB", "the connection ends before this message, but only the first time",
     setMessage(&Misbehaviour::lostMessage)},
    {"mute", "MAIN/SUB", "this request gets no reply; can be given several times", addIgnoredRequest},
    {"roles", "N", "every account has at least N roles", setNumber(&Misbehaviour::minRoles)},
    {"no-servers", "", "the server list is empty", setFlag(&Misbehaviour::noServers)},
    {"refuse-login", "", "every login to an account is refused", setFlag(&Misbehaviour::refuseLogin)},
};

// --- The option ---

// The parts of a list element such as "game:close=3". `server` and `value` can be empty.
struct Element {
  std::string_view server;
  std::string_view name;
  std::string_view value;
};

// For "game:close=3", the cut at "=" leaves "3" as the value, and the cut at ":" then splits
// "game:close". In this order, a colon within a value can't be mistaken for the end of a server
// name.
Element parseElement(std::string_view text) {
  Element element;
  element.name = takePart(text, '=');
  element.value = text;

  const bool hasServer = element.name.find(':') != element.name.npos;
  if (hasServer) element.server = takePart(element.name, ':');
  return element;
}

}  // namespace

std::string Misbehaviour::help() {
  constexpr size_t kHelpColumn = 26;
  std::string lines;
  for (const Fault& fault : kFaults) {
    std::string line = "    " + std::string(fault.name);
    if (!fault.valueName.empty()) line.append("=").append(fault.valueName);
    // Pads the line, but would also cut a longer one. The longest, with "close-after=MAIN/SUB",
    // has 24 characters.
    line.resize(kHelpColumn, ' ');
    lines += line.append(fault.help).append("\n");
  }
  return lines;
}

Misbehaviours Misbehaviours::parse(std::string_view list) {
  Misbehaviours result;
  while (!list.empty()) {
    const std::string_view text = takePart(list, ',');
    const auto [server, name, value] = parseElement(text);
    const auto fault = std::ranges::find(kFaults, name, &Fault::name);
    const bool isFaultKnown = fault != std::end(kFaults);
    const bool isServerKnown = server.empty() || server == "login" || server == "game";
    // This check must come before `fault` is dereferenced, because an unknown name leaves it at
    // the end of the table.
    if (!isFaultKnown || !isServerKnown) {
      throw std::invalid_argument("unknown misbehaviour \"" + std::string(text) + "\"");
    }

    // Without a server, the fault is for both.
    if (server != "game") fault->set(result.login, value);
    if (server != "login") fault->set(result.game, value);
  }
  return result;
}

}  // namespace peer
