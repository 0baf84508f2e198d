#include "peer/World.h"

#include <chrono>
#include <iostream>
#include <stdexcept>
#include <utility>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/SavedEquipment.h"
#include "peer/Session.h"

namespace peer {
namespace {

constexpr int64_t kSecond = 1000;  // milliseconds
constexpr int64_t kMinute = 60 * kSecond;
constexpr int64_t kDay = 24 * 60 * kMinute;

// The saved time. When the servers are started again, the world's time continues from there, even if the machine's
// clock was put back in the meantime.
struct Clock {
  static constexpr const char* kName = "clock";
  // Minutes since 1970, without Settings::clockOffset. With seconds, the file would have to be written every second.
  int64_t minute = 0;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Clock, minute)
};

}  // namespace

int64_t systemClock() {
  const auto now = std::chrono::system_clock::now().time_since_epoch();
  return std::chrono::duration_cast<std::chrono::milliseconds>(now).count();
}

int World::Settings::numberOption(const std::string& option, int defaultValue) const {
  const auto found = areaOptions.find(option);
  return found == areaOptions.end() ? defaultValue : std::atoi(found->second.c_str());
}

World::World(const Settings& chosen)
    : settings(chosen),
      tables(chosen.content),
      random(chosen.seed),
      roles(chosen.data / "roles"),
      accounts(chosen.data) {
  loadSharedObjects();

  // The world's time continues from the saved time. followMachineClock() adds the time in which the servers didn't run.
  lastCorrectedTime_ = kMinute * shared<Clock>().minute;
  followMachineClock();

  updateSavedEquipment(*this);
}

// --- Time ---

int64_t World::now() const { return settings.machineClock() + clockCorrection_ + clockOffset_; }

int64_t World::today() const { return localNow() / kDay; }

uint32_t World::secondsUntil(int64_t moment) const {
  const int64_t milliseconds = std::max<int64_t>(moment - now(), 0);
  const int64_t roundedUpSeconds = (milliseconds + kSecond - 1) / kSecond;
  return static_cast<uint32_t>(roundedUpSeconds);
}

void World::tick() {
  followMachineClock();
  const int64_t second = now() / kSecond;
  if (second == lastSecond_) return;
  lastSecond_ = second;

  startNewDays();

  // Area::everySecond has random numbers of its own, so that these calls don't change the results of later requests.
  std::swap(random, everySecondRandom_);
  callAreas(&Area::everySecond, *this);
  std::swap(random, everySecondRandom_);

  for (const auto& [id, session] : activeSessions) {
    callAreas(&Area::sendProgress, *session);
  }
  trySaving();
}

// Updates `clockCorrection_`, so that the world's time never goes back, even if the machine's clock does. For example,
// another operating system on the same laptop can put the clock back by hours. Without the correction, the last battles
// would then be in the future, and nobody could fight for hours.
//
// The correction stays the same until the next *interruption*: a time in which the machine sleeps or the servers don't
// run. After an interruption, the world uses the machine's time again, unless this is earlier than the world's last
// time.
//
// An interruption also disconnects all players. Their clients log in again, and the login shows what the heroes have
// done in the meantime.
void World::followMachineClock() {
  constexpr int64_t kShortestInterruption = 3 * kMinute;
  const int64_t machineTime = settings.machineClock();
  const int64_t timeSinceLastTick = machineTime + clockCorrection_ - lastCorrectedTime_;
  const bool wasPutBack = timeSinceLastTick < 0;
  const bool wasInterrupted = timeSinceLastTick > kShortestInterruption;

  if (wasPutBack || wasInterrupted) {
    const bool isMachineBehind = machineTime < lastCorrectedTime_;
    clockCorrection_ = isMachineBehind ? lastCorrectedTime_ - machineTime : 0;
  }
  lastCorrectedTime_ = machineTime + clockCorrection_;
  shared<Clock>().minute = lastCorrectedTime_ / kMinute;
  if (wasInterrupted) disconnectPlayers();
}

void World::disconnectPlayers() {
  const std::map<uint32_t, Session*> sessions = activeSessions;  // a copy, because leave() changes the original
  for (const auto& [id, session] : sessions) {
    session->leave();
    session->close();
  }
}

// Starts a new day for the players who are in the game. For all others, this happens when they log in.
void World::startNewDays() {
  const std::map<uint32_t, Session*> sessions = activeSessions;  // a copy, because a logout changes the original
  for (const auto& [id, session] : sessions) {
    const bool isNewDay = session->role && startNewDayIfDue(*this, *session->role);
    if (isNewDay) callAreas(&Area::sendNewDay, *session);
  }
}

// --- State that all roles share ---

void World::loadSharedObjects() {
  const std::filesystem::path folder = settings.data / "shared";
  std::filesystem::create_directories(folder);

  // Objects that have no file yet keep their initial values.
  nlohmann::json values = shared_.toJson();
  for (auto& [name, value] : values.items()) {
    const std::filesystem::path file = folder / (name + ".json");
    if (std::filesystem::exists(file)) value = readJson<nlohmann::json>(file);
    sharedFiles_.emplace(name, JsonFile(file, value));
  }
  shared_.update(values);
}

void World::change(const nlohmann::json& patch) {
  nlohmann::json values = shared_.toJson();
  values.merge_patch(patch);
  shared_.update(values);

  const std::string unknownField = findUnknownField(patch, shared_.toJson());
  if (!unknownField.empty()) throw std::runtime_error("the world has no \"" + unknownField + '"');
}

void World::save() {
  roles.save();
  accounts.save();
  const nlohmann::json values = shared_.toJson();
  for (const auto& [name, value] : values.items()) {
    sharedFiles_.at(name).writeIfChanged(value);
  }
}

// Saves all changes. A failure is only logged, because the disk may be full for a while. But if saving fails for
// minutes, this function throws, because nobody should play for a whole evening and then lose everything.
void World::trySaving() {
  constexpr int kMostUnsavedSeconds = 180;
  try {
    save();
    unsavedSeconds_ = 0;
  } catch (const std::exception& failure) {
    ++unsavedSeconds_;
    if (unsavedSeconds_ > kMostUnsavedSeconds) throw;
    const bool isFirstFailure = unsavedSeconds_ == 1;
    if (isFirstFailure) std::cerr << "halvorn-peer: " << failure.what() << std::endl;
  }
}

// --- Players ---

const Role* World::player(uint32_t id) const {
  const bool isBot = id < Roles::kFirstId;
  if (isBot) return bots_.find(*this, id);
  const auto role = roles.all().find(id);
  return role == roles.all().end() ? nullptr : &role->second;
}

std::vector<const Role*> World::players() const {
  std::vector<const Role*> all;
  for (const auto& [id, role] : roles.all()) {
    all.push_back(&role);
  }
  for (uint32_t id = 1; id <= Bots::kLast; ++id) {
    all.push_back(bots_.find(*this, id));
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

// --- The progress of a role ---

bool gainExperience(const World& world, Role& role, uint32_t gained) {
  const Table& levels = world.tables["PlayerBaseData"];
  const auto experienceForNextLevel = [&] {
    return static_cast<uint32_t>(levels[role.level].number(PlayerColumn::Experience));
  };

  const uint16_t levelBefore = role.level;
  role.experience += gained;
  while (levels.has(role.level + 1) && role.experience >= experienceForNextLevel()) {
    role.experience -= experienceForNextLevel();
    ++role.level;
  }

  // At the highest level, the experience stops at the amount that another level would need.
  role.experience = std::min(role.experience, experienceForNextLevel());
  return role.level > levelBefore;
}

bool startNewDayIfDue(World& world, Role& role) {
  if (role.today == world.today()) return false;

  const bool hasOldDay = role.today != 0;  // new roles have none
  if (hasOldDay) callAreas(&Area::onDayEnd, world, role);
  role.today = world.today();
  role.deeds.clear();  // counts of the daily actions
  callAreas(&Area::onDayStart, world, role);
  return true;
}

}  // namespace peer
