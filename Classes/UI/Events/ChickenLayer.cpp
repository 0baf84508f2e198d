#include "Classes/UI/Events/ChickenLayer.h"

#include "Classes/GameLogic/Net/Activities.h"
#include "Classes/GameLogic/State/Events.h"
#include "engine/Director.h"

namespace Halvorn {
namespace {
constexpr const char* kNews = "ChickenStatus";
}

CChickenLayer::CChickenLayer() {
  onClick("OnBtn_EatChicken", [](engine::Node*) { GameNet::eatMeal(); });
}

void CChickenLayer::onEnter() {
  CGameLayer::onEnter();
  engine::director().notifications().add(this, kNews, [this](engine::Object*) { updateLayer(); });
  updateLayer();
}

void CChickenLayer::onExit() {
  engine::director().notifications().remove(this, kNews);
  CGameLayer::onExit();
}

void CChickenLayer::updateLayer() {
  const bool isServed = Data::g_events.CanEatChicken;
  m_pBtnEatChicken->setVisible(isServed);
  m_pBtnBottle->setVisible(isServed);
  m_pClosed->setVisible(!isServed);
}

}  // namespace Halvorn
