#include "Classes/UI/Login/SelectServerLayer.h"

#include <algorithm>
#include <string>

#include "Classes/Base/Pages.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Config.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/Requests/Login.h"
#include "Classes/UI/Login/Servers.h"
#include "engine/Button.h"
#include "engine/Sprite.h"

namespace Halvorn {
namespace {

constexpr engine::Size kRowSize{367, 60};
constexpr float kRowDistance = 75;  // height of a row and the gap above it

// Values of _SGameServerInfo::status for servers that players can't select.
enum Status : uint32_t { Maintenance = 1, NotOpen = 2 };

namespace texts {
constexpr uint32_t maintenance = 523, notOpen = 524;
}

// Adds a text to a row. The text is scaled down if it doesn't fit between the x positions `left` and `right`.
engine::Ref<engine::Label> addText(engine::Node& row, const std::string& text, float left, float right) {
  const auto label = engine::Label::create(text, "Arial", 21);
  label->setAnchor(0, 0.5f);
  label->setPosition(left, kRowSize.height / 2);
  shrinkToWidth(label, right - left);
  row.addChild(label);
  return label;
}

void addPicture(engine::Node& row, const char* picture, float x) {
  const auto sprite = engine::Sprite::create(picture);
  if (!sprite) return;
  sprite->setPosition(x, kRowSize.height / 2);
  row.addChild(sprite);
}

bool isSelected(const GameNet::_SGameServerInfo& server) {
  const GameNet::_SGameServerInfo* selected = GameNet::selectedServer();
  return selected && selected->number == server.number;
}

}  // namespace

CLoginSelectServerLayer::CLoginSelectServerLayer() {
  onClick("OnBtn_Sure_Click", &CLoginSelectServerLayer::OnBtn_Sure_Click);
}

void CLoginSelectServerLayer::onNodeLoaded() {
  m_pTtfVersion->setText(Config::g_Version);
  serverRows_ = RowList::createAt(mScrollViewLayer, kRowDistance, [this](int index) {
    return createRow(servers_[static_cast<size_t>(index)], TextStyle::Plain);
  });
}

void CLoginSelectServerLayer::updateLayer() {
  servers_ = GameNet::g_gsServerList;
  serverRows_->setCount(static_cast<int>(servers_.size()));
  showLastServer();
}

// Shows the server on which the chosen account has played last, or a text if there is none.
void CLoginSelectServerLayer::showLastServer() {
  const bool hasRememberedAccounts = Data::g_lastLoginServerNum > 0;
  const GameNet::_SLastLoginInfo* lastLogin = hasRememberedAccounts ? getLoginInfo(GameNet::g_AccountIndex) : nullptr;
  const auto isLastServer = [lastLogin](const GameNet::_SGameServerInfo& server) {
    return lastLogin && server.number == lastLogin->server.number;
  };
  const auto lastServer = std::ranges::find_if(servers_, isLastServer);
  const bool hasLastServer = lastServer != servers_.end();

  mNoLastServer->setVisible(!hasLastServer);
  mLastServer->removeAllChildren();
  if (hasLastServer) mLastServer->addChild(createRow(*lastServer, TextStyle::Outlined));
}

// Creates a row with the status, the number and the name of the server. A tap selects the server.
engine::Ref<engine::Node> CLoginSelectServerLayer::createRow(const GameNet::_SGameServerInfo& server, TextStyle style) {
  const auto row = engine::Button::create("", "texture/picture/ditu_009.png");
  row->setSize(kRowSize);
  row->setAnchor(0, 0);
  row->setName(formatText("server%d", server.number));
  row->onClick([this, server](engine::Node*) { OnBtn_EnterServerLeft_Click(server); });

  // Positions in the row, from left to right
  constexpr float kStatusX = 42, kNumberLeft = 78, kNumberRight = 140, kNameLeft = 146, kNameRight = 300,
                  kCheckBoxX = 328;
  addPicture(*row, serverStatusPicture(server), kStatusX);
  const auto number = addText(*row, serverNumber(server), kNumberLeft, kNumberRight);
  const auto name = addText(*row, serverName(server), kNameLeft, kNameRight);
  if (style == TextStyle::Outlined) {
    number->setOutline({0, 0, 0}, 1);
    name->setOutline({0, 0, 0}, 1);
  }

  constexpr const char* kCheckBox = "texture/picture/equip_bestqh_05.png";
  constexpr const char* kCheckMark = "texture/picture/equip_bestqh_13.png";
  if (server.enterable) addPicture(*row, kCheckBox, kCheckBoxX);
  if (isSelected(server)) addPicture(*row, kCheckMark, kCheckBoxX);
  return row;
}

// Selects the server for the next login. If players can't enter it now, shows a tip with the reason.
void CLoginSelectServerLayer::OnBtn_EnterServerLeft_Click(const GameNet::_SGameServerInfo& server) {
  playClickSound();
  if (server.enterable) {
    GameNet::selectServer(server.number);
    updateLayer();
  } else if (server.status == Maintenance) {
    showTip(texts::maintenance);
  } else if (server.status == NotOpen) {
    showTip(texts::notOpen);
  }
}

void CLoginSelectServerLayer::OnBtn_Sure_Click() { Game::OpenInterface(Page::ReturningLogin); }

}  // namespace Halvorn
