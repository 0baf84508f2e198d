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
#include "Classes/GameLogic/State/Events.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t gained = 808, gainedItem = 777, box = 806, with = 807, needs = 809, toOpen = 810;
constexpr uint32_t silver = 199, ingots = 200, experience = 762;
constexpr uint32_t experienceGained = 1044, silverGained = 1045, stored = 1447, soMany = 2106;
}  // namespace texts

using Colours = std::array<engine::Color, 7>;  // by quality

engine::Color pick(const Colours& colours, int quality) {
  return quality >= 0 && quality < static_cast<int>(colours.size()) ? colours[static_cast<size_t>(quality)]
                                                                    : colours::white;
}

std::string amount(uint32_t caption, int value, Data::EHeroProperty share, FirstDaysBonus bonus) {
  const Data::CHero* lead = g_player.GetHeroFromDisplayList(0);
  const int more = lead ? Data::toInt(static_cast<float>(value) * lead->properties[share]) : 0;
  const int multiplier = bonusMultiplier(bonus);
  const std::string times = multiplier > 1 ? formatText(" x %d", multiplier) : "";
  const std::string text = formatText("%s%d", GameString(caption), value);
  return text + (more > 0 ? formatText("(+%d%s)", more, times) : times);
}

enum DropKind : uint8_t { Item = 0, Equipment = 1, Skill = 2, Hero = 3, HeartPractice = 5 };

const SItemBaseData* keyOf(const SItemBaseData* box) {
  return box ? tables().itemBaseDataList.GetItemBaseByID(box->needItem) : nullptr;
}

}  // namespace

engine::Color equipColour(int quality) {
  return pick(
      {colours::white, colours::white, colours::green, colours::cyan, colours::magenta, colours::yellow, colours::red},
      quality);
}
engine::Color boxColour(int quality) {
  return pick(
      {colours::white, colours::white, colours::green, colours::blue, colours::magenta, colours::orange, colours::red},
      quality);
}

std::optional<int> bonusValue(FirstDaysBonus bonus) {
  if (Data::g_events.ServerBufId != bonus && Data::g_events.OpenVipBufId != bonus) return {};
  const auto& table = tables().newCharGiftData;
  const auto* row = table.GetSNewCharGiftDataByDays(Data::g_events.NewCharDays);
  if (!row) row = table.GetSNewCharGiftDataByDays(Data::g_events.OpenVipDays);
  return row ? std::optional(row->multiplier) : std::nullopt;
}
int bonusMultiplier(FirstDaysBonus bonus) {
  const int times = std::max(bonusValue(bonus).value_or(1), 1);
  const bool runTwo = Data::g_events.ServerBufId == bonus && Data::g_events.OpenVipBufId == bonus;
  return runTwo ? times * times : times;
}

LogLine experienceLine(int experience) {
  const int gained = g_player.level < Data::kHighestLevel ? experience : 0;
  return {
      {amount(texts::experienceGained, gained, Data::PROPERTY_MORE_EXPERIENCE, ExperienceBonus), colours::experience}};
}
LogLine silverLine(int silver) {
  return {{amount(texts::silverGained, silver, Data::PROPERTY_MORE_SILVER, SilverBonus), colours::silver}};
}

LogLine dropLine(const GameNet::_t_SDropItemInfo& drop) {
  if (drop.kind == Item) {
    const auto* row = tables().itemBaseDataList.GetItemBaseByID(drop.id);
    if (row) return {{gameText(texts::soMany, GameString(texts::gainedItem), row->name, +drop.count)}};
  } else if (drop.kind == Equipment) {
    const auto* row = tables().equipBaseDataList.GetEquipBaseByID(drop.id);
    if (row) return {{formatText("%s[%s]", GameString(texts::gained), row->name), equipColour(row->quality)}};
  } else if (drop.kind == Skill) {
    const auto* row = tables().skillBaseData.GetSkillBaseDataByID(drop.id);
    if (row) return {{formatText("%s[%s]", GameString(texts::gained), row->name), tipLineColor(row->quality)}};
  } else if (drop.kind == Hero) {
    const auto* row = tables().heroBaseDataList.GetHeroBaseByID(drop.id);
    if (row) return {{formatText("%s[%s]", GameString(texts::gained), row->name), heroTipLineColor(row->quality)}};
  } else if (drop.kind == HeartPractice) {
    const auto* row = tables().heartPracticeData.GetHeartPracticeDataById(drop.id);
    const std::string fate = isStoredMethod(drop) ? formatText("，%s", GameString(texts::stored)) : "";
    if (row) return {{formatText("%s[%s]X%d", GameString(texts::gained), row->name, +drop.count) + fate, colours::red}};
  }
  return {};
}

bool isStoredMethod(const GameNet::_t_SDropItemInfo& drop) { return drop.kind == HeartPractice && drop.uid == 0; }

void showLogLinesAsTips(const std::vector<LogLine>& lines) {
  if (Game::shownPageId() != Page::Adventures) return;
  for (const LogLine& line : lines) {
    if (!line.empty()) ShowSystemTips(line.front().text);
  }
}

BattleLoot takePendingDrops() {
  return {std::exchange(g_player.pendingDrops, {}), std::exchange(g_player.pendingEquipStats, {})};
}

std::vector<LogLine> collect(const BattleLoot& loot, const Chests& chests) {
  std::vector<LogLine> lines;
  auto values = loot.equips.begin();
  for (GameNet::_t_SDropItemInfo drop : loot.drops) {
    Data::CEquip::Stats stats{};
    uint32_t openGemSlots = 0;
    if (drop.kind == Equipment) HALVORN_CHECK(drop.count == 1, "Drop Equip Num != 1");  // one is added all the same
    if (drop.kind == Equipment && values != loot.equips.end()) {
      std::copy_n(values->begin(), stats.size(), stats.begin());
      openGemSlots = values->back();
      ++values;
    }
    if (drop.kind == Item) {
      uint32_t &coming = g_player.pendingDropCounts[drop.uid], &usedUp = Data::g_battle.usedPendingDrops[drop.id];
      const uint32_t isNew = std::min(coming, uint32_t{drop.count});  // none when the whole bag has been told since
      coming -= isNew;
      const uint32_t used = std::min(usedUp, isNew);
      usedUp -= used;
      if (isNew > used && !g_player.AddToPile(drop.uid, drop.id, isNew - used)) continue;
      const uint32_t told = std::min(inChestLines(drop.id, chests), uint32_t{drop.count});
      drop.count -= told;
      if (drop.count == 0) continue;
    } else if (drop.kind == Equipment) {  // the others have come already
      const auto rewardKind = static_cast<uint8_t>(drop.kind + 1);
      if (!g_player.UpdatePlayerItemInfo(drop.uid, drop.id, rewardKind, drop.count, &stats, openGemSlots)) continue;
    }
    if (LogLine line = dropLine(drop); !line.empty()) lines.push_back(std::move(line));
  }
  return lines;
}

void useUp(uint16_t item, uint32_t count) {
  const Data::CItem* pile = g_player.GetItemById(item);
  const uint32_t taken = pile ? std::min(count, pile->GetPileNum()) : 0;
  if (pile) g_player.DestoryAssignItem(pile->uid, Data::EType::Item, taken);
  if (count > taken) Data::g_battle.usedPendingDrops[item] += count - taken;
}

enum BoxContent { Closed = 0, AnItem = 1, Ingots = 5, Silver = 6, Experience = 11 };

const SItemBaseData* useKey(const GameNet::_t_SOpenBoxInfo& found) {
  if (found.kind == Closed) return nullptr;
  const auto* key = keyOf(tables().itemBaseDataList.GetItemBaseByID(found.boxId));
  if (key) useUp(static_cast<uint16_t>(key->id), 1);
  return key;
}

uint32_t inChestLines(uint16_t item, const Chests& chests) {
  uint32_t count = 0;
  for (const GameNet::_t_SOpenBoxInfo& chest : chests) {
    const bool tells = chest.kind == Closed ? chest.boxId == item : chest.kind == AnItem && chest.id == item;
    if (tells) count += chest.count;
  }
  return count;
}

LogLine boxLine(const GameNet::_t_SOpenBoxInfo& found, int opened) {
  const auto& items = tables().itemBaseDataList;
  const auto* box = items.GetItemBaseByID(found.boxId);
  const auto* key = keyOf(box);
  if (!key) return {};
  const engine::Color colour = boxColour(box->quality);
  const auto word = [](uint32_t id) { return formatText(" %s ", GameString(id)); };
  const std::string caption = formatText("%s：", GameString(texts::box));
  if (found.kind == Closed) {
    return {{caption},
            {formatText("%s*%d", box->name, +found.count), colour},
            {word(texts::needs)},
            {key->name, colour},
            {word(texts::toOpen)}};
  }
  const auto* content = found.kind == AnItem ? items.GetItemBaseByID(found.id) : nullptr;
  const char* name = content                    ? content->name
                     : found.kind == Silver     ? GameString(texts::silver)
                     : found.kind == Ingots     ? GameString(texts::ingots)
                     : found.kind == Experience ? GameString(texts::experience)
                                                : "";
  return {{caption},
          {opened > 1 ? formatText("%s*%d", box->name, opened) : box->name, colour},
          {word(texts::with)},
          {key->name, colour},
          {word(texts::gained)},
          {formatText(" %s*%d", name, +found.count), colours::green}};
}

}  // namespace Halvorn
