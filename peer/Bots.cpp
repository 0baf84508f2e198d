#include "peer/Bots.h"

#include <algorithm>

#include "peer/Columns.h"
#include "peer/World.h"
#include "peer/areas/Cultivation.h"

namespace peer {
namespace {

constexpr const char* kSignatures[]{"山高水长，后会有期。", "一剑霜寒十四州。",     "酒来！", "谁与我同去华山？",
                                    "今日不练剑，只看花。", "欠我三百两的，还钱。", "",       "江湖路远，各自珍重。"};

// No two numbers share a name: those of one family have each another given name. They go on being called as they are,
// however many names there are for newcomers.
std::string makeName(const Table& names, uint32_t number, bool isWoman) {
  enum Column : size_t { Kind, Text };
  enum { Surname = 1, Man, Woman };
  constexpr size_t kOfAKind = 40;
  const auto all = [&](int kind) {
    std::vector<std::string> fitting;
    for (const Row& row : names) {
      if (row.number(Kind) == kind && fitting.size() < kOfAKind) fitting.push_back(row.text(Text));
    }
    return fitting;
  };
  const std::vector<std::string> families = all(Surname), given = all(isWoman ? Woman : Man);
  if (families.empty() || given.empty()) return "";
  const size_t family = number % families.size();
  return families[family] + given[(number / families.size() + 7 * family) % given.size()];
}

// The best that the level allows, one piece of each kind; whoever has just begun has found few of them.
void dress(const World& world, Role& role, Random& random) {
  constexpr int kKinds = 10, kAnyRace = 4;
  for (int kind = 1; kind <= std::min(kKinds, role.level / 4); ++kind) {
    const Row* best = nullptr;
    for (const Row& row : world.tables["EquipBaseData"]) {
      const bool fits =
          row.number(EquipmentColumn::Type) == kind &&
          (row.number(EquipmentColumn::RaceLimit) == role.race || row.number(EquipmentColumn::RaceLimit) >= kAnyRace);
      if (fits && row.number(EquipmentColumn::LevelLimit) <= role.level &&
          (!best || row.number(EquipmentColumn::Quality) > best->number(EquipmentColumn::Quality))) {
        best = &row;
      }
    }
    if (!best) continue;
    Equipment& piece = addEquipment(world, role, static_cast<uint16_t>(best->number(EquipmentColumn::Id)), random);
    piece.wearer = role.heroes.front().uid;
    piece.enhancement =
        static_cast<uint16_t>(std::min<int>(role.level / 5, best->number(EquipmentColumn::MaxEnhanceLevel)));
  }
}

// Those further up on the ladder are the stronger ones, whatever luck they have had with their pieces.
void train(const World& world, Role& role) {
  constexpr uint32_t kLast = 200;
  constexpr int kTrial = 100;
  if (role.id > kLast) return;
  const auto powerWith = [&](int training) {
    role.heroes.front().attributes.fill(static_cast<uint16_t>(training));
    return combatPower(world, role);
  };
  const int untrained = powerWith(0), gain = powerWith(kTrial) - untrained;
  const int missing = 34000 - 91 * static_cast<int>(role.id) - untrained;
  powerWith(std::max(0, missing * kTrial / std::max(1, gain)));
}

}  // namespace

const Role* Bots::find(const World& world, uint32_t number) const {
  constexpr uint32_t kLadder = 300;  // from the strongest down to those whom newcomers can beat
  constexpr int kHighest = 80, kLowest = 10;
  if (number == 0 || number > kLast) return nullptr;
  const auto [known, isNew] = made_.try_emplace(number);
  Role& role = known->second;
  if (!isNew) return &role;

  Random random(number);
  role.id = number;
  role.race = static_cast<uint8_t>(random.between(1, 3));
  const bool isWoman = role.race == 3;  // as the figures are drawn
  role.sex = isWoman ? 0 : 1;
  const int below = static_cast<int>((number - 1) * (kHighest - kLowest) / kLadder);
  role.level = static_cast<uint16_t>(number <= kLadder ? kHighest - below : random.between(kLowest, kHighest));
  role.vip = static_cast<uint8_t>(random.between(0, role.level / 10));
  role.name = makeName(world.tables["PlayerName"], number, isWoman);
  role.signature = kSignatures[random.between(0, std::size(kSignatures) - 1)];
  role.chapter = role.highestChapter = 1 + role.level / 10;

  // The best have been reborn.
  constexpr int kReborn[]{50, 62, 74};
  for (const int level : kReborn) {
    role.state<Cultivation>().rebirths += role.level >= level;
  }

  addHero(world, role, role.race).position = 0;
  int16_t place = 1;
  for (const uint16_t id : partners(world)) {
    constexpr int kPlaces = 6;
    const bool isOpen = world.tables["HeroBaseData"][id].number(HeroColumn::OpenLevel) <= role.level;
    if (isOpen && place < kPlaces) addHero(world, role, id).position = place++;
  }
  dress(world, role, random);
  train(world, role);
  return &role;
}

}  // namespace peer
