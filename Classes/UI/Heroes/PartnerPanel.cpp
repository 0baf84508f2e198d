#include "Classes/UI/Heroes/PartnerPanel.h"

#include <algorithm>
#include <ranges>

#include "Classes/Base/Pages.h"
#include "Classes/Base/Pictures.h"
#include "Classes/Base/Popups.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Screens.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/UI/Equipment/EquipListLayer.h"
#include "Classes/UI/Heroes/HeroInfoLayer.h"
#include "Classes/UI/Hub/Markers.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t notOwned = 18, noHero = 194, openLevel = 227, skillName = 603, partnersOpen = 651, skillCost = 666,
                   skillsOpen = 1176, openVip = 1316;
}

constexpr int kPartnersLevel = 15;

engine::Ref<engine::Node> partnerCell(int index, bool chosen, const CPartnerPanel& panel) {
  auto cell = engine::Node::create();
  const auto place = engine::Button::create("", "texture/kit/slot.png");
  place->setName(formatText("partner%d", index));
  place->setTouchable(false);
  place->setPosition(44, 44);
  cell->addChild(place);
  const std::string lock = partnerLock(index);
  if (lock.empty()) {
    HeroLook head = HeroLook::of(*partner(index));
    showHead(place, head);
  } else {
    const auto add = [&cell](const engine::Ref<engine::Node>& part, float y) {
      if (part) part->setPosition(44, y);
      cell->addChild(part);
    };
    const auto label = engine::Label::create(lock, "Song Bold", 14);
    label->setColor({240, 205, 140});
    shrinkToWidth(label, 68);
    add(engine::Sprite::create("texture/kit/shade.png"), 44);
    add(engine::Sprite::create("texture/kit/lock.png"), 56);
    add(label, 28);
  }
  if (const auto frame = chosen ? engine::Sprite::create("texture/kit/selected.png") : nullptr) {
    frame->setPosition(44, 44);
    cell->addChild(frame);
  }
  setMarker(place, Marker::RedPoint, panel.pointsOutGear(index));
  return cell;
}

}  // namespace

Data::CHero* partner(int index) { return g_player.GetBag().getHero(index + 1); }

std::string heroLock(const Data::CHero& hero) {
  if (!hero.GetBase()) return GameString(texts::notOwned);
  if (hero.GetBase()->vipLevel > g_player.vipLevel) return gameText(texts::openVip, hero.GetBase()->vipLevel);
  if (hero.GetOpenLevel() > g_player.level) return gameText(texts::openLevel, hero.GetOpenLevel());
  return "";
}

std::string partnerLock(int index) {
  const Data::CHero* hero = partner(index);
  return hero ? heroLock(*hero) : GameString(texts::notOwned);
}

bool hasNamesakeInLineup(const Data::CHero& hero, int filled) {
  for (size_t place = 0; place < g_player.openLineupSlots; ++place) {
    const Data::CHero* other = g_player.GetHeroFromDisplayList(place);
    const bool stays = other && other != &hero && static_cast<int>(place) != filled;
    if (stays && other->GetID() == hero.GetID()) return true;
  }
  return false;
}

int placeToFill() {
  if (g_player.IsLineupFull()) return 0;
  const int place = g_player.GetNowDisplayHeroNum();  // the lineup has no gaps
  const auto couldCome = [place](int index) {
    return partnerLock(index).empty() && partner(index)->position < 0 && !hasNamesakeInLineup(*partner(index), place);
  };
  return std::ranges::any_of(std::views::iota(0, tables().heroBaseDataList.partnerCount()), couldCome) ? place : 0;
}

engine::Ref<Strip> partnerStrip(const engine::Ref<engine::Layer>& placeholder, const CPartnerPanel& panel) {
  constexpr float kCell = 84;  // so that a part of the next one shows at the edge
  const auto strip = Strip::createAt(placeholder, kCell,
                                     [&panel](int index, bool chosen) { return partnerCell(index, chosen, panel); });
  strip->setChoiceCheck([](int index) {
    const std::string lock =
        g_player.level < kPartnersLevel ? gameText(texts::partnersOpen, kPartnersLevel) : partnerLock(index);
    if (!lock.empty()) ShowSystemTips(lock);
    return lock.empty();
  });
  strip->setCount(tables().heroBaseDataList.partnerCount());
  return strip;
}

void showFigure(const engine::Ref<engine::Layer>& holder, const Data::CHero& hero) {
  constexpr engine::Point kPlace{100, 70};
  constexpr float kScale = 1.05f;  // so that the tallest one stays below his name
  showFigure(holder, HeroLook::of(hero), kPlace, kScale);
}

void showRace(const engine::Ref<engine::Sprite>& mark, const Data::CHero& hero) {
  mark->setPicture(g_HeroRaceFile[std::clamp<size_t>(hero.GetRace(), 1, 3) - 1]);
}

void showSlot(const engine::Ref<engine::Button>& slot, const Data::CHero& hero, uint8_t kind) {
  const Data::CEquip* piece = hero.GetEquip(kind);
  showThing(slot, piece ? Thing::of(*piece) : Thing{}, kLetTapThrough);
}

void openSlot(const Data::CHero* hero, uint8_t kind) {
  playClickSound();
  if (!hero) return showTip(texts::noHero);
  if (const Data::CEquip* piece = hero->GetEquip(kind)) return openThingInfo(Thing::of(*piece));
  openPage<CEquipListLayer>(hero->uid, kind);
}

CPartnerPanel::CPartnerPanel() {
  for (uint8_t kind = 1; kind <= kSlots; ++kind) {
    static constexpr const char* kHandlers[] = {"OnBtn_Weapon_Main_Click_Partner", "OnBtn_Weapon_Vice_Click_Partner",
                                                "OnBtn_Clothes_Click_Partner", "OnBtn_Trousers_Click_Partner"};
    onClick(kHandlers[kind - 1], [this, kind](engine::Node*) { openSlot(kind); });
  }
  onClick("OnBtn_PartnerDetail_Click", &CPartnerPanel::OnBtn_PartnerDetail_Click);
  onClick("OnBtn_Skill_Click", &CPartnerPanel::OnBtn_Skill_Click);
  onClick("OnBtn_Peiyang_Click", &CPartnerPanel::OnBtn_Peiyang_Click);
  enableTouch();
}

void CPartnerPanel::onNodeLoaded() { m_pTips->setVisible(false); }

void CPartnerPanel::show(int index) {
  partner_ = index;
  updateLayer();
}

void CPartnerPanel::updateLayer() {
  const Data::CHero* hero = partner(partner_);
  if (!hero) return;
  m_pTtfRoleName->setText(formatText("%s  Lv.%d", hero->GetItemName(), hero->GetLevel()));
  m_PZhanli->setText(std::to_string(hero->GetHeroZhanLi()));
  m_pTtfTiLi->setText(std::to_string(static_cast<int64_t>(hero->properties[Data::PROPERTY_LIFE])));
  m_pTtfYuanQi->setText(std::to_string(static_cast<int64_t>(hero->properties[Data::PROPERTY_ENERGY])));
  props->show(hero->properties);
  showRace(race, *hero);
  showFigure(mPartnerLayer, *hero);
  for (uint8_t kind = 1; kind <= kSlots; ++kind) {
    const auto& slot = m_pBtnEquip[kind - 1u];
    showSlot(slot, *hero, kind);
    setMarker(slot, Marker::RedPoint, pointsOut(*hero, kind));
  }
  for (size_t i = 0; i < kSlots; ++i) {
    const Data::CSkill* skill = hero->GetSkill(i);
    showThing(m_pSkillIcon[i], skill ? Thing::of(*skill) : Thing{}, kLetTapThrough);  // see onTouchBegan
  }
}

bool CPartnerPanel::pointsOut(const Data::CHero& hero, uint8_t kind) const {
  return !seen_.contains({hero.uid, kind}) && Data::findRecommendedPiece(hero, kind);
}

bool CPartnerPanel::pointsOutGear(int index) const {
  const Data::CHero* hero = partnerLock(index).empty() ? partner(index) : nullptr;
  if (!hero || hero->position < 0 || g_player.level < kPartnersLevel) return false;
  for (uint8_t kind = 1; kind <= kSlots; ++kind) {
    if (pointsOut(*hero, kind)) return true;
  }
  return false;
}

void CPartnerPanel::openSlot(uint8_t kind) {
  const Data::CHero* hero = partner(partner_);
  if (hero) seen_.insert({hero->uid, kind});
  Halvorn::openSlot(hero, kind);
  Game::g_RootScene->updateScreens();
}

bool CPartnerPanel::onTouchBegan(engine::Touch& touch) {
  const Data::CHero* hero = partner(partner_);
  for (size_t i = 0; hero && isShown() && i < kSlots; ++i) {
    const Data::CSkill* skill = hero->GetSkill(i);
    if (!skill || !skill->GetBase() || !isInsideTouch(touch, m_pSkillIcon[i])) continue;
    m_pTips->setVisible(true);
    setText(m_pTtfSkillName, texts::skillName, skill->GetItemName());
    m_pTtfSkillCostMp->setText(formatText("%s：%d", GameString(texts::skillCost), skill->GetBase()->cost));
    m_pSkillDesp->setText(skill->GetSkillDescribe());
    return true;
  }
  return false;
}
void CPartnerPanel::onTouchEnded(engine::Touch&) { m_pTips->setVisible(false); }

void CPartnerPanel::OnBtn_PartnerDetail_Click() {
  playClickSound();
  if (const Data::CHero* hero = partner(partner_)) openPopup<CHeroInfoLayer>(hero->uid);
}

void CPartnerPanel::OnBtn_Skill_Click() {
  constexpr int kLevel = 25;
  playClickSound();
  if (g_player.level < kLevel) return showTip(texts::skillsOpen);
  if (const Data::CHero* hero = partner(partner_))
    Screens::openSharedPopup(Screens::SharedPopup::PartnerSkills, hero->uid);
}

void CPartnerPanel::OnBtn_Peiyang_Click() {
  playClickSound();
  if (const Data::CHero* hero = partner(partner_))
    Screens::openSharedPopup(Screens::SharedPopup::PartnerTraining, hero->uid);
}

}  // namespace Halvorn
