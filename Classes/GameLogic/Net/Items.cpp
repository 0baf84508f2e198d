/*
 * Applies the server's messages about the player's belongings: drops, changed counts and the size
 * of the bag. Drops take one of two ways: outside a starting battle they go to the player's
 * objects at once, otherwise they are only collected in battleDrops.
 */
#include "Classes/Base/RootScene.h"
#include "Classes/GameLogic/ClientState.h"
#include "Classes/GameLogic/Net/Player.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn::GameNet {

using Data::g_player;

namespace {

// Everything that a battle or an event has given. What comes while a battle is starting belongs to its end, and waits.
void Recv_NGL_DROP_ITEM(Net::Reader& in) {
  const bool waits = Data::g_bBattleBeginFlag;
  auto& list = waits ? g_player.battleDrops : g_player.lastDrops;
  // Only lastDrops starts afresh with each message; battleDrops keeps growing while drops wait.
  if (!waits) list.clear();
  g_player.rewardDrops.clear();

  const auto take = [&](const _t_SDropItemInfo& drop, const std::array<uint32_t, 5>& values) {
    list.push_back(drop);
    if (waits) {
      // The values of waiting equipment are kept apart, in order of arrival, because the drop
      // record has no room for them.
      if (drop.kind == 1) g_player.battleDropEquips.push_back(values);
      return;
    }
    g_player.rewardDrops.push_back(drop);
    Data::CEquip::Stats stats{};
    // Stats must not be longer than the five values, or the copy would read past their end. The
    // last value is also passed on its own.
    std::copy_n(values.begin(), stats.size(), stats.begin());
    g_player.UpdatePlayerItemInfo(drop.uid, drop.id, static_cast<uint8_t>(drop.kind + 1), drop.count, &stats,
                                  values[4]);
  };
  const auto readList = [&](size_t values) {
    const size_t size = sizeof(_t_SDropItemInfo) + values * sizeof(uint32_t);
    // The size includes the extra values, so a message that is cut short ends the loop before an
    // incomplete entry.
    for (int count = in.U16(); count > 0 && in.Left() >= size; --count) {
      const auto drop = in.Read<_t_SDropItemInfo>();
      // Values that a list doesn't send stay 0: a hero's two values a and b become a, b, 0, 0, 0.
      std::array<uint32_t, 5> extra{};
      for (size_t i = 0; i < values; ++i)
        extra[i] = in.U32();
      take(drop, extra);
    }
  };
  // The lists have no tags, so this order and the number of values are the format itself.
  readList(0);  // items
  readList(5);  // equipment, with its values
  readList(0);  // skills
  readList(2);  // heroes
  in.Skip(2);
  if (waits) readList(0);
  Game::g_RootScene->UpDateMainBottomLayer();
}

#pragma pack(push, 1)
// Packed to match the wire: 1 + 8 + 2 + 1 = 12 bytes. With normal alignment, padding would shift
// uid and everything behind it.
struct ObjectUpdate {
  uint8_t kind;
  uint64_t uid;
  uint16_t count;
  uint8_t unused;
};
#pragma pack(pop)

// Counts that have changed, and objects that are gone.
void Recv_NGL_UpdateItem(Net::Reader& in) {
  for (const ObjectUpdate& update : in.Records<ObjectUpdate>(SIZE_MAX)) {
    // The kind is used as it comes, without the + 1 that drops need.
    const auto kind = static_cast<Data::EType>(update.kind);
    // Objects other than items are removed whatever their count says; an item goes only when its
    // count is 0.
    if (kind != Data::EType::Item) {
      g_player.DestoryAssignItem(update.uid, kind);
    } else if (Data::CItem* item = g_player.GetItem(update.uid)) {
      item->SetPileNum(update.count);
      if (update.count == 0) g_player.DestoryAssignItem(update.uid, kind, 0);
    }
  }
}

void Recv_NGL_Extend_Package(Net::Reader& in) {
  const bool done = in.U8() == 1;
  const int8_t expansions = in.I8();
  // The number is the new total, not an increase, and is ignored if the server refused.
  if (done) g_player.bagExpansions = expansions;
  Game::g_RootScene->UpDateMainBottomLayer();
}

}  // namespace

void registerItems(Area& area) {
  area.Register(13, Recv_NGL_UpdateItem);
  area.Register(16, Recv_NGL_DROP_ITEM);
  area.Register(34, Recv_NGL_Extend_Package);
}

}  // namespace Halvorn::GameNet
