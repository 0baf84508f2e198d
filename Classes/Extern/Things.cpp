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
namespace {

struct Money {
  Thing::Kind kind;
  uint32_t name;
  int icon;
};
constexpr std::array kMoney = {Money{Thing::Ingots, 200, 59},  Money{Thing::Silver, 199, 58},
                               Money{Thing::Stamina, 244, 61}, Money{Thing::Energy, 245, 62},
                               Money{Thing::Honour, 672, 60},  Money{Thing::ForgePoints, 671, 57}};

std::array<std::function<void(const Thing&)>, Thing::HeartMethod + 1> g_openers;

template <class Row, class Frames>
ThingLook lookOfRow(const Row* row, const char* picture, const Frames& frames) {
  if (!row) return {};
  return {.name = row->name,
          .picture = formatText(picture, row->icon),
          .frame = row->quality > 0 ? frames[row->quality] : "",
          .quality = row->quality};
}

ThingLook lookOfEquip(const SEquipBaseData* row) {
  constexpr int kExclusive = 100;
  ThingLook look = lookOfRow(row, g_szTemplateEquipIconFile, g_QualityColorFile);
  if (!row) return look;
  look.level = row->levelLimit;
  look.stars = (row->divine[0] > 0) + (row->divine[1] > 0) + (row->star > 0);
  look.exclusive = row->exclusive >= kExclusive;
  return look;
}

ThingLook lookOfHero(const SHeroBaseData* row) {
  constexpr int kQualities[] = {0, 1, 2, 3, 4, 4, 5, 5, 6, 6};  // by his stars
  ThingLook look = lookOfRow(row, g_szTemplateHeroFile::head, g_HeroQualityFrameFile);
  look.quality = kQualities[std::clamp(look.quality, 0, 9)];
  return look;
}

}  // namespace

Thing Thing::of(const GameNet::_RewardBase& reward) {
  return {.kind = reward.kind, .id = reward.id, .count = reward.count, .uid = reward.uid};
}
Thing Thing::of(const Data::CGameObject& object) {
  Thing thing = dropped(static_cast<uint8_t>(object.GetType()), 0, 1, object.uid);
  switch (object.GetType()) {
    case Data::EType::Item: {
      const auto& item = static_cast<const Data::CItem&>(object);
      thing.id = item.GetID();
      thing.count = item.GetPileNum();
      break;
    }
    case Data::EType::Equip:
      thing.id = static_cast<const Data::CEquip&>(object).GetID();
      break;
    case Data::EType::Skill:
      thing.id = static_cast<const Data::CSkill&>(object).GetID();
      break;
    case Data::EType::Hero:
      thing.id = static_cast<const Data::CHero&>(object).GetID();
      break;
  }
  return thing;
}
Thing Thing::dropped(uint8_t kind, int32_t id, int64_t count, uint64_t uid) {
  return {.kind = kind + 1, .id = id, .count = count, .uid = uid};
}

Data::CGameObject* Thing::owned() const {
  if (uid == 0 || kind < Item || kind > Hero) return nullptr;
  return Data::g_player.Get(uid, static_cast<Data::EType>(kind - 1));
}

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
      break;
  }
  const auto money = std::ranges::find(kMoney, thing.kind, &Money::kind);
  if (money == kMoney.end()) return {};
  return {.name = GameString(money->name),
          .picture = formatText(g_szTemplateItemIconFile, money->icon),
          .frame = g_ItemQualityFrameFile[1],
          .quality = 1};
}

engine::Color nameColor(const ThingLook& look) {
  // Dark enough for the paper that most lists are on.
  constexpr engine::Color kByQuality[] = {onPaper::ink,   onPaper::ink, onPaper::good, {22, 82, 170},
                                          {126, 38, 150}, {190, 92, 0}, {186, 26, 18}};
  return kByQuality[std::clamp(look.quality, 0, static_cast<int>(std::size(kByQuality)) - 1)];
}

namespace {

engine::Ref<CThingCell> makeCell() { return engine::cast<CThingCell>(engine::readLayout("layout/ThingCell.layout")); }

void putInto(const engine::Ref<engine::Node>& holder, const engine::Ref<engine::Node>& cell) {
  constexpr int kTag = 123;
  if (!holder) return;
  holder->removeChildByTag(kTag);
  if (!cell) return;
  cell->setPosition((holder->size().width - cell->size().width) / 2, (holder->size().height - cell->size().height) / 2);
  holder->addChild(cell, 0, kTag);
}

}  // namespace

engine::Ref<engine::Node> thingCell(const Thing& thing) {
  const auto cell = makeCell();
  if (cell) cell->Initialize(thing);
  return cell;
}

void showThing(const engine::Ref<engine::Node>& holder, const Thing& thing, std::function<void()> tapped) {
  const auto cell = thing.kind == Thing::None ? nullptr : makeCell();
  if (cell) cell->Initialize(thing, std::move(tapped));
  putInto(holder, cell);
}

void showPiece(const engine::Ref<engine::Node>& holder, const Data::CEquip& piece, std::function<void()> tapped) {
  const auto cell = makeCell();
  if (!cell) return;
  cell->Initialize(Thing::of(piece), std::move(tapped), &piece);
  putInto(holder, cell);
}

std::string rewardName(const Thing& thing) {
  const std::string name = lookOf(thing).name;
  return name.empty() ? "" : name + "*" + std::to_string(thing.count);
}

std::string namesOf(const std::vector<Thing>& things) {
  std::vector<Thing> different;
  for (const Thing& thing : things) {
    const auto known = std::ranges::find_if(
        different, [&](const Thing& other) { return other.kind == thing.kind && other.id == thing.id; });
    if (known == different.end()) {
      different.push_back(thing);
    } else {
      known->count += thing.count;
    }
  }
  std::string names;
  for (const Thing& thing : different) {
    names += (names.empty() ? "" : "、") + (thing.count > 1 ? rewardName(thing) : lookOf(thing).name);
  }
  return names;
}

void showReward(const engine::Ref<engine::Node>& holder, const Thing& thing, std::function<void()> tapped) {
  constexpr int kTag = 124;
  constexpr float kBelow = -51, kWidth = 90;
  showThing(holder, thing, std::move(tapped));
  if (!holder) return;
  holder->removeChildByTag(kTag);
  const ThingLook look = lookOf(thing);
  if (look.name.empty()) return;
  const auto name = engine::Label::create(look.name, "Song Bold", 15);
  name->setAnchor(0.5f, 0.5f);
  name->setPosition(holder->size().width / 2, holder->size().height / 2 + kBelow);
  name->setColor(nameColor(look));
  fitWidth(name, kWidth);
  holder->addChild(name, 0, kTag);
}

void openThing(const Thing& thing) {
  if (thing.kind <= Thing::None || thing.kind > Thing::HeartMethod) return;
  if (const auto& open = g_openers[static_cast<size_t>(thing.kind)]) open(thing);
}
void onOpenThing(Thing::Kind kind, std::function<void(const Thing&)> open) {
  g_openers[static_cast<size_t>(kind)] = std::move(open);
}

}  // namespace Halvorn
