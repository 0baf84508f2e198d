#include "Classes/Base/Tools.h"

#include <algorithm>
#include <span>

#include "Classes/Base/Pictures.h"
#include "Classes/Core/Format.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "engine/Sprite.h"
#include "engine/Utf8.h"
#include "vmlib/ExcelParser.h"

namespace Halvorn::CTools {
namespace {

void showGems(const engine::Ref<engine::Node>& icon, std::span<const uint16_t> gems) {
  constexpr int kTag = 1005;
  constexpr float kDistance = 15, kBelowMiddle = 20, kScale = 0.25f;
  if (!icon) return;
  while (icon->childByTag(kTag))
    icon->removeChildByTag(kTag);

  const auto others = std::ranges::count_if(gems, [](uint16_t gem) { return gem != 0; }) - 1;
  engine::Point at{(icon->size().width - static_cast<float>(others) * kDistance) / 2,
                   icon->size().height / 2 - kBelowMiddle};
  for (const uint16_t gem : gems) {
    const SItemBaseData* item = gem ? CGameDataManager::Instance->itemBaseDataList.GetItemBaseByID(gem) : nullptr;
    const auto sprite = item ? engine::Sprite::create(formatText(g_szTemplateItemIconFile, item->icon)) : nullptr;
    if (!sprite) continue;
    sprite->setPosition(at);
    sprite->setScale(kScale);
    icon->addChild(sprite, 0, kTag);
    at.x += kDistance;
  }
}

// Nodes do not pass their opacity on, so what shows are the leaves.
template <class Change>
void forEachLeaf(const engine::Ref<engine::Node>& node, Change change) {
  if (!node) return;
  for (const auto& child : node->children()) {
    if (child->children().empty()) {
      change(*child);
    } else {
      forEachLeaf(child, change);
    }
  }
}

}  // namespace

bool isTouchedSprite(const engine::Ref<engine::Node>& sprite, engine::Point point) {
  if (!sprite) return false;
  const engine::Size size = sprite->size();
  const engine::Point corner =
      sprite->position() - engine::Point{sprite->anchor().x * size.width, sprite->anchor().y * size.height};
  return point.x >= corner.x && point.x < corner.x + size.width && point.y >= corner.y &&
         point.y < corner.y + size.height;
}

void addGemIcon(const engine::Ref<engine::Node>& icon, const Data::CEquip& equip) {
  showGems(icon, std::span(equip.gems).first(std::min<size_t>(equip.openGemSlots, equip.gems.size())));
}
void addGemIconForSSCEquip(const engine::Ref<engine::Node>& icon, const GameNet::SSCEquip& equip) {
  // Copied, since the fields of a wire record lie at any address.
  std::array<uint16_t, std::size(GameNet::SSCEquip{}.gems)> gems;
  std::memcpy(gems.data(), equip.gems, sizeof equip.gems);
  showGems(icon, std::span(gems).first(std::min<size_t>(equip.openGemSlots, gems.size())));
}

void fadeIn(const engine::Ref<engine::Node>& node, float seconds) {
  forEachLeaf(node, [seconds](engine::Node& leaf) {
    leaf.setOpacity(0);
    leaf.run(engine::act::fadeIn(seconds));
  });
}
void fadeOut(const engine::Ref<engine::Node>& node, float seconds) {
  forEachLeaf(node, [seconds](engine::Node& leaf) { leaf.run(engine::act::fadeOut(seconds)); });
}

std::vector<std::string> split(const std::string& text, int characters) {
  const size_t end = engine::utf8::position(text, characters);
  if (end == text.size()) return {text};
  return {text.substr(0, end), text.substr(end)};
}

}  // namespace Halvorn::CTools
