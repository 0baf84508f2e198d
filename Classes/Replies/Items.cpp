#include <algorithm>
#include <array>
#include <optional>
#include <string>
#include <utility>
#include <vector>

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

// Messages about the objects in the player's bag: a part of main id 2.
namespace Halvorn::GameNet {

using Data::EType;
using Data::g_player;

namespace {

namespace texts {
constexpr uint32_t soldForSilver = 190, soldWithBonus = 1108;
constexpr uint32_t gained = 777, skillLearned = 1320, used = 1452, stamina = 244, methodConverted = 1447;
}  // namespace texts

// --- Drops: objects that the player receives from battles, events and chests ---

// Empties the lists with the objects of the last drop message. Screens and other handlers read these lists.
void clearLastDrops() {
  Data::g_drops.DropItem.clear();
  Data::g_drops.DropEquip.clear();
  Data::g_equipment.pSmeltDropEquip.clear();
  Data::g_drops.DropSkill.clear();
  Data::g_drops.DropHero.clear();
  g_player.lastDrops.clear();
  g_player.rewardDrops.clear();
  g_player.lastItemDrops.clear();
}

// Adds the record of a new object to the lists from which screens show rewards.
void listDrop(const _t_SDropItemInfo& drop) {
  g_player.lastDrops.push_back(drop);
  g_player.rewardDrops.push_back(drop);
  const bool isItem = drop.kind == static_cast<uint8_t>(EType::Item);
  if (isItem) g_player.lastItemDrops.push_back(drop);
}

// Returns whether a drop that arrives now belongs to a battle that the client hasn't played yet. Such a drop is
// *pending*: it waits in g_player.pendingDrops until the end of the battle shows it.
bool areDropsPending() { return Data::g_battle.bBattleBeginFlag; }

// Adds dropped items to the bag. If the client hasn't played their battle yet, only stores them, and the end of the
// battle adds them to the bag.
void receiveItem(const _t_SDropItemInfo& drop) {
  if (areDropsPending()) {
    g_player.pendingDropCounts[drop.uid] += drop.count;
    g_player.pendingDrops.push_back(drop);
    return;
  }
  Data::CItem* pile = g_player.AddToPile(drop.uid, drop.id, drop.count);
  if (!pile) return;
  listDrop(drop);
  Data::g_drops.DropItem.push_back({pile, drop.count});
}

// The four stats of a piece of equipment, and the number of its open gem slots.
using EquipValues = std::array<uint32_t, 5>;

EquipValues readEquipValues(Net::Reader& in) {
  EquipValues values{};
  for (uint32_t& value : values) {
    value = in.U32();
  }
  return values;
}

// Adds a dropped piece of equipment to the bag. If the client hasn't played its battle yet, only stores the piece, and
// the end of the battle adds it to the bag.
void receiveEquipment(const _t_SDropItemInfo& drop, const EquipValues& values) {
  if (areDropsPending()) {
    g_player.pendingDrops.push_back(drop);
    g_player.pendingEquipStats.push_back(values);
    return;
  }
  Data::CEquip::Stats stats{};
  std::copy_n(values.begin(), stats.size(), stats.begin());
  const auto openGemSlots = static_cast<uint8_t>(values.back());
  Data::CEquip* piece = g_player.Put(Data::CEquip::CreateEquip(drop.id, drop.uid, stats, openGemSlots));
  if (!piece) return;

  Data::UpdateBlink(*piece);
  listDrop(drop);
  Data::g_drops.DropEquip.push_back(piece);
  Data::g_equipment.pSmeltDropEquip.push_back(piece->uid);
}

// Adds a dropped skill to the player's objects at once, even if the client hasn't played its battle yet. The end of the
// battle then only shows the skill.
void receiveSkill(const _t_SDropItemInfo& drop) {
  Data::CSkill* skill = g_player.Put(Data::CSkill::CreateSkill(drop.id, drop.uid));
  if (!HALVORN_CHECK(skill, "Pointer pSkill is NULL")) return;
  listDrop(drop);
  Data::g_drops.DropSkill.push_back(skill);
  if (areDropsPending()) g_player.pendingDrops.push_back(drop);
}

// Adds a dropped hero to the player's objects at once, even if the client hasn't played his battle yet. The end of the
// battle then only shows the hero.
void receiveHero(const _t_SDropItemInfo& drop, uint64_t innateSkillUid) {
  Data::CHero* hero = g_player.PutHero(Data::CHero::CreateDropHero(drop.id, drop.uid), innateSkillUid);
  if (!HALVORN_CHECK(hero, "Pointer pHero is NULL")) return;
  listDrop(drop);
  Data::g_drops.DropHero.push_back(hero);
  if (areDropsPending()) g_player.pendingDrops.push_back(drop);
}

// Handles a dropped heart method, which the player gets by another message. If the client hasn't played its battle yet,
// the end of the battle shows the method. Otherwise, a tip appears if the player had no room for the method, and the
// server has converted it into experience.
void receiveHeartMethod(const _t_SDropItemInfo& drop) {
  if (areDropsPending()) {
    g_player.pendingDrops.push_back(drop);
  } else if (isConvertedMethod(drop)) {
    showTip(texts::methodConverted);
  }
}

// Handles a drop message. It contains a list for each kind of object.
void Recv_NGL_DROP_ITEM(Net::Reader& in) {
  struct [[gnu::packed]] HeroDrop {
    _t_SDropItemInfo drop;
    uint64_t innateSkillUid;
  };
  clearLastDrops();

  const uint16_t itemCount = in.U16();
  for (const _t_SDropItemInfo& drop : in.Records<_t_SDropItemInfo>(itemCount)) {
    receiveItem(drop);
  }
  const uint16_t equipCount = in.U16();
  constexpr size_t kEquipRecord = sizeof(_t_SDropItemInfo) + sizeof(EquipValues);
  for (int i = 0; i < equipCount && in.BytesLeft() >= kEquipRecord; ++i) {
    const auto drop = in.Read<_t_SDropItemInfo>();
    const EquipValues values = readEquipValues(in);
    receiveEquipment(drop, values);
  }
  const uint16_t skillCount = in.U16();
  for (const _t_SDropItemInfo& drop : in.Records<_t_SDropItemInfo>(skillCount)) {
    receiveSkill(drop);
  }
  const uint16_t heroCount = in.U16();
  for (const HeroDrop& record : in.Records<HeroDrop>(heroCount)) {
    receiveHero(record.drop, record.innateSkillUid);
  }
  in.Skip(2);  // unused
  const uint16_t methodCount = in.U16();
  for (const _t_SDropItemInfo& drop : in.Records<_t_SDropItemInfo>(methodCount)) {
    receiveHeartMethod(drop);
  }
}

// --- Sold, used up and changed objects ---

// Returns the silver that the player gets for selling a piece of equipment or a hero. Returns nothing if he doesn't own
// the object, or if the object is of another kind.
std::optional<int32_t> findSellPrice(EType kind, uint64_t uid) {
  const Data::CEquip* piece = kind == EType::Equip ? g_player.GetEquip(uid) : nullptr;
  if (piece) return piece->GetSellPrice();
  const Data::CHero* hero = kind == EType::Hero ? g_player.GetHero(uid) : nullptr;
  if (hero) return hero->GetSellPrice();
  return std::nullopt;
}

// Shows a tip about the silver that the player has received for a sale. Today's bonus can have multiplied the silver by
// `multiplier`, which is 1 without a bonus. The tip then shows the multiplier, and the silver without the bonus.
void showEarnings(int silver, int multiplier) {
  if (multiplier > 1) {
    const int silverWithoutBonus = silver / multiplier;
    showTip(texts::soldWithBonus, silverWithoutBonus, multiplier);
  } else {
    showTip(texts::soldForSilver, silver);
  }
}

// Handles new sizes of piles, and objects that the player no longer has. This is the reply to a sale, but the server
// also sends it when objects were used up, for example heroes by a breakthrough.
void Recv_NGL_UpdateItem(Net::Reader& in) {
  struct [[gnu::packed]] ObjectUpdate {
    EType kind;
    uint64_t uid;
    uint16_t countLeft;
    uint8_t unused;
  };
  constexpr size_t kUntilEnd = SIZE_MAX;  // the message has no count
  const bool isReplyToSale = findRequestContext<PlayerSells>() != nullptr;
  bool wasAnythingSold = false;
  int priceSum = 0;  // silver

  for (const ObjectUpdate& update : in.Records<ObjectUpdate>(kUntilEnd)) {
    const bool isPiece = update.kind == EType::Equip;
    const bool isHero = update.kind == EType::Hero;
    const bool isLostSkill = update.kind == EType::Skill && update.countLeft == 0;
    if (isPiece || isHero) {
      const std::optional<int32_t> price = findSellPrice(update.kind, update.uid);
      if (!price) continue;
      priceSum += *price;
      g_player.DestoryAssignItem(update.uid, update.kind);

      // A piece of equipment in this message was always sold, but a hero can also have been used up.
      if (isPiece || isReplyToSale) wasAnythingSold = true;
    } else if (isLostSkill) {
      g_player.DestoryAssignItem(update.uid, update.kind);
    } else {
      g_player.SetPile(update.uid, update.countLeft);
    }
  }

  if (!wasAnythingSold) return;
  const int multiplier = isReplyToSale ? bonusMultiplier(SaleBonus) : 1;
  showEarnings(priceSum, multiplier);
}

// Handles items that the player receives for a sale, in place of silver.
void Recv_NGL_SellItem(Net::Reader& in) {
  struct [[gnu::packed]] Proceeds {
    uint8_t unused;
    uint16_t itemId;
    uint32_t count;
    uint64_t pileUid;
  };
  const auto proceeds = in.Read<Proceeds>();
  if (proceeds.pileUid == 0) return;
  const Data::CItem* pile = g_player.AddToPile(proceeds.pileUid, proceeds.itemId, proceeds.count);
  if (pile) ShowSystemTips(formatText("%s %s*%d", GameString(texts::gained), pile->GetItemName(), proceeds.count));
}

// --- Used items ---

// An item that was in a used package or chest.
struct [[gnu::packed]] ContainedItem {
  uint16_t id;
  int32_t count;
  uint16_t unused;
};

// Types of items for which the client does or shows something special when the player uses them.
enum ItemType : int32_t { Drink = 1, Package = 2, Chest = 5, Tonic = 6, SkillBook = 7 };

// Returns the silver that was in a package or chest. The reply doesn't contain this amount, so the client computes it:
// the server has already sent the new balance, and the request's context contains the old one.
int64_t silverInPackage() {
  const auto* request = findRequestContext<PlayerUses>();
  if (!request) return 0;
  const int64_t balanceBefore = request->silver;
  return g_player.silver - balanceBefore;
}

// Returns whether the use of a tonic shows no tip, because its effect is shown in another way. The configuration tables
// have no tonics at the moment.
bool isTonicWithoutTip(uint16_t itemId) {
  constexpr uint16_t kIds[] = {700, 701, 702, 703, 704, 710, 10300, 10400, 10500};
  return std::ranges::find(kIds, itemId) != std::end(kIds);
}

// Adds tip lines about the items and the silver that were in a package or chest.
void addContentLines(std::vector<TipLine>& lines, const std::vector<ContainedItem>& contents) {
  for (const ContainedItem& content : contents) {
    const auto* row = tables().itemBaseDataList.GetItemBaseByID(content.id);
    if (row) lines.push_back({formatText("%s +%d", row->name, content.count)});
  }
  const int64_t silver = silverInPackage();
  if (silver > 0) lines.push_back({formatText("%s +%d", lookOf({.kind = Thing::Silver}).name, silver)});
}

// Returns tip lines that say which items and keys the player has used, and what he has got for them. addEquipmentLines
// adds the equipment from packages and chests.
std::vector<TipLine> describeUse(const Data::CItem& item, uint32_t usedCount,
                                 const std::vector<ContainedItem>& contents) {
  const int32_t type = item.GetItemType();
  if (type == Tonic && isTonicWithoutTip(item.GetID())) return {};

  std::vector<TipLine> lines;
  lines.push_back({formatText("%s -%d", item.GetItemName(), usedCount)});
  if (const int32_t keyId = item.GetNeedItemID()) {
    const auto* key = tables().itemBaseDataList.GetItemBaseByID(keyId);
    if (key) lines.push_back({formatText("%s -%d", key->name, usedCount)});
  }

  if (type == Package || type == Chest) {
    addContentLines(lines, contents);
  } else if (type == Drink) {
    const int64_t gainedStamina = item.GetBase() ? int64_t{item.GetBase()->gainPerItem} * usedCount : 0;
    lines.push_back({formatText("%s +%d", GameString(texts::stamina), gainedStamina), TipLine::Gain});
  } else if (type == Tonic) {
    lines.push_back({GameString(texts::used), TipLine::Gain});
  } else if (type == SkillBook) {
    lines.push_back({formatText("%s %s", GameString(texts::skillLearned), item.GetItemName()), TipLine::Gain});
  }
  return lines;
}

// Applies the effects of used items that no message contains: removes the keys that have opened them, and adds the
// stamina from drinks.
void applyUse(const Data::CItem& item, uint32_t usedCount) {
  if (const int32_t keyId = item.GetNeedItemID()) useUp(static_cast<uint16_t>(keyId), usedCount);

  const auto* row = tables().itemBaseDataList.GetItemBaseByID(item.GetID());
  if (row && row->type == Drink) addClamped(g_player.stamina, int64_t{usedCount} * row->gainPerItem);
}

// Updates the pile from which the player has used items, and applies their effects. `countLeft` is the new size of the
// pile in the bag. `contents` are the items that were in used packages or chests. Returns tip lines about the use.
std::vector<TipLine> completeUse(Data::CItem& pile, uint32_t countLeft, const std::vector<ContainedItem>& contents) {
  const uint32_t countBefore = pile.GetPileNum();
  const uint32_t usedCount = countBefore - std::min(countBefore, countLeft);
  pile.SetPileNum(countLeft);
  pile.inUse = false;
  applyUse(pile, usedCount);

  // An empty pile is only deleted after this call, which still reads the pile.
  std::vector<TipLine> lines = describeUse(pile, usedCount, contents);
  constexpr uint32_t kItemsToRemove = 0;  // the pile is already empty
  if (countLeft == 0) g_player.DestoryAssignItem(pile.uid, EType::Item, kItemsToRemove);
  return lines;
}

// Adds tip lines about the equipment that was in a used package or chest. It has arrived in an earlier drop message.
void addEquipmentLines(std::vector<TipLine>& lines) {
  for (const uint64_t pieceUid : std::exchange(Data::g_equipment.pSmeltDropEquip, {})) {
    const Data::CEquip* piece = g_player.GetEquip(pieceUid);
    if (!piece) continue;
    const std::string line =
        formatText("%s Lv%d %s", GameString(texts::gained), piece->GetLevelLimit(), piece->GetItemName());
    lines.push_back({line, TipLine::Gain});
  }
}

// Handles the reply after the player has used items of a pile.
void Recv_NGL_Use_Item(Net::Reader& in) {
  const uint64_t pileUid = in.U64();
  const uint16_t serverCount = in.U16();
  in.Skip(2);  // unused
  const uint8_t contentCount = in.U8();
  const auto contents = in.Records<ContainedItem>(contentCount);

  std::vector<TipLine> lines;
  bool isBossTicket = false;
  if (Data::CItem* pile = g_player.GetItem(pileUid)) {
    isBossTicket = pile->GetID() == kBossTicket;
    const uint32_t countLeft = g_player.CountWithoutPendingDrops(pileUid, serverCount);
    lines = completeUse(*pile, countLeft, contents);
  }
  addEquipmentLines(lines);
  if (!lines.empty()) ShowTipLines(lines);

  // A boss ticket gives the player another attempt against the boss of a chapter. If he has used it on the story map,
  // and still waits there, the battle begins at once.
  const bool isOnStoryMap = Game::shownPageId() == Page::StoryMap && g_pStoryMainLayer;
  const bool mustBattleBegin = isBossTicket && isOnStoryMap && !isReplyLate();
  if (mustBattleBegin) g_pStoryMainLayer->BossBattle();
}

// --- The size of the bag ---

// Handles the reply after the player has paid for more room in the bag.
void Recv_NGL_Extend_Package(Net::Reader& in) {
  const bool isExpanded = in.U8() == 1;
  const int8_t expansions = in.I8();
  if (isExpanded) g_player.bagExpansions = expansions;
}

}  // namespace

void registerItems(MessageTable& table) {
  constexpr uint8_t kSale = 12;  // sub id of the request for a sale, whose reply has sub id 13

  table.Register(12, Recv_NGL_SellItem);
  table.Register(13, Recv_NGL_UpdateItem, {kSale});
  table.Register(16, Recv_NGL_DROP_ITEM);
  table.Register(18, Recv_NGL_Use_Item);
  table.Register(34, Recv_NGL_Extend_Package);
}

}  // namespace Halvorn::GameNet
