#include "host/LayoutViewer.h"

#include <ranges>

#include "Classes/Base/Screens.h"
#include "Classes/Core/Strings.h"
#include "engine/Director.h"
#include "engine/Layout.h"

using engine::director;

namespace {

// Takes the place of the game's screens, which can't be created without the rest of the game.
class EmptyScreen : public engine::Layer, public engine::LayoutOwner {
  engine::ClickHandler resolveHandler(const std::string&) override {
    return [](engine::Node*) {};
  }
};

void replaceScreenClasses() {
  Halvorn::Screens::registerAll();
  const auto classes = engine::layoutClasses().all();  // a copy, because the loop changes the classes
  for (const std::string& name : std::views::keys(classes)) {
    engine::layoutClasses().add(name, [] { return engine::make<EmptyScreen>(); });
  }
}

}  // namespace

bool LayoutViewer::start() {
  Halvorn::initializeGameString();
  engine::setLayoutTexts([](int id) { return std::string(Halvorn::GameString(static_cast<uint32_t>(id))); });
  replaceScreenClasses();

  const auto layout = engine::readLayout(layoutFile_);
  if (!layout) return false;
  const auto scene = engine::Node::create();
  scene->addChild(layout);
  director().runScene(scene);
  return true;
}

void LayoutViewer::pause() { director().stop(); }

void LayoutViewer::resume() { director().start(); }
