#include "peer/Bots.h"

#include <algorithm>

#include "peer/Columns.h"
#include "peer/World.h"
#include "peer/areas/Cultivation.h"

namespace peer {
namespace {

// In the arena, bots 1 to 300 have the ranks 1 to 300, except those that players have taken. Their strength decreases
// from one to the next, so that new players can beat the last ones.
constexpr uint32_t kArenaBots = 300;

constexpr const char* kSignatures[]{"山高水长，后会有期。", "一剑霜寒十四州。",     "酒来！", "谁与我同去华山？",
                                    "今日不练剑，只看花。", "欠我三百两的，还钱。", "",       "江湖路远，各自珍重。"};

// Returns the name of a bot. No two bots have the same name: several of them have the same surname, but each of these
// has another given name.
std::string makeName(const Table& names, uint32_t number, bool isWoman) {
  enum Column : size_t { Kind = 0, Text = 1 };
  enum NameKind { Surname = 1, MaleName = 2, FemaleName = 3 };

  // Only the first names of each kind are used, so that the bots keep their names when the table gets more rows.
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

  // Successive bots get successive surnames. When all surnames are used, the next round begins with the first one, and
  // each surname gets its next given name. Neighbouring surnames begin with different given names, because otherwise
  // all bots of a round would have the same given name.
  constexpr size_t kGivenNamesBetweenSurnames = 7;
  const size_t surname = number % surnames.size();
  const size_t round = number / surnames.size();
  const size_t givenName = (kGivenNamesBetweenSurnames * surname + round) % givenNames.size();
  return surnames[surname] + givenNames[givenName];
}

// Returns the table row of the best piece of a kind that the role can wear, or null if there is none.
const Row* bestPiece(const Table& equipment, const Role& role, int kind) {
  constexpr int kAllClasses = 4;
  const Row* best = nullptr;
  for (const Row& row : equipment) {
    const bool isOfKind = row.number(EquipmentColumn::Type) == kind;
    const int requiredClass = row.number(EquipmentColumn::RaceLimit);
    const bool isClassRight = requiredClass == role.race || requiredClass >= kAllClasses;
    const bool isLevelReached = row.number(EquipmentColumn::LevelLimit) <= role.level;
    if (!isOfKind || !isClassRight || !isLevelReached) continue;

    const bool isBetter = !best || row.number(EquipmentColumn::Quality) > best->number(EquipmentColumn::Quality);
    if (isBetter) best = &row;
  }
  return best;
}

// Gives the lead hero the best equipment for his level: one kind for every four levels, up to all ten kinds.
void addBestEquipment(const World& world, Role& role, Random& random) {
  constexpr int kKinds = 10, kLevelsPerKind = 4, kLevelsPerEnhancement = 5;
  const int wornKinds = std::min(kKinds, role.level / kLevelsPerKind);
  for (int kind = 1; kind <= wornKinds; ++kind) {
    const Row* row = bestPiece(world.tables["EquipBaseData"], role, kind);
    if (!row) continue;

    const int highestEnhancement = row->number(EquipmentColumn::MaxEnhanceLevel);
    Equipment& piece = addEquipment(world, role, static_cast<uint16_t>(row->number(EquipmentColumn::Id)), random);
    piece.wearer = role.heroes.front().uid;

    // Unlike a player's piece, a bot's piece doesn't get better main properties with its enhancement.
    piece.enhancement = static_cast<uint16_t>(std::min(role.level / kLevelsPerEnhancement, highestEnhancement));
  }
}

// Gives the first 200 bots the combat power for their rank in the arena, by training the attributes of their lead
// heroes. Otherwise, the random stats of the equipment would make some bots stronger than those with better ranks. The
// other bots keep the power that they have from their level and their equipment.
void trainForArena(const World& world, Role& role) {
  constexpr uint32_t kTrainedBots = 200;
  constexpr int kHighestPower = 34000, kPowerPerRank = 91;
  if (role.id > kTrainedBots) return;

  const auto setTraining = [&](int points) { role.heroes.front().attributes.fill(static_cast<uint16_t>(points)); };
  const int untrainedPower = combatPower(world, role);
  const int wantedPower = kHighestPower - kPowerPerRank * static_cast<int>(role.id);
  const int missingPower = wantedPower - untrainedPower;

  // The power grows almost evenly with the training points. So the effect of 100 points shows how many are needed.
  constexpr int kSamplePoints = 100;
  setTraining(kSamplePoints);
  const int gainedPower = combatPower(world, role) - untrainedPower;
  const int neededPoints = missingPower * kSamplePoints / std::max(1, gainedPower);
  setTraining(std::max(0, neededPoints));
}

// Returns the level of a bot. From the first to the last bot of the arena, the level decreases evenly. All other bots
// have random levels.
uint16_t drawLevel(uint32_t number, Random& random) {
  constexpr int kHighest = 80, kLowest = 10;
  if (number > kArenaBots) return static_cast<uint16_t>(random.between(kLowest, kHighest));

  const uint32_t levelsBelowHighest = (number - 1) * (kHighest - kLowest) / kArenaBots;
  return static_cast<uint16_t>(kHighest - static_cast<int>(levelsBelowHighest));
}

// Returns the number of times that a bot with this level has been reborn.
int rebirthsAt(uint16_t level) {
  constexpr int kRebirthLevels[]{50, 62, 74};
  const auto isReached = [&](int rebirthLevel) { return level >= rebirthLevel; };
  return static_cast<int>(std::ranges::count_if(kRebirthLevels, isReached));
}

// Adds the lead hero, and up to five partners whom players of the bot's level can use.
void addLineup(const World& world, Role& role) {
  constexpr int kSlots = 6;
  const uint16_t leadHeroId = role.race;  // each character class has the id of its lead hero
  addHero(world, role, leadHeroId).position = 0;

  int16_t nextSlot = 1;
  for (const uint16_t partnerId : startingPartners(world)) {
    if (nextSlot == kSlots) break;
    const int openLevel = world.tables["HeroBaseData"][partnerId].number(HeroColumn::OpenLevel);
    if (role.level < openLevel) continue;
    addHero(world, role, partnerId).position = nextSlot;
    ++nextSlot;
  }
}

void makeBot(const World& world, uint32_t number, Role& role) {
  // Every draw depends on the ones before it. So another order of the steps would change all bots.
  enum CharacterClass { Swordsman = 1, SabreFighter = 2, ZitherPlayer = 3 };
  enum Sex : uint8_t { Female = 0, Male = 1 };
  Random random(number);
  role.id = number;
  role.race = static_cast<uint8_t>(random.between(Swordsman, ZitherPlayer));
  const bool isWoman = role.race == ZitherPlayer;  // as in the pictures of the classes
  role.sex = isWoman ? Female : Male;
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
