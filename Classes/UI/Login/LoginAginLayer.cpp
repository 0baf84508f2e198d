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

namespace texts {
constexpr uint32_t account = 917, noRememberedAccount = 464, messengerMissing = 2109;
}

constexpr int kClosed = 0;  // state of the button that opens the list of accounts

}  // namespace

CLoginAginLayer::CLoginAginLayer() {
  onClick("OnBtn_Chuzhan_Click", &CLoginAginLayer::OnBtn_Chuzhan_Click);
  onClick("OnBtn_Server_Click", &CLoginAginLayer::OnBtn_Server_Click);
  onClick("OnBtn_User_Click", &CLoginAginLayer::OnBtn_User_Click);
  onClick("accountListCallback", &CLoginAginLayer::accountListCallback);

  // The page receives only the taps that hit no button.
  constexpr int kAfterButtons = 1;
  enableTouch(kAfterButtons);
}

void CLoginAginLayer::onNodeLoaded() {
  constexpr engine::Color kBlack{0, 0, 0};
  m_pTtfVersion->setText(Config::g_Version);
  Game::textAddStroke(m_pTtfVersion, kBlack, 0.5f);
  Game::textAddStroke(lbLogin, kBlack, 2);
}

void CLoginAginLayer::onEnter() {
  setText(m_lbAccout, texts::account);
  CGameLayer::onEnter();
  Game::g_RootScene->ClosePopups();
  engine::director().setGameStarted(true);

  const float namesLeft = getAccountPasswordMaxX() + 3;
  m_UserName->setX(namesLeft);
  m_ServerName->setX(namesLeft);
  useChosenAccount();
  showServer();
}

// Shows the chosen account, and uses it for the next login. If the client remembers no account, uses an empty one.
// Otherwise, the next login would use what the player has typed on the other login page, although the server has
// refused it.
void CLoginAginLayer::useChosenAccount() {
  const GameNet::_SLastLoginInfo* login = getLoginInfo(GameNet::g_AccountIndex);
  if (login) {
    GameNet::initializeLoginInfo(login->account, loginPassword(*login).c_str());
    m_UserName->setText(login->account);
  } else {
    GameNet::initializeLoginInfo("", "");
  }
  shrinkToWidth(m_UserName, accounts_->boundingBox().left() - m_UserName->x());
}

void CLoginAginLayer::showServer() {
  const GameNet::_SGameServerInfo* server = GameNet::selectedServer();
  if (!server) return;
  m_ServerIndex->setText(serverNumber(*server));
  m_ServerName->setText(serverName(*server));
  m_pServertStatus->setPicture(serverStatusPicture(*server));
  shrinkToWidth(m_ServerName, m_pServertStatus->boundingBox().left() - m_ServerName->x());
}

// Returns the right edge of the word "account" and of the server's number. The names of the account and of the server
// begin there.
float CLoginAginLayer::getAccountPasswordMaxX() const {
  return std::max(m_lbAccout->boundingBox().right(), m_ServerIndex->boundingBox().right());
}

void CLoginAginLayer::OnBtn_Chuzhan_Click() {
  if (isWaitingForReply()) return;
  closeAccountList();
  playClickSound();
  const bool hasAccount = GameNet::g_szLoginAccount[0] != '\0';
  if (!hasAccount) return showTip(texts::noRememberedAccount);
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

void CLoginAginLayer::alertTipForMessenger() { showTip(texts::messengerMissing); }

// --- The list of remembered accounts ---

void CLoginAginLayer::accountListCallback() {
  if (accountList_) return closeAccountList();
  if (Data::g_lastLoginServerNum > 0) return genAccountList();
  showTip(texts::noRememberedAccount);
  accounts_->setSelected(kClosed);
}

void CLoginAginLayer::closeAccountList() {
  if (accountList_) accountList_->removeFromParent();
  accountList_.reset();
  accounts_->setSelected(kClosed);
}

// Opens the list below the field with the account.
void CLoginAginLayer::genAccountList() {
  constexpr int kMostAccounts = 5;
  constexpr float kRowHeight = 40, kMargin = 10;  // the margin is above and below the rows
  const engine::Rect accountField = m_p9Bg1->boundingBox();
  const engine::Rect serverField = m_p9Bg2->boundingBox();
  const float left = getAccountPasswordMaxX();
  const engine::Size rowSize{accountField.right() - left, kRowHeight};

  accountList_ = engine::Node::create();
  accountList_->setPosition(left, accountField.bottom());

  // The background is a button, so that no tap reaches what lies below.
  const auto background = engine::Button::create("", "texture/kit/panel_dark.png");
  background->setAnchor(0, 1);
  accountList_->addChild(background);

  int rowCount = 0;
  for (int i = 0; rowCount < kMostAccounts; ++i) {
    const GameNet::_SLastLoginInfo* login = getLoginInfo(i);
    if (!login) break;
    const bool hasName = login->account[0] != '\0';
    if (!hasName) continue;

    const auto row = createAccountButton(i, rowSize);
    row->setPosition(0, -kMargin - kRowHeight * static_cast<float>(rowCount));
    accountList_->addChild(row);
    ++rowCount;
  }

  // Even a short list covers the whole field with the server.
  const float heightOfRows = kRowHeight * static_cast<float>(rowCount) + 2 * kMargin;
  const float heightToCover = accountField.bottom() - serverField.bottom();
  background->setSize({rowSize.width, std::max(heightOfRows, heightToCover)});
  addChild(accountList_, 1);
}

engine::Ref<engine::Node> CLoginAginLayer::createAccountButton(int accountIndex, engine::Size size) {
  constexpr float kMargin = 18;  // left and right of the name
  const auto button = engine::Button::create(getLoginInfo(accountIndex)->account, "texture/picture/touming_001.png");
  button->setBackground("texture/kit/row_on.png", engine::Button::State::Pressed);
  button->setSize(size);
  button->setAnchor(0, 1);
  button->titleLabel()->setAnchor(0, 0.5f);
  button->titleLabel()->setX(kMargin);
  shrinkToWidth(engine::Ref(button->titleLabel()), size.width - 2 * kMargin);
  button->setName(formatText("account%d", accountIndex));
  button->onClick([this, accountIndex](engine::Node*) { onAccountItemSelected(accountIndex); });
  return button;
}

void CLoginAginLayer::onAccountItemSelected(int index) {
  GameNet::g_AccountIndex = index;
  useChosenAccount();
  GameNet::selectServer(getLoginInfo(index)->server.number);
  showServer();
  closeAccountList();
}

}  // namespace Halvorn
