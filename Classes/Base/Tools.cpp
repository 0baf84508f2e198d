#include "Classes/Base/Tools.h"

#include <algorithm>
#include <set>
#include <span>
#include <utility>

#include "Classes/Base/Pictures.h"
#include "Classes/Core/Format.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "engine/Actions.h"
#include "engine/Sprite.h"
#include "engine/Utf8.h"
#include "vmlib/ExcelParser.h"

namespace Halvorn::CTools {
namespace {

void showGems(const engine::Ref<engine::Node>& icon, std::span<const uint16_t> gems) {
  constexpr int kTag = 1005;
  constexpr float kDistance = 15, kBelowMiddle = 20, kScale = 0.25f;
  if (!icon) return;
  while (icon->childByTag(kTag)) {
    icon->removeChildByTag(kTag);
  }

  const auto others = std::ranges::count_if(gems, [](uint16_t gem) { return gem != 0; }) - 1;
  engine::Point at{(icon->size().width - static_cast<float>(others) * kDistance) / 2,
                   icon->size().height / 2 - kBelowMiddle};
  for (const uint16_t gem : gems) {
    const SItemBaseData* item = gem ? tables().itemBaseDataList.GetItemBaseByID(gem) : nullptr;
    const auto sprite = item ? engine::Sprite::create(formatText(g_szTemplateItemIconFile, item->icon)) : nullptr;
    if (!sprite) continue;
    sprite->setPosition(at);
    sprite->setScale(kScale);
    icon->addChild(sprite, 0, kTag);
    at.x += kDistance;
  }
}

// A node with everything in it: nodes do not pass their opacity on.
void collect(engine::Node& node, std::vector<std::pair<engine::Ref<engine::Node>, uint8_t>>& withOpacity) {
  withOpacity.emplace_back(engine::Ref(&node), node.opacity());
  for (const auto& child : node.children()) {
    collect(*child, withOpacity);
  }
}
auto allOf(engine::Node& node) {
  std::vector<std::pair<engine::Ref<engine::Node>, uint8_t>> found;
  collect(node, found);
  return found;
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

void fadeIn(engine::Node& node, float seconds) {
  for (const auto& [faded, opacity] : allOf(node)) {
    faded->setOpacity(0);
    faded->run(engine::act::fadeTo(seconds, opacity));
  }
}
void fadeOut(engine::Node& node, float seconds) {
  for (const auto& [faded, opacity] : allOf(node)) {
    faded->run(engine::act::fadeOut(seconds));
  }
}

std::vector<std::string> split(const std::string& text, int characters) {
  const size_t end = engine::utf8::position(text, characters);
  if (end == text.size()) return {text};
  return {text.substr(0, end), text.substr(end)};
}

int checkHasSamePet() {
  std::set<int> ids;
  for (size_t place = 0; place < std::min<size_t>(Data::g_player.openLineupSlots, 4); ++place) {
    const Data::CHero* hero = Data::g_player.GetHeroFromDisplayList(place);
    if (hero && !ids.insert(hero->GetID()).second) return 1;
  }
  return 0;
}

}  // namespace Halvorn::CTools
