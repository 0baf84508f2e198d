#include "Classes/UI/Login/CreateNameLayer.h"

#include <charconv>

#include "Classes/Base/Pages.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/UI/Login/RoleNames.h"

namespace Halvorn {

CCreateNameLayer::CCreateNameLayer() {
  onClick("OnBtn_Random_Click", [this](engine::Node*) {
    playClickSound();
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
  const char* name = tables().roleNameBaseData.GetRoleNameBase(GameNet::g_CreateSex);
  if (name) mName->setText(name);
}

void CCreateNameLayer::OnBtn_EnterGame_Click() {
  playClickSound();
  if (!askForRole(mName->text(), GameNet::g_CreateRace)) return;
  const std::string& code = mCode->text();
  Data::g_events.inviteCode = 0;  // stays so when there is none, or no number that a player can have
  std::from_chars(code.data(), code.data() + code.size(), Data::g_events.inviteCode);
}

}  // namespace Halvorn
