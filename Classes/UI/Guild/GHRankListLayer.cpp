#include "Classes/UI/Guild/GHRankListLayer.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/UI/Guild/GHItemLayer.h"

namespace Halvorn {
namespace {

using Data::g_guild;

constexpr size_t kMostRows = 10;

}  // namespace

void CGHRankListLayer::onNodeLoaded() {
  rows_ = RowList::createAt(m_pListLayer, [](int index) {
    const auto row = createFromLayout<CGHItemLayer>(CGHItemLayer::kRanked);
    row->Initialize(g_guild.SociatyRankArray[static_cast<size_t>(index)], index + 1);
    return row;
  });
}

void CGHRankListLayer::updateLayer() {
  rows_->setCount(static_cast<int>(std::min(g_guild.SociatyRankArray.size(), kMostRows)));
  setShown(empty, rows_->count() == 0);
}

}  // namespace Halvorn
