#include "Classes/UI/Guild/GHCampLayer.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/Extern/PaperColours.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Guild/GHBusinessMainLayer.h"
#include "Classes/UI/Guild/Trade.h"

namespace Halvorn {
namespace {

using Data::g_player, Data::g_united;

enum class Status { Idle, Away, Back };

void showStatus(const engine::Ref<engine::Label>& label, Status status) {
  constexpr uint32_t kIdle = 1583;
  constexpr engine::Color kColours[]{onPaper::lacking, onPaper::caption, onPaper::good};
  setText(label, kIdle + static_cast<uint32_t>(status));
  label->setColor(kColours[static_cast<int>(status)]);
}

bool isUsable(const Data::CHero* hero) { return hero && g_player.level >= hero->GetOpenLevel(); }

Status escortStatus(int slot) {
  const auto* team = escortOf(slot);
  if (!team) return Status::Idle;
  return !isOwn(*team) || secondsLeft(team->mapId, team->elapsed) > 0 ? Status::Away : Status::Back;
}

Status herbStatus(uint16_t hero) {
  const auto known = Data::g_guild.HerbTrips.find(hero);
  if (known == Data::g_guild.HerbTrips.end() || known->second.state == Data::HerbTrip::Idle) return Status::Idle;
  const Data::HerbTrip& trip = known->second;
  const bool isAway = trip.state == Data::HerbTrip::Gathering && secondsLeft(trip.map, trip.elapsed) > 0;
  return isAway ? Status::Away : Status::Back;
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
  onClick("OnBtn_Build_Click", [](engine::Node*) { raiseCamp(); });
  onClick("OnBtn_YaBiao_Click", [](engine::Node* sender) {
    playClickSound();
    openEscort(sender->tag());
  });
  onClick("OnBtn_CaiYao_Click", [](engine::Node* sender) {
    playClickSound();
    openHerbs(static_cast<size_t>(sender->tag()));
  });
}

void CGHCampLayer::onNodeLoaded() {
  if (const Data::CHero* lead = g_player.GetHeroFromDisplayList(0)) {
    const auto figure = heroFigure(lead->GetIconId(), Data::g_skills.pReincarnationInfo.level);
    if (figure) m_pSoriteMainHero->addChild(figure);
  }
}

void CGHCampLayer::requestData() {
  for (const uint16_t id : GetCaiyaoHeroVec()) {
    if (const Data::CHero* hero = g_player.GetHeroById(id)) GameNet::Request(24, 3, 8).U64(hero->uid).Send();
  }
}

// Who comes back is seen at once.
void CGHCampLayer::onEnter() {
  CGameLayer::onEnter();
  schedule("time", [this](float) { updateLayer(); }, {.interval = 1});
}

void CGHCampLayer::updateLayer() {
  constexpr uint32_t kNotBuilt = 1842;
  m_pUId->setText(std::to_string(g_united.id));
  m_pContribution->setText(std::to_string(g_united.fund));
  m_pSpEscortLvNew->setText(g_united.campLevel > 0 ? formatText("Lv.%d", +g_united.campLevel) : GameString(kNotBuilt));
  showCampPrice(m_lbFullLevel, m_pTtfContribute, m_pBtnBuild, note);

  for (size_t i = 0; i < escorts_.size(); ++i) {
    const Data::CHero* hero = g_player.GetBag().getHero(static_cast<int>(i));
    setShown(escorts_[i], isUsable(hero));
    if (!isUsable(hero)) continue;
    showHead(escortHeads_[i], HeroLook::of(*hero));
    showStatus(escortStates_[i], escortStatus(static_cast<int>(i)));
  }
  const std::vector<uint16_t> heroes = GetCaiyaoHeroVec();
  setShown(noHerbs, !hasGatherer());
  for (size_t i = 0; i < herbs_.size(); ++i) {
    const Data::CHero* hero = i < heroes.size() ? g_player.GetHeroById(heroes[i]) : nullptr;
    setShown(herbs_[i], hero);
    if (!hero) continue;
    showHead(herbHeads_[i], HeroLook::of(*hero));
    showStatus(herbStates_[i], herbStatus(heroes[i]));
  }
}

}  // namespace Halvorn
