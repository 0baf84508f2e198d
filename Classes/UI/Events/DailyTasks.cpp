#include "Classes/UI/Events/DailyTasks.h"

#include <algorithm>
#include <array>
#include <optional>
#include <utility>

#include "Classes/Base/OpenScreens.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/State/Heroes.h"
#include "Classes/GameLogic/United.h"
#include "Classes/UI/Equipment/PackageLayer.h"
#include "Classes/UI/Guild/Trade.h"
#include "Classes/UI/Heroes/HeroLayer.h"
#include "Classes/UI/Heroes/Partners.h"
#include "Classes/UI/Hub/HubButtons.h"

namespace Halvorn {
namespace {

using Data::g_events;
using Data::g_player;

// --- Conditions of single tasks ---

// Returns whether the player can try to open the next acupoint. This takes a certain player level. The first acupoint
// of a new meridian also takes materials.
bool canOpenAcupoint() {
  const auto* acupoint = tables().acupointBaseData.find(Data::g_heroes.iAcupointID);
  if (!acupoint || g_player.level < acupoint->level) return false;

  const bool isMeridianOpen = acupoint->group <= Data::g_heroes.iAcupointGroupID;
  return isMeridianOpen || std::cmp_greater_equal(g_player.CountOf(acupoint->material), acupoint->materialCount);
}

// Returns whether the player's guild may have a trade camp, without which there are no escorts and robberies. Before
// the player has opened the guild hall, the client doesn't have the guild's data, so the answer is true.
bool mayHaveCamp() {
  const bool isGuildKnown = Data::g_united.level != 0;
  return !isGuildKnown || Data::g_united.campLevel > 0;
}

// --- Screens of single tasks ---

// Returns the index of the first partner in the lineup who meets the condition. If there is none, returns the first one
// in the reserve, or nothing. The condition must be false for partners whom the player lacks.
std::optional<int> findPartnerWhere(bool (*meetsCondition)(int partnerIndex)) {
  std::optional<int> firstInReserve;
  for (int i = 0; i < tables().heroBaseDataList.partnerCount(); ++i) {
    if (!meetsCondition(i)) continue;
    const bool isInLineup = findPartner(i)->position >= 0;
    if (isInLineup) return i;
    if (!firstInReserve) firstInReserve = i;
  }
  return firstInReserve;
}

// Opens the page of a partner whom the player can train. If he has none, opens the lead hero's page.
void openPartnerTraining() {
  const auto isUnlocked = [](int partnerIndex) { return partnerLockReason(partnerIndex).empty(); };
  const std::optional<int> partnerToTrain = findPartnerWhere(isUnlocked);
  if (!partnerToTrain) return openLeadHero();
  openPartner(*partnerToTrain);
}

// Returns whether the hero wears a piece of equipment that the player can still enhance. `hero` may be null.
bool wearsEnhanceablePiece(const Data::CHero* hero) {
  if (!hero) return false;
  for (uint8_t kind = 1; kind <= kEquipKinds.size(); ++kind) {
    const Data::CEquip* piece = hero->GetEquip(kind);
    if (piece && piece->enhanceLevel < piece->GetMaxEnhanceLevel()) return true;
  }
  return false;
}

// Opens the page of a hero whose equipment the player can enhance. If there is none, opens the equipment in the bag.
void openEnhancement() {
  const Data::CHero* leadHero = g_player.FindLeadHero();
  if (wearsEnhanceablePiece(leadHero)) return openLeadHero();

  const auto isSuitable = [](int partnerIndex) { return wearsEnhanceablePiece(findPartner(partnerIndex)); };
  const std::optional<int> suitablePartner = findPartnerWhere(isSuitable);
  if (suitablePartner) return openPartner(*suitablePartner);

  Game::OpenInterface(Page::Bag);
  if (auto* bag = findOpenScreen<CPackageLayer>()) bag->open(CPackageLayer::Equipment);
}

// --- All tasks ---

// Conditions of a task, and the screen on which the player does it.
struct TaskRules {
  DailyTask::Index task;

  // Conditions under which the player is offered the task.
  int level = 0;
  int vipLevel = 0;
  int leadHeroCombatPower = 0;
  bool needsGuild = false;         // true for tasks in the guild hall
  bool (*isPossible)() = nullptr;  // a further condition, or null

  // The screen is given in one of three ways:
  int page = 0;                     // a Page::Id
  const char* hubButton = nullptr;  // argument of openFromHub
  void (*open)() = nullptr;         // function that opens the screen
};

constexpr const char* kGuildButton = "OnMain_Union_Click";

constexpr std::array<TaskRules, DailyTask::Count> kTaskRules = {{
    {.task = DailyTask::ChapterBoss, .page = Page::StoryMap},
    {.task = DailyTask::Chat, .hubButton = "OnMain_Chat_Click"},
    {.task = DailyTask::WonBattles, .page = Page::Battle},
    {.task = DailyTask::ArenaDuels,
     .level = 10,
     .leadHeroCombatPower = kArenaCombatPower,
     .hubButton = "OnMain_Jingji_Click"},
    {.task = DailyTask::PartnerTraining, .level = 15, .open = openPartnerTraining},
    {.task = DailyTask::WorldBoss, .level = 30, .hubButton = "OnMain_War_Click"},
    {.task = DailyTask::Smelting, .hubButton = "OnMain_Smelt_Click"},
    {.task = DailyTask::MallPurchase, .level = 5, .hubButton = "OnMain_Shop_Click"},
    {.task = DailyTask::NobleHouses, .level = 30, .hubButton = "OnMain_Mingmen_Click"},
    {.task = DailyTask::HerbTrip,
     .level = kGuildLevel,
     .vipLevel = 2,
     .needsGuild = true,
     .isPossible = hasHerbGatherer,
     .hubButton = kGuildButton},
    {.task = DailyTask::Escort,
     .level = kGuildLevel,
     .needsGuild = true,
     .isPossible = mayHaveCamp,
     .hubButton = kGuildButton},
    {.task = DailyTask::Robbery,
     .level = kGuildLevel,
     .needsGuild = true,
     .isPossible = mayHaveCamp,
     .hubButton = kGuildButton},
    {.task = DailyTask::GuildCheckIn, .level = kGuildLevel, .needsGuild = true, .hubButton = kGuildButton},
    {.task = DailyTask::HeartDemons, .level = 20, .hubButton = "OnBtn_DemonsBattle_Click"},
    {.task = DailyTask::Venture, .level = 10, .hubButton = "OnBtn_RushRiver_Click"},
    {.task = DailyTask::Forging, .level = 5, .hubButton = "OnMain_Smelt_Click"},
    {.task = DailyTask::Enhancement, .level = 5, .open = openEnhancement},
    {.task = DailyTask::Acupoint, .level = 35, .isPossible = canOpenAcupoint, .open = openLeadHero},
    {.task = DailyTask::Unused},
    {.task = DailyTask::WealthGod, .level = 16, .hubButton = "OnBtn_Manmon_Click"},
    {.task = DailyTask::Reincarnation, .level = 40, .hubButton = "OnBtn_ReincarnationChapterLayer_Click"},
}};

bool meetsConditions(const TaskRules& rules) {
  if (g_player.level < rules.level || g_player.vipLevel < rules.vipLevel) return false;
  const bool hasGuild = Data::g_united.id != 0;
  if (rules.needsGuild && !hasGuild) return false;
  if (g_player.LeadHeroCombatPower() < rules.leadHeroCombatPower) return false;
  return !rules.isPossible || rules.isPossible();
}

}  // namespace

const WelfareInfo* findDailyTaskRow(int task) {
  return tables().welfareInfoData.getWelfareDetailInfo(static_cast<uint32_t>(DailyTask::idOf(task)));
}

int timesDoneToday(int task) { return g_events.finishCount[static_cast<size_t>(task)]; }

bool isDailyTaskFinished(int task) { return timesDoneToday(task) >= findDailyTaskRow(task)->times; }

std::vector<int> offeredDailyTasks() {
  std::vector<int> tasks;
  for (const TaskRules& rules : kTaskRules) {
    const bool exists = rules.task != DailyTask::Unused && findDailyTaskRow(rules.task);
    const bool isRewardClaimed = g_events.isReceiveReward[static_cast<size_t>(rules.task)] != 0;
    if (!exists || isRewardClaimed) continue;

    // A finished task stays until the player has claimed its reward, even if he no longer meets the conditions.
    if (isDailyTaskFinished(rules.task) || meetsConditions(rules)) tasks.push_back(rules.task);
  }
  std::ranges::stable_partition(tasks, isDailyTaskFinished);  // moves the finished tasks to the front
  return tasks;
}

void openDailyTask(int task) {
  const auto* rules = std::ranges::find(kTaskRules, task, &TaskRules::task);

  // A task in the guild hall is done in a certain part of the hall. GHEnterFlag makes the hall open this part, too. Its
  // value is the index of the task.
  constexpr int kNoPart = -1;
  Data::g_guild.GHEnterFlag = rules->needsGuild ? task : kNoPart;

  if (rules->hubButton) return openFromHub(rules->hubButton);  // openFromHub plays the click sound itself
  playClickSound();
  if (rules->open) return rules->open();
  Game::OpenInterface(rules->page);
}

}  // namespace Halvorn
