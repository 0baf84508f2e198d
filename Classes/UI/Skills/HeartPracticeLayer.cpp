#include "Classes/UI/Skills/HeartPracticeLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/Requests/Cultivation.h"
#include "Classes/UI/Heroes/Partners.h"
#include "Classes/UI/Skills/HeadCell.h"
#include "Classes/UI/Skills/HeartMethodListLayer.h"
#include "Classes/UI/Skills/HeartMethods.h"

namespace Halvorn {
namespace {

using Data::g_player;
using Data::g_skills;
using GameNet::_SoulMethod;

namespace texts {
constexpr uint32_t isHighestLevel = 189, nextLevel = 1279, eachLevel = 1749, noStoredExperience = 1450;
}  // namespace texts

// --- The heroes in the list ---

// The list of heroes has the same order as the heroes in the bag: first the lead hero with index 0, then the partners.
// It also shows the partners whom the player doesn't have yet.

int heroCount() { return 1 + tables().heroBaseDataList.partnerCount(); }

// Returns null if the player doesn't have the hero yet.
const Data::CHero* findHero(int index) { return g_player.GetBag().getHero(index); }

// Returns the index of the hero with this unique id. Returns the index of the lead hero if no partner has the id.
int indexOfHero(uint64_t heroUid) {
  constexpr int kLeadHero = 0;
  for (int index = 1; index < heroCount(); ++index) {
    const Data::CHero* partner = findHero(index);
    if (partner && partner->uid == heroUid) return index;
  }
  return kLeadHero;
}

// Returns the reason why the player can't use a hero yet, as a text for the player. Returns "" if he can use him.
std::string lockReason(int index) {
  const bool isLeadHero = index <= 0;
  const int partnerIndex = index - 1;
  return isLeadHero ? "" : partnerLockReason(partnerIndex);
}

// Returns whether the player can use a hero. If not, shows the reason as a tip.
bool requireUsableHero(int index) {
  const std::string reason = lockReason(index);
  if (reason.empty()) return true;
  ShowSystemTips(reason);
  return false;
}

// --- Heart methods ---

bool hasHighestLevel(const _SoulMethod& method) { return method.level >= HeartMethods::kHighestLevel; }

}  // namespace

// --- Slot of a hero ---

HeartSlot::HeartSlot() {
  onClick("Btn_Select_One", [this](engine::Node*) { choose_(); });
  onClick("Btn_Up_Heart_Level", [this](engine::Node*) { raise_(); });
}

void HeartSlot::show(const _SoulMethod* method) {
  const auto* row = method ? HeartMethods::findRow(*method) : nullptr;
  held->setVisible(row != nullptr);
  vacant->setVisible(row == nullptr);
  if (!row) return;

  showMethod(*method);
  if (hasHighestLevel(*method)) {
    m_pPropNextName->setText("");
    setText(m_pLevelUpLabel, texts::isHighestLevel);
    m_pProgress->setPercent(100);
  } else {
    setText(m_pPropNextName, texts::nextLevel, HeartMethods::formatBonusPerLevel(*row));
    showExperience(*method);
  }
}

void HeartSlot::showExperience(const _SoulMethod& method) {
  const int experience = static_cast<int>(method.experience);
  const int neededExperience = HeartMethods::experienceForNextLevel(method);
  m_pLevelUpLabel->setText(formatText("%d/%d", experience, neededExperience));

  const bool isNextLevelUnknown = neededExperience == 0;  // the table lacks it
  if (isNextLevelUnknown) {
    m_pProgress->setPercent(100);
  } else {
    m_pProgress->setPercent(100.0f * static_cast<float>(experience) / static_cast<float>(neededExperience));
  }
}

// --- Popup with the slots of a hero ---

HeartPracticeLayer::HeartPracticeLayer() {
  onClick("Btn_Convert_Exp", [](engine::Node*) {
    playClickSound();
    openPopup<HeartMethodListLayer>();
  });
}

void HeartPracticeLayer::Initialize(uint64_t heroUid) {
  heroes_ =
      Strip::createAt(strip, HeadCell::kWidth, [this](int index, bool isChosen) { return makeCell(index, isChosen); });
  heroes_->setChoiceCheck(requireUsableHero);
  heroes_->onChoose([this](int) { updateLayer(); });
  heroes_->setCount(heroCount());
  heroes_->choose(indexOfHero(heroUid));

  for (uint8_t slot = 1; slot <= kSlots; ++slot) {
    slotNode(slot)->onChoose([this, slot] { Btn_Select_One(slot); });
    slotNode(slot)->onRaise([this, slot] { Btn_Up_Heart_Level(slot); });
  }
}

const Data::CHero* HeartPracticeLayer::findChosenHero() const { return findHero(heroes_->chosenIndex()); }

// Returns the heart method that the chosen hero practises in a slot, or null.
const _SoulMethod* HeartPracticeLayer::findMethod(uint8_t slot) const {
  const Data::CHero* hero = findChosenHero();
  return hero ? HeartMethods::findPractised(hero->uid, slot) : nullptr;
}

void HeartPracticeLayer::updateLayer() {
  if (!heroes_) return;  // before Initialize
  heroes_->refresh();
  for (uint8_t slot = 1; slot <= kSlots; ++slot) {
    slotNode(slot)->show(findMethod(slot));
  }
  m_pStoreExp->setText(std::to_string(g_skills.mPlayerSoulMethodExp));
}

engine::Ref<engine::Node> HeartPracticeLayer::makeCell(int index, bool isChosen) const {
  const auto cell = createFromLayout<HeadCell>(HeadCell::kLayout);
  const Data::CHero* hero = findHero(index);
  const std::string reason = lockReason(index);

  // Without the hero, there is no head to show.
  if (!hero) {
    cell->setCaption(reason);
    cell->showLock();
    return cell;
  }

  // The player owns some partners before he can use them.
  const bool isLocked = !reason.empty();
  cell->showHero(HeroLook::of(*hero));
  cell->setCaption(isLocked ? reason : hero->GetItemName());
  if (isLocked) cell->showLock();
  if (isChosen) cell->markAsChosen();
  return cell;
}

// --- Details of a heart method ---

bool HeartPracticeLayer::onTouchBegan(engine::Touch& touch) {
  for (uint8_t slot = 1; slot <= kSlots; ++slot) {
    if (engine::isTouched(*slotNode(slot), touch)) showDetails(slot);
  }
  return CGameLayer::onTouchBegan(touch);
}

void HeartPracticeLayer::onTouchEnded(engine::Touch& touch) {
  m_NodeSkillInfo->setVisible(false);
  CGameLayer::onTouchEnded(touch);
}

void HeartPracticeLayer::onTouchCancelled(engine::Touch& touch) {
  m_NodeSkillInfo->setVisible(false);
  CGameLayer::onTouchCancelled(touch);
}

// Shows the box with details above the slot. Does nothing if the slot is empty.
void HeartPracticeLayer::showDetails(uint8_t slot) {
  const _SoulMethod* method = findMethod(slot);
  const auto* row = method ? HeartMethods::findRow(*method) : nullptr;
  if (!row) return;

  m_pHeartNameX->setText(row->name);
  m_pPropertyNameX->setText(HeartMethods::formatBonus(*row, method->level));
  if (hasHighestLevel(*method)) {
    setText(m_pLabelNextX, texts::isHighestLevel);
    m_pPropNextNameX->setText("");
  } else {
    setText(m_pLabelNextX, texts::eachLevel);
    m_pPropNextNameX->setText(HeartMethods::formatBonusPerLevel(*row));
  }

  const float topOfSlot = slotNode(slot)->y() + slotNode(slot)->size().height;
  m_NodeSkillInfo->setPosition(slotNode(slot)->x(), topOfSlot);
  m_NodeSkillInfo->setVisible(true);
}

// --- Buttons of a slot ---

// Opens the list from which the player chooses a method for the slot.
void HeartPracticeLayer::Btn_Select_One(uint8_t slot) {
  playClickSound();
  const Data::CHero* hero = findChosenHero();
  if (hero) openPopup<HeartMethodListLayer>(hero->uid, slot);
}

// Raises the level of the method in the slot, or brings it closer to the next level, by spending stored experience.
void HeartPracticeLayer::Btn_Up_Heart_Level(uint8_t slot) {
  const Data::CHero* hero = findChosenHero();
  const _SoulMethod* method = findMethod(slot);
  if (isWaitingForReply() || !hero || !method) return;
  playClickSound();
  if (g_skills.mPlayerSoulMethodExp == 0) return showTip(texts::noStoredExperience);
  if (hasHighestLevel(*method)) return showTip(texts::isHighestLevel);
  GameNet::requestHeartMethodLevelUp(*hero, *method);
}

}  // namespace Halvorn
