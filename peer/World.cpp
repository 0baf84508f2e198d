#include "peer/World.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <iostream>
#include <utility>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Fight.h"
#include "peer/Session.h"

namespace peer {
namespace {

// Until when the world has been played in, without what `--clock` adds.
struct Clock {
  static constexpr const char* kName = "clock";
  int64_t minute = 0;  // since 1970
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Clock, minute)
};

// What has been done to that which players had from older servers: once, since players change it too.
struct Renewal {
  static constexpr const char* kName = "renewal";
  bool ofPieces = false, ofForgedPieces = false;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Renewal, ofPieces, ofForgedPieces)
};

// What came with mails, codes and gifts had no stats.
void renew(const World& world, Equipment& piece, Random& random) {
  if (piece.stats == std::array<int32_t, 4>{}) rollStats(world, piece, random);
  if (piece.best[0] == Properties::Hitting) piece.best[0] = Properties::Toughness;
}

// The tables have other values since, and later once more for what is forged.
void renewPieces(World& world) {
  Renewal& done = world.shared<Renewal>();
  const bool areOld = !std::exchange(done.ofPieces, true);
  if (std::exchange(done.ofForgedPieces, true)) return;
  for (const auto& [id, role] : world.roles.all()) {
    if (role.equipment.empty()) continue;
    Random random(id);
    for (Equipment& piece : world.roles.find(id)->equipment) {
      if (areOld) renew(world, piece, random);
      setMainValues(world, piece);
    }
  }
}

}  // namespace

int64_t systemClock() {
  const auto now = std::chrono::system_clock::now().time_since_epoch();
  return std::chrono::duration_cast<std::chrono::milliseconds>(now).count();
}

World::World(const Settings& chosen)
    : settings(chosen),
      tables(chosen.content),
      random(chosen.seed),
      roles(chosen.data / "roles"),
      accounts(chosen.data) {
  std::filesystem::create_directories(settings.data / "shared");
  nlohmann::json kept = shared_.write();
  for (auto& [name, value] : kept.items()) {
    const std::filesystem::path file = sharedFile(name);
    if (std::filesystem::exists(file)) value = readJson<nlohmann::json>(file);
    sharedFiles_.emplace(name, KeptFile(file, value));
  }
  shared_.read(kept);
  latest_ = 60'000 * shared<Clock>().minute;
  followClock();
  renewPieces(*this);
}

int64_t World::now() const { return settings.machineClock() + missing_ + ahead_; }

// Another system on the same laptop may have put the clock back by hours, for which nobody could fight. Whoever plays
// later than that has the right time again.
void World::followClock() {
  constexpr int64_t kLongestPause = 3 * 60'000;
  const int64_t clock = settings.machineClock(), passed = clock + missing_ - latest_;
  if (passed < 0 || passed > kLongestPause) missing_ = std::max<int64_t>(latest_ - clock, 0);
  latest_ = clock + missing_;
  shared<Clock>().minute = latest_ / 60'000;
  if (passed <= kLongestPause) return;
  // The machine has slept. Clients log in anew, and hear what the heroes have done since.
  for (const auto& [id, session] : std::map(activeSessions)) {
    session->leave();
    session->close();
  }
}

void World::tick() {
  followClock();
  const int64_t second = now() / 1000;
  if (std::exchange(lastSecond_, second) == second) return;
  // Copies, since players may be thrown out meanwhile.
  for (const auto& [id, session] : std::map(activeSessions)) {
    if (session->role && startNewDayIfDue(*this, *session->role)) callAreas(&Area::sendNewDay, *session);
  }
  std::swap(random, idleRandom_);
  callAreas(&Area::everySecond, *this);
  std::swap(random, idleRandom_);
  for (const auto& [id, session] : activeSessions) {
    callAreas(&Area::afterRequest, *session);
  }
  try {
    save();
    unsavedSeconds_ = 0;
  } catch (const std::exception& failure) {
    constexpr int kMost = 180;  // nobody should play a whole evening for nothing
    if (++unsavedSeconds_ > kMost) throw;
    if (unsavedSeconds_ == 1) std::cerr << "halvorn-peer: " << failure.what() << std::endl;
  }
}

const Role* World::player(uint32_t id) const {
  if (id < Roles::kFirstId) return bots_.find(*this, id);
  const auto role = roles.all().find(id);
  return role == roles.all().end() ? nullptr : &role->second;
}

std::vector<const Role*> World::players() const {
  std::vector<const Role*> all;
  for (const auto& [id, role] : roles.all()) {
    all.push_back(&role);
  }
  for (uint32_t number = 1; number <= Bots::kLast; ++number) {
    all.push_back(bots_.find(*this, number));
  }
  return all;
}

bool World::isNameTaken(const std::string& name) const {
  return std::ranges::any_of(players(), [&](const Role* player) { return player->name == name; });
}

Session* World::sessionOf(uint32_t role) const {
  const auto session = activeSessions.find(role);
  return session == activeSessions.end() ? nullptr : session->second;
}

void World::change(const nlohmann::json& patch) {
  nlohmann::json json = shared_.write();
  json.merge_patch(patch);
  shared_.read(json);
  if (const std::string lost = lostField(patch, shared_.write()); !lost.empty()) {
    throw std::runtime_error("the world has no \"" + lost + '"');
  }
}

void World::save() {
  roles.save();
  accounts.save();
  const nlohmann::json shared = shared_.write();
  for (const auto& [name, value] : shared.items()) {
    sharedFiles_.at(name).keep(value);
  }
}

uint16_t potentialOf(const World& world, const Role& role, const Hero& hero) {
  const int aLevel = world.tables["HeroBaseData"][hero.id].number(HeroColumn::MaturePerLevel);
  return static_cast<uint16_t>(std::clamp(hero.potential + aLevel * (role.levelOf(hero) - 1), 0, UINT16_MAX));
}

uint8_t spiritLimitOf(const World& world, const Hero& hero) {
  int limit = world.tables["HeroBaseData"][hero.id].number(HeroColumn::Aptitude);
  if (hero.evolutions > 0) {
    const size_t step = HeroEvolutionColumn::StepWidth * (hero.evolutions - 1u);
    limit = std::max(limit, world.tables["HeroEvolution"][hero.id].number(step + HeroEvolutionColumn::SpiritLimit));
  }
  return static_cast<uint8_t>(limit);
}

Properties totalProperties(const World& world, const Role& role, const Hero& hero) {
  const Row& row = world.tables["HeroBaseData"][hero.id];
  Properties properties = heroProperties(row, role.levelOf(hero));
  callAreas(&Area::addProperties, world, role, hero, properties);
  addGifts(properties, row);
  addBonuses(properties);
  callAreas(&Area::multiplyProperties, world, role, hero, properties);
  addShares(properties, role.levelOf(hero));
  properties[Properties::LowAttack] = std::min(properties[Properties::LowAttack], properties[Properties::HighAttack]);
  return properties;
}

int combatPower(const Properties& properties) {
  double sum = 0;
  // In this order: clients compare the number with their own, and so does the order of a fight's slots.
  for (const int counted : {0, 1, 2, 3, 5, 6, 11, 4, 14, 16}) {
    sum += properties[counted];
  }
  sum += 0.1 * properties[Properties::Life];
  sum += 0.1 * properties[Properties::Energy];
  for (const int counted : {12, 13, 17}) {
    sum += properties[counted];
  }
  return static_cast<int>(sum);
}

int combatPower(const World& world, const Role& role) {
  int sum = 0;
  for (const Hero* hero : lineupHeroes(role)) {
    sum += combatPower(totalProperties(world, role, *hero));
  }
  return sum;
}

int leadHeroCombatPower(const World& world, const Role& role) {
  const std::vector<const Hero*> heroes = lineupHeroes(role);
  return heroes.empty() ? 0 : combatPower(totalProperties(world, role, *heroes.front()));
}

int openLineupSlots(const World& world, int level) {
  constexpr size_t kLevel = 2;  // column: from which the place is open
  const Table& places = world.tables["BattlePos"];
  return static_cast<int>(std::ranges::count_if(places, [&](const Row& row) { return row.number(kLevel) <= level; }));
}

std::vector<const Hero*> lineupHeroes(const Role& role) {
  std::vector<const Hero*> heroes;
  for (const Hero& hero : role.heroes) {
    if (hero.position != Hero::kOutsideLineup) heroes.push_back(&hero);
  }
  std::ranges::sort(heroes, {}, &Hero::position);
  return heroes;
}

bool gainExperience(const World& world, Role& role, uint32_t gained) {
  const Table& levels = world.tables["PlayerBaseData"];
  const auto needed = [&] { return static_cast<uint32_t>(levels[role.level].number(PlayerColumn::Experience)); };
  const uint16_t before = role.level;
  role.experience += gained;
  while (levels.has(role.level + 1) && role.experience >= needed()) {
    role.experience -= needed();
    ++role.level;
  }
  role.experience = std::min(role.experience, needed());  // nothing comes after the last level
  return role.level > before;
}

bool startNewDayIfDue(World& world, Role& role) {
  if (role.today == world.today()) return false;
  if (role.today != 0) callAreas(&Area::onDayEnd, world, role);
  role.today = world.today();
  role.deeds.clear();
  callAreas(&Area::onDayStart, world, role);
  return true;
}

}  // namespace peer
