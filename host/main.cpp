#include <SDL.h>

#include <filesystem>
#include <memory>
#include <optional>
#include <string>

#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Tips.h"
#include "Classes/Core/Logger.h"
#include "app/EntryPoints.h"
#include "app/Game.h"
#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "host/AutomaticLogin.h"
#include "host/ChatServer.h"
#include "host/Desktop.h"
#include "host/DesktopPlatform.h"
#include "host/LayoutViewer.h"
#include "host/Options.h"
#include "host/PlayerText.h"
#include "host/Tour.h"
#include "sdk/Voice.h"

namespace {

enum ExitStatus { Success = 0, Failure = 1, WrongOptions = 2 };

// Returns the user's data folder for this game, such as ~/.local/share/halvorn/.
std::string userDataFolder() {
  char* const path = SDL_GetPrefPath(nullptr, "halvorn");
  const std::string folder = path ? path : ".";
  SDL_free(path);
  return folder;
}

void setUpFolders(const Options& options) {
  engine::files::setRoots({options.contentFolder});
  engine::files::setWritablePath(options.dataFolder.empty() ? userDataFolder() : options.dataFolder);

  // Only this user may read a new data folder, because its files contain the id of the device and the player's
  // accounts.
  const std::string folder = engine::files::writablePath();
  std::error_code ignoredError;  // the game also runs without the folder
  const bool isNew = std::filesystem::create_directories(folder, ignoredError);
  if (isNew) std::filesystem::permissions(folder, std::filesystem::perms::owner_all, ignoredError);
}

// Opens a page of the game. Returns false if there is no such page.
bool openPage(int pageId) {
  auto* const root = Halvorn::Game::g_RootScene;  // null if a layout is shown instead of the game
  return root && root->OpenGameNode(pageId);
}

// Plays the tour. Returns whether all steps have succeeded.
bool playTour(const std::string& file, Desktop& desktop) {
  Tour tour({.runFrame = [&] { return desktop.runFrame(); },
             .isWaitingForReply = Halvorn::isWaitingForReply,
             .shortenWaitForServer = [&] { return desktop.shortenWaitForServer(); },
             .wasTipShown = Halvorn::wasTipShown,
             .describePlayer = describePlayer,
             .openPage = openPage,
             .openGlintExchange = Halvorn::EntryPoints::openLumoGlintExchangeLayer});
  return tour.play(file);
}

// Runs the application until the tour is over, or until the player quits. Returns false if the application can't run,
// or if the tour fails.
bool run(engine::Application& application, const Options& options, Desktop& desktop) {
  if (!desktop.start(application)) return false;

  const bool isGame = options.layoutFile.empty();
  if (isGame && !options.account.empty()) logInAutomatically(options.account, desktop);
  if (!options.tourFile.empty()) return playTour(options.tourFile, desktop);

  while (desktop.runFrame()) {
  }
  return true;
}

}  // namespace

int main(int count, char** arguments) {
  const std::optional<Options> options = readOptions(count, arguments);
  if (!options) return WrongOptions;
  if (options->isHelp) return Success;

  // Writes the engine's notes to the game's log file, so that the terminal shows only faults.
  engine::setNoteSink([](const std::string& line) { Halvorn::Logger::LogDebug("%s", line.c_str()); });
  setUpFolders(*options);

  Desktop desktop(*options);
  if (!desktop.open()) return Failure;
  Halvorn::Platform::setBridge(std::make_shared<DesktopPlatform>(options->isVerbose));
  Halvorn::voice::setSdk(std::make_shared<ChatServer>(engine::files::writablePath() + "chat.json"));

  std::unique_ptr<engine::Application> application;
  if (options->layoutFile.empty()) {
    application = std::make_unique<Halvorn::GameApplication>();
  } else {
    application = std::make_unique<LayoutViewer>(options->layoutFile);
  }
  const bool hasSucceeded = run(*application, *options, desktop);

  // Destroys the game first, because it uses the SDKs and the engine until its end.
  application.reset();
  Halvorn::voice::setSdk(nullptr);
  engine::director().reset();
  return hasSucceeded ? Success : Failure;
}
