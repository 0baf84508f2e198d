/*
 * Shows the guild ranking from the shared SociatyRankArray, whose order alone decides each guild's
 * rank.
 */
#include "Classes/UI/Guild/GHRankListLayer.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/UI/Guild/GHItemLayer.h"

namespace Halvorn {

using Data::g_guild;

void CGHRankListLayer::onNodeLoaded() {
  guilds_ = RowList::createAt(m_pListLayer, [](int index) {
    const int rank = index + 1;
    const auto row = createFromLayout<CGHItemLayer>(CGHItemLayer::kRanked);
    row->Initialize(g_guild.SociatyRankArray[static_cast<size_t>(index)], rank);
    return row;
  });
}

void CGHRankListLayer::updateLayer() {
  constexpr size_t kMostRows = 10;
  // The row function reads the array without a bounds check, so the count must not exceed its
  // size: 14 guilds give 10 rows, 3 give 3.
  guilds_->setCount(static_cast<int>(std::min(g_guild.SociatyRankArray.size(), kMostRows)));
  setShown(empty, guilds_->count() == 0);
}

}  // namespace Halvorn
