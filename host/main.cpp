#include <SDL.h>

#include <chrono>
#include <cstdio>
#include <filesystem>
#include <memory>

#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Screens.h"
#include "Classes/Base/Tips.h"
#include "Classes/Core/Logger.h"
#include "Classes/Core/Strings.h"
#include "Classes/GameLogic/State/Hub.h"
#include "Classes/NetWork/GameNet.h"
#include "app/EntryPoints.h"
#include "app/Game.h"
#include "engine/Files.h"
#include "engine/Layout.h"
#include "engine/Log.h"
#include "host/ChatServer.h"
#include "host/Desktop.h"
#include "host/DesktopPlatform.h"
#include "host/Options.h"
#include "host/PlayerText.h"
#include "host/Tour.h"
#include "sdk/Voice.h"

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
    for (const auto classes = engine::layoutClasses().all(); const auto& [name, create] : classes) {
      engine::layoutClasses().add(name, [] { return engine::make<AnyScreen>(); });
    }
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

// Goes through the login pages without a tap, until the hub shows, and past the board with the day's events. After a
// while it leaves them to the player.
void logIn(const std::string& account, Desktop& desktop) {
  using namespace Halvorn;
  const size_t colon = std::min(account.find(':'), account.size());
  const char* const secret = std::getenv("HALVORN_PASSWORD");
  const std::string name = account.substr(0, colon);
  const std::string password = colon < account.size() ? account.substr(colon + 1) : secret ? secret : "";
  const auto patience = std::chrono::steady_clock::now() + std::chrono::seconds(30);
  bool asked = false;
  while (Game::g_RootScene->status() != Game::CRootScene::InGame && std::chrono::steady_clock::now() < patience) {
    if (!desktop.frame()) return;
    const bool isCut = !isWaitingForReply() && GameNet::getSocketStatus() == Net::NetTcpUnit::NS_Idle;
    if (isCut || Game::g_RootScene->status() == Game::CRootScene::WaitForServerList) asked = false;  // no answer comes
    if (asked || Game::g_RootScene->status() != Game::CRootScene::Login || isWaitingForReply()) continue;
    asked = true;
    Data::g_hub.isBoardSeen = true;
    GameNet::initializeLoginInfo(name.c_str(), password.c_str());
    Game::g_RootScene->doLsLogin();
  }
}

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
  if (options->help) return 0;
  // The terminal shows what is wrong; what the game is doing stands in its own log.
  engine::setNoteSink([](const std::string& line) { Halvorn::Logger::LogDebug("%s", line.c_str()); });
  engine::files::setRoots({options->content});
  engine::files::setWritablePath(options->data.empty() ? userFolder() : options->data);
  std::error_code ignored;
  // It holds who the device and the player are.
  if (std::filesystem::create_directories(engine::files::writablePath(), ignored)) {
    std::filesystem::permissions(engine::files::writablePath(), std::filesystem::perms::owner_all, ignored);
  }

  Desktop desktop(*options);
  if (!desktop.open()) return 1;
  Halvorn::Platform::setBridge(std::make_shared<DesktopPlatform>(options->verbose));
  Halvorn::voice::setSdk(std::make_shared<ChatServer>(engine::files::writablePath() + "/chat.json"));
  std::unique_ptr<engine::Application> application;
  if (options->layout.empty()) {
    application = std::make_unique<Halvorn::GameApplication>();
  } else {
    application = std::make_unique<LayoutViewer>(options->layout);
  }
  bool held = desktop.start(*application);
  if (held && !options->account.empty() && options->layout.empty()) logIn(options->account, desktop);
  if (held && !options->tour.empty()) {
    Tour tour({.frame = [&] { return desktop.frame(); },
               .isBusy = Halvorn::isWaitingForReply,
               .giveUpAnswer = [&] { return desktop.giveUpAnswer(); },
               .wasTipShown = Halvorn::wasTipShown,
               .openPage =
                   [](int id) {
                     auto* root = Halvorn::Game::g_RootScene;
                     return root && root->OpenGameNode(id);
                   },
               .openExchange = Halvorn::EntryPoints::openLumoGlintExchangeLayer,
               .describePlayer = describePlayer});
    held = tour.play(options->tour);
  } else if (held) {
    while (desktop.frame()) {
    }
  }
  application.reset();
  Halvorn::voice::setSdk(nullptr);
  director().reset();
  return held ? 0 : 1;
}
