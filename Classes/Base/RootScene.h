#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "Classes/Base/Bars.h"
#include "Classes/Base/OpenScreens.h"
#include "Classes/Base/Pages.h"
#include "Classes/NetWork/WaitState.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn::Game {

// The pages: each is built once and kept, and exactly one is shown. The battle page, once built, never leaves: while
// another page is shown it stands outside the screen, and the fight goes on.
class CInterfaceLayer : public engine::Layer {
 public:
  void AddInterfaceLayer(const engine::Ref<engine::Node>& page, int id);
  bool HasInterfaceLayer(int id) const;
  engine::Node* InterfaceLayer(int id) const;
  void switchTo(int id);
  void ReleaseLayer(int id);
  int shown() const { return _EnabledLayer; }
  void goBack();

 private:
  void follow(int id);
  void dress(int id) const;

  std::vector<int> way_;  // to the shown page, which is its last; none occurs twice
  int _EnabledLayer = 0;
  std::array<engine::Ref<engine::Node>, Page::kLastId + 1> _InterfaceLayers;
};

// In the settings: how many starts in a row have not come as far as the update check; the version of the last update
// that the game has fetched; and how often that was dropped since the game has last begun with it.
inline constexpr const char* kUnfinishedStarts = "unfinishedStarts";
inline constexpr const char* kLastUpdate = "lastUpdate";
inline constexpr const char* kUpdateDrops = "updateDrops";

// The one scene of the game. Its update is the main loop: replies, countdowns, the start-up's status machine, the wait
// overlay, the heartbeat and the watch over the connection, in this order, ahead of everything else in the frame.
class CRootScene : public engine::Node {
 public:
  enum Status { Idle = 0, Logo = 1, Unpack = 2, Download = 3, WaitForServerList = 4, Login = 5, InGame = 6 };

  // The one there is; a new one when there is none.
  static engine::Ref<CRootScene> sharedRootScene();
  ~CRootScene() override;

  Status status() const { return status_; }
  void setStatus(Status status) { status_ = status; }
  // 1 asks for a complete re-login, which then takes four frames.
  void SetLoginStatus(int step) { loginStatus_ = step; }
  void InitializeGameStatus();
  void LoginStep();
  void Logout();
  // The connection ends, and the login with it. Who has not seen an answer, or a battle that he has asked for, is told
  // to look what has become of it.
  void CleanNetwork(bool isAnswerLost = Data::isWaiting());
  void doLsLogin();  // sends the held account to the login server

  // The update check at every start, and the notice of the chosen server.
  void doUpdate();
  bool parseUpdateCfg(const std::string& reply);  // false when it cannot be understood
  void doDownloadNoticeIni();

  // --- Pages ---
  void initializeAll();
  void OpenInterface(int id);
  engine::Node* OpenGameNode(int id);
  engine::Node* GetGameNode(int id) const;
  engine::Node* LoadInterfaceLayer(int id);
  CInterfaceLayer* interfaceLayer() const { return interfaceLayer_.get(); }
  void ReleaseInterface(int id);
  void ReleaseLoginInterface();
  void ReleaseGameInterface();  // with bars and popups

  // --- Bars ---
  // What most pages want: their title and the purse above, and below the tabs, of which one is lit. Each page that is
  // shown gets the bars of its PageFrame, and no others.
  void ShowPageBars(int titleText, int button);
  void HideBars();  // all four
  void LoadMainTopLayer();
  void LoadMainBottomLayer();
  void LoadRoleInfoLayer();
  void LoadMainTopLayerX();
  void ShowMainTopLayer();
  void HidMainTopLayer();
  void ShowMainBottomLayer(int button);
  void HidMainBottomLayer();
  void UpDateMainBottomLayer();
  void ShowRoleInfoLayer(int mode);
  void HideRoleInfoLayer();
  void ShowMainTopLayerX(bool compact, int titleText);
  void HideMainTopLayerX();

  // Everything that is open shows the model as it is now: calls updateLayer on the shown page, the bars, the popups,
  // and on the screens in them. A frame in which messages were handled ends with it. It waits while a finger holds a
  // button or a list, so that nothing is taken from under it.
  void updateScreens();
  void requestDataOfOpenScreens();                           // everything that is open, by requestData
  bool areScreensStale() const { return screensAreStale_; }  // a refresh waits: what they show may be gone

  void ClosePopups();
  // Popups stand on it, above pages and bars.
  engine::Node* popupNode() const { return popupNode_.get(); }
  engine::Node* barNode() const { return m_AttachedLayerNode.get(); }

  void onEnter() override;
  void onExit() override;
  void update(float dt) override;
  bool onKeyBack() override;

  // --- Nobody calls these yet
  void UpdateRoleInfoLayer();
  void UpdateMainTopLayerX();
  using UpdateFunction = void (*)(float dt);
  void SetUpdateFunc(size_t slot, UpdateFunction function);  // runs in every frame, in slot 0 or 1
  void WriteOffAccount() { SetLoginStatus(1); }

 private:
  void callOpenScreens(void (CGameLayer::*call)());
  bool Relogining();  // one step of a complete re-login
  void UpdateLogic();
  void showStart();
  void say(const std::string& progress);
  void endStart();
  void updateEnded();
  void connectToLogin();
  void saveResourceVersion(int version);
  void TickTcpNetReconnectFlag();

  Status status_ = Idle;
  int loginStatus_ = 0;
  int onlineVersion_ = 0;  // of the resources being downloaded
  bool screensAreStale_ = false;
  int framesSinceReconnect_ = 0, reconnects_ = 0;
  int furthest_ = 0;  // that an attempt has come, as a status of the connection
  engine::Ref<CInterfaceLayer> interfaceLayer_;
  engine::Ref<engine::Node> m_AttachedLayerNode, popupNode_;
  engine::Ref<engine::Sprite> logo_;
  engine::Ref<engine::Label> progressLabel_;
  engine::Ref<CGameLayer> topBar_;
  engine::Ref<BottomBar> bottomBar_;
  engine::Ref<PlayerCard> playerCard_;
  engine::Ref<CurrencyBar> m_pMainTopLayerX;
  std::array<UpdateFunction, 2> updateFunctions_{};
};

extern CRootScene* g_RootScene;

// Whether the remote version is newer; one with another number of parts counts as newer.
bool checkNeedUpdateVersion(const std::string& local, const std::string& remote);

}  // namespace Halvorn::Game
