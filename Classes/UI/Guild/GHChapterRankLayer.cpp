/*
 * Lists the guild's members with their damage from g_guild.ChapterRanks, whose order it takes over
 * as the ranking, and shows a substitute for an empty list.
 */
#include "Classes/UI/Guild/GHChapterRankLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Guild.h"

namespace Halvorn {

void CGHChapterRankItemLayer::Initialize(const GameNet::_t_sociaty_player_rank& player, int rank) {
  constexpr float kNameWidth = 146;
  // Role ids are compared, not names, to find the player's own row.
  const bool isOwnRow = player.roleId == Data::g_player.roleId;
  setShown(own, isOwnRow);
  m_plbRank->setText(std::to_string(rank));
  m_plbLevel->setText(formatText("Lv.%d", player.level));
  m_plbName->setText(GameNet::textOf(player.name));
  shrinkToWidth(m_plbName, kNameWidth);
  m_plbDamage->setText(std::to_string(player.damage));
}

void CGHChapterRankLayer::onNodeLoaded() {
  rows_ = RowList::createAt(m_pContainerLayer, [](int index) {
    const auto row = createFromLayout<CGHChapterRankItemLayer>("layout/gh/GHChapterRankItemLayer.layout");
    // The index starts at 0 but ranks at 1, so the first entry gets rank 1.
    row->Initialize(Data::g_guild.ChapterRanks[static_cast<size_t>(index)], index + 1);
    return row;
  });
}

void CGHChapterRankLayer::updateLayer() {
  // The count must be set first, since the next line reads it back.
  rows_->setCount(static_cast<int>(Data::g_guild.ChapterRanks.size()));
  setShown(empty, rows_->count() == 0);
}

}  // namespace Halvorn
