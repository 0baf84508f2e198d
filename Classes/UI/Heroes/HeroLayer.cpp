#include "Classes/UI/Heroes/HeroLayer.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "Classes/Base/ActionFactory.h"
#include "Classes/Base/Guide.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/Popups.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Screens.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Heroes/HeroInfoLayer.h"
#include "Classes/UI/Heroes/HeroJinjieDiLayer.h"
#include "Classes/UI/Hub/Markers.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t strength = 414, level = 227, acupointsOpen = 1206, heartOpen = 1451, unmounted = 1632;
}

constexpr int kAcupointsLevel = 30, kHeartLevel = 20, kReincarnationLevel = 40;
constexpr int kEagle = 16;  // the mount's level from which it flies
constexpr uint8_t kSword = 1;

const Data::CHero* lead() { return g_player.GetHeroFromDisplayList(0); }

}  // namespace

CHeroLayer* g_pHerolayer = nullptr;

CHeroLayer::CHeroLayer() : globalPointer_(g_pHerolayer, this) {
  for (uint8_t kind = 1; kind <= kEquipKinds.size(); ++kind) {
    onClick(kEquipKinds[kind - 1].handler, [this, kind](engine::Node*) { openLeadSlot(kind); });
  }
  onClick("OnBtn_Horse_Click", &CHeroLayer::OnBtn_Horse_Click);
  onClick("OnBtn_JingMai_Click", &CHeroLayer::OnBtn_JingMai_Click);
  onClick("Btn_HeartEnter_Click", &CHeroLayer::Btn_HeartEnter_Click);
  onClick("Btn_ZhuanSheng_Click", &CHeroLayer::Btn_ZhuanSheng_Click);
  onClick("OnBtn_HeroDetail_Click", &CHeroLayer::OnBtn_HeroDetail_Click);
  onClick("On_GetHeroEquip_Click", [this](engine::Node*) {
    playClickSound();
    ChangeToLeadHero();
  });
  for (const auto& [handler, page] :
       {std::pair{"OnBtn_List_Click", Page::HeroList}, {"OnBtn_Lineup_Click", Page::Lineup}}) {
    onClick(handler, [page](engine::Node*) {
      playClickSound();
      Game::OpenInterface(page);
    });
  }
}

void CHeroLayer::onNodeLoaded() {
  partners_ = partnerStrip(m_pContainerLayer, *m_partnerEquipNode);
  partners_->onChoose([this](int index) { choosePartner(index); });
  m_partnerEquipNode->setVisible(false);
  glow->run(engine::act::forever(ActionFactory::Instance->divineGlow));
}

void CHeroLayer::onEnter() {
  CGameLayer::onEnter();
  showWhoWaits();
  // Whoever has put it on another device has no more to learn here.
  const bool hasSword = lead() && lead()->GetEquip(kSword);
  if (g_guide.GuideId == GuideStep::Unarmed && hasSword) return startGuideStep(GuideStep::Armed);
  completeGuideAction(GuideAction::OpenHeroes);
}

// --- What it shows ---

// The strongest partners stand last in the strip, beyond its edge. Who is just being dressed stays in view.
void CHeroLayer::showWhoWaits() {
  const auto waits = [this](int index) { return m_partnerEquipNode->pointsOutGear(index); };
  if (partners_->chosenIndex() >= 0 && waits(partners_->chosenIndex())) return;
  const auto partners = std::views::iota(0, partners_->count());
  const auto first = std::ranges::find_if(partners, waits);
  if (first != partners.end()) partners_->scrollIntoView(*first);
}

void CHeroLayer::updateLayer() {
  partners_->refresh();
  leadChosen->setVisible(partners_->chosenIndex() < 0);
  setMarker(lineup, Marker::RedPoint, placeToFill() > 0);
  if (const Data::CHero* hero = lead()) updateLead(*hero);
}

void CHeroLayer::updateLead(const Data::CHero& hero) {
  const HeroLook look = HeroLook::of(hero);
  showHead(mRoleImage, look);
  m_PRoleName->setText(formatText("%s  Lv.%d", g_player.name, g_player.level));
  shrinkToWidth(m_PRoleName, 250);
  m_PZhanli->setText(formatText("%s %d", GameString(texts::strength), hero.GetHeroZhanLi()));
  showFigure(mRoleLayer, hero);
  props->show(hero.properties);
  showRace(race, hero);
  bool hasPoint = false;
  for (uint8_t kind = 1; kind <= slots_.size(); ++kind) {
    const auto& slot = slots_[kind - 1u];
    showSlot(slot, hero, kind);
    const bool isGuided = kind == kSword && g_guide.GuideId == GuideStep::Unarmed;
    setMarker(slot, Marker::RedPoint, Data::hasBetterEquip(kind) || isGuided);
    hasPoint |= hasMarker(*slot, Marker::RedPoint);
  }
  setMarker(m_pBtnLead, Marker::RedPoint, hasPoint);  // a partner may be shown
  const int mount = g_player.mountLevel;
  m_pHorseIcon->setPicture(mount >= kEagle ? "texture/picture/shendiao_icon.png" : "texture/picture/qilin_icon.png");
  m_pHorseIcon->setGrey(mount == 0);
  glow->setVisible(mount > 0);
  m_PLvHorse->setText(mount > 0 ? formatText("Lv %d", mount) : GameString(texts::unmounted));
}

// --- Lead hero and partners take turns ---

void CHeroLayer::choosePartner(int index) {
  leadChosen->setVisible(false);
  m_equipLayer->setVisible(false);
  m_partnerEquipNode->setVisible(true);
  m_partnerEquipNode->show(index);
}

void CHeroLayer::clearFlag() { m_partnerEquipNode->clearFlag(); }

void CHeroLayer::ChangeToPartnerInfoLayer(int index) {
  if (const std::string lock = partnerLock(index); !lock.empty()) {
    ChangeToLeadHero();
    return ShowSystemTips(lock);
  }
  partners_->choose(index);
  choosePartner(index);
}

void CHeroLayer::ChangeToLeadHero() {
  partners_->choose(-1);
  leadChosen->setVisible(true);
  m_partnerEquipNode->setVisible(false);
  m_equipLayer->setVisible(true);
}

void openLeadHero() {
  Game::OpenInterface(Page::Heroes);
  if (g_pHerolayer) g_pHerolayer->ChangeToLeadHero();
}

void openPartner(int partner) {
  Game::OpenInterface(Page::Heroes);
  if (g_pHerolayer) g_pHerolayer->ChangeToPartnerInfoLayer(partner);
}

// --- Buttons of the lead hero ---

void CHeroLayer::openLeadSlot(uint8_t kind) {
  Data::forgetBetterEquip(kind);
  openSlot(lead(), kind);
  updateLayer();
}

void CHeroLayer::OnBtn_Horse_Click() {
  playClickSound();
  Game::OpenInterface(Page::Mount);
}

void CHeroLayer::OnBtn_JingMai_Click() {
  if (g_player.level < kAcupointsLevel) return showTip(texts::acupointsOpen, kAcupointsLevel);
  playClickSound();
  openPopup<CHeroJinjieDiLayer>();
}

void CHeroLayer::Btn_HeartEnter_Click() {
  if (g_player.level < kHeartLevel) return showTip(texts::heartOpen, kHeartLevel);
  playClickSound();
  if (const Data::CHero* hero = lead()) Screens::openSharedPopup(Screens::SharedPopup::HeartPractice, hero->uid);
}

void CHeroLayer::Btn_ZhuanSheng_Click() {
  playClickSound();
  if (g_player.level < kReincarnationLevel) return showTip(texts::level, kReincarnationLevel);
  Screens::openSharedPopup(Screens::SharedPopup::Reincarnation);
}

void CHeroLayer::OnBtn_HeroDetail_Click() {
  playClickSound();
  if (const Data::CHero* hero = lead()) openPopup<CHeroInfoLayer>(hero->uid);
}

}  // namespace Halvorn
