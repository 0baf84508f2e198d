// What the battle screen tells in words: the encounter, each blow, and what the battle brought.
#include <algorithm>

#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/ClientState.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Battle/BattleLayer.h"

namespace Halvorn {
namespace {

using Data::g_BattleData;
using Data::g_player;

namespace texts {
constexpr uint32_t won = 1077, lost = 1078, experience = 1044, silver = 1045, gained = 808, gainedItem = 777;
constexpr uint32_t box = 806, with = 807, needs = 809, toOpen = 810, silverName = 200, ingotName = 199,
                   honourName = 762;
}  // namespace texts

constexpr int kExperienceBonus = 1, kSilverBonus = 3;

engine::Color equipColour(int quality) {
  constexpr engine::Color byQuality[] = {colours::white,   colours::white,  colours::green, colours::cyan,
                                         colours::magenta, colours::yellow, colours::red};
  return quality >= 0 && quality < static_cast<int>(std::size(byQuality)) ? byQuality[quality] : colours::white;
}

engine::Color boxColour(int quality) {
  constexpr engine::Color byQuality[] = {colours::white,   colours::white,  colours::green, colours::blue,
                                         colours::magenta, colours::orange, colours::red};
  return quality >= 0 && quality < static_cast<int>(std::size(byQuality)) ? byQuality[quality] : colours::white;
}

// By how much a bonus of the first days multiplies; 1 without it.
int bonusMultiplier(int bonus) {
  if (Data::g_ServerBufId != bonus && Data::g_OpenVipBufId != bonus) return 1;
  const auto& table = CGameDataManager::Instance->newCharGiftData;
  const auto* row = table.GetSNewCharGiftDataByDays(Data::g_NewCharDays);
  if (!row) row = table.GetSNewCharGiftDataByDays(Data::g_OpenVipDays);
  return row ? std::max(row->multiplier, 1) : 1;
}

std::string amount(uint32_t caption, int value, int multiplier) {
  const std::string text = formatText("%s%d", GameString(caption), value);
  return multiplier > 1 ? text + formatText(" x %d", multiplier) : text;
}

}  // namespace

void CBattleLayer::tellEncounter() {
  if (!log_) return;
  for (int place = 0; place < kFightersOnASide; ++place) {
    const Fighter& enemy = playback_.fighter({Side::Right, place});
    if (!enemy.present) continue;
    if (Data::g_mPVPorPVE != 1) {
      log_->add({{"你遇到敌人"}, {enemy.name, colours::cyan}});
      return;
    }
    log_->add({{formatText("你遇到敌人Lv.%d", enemy.level)},
               {enemy.name, colours::cyan},
               {formatText("(生命值：%d)", enemy.maxLife)}});
  }
}

void CBattleLayer::tellAction(FighterId who, const Data::BattleAction& action, int round) {
  if (!log_) return;
  const Fighter& actor = playback_.fighter(who);
  const Data::BattleTarget& first = action.targets[0];
  const bool hasTarget = action.targetCount() > 0;
  const int64_t value = hasTarget ? first.value : action.head.ownChange;
  const Fighter& target =
      hasTarget ? playback_.fighter(playback_.fighterOf(first.slot % (2 * kFightersOnASide))) : actor;
  const auto& tables = *CGameDataManager::Instance;
  const auto* skill = action.head.skillId ? tables.skillBaseData.GetSkillBaseDataByID(action.head.skillId) : nullptr;

  LogLine line{{formatText("[%d]", round), colours::orange}};
  const auto say = [&](const SBattleDesc* sentence) {
    if (!sentence) return;
    for (const SBattleDesc::Part& part : sentence->parts) {
      if (part.text[0]) line.push_back({part.text});
      switch (part.code) {
        case 1:
          line.push_back({actor.name, colours::magenta});
          break;
        case 2:
          line.push_back({target.name, colours::cyan});
          break;
        case 3:
          line.push_back(first.flags & 1 ? ColouredText{formatText("%d!", std::abs(value)), colours::yellow}
                                         : ColouredText{formatText("%d", std::abs(value)), colours::red});
          break;
        case 4:
          line.push_back({formatText("%d", std::abs(value)), colours::red});
          break;
        case 5:
          line.push_back({skill ? skill->name : "", colours::green});
          break;
        default:
          return;
      }
    }
  };
  say(skill ? tables.skillDescData.GetRandSkillDescData(action.head.skillId)
            : tables.attackDescData.GetRandAtkDescData(static_cast<uint32_t>(std::max(actor.attackKind - 1, 0))));
  if (!skill || skill->effectKind == 1) {
    line.push_back({"，"});
    say(tables.attackDescData.GetRandDefDescData(value == 0 ? 1 : 0));
  }
  line.push_back({"。"});
  log_->add(line);
}

// --- The end ---

void CBattleLayer::BattleEnd() {
  playback_.stop();
  cycle_ = Cycle::Waiting;
  takeLoot();
  const bool won = playback_.record().result != 0;
  if (log_) log_->add({{GameString(won ? texts::won : texts::lost)}});
  if (won) tellVictory();
  loot_.clear();
  lootEquips_.clear();
  boxes_.clear();

  if (std::exchange(Data::g_isBeginCrossBattle, false)) {
    Data::g_ReqCrossInfoBattleLayer = Data::g_isCrossBattleEnd = true;
    GameNet::Request(2, 81).Send();
  }
  if (std::exchange(Data::g_isReinBattleBegin, false)) {
    Data::g_isReinBattleBtnTouch = false;
    GameNet::Request(2, 90).Send();
  }
  // Both belong to this battle alone, however it ended.
  Data::isBossBattling = false;
  Data::g_mPVPBattleType = 0;
  CheckBattleStatus();
}

void CBattleLayer::takeLoot() {
  const auto take = [](auto& from, auto& into) {
    into.insert(into.end(), from.begin(), from.end());
    from.clear();
  };
  take(g_player.battleDrops, loot_);
  take(g_player.battleDropEquips, lootEquips_);
  take(Data::g_vOpenBoxs, boxes_);
}

void CBattleLayer::tellVictory() {
  if (Data::isBossBattling) Sound::playEffect("sound/battle_effect/win_boss.mp3");
  g_player.SetStoryProcess(playback_.record().info);
  if (Data::g_mPVPorPVE != 1) return;
  tellRewards();
  tellDrops();
  tellBoxes();
  if (playback_.record().info.boss == 1 && g_player.bossAttempts > 0) --g_player.bossAttempts;
}

void CBattleLayer::tellRewards() {
  const auto* mission =
      CGameDataManager::Instance->missionBaseDataList.GetMissionBaseByID(playback_.record().info.missionId);
  if (!mission || !log_) return;
  log_->add({{amount(texts::experience, mission->experience, bonusMultiplier(kExperienceBonus)), colours::experience}});
  log_->add({{amount(texts::silver, mission->silver, bonusMultiplier(kSilverBonus)), colours::silver}});
}

void CBattleLayer::tellDrops() {
  size_t nextEquip = 0;
  for (const GameNet::_t_SDropItemInfo& drop : loot_) {
    const auto& tables = *CGameDataManager::Instance;
    const bool isEquip = drop.kind == 1;
    Data::CEquip::Stats stats{};
    uint32_t openGemSlots = 0;
    if (isEquip && nextEquip < lootEquips_.size()) {
      const std::array<uint32_t, 5>& values = lootEquips_[nextEquip++];
      std::copy_n(values.begin(), stats.size(), stats.begin());
      openGemSlots = values[4];
    }
    constexpr uint8_t kFromDropKind = 1;  // rewards count their kinds from 1
    if (!g_player.UpdatePlayerItemInfo(drop.uid, drop.id, static_cast<uint8_t>(drop.kind + kFromDropKind), drop.count,
                                       &stats, openGemSlots) ||
        !log_) {
      continue;
    }
    if (isEquip) {
      const auto* row = tables.equipBaseDataList.GetEquipBaseByID(drop.id);
      if (row) log_->add({{formatText("%s[%s]", GameString(texts::gained), row->name), equipColour(row->quality)}});
    } else if (drop.kind == 0) {
      const auto* row = tables.itemBaseDataList.GetItemBaseByID(drop.id);
      if (row) log_->add({{formatText("%s[%s]%d个", GameString(texts::gainedItem), row->name, +drop.count)}});
    }
  }
}

void CBattleLayer::tellBoxes() {
  const auto& items = CGameDataManager::Instance->itemBaseDataList;
  for (const GameNet::_t_SOpenBoxInfo& found : boxes_) {
    const auto* box = items.GetItemBaseByID(found.boxId);
    const auto* key = box ? items.GetItemBaseByID(box->needItem) : nullptr;
    if (!box || !key || !log_) continue;
    const engine::Color colour = boxColour(box->quality);
    LogLine line{{formatText("%s：", GameString(texts::box))}};
    if (found.kind == 0) {
      line.push_back({formatText("%s*%d", box->name, +found.count), colour});
      line.push_back({formatText(" %s ", GameString(texts::needs))});
      line.push_back({key->name, colour});
      line.push_back({formatText(" %s ", GameString(texts::toOpen))});
      log_->add(line);
      continue;
    }
    line.push_back({box->name, colour});
    line.push_back({formatText(" %s ", GameString(texts::with))});
    line.push_back({key->name, colour});
    line.push_back({formatText(" %s ", GameString(texts::gained))});
    const auto* content = found.kind == 1 ? items.GetItemBaseByID(found.id) : nullptr;
    const std::string name = content            ? content->name
                             : found.kind == 5  ? GameString(texts::silverName)
                             : found.kind == 6  ? GameString(texts::ingotName)
                             : found.kind == 11 ? GameString(texts::honourName)
                                                : "";
    line.push_back({formatText("%s*%d", name, +found.count), colours::green});
    log_->add(line);
    if (const Data::CItem* owned = g_player.GetItemById(static_cast<uint16_t>(key->id))) {
      g_player.DestoryAssignItem(owned->uid, Data::EType::Item, 1);
    }
  }
}

}  // namespace Halvorn
