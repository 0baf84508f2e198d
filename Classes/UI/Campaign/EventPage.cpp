#include "Classes/UI/Campaign/EventPage.h"

#include <algorithm>
#include <vector>

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {

EventPage::EventPage(int level) {
  onClick("OnBtn_Enter_Click", [this, level](engine::Node*) {
    if (busy()) return;
    click();
    if (!hasLevel(level) || !mayEnter()) return;
    m_pEntry->setVisible(false);
    m_pInside->setVisible(true);
    entered();
    updateLayer();
  });
}

void EventPage::onEnter() {
  CGameLayer::onEnter();
  updateLayer();
}

void EventPage::showPicture() {
  m_pEntry->setVisible(true);
  m_pInside->setVisible(false);
}

bool hasLevel(int level) {
  constexpr uint32_t kOpens = 214;
  if (Data::g_player.level >= level) return true;
  ShowSystemTips(formatText("%d%s", level, GameString(kOpens)));
  return false;
}

bool canLineupFight() {
  constexpr uint32_t kSameHero = 592;
  const size_t places = std::min<size_t>(Data::g_player.openLineupSlots, 4);
  std::vector<uint16_t> heroes;
  for (size_t place = 0; place < places; ++place) {
    const Data::CHero* hero = Data::g_player.GetHeroFromDisplayList(place);
    if (hero && std::ranges::count(heroes, hero->GetID()) > 0) {
      tip(kSameHero);
      return false;
    }
    if (hero) heroes.push_back(hero->GetID());
  }
  return true;
}

}  // namespace Halvorn
