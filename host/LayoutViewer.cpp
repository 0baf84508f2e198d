#include "host/LayoutViewer.h"

#include <ranges>

#include "Classes/Base/Screens.h"
#include "Classes/Core/Strings.h"
#include "engine/Director.h"
#include "engine/Layout.h"

using engine::director;

namespace {

// A screen without functions. Layouts name the classes of their screens, but most screens of the game work only while
// the rest of the game is running. So the viewer creates this class instead of them.
class EmptyScreen : public engine::Layer, public engine::LayoutOwner {
  // Returns a click handler that does nothing, whatever its name is in the layout.
  engine::ClickHandler resolveHandler(const std::string&) override {
    return [](engine::Node*) {};
  }
};

// Registers EmptyScreen under the names of all screens.
void registerEmptyScreens() {
  Halvorn::Screens::registerAll();
  const auto classes = engine::layoutClasses().all();  // a copy, because the loop replaces the classes
  for (const std::string& name : std::views::keys(classes)) {
    engine::layoutClasses().add(name, [] { return engine::make<EmptyScreen>(); });
  }
}

}  // namespace

bool LayoutViewer::start() {
  Halvorn::initializeGameString();
  engine::setLayoutTexts([](int id) { return std::string(Halvorn::GameString(static_cast<uint32_t>(id))); });
  registerEmptyScreens();

  const auto layout = engine::readLayout(layoutFile_);
  if (!layout) return false;
  const auto scene = engine::Node::create();
  scene->addChild(layout);
  director().runScene(scene);
  return true;
}

void LayoutViewer::pause() { director().stop(); }

void LayoutViewer::resume() { director().start(); }
