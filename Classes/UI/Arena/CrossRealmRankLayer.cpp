#include "Classes/UI/Arena/CrossRealmRankLayer.h"

#include "Classes/GameLogic/State/Arena.h"

namespace Halvorn {

void CCrossRealmRankLayer::onNodeLoaded() {
  players_ = CChallengeListTableView::createAt(m_pCrossRankLayer, PlayerList::Season);
}

void CCrossRealmRankLayer::updateLayer() {
  const bool isOver = Data::g_arena.PVPInfo.open == 0 && !Data::g_arena.CrossRankPlayerArray.empty();
  players_->setVisible(isOver);
  m_pCrossRankDes->setVisible(!isOver);
  if (isOver) players_->updateItems();
}

}  // namespace Halvorn
