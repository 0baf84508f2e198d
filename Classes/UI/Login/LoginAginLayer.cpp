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

// The list of remembered accounts.
constexpr float kAccountHeight = 40;  // height of an account in the list
constexpr float kListMargin = 10;     // above and below the accounts

// State of the toggle `accounts_` while the list of remembered accounts is closed.
constexpr int kClosed = 0;

}  // namespace

CLoginAginLayer::CLoginAginLayer() {
  onClick("OnBtn_Chuzhan_Click", &CLoginAginLayer::OnBtn_Chuzhan_Click);
  onClick("OnBtn_Server_Click", &CLoginAginLayer::OnBtn_Server_Click);
  onClick("OnBtn_User_Click", &CLoginAginLayer::OnBtn_User_Click);
  onClick("accountListCallback", &CLoginAginLayer::accountListCallback);

  // The page receives only the taps that hit no button. Each of them logs the player in.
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
  engine::director().setGameStarted(true);  // decorates the borders of the screen

  constexpr float kGap = 3;
  const float namesLeft = getAccountPasswordMaxX() + kGap;
  m_UserName->setX(namesLeft);
  m_ServerName->setX(namesLeft);
  useChosenAccount();
  showServer();
}

// Shows the chosen account, and uses it for the next login.
void CLoginAginLayer::useChosenAccount() {
  const GameNet::_SLastLoginInfo* login = getLoginInfo(GameNet::g_AccountIndex);
  if (login) {
    GameNet::initializeLoginInfo(login->account, loginPassword(*login).c_str());
    m_UserName->setText(login->account);
  } else {
    // Clears the account for the next login. It can be one that the server has refused on the other login page.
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

// Returns the right edge of the labels that stand before the two names: the word "account", and the server's number.
float CLoginAginLayer::getAccountPasswordMaxX() const {
  return std::max(m_lbAccout->boundingBox().right(), m_ServerIndex->boundingBox().right());
}

// Logs in with the chosen account.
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

// Opens the page on which the player types an account.
void CLoginAginLayer::OnBtn_User_Click() {
  closeAccountList();
  playClickSound();
  Game::OpenInterface(Page::FirstLogin);
}

void CLoginAginLayer::alertTipForMessenger() { showTip(texts::messengerMissing); }

// --- The list of remembered accounts ---

// Opens or closes the list after a tap on the toggle `accounts_`.
void CLoginAginLayer::accountListCallback() {
  if (accountList_) return closeAccountList();
  const bool hasRememberedAccounts = Data::g_lastLoginServerNum > 0;
  if (hasRememberedAccounts) return genAccountList();
  showTip(texts::noRememberedAccount);
  accounts_->setSelected(kClosed);  // the tap has changed the toggle to "open"
}

void CLoginAginLayer::closeAccountList() {
  if (accountList_) accountList_->removeFromParent();
  accountList_.reset();
  accounts_->setSelected(kClosed);
}

// Opens the list below the field with the account.
void CLoginAginLayer::genAccountList() {
  const engine::Rect accountField = m_p9Bg1->boundingBox();
  const engine::Rect serverField = m_p9Bg2->boundingBox();
  const float left = getAccountPasswordMaxX();
  const float width = accountField.right() - left;

  accountList_ = engine::Node::create();
  accountList_->setPosition(left, accountField.bottom());

  // The background is a button, so that no tap reaches the nodes below the list.
  const auto background = engine::Button::create("", "texture/kit/panel_dark.png");
  background->setAnchor(0, 1);
  accountList_->addChild(background);
  const int accountCount = addAccountButtons({width, kAccountHeight});

  // Even a short list covers the whole field with the server.
  const float heightOfAccounts = kAccountHeight * static_cast<float>(accountCount) + 2 * kListMargin;
  const float heightToCover = accountField.bottom() - serverField.bottom();
  background->setSize({width, std::max(heightOfAccounts, heightToCover)});
  constexpr int kAboveFields = 1;
  addChild(accountList_, kAboveFields);
}

// Adds a button to the list for each remembered account that has a name. Returns the number of these buttons.
int CLoginAginLayer::addAccountButtons(engine::Size buttonSize) {
  constexpr int kMaxButtons = 5;
  int buttonCount = 0;
  for (int accountIndex = 0; buttonCount < kMaxButtons; ++accountIndex) {
    const GameNet::_SLastLoginInfo* login = getLoginInfo(accountIndex);
    if (!login) break;  // the previous account was the last one
    const bool hasName = login->account[0] != '\0';
    if (!hasName) continue;

    const auto button = createAccountButton(accountIndex, buttonSize);
    button->setPosition(0, -kListMargin - kAccountHeight * static_cast<float>(buttonCount));
    accountList_->addChild(button);
    ++buttonCount;
  }
  return buttonCount;
}

engine::Ref<engine::Node> CLoginAginLayer::createAccountButton(int accountIndex, engine::Size size) {
  constexpr float kMargin = 18;  // to the left and right of the account's name
  constexpr const char* kTransparentPicture = "texture/picture/touming_001.png";
  const auto button = engine::Button::create(getLoginInfo(accountIndex)->account, kTransparentPicture);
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

// Chooses an account, and the server on which it has played last.
void CLoginAginLayer::onAccountItemSelected(int accountIndex) {
  GameNet::g_AccountIndex = accountIndex;
  useChosenAccount();
  GameNet::selectServer(getLoginInfo(accountIndex)->server.number);
  showServer();
  closeAccountList();
}

}  // namespace Halvorn
