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
#include "Classes/UI/Heroes/HeroPageParts.h"
#include "Classes/UI/Heroes/Partners.h"
#include "Classes/UI/Hub/Markers.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t combatPower = 414, mount = 1632;
// Tips.
constexpr uint32_t neededLevel = 227, neededLevelForAcupoints = 1206, neededLevelForHeartMethods = 1451;
}  // namespace texts

// Player levels from which these features are available.
constexpr int kAcupointsLevel = 30;
constexpr int kHeartMethodsLevel = 20;
constexpr int kReincarnationLevel = 40;

constexpr uint8_t kSword = 1;  // kind of equipment, see kEquipKinds

void clickAndOpen(Page::Id page) {
  playClickSound();
  Game::OpenInterface(page);
}

}  // namespace

CHeroLayer* g_pHerolayer = nullptr;

CHeroLayer::CHeroLayer() : globalPointer_(g_pHerolayer, this) {
  for (uint8_t kind = 1; kind <= kEquipKinds.size(); ++kind) {
    onClick(kEquipKinds[kind - 1].handler, [this, kind](engine::Node*) { onLeadSlotTapped(kind); });
  }
  onClick("OnBtn_Horse_Click", [](engine::Node*) { clickAndOpen(Page::Mount); });
  onClick("OnBtn_JingMai_Click", &CHeroLayer::OnBtn_JingMai_Click);
  onClick("Btn_HeartEnter_Click", &CHeroLayer::Btn_HeartEnter_Click);
  onClick("Btn_ZhuanSheng_Click", &CHeroLayer::Btn_ZhuanSheng_Click);
  onClick("OnBtn_HeroDetail_Click", &CHeroLayer::OnBtn_HeroDetail_Click);
  onClick("On_GetHeroEquip_Click", [this](engine::Node*) {  // the lead hero's button in the strip
    playClickSound();
    ChangeToLeadHero();
  });
  onClick("OnBtn_List_Click", [](engine::Node*) { clickAndOpen(Page::HeroList); });
  onClick("OnBtn_Lineup_Click", [](engine::Node*) { clickAndOpen(Page::Lineup); });
}

void CHeroLayer::onNodeLoaded() {
  partners_ = createPartnerStrip(m_pContainerLayer, *m_partnerEquipNode);
  partners_->onChoose([this](int index) { showPartner(index); });
  m_partnerEquipNode->setVisible(false);
  glow->run(engine::act::forever(ActionFactory::Instance->divineGlow));
}

void CHeroLayer::onEnter() {
  CGameLayer::onEnter();
  scrollToRecommendedEquipment();

  // At the step Unarmed, the beginner's guide asks the player to give the lead hero a sword. If the hero has one
  // already, for example because the player did this on another device, the guide goes on to the next step.
  const Data::CHero* hero = g_player.FindLeadHero();
  const bool hasSword = hero && hero->GetEquip(kSword);
  if (g_guide.GuideId == GuideStep::Unarmed && hasSword) return startGuideStep(GuideStep::Armed);
  completeGuideAction(GuideAction::OpenHeroes);
}

// --- Choosing a hero ---

// Scrolls the strip of partners to the first one with a red point. Such a point means that the bag has better equipment
// for the partner. Without scrolling, the player might not see the points of the strongest partners, who are at the end
// of the strip. Doesn't scroll if the chosen partner has a red point himself, so that this partner stays visible.
void CHeroLayer::scrollToRecommendedEquipment() {
  const auto hasRedPoint = [this](int index) { return m_partnerEquipNode->recommendsEquipment(index); };
  const int chosenIndex = partners_->chosenIndex();
  if (chosenIndex >= 0 && hasRedPoint(chosenIndex)) return;

  const auto indexes = std::views::iota(0, partners_->count());
  const auto first = std::ranges::find_if(indexes, hasRedPoint);
  if (first != indexes.end()) partners_->scrollIntoView(*first);
}

// Shows a partner in place of the lead hero. The strip has marked him as chosen already.
void CHeroLayer::showPartner(int partnerIndex) {
  leadChosen->setVisible(false);
  m_equipLayer->setVisible(false);
  m_partnerEquipNode->setVisible(true);
  m_partnerEquipNode->show(partnerIndex);
}

void CHeroLayer::ChangeToPartnerInfoLayer(int partnerIndex) {
  const std::string lockReason = partnerLockReason(partnerIndex);
  if (!lockReason.empty()) {
    ChangeToLeadHero();
    ShowSystemTips(lockReason);
    return;
  }
  partners_->choose(partnerIndex);
  showPartner(partnerIndex);
}

void CHeroLayer::ChangeToLeadHero() {
  constexpr int kNoPartner = -1;
  partners_->choose(kNoPartner);
  leadChosen->setVisible(true);
  m_partnerEquipNode->setVisible(false);
  m_equipLayer->setVisible(true);
}

void CHeroLayer::clearFlag() { m_partnerEquipNode->clearFlag(); }

void openLeadHero() {
  Game::OpenInterface(Page::Heroes);
  if (g_pHerolayer) g_pHerolayer->ChangeToLeadHero();
}

void openPartner(int partnerIndex) {
  Game::OpenInterface(Page::Heroes);
  if (g_pHerolayer) g_pHerolayer->ChangeToPartnerInfoLayer(partnerIndex);
}

// --- Drawing the page ---

void CHeroLayer::updateLayer() {
  partners_->refresh();
  const bool isPartnerChosen = partners_->chosenIndex() >= 0;
  leadChosen->setVisible(!isPartnerChosen);

  const bool canPartnerJoinLineup = findFillableSlot().has_value();
  setMarker(lineup, Marker::RedPoint, canPartnerJoinLineup);

  // Draws the lead hero even while the page shows a partner, because ChangeToLeadHero only makes him visible again.
  const Data::CHero* hero = g_player.FindLeadHero();
  if (!hero) return;
  showLeadHero(*hero);
  showEquipment(*hero);
  showMount();
}

void CHeroLayer::showLeadHero(const Data::CHero& hero) {
  constexpr float kNameWidth = 250;
  showHead(mRoleImage, HeroLook::of(hero));
  m_PRoleName->setText(formatText("%s  Lv.%d", g_player.name, g_player.level));
  shrinkToWidth(m_PRoleName, kNameWidth);
  m_PZhanli->setText(formatText("%s %d", GameString(texts::combatPower), hero.GetHeroZhanLi()));
  showFigure(mRoleLayer, hero);
  props->show(hero.properties);
  showClassSymbol(race, hero);
}

// Shows the pieces that the lead hero wears. A red point on a slot means that the bag has a better piece for it.
void CHeroLayer::showEquipment(const Data::CHero& hero) {
  bool hasAnyRedPoint = false;
  for (uint8_t kind = 1; kind <= slots_.size(); ++kind) {
    const auto& slot = slots_[kind - 1u];
    showSlot(slot, hero, kind);

    const bool isNeededByGuide = kind == kSword && g_guide.GuideId == GuideStep::Unarmed;
    const bool hasRedPoint = Data::hasBetterEquip(kind) || isNeededByGuide;
    setMarker(slot, Marker::RedPoint, hasRedPoint);
    if (hasRedPoint) hasAnyRedPoint = true;
  }

  // While the page shows a partner, the player doesn't see these slots. So the lead hero's button has a red point, too.
  setMarker(m_pBtnLead, Marker::RedPoint, hasAnyRedPoint);
}

void CHeroLayer::showMount() {
  constexpr int kFirstLevelOfEagle = 16;
  const int level = g_player.mountLevel;
  const bool isOwned = level > 0;
  const bool isEagle = level >= kFirstLevelOfEagle;
  m_pHorseIcon->setPicture(isEagle ? "texture/picture/shendiao_icon.png" : "texture/picture/qilin_icon.png");
  m_pHorseIcon->setGrey(!isOwned);
  glow->setVisible(isOwned);
  m_PLvHorse->setText(isOwned ? formatText("Lv %d", level) : GameString(texts::mount));
}

// --- Buttons of the lead hero ---

void CHeroLayer::onLeadSlotTapped(uint8_t equipKind) {
  Data::forgetBetterEquip(equipKind);  // removes the slot's red point
  onEquipSlotTapped(g_player.FindLeadHero(), equipKind);
  updateLayer();
}

void CHeroLayer::OnBtn_JingMai_Click() {
  if (g_player.level < kAcupointsLevel) return showTip(texts::neededLevelForAcupoints, kAcupointsLevel);
  playClickSound();
  openPopup<CHeroJinjieDiLayer>();
}

void CHeroLayer::Btn_HeartEnter_Click() {
  if (g_player.level < kHeartMethodsLevel) return showTip(texts::neededLevelForHeartMethods, kHeartMethodsLevel);
  playClickSound();
  const Data::CHero* hero = g_player.FindLeadHero();
  if (hero) Screens::openSharedPopup(Screens::SharedPopup::HeartPractice, hero->uid);
}

void CHeroLayer::Btn_ZhuanSheng_Click() {
  playClickSound();
  if (g_player.level < kReincarnationLevel) return showTip(texts::neededLevel, kReincarnationLevel);
  Screens::openSharedPopup(Screens::SharedPopup::Reincarnation);
}

void CHeroLayer::OnBtn_HeroDetail_Click() {
  playClickSound();
  if (const Data::CHero* hero = g_player.FindLeadHero()) openPopup<CHeroInfoLayer>(hero->uid);
}

}  // namespace Halvorn
