#include <algorithm>
#include <array>
#include <utility>

#include "Classes/Base/Pages.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Assert.h"
#include "Classes/Core/Sums.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Drops.h"
#include "Classes/GameLogic/State/Equipment.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Requests/Battle.h"
#include "Classes/Requests/Player.h"
#include "Classes/UI/Battle/BattleRewards.h"
#include "Classes/UI/Campaign/StoryMainLayer.h"

namespace Halvorn::GameNet {

using Data::EType;
using Data::g_player;

namespace {

namespace texts {
constexpr uint32_t sold = 190, soldWithBonus = 1108;
constexpr uint32_t gained = 777, skillLearned = 1320, used = 1452, stamina = 244, stored = 1447;
}  // namespace texts

using EquipValues = std::array<uint32_t, 5>;  // the four stats, and how many gem slots are open

Data::CEquip* addEquip(uint64_t uid, uint16_t id, const EquipValues& values) {
  Data::CEquip::Stats stats{};
  std::copy_n(values.begin(), stats.size(), stats.begin());
  Data::CEquip* piece = g_player.Put(Data::CEquip::CreateEquip(id, uid, stats, static_cast<uint8_t>(values.back())));
  if (piece) Data::UpdateBlink(*piece);
  return piece;
}

// --- Drops ---

// The lists of a drop message, one for each kind of object. What is counted twice or cut off is left out.
class Drops {
 public:
  explicit Drops(Net::Reader& in) : in_(in) {}

  template <class Take>
  void read(size_t extraBytes, Take take) {
    const uint16_t count = in_.U16();
    for (int i = 0; i < count && in_.BytesLeft() >= sizeof(_t_SDropItemInfo) + extraBytes; ++i) {
      take(in_.Read<_t_SDropItemInfo>());
    }
  }

 private:
  Net::Reader& in_;
};

// The player has it now, and the screens that tell of it know it.
void list(const _t_SDropItemInfo& drop) {
  g_player.lastDrops.push_back(drop);
  g_player.rewardDrops.push_back(drop);
  if (drop.kind == static_cast<uint8_t>(EType::Item)) g_player.lastItemDrops.push_back(drop);
}

// What battles and events have given. Items and equipment that come while a battle is starting belong to its end, and
// wait.
void Recv_NGL_DROP_ITEM(Net::Reader& in) {
  Data::g_drops.DropItem.clear();
  Data::g_drops.DropEquip.clear();
  Data::g_equipment.pSmeltDropEquip.clear();
  Data::g_drops.DropSkill.clear();
  Data::g_drops.DropHero.clear();
  g_player.lastDrops.clear();
  g_player.rewardDrops.clear();
  g_player.lastItemDrops.clear();

  const bool waits = Data::g_battle.bBattleBeginFlag;
  Drops drops(in);
  drops.read(0, [&](const _t_SDropItemInfo& drop) {
    if (waits) {
      g_player.pendingDropCounts[drop.uid] += drop.count;
      return g_player.pendingDrops.push_back(drop);
    }
    Data::CItem* item = g_player.AddToPile(drop.uid, drop.id, drop.count);
    if (!item) return;
    list(drop);
    Data::g_drops.DropItem.push_back({item, drop.count});
  });
  drops.read(sizeof(EquipValues), [&](const _t_SDropItemInfo& drop) {
    EquipValues values;
    for (uint32_t& value : values) {
      value = in.U32();
    }
    if (waits) {
      g_player.pendingDrops.push_back(drop);
      g_player.pendingEquipStats.push_back(values);
    } else if (Data::CEquip* piece = addEquip(drop.uid, drop.id, values)) {
      list(drop);
      Data::g_drops.DropEquip.push_back(piece);
      Data::g_equipment.pSmeltDropEquip.push_back(piece->uid);
    }
  });
  drops.read(0, [&](const _t_SDropItemInfo& drop) {
    Data::CSkill* skill = g_player.Put(Data::CSkill::CreateSkill(drop.id, drop.uid));
    if (!HALVORN_CHECK(skill, "Pointer pSkill is NULL")) return;
    list(drop);
    Data::g_drops.DropSkill.push_back(skill);
    if (waits) g_player.pendingDrops.push_back(drop);  // whose end tells of it
  });
  drops.read(sizeof(uint64_t), [&](const _t_SDropItemInfo& drop) {
    Data::CHero* hero = g_player.PutHero(Data::CHero::CreateDropHero(drop.id, drop.uid), in.U64());
    if (!HALVORN_CHECK(hero, "Pointer pHero is NULL")) return;
    list(drop);
    Data::g_drops.DropHero.push_back(hero);
    if (waits) g_player.pendingDrops.push_back(drop);
  });
  in.Skip(2);
  drops.read(0, [&](const _t_SDropItemInfo& drop) {
    if (waits) return g_player.pendingDrops.push_back(drop);
    if (isStoredMethod(drop)) showTip(texts::stored);
  });
}

// --- Counts that have changed, and objects that are gone ---

struct [[gnu::packed]] ObjectUpdate {
  EType kind;
  uint64_t uid;
  uint16_t count;
  uint8_t unread;
};
struct [[gnu::packed]] ItemGain {
  uint16_t id;
  int32_t amount;
  uint16_t unread;
};
struct [[gnu::packed]] SoldItem {
  uint8_t unread;
  uint16_t id;
  uint32_t count;
  uint64_t uid;
};

void Recv_NGL_UpdateItem(Net::Reader& in) {
  const bool isSale = findRequestContext<PlayerSells>();
  int earned = 0;
  bool sold = false;
  for (const ObjectUpdate& update : in.Records<ObjectUpdate>(SIZE_MAX)) {
    if (update.kind == EType::Equip) {
      if (const Data::CEquip* piece = g_player.GetEquip(update.uid)) {
        sold = true;
        earned += piece->GetSellPrice();
        g_player.DestoryAssignItem(update.uid, update.kind);
      }
    } else if (const Data::CHero* hero = update.kind == EType::Hero ? g_player.GetHero(update.uid) : nullptr) {
      sold |= isSale;
      earned += hero->GetSellPrice();
      g_player.DestoryAssignItem(update.uid, update.kind);
    } else if (update.kind == EType::Hero || (update.kind == EType::Skill && update.count == 0)) {
      g_player.DestoryAssignItem(update.uid, update.kind);
    } else {
      g_player.SetPile(update.uid, update.count);
    }
  }
  if (sold) {
    const int bonus = isSale ? bonusMultiplier(SaleBonus) : 1;
    bonus > 1 ? showTip(texts::soldWithBonus, earned / bonus, bonus) : showTip(texts::sold, earned);
  }
}

std::vector<TipLine> linesOfUse(const Data::CItem& item, uint32_t used, const std::vector<ItemGain>& gains) {
  enum { Drink = 1, Parcel = 2, Chest = 5, Tonic = 6, SkillBook = 7 };
  // These tell by themselves what they have done.
  constexpr uint16_t kSilent[] = {700, 701, 702, 703, 704, 710, 10300, 10400, 10500};
  const int type = item.GetItemType();
  if (type == Tonic && std::ranges::find(kSilent, item.GetID()) != std::end(kSilent)) return {};

  std::vector<TipLine> lines = {{formatText("%s -%d", item.GetItemName(), used)}};
  if (const int id = item.GetNeedItemID()) {
    const auto* key = tables().itemBaseDataList.GetItemBaseByID(id);
    if (key) lines.push_back({formatText("%s -%d", key->name, used)});
  }
  if (type == Parcel || type == Chest) {
    for (const ItemGain& gain : gains) {
      const auto* row = tables().itemBaseDataList.GetItemBaseByID(gain.id);
      if (row) lines.push_back({formatText("%s +%d", row->name, +gain.amount)});
    }
    const auto* before = findRequestContext<PlayerUses>();
    const int64_t silver = before ? int64_t{g_player.silver} - before->silver : 0;
    if (silver > 0) lines.push_back({formatText("%s +%d", lookOf({.kind = Thing::Silver}).name, silver)});
  } else if (type == Drink) {
    const int64_t refreshed = item.GetBase() ? int64_t{item.GetBase()->gainPerItem} * used : 0;
    lines.push_back({formatText("%s +%d", GameString(texts::stamina), refreshed), TipLine::Gain});
  } else if (type == Tonic) {
    lines.push_back({GameString(texts::used), TipLine::Gain});
  } else if (type == SkillBook) {
    lines.push_back({formatText("%s %s", GameString(texts::skillLearned), item.GetItemName()), TipLine::Gain});
  }
  return lines;
}

void Recv_NGL_Use_Item(Net::Reader& in) {
  const uint64_t uid = in.U64();
  const uint32_t left = g_player.CountWithoutPendingDrops(uid, in.U16());
  in.Skip(2);
  const auto gains = in.Records<ItemGain>(in.U8());
  std::vector<TipLine> lines;
  bool wasBossTicket = false;
  if (Data::CItem* item = g_player.GetItem(uid)) {
    wasBossTicket = item->GetID() == kBossTicket;
    const uint32_t used = item->GetPileNum() - std::min(left, item->GetPileNum());
    item->SetPileNum(left);
    item->inUse = false;
    if (const int key = item->GetNeedItemID()) useUp(static_cast<uint16_t>(key), used);
    constexpr int kDrink = 1;
    const auto* row = tables().itemBaseDataList.GetItemBaseByID(item->GetID());
    if (row && row->type == kDrink) addClamped(g_player.stamina, int64_t{used} * row->gainPerItem);
    lines = linesOfUse(*item, used, gains);
    if (left == 0) g_player.DestoryAssignItem(uid, EType::Item, 0);
  }
  // The equipment that was in it came with a drop message.
  for (const uint64_t found : std::exchange(Data::g_equipment.pSmeltDropEquip, {})) {
    if (const Data::CEquip* piece = g_player.GetEquip(found)) {
      lines.push_back(
          {formatText("%s Lv%d %s", GameString(texts::gained), piece->GetLevelLimit(), piece->GetItemName()),
           TipLine::Gain});
    }
  }
  if (!lines.empty()) ShowTipLines(lines);
  const bool isOnMap = Game::shownPageId() == Page::StoryMap && g_pStoryMainLayer;
  if (wasBossTicket && isOnMap && !isReplyLate()) g_pStoryMainLayer->BossBattle();
}

void Recv_NGL_SellItem(Net::Reader& in) {
  const auto sold = in.Read<SoldItem>();
  const Data::CItem* item = sold.uid ? g_player.AddToPile(sold.uid, sold.id, sold.count) : nullptr;
  if (item) ShowSystemTips(formatText("%s %s*%d", GameString(texts::gained), item->GetItemName(), +sold.count));
}

void Recv_NGL_Extend_Package(Net::Reader& in) {
  const bool done = in.U8() == 1;
  const int8_t expansions = in.I8();
  if (done) g_player.bagExpansions = expansions;
}

}  // namespace

void registerItems(MessageTable& table) {
  table.Register(12, Recv_NGL_SellItem);
  table.Register(13, Recv_NGL_UpdateItem, {12});
  table.Register(16, Recv_NGL_DROP_ITEM);
  table.Register(18, Recv_NGL_Use_Item);
  table.Register(34, Recv_NGL_Extend_Package);
}

}  // namespace Halvorn::GameNet
