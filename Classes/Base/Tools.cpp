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

// --- Gems ---

// Returns the small picture of a gem, or null for an empty slot or an unknown gem.
engine::Ref<engine::Sprite> createGem(uint16_t itemId) {
  constexpr float kScale = 0.25f;
  if (itemId == 0) return nullptr;
  const SItemBaseData* item = tables().itemBaseDataList.GetItemBaseByID(itemId);
  if (!item) return nullptr;
  auto gem = engine::Sprite::create(formatText(g_szTemplateItemIconFile, item->icon));
  if (gem) gem->setScale(kScale);
  return gem;
}

void showGems(const engine::Ref<engine::Node>& icon, std::span<const uint16_t> itemIds) {
  constexpr int kTag = 1005;
  constexpr float kDistance = 15;  // from one gem to the next
  constexpr float kBelowMiddle = 20;
  if (!icon) return;
  while (icon->childByTag(kTag)) {
    icon->removeChildByTag(kTag);
  }

  const auto count = std::ranges::count_if(itemIds, [](uint16_t itemId) { return itemId != 0; });
  const float rowWidth = static_cast<float>(count - 1) * kDistance;
  engine::Point position{(icon->size().width - rowWidth) / 2, icon->size().height / 2 - kBelowMiddle};
  for (const uint16_t itemId : itemIds) {
    const auto gem = createGem(itemId);
    if (!gem) continue;
    gem->setPosition(position);
    icon->addChild(gem, 0, kTag);
    position.x += kDistance;
  }
}

// --- Fading ---

struct NodeOpacity {
  engine::Ref<engine::Node> node;
  uint8_t opacity;
};

void collectOpacities(engine::Node& node, std::vector<NodeOpacity>& found) {
  found.push_back({engine::Ref(&node), node.opacity()});
  for (const auto& child : node.children()) {
    collectOpacities(*child, found);
  }
}

// Returns a node and all nodes in it with their opacities. Each node has to fade by itself, because its opacity doesn't
// apply to the nodes in it.
std::vector<NodeOpacity> opacitiesIn(engine::Node& node) {
  std::vector<NodeOpacity> found;
  collectOpacities(node, found);
  return found;
}

}  // namespace

void addGemIcon(const engine::Ref<engine::Node>& icon, const Data::CEquip& equip) {
  const size_t openSlots = std::min<size_t>(equip.openGemSlots, equip.gems.size());
  showGems(icon, std::span(equip.gems).first(openSlots));
}

void addGemIconForSSCEquip(const engine::Ref<engine::Node>& icon, const GameNet::SSCEquip& equip) {
  // A copy, because the fields of a packed record can have any alignment.
  std::array<uint16_t, std::size(GameNet::SSCEquip{}.gems)> gems;
  std::memcpy(gems.data(), equip.gems, sizeof equip.gems);
  const size_t openSlots = std::min<size_t>(equip.openGemSlots, gems.size());
  showGems(icon, std::span(gems).first(openSlots));
}

void fadeIn(engine::Node& node, float seconds) {
  for (const auto& [fadingNode, opacity] : opacitiesIn(node)) {
    fadingNode->setOpacity(0);
    fadingNode->run(engine::act::fadeTo(seconds, opacity));
  }
}

void fadeOut(engine::Node& node, float seconds) {
  for (const auto& [fadingNode, opacity] : opacitiesIn(node)) {
    fadingNode->run(engine::act::fadeOut(seconds));
  }
}

bool isTouchedSprite(const engine::Ref<engine::Node>& sprite, engine::Point point) {
  if (!sprite) return false;
  const engine::Size size = sprite->size();
  const engine::Point corner =
      sprite->position() - engine::Point{sprite->anchor().x * size.width, sprite->anchor().y * size.height};
  const bool isInWidth = point.x >= corner.x && point.x < corner.x + size.width;
  const bool isInHeight = point.y >= corner.y && point.y < corner.y + size.height;
  return isInWidth && isInHeight;
}

std::vector<std::string> split(const std::string& text, int characters) {
  const size_t end = engine::utf8::position(text, characters);
  if (end == text.size()) return {text};
  return {text.substr(0, end), text.substr(end)};
}

int checkHasSamePet() {
  constexpr size_t kCheckedPlaces = 4;
  const size_t places = std::min<size_t>(Data::g_player.openLineupSlots, kCheckedPlaces);
  std::set<int> heroIds;
  for (size_t place = 0; place < places; ++place) {
    const Data::CHero* hero = Data::g_player.GetHeroFromDisplayList(place);
    if (!hero) continue;
    const bool isNew = heroIds.insert(hero->GetID()).second;
    if (!isNew) return 1;
  }
  return 0;
}

}  // namespace Halvorn::CTools
