#include "Classes/UI/Battle/BattleRewards.h"

#include <algorithm>
#include <utility>

#include "Classes/Base/Pages.h"
#include "Classes/Base/Tips.h"
#include "Classes/Core/Assert.h"
#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/TipLineColors.h"
#include "Classes/GameLogic/Rows.h"
#include "Classes/GameLogic/State/Battle.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t experienceGained = 1044, silverGained = 1045;
constexpr uint32_t gained = 808, itemGained = 777, nameAndCount = 2106, methodConverted = 1447;
constexpr uint32_t chest = 806, openedWith = 807, needs = 809, toOpen = 810;
constexpr uint32_t silver = 199, ingots = 200, experience = 762;
}  // namespace texts

// Kinds of drops in _t_SDropItemInfo.
enum DropKind : uint8_t { Item = 0, Equipment = 1, Skill = 2, Hero = 3, HeartMethod = 5 };

// Kinds of chest contents in _t_SOpenBoxInfo.
enum ChestContent : uint16_t { Closed = 0, ItemInChest = 1, Ingots = 5, Silver = 6, Experience = 11 };

// --- Colours ---

using ColoursByQuality = std::array<engine::Color, 7>;

engine::Color colourOf(int quality, const ColoursByQuality& colours) {
  const bool isKnown = quality >= 0 && quality < static_cast<int>(colours.size());
  return isKnown ? colours[static_cast<size_t>(quality)] : colours::white;
}

engine::Color chestColour(int quality) {
  return colourOf(quality, {colours::white, colours::white, colours::green, colours::blue, colours::magenta,
                            colours::orange, colours::red});
}

// --- Experience and silver ---

// Returns a text such as "经验：100(+20 x 2)". Here, 100 is the amount, 20 the bonus of the lead hero, and 2 the
// multiplier of the first days. `leadHeroProperty` is the property that gives the lead hero his bonus.
std::string formatGain(uint32_t captionId, int amount, Data::EHeroProperty leadHeroProperty, FirstDaysBonus bonus) {
  const Data::CHero* leadHero = g_player.FindLeadHero();
  const int leadHeroBonus =
      leadHero ? Data::toInt(static_cast<float>(amount) * leadHero->properties[leadHeroProperty]) : 0;
  const int multiplier = bonusMultiplier(bonus);

  const std::string amountText = formatText("%s%d", GameString(captionId), amount);
  const std::string multiplierText = multiplier > 1 ? formatText(" x %d", multiplier) : "";
  if (leadHeroBonus <= 0) return amountText + multiplierText;
  return amountText + formatText("(+%d%s)", leadHeroBonus, multiplierText);
}

// --- Drops ---

LogLine gainedLine(const char* name, engine::Color colour) {
  return {{formatText("%s[%s]", GameString(texts::gained), name), colour}};
}

// Subtracts `wanted` from `count`, or only as much as `count` contains. Returns the subtracted number.
uint32_t takeUpTo(uint32_t wanted, uint32_t& count) {
  const uint32_t taken = std::min(wanted, count);
  count -= taken;
  return taken;
}

// Adds a dropped item to the bag. Returns false if the configuration lacks the item.
bool addItem(const GameNet::_t_SDropItemInfo& drop) {
  // Only pending items are added. If the server has sent the whole bag since the drop arrived, none are pending,
  // because the bag contains them already.
  const uint32_t pendingCount = takeUpTo(drop.count, g_player.pendingDropCounts[drop.uid]);

  // The server may have used up some of these items during the battle, for example keys (see useUp).
  const uint32_t usedCount = takeUpTo(pendingCount, Data::g_battle.usedPendingDrops[drop.id]);

  const uint32_t newCount = pendingCount - usedCount;
  return newCount == 0 || g_player.AddToPile(drop.uid, drop.id, newCount) != nullptr;
}

// Adds a dropped piece of equipment to the bag. `values` contains its stats and the number of its open gem slots, or is
// null if the server hasn't sent these values. Returns false if the piece can't be added.
bool addEquipment(const GameNet::_t_SDropItemInfo& drop, const std::array<uint32_t, 5>* values) {
  // This check only logs a wrong count. The piece is added in any case.
  HALVORN_CHECK(drop.count == 1, "Drop Equip Num != 1");

  Data::CEquip::Stats stats{};
  uint32_t openGemSlots = 0;
  if (values) {
    std::copy_n(values->begin(), stats.size(), stats.begin());
    openGemSlots = values->back();
  }

  // Drops number their kinds from 0, and all other rewards from 1.
  const auto rewardKind = static_cast<uint8_t>(drop.kind + 1);
  return g_player.UpdatePlayerItemInfo(drop.uid, drop.id, rewardKind, drop.count, &stats, openGemSlots);
}

// --- Chests ---

// Returns the table row of the key that opens a chest, or null. `chest` may be null.
const SItemBaseData* findKey(const SItemBaseData* chest) {
  return chest ? tables().itemBaseDataList.GetItemBaseByID(chest->needItem) : nullptr;
}

// Returns the name of an opened chest's content.
std::string contentName(const GameNet::_t_SOpenBoxInfo& chest) {
  switch (chest.kind) {
    case ItemInChest: {
      const auto* item = tables().itemBaseDataList.GetItemBaseByID(chest.id);
      return item ? item->name : "";
    }
    case Silver:
      return GameString(texts::silver);
    case Ingots:
      return GameString(texts::ingots);
    case Experience:
      return GameString(texts::experience);
    default:
      return "";
  }
}

}  // namespace

// --- Lines of the battle log ---

LogLine experienceLine(int experience) {
  const bool canGain = g_player.level < Data::kHighestLevel;
  const int gained = canGain ? experience : 0;
  return {{formatGain(texts::experienceGained, gained, Data::PROPERTY_MORE_EXPERIENCE, ExperienceBonus),
           colours::experience}};
}

LogLine silverLine(int silver) {
  return {{formatGain(texts::silverGained, silver, Data::PROPERTY_MORE_SILVER, SilverBonus), colours::silver}};
}

LogLine dropLine(const GameNet::_t_SDropItemInfo& drop) {
  switch (drop.kind) {
    case Item: {
      const auto* row = tables().itemBaseDataList.GetItemBaseByID(drop.id);
      if (!row) return {};
      return {{gameText(texts::nameAndCount, GameString(texts::itemGained), row->name, drop.count)}};
    }
    case Equipment: {
      const auto* row = tables().equipBaseDataList.GetEquipBaseByID(drop.id);
      return row ? gainedLine(row->name, equipColour(row->quality)) : LogLine{};
    }
    case Skill: {
      const auto* row = tables().skillBaseData.GetSkillBaseDataByID(drop.id);
      return row ? gainedLine(row->name, tipLineColor(row->quality)) : LogLine{};
    }
    case Hero: {
      const auto* row = tables().heroBaseDataList.GetHeroBaseByID(drop.id);
      return row ? gainedLine(row->name, heroTipLineColor(row->quality)) : LogLine{};
    }
    case HeartMethod: {
      const auto* row = tables().heartPracticeData.GetHeartPracticeDataById(drop.id);
      if (!row) return {};
      std::string text = formatText("%s[%s]X%d", GameString(texts::gained), row->name, drop.count);
      if (isConvertedMethod(drop)) text += formatText("，%s", GameString(texts::methodConverted));
      return {{text, colours::red}};
    }
    default:
      return {};
  }
}

LogLine chestLine(const GameNet::_t_SOpenBoxInfo& chest, int openedCount) {
  const auto* chestRow = tables().itemBaseDataList.GetItemBaseByID(chest.boxId);
  const auto* key = findKey(chestRow);  // null if the chest is unknown, too
  if (!key) return {};

  const engine::Color colour = chestColour(chestRow->quality);
  const auto textWithSpaces = [](uint32_t textId) { return formatText(" %s ", GameString(textId)); };
  const std::string caption = formatText("%s：", GameString(texts::chest));
  if (chest.kind == Closed) {
    return {{caption},
            {formatText("%s*%d", chestRow->name, chest.count), colour},
            {textWithSpaces(texts::needs)},
            {key->name, colour},
            {textWithSpaces(texts::toOpen)}};
  }
  return {{caption},
          {openedCount > 1 ? formatText("%s*%d", chestRow->name, openedCount) : chestRow->name, colour},
          {textWithSpaces(texts::openedWith)},
          {key->name, colour},
          {textWithSpaces(texts::gained)},
          {formatText(" %s*%d", contentName(chest), chest.count), colours::green}};
}

engine::Color equipColour(int quality) {
  return colourOf(quality, {colours::white, colours::white, colours::green, colours::cyan, colours::magenta,
                            colours::yellow, colours::red});
}

void showTipsInAdventureHub(const std::vector<LogLine>& lines) {
  if (Game::shownPageId() != Page::Adventures) return;
  for (const LogLine& line : lines) {
    if (!line.empty()) ShowSystemTips(line.front().text);
  }
}

// --- The drops of a battle ---

BattleLoot takePendingDrops() {
  return {.drops = std::exchange(g_player.pendingDrops, {}), .equips = std::exchange(g_player.pendingEquipStats, {})};
}

std::vector<LogLine> addLootToBag(const BattleLoot& loot, const Chests& chests) {
  std::vector<LogLine> lines;
  size_t equipIndex = 0;
  for (const GameNet::_t_SDropItemInfo& drop : loot.drops) {
    GameNet::_t_SDropItemInfo dropInLine = drop;

    // Skills, heroes and heart methods need no case here, because the player has already received them.
    if (drop.kind == Item) {
      if (!addItem(drop)) continue;
      const uint32_t mentionedCount = countInChestLines(drop.id, chests);
      if (mentionedCount >= drop.count) continue;
      dropInLine.count -= mentionedCount;
    } else if (drop.kind == Equipment) {
      const auto* values = equipIndex < loot.equips.size() ? &loot.equips[equipIndex] : nullptr;
      ++equipIndex;
      if (!addEquipment(drop, values)) continue;
    }

    LogLine line = dropLine(dropInLine);
    if (!line.empty()) lines.push_back(std::move(line));
  }
  return lines;
}

uint32_t countInChestLines(uint16_t itemId, const Chests& chests) {
  uint32_t count = 0;
  for (const GameNet::_t_SOpenBoxInfo& chest : chests) {
    const bool isClosedChest = chest.kind == Closed && chest.boxId == itemId;
    const bool isContent = chest.kind == ItemInChest && chest.id == itemId;
    if (isClosedChest || isContent) count += chest.count;
  }
  return count;
}

bool isConvertedMethod(const GameNet::_t_SDropItemInfo& drop) { return drop.kind == HeartMethod && drop.uid == 0; }

// --- Items that the server has used up ---

void useUp(uint16_t itemId, uint32_t count) {
  uint32_t missingCount = count;
  if (const Data::CItem* pile = g_player.GetItemById(itemId)) {
    const uint32_t removedCount = std::min(count, pile->GetPileNum());
    g_player.DestoryAssignItem(pile->uid, Data::EType::Item, removedCount);
    missingCount -= removedCount;
  }
  if (missingCount > 0) Data::g_battle.usedPendingDrops[itemId] += missingCount;
}

const SItemBaseData* useKey(const GameNet::_t_SOpenBoxInfo& chest) {
  if (chest.kind == Closed) return nullptr;
  const auto* key = findKey(tables().itemBaseDataList.GetItemBaseByID(chest.boxId));
  if (key) useUp(static_cast<uint16_t>(key->id), 1);
  return key;
}

}  // namespace Halvorn
