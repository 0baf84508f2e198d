#include "Classes/UI/Login/SelectServerLayer.h"

#include <algorithm>
#include <cstring>

#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Config.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/UI/Login/Servers.h"
#include "engine/Button.h"
#include "engine/Sprite.h"

namespace Halvorn {
namespace {

constexpr int kReturningPage = 2;
constexpr engine::Size kRow{367, 60};
constexpr float kRowHeight = 75;
constexpr uint32_t kMaintenance = 1, kNotOpen = 2;
constexpr uint32_t kMaintenanceText = 523, kNotOpenText = 524;

engine::Ref<engine::Label> write(engine::Node& row, const std::string& text, float x) {
  const auto label = engine::Label::create(text, "Arial", 21);
  label->setAnchor(0, 0.5f);
  label->setPosition(x, kRow.height / 2);
  row.addChild(label);
  return label;
}

bool sameServers(const std::vector<GameNet::_SGameServerInfo>& a, const std::vector<GameNet::_SGameServerInfo>& b) {
  return a.size() == b.size() && (a.empty() || std::memcmp(a.data(), b.data(), a.size() * sizeof a[0]) == 0);
}

}  // namespace

const Binding& CLoginSelectServerLayer::binding() const {
  static const Binding table = Bind<CLoginSelectServerLayer>()
                                   .member("mScrollViewLayer", &CLoginSelectServerLayer::mScrollViewLayer)
                                   .member("mLastServer", &CLoginSelectServerLayer::mLastServer)
                                   .member("m_pTtfVersion", &CLoginSelectServerLayer::m_pTtfVersion)
                                   .click("OnBtn_Sure_Click", &CLoginSelectServerLayer::OnBtn_Sure_Click);
  return table;
}

void CLoginSelectServerLayer::onNodeLoaded() {
  setText(m_pTtfVersion, Config::g_Version);
  list_ = RowList::over(mScrollViewLayer, kRowHeight, [this](int index) { return makeRow(index); });
}

void CLoginSelectServerLayer::onEnter() {
  CGameLayer::onEnter();
  Game::g_RootScene->HideBars();
  // The page stays built; a later login may have brought another list.
  if (!sameServers(servers_, GameNet::g_gsServerList)) servers_ = GameNet::g_gsServerList;
  showServers();
}

void CLoginSelectServerLayer::showServers() {
  if (list_) list_->setCount(static_cast<int>(servers_.size()));
  if (!mLastServer) return;
  mLastServer->removeAllChildren();
  const auto last = std::ranges::find_if(
      servers_, [](const auto& server) { return +server.number == +GameNet::g_lastServerInfo.number; });
  if (Data::g_lastLoginServerNum > 0 && last != servers_.end()) {
    mLastServer->addChild(makeRow(static_cast<int>(last - servers_.begin())));
  }
}

engine::Ref<engine::Node> CLoginSelectServerLayer::makeRow(int index) {
  const GameNet::_SGameServerInfo& server = servers_[static_cast<size_t>(index)];
  const auto row = engine::Button::create("", "texture/picture/ditu_009.png");
  row->setPreferredSize(kRow);
  row->setAnchor(0, 0);
  row->setName(formatText("server%d", +server.number));
  row->onClick([this, index](engine::Node*) { choose(index); });

  if (const auto status = engine::Sprite::create(serverStatusPicture(server))) {
    status->setPosition(30, kRow.height / 2);
    row->addChild(status);
  }
  write(*row, serverNumber(server), 58);
  write(*row, serverCaption(server), 140);
  const bool chosen = index == GameNet::g_ServerIndex;
  const auto box =
      engine::Sprite::create(chosen ? "texture/picture/equip_bestqh_13.png" : "texture/picture/equip_bestqh_05.png");
  if (box) {
    box->setPosition(kRow.width - 30, kRow.height / 2);
    row->addChild(box);
  }
  return row;
}

void CLoginSelectServerLayer::choose(int index) {
  click();
  const GameNet::_SGameServerInfo& server = servers_[static_cast<size_t>(index)];
  if (server.enterable) {
    GameNet::g_ServerIndex = index;
    showServers();
  } else if (server.status == kMaintenance) {
    tip(kMaintenanceText);
  } else if (server.status == kNotOpen) {
    tip(kNotOpenText);
  }
}

void CLoginSelectServerLayer::OnBtn_Sure_Click() { Game::OpenInterface(kReturningPage); }

}  // namespace Halvorn
