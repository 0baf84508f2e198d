#include "Classes/UI/Heroes/PartnerPanel.h"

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
#include "Classes/UI/Heroes/HeroInfoLayer.h"
#include "Classes/UI/Heroes/HeroPageParts.h"
#include "Classes/UI/Heroes/Partners.h"
#include "Classes/UI/Hub/Markers.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t neededLevelForPartners = 651, neededLevelForSkills = 1176, skillName = 603, skillCost = 666;
}

// Player levels from which the player can use partners, and can choose their skills.
constexpr int kPartnersLevel = 15;
constexpr int kPartnerSkillsLevel = 25;

// --- Cells of the strip of partners ---

constexpr engine::Point kCellCentre{44, 44};

// Adds a node to the cell. Does nothing if `node` is null, because its picture is missing.
void addAt(engine::Node& cell, const engine::Ref<engine::Node>& node, engine::Point position) {
  if (!node) return;
  node->setPosition(position);
  cell.addChild(node);
}

// Shows a padlock in place of the partner's head, and the reason why he is locked.
void addLock(engine::Node& cell, const std::string& reason) {
  constexpr float kReasonWidth = 68, kReasonY = 28, kPadlockY = 56;
  constexpr engine::Color kReasonColor{240, 205, 140};
  const auto label = engine::Label::create(reason, "Song Bold", 14);
  label->setColor(kReasonColor);
  shrinkToWidth(label, kReasonWidth);

  addAt(cell, engine::Sprite::create("texture/kit/shade.png"), kCellCentre);
  addAt(cell, engine::Sprite::create("texture/kit/lock.png"), {kCellCentre.x, kPadlockY});
  addAt(cell, label, {kCellCentre.x, kReasonY});
}

engine::Ref<engine::Node> createPartnerCell(int partnerIndex, bool isChosen, const CPartnerPanel& panel) {
  const auto cell = engine::Node::create();
  const auto slot = engine::Button::create("", "texture/kit/slot.png");
  slot->setName(formatText("partner%d", partnerIndex));
  slot->setTouchable(false);  // the strip handles the taps
  addAt(*cell, slot, kCellCentre);

  const std::string lockReason = partnerLockReason(partnerIndex);
  if (lockReason.empty()) {
    showHead(slot, HeroLook::of(*findPartner(partnerIndex)));
  } else {
    addLock(*cell, lockReason);
  }
  if (isChosen) addAt(*cell, engine::Sprite::create("texture/kit/selected.png"), kCellCentre);
  setMarker(slot, Marker::RedPoint, panel.recommendsEquipment(partnerIndex));
  return cell;
}

// Returns whether the player can choose a partner. If he can't, shows the reason as a tip.
bool requireUnlocked(int partnerIndex) {
  if (g_player.level < kPartnersLevel) {
    showTip(texts::neededLevelForPartners, kPartnersLevel);
    return false;
  }
  const std::string lockReason = partnerLockReason(partnerIndex);
  if (lockReason.empty()) return true;

  ShowSystemTips(lockReason);
  return false;
}

}  // namespace

engine::Ref<Strip> createPartnerStrip(const engine::Ref<engine::Layer>& placeholder, const CPartnerPanel& panel) {
  // With this width, the edge of the strip cuts off the last visible cell. So the player sees that more partners
  // follow.
  constexpr float kCellWidth = 84;
  const auto makeCell = [&panel](int index, bool isChosen) { return createPartnerCell(index, isChosen, panel); };
  const auto strip = Strip::createAt(placeholder, kCellWidth, makeCell);
  strip->setChoiceCheck(requireUnlocked);
  strip->setCount(tables().heroBaseDataList.partnerCount());
  return strip;
}

// --- The panel ---

CPartnerPanel::CPartnerPanel() {
  // In the order of the kinds of equipment, which count from 1.
  static constexpr const char* kSlotHandlers[] = {"OnBtn_Weapon_Main_Click_Partner", "OnBtn_Weapon_Vice_Click_Partner",
                                                  "OnBtn_Clothes_Click_Partner", "OnBtn_Trousers_Click_Partner"};
  for (uint8_t kind = 1; kind <= kEquipSlots; ++kind) {
    onClick(kSlotHandlers[kind - 1], [this, kind](engine::Node*) { onSlotTapped(kind); });
  }
  onClick("OnBtn_PartnerDetail_Click", &CPartnerPanel::OnBtn_PartnerDetail_Click);
  onClick("OnBtn_Skill_Click", &CPartnerPanel::OnBtn_Skill_Click);
  onClick("OnBtn_Peiyang_Click", &CPartnerPanel::OnBtn_Peiyang_Click);
  enableTouch();  // for onTouchBegan, which shows the description of a skill
}

void CPartnerPanel::onNodeLoaded() { m_pTips->setVisible(false); }

void CPartnerPanel::show(int partnerIndex) {
  partnerIndex_ = partnerIndex;
  updateLayer();
}

void CPartnerPanel::updateLayer() {
  const Data::CHero* hero = findPartner(partnerIndex_);
  if (!hero) return;
  showProperties(*hero);
  showEquipment(*hero);
  showSkills(*hero);
}

void CPartnerPanel::showProperties(const Data::CHero& hero) {
  m_pTtfRoleName->setText(formatText("%s  Lv.%d", hero.GetItemName(), hero.GetLevel()));
  const int combatPower = hero.GetHeroZhanLi();
  m_PZhanli->setText(std::to_string(combatPower));
  m_pTtfTiLi->setText(std::to_string(wholeValue(hero.properties, Data::PROPERTY_LIFE)));
  m_pTtfYuanQi->setText(std::to_string(wholeValue(hero.properties, Data::PROPERTY_ENERGY)));
  props->show(hero.properties);
  showClassSymbol(race, hero);
  showFigure(mPartnerLayer, hero);
}

// --- Equipment slots ---

void CPartnerPanel::showEquipment(const Data::CHero& hero) {
  for (uint8_t kind = 1; kind <= kEquipSlots; ++kind) {
    const auto& slot = m_pBtnEquip[kind - 1u];
    showSlot(slot, hero, kind);
    setMarker(slot, Marker::RedPoint, hasRedPoint(hero, kind));
  }
}

bool CPartnerPanel::hasRedPoint(const Data::CHero& hero, uint8_t equipKind) const {
  const bool wasTapped = tappedSlots_.contains({hero.uid, equipKind});
  return !wasTapped && Data::findRecommendedPiece(hero, equipKind);
}

bool CPartnerPanel::recommendsEquipment(int partnerIndex) const {
  const bool isLocked = g_player.level < kPartnersLevel || !partnerLockReason(partnerIndex).empty();
  if (isLocked) return false;

  const Data::CHero* hero = findPartner(partnerIndex);
  const bool isInLineup = hero->position >= 0;
  if (!isInLineup) return false;

  for (uint8_t kind = 1; kind <= kEquipSlots; ++kind) {
    if (hasRedPoint(*hero, kind)) return true;
  }
  return false;
}

void CPartnerPanel::onSlotTapped(uint8_t equipKind) {
  const Data::CHero* hero = findPartner(partnerIndex_);
  if (hero) tappedSlots_.insert({hero->uid, equipKind});
  onEquipSlotTapped(hero, equipKind);
  Game::g_RootScene->updateScreens();  // removes the slot's red point
}

// --- Skills ---

void CPartnerPanel::showSkills(const Data::CHero& hero) {
  for (size_t i = 0; i < kSkillSlots; ++i) {
    const Data::CSkill* skill = hero.GetSkill(i);
    // The icon itself ignores taps, because onTouchBegan shows the skill's description.
    showThing(m_pSkillIcon[i], skill ? Thing::of(*skill) : Thing{}, kLetTapThrough);
  }
}

const Data::CSkill* CPartnerPanel::findSkillAt(const engine::Touch& touch) const {
  const Data::CHero* hero = findPartner(partnerIndex_);
  if (!hero) return nullptr;

  for (size_t i = 0; i < kSkillSlots; ++i) {
    const Data::CSkill* skill = hero->GetSkill(i);
    const bool hasDescription = skill && skill->GetBase();
    if (hasDescription && isInsideTouch(touch, m_pSkillIcon[i])) return skill;
  }
  return nullptr;
}

bool CPartnerPanel::onTouchBegan(engine::Touch& touch) {
  // The panel receives touches even while it is hidden.
  const Data::CSkill* skill = isShown() ? findSkillAt(touch) : nullptr;
  if (!skill) return false;
  showDescription(*skill);
  return true;
}

void CPartnerPanel::showDescription(const Data::CSkill& skill) {
  m_pTips->setVisible(true);
  setText(m_pTtfSkillName, texts::skillName, skill.GetItemName());
  m_pTtfSkillCostMp->setText(formatText("%s：%d", GameString(texts::skillCost), skill.GetBase()->cost));
  m_pSkillDesp->setText(skill.GetSkillDescribe());
}

// --- Buttons that open popups ---

void CPartnerPanel::OnBtn_PartnerDetail_Click() {
  playClickSound();
  const Data::CHero* hero = findPartner(partnerIndex_);
  if (hero) openPopup<CHeroInfoLayer>(hero->uid);
}

void CPartnerPanel::OnBtn_Skill_Click() {
  playClickSound();
  if (g_player.level < kPartnerSkillsLevel) return showTip(texts::neededLevelForSkills);
  const Data::CHero* hero = findPartner(partnerIndex_);
  if (hero) Screens::openSharedPopup(Screens::SharedPopup::PartnerSkills, hero->uid);
}

void CPartnerPanel::OnBtn_Peiyang_Click() {
  playClickSound();
  const Data::CHero* hero = findPartner(partnerIndex_);
  if (hero) Screens::openSharedPopup(Screens::SharedPopup::PartnerTraining, hero->uid);
}

}  // namespace Halvorn
