#include "Classes/GameLogic/Player.h"

#include <algorithm>
#include <span>
#include <utility>

#include "Classes/Core/Assert.h"
#include "Classes/Core/Bits.h"
#include "Classes/Core/Logger.h"
#include "Classes/Core/Strings.h"
#include "Classes/Core/Sums.h"
#include "Classes/Core/ThingKind.h"
#include "Classes/Core/UiCallbacks.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/GameLogic/State/Drops.h"
#include "Classes/GameLogic/State/Guide.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/State/Login.h"
#include "Classes/GameLogic/State/People.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/NetWork/Heartbeat.h"
#include "Classes/NetWork/Request.h"
#include "Classes/Requests/Login.h"
#include "engine/Log.h"
#include "sdk/Analytics.h"

namespace Halvorn::Data {

CPlayer g_player;

// --- Logout

void CPlayer::ReloadAllData() {
  // Resets everything. First come the members with pointers to objects, and then the objects themselves.
  bag_.InitData();
  lineup_ = {};
  battleSide_.ClearBattleHeroInfo();
  g_drops = {};
  objects_ = {};

  static_cast<PlayerNumbers&>(*this) = {};
  battleValue_ = 0;
  story_ = {};
  ldlh_ = {};
  bhg_ = {};
  serverEvents_ = {};
  shop_ = {};
  honourShop_ = {};
  guildShop_ = {};
  vipShop_ = {};
  bought_ = {};
  g_united = {};
}

// --- Objects that the player owns

// Reads the records of one kind of object. Updates the objects that the player already owns, and adds the others. If an
// owned object has another id than its record, replaces it by a new one.
template <class T, class Record>
void CPlayer::ReadObjects(Net::Reader& in, size_t count, std::unique_ptr<T> (*construct)(const Record&)) {
  for (const Record& record : in.Records<Record>(count)) {
    auto* owned = static_cast<T*>(Get(record.uid, T::kType));
    if (owned && owned->GetID() == record.id) {
      owned->Update(record);
      continue;
    }

    std::unique_ptr<T> object = construct(record);
    if (!object) continue;
    if (owned) Remove(*owned);
    Put(std::move(object));
  }
}

void CPlayer::ReadBag(Net::Reader& in) {
  const uint16_t itemCount = in.U16();
  const uint16_t pieceCount = in.U16();
  const uint16_t skillCount = in.U16();
  const uint16_t heroCount = in.U16();

  // The piles in this message already contain the drops of the current battle. So the end of the battle must not add
  // them again.
  if (itemCount > 0) {
    pendingDropCounts.clear();
    g_battle.usedPendingDrops.clear();
  }

  ReadObjects(in, itemCount, CItem::ConstructItem);
  ReadObjects(in, pieceCount, CEquip::ConstructEquip);
  ReadObjects(in, skillCount, CSkill::ConstructSkill);
  // Heroes come last, because they look for their equipment and skills among the player's objects.
  ReadObjects(in, heroCount, CHero::ConstructHero);

  resetHeroDisplayList();
  for (const auto& [uid, hero] : GetObjects(EType::Hero)) {
    initializeHeroDisplayList(static_cast<const CHero&>(*hero));
  }
}

// Adds an object to the player's objects and to the bag. Returns false if this isn't possible: see Put.
bool CPlayer::Add(std::unique_ptr<CGameObject> object) {
  if (!object) return false;
  const uint64_t uid = object->uid;
  const EType kind = object->GetType();
  Objects& objects = objects_[static_cast<size_t>(kind)];

  if (objects.contains(uid)) {
    if (kind == EType::Equip) {
      const auto& piece = static_cast<const CEquip&>(*object);
      engine::log("bag had this Eqiuip:code:%u,name: %s", static_cast<uint32_t>(uid), piece.GetItemName());
    }
    return false;
  }
  if (!bag_.putObjToBag(*object)) return false;

  if (kind == EType::Hero) {
    auto& hero = static_cast<CHero&>(*object);
    hero.owner = this;
    hero.GetMyState().ReInit(&hero);
  }
  objects.emplace(uid, std::move(object));
  g_uiCallbacks.bagChanged();
  return true;
}

namespace {

// Ends those of a hero's states (buffs and debuffs) that another hero, `source`, has caused.
void endStatesCausedBy(const CGameObject& source, CHeroState& states) {
  if (states.GetSpellCount() == 0) return;
  for (const SStateBaseData& row : tables().stateBaseData) {
    const CState* state = states.GetASpell(&row);
    if (state && state->source == &source) states.DelSpellByID(static_cast<uint16_t>(row.id));
  }
}

}  // namespace

// Removes an object that is about to be deleted from everything that refers to it: the bag, the lists of drops, the
// lineup, the battle side and the states of heroes. Heroes, their equipment and their skills also refer to each other,
// but their destructors remove these pointers.
void CPlayer::Unlink(CGameObject& object) {
  bag_.removeObjFromBag(object);

  const auto isObject = [&object](const CGameObject* other) { return other == &object; };
  std::erase_if(g_drops.DropItem, [&](const DroppedItem& drop) { return isObject(drop.item); });
  std::erase_if(g_drops.DropEquip, isObject);
  std::erase_if(g_drops.DropSkill, isObject);
  std::erase_if(g_drops.DropHero, isObject);

  const bool isHero = object.GetType() == EType::Hero;
  if (!isHero) return;
  std::ranges::replace(lineup_, object.uid, 0);
  battleSide_.RemoveBattleHero(static_cast<const CHero&>(object));
  for (const auto& [uid, hero] : GetObjects(EType::Hero)) {
    endStatesCausedBy(object, static_cast<CHero&>(*hero).GetMyState());
  }
}

// Deletes the object. With a hero, also deletes his innate skill.
void CPlayer::Remove(CGameObject& object) {
  if (object.GetType() == EType::Hero) static_cast<CHero&>(object).DestoryBaseSkill();
  Unlink(object);
  objects_[static_cast<size_t>(object.GetType())].erase(object.uid);
  g_uiCallbacks.bagChanged();
}

CGameObject* CPlayer::Get(uint64_t uid, EType kind) const {
  if (!HALVORN_CHECK(static_cast<size_t>(kind) < objects_.size(), "CPlayer::Get Error!")) {
    Logger::LogError("Get object[code=%ld, etype=%d] error", static_cast<long>(uid), static_cast<int>(kind));
    return nullptr;
  }
  const Objects& objects = GetObjects(kind);
  const auto object = objects.find(uid);
  return object != objects.end() ? object->second.get() : nullptr;
}

const CPlayer::Objects& CPlayer::GetObjects(EType kind) const {
  static const Objects none;
  const auto index = static_cast<size_t>(kind);
  return index < objects_.size() ? objects_[index] : none;
}

template <class T>
T* CPlayer::FindById(uint16_t id) const {
  for (const auto& [uid, object] : GetObjects(T::kType)) {
    auto* candidate = static_cast<T*>(object.get());
    if (candidate->GetID() == id) return candidate;
  }
  return nullptr;
}

CItem* CPlayer::GetItemById(uint16_t id) const { return FindById<CItem>(id); }

uint32_t CPlayer::CountOf(int32_t itemId) const {
  const CItem* pile = GetItemById(static_cast<uint16_t>(itemId));
  return pile ? pile->GetPileNum() : 0;
}

// Searches in the order of the bag, as the server does. If the player has drawn a hero with the same id as one of his
// partners, the partner comes first there.
CHero* CPlayer::GetHeroById(uint16_t id) const {
  const std::vector<CHero*> heroes = bag_.getHeroInBagByType(id);
  return heroes.empty() ? nullptr : heroes.front();
}

CItem* CPlayer::FindItemByID(uint16_t id) const {
  return HALVORN_CHECK(id, "Item ID error!") ? FindById<CItem>(id) : nullptr;
}

CEquip* CPlayer::FindEquipByID(uint16_t id) const {
  return HALVORN_CHECK(id, "Equip ID error!") ? FindById<CEquip>(id) : nullptr;
}

CSkill* CPlayer::FindSkillByID(uint16_t id) const {
  return HALVORN_CHECK(id, "Skill ID error!") ? FindById<CSkill>(id) : nullptr;
}

// --- Piles and rewards

bool CPlayer::DestoryAssignItem(uint64_t uid, EType kind, uint32_t count) {
  const bool isKnownKind = static_cast<size_t>(kind) < objects_.size();
  CGameObject* object = isKnownKind ? Get(uid, kind) : nullptr;
  if (!object) return false;

  if (kind == EType::Item) {
    auto& pile = static_cast<CItem&>(*object);
    if (pile.GetPileNum() < count) return false;
    pile.SetPileNum(pile.GetPileNum() - count);
    if (pile.GetPileNum() > 0) return true;
  }
  Remove(*object);
  return true;
}

uint32_t CPlayer::CountWithoutPendingDrops(uint64_t pileUid, uint32_t serverCount) const {
  const auto pending = pendingDropCounts.find(pileUid);
  if (pending == pendingDropCounts.end()) return serverCount;
  return serverCount - std::min(serverCount, pending->second);
}

uint32_t CPlayer::SetPile(uint64_t uid, uint32_t serverCount) {
  // The server's pile contains the pending drops. If it has fewer items than there are pending drops, some of these
  // drops are already used up.
  const auto pending = pendingDropCounts.find(uid);
  if (pending != pendingDropCounts.end()) {
    uint32_t& pendingCount = pending->second;
    pendingCount = std::min(pendingCount, serverCount);
  }

  CItem* pile = GetItem(uid);
  if (!pile) return 0;

  const uint32_t oldCount = pile->GetPileNum();
  const uint32_t newCount = CountWithoutPendingDrops(uid, serverCount);
  pile->SetPileNum(newCount);
  if (newCount == 0) Remove(*pile);
  return oldCount - std::min(oldCount, newCount);
}

namespace {

void growPile(CItem& pile, uint32_t count) {
  uint32_t size = pile.GetPileNum();
  addClamped(size, count);
  pile.SetPileNum(size);
}

}  // namespace

CItem* CPlayer::AddToPile(uint64_t uid, uint16_t id, uint32_t count) {
  CItem* pile = GetItem(uid);
  if (!pile) pile = Put(CItem::CreateItem(id, uid));
  if (!HALVORN_CHECK(pile, "Pointer pItem is NULL")) return nullptr;

  HALVORN_CHECK(pile->GetID() == id, "can't match item id");  // a mismatch is only logged
  growPile(*pile, count);
  return pile;
}

// Adds items to the player's pile of the item `id`. If he has no such pile, or only an empty one, creates a new pile
// with the unique id `uid`.
bool CPlayer::AddItems(uint64_t uid, uint16_t id, uint32_t count) {
  CItem* ownedPile = GetItemById(id);
  if (ownedPile && ownedPile->GetPileNum() > 0) {
    growPile(*ownedPile, count);
    return true;
  }

  auto newPile = CItem::CreateItem(id, uid);
  if (!newPile) return false;
  newPile->SetPileNum(count);
  if (ownedPile) Remove(*ownedPile);  // the old pile is empty
  return Put(std::move(newPile)) != nullptr;
}

// Adds a reward or a purchase to the player's objects.
bool CPlayer::UpdatePlayerItemInfo(uint64_t uid, uint16_t id, uint8_t kind, uint32_t count, const CEquip::Stats* stats,
                                   uint32_t openGemSlots) {
  switch (kind) {
    case ThingKind::Item:
      return AddItems(uid, id, count);
    case ThingKind::Equip: {
      const CEquip::Stats pieceStats = stats ? *stats : CEquip::Stats{};
      const CEquip* piece = Put(CEquip::CreateEquip(id, uid, pieceStats, static_cast<uint8_t>(openGemSlots)));
      if (piece) UpdateBlink(*piece);
      return piece != nullptr;
    }
    case ThingKind::Skill:
      return Put(CSkill::CreateSkill(id, uid)) != nullptr;
    case ThingKind::Hero:
      return Put(CHero::CreateDropHero(id, uid)) != nullptr;
    default:
      return HALVORN_CHECK(false, "ITem Type Error");
  }
}

CHero* CPlayer::PutHero(std::unique_ptr<CHero> hero, uint64_t skillUid) {
  constexpr size_t kInnateSlot = 0;
  CHero* added = Put(std::move(hero));
  if (!added) return nullptr;

  const bool hasInnateSkill = skillUid != 0 && added->GetBase()->skill != 0;
  if (!hasInnateSkill) return added;

  const auto skillId = static_cast<uint16_t>(added->GetBase()->skill);
  if (CSkill* innateSkill = Put(CSkill::CreateSkill(skillId, skillUid))) {
    added->SetNewSkillInfo(kInnateSlot, innateSkill);
    added->SetNewPVPSkillInfo(kInnateSlot, innateSkill);
  }
  return added;
}

CHero* CPlayer::BreakThrough(CHero& old, uint64_t nextUid, uint64_t skillUid) {
  const bool isUidTaken = GetHero(nextUid) != nullptr;
  if (!old.GetBase() || isUidTaken) return nullptr;

  const auto nextId = static_cast<uint16_t>(old.GetBase()->breakThroughHero);
  const GameNet::SSCHero nextRecord = old.Get_SSCHero_Info(nextId, nextUid);
  CHero* next = PutHero(CHero::ConstructBreakThroughHero(nextRecord), skillUid);
  if (!next) return nullptr;

  next->breakthroughs++;
  next->position = old.position;
  old.position = -1;
  old.SetEquipAndSkillToOthers(*next);
  bag_.replaceObjInBag(old, *next);
  Remove(old);
  initializeHeroDisplayList(*next);
  return next;
}

std::vector<CItem*> CPlayer::GetSkillItemInBagByQuality(int32_t quality) const {
  constexpr int32_t kSkillBook = 7;  // type of item
  std::vector<CItem*> books = bag_.getItemInBag();
  std::erase_if(books, [quality](const CItem* item) {
    return item->GetItemType() != kSkillBook || item->GetItemQuality() != quality;
  });
  return books;
}

std::vector<uint64_t> CPlayer::getAllHeroUniqueId() const {
  std::vector<uint64_t> uids;
  for (const auto& [uid, hero] : GetObjects(EType::Hero)) {
    uids.push_back(uid);
  }
  return uids;
}

bool CPlayer::isMaxEquipScore(uint8_t equipKind, uint16_t heroRace, int32_t score) const {
  for (const auto& [uid, object] : GetObjects(EType::Equip)) {
    const auto& piece = static_cast<const CEquip&>(*object);
    const bool isCandidate = !piece.GetOwner() && piece.GetEquipType() == equipKind && isForRace(piece, heroRace);
    if (isCandidate && piece.GetScore() > score) return false;
  }
  return true;
}

// --- The lineup

void CPlayer::initializeHeroDisplayList(const CHero& hero) {
  const bool isInLineup = hero.position >= 0 && static_cast<size_t>(hero.position) < lineup_.size();
  if (isInLineup) lineup_[hero.position] = hero.uid;
}

CHero* CPlayer::GetHeroFromDisplayList(size_t slot) const {
  const bool hasHero = slot < lineup_.size() && lineup_[slot] != 0;
  return hasHero ? GetHero(lineup_[slot]) : nullptr;
}

uint64_t CPlayer::GetHeroIDFromDisplayList(size_t slot) const {
  return HALVORN_CHECK(slot < lineup_.size(), "Hero ID list Error!") ? lineup_[slot] : 0;
}

std::span<const uint64_t> CPlayer::OpenLineup() const {
  return std::span(lineup_).first(std::min<size_t>(openLineupSlots, lineup_.size()));
}

int CPlayer::GetNowDisplayHeroNum() const {
  return static_cast<int>(std::ranges::count_if(OpenLineup(), [](uint64_t heroUid) { return heroUid != 0; }));
}

bool CPlayer::IsLineupFull() const {
  return std::ranges::all_of(OpenLineup(), [](uint64_t heroUid) { return heroUid != 0; });
}

uint64_t CPlayer::UidFromPos(uint16_t position) const {
  for (size_t slot = 0; slot < lineup_.size(); slot++) {
    const CHero* hero = GetHeroFromDisplayList(slot);
    if (hero && hero->position == position) return hero->uid;
  }
  return UINT64_MAX;
}

bool CPlayer::PosHasHero(uint16_t position) const { return UidFromPos(position) != UINT64_MAX; }

int32_t CPlayer::LeadHeroCombatPower() const {
  const CHero* lead = FindLeadHero();
  return lead ? lead->GetHeroZhanLi() : 0;
}

int32_t CPlayer::UpdateBattleValue() {
  int64_t sum = 0;
  for (const uint64_t uid : OpenLineup()) {
    const CHero* hero = uid != 0 ? GetHero(uid) : nullptr;
    if (hero) sum += hero->GetHeroZhanLi();
  }
  battleValue_ = static_cast<int32_t>(std::clamp<int64_t>(sum, INT32_MIN, INT32_MAX));
  return battleValue_;
}

// --- Level and experience

namespace {

// Returns the number of realms that are open at a player level. The table has them in the order in which they open.
int32_t countOpenRealms(uint16_t level) {
  int32_t count = 0;
  for (const SJinjieBitData& realm : tables().heroJinjieData) {
    if (level < realm.playerLevel) break;
    count++;
  }
  return count;
}

// Returns the number of lineup slots whose stars count at a player level. The table has the slots in the order in which
// they open, but the stars of the last ones never count.
int32_t countOpenBattlePositions(uint16_t level) {
  constexpr int32_t kMostSlotsWithStars = 4;
  int32_t count = 0;
  for (const SBattlePosData& slot : tables().battlePosData) {
    if (level < slot.level || count == kMostSlotsWithStars) break;
    count++;
  }
  return count;
}

}  // namespace

void CPlayer::SetLevel(uint16_t newLevel) {
  // The report of new levels shows how much stamina they have brought. So the first new level after a report stores the
  // stamina that the player has before it.
  PeopleState::LevelReport& lastReport = g_people.lastLevelReport;
  const bool isFirstAfterReport = newLevel > level && lastReport.level == level;
  if (isFirstAfterReport) lastReport.stamina = stamina;
  level = newLevel;

  if (const GameNet::_SGameServerInfo* server = GameNet::selectedServer()) {
    analytics::reportAccount({.id = formatText("%s:%d-%d", server->host, server->port, roleId), .level = level});
  }

  openRealms = countOpenRealms(level);
  openBattlePositions = countOpenBattlePositions(level);
}

void CPlayer::LevelUp(uint32_t gained) {
  // The row has the experience for the next level. There is none at the highest level.
  const auto findLevelRow = [this] {
    return level < kHighestLevel ? tables().playerBaseDataList.GetPlayerBaseByID(level) : nullptr;
  };
  if (!findLevelRow()) return;

  addClamped(experience, gained);
  while (const SPlayerBaseData* row = findLevelRow()) {
    const auto needed = static_cast<uint32_t>(std::max(row->experience, 0));
    if (experience < needed) return;
    experience -= needed;
    SetLevel(level + 1);
  }
}

// --- The story and the dungeons

void CPlayer::SetStoryProcess(const BattleInfo& battle) {
  // The player can only fight in a chapter that the server has opened.
  const bool isNewChapterOpen = battle.chapterId == highestOpenChapter + 1 && battle.chapterId <= UINT8_MAX;
  if (!isNewChapterOpen) return;
  highestOpenChapter = static_cast<uint8_t>(battle.chapterId);

  // The idle battles move on to the new chapter, but not to chapter 2. The beginner's guide sends the player there only
  // for the boss.
  constexpr uint8_t kThirdChapter = 3;
  if (highestOpenChapter >= kThirdChapter) g_campaign.LastSelectChapter = highestOpenChapter;

  // The boss of the previous chapter is beaten, so the guide no longer waits for the result of that battle.
  g_guide.bStartNewMission = false;
  const bool isSecondBossBeaten = highestOpenChapter == kThirdChapter;
  if (g_guide.GuideId == GuideStep::SecondBoss && isSecondBossBeaten) {
    g_guide.GuideId++;
    g_guide.bIsFirstStep = false;  // the next step begins with the tutor's text
    g_uiCallbacks.guideAdvanced();
  }
}

void CPlayer::SetLDLHinfo(size_t index, const GameNet::SSCInstanceInfo& info) {
  if (index < ldlh_.size()) ldlh_[index] = info;
}

void CPlayer::SetBHGinfo(size_t index, const GameNet::SSCInstanceInfo& info) {
  if (index < bhg_.size()) bhg_[index] = info;
}

// --- Vitality and gifts

namespace {

// Returns the bit in `openedVitalityChests` for the chest that opens at this number of points, or 0 if there is no such
// bit.
uint64_t chestBit(uint16_t points) {
  constexpr int kPointsBetweenChests = 10;
  const int chest = points / kPointsBetweenChests - 1;
  return chest >= 0 && chest < 64 ? uint64_t{1} << chest : 0;
}

}  // namespace

void CPlayer::SetVitalityGiftFlag(uint16_t points) { openedVitalityChests |= chestBit(points); }

bool CPlayer::IsGetVitalityReward(uint16_t points) const { return (openedVitalityChests & chestBit(points)) != 0; }

void CPlayer::SetDoneTimesByIndex(uint8_t action, uint8_t times) {
  const bool isKnown = action >= 1 && action <= dailyActionCounts.size();
  if (HALVORN_CHECK(isKnown, "error index")) dailyActionCounts[action - 1] = times;
}

int CPlayer::GetGiftReceiveTotalNum() const {
  int claimable = 0;
  for (const GiftCount& gift : gifts) {
    claimable += std::max(gift.allowed - gift.taken, 0);
  }
  return claimable;
}

// --- Events of the server's first days

ServerEvent* CPlayer::FindServerEvent(int32_t id) { return id >= 1 ? FindEventInRow(id - 1) : nullptr; }

// Returns the event whose id is `row` + 1, or null.
ServerEvent* CPlayer::FindEventInRow(int32_t row) {
  const bool exists = row >= 0 && static_cast<size_t>(row) < serverEvents_.size();
  return exists ? &serverEvents_[row] : nullptr;
}

namespace {

// Returns the value of a goal in one of the event's lists, such as ServerEvent::placesLeft. Returns null if the event
// is null or the list is too short.
template <class List>
auto* findValue(ServerEvent* event, List ServerEvent::* list, int32_t goal) {
  const bool exists = event && goal >= 0 && static_cast<size_t>(goal) < (event->*list).size();
  return exists ? &(event->*list)[goal] : nullptr;
}

}  // namespace

void CPlayer::SetKfHuodongLeftNum(int32_t row, int32_t column, int32_t places) {
  int32_t* placesLeft = findValue(FindEventInRow(row), &ServerEvent::placesLeft, column);
  if (placesLeft) *placesLeft = places;
}

int32_t CPlayer::GetKfHuodongLeftNum(int32_t row, int32_t column) {
  const int32_t* placesLeft = findValue(FindEventInRow(row), &ServerEvent::placesLeft, column);
  return placesLeft ? *placesLeft : 0;
}

void CPlayer::AddKfHuodongLeftNum(int32_t row, int32_t places) {
  if (ServerEvent* event = FindEventInRow(row)) event->placesLeft.push_back(places);
}

void CPlayer::SetKfHuodongRewardState(int32_t row, int32_t column, int32_t state) {
  int32_t* rewardState = findValue(FindEventInRow(row), &ServerEvent::rewardStates, column);
  if (rewardState) *rewardState = state;
}

int32_t CPlayer::GetKfHuodongRewardState(int32_t row, int32_t column) {
  const int32_t* rewardState = findValue(FindEventInRow(row), &ServerEvent::rewardStates, column);
  return rewardState ? *rewardState : 0;
}

void CPlayer::SetKfHuodongFirstName(int32_t row, int32_t column, const std::string& first) {
  std::string* firstPlayer = findValue(FindEventInRow(row), &ServerEvent::firstPlayers, column);
  if (firstPlayer) *firstPlayer = first;
}

std::string CPlayer::GetKfHuodongFirstName(int32_t row, int32_t column) {
  const std::string* firstPlayer = findValue(FindEventInRow(row), &ServerEvent::firstPlayers, column);
  return firstPlayer ? *firstPlayer : "none";
}

void CPlayer::AddKfHuodongFirstName(int32_t row, const std::string& first) {
  if (ServerEvent* event = FindEventInRow(row)) event->firstPlayers.push_back(first);
}

namespace {

constexpr size_t kLevelRace = 0, kPowerRace = 1;  // indices of serverEvents_

// Adds the reward state of each goal. The mask of claimed rewards has 32 bits: if there are more goals, all further
// ones share the last bit.
void addRewardStates(ServerEvent& race, size_t goals) {
  constexpr size_t kLastBit = 31;
  for (size_t goal = 0; goal < goals; goal++) {
    const auto bit = static_cast<int>(std::min(goal, kLastBit));
    race.rewardStates.push_back(isBitSet(race.claimed, bit) ? 1 : 0);
  }
}

// Returns the number of rewards that the player can claim in a race. `reached` is his level or combat power.
int countClaimableRewards(const ServerEvent& race, std::span<const SRaceGoal> goals, int32_t reached) {
  if (race.running != 1) return 0;
  const size_t knownGoals = std::min({goals.size(), race.rewardStates.size(), race.placesLeft.size()});
  int count = 0;
  for (size_t goal = 0; goal < knownGoals; goal++) {
    const bool isClaimed = race.rewardStates[goal] != 0;
    const bool hasPlaces = race.placesLeft[goal] != 0;
    const bool isReached = reached >= goals[goal].required;
    if (!isClaimed && hasPlaces && isReached) count++;
  }
  return count;
}

}  // namespace

void CPlayer::LoadKfHuodongRewardState() {
  for (ServerEvent& event : serverEvents_) {
    event.rewardStates.clear();
  }
  addRewardStates(serverEvents_[kLevelRace], tables().activeChongjiData.rows().size());
  addRewardStates(serverEvents_[kPowerRace], tables().activeZhanliData.rows().size());
}

int CPlayer::GetKfHuodongRewardCJNum() {
  return countClaimableRewards(serverEvents_[kLevelRace], tables().activeChongjiData.rows(), level);
}

int CPlayer::GetKfHuodongRewardZLNum() {
  return countClaimableRewards(serverEvents_[kPowerRace], tables().activeZhanliData.rows(), UpdateBattleValue());
}

// --- Shops

void CPlayer::SetUnitedSJMBParam(ShopGoods goods) {
  constexpr int kMostPlaces = 10;
  const int places = std::min(g_united.level + 1, kMostPlaces);
  goods.resize(static_cast<size_t>(places));
  guildShop_ = std::move(goods);
}

void CPlayer::SetCrossRealmSJMBParam(ShopGoods goods) { g_arena.CrossShop = std::move(goods); }

void CPlayer::SetCrossRealmSJMNParamNum(size_t count) {
  if (count > 0) g_arena.CrossShop.resize(count);
}

void CPlayer::InitShopBuyItemLimit(const GameNet::_t_shop_info_limit& limit) {
  if (limit.shop < bought_.size()) bought_[limit.shop].try_emplace(limit.id, limit);
}

GameNet::_t_shop_info_limit* CPlayer::GetShopBuyItemLimitByTypeAndID(uint16_t id, uint8_t shop) {
  if (shop >= bought_.size()) return nullptr;
  const GameNet::_t_shop_info_limit nothingBought{.id = id, .shop = shop, .unread = 0, .bought = 0};
  const auto entry = bought_[shop].try_emplace(id, nothingBought).first;
  return &entry->second;
}

// --- Time

void CPlayer::updataTaskTime(int seconds) {
  missionSweep.secondsLeft -= std::min(missionSweep.secondsLeft, static_cast<uint32_t>(seconds));
  for (ServerEvent& event : serverEvents_) {
    addClamped(event.timeLeft, -seconds);
  }
}

void CPlayer::SendHeartBeat(float seconds) {
  enum LoginRequest : uint8_t { Heartbeat = 7 };
  constexpr float kSecondsBetweenHeartbeats = 15;
  constexpr uint8_t kMostUnanswered = 3;
  constexpr uint32_t kConnectionLostText = 391;

  // Sends no heartbeats while the client logs in again after a lost connection. That login sends a heartbeat itself,
  // and the reply to it ends the login. The reply to another heartbeat would be mistaken for this one.
  if (!isSignedIn() || GameNet::isReconnecting()) return;

  float& secondsSinceHeartbeat = g_login.dwHeartBeatTime;
  uint8_t& unansweredHeartbeats = g_login.cWaitHeartBeatTime;
  secondsSinceHeartbeat += seconds;
  if (unansweredHeartbeats >= kMostUnanswered) {
    secondsSinceHeartbeat = 0;
    unansweredHeartbeats = 0;
    g_uiCallbacks.connectionLost();
    g_uiCallbacks.floatingTip(kConnectionLostText);
  } else if (secondsSinceHeartbeat >= kSecondsBetweenHeartbeats) {
    GameNet::Request(2, Heartbeat).Send();
    secondsSinceHeartbeat = 0;
    unansweredHeartbeats++;
  }
}

// --- The scripted battle

void CPlayer::InitPlayBattleData() {
  // The player's team in the scripted battle. Its heroes become the player's lineup.
  for (size_t slot = 0; slot < g_BattleData.heroes.size(); slot++) {
    const BattleUnit& unit = g_BattleData.heroes[slot];
    const uint64_t heroUid = slot + 1;  // the lineup uses 0 for an empty slot
    auto hero = CHero::CreateHero(unit.id, heroUid);
    if (!hero) continue;
    hero->position = static_cast<int16_t>(slot);
    hero->properties[PROPERTY_LIFE] = static_cast<float>(unit.life);
    g_BattleData.life[slot] = unit.life;
    g_BattleData.maxLife[slot] = unit.life;
    if (const CHero* added = Put(std::move(hero))) initializeHeroDisplayList(*added);
  }

  // The opponent's team. Its slots follow those of the player's team.
  for (size_t i = 0; i < g_BattleData.monsters.size(); i++) {
    const BattleUnit& unit = g_BattleData.monsters[i];
    const size_t slot = g_BattleData.heroes.size() + i;
    g_BattleData.life[slot] = unit.life;
    g_BattleData.maxLife[slot] = unit.life;
    g_arena.RankPlayerInfo.heroes[i].id = unit.id;
  }

  // The battle page shows the battle like a duel in the arena.
  ClearOpponentCombatPower();
  constexpr uint8_t kDuel = 2;
  g_battle.mPVPorPVE = kDuel;
  g_battle.mPVPBattleType = BattleState::InArena;
}

void CPlayer::ClearPlayBattleData() {
  ReloadAllData();
  g_arena.RankPlayerInfo = {};
  ClearOpponentCombatPower();
}

// Sets the combat power of the arena opponent and of the escort's defender to -1, which means "unknown". The battle
// screen then draws the player as the stronger one.
void CPlayer::ClearOpponentCombatPower() {
  g_arena.RankPlayerInfo.combatPower = -1;
  g_guild.PlunderInfo.combatPower = UINT32_MAX;
}

}  // namespace Halvorn::Data
