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

namespace texts {
// Placeholders of the inputs, and titles of the buttons.
constexpr uint32_t account = 917, password = 919, registerAccount = 920, registerFast = 921;

// Tips about wrong inputs.
constexpr uint32_t typeBoth = 121, typeAccount = 228, typePassword = 229;
constexpr uint32_t wrongCharacterInAccount = 465, wrongCharacterInPassword = 466, passwordTooShort = 467;
}  // namespace texts

bool isLetterOrDigit(char c) { return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }
bool isAllowedInAccount(char c) { return isLetterOrDigit(c) || c == '_'; }

// Returns the id of the text that says what is wrong with the inputs. Returns 0 if nothing is wrong.
uint32_t inputError(const std::string& account, const std::string& password) {
  constexpr size_t kMinPasswordLength = 6;
  if (account.empty() && password.empty()) return texts::typeBoth;
  if (account.empty()) return texts::typeAccount;
  if (password.empty()) return texts::typePassword;
  if (!std::ranges::all_of(account, isAllowedInAccount)) return texts::wrongCharacterInAccount;
  if (password.size() < kMinPasswordLength) return texts::passwordTooShort;
  if (!std::ranges::all_of(password, isLetterOrDigit)) return texts::wrongCharacterInPassword;
  return 0;
}

}  // namespace

CLoginLayer::CLoginLayer() {
  onClick("OnBtn_Login_Click", &CLoginLayer::OnBtn_Login_Click);
  // A login with an unknown account creates this account. So the buttons for login and registration do the same.
  onClick("OnBtn_Register_Click", &CLoginLayer::OnBtn_Login_Click);
  onClick("OnBtn_FastRegister_Click", &CLoginLayer::OnBtn_FastRegister_Click);
  onClick("OnBtn_Return_Click", &CLoginLayer::OnBtn_Return_Click);
}

void CLoginLayer::onNodeLoaded() {
  constexpr engine::Color kBlack{0, 0, 0}, kBrown{50, 44, 26};
  m_pTtfVersion->setText(Config::g_Version);
  Game::textAddStroke(m_pTtfVersion, kBlack, 0.5f);
  for (const auto& title : {labelLogin, labelRegister, labelFastRegist}) {
    Game::textAddStroke(title, kBrown, 2);
  }
}

void CLoginLayer::onEnter() {
  // These two labels only mark the places of the inputs.
  m_lbAccount->setText("");
  m_plbPassword->setText("");

  setText(labelRegister, texts::registerAccount);
  setText(labelFastRegist, texts::registerFast);
  CGameLayer::onEnter();
  engine::director().setGameStarted(true);  // decorates the borders of the screen

  // Players who have an account already don't need a button that creates one with a single tap.
  const bool isNewPlayer = GameNet::lastLoginInfo.empty();
  m_pBtnFastRegist->setVisible(isNewPlayer);
  labelFastRegist->setVisible(isNewPlayer);

  account_ = createInput("account", m_lbAccount->y(), texts::account);
  account_->setCapitals(true);
  account_->setDoneKey(true);
  account_->setText(initialAccount_);
  initialAccount_.clear();

  password_ = createInput("password", m_plbPassword->y(), texts::password);
  password_->setPassword(true);
  password_->onReturn = [this](engine::EditBox&) { OnBtn_Login_Click(); };
}

void CLoginLayer::onExit() {
  account_->removeFromParent();
  password_->removeFromParent();
  CGameLayer::onExit();
}

engine::Ref<engine::EditBox> CLoginLayer::createInput(const char* name, float y, uint32_t placeholderText) {
  constexpr int kMaxCharacters = 24;
  constexpr engine::Size kInputSize{220, 45};
  constexpr float kGap = 3;
  const float labelsRight = std::max(m_lbAccount->boundingBox().right(), m_plbPassword->boundingBox().right());
  const auto input = engine::EditBox::create(kInputSize);
  input->setName(name);
  input->setAnchor(0, 0.5f);
  input->setPosition(labelsRight + kGap, y);
  input->setPlaceholder(GameString(placeholderText));
  input->setCharacterLimit(kMaxCharacters);
  addChild(input);
  return input;
}

// Returns whether the typed account and password have a valid form. If not, shows a tip with the reason.
bool CLoginLayer::checkInput() const {
  const uint32_t error = inputError(account_->text(), password_->text());
  if (error != 0) showTip(error);
  return error == 0;
}

void CLoginLayer::OnBtn_Login_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (!checkInput()) return;
  GameNet::initializeLoginInfo(account_->text().c_str(), password_->text().c_str());
  Game::g_RootScene->doLsLogin();
}

// Creates an account at once.
void CLoginLayer::OnBtn_FastRegister_Click() {
  if (isWaitingForReply()) return;
  playClickSound();

  // For a login without a name and a password, the server creates an account and chooses both.
  GameNet::sendAccountLogin(/*account=*/"", /*password=*/"");
}

void CLoginLayer::OnBtn_Return_Click() {
  playClickSound();
  Game::OpenInterface(Page::ReturningLogin);
}

}  // namespace Halvorn
