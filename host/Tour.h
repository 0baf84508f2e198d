#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/Node.h"

// Plays a *tour*: a text file whose steps use the program as a person does. Tours are tests, and make screenshots. Each
// line is a step. Empty lines and lines that begin with # are ignored.
//
// Steps that wait until something is true:
//   wait NAME [SECONDS]     a node with this name can be seen
//   gone NAME [SECONDS]     no node with this name can be seen
//   text NAME TEXT          the node shows TEXT, or a longer text that contains it
//   tip TEXT                a floating tip of the last five seconds contains TEXT
//   same                    the player has the same possessions and progress as at the last step `keep`, even if the
//                           program has ended since then
//
// Steps that first wait until no reply is pending:
//   tap NAME, tap X Y       taps the middle of a node, or a point of the design space
//   twice NAME, twice X Y   taps there, and again 0.1 seconds later, even if another node is there by then. While a
//                           reply is pending, goes on until one tap has followed the reply
//   hold NAME SECONDS       holds a finger on the middle of a node
//   drag X Y X Y            moves a finger from the first point to the second
//   type NAME TEXT          replaces the text of an input field
//   wheel NAME NOTCHES      turns the mouse wheel over a node: up, or down if NOTCHES is negative
//   key escape|tab|return   presses a key of the desktop's keyboard
//   page NUMBER             opens a page: see Classes/Base/Pages.h
//   keep                    saves a list of the player's possessions and progress
//
// Steps that don't wait:
//   down FINGER X Y         puts a finger on the screen, where it stays during the next steps. The fingers have numbers
//                           from 1
//   move FINGER X Y         moves this finger to another point within one frame
//   lift FINGER             lifts this finger
//   write TEXT              adds to the text of the open input field
//   key back|menu           presses a key of the phone
//   exchange                opens the exchange for the currency of the platform that sells the game
//   run SECONDS             lets the game run
//   lost                    makes the game stop waiting for a reply soon. For replies that the server doesn't send
//   shot FILE               saves a screenshot as a PNG file
//
// NAME can follow the names of ancestors: row1/m_pBtnBuy is a node in row1. Of several nodes, the topmost one counts.
// #N as TEXT means text N of the string table, up to the first %, where the game inserts a value.
//
// A step fails if it has to wait for more than 15 seconds, or for more than SECONDS.
class Tour {
 public:
  // Functions of the program that a tour needs.
  struct Program {
    // Runs a frame. Returns the seconds by which the game has advanced, or null if the program has ended.
    std::function<std::optional<float>()> runFrame;

    std::function<bool()> isWaitingForReply;
    // Makes the game stop waiting for a reply soon. Returns false if it isn't waiting.
    std::function<bool()> shortenWaitForServer;

    // Returns whether a tip of the last five seconds contains the text.
    std::function<bool(const std::string& text)> wasTipShown;
    // Returns the player's possessions and progress, as lines of text.
    std::function<std::string()> describePlayer;

    std::function<bool(int pageId)> openPage;  // returns false if there is no such page
    std::function<void()> openGlintExchange;
  };
  explicit Tour(Program program) : program_(std::move(program)) {}

  // Plays the steps of a file. Returns whether all have succeeded. After the first one that fails, writes to standard
  // error which step it was, why it failed, and which nodes can be seen.
  bool play(const std::string& file);

 private:
  using Arguments = std::vector<std::string>;
  struct StepKind {
    const char* name;
    size_t fewestArguments;
    size_t mostArguments;
    // Plays a step of this kind. Returns the reason why the step has failed, or "".
    std::string (Tour::*play)(const Arguments& arguments);
  };
  static const StepKind* findStepKind(const std::string& name);
  std::string playStep(const std::string& name, const Arguments& arguments);

  // --- Steps. Each function is the `play` of a StepKind. ---

  std::string waitForNode(const Arguments& arguments);
  std::string waitUntilGone(const Arguments& arguments);
  std::string checkText(const Arguments& arguments);
  std::string checkTip(const Arguments& arguments);

  std::string tap(const Arguments& arguments);
  std::string tapTwice(const Arguments& arguments);
  std::string hold(const Arguments& arguments);
  std::string drag(const Arguments& arguments);
  std::string putFingerDown(const Arguments& arguments);
  std::string moveFinger(const Arguments& arguments);
  std::string liftFinger(const Arguments& arguments);

  std::string replaceText(const Arguments& arguments);
  std::string addText(const Arguments& arguments);
  std::string pressKey(const Arguments& arguments);
  std::string turnWheelOverNode(const Arguments& arguments);

  std::string openPage(const Arguments& arguments);
  std::string openGlintExchange(const Arguments& arguments);

  std::string runFor(const Arguments& arguments);
  std::string shortenWaitForServer(const Arguments& arguments);
  std::string saveScreenshot(const Arguments& arguments);
  std::string savePlayer(const Arguments& arguments);
  std::string comparePlayer(const Arguments& arguments);

  // --- Parts of steps ---

  std::string touchNode(const std::string& name, float seconds);
  void beginTouch(engine::Point point);
  void endTouch(engine::Point point);

  float runFrame();
  void run(float seconds);
  bool waitUntil(const std::function<bool()>& condition, float seconds = kDefaultSeconds);
  bool waitForReply();

  static constexpr float kDefaultSeconds = 15;

  const Program program_;
  bool hasProgramEnded_ = false;
  engine::Point lastTouchEnd_;            // where the step `twice` taps again
  std::map<int, engine::Point> fingers_;  // put down by the step `down`, by their numbers
};
