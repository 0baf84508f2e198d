#include "Classes/UI/Guild/GHRankListLayer.h"

#include <algorithm>

#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/UI/Guild/GHItemLayer.h"

namespace Halvorn {
namespace {

using Data::g_guild;

namespace texts {
constexpr uint32_t title = 1843;
}

constexpr size_t kMostRows = 10;

}  // namespace

CGHRankListLayer::CGHRankListLayer() {
  onClick("OnBtn_Close_Click", [](engine::Node*) {
    click();
    Game::OpenInterface(Page::Hub);
  });
}

void CGHRankListLayer::onNodeLoaded() {
  rows_ = RowList::over(m_pListLayer, [](int index) {
    const auto row = readScreen<CGHItemLayer>(CGHItemLayer::kRanked);
    row->Initialize(g_guild.SociatyRankArray[static_cast<size_t>(index)], index + 1);
    return row;
  });
}

void CGHRankListLayer::onEnter() {
  CGameLayer::onEnter();
  Game::g_RootScene->ShowPageBars(texts::title, 0);
  updateLayer();
}

void CGHRankListLayer::onExit() {
  Game::g_RootScene->HideBars();
  CGameLayer::onExit();
}

void CGHRankListLayer::updateLayer() {
  rows_->setCount(static_cast<int>(std::min(g_guild.SociatyRankArray.size(), kMostRows)));
  setShown(empty, rows_->count() == 0);
}

}  // namespace Halvorn
