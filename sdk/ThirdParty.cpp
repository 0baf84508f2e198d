#include "sdk/ThirdParty.h"

#include "Classes/Base/RootScene.h"
#include "Classes/GameLogic/Net/Login.h"
#include "Classes/UI/Login/LoginAginLayer.h"
#include "app/Platform.h"
#include "engine/Log.h"

namespace Halvorn::ThirdParty {

void payment(const Payment& order) {
  Platform::call("payment", order.productId, order.productName, order.description, order.price, order.orderId,
                 order.first, order.second, order.roleId, order.callbackUrl);
}
void binding(const std::string& text) { Platform::call("binding", text); }
void saveVerToDB(int32_t version) { Platform::call("saveVerToDB", version); }
void showPlayListView() { Platform::call("goToPlayListActivity"); }

void loginCallback(const std::string& userId, const std::string& token) {
  engine::note("------- ThirdPartyImpl::loginCallback");
  if (g_pLoginAginLayer) g_pLoginAginLayer->login(token, userId);
}

void logoutCallback() {
  // The game's start goes on: it leads to the login, or to a newer app that it asks for.
  if (!Game::g_RootScene || Game::g_RootScene->status() < Game::CRootScene::Login) return;
  GameNet::sendLogout();
  Game::g_RootScene->Logout();
}

void alertTipForMessenger() {
  if (g_pLoginAginLayer) g_pLoginAginLayer->alertTipForMessenger();
}

}  // namespace Halvorn::ThirdParty
