#include "Classes/UI/Login/LoginAginLayer.h"

#include <algorithm>

#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Config.h"
#include "Classes/Core/LastLogin.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/Requests/Login.h"
#include "Classes/UI/Login/Servers.h"
#include "engine/Director.h"

namespace Halvorn {
namespace {

constexpr engine::Color kBlack{0, 0, 0};
constexpr int kMostRows = 5;

namespace texts {
constexpr uint32_t account = 917, noAccount = 464, noMessenger = 2109;
}

}  // namespace

CLoginAginLayer::CLoginAginLayer() {
  onClick("OnBtn_Chuzhan_Click", &CLoginAginLayer::OnBtn_Chuzhan_Click);
  onClick("OnBtn_Server_Click", &CLoginAginLayer::OnBtn_Server_Click);
  onClick("OnBtn_User_Click", &CLoginAginLayer::OnBtn_User_Click);
  onClick("accountListCallback", &CLoginAginLayer::accountListCallback);
  enableTouch(1);  // for the taps that hit no button
}

void CLoginAginLayer::onNodeLoaded() {
  m_pTtfVersion->setText(Config::g_Version);
  Game::textAddStroke(m_pTtfVersion, kBlack, 0.5f);
  Game::textAddStroke(lbLogin, kBlack, 2);
}

void CLoginAginLayer::onEnter() {
  setText(m_lbAccout, texts::account);
  CGameLayer::onEnter();
  Game::g_RootScene->ClosePopups();
  engine::director().setGameStarted(true);
  m_UserName->setX(getAccountPasswordMaxX() + 3);
  m_ServerName->setX(getAccountPasswordMaxX() + 3);
  takeLogin();
  showServer();
}

void CLoginAginLayer::takeLogin() {
  const GameNet::_SLastLoginInfo* login = getLoginInfo(GameNet::g_AccountIndex);
  // What was typed on the other page and not accepted is forgotten.
  GameNet::initializeLoginInfo(login ? login->account : "", login ? loginPassword(*login).c_str() : "");
  if (login) m_UserName->setText(login->account);
  shrinkToWidth(m_UserName, accounts_->boundingBox().left() - m_UserName->x());
}

void CLoginAginLayer::showServer() {
  const auto index = static_cast<size_t>(GameNet::g_ServerIndex);
  if (index >= GameNet::g_gsServerList.size()) return;
  const GameNet::_SGameServerInfo& server = GameNet::g_gsServerList[index];
  m_ServerIndex->setText(serverNumber(server));
  m_ServerName->setText(serverName(server));
  m_pServertStatus->setPicture(serverStatusPicture(server));
  shrinkToWidth(m_ServerName, m_pServertStatus->boundingBox().left() - m_ServerName->x());
}

float CLoginAginLayer::getAccountPasswordMaxX() const {
  return std::max(m_lbAccout->boundingBox().right(), m_ServerIndex->boundingBox().right());
}

void CLoginAginLayer::OnBtn_Chuzhan_Click() {
  if (isWaitingForReply()) return;
  closeAccountList();
  playClickSound();
  if (!GameNet::g_szLoginAccount[0]) return showTip(texts::noAccount);
  Game::g_RootScene->doLsLogin();
}

void CLoginAginLayer::OnBtn_Server_Click() {
  if (isWaitingForReply()) return;
  closeAccountList();
  playClickSound();
  Game::OpenInterface(Page::ServerList);
}

void CLoginAginLayer::OnBtn_User_Click() {
  closeAccountList();
  playClickSound();
  Game::OpenInterface(Page::FirstLogin);
}

void CLoginAginLayer::alertTipForMessenger() { showTip(texts::noMessenger); }

// --- The list of remembered accounts ---

void CLoginAginLayer::accountListCallback() {
  if (accountList_) return closeAccountList();
  if (Data::g_lastLoginServerNum > 0) return genAccountList();
  showTip(texts::noAccount);
  accounts_->setSelected(0);
}

void CLoginAginLayer::closeAccountList() {
  if (accountList_) accountList_->removeFromParent();
  accountList_.reset();
  accounts_->setSelected(0);
}

void CLoginAginLayer::genAccountList() {
  const engine::Rect above = m_p9Bg1->boundingBox();
  const float left = getAccountPasswordMaxX();
  const engine::Size row{above.right() - left, 40};
  constexpr float kInset = 18, kEdge = 10;
  accountList_ = engine::Node::create();
  accountList_->setPosition(left, above.bottom());
  // Even a short list covers the whole field below, and no tap goes through it.
  const auto back = engine::Button::create("", "texture/kit/panel_dark.png");
  back->setAnchor(0, 1);
  accountList_->addChild(back);
  int rows = 0;
  for (int i = 0; rows < kMostRows; ++i) {
    const GameNet::_SLastLoginInfo* login = getLoginInfo(i);
    if (!login) break;
    if (!login->account[0]) continue;
    const auto button = engine::Button::create(login->account, "texture/picture/touming_001.png");
    button->setBackground("texture/kit/row_on.png", engine::Button::State::Pressed);
    button->setSize(row);
    button->setAnchor(0, 1);
    button->setPosition(0, -kEdge - row.height * static_cast<float>(rows++));
    button->titleLabel()->setAnchor(0, 0.5f);
    button->titleLabel()->setX(kInset);
    shrinkToWidth(engine::Ref(button->titleLabel()), row.width - 2 * kInset);
    button->setName(formatText("account%d", i));
    button->onClick([this, i](engine::Node*) { onAccountItemSelected(i); });
    accountList_->addChild(button);
  }
  back->setSize({row.width, std::max(row.height * static_cast<float>(rows) + 2 * kEdge,
                                     above.bottom() - m_p9Bg2->boundingBox().bottom())});
  addChild(accountList_, 1);
}

void CLoginAginLayer::onAccountItemSelected(int index) {
  GameNet::g_AccountIndex = index;
  takeLogin();
  GameNet::selectServer(getLoginInfo(index)->server.number);
  showServer();
  closeAccountList();
}

}  // namespace Halvorn
