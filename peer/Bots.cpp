#include "peer/Bots.h"

#include <algorithm>

#include "peer/Columns.h"
#include "peer/World.h"
#include "peer/areas/Cultivation.h"

namespace peer {
namespace {

// Bots 1 to 300 have the best places of the arena, and their strength decreases from one to the next. New players can
// beat the last ones.
constexpr uint32_t kArenaBots = 300;

constexpr const char* kSignatures[]{"山高水长，后会有期。", "一剑霜寒十四州。",     "酒来！", "谁与我同去华山？",
                                    "今日不练剑，只看花。", "欠我三百两的，还钱。", "",       "江湖路远，各自珍重。"};

// Returns the name of a bot. No two bots have the same name: those with the same surname have different given names.
std::string makeName(const Table& names, uint32_t number, bool isWoman) {
  enum Column : size_t { Kind = 0, Text = 1 };
  enum NameKind { Surname = 1, MaleName = 2, FemaleName = 3 };

  // The names of the bots must not change when the table gets more names. So only the first ones of each kind count.
  constexpr size_t kMaxNames = 40;
  const auto namesOf = [&](NameKind kind) {
    std::vector<std::string> texts;
    for (const Row& row : names) {
      if (row.number(Kind) == kind && texts.size() < kMaxNames) texts.push_back(row.text(Text));
    }
    return texts;
  };
  const std::vector<std::string> surnames = namesOf(Surname);
  const std::vector<std::string> givenNames = namesOf(isWoman ? FemaleName : MaleName);
  if (surnames.empty() || givenNames.empty()) return "";

  const size_t surname = number % surnames.size();
  const size_t givenName = (number / surnames.size() + 7 * surname) % givenNames.size();
  return surnames[surname] + givenNames[givenName];
}

// Returns the best piece of a kind that a role can wear, or null.
const Row* bestPiece(const Table& equipment, const Role& role, int kind) {
  constexpr int kAnyRace = 4;
  const Row* best = nullptr;
  for (const Row& row : equipment) {
    const int race = row.number(EquipmentColumn::RaceLimit);
    const bool isForRole =
        (race == role.race || race >= kAnyRace) && row.number(EquipmentColumn::LevelLimit) <= role.level;
    if (row.number(EquipmentColumn::Type) != kind || !isForRole) continue;

    const bool isBetter = !best || row.number(EquipmentColumn::Quality) > best->number(EquipmentColumn::Quality);
    if (isBetter) best = &row;
  }
  return best;
}

// Gives the lead hero the best equipment for his level. At low levels, he doesn't have all kinds of it yet.
void addBestEquipment(const World& world, Role& role, Random& random) {
  constexpr int kKinds = 10, kLevelsPerKind = 4, kLevelsPerEnhancement = 5;
  for (int kind = 1; kind <= std::min(kKinds, role.level / kLevelsPerKind); ++kind) {
    const Row* row = bestPiece(world.tables["EquipBaseData"], role, kind);
    if (!row) continue;

    const int highestEnhancement = row->number(EquipmentColumn::MaxEnhanceLevel);
    Equipment& piece = addEquipment(world, role, static_cast<uint16_t>(row->number(EquipmentColumn::Id)), random);
    piece.wearer = role.heroes.front().uid;
    piece.enhancement = static_cast<uint16_t>(std::min(role.level / kLevelsPerEnhancement, highestEnhancement));
  }
}

// Trains the attributes of the lead hero until the bot has the combat power for its place in the arena. So lower
// numbers are stronger, whatever random attributes their equipment has.
void trainForArena(const World& world, Role& role) {
  constexpr uint32_t kTrainedBots = 200;
  constexpr int kHighestPower = 34000, kPowerPerPlace = 91;
  if (role.id > kTrainedBots) return;

  const auto setTraining = [&](int points) { role.heroes.front().attributes.fill(static_cast<uint16_t>(points)); };
  const int untrainedPower = combatPower(world, role);

  // Measures the effect of some training, and computes from it how much is needed.
  constexpr int kSample = 100;
  setTraining(kSample);
  const int gainOfSample = combatPower(world, role) - untrainedPower;
  const int missingPower = kHighestPower - kPowerPerPlace * static_cast<int>(role.id) - untrainedPower;
  const int neededPoints = missingPower * kSample / std::max(1, gainOfSample);
  setTraining(std::max(0, neededPoints));
}

uint16_t drawLevel(uint32_t number, Random& random) {
  constexpr int kHighest = 80, kLowest = 10;
  if (number > kArenaBots) return static_cast<uint16_t>(random.between(kLowest, kHighest));

  const uint32_t levelsBelowHighest = (number - 1) * (kHighest - kLowest) / kArenaBots;
  return static_cast<uint16_t>(kHighest - static_cast<int>(levelsBelowHighest));
}

int rebirthsAt(uint16_t level) {
  constexpr int kLevels[]{50, 62, 74};
  return static_cast<int>(std::ranges::count_if(kLevels, [&](int rebirthLevel) { return level >= rebirthLevel; }));
}

// Adds the lead hero and as many partners as the lineup of a bot has.
void addLineup(const World& world, Role& role) {
  constexpr int kSlots = 6;
  addHero(world, role, role.race).position = 0;
  int16_t slot = 1;
  for (const uint16_t id : partners(world)) {
    const bool isUnlocked = world.tables["HeroBaseData"][id].number(HeroColumn::OpenLevel) <= role.level;
    if (!isUnlocked || slot == kSlots) continue;
    addHero(world, role, id).position = slot;
    ++slot;
  }
}

void makeBot(const World& world, uint32_t number, Role& role) {
  // The order of the random numbers decides what each bot is like.
  Random random(number);
  role.id = number;
  role.race = static_cast<uint8_t>(random.between(1, 3));

  // In the pictures, the lead hero of the third character class is a woman, and the others are men.
  const bool isWoman = role.race == 3;
  role.sex = isWoman ? 0 : 1;
  role.level = drawLevel(number, random);
  role.vip = static_cast<uint8_t>(random.between(0, role.level / 10));
  role.name = makeName(world.tables["PlayerName"], number, isWoman);
  role.signature = kSignatures[random.between(0, std::size(kSignatures) - 1)];
  role.highestChapter = 1 + role.level / 10;
  role.chapter = role.highestChapter;
  role.state<Cultivation>().rebirths = rebirthsAt(role.level);

  addLineup(world, role);
  addBestEquipment(world, role, random);
  trainForArena(world, role);
}

}  // namespace

const Role* Bots::find(const World& world, uint32_t number) const {
  if (number == 0 || number > kLast) return nullptr;

  const auto [bot, isNew] = bots_.try_emplace(number);
  Role& role = bot->second;
  if (isNew) makeBot(world, number, role);
  return &role;
}

}  // namespace peer
