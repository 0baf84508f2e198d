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
constexpr uint32_t save = 167, badWord = 286, noSignature = 772, change = 773, tooLong = 794, finishFirst = 1480,
                   leave = 1787, sureToLeave = 2211;
}

}  // namespace

CPlayerInfoLayer::CPlayerInfoLayer() {
  onClick("OnBtn_ChangeSign_Click", &CPlayerInfoLayer::OnBtn_ChangeSign_Click);
  onClick("OnBtn_ChangeName_Click", &CPlayerInfoLayer::OnBtn_ChangeName_Click);
  onClick("OnBtn_Logout_Click", &CPlayerInfoLayer::OnBtn_Logout_Click);
}

void CPlayerInfoLayer::onNodeLoaded() { showSignature(); }

void CPlayerInfoLayer::updateLayer() {
  if (const auto* title = tables().achievementBaseData.GetAchievementDataByID(g_player.title)) {
    m_Title->setText(title->name);
  }
  const Data::CHero* lead = g_player.GetHeroFromDisplayList(0);
  if (!lead) return;
  showFigure(m_pSpriteRole, HeroLook::of(*lead));
  m_Name->setText(g_player.name);
  shrinkToWidth(m_Name, 138);  // up to the button
  m_ID->setText(std::to_string(g_player.roleId));
  // The hero's own name: as the lead he is called like the player.
  if (const SHeroBaseData* hero = tables().heroBaseDataList.GetHeroBaseByID(lead->GetID())) m_Race->setText(hero->name);
  shrinkToWidth(m_Race, 160);
  m_Level->setText(std::to_string(g_player.level));
  m_Zhanli->setText(std::to_string(lead->GetHeroZhanLi()));
  m_Reputation->setText(std::to_string(g_player.honour));
  m_VIPLevel->setText(formatText("VIP %d", +g_player.vipLevel));
  if (const auto* row = tables().playerBaseDataList.GetPlayerBaseByID(g_player.level)) {
    m_Exp->setText(formatText("%u/%d", g_player.experience, row->experience));
  }
}

// --- The signature ---

void CPlayerInfoLayer::showSignature() {
  m_Sign->setText(g_player.signature.empty() ? GameString(texts::noSignature) : g_player.signature);
  m_Sign->setVisible(true);
  m_pInputSign->setVisible(false);
  m_pInputSign->setText("");
  m_BtnChangeSign->setTitle(GameString(texts::change));
}

void CPlayerInfoLayer::OnBtn_ChangeSign_Click() {
  playClickSound();
  if (!m_pInputSign->isVisible()) {
    m_Sign->setVisible(false);
    m_pInputSign->setVisible(true);
    m_BtnChangeSign->setTitle(GameString(texts::save));
    return;
  }
  const std::string& signature = m_pInputSign->text();
  if (signature.size() > GameNet::kLongestSignature) return showTip(texts::tooLong);
  if (signature.empty() || isWaitingForReply()) return;
  if (g_IsIncludeForbidWords(signature)) return showTip(texts::badWord);
  GameNet::sendSignature(signature);
  report("设置签名", {{"sign", signature}});
}

// --- Name and log-out ---

void CPlayerInfoLayer::OnBtn_ChangeName_Click() {
  if (m_pInputSign->isVisible()) return showTip(texts::finishFirst);
  playClickSound();
  openPopup<CChangePlayerNameLayer>();
}

void CPlayerInfoLayer::OnBtn_Logout_Click() {
  playClickSound();
  showConfirmationBox({.text = GameString(texts::sureToLeave), .title = GameString(texts::leave), .yes = [] {
                         GameNet::logout();
                         GameNet::sendLogout();
                         // The request leaves first. It is the game that waits: this page may be closed by then.
                         Game::g_RootScene->scheduleOnce("log out", 0.5f, [](float) { Game::g_RootScene->Logout(); });
                       }});
}

}  // namespace Halvorn
