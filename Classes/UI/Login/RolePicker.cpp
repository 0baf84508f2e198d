#include "Classes/UI/Login/RolePicker.h"

#include <algorithm>

#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/WaitLayer.h"
#include "Classes/GameLogic/Net/Login.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/NetWork/WaitState.h"
#include "engine/Label.h"

namespace Halvorn {
namespace {

constexpr const char* kLayout = "layout/dl/LoginSelectHero.layout";
constexpr int kAbovePage = 1000;
constexpr int kMostRoles = 4;
constexpr float kRowHeight = 63;

engine::Ref<engine::Node> makeRow(int index) {
  const GameNet::Role& role = GameNet::g_DBPlayerList[static_cast<size_t>(index)];
  const auto row = engine::Sprite::create("texture/pic/bg_select_cell.png");
  if (!row) return engine::Node::create();
  row->setAnchor(0, 0);
  row->setName("role" + std::to_string(index));
  const auto write = [&](const std::string& text, float part) {
    const auto label = engine::Label::create(text, "Helvetica", 20);
    label->setPosition(row->size().width * part, row->size().height / 2);
    row->addChild(label);
  };
  write(role.name, 1 / 3.0f);
  write(formatText("Lv.%d", role.level), 2 / 3.0f);
  return row;
}

}  // namespace

LoginSelectAccountLayer* g_LoginSelectAccountLayer = nullptr;
LoginSelectAccountLayer::LoginSelectAccountLayer() : open_(g_LoginSelectAccountLayer, this) {}

const Binding& LoginSelectAccountLayer::binding() const {
  static const Binding table =
      Bind<LoginSelectAccountLayer>().member("m_pAccountListLayer", &LoginSelectAccountLayer::m_pAccountListLayer);
  return table;
}

void LoginSelectAccountLayer::onNodeLoaded() {
  roles_ = RowList::over(m_pAccountListLayer, kRowHeight, makeRow);
  if (!roles_) return;
  roles_->setCount(std::min(static_cast<int>(GameNet::g_DBPlayerList.size()), kMostRoles));
  roles_->onTap([this](int index) { btnSelectPlayer(index); });
  // Above the page, which takes touches anywhere.
  roles_->table().setPriority(-101);
}

void LoginSelectAccountLayer::btnSelectPlayer(int index) {
  click();
  GameNet::g_dlPlayerId = GameNet::g_DBPlayerList[static_cast<size_t>(index)].id;
  GameNet::loginServer();
  removeFromParent();
}

bool openRolePicker() {
  if (g_LoginSelectAccountLayer) return false;
  // On the page that is shown: a hidden one would keep the picker out of the player's reach.
  engine::Node* page = Game::g_RootScene->GetGameNode(Game::g_RootScene->shownInterface());
  const auto picker = engine::cast<LoginSelectAccountLayer>(engine::readLayout(kLayout));
  if (!page || !picker || !picker->canBeUsed()) return false;
  page->addChild(picker, kAbovePage);
  g_pLoginFlag = false;
  Data::g_Loading = 2;  // the player's turn
  return true;
}

}  // namespace Halvorn
