#include "engine/Seen.h"

#include <algorithm>

#include "engine/BitmapLabel.h"
#include "engine/Director.h"
#include "engine/Label.h"

namespace engine {
namespace {

bool overlap(float low, float high, float windowLow, float windowHigh) {
  // An empty text has no width, and still a place.
  if (low == high) return low >= windowLow && low <= windowHigh;
  return std::max(low, windowLow) < std::min(high, windowHigh);
}

void meetSeen(Node& node, Rect window, const std::function<void(Node&)>& meet) {
  if (!node.isVisible()) return;
  const Rect box = node.toWorld().apply(Rect{{}, node.size()});
  if (overlap(box.left(), box.right(), window.left(), window.right()) &&
      overlap(box.bottom(), box.top(), window.bottom(), window.top())) {
    meet(node);
  }
  if (node.clipsChildren()) window = window.intersection(box);
  for (const auto children = node.children(); const Ref<Node>& child : children) {
    meetSeen(*child, window, meet);
  }
}

bool isCalled(const Node& node, const std::string& path) {
  const size_t slash = path.rfind('/');
  if (slash == path.npos) return node.name() == path;
  if (node.name() != path.substr(slash + 1)) return false;
  const std::string around = path.substr(0, slash);
  for (const Node* outer = node.parent(); outer; outer = outer->parent()) {
    if (isCalled(*outer, around)) return true;
  }
  return false;
}

}  // namespace

void forEachSeen(Node& node, const std::function<void(Node&)>& meet) {
  meetSeen(node, Rect{{}, director().view().design()}, meet);
}
void forEachSeen(const std::function<void(Node&)>& meet) {
  if (director().scene()) forEachSeen(*director().scene(), meet);
}

Node* findVisible(const std::string& path) {
  Node* topmost = nullptr;
  forEachSeen([&](Node& node) {
    if (isCalled(node, path)) topmost = &node;
  });
  return topmost;
}

Point middleOf(const Node& node) { return node.toWorldSpace({node.size().width / 2, node.size().height / 2}); }

std::string seenText(Node& node) {
  std::string text;
  forEachSeen(node, [&](Node& part) {
    if (const auto* label = dynamic_cast<Label*>(&part)) text += label->text();
    if (const auto* digits = dynamic_cast<BitmapLabel*>(&part)) text += digits->text();
  });
  return text;
}

}  // namespace engine
