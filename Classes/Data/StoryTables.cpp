/*
 * Describes the files of the story, task and dungeon tables and gives each table its lookup
 * function. Each constructor hands the base class a layout whose column list must follow the order
 * of the file, because fields take their cells one after the other. Lookups go through the key,
 * except for the dungeons, which are found by position, and they differ in how loudly they report
 * a miss. Loading the main line tasks also refreshes several global variables, which hold their
 * initial values until then.
 */
#include "Classes/Data/StoryTables.h"

#include <algorithm>
#include <iterator>

namespace Halvorn {

// --- Missions ---

CMissionBaseDataList::CMissionBaseDataList()
    : Table({.name = "CMissionBaseDataList",
             .columnCount = 57,
             .columns = {&Row::id, &Row::iSummonerLev, &Row::name, &Row::description, &Row::unused4, &Row::cost,
                         &Row::dailyLimit, &Row::experience, &Row::heroExperience, &Row::silver, &Row::unused12,
                         &Row::drop, &Row::unused15, &Row::usedMonsterSlots, &Row::monsters, &Row::unused44,
                         &Row::picture, &Row::unused49},
             .key = &Row::id,
             .completeRow = [](Row& row) {
               // Looks at all eight slots, not just the first `usedMonsterSlots`. Slots with the
               // ids 5, 0, 7 and five zeros give a `monsterCount` of 2.
               const auto isInUse = [](const Row::Monster& slot) { return slot.id != 0; };
               row.monsterCount = static_cast<int32_t>(std::ranges::count_if(row.monsters, isInUse));
             }}) {}

const SMissionBaseData* CMissionBaseDataList::GetMissionBaseByID(int32_t missionId) const {
  return find(missionId, "CMissionBaseDataList::GetMissionBaseByID[%d] failed");
}

CMissionDropInfoList::CMissionDropInfoList()
    : Table({.name = "CMissionDropInfoList",
             .columnCount = 22,
             .columns = {&Row::id, &Row::count, &Row::drops},
             .key = &Row::id}) {}

// A miss both logs an error and fails an assertion, then returns null.
const _t_SMissionDropInfo* CMissionDropInfoList::GetMissionDropInfoByID(int32_t dropId) const {
  return find(dropId, {"mapMissionDropInfo::GetMissionDropInfoByID[%d] failed", "GetMissionDropInfoByID- Error!"});
}

// An array takes one column per element: `skills` starts at column 5 and fills 5 to 9, so
// `unused10` follows at 10. The bounds of `unread` are inclusive column indexes. After a change,
// the fields and gaps must still add up to 56.
CMonsterBaseDataList::CMonsterBaseDataList()
    : Table({.name = "CMonsterBaseDataList",
             .columnCount = 56,
             .columns = {&Row::id, &Row::name, &Row::picture, &Row::unused3, &Row::skills, &Row::unused10, &Row::level,
                         &Row::strength, unread(14, 20), &Row::unused21, unread(22, 50), &Row::attackOffsetX,
                         &Row::attackOffsetY, &Row::distanceAttackType, &Row::height, unread(55)},
             .key = &Row::id}) {}

const SMonsterBaseData* CMonsterBaseDataList::GetMonsterBaseByID(int32_t monsterId) const {
  return find(monsterId, "CMonsterBaseDataList::GetMonsterBaseByID[%d] failed");
}

// --- Chapters ---

CChapterBaseDataList::CChapterBaseDataList()
    : Table({.name = "CChapterBaseDataList",
             .columnCount = 34,
             .columns = {&Row::id, &Row::name, &Row::unused2, &Row::level, &Row::unused4, &Row::interval,
                         &Row::awayInterval, &Row::unused9, &Row::bossMission, &Row::unused13, &Row::missions},
             .key = &Row::id,
             .columnCheck = ColumnCheck::None}) {}

// A miss is silent here, so the null result is the only sign of an unknown chapter.
const SChapterBaseData* CChapterBaseDataList::GetChapterBaseByID(int32_t chapterId) const { return find(chapterId); }

// --- Tasks of the main line ---

int32_t g_iMainLineRewardNum = 0;
std::vector<int32_t> g_MainLineRewardAllID;
std::vector<int32_t> g_MainLineRewardID;
int32_t g_szPKTargetArray[20] = {};
int32_t g_MapTaskBeginIndex = 0;

CMainLineRewardBaseData::CMainLineRewardBaseData()
    : Table({.name = "CMainLineRewardBaseData",
             .columnCount = 20,
             .columns = {&Row::id, &Row::text, &Row::kind, &Row::target, &Row::level, &Row::rewards},
             .key = &Row::id,
             .columnCheck = ColumnCheck::None}) {}

const SMainLineRewardBaseData* CMainLineRewardBaseData::GetMainLineRewardBaseDataByID(int32_t taskId) const {
  return find(taskId, "CMainLineRewardBaseData::GetMainLineRewardBaseDataByID[%d] failed");
}

// Derives the global task values from the loaded rows, whether or not the load was complete.
void CMainLineRewardBaseData::onLoaded(bool /*isComplete*/) {
  enum Kind : int32_t { ArenaRank = 10, Clearance = 11 };

  g_iMainLineRewardNum = size();
  // Without emptying the list first, another load would append the ids a second time.
  g_MainLineRewardAllID.clear();
  g_MainLineRewardID.assign(rows().size(), 0);

  size_t arenaRanks = 0;  // number of targets in g_szPKTargetArray
  for (const Row& task : rows()) {
    g_MainLineRewardAllID.push_back(task.id);

    // Ranks are packed in file order, without gaps for other kinds of tasks. The bound drops arena
    // tasks beyond the 20th, which would otherwise write past the array.
    if (task.kind == ArenaRank && arenaRanks < std::size(g_szPKTargetArray)) {
      g_szPKTargetArray[arenaRanks] = task.target;
      arenaRanks++;
    }

    // The task for chapter 1 anchors the whole consecutive series. If its id is 101, the index
    // becomes 100, and chapter 3 leads to task 103.
    const bool isForFirstChapter = task.kind == Clearance && task.target == 1;
    if (isForFirstChapter) g_MapTaskBeginIndex = task.id - 1;
  }
}

// --- Dungeons of the adventure hub ---

CHuoDongBaseDataList::CHuoDongBaseDataList()
    : Table({.name = "CHuoDongBaseDataList",
             .columnCount = 68,
             .columns = {&Row::id, &Row::name, &Row::description, &Row::level, &Row::picture, &Row::unused5,
                         &Row::canReset, &Row::resetPrices, &Row::rewards, &Row::missions, &Row::unused47,
                         &Row::stageCount, &Row::unused49}}) {}

// This layout names no key, so rows are found by position. A miss fails an assertion without a log
// line.
const SHuoDongBaseData* CHuoDongBaseDataList::GetHDBaseByID(int32_t index) const {
  return at(index, {kNoLogLine, "GetHDBaseBYID"});
}

CQMHJSWBaseData::CQMHJSWBaseData()
    : Table({.name = "CQMHJSWBaseData",
             .columnCount = 9,
             .columns = {&Row::level, &Row::powers},
             .key = &Row::level,
             .columnCheck = ColumnCheck::None}) {}

const SQMHJSWBaseData* CQMHJSWBaseData::GetQMHJSWBase(int32_t level) const { return find(level); }

// --- Tables that nobody reads yet ---

CStoryTalkBaseDataList::CStoryTalkBaseDataList()
    : Table({.name = "CStoryTalkBaseDataList",
             .columnCount = 41,
             .columns = {&Row::unused0, &Row::id, &Row::unused6, &Row::lineCount, &Row::lines},
             .key = &Row::id}) {}

const SStoryTalkBaseData* CStoryTalkBaseDataList::GetStoryTalkBaseByID(uint16_t talkId) const { return find(talkId); }

CStoryIntroData::CStoryIntroData()
    : Table({.name = "CStoryIntroData",
             .columnCount = 2,
             .columns = {&Row::id, &Row::text},
             .key = &Row::id,
             .textLoading = TextLoading::Refused}) {}

// A missing row gives an empty literal instead of null, so callers can skip the null check for
// unknown ids.
const char* CStoryIntroData::GetStoryIntroData(uint32_t id) const {
  const SStoryIntroData* row = find(static_cast<int32_t>(id));
  return row ? row->text : "";
}

}  // namespace Halvorn
