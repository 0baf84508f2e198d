#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/Geometry.h"
#include "engine/Ref.h"

namespace engine {

class Node;

// The contact of one finger with the screen, from its beginning to its end. All points are in the design space.
class Touch : public Object {
 public:
  Touch(int touchId, Point point) : id(touchId), start(point), previous(point), location(point) {}

  const int id;  // given by the platform, which uses it again for later touches
  const Point start;
  Point previous;  // location before the last movement
  Point location;
  bool isOver = false;  // true once all claimers have received the end
};

// Passes touches to the nodes that registered for them.
//
// A node claims a touch by returning true from onTouchBegan. Only claimers receive the movements and the end of the
// touch. A node can be registered as *swallowing*: if it claims a touch, no further node is asked.
//
// These rules decide in which order the nodes are asked, beginning with the first rule:
// 1. Nodes outside the running scene come before all others. Of the nodes in the scene, only visible ones are asked.
// 2. Smaller priorities come first. Inside a swallowing node, all nodes have the priority of that node.
// 3. Nodes that are drawn on top come first. A swallowing node comes after its descendants, any other node before them.
//    So a popup that swallows all touches keeps them from the page below, while its own buttons still receive them.
class TouchDispatcher {
 public:
  // Registers the node. An earlier registration of the node ends, together with its claims.
  void add(Node* node, int priority = 0, bool swallows = false);
  void remove(Node* node);
  bool has(const Node* node) const;
  void setPriority(Node* node, int priority);  // ignored if the node isn't registered

  // --- Touches, as the platform reports them ---

  void began(int id, Point location);
  void moved(int id, Point location);
  void ended(int id, Point location);
  void cancelled(int id);
  void cancelAll();

  // Lets `dt` seconds pass, by which resting fingers and quick taps are recognised.
  void step(float dt);

  // --- Fingers on the screen ---

  // Seconds without movement after which a finger is *resting*. Players hold their phones by the edge of the screen, so
  // a resting finger isn't about to tap.
  static constexpr float kResting = 2;
  // Distance in points that a finger may move and still count as motionless.
  static constexpr float kTremble = 10;

  // Whether a finger that isn't resting touches the screen.
  bool isDown() const;
  // Whether screens must not be refreshed now, because the refresh could replace something under a finger. See
  // Node::holdsFor.
  bool isHolding() const;
  // Whether the touch was swallowed by a descendant of the node.
  bool isTakenInside(const Touch& touch, const Node& node) const;

  // --- Repeated taps ---
  //
  // Quick taps at the same place are a *series*. It belongs to the first button that it hits, and all other buttons
  // ignore it, because the player can't have meant a button that has just appeared under the finger.

  // Ignores the rest of the current series, because a tap at its place would now have another effect: a page or popup
  // has opened or closed, or the same button would buy something again. Also ignores a tap at this place that follows
  // the change too quickly for the player to have seen it.
  void ignoreRepeatedTaps() { secondsSinceChange_ = 0; }
  // Whether a touch that began now at this location would continue the series, or follow a change too quickly.
  bool isRepeatedTap(Point location) const;
  // Gives the current series to this button, unless it belongs to another one. Returns whether it belongs to this
  // button. `button` describes what the player sees, so a button with a new title counts as another one.
  bool isMeantFor(const std::string& button);

 private:
  struct Registration {
    Node* node;
    int priority;
    bool swallows;
  };
  struct Finger {
    Ref<Touch> touch;
    std::vector<Node*> claimers;
    bool isSwallowed = false;  // by the last claimer
    bool isLifted = false;     // the claimers are receiving the end
    Point restingPlace = {};
    float secondsRested = 0;  // time spent at the resting place
  };
  friend class Object;

  Finger* findFinger(int id);
  void forget(const Object* node);  // the destructor of Object calls it, when the node is no longer a Node

  std::vector<Registration> sortedRegistrations() const;
  void appendSubtree(const Node& node, std::optional<int> inheritedPriority, std::vector<Registration>& order) const;
  void appendChildren(const Node& node, std::optional<int> inheritedPriority, std::vector<Registration>& order) const;

  using Handler = void (Node::*)(Touch&);
  void offerToNodes(Touch& touch);
  void notifyClaimers(int id, Point location, Handler handler);
  void finish(int id, Point location, Handler handler);

  std::vector<Registration> registrations_;
  std::vector<Finger> fingers_;

  Point lastTapLocation_;
  float secondsSinceLastTap_ = 0;
  // Seconds since ignoreRepeatedTaps(). Null once a later touch was passed to the nodes.
  std::optional<float> secondsSinceChange_;
  std::optional<std::string> seriesButton_;  // the button to which the current series belongs
};

// Passes the phone's back and menu keys to the nodes that registered for them, the newest first, until a node returns
// true.
class KeyDispatcher {
 public:
  void add(Node* node);
  void remove(Node* node);

  // Handles the back key. While the player is typing, this key only ends the typing, because it closes the keyboard on
  // the screen.
  void back();
  void menu();

 private:
  friend class Object;
  void forget(const Object* node);  // the destructor of Object calls it, when the node is no longer a Node
  void dispatch(bool (Node::*handler)());

  std::vector<Node*> nodes_;
};

}  // namespace engine
