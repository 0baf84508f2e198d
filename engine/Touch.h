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

  const int id;  // id from the platform, which reuses ids
  const Point start;
  Point previous;  // location before the last movement
  Point location;
  bool hasEnded = false;  // set after notifying all claimers
};

// Passes touches to the nodes that registered for them.
//
// When a touch begins, the dispatcher asks one node after the other by calling onTouchBegan. A node *claims* the touch
// by returning true. Only claimers receive the movements and the end of the touch. A node can be registered as
// *swallowing*: after it has claimed a touch, no further node is asked.
//
// Hidden nodes of the running scene aren't asked. The other nodes are asked in this order:
// 1. Nodes outside the running scene come before those inside. They are invisible helpers, such as the one that ends
//    the typing when a touch begins outside the input field.
// 2. Smaller priorities come first. All nodes inside a swallowing node have the priority of that node.
// 3. Nodes that are drawn on top come first. However, a node that doesn't swallow touches comes before its descendants.
//
// So a popup that swallows all touches keeps them from the page below, while its own buttons still receive them.
class TouchDispatcher {
 public:
  // Registers the node. This replaces an earlier registration of the node and ends the node's claims.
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

  // Advances the timers for resting fingers and repeated taps by `dt` seconds.
  void step(float dt);

  // --- Fingers on the screen ---

  // Seconds after which a motionless finger is *resting*. A resting finger isn't about to tap: perhaps the player just
  // holds the phone by the edge of the screen.
  static constexpr float kSecondsUntilResting = 2;
  // Distance in points that a finger may move and still count as motionless.
  static constexpr float kMotionlessDistance = 10;

  // Whether the screen is touched by a finger that isn't resting.
  bool hasActiveFinger() const;
  // Whether the refresh of the screens must wait, because it could replace something under a finger. Each node limits
  // this delay with Node::maxRefreshDelay.
  bool delaysRefresh() const;
  // Whether a descendant of the node has swallowed the touch.
  bool isSwallowedInside(const Touch& touch, const Node& node) const;

  // --- Repeated taps ---
  //
  // Quick taps at the same place are a *series*. A series belongs to the first button that it hits. All other buttons
  // ignore it, because the player can't mean a button that has just appeared under the finger.

  // Reports a *change*, after which another tap at the same place would have a different effect. For example, a popup
  // has opened or closed, or the same button would buy something again. The dispatcher then ignores the rest of the
  // series. It also ignores a new tap at the same place that comes too early for the player to have seen the change.
  void ignoreRepeatedTaps() { secondsSinceChange_ = 0; }
  // Whether a touch that begins now at this location continues the series, or comes right after a change.
  bool isRepeatedTap(Point location) const;
  // Assigns the current series to the button, unless the series already belongs to another button. Returns false in
  // that case: the button must ignore the tap. `button` describes what the player sees, so a button with a new title
  // counts as another button.
  bool joinTapSeries(const std::string& button);

 private:
  struct Registration {
    Node* node;
    int priority;
    bool swallows;
  };
  struct Finger {
    Ref<Touch> touch;
    std::vector<Node*> claimers;
    bool isSwallowed = false;  // the last claimer swallows the touch
    // Whether the touch has ended. The finger is removed as soon as all claimers have been notified.
    bool isLifted = false;
    // The finger is motionless as long as it stays within kMotionlessDistance of this point.
    Point motionlessPoint = {};
    float secondsMotionless = 0;
  };

  // Does the same as remove(), for the destructor of Object: by then, only the Object part of the node still exists.
  friend class Object;
  void forget(const Object* node);

  std::vector<Registration> sortedRegistrations() const;
  void appendSubtree(const Node& node, std::optional<int> inheritedPriority, std::vector<Registration>& order) const;
  void appendChildren(const Node& node, std::optional<int> inheritedPriority, std::vector<Registration>& order) const;

  using Handler = void (Node::*)(Touch&);
  Finger* findFinger(int id);
  void askNodes(Touch& touch);
  void notifyClaimers(int id, Point location, Handler handler);
  void finish(int id, Point location, Handler handler);

  std::vector<Registration> registrations_;
  std::vector<Finger> fingers_;

  Point lastTapLocation_;
  float secondsSinceLastTap_ = 0;
  // Seconds since the last change. Null after a later touch that wasn't ignored.
  std::optional<float> secondsSinceChange_;
  std::optional<std::string> seriesButton_;  // owner of the current series
};

// Passes the phone's back and menu keys to the nodes that registered for them. The node that registered last receives a
// key first. If it returns false, the node that registered before it is next, and so on.
class KeyDispatcher {
 public:
  void add(Node* node);
  void remove(Node* node);

  // Handles the back key. While the player is typing, the key only closes the on-screen keyboard, and no node receives
  // the key.
  void back();
  void menu();

 private:
  // Does the same as remove(), for the destructor of Object: by then, only the Object part of the node still exists.
  friend class Object;
  void forget(const Object* node);

  void dispatch(bool (Node::*handler)());

  std::vector<Node*> nodes_;  // the newest first
};

}  // namespace engine
