#pragma once

#include <functional>
#include <string>

#include "engine/Node.h"

// Functions for code that uses the game like a person, such as tours and tests. They find only what a person can see.
//
// A node is *seen* if it and its ancestors are visible, and a part of it lies inside the design space and inside the
// boxes of all ancestors that clip their children. In contrast, Node::isShown doesn't check where the node lies.
namespace engine {

// Calls the function for each node that a person can see, in drawing order.
void forEachSeen(const std::function<void(Node&)>& function);              // searches the whole scene
void forEachSeen(Node& node, const std::function<void(Node&)>& function);  // searches the subtree of this node

// Returns the topmost node with this name that a person can see, or null. The path can begin with names of ancestors:
// "row1/m_pBtnBuy" finds m_pBtnBuy only inside a node with the name row1.
Node* findSeen(const std::string& path);

// Returns the middle of the node in the design space. This is where a person would tap.
Point middleOf(const Node& node);

// Returns the texts of all labels in the node's subtree that a person can see, joined without separators.
std::string seenText(Node& node);

}  // namespace engine
