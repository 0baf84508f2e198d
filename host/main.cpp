#include <SDL.h>

#include <cstdio>
#include <filesystem>
#include <memory>

#include "Classes/Base/Screens.h"
#include "Classes/Base/Tips.h"
#include "Classes/Core/Strings.h"
#include "app/Game.h"
#include "engine/Files.h"
#include "engine/Layout.h"
#include "host/Desktop.h"
#include "host/DesktopPlatform.h"
#include "host/Options.h"
#include "host/Tour.h"

using engine::director;

namespace {

// Stands in for the game's own classes, which need the rest of the game.
class AnyScreen : public engine::Layer, public engine::LayoutOwner {
  engine::ClickHandler resolveHandler(const std::string&) override {
    return [](engine::Node*) {};
  }
};

// Shows a layout, for those who draw one.
class LayoutViewer : public engine::Application {
 public:
  explicit LayoutViewer(std::string file) : file_(std::move(file)) {}
  bool start() override {
    Halvorn::initializeGameString();
    engine::setLayoutTexts([](int id) { return std::string(Halvorn::GameString(static_cast<uint32_t>(id))); });
    Halvorn::Screens::registerAll();
    for (const auto classes = engine::layoutClasses().all(); const auto& [name, create] : classes)
      engine::layoutClasses().add(name, [] { return engine::make<AnyScreen>(); });
    const auto scene = engine::Node::create();
    scene->addChild(engine::readLayout(file_));
    director().runScene(scene);
    return !scene->children().empty();
  }
  void pause() override { director().stop(); }
  void resume() override { director().start(); }

 private:
  std::string file_;
};

std::string userFolder() {
  char* const path = SDL_GetPrefPath(nullptr, "halvorn");
  const std::string folder = path ? path : ".";
  SDL_free(path);
  return folder;
}

}  // namespace

int main(int count, char** arguments) {
  const std::optional<Options> options = readOptions(count, arguments);
  if (!options) return 2;
  engine::files::setRoots({options->content});
  engine::files::setWritablePath(options->data.empty() ? userFolder() : options->data);
  std::error_code ignored;
  std::filesystem::create_directories(engine::files::writablePath(), ignored);

  Desktop desktop(*options);
  if (!desktop.open()) return 1;
  Halvorn::Platform::setBridge(std::make_shared<DesktopPlatform>());
  std::unique_ptr<engine::Application> application;
  if (options->layout.empty()) {
    application = std::make_unique<Halvorn::GameApplication>();
  } else {
    application = std::make_unique<LayoutViewer>(options->layout);
  }
  bool held = desktop.start(*application);
  if (held && !options->tour.empty()) {
    Tour tour([&] { return desktop.frame(); });
    tour.setTips(Halvorn::wasTipShown);
    held = tour.play(options->tour);
  } else if (held) {
    while (desktop.frame()) {
    }
  }
  application.reset();
  director().reset();
  return held ? 0 : 1;
}
