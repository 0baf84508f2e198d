#include "Classes/UI/Skills/HeartMethodListLayer.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/SkillTables.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Cultivation.h"
#include "Classes/UI/Skills/HeartMethods.h"

namespace Halvorn {
namespace {

using Data::g_player;
using GameNet::_SoulMethod;

namespace texts {
constexpr uint32_t owner = 2222;
constexpr uint32_t practise = 1280, replace = 1021, convert = 1446;  // titles of a row's button
constexpr uint32_t experienceFromConversion = 1444, isPrecious = 2035;
}  // namespace texts

// Timer that runs while taps on the "convert" buttons are ignored.
constexpr const char* kPauseTimer = "pause";

enum class Order { BestFirst, WorstFirst };

// Returns the unique ids of the methods that no hero practises, sorted by quality and then by level.
std::vector<uint64_t> unusedMethods(Order order) {
  std::vector<_SoulMethod> methods;
  for (const _SoulMethod& method : g_player.heartMethods) {
    const bool isUnused = method.heroUid == 0;
    if (isUnused && HeartMethods::findRow(method)) methods.push_back(method);
  }

  const auto qualityAndLevel = [](const _SoulMethod& method) {
    return std::pair<int, uint32_t>(HeartMethods::findRow(method)->quality, method.level);
  };
  if (order == Order::BestFirst) {
    std::ranges::stable_sort(methods, std::greater(), qualityAndLevel);
  } else {
    std::ranges::stable_sort(methods, std::less(), qualityAndLevel);
  }

  std::vector<uint64_t> uids;
  for (const _SoulMethod& method : methods) {
    uids.push_back(method.uid);
  }
  return uids;
}

}  // namespace

// --- Row with a heart method ---

HeartMethodItemLayer::HeartMethodItemLayer() {
  onClick("On_Equip_Click", [this](engine::Node*) { onTapped_(); });
}

void HeartMethodItemLayer::showButton(uint32_t titleTextId, std::function<void()> onTapped) {
  onTapped_ = std::move(onTapped);
  m_Equip->setTitle(GameString(titleTextId));
  m_lbStatus->setVisible(false);
}

void HeartMethodItemLayer::showExperience(int experience) {
  if (experience != 0) setText(m_pSmeltValue, texts::experienceFromConversion, experience);
}

void HeartMethodItemLayer::showOwner(const std::string& heroName) {
  m_pOwner->setText(GameString(texts::owner) + heroName);
  m_Equip->setVisible(false);
}

// --- Popup with the list of heart methods ---

void HeartMethodListLayer::Initialize(uint64_t heroUid, uint8_t slot) {
  heroUid_ = heroUid;
  slot_ = slot;

  // The method in the slot is shown above the list and takes a part of its height.
  if (findMethodInSlot()) {
    const engine::Size fullSize = m_ScrollViewLayer->size();
    m_ScrollViewLayer->setSize({fullSize.width, fullSize.height - m_EquipedLayer->size().height});
  }
  const auto makeRowAt = [this](int index) { return makeRow(methodUids_[static_cast<size_t>(index)]); };
  rows_ = RowList::createAt(m_ScrollViewLayer, makeRowAt);
}

// Returns the method that the hero practises in the slot. Returns null if the slot is empty, or if the popup isn't for
// a slot.
const _SoulMethod* HeartMethodListLayer::findMethodInSlot() const {
  return HeartMethods::findPractised(heroUid_, slot_);
}

void HeartMethodListLayer::updateLayer() {
  if (!rows_) return;  // before Initialize

  m_EquipedLayer->removeAllChildren();
  const _SoulMethod* methodInSlot = findMethodInSlot();
  const auto rowOfSlot = methodInSlot ? makeRow(methodInSlot->uid) : nullptr;
  if (rowOfSlot) m_EquipedLayer->addChild(rowOfSlot);

  methodUids_ = unusedMethods(isForSlot() ? Order::BestFirst : Order::WorstFirst);
  empty->setVisible(methodUids_.empty());
  rows_->setCount(static_cast<int>(methodUids_.size()));
}

engine::Ref<engine::Node> HeartMethodListLayer::makeRow(uint64_t methodUid) {
  const _SoulMethod* method = HeartMethods::find(methodUid);
  if (!method) return nullptr;

  const auto row = createFromLayout<HeartMethodItemLayer>("layout/wj/HeartMethodItemLayer.layout");
  row->showMethod(*method);
  if (const Data::CHero* owner = g_player.GetHero(method->heroUid)) {
    row->showOwner(owner->GetItemName());
  } else if (isForSlot()) {
    const uint32_t title = findMethodInSlot() ? texts::replace : texts::practise;
    row->showButton(title, [this, methodUid] { practise(methodUid); });
  } else {
    row->showButton(texts::convert, [this, methodUid] { convert(methodUid); });
    row->showExperience(HeartMethods::experienceFromConversion(*method));
  }
  return row;
}

// Lets the hero practise a method in the slot. If he practises another method there, the new one replaces it.
void HeartMethodListLayer::practise(uint64_t methodUid) {
  const Data::CHero* hero = g_player.GetHero(heroUid_);
  if (isWaitingForReply() || !hero || !HeartMethods::find(methodUid)) return;

  const _SoulMethod* replacedMethod = findMethodInSlot();
  const uint64_t replacedUid = replacedMethod ? replacedMethod->uid : 0;
  GameNet::requestHeartMethodPractice(*hero, methodUid, replacedUid, slot_);
  close();
}

// Converts a method to stored experience. If the method is precious, the player must confirm this.
void HeartMethodListLayer::convert(uint64_t methodUid) {
  constexpr int kLowestPreciousQuality = 5;
  const _SoulMethod* method = HeartMethods::find(methodUid);
  const auto* row = method ? HeartMethods::findRow(*method) : nullptr;
  const bool isPaused = isScheduled(kPauseTimer);
  if (isWaitingForReply() || isPaused || !row) return;
  playClickSound();

  const auto requestConversion = [methodUid] {
    GameNet::requestHeartMethodConversion(methodUid);
    ignoreRepeatedTaps();  // a second tap at this place would convert the next method
  };
  if (row->quality < kLowestPreciousQuality) return requestConversion();
  showConfirmationBox({.text = GameString(texts::isPrecious), .yes = requestConversion});
}

void HeartMethodListLayer::pauseConversions() {
  constexpr float kPauseSeconds = 0.7f;
  scheduleOnce(kPauseTimer, kPauseSeconds, [](float) {});
}

}  // namespace Halvorn
