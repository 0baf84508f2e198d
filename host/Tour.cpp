#include "host/Tour.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <sstream>
#include <utility>

#include "engine/Device.h"
#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Layout.h"
#include "engine/Seen.h"
#include "engine/TextInput.h"
#include "host/MouseAndKeys.h"

using namespace engine;

namespace {

constexpr int kFinger = 100;         // no touch of the desktop's own
constexpr int kLongestInput = 1000;  // characters
constexpr const char* kNoAnswer = "the server's answer is still pending";
constexpr const char* kNoStep = "this is no step";
constexpr const char* kNoText = "the text begins with a directive, so that nothing is left to look for";

// The text that the words mean: that of the string table up to its first directive, whose value nobody knows.
std::string textOf(const std::vector<std::string>& words, size_t first) {
  std::string written;
  for (size_t i = first; i < words.size(); ++i) {
    written += (i == first ? "" : " ") + words[i];
  }
  const std::string text = layoutText(written);
  return text == written ? text : text.substr(0, text.find('%'));
}

// Where the player is written down: beside what the game keeps itself.
std::string notes() { return files::writablePath() + "/player.txt"; }

// The lines that the other text lacks.
std::string linesOnlyIn(const std::string& text, const std::string& other) {
  std::string lines;
  std::istringstream in(text);
  for (std::string line; std::getline(in, line);) {
    if (('\n' + other).find('\n' + line + '\n') == other.npos) lines += "\n  " + line;
  }
  return lines;
}

}  // namespace

bool Tour::play(const std::string& file) {
  std::ifstream steps(file);
  if (!steps) {
    std::fprintf(stderr, "%s: cannot be read\n", file.c_str());
    return false;
  }
  int number = 0;
  for (std::string line; std::getline(steps, line);) {
    ++number;
    std::istringstream in(line);
    const Words words{std::istream_iterator<std::string>(in), {}};
    if (words.empty() || words[0].starts_with('#')) continue;
    const std::string reason = ended_ ? "the program has ended" : carryOut(words);
    if (reason.empty()) continue;
    std::fprintf(stderr, "%s:%d: %s: %s\nOn stage:", file.c_str(), number, line.c_str(), reason.c_str());
    forEachSeen([](const Node& node) {
      if (!node.name().empty()) std::fprintf(stderr, " %s", node.name().c_str());
    });
    std::fprintf(stderr, "\n");
    return false;
  }
  return true;
}

std::string Tour::carryOut(const Words& words) {
  const std::string& step = words[0];
  const size_t count = words.size() - 1;
  const std::string name = count > 0 ? words[1] : "";
  const auto answered = [&] { return until([&] { return !program_.isBusy(); }); };
  const auto number = [&](size_t i) { return std::strtof(words[i].c_str(), nullptr); };

  if ((step == "wait" || step == "gone") && (count == 1 || count == 2)) {
    const bool wanted = step == "wait";
    const float seconds = count == 2 ? number(2) : kPatience;
    if (until([&] { return (findSeen(name) != nullptr) == wanted; }, seconds)) return "";
    return wanted ? "it is not to be seen" : "it is still there";
  }
  if (step == "tap" && count == 1) return tap(name);
  if (step == "tap" && count == 2) {
    if (!answered()) return kNoAnswer;
    touch({number(1), number(2)}, {number(1), number(2)});
    return "";
  }
  if (step == "twice" && count >= 1) {
    Words once = words;
    once[0] = "tap";
    const std::string reason = carryOut(once);
    if (reason.empty()) tapAgain();
    return reason;
  }
  if (step == "hold" && count == 2) return tap(name, number(2));
  if (step == "drag" && count == 4) {
    if (!answered()) return kNoAnswer;
    touch({number(1), number(2)}, {number(3), number(4)});
    return "";
  }
  if (step == "down" || step == "move" || step == "lift") return moveFinger(words);
  if (step == "type" && count >= 1) return type(name, textOf(words, 2));
  if (step == "write" && count >= 1) {
    keyboard::insertText(textOf(words, 1));
    run(0);
    return "";
  }
  if (step == "text" && count >= 2) return checkText(name, textOf(words, 2));
  if (step == "tip" && count >= 1) return checkTip(textOf(words, 1));
  if (step == "key" && (name == "back" || name == "menu")) {
    name == "back" ? director().keys().back() : director().keys().menu();
    run(0);
    return "";
  }
  if (step == "key" && (name == "escape" || name == "tab" || name == "return")) {
    if (!answered()) return kNoAnswer;
    name == "escape" ? pressEscape() : name == "tab" ? pressTab() : keyboard::pressReturn();
    run(0);
    return "";
  }
  if (step == "wheel" && count == 2) {
    const Node* node = nullptr;
    if (!until([&] { return (node = findSeen(name)) && !program_.isBusy(); })) {
      return node ? kNoAnswer : "it is not to be seen";
    }
    turnWheel(middleOf(*node), std::atoi(words[2].c_str()));
    run(0);
    return "";
  }
  if (step == "exchange" && count == 0) {
    program_.openExchange();
    return "";
  }
  if (step == "page" && count == 1) {
    if (!answered()) return kNoAnswer;
    if (!program_.openPage(std::atoi(name.c_str()))) return "there is no such page";
    run(0);
    return "";
  }
  if (step == "run" && count == 1) {
    run(number(1));
    return "";
  }
  if (step == "lost" && count == 0) return until(program_.giveUpAnswer, 1) ? "" : "no answer is pending";
  if (step == "shot" && count == 1) {
    std::filesystem::create_directories(std::filesystem::absolute(name).parent_path());
    return director().saveScreenshot(name) ? "" : "no picture was saved";
  }
  if (step == "keep" && count == 0) {
    if (!answered()) return kNoAnswer;
    std::ofstream(notes()) << program_.describePlayer();
    return "";
  }
  if (step == "same" && count == 0) return checkPlayer();
  return kNoStep;
}

std::string Tour::tap(const std::string& name, float seconds) {
  Point point;
  const auto reachable = [&] {
    const Node* node = findSeen(name);
    if (!node || program_.isBusy()) return false;
    point = middleOf(*node);
    return isTouched(*node, Touch(kFinger, point));
  };
  if (!until(reachable)) {
    if (program_.isBusy()) return kNoAnswer;
    return findSeen(name) ? "its centre is out of reach" : "it is not to be seen";
  }
  touch(point, point, seconds);
  return "";
}

void Tour::tapAgain() {
  constexpr float kQuick = 0.1f;
  for (bool wasBusy = true; std::exchange(wasBusy, program_.isBusy()) && !ended_;) {
    run(kQuick);
    director().touches().began(kFinger, tapped_);
    run(0);
    director().touches().ended(kFinger, tapped_);
    run(0);
  }
}

std::string Tour::type(const std::string& name, const std::string& text) {
  if (const std::string reason = tap(name); !reason.empty()) return reason;
  if (!keyboard::receiver()) return "it takes no text";
  if (auto* field = dynamic_cast<TextField*>(keyboard::receiver())) field->moveCursorTo(kLongestInput);
  for (int i = 0; i < kLongestInput; ++i) {
    keyboard::deleteBackward();
  }
  keyboard::insertText(text);
  if (TextReceiver* receiver = keyboard::receiver()) receiver->detach();
  run(0);
  return "";
}

std::string Tour::checkTip(const std::string& text) {
  if (text.empty()) return kNoText;
  return until([&] { return program_.wasTipShown(text); }) ? "" : "no tip says so";
}

std::string Tour::checkText(const std::string& name, const std::string& text) {
  if (text.empty()) return kNoText;
  std::string shown;
  const auto holds = [&] {
    Node* node = findSeen(name);
    shown = node ? seenText(*node) : "";
    return node && shown.find(text) != std::string::npos;
  };
  if (until(holds)) return "";
  return findSeen(name) ? "it shows \"" + shown + '"' : "it is not to be seen";
}

std::string Tour::checkPlayer() {
  std::ifstream file(notes());
  const std::string before(std::istreambuf_iterator<char>(file), {});
  std::string now;
  if (until([&] { return (now = program_.describePlayer()) == before; })) return "";
  return "before:" + linesOnlyIn(before, now) + "\nnow:" + linesOnlyIn(now, before);
}

// One finger of several.
std::string Tour::moveFinger(const Words& words) {
  const std::string& step = words[0];
  if (words.size() != (step == "lift" ? 2u : 4u)) return kNoStep;
  const int finger = std::atoi(words[1].c_str());
  if (step != "down" && !fingers_.contains(finger)) return "the finger is not down";
  Point& at = fingers_[finger];
  if (step != "lift") at = {std::strtof(words[2].c_str(), nullptr), std::strtof(words[3].c_str(), nullptr)};
  TouchDispatcher& touches = director().touches();
  if (step == "down") touches.began(kFinger + finger, at);
  if (step == "move") touches.moved(kFinger + finger, at);
  if (step == "lift") {
    touches.ended(kFinger + finger, at);
    fingers_.erase(finger);
  }
  run(0);
  return "";
}

void Tour::touch(Point from, Point to, float seconds) {
  TouchDispatcher& touches = director().touches();
  until([&] { return !touches.isRepeatedTap(from); });  // a person looks first at what has come under the finger
  touches.began(kFinger, from);
  run(seconds);
  if (!(from == to)) {
    constexpr int kMoves = 15;
    for (int i = 1; i <= kMoves; ++i) {
      touches.moved(kFinger, from + (to - from) * (static_cast<float>(i) / kMoves));
      run(0);
    }
    run(0.2f);  // held still, so that a list stays where it was dragged
  }
  touches.ended(kFinger, to);
  tapped_ = to;
  run(0);
}

// At least for one frame.
void Tour::run(float seconds) {
  for (float passed = 0; !ended_;) {
    const std::optional<float> dt = program_.frame();
    ended_ = !dt;
    passed += dt.value_or(0);
    if (passed >= seconds) return;
  }
}

// A server answers in real time, however fast the game's clock runs: a step gets as many real seconds.
bool Tour::until(const std::function<bool()>& holds, float seconds) {
  const double patience = steadyClock() + seconds;
  for (float passed = 0; !holds();) {
    if (ended_ || (passed >= seconds && steadyClock() >= patience)) return false;
    const std::optional<float> dt = program_.frame();
    ended_ = !dt;
    passed += dt.value_or(0);
  }
  return true;
}
