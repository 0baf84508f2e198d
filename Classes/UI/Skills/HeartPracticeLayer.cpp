#include "Classes/UI/Skills/HeartPracticeLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/Requests/Cultivation.h"
#include "Classes/UI/Heroes/PartnerPanel.h"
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

constexpr float kCellWidth = 92;

// The cells have the same order as the heroes in the bag: the lead hero, and then the partners.

// Returns null if the player doesn't have the hero yet.
Data::CHero* findHero(int index) { return g_player.GetBag().getHero(index); }

// Returns the reason why the player can't use a hero yet, or an empty text if he can.
std::string heroLockAt(int index) {
  const bool isLeadHero = index <= 0;
  return isLeadHero ? "" : partnerLock(index - 1);
}

bool hasHighestLevel(const _SoulMethod& method) { return method.level >= HeartMethods::kHighestLevel; }

}  // namespace

// --- A slot ---

HeartSlot::HeartSlot() {
  onClick("Btn_Select_One", [this](engine::Node*) { onChangeTapped_(); });
  onClick("Btn_Up_Heart_Level", [this](engine::Node*) { onLevelUpTapped_(); });
}

void HeartSlot::show(const _SoulMethod* method) {
  const auto* row = method ? HeartMethods::findRow(*method) : nullptr;
  held->setVisible(row != nullptr);
  vacant->setVisible(row == nullptr);
  if (!row) return;

  showMethod(*method);
  if (hasHighestLevel(*method)) {
    m_pPropNextName->setText("");
    m_pLevelUpLabel->setText(GameString(texts::isHighestLevel));
    m_pProgress->setPercent(100);
    return;
  }

  const int experience = static_cast<int>(method->experience);
  const int neededExperience = HeartMethods::experienceForNextLevel(*method);
  const float percent =
      neededExperience == 0 ? 100 : 100.0f * static_cast<float>(experience) / static_cast<float>(neededExperience);
  m_pPropNextName->setText(gameText(texts::nextLevel, HeartMethods::formatBonusPerLevel(*row)));
  m_pLevelUpLabel->setText(formatText("%d/%d", experience, neededExperience));
  m_pProgress->setPercent(percent);
}

// --- The popup ---

HeartPracticeLayer::HeartPracticeLayer() {
  onClick("Btn_Convert_Exp", [](engine::Node*) {
    playClickSound();
    openPopup<HeartMethodListLayer>();
  });
}

void HeartPracticeLayer::Initialize(uint64_t heroUid) {
  heroes_ = Strip::createAt(strip, kCellWidth, [this](int index, bool isChosen) { return makeCell(index, isChosen); });
  heroes_->setChoiceCheck([](int index) {
    const std::string lock = heroLockAt(index);
    ShowSystemTips(lock);  // an empty text shows nothing
    return lock.empty();
  });
  heroes_->onChoose([this](int) { updateLayer(); });

  const int heroCount = 1 + tables().heroBaseDataList.partnerCount();
  heroes_->setCount(heroCount);
  int chosenIndex = 0;  // the lead hero, if the player doesn't have the requested hero
  for (int index = 1; index < heroCount; ++index) {
    const Data::CHero* hero = findHero(index);
    if (hero && hero->uid == heroUid) chosenIndex = index;
  }
  heroes_->choose(chosenIndex);

  for (size_t i = 0; i < slots_.size(); ++i) {
    const auto slot = static_cast<uint8_t>(i + 1);
    slots_[i]->onChange([this, slot] { Btn_Select_One(slot); });
    slots_[i]->onLevelUp([this, slot] { Btn_Up_Heart_Level(slot); });
  }
}

const Data::CHero* HeartPracticeLayer::findChosenHero() const { return findHero(heroes_->chosenIndex()); }

const _SoulMethod* HeartPracticeLayer::findMethod(uint8_t slot) const {
  const Data::CHero* hero = findChosenHero();
  return hero ? HeartMethods::findPractised(hero->uid, slot) : nullptr;
}

void HeartPracticeLayer::updateLayer() {
  if (!heroes_) return;
  heroes_->refresh();
  for (size_t i = 0; i < slots_.size(); ++i) {
    const auto slot = static_cast<uint8_t>(i + 1);
    slots_[i]->show(findMethod(slot));
  }
  m_pStoreExp->setText(std::to_string(g_skills.mPlayerSoulMethodExp));
}

engine::Ref<engine::Node> HeartPracticeLayer::makeCell(int index, bool isChosen) const {
  const Data::CHero* hero = findHero(index);
  const std::string lock = heroLockAt(index);
  const bool isOpen = lock.empty();

  const auto cell = createFromLayout<HeadCell>("layout/hd/HeadCell.layout");
  if (hero) {
    cell->showHero(HeroLook::of(*hero), isOpen ? hero->GetItemName() : lock, isOpen, isChosen);
  } else {
    cell->showMissingHero(lock);
  }
  return cell;
}

// --- Details of a method ---

bool HeartPracticeLayer::onTouchBegan(engine::Touch& touch) {
  for (size_t i = 0; i < slots_.size(); ++i) {
    const auto slot = static_cast<uint8_t>(i + 1);
    if (engine::isTouched(*slots_[i], touch)) showDetails(slot);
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

  const auto& slotNode = slots_[slot - 1u];
  m_NodeSkillInfo->setPosition(slotNode->x(), slotNode->y() + slotNode->size().height);
  m_NodeSkillInfo->setVisible(true);
}

// --- Buttons ---

void HeartPracticeLayer::Btn_Select_One(uint8_t slot) {
  playClickSound();
  const Data::CHero* hero = findChosenHero();
  if (hero) openPopup<HeartMethodListLayer>(HeartMethodSlot{hero->uid, slot});
}

void HeartPracticeLayer::Btn_Up_Heart_Level(uint8_t slot) {
  const _SoulMethod* method = findMethod(slot);
  if (isWaitingForReply() || !method) return;
  playClickSound();
  if (g_skills.mPlayerSoulMethodExp == 0) return showTip(texts::noStoredExperience);
  if (hasHighestLevel(*method)) return showTip(texts::isHighestLevel);
  GameNet::requestHeartMethodLevelUp(*findChosenHero(), *method);
}

}  // namespace Halvorn
