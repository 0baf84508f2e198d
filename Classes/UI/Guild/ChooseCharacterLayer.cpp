#include "Classes/UI/Guild/ChooseCharacterLayer.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Guild/ChooseMapLayer.h"
#include "Classes/UI/Guild/GHBusinessDefenseLayer.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t lowSkill = 1400;
}

bool hasLearnt(const Data::CHero& hero) {
  if (qualityOf(hero, TradeKind::Escort) > 0) return true;
  if (const auto* skill = tradeSkill(TradeKind::Escort)) showTip(texts::lowSkill, skill->name);
  return false;
}

}  // namespace

void leadEscort(const Data::CHero& hero) {
  if (hasLearnt(hero)) {
    openPopup<CChooseMapLayer>(hero.uid);
  } else {
    openPopup<CChooseCharacterLayer>(EscortPlace{});
  }
}

CChooseCharacterLayer::CChooseCharacterLayer() {
  onClick("OnHero_Click", [this](engine::Node* sender) { choose(static_cast<size_t>(sender->tag())); });
}

void CChooseCharacterLayer::Initialize(const EscortPlace& place) { place_ = place; }

void CChooseCharacterLayer::updateLayer() {
  const int partners = tables().heroBaseDataList.partnerCount();
  offered_.clear();
  for (int slot = 0; slot <= partners && offered_.size() < heroes_.size(); ++slot) {
    const Data::CHero* hero = g_player.GetBag().getHero(slot);
    if (hero && canLearn(*hero, TradeKind::Escort) && !escortOf(slot)) offered_.push_back(hero->uid);
  }
  for (size_t i = 0; i < heroes_.size(); ++i) {
    const Data::CHero* hero = i < offered_.size() ? g_player.GetHero(offered_[i]) : nullptr;
    setShown(heroes_[i], hero);
    if (!hero) continue;
    showHead(heads_[i], HeroLook::of(*hero));
    names_[i]->setText(hero->GetItemName());
    shrinkToWidth(names_[i], 90);
    levels_[i]->setText(escortQuality(*hero));
    setGreenOrRed(levels_[i], qualityOf(*hero, TradeKind::Escort) > 0);
  }
}

void CChooseCharacterLayer::choose(size_t index) {
  const Data::CHero* hero = index < offered_.size() ? g_player.GetHero(offered_[index]) : nullptr;
  if (!hero || isWaitingForReply()) return;
  playClickSound();
  if (place_.team == 0) {
    if (!hasLearnt(*hero)) return;
    if (g_GHBusinessDefenseLayer) g_GHBusinessDefenseLayer->setLeader(hero->uid);
    openPopup<CChooseMapLayer>(hero->uid);
    return removeFromParent();
  }
  if (!mayWork(*hero, TradeKind::Escort, place_.map)) return;
  if (g_GHBusinessDefenseLayer && !g_GHBusinessDefenseLayer->takesHelp()) return;
  // Somebody else may have taken the place: then the player sees who.
  const auto lookAgain = [team = place_.team] {
    if (g_GHBusinessDefenseLayer && g_GHBusinessDefenseLayer->isAbout(team)) {
      GameNet::Request(25, 4, 4).U32(team).Send(GameNet::Wait::None, Data::RenewedEscort{team});
    }
  };
  GameNet::Request(25, 3, 13)
      .U64(hero->uid)
      .U32(place_.team)
      .U8(static_cast<uint8_t>(place_.place + 1))
      .IfNoReply(lookAgain)
      .Send(GameNet::Wait::SpinnerAfterSecond);
  removeFromParent();
}

}  // namespace Halvorn
