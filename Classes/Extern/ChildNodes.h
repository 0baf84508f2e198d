#pragma once

#include <string>

#include "engine/Label.h"

// Access to the nodes of a layout by their names, for rows and cells that have no screen class of their own.
namespace Halvorn {

// Returns the node with this name, or null if the layout lacks it or if it isn't a `Kind`:
//
//   if (auto* fight = findChild<engine::Button>(*row, "fight")) fight->setEnabled(isNext);
template <class Kind>
Kind* findChild(const engine::Node& layout, const std::string& name) {
  return dynamic_cast<Kind*>(layout.find(name));
}

// Sets the text of the label with this name. Does nothing if there is no such label.
inline void setChildText(const engine::Node& layout, const std::string& name, const std::string& text) {
  if (auto* label = findChild<engine::Label>(layout, name)) label->setText(text);
}

}  // namespace Halvorn
