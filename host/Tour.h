#pragma once

#include <functional>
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
//   drag X Y X Y              from the first point to the second
//   type NAME TEXT            replaces the text of an input
//   text NAME TEXT            until the node shows TEXT, or more around it
//   tip TEXT                  until a floating tip of the last five seconds has TEXT in it
//   key back, or key menu     presses the phone's key
//   run SECONDS               lets the game run
//   shot FILE                 saves what is on screen as a PNG
//
// A NAME such as row1/m_pBtnBuy means the node in the row. #N as TEXT stands for text N of the string table, up to its first directive. Of several nodes with one name the
// topmost counts. What a step needs may be 15 seconds in coming.
class Tour {
 public:
  // Lets the game run for one frame. Gives the frame's length in the game's clock, and none when the program has ended.
  using Frame = std::function<std::optional<float>()>;
  explicit Tour(Frame frame) : frame_(std::move(frame)) {}

  // Whether a floating tip of the last five seconds has the text in it.
  using TipShown = std::function<bool(const std::string& text)>;
  void setTips(TipShown shown) { tipShown_ = std::move(shown); }

  // False when a step did not hold; then it has said which one, why, and what is on stage.
  bool play(const std::string& file);

 private:
  static constexpr float kPatience = 15;
  using Words = std::vector<std::string>;

  // These give the reason why a step does not hold, or "".
  std::string carryOut(const Words& words);
  std::string tap(const std::string& name);
  std::string type(const std::string& name, const std::string& text);
  std::string checkTip(const std::string& text);
  std::string checkText(const std::string& name, const std::string& text);

  void touch(engine::Point from, engine::Point to);
  void run(float seconds);
  bool until(const std::function<bool()>& holds, float seconds = kPatience);

  Frame frame_;
  TipShown tipShown_ = [](const std::string&) { return false; };
  bool ended_ = false;
};
