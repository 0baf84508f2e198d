#include "Classes/UI/Login/RolePicker.h"

#include <algorithm>

#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/WaitLayer.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/Requests/Login.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {
namespace {

constexpr int kAbovePage = 1000;
constexpr float kRowHeight = 63;
constexpr int kMostRoles = 4;

}  // namespace

LoginSelectAccountLayer::LoginSelectAccountLayer() { enableTouch(0, kSwallowsTouches); }

void LoginSelectAccountLayer::onNodeLoaded() {
  roles_ = RowList::createAt(m_pAccountListLayer, kRowHeight, [this](int index) { return createCellItem(index); });
  roles_->onTap([this](int index) { btnSelectPlayer(index); });
  updateLayer();
}

void LoginSelectAccountLayer::updateLayer() {
  shown_ = GameNet::g_DBPlayerList;
  roles_->setCount(std::min(static_cast<int>(shown_.size()), kMostRoles));
}

engine::Ref<engine::Node> LoginSelectAccountLayer::createCellItem(int index) {
  const GameNet::_DBPlayerList& role = shown_[static_cast<size_t>(index)];
  const auto row = engine::Sprite::create();
  row->setPicture("texture/pic/bg_select_cell.png");
  row->setAnchor(0, 0);
  row->setName(formatText("role%d", index));
  const auto write = [&](const std::string& text, float part) {
    const auto label = engine::Label::create(text, "Helvetica", 20);
    label->setPosition(row->size().width * part, row->size().height / 2);
    row->addChild(label);
  };
  write(role.name, 1 / 3.0f);
  write(formatText("Lv.%d", role.level), 2 / 3.0f);
  return row;
}

void LoginSelectAccountLayer::btnSelectPlayer(int index) {
  playClickSound();
  if (!GameNet::requireGameServer()) return;
  GameNet::g_dlPlayerId = shown_[static_cast<size_t>(index)].id;
  GameNet::loginServer();
  removeFromParent();
}

bool openRolePicker() {
  if (g_LoginSelectAccountLayer) {
    g_LoginSelectAccountLayer->updateLayer();
  } else {
    // On the page that is shown: others are kept as well, but out of the player's reach.
    engine::Node* page = Game::g_RootScene->GetGameNode(Game::shownPageId());
    const auto picker = engine::cast<LoginSelectAccountLayer>(engine::readLayout("layout/dl/LoginSelectHero.layout"));
    if (!page || !picker || !picker->canBeUsed()) return false;
    page->addChild(picker, kAbovePage);
    ignoreRepeatedTaps();
  }
  g_pLoginFlag = false;  // the player's turn
  return true;
}

}  // namespace Halvorn
