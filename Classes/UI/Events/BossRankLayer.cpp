/*
 * Shows the ranking straight from the functions in BossInfo.h and keeps no copy. The row count and
 * the rows' contents come from the same span, so an index is valid only as long as that span isn't
 * shorter than the last count.
 */
#include "Classes/UI/Events/BossRankLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Strings.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Events/BossInfo.h"

namespace Halvorn {

// --- The popup ---

void CBossRankLayer::onNodeLoaded() {
  // Creates the list that updateLayer uses without a null check, so this must run first.
  attackers_ = RowList::createAt(m_pRankLayer, [](int index) {
    const auto row = createFromLayout<CBossRankRow>("layout/hd/BossRankRow.layout");
    row->show(bestBossAttackers()[static_cast<size_t>(index)]);
    return row;
  });
}

void CBossRankLayer::updateLayer() {
  const auto* ownRecord = findOwnBossRecord();
  m_pCurRank->setText(ownRecord ? formatBossRank(ownRecord->rank) : kNoBossResult);
  m_pCurDamege->setText(ownRecord ? std::to_string(ownRecord->damage) : kNoBossResult);
  attackers_->setCount(static_cast<int>(bestBossAttackers().size()));
}

// --- A row ---

void CBossRankRow::show(const GameNet::_str_worldboss_info& attacker) {
  constexpr float kNameWidth = 130;
  // Role id 0 marks an entry without a player, whose row is hidden.
  const bool isEmpty = attacker.roleId == 0;
  setVisible(!isEmpty);
  own->setVisible(attacker.roleId == Data::g_player.roleId);
  rank->setText(std::to_string(attacker.rank));
  level->setText(formatText("Lv:%u", attacker.level));
  name->setText(GameNet::textOf(attacker.name));
  shrinkToWidth(name, kNameWidth);
  damage->setText(std::to_string(attacker.damage));

  // The share is a whole number of percent, so 0 stands for a small share: 7 gives "7%", but 0
  // gives "<1%".
  const bool isBelowOnePercent = attacker.share == 0;
  percent->setText(isBelowOnePercent ? "<1%" : formatText("%d%%", attacker.share));
}

}  // namespace Halvorn
