/*
 * Sends a request for the typed name if its length, its words and the player's ingots pass the
 * checks. The first check that fails ends the tap.
 */
#include "Classes/UI/People/ChangePlayerNameLayer.h"

#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/People.h"
#include "Classes/UI/Login/RoleNames.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t forbiddenName = 286, tooFewIngots = 172;
}

constexpr uint32_t kPrice = 200;  // ingots

}  // namespace

CChangePlayerNameLayer::CChangePlayerNameLayer() {
  onClick("OnBtn_MakeSure_Click", &CChangePlayerNameLayer::OnBtn_MakeSure_Click);
}

void CChangePlayerNameLayer::OnBtn_MakeSure_Click() {
  if (isWaitingForReply()) return;
  playClickSound();

  const std::string& name = m_pInputName->text();
  if (!requireValidNameLength(name)) return;
  // Unlike the length check, isTextForbidden shows no tip itself, so the reason is shown here.
  if (isTextForbidden(name)) return showTip(texts::forbiddenName);
  if (!requireIngots(kPrice, texts::tooFewIngots)) return;
  GameNet::requestNewName(name);
}

}  // namespace Halvorn
