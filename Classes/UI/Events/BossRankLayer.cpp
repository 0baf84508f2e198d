#include "Classes/UI/Events/BossRankLayer.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Strings.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/UI/Events/BossPage.h"

namespace Halvorn {

namespace {

constexpr size_t kSpecial = 2;  // the killer's record and the player's own come first
constexpr size_t kMost = 10;

}  // namespace

void CBossRankRow::show(const GameNet::_str_worldboss_info& player) {
  setVisible(player.roleId != 0);
  own->setVisible(player.roleId == Data::g_player.roleId);
  rank->setText(std::to_string(player.rank));
  level->setText(formatText("Lv:%u", player.level));
  name->setText(GameNet::textOf(player.name));
  shrinkToWidth(name, 130);
  damage->setText(std::to_string(player.damage));
  percent->setText(player.share ? formatText("%d%%", player.share) : "<1%");
}

CBossRankLayer::CBossRankLayer() {}

void CBossRankLayer::onNodeLoaded() {
  rows_ = RowList::createAt(m_pRankLayer, [](int index) {
    const auto row = createFromLayout<CBossRankRow>("layout/hd/BossRankRow.layout");
    row->show(Data::g_events.vBossRank[static_cast<size_t>(index) + kSpecial]);
    return row;
  });
}

void CBossRankLayer::updateLayer() {
  const auto& ranking = Data::g_events.vBossRank;
  const bool hasStruck = ranking.size() >= kSpecial && ranking[1].roleId != 0;
  m_pCurRank->setText(hasStruck ? bossRankText(ranking[1].rank) : "---");
  m_pCurDamege->setText(hasStruck ? std::to_string(ranking[1].damage) : "---");
  rows_->setCount(static_cast<int>(std::min(kMost, ranking.size() - std::min(kSpecial, ranking.size()))));
}

}  // namespace Halvorn
