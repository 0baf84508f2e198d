#include "Classes/UI/Guild/ChooseCharacterLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Guild/ChooseMapLayer.h"
#include "Classes/UI/Guild/GHBusinessDefenseLayer.h"
#include "Classes/UI/Guild/GuildRequests.h"

namespace Halvorn {
namespace {

using Data::g_player;
using GameNet::Request, GameNet::Wait;

// Returns the uids of the first `maxCount` heroes who can learn the escort skill and aren't in an escort yet.
std::vector<uint64_t> availableHeroUids(size_t maxCount) {
  std::vector<uint64_t> heroUids;
  for (int bagSlot = 0; bagSlot <= lastPartnerSlot() && heroUids.size() < maxCount; ++bagSlot) {
    const Data::CHero* hero = g_player.GetBag().getHero(bagSlot);
    const bool isAvailable = hero && canLearnTradeSkill(*hero, TradeKind::Escort) && !findEscortOfHero(bagSlot);
    if (isAvailable) heroUids.push_back(hero->uid);
  }
  return heroUids;
}

// Updates the open escort popup with the escort's current state, which it requests from the server. Does nothing if the
// popup has closed or shows another escort.
void refreshEscortPopup(uint32_t escortId) {
  const auto* escortPopup = g_GHBusinessDefenseLayer;
  if (!escortPopup || !escortPopup->showsEscort(escortId)) return;
  // Without the context RenewedEscort, the handler of the reply would open a new popup.
  Request(25, EscortRequest::State, 4).U32(escortId).Send(Wait::None, Data::RenewedEscort{escortId});
}

}  // namespace

CChooseCharacterLayer::CChooseCharacterLayer() { onClick("OnHero_Click", &CChooseCharacterLayer::OnHero_Click); }

void CChooseCharacterLayer::Initialize(const EscortPlace& place) { place_ = place; }

void CChooseCharacterLayer::updateLayer() {
  constexpr float kNameWidth = 90;
  heroUids_ = availableHeroUids(panels_.size());
  for (size_t i = 0; i < panels_.size(); ++i) {
    const Data::CHero* hero = i < heroUids_.size() ? g_player.GetHero(heroUids_[i]) : nullptr;
    const bool isPanelUsed = hero != nullptr;
    setShown(panels_[i], isPanelUsed);
    if (!isPanelUsed) continue;
    showHead(heads_[i], HeroLook::of(*hero));
    names_[i]->setText(hero->GetItemName());
    shrinkToWidth(names_[i], kNameWidth);
    skills_[i]->setText(escortSkillName(*hero));
    setGreenOrRed(skills_[i], hasLearnedTradeSkill(*hero, TradeKind::Escort));
  }
}

void CChooseCharacterLayer::OnHero_Click(engine::Node* sender) {
  const auto panel = static_cast<size_t>(sender->tag());
  const Data::CHero* hero = panel < heroUids_.size() ? g_player.GetHero(heroUids_[panel]) : nullptr;
  if (!hero || isWaitingForReply()) return;
  playClickSound();

  const bool isNewEscort = place_.escortId == 0;
  if (isNewEscort) {
    chooseLeader(*hero);
  } else {
    joinEscort(*hero);
  }
}

// Makes the hero the leader of a new escort, and lets the player choose its map.
void CChooseCharacterLayer::chooseLeader(const Data::CHero& hero) {
  if (!requireEscortSkill(hero)) return;
  if (g_GHBusinessDefenseLayer) g_GHBusinessDefenseLayer->setLeader(hero.uid);
  openPopup<CChooseMapLayer>(hero.uid);
  removeFromParent();
}

void CChooseCharacterLayer::joinEscort(const Data::CHero& hero) {
  if (!requireSkillForMap(hero, TradeKind::Escort, place_.mapId)) return;
  // The escort may have come too near to its destination while the player was choosing.
  if (g_GHBusinessDefenseLayer && !g_GHBusinessDefenseLayer->requireTimeForHelp()) return;

  // If another player has just taken the place, the server refuses the request. Then the function for IfNoReply updates
  // the escort popup, which shows who has taken the place.
  const uint32_t escortId = place_.escortId;
  const auto placeNumber = static_cast<uint8_t>(place_.index + 1);
  Request(25, EscortRequest::Join, 13)
      .U64(hero.uid)
      .U32(escortId)
      .U8(placeNumber)
      .IfNoReply([escortId] { refreshEscortPopup(escortId); })
      .Send(Wait::SpinnerAfterSecond);
  removeFromParent();
}

}  // namespace Halvorn
