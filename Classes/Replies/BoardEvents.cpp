#include <algorithm>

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

// The timed events of the announcement board: a part of main id 12, and the treasure hunt of 23.
namespace Halvorn::GameNet {

using Data::g_events;
using Data::g_player;

namespace {

namespace texts {
constexpr uint32_t claimed = 386, bought = 797, nothingWon = 1317, received = 1328;
}

// --- Events ---

void Recv_NET_GS_SHOP_NEWOPENGIFT(Net::Reader& in) {
  g_events.ActivityConfigArray = in.Records<_SActivityConfigInfo>(in.U16());
  g_events.Activitysec = static_cast<int64_t>(engine::steadyClock());
}

// What was claimed or bought. How the event stands now comes with its next list.
void receiveGifts(Net::Reader& in) {
  addItemsAndEquipment(in);
  showTip(texts::claimed);
}

void Recv_NET_GS_SHOP_NEWOPENGIFT_BUY(Net::Reader& in) {
  in.Skip(2);
  receiveGifts(in);
}

void Recv_NET_GS_SHOP_TURN_TABLE(Net::Reader& in) {
  constexpr uint8_t kNothing = 1;
  const uint8_t result = in.U8(), sector = in.U8();
  const auto prizes = ReadRewards(in, result == kNothing ? 0 : 1, RewardStats::BehindEquipment);
  addItemsAndEquipment(prizes);
  auto* wheel = findOpenScreen<CLotteryLayer>();
  if (wheel && wheel->endRotate(result, sector)) return;  // its needle tells
  showRewardTips(prizes);
  if (prizes.empty()) showTip(texts::nothingWon);
}

void Recv_NET_GS_SHOP_FOUNDATION_BUY(Net::Reader&) { showTip(texts::bought); }
void Recv_NET_GS_SHOP_FOUNDATION_GIFT(Net::Reader&) { showTip(texts::claimed); }

void Recv_NET_GS_SHOP_BUSINESS_PROP_BUY(Net::Reader& in) {
  struct [[gnu::packed]] Pile {
    uint64_t uid;
    uint8_t kind;
    uint32_t left;
  };
  const uint8_t activity = in.U8();
  const uint16_t bought = in.U16();
  for (const Pile& pile : in.Records<Pile>(in.U8())) {
    if (pile.kind == Thing::Item) g_player.SetPile(pile.uid, pile.left);
  }
  const auto products = ReadRewards(in, 1, RewardStats::BehindEquipment);
  addItemsAndEquipment(products);
  const auto counts = [&](const _SActivityConfigInfo& event) {
    return event.id == activity && event.claimed > 0 && event.claimed >= bought;
  };
  const auto event = std::ranges::find_if(g_events.ActivityConfigArray, counts);
  if (event != g_events.ActivityConfigArray.end()) event->progress = bought;
  tellExchanged(products.empty() ? Thing{} : Thing::of(products.front()));
}

// --- The treasure hunt ---

void Recv_NET_GS_Lottery_Data(Net::Reader& in) { g_events.LotteryData = in.Read<TreasureHuntInfo>(); }

void drawn(Net::Reader& in, size_t prizes) {
  const auto won = ReadRewards(in, prizes, RewardStats::BehindEquipment);
  addItemsAndEquipment(won);
  auto* screen = findWaitingScreen<CJianghuXunbaoLayer>();
  if (!screen) return showRewardTips(won);
  g_events.LotteryRewardArray.assign(won.begin(), won.end());
  screen->openResultLayer();
}
void Recv_NET_GS_Lottery_Once(Net::Reader& in) {
  if (g_events.LotteryData.freeDraws > 0) --g_events.LotteryData.freeDraws;  // the servers' own count follows
  drawn(in, 1);
}
void Recv_NET_GS_Lottery_Ten_Times(Net::Reader& in) { drawn(in, in.U8()); }

void Recv_NET_GS_Lottery_Get_Award(Net::Reader& in) {
  for (const Reward& reward : ReadRewards(in, 1, RewardStats::BehindEquipment)) {
    const bool isPiece = reward.kind == Thing::Equip;
    if ((reward.kind == Thing::Item || isPiece) && addReward(reward)) {
      showTip(texts::received, lookOf(Thing::of(reward)).name, isPiece ? 1 : +reward.count);
    }
  }
}

void Recv_NET_GS_Lottery_Get_Rank_List(Net::Reader& in) {
  g_events.LotteryRankItemArray = in.Records<_SLotteryRankItem>(in.U16());
}

}  // namespace

void registerBoardEvents(MessageTable& table) {
  table.Register(18, Recv_NET_GS_SHOP_NEWOPENGIFT);
  table.Register(19, Recv_NET_GS_SHOP_NEWOPENGIFT_BUY);
  for (const uint8_t gift : {20, 21, 22, 23, 24, 29, 30}) {
    table.Register(gift, receiveGifts);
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
