#include "Classes/UI/Login/CreateNameLayer.h"

#include <cstdlib>

#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Memory.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Net/Login.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/UI/Login/RoleNames.h"
#include "sdk/Analytics.h"

namespace Halvorn {

CCreateNameLayer::CCreateNameLayer() {
  onClick("OnBtn_Random_Click", [this](engine::Node*) {
    click();
    OnBtn_Random_Click();
  });
  onClick("OnBtn_EnterGame_Click", &CCreateNameLayer::OnBtn_EnterGame_Click);
  onClick("OnBtn_Previous_Click", [](engine::Node*) { Game::OpenInterface(Page::RoleCreation); });
}

void CCreateNameLayer::onEnter() {
  CGameLayer::onEnter();
  OnBtn_Random_Click();
}

void CCreateNameLayer::OnBtn_Random_Click() {
  const char* name = CGameDataManager::Instance->roleNameBaseData.GetRoleNameBase(GameNet::g_CreateSex);
  if (name) mName->setText(name);
}

void CCreateNameLayer::OnBtn_EnterGame_Click() {
  constexpr uint8_t kSex = 1;
  click();
  if (!checkRoleName(mName->text())) return;
  appStrcpy(GameNet::g_szCreateName, mName->text().c_str());
  analytics::event("完成创建角色", {{"accountId", GameNet::g_TDAccountId}});
  GameNet::g_CreateSex = kSex;
  const auto* row =
      CGameDataManager::Instance->createRoleData.GetCreateRoleDataByID(GameNet::g_CreateRace * 256 + kSex);
  GameNet::g_PetId = row ? static_cast<uint32_t>(row->petId) : 0;
  GameNet::createRole();
  Data::g_events.inviteCode = static_cast<uint32_t>(std::strtoul(mCode->text().c_str(), nullptr, 10));
}

}  // namespace Halvorn
