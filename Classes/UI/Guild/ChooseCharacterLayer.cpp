#include "Classes/UI/Guild/ChooseCharacterLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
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

namespace texts {
constexpr uint32_t skillTooLow = 1400;
}

bool hasLearnedEscorts(const Data::CHero& hero) { return tradeSkillQuality(hero, TradeKind::Escort) > 0; }

// Returns whether the hero has learned the skill for escorts. If not, shows a tip.
bool requireEscortSkill(const Data::CHero& hero) {
  if (hasLearnedEscorts(hero)) return true;
  if (const auto* skill = findTradeSkill(TradeKind::Escort)) showTip(texts::skillTooLow, skill->name);
  return false;
}

// Requests the current state of an escort if the popup still shows it.
void updateShownEscort(uint32_t escortId) {
  const auto* popup = g_GHBusinessDefenseLayer;
  if (!popup || !popup->isAbout(escortId)) return;
  Request(25, EscortRequest::State, 4).U32(escortId).Send(Wait::None, Data::RenewedEscort{escortId});
}

}  // namespace

void startEscort(const Data::CHero& leader) {
  if (requireEscortSkill(leader)) {
    openPopup<CChooseMapLayer>(leader.uid);
  } else {
    openPopup<CChooseCharacterLayer>(EscortPlace{});
  }
}

CChooseCharacterLayer::CChooseCharacterLayer() { onClick("OnHero_Click", &CChooseCharacterLayer::OnHero_Click); }

void CChooseCharacterLayer::Initialize(const EscortPlace& place) { place_ = place; }

void CChooseCharacterLayer::updateLayer() {
  const int lastPartnerSlot = tables().heroBaseDataList.partnerCount();
  heroUids_.clear();
  for (int slot = 0; slot <= lastPartnerSlot && heroUids_.size() < slots_.size(); ++slot) {
    const Data::CHero* hero = g_player.GetBag().getHero(slot);
    const bool isAvailable = hero && canLearnTradeSkill(*hero, TradeKind::Escort) && !escortOf(slot);
    if (isAvailable) heroUids_.push_back(hero->uid);
  }

  for (size_t i = 0; i < slots_.size(); ++i) {
    const Data::CHero* hero = i < heroUids_.size() ? g_player.GetHero(heroUids_[i]) : nullptr;
    setShown(slots_[i], hero);
    if (!hero) continue;
    showHead(heads_[i], HeroLook::of(*hero));
    names_[i]->setText(hero->GetItemName());
    shrinkToWidth(names_[i], 90);
    skills_[i]->setText(escortSkillName(*hero));
    setGreenOrRed(skills_[i], hasLearnedEscorts(*hero));
  }
}

void CChooseCharacterLayer::OnHero_Click(engine::Node* sender) {
  const auto index = static_cast<size_t>(sender->tag());
  const Data::CHero* hero = index < heroUids_.size() ? g_player.GetHero(heroUids_[index]) : nullptr;
  if (!hero || isWaitingForReply()) return;
  playClickSound();

  const bool isNewEscort = place_.escortId == 0;
  if (isNewEscort) {
    chooseLeader(*hero);
  } else {
    joinEscort(*hero);
  }
}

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

  // The server refuses the request if another player has taken the place. The escort popup then shows who it was.
  const uint32_t escortId = place_.escortId;
  const auto placeNumber = static_cast<uint8_t>(place_.place + 1);
  Request(25, EscortRequest::Join, 13)
      .U64(hero.uid)
      .U32(escortId)
      .U8(placeNumber)
      .IfNoReply([escortId] { updateShownEscort(escortId); })
      .Send(Wait::SpinnerAfterSecond);
  removeFromParent();
}

}  // namespace Halvorn
