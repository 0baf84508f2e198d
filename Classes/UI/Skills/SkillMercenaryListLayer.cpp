#include "Classes/UI/Skills/SkillMercenaryListLayer.h"

#include <algorithm>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Pictures.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/EffectNode.h"
#include "Classes/Extern/Things.h"
#include "Classes/UI/Hub/Markers.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t skillsOf = 1776, price = 1173, sure = 1174, allKept = 1175, raiseOpens = 1554, isHighest = 1555,
                   noBook = 1556, sureToRaise = 1558, sureToLose = 2214;
}

constexpr std::array kOpensAt = {25, 25, 30, 35};
constexpr int kRaiseLevel = 50, kHighestByBook = 4;

const Data::CItem* bookFor(const Data::CSkill& skill) {
  const int book = skill.GetBase() ? skill.GetBase()->bookItem : 0;
  return book ? g_player.GetItemById(static_cast<uint16_t>(book)) : nullptr;
}

bool canRaise(const Data::CSkill& skill) {
  return g_player.level >= kRaiseLevel && skill.GetBase()->level <= kHighestByBook && bookFor(skill);
}

// Books have raised it, or it seldom comes.
bool isMissed(const SKillBaseData& skill) {
  constexpr int kRare = 4;
  return skill.level > 1 || skill.quality >= kRare;
}

}  // namespace

// --- A row ---

CSkillMercenaryItemLayer::CSkillMercenaryItemLayer() {
  onClick("OnBtn_Select_Click", [this](engine::Node*) {
    playClickSound();
    kept_ = !kept_;
    m_pBtnSelect->setBackground(g_XuanZeFile[kept_]);
    keep_();
  });
  onClick("OnBtn_SkillUp_Click", [this](engine::Node*) { raise_(); });
}

void CSkillMercenaryItemLayer::show(size_t slot, const Data::CSkill* skill) {
  const bool isThere = skill && skill->GetBase();
  m_pOpenLayer->setVisible(isThere);
  m_pCloseLayer->setVisible(!isThere);
  showOpening(kOpensAt[slot]);
  if (!isThere) return;
  showSkill(*skill->GetBase(), skill->uid);
  m_pBtnSkillUp->setVisible(skill->GetBase()->bookItem != 0);
  setMarker(m_pBtnSkillUp, Marker::Shine, canRaise(*skill));
}

void CSkillMercenaryItemLayer::playRaised() { UIExt::playEffect(*this, 902, {216, 53}); }

// --- The popup ---

CSkillMercenaryListLayer::CSkillMercenaryListLayer() {
  onClick("OnBtn_RefreshSkill_Click", &CSkillMercenaryListLayer::OnBtn_RefreshSkill_Click);
}

void CSkillMercenaryListLayer::Initialize(uint64_t hero) {
  hero_ = hero;
  for (size_t slot = 0; slot < rows_.size(); ++slot) {
    rows_[slot]->onKeep([this] { updateCostInfo(); });
    rows_[slot]->onRaise([this, slot] { OnBtn_SkillUp_Click(slot); });
  }
}

void CSkillMercenaryListLayer::playLevelUpEffect(uint8_t slot) {
  if (slot < rows_.size()) rows_[slot]->playRaised();
}

void CSkillMercenaryListLayer::updateLayer() {
  const Data::CHero* hero = g_player.GetHero(hero_);
  if (!hero) return;
  constexpr float kTitle = 140;
  setText(name, texts::skillsOf, hero->GetItemName());
  shrinkToWidth(name, kTitle);
  for (size_t slot = 0; slot < rows_.size(); ++slot) {
    rows_[slot]->show(slot, hero->GetSkill(slot));
  }
  updateCostInfo();
}

std::array<bool, GameNet::kSkillSlots> CSkillMercenaryListLayer::kept() const {
  std::array<bool, GameNet::kSkillSlots> slots{};
  std::ranges::transform(rows_, slots.begin(), [](const auto& row) { return row->isKept(); });
  return slots;
}

// -1 while no skill would change, since all are kept or still closed.
int CSkillMercenaryListLayer::price() const {
  const auto slots = kept();
  bool changes = false;
  for (size_t slot = 0; slot < slots.size(); ++slot) {
    changes |= !slots[slot] && SkillRow::isOpen(kOpensAt[slot]);
  }
  if (!changes) return -1;
  return tables().refreshSkillCost.GetSRefreshSkillCost(g_player.skillReplacements + 1,
                                                        static_cast<int32_t>(std::ranges::count(slots, true)));
}

void CSkillMercenaryListLayer::updateCostInfo() {
  setText(m_pTtfCost, price() < 0 ? texts::allKept : texts::price, price());
  setGreenOrRed(m_pTtfCost, price() >= 0 && hasIngots(price()));
}

void CSkillMercenaryListLayer::OnBtn_RefreshSkill_Click() {
  playClickSound();
  if (price() < 0) return showTip(texts::allKept);
  if (!requireIngots(price())) return;
  const Data::CHero* hero = g_player.GetHero(hero_);
  const auto slots = kept();
  std::vector<Thing> lost;
  for (size_t slot = 0; hero && slot < slots.size(); ++slot) {
    const Data::CSkill* skill = slots[slot] ? nullptr : hero->GetSkill(slot);
    if (skill && skill->GetBase() && isMissed(*skill->GetBase())) lost.push_back(Thing::of(*skill));
  }
  showConfirmationBox(
      {.text = lost.empty() ? gameText(texts::sure, price()) : gameText(texts::sureToLose, price(), namesOf(lost)),
       .yes = [held = engine::Ref(this)] { held->RefreshSkill(); }});
}

void CSkillMercenaryListLayer::RefreshSkill() { GameNet::requestPartnerSkillReplacement(hero_, kept()); }

void CSkillMercenaryListLayer::OnBtn_SkillUp_Click(size_t slot) {
  const Data::CHero* hero = g_player.GetHero(hero_);
  const Data::CSkill* skill = hero ? hero->GetSkill(slot) : nullptr;
  playClickSound();
  if (!skill || !skill->GetBase()) return;
  if (g_player.level < kRaiseLevel) return showTip(texts::raiseOpens);
  if (skill->GetBase()->level > kHighestByBook) return showTip(texts::isHighest);
  if (!bookFor(*skill)) {
    return showTip(texts::noBook, lookOf({.kind = Thing::Item, .id = skill->GetBase()->bookItem}).name);
  }
  showConfirmationBox(
      {.text = GameString(texts::sureToRaise), .yes = [held = engine::Ref(this), slot] { held->RaiseSkill(slot); }});
}

void CSkillMercenaryListLayer::RaiseSkill(size_t slot) {
  const Data::CHero* hero = g_player.GetHero(hero_);
  const Data::CSkill* skill = hero ? hero->GetSkill(slot) : nullptr;
  const Data::CItem* book = skill ? bookFor(*skill) : nullptr;
  if (book) GameNet::requestPartnerSkillLevelUp(hero_, static_cast<uint8_t>(slot), *book);
}

bool raisesPartner(int book) {
  return std::ranges::any_of(g_player.GetBag().getSkillInBag(), [book](const Data::CSkill* skill) {
    const SKillBaseData* now = skill->GetBase();
    const bool isPartners = skill->GetOwner() && !skill->GetOwner()->isLead();
    return isPartners && now && tables().skillBaseData.findFirst([&](const SKillBaseData& stage) {
      return stage.bookItem == book && stage.group == now->group && stage.level >= now->level &&
             stage.level <= kHighestByBook;
    });
  });
}

}  // namespace Halvorn
