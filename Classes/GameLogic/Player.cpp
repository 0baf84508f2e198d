#include "Classes/GameLogic/Player.h"

#include <algorithm>
#include <cstring>
#include <span>

#include "Classes/Core/Charset.h"
#include "Classes/Core/Logger.h"
#include "Classes/Core/Strings.h"
#include "Classes/Core/Sums.h"
#include "Classes/Core/ThingKind.h"
#include "Classes/Core/UiCallbacks.h"
#include "Classes/GameLogic/BossAttempts.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/Rows.h"
#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/GameLogic/State/Drops.h"
#include "Classes/GameLogic/State/Equipment.h"
#include "Classes/GameLogic/State/Guide.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/State/Login.h"
#include "Classes/GameLogic/State/People.h"
#include "Classes/GameLogic/State/Shop.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/NetWork/Heartbeat.h"
#include "Classes/NetWork/Request.h"
#include "Classes/Requests/Login.h"
#include "engine/Device.h"
#include "engine/Log.h"
#include "sdk/Analytics.h"

namespace Halvorn::Data {

CPlayer g_player;

// --- A login

void CPlayer::InitializeActorData(const GameNet::_SSCPlayerData& record) {
  roleId = record.roleId;
  name = GameNet::textOf(record.name);
  signature = GameNet::textOf(record.signature);
  race = record.race;
  sex = record.sex;
  experience = record.experience;
  vipLevel = record.vipLevel;
  SetLevel(record.level);

  silver = record.silver;
  ingots = record.ingots;
  stamina = record.stamina;
  energy = record.energy;
  honour = record.honour;
  forgePoints = record.forgePoints;
  realmPoints = record.realmPoints;
  heraldry = record.heraldry;
  smeltingPoints = record.smeltingPoints;
  skillPoints = record.skillPoints;
  glint = record.glint;
  exchangeableGlint = record.exchangeableGlint;
  staminaRecovery = record.staminaRecovery;
  staminaBought = record.staminaBought;
  energyBought = record.energyBought;

  openLineupSlots = record.openLineupSlots;
  for (size_t i = 0; i < starLevels.size(); i++) {
    starLevels[i] = i < openLineupSlots ? std::min<uint8_t>(record.starLevels[i], 10) : 0;
  }

  serverIdleChapter = record.serverIdleChapter;
  storyProcess = record.storyProcess;
  setBossAttempts(record.bossAttempts);
  bossAttemptsBought = record.bossAttemptsBought;
  quickBattlesBought = record.quickBattlesBought;
  battleFlags = record.battleFlags;
  lastPlaybackStart = record.lastPlaybackStart;
  clockOffset = static_cast<int32_t>(record.serverClock - static_cast<int64_t>(engine::steadyClock()));
  taskClear = record.taskClear;
  dreamlandProgress = record.dreamlandProgress;
  dreamlandSoulPoints = record.dreamlandSoulPoints;
  std::memcpy(dreamlandPowerLevels.data(), record.dreamlandPowerLevels, sizeof record.dreamlandPowerLevels);
  dreamlandRankAward = record.dreamlandRankAward;
  sweepRunning = record.sweepRunning != 0;
  missionSweep = {record.stageSweepId, record.stageSweepBattles, record.stageSweepSeconds};

  g_skills.iTSCDTime = static_cast<int32_t>(record.explorationCooldown);
  explorationCave = record.explorationCave;
  silverExplorationsLeft = record.silverExplorationsLeft;
  ingotExplorationsLeft = record.ingotExplorationsLeft;
  skillRefreshes = record.skillRefreshes;

  freeAptitudeTrainingsLeft = record.freeAptitudeTrainingsLeft;
  ingotAptitudeTrainingsLeft = record.ingotAptitudeTrainingsLeft;
  silverTrainingsToday = record.silverTrainingsToday;
  mountLevel = record.mountLevel;
  bagExpansions = record.bagExpansions;

  moneyTreeShakes = record.moneyTreeShakes;
  silverDrawsLeft = record.silverDrawsLeft;
  ingotDrawsMade = record.ingotDrawsMade;

  rechargeTotal = std::max(+record.rechargeTotal, 0);
  rechargedOffers = record.rechargedOffers;
  firstRecharge = record.firstRecharge;
  supremacyCard = record.supremacyCard;
  isDailyVipRewardClaimed = record.isDailyVipRewardClaimed;
  vipGifts = record.vipGifts;
  for (size_t i = 0; i < gifts.size(); i++) {
    gifts[i] = {static_cast<uint8_t>(record.gifts[i]), static_cast<uint8_t>(record.gifts[i] >> 8)};
  }

  std::memcpy(dailyAwardsClaimed.data(), record.dailyAwardsClaimed, sizeof record.dailyAwardsClaimed);
  std::memcpy(dailyAwardCounts.data(), record.dailyAwardCounts, sizeof record.dailyAwardCounts);
  loginRewards = record.loginRewards;
  vitality = record.vitality;
  for (size_t i = 0; i < vitalityDone.size(); i++) {
    vitalityDone[i] = record.vitalityDone[i] & 0x7F;
  }
  vitalityGifts = record.vitalityGifts;
  for (size_t i = 0; i < mainTasks.size(); i++) {
    mainTasks[i] = {record.mainTasks[i].claimed, record.mainTasks[i].reached};
  }
  std::memcpy(rankTargets.data(), record.rankTargets, sizeof record.rankTargets);
  mainLineReached = record.mainLineReached;
  mainLineClaimed = record.mainLineClaimed;
  newServerAward = record.newServerAward;
  serverOpenDays = record.serverOpenDays;
  growGift = record.growGift;

  isWorldBossAutomatic = record.isWorldBossAutomatic;
  exerciseTimes = record.exerciseTimes;
  robberiesLeft = record.robberiesLeft;

  g_shop.SilverPointCoolTime = record.silverDrawCooldown;
  g_shop.GoldPointCoolTime = record.ingotDrawCooldown;
  g_shop.TenDrawsCoolTime = record.tenDrawsCooldown;
}

void CPlayer::ReloadAllData() {
  // Those who only point at objects forget them first.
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
  shop_ = honourShop_ = guildShop_ = vipShop_ = {};
  bought_ = {};
  g_united = {};
}

// --- What the player owns

template <class T, class Record>
void CPlayer::ReadObjects(Net::Reader& in, size_t count, std::unique_ptr<T> (*construct)(const Record&)) {
  for (const Record& record : in.Records<Record>(count)) {
    auto* known = static_cast<T*>(Get(record.uid, T::kType));
    if (known && known->GetID() == record.id) {
      known->Update(record);
    } else if (auto object = construct(record)) {
      if (known) Remove(*known);
      Put(std::move(object));
    }
  }
}

void CPlayer::ReadBag(Net::Reader& in) {
  const uint16_t items = in.U16(), equips = in.U16(), skills = in.U16(), heroes = in.U16();
  if (items > 0) {  // these piles have it already
    pendingDropCounts.clear();
    g_battle.usedPendingDrops.clear();
  }
  ReadObjects(in, items, CItem::ConstructItem);
  ReadObjects(in, equips, CEquip::ConstructEquip);
  ReadObjects(in, skills, CSkill::ConstructSkill);
  ReadObjects(in, heroes, CHero::ConstructHero);  // last: they look for what they wear
  resetHeroDisplayList();
  for (const auto& [uid, hero] : GetObjects(EType::Hero)) {
    initializeHeroDisplayList(static_cast<const CHero&>(*hero));
  }
}

bool CPlayer::Add(std::unique_ptr<CGameObject> object) {
  if (!object) return false;
  Objects& objects = objects_[static_cast<size_t>(object->GetType())];
  const uint64_t uid = object->uid;
  if (objects.contains(uid)) {
    if (object->GetType() == EType::Equip) {
      engine::log("bag had this Eqiuip:code:%u,name: %s", static_cast<uint32_t>(uid),
                  static_cast<const CEquip&>(*object).GetItemName());
    }
    return false;
  }
  if (!bag_.putObjToBag(*object)) return false;
  if (object->GetType() == EType::Hero) {
    auto& hero = static_cast<CHero&>(*object);
    hero.owner = this;
    hero.GetMyState().ReInit(&hero);
  }
  objects.emplace(uid, std::move(object));
  g_uiCallbacks.bagChanged();
  return true;
}

namespace {
// A state ends with the hero who caused it.
void endStates(CHeroState& states, const CGameObject& source) {
  if (!states.GetSpellCount()) return;
  for (const SStateBaseData& row : tables().stateBaseData) {
    const CState* state = states.GetASpell(&row);
    if (state && state->source == &source) states.DelSpellByID(static_cast<uint16_t>(row.id));
  }
}
}  // namespace

void CPlayer::Unlink(CGameObject& object) {
  bag_.removeObjFromBag(object);
  const auto isObject = [&object](const CGameObject* each) { return each == &object; };
  std::erase_if(g_drops.DropItem, [&](const DroppedItem& drop) { return isObject(drop.item); });
  std::erase_if(g_drops.DropEquip, isObject);
  std::erase_if(g_drops.DropSkill, isObject);
  std::erase_if(g_drops.DropHero, isObject);
  if (object.GetType() == EType::Hero) {
    std::ranges::replace(lineup_, object.uid, 0);
    battleSide_.RemoveBattleHero(static_cast<const CHero&>(object));
    for (const auto& [uid, hero] : GetObjects(EType::Hero)) {
      endStates(static_cast<CHero&>(*hero).GetMyState(), object);
    }
  }
}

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
  return static_cast<size_t>(kind) < objects_.size() ? objects_[static_cast<size_t>(kind)] : none;
}

template <class T>
T* CPlayer::FindById(uint16_t id) const {
  for (const auto& [uid, object] : GetObjects(T::kType)) {
    if (auto* found = static_cast<T*>(object.get()); found->GetID() == id) return found;
  }
  return nullptr;
}

CItem* CPlayer::GetItemById(uint16_t id) const { return FindById<CItem>(id); }
uint32_t CPlayer::CountOf(int32_t item) const {
  const CItem* pile = GetItemById(static_cast<uint16_t>(item));
  return pile ? pile->GetPileNum() : 0;
}
// Partners stand before recruits of their name.
CHero* CPlayer::GetHeroById(uint16_t id) const {
  const auto heroes = bag_.getHeroInBagByType(id);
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

bool CPlayer::DestoryAssignItem(uint64_t uid, EType kind, uint32_t count) {
  CGameObject* object = static_cast<size_t>(kind) < objects_.size() ? Get(uid, kind) : nullptr;
  if (!object) return false;
  if (kind == EType::Item) {
    auto& item = static_cast<CItem&>(*object);
    if (item.GetPileNum() < count) return false;
    item.SetPileNum(item.GetPileNum() - count);
    if (item.GetPileNum()) return true;
  }
  Remove(*object);
  return true;
}

uint32_t CPlayer::InBag(uint64_t pile, uint32_t counted) const {
  const auto coming = pendingDropCounts.find(pile);
  return coming == pendingDropCounts.end() ? counted : counted - std::min(counted, coming->second);
}

uint32_t CPlayer::SetPile(uint64_t uid, uint32_t counted) {
  // Some of what the battle will bring may be used up already.
  if (const auto coming = pendingDropCounts.find(uid); coming != pendingDropCounts.end()) {
    coming->second = std::min(coming->second, counted);
  }
  CItem* item = GetItem(uid);
  if (!item) return 0;
  const uint32_t left = InBag(uid, counted);
  const uint32_t before = item->GetPileNum();
  item->SetPileNum(left);
  if (left == 0) DestoryAssignItem(uid, EType::Item, 0);
  return before > left ? before - left : 0;
}

namespace {
void grow(CItem& item, uint32_t count) {
  uint32_t pile = item.GetPileNum();
  addClamped(pile, count);
  item.SetPileNum(pile);
}
}  // namespace

CItem* CPlayer::AddToPile(uint64_t uid, uint16_t id, uint32_t count) {
  CItem* item = GetItem(uid);
  if (!item) item = Put(CItem::CreateItem(id, uid));
  if (!HALVORN_CHECK(item, "Pointer pItem is NULL")) return nullptr;
  HALVORN_CHECK(item->GetID() == id, "can't match item id");
  grow(*item, count);
  return item;
}

bool CPlayer::UpdatePlayerItemInfo(uint64_t uid, uint16_t id, uint8_t kind, uint32_t count, const CEquip::Stats* stats,
                                   uint32_t openGemSlots) {
  switch (kind) {
    case ThingKind::Item: {
      CItem* owned = GetItemById(id);
      if (owned && owned->GetPileNum()) {
        grow(*owned, count);
        return true;
      }
      auto item = CItem::CreateItem(id, uid);
      if (!item) return false;
      item->SetPileNum(count);
      if (owned) Remove(*owned);
      return Put(std::move(item));
    }
    case ThingKind::Equip: {
      CEquip* equip =
          Put(CEquip::CreateEquip(id, uid, stats ? *stats : CEquip::Stats{}, static_cast<uint8_t>(openGemSlots)));
      if (equip) UpdateBlink(*equip);
      return equip;
    }
    case ThingKind::Skill:
      return Put(CSkill::CreateSkill(id, uid));
    case ThingKind::Hero:
      return Put(CHero::CreateDropHero(id, uid));
    default:
      return HALVORN_CHECK(false, "ITem Type Error");
  }
}

CHero* CPlayer::PutHero(std::unique_ptr<CHero> hero, uint64_t skillUid) {
  CHero* owned = Put(std::move(hero));
  if (!owned || !skillUid || !owned->GetBase()->skill) return owned;
  if (CSkill* innate = Put(CSkill::CreateSkill(static_cast<uint16_t>(owned->GetBase()->skill), skillUid))) {
    owned->SetNewSkillInfo(0, innate);
    owned->SetNewPVPSkillInfo(0, innate);
  }
  return owned;
}

CHero* CPlayer::BreakThrough(CHero& old, uint64_t nextUid, uint64_t skillUid) {
  if (!old.GetBase() || Get(nextUid, EType::Hero)) return nullptr;
  const auto id = static_cast<uint16_t>(old.GetBase()->breakThroughHero);
  CHero* next = PutHero(CHero::ConstructBreakThroughHero(old.Get_SSCHero_Info(id, nextUid)), skillUid);
  if (!next) return nullptr;
  next->breakthroughs++;
  const int16_t place = std::exchange(old.position, -1);
  next->position = place;
  old.SetEquipAndSkillToOthers(*next);
  bag_.replaceObjInBag(old, *next);
  Remove(old);
  if (place >= 0) initializeHeroDisplayList(*next);
  return next;
}

std::vector<CItem*> CPlayer::GetSkillItemInBagByQuality(int32_t quality) const {
  auto items = bag_.getItemInBag();
  std::erase_if(items,
                [=](const CItem* item) { return item->GetItemType() != 7 || item->GetItemQuality() != quality; });
  return items;
}

std::vector<uint64_t> CPlayer::getAllHeroUniqueId() const {
  std::vector<uint64_t> all;
  for (const auto& [uid, hero] : GetObjects(EType::Hero)) {
    all.push_back(uid);
  }
  return all;
}

bool CPlayer::isMaxEquipScore(uint8_t equipKind, uint16_t heroRace, int32_t score) const {
  return std::ranges::none_of(GetObjects(EType::Equip), [&](const auto& entry) {
    const auto& piece = static_cast<const CEquip&>(*entry.second);
    return !piece.GetOwner() && piece.GetEquipType() == equipKind && isForRace(piece, heroRace) &&
           piece.GetScore() > score;
  });
}

// --- The lineup

void CPlayer::initializeHeroDisplayList(const CHero& hero) {
  if (hero.position >= 0 && static_cast<size_t>(hero.position) < lineup_.size()) lineup_[hero.position] = hero.uid;
}

int32_t CPlayer::LeadHeroCombatPower() const {
  const CHero* lead = GetHeroFromDisplayList(0);
  return lead ? lead->GetHeroZhanLi() : 0;
}

CHero* CPlayer::GetHeroFromDisplayList(size_t place) const {
  return place < lineup_.size() && lineup_[place] ? GetHero(lineup_[place]) : nullptr;
}

uint64_t CPlayer::GetHeroIDFromDisplayList(size_t place) const {
  return HALVORN_CHECK(place < lineup_.size(), "Hero ID list Error!") ? lineup_[place] : 0;
}

std::span<const uint64_t> CPlayer::OpenLineup() const {
  return std::span(lineup_).first(std::min<size_t>(openLineupSlots, lineup_.size()));
}

int CPlayer::GetNowDisplayHeroNum() const {
  return static_cast<int>(std::ranges::count_if(OpenLineup(), [](uint64_t hero) { return hero != 0; }));
}

bool CPlayer::IsLineupFull() const { return std::ranges::count(OpenLineup(), 0U) == 0; }

uint64_t CPlayer::UidFromPos(uint16_t position) const {
  for (size_t place = 0; place < lineup_.size(); place++) {
    const CHero* hero = GetHeroFromDisplayList(place);
    if (hero && hero->position >= 0 && hero->position == position) return hero->uid;
  }
  return UINT64_MAX;
}

bool CPlayer::PosHasHero(uint16_t position) const { return UidFromPos(position) != UINT64_MAX; }

int32_t CPlayer::UpdateBattleValue() {
  int64_t sum = 0;
  for (const uint64_t uid : OpenLineup()) {
    if (const CHero* hero = uid ? GetHero(uid) : nullptr) sum += hero->GetHeroZhanLi();
  }
  return battleValue_ = toInt(static_cast<double>(sum));
}

// --- Level and experience

void CPlayer::SetLevel(uint16_t newLevel) {
  // What was drunk or spent since the last report is not the new level's doing.
  if (newLevel > level && g_people.lastLevelReport.level == level) g_people.lastLevelReport.stamina = stamina;
  level = newLevel;
  if (const GameNet::_SGameServerInfo* server = GameNet::selectedServer()) {
    analytics::account({.id = formatText("%s:%d-%d", server->host, server->port, roleId), .level = level});
  }
  openRealms = 0;
  for (const auto& realm : tables().heroJinjieData) {
    if (level < realm.playerLevel) break;
    openRealms++;
  }
  openBattlePositions = 0;
  for (const auto& place : tables().battlePosData) {
    if (level < place.level || openBattlePositions == kBattlePositions) break;
    openBattlePositions++;
  }
}

void CPlayer::LevelUp(uint32_t gained) {
  const auto rowOf = [](uint16_t of) { return tables().playerBaseDataList.GetPlayerBaseByID(of); };
  const auto* row = level < kHighestLevel ? rowOf(level) : nullptr;
  if (!row) return;
  addClamped(experience, gained);
  while (row && level < kHighestLevel && static_cast<int64_t>(experience) >= row->experience) {
    experience -= std::max(row->experience, 0);
    SetLevel(level + 1);
    row = rowOf(level);
  }
}

// --- Story and dungeons

void CPlayer::SetStoryProcess(const BattleInfo& battle) {
  if (battle.chapterId != storyProcess + 1 || battle.chapterId > UINT8_MAX) return;
  storyProcess = static_cast<uint8_t>(battle.chapterId);
  if (storyProcess > 2) g_campaign.LastSelectChapter = storyProcess;
  g_guide.bStartNewMission = false;
  if (g_guide.GuideId == GuideStep::SecondBoss && storyProcess == 3) {
    ++g_guide.GuideId;
    g_guide.bIsFirstStep = false;
    g_uiCallbacks.guideAdvanced();
  }
}

void CPlayer::SetLDLHinfo(size_t slot, const GameNet::SSCInstanceInfo& info) {
  if (slot < ldlh_.size()) ldlh_[slot] = info;
}

void CPlayer::SetBHGinfo(size_t slot, const GameNet::SSCInstanceInfo& info) {
  if (slot < bhg_.size()) bhg_[slot] = info;
}

// --- Rewards and events

namespace {
// Chests stand at every tenth point.
uint64_t vitalityBit(uint16_t points) {
  const int bit = points / 10 - 1;
  return bit >= 0 && bit < 64 ? uint64_t{1} << bit : 0;
}
}  // namespace

void CPlayer::SetVitalityGiftFlag(uint16_t points) { vitalityGifts |= vitalityBit(points); }
bool CPlayer::IsGetVitalityReward(uint16_t points) const { return vitalityGifts & vitalityBit(points); }

void CPlayer::SetDoneTimesByIndex(uint8_t task, uint8_t times) {
  if (HALVORN_CHECK(task >= 1 && task <= vitalityDone.size(), "error index")) vitalityDone[task - 1] = times;
}

int CPlayer::GetGiftReceiveTotalNum() const {
  int left = 0;
  for (const GiftCount& gift : gifts) {
    left += std::max(gift.allowed - gift.taken, 0);
  }
  return left;
}

ServerRace* CPlayer::GetServerRace(int32_t id) { return id >= 1 ? EventOfRow(id - 1) : nullptr; }

ServerRace* CPlayer::EventOfRow(int32_t row) {
  return row >= 0 && static_cast<size_t>(row) < serverEvents_.size() ? &serverEvents_[row] : nullptr;
}

namespace {
// An entry of a list of an event that may not exist, or none.
template <class List>
auto* entry(ServerRace* event, List ServerRace::* list, int32_t column) {
  const bool known = event && column >= 0 && static_cast<size_t>(column) < (event->*list).size();
  return known ? &(event->*list)[column] : nullptr;
}
}  // namespace

void CPlayer::SetKfHuodongLeftNum(int32_t row, int32_t column, int32_t places) {
  if (auto* left = entry(EventOfRow(row), &ServerRace::placesLeft, column)) *left = places;
}

int32_t CPlayer::GetKfHuodongLeftNum(int32_t row, int32_t column) {
  const int32_t* left = entry(EventOfRow(row), &ServerRace::placesLeft, column);
  return left ? *left : 0;
}

void CPlayer::AddKfHuodongLeftNum(int32_t row, int32_t places) {
  if (ServerRace* event = EventOfRow(row)) event->placesLeft.push_back(places);
}

void CPlayer::SetKfHuodongRewardState(int32_t row, int32_t column, int32_t state) {
  if (auto* known = entry(EventOfRow(row), &ServerRace::rewardStates, column)) *known = state;
}

int32_t CPlayer::GetKfHuodongRewardState(int32_t row, int32_t column) {
  const int32_t* state = entry(EventOfRow(row), &ServerRace::rewardStates, column);
  return state ? *state : 0;
}

void CPlayer::SetKfHuodongFirstName(int32_t row, int32_t column, const std::string& first) {
  if (auto* known = entry(EventOfRow(row), &ServerRace::firstPlayers, column)) *known = first;
}

std::string CPlayer::GetKfHuodongFirstName(int32_t row, int32_t column) {
  const std::string* first = entry(EventOfRow(row), &ServerRace::firstPlayers, column);
  return first ? *first : "none";
}

void CPlayer::AddKfHuodongFirstName(int32_t row, const std::string& first) {
  if (ServerRace* event = EventOfRow(row)) event->firstPlayers.push_back(first);
}

void CPlayer::LoadKfHuodongRewardState() {
  for (ServerRace& event : serverEvents_) {
    event.rewardStates.clear();
  }
  const std::array<size_t, 2> goals = {tables().activeChongjiData.rows().size(),
                                       tables().activeZhanliData.rows().size()};
  for (size_t race = 0; race < goals.size(); race++) {
    ServerRace& event = serverEvents_[race];
    for (size_t goal = 0; goal < goals[race]; goal++) {
      event.rewardStates.push_back(event.claimed >> std::min<size_t>(goal, 31) & 1);
    }
  }
}

namespace {
int claimable(const ServerRace& race, std::span<const SActiveRankData> goals, int32_t reached) {
  int count = 0;
  const size_t known = std::min({goals.size(), race.rewardStates.size(), race.placesLeft.size()});
  for (size_t i = 0; i < known && race.running == 1; i++) {
    count += !race.rewardStates[i] && race.placesLeft[i] && reached >= goals[i].required;
  }
  return count;
}
}  // namespace

int CPlayer::GetKfHuodongRewardCJNum() { return claimable(serverEvents_[0], tables().activeChongjiData.rows(), level); }

int CPlayer::GetKfHuodongRewardZLNum() {
  return claimable(serverEvents_[1], tables().activeZhanliData.rows(), UpdateBattleValue());
}

// --- Shops

void CPlayer::SetUnitedSJMBParam(ShopGoods goods) {
  goods.resize(static_cast<size_t>(std::min(g_united.level + 1, 10)));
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
  return &bought_[shop].try_emplace(id, GameNet::_t_shop_info_limit{id, shop, 0, 0}).first->second;
}

// --- Time

void CPlayer::updataTaskTime(int seconds) {
  missionSweep.secondsLeft -= std::min(missionSweep.secondsLeft, static_cast<uint32_t>(seconds));
  for (ServerRace& event : serverEvents_) {
    addClamped(event.timeLeft, -seconds);
  }
}

void CPlayer::SendHeartBeat(float seconds) {
  static constexpr float kInterval = 15;
  static constexpr uint8_t kMostUnanswered = 3;
  // Behind the login of a lost connection its answer would be taken for the one that ends that login.
  if (!g_bLoginServerHeartBeat || GameNet::g_bReconnectBlag) return;
  g_login.dwHeartBeatTime += seconds;
  if (g_login.cWaitHeartBeatTime >= kMostUnanswered) {
    g_login.dwHeartBeatTime = 0;
    g_login.cWaitHeartBeatTime = 0;
    g_uiCallbacks.connectionLost();
    g_uiCallbacks.floatingTip(391);
  } else if (g_login.dwHeartBeatTime >= kInterval) {
    GameNet::Request(2, 7).Send();
    g_login.dwHeartBeatTime = 0;
    g_login.cWaitHeartBeatTime++;
  }
}

// --- The scripted battle

void CPlayer::InitPlayBattleData() {
  for (size_t place = 0; place < g_BattleData.heroes.size(); place++) {
    const BattleUnit& unit = g_BattleData.heroes[place];
    auto hero = CHero::CreateHero(unit.id, place + 1);
    if (!hero) continue;
    hero->position = static_cast<int16_t>(place);
    hero->properties[PROPERTY_LIFE] = static_cast<float>(unit.life);
    g_BattleData.life[place] = g_BattleData.maxLife[place] = unit.life;
    if (const CHero* added = Put(std::move(hero))) initializeHeroDisplayList(*added);
  }
  for (size_t place = 0; place < g_BattleData.monsters.size(); place++) {
    const BattleUnit& unit = g_BattleData.monsters[place];
    const size_t slot = g_BattleData.heroes.size() + place;
    g_BattleData.life[slot] = g_BattleData.maxLife[slot] = unit.life;
    g_arena.RankPlayerInfo.heroes[place].id = unit.id;
  }
  ForgetOpponentBattleValues();
  g_battle.mPVPorPVE = 2;
  g_battle.mPVPBattleType = BattleState::InArena;
}

void CPlayer::ClearPlayBattleData() {
  ReloadAllData();
  g_arena.RankPlayerInfo = {};
  ForgetOpponentBattleValues();
}

// Unknown to the battle screen: the player is then drawn as the stronger one.
void CPlayer::ForgetOpponentBattleValues() {
  g_arena.RankPlayerInfo.combatPower = -1;
  g_guild.PlunderInfo.combatPower = UINT32_MAX;
}

}  // namespace Halvorn::Data
