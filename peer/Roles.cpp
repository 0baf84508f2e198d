#include "peer/Roles.h"

#include <algorithm>

#include "peer/JsonFile.h"

namespace peer {

// What of these records goes into the files. A field that a file lacks keeps its start value.
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(Item, uid, id, count)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(Equipment, uid, id, stats)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(Skill, uid, id)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(Hero, uid, id, position, skills)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(ChapterRecord, fights, wins, drops, experience, silver)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(Role, id, account, name, sex, race, level, experience, silver, ingots,
                                                vip, chapter, highestChapter, lastBattle, today, bossAttempts,
                                                quickBattles, chapters, heroes, items, equipment, objectsMade)

namespace {

constexpr uint32_t kFirstId = 1001;

// Gives a uid to those that have none.
template <class Objects>
void number(Role& role, Objects& objects) {
  for (auto& object : objects) {
    if (object.uid == 0) object.uid = role.newUid();
  }
}

}  // namespace

Roles::Roles(const std::filesystem::path& folder) : folder_(folder) {
  std::filesystem::create_directories(folder);
  for (const auto& entry : std::filesystem::directory_iterator(folder)) {
    if (entry.path().extension() != ".json") continue;
    Role role = readJson<Role>(entry.path());
    roles_[role.id] = std::move(role);
  }
}

std::vector<Role*> Roles::of(const std::string& account) {
  std::vector<Role*> result;
  for (auto& [id, role] : roles_) {
    if (role.account == account) result.push_back(&role);
  }
  return result;
}

bool Roles::isNameTaken(const std::string& name) const {
  return std::ranges::any_of(roles_, [&](const auto& entry) { return entry.second.name == name; });
}

Role& Roles::create(const std::string& account, const std::string& name) {
  const uint32_t id = roles_.empty() ? kFirstId : roles_.rbegin()->first + 1;
  Role& role = roles_[id];
  role.id = id;
  role.account = account;
  role.name = name;
  return role;
}

void Roles::save(const Role& role) const { writeJson(folder_ / (std::to_string(role.id) + ".json"), role); }

void Roles::change(Role& role, const std::filesystem::path& patch) const {
  const auto changes = readJson<nlohmann::json>(patch);
  if (!changes.is_object()) throw std::runtime_error(patch.string() + " holds no changes of a role");
  nlohmann::json json = role;
  for (const auto& [name, value] : changes.items()) {
    if (!json.contains(name)) throw std::runtime_error(patch.string() + ": a role has no \"" + name + '"');
  }
  json.merge_patch(changes);
  role = json.get<Role>();
  number(role, role.items);
  number(role, role.equipment);
  number(role, role.heroes);
  for (Hero& hero : role.heroes)
    number(role, hero.skills);
  save(role);
}

}  // namespace peer
