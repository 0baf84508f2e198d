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

namespace Halvorn::Game {

// Names of settings by which the game recognizes an update of its resources with which it can't start. app/Game.cpp
// deletes such an update, and UpdateCheck.cpp stops downloading it.

// Number of starts in a row that ended before the update check.
inline constexpr const char* kUnfinishedStarts = "unfinishedStarts";
// Version of the last update that was downloaded.
inline constexpr const char* kLastUpdate = "lastUpdate";
// Number of times that the last update was deleted since the game last started with it.
inline constexpr const char* kUpdateDrops = "updateDrops";

// The only scene of the game. It holds the pages, bars and popups. Its update() is the main loop, which runs ahead of
// everything else in a frame. It also leads from the start of the game to the login, and watches over the connection.
class CRootScene : public engine::Node {
 public:
  // Phases from the start of the game to the hub. An idle scene waits for a relogin or for a new version of the app.
  enum Status { Idle = 0, Logo = 1, Unpack = 2, Download = 3, WaitForServerList = 4, Login = 5, InGame = 6 };

  // Returns the scene. Creates it if there is none.
  static engine::Ref<CRootScene> sharedRootScene();
  ~CRootScene() override;

  Status status() const { return status_; }
  void setStatus(Status status) { status_ = status; }

  // --- From the start to the login, and back ---

  // Begins the start of the game: plays the music, and lets update() show the logo and check for updates.
  void InitializeGameStatus();
  // Loads the tables and everything else that the game needs from now on, and opens the login page.
  void LoginStep();
  // Sends the account and the password of LastLogin.h to the login server.
  void doLsLogin();
  // Closes all screens and returns to the login page, after a picture that fades in and out.
  void Logout();

  // Closes all screens and the connection, and returns to the login page. This takes the next four frames.
  void beginRelogin() { SetLoginStatus(1); }
  // Sets the next step of a relogin. Step 1 begins one.
  void SetLoginStatus(int step) { loginStatus_ = step; }

  // Closes the connection and ends the login. If a reply or the result of a battle is missing, a tip asks the player to
  // look whether his last action has worked.
  void CleanNetwork(bool isReplyMissing = Data::isWaiting());

  // --- Update check (UpdateCheck.cpp) ---

  // Requests the update configuration, at every start of the game.
  void doUpdate();
  // Handles the update configuration. Returns false if it isn't valid.
  bool parseUpdateCfg(const std::string& reply);
  // Downloads the notice of the chosen game server.
  void doDownloadNoticeIni();

  // --- Pages and popups (Pages.cpp) ---

  // Creates the nodes on which pages, bars and popups lie.
  void initializeAll();

  void OpenInterface(int id);
  // Shows a page, like OpenInterface, and returns it. Returns null if the page can't be loaded.
  engine::Node* OpenGameNode(int id);
  // Returns a page from the cache, or null.
  engine::Node* GetGameNode(int id) const;
  // Returns a page from the cache. Loads it first if it isn't there.
  engine::Node* LoadInterfaceLayer(int id);

  // Destroys one page.
  void ReleaseInterface(int id);
  // Destroys the pages of the login.
  void ReleaseLoginInterface();
  // Destroys all other pages, the bars and the popups, and calls the functions given to Screens::addClosing.
  void ReleaseGameInterface();
  void ClosePopups();

  // Nodes on which pages, bars and popups lie.
  CInterfaceLayer* interfaceLayer() const { return interfaceLayer_.get(); }
  engine::Node* barNode() const { return m_AttachedLayerNode.get(); }
  engine::Node* popupNode() const { return popupNode_.get(); }

  // --- Refreshes (Pages.cpp) ---

  // Calls updateLayer on all open screens: on the shown page, the bars, the popups and the screens in them. Every frame
  // in which messages were handled ends with this. While a finger holds a button or a list, the refresh waits, so that
  // nothing changes under the finger.
  void updateScreens();
  // Returns whether a refresh is due. Until then, the objects that the screens show may no longer exist.
  bool areScreensStale() const { return screensAreStale_; }
  // Calls requestData on all open screens.
  void requestDataOfOpenScreens();

  // --- Bars (Bars.cpp) ---

  // Shows the bars that most pages have: the news line, the currency bar with a title, and the bar with the tabs. With
  // each page, the scene shows the bars of its PageOptions.
  void ShowPageBars(int titleText, int tab);
  void HideBars();

  // News line
  void LoadMainTopLayer();
  void ShowMainTopLayer();
  void HidMainTopLayer();

  // Bar with the tabs
  void LoadMainBottomLayer();
  void ShowMainBottomLayer(int tab);
  void HidMainBottomLayer();
  void UpDateMainBottomLayer();

  // Player's card
  void LoadRoleInfoLayer();
  void ShowRoleInfoLayer(int mode);  // 0 visible, 1 hidden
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
  void callOpenScreens(void (CGameLayer::*method)());

  // The start
  void UpdateLogic();
  void showStartScreen();
  void say(const std::string& progress);
  void endStart();
  void updateUnpacking();
  void updateDownload();
  void updateEnded();
  void saveResourceVersion(int version);
  void connectToLogin();
  void waitForServerList();

  // The connection
  bool Relogining();
  void TickTcpNetReconnectFlag();
  void abandonReconnect();

  Status status_ = Idle;
  int loginStatus_ = 0;    // next step of a relogin; 0 for none
  int onlineVersion_ = 0;  // of the resources that are being downloaded

  // Attempts to restore a lost connection
  int framesSinceReconnect_ = 0;
  int reconnects_ = 0;
  int furthestStatus_ = 0;  // highest ENetStatus that an attempt has reached

  engine::Ref<CInterfaceLayer> interfaceLayer_;
  engine::Ref<engine::Node> m_AttachedLayerNode;  // with the bars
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

// Returns whether the remote version is newer. A version with another number of parts counts as newer.
bool checkNeedUpdateVersion(const std::string& local, const std::string& remote);

}  // namespace Halvorn::Game
