#pragma once

#include <functional>
#include <string>

#include "engine/Node.h"

// What a person sees on stage, for those who play by themselves: tours and tests.
namespace engine {

// Meets the nodes of the scene, or of a subtree, that can be seen, in the order of drawing.
void forEachSeen(const std::function<void(Node&)>& meet);
void forEachSeen(Node& node, const std::function<void(Node&)>& meet);

// The topmost node of that name that can be seen. "row1/m_pBtnBuy" is one that stands in row1.
Node* findVisible(const std::string& path);

Point middleOf(const Node& node);  // on the stage: where a tap is meant for it

// Of the labels in it, one after the other.
std::string seenText(Node& node);

}  // namespace engine
