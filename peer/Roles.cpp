#include "peer/Roles.h"

#include <algorithm>

namespace peer {

// The saved fields of each record. A field that is missing in a file keeps its initial value.
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(Item, uid, id, count)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(Equipment::Value, property, value)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(Equipment, uid, id, wearer, enhancement, main, stats, holes, gems,
                                                divine, divineExperience, best)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(Skill, uid, id, experience)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(Hero, uid, id, position, level, battleSkills, arenaSkills, experience,
                                                evolutions, breakthroughs, potential, spiritLevel, spiritExperience,
                                                attributes, innate, enhancements)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(ChapterRecord, fights, wins, pieces, experience, silver, unsearched)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(Role, id, account, name, signature, sex, race, level, experience, vip,
                                                recharged, silver, ingots, honour, forgePoints, smeltingPoints,
                                                heraldry, contribution, skillPoints, partnerCoins, stamina, arenaEnergy,
                                                chapter, highestChapter, lastBattle, chapters, today, bossAttempts,
                                                quickBattles, deeds, heroes, skills, items, equipment, bagExpansions,
                                                objectsMade)

namespace {

nlohmann::json toJson(const Role& role) {
  nlohmann::json json = role;
  json.update(role.states.toJson());
  return json;
}

// Sets the fields of the role that the JSON contains.
void updateRole(Role& role, const nlohmann::json& json) {
  json.get_to(role);
  role.states.update(json);

  // Older versions of the servers didn't count found equipment. So if a record contains no pieces, none of its battles
  // count for the average number of pieces.
  for (auto& [chapter, record] : role.chapters) {
    if (record.pieces == 0) record.unsearched = record.fights;
  }

  // Idle battles move on to the next chapter by themselves, but only if the role has no record of that chapter yet. So
  // a record without any battle must be removed. Otherwise, it would keep the idle battles in the old chapter.
  std::erase_if(role.chapters, [](const auto& chapter) { return chapter.second.fights == 0; });
}

template <class Objects>
void addMissingUids(Role& role, Objects& objects) {
  for (auto& object : objects) {
    if (object.uid == 0) object.uid = role.newUid();
  }
}

}  // namespace

Roles::Roles(const std::filesystem::path& folder) : folder_(folder) {
  std::filesystem::create_directories(folder);
  for (const auto& entry : std::filesystem::directory_iterator(folder)) {
    if (entry.path().extension() != ".json") continue;

    const auto json = readJson<nlohmann::json>(entry.path());
    try {
      const uint32_t id = json.at("id");
      updateRole(roles_[id], json);
    } catch (const nlohmann::json::exception& error) {
      throw std::runtime_error(entry.path().string() + " is damaged: " + error.what());
    }
  }
}

std::vector<Role*> Roles::of(const std::string& account) {
  std::vector<Role*> result;
  for (const auto& [id, role] : roles_) {
    if (role.account == account) result.push_back(find(id));
  }
  return result;
}

Role* Roles::find(uint32_t id) {
  const auto role = roles_.find(id);
  if (role == roles_.end()) return nullptr;

  // The caller can change the role now, so save() must compare it with its file.
  files_.try_emplace(id, folder_ / (std::to_string(id) + ".json"));
  return &role->second;
}

Role& Roles::create(const std::string& account, const std::string& name) {
  const uint32_t id = roles_.empty() ? kFirstId : roles_.rbegin()->first + 1;
  Role& role = roles_[id];
  role.id = id;
  role.account = account;
  role.name = name;
  return *find(id);  // find() makes sure that save() writes the new role
}

void Roles::change(Role& role, const nlohmann::json& patch) {
  nlohmann::json json = toJson(role);
  json.merge_patch(patch);
  updateRole(role, json);

  // updateRole() has ignored the fields that a role doesn't have. These are the fields of the patch that toJson()
  // lacks.
  const std::string unknownField = findUnknownField(patch, toJson(role));
  if (!unknownField.empty()) throw std::runtime_error("a role has no \"" + unknownField + '"');

  addMissingUids(role, role.heroes);
  addMissingUids(role, role.skills);
  addMissingUids(role, role.items);
  addMissingUids(role, role.equipment);
}

void Roles::save() {
  for (auto& [id, file] : files_) {
    file.writeIfChanged(toJson(roles_.at(id)));
  }
}

}  // namespace peer
