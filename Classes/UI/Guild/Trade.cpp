#include "Classes/UI/Guild/Trade.h"

#include <algorithm>
#include <ranges>

#include "Classes/Base/Popups.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Guild/GHBusinessAttackLayer.h"
#include "Classes/UI/Guild/GHBusinessCaiyaoLayer.h"
#include "Classes/UI/Guild/GHBusinessDefenseLayer.h"
#include "Classes/UI/Guild/GHBusinessMainLayer.h"
#include "Classes/UI/Guild/GHBusinessSkillLayer.h"

namespace Halvorn {
namespace {

using Data::g_player, Data::g_united;
using GameNet::Request, GameNet::Wait;

namespace texts {
constexpr uint32_t silver = 498, gained = 777, fewFunds = 897, lowVip = 1098, noHerbHero = 1368, noCamp = 1372,
                   lowGuild = 1386, member = 1398, lowSkill = 1400, cannot = 1401, skillLevel = 1409, ingots = 1410,
                   skillRose = 1411, repelled = 1412, robbed = 1413, took = 1415, escorting = 1422, roadNeeds = 2210;
}

std::string rewardLine(const GameNet::_RewardBase& reward) {
  const auto* item = tables().itemBaseDataList.GetItemBaseByID(reward.id);
  const std::string count = "*" + std::to_string(reward.count);
  if (reward.kind == Thing::Ingots) return GameString(texts::ingots) + count;
  if (reward.kind == Thing::Silver) return GameString(texts::silver) + count;
  return reward.kind == Thing::Item && item ? GameString(texts::gained) + std::string(item->name) + count : "";
}

std::vector<std::string> splitAt(const std::string& text, char mark) {
  std::vector<std::string> parts;
  for (size_t from = 0; from < text.size();) {
    const size_t end = std::min(text.find(mark, from), text.size());
    parts.push_back(text.substr(from, end - from));
    from = end + 1;
  }
  return parts;
}

// The player's own escort comes first, one that is back before all others; else who is free, best of all if he has
// learnt it.
int slotToOpen() {
  const auto urgency = [](int slot) {
    const auto* team = escortOf(slot);
    const Data::CHero* hero = g_player.GetBag().getHero(slot);
    if (!team) return !hero ? -1 : qualityOf(*hero, TradeKind::Escort) > 0 ? 2 : 1;
    if (!isOwn(*team)) return 0;
    return secondsLeft(team->mapId, team->elapsed) > 0 ? 3 : 4;
  };
  const int partners = tables().heroBaseDataList.partnerCount();
  return std::ranges::max(std::views::iota(0, partners + 1), {}, urgency);
}

// An escort under way can always be seen, whatever has become of the guild and the player since.
void openEscort(int slot, int place) {
  if (!escortOf(slot)) {
    if (!hasCamp()) return;
    const auto* allowed = tables().businessVipData.GetBusinessVipData(g_player.vipLevel);
    if (!allowed || place >= allowed->teams) return showTip(texts::lowVip);
  }
  openPopup<CGHBusinessDefenseLayer>(slot);
}

}  // namespace

const _SSociatyConvoyData* nextCamp() {
  const CSociatyConvoyData& camps = tables().sociatyConvoyData;
  return g_united.campLevel < camps.size() ? camps.GetSociatyConvoyData(g_united.campLevel + 1) : nullptr;
}

bool hasCamp() {
  if (g_united.campLevel < 1) showTip(texts::noCamp);
  return g_united.campLevel >= 1;
}

std::string mapPicture(int map) { return formatText("texture/picture/escort_btn_%d.png", map); }

const _SBusinessSkillBase* tradeSkill(TradeKind kind) {
  return tables().businessSkillBaseData.GetBusinessSkillData(numberOf(kind));
}

bool canLearn(const Data::CHero& hero, TradeKind kind) {
  return tables().businessSkillRoleData.CheckRoleHaveSKill(hero.GetID(), numberOf(kind));
}

size_t qualityOf(const Data::CHero& hero, TradeKind kind) { return hero.GetHeroBusinessSkillQuality(numberOf(kind)); }

std::string tradeQuality(const Data::CHero& hero, TradeKind kind) {
  const auto* row = tradeSkill(kind);
  const size_t quality = qualityOf(hero, kind);
  return row && quality < row->qualities.size() ? row->qualities[quality].name : "";
}

std::string escortQuality(const Data::CHero& hero) {
  return tradeQuality(hero, TradeKind::Escort) + GameString(texts::escorting);
}

bool mayWork(const Data::CHero& hero, TradeKind kind, int map) {
  const auto* row = tradeSkill(kind);
  if (!row) return false;
  if (!canLearn(hero, kind)) {
    showTip(texts::cannot, hero.GetItemName(), row->name);
    return false;
  }
  const size_t quality = qualityOf(hero, kind);
  const auto allows = [map](const auto& each) { return each.maps[static_cast<uint8_t>(map)]; };
  if (quality < row->qualities.size() && allows(row->qualities[quality])) return true;
  const auto needed = std::ranges::find_if(row->qualities, allows);
  const std::string refusal = gameText(texts::lowSkill, row->name);
  ShowSystemTips(needed == row->qualities.end() ? refusal : gameText(texts::roadNeeds, refusal, needed->name));
  return false;
}

int64_t secondsLeft(int map, uint32_t elapsed) {
  const auto* row = tables().businessMapData.GetBusinessMapInfoById(map);
  return row ? int64_t{row->duration} - elapsed : 0;
}

std::string timeToGo(int64_t seconds) {
  if (seconds <= 0) return "--------";
  constexpr uint32_t kDays = 417, kHours = 418, kMinutes = 419, kSeconds = 1129;
  const auto part = [](int64_t count, uint32_t unit) {
    return count > 0 ? formatText("%d%s", count, GameString(unit)) : std::string();
  };
  return part(seconds / 86400, kDays) + part(seconds / 3600 % 24, kHours) + part(seconds / 60 % 60, kMinutes) +
         part(seconds % 60, kSeconds);
}

bool isOwn(const GameNet::_SCConvoyTeamInfo& team) { return team.members[0].roleId == g_player.roleId; }

bool mayLeadAnother() {
  const auto* allowed = tables().businessVipData.GetBusinessVipData(g_player.vipLevel);
  return allowed && std::ranges::count_if(g_united.getConvoyTeams(), isOwn) < allowed->teams;
}

GameNet::_SCConvoyTeamInfo* escortOf(int slot) {
  const Data::CHero* hero = g_player.GetBag().getHero(slot);
  if (!hero) return nullptr;
  const auto isHe = [&](const GameNet::_SConvoyMember& member) {
    return member.roleId == g_player.roleId && member.heroIcon == hero->GetIconId();
  };
  auto& teams = g_united.getConvoyTeams();
  const auto team =
      std::ranges::find_if(teams, [&](const auto& each) { return std::ranges::any_of(each.members, isHe); });
  return team == teams.end() ? nullptr : &*team;
}

std::vector<uint16_t> GetCaiyaoHeroVec() {
  constexpr uint16_t kNotYet = 1000;
  const int partners = tables().heroBaseDataList.partnerCount();
  std::vector<uint16_t> heroes;
  for (int slot = 1; slot <= partners; ++slot) {
    const Data::CHero* hero = g_player.GetBag().getHero(slot);
    if (!hero || !canLearn(*hero, TradeKind::Herbs)) continue;
    heroes.push_back(hero->isUnlocked() ? hero->GetID() : kNotYet);
  }
  return heroes;
}

bool hasGatherer() {
  return std::ranges::any_of(GetCaiyaoHeroVec(), [](uint16_t id) { return g_player.GetHeroById(id); });
}

std::string linesOf(const TradeReport& report) {
  constexpr size_t kMostLines = 14;
  std::vector<std::string> lines;
  const Data::CHero* hero = g_player.GetHeroById(report.hero);
  const auto* row = tables().heroBaseDataList.GetHeroBaseByID(report.hero);
  const auto* skill = tradeSkill(report.kind);
  if (row) lines.push_back(hero ? hero->GetItemName() : row->name);
  if (skill && report.kind == TradeKind::Escort) {
    lines.push_back(gameText(texts::skillLevel, report.former, skill->name));
  }
  lines.push_back(GameString(texts::took) + timeToGo(report.seconds));
  for (const GameNet::_RewardBase& reward : report.rewards) {
    lines.push_back(rewardLine(reward));
  }
  if (skill && report.level > report.former) {
    lines.push_back(gameText(texts::skillRose, skill->name, report.level - report.former));
  }
  for (const std::string& attack : splitAt(report.attacks, '|')) {
    const auto fields = splitAt(attack, '#');
    if (fields.size() < 3) continue;
    const bool isRobbed = std::atoi(fields[2].c_str()) != 0 && fields.size() > 3;
    lines.push_back(isRobbed ? gameText(texts::robbed, fields[0], fields[3]) : gameText(texts::repelled, fields[0]));
  }
  std::erase(lines, "");
  if (lines.size() > kMostLines) lines.resize(kMostLines);
  std::string text;
  for (const std::string& line : lines) {
    text += (text.empty() ? "" : "\n") + line;
  }
  return text;
}

CGHTeamPlace::CGHTeamPlace() {
  onClick("OnPlace_Click", [this](engine::Node*) {
    if (tapped_) tapped_();
  });
}

void CGHTeamPlace::show(const GameNet::_SConvoyMember& member, const std::string& whenFree) {
  const bool isTaken = member.roleId != 0 && member.heroIcon != 0;
  showHead(head, isTaken ? HeroLook{.icon = member.heroIcon, .reincarnation = member.reincarnation} : HeroLook{});
  std::string who = isTaken ? gameText(texts::member, GameNet::textOf(member.name), +member.level) : "";
  if (const size_t gap = who.rfind(' '); gap != who.npos) who[gap] = '\n';  // too wide for one line
  name->setText(who);
  shrinkToWidth(name, 82);
  status->setText(isTaken ? "" : whenFree);
}

void openTradeMain() { openPopup<CGHBusinessMainLayer>(); }

void openTradeSkills() { openPopup<CGHBusinessSkillLayer>(); }

void openEscort() { openEscort(slotToOpen(), 0); }

void openEscort(int slot) { openEscort(slot, slot); }

void openRobbery() {
  if (hasCamp()) openPopup<CGHBusinessAttackLayer>();
}

bool openHerbs(size_t slot) {
  const std::vector<uint16_t> heroes = GetCaiyaoHeroVec();
  const Data::CHero* hero = slot < heroes.size() ? g_player.GetHeroById(heroes[slot]) : nullptr;
  for (size_t i = 0; !hero && i < heroes.size(); ++i) {
    hero = g_player.GetHeroById(heroes[i]);
  }
  if (hero) {
    openPopup<CGHBusinessCaiyaoLayer>(hero->uid);
  } else {
    showTip(texts::noHerbHero);
  }
  return hero;
}

void raiseCamp() {
  if (isWaitingForReply()) return;
  playClickSound();
  const auto* next = nextCamp();
  if (!next) return;
  if (g_united.level < next->guildLevel) return showTip(texts::lowGuild, next->guildLevel);
  if (static_cast<int64_t>(g_united.fund) < next->price) return showTip(texts::fewFunds);
  Request(25, 1, 1).U8(static_cast<uint8_t>(g_united.campLevel)).Send(Wait::SpinnerAfterSecond);
  ignoreRepeatedTaps();
}

}  // namespace Halvorn
