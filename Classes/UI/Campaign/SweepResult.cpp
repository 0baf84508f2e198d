#include "Classes/UI/Campaign/SweepResult.h"

#include <algorithm>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/TipLineColors.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/GameLogic/State/Drops.h"
#include "Classes/UI/Campaign/BattleOffLineResultLayer.h"
#include "Classes/UI/Campaign/NobleBattleLayer.h"

namespace Halvorn {
namespace {

using Data::g_player;
using Amount = CBattleOffLineResultLayer::Amount;
using Result = CBattleOffLineResultLayer::Result;

namespace texts {
// Titles and names of places.
constexpr uint32_t absence = 1817, quickBattles = 1617, sweep = 1618;
constexpr uint32_t nobleHouses = 1166, reincarnation = 1535;
constexpr uint32_t venture = 1439, heartDemons = 1437, trialStage = 1438;

// Captions of the amounts.
constexpr uint32_t duration = 1040, battles = 1818, victories = 1042, defeats = 1043;
constexpr uint32_t experience = 1044, silver = 1045, sweeps = 1048;

// Amounts with units.
constexpr uint32_t hoursMinutesSeconds = 798, times = 1047;

// The list of rewards.
constexpr uint32_t drops = 1046, noEquipment = 1619;
constexpr uint32_t pieces = 1838, soldPieces = 805;
constexpr uint32_t nameOfQuality1 = 799;  // the next texts name qualities 2 to 5
constexpr uint32_t longestAbsence = 2206, chapterTooHard = 2223;
}  // namespace texts

// --- Amounts ---

Amount fixedAmount(uint32_t captionTextId, std::string text) {
  return {.captionTextId = captionTextId, .format = [text = std::move(text)] { return text; }};
}
Amount fixedAmount(uint32_t captionTextId, int64_t value) {
  return fixedAmount(captionTextId, formatText("%d", value));
}

// Returns an amount that the server has already multiplied by a bonus of the player's first days. While the bonus
// doubles all amounts, an amount of 500 is shown as "250 x 2".
Amount amountWithBonus(uint32_t captionTextId, int64_t value, FirstDaysBonus bonus) {
  const auto format = [value, bonus] {
    const int multiplier = bonusMultiplier(bonus);
    return multiplier > 1 ? formatText("%d x %d", value / multiplier, multiplier) : formatText("%d", value);
  };
  return {.captionTextId = captionTextId, .format = format};
}

// --- Lines about rewards ---

// Adds a line for each group of equal heroes or skills, with their number. Then removes all of them from `objects`.
template <class Object>
void addObjects(Result& result, std::vector<Object*>& objects, engine::Color (*colorOf)(int quality)) {
  std::map<uint16_t, std::vector<const Object*>> objectsById;
  for (const Object* object : objects) {
    objectsById[object->GetID()].push_back(object);
  }
  for (const auto& [id, equalObjects] : objectsById) {
    const Object& object = *equalObjects.back();
    const std::string text = formatText("%s*%d", object.GetItemName(), equalObjects.size());
    result.lines.push_back({{text, colorOf(object.GetQuality())}});
  }
  objects.clear();
}

void addHeroesAndSkills(Result& result) {
  addObjects(result, Data::g_drops.DropHero, heroTipLineColor);
  addObjects(result, Data::g_drops.DropSkill, tipLineColor);
}

// Adds a line for each piece of equipment.
void addEquipment(Result& result) {
  for (const Data::CEquip* piece : Data::g_drops.DropEquip) {
    const std::string text = formatText("Lv%d %s", piece->GetLevelLimit(), piece->GetItemName());
    result.lines.push_back({{text, equipColour(piece->GetItemQuality())}});
  }
  Data::g_drops.DropEquip.clear();
}

// Returns the items that the player has received. Equal items are added up.
std::vector<Data::DroppedItem> sumOfItems() {
  std::vector<Data::DroppedItem> sums;
  for (const Data::DroppedItem& drop : Data::g_drops.DropItem) {
    const auto isSameItem = [&drop](const Data::DroppedItem& sum) { return sum.item->GetID() == drop.item->GetID(); };
    const auto sum = std::ranges::find_if(sums, isSameItem);
    if (sum == sums.end()) {
      sums.push_back(drop);
    } else {
      sum->count += drop.count;
    }
  }
  return sums;
}

// Adds a line for each kind of item. Leaves out the items that the lines about the chests mention.
void addItems(Result& result, const Chests& chests) {
  for (const auto& [item, count] : sumOfItems()) {
    const uint32_t mentionedCount = countInChestLines(item->GetID(), chests);
    if (count <= mentionedCount) continue;
    const std::string text = formatText("%s*%d", item->GetItemName(), count - mentionedCount);
    result.lines.push_back({{text, equipColour(item->GetItemQuality())}});
  }
  Data::g_drops.DropItem.clear();
}

// Adds the lines about the chests. Chests of the same kind with the same kind of content share a line, because a night
// can bring hundreds of them.
void addChests(Result& result, const Chests& chests) {
  struct Group {
    GameNet::_t_SOpenBoxInfo chest;  // `count` is the sum for all chests of the group
    int chestCount;
  };
  std::vector<Group> groups;
  for (const GameNet::_t_SOpenBoxInfo& chest : chests) {
    const auto group = std::ranges::find_if(groups, [&chest](const Group& candidate) {
      const GameNet::_t_SOpenBoxInfo& other = candidate.chest;
      return other.boxId == chest.boxId && other.kind == chest.kind && other.id == chest.id;
    });
    if (group == groups.end()) {
      groups.push_back({.chest = chest, .chestCount = 1});
    } else {
      group->chest.count += chest.count;
      ++group->chestCount;
    }
  }

  for (const auto& [chest, chestCount] : groups) {
    const LogLine line = chestLine(chest, chestCount);
    if (!line.empty()) result.lines.push_back(line);
  }
}

void addNoEquipment(Result& result) { result.lines.push_back({{GameString(texts::noEquipment)}}); }

// --- Sweeps of missions, quick battles and idle battles ---

const SChapterBaseData* findChapter(int chapter) { return tables().chapterBaseDataList.GetChapterBaseByID(chapter); }

// Returns the totals of the battles. The server doesn't send the number of victories, so it is computed from the
// player's win rate in the chapter.
std::vector<Amount> idleAmounts(const SweepAward& award) {
  const Data::CStory* statistics = g_player.GetAStory(g_player.serverIdleChapter);
  const uint32_t victories = statistics ? award.battles * statistics->info.winRate / 100 : 0;
  const uint32_t defeats = statistics ? award.battles - victories : 0;
  const uint32_t seconds = award.seconds;
  const std::string duration = gameText(texts::hoursMinutesSeconds, seconds / 3600, seconds % 3600 / 60, seconds % 60);
  return {fixedAmount(texts::duration, duration),
          fixedAmount(texts::battles, award.battles),
          fixedAmount(texts::victories, victories),
          fixedAmount(texts::defeats, defeats),
          amountWithBonus(texts::experience, award.experience, ExperienceBonus),
          amountWithBonus(texts::silver, award.silver, SilverBonus)};
}

// Adds up to two notes about the player's absence. The first one says that no more than twelve hours count. The second
// one says that the chosen chapter was too hard, so that the heroes have fought in another one.
void addNotesOnAbsence(Result& result, uint32_t seconds) {
  constexpr uint32_t kLongestAbsence = 12 * 3600;  // seconds
  if (seconds >= kLongestAbsence) result.lines.push_back({{GameString(texts::longestAbsence)}});

  const SChapterBaseData* chosenChapter = findChapter(Data::g_campaign.chapterAtLogin);
  const SChapterBaseData* foughtChapter = findChapter(g_player.serverIdleChapter);
  if (chosenChapter && chosenChapter != foughtChapter) {
    result.lines.push_back({{gameText(texts::chapterTooHard, chosenChapter->name)}});
  }
}

// Adds a line for each quality of equipment, with the number of dropped pieces and of those that the server has sold.
void addEquipmentSums(Result& result, const SweepAward& award) {
  bool hasEquipment = false;
  for (size_t tier = 0; tier < SweepAward::kTiers; ++tier) {
    const SweepAward::Tier sum = award.equipment[tier];
    if (sum.dropped < 1) continue;
    hasEquipment = true;

    const int quality = static_cast<int>(tier) + 1;
    const char* qualityName = GameString(texts::nameOfQuality1 + static_cast<uint32_t>(tier));
    LogLine line{{gameText(texts::pieces, qualityName, sum.dropped), equipColour(quality)}};
    if (sum.sold >= 1) line.push_back({gameText(texts::soldPieces, sum.sold)});
    result.lines.push_back(line);
  }
  if (!hasEquipment) addNoEquipment(result);
}

// --- Sweeps of stages ---

// Adds a line for each item or heart method from the sweep of a stage. The server sends only the id of a drop, not its
// kind. So an id that the table of heart methods contains is taken for a heart method.
void addStageDrops(Result& result) {
  for (const auto& drop : g_player.sweepDrops) {
    const int count = drop.count;
    if (const auto* heartMethod = tables().heartPracticeData.find(drop.id)) {
      result.lines.push_back({{formatText("%s*%d", heartMethod->name, count), colours::red}});
    } else if (const auto* item = tables().itemBaseDataList.GetItemBaseByID(drop.id)) {
      result.lines.push_back({{formatText("%s*%d", item->name, count), equipColour(item->quality)}});
    }
  }
  g_player.sweepDrops.clear();
}

void showStageSweep(const std::string& place, const SweepGain& gain) {
  Result result{.title = GameString(texts::sweep), .place = place};
  result.amounts = {fixedAmount(texts::sweeps, gameText(texts::times, gain.times)),
                    fixedAmount(texts::experience, gain.experience), fixedAmount(texts::silver, gain.silver)};
  addStageDrops(result);
  addEquipment(result);
  addHeroesAndSkills(result);
  openPopup<CBattleOffLineResultLayer>(result);
}

// Returns the kind of the trial, and the numbers of its chapter and stage. Both kinds number their chapters from 1.
std::string formatTrialStage(const GameNet::TrialSweep& sweep) {
  constexpr int kVentureChapters = 3;  // the chapters of the heart demons follow
  const bool isVenture = sweep.chapter <= kVentureChapters;
  const char* kindName = GameString(isVenture ? texts::venture : texts::heartDemons);
  const int chapterNumber = isVenture ? sweep.chapter : sweep.chapter - kVentureChapters;
  const int stageNumber = sweep.stage + 1;
  return formatText("%s·%s", kindName, gameText(texts::trialStage, chapterNumber, stageNumber));
}

}  // namespace

void showIdleResult(const SweepAward& award, const Chests& chests, bool isSweep) {
  // In spite of its name, isFromSweep is true if the report is about quick battles.
  const bool areQuickBattles = std::exchange(Data::g_campaign.isFromSweep, false);
  const bool isAbsence = !areQuickBattles && !isSweep;
  uint32_t titleTextId = texts::absence;
  if (isSweep) titleTextId = texts::sweep;
  if (areQuickBattles) titleTextId = texts::quickBattles;

  const SChapterBaseData* chapter = findChapter(g_player.serverIdleChapter);
  Result result{.title = GameString(titleTextId),
                .place = chapter ? chapter->name : "",
                .amounts = idleAmounts(award),
                .listCaptionTextId = texts::drops};
  if (isAbsence) addNotesOnAbsence(result, award.seconds);
  addEquipmentSums(result, award);
  addHeroesAndSkills(result);
  addItems(result, chests);
  addChests(result, chests);
  openPopup<CBattleOffLineResultLayer>(result);
}

void showBossSweep(int chapter, const SweepGain& gain, const Chests& chests, bool offersTreasureShop) {
  const SChapterBaseData* row = findChapter(chapter);
  Result result{
      .title = GameString(texts::sweep), .place = row ? row->name : "", .offersTreasureShop = offersTreasureShop};
  result.amounts = {amountWithBonus(texts::experience, gain.experience, ExperienceBonus),
                    amountWithBonus(texts::silver, gain.silver, SilverBonus)};
  if (Data::g_drops.DropEquip.empty()) addNoEquipment(result);
  addEquipment(result);
  addHeroesAndSkills(result);
  addItems(result, chests);
  addChests(result, chests);
  openPopup<CBattleOffLineResultLayer>(result);
}

void showNobleSweep(int stage, const SweepGain& gain) {
  constexpr int kFirstDifficulty = 1;
  const auto* row = tables().nobleBattleData.GetNobleBattleById(stage);
  const char* difficulty = nobleDifficultyName(row ? row->difficulty : kFirstDifficulty);
  showStageSweep(formatText("%s·%s", GameString(texts::nobleHouses), difficulty), gain);
}

void showTrialSweep(const GameNet::TrialSweep* swept, const SweepGain& gain) {
  showStageSweep(swept ? formatTrialStage(*swept) : "", gain);
}

void showReincarnationSweep(int stage, const SweepGain& gain) {
  const auto* row = tables().reincarnationGuanKaData.getReincarnationGuanKaConfigById(stage);
  const char* title = row ? row->title : "";
  showStageSweep(formatText("%s·%s", GameString(texts::reincarnation), title), gain);
}

}  // namespace Halvorn
