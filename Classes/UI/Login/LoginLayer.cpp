#include "Classes/UI/Login/LoginLayer.h"

#include <algorithm>
#include <cctype>

#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Config.h"
#include "Classes/Core/LastLogin.h"
#include "Classes/GameLogic/Net/Login.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/UI/Login/RolePicker.h"
#include "engine/Director.h"

namespace Halvorn {
namespace {

constexpr int kReturningPage = 2;
constexpr int kMostCharacters = 24;
constexpr size_t kShortestPassword = 6;
constexpr engine::Color kTitleEdge{50, 44, 26}, kBlack{0, 0, 0};

namespace texts {
constexpr int account = 917, password = 919;
constexpr uint32_t registerTitle = 920, fastTitle = 921;
constexpr uint32_t typeBoth = 121, typeAccount = 228, typePassword = 229;
constexpr uint32_t badAccount = 465, badPassword = 466, shortPassword = 467;
}  // namespace texts

bool isLetterOrDigit(char c) { return std::isalnum(static_cast<unsigned char>(c)) && static_cast<signed char>(c) > 0; }

}  // namespace

CLoginLayer* g_pLoginLayer = nullptr;

CLoginLayer::CLoginLayer() : open_(g_pLoginLayer, this) {}

const Binding& CLoginLayer::binding() const {
  static const Binding table = Bind<CLoginLayer>()
                                   .member("m_pBtnFastRegist", &CLoginLayer::m_pBtnFastRegist)
                                   .member("m_pTtfVersion", &CLoginLayer::m_pTtfVersion)
                                   .member("m_lbAccount", &CLoginLayer::m_lbAccount)
                                   .member("m_plbPassword", &CLoginLayer::m_plbPassword)
                                   .member("m_lbVelmont", &CLoginLayer::m_lbVelmont)
                                   .member("labelLogin", &CLoginLayer::labelLogin)
                                   .member("labelRegister", &CLoginLayer::labelRegister)
                                   .member("labelFastRegist", &CLoginLayer::labelFastRegist)
                                   .click("OnBtn_Login_Click", &CLoginLayer::OnBtn_Login_Click)
                                   .click("OnBtn_Register_Click", &CLoginLayer::OnBtn_Login_Click)
                                   .click("OnBtn_FastRegister_Click", &CLoginLayer::OnBtn_FastRegister_Click)
                                   .click("OnBtn_Return_Click", &CLoginLayer::OnBtn_Return_Click);
  return table;
}

void CLoginLayer::onNodeLoaded() {
  setText(m_pTtfVersion, Config::g_Version);
  for (const auto& label : {m_pTtfVersion, m_lbVelmont})
    Game::textAddStroke(label, kBlack, 0.5f);
  for (const auto& label : {labelLogin, labelRegister, labelFastRegist})
    Game::textAddStroke(label, kTitleEdge, 2);
}

void CLoginLayer::Initialize(void*) {
  // Who has played here does not need a new account at one tap.
  const bool isNewcomer = GameNet::lastLoginInfo.empty();
  setShown(m_pBtnFastRegist, isNewcomer);
  setShown(labelFastRegist, isNewcomer);
}

void CLoginLayer::onEnter() {
  setText(labelRegister, texts::registerTitle);
  setText(labelFastRegist, texts::fastTitle);
  CGameLayer::onEnter();
  Game::g_RootScene->HideBars();
  engine::director().setEnterStep(1);
  account_ = makeInput("account", m_lbAccount, texts::account);
  password_ = makeInput("password", m_plbPassword, texts::password);
  if (account_) account_->setCapitals(true);
  if (password_) password_->setPassword(true);
}

void CLoginLayer::onExit() {
  for (auto* input : {&account_, &password_}) {
    if (*input) (*input)->removeFromParent();
    input->reset();
  }
  CGameLayer::onExit();
}

// Both inputs begin right of the longer caption, each at the height of its own.
engine::Ref<engine::EditBox> CLoginLayer::makeInput(const char* name, const engine::Ref<engine::Label>& caption,
                                                    int placeholder) {
  if (!m_lbAccount || !m_plbPassword || g_LoginSelectAccountLayer) return nullptr;
  const auto input = engine::EditBox::create({220, 45});
  input->setName(name);
  input->setAnchor(0, 0.5f);
  input->setPosition(std::max(m_lbAccount->boundingBox().right(), m_plbPassword->boundingBox().right()) + 3,
                     caption->y());
  input->setFont("Helvetica", 20);
  input->setPlaceholder(GameString(static_cast<uint32_t>(placeholder)));
  input->setLimit(kMostCharacters);
  addChild(input);
  return input;
}

bool CLoginLayer::checkInput() const {
  const std::string account = account_ ? account_->text() : "", password = password_ ? password_->text() : "";
  uint32_t fault = 0;
  if (account.empty() && password.empty()) {
    fault = texts::typeBoth;
  } else if (account.empty()) {
    fault = texts::typeAccount;
  } else if (password.empty()) {
    fault = texts::typePassword;
  } else if (!std::ranges::all_of(account, [](char c) { return c == '_' || isLetterOrDigit(c); })) {
    fault = texts::badAccount;
  } else if (password.size() < kShortestPassword) {
    fault = texts::shortPassword;
  } else if (!std::ranges::all_of(password, isLetterOrDigit)) {
    fault = texts::badPassword;
  }
  if (fault) tip(fault);
  return fault == 0;
}

void CLoginLayer::OnBtn_Login_Click() {
  if (busy() || g_LoginSelectAccountLayer) return;
  click();
  if (!checkInput()) return;
  GameNet::initializeLoginInfo(account_->text().c_str(), password_->text().c_str());
  Game::g_RootScene->doLsLogin();
}

void CLoginLayer::OnBtn_FastRegister_Click() {
  if (busy() || g_LoginSelectAccountLayer) return;
  click();
  GameNet::g_bFastRegister = true;
  GameNet::initializeLoginInfo("", "");
  GameNet::sendAccountLogin("", "");
}

void CLoginLayer::OnBtn_Return_Click() {
  if (g_LoginSelectAccountLayer) return;
  click();
  Game::OpenInterface(kReturningPage);
}

}  // namespace Halvorn
