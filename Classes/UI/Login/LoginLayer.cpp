#include "Classes/UI/Login/LoginLayer.h"

#include <algorithm>

#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Config.h"
#include "Classes/Core/LastLogin.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/Requests/Login.h"
#include "engine/Director.h"

namespace Halvorn {
namespace {

constexpr engine::Color kBlack{0, 0, 0}, kTitleEdge{50, 44, 26};
constexpr int kLongestInput = 24;
constexpr size_t kShortestPassword = 6;

namespace texts {
constexpr uint32_t account = 917, password = 919, registerTitle = 920, fastTitle = 921;
constexpr uint32_t typeBoth = 121, typeAccount = 228, typePassword = 229;
constexpr uint32_t badAccount = 465, badPassword = 466, shortPassword = 467;
}  // namespace texts

bool isLetterOrDigit(char c) { return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }
bool isFitForAccount(char c) { return isLetterOrDigit(c) || c == '_'; }

// The text that says what is wrong, or 0.
uint32_t faultOf(const std::string& account, const std::string& password) {
  if (account.empty() && password.empty()) return texts::typeBoth;
  if (account.empty()) return texts::typeAccount;
  if (password.empty()) return texts::typePassword;
  if (!std::ranges::all_of(account, isFitForAccount)) return texts::badAccount;
  if (password.size() < kShortestPassword) return texts::shortPassword;
  if (!std::ranges::all_of(password, isLetterOrDigit)) return texts::badPassword;
  return 0;
}

}  // namespace

CLoginLayer::CLoginLayer() {
  onClick("OnBtn_Login_Click", &CLoginLayer::OnBtn_Login_Click);
  onClick("OnBtn_Register_Click", &CLoginLayer::OnBtn_Login_Click);  // an unknown account comes into being
  onClick("OnBtn_FastRegister_Click", &CLoginLayer::OnBtn_FastRegister_Click);
  onClick("OnBtn_Return_Click", &CLoginLayer::OnBtn_Return_Click);
}

void CLoginLayer::onNodeLoaded() {
  m_pTtfVersion->setText(Config::g_Version);
  Game::textAddStroke(m_pTtfVersion, kBlack, 0.5f);
  for (const auto& label : {labelLogin, labelRegister, labelFastRegist}) {
    Game::textAddStroke(label, kTitleEdge, 2);
  }
}

void CLoginLayer::onEnter() {
  m_lbAccount->setText("");
  m_plbPassword->setText("");
  setText(labelRegister, texts::registerTitle);
  setText(labelFastRegist, texts::fastTitle);
  CGameLayer::onEnter();
  engine::director().setGameStarted(true);
  // Who has played here before does not need a new account at one tap.
  const bool isNewcomer = GameNet::lastLoginInfo.empty();
  m_pBtnFastRegist->setVisible(isNewcomer);
  labelFastRegist->setVisible(isNewcomer);

  account_ = genEditBox("account", m_lbAccount->y(), texts::account);
  account_->setCapitals(true);
  account_->setDoneKey(true);
  account_->setText(std::exchange(given_, {}));
  password_ = genEditBox("password", m_plbPassword->y(), texts::password);
  password_->setPassword(true);
  password_->onReturn = [this](engine::EditBox&) { OnBtn_Login_Click(); };
}

void CLoginLayer::onExit() {
  account_->removeFromParent();
  password_->removeFromParent();
  CGameLayer::onExit();
}

engine::Ref<engine::EditBox> CLoginLayer::genEditBox(const char* name, float y, uint32_t placeholder) {
  const float left = std::max(m_lbAccount->boundingBox().right(), m_plbPassword->boundingBox().right()) + 3;
  const auto input = engine::EditBox::create({220, 45});
  input->setName(name);
  input->setAnchor(0, 0.5f);
  input->setPosition(left, y);
  input->setPlaceholder(GameString(placeholder));
  input->setCharacterLimit(kLongestInput);
  addChild(input);
  return input;
}

bool CLoginLayer::checkInput() const {
  const uint32_t fault = faultOf(account_->text(), password_->text());
  if (fault) showTip(fault);
  return fault == 0;
}

void CLoginLayer::OnBtn_Login_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (!checkInput()) return;
  GameNet::initializeLoginInfo(account_->text().c_str(), password_->text().c_str());
  Game::g_RootScene->doLsLogin();
}

void CLoginLayer::OnBtn_FastRegister_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  GameNet::sendAccountLogin("", "");
}

void CLoginLayer::OnBtn_Return_Click() {
  playClickSound();
  Game::OpenInterface(Page::ReturningLogin);
}

}  // namespace Halvorn
