/*
 * Creates the ranking list once on loading, then lets each update show either the list or the text
 * in its place.
 */
#include "Classes/UI/Arena/CrossRealmRankLayer.h"

#include "Classes/GameLogic/State/Arena.h"

namespace Halvorn {

void CCrossRealmRankLayer::onNodeLoaded() {
  players_ = CChallengeListTableView::createAt(m_pCrossRankLayer, PlayerList::Season);
}

void CCrossRealmRankLayer::updateLayer() {
  const bool isSeasonClosed = Data::g_arena.PVPInfo.open == 0;
  // A closed season without any ranked players still shows the text.
  const bool hasRanking = isSeasonClosed && !Data::g_arena.CrossRankPlayerArray.empty();
  players_->setVisible(hasRanking);
  m_pCrossRankDes->setVisible(!hasRanking);
  if (hasRanking) players_->updateItems();
}

}  // namespace Halvorn
