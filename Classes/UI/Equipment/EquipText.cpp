#include "Classes/UI/Equipment/EquipText.h"

#include <algorithm>
#include <array>

#include "Classes/Base/Tips.h"
#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"

namespace Halvorn {
namespace {

constexpr const char* kIcon = "texture/picture/attribute_tubiao_%s.png";

struct Stat {
  uint32_t text;
  const char* icon;
};
constexpr std::array<Stat, 4> kStats = {{{605, "waigong"}, {606, "shenfa"}, {607, "neigong"}, {608, "qixue"}}};

struct MainAttribute {
  uint8_t property;
  uint32_t text;
  const char* icon = nullptr;
  bool isRange = false;  // the text takes both values
};
constexpr MainAttribute kMainAttributes[] = {{4, 612},
                                             {5, 613, nullptr, true},
                                             {7, 614, "shengmingzhi"},
                                             {8, 615, "zhenqi"},
                                             {9, 611, "shanghai", true},
                                             {11, 616, "hujia"},
                                             {12, 617, "wukang"},
                                             {13, 618, "fakang"},
                                             {14, 619, "baoji"},
                                             {15, 630},
                                             {16, 631, "shanbi"},
                                             {17, 632}};

const MainAttribute* mainAttributeOf(const Data::CEquip& piece) {
  const SEquipBaseData* row = piece.GetBase();
  const auto shown =
      row ? std::ranges::find(kMainAttributes, row->baseProperties[0].kind, &MainAttribute::property) : nullptr;
  return shown == std::end(kMainAttributes) ? nullptr : shown;
}

std::string statText(const Data::CEquip& piece, size_t stat) {
  return formatText("%s%d", GameString(kStats[stat].text), piece.stats[stat]);
}

// Without a picture the words take its place.
void show(engine::Sprite& picture, engine::Label& label, const std::string& text, const char* icon) {
  constexpr float kHalf = 10, kGap = 4;
  picture.setVisible(icon && !text.empty());
  if (icon) picture.setPicture(formatText(kIcon, icon));
  label.setText(text);
  label.setX(picture.x() + (icon ? kHalf + kGap : -kHalf));
}

constexpr BestAttribute kBestAttributes[] = {{0, 636},  {1, 637},     {2, 638},      {3, 639},   {7, 639},  {8, 638},
                                             {11, 644}, {12, 645},    {13, 646},     {14, 727},  {15, 648}, {16, 649},
                                             {17, 650}, {24, 728, 5}, {26, 730, 32}, {38, 1156}, {39, 646}};

// A sword takes most.
constexpr std::array<int64_t, 11> kCostByKind = {0, 4, 2, 1, 1, 1, 2, 2, 1, 2, 2};

}  // namespace

std::string mainAttribute(const Data::CEquip& piece) {
  const MainAttribute* shown = mainAttributeOf(piece);
  if (!shown) return "";
  const int first = static_cast<int>(piece.properties[0].value), second = static_cast<int>(piece.properties[1].value);
  if (shown->isRange) return gameText(shown->text, first, second);
  return formatText("%s%d", GameString(shown->text), first);
}

std::vector<std::string> statTexts(const Data::CEquip& piece) {
  std::vector<std::string> texts;
  for (size_t i = 0; i < kStats.size(); ++i) {
    if (piece.stats[i] > 0) texts.push_back(statText(piece, i));
  }
  return texts;
}

void showAttributes(const Parts<engine::Sprite, 5>& icons, const Parts<engine::Label, 5>& texts,
                    const Data::CEquip& piece) {
  const MainAttribute* main = mainAttributeOf(piece);
  show(*icons[0], *texts[0], mainAttribute(piece), main ? main->icon : nullptr);
  size_t place = 1;  // stats that it lacks leave no gap
  for (size_t i = 0; i < kStats.size(); ++i) {
    if (piece.stats[i] <= 0) continue;
    show(*icons[place], *texts[place], statText(piece, i), kStats[i].icon);
    ++place;
  }
  for (; place < texts.size(); ++place) {
    show(*icons[place], *texts[place], "", nullptr);
  }
}

const SItemBaseData* gemIn(const Data::CEquip& piece, size_t hole) {
  const uint16_t id = hole < std::min<size_t>(piece.openGemSlots, piece.gems.size()) ? piece.gems[hole] : 0;
  return id && id != UINT16_MAX ? tables().itemBaseDataList.GetItemBaseByID(id) : nullptr;
}

std::string raceLimit(const Data::CEquip& piece) {
  constexpr uint32_t kRaces = 621, kAnyRace = 624;
  const uint16_t race = piece.GetRaceLimit();
  return GameString(race >= 1 && race <= 3 ? kRaces + race - 1 : kAnyRace);
}

BestAttribute bestAttribute(int32_t property) {
  const auto known = std::ranges::find(kBestAttributes, property, &BestAttribute::property);
  return known == std::end(kBestAttributes) ? BestAttribute{property, 0} : *known;
}

const SEquipBestQhBaseData* bestEnhancementRow(const Data::CEquip& piece) {
  constexpr int kGrades = 4;  // the table has a fifth that nobody can get
  if (piece.bestEnhanceGrade < 1 || piece.bestEnhanceGrade > kGrades) return nullptr;
  const auto* rows = tables().equipBestQhBaseData.GetEquipBestQhBase(piece.GetEquipType());
  const auto row = rows ? rows->find(piece.bestEnhanceType) : CEquipBestQhBaseData::RowsByProperty::const_iterator();
  return rows && row != rows->end() ? row->second : nullptr;
}

std::string bestEnhancement(const Data::CEquip& piece) {
  constexpr uint32_t kNone = 1245, kHas = 1244;
  const auto* row = bestEnhancementRow(piece);
  if (!row) return GameString(kNone);
  return gameText(kHas, GameString(bestAttribute(row->property).text), row->options[piece.bestEnhanceGrade - 1u].value);
}

int64_t enhanceCost(const Data::CEquip& piece) {
  const int64_t level = piece.enhanceLevel, limit = piece.GetLevelLimit();
  const uint8_t kind = piece.GetEquipType();
  const int64_t factor = kind < kCostByKind.size() ? kCostByKind[kind] : 0;
  const int64_t steps = limit == 0 ? (level / 5 + 1) * 2000 * level : ((level / 5 + 1) * level + 1) * 400 * limit;
  return (steps + 6000) * factor * piece.GetItemQuality() / 5 / 10;
}

uint32_t enhanceStones(const Data::CEquip& piece) { return static_cast<uint32_t>(enhanceCost(piece) / 2000 * 10 + 1); }

std::string divineText(uint16_t artifact) {
  const auto* stage = artifact ? tables().artifactBasedata.GetSArtifactBasedataByID(artifact) : nullptr;
  return stage ? stage->text : "";
}

namespace {

// What a piece with two divine attributes has taken up to a stage.
int32_t experienceOfTwo(int32_t stage) {
  return stage <= 0 ? 0 : stage <= 2 ? stage : (stage - 1) * (3 * stage - 6) / 2 + 2;
}
constexpr int32_t kSecondAttribute = 9;

int32_t experienceAt(const _SArtifactBasedata& stage, bool two) {
  return two ? experienceOfTwo(stage.level) : stage.totalExperience;
}

const _SArtifactBasedata* stageOf(int32_t artifact) {
  return artifact > 0 ? tables().artifactBasedata.GetSArtifactBasedataByID(artifact) : nullptr;
}

std::string effectOf(const _SArtifactBasedata& stage) {
  constexpr uint32_t kSpecial = 36, kSpecialText = 1144, kTexts = 726, kFurtherTexts = 1108;
  const auto kind = static_cast<uint32_t>(stage.property);
  const uint32_t text = kind == kSpecial ? kSpecialText : (kind < 35 ? kTexts : kFurtherTexts) + kind;
  return gameText(text, static_cast<float>(stage.value) / 100);
}

}  // namespace

std::string divineEffect(const std::array<uint16_t, 2>& attributes) {
  constexpr uint32_t kEffect = 625;
  const auto *first = stageOf(attributes[0]), *second = stageOf(attributes[1]);
  if (!first) return "";
  const std::string effect = second ? formatText("%s，%s", effectOf(*first), effectOf(*second)) : effectOf(*first);
  return gameText(kEffect, effect, std::max({1, first->requiredLevel, second ? second->requiredLevel : 0}));
}

int32_t divineStep(const Data::CEquip& piece) {
  const auto* stage = stageOf(piece.divine[0]);
  if (!stage || stage->next <= 0) return 0;
  return piece.divine[1] ? std::max(1, 3 * (stage->level - 1)) : stage->experience;
}

int32_t divineExperience(const Data::CEquip& piece) {
  const auto* stage = stageOf(piece.divine[0]);
  const bool two = piece.divine[1] != 0;
  return stage ? experienceAt(*stage, two) + piece.divineExperience + (two ? kSecondAttribute : 0) : 0;
}

int32_t divineExperienceLeft(const Data::CEquip& piece) {
  constexpr int kMostStages = 100;  // a table may lead in a circle
  const auto* stage = stageOf(piece.divine[0]);
  if (!stage) return 0;
  const auto* top = stage;
  for (int i = 0; i < kMostStages && stageOf(top->next); ++i) {
    top = stageOf(top->next);
  }
  const bool two = piece.divine[1] != 0;
  return experienceAt(*top, two) - experienceAt(*stage, two) - piece.divineExperience;
}

uint32_t enhanceGrowth(const Data::CEquip& piece) { return piece.GetEnhanceGrowth(0); }

const char* suitBonusName(int32_t property) {
  constexpr std::pair<int32_t, uint32_t> kNames[] = {{19, 640}, {23, 29}, {35, 1547}};
  const auto* own = std::ranges::find(kNames, property, &std::pair<int32_t, uint32_t>::first);
  return GameString(own != std::end(kNames) ? own->second : propertyText(static_cast<size_t>(property)));
}

}  // namespace Halvorn
