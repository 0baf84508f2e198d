#pragma once

#include <string>

#include "engine/Node.h"
#include "engine/ScrollView.h"

namespace Halvorn {

// Shows a long text in a <scroll> of the layout, in place of the one before: lines wrap, and what is too long scrolls.
void showLongText(const engine::Ref<engine::ScrollView>& view, const std::string& text, engine::Color color);

}  // namespace Halvorn
