#include "host/Tour.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <limits>
#include <sstream>

#include "engine/Device.h"
#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Layout.h"
#include "engine/Seen.h"
#include "engine/TextInput.h"
#include "host/MouseAndKeys.h"

using namespace engine;

namespace {

// Id of the touches that a tour simulates. In the steps `down`, `move` and `lift`, the number of the finger is added to
// it. Desktop.cpp (mouse) and MouseAndKeys.cpp use smaller ids.
constexpr int kTouchId = 100;

constexpr float kTapSeconds = 0;  // a tap lasts only one frame

// Reasons why a step fails.
constexpr const char* kNotVisible = "the node is not visible";
constexpr const char* kReplyPending = "a reply from the server is still pending";
constexpr const char* kFingerNotDown = "the finger is not down";
constexpr const char* kNothingToFind = "the text of the string table is empty or begins with %";

float toFloat(const std::string& argument) { return std::strtof(argument.c_str(), nullptr); }
int toInt(const std::string& argument) { return std::atoi(argument.c_str()); }

// Returns the point with the coordinates X and Y, which are two successive arguments. `index` is that of X.
Point pointAt(const std::vector<std::string>& arguments, size_t index) {
  return {toFloat(arguments[index]), toFloat(arguments[index + 1])};
}

// Joins the arguments from this index to the last one.
std::string joinArguments(const std::vector<std::string>& arguments, size_t firstIndex) {
  std::string text;
  for (size_t i = firstIndex; i < arguments.size(); ++i) {
    if (i > firstIndex) text += " ";
    text += arguments[i];
  }
  return text;
}

// Returns the text at the end of a step, whose first word is the argument at `firstIndex`. If the text is #N, returns
// text N of the string table up to its first %, because the tour doesn't know the value that the game inserts there.
std::string textAt(const std::vector<std::string>& arguments, size_t firstIndex) {
  const std::string writtenText = joinArguments(arguments, firstIndex);
  const std::string text = layoutText(writtenText);
  const bool isFromStringTable = text != writtenText;
  return isFromStringTable ? text.substr(0, text.find('%')) : text;
}

// Returns the path of the file in which the step `saveplayer` saves the player's possessions and progress.
std::string playerFile() { return files::writablePath() + "player.txt"; }

// Returns the lines of a text that the other text lacks. There is a line break before each of them.
std::string linesOnlyIn(const std::string& text, const std::string& otherText) {
  const std::string otherLines = '\n' + otherText;  // each line is between two line breaks
  std::string lines;
  std::istringstream in(text);
  for (std::string line; std::getline(in, line);) {
    const bool isInOtherText = otherLines.find('\n' + line + '\n') != otherLines.npos;
    if (!isInOtherText) lines += "\n  " + line;
  }
  return lines;
}

// Deletes the text of the open input field with the backspace key.
void deleteInput() {
  constexpr int kMostCharacters = 1000;  // more than tours type
  auto* const fieldWithCursor = dynamic_cast<TextField*>(keyboard::receiver());
  if (fieldWithCursor) fieldWithCursor->moveCursorTo(kMostCharacters);  // moves the cursor to the end
  for (int i = 0; i < kMostCharacters; ++i) {
    keyboard::deleteBackward();
  }
}

void printVisibleNodes() {
  std::fprintf(stderr, "Visible nodes:");
  forEachSeen([](const Node& node) {
    if (!node.name().empty()) std::fprintf(stderr, " %s", node.name().c_str());
  });
  std::fprintf(stderr, "\n");
}

}  // namespace

// --- The file ---

bool Tour::play(const std::string& file) {
  std::ifstream lines(file);
  if (!lines) {
    std::fprintf(stderr, "halvorn: the tour %s cannot be read\n", file.c_str());
    return false;
  }

  int lineNumber = 0;
  for (std::string line; std::getline(lines, line);) {
    ++lineNumber;
    std::istringstream in(line);
    std::string name;
    in >> name;
    const bool isStep = !name.empty() && !name.starts_with('#');
    if (!isStep) continue;

    const Arguments arguments{std::istream_iterator<std::string>(in), {}};
    const std::string failure = hasProgramEnded_ ? "the program has ended" : playStep(name, arguments);
    if (failure.empty()) continue;

    std::fprintf(stderr, "%s:%d: %s: %s\n", file.c_str(), lineNumber, line.c_str(), failure.c_str());
    printVisibleNodes();
    return false;
  }
  return true;
}

const Tour::StepKind* Tour::findStepKind(const std::string& name) {
  constexpr size_t kAnyNumber = std::numeric_limits<size_t>::max();
  // Each kind has a name, the smallest and the greatest number of arguments, and a function. In a text, each word is an
  // argument.
  static constexpr std::array kinds = {
      StepKind{"wait", 1, 2, &Tour::waitForNode},
      StepKind{"gone", 1, 2, &Tour::waitUntilGone},
      StepKind{"text", 2, kAnyNumber, &Tour::checkText},
      StepKind{"tip", 1, kAnyNumber, &Tour::checkTip},
      StepKind{"compareplayer", 0, 0, &Tour::comparePlayer},

      StepKind{"tap", 1, 2, &Tour::tap},
      StepKind{"twice", 1, 2, &Tour::tapTwice},
      StepKind{"hold", 2, 2, &Tour::hold},
      StepKind{"drag", 4, 4, &Tour::drag},
      StepKind{"type", 1, kAnyNumber, &Tour::replaceText},
      StepKind{"wheel", 2, 2, &Tour::turnWheelOverNode},
      StepKind{"key", 1, 1, &Tour::pressKey},
      StepKind{"page", 1, 1, &Tour::openPage},
      StepKind{"saveplayer", 0, 0, &Tour::savePlayer},

      StepKind{"down", 3, 3, &Tour::putFingerDown},
      StepKind{"move", 3, 3, &Tour::moveFinger},
      StepKind{"lift", 1, 1, &Tour::liftFinger},
      StepKind{"write", 1, kAnyNumber, &Tour::addText},
      StepKind{"exchange", 0, 0, &Tour::openGlintExchange},
      StepKind{"run", 1, 1, &Tour::runForSeconds},
      StepKind{"noreply", 0, 0, &Tour::shortenWaitForServer},
      StepKind{"shot", 1, 1, &Tour::saveScreenshot},
  };
  const auto found = std::ranges::find(kinds, name, &StepKind::name);
  return found == kinds.end() ? nullptr : &*found;
}

std::string Tour::playStep(const std::string& name, const Arguments& arguments) {
  const StepKind* kind = findStepKind(name);
  if (!kind) return "there is no such step";
  const bool isCountValid = arguments.size() >= kind->minArguments && arguments.size() <= kind->maxArguments;
  if (!isCountValid) return "wrong number of arguments";
  return (this->*kind->play)(arguments);
}

// --- Steps that check what can be seen ---

std::string Tour::waitForNode(const Arguments& arguments) {
  const float seconds = arguments.size() == 2 ? toFloat(arguments[1]) : kDefaultSeconds;
  const bool isVisible = waitUntil([&] { return findSeen(arguments[0]) != nullptr; }, seconds);
  return isVisible ? "" : kNotVisible;
}

std::string Tour::waitUntilGone(const Arguments& arguments) {
  const float seconds = arguments.size() == 2 ? toFloat(arguments[1]) : kDefaultSeconds;
  const bool isGone = waitUntil([&] { return findSeen(arguments[0]) == nullptr; }, seconds);
  return isGone ? "" : "the node is still visible";
}

std::string Tour::checkText(const Arguments& arguments) {
  const std::string& name = arguments[0];
  const std::string text = textAt(arguments, 1);
  if (text.empty()) return kNothingToFind;

  std::string shownText;
  const auto isTextShown = [&] {
    Node* node = findSeen(name);
    shownText = node ? seenText(*node) : "";
    return node && shownText.find(text) != std::string::npos;
  };
  if (waitUntil(isTextShown)) return "";
  return findSeen(name) ? "the node shows \"" + shownText + '"' : kNotVisible;
}

std::string Tour::checkTip(const Arguments& arguments) {
  const std::string text = textAt(arguments, 0);
  if (text.empty()) return kNothingToFind;
  const bool wasShown = waitUntil([&] { return program_.wasTipShown(text); });
  return wasShown ? "" : "no tip with this text was shown";
}

// --- Steps with touches ---

std::string Tour::tap(const Arguments& arguments) {
  const bool hasName = arguments.size() == 1;
  if (hasName) return touchNode(arguments[0], kTapSeconds);

  if (!waitForReply()) return kReplyPending;
  const Point point = pointAt(arguments, 0);
  beginTouch(point);
  run(kTapSeconds);
  endTouch(point);
  return "";
}

std::string Tour::tapTwice(const Arguments& arguments) {
  constexpr float kSecondsBetweenTaps = 0.1f;
  const std::string failure = tap(arguments);
  if (!failure.empty()) return failure;

  // Tap again, until a tap comes after the reply. These taps don't use beginTouch, because it waits until the game no
  // longer takes them for repeated taps.
  bool isLastTap = false;
  while (!isLastTap && !hasProgramEnded_) {
    isLastTap = !program_.isWaitingForReply();
    run(kSecondsBetweenTaps);
    director().touches().began(kTouchId, lastTouchEnd_);
    runFrame();
    director().touches().ended(kTouchId, lastTouchEnd_);
    runFrame();
  }
  return "";
}

std::string Tour::hold(const Arguments& arguments) { return touchNode(arguments[0], toFloat(arguments[1])); }

std::string Tour::drag(const Arguments& arguments) {
  constexpr int kMovements = 15;
  constexpr float kSecondsAtEnd = 0.2f;  // the finger rests before it is lifted, so that a list doesn't scroll on
  if (!waitForReply()) return kReplyPending;

  const Point start = pointAt(arguments, 0);
  const Point end = pointAt(arguments, 2);
  beginTouch(start);
  runFrame();
  for (int i = 1; i <= kMovements; ++i) {
    const float progress = static_cast<float>(i) / kMovements;
    director().touches().moved(kTouchId, start + (end - start) * progress);
    runFrame();
  }
  run(kSecondsAtEnd);
  endTouch(end);
  return "";
}

// Waits until the middle of the node is visible and no reply is pending. Then touches the middle for some seconds.
std::string Tour::touchNode(const std::string& name, float seconds) {
  Point middle;
  const auto canBeTouched = [&] {
    const Node* node = findSeen(name);
    if (!node || program_.isWaitingForReply()) return false;
    middle = middleOf(*node);
    return isTouched(*node, Touch(kTouchId, middle));
  };
  if (!waitUntil(canBeTouched)) {
    if (program_.isWaitingForReply()) return kReplyPending;
    return findSeen(name) ? "the middle of the node is not visible" : kNotVisible;
  }

  beginTouch(middle);
  run(seconds);
  endTouch(middle);
  return "";
}

// Begins a touch, as soon as the game no longer takes it for a repeated tap. The game would ignore some repeated taps.
// A person would wait, too, to see what the last tap has changed.
void Tour::beginTouch(Point point) {
  TouchDispatcher& touches = director().touches();
  waitUntil([&] { return !touches.isRepeatedTap(point); });
  touches.began(kTouchId, point);
}

void Tour::endTouch(Point point) {
  director().touches().ended(kTouchId, point);
  lastTouchEnd_ = point;
  runFrame();
}

std::string Tour::putFingerDown(const Arguments& arguments) {
  const int finger = toInt(arguments[0]);
  const Point point = pointAt(arguments, 1);
  fingers_[finger] = point;
  director().touches().began(kTouchId + finger, point);
  runFrame();
  return "";
}

std::string Tour::moveFinger(const Arguments& arguments) {
  const int finger = toInt(arguments[0]);
  const Point point = pointAt(arguments, 1);
  if (!fingers_.contains(finger)) return kFingerNotDown;
  fingers_[finger] = point;
  director().touches().moved(kTouchId + finger, point);
  runFrame();
  return "";
}

std::string Tour::liftFinger(const Arguments& arguments) {
  const int finger = toInt(arguments[0]);
  if (!fingers_.contains(finger)) return kFingerNotDown;
  director().touches().ended(kTouchId + finger, fingers_[finger]);
  fingers_.erase(finger);
  runFrame();
  return "";
}

// --- Steps with keyboard and mouse wheel ---

std::string Tour::replaceText(const Arguments& arguments) {
  const std::string failure = touchNode(arguments[0], kTapSeconds);
  if (!failure.empty()) return failure;
  if (!keyboard::receiver()) return "the node is not an input field";

  deleteInput();
  keyboard::insertText(textAt(arguments, 1));
  // Close the keyboard, unless the game has done this in reaction to the text.
  if (TextReceiver* receiver = keyboard::receiver()) receiver->detach();
  runFrame();
  return "";
}

std::string Tour::addText(const Arguments& arguments) {
  keyboard::insertText(textAt(arguments, 0));
  runFrame();
  return "";
}

std::string Tour::pressKey(const Arguments& arguments) {
  const std::string& key = arguments[0];
  const bool isPhoneKey = key == "back" || key == "menu";
  const bool isDesktopKey = key == "escape" || key == "tab" || key == "return";
  if (!isPhoneKey && !isDesktopKey) return "there is no such key";
  if (isDesktopKey && !waitForReply()) return kReplyPending;

  if (key == "back") director().keys().back();
  if (key == "menu") director().keys().menu();
  if (key == "escape") pressEscape();
  if (key == "tab") pressTab();
  if (key == "return") keyboard::pressReturn();
  runFrame();
  return "";
}

std::string Tour::turnWheelOverNode(const Arguments& arguments) {
  const Node* node = nullptr;
  const auto isReady = [&] {
    node = findSeen(arguments[0]);
    return node && !program_.isWaitingForReply();
  };
  if (!waitUntil(isReady)) {
    return node ? kReplyPending : kNotVisible;
  }
  turnWheel(middleOf(*node), toInt(arguments[1]));
  runFrame();
  return "";
}

// --- Steps that open something ---

std::string Tour::openPage(const Arguments& arguments) {
  if (!waitForReply()) return kReplyPending;
  if (!program_.openPage(toInt(arguments[0]))) return "there is no such page";
  runFrame();
  return "";
}

std::string Tour::openGlintExchange(const Arguments&) {
  program_.openGlintExchange();
  return "";
}

// --- Other steps ---

std::string Tour::runForSeconds(const Arguments& arguments) {
  run(toFloat(arguments[0]));
  return "";
}

std::string Tour::shortenWaitForServer(const Arguments&) {
  // Repeat the attempt in each frame, because the game may send the request only a moment after the last step.
  constexpr float kMostSecondsUntilRequest = 1;
  const bool wasWaiting = waitUntil(program_.shortenWaitForServer, kMostSecondsUntilRequest);
  return wasWaiting ? "" : "no reply is pending";
}

std::string Tour::saveScreenshot(const Arguments& arguments) {
  const std::string& file = arguments[0];
  std::error_code ignoredError;  // without the folder, saveScreenshot fails and reports it
  std::filesystem::create_directories(std::filesystem::absolute(file).parent_path(), ignoredError);
  return director().saveScreenshot(file) ? "" : "the screenshot cannot be saved";
}

std::string Tour::savePlayer(const Arguments&) {
  if (!waitForReply()) return kReplyPending;
  std::ofstream(playerFile()) << program_.describePlayer();
  return "";
}

std::string Tour::comparePlayer(const Arguments&) {
  std::ifstream file(playerFile());
  const std::string before(std::istreambuf_iterator<char>(file), {});
  std::string now;
  const auto isSame = [&] {
    now = program_.describePlayer();
    return now == before;
  };
  if (waitUntil(isSame)) return "";
  return "the player has changed\nlines that are gone:" + linesOnlyIn(before, now) +
         "\nnew lines:" + linesOnlyIn(now, before);
}

// --- Time ---

// Runs a frame. Returns the seconds by which the game has advanced. Does nothing once the program has ended.
float Tour::runFrame() {
  if (hasProgramEnded_) return 0;
  const std::optional<float> seconds = program_.runFrame();
  if (!seconds) hasProgramEnded_ = true;
  return seconds.value_or(0);
}

// Lets the game run for some seconds of its own time. Runs at least one frame.
void Tour::run(float seconds) {
  float secondsPassed = 0;
  do {
    secondsPassed += runFrame();
  } while (secondsPassed < seconds && !hasProgramEnded_);
}

// Lets the game run until the condition is true. Returns false if this takes longer than `seconds`, both in the game's
// time and in real time: the game may run fast, but a server needs real time for its reply.
bool Tour::waitUntil(const std::function<bool()>& condition, float seconds) {
  const double deadline = steadyClock() + seconds;
  float secondsPassed = 0;
  while (!condition()) {
    const bool isTimeUp = secondsPassed >= seconds && steadyClock() >= deadline;
    if (hasProgramEnded_ || isTimeUp) return false;
    secondsPassed += runFrame();
  }
  return true;
}

// Waits until no reply is pending. Returns false if this takes too long.
bool Tour::waitForReply() {
  return waitUntil([&] { return !program_.isWaitingForReply(); });
}
