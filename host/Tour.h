#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/Node.h"

// Plays a *tour*: a text file with steps that use the program as a person does. Tours serve as tests and make
// screenshots. Each line contains one step. Empty lines and lines that begin with # are ignored.
//
// Steps that wait until something is true:
//   wait NAME [SECONDS]     a node with this name is visible
//   gone NAME [SECONDS]     no node with this name is visible
//   text NAME TEXT          the node shows TEXT, or a longer text that contains it
//   tip TEXT                a floating tip of the last five seconds contains TEXT
//   compareplayer           the player has the same possessions and progress as at the last step `saveplayer`, even
//                           if the program has been started again since then
//
// Steps that first wait until no reply is pending:
//   tap NAME, tap X Y       taps the middle of a node, or a point of the design space
//   twice NAME, twice X Y   taps like an impatient player: taps the same point again after 0.1 seconds, even if another
//                           node is there by then. If the first tap has sent a request, repeats this until the reply
//                           has arrived, and then taps once more
//   hold NAME SECONDS       holds a finger on the middle of a node
//   drag X Y X Y            moves a finger from the first point to the second
//   type NAME TEXT          replaces the text of an input field
//   wheel NAME NOTCHES      turns the mouse wheel over a node: up, or down if NOTCHES is negative
//   key escape|tab|return   presses a key that only desktops have
//   page NUMBER             opens the page with this Page::Id
//   saveplayer              saves the player's possessions and progress
//
// Steps that don't wait for replies:
//   down FINGER X Y         puts a finger on the screen, where it stays during the next steps. FINGER is 1 or higher
//   move FINGER X Y         moves this finger to another point
//   lift FINGER             lifts this finger
//   write TEXT              adds TEXT to the open input field
//   key back|menu           presses a key of the phone
//   exchange                opens the exchange for glint, the currency of the platform that sells the game
//   run SECONDS             lets the game run for this time
//   noreply                 makes the game give up the pending reply soon, because the server never sends it
//   shot FILE               saves a screenshot as a PNG file
//
// NAME is the name of a visible node. If several nodes have the name, the topmost one is used. With row1/m_pBtnBuy,
// only a node m_pBtnBuy inside a node row1 is used.
//
// TEXT can be #N for text N of the string table. This text counts only up to its first %, where the game inserts a
// value.
//
// The tour ends with the first step that fails. A step fails if it has waited for 15 seconds, or in `wait` and `gone`
// for SECONDS.
class Tour {
 public:
  // Functions of the program that a tour uses.
  struct Program {
    // Runs a frame. Returns the seconds by which the game has advanced, or null if the program has ended.
    std::function<std::optional<float>()> runFrame;

    std::function<bool()> isWaitingForReply;
    // Makes the game stop waiting for a reply soon. Returns false if it isn't waiting.
    std::function<bool()> shortenWaitForServer;

    // Returns whether a tip that contains the text was shown in the last five seconds.
    std::function<bool(const std::string& text)> wasTipShown;
    // Returns the player's possessions and progress, as lines of text.
    std::function<std::string()> describePlayer;

    std::function<bool(int pageId)> openPage;  // returns false if there is no such page
    std::function<void()> openGlintExchange;
  };
  explicit Tour(Program program) : program_(std::move(program)) {}

  // Plays the steps of a file. Returns whether all of them have succeeded. If one fails, writes to standard error which
  // step it is, why it has failed, and which nodes are visible.
  bool play(const std::string& file);

 private:
  using Arguments = std::vector<std::string>;
  struct StepKind {
    const char* name;
    size_t minArguments;
    size_t maxArguments;
    // Plays a step of this kind. Returns the reason why the step has failed, or "" if it has succeeded.
    std::string (Tour::*play)(const Arguments& arguments);
  };
  static const StepKind* findStepKind(const std::string& name);
  std::string playStep(const std::string& name, const Arguments& arguments);

  // --- One function for each kind of step: see findStepKind ---

  std::string waitForNode(const Arguments& arguments);
  std::string waitUntilGone(const Arguments& arguments);
  std::string checkText(const Arguments& arguments);
  std::string checkTip(const Arguments& arguments);
  std::string comparePlayer(const Arguments& arguments);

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
  std::string runForSeconds(const Arguments& arguments);
  std::string shortenWaitForServer(const Arguments& arguments);
  std::string saveScreenshot(const Arguments& arguments);
  std::string savePlayer(const Arguments& arguments);

  // --- Functions that several steps use ---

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
  engine::Point lastTouchEnd_;            // end of the last single-finger touch
  std::map<int, engine::Point> fingers_;  // fingers on the screen after the steps `down` and `move`, by number
};
