// The season of duels between servers.
#include <algorithm>
#include <array>
#include <cstddef>
#include <cstring>

#include "Classes/Base/Popups.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/People.h"
#include "Classes/NetWork/Request.h"
#include "Classes/Replies/AwaitedScreens.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Replies/Rewards.h"
#include "Classes/Replies/Shop.h"
#include "Classes/UI/Arena/CrossFightPlayerInfoLayer.h"
#include "Classes/UI/Arena/CrossRealmHumanShopLayer.h"
#include "Classes/UI/Arena/CrossRealmLayer.h"
#include "Classes/UI/Arena/CrossReportLayer.h"
#include "Classes/UI/Arena/SeasonTables.h"
#include "Classes/UI/People/HeroChallengeLayer.h"

namespace Halvorn::GameNet {

using Data::g_arena;

namespace {

namespace texts {
constexpr uint32_t bought = 797, noOpponent = 1510, mindThePrice = 1513, joined = 1518, notJoined = 1519,
                   otherOpponent = 1527, refused = 1533, levelReward = 2051;
}

// The things themselves come with no word of what they are for.
void tellLevelRewards(const SeasonStatus& before, const SeasonStatus& now) {
  if (!before.joined || before.group != now.group) return;
  for (int taken = before.levelRewards; taken < now.levelRewards; ++taken) {
    const VM::ExcelRow* reward = nextLevelReward(now.group, taken);
    if (!reward) return;
    std::string things;
    for (const std::string item : {"item1", "item2"}) {
      const Thing thing{.kind = reward->QueryInt(item + "Type"),
                        .id = reward->QueryInt(item + "ID"),
                        .count = reward->QueryInt(item + "Count")};
      if (thing.kind == Thing::None) continue;
      things += (things.empty() ? "" : "、") + nameAndCount(thing);
    }
    showTip(texts::levelReward, reward->QueryString("name"), things);
  }
}

// How the season stands, and who leads in each group.
void Recv_NGL_PVPInfo(Net::Reader& in) {
  constexpr int kGroups = 5;
  const SeasonStatus before = g_arena.PVPInfo;
  g_arena.PVPInfo = in.Read<SeasonStatus>();
  tellLevelRewards(before, g_arena.PVPInfo);
  g_arena.CrossRankPlayerArray.clear();
  for (int group = 0; group < kGroups; ++group) {
    for (const _PVPRankInfo& player : in.Records<_PVPRankInfo>(in.U16())) {
      g_arena.CrossRankPlayerArray.push_back(player);
    }
  }
  if (findRequestContext<Data::OpensSeason>() && !isReplyLate()) CCrossRealmLayer::open();
}

void Recv_NGL_PVPPJoin(Net::Reader& in) {
  if (in.I8() == 0) return showTip(texts::notJoined);
  showTip(texts::joined);
  Request(2, 81).Send(Wait::SpinnerAfterSecond);
}

// Another opponent, and what the next one will cost.
void Recv_NGL_PVPUpdate(Net::Reader& in) {
  g_arena.PVPInfo.refreshCost = in.U32();
  const bool isChanged = in.U8() != 0;
  if (isChanged) showTip(texts::otherOpponent);
  if (!isChanged || g_arena.PVPInfo.refreshCost != 0) showTip(texts::mindThePrice);
}

// Whom the player is going to fight.
void Recv_NGL_PVPPK(Net::Reader& in) {
  constexpr size_t kHeroes = 3;
  constexpr size_t kSent = offsetof(SeasonOpponent, heroes) + kHeroes * sizeof(_SOpponentHero);
  g_arena.crossPlayerInfo = {};
  if (in.BytesLeft() == 0) return showTip(texts::noOpponent);
  if (in.I8() == 0) return showTip(texts::refused);
  const auto opponent = in.Read<std::array<uint8_t, kSent>>();
  std::memcpy(&g_arena.crossPlayerInfo, opponent.data(), kSent);
  if (g_arena.PVPInfo.fightsLeft > 0) --g_arena.PVPInfo.fightsLeft;
  isReplyLate() ? awaitSeasonDuel() : openOrReplaceIfAwaited<CCrossFightPlayerInfoLayer>();
}

void Recv_NGL_PVPShopInfo(Net::Reader& in) {
  g_arena.CrossShop = readGoods<CCrossRealmHumanShopLayer>(in, in.U16(), g_arena.CrossShop);
  for (_SJMBItemParam& goods : g_arena.CrossShop) {
    goods.discount = 0;  // nothing is cheaper here
  }
  openIfAwaited<CCrossRealmHumanShopLayer>();
}

void Recv_NGL_PVPBuyGoods(Net::Reader& in) {
  const uint16_t id = in.U16();
  g_arena.PVPInfo.points = in.U32();
  for (const Reward& reward : ReadRewards(in, 1)) {
    const auto goods = std::ranges::find(g_arena.CrossShop, id, &_SJMBItemParam::goodsId);
    if (goods != g_arena.CrossShop.end()) {
      goods->stock = static_cast<uint16_t>(goods->stock - std::min<uint32_t>(goods->stock, reward.count));
    }
    if (reward.id != 0) addRewardByItemId(reward);
  }
  showTip(texts::bought);
}

void Recv_NGL_PVPRecord(Net::Reader& in) {
  constexpr uint16_t kMost = 10;
  uint16_t count = in.U16();
  while (count > kMost) {
    count = static_cast<uint16_t>(count - kMost);
  }
  g_arena.CrossReport = in.Records<_CrossFightReport>(count);
  // The fight that is just being shown would give away its end.
  if (Data::g_battle.queue.isFighting<Data::SeasonDuel>() && !g_arena.CrossReport.empty()) {
    g_arena.CrossReport.erase(g_arena.CrossReport.begin());
  }
  openOrReplaceIfAwaited<CCrossReportLayer>();
}

// An opponent's hero and what he wears, in another order than players of the own server have it.
void Recv_NGL_PVPShowEquip(Net::Reader& in) {
  _SDetailPlayerInfo& player = Data::g_people.DetailPlayerInfo;
  const uint8_t reincarnation = player.reincarnation;  // known from the list
  player = {};
  player.roleId = in.U32();
  const std::string name = in.Text(sizeof player.name);
  std::memcpy(player.name, name.data(), name.size());
  in.Seek(44);
  player.mountLevel = in.U8();
  player.reincarnation = reincarnation;
  player.heroId = in.U16();
  player.level = in.U16();
  player.combatPower = in.I32();
  const auto properties = in.Read<std::array<uint8_t, sizeof player.properties>>();
  std::memcpy(player.properties, properties.data(), properties.size());
  const auto skills = in.Read<std::array<uint8_t, sizeof player.skills>>();
  std::memcpy(player.skills, skills.data(), skills.size());
  const auto equips = in.Read<std::array<uint8_t, sizeof player.equips>>();
  std::memcpy(player.equips, equips.data(), equips.size());
  openOrReplaceIfAwaited<CHeroChallengeLayer>();
}

}  // namespace

constexpr Handler Recv_NGL_PVPUpdateRank = ignore;

void registerSeason(MessageTable& table) {
  table.Register(81, Recv_NGL_PVPInfo);
  table.Register(82, Recv_NGL_PVPPJoin);
  table.Register(83, Recv_NGL_PVPUpdate);
  table.Register(84, Recv_NGL_PVPPK);
  table.Register(85, Recv_NGL_PVPShopInfo);
  table.Register(86, Recv_NGL_PVPBuyGoods);
  table.Register(87, Recv_NGL_PVPRecord);
  table.Register(88, Recv_NGL_PVPUpdateRank);
  table.Register(95, Recv_NGL_PVPShowEquip);
}

}  // namespace Halvorn::GameNet
