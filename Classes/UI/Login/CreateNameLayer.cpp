#include "Classes/UI/Login/CreateNameLayer.h"

#include <charconv>
#include <string>

#include "Classes/Base/Pages.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/UI/Login/RoleNames.h"

namespace Halvorn {
namespace {

// Returns the number with which the text begins. Returns 0 if it begins with something else, or if the number is too
// large for an invitation code.
uint32_t parseInviteCode(const std::string& text) {
  uint32_t code = 0;
  std::from_chars(text.data(), text.data() + text.size(), code);
  return code;
}

}  // namespace

CCreateNameLayer::CCreateNameLayer() {
  onClick("OnBtn_Random_Click", [this](engine::Node*) {
    playClickSound();  // here, because onEnter() calls the method without a click
    OnBtn_Random_Click();
  });
  onClick("OnBtn_EnterGame_Click", &CCreateNameLayer::OnBtn_EnterGame_Click);
  onClick("OnBtn_Previous_Click", [](engine::Node*) { Game::OpenInterface(Page::RoleCreation); });
}

void CCreateNameLayer::onEnter() {
  CGameLayer::onEnter();
  OnBtn_Random_Click();
}

// Proposes a random name.
void CCreateNameLayer::OnBtn_Random_Click() {
  const char* name = tables().roleNameBaseData.GetRoleNameBase(GameNet::g_CreateSex);
  if (name) mName->setText(name);
}

// Creates the role.
void CCreateNameLayer::OnBtn_EnterGame_Click() {
  playClickSound();
  const int characterClass = GameNet::g_CreateRace;
  const bool isRequested = requestNewRole(mName->text(), characterClass);
  if (isRequested) Data::g_events.inviteCode = parseInviteCode(mCode->text());
}

}  // namespace Halvorn
