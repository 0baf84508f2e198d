#include "Classes/UI/Skills/SkillMercenaryListLayer.h"

#include <algorithm>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Pictures.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/EffectNode.h"
#include "Classes/UI/Hub/Markers.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t skillsOf = 1776;
constexpr uint32_t replacementPrice = 1173, sureToReplace = 1174, sureToLoseSkills = 2214, allKept = 1175;
constexpr uint32_t raisingNotOpen = 1554, isHighestLevel = 1555, bookMissing = 1556, sureToRaise = 1558;
}  // namespace texts

// Player levels at which the slots open, by slot.
constexpr std::array kOpeningLevels = {25, 25, 30, 35};

// Player level from which skills can be raised.
constexpr int kLevelForRaising = 50;

// Highest level from which a book can raise a skill. So books can't raise a skill above level 5.
constexpr int kHighestRaisableLevel = 4;

// Returns the player's pile of the book that raises this skill. Returns null if he has none, or if the skill has no
// such book.
const Data::CItem* findBookFor(const Data::CSkill& skill) {
  const int bookId = skill.GetBase() ? skill.GetBase()->bookItem : 0;
  return bookId ? g_player.GetItemById(static_cast<uint16_t>(bookId)) : nullptr;
}

// Returns whether the player can raise a skill now.
bool canRaise(const Data::CSkill& skill) {
  return g_player.level >= kLevelForRaising && skill.GetBase()->level <= kHighestRaisableLevel && findBookFor(skill);
}

// Returns whether a book can raise a skill from its current level or from a higher one. Each level of the skill has its
// own table row, with the book that raises the skill from this level.
bool canBookRaise(int bookId, const SKillBaseData& currentLevel) {
  const SKillBaseData* raisableLevel = tables().skillBaseData.findFirst([&](const SKillBaseData& row) {
    const bool isSameSkill = row.group == currentLevel.group;
    const bool isReachable = row.level >= currentLevel.level && row.level <= kHighestRaisableLevel;
    return row.bookItem == bookId && isSameSkill && isReachable;
  });
  return raisableLevel != nullptr;
}

// Returns whether a skill is hard to get again, because it is rare or the player has raised it with books.
bool isValuable(const SKillBaseData& skill) {
  constexpr int kLowestRareQuality = 4;
  return skill.level > 1 || skill.quality >= kLowestRareQuality;
}

bool areAllOpenSlotsKept(const std::array<bool, GameNet::kSkillSlots>& isKept) {
  for (size_t slot = 0; slot < isKept.size(); ++slot) {
    if (!isKept[slot] && SkillRow::isLevelReached(kOpeningLevels[slot])) return false;
  }
  return true;
}

}  // namespace

// --- Row with a skill slot ---

CSkillMercenaryItemLayer::CSkillMercenaryItemLayer() {
  onClick("OnBtn_Select_Click", [this](engine::Node*) {
    playClickSound();
    isKept_ = !isKept_;
    const char* checkBoxPicture = g_XuanZeFile[isKept_];
    m_pBtnSelect->setBackground(checkBoxPicture);
    onKeptChanged_();
  });
  onClick("OnBtn_SkillUp_Click", [this](engine::Node*) { raise_(); });
}

void CSkillMercenaryItemLayer::show(size_t slot, const Data::CSkill* skill) {
  const SKillBaseData* row = skill ? skill->GetBase() : nullptr;  // the skill's current level
  m_pOpenLayer->setVisible(row != nullptr);
  m_pCloseLayer->setVisible(row == nullptr);
  showRequiredLevel(kOpeningLevels[slot]);
  if (!row) return;

  showSkill(*row, skill->uid);
  const bool isRaisedByBook = row->bookItem != 0;
  m_pBtnSkillUp->setVisible(isRaisedByBook);
  setMarker(m_pBtnSkillUp, Marker::Shine, canRaise(*skill));
}

void CSkillMercenaryItemLayer::playLevelUpEffect() {
  constexpr int kLevelUpEffect = 902;
  constexpr engine::Point kCentre{216, 53};
  UIExt::playEffect(*this, kLevelUpEffect, kCentre);
}

// --- Popup with the skills of a partner ---

CSkillMercenaryListLayer::CSkillMercenaryListLayer() {
  onClick("OnBtn_RefreshSkill_Click", &CSkillMercenaryListLayer::OnBtn_RefreshSkill_Click);
}

void CSkillMercenaryListLayer::Initialize(uint64_t heroUid) {
  heroUid_ = heroUid;
  for (size_t slot = 0; slot < rows_.size(); ++slot) {
    rows_[slot]->onKeptChanged([this] { updateCostInfo(); });
    rows_[slot]->onRaise([this, slot] { OnBtn_SkillUp_Click(slot); });
  }
}

void CSkillMercenaryListLayer::updateLayer() {
  constexpr float kTitleWidth = 140;
  const Data::CHero* hero = g_player.GetHero(heroUid_);
  if (!hero) return;

  setText(name, texts::skillsOf, hero->GetItemName());
  shrinkToWidth(name, kTitleWidth);
  for (size_t slot = 0; slot < rows_.size(); ++slot) {
    rows_[slot]->show(slot, hero->GetSkill(slot));
  }
  updateCostInfo();
}

// Returns the partner's skill in a slot, or null.
const Data::CSkill* CSkillMercenaryListLayer::findSkill(size_t slot) const {
  const Data::CHero* hero = g_player.GetHero(heroUid_);
  return hero ? hero->GetSkill(slot) : nullptr;
}

// --- Replacing skills ---

std::array<bool, GameNet::kSkillSlots> CSkillMercenaryListLayer::keptSlots() const {
  std::array<bool, GameNet::kSkillSlots> isKept{};
  for (size_t slot = 0; slot < isKept.size(); ++slot) {
    isKept[slot] = rows_[slot]->isKept();
  }
  return isKept;
}

// Returns the price of the next replacement. The price rises with the number of kept skills, and with each replacement.
// Returns no price if the player keeps the skills in all open slots, because there is nothing to replace then.
std::optional<int> CSkillMercenaryListLayer::replacementPrice() const {
  const auto isKept = keptSlots();
  if (areAllOpenSlotsKept(isKept)) return std::nullopt;

  const int replacementNumber = g_player.skillReplacements + 1;
  const auto keptCount = static_cast<int32_t>(std::ranges::count(isKept, true));
  return tables().refreshSkillCost.GetSRefreshSkillCost(replacementNumber, keptCount);
}

// Shows the price of a replacement. The price depends on the skills that the player keeps.
void CSkillMercenaryListLayer::updateCostInfo() {
  const std::optional<int> price = replacementPrice();
  if (price) {
    setText(m_pTtfCost, texts::replacementPrice, *price);
  } else {
    setText(m_pTtfCost, texts::allKept);
  }
  setGreenOrRed(m_pTtfCost, price && hasIngots(*price));
}

// Returns the valuable skills that a replacement would remove.
std::vector<Thing> CSkillMercenaryListLayer::valuableSkillsToLose() const {
  const auto isKept = keptSlots();
  std::vector<Thing> skills;
  for (size_t slot = 0; slot < isKept.size(); ++slot) {
    const Data::CSkill* skill = findSkill(slot);
    const bool isLost = skill && !isKept[slot];
    if (isLost && skill->GetBase() && isValuable(*skill->GetBase())) skills.push_back(Thing::of(*skill));
  }
  return skills;
}

// Asks the player whether he wants to replace the skills. The question names the valuable skills that he would lose.
void CSkillMercenaryListLayer::OnBtn_RefreshSkill_Click() {
  playClickSound();
  const std::optional<int> price = replacementPrice();
  if (!price) return showTip(texts::allKept);
  if (!requireIngots(*price)) return;

  const std::vector<Thing> lostSkills = valuableSkillsToLose();
  const std::string question = lostSkills.empty() ? gameText(texts::sureToReplace, *price)
                                                  : gameText(texts::sureToLoseSkills, *price, namesOf(lostSkills));
  const auto replaceSkills = [popup = engine::Ref(this)] { popup->RefreshSkill(); };  // keeps the popup alive
  showConfirmationBox({.text = question, .yes = replaceSkills});
}

// Requests the replacement of all skills that the player doesn't keep.
void CSkillMercenaryListLayer::RefreshSkill() { GameNet::requestPartnerSkillReplacement(heroUid_, keptSlots()); }

// --- Raising a skill ---

// Asks the player whether he wants to raise a skill. If that isn't possible, shows the reason as a tip.
void CSkillMercenaryListLayer::OnBtn_SkillUp_Click(size_t slot) {
  playClickSound();
  const Data::CSkill* skill = findSkill(slot);
  if (!skill || !skill->GetBase()) return;
  if (g_player.level < kLevelForRaising) return showTip(texts::raisingNotOpen);
  if (skill->GetBase()->level > kHighestRaisableLevel) return showTip(texts::isHighestLevel);
  if (!findBookFor(*skill)) {
    const Thing book{.kind = Thing::Item, .id = skill->GetBase()->bookItem};
    return showTip(texts::bookMissing, lookOf(book).name);
  }

  const auto raise = [popup = engine::Ref(this), slot] { popup->raiseSkill(slot); };  // keeps the popup alive
  showConfirmationBox({.text = GameString(texts::sureToRaise), .yes = raise});
}

void CSkillMercenaryListLayer::raiseSkill(size_t slot) {
  const Data::CSkill* skill = findSkill(slot);
  const Data::CItem* book = skill ? findBookFor(*skill) : nullptr;
  if (book) GameNet::requestPartnerSkillLevelUp(heroUid_, static_cast<uint8_t>(slot), *book);
}

void CSkillMercenaryListLayer::playLevelUpEffect(uint8_t slot) {
  if (slot < rows_.size()) rows_[slot]->playLevelUpEffect();
}

bool raisesPartnerSkill(int bookId) {
  return std::ranges::any_of(g_player.GetBag().getSkillInBag(), [bookId](const Data::CSkill* skill) {
    const Data::CHero* owner = skill->GetOwner();
    const bool isPartnerSkill = owner && !owner->isLead();
    return isPartnerSkill && skill->GetBase() && canBookRaise(bookId, *skill->GetBase());
  });
}

}  // namespace Halvorn
