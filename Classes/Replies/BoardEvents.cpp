#include <vector>

#include "Classes/Base/OpenScreens.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/Replies/AwaitedScreens.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Replies/Rewards.h"
#include "Classes/UI/Events/JianghuXunbaoLayer.h"
#include "Classes/UI/Events/LotteryLayer.h"
#include "Classes/UI/Events/MerchantLayer.h"
#include "engine/Device.h"

// Board events: offers and contests that run for a limited time, on the announcement board. They are a part of main id
// 12, except for the treasure hunt, which has main id 23.
//
// After each claim or purchase, the server sends the new state of all events in another message. So most handlers only
// give the player his rewards.
namespace Halvorn::GameNet {

using Data::g_events;
using Data::g_player;

namespace {

namespace texts {
constexpr uint32_t claimed = 386, bought = 797, nothingWon = 1317, received = 1328;
}

// --- The list of events ---

// Handles the list of the open events with their state.
void Recv_NET_GS_SHOP_NEWOPENGIFT(Net::Reader& in) {
  const uint16_t count = in.U16();
  g_events.ActivityConfigArray = in.Records<_SActivityConfigInfo>(count);
  g_events.Activitysec = static_cast<int64_t>(engine::steadyClock());
}

// --- Gifts and packs ---

// Handles a gift that the player has claimed. The messages about the gifts of most events have the same form.
void receiveGift(Net::Reader& in) {
  addItemsAndEquipment(in);
  showTip(texts::claimed);
}

// Handles the content of a pack that the player has bought.
void Recv_NET_GS_SHOP_NEWOPENGIFT_BUY(Net::Reader& in) {
  in.Skip(sizeof(uint16_t));  // id of the event
  receiveGift(in);
}

// These two handlers belong to the fund. The player buys it once, and can then claim ingots when he reaches certain
// levels. The server sends his new balance in another message.
void Recv_NET_GS_SHOP_FOUNDATION_BUY(Net::Reader&) { showTip(texts::bought); }
void Recv_NET_GS_SHOP_FOUNDATION_GIFT(Net::Reader&) { showTip(texts::claimed); }

// --- The turntable (CLotteryLayer) ---

// Handles the result of a draw: the prize, and the sector of the turntable where the needle stops.
void Recv_NET_GS_SHOP_TURN_TABLE(Net::Reader& in) {
  constexpr uint8_t kNothingWon = 1;
  const uint8_t result = in.U8();
  const uint8_t sector = in.U8();
  const size_t prizeCount = result == kNothingWon ? 0 : 1;
  const auto prizes = ReadRewards(in, prizeCount, RewardStats::AfterEachEquipment);
  addItemsAndEquipment(prizes);

  // If the needle is still turning, the turntable itself shows the result when the needle stops.
  auto* turntable = findOpenScreen<CLotteryLayer>();
  const bool willTurntableShowResult = turntable && turntable->endRotate(result, sector);
  if (willTurntableShowResult) return;
  showRewardTips(prizes);
  if (prizes.empty()) showTip(texts::nothingWon);
}

// --- The merchant, who exchanges goods for other goods ---

// Stores how often the player has exchanged goods with a merchant. Ignores a number above the limit of the event.
void storeExchanges(uint8_t eventId, uint16_t exchangesMade) {
  for (_SActivityConfigInfo& event : g_events.ActivityConfigArray) {
    if (event.id != eventId) continue;
    const int32_t maxExchanges = event.claimed;  // the field has this meaning only for merchants
    const bool isNumberValid = maxExchanges > 0 && exchangesMade <= maxExchanges;
    if (!isNumberValid) continue;
    event.progress = exchangesMade;
    return;
  }
}

// Handles an exchange with a merchant: the piles with which the player has paid, and the goods that he has received.
void Recv_NET_GS_SHOP_BUSINESS_PROP_BUY(Net::Reader& in) {
  struct [[gnu::packed]] PaidPile {
    uint64_t uid;
    uint8_t kind;
    uint32_t countLeft;
  };
  const uint8_t eventId = in.U8();
  const uint16_t exchangesMade = in.U16();
  const uint8_t pileCount = in.U8();
  for (const PaidPile& pile : in.Records<PaidPile>(pileCount)) {
    if (pile.kind == Thing::Item) g_player.SetPile(pile.uid, pile.countLeft);  // only items have piles
  }
  const auto goods = ReadRewards(in, 1, RewardStats::AfterEachEquipment);
  addItemsAndEquipment(goods);

  storeExchanges(eventId, exchangesMade);
  const Thing received = goods.empty() ? Thing{} : Thing::of(goods.front());
  showExchangeTips(received);
}

// --- The treasure hunt: draws with a ranking ("Lottery" in the names of its messages) ---

// Handles the player's state: his free draws, his score and his rank.
void Recv_NET_GS_Lottery_Data(Net::Reader& in) { g_events.LotteryData = in.Read<TreasureHuntInfo>(); }

// Reads the prizes of one draw or several, and gives them to the player. The screen of the treasure hunt shows the
// prizes if the player still waits there. Otherwise, tips show them.
void receivePrizes(Net::Reader& in, size_t count) {
  const auto prizes = ReadRewards(in, count, RewardStats::AfterEachEquipment);
  addItemsAndEquipment(prizes);

  auto* treasureHunt = findWaitingScreen<CJianghuXunbaoLayer>();
  if (!treasureHunt) return showRewardTips(prizes);
  g_events.LotteryRewardArray.assign(prizes.begin(), prizes.end());
  treasureHunt->openResultLayer();
}

// Handles the prize of a single draw.
void Recv_NET_GS_Lottery_Once(Net::Reader& in) {
  // The client updates the number of free draws itself, because the server sends the new number only after the prize.
  if (g_events.LotteryData.freeDraws > 0) --g_events.LotteryData.freeDraws;
  receivePrizes(in, 1);
}

// Handles the prizes of several draws at once.
void Recv_NET_GS_Lottery_Ten_Times(Net::Reader& in) {
  const uint8_t count = in.U8();
  receivePrizes(in, count);
}

// Handles a reward that the player has claimed for his score in the treasure hunt.
void Recv_NET_GS_Lottery_Get_Award(Net::Reader& in) {
  for (const Reward& reward : ReadRewards(in, 1, RewardStats::AfterEachEquipment)) {
    const bool isItem = reward.kind == Thing::Item;
    const bool isEquipment = reward.kind == Thing::Equip;
    if (!isItem && !isEquipment) continue;
    if (!addReward(reward)) continue;
    const uint32_t count = isItem ? reward.count : 1;
    showTip(texts::received, lookOf(Thing::of(reward)).name, count);
  }
}

// Handles the ranking of the treasure hunt.
void Recv_NET_GS_Lottery_Get_Rank_List(Net::Reader& in) {
  const uint16_t count = in.U16();
  g_events.LotteryRankItemArray = in.Records<_SLotteryRankItem>(count);
}

}  // namespace

void registerBoardEvents(MessageTable& table) {
  table.Register(18, Recv_NET_GS_SHOP_NEWOPENGIFT);
  table.Register(19, Recv_NET_GS_SHOP_NEWOPENGIFT_BUY);
  // Gifts for recharges, for spent ingots and silver, and for the month card.
  for (const uint8_t gift : {20, 21, 22, 23, 24, 29, 30}) {
    table.Register(gift, receiveGift);
  }
  table.Register(25, Recv_NET_GS_SHOP_TURN_TABLE);
  table.Register(31, Recv_NET_GS_SHOP_FOUNDATION_BUY);
  table.Register(32, Recv_NET_GS_SHOP_FOUNDATION_GIFT);
  table.Register(33, Recv_NET_GS_SHOP_BUSINESS_PROP_BUY);
}

void initialize_NMT_GS_Lottery(MessageTable& table) {
  table.Register(1, Recv_NET_GS_Lottery_Data);
  table.Register(2, Recv_NET_GS_Lottery_Once);
  table.Register(3, Recv_NET_GS_Lottery_Ten_Times);
  table.Register(4, Recv_NET_GS_Lottery_Get_Award);
  table.Register(5, Recv_NET_GS_Lottery_Get_Rank_List);
}

}  // namespace Halvorn::GameNet
