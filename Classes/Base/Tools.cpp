#include "Classes/Base/Tools.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cstring>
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
  constexpr int kGemTag = 1005;
  constexpr float kDistance = 15;     // points between two gems
  constexpr float kBelowMiddle = 20;  // points below the icon's middle
  if (!icon) return;

  // Removes the gems of an earlier call.
  while (icon->childByTag(kGemTag)) {
    icon->removeChildByTag(kGemTag);
  }

  // The row of gems is centred on the icon.
  const auto count = std::ranges::count_if(itemIds, [](uint16_t itemId) { return itemId != 0; });
  const float rowWidth = static_cast<float>(count - 1) * kDistance;
  engine::Point position{(icon->size().width - rowWidth) / 2, icon->size().height / 2 - kBelowMiddle};
  for (const uint16_t itemId : itemIds) {
    const auto gem = createGem(itemId);
    if (!gem) continue;
    gem->setPosition(position);
    icon->addChild(gem, 0, kGemTag);
    position.x += kDistance;
  }
}

// --- Fading ---

struct NodeOpacity {
  engine::Ref<engine::Node> node;
  uint8_t opacity;
};

// Adds a node and all nodes in it to the list.
void collectOpacities(engine::Node& node, std::vector<NodeOpacity>& found) {
  found.push_back({engine::Ref(&node), node.opacity()});
  for (const auto& child : node.children()) {
    collectOpacities(*child, found);
  }
}

// Returns a node and all nodes in it, each with its opacity. They have to fade one by one, because the opacity of a
// node doesn't apply to the nodes in it.
std::vector<NodeOpacity> opacitiesIn(engine::Node& node) {
  std::vector<NodeOpacity> found;
  collectOpacities(node, found);
  return found;
}

}  // namespace

// --- Gems ---

void addGemIcon(const engine::Ref<engine::Node>& icon, const Data::CEquip& equip) {
  const size_t openSlots = std::min<size_t>(equip.openGemSlots, equip.gems.size());
  showGems(icon, std::span(equip.gems).first(openSlots));
}

void addGemIconForSSCEquip(const engine::Ref<engine::Node>& icon, const GameNet::SSCEquip& equip) {
  // Copies the gems, because those in the packed record may not be aligned.
  std::array<uint16_t, std::size(GameNet::SSCEquip{}.gems)> gems;
  std::memcpy(gems.data(), equip.gems, sizeof equip.gems);
  const size_t openSlots = std::min<size_t>(equip.openGemSlots, gems.size());
  showGems(icon, std::span(gems).first(openSlots));
}

// --- Fading ---

void fadeIn(engine::Node& node, float seconds) {
  for (const NodeOpacity& fading : opacitiesIn(node)) {
    fading.node->setOpacity(0);
    fading.node->run(engine::act::fadeTo(seconds, fading.opacity));
  }
}

void fadeOut(engine::Node& node, float seconds) {
  for (const NodeOpacity& fading : opacitiesIn(node)) {
    fading.node->run(engine::act::fadeOut(seconds));
  }
}

// --- Other functions ---

bool isTouchedSprite(const engine::Ref<engine::Node>& sprite, engine::Point point) {
  if (!sprite) return false;
  const engine::Size size = sprite->size();
  const engine::Point anchor{sprite->anchor().x * size.width, sprite->anchor().y * size.height};
  const engine::Point corner = sprite->position() - anchor;
  const bool isInWidth = point.x >= corner.x && point.x < corner.x + size.width;
  const bool isInHeight = point.y >= corner.y && point.y < corner.y + size.height;
  return isInWidth && isInHeight;
}

std::vector<std::string> split(const std::string& text, int characters) {
  const size_t end = engine::utf8::byteIndexOf(text, characters);
  if (end == text.size()) return {text};
  return {text.substr(0, end), text.substr(end)};
}

int toNumber(std::string_view text) {
  int number = 0;
  std::from_chars(text.data(), text.data() + text.size(), number);
  return number;
}

int checkHasSamePet() {
  constexpr size_t kCheckedSlots = 4;
  const size_t slots = std::min<size_t>(Data::g_player.openLineupSlots, kCheckedSlots);
  std::set<int> heroIds;
  for (size_t slot = 0; slot < slots; ++slot) {
    const Data::CHero* hero = Data::g_player.GetHeroFromDisplayList(slot);
    if (!hero) continue;
    const bool isNew = heroIds.insert(hero->GetID()).second;
    if (!isNew) return 1;
  }
  return 0;
}

}  // namespace Halvorn::CTools
