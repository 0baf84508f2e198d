#pragma once

#include <string>

#include "engine/Label.h"

// For rows and cells, which have a layout but no class of their own.
namespace Halvorn {

// The node of that name, as what it is; none when there is no such thing.
//
//   if (auto* fight = findChild<engine::Button>(*row, "fight")) fight->setEnabled(isNext);
template <class Kind>
Kind* findChild(const engine::Node& layout, const std::string& name) {
  return dynamic_cast<Kind*>(layout.find(name));
}

// Writes into the label of that name.
inline void setChildText(const engine::Node& layout, const std::string& name, const std::string& text) {
  if (auto* label = findChild<engine::Label>(layout, name)) label->setText(text);
}

}  // namespace Halvorn
