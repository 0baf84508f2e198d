#include <algorithm>

#include "Classes/Base/Popups.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Logger.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/United.h"
#include "Classes/Replies/AwaitedScreens.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Replies/Opponents.h"
#include "Classes/Replies/Rewards.h"
#include "Classes/Requests/Player.h"
#include "Classes/UI/Guild/GHBusinessAttackLayer.h"
#include "Classes/UI/Guild/GHBusinessCaiyaoLayer.h"
#include "Classes/UI/Guild/GHBusinessDefenseLayer.h"

// The trade of the guilds. Main id 24: what heroes know of it, and the herbs they gather. Main id 25: escorts.
namespace Halvorn::GameNet {
namespace {

using Data::g_guild, Data::g_united, Data::g_player;

void setSkillLevel(uint16_t heroId, TradeKind kind, uint8_t level) {
  constexpr uint32_t kRose = 1411;
  const uint8_t number = numberOf(kind);
  Data::CHero* hero = g_player.GetHeroById(heroId);
  const int former = hero ? hero->GetHeroBusinessSkillLevel(number) : level;
  if (former == level) return;
  hero->SetHeroBusinessSkill(number, hero->GetHeroBusinessSkillQuality(number), level);
  const auto* row = tables().businessSkillLearnData.GetBusinessSkillLearnData(number);
  if (row) showTip(kRose, row->name, level - former);
}

uint8_t skillLevel(uint16_t heroId, TradeKind kind) {
  const Data::CHero* hero = g_player.GetHeroById(heroId);
  return hero ? hero->GetHeroBusinessSkillLevel(numberOf(kind)) : 0;
}

// --- Skills

void Recv_NET_GS_Business_Skill_Info(Net::Reader& in) {
  struct [[gnu::packed]] Skill {
    uint8_t kind, quality, level;
  };
  const uint8_t heroes = in.U8();
  for (int i = 0; i < heroes && in.BytesLeft() > 0; ++i) {
    Data::CHero* hero = g_player.GetHeroById(in.U16());
    for (const Skill& skill : in.Records<Skill>(in.U8())) {
      if (hero && (skill.kind == 1 || skill.kind == 2)) {
        hero->SetHeroBusinessSkill(skill.kind, skill.quality, skill.level);
      }
    }
  }
}

void Recv_NET_GS_Business_Skill_Learn(Net::Reader& in) {
  constexpr uint32_t kLearnt = 1418, kRaised = 1419;
  struct [[gnu::packed]] Material {
    uint64_t uid;
    uint8_t kind;
    uint32_t left;
  };
  Data::CHero* hero = g_player.GetHero(in.U64());
  const uint8_t kind = in.U8(), quality = in.U8();
  const auto* row = tables().businessSkillBaseData.GetBusinessSkillData(kind);
  if (!hero) return;
  if ((kind == 1 || kind == 2) && hero->GetHeroBusinessSkillQuality(kind) < quality) {
    hero->SetHeroBusinessSkill(kind, quality, hero->GetHeroBusinessSkillLevel(kind));
    if (row && quality == 1) showTip(kLearnt, row->name);
    if (row && quality > 1 && quality < row->qualities.size())
      showTip(kRaised, row->name, row->qualities[quality].name);
  }
  for (const Material& material : in.Records<Material>(in.U8())) {
    if (material.kind == Thing::Item) g_player.SetPile(material.uid, material.left);
  }
}

// --- Herbs

void Recv_NET_GS_Business_Herbs_State(Net::Reader& in) {
  const uint16_t hero = in.U16();
  in.Skip(1);
  const uint8_t map = in.U8(), state = in.U8();
  const uint32_t elapsed = in.U32();
  if (hero == 0) return;
  const bool isKnown = state <= Data::HerbTrip::Finished;
  if (!isKnown) Logger::LogInfo("---------获取服务器采药状态出错,状态：%d----------", +state);
  g_guild.HerbTrips[hero] = {map, isKnown ? static_cast<Data::HerbTrip::State>(state) : Data::HerbTrip::Idle, elapsed};
  if (auto* screen = findOpenScreen<CGHBusinessCaiyaoLayer>()) screen->stateCame(hero);
}

void Recv_NET_GS_Business_Herbs_Start(Net::Reader&) {}  // the state follows

void Recv_NET_GS_Business_Herbs_Record(Net::Reader& in) {
  TradeReport report{.hero = in.U16(), .kind = TradeKind::Herbs};
  in.Skip(2);
  report.seconds = in.U32();
  report.former = skillLevel(report.hero, TradeKind::Herbs);
  report.level = in.U8();
  for (const _RewardBase& reward : in.Records<_RewardBase>(in.U8())) {
    const auto same = std::ranges::find_if(
        report.rewards, [&](const _RewardBase& other) { return other.kind == reward.kind && other.id == reward.id; });
    if (same == report.rewards.end()) {
      report.rewards.push_back(reward);
    } else {
      same->count += reward.count;
    }
  }
  std::ranges::stable_sort(report.rewards, {}, [](const _RewardBase& reward) { return +reward.id; });
  if (auto* screen = findOpenScreen<CGHBusinessCaiyaoLayer>()) screen->showReport(report);
}

void Recv_NET_GS_Business_Herbs_Award(Net::Reader& in) {
  const uint16_t hero = in.U16();
  const uint8_t level = in.U8();
  setSkillLevel(hero, TradeKind::Herbs, level);
  std::ranges::for_each(ReadRewards(in, in.U8()), addRewardWithTip);
}

// --- Escorts

void Recv_NET_GS_Sociaty_Convoy_Up(Net::Reader& in) {
  constexpr uint32_t kRaised = 1389;
  g_united.campLevel = in.I8();
  showTip(kRaised);
}

void Recv_NET_GS_Convoy_Create_Team(Net::Reader&) {}

void Recv_NET_GS_Convoy_Join_Team(Net::Reader& in) {
  constexpr int kFirstHero = 0;
  const auto* team = g_united.getConvoyTeamById(in.U32());
  team ? openOrReplaceIfAwaited<CGHBusinessDefenseLayer>(*team)
       : openOrReplaceIfAwaited<CGHBusinessDefenseLayer>(kFirstHero);
}

void Recv_NET_GS_Convoy_Team_Invite(Net::Reader& in) {
  const auto escort = in.Read<_SCConvoyTeamInfo>();
  const auto* renewed = findRequestContext<Data::RenewedEscort>();
  if (!renewed) return openOrReplaceIfAwaited<CGHBusinessDefenseLayer>(escort);
  // The player may be choosing a hero for the next place already.
  if (auto* screen = findOpenScreen<CGHBusinessDefenseLayer>(); screen && screen->isAbout(renewed->id)) {
    screen->Initialize(escort);
  }
}

// All that are under way. The end of another one may have been lost with a connection.
void Recv_NET_GS_Convoy_Team_Info(Net::Reader& in) {
  const std::vector<_SCConvoyTeamInfo> teams = in.Records<_SCConvoyTeamInfo>(in.U8());
  std::erase_if(g_united.getConvoyTeams(), [&](const _SCConvoyTeamInfo& known) {
    return std::ranges::none_of(teams, [&](const _SCConvoyTeamInfo& team) { return team.id == known.id; });
  });
  for (const _SCConvoyTeamInfo& team : teams) {
    g_united.refreshConvoyTeams(team);
  }
}

void Recv_NET_GS_Convoy_Team_Refresh(Net::Reader& in) { g_united.refreshConvoyTeams(in.Read<_SCConvoyTeamInfo>()); }

void Recv_NET_GS_Convoy_Record(Net::Reader& in) {
  TradeReport report{.kind = TradeKind::Escort, .former = in.U8()};
  report.seconds = in.U32();
  report.rewards = in.Records<_RewardBase>(in.U8());
  report.hero = in.U16();
  report.level = in.U8();
  report.attacks = in.UnterminatedText(500);
  const auto* escort = findRequestContext<Data::ReportedEscort>();
  auto* screen = findOpenScreen<CGHBusinessDefenseLayer>();
  if (screen && escort && screen->isAbout(escort->id)) screen->showReport(report);
}

void Recv_NET_GS_Convoy_Award(Net::Reader& in) {
  const uint32_t team = in.U32();
  std::ranges::for_each(ReadRewards(in, in.U8()), addRewardWithTip);
  const uint16_t hero = in.U16();
  setSkillLevel(hero, TradeKind::Escort, in.U8());
  g_united.deleteConvoyTeamById(team);
  if (auto* screen = findOpenScreen<CGHBusinessDefenseLayer>()) screen->finished(team);
}

// --- Robberies

void Recv_NET_GS_Convoy_Times(Net::Reader& in) { g_player.robberiesLeft = in.U8(); }

void Recv_NET_GS_Convoy_Search(Net::Reader& in) {
  const bool isFound = in.U8() == 0;
  if (isFound) g_guild.ConvoyTeamInfo = in.Read<_SCConvoyTeamInfo>();
  if (auto* screen = findOpenScreen<CGHBusinessAttackLayer>()) screen->found(isFound ? in.U32() : 0);
}

void Recv_NET_GS_Convoy_Battle(Net::Reader& in) {
  Data::g_battle.queue.resumeLateBattle();  // before its report, which has to name whom he has robbed
  g_guild.PlunderInfo = in.Read<EscortDefender>();
  Data::g_battle.mPVPBattleType = Data::BattleState::ForEscort;
  const auto& defender = g_guild.PlunderInfo.hero;
  const auto life = static_cast<int32_t>(defender.life);
  if (defender.id != 0) setSecondTeamUnit(0, {defender.id, life, life, 0, 0});
}

// Whatever cannot be had is left out, and the rest still comes.
void Recv_NET_GS_Convoy_Battle_Result(Net::Reader& in) {
  _PlunderReportInfo report{};
  report.won = in.U8();
  std::copy_n(Data::robbedEscort().members[0].name, sizeof report.name, report.name);
  if (report.won) {
    g_guild.PlunderDrops.clear();
    auto* line = report.loot;
    for (const Reward& reward : ReadRewards(in, in.U8())) {
      const auto* item = reward.kind == Thing::Item ? tables().itemBaseDataList.GetItemBaseByID(reward.id) : nullptr;
      const auto* piece =
          reward.kind == Thing::Equip ? tables().equipBaseDataList.GetEquipBaseByID(reward.id) : nullptr;
      const bool isMoney = reward.kind == Thing::Ingots || reward.kind == Thing::Silver;
      if (!item && !piece && !isMoney) continue;
      if (!isMoney) addReward(reward);  // the end of the fight tells of it
      g_guild.PlunderDrops.push_back(reward);
      if (line == std::end(report.loot)) continue;
      const std::string name = item ? item->name : piece ? piece->name : "";
      line->kind = reward.kind;
      line->count = reward.count;
      name.copy(line->name, sizeof line->name - 1);
      ++line;
    }
  }
  g_guild.PlunderReports.push_back(report);
}

}  // namespace

void initialize_NMT_GS_BusinessSkill(MessageTable& table) {
  table.Register(1, Recv_NET_GS_Business_Skill_Info);
  table.Register(2, Recv_NET_GS_Business_Skill_Learn);
  table.Register(3, Recv_NET_GS_Business_Herbs_State);
  table.Register(4, Recv_NET_GS_Business_Herbs_Start);
  table.Register(5, Recv_NET_GS_Business_Herbs_Record);
  table.Register(6, Recv_NET_GS_Business_Herbs_Award);
}

void initialize_NMT_GS_Convoy(MessageTable& table) {
  table.Register(1, Recv_NET_GS_Sociaty_Convoy_Up);
  table.Register(2, Recv_NET_GS_Convoy_Create_Team);
  table.Register(3, Recv_NET_GS_Convoy_Join_Team);
  table.Register(4, Recv_NET_GS_Convoy_Team_Invite);
  table.Register(5, Recv_NET_GS_Convoy_Search);
  table.Register(6, Recv_NET_GS_Convoy_Battle);
  table.Register(7, Recv_NET_GS_Convoy_Award);
  table.Register(8, Recv_NET_GS_Convoy_Record);
  table.Register(9, Recv_NET_GS_Convoy_Team_Info);
  table.Register(10, Recv_NET_GS_Convoy_Times);
  table.Register(11, Recv_NET_GS_Convoy_Team_Refresh);
  table.Register(12, Recv_NET_GS_Convoy_Battle_Result);
}

}  // namespace Halvorn::GameNet
