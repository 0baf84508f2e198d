#include "Classes/UI/Skills/HeartMethodListLayer.h"

#include <algorithm>
#include <utility>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/SkillTables.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Cultivation.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t owner = 2222, change = 1021, worth = 1444, convert = 1446, practise = 1280, precious = 2035;
}

constexpr const char* kPause = "converted";

std::vector<uint64_t> freeMethods(bool bestFirst) {
  std::vector<GameNet::_SoulMethod> methods;
  for (const GameNet::_SoulMethod& method : g_player.heartMethods) {
    if (method.heroUid == 0 && HeartMethods::rowOf(method)) methods.push_back(method);
  }
  std::ranges::stable_sort(methods, [&](const GameNet::_SoulMethod& one, const GameNet::_SoulMethod& other) {
    const auto rank = [](const auto& method) {
      return std::pair<int, uint32_t>(HeartMethods::rowOf(method)->quality, method.level);
    };
    return bestFirst ? rank(one) > rank(other) : rank(one) < rank(other);
  });
  std::vector<uint64_t> uids;
  for (const GameNet::_SoulMethod& method : methods) {
    uids.push_back(method.uid);
  }
  return uids;
}

}  // namespace

// --- A row ---

HeartMethodItemLayer::HeartMethodItemLayer() {
  onClick("On_Equip_Click", [this](engine::Node*) { use_(); });
}

void HeartMethodItemLayer::showButton(uint32_t title, int worth) {
  m_Equip->setTitle(GameString(title));
  m_pSmeltValue->setText(worth ? gameText(texts::worth, worth) : "");
  m_pOwner->setText("");
  m_lbStatus->setVisible(false);
}

void HeartMethodItemLayer::showOwner(const std::string& hero) {
  m_pOwner->setText(GameString(texts::owner) + hero);
  m_pSmeltValue->setText("");
  m_Equip->setVisible(false);
}

// --- The popup ---

void HeartMethodListLayer::Initialize(const HeartPlace& place) {
  place_ = place;
  if (HeartMethods::practised(place.hero, place.slot)) {  // it stands above the others
    const engine::Size all = m_ScrollViewLayer->size();
    m_ScrollViewLayer->setSize({all.width, all.height - m_EquipedLayer->size().height});
  }
  rows_ =
      RowList::createAt(m_ScrollViewLayer, [this](int index) { return makeRow(methods_[static_cast<size_t>(index)]); });
}

void HeartMethodListLayer::updateLayer() {
  if (!rows_) return;
  m_EquipedLayer->removeAllChildren();
  const GameNet::_SoulMethod* held = HeartMethods::practised(place_.hero, place_.slot);
  if (const auto row = held ? makeRow(held->uid) : nullptr) m_EquipedLayer->addChild(row);
  methods_ = freeMethods(place_.hero != 0);
  empty->setVisible(methods_.empty());
  rows_->setCount(static_cast<int>(methods_.size()));
}

engine::Ref<engine::Node> HeartMethodListLayer::makeRow(uint64_t uid) {
  const GameNet::_SoulMethod* method = HeartMethods::find(uid);
  if (!method) return nullptr;
  const auto row = createFromLayout<HeartMethodItemLayer>("layout/wj/HeartMethodItemLayer.layout");
  row->showMethod(*method);
  if (const Data::CHero* hero = g_player.GetHero(method->heroUid)) {
    row->showOwner(hero->GetItemName());
  } else if (place_.hero) {
    const bool isTaken = HeartMethods::practised(place_.hero, place_.slot);
    row->showButton(isTaken ? texts::change : texts::practise, 0);
    row->onUse([this, uid] { practise(uid); });
  } else {
    row->showButton(texts::convert, HeartMethods::worth(*method));
    row->onUse([this, uid] { convert(uid); });
  }
  return row;
}

void HeartMethodListLayer::convert(uint64_t method) {
  constexpr int kPrecious = 5;
  const GameNet::_SoulMethod* chosen = HeartMethods::find(method);
  const auto* row = chosen ? HeartMethods::rowOf(*chosen) : nullptr;
  if (isWaitingForReply() || isScheduled(kPause) || !row) return;
  playClickSound();
  const auto convert = [method] {
    GameNet::requestHeartMethodConversion(method);
    ignoreRepeatedTaps();  // the next method will take its place
  };
  if (row->quality < kPrecious) return convert();
  showConfirmationBox({.text = GameString(texts::precious), .yes = convert});
}

// The next method has taken the place of that one: a tap that comes with the answer is not meant for it.
void HeartMethodListLayer::converted() {
  scheduleOnce(kPause, 0.7f, [](float) {});
}

void HeartMethodListLayer::practise(uint64_t method) {
  const Data::CHero* hero = g_player.GetHero(place_.hero);
  if (isWaitingForReply() || !hero || !HeartMethods::find(method)) return;
  const GameNet::_SoulMethod* held = HeartMethods::practised(place_.hero, place_.slot);
  GameNet::requestHeartMethodPractice(*hero, method, held ? uint64_t{held->uid} : 0, place_.slot);
  close();
}

}  // namespace Halvorn
