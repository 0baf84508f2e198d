#include "Classes/UI/Battle/NextBattle.h"

#include <functional>
#include <vector>

#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/GameLogic/State/Guide.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/NetWork/Request.h"
#include "Classes/NetWork/WaitState.h"
#include "Classes/Requests/Battle.h"
#include "sdk/Analytics.h"

namespace Halvorn::NextBattle {
namespace {

using namespace Data;
using GameNet::Request;

constexpr uint32_t kNext = 1081, kArena = 1080, kNoble = 1127, kDemons = 1437, kRiver = 1439, kReincarnation = 1535,
                   kDuel = 1476;

struct Selector {
  std::function<bool()> isRequested;
  std::function<bool()> isTitled;  // a stage id of 0 is asked for, but not announced
  std::function<Title()> title;
  std::function<bool()> send;
  std::function<void()> clear;
};

std::string next(const std::string& name) { return GameString(kNext) + std::string(" ") + name; }
std::string boss(uint32_t text) { return std::string(GameString(text)) + "BOSS"; }

std::string me() { return g_player.name; }
std::string strength(const std::string& name, int64_t level, int64_t battleValue) {
  return formatText("%s %d_%d", name, level, battleValue);
}

std::string leader(const GameNet::_SCConvoyTeamInfo& team) { return GameNet::textOf(team.members[0].name); }

void clearDuels() {
  g_battle.iPlunderTeamId = 0;
  g_battle.bIsBoss = false;
  g_arena.challenged.reset();
}

const Selector noble{
    [] { return g_battle.NobleChapterId >= 0; }, [] { return g_battle.NobleChapterId > 0; },
    [] {
      const auto* row = CGameDataManager::Instance->nobleBattleData.GetNobleBattleById(g_battle.NobleChapterId);
      return Title{boss(kNoble), next(row ? formatText("%s %s", row->house, row->boss) : "")};
    },
    [] { return GameNet::Send_NET_GS_MINGMEN_BATTLE_ENTER(static_cast<uint16_t>(g_battle.NobleChapterId), 0); },
    [] { g_battle.NobleChapterId = -1; }};

const Selector demons{
    [] { return g_battle.DemonsBattleId >= 0; }, [] { return g_battle.DemonsBattleId >= 0; },
    [] {
      const auto* row = CGameDataManager::Instance->heartDemonsBattleData.getHeartDemonsBattleDataByType(
          g_battle.DemonsSelectChapterId);
      const auto stage = static_cast<size_t>(g_battle.DemonsBattleId);
      const auto* line = row && stage < row->stages.size() ? &row->stages[stage] : nullptr;
      return Title{boss(g_battle.isComeFromDemons ? kDemons : kRiver),
                   next(line ? formatText("%s %s", line->texts[0], line->texts[1]) : "")};
    },
    [] {
      return GameNet::Send_NET_GS_DEMONS_BATTLE_ENTER(static_cast<uint16_t>(g_battle.DemonsSelectChapterId),
                                                      static_cast<uint16_t>(g_battle.DemonsBattleId), 0);
    },
    [] { g_battle.DemonsBattleId = -1; }};

const Selector reincarnation{
    [] { return g_battle.ReincarnationBattleId >= 0; }, [] { return g_battle.ReincarnationBattleId > 0; },
    [] {
      const auto* row = CGameDataManager::Instance->reincarnationGuanKaData.getReincarnationGuanKaConfigById(
          g_battle.ReincarnationBattleId);
      return Title{GameString(kReincarnation), next(row ? formatText("%s %s", row->title, row->boss) : "")};
    },
    [] {
      g_battle.isReinBattleBegin = true;
      return GameNet::Send_NET_GS_REINCARNATION_BATTLE_ENTER(static_cast<uint16_t>(g_battle.ReincarnationBattleId), 0);
    },
    [] { g_battle.ReincarnationBattleId = -1; }};

const Selector duel{[] { return g_battle.CrossFightId >= 1; }, [] { return g_battle.CrossFightId > 0; },
                    [] {
                      return Title{GameString(kDuel), next(GameNet::textOf(g_arena.crossPlayerInfo.name))};
                    },
                    [] {
                      const std::string name = GameNet::textOf(g_arena.crossPlayerInfo.name);
                      analytics::Details details{
                          {"name1", me()}, {"name2", name}, {"challenger1", formatText("%s %d", me(), g_player.level)}};
                      if (g_arena.crossPlayerInfo.level > 19)
                        details.push_back({"challenger2", formatText("%s %d", name, +g_arena.crossPlayerInfo.level)});
                      analytics::event("跨服挑战", details);
                      g_battle.mPVPBattleType = 2;
                      g_battle.isBeginCrossBattle = true;
                      return Request(2, 84, 1).U8(1).Send();
                    },
                    [] {
                      clearDuels();
                      g_battle.CrossFightId = -1;
                    }};

const Selector arena{[] { return g_arena.challenged.has_value(); }, [] { return g_arena.challenged.has_value(); },
                     [] {
                       return Title{GameString(kArena), next(GameNet::textOf(g_arena.challenged->name))};
                     },
                     [] {
                       const auto& opponent = g_arena.challenged;
                       const std::string name = GameNet::textOf(opponent->name);
                       analytics::event("竞技场挑战",
                                        {{"name1", me()},
                                         {"name2", name},
                                         {"challenger1", strength(me(), g_player.level, g_player.UpdateBattleValue())},
                                         {"challenger2", strength(name, +opponent->level, +opponent->battleValue)}});
                       g_Allsec = 0;
                       return Request(10, 4, 4).U32(opponent->roleId).Send();
                     },
                     clearDuels};

const Selector escort{[] { return g_battle.iPlunderTeamId != 0; }, [] { return g_battle.iPlunderTeamId != 0; },
                      [] {
                        return Title{"劫镖战斗", next(leader(g_guild.ConvoyTeamInfo))};
                      },
                      [] {
                        const auto& owner = g_guild.ConvoyTeamInfo.members[0];
                        analytics::event(
                            "劫镖", {{"plunder_name", me()},
                                     {"convoy_name", leader(g_guild.ConvoyTeamInfo)},
                                     {"plunder", formatText("%s %d", me(), g_player.level)},
                                     {"convoy", formatText("%s %d_%d_%d", leader(g_guild.ConvoyTeamInfo), +owner.roleId,
                                                           +owner.heroIcon, +owner.level)}});
                        g_Allsec = 0;
                        return Request(25, 6, 4).I32(g_battle.iPlunderTeamId).Send();
                      },
                      clearDuels};

const Selector story{
    [] { return true; }, [] { return true; },
    [] {
      const auto* row =
          CGameDataManager::Instance->chapterBaseDataList.GetChapterBaseByID(g_campaign.LastSelectChapter);
      const std::string name = row ? row->name : "";
      return Title{name, row ? next(g_battle.bIsBoss ? name + " BOSS" : name) : ""};
    },
    [] {
      const bool isBoss = g_battle.bIsBoss && g_player.bossAttempts > 0;
      if (isBoss) g_battle.isBossBattling = true;
      g_battle.guanka = true;
      g_Allsec = 0;
      return GameNet::Send_NET_GS_BATTLE_ENTER(static_cast<uint16_t>(g_campaign.LastSelectChapter), isBoss);
    },
    [] {
      clearDuels();
      g_battle.CrossFightId = -1;
    }};

// The request and the announcement look at the selectors in different orders.
const std::vector<const Selector*>& requestOrder() {
  static const std::vector<const Selector*> order{&noble, &demons, &reincarnation, &duel, &arena, &escort, &story};
  return order;
}
const std::vector<const Selector*>& titleOrder() {
  static const std::vector<const Selector*> order{&arena, &escort, &noble, &demons, &reincarnation, &duel, &story};
  return order;
}

// The guide's battle, if it asked for one, counts as fought, and the wait overlay lingers while the stage loads.
void choose() {
  g_guide.bTiaoZhan = true;
  g_battle.guanka = true;
  g_battle.NobleChapterId = -1;
  clearDuels();
}

}  // namespace

void chooseChapter(int chapter, bool boss) {
  choose();
  g_battle.CrossFightId = -1;
  g_battle.bIsBoss = boss;
  g_campaign.LastSelectChapter = chapter;
}

void chooseNobleHouse(int stage) {
  choose();
  g_battle.NobleChapterId = stage;
}

Title title() {
  for (const Selector* selector : titleOrder()) {
    if (!selector->isTitled()) continue;
    Title title = selector->title();
    title.isChosen = selector != &story || g_battle.bIsBoss;
    return title;
  }
  return {};
}

bool request() {
  for (const Selector* selector : requestOrder()) {
    if (!selector->isRequested()) continue;
    const bool sent = selector->send();
    selector->clear();
    return sent;
  }
  return false;
}

void forget() {
  g_battle.isBossBattling = false;
  g_battle.mPVPBattleType = 0;
}

}  // namespace Halvorn::NextBattle
