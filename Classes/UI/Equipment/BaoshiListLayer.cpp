#include "Classes/UI/Equipment/BaoshiListLayer.h"

#include <algorithm>
#include <iterator>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/ItemTables.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/ExchangeSort.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {
namespace {

using Data::g_player;

bool isGem(const Data::CItem& item) {
  constexpr int32_t kGem = 4;  // item type
  return item.GetItemType() == kGem;
}

std::vector<const SItemBaseData*> gemsOf(const Data::CEquip& piece) {
  std::vector<const SItemBaseData*> gems;
  for (size_t slot = 0; slot < piece.gems.size(); ++slot) {
    if (const SItemBaseData* gem = piece.FindGem(slot)) gems.push_back(gem);
  }
  return gems;
}

bool hasGemOfSameFamily(const Data::CEquip& piece, const Data::CItem& gem) {
  const int32_t family = gem.GetNestedItemType();
  const auto isOfSameFamily = [family](const SItemBaseData* other) { return other->gemFamily == family; };
  return std::ranges::any_of(gemsOf(piece), isOfSameFamily);
}

// Returns whether the piece has a gem whose icon is from the same hundred, such as 3401 and 3403. The icons of a family
// are numbered like this, so gems with similar icons usually belong to the same family.
bool hasGemWithSimilarIcon(const Data::CEquip& piece, const Data::CItem& gem) {
  const int hundred = gem.GetIconId() / 100;
  const auto hasSimilarIcon = [hundred](const SItemBaseData* other) { return other->icon / 100 == hundred; };
  return std::ranges::any_of(gemsOf(piece), hasSimilarIcon);
}

// Returns the unique ids of the gem piles from which the player can choose for this piece, sorted by item id. A piece
// can have only one gem of each family, so gems that look like one of its own gems are left out.
std::vector<uint64_t> gemPilesFor(const Data::CEquip& piece) {
  std::vector<const Data::CItem*> piles;
  for (const Data::CItem* item : g_player.GetBag().getItemInBag()) {
    if (isGem(*item) && !hasGemWithSimilarIcon(piece, *item)) piles.push_back(item);
  }
  exchangeSort(piles, [](const Data::CItem* one, const Data::CItem* other) { return one->GetID() < other->GetID(); });

  std::vector<uint64_t> uids;
  std::ranges::transform(piles, std::back_inserter(uids), &Data::CItem::uid);
  return uids;
}

}  // namespace

// --- Showing the gems in a list ---

void CBaoshiListLayer::onNodeLoaded() {
  list_ = RowList::createAt(m_ScrollViewLayer, [this](int index) { return makeRow(index); });
  list_->onTap([this](int index) { onGemTapped(index); });
}

void CBaoshiListLayer::Initialize(GameNet::GemSlot gemSlot) { gemSlot_ = gemSlot; }

void CBaoshiListLayer::updateLayer() {
  const Data::CEquip* piece = g_player.GetEquip(gemSlot_.pieceUid);
  if (!piece) return removeFromParent();
  gemPileUids_ = gemPilesFor(*piece);
  empty->setVisible(gemPileUids_.empty());
  list_->setCount(static_cast<int>(gemPileUids_.size()));
}

engine::Ref<engine::Node> CBaoshiListLayer::makeRow(int index) {
  const Data::CItem* gem = g_player.GetItem(gemPileUids_[static_cast<size_t>(index)]);
  if (!gem) return nullptr;
  const auto row = createFromLayout<CBaoshiListItem>("layout/bs/BaoshiListItem.layout");
  row->show(*gem);
  return row;
}

void CBaoshiListLayer::onGemTapped(int index) {
  constexpr uint32_t kHasGemOfSameFamily = 125;
  const Data::CEquip* piece = g_player.GetEquip(gemSlot_.pieceUid);
  const Data::CItem* gem = g_player.GetItem(gemPileUids_[static_cast<size_t>(index)]);
  if (isWaitingForReply() || !piece || !gem) return;

  // The server refuses a second gem of the same family. Such a gem can only be in the list if its icon doesn't look
  // like those of its family. Today, there is no such gem.
  if (hasGemOfSameFamily(*piece, *gem)) {
    showTip(kHasGemOfSameFamily);
  } else {
    const bool isSent = GameNet::requestGemInsertion(*piece, gem->uid, gemSlot_.slot);
    if (isSent) report("宝石镶嵌", {{"gem", gem->GetItemName()}});
  }
  close();
}

// --- Row of a gem ---

void CBaoshiListItem::show(const Data::CItem& gem) {
  const Thing thing = Thing::of(gem);
  const ThingLook look = lookOf(thing);
  showThing(icon, thing, kLetTapThrough);
  name->setText(look.name);
  name->setColor(nameColor(look));
  effect->setText(gem.GetItemDescription());
}

}  // namespace Halvorn
