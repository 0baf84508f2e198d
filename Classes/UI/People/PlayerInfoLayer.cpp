#include "Classes/UI/People/PlayerInfoLayer.h"

#include "Classes/Base/Chat.h"
#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Login.h"
#include "Classes/Requests/People.h"
#include "Classes/UI/Login/RoleNames.h"
#include "Classes/UI/People/ChangePlayerNameLayer.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t saveSignature = 167, changeSignature = 773, saveSignatureFirst = 1480;
constexpr uint32_t noSignature = 772, forbiddenSignature = 286, signatureTooLong = 794;
constexpr uint32_t logOut = 1787, sureToLogOut = 2211;
}  // namespace texts

// Logs the player out of the chat and of the game, and goes back to the login page.
void logOut() {
  // CRootScene::Logout closes the connection, so it waits until the client has sent the logout request.
  constexpr float kSecondsUntilLogout = 0.5f;
  GameNet::logout();  // logs out of the chat
  GameNet::sendLogout();

  // The timer belongs to the scene, because the popup with the logout button may close earlier.
  Game::g_RootScene->scheduleOnce("log out", kSecondsUntilLogout, [](float) { Game::g_RootScene->Logout(); });
}

}  // namespace

CPlayerInfoLayer::CPlayerInfoLayer() {
  onClick("OnBtn_ChangeSign_Click", &CPlayerInfoLayer::OnBtn_ChangeSign_Click);
  onClick("OnBtn_ChangeName_Click", &CPlayerInfoLayer::OnBtn_ChangeName_Click);
  onClick("OnBtn_Logout_Click", &CPlayerInfoLayer::OnBtn_Logout_Click);
}

void CPlayerInfoLayer::onNodeLoaded() { showSignature(); }

void CPlayerInfoLayer::updateLayer() {
  constexpr float kNameWidth = 138;  // up to the button that changes the name
  constexpr float kHeroNameWidth = 160;
  if (const auto* title = tables().achievementBaseData.GetAchievementDataByID(g_player.title)) {
    m_Title->setText(title->name);
  }

  const Data::CHero* leadHero = g_player.FindLeadHero();
  if (!leadHero) return;
  showFigure(m_pSpriteRole, HeroLook::of(*leadHero));
  m_Name->setText(g_player.name);
  shrinkToWidth(m_Name, kNameWidth);
  m_ID->setText(std::to_string(g_player.roleId));

  // m_Race shows the lead hero's own name. Only the table has it, because GetItemName returns the player's name.
  if (const auto* heroRow = tables().heroBaseDataList.GetHeroBaseByID(leadHero->GetID())) {
    m_Race->setText(heroRow->name);
  }
  shrinkToWidth(m_Race, kHeroNameWidth);

  m_Level->setText(std::to_string(g_player.level));
  m_Zhanli->setText(std::to_string(leadHero->GetHeroZhanLi()));
  m_Reputation->setText(std::to_string(g_player.honour));
  m_VIPLevel->setText(formatText("VIP %d", g_player.vipLevel));
  if (const auto* levelRow = tables().playerBaseDataList.GetPlayerBaseByID(g_player.level)) {
    m_Exp->setText(formatText("%u/%d", g_player.experience, levelRow->experience));
  }
}

// --- Changing the signature ---

void CPlayerInfoLayer::showSignature() {
  m_Sign->setText(g_player.signature.empty() ? GameString(texts::noSignature) : g_player.signature);
  m_Sign->setVisible(true);
  m_pInputSign->setVisible(false);
  m_pInputSign->setText("");
  m_BtnChangeSign->setTitle(GameString(texts::changeSignature));
}

void CPlayerInfoLayer::editSignature() {
  m_Sign->setVisible(false);
  m_pInputSign->setVisible(true);
  m_BtnChangeSign->setTitle(GameString(texts::saveSignature));
}

void CPlayerInfoLayer::sendSignature() {
  const std::string& signature = m_pInputSign->text();
  if (signature.size() > GameNet::kLongestSignature) return showTip(texts::signatureTooLong);
  if (signature.empty() || isWaitingForReply()) return;
  if (isTextForbidden(signature)) return showTip(texts::forbiddenSignature);
  GameNet::sendSignature(signature);
  report("设置签名", {{"sign", signature}});
}

void CPlayerInfoLayer::OnBtn_ChangeSign_Click() {
  playClickSound();
  const bool isEditing = m_pInputSign->isVisible();
  if (isEditing) {
    sendSignature();
  } else {
    editSignature();
  }
}

// --- Changing the name and logging out ---

void CPlayerInfoLayer::OnBtn_ChangeName_Click() {
  const bool isEditingSignature = m_pInputSign->isVisible();
  if (isEditingSignature) return showTip(texts::saveSignatureFirst);
  playClickSound();
  openPopup<CChangePlayerNameLayer>();
}

void CPlayerInfoLayer::OnBtn_Logout_Click() {
  playClickSound();
  showConfirmationBox({.text = GameString(texts::sureToLogOut), .title = GameString(texts::logOut), .yes = logOut});
}

}  // namespace Halvorn
