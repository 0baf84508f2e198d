#include "Classes/UI/Login/RolePicker.h"

#include <algorithm>
#include <string>

#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/WaitLayer.h"
#include "Classes/NetWork/GameNet.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

LoginSelectAccountLayer::LoginSelectAccountLayer() {
  constexpr int kNormalPriority = 0;
  enableTouch(kNormalPriority, kSwallowsTouches);
}

void LoginSelectAccountLayer::onNodeLoaded() {
  constexpr float kRowHeight = 63;
  roleRows_ = RowList::createAt(m_pAccountListLayer, kRowHeight, [this](int index) { return createCellItem(index); });
  roleRows_->onTap([this](int index) { btnSelectPlayer(index); });
  updateLayer();
}

void LoginSelectAccountLayer::updateLayer() {
  constexpr int kMaxRows = 4;
  shownRoles_ = GameNet::g_DBPlayerList;
  roleRows_->setCount(std::min(static_cast<int>(shownRoles_.size()), kMaxRows));
}

// Creates a row with the name and the level of a role.
engine::Ref<engine::Node> LoginSelectAccountLayer::createCellItem(int index) {
  const GameNet::_DBPlayerList& role = shownRoles_[static_cast<size_t>(index)];
  const auto row = engine::Sprite::create();
  row->setPicture("texture/pic/bg_select_cell.png");
  row->setAnchor(0, 0);
  row->setName(formatText("role%d", index));

  // `place` is the centre of the text, as a fraction of the row's width.
  const auto addText = [&](const std::string& text, float place) {
    const auto label = engine::Label::create(text, "Helvetica", 20);
    label->setPosition(row->size().width * place, row->size().height / 2);
    row->addChild(label);
  };
  addText(role.name, 1 / 3.0f);
  addText(formatText("Lv.%d", role.level), 2 / 3.0f);
  return row;
}

// Enters the game with the role in this row.
void LoginSelectAccountLayer::btnSelectPlayer(int index) {
  playClickSound();
  if (!GameNet::requireGameServer()) return;
  GameNet::g_dlPlayerId = shownRoles_[static_cast<size_t>(index)].id;
  GameNet::loginServer();
  removeFromParent();
}

// --- Opening the list of roles ---

namespace {

// Creates a list of roles, and shows it above the current page. Returns false if no page is shown, or if the layout of
// the list is missing or incomplete.
bool addRolePicker() {
  constexpr int kAbovePage = 1000;
  engine::Node* page = Game::g_RootScene->GetGameNode(Game::shownPageId());
  const auto picker = engine::cast<LoginSelectAccountLayer>(engine::readLayout("layout/dl/LoginSelectHero.layout"));
  if (!page || !picker || !picker->hasVisibleList()) return false;

  page->addChild(picker, kAbovePage);
  ignoreRepeatedTaps();
  return true;
}

}  // namespace

bool openRolePicker() {
  if (g_LoginSelectAccountLayer) {
    g_LoginSelectAccountLayer->updateLayer();
  } else if (!addRolePicker()) {
    return false;
  }

  // The login now waits for the player's choice, so touches must no longer be blocked.
  g_pLoginFlag = false;
  return true;
}

}  // namespace Halvorn
