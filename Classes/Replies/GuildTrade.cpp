#include <algorithm>
#include <iterator>
#include <string_view>
#include <vector>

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
#include "Classes/UI/Guild/GHBusinessAttackLayer.h"
#include "Classes/UI/Guild/GHBusinessCaiyaoLayer.h"
#include "Classes/UI/Guild/GHBusinessDefenseLayer.h"

// Messages about the guild's trade. Main id 24: the heroes' trade skills, and their trips to gather herbs. Main id 25:
// escorts (transports of goods that members protect with their heroes), and robberies of other guilds' escorts.
namespace Halvorn::GameNet {
namespace {

using Data::g_guild, Data::g_united, Data::g_player;

// --- Trade skills: a hero can have one for escorts and one for herb trips ---

// Returns whether a number from a message is a valid TradeKind.
bool isTradeKind(uint8_t number) {
  return number == numberOf(TradeKind::Escort) || number == numberOf(TradeKind::Herbs);
}

// Returns the level of a hero's trade skill. Returns 0 if the player doesn't have the hero.
uint8_t tradeSkillLevel(uint16_t heroId, TradeKind kind) {
  const Data::CHero* hero = g_player.GetHeroById(heroId);
  return hero ? hero->GetHeroBusinessSkillLevel(numberOf(kind)) : 0;
}

// Sets the level of a hero's trade skill, and shows a tip if it has changed.
void setTradeSkillLevel(uint16_t heroId, TradeKind kind, uint8_t newLevel) {
  constexpr uint32_t kLevelsGainedText = 1411;
  const uint8_t kindNumber = numberOf(kind);
  Data::CHero* hero = g_player.GetHeroById(heroId);
  if (!hero) return;
  const int formerLevel = hero->GetHeroBusinessSkillLevel(kindNumber);
  if (formerLevel == newLevel) return;

  const uint8_t quality = hero->GetHeroBusinessSkillQuality(kindNumber);
  hero->SetHeroBusinessSkill(kindNumber, quality, newLevel);
  const auto* row = tables().businessSkillLearnData.GetBusinessSkillLearnData(kindNumber);
  if (row) showTip(kLevelsGainedText, row->name, newLevel - formerLevel);
}

// Handles the trade skills of all heroes.
void Recv_NET_GS_Business_Skill_Info(Net::Reader& in) {
  struct [[gnu::packed]] TradeSkill {
    uint8_t kind;
    uint8_t quality;
    uint8_t level;
  };
  const uint8_t heroCount = in.U8();
  for (int i = 0; i < heroCount && in.BytesLeft() > 0; ++i) {
    const uint16_t heroId = in.U16();
    const uint8_t skillCount = in.U8();
    Data::CHero* hero = g_player.GetHeroById(heroId);
    for (const TradeSkill& skill : in.Records<TradeSkill>(skillCount)) {
      if (hero && isTradeKind(skill.kind)) hero->SetHeroBusinessSkill(skill.kind, skill.quality, skill.level);
    }
  }
}

// Shows a tip about a trade skill whose quality has risen to `quality`. The first quality means that the hero has just
// learned the skill.
void showNewQuality(const _SBusinessSkillBase& skill, uint8_t quality) {
  constexpr uint32_t kLearnedText = 1418, kQualityRaisedText = 1419;
  constexpr uint8_t kFirstQuality = 1;
  if (quality == kFirstQuality) {
    showTip(kLearnedText, skill.name);
  } else if (quality > kFirstQuality && quality < skill.qualities.size()) {
    showTip(kQualityRaisedText, skill.name, skill.qualities[quality].name);
  }
}

// Handles the reply after a hero has learned a trade skill or raised its quality, which uses up materials.
void Recv_NET_GS_Business_Skill_Learn(Net::Reader& in) {
  struct [[gnu::packed]] UsedMaterial {
    uint64_t uid;
    uint8_t kind;  // a ThingKind
    uint32_t countLeft;
  };
  const uint64_t heroUid = in.U64();
  const uint8_t tradeKind = in.U8();
  const uint8_t newQuality = in.U8();
  const auto* skillRow = tables().businessSkillBaseData.GetBusinessSkillData(tradeKind);
  Data::CHero* hero = g_player.GetHero(heroUid);
  if (!hero) return;

  const bool hasQualityRisen = isTradeKind(tradeKind) && hero->GetHeroBusinessSkillQuality(tradeKind) < newQuality;
  if (hasQualityRisen) {
    const uint8_t level = hero->GetHeroBusinessSkillLevel(tradeKind);
    hero->SetHeroBusinessSkill(tradeKind, newQuality, level);
    if (skillRow) showNewQuality(*skillRow, newQuality);
  }

  const uint8_t materialCount = in.U8();
  for (const UsedMaterial& material : in.Records<UsedMaterial>(materialCount)) {
    if (material.kind == Thing::Item) g_player.SetPile(material.uid, material.countLeft);  // only items have piles
  }
}

// Reads a list of rewards, and gives them to the player with a tip for each.
void receiveRewards(Net::Reader& in) {
  const uint8_t count = in.U8();
  for (const Reward& reward : ReadRewards(in, count)) {
    addRewardWithTip(reward);
  }
}

// --- Herb trips ---

// Handles the state of a hero's herb trip. An unknown state counts as Idle.
void Recv_NET_GS_Business_Herbs_State(Net::Reader& in) {
  const uint16_t heroId = in.U16();
  in.Skip(1);  // unused
  const uint8_t map = in.U8();
  const uint8_t state = in.U8();
  const uint32_t elapsedSeconds = in.U32();
  if (heroId == 0) return;

  auto tripState = Data::HerbTrip::Idle;
  if (state <= Data::HerbTrip::Finished) {
    tripState = static_cast<Data::HerbTrip::State>(state);
  } else {
    Logger::LogInfo("---------获取服务器采药状态出错,状态：%d----------", state);
  }
  g_guild.HerbTrips[heroId] = {map, tripState, elapsedSeconds};
  if (auto* screen = findOpenScreen<CGHBusinessCaiyaoLayer>()) screen->onTripStateReceived(heroId);
}

// Reply after a hero has set out to gather herbs. The client ignores it: another message contains the trip's state.
constexpr Handler Recv_NET_GS_Business_Herbs_Start = ignore;

// Adds a reward to the list. If the list already has a reward with the same kind and id, only raises its count.
void addOrIncrease(std::vector<_RewardBase>& rewards, const _RewardBase& reward) {
  const auto isSameThing = [&](const _RewardBase& other) { return other.kind == reward.kind && other.id == reward.id; };
  const auto sameThing = std::ranges::find_if(rewards, isSameThing);
  if (sameThing == rewards.end()) {
    rewards.push_back(reward);
  } else {
    sameThing->count += reward.count;
  }
}

// Handles the report of a finished herb trip. The report lists the rewards by id, and adds up equal ones. The player
// receives them once he has read the report: see Recv_NET_GS_Business_Herbs_Award.
void Recv_NET_GS_Business_Herbs_Record(Net::Reader& in) {
  TradeReport report{.kind = TradeKind::Herbs};
  report.heroId = in.U16();
  in.Skip(2);  // unused
  report.duration = in.U32();
  report.formerSkillLevel = tradeSkillLevel(report.heroId, TradeKind::Herbs);
  report.newSkillLevel = in.U8();

  const uint8_t rewardCount = in.U8();
  for (const _RewardBase& reward : in.Records<_RewardBase>(rewardCount)) {
    addOrIncrease(report.rewards, reward);
  }
  const auto idOf = [](const _RewardBase& reward) { return reward.id; };
  std::ranges::stable_sort(report.rewards, {}, idOf);
  if (auto* screen = findOpenScreen<CGHBusinessCaiyaoLayer>()) screen->showReport(report);
}

// Handles the rewards of a herb trip, after the player has read its report.
void Recv_NET_GS_Business_Herbs_Award(Net::Reader& in) {
  const uint16_t heroId = in.U16();
  const uint8_t skillLevel = in.U8();
  setTradeSkillLevel(heroId, TradeKind::Herbs, skillLevel);
  receiveRewards(in);
}

// --- Escorts ---

// Handles the reply after the player has raised the level of the guild's trade camp.
void Recv_NET_GS_Sociaty_Convoy_Up(Net::Reader& in) {
  constexpr uint32_t kCampRaisedText = 1389;
  g_united.campLevel = in.I8();
  showTip(kCampRaisedText);
}

// Reply after the player has sent an escort on its way. The client ignores it, because another message contains the
// escort's data.
constexpr Handler Recv_NET_GS_Convoy_Create_Team = ignore;

// Handles the reply after the player's hero has joined an escort. Opens the popup that shows this escort.
void Recv_NET_GS_Convoy_Join_Team(Net::Reader& in) {
  const uint32_t escortId = in.U32();
  if (const auto* escort = g_united.getConvoyTeamById(escortId)) {
    openOrReplaceIfAwaited<CGHBusinessDefenseLayer>(*escort);
  } else {
    // The client has no data of this escort. So the popup shows the lead hero's escort, or lets him begin a new one.
    constexpr int kLeadHeroSlot = 0;
    openOrReplaceIfAwaited<CGHBusinessDefenseLayer>(kLeadHeroSlot);
  }
}

// Handles the state of a single escort, which the client has requested for one of two reasons:
// - The player has tapped a call for help in the chat. Then the popup with this escort opens.
// - The popup is already open, and needs new data. Only this request has a context.
void Recv_NET_GS_Convoy_Team_Invite(Net::Reader& in) {
  const auto escort = in.Read<_SCConvoyTeamInfo>();
  const auto* requestOfOpenPopup = findRequestContext<Data::RenewedEscort>();
  if (!requestOfOpenPopup) return openOrReplaceIfAwaited<CGHBusinessDefenseLayer>(escort);

  // The open popup is updated and not replaced, because the player may be choosing a hero for this escort.
  auto* popup = findOpenScreen<CGHBusinessDefenseLayer>();
  if (popup && popup->showsEscort(requestOfOpenPopup->id)) popup->Initialize(escort);
}

bool containsEscort(const std::vector<_SCConvoyTeamInfo>& escorts, uint32_t escortId) {
  return std::ranges::any_of(escorts, [=](const _SCConvoyTeamInfo& escort) { return escort.id == escortId; });
}

// Handles the list of all escorts in which the player has a hero. If a stored escort is missing in the list, it has
// ended, and the message about its end was lost with the connection. Such escorts are removed.
void Recv_NET_GS_Convoy_Team_Info(Net::Reader& in) {
  const uint8_t count = in.U8();
  const std::vector<_SCConvoyTeamInfo> escorts = in.Records<_SCConvoyTeamInfo>(count);

  const auto hasEnded = [&](const _SCConvoyTeamInfo& stored) { return !containsEscort(escorts, stored.id); };
  std::erase_if(g_united.getConvoyTeams(), hasEnded);
  for (const _SCConvoyTeamInfo& escort : escorts) {
    g_united.refreshConvoyTeams(escort);
  }
}

// Handles the new state of an escort in which the player has a hero.
void Recv_NET_GS_Convoy_Team_Refresh(Net::Reader& in) { g_united.refreshConvoyTeams(in.Read<_SCConvoyTeamInfo>()); }

// Handles the report of a finished escort. The report lists the rewards, but the player only receives them once he has
// read it: see Recv_NET_GS_Convoy_Award.
void Recv_NET_GS_Convoy_Record(Net::Reader& in) {
  constexpr size_t kAttacksField = 500;  // bytes
  TradeReport report{.kind = TradeKind::Escort};
  report.formerSkillLevel = in.U8();
  report.duration = in.U32();
  const uint8_t rewardCount = in.U8();
  report.rewards = in.Records<_RewardBase>(rewardCount);
  report.heroId = in.U16();
  report.newSkillLevel = in.U8();
  report.attacks = in.UnterminatedText(kAttacksField);

  const auto* request = findRequestContext<Data::ReportedEscort>();
  auto* popup = findOpenScreen<CGHBusinessDefenseLayer>();
  if (popup && request && popup->showsEscort(request->id)) popup->showReport(report);
}

// Handles the player's rewards for a finished escort, after he has read its report.
void Recv_NET_GS_Convoy_Award(Net::Reader& in) {
  const uint32_t escortId = in.U32();
  receiveRewards(in);
  const uint16_t heroId = in.U16();
  const uint8_t skillLevel = in.U8();
  setTradeSkillLevel(heroId, TradeKind::Escort, skillLevel);

  g_united.deleteConvoyTeamById(escortId);
  if (auto* popup = findOpenScreen<CGHBusinessDefenseLayer>()) popup->onRewardsReceived(escortId);
}

// --- Robberies ---

// Handles the number of robberies that the player has left today.
void Recv_NET_GS_Convoy_Times(Net::Reader& in) { g_player.robberiesLeft = in.U8(); }

// Handles the reply after the player has searched for an escort that he can rob.
void Recv_NET_GS_Convoy_Search(Net::Reader& in) {
  constexpr uint8_t kFound = 0;
  const bool isFound = in.U8() == kFound;
  uint32_t defenderCombatPower = 0;  // 0 without an escort
  if (isFound) {
    g_guild.ConvoyTeamInfo = in.Read<_SCConvoyTeamInfo>();
    defenderCombatPower = in.U32();
  }
  if (auto* screen = findOpenScreen<CGHBusinessAttackLayer>()) screen->onSearchEnded(defenderCombatPower);
}

// Handles the defender of the escort that the player robs. His hero is the only unit of the second team.
void Recv_NET_GS_Convoy_Battle(Net::Reader& in) {
  // If the client has given up waiting for this robbery, makes it the current battle again. The handler of the result
  // needs that, because robbedEscort() returns the escort of the current robbery.
  Data::g_battle.queue.resumeLateBattle();

  g_guild.PlunderInfo = in.Read<EscortDefender>();
  Data::g_battle.mPVPBattleType = Data::BattleState::ForEscort;

  const auto& hero = g_guild.PlunderInfo.hero;
  if (hero.id == 0) return;
  constexpr size_t kFirstUnit = 0;
  const auto life = static_cast<int32_t>(hero.life);
  setSecondTeamUnit(kFirstUnit, {.id = hero.id, .life = life, .maxLife = life});
}

// Returns the name of a reward in the report of a robbery. Returns "" for currencies, which have no name there. Returns
// null for objects that the configuration tables lack, and for kinds of rewards that robberies can't bring.
const char* lootName(const Reward& reward) {
  if (reward.kind == Thing::Ingots || reward.kind == Thing::Silver) return "";
  if (reward.kind == Thing::Item) {
    const auto* item = tables().itemBaseDataList.GetItemBaseByID(reward.id);
    return item ? item->name : nullptr;
  }
  if (reward.kind == Thing::Equip) {
    const auto* piece = tables().equipBaseDataList.GetEquipBaseByID(reward.id);
    return piece ? piece->name : nullptr;
  }
  return nullptr;
}

// Gives the player the loot of a robbery, and adds it to the report, which has room for only a few kinds of loot. Shows
// no tips, because the end of the battle shows the loot.
void receiveLoot(const std::vector<Reward>& loot, _PlunderReportInfo& report) {
  g_guild.PlunderDrops.clear();
  size_t reportLines = 0;
  for (const Reward& reward : loot) {
    const char* name = lootName(reward);
    if (!name) continue;
    if (ThingKind::isObject(reward.kind)) addReward(reward);  // another message contains the balances of currencies
    g_guild.PlunderDrops.push_back(reward);

    const bool hasReportRoom = reportLines < std::size(report.loot);
    if (!hasReportRoom) continue;
    _SPlunderLoot& line = report.loot[reportLines];
    line.kind = reward.kind;
    line.count = reward.count;
    std::string_view(name).copy(line.name, sizeof line.name - 1);
    ++reportLines;
  }
}

// Handles the result of a robbery.
void Recv_NET_GS_Convoy_Battle_Result(Net::Reader& in) {
  _PlunderReportInfo report{};
  report.won = in.U8();
  const _SConvoyMember& escortOwner = Data::robbedEscort().members[0];
  std::copy_n(escortOwner.name, sizeof report.name, report.name);

  if (report.won) {
    const uint8_t lootCount = in.U8();
    receiveLoot(ReadRewards(in, lootCount), report);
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
