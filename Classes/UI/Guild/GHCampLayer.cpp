/*
 * Fills the popup of the trade camp from the guild, the player's bag and the running trips, and
 * passes taps on to the trade screens. The constructor binds the buttons, and onNodeLoaded() adds
 * the lead hero's figure. updateLayer() writes the camp, its upgrade, the escorts and the herb
 * trips, and a timer from onEnter() repeats it each second. The popup keeps no copy of these data,
 * so a pass shows whatever they hold at that moment. Panels and tap handlers agree on a hero only
 * through an index, which the tapped node carries as its tag.
 */
#include "Classes/UI/Guild/GHCampLayer.h"

#include <vector>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/Extern/PaperColours.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/GameLogic/United.h"
#include "Classes/UI/Guild/CampUpgrade.h"
#include "Classes/UI/Guild/Trade.h"
#include "Classes/UI/Guild/TradeScreens.h"

namespace Halvorn {
namespace {

using Data::g_player, Data::g_united;

namespace texts {
constexpr uint32_t idle = 1583, away = 1584, returned = 1585, campNotBuilt = 1842;
}

// There is no default case, so a further TripStatus would leave the old text and colour on the
// label until it gets a case here.
void showStatus(const engine::Ref<engine::Label>& label, TripStatus status) {
  switch (status) {
    case TripStatus::Home:
      setText(label, texts::idle);
      label->setColor(onPaper::lacking);
      break;
    case TripStatus::Away:
      setText(label, texts::away);
      label->setColor(onPaper::caption);
      break;
    case TripStatus::Returned:
      setText(label, texts::returned);
      label->setColor(onPaper::good);
      break;
  }
}

// No escort means that the hero is at home. An escort that exists counts as away until it has
// rewards to collect.
TripStatus escortStatus(int bagSlot) {
  const Escort* escort = findEscortOfHero(bagSlot);
  if (!escort) return TripStatus::Home;
  return hasRewardsToCollect(*escort) ? TripStatus::Returned : TripStatus::Away;
}

}  // namespace

CGHCampLayer::CGHCampLayer() {
  onClick("OnBtn_Wendao_Click", [](engine::Node*) {
    playClickSound();
    openTradeSkills();
  });
  onClick("OnBtn_Rob_Click", [](engine::Node*) {
    playClickSound();
    openRobbery();
  });
  onClick("OnBtn_Build_Click", [](engine::Node*) { onCampUpgradeTapped(); });
  onClick("OnBtn_YaBiao_Click", [](engine::Node* sender) {
    playClickSound();
    // The tag is a bag slot, the same number that showEscorts() uses as the panel index, so tags
    // and panels must keep the same order.
    const int bagSlot = sender->tag();
    openEscort(bagSlot);
  });
  onClick("OnBtn_CaiYao_Click", [](engine::Node* sender) {
    playClickSound();
    // This tag isn't a bag slot but a position in the list of gatherers, as in showHerbTrips().
    const auto gathererIndex = static_cast<size_t>(sender->tag());
    openHerbTrip(gathererIndex);
  });
}

// The figure is added here and not in updateLayer(), which runs each second and would pile up a
// new child each time.
void CGHCampLayer::onNodeLoaded() {
  constexpr size_t kLeadSlot = 0;
  const Data::CHero* lead = g_player.GetHeroFromDisplayList(kLeadSlot);
  if (!lead) return;
  const int reincarnation = Data::g_skills.pReincarnationInfo.level;
  const auto figure = heroFigure(lead->GetIconId(), reincarnation);
  if (figure) m_pSoriteMainHero->addChild(figure);
}

void CGHCampLayer::requestData() { requestHerbTrips(); }

void CGHCampLayer::onEnter() {
  CGameLayer::onEnter();
  // The server sends no message when a hero returns, so the popup compares the times every second.
  schedule("time", [this](float) { updateLayer(); }, {.interval = 1});
}

void CGHCampLayer::updateLayer() {
  showCamp();
  showCampUpgrade({.caption = m_lbFullLevel, .price = m_pTtfContribute, .button = m_pBtnBuild, .note = note});
  showEscorts();
  showHerbTrips();
}

void CGHCampLayer::showCamp() {
  // Level 0 stands for a camp that isn't built yet, and a text then replaces the level.
  const bool isBuilt = g_united.campLevel > 0;
  m_pUId->setText(std::to_string(g_united.id));
  m_pContribution->setText(std::to_string(g_united.fund));
  m_pSpEscortLvNew->setText(isBuilt ? formatText("Lv.%d", g_united.campLevel) : GameString(texts::campNotBuilt));
}

void CGHCampLayer::showEscorts() {
  for (size_t i = 0; i < escortPanels_.size(); ++i) {
    const int bagSlot = static_cast<int>(i);
    const Data::CHero* hero = g_player.GetBag().getHero(bagSlot);
    // The slot can be empty, so the null check must come before the level check.
    const bool isAvailable = hero && g_player.level >= hero->GetOpenLevel();
    setShown(escortPanels_[i], isAvailable);
    if (!isAvailable) continue;
    showHead(escortHeads_[i], HeroLook::of(*hero));
    showStatus(escortStates_[i], escortStatus(bagSlot));
  }
}

void CGHCampLayer::showHerbTrips() {
  const std::vector<const Data::CHero*> gatherers = herbGatherers();
  setShown(noHerbs, !hasHerbGatherer());
  for (size_t i = 0; i < herbPanels_.size(); ++i) {
    // With two gatherers, panels 0 and 1 are filled and panel 2 gets null and is hidden. Gatherers
    // beyond the last panel aren't shown.
    const Data::CHero* hero = i < gatherers.size() ? gatherers[i] : nullptr;
    const bool isPanelUsed = hero != nullptr;
    setShown(herbPanels_[i], isPanelUsed);
    if (!hero) continue;
    showHead(herbHeads_[i], HeroLook::of(*hero));
    showStatus(herbStates_[i], herbTripStatus(hero->GetID()));
  }
}

}  // namespace Halvorn
