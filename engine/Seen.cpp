#include "engine/Seen.h"

#include <algorithm>

#include "engine/BitmapLabel.h"
#include "engine/Director.h"
#include "engine/Label.h"

namespace engine {
namespace {

// Whether a part of the range from `low` to `high` is visible.
bool isPartVisible(float low, float high, float visibleLow, float visibleHigh) {
  // A node without width or height, such as an empty label, counts as visible if its position lies in the visible area.
  const bool isEmpty = low == high;
  if (isEmpty) return low >= visibleLow && low <= visibleHigh;
  return std::max(low, visibleLow) < std::min(high, visibleHigh);
}

// Calls the function for the node and its descendants, if a part of them lies in the visible area.
void forEachSeenInside(Rect visibleArea, Node& node, const std::function<void(Node&)>& function) {
  if (!node.isVisible()) return;

  const Rect box = node.toWorld().apply(Rect{{}, node.size()});
  const bool isSeen = isPartVisible(box.left(), box.right(), visibleArea.left(), visibleArea.right()) &&
                      isPartVisible(box.bottom(), box.top(), visibleArea.bottom(), visibleArea.top());
  if (isSeen) function(node);

  if (node.clipsChildren()) visibleArea = visibleArea.intersection(box);
  for (const auto children = node.children(); const Ref<Node>& child : children) {
    forEachSeenInside(visibleArea, *child, function);
  }
}

// Whether the node has the last name of the path, and ancestors with the other names, in this order.
bool matches(const Node& node, const std::string& path) {
  const size_t slash = path.rfind('/');
  if (slash == path.npos) return node.name() == path;
  if (node.name() != path.substr(slash + 1)) return false;

  const std::string ancestorPath = path.substr(0, slash);
  for (const Node* ancestor = node.parent(); ancestor; ancestor = ancestor->parent()) {
    if (matches(*ancestor, ancestorPath)) return true;
  }
  return false;
}

}  // namespace

void forEachSeen(const std::function<void(Node&)>& function) {
  if (director().scene()) forEachSeen(*director().scene(), function);
}

void forEachSeen(Node& node, const std::function<void(Node&)>& function) {
  const Rect designSpace{{}, director().view().designSize()};
  forEachSeenInside(designSpace, node, function);
}

Node* findSeen(const std::string& path) {
  Node* topmost = nullptr;
  forEachSeen([&](Node& node) {
    if (matches(node, path)) topmost = &node;
  });
  return topmost;
}

Point middleOf(const Node& node) { return node.toWorldSpace({node.size().width / 2, node.size().height / 2}); }

std::string seenText(Node& node) {
  std::string text;
  forEachSeen(node, [&](Node& part) {
    if (const auto* label = dynamic_cast<Label*>(&part)) text += label->text();
    if (const auto* label = dynamic_cast<BitmapLabel*>(&part)) text += label->text();
  });
  return text;
}

}  // namespace engine
