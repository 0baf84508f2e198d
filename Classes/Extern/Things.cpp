/*
 * Converts rewards, the player's objects and server records into one common value, and shows that
 * value as text, as an icon or as a popup. lookOf chooses the configuration table by kind and
 * gives the name, pictures and quality, on which the names and icons are built. The functions for
 * icons create a CThingCell from its layout and put it into a node of a screen, where a fixed tag
 * lets the next call find and replace it. A tap without a function of its own leads to
 * openThingInfo, which does nothing until onOpenThingInfo has set a function for that kind.
 */
#include "Classes/Extern/Things.h"

#include <algorithm>
#include <array>

#include "Classes/Base/GameLayer.h"
#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Tools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/PaperColours.h"
#include "Classes/Extern/ThingCell.h"
#include "Classes/GameLogic/Hero.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {

// --- Conversions ---

Thing Thing::of(const GameNet::_RewardBase& reward) {
  return {.kind = reward.kind, .id = reward.id, .count = reward.count, .uid = reward.uid};
}

// Reads the id through the class that belongs to the object's type, and copies the uid, with which
// findOwned can look up the same object later. Only items form piles, so a piece of equipment, a
// skill or a hero counts as 1. A type without a case gives a thing of kind None.
Thing Thing::of(const Data::CGameObject& object) {
  const auto makeThing = [&object](Kind kind, int32_t id, int64_t count) {
    return Thing{.kind = kind, .id = id, .count = count, .uid = object.uid};
  };
  switch (object.GetType()) {
    case Data::EType::Item: {
      const auto& item = static_cast<const Data::CItem&>(object);
      return makeThing(Item, item.GetID(), item.GetPileNum());
    }
    case Data::EType::Equip:
      return makeThing(Equip, static_cast<const Data::CEquip&>(object).GetID(), 1);
    case Data::EType::Skill:
      return makeThing(Skill, static_cast<const Data::CSkill&>(object).GetID(), 1);
    case Data::EType::Hero:
      return makeThing(Hero, static_cast<const Data::CHero&>(object).GetID(), 1);
  }
  return {};
}

Thing Thing::fromRecord(uint8_t recordKind, int32_t id, int64_t count, uint64_t uid) {
  const int32_t kind = recordKind + Item;  // 0 in a record is an item
  return {.kind = kind, .id = id, .count = count, .uid = uid};
}

// Looks the object up again at each call, because a Thing holds only the uid and no pointer. The
// kind must be checked before the conversion, since EType has values only for kinds of objects.
Data::CGameObject* Thing::findOwned() const {
  if (uid == 0 || !ThingKind::isObject(kind)) return nullptr;
  const auto type = static_cast<Data::EType>(kind - Item);  // both enumerations have the same order
  return Data::g_player.Get(uid, type);
}

// --- Appearance ---

namespace {

// Fills the fields that the tables have in common. Without a row, the look keeps its defaults, and
// callers recognise an unknown thing by the empty name. Quality 0 gives no frame; a higher quality
// is the index into `frames`.
template <class Row, class Frames>
ThingLook lookOfRow(const Row* row, const char* pictureFormat, const Frames& frames) {
  if (!row) return {};
  return {.name = row->name,
          .picture = formatText(pictureFormat, row->icon),
          .frame = row->quality > 0 ? frames[row->quality] : "",
          .quality = row->quality};
}

// Adds the fields for equipment to the common ones. Each of the three values counts only as
// present or not: a row with the divine values 3 and 0 and the star value 2 gives two stars.
ThingLook lookOfEquip(const SEquipBaseData* row) {
  constexpr int kFirstExclusive = 100;  // each value from 100 on stands for one hero
  if (!row) return {};

  ThingLook look = lookOfRow(row, g_szTemplateEquipIconFile, g_QualityColorFile);
  look.level = row->levelLimit;
  if (row->divine[0] > 0) ++look.stars;
  if (row->divine[1] > 0) ++look.stars;
  if (row->star > 0) ++look.stars;
  look.isExclusive = row->exclusive >= kFirstExclusive;
  return look;
}

ThingLook lookOfHero(const SHeroBaseData* row) {
  constexpr int kThingQualities[] = {0, 1, 2, 3, 4, 4, 5, 5, 6, 6};  // thing quality for each hero quality
  // This chooses the frame by the hero's own quality, so it must come before the quality is
  // converted to the scale of things. A hero of quality 7 gets frame 7, but the thing quality 5.
  ThingLook look = lookOfRow(row, g_szTemplateHeroFile::head, g_HeroQualityFrameFile);
  look.quality = kThingQualities[std::clamp(look.quality, 0, 9)];
  return look;
}

namespace texts {
constexpr uint32_t silver = 199, ingots = 200, stamina = 244, energy = 245, forgePoints = 671, honour = 672;
}

struct Currency {
  Thing::Kind kind;
  uint32_t name;  // text id
  int icon;       // number of the item picture
};
constexpr std::array kCurrencies = {
    Currency{Thing::Ingots, texts::ingots, 59},   Currency{Thing::Silver, texts::silver, 58},
    Currency{Thing::Stamina, texts::stamina, 61}, Currency{Thing::Energy, texts::energy, 62},
    Currency{Thing::Honour, texts::honour, 60},   Currency{Thing::ForgePoints, texts::forgePoints, 57}};

ThingLook lookOfCurrency(int32_t kind) {
  constexpr int kQuality = 1;
  const auto currency = std::ranges::find(kCurrencies, kind, &Currency::kind);
  if (currency == kCurrencies.end()) return {};
  return {.name = GameString(currency->name),
          .picture = formatText(g_szTemplateItemIconFile, currency->icon),
          .frame = g_ItemQualityFrameFile[kQuality],
          .quality = kQuality};
}

}  // namespace

ThingLook lookOf(const Thing& thing) {
  switch (thing.kind) {
    case Thing::None:
      return {};
    case Thing::Item:
      return lookOfRow(tables().itemBaseDataList.GetItemBaseByID(thing.id), g_szTemplateItemIconFile,
                       g_ItemQualityFrameFile);
    case Thing::Equip:
      return lookOfEquip(tables().equipBaseDataList.GetEquipBaseByID(thing.id));
    case Thing::Skill:
      return lookOfRow(tables().skillBaseData.GetSkillBaseDataByID(thing.id), g_szTemplateSkillIconFile,
                       g_SkillQualityColor);
    case Thing::Hero:
      return lookOfHero(tables().heroBaseDataList.GetHeroBaseByID(thing.id));
    case Thing::HeartMethod:
      return lookOfRow(tables().heartPracticeData.GetHeartPracticeDataById(static_cast<uint32_t>(thing.id)),
                       g_szTemplateItemIconFile, g_ItemQualityFrameFile);
    default:
      // Currencies come here, and so do unknown numbers, which aren't in kCurrencies and therefore
      // give the default look.
      return lookOfCurrency(thing.kind);
  }
}

engine::Color nameColor(const ThingLook& look) {
  constexpr engine::Color kByQuality[] = {onPaper::ink,   onPaper::ink, onPaper::good, {22, 82, 170},
                                          {126, 38, 150}, {190, 92, 0}, {186, 26, 18}};
  constexpr int kHighest = static_cast<int>(std::size(kByQuality)) - 1;
  // The limits keep the index inside the table: -1 gets the colour of quality 0, and 9 gets that
  // of quality 6.
  return kByQuality[std::clamp(look.quality, 0, kHighest)];
}

// --- Icons ---

namespace {

// Creates an icon that shows no thing yet. Returns null if its layout can't be read.
engine::Ref<CThingCell> createIcon() { return engine::cast<CThingCell>(engine::readLayout("layout/ThingCell.layout")); }

// Puts an icon into the centre of a node, in place of the previous icon. For null, the node stays empty.
void replaceIcon(const engine::Ref<engine::Node>& holder, const engine::Ref<engine::Node>& icon) {
  constexpr int kTag = 123;
  if (!holder) return;
  // The previous icon is removed before the check for a new one, so that a null icon clears the
  // node.
  holder->removeChildByTag(kTag);
  if (!icon) return;

  // In a node 100 points wide, an icon of 77 points gets a margin of 11.5. If the node is narrower
  // than the icon, the margin is negative, and the icon extends equally beyond both sides.
  const float leftMargin = (holder->size().width - icon->size().width) / 2;
  const float lowerMargin = (holder->size().height - icon->size().height) / 2;
  icon->setPosition(leftMargin, lowerMargin);
  holder->addChild(icon, 0, kTag);
}

}  // namespace

engine::Ref<engine::Node> thingCell(const Thing& thing) {
  const auto icon = createIcon();
  // No function is passed, so a tap on this icon calls openThingInfo.
  if (icon) icon->Initialize(thing);
  return icon;
}

void showThing(const engine::Ref<engine::Node>& holder, const Thing& thing, std::function<void()> onTapped) {
  // For None, no icon is created, and replaceIcon gets null and only removes the previous one.
  const auto icon = thing.kind == Thing::None ? nullptr : createIcon();
  if (icon) icon->Initialize(thing, std::move(onTapped));
  replaceIcon(holder, icon);
}

void showPiece(const engine::Ref<engine::Node>& holder, const Data::CEquip& piece, std::function<void()> onTapped) {
  const auto icon = createIcon();
  if (!icon) return;
  // The piece itself is passed along because findOwned searches only the player's own objects. The
  // icon reads it during this call and stores just the Thing, not the pointer.
  icon->Initialize(Thing::of(piece), std::move(onTapped), &piece);
  replaceIcon(holder, icon);
}

// --- Rewards ---

void showReward(const engine::Ref<engine::Node>& holder, const Thing& thing, std::function<void()> onTapped) {
  constexpr int kNameTag = 124;
  constexpr float kDistanceBelowCentre = 51;
  constexpr float kMaxNameWidth = 90;

  showThing(holder, thing, std::move(onTapped));
  if (!holder) return;
  // The name has a tag of its own, because replaceIcon removes only the icon. It is removed before
  // the look is checked, so that no old name remains below an empty node or an unknown thing.
  holder->removeChildByTag(kNameTag);

  const ThingLook look = lookOf(thing);
  if (look.name.empty()) return;
  const auto name = engine::Label::create(look.name, "Song Bold", 15);
  name->setAnchor(0.5f, 0.5f);
  // The distance is measured from the centre, where the icon is, and not from the node's edge. In
  // a node 100 points high, the name is centred at -1, just below the lower edge.
  name->setPosition(holder->size().width / 2, holder->size().height / 2 - kDistanceBelowCentre);
  name->setColor(nameColor(look));
  shrinkToWidth(name, kMaxNameWidth);
  holder->addChild(name, 0, kNameTag);
}

std::string nameAndCount(const Thing& thing) {
  const std::string name = lookOf(thing).name;
  return name.empty() ? "" : name + "*" + std::to_string(thing.count);
}

namespace {

// Combines equal things into one, with the sum of their counts. Keeps the order of the things.
std::vector<Thing> withoutDuplicates(const std::vector<Thing>& things) {
  std::vector<Thing> result;
  for (const Thing& thing : things) {
    // The uid isn't compared, so two pieces of equipment with the same id become one entry with
    // count 2, which keeps the uid of the first.
    const auto equalThing = std::ranges::find_if(
        result, [&](const Thing& other) { return other.kind == thing.kind && other.id == thing.id; });
    if (equalThing == result.end()) {
      result.push_back(thing);
    } else {
      equalThing->count += thing.count;
    }
  }
  return result;
}

}  // namespace

std::string namesOf(const std::vector<Thing>& things) {
  std::string names;
  // Counts are added up before the text is built. For A with count 2, B with count 1 and A with
  // count 3, the result is "A*5、B".
  for (const Thing& thing : withoutDuplicates(things)) {
    if (!names.empty()) names += "、";
    names += thing.count > 1 ? nameAndCount(thing) : lookOf(thing).name;
  }
  return names;
}

// --- Information ---

namespace {

constexpr int32_t kLastKind = Thing::HeartMethod;

// Functions that open the information about a thing, by kind.
std::array<std::function<void(const Thing&)>, kLastKind + 1> g_informationOpeners;

}  // namespace

void openThingInfo(const Thing& thing) {
  // The kind can be any number, so it must be checked before it becomes an index. Kinds above
  // kLastKind have no entry and open nothing.
  if (thing.kind <= Thing::None || thing.kind > kLastKind) return;
  const auto& open = g_informationOpeners[static_cast<size_t>(thing.kind)];
  if (open) open(thing);
}

void onOpenThingInfo(Thing::Kind kind, std::function<void(const Thing&)> open) {
  // The kind is used as an index directly, so it must not be greater than kLastKind. A second call
  // for the same kind replaces the earlier function.
  g_informationOpeners[static_cast<size_t>(kind)] = std::move(open);
}

}  // namespace Halvorn
