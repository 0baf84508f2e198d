#include "Classes/UI/Events/ActiveRaceLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/MoreArrows.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Events/ActiveItemLayer.h"

namespace Halvorn {

void CActiveRaceLayer::show(GameNet::Race race) {
  race_ = race;
  m_pSpriteTitle->setPicture(race == GameNet::LevelRace ? "texture/pic/sc/pic_sctb_0037.png"
                                                        : "texture/pic/sc/pic_sctb_0038.png");
  goals_ = RowList::createAt(list, [race](int goal) { return raceGoal(race, goal); });
  addScrollArrows(*goals_);
}

void CActiveRaceLayer::updateLayer() {
  constexpr uint32_t kTimeLeft = 416;
  if (!goals_) return;
  const Data::ServerEvent* event = Data::g_player.FindServerEvent(race_);
  m_pLabelTime->setText(GameString(kTimeLeft) + formatDuration(event ? event->timeLeft : 0));
  goals_->setCount(raceGoals(race_));
}

}  // namespace Halvorn
