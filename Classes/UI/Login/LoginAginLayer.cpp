#include "Classes/UI/Login/LoginAginLayer.h"

#include <algorithm>

#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Config.h"
#include "Classes/Core/LastLogin.h"
#include "Classes/GameLogic/ClientState.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/UI/Login/RolePicker.h"
#include "Classes/UI/Login/Servers.h"
#include "engine/Director.h"

namespace Halvorn {
namespace {

constexpr int kFirstLoginPage = 1, kServerPage = 3;
constexpr int kPlaceholderTag = 123;
constexpr float kListHeight = 200, kRowHeight = 40;
constexpr uint32_t kAccountText = 917, kNoAccountText = 464;
constexpr engine::Color kBlack{0, 0, 0};

// Kept while the program runs, so that coming back to the page keeps the player's choice.
int accountIndex = 0;
bool isFirstVisit = true;

void selectServerOf(const GameNet::_SLastLoginInfo& login) {
  const auto& servers = GameNet::g_gsServerList;
  const auto found =
      std::ranges::find_if(servers, [&](const auto& server) { return +server.number == +login.server.number; });
  if (found != servers.end()) GameNet::g_ServerIndex = static_cast<int32_t>(found - servers.begin());
}

}  // namespace

CLoginAginLayer* g_pLoginAginLayer = nullptr;

CLoginAginLayer::CLoginAginLayer() : open_(g_pLoginAginLayer, this) {}

const Binding& CLoginAginLayer::binding() const {
  static const Binding table = Bind<CLoginAginLayer>()
                                   .member("m_UserName", &CLoginAginLayer::m_UserName)
                                   .member("m_ServerName", &CLoginAginLayer::m_ServerName)
                                   .member("m_ServerIndex", &CLoginAginLayer::m_ServerIndex)
                                   .member("m_pMenuAccount", &CLoginAginLayer::m_pMenuAccount)
                                   .member("m_pTtfVersion", &CLoginAginLayer::m_pTtfVersion)
                                   .member("m_p9Bg1", &CLoginAginLayer::m_p9Bg1)
                                   .member("m_pServertStatus", &CLoginAginLayer::m_pServertStatus)
                                   .member("m_lbAccout", &CLoginAginLayer::m_lbAccout)
                                   .member("m_pBtnEnter", &CLoginAginLayer::m_pBtnEnter)
                                   .member("m_pBtnUser", &CLoginAginLayer::m_pBtnUser)
                                   .member("m_pBtnServer", &CLoginAginLayer::m_pBtnServer)
                                   .member("m_pServerNode", &CLoginAginLayer::m_pServerNode)
                                   .member("m_pAccountNode", &CLoginAginLayer::m_pAccountNode)
                                   .member("m_lbVelmont", &CLoginAginLayer::m_lbVelmont)
                                   .member("lbLogin", &CLoginAginLayer::lbLogin);
  return table;
}

void CLoginAginLayer::onNodeLoaded() {
  setText(m_pTtfVersion, Config::g_Version);
  for (const auto& label : {m_pTtfVersion, m_lbVelmont})
    Game::textAddStroke(label, kBlack, 0.5f);
  Game::textAddStroke(lbLogin, kBlack, 2);
  // The page takes touches anywhere, and highlights its buttons itself.
  for (const auto& button : {m_pBtnEnter, m_pBtnUser, m_pBtnServer}) {
    if (button) button->setTouchable(false);
  }
  enableTouch(-100);

  if (!m_pMenuAccount) return;
  listToggle_ = engine::ToggleItem::create(engine::MenuItem::create("texture/picture/btn_dropdown.png"),
                                           engine::MenuItem::create("texture/picture/btn_dropup.png"));
  if (!listToggle_) return;
  listToggle_->setName("accounts");
  if (engine::Node* place = m_pMenuAccount->childByTag(kPlaceholderTag)) {
    listToggle_->setPosition(place->position());
    place->setVisible(false);
  }
  listToggle_->onClick([this](engine::Node*) { accountListCallback(); });
  m_pMenuAccount->addChild(listToggle_);
}

void CLoginAginLayer::Initialize(void*) {
  const GameNet::_SLastLoginInfo* login = getLoginInfo(accountIndex);
  if (isFirstVisit && !GameNet::g_gsServerList.empty()) {
    isFirstVisit = false;
    GameNet::g_ServerIndex = static_cast<int32_t>(GameNet::g_gsServerList.size()) - 1;
    if (login) selectServerOf(*login);
  }
  if (login) {
    GameNet::initializeLoginInfo(login->account, loginPassword(*login).c_str());
    setText(m_UserName, login->account);
  }
  showServer();
}

void CLoginAginLayer::showServer() {
  const auto index = static_cast<size_t>(GameNet::g_ServerIndex);
  if (index >= GameNet::g_gsServerList.size()) return;
  const GameNet::_SGameServerInfo& server = GameNet::g_gsServerList[index];
  setText(m_ServerName, serverCaption(server));
  setText(m_ServerIndex, serverNumber(server));
  if (m_pServertStatus) m_pServertStatus->setPicture(std::string(serverStatusPicture(server)));
}

void CLoginAginLayer::onEnter() {
  setText(m_lbAccout, kAccountText);
  CGameLayer::onEnter();
  Game::g_RootScene->HideBars();
  Game::g_RootScene->ClosePopups();
  engine::director().setEnterStep(1);
  Initialize(nullptr);
  for (const auto& label : {m_UserName, m_ServerName}) {
    if (label) label->setX(getAccountPasswordMaxX() + 3);
  }
}

float CLoginAginLayer::getAccountPasswordMaxX() const {
  const auto right = [](const auto& label) { return label ? label->boundingBox().right() : 0; };
  return std::max(right(m_lbAccout), right(m_ServerIndex));
}

// --- Touches ---

bool CLoginAginLayer::onTouchBegan(engine::Touch& touch) {
  if (g_LoginSelectAccountLayer) return true;
  const auto pressed = [&](const engine::Ref<engine::Button>& button) {
    if (!button || !engine::isTouched(*button, touch)) return false;
    button->setHighlighted(true);
    return true;
  };
  if (m_pServerNode && m_pServerNode->isVisible() && pressed(m_pBtnServer)) {
    OnBtn_Server_Click();
  } else if (m_pAccountNode && m_pAccountNode->isVisible() && pressed(m_pBtnUser)) {
    OnBtn_User_Click();
  } else {
    pressed(m_pBtnEnter);
    OnBtn_Chuzhan_Click();
  }
  return true;
}

void CLoginAginLayer::onTouchEnded(engine::Touch&) {
  for (const auto& button : {m_pBtnEnter, m_pBtnUser, m_pBtnServer}) {
    if (button) button->setHighlighted(false);
  }
}

void CLoginAginLayer::OnBtn_Chuzhan_Click() {
  if (busy() || g_LoginSelectAccountLayer) return;
  closeAccountList();
  click();
  // Without an account the server would make up a new one that nobody remembers.
  if (!GameNet::g_szLoginAccount[0]) return tip(kNoAccountText);
  Game::g_RootScene->doLsLogin();
  Game::g_RootScene->doDownloadNoticeIni();
}

void CLoginAginLayer::OnBtn_Server_Click() {
  if (busy() || g_LoginSelectAccountLayer) return;
  closeAccountList();
  click();
  Game::OpenInterface(kServerPage);
}

void CLoginAginLayer::OnBtn_User_Click() {
  if (g_LoginSelectAccountLayer) return;
  closeAccountList();
  click();
  Game::OpenInterface(kFirstLoginPage);
}

void CLoginAginLayer::alertTipForMessenger() { ShowSystemTips("未安装通讯客户端，请下载安装后登陆"); }

// --- The list of remembered accounts ---

void CLoginAginLayer::accountListCallback() {
  if (accountList_) {
    closeAccountList();
  } else if (Data::g_lastLoginServerNum == 0) {
    tip(kNoAccountText);
    listToggle_->setSelected(0);
  } else {
    genAccountList();
  }
}

void CLoginAginLayer::closeAccountList() {
  if (accountList_) accountList_->removeFromParent();
  accountList_.reset();
  if (listToggle_) listToggle_->setSelected(0);
}

void CLoginAginLayer::genAccountList() {
  if (!m_p9Bg1) return;
  const engine::Rect box = m_p9Bg1->boundingBox();
  const float left = getAccountPasswordMaxX(), width = box.right() - left;

  const auto rows = engine::Menu::create();
  rows->setSize(width, kListHeight);
  float top = kListHeight;
  for (int i = 0; const GameNet::_SLastLoginInfo* login = getLoginInfo(i); ++i) {
    if (!login->account[0]) continue;
    const auto row = engine::MenuItem::create("texture/picture/bg_account1.png", "texture/picture/bg_account2.png");
    if (!row) return;
    top -= kRowHeight;
    row->setAnchor(0, 0);
    row->setPosition(0, top);
    row->setScale(width / row->size().width, kRowHeight / row->size().height);
    row->setName(formatText("account%d", i));
    row->onClick([this, i](engine::Node*) { selectAccount(i); });
    rows->addChild(row);
    const auto name = engine::Label::create(login->account, "Arial", 20);
    name->setAnchor(0, 0.5f);
    name->setPosition(8, top + kRowHeight / 2);
    rows->addChild(name);
  }
  accountList_ = engine::ScrollView::create({width, kListHeight}, rows);
  accountList_->setPosition(left, box.bottom() - kListHeight);
  accountList_->setTouchOn(false);
  addChild(accountList_, 1);
}

void CLoginAginLayer::selectAccount(int index) {
  const GameNet::_SLastLoginInfo* login = getLoginInfo(index);
  if (!login) return;
  accountIndex = index;
  GameNet::initializeLoginInfo(login->account, loginPassword(*login).c_str());
  setText(m_UserName, login->account);
  selectServerOf(*login);
  showServer();
  closeAccountList();
}

}  // namespace Halvorn
