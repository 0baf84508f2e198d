#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/Node.h"

// Plays the program like a person: by taps, and in the game's clock. A tour is a text file with one step a line, and
// lines that begin with # for comments:
//
//   wait NAME [SECONDS]       until a node of that name can be seen
//   gone NAME [SECONDS]       until none can be seen any more
//   tap NAME, or tap X Y      touches the node's centre, or a point of the design space
//   twice NAME, or twice X Y  taps, and again after 0.1 seconds, whatever is there by then. While an answer is pending
//                             it goes on so, until one tap has found what the answer has brought
//   hold NAME SECONDS         keeps a finger on it
//   drag X Y X Y              from the first point to the second
//   down FINGER X Y           puts a finger down, one of several that are numbered from 1; it stays for the next steps
//   move FINGER X Y           and moves it within a frame
//   lift FINGER               where it is
//   type NAME TEXT            replaces the text of an input
//   write TEXT                goes on typing in the input that is open
//   text NAME TEXT            until the node shows TEXT, or more around it
//   tip TEXT                  until a floating tip of the last five seconds has TEXT in it
//   key back, or key menu     presses the phone's key
//   key escape|tab|return     presses that one at a desk
//   wheel NAME NOTCHES        turns the mouse wheel over the node's centre: up, or below 0 down
//   exchange                  opens the exchange of the partner's currency, as the platform side does
//   page NUMBER               opens a page, as the game's buttons do
//   run SECONDS               lets the game run
//   lost                      the answer that the game waits for won't come: nobody waits for it in real time
//   shot FILE                 saves what is on screen as a PNG
//   keep                      writes down what the player owns and is
//   same                      until he owns and is what was written down, also before the program was started anew
//
// A NAME such as row1/m_pBtnBuy means the node in the row. #N as TEXT stands for text N of the string table, up to its
// first directive. Of several nodes with one name the topmost counts. What a step needs may be 15 seconds in coming,
// taps and drags wait until no answer is pending. The steps for single fingers wait for nothing.
class Tour {
 public:
  // What a tour wants from the program.
  struct Program {
    // Runs for one frame. Gives its length in the game's clock, and none when the program has ended.
    std::function<std::optional<float>()> frame;
    std::function<bool()> isBusy;                              // an answer is pending
    std::function<bool()> giveUpAnswer;                        // it won't come; false when none is pending
    std::function<bool(const std::string& text)> wasTipShown;  // one of the last five seconds with the text in it
    std::function<bool(int number)> openPage;                  // false when there is none
    std::function<void()> openExchange;                        // of the partner's currency
    std::function<std::string()> describePlayer;               // what he owns and is, one thing a line
  };
  explicit Tour(Program program) : program_(std::move(program)) {}

  // False when a step did not hold; then it has said which one, why, and what is on stage.
  bool play(const std::string& file);

 private:
  static constexpr float kPatience = 15;
  using Words = std::vector<std::string>;

  // These give the reason why a step does not hold, or "".
  std::string carryOut(const Words& words);
  std::string tap(const std::string& name, float seconds = 0);
  void tapAgain();
  std::string type(const std::string& name, const std::string& text);
  std::string checkTip(const std::string& text);
  std::string checkText(const std::string& name, const std::string& text);
  std::string checkPlayer();

  void touch(engine::Point from, engine::Point to, float seconds = 0);
  std::string moveFinger(const Words& words);
  void run(float seconds);
  bool until(const std::function<bool()>& holds, float seconds = kPatience);

  const Program program_;
  engine::Point tapped_;
  std::map<int, engine::Point> fingers_;  // those of single steps
  bool ended_ = false;
};
