#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/Geometry.h"
#include "engine/Ref.h"

namespace engine {

class Node;

// One finger on the screen, in the design space.
class Touch : public Object {
 public:
  Touch(int touchId, Point point) : id(touchId), start(point), previous(point), location(point) {}

  const int id;
  const Point start;
  Point previous;
  Point location;
  bool isOver = false;  // everybody has heard of its end
};

// Hands touches to the nodes that registered for them, as the player sees them: what is drawn on top is asked first,
// and what is hidden is not asked. A node that swallows is asked after all that stands in it, any other before that. So
// a layer that swallows everything keeps the touches from what lies below, and its own buttons and lists still answer.
//
// A node claims a touch by answering true to onTouchBegan; only claimers hear how it goes on, and a claimer that
// swallows ends the search. Smaller priorities are asked before all that; what stands in a node that swallows has its
// priority. Nodes that stand on no stage hear of every touch first.
//
// A series of quick taps means the first button that it hits. What hits none changes nothing; another button, or one
// that says something else by then, hears nothing of the series, nor does what has opened in between. Where that looks
// the same, whoever has changed it says so by ignoreRepeatedTaps. Nobody sees and taps within a moment: what comes that
// soon after a change, at the place of the last tap, goes on with the series, too.
class TouchDispatcher {
 public:
  void add(Node* node, int priority = 0, bool swallows = false);  // a registered node moves to its new place
  void remove(Node* node);
  bool has(const Node* node) const;
  void setPriority(Node* node, int priority);  // nothing for a node that is not registered

  // People hold their phones by the edge of the screen: a finger counts for as long as what it is on says, and no
  // longer once it is being lifted.
  static constexpr float kResting = 2;   // seconds after which a finger means no tap
  static constexpr float kTremble = 10;  // points that it moves without meaning it
  bool isHolding() const;                // something that must stay under it
  bool isDown() const;                   // anywhere
  // Whether the touch was swallowed by something that stands in the node.
  bool isTakenInside(const Touch& touch, const Node& node) const;

  void began(int id, Point location);
  void moved(int id, Point location);
  void ended(int id, Point location);
  void cancelled(int id);
  void cancelAll();

  // A tap there means something else now: a page or popup has opened, or closed, or what was bought would be bought
  // once more.
  void ignoreRepeatedTaps() { groundAge_ = 0; }
  // Whether a touch there, now, could be the second half of a double tap, or come too soon to mean what has changed.
  bool isRepeatedTap(Point location) const;
  // Asked by a button that the touch which has just begun hits, by what the player sees of it: whether it was meant.
  bool isMeantFor(const std::string& button);
  void step(float dt);

 private:
  struct Entry {
    Node* node;
    int priority;
    bool swallows;
  };
  struct Finger {
    Ref<Touch> touch;
    std::vector<Node*> claimers;
    bool swallowed = false;  // by the last of them
    bool isLifted = false;   // its end is being told
    Point place = {};        // where it has been for so many seconds, but for trembling
    float rested = 0;
  };
  friend class Object;

  Finger* finger(int id);
  std::vector<Entry> inOrder() const;
  void tellClaimers(int id, Point location, bool last, void (Node::*method)(Touch&));
  void forget(const Object* node);

  std::vector<Entry> entries_;
  std::vector<Finger> fingers_;
  // In seconds. Once a touch means what has opened, that is new no longer.
  static constexpr float kOld = 1e6f;
  float groundAge_ = kOld, sinceLifted_ = 0;
  Point lifted_;                      // where the last touch ended
  std::optional<std::string> meant_;  // by this series of taps
};

// The phone's back and menu keys, for the nodes that registered, newest first. The first that answers true ends the
// search. Back ends typing first, as it puts away the keyboard on the screen.
class KeyDispatcher {
 public:
  void add(Node* node);
  void remove(Node* node);
  void back();
  void menu();

 private:
  friend class Object;
  void tell(bool (Node::*method)());
  void forget(const Object* node);

  std::vector<Node*> nodes_;
};

}  // namespace engine
