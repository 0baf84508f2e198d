#include "Classes/UI/Skills/HeartPracticeLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/Requests/Cultivation.h"
#include "Classes/UI/Heroes/PartnerPanel.h"
#include "Classes/UI/Skills/HeadCell.h"
#include "Classes/UI/Skills/HeartMethodListLayer.h"

namespace Halvorn {
namespace {

using Data::g_player;
using Data::g_skills;

namespace texts {
constexpr uint32_t isHighest = 189, nothingStored = 1450, next = 1279, eachLevel = 1749;
}

constexpr float kCellWidth = 92;

// Slot 0 of the bag has the lead hero, the partners come behind him.
Data::CHero* heroAt(int place) { return g_player.GetBag().getHero(place); }
std::string lockOf(int place) { return place > 0 ? partnerLock(place - 1) : ""; }

}  // namespace

// --- A slot ---

HeartSlot::HeartSlot() {
  onClick("Btn_Select_One", [this](engine::Node*) { pick_(); });
  onClick("Btn_Up_Heart_Level", [this](engine::Node*) { raise_(); });
}

void HeartSlot::show(const GameNet::_SoulMethod* method) {
  const auto* row = method ? HeartMethods::rowOf(*method) : nullptr;
  held->setVisible(row);
  vacant->setVisible(!row);
  if (!row) return;
  showMethod(*method);
  const bool isHighest = method->level >= HeartMethods::kHighestLevel;
  const int needed = HeartMethods::experienceToRise(*method), has = static_cast<int>(method->experience);
  m_pPropNextName->setText(isHighest ? "" : gameText(texts::next, HeartMethods::property(*row, row->growth)));
  m_pLevelUpLabel->setText(isHighest ? GameString(texts::isHighest) : formatText("%d/%d", has, needed));
  m_pProgress->setPercent(isHighest || needed == 0 ? 100
                                                   : 100.0f * static_cast<float>(has) / static_cast<float>(needed));
}

// --- The popup ---

HeartPracticeLayer::HeartPracticeLayer() {
  onClick("Btn_Convert_Exp", [](engine::Node*) {
    playClickSound();
    openPopup<HeartMethodListLayer>();
  });
}

void HeartPracticeLayer::Initialize(uint64_t hero) {
  heroes_ = Strip::createAt(strip, kCellWidth, [this](int index, bool chosen) { return makeCell(index, chosen); });
  heroes_->setChoiceCheck([](int index) {
    ShowSystemTips(lockOf(index));
    return lockOf(index).empty();
  });
  heroes_->onChoose([this](int) { updateLayer(); });
  const int count = tables().heroBaseDataList.partnerCount() + 1;
  heroes_->setCount(count);
  int chosen = count - 1;
  while (chosen > 0 && !(heroAt(chosen) && heroAt(chosen)->uid == hero)) {
    --chosen;
  }
  heroes_->choose(chosen);
  for (size_t i = 0; i < slots_.size(); ++i) {
    const auto slot = static_cast<uint8_t>(i + 1);
    slots_[i]->onPick([this, slot] { Btn_Select_One(slot); });
    slots_[i]->onRaise([this, slot] { Btn_Up_Heart_Level(slot); });
  }
}

const Data::CHero* HeartPracticeLayer::hero() const { return heroAt(heroes_->chosenIndex()); }

void HeartPracticeLayer::updateLayer() {
  if (!heroes_) return;
  heroes_->refresh();
  const uint64_t uid = hero() ? hero()->uid : 0;
  for (size_t i = 0; i < slots_.size(); ++i) {
    slots_[i]->show(HeartMethods::practised(uid, static_cast<uint8_t>(i + 1)));
  }
  m_pStoreExp->setText(std::to_string(g_skills.mPlayerSoulMethodExp));
}

engine::Ref<engine::Node> HeartPracticeLayer::makeCell(int index, bool chosen) const {
  const Data::CHero* hero = heroAt(index);
  const auto cell = createFromLayout<HeadCell>("layout/hd/HeadCell.layout");
  const std::string lock = lockOf(index);
  if (!hero) {
    cell->showVacant(lock);
    return cell;
  }
  cell->showHero(HeroLook::of(*hero), lock.empty() ? hero->GetItemName() : lock, lock.empty(), chosen);
  return cell;
}

bool HeartPracticeLayer::onTouchBegan(engine::Touch& touch) {
  for (size_t i = 0; i < slots_.size(); ++i) {
    if (engine::isTouched(*slots_[i], touch)) explain(static_cast<uint8_t>(i + 1));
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

void HeartPracticeLayer::explain(uint8_t slot) {
  const GameNet::_SoulMethod* method = hero() ? HeartMethods::practised(hero()->uid, slot) : nullptr;
  const auto* row = method ? HeartMethods::rowOf(*method) : nullptr;
  if (!row) return;
  const bool isHighest = method->level >= HeartMethods::kHighestLevel;
  m_pHeartNameX->setText(row->name);
  m_pPropertyNameX->setText(HeartMethods::property(*row, row->value + static_cast<int>(method->level) * row->growth));
  setText(m_pLabelNextX, isHighest ? texts::isHighest : texts::eachLevel);
  m_pPropNextNameX->setText(isHighest ? "" : HeartMethods::property(*row, row->growth));
  const auto& place = slots_[slot - 1u];
  m_NodeSkillInfo->setPosition(place->x(), place->y() + place->size().height);
  m_NodeSkillInfo->setVisible(true);
}

void HeartPracticeLayer::Btn_Select_One(uint8_t slot) {
  playClickSound();
  if (hero()) openPopup<HeartMethodListLayer>(HeartPlace{hero()->uid, slot});
}

void HeartPracticeLayer::Btn_Up_Heart_Level(uint8_t slot) {
  const GameNet::_SoulMethod* method = hero() ? HeartMethods::practised(hero()->uid, slot) : nullptr;
  if (isWaitingForReply() || !method) return;
  playClickSound();
  if (g_skills.mPlayerSoulMethodExp == 0) return showTip(texts::nothingStored);
  if (method->level >= HeartMethods::kHighestLevel) return showTip(texts::isHighest);
  GameNet::requestHeartMethodLevelUp(*hero(), *method);
}

}  // namespace Halvorn
