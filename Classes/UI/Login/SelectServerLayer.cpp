#include "Classes/UI/Login/SelectServerLayer.h"

#include <algorithm>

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

constexpr engine::Size kRow{367, 60};
constexpr float kRowHeight = 75;

enum Status : uint32_t { Maintenance = 1, NotOpen = 2 };
namespace texts {
constexpr uint32_t maintenance = 523, notOpen = 524;
}

engine::Ref<engine::Label> addText(engine::Node& row, const std::string& text, float left, float right) {
  const auto label = engine::Label::create(text, "Arial", 21);
  label->setAnchor(0, 0.5f);
  label->setPosition(left, kRow.height / 2);
  shrinkToWidth(label, right - left);
  row.addChild(label);
  return label;
}

void addPicture(engine::Node& row, const char* picture, float x) {
  const auto sprite = engine::Sprite::create(picture);
  if (!sprite) return;
  sprite->setPosition(x, kRow.height / 2);
  row.addChild(sprite);
}

bool isSelected(const GameNet::_SGameServerInfo& server) {
  const auto index = static_cast<size_t>(GameNet::g_ServerIndex);
  return index < GameNet::g_gsServerList.size() && GameNet::g_gsServerList[index].number == server.number;
}

}  // namespace

CLoginSelectServerLayer::CLoginSelectServerLayer() {
  onClick("OnBtn_Sure_Click", &CLoginSelectServerLayer::OnBtn_Sure_Click);
}

void CLoginSelectServerLayer::onNodeLoaded() {
  m_pTtfVersion->setText(Config::g_Version);
  list_ = RowList::createAt(mScrollViewLayer, kRowHeight, [this](int index) { return makeRow(servers_[index]); });
}

void CLoginSelectServerLayer::updateLayer() {
  servers_ = GameNet::g_gsServerList;
  list_->setCount(static_cast<int>(servers_.size()));

  mLastServer->removeAllChildren();
  const GameNet::_SLastLoginInfo* login = getLoginInfo(GameNet::g_AccountIndex);
  const auto last =
      std::ranges::find_if(servers_, [=](const auto& s) { return login && s.number == login->server.number; });
  const bool isKnown = last != servers_.end() && Data::g_lastLoginServerNum > 0;
  mNoLastServer->setVisible(!isKnown);
  if (isKnown) mLastServer->addChild(makeRow(*last, Lettering::Outlined));
}

engine::Ref<engine::Node> CLoginSelectServerLayer::makeRow(const GameNet::_SGameServerInfo& server,
                                                           Lettering lettering) {
  const auto row = engine::Button::create("", "texture/picture/ditu_009.png");
  row->setSize(kRow);
  row->setAnchor(0, 0);
  row->setName(formatText("server%d", server.number));
  row->onClick([this, server](engine::Node*) { OnBtn_EnterServerLeft_Click(server); });
  addPicture(*row, serverStatusPicture(server), 42);
  for (const auto& label :
       {addText(*row, serverNumber(server), 78, 140), addText(*row, serverName(server), 146, 300)}) {
    if (lettering == Lettering::Outlined) label->setOutline({0, 0, 0}, 1);
  }
  if (server.enterable) addPicture(*row, "texture/picture/equip_bestqh_05.png", 328);
  if (isSelected(server)) addPicture(*row, "texture/picture/equip_bestqh_13.png", 328);
  return row;
}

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
