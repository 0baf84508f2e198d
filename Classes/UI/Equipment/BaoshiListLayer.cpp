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
  const auto isOfSameFamily = [&](const SItemBaseData* other) { return other->gemFamily == gem.GetNestedItemType(); };
  return std::ranges::any_of(gemsOf(piece), isOfSameFamily);
}

// Returns whether the piece has a gem with a similar icon. The icons of a family have consecutive numbers, such as
// 3401, 3402 and 3403, so gems with similar icons usually belong to the same family.
bool hasGemWithSimilarIcon(const Data::CEquip& piece, const Data::CItem& gem) {
  constexpr int kIconsPerGroup = 100;
  const int iconGroup = gem.GetIconId() / kIconsPerGroup;
  const auto hasSimilarIcon = [&](const SItemBaseData* other) { return other->icon / kIconsPerGroup == iconGroup; };
  return std::ranges::any_of(gemsOf(piece), hasSimilarIcon);
}

// Returns the unique ids of the gem piles that the list shows for a piece, sorted by item id.
std::vector<uint64_t> gemPilesFor(const Data::CEquip& piece) {
  std::vector<const Data::CItem*> gems;
  for (const Data::CItem* item : g_player.GetBag().getItemInBag()) {
    if (isGem(*item) && !hasGemWithSimilarIcon(piece, *item)) gems.push_back(item);
  }
  exchangeSort(gems, [](const Data::CItem* one, const Data::CItem* other) { return one->GetID() < other->GetID(); });

  std::vector<uint64_t> uids;
  std::ranges::transform(gems, std::back_inserter(uids), &Data::CItem::uid);
  return uids;
}

}  // namespace

// --- List ---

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

  // The list leaves out gems by their icons, but the server refuses them by their families. If a family has icons of
  // different groups, the list shows gems that the server would refuse. The present tables have no such family.
  if (hasGemOfSameFamily(*piece, *gem)) {
    showTip(kHasGemOfSameFamily);
  } else {
    const bool isSent = GameNet::requestGemInsertion(*piece, gem->uid, gemSlot_.slot);
    if (isSent) report("宝石镶嵌", {{"gem", gem->GetItemName()}});
  }
  close();
}

// --- Row ---

void CBaoshiListItem::show(const Data::CItem& gem) {
  const Thing thing = Thing::of(gem);
  const ThingLook look = lookOf(thing);
  showThing(icon, thing, kLetTapThrough);
  name->setText(look.name);
  name->setColor(nameColor(look));
  effect->setText(gem.GetItemDescription());
}

}  // namespace Halvorn
