#include <algorithm>
#include <array>
#include <cstddef>
#include <cstring>
#include <string>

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

// Messages about the season, a week of duels between players of several servers: a part of main id 2.
namespace Halvorn::GameNet {

using Data::g_arena;

namespace {

namespace texts {
constexpr uint32_t bought = 797, noOpponentReceived = 1510, pricesRise = 1513, joined = 1518, notJoined = 1519,
                   newOpponent = 1527, noOpponent = 1533, scoreReward = 2051;
}

enum SeasonRequest : uint8_t { Status = 81 };

// Copies the next bytes of the message into a record or an array.
template <size_t kSize>
void readBytes(Net::Reader& in, void* target) {
  const auto bytes = in.Read<std::array<uint8_t, kSize>>();
  std::memcpy(target, bytes.data(), kSize);
}

// --- The state of the season ---

// Returns the names of the things in a reward, such as "阿九、寒铁砂*5". `reward` is a row of the rewards' table.
std::string thingsInReward(const VM::ExcelRow& reward) {
  std::string names;
  for (const std::string column : {"item1", "item2"}) {
    const Thing thing{.kind = reward.QueryInt(column + "Type"),
                      .id = reward.QueryInt(column + "ID"),
                      .count = reward.QueryInt(column + "Count")};
    if (thing.kind == Thing::None) continue;
    if (!names.empty()) names += "、";
    names += nameAndCount(thing);
  }
  return names;
}

// Shows a tip for each reward that the player has received for his score since the former status. The message that
// brings such a reward doesn't say what it is for.
void showNewScoreRewards(const SeasonStatus& former, const SeasonStatus& current) {
  // Each group has its own rewards, so the two numbers of received rewards can only be compared within a group.
  const bool wasInSameGroup = former.joined && former.group == current.group;
  if (!wasInSameGroup) return;
  for (int received = former.scoreRewards; received < current.scoreRewards; ++received) {
    const VM::ExcelRow* reward = nextScoreReward(current.group, received);
    if (!reward) return;
    showTip(texts::scoreReward, reward->QueryString("name"), thingsInReward(*reward));
  }
}

// Handles the state of the season, and the best players of each group. Opens the season's popup if the player has
// tapped its button on the hub.
void Recv_NGL_PVPInfo(Net::Reader& in) {
  constexpr int kGroups = 5;
  const SeasonStatus formerStatus = g_arena.PVPInfo;
  g_arena.PVPInfo = in.Read<SeasonStatus>();
  showNewScoreRewards(formerStatus, g_arena.PVPInfo);

  g_arena.CrossRankPlayerArray.clear();
  for (int group = 0; group < kGroups; ++group) {
    const uint16_t playerCount = in.U16();
    for (const _PVPRankInfo& player : in.Records<_PVPRankInfo>(playerCount)) {
      g_arena.CrossRankPlayerArray.push_back(player);
    }
  }
  if (findRequestContext<Data::OpensSeason>() && !isReplyLate()) CCrossRealmLayer::open();
}

// Handles the reply after the player has tried to sign up for the season.
void Recv_NGL_PVPPJoin(Net::Reader& in) {
  const bool hasJoined = in.I8() != 0;
  if (!hasJoined) return showTip(texts::notJoined);
  showTip(texts::joined);
  Request(2, Status).Send(Wait::SpinnerAfterSecond);
}

// --- Duels ---

// Handles the reply after the player has tried to exchange his opponent for another one. Unless the next exchange is
// free, a tip also says that the price rises with each exchange.
void Recv_NGL_PVPUpdate(Net::Reader& in) {
  g_arena.PVPInfo.refreshCost = in.U32();
  const bool isNewOpponent = in.U8() != 0;
  if (isNewOpponent) showTip(texts::newOpponent);
  const bool isNextFree = isNewOpponent && g_arena.PVPInfo.refreshCost == 0;
  if (!isNextFree) showTip(texts::pricesRise);
}

// Handles the opponent of the next duel.
void Recv_NGL_PVPPK(Net::Reader& in) {
  // The message contains only the first fields of SeasonOpponent, and only three of the heroes.
  constexpr size_t kSentHeroes = 3;
  constexpr size_t kSentBytes = offsetof(SeasonOpponent, heroes) + kSentHeroes * sizeof(_SOpponentHero);

  g_arena.crossPlayerInfo = {};
  if (in.BytesLeft() == 0) return showTip(texts::noOpponentReceived);
  const bool hasOpponent = in.I8() != 0;
  if (!hasOpponent) return showTip(texts::noOpponent);

  readBytes<kSentBytes>(in, &g_arena.crossPlayerInfo);
  if (g_arena.PVPInfo.fightsLeft > 0) --g_arena.PVPInfo.fightsLeft;  // the duel uses an attempt

  // Normally, a popup shows the opponent, and starts the duel when it closes. If the reply is late, the popup doesn't
  // open, so the duel must start without it.
  if (isReplyLate()) {
    queueSeasonDuel();
  } else {
    openOrReplace<CCrossFightPlayerInfoLayer>();
  }
}

// Handles the results of the player's last duels, newest first.
void Recv_NGL_PVPRecord(Net::Reader& in) {
  // A higher number is reduced by 10 until it is at most 10. It isn't known why.
  constexpr uint16_t kMostReports = 10;
  uint16_t count = in.U16();
  while (count > kMostReports) {
    count = static_cast<uint16_t>(count - kMostReports);
  }
  auto& reports = g_arena.CrossReport;
  reports = in.Records<_CrossFightReport>(count);

  // If the client is still playing a duel, the newest report would reveal how it ends.
  const bool isPlayingDuel = Data::g_battle.queue.isFighting<Data::SeasonDuel>();
  if (isPlayingDuel && !reports.empty()) reports.erase(reports.begin());
  openOrReplaceIfAwaited<CCrossReportLayer>();
}

// Handles the data of a player on another server, and opens the popup that shows his lead hero. The message has the
// fields of _SDetailPlayerInfo at other positions, and lacks the number of rebirths.
void Recv_NGL_PVPShowEquip(Net::Reader& in) {
  constexpr size_t kMountLevelPosition = 44;
  _SDetailPlayerInfo& player = Data::g_people.DetailPlayerInfo;

  // The client has stored this number when it sent the request, because the ranking contains it.
  const uint8_t rebirths = player.reincarnation;
  player = {};
  player.reincarnation = rebirths;

  player.roleId = in.U32();
  const std::string name = in.Text(sizeof player.name);
  std::memcpy(player.name, name.data(), name.size());
  in.Seek(kMountLevelPosition);
  player.mountLevel = in.U8();
  player.heroId = in.U16();
  player.level = in.U16();
  player.combatPower = in.I32();
  readBytes<sizeof player.properties>(in, player.properties);
  readBytes<sizeof player.skills>(in, player.skills);
  readBytes<sizeof player.equips>(in, player.equips);
  openOrReplaceIfAwaited<CHeroChallengeLayer>();
}

// --- The season's shop ---

// Handles the goods of the season's shop.
void Recv_NGL_PVPShopInfo(Net::Reader& in) {
  const uint16_t count = in.U16();
  g_arena.CrossShop = readGoods<CCrossRealmHumanShopLayer>(in, count, g_arena.CrossShop);
  for (_SJMBItemParam& goods : g_arena.CrossShop) {
    goods.discount = 0;  // this shop has no discounts
  }
  openIfAwaited<CCrossRealmHumanShopLayer>();
}

// Subtracts goods that the player has bought from the stock of the season's shop.
void reduceStock(uint16_t goodsId, uint32_t boughtCount) {
  const auto goods =
      std::ranges::find_if(g_arena.CrossShop, [=](const _SJMBItemParam& offer) { return offer.goodsId == goodsId; });
  if (goods == g_arena.CrossShop.end()) return;
  const uint32_t removedCount = std::min<uint32_t>(goods->stock, boughtCount);
  goods->stock = static_cast<uint16_t>(goods->stock - removedCount);
}

// Handles the reply to a purchase in the season's shop. The message contains the bought thing, but not the new stock,
// so the client computes the stock itself.
void Recv_NGL_PVPBuyGoods(Net::Reader& in) {
  constexpr size_t kBoughtThings = 1;
  const uint16_t goodsId = in.U16();
  g_arena.PVPInfo.points = in.U32();
  for (const Reward& bought : ReadRewards(in, kBoughtThings)) {
    reduceStock(goodsId, bought.count);
    const bool isObject = bought.id != 0;  // a currency has no id
    if (isObject) addRewardByItemId(bought);
  }
  showTip(texts::bought);
}

// Message that the client doesn't use.
constexpr Handler Recv_NGL_PVPUpdateRank = ignore;

}  // namespace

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
