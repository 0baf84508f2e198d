#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "Classes/Base/Bars.h"
#include "Classes/Base/InterfaceLayer.h"
#include "Classes/Base/OpenScreens.h"
#include "Classes/Base/Pages.h"
#include "Classes/NetWork/WaitState.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn::Data {
struct NewerPackage;
}

namespace Halvorn::Game {

// With the following three settings, the game finds out whether an update of the resources keeps it from starting.
// After two failed starts, app/Game.cpp deletes the resources. After two such deletions, UpdateCheck.cpp no longer
// downloads this update.

// Number of consecutive starts that ended before the update check.
inline constexpr const char* kUnfinishedStarts = "unfinishedStarts";
// Version of the last update that the game has begun to download.
inline constexpr const char* kLastUpdate = "lastUpdate";
// Number of times that the game has deleted the resources of this update. Becomes 0 when the game has started with
// them.
inline constexpr const char* kUpdateDeletions = "updateDrops";

// The only scene of the game. It contains the pages, bars and popups. Until the login page opens, it shows the *start
// screen*: the logo, and the progress of the start.
//
// The main loop is its update(), which runs in each frame before the update() of all other nodes. The main loop also
// restores lost connections.
class CRootScene : public engine::Node {
 public:
  // Phases from the start of the game until the player is in the game. `Idle` means that there is no connection and a
  // relogin follows, or that the player has to install a newer version of the app.
  enum Status { Idle = 0, Logo = 1, Unpack = 2, Download = 3, WaitForServerList = 4, Login = 5, InGame = 6 };

  // Returns the scene. Creates it if there is none.
  static engine::Ref<CRootScene> sharedRootScene();
  ~CRootScene() override;

  Status status() const { return status_; }
  void setStatus(Status status) { status_ = status; }

  // --- From the start to the login ---

  // Plays the music, and makes the main loop show the logo and check for updates.
  void InitializeGameStatus();
  // Connects to the login server, loads the tables and everything else that the screens need, and opens the login page.
  // Also called after each logout and relogin. The tables are already loaded then, and stay.
  void LoginStep();
  // Sends the current account and password to the login server.
  void doLsLogin();

  // --- Back to the login ---

  // Logs the player out, because he wants it or the server demands it. Closes the connection and all screens. Shows the
  // logo for a moment, and then the login page.
  void Logout();

  // Steps of a relogin. The main loop does one step per frame.
  enum ReloginStep : int { NoRelogin = 0, Disconnect = 1, CloseScreens = 2, ResetModel = 3, OpenLogin = 4 };

  // Begins a relogin, because the connection or the session has ended. In the next four frames, closes the connection
  // and all screens, and opens the login page.
  void beginRelogin() { SetLoginStatus(Disconnect); }
  // Sets the next ReloginStep.
  void SetLoginStatus(int step) { nextReloginStep_ = step; }

  // Closes the connection, and sets the status to `Idle`. If a reply or the result of a battle is still missing, a tip
  // asks the player to check whether his last action has worked.
  void CleanNetwork(bool isReplyMissing = Data::isWaiting());

  // --- Update check (UpdateCheck.cpp) ---

  // Requests the update configuration, which contains the newest versions of the app and of its resources. Called at
  // every start of the game.
  void doUpdate();
  // Handles the update configuration: offers a newer app package, or updates the resources. Returns false if the
  // configuration isn't valid.
  bool parseUpdateCfg(const std::string& response);
  // Downloads the notice of the chosen game server: see NoticeParser.
  void doDownloadNoticeIni();

  // --- Pages and popups (Pages.cpp) ---

  // Creates the parent nodes of the pages, bars and popups.
  void initializeAll();

  // Shows a page. Loads it first if it isn't in the cache.
  void OpenInterface(int id);
  // Shows a page like OpenInterface, and returns it. Returns null if it can't be loaded.
  engine::Node* OpenGameNode(int id);
  // Returns a page from the cache, or null if it isn't there.
  engine::Node* GetGameNode(int id) const;
  // Returns a page from the cache, or loads it. Returns null if that fails.
  engine::Node* LoadInterfaceLayer(int id);

  // Destroys one page.
  void ReleaseInterface(int id);
  // Destroys the login page and the other pages that are shown before the player is in the game.
  void ReleaseLoginInterface();
  // Destroys all other pages, the bars and the popups, and calls the functions that were given to
  // Screens::callAtLogout.
  void ReleaseGameInterface();
  void ClosePopups();

  // Parent nodes of the pages, bars and popups.
  CInterfaceLayer* interfaceLayer() const { return interfaceLayer_.get(); }
  engine::Node* barNode() const { return m_AttachedLayerNode.get(); }
  engine::Node* popupNode() const { return popupNode_.get(); }

  // --- Refreshes (Pages.cpp) ---

  // Refreshes the screens: calls updateLayer on the shown page, the bars, the popups and all screens in them. Every
  // frame in which messages were handled ends with this. While a finger holds a button or a list, the refresh waits, so
  // that nothing changes under the finger.
  void updateScreens();
  // Returns whether the open screens still need a refresh. Until then, they may show objects that no longer exist.
  bool areScreensStale() const { return screensAreStale_; }
  // Calls requestData on all open screens.
  void requestDataOfOpenScreens();

  // --- Bars (Bars.cpp) ---

  // When a page opens, the scene hides all bars and shows those that the page has according to its PageOptions.

  // Shows the bars of a page with a title: the news line, the currency bar with the title, and the bottom bar with a
  // highlighted tab.
  void ShowPageBars(int titleText, int tab);
  void HideBars();

  // The hub loads each of the four bars once. The functions that show, hide or update a bar do nothing before that.

  // News line
  void LoadMainTopLayer();
  void ShowMainTopLayer();
  void HidMainTopLayer();

  // Bottom bar, which has the tabs
  void LoadMainBottomLayer();
  void ShowMainBottomLayer(int tab);
  void HidMainBottomLayer();
  void UpDateMainBottomLayer();

  // Player's card
  void LoadRoleInfoLayer();
  void ShowRoleInfoLayer(int mode);  // see PlayerCard::ChangeShowMode
  void HideRoleInfoLayer();

  // Currency bar
  void LoadMainTopLayerX();
  void ShowMainTopLayerX(bool isCompact, int titleText);
  void HideMainTopLayerX();

  // --- Called by the engine ---

  void onEnter() override;
  void onExit() override;
  void update(float dt) override;
  // Asks whether the player wants to quit.
  bool onKeyBack() override;

  // --- Nobody calls these yet ---

  void UpdateRoleInfoLayer();
  void UpdateMainTopLayerX();
  // Sets a function that runs in every frame. There are two slots, 0 and 1.
  using UpdateFunction = void (*)(float dt);
  void SetUpdateFunc(size_t slot, UpdateFunction function);
  void WriteOffAccount() { beginRelogin(); }

 private:
  void handleMessages();
  void callOpenScreens(void (CGameLayer::*method)());

  // From the start to the login
  void UpdateLogic();
  void showStartScreen();
  void showProgress(const std::string& progress);
  void removeStartScreen();
  void updateUnpacking();
  void updateDownload();
  void waitForServerList();
  void keepConnecting();

  // Update check
  void offerPackage(const Data::NewerPackage& package);
  void updateResources(int onlineVersion, const std::string& url);
  void onUpdateEnded();
  void saveResourceVersion(int version);
  void connectToLogin();

  // Relogin and lost connections
  bool Relogining();
  void TickTcpNetReconnectFlag();
  void abandonReconnect();

  Status status_ = Idle;
  int nextReloginStep_ = NoRelogin;
  int onlineVersion_ = 0;  // version being downloaded; 0 for none

  // Attempts to restore a lost connection
  int framesSinceAttempt_ = 0;
  int reconnectAttempts_ = 0;
  int furthestSocketStatus_ = 0;  // highest ENetStatus of all attempts

  engine::Ref<CInterfaceLayer> interfaceLayer_;
  engine::Ref<engine::Node> m_AttachedLayerNode;  // parent node of the bars
  engine::Ref<engine::Node> popupNode_;
  bool screensAreStale_ = false;

  engine::Ref<CGameLayer> newsLine_;
  engine::Ref<BottomBar> bottomBar_;
  engine::Ref<PlayerCard> playerCard_;
  engine::Ref<CurrencyBar> m_pMainTopLayerX;

  // Start screen
  engine::Ref<engine::Sprite> logo_;
  engine::Ref<engine::Label> progressLabel_;

  std::array<UpdateFunction, 2> updateFunctions_{};
};

extern CRootScene* g_RootScene;

// Returns whether the version `remote` is newer than the version `local`. If one of them has more numbers than the
// other
// ("1.2" and "1.2.3"), `remote` counts as newer.
bool checkNeedUpdateVersion(const std::string& local, const std::string& remote);

}  // namespace Halvorn::Game
