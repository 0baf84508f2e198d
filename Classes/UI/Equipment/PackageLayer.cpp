#include "Classes/UI/Equipment/PackageLayer.h"

#include <algorithm>
#include <iterator>
#include <string>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Guide.h"
#include "Classes/Base/Popups.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/ItemTables.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/ExchangeSort.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Player.h"
#include "Classes/UI/Equipment/EquipPicking.h"
#include "Classes/UI/Equipment/EquipSmeltLayer.h"
#include "Classes/UI/Equipment/PackageFilter.h"
#include "Classes/UI/Equipment/PackageSale.h"
#include "Classes/UI/Hub/Markers.h"
#include "sdk/Analytics.h"

namespace Halvorn {
namespace {

using Data::EType;
using Data::g_player;

namespace texts {
constexpr uint32_t highestCapacity = 697, confirmExpansion = 698, expansionTitle = 1591, sortByKind = 1701,
                   sortByQuality = 1702, noMatchingEquipment = 1703, noItems = 1704;
}

constexpr size_t kColumns = 5;
constexpr float kRowHeight = 92;

// Returns the number of rows that a list needs for these pieces or items.
int rowCount(const std::vector<uint64_t>& uids) { return static_cast<int>((uids.size() + kColumns - 1) / kColumns); }

// --- Icons of pieces and items ---

engine::Ref<engine::Node> makePieceIcon(const Data::CEquip& piece) {
  const auto icon = thingCell(Thing::of(piece));
  const bool isWorn = piece.GetOwner() != nullptr;
  if (!icon || !isWorn) return icon;

  const auto wornLabel = engine::readLayout("layout/dj/Worn.layout");
  if (wornLabel) icon->addChild(wornLabel, 1);
  return icon;
}

engine::Ref<engine::Node> makeItemIcon(const Data::CItem& item) {
  Thing thing = Thing::of(item);
  const SItemBaseData* row = item.GetBase();
  if (row) thing.count = std::min<int64_t>(thing.count, row->pileLimit);  // the icon shows no higher count
  return thingCell(thing);
}

// Returns null if the player no longer owns the piece or item.
engine::Ref<engine::Node> makeIcon(EType kind, uint64_t uid) {
  if (kind == EType::Equip) {
    const Data::CEquip* piece = g_player.GetEquip(uid);
    return piece ? makePieceIcon(*piece) : nullptr;
  }
  const Data::CItem* item = g_player.GetItem(uid);
  return item ? makeItemIcon(*item) : nullptr;
}

// --- Expansions of the bag, which give room for more equipment ---

constexpr int kMaxExpansions = 25;

bool canExpandBag() { return g_player.bagExpansions < kMaxExpansions; }

// Returns the price of the next expansion in ingots. It rises with each expansion.
int expansionPrice() {
  constexpr int kPriceStep = 25;
  return kPriceStep * (g_player.bagExpansions + 1);
}

void expandBag() {
  const int price = expansionPrice();
  if (!requireIngots(price)) return;
  GameNet::requestBagExpansion();
  report("扩展包裹", {{"type", "1"}, {"times", std::to_string(g_player.bagExpansions)}});
  analytics::reportPurchase("扩展包裹", 1, price);
}

}  // namespace

CPackageLayer::CPackageLayer() {
  onClick("OnBtn_SortUp_Click", &CPackageLayer::OnBtn_SortUp_Click);
  onClick("OnBtn_Filter_Click", &CPackageLayer::OnBtn_Filter_Click);
  onClick("OnBtn_Expand_Click", &CPackageLayer::OnBtn_Expand_Click);
  onClick("OnBtn_Smelt_Click", [](engine::Node*) {
    playClickSound();
    openPopup<CEquipSmeltLayer>();
  });
  onClick("OnBtn_Sales_Click", [](engine::Node*) {
    playClickSound();
    openPopup<CPackageSale>();
  });
}

void CPackageLayer::onNodeLoaded() {
  pieceList_ = makeList(EType::Equip);
  itemList_ = makeList(EType::Item);
  tabs_.add(m_BtnEquipt);
  tabs_.add(m_BtnItem);
  tabs_.onChoose([this](int) { updateLayer(); });
}

void CPackageLayer::onEnter() {
  CGameLayer::onEnter();
  scrollToTop();
  tabs_.choose(Equipment);
  completeGuideAction(GuideAction::OpenBag);
}

void CPackageLayer::open(Tab tab) {
  tabs_.choose(tab);
  updateLayer();
}

// --- Order of the lists ---

// Lists the pieces that match the filter. Worn pieces come first.
void CPackageLayer::sortEquip() {
  std::vector<uint64_t> wornPieces;
  std::vector<uint64_t> otherPieces;
  for (const Data::CEquip* piece : g_player.GetBag().getEquipInBag()) {
    if (!filter_.matches(*piece)) continue;
    auto& group = piece->GetOwner() ? wornPieces : otherPieces;
    group.push_back(piece->uid);
  }
  pieceUids_ = wornPieces;
  pieceUids_.insert(pieceUids_.end(), otherPieces.begin(), otherPieces.end());
}

// Lists all items in the chosen order. Gift packages come after the other items, in the same order.
void CPackageLayer::sortItem() {
  std::vector<Data::CItem*> items = g_player.GetBag().getItemInBag();
  exchangeSort(items, [this](const Data::CItem* one, const Data::CItem* other) {
    if (areItemsSortedByQuality_) return one->GetItemQuality() > other->GetItemQuality();
    return one->GetID() < other->GetID();
  });
  const auto isNoGiftPackage = [](const Data::CItem* item) { return item->GetGiftPackageTag() != 1; };
  std::ranges::stable_partition(items, isNoGiftPackage);

  itemUids_.clear();
  std::ranges::transform(items, std::back_inserter(itemUids_), &Data::CItem::uid);
}

// --- Showing the bag ---

engine::Ref<RowList> CPackageLayer::makeList(EType kind) {
  return RowList::createAt(m_EquiptListLayer, kRowHeight, [this, kind](int row) { return makeRow(kind, row); });
}

engine::Ref<engine::Node> CPackageLayer::makeRow(EType kind, int row) const {
  const std::vector<uint64_t>& uids = kind == EType::Equip ? pieceUids_ : itemUids_;
  const engine::Size rowSize{m_EquiptListLayer->size().width, kRowHeight};
  const float columnWidth = rowSize.width / kColumns;
  const auto node = engine::Node::create();
  for (size_t column = 0; column < kColumns; ++column) {
    const size_t index = static_cast<size_t>(row) * kColumns + column;
    const auto icon = index < uids.size() ? makeIcon(kind, uids[index]) : nullptr;
    if (!icon) continue;

    const float columnCentre = columnWidth * (static_cast<float>(column) + 0.5f);
    icon->setName("cell" + std::to_string(column));  // the tours in tests/tours tap it by this name
    icon->setPosition(columnCentre - icon->size().width / 2, (rowSize.height - icon->size().height) / 2);
    node->addChild(icon);
  }
  return node;
}

// Empties both lists, which resets their scroll positions. The next updateLayer fills them again.
void CPackageLayer::scrollToTop() {
  pieceList_->setCount(0);
  itemList_->setCount(0);
}

void CPackageLayer::updateLayer() {
  sortEquip();
  sortItem();
  showChosenTab();
  pieceList_->setCount(rowCount(pieceUids_));
  itemList_->setCount(rowCount(itemUids_));
  showEquipmentControls();

  // The button offers the other order.
  mSortedButton->setTitle(GameString(areItemsSortedByQuality_ ? texts::sortByKind : texts::sortByQuality));
}

void CPackageLayer::showChosenTab() {
  const bool isEquipment = tabs_.chosenIndex() == Equipment;
  pieceList_->setVisible(isEquipment);
  m_pEquipLayer->setVisible(isEquipment);
  itemList_->setVisible(!isEquipment);
  mSortedButton->setVisible(!isEquipment);

  const std::vector<uint64_t>& shownUids = isEquipment ? pieceUids_ : itemUids_;
  empty->setVisible(shownUids.empty());
  setText(whyEmpty, isEquipment ? texts::noMatchingEquipment : texts::noItems);
}

void CPackageLayer::showEquipmentControls() {
  const size_t pieceCount = g_player.GetObjects(EType::Equip).size();
  m_PPackageSize->setText(formatText("%d/%d", pieceCount, Data::equipmentCapacity()));
  filter->setTitle(filter_.title());

  // If the bag is full, a red point on the tab bar leads the player to this page. On this page, a red point marks the
  // button that makes room for equipment. This is the furnace if there are pieces that aren't worth keeping, and
  // otherwise the expansion of the bag.
  const bool isFull = !Data::hasRoomForEquipment();
  const bool canSmelt = isFull && hasSparePiece({.purpose = Picking::Furnace});
  setMarker(m_BtnSmelt, Marker::RedPoint, canSmelt);
  setMarker(expand, Marker::RedPoint, isFull && !canSmelt && canExpandBag());
}

// --- Sorting, filtering and expanding ---

void CPackageLayer::OnBtn_SortUp_Click() {
  playClickSound();
  areItemsSortedByQuality_ = !areItemsSortedByQuality_;
  scrollToTop();
  updateLayer();
}

void CPackageLayer::OnBtn_Filter_Click() {
  playClickSound();
  openPopup<CPackageFilter>(filter_, [this](const EquipFilter& chosen) {
    filter_ = chosen;
    scrollToTop();
    updateLayer();
  });
}

void CPackageLayer::OnBtn_Expand_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (!canExpandBag()) return showTip(texts::highestCapacity);

  const int expansionsLeft = kMaxExpansions - g_player.bagExpansions;
  showConfirmationBox(
      {.text = gameText(texts::confirmExpansion, Data::kCapacityPerExpansion, expansionPrice(), expansionsLeft),
       .title = GameString(texts::expansionTitle),
       .yes = expandBag});
}

}  // namespace Halvorn
