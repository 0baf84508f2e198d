#include "Classes/UI/Equipment/PackageLayer.h"

#include <algorithm>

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

using Data::g_player;

namespace texts {
constexpr uint32_t expand = 698, isLargest = 697, expandTitle = 1591, worn = 740, byKind = 1701, byQuality = 1702,
                   noEquip = 1703, noItem = 1704;
}

constexpr int kDivine = 6;  // the quality under which the filter has them
constexpr int kColumns = 5;
constexpr float kRowHeight = 92;
constexpr int kExpansions = 25, kPrice = 25;

engine::Ref<engine::Node> cellOf(uint64_t uid, Data::EType kind) {
  const Data::CGameObject* object = g_player.Get(uid, kind);
  if (!object) return nullptr;
  Thing thing = Thing::of(*object);
  if (kind == Data::EType::Item) {
    const SItemBaseData* row = static_cast<const Data::CItem*>(object)->GetBase();
    if (row) thing.count = std::min<int64_t>(thing.count, row->pileLimit);
  }
  const auto cell = thingCell(thing);
  if (cell && kind == Data::EType::Equip && static_cast<const Data::CEquip*>(object)->GetOwner()) {
    const auto mark = engine::readLayout("layout/dj/Worn.layout");
    if (mark) cell->addChild(mark, 1);
  }
  return cell;
}

void expandBag() {
  const int8_t expansions = g_player.bagExpansions;
  if (!requireIngots(kPrice * (expansions + 1))) return;
  GameNet::requestBagExpansion();
  report("扩展包裹", {{"type", "1"}, {"times", std::to_string(expansions)}});
  analytics::reportPurchase("扩展包裹", 1, kPrice * (expansions + 1));
}

}  // namespace

// --- Which pieces ---

int EquipFilter::qualityOf(const Data::CEquip& piece) { return piece.divine[0] ? kDivine : piece.GetItemQuality(); }

const char* EquipFilter::qualityName(int quality) {
  constexpr uint32_t kQualities = 799, kRedAndDivine = 2187;
  return GameString(quality == kDivine ? kRedAndDivine : kQualities + static_cast<uint32_t>(quality) - 1);
}

std::string EquipFilter::title() const {
  constexpr uint32_t kFilter = 913, kKinds = 655;
  if (quality) return qualityName(quality);
  return GameString(kind ? kKinds + static_cast<uint32_t>(kind) - 1 : kFilter);
}

bool EquipFilter::takes(const Data::CEquip& piece) const {
  return (kind == 0 || piece.GetEquipType() == kind) && (quality == 0 || qualityOf(piece) == quality) &&
         (showWorn || !piece.GetOwner());
}

void CPackageLayer::sortEquip() {
  equips_.clear();
  for (const bool worn : {true, false}) {
    for (const Data::CEquip* piece : g_player.GetBag().getEquipInBag()) {
      if (filter_.takes(*piece) && (piece->GetOwner() != nullptr) == worn) equips_.push_back(piece->uid);
    }
  }
}

// Gift packages lie behind everything else.
void CPackageLayer::sortItem() {
  std::vector<Data::CItem*> items = g_player.GetBag().getItemInBag();
  exchangeSort(items, [this](const Data::CItem* a, const Data::CItem* b) {
    return bestFirst_ ? a->GetItemQuality() > b->GetItemQuality() : a->GetID() < b->GetID();
  });
  std::ranges::stable_partition(items, [](const Data::CItem* item) { return item->GetGiftPackageTag() != 1; });
  items_.clear();
  for (const Data::CItem* item : items) {
    items_.push_back(item->uid);
  }
}

// --- The page ---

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
  equipTable_ = makeList(equips_, Data::EType::Equip);
  itemTable_ = makeList(items_, Data::EType::Item);
  tabs_.add(m_BtnEquipt);
  tabs_.add(m_BtnItem);
  tabs_.onChoose([this](int) { updateLayer(); });
}

engine::Ref<RowList> CPackageLayer::makeList(const std::vector<uint64_t>& things, Data::EType kind) {
  return RowList::createAt(m_EquiptListLayer, kRowHeight, [&things, kind, this](int index) {
    const auto row = engine::Node::create();
    const float column = m_EquiptListLayer->size().width / kColumns;
    for (size_t i = 0; i < kColumns; ++i) {
      const size_t place = static_cast<size_t>(index) * kColumns + i;
      const auto cell = place < things.size() ? cellOf(things[place], kind) : nullptr;
      if (!cell) continue;
      cell->setName("cell" + std::to_string(i));
      cell->setPosition(column * (static_cast<float>(i) + 0.5f) - cell->size().width / 2,
                        (kRowHeight - cell->size().height) / 2);
      row->addChild(cell);
    }
    return row;
  });
}

void CPackageLayer::toTop() {
  for (const auto& table : {equipTable_, itemTable_}) {
    table->setCount(0);
  }
}

void CPackageLayer::onEnter() {
  CGameLayer::onEnter();
  toTop();
  tabs_.choose(Equipment);
  completeGuideAction(GuideAction::OpenBag);
}

void CPackageLayer::open(Tab tab) {
  tabs_.choose(tab);
  updateLayer();
}

void CPackageLayer::updateLayer() {
  const auto rows = [](const auto& things) { return static_cast<int>((things.size() + kColumns - 1) / kColumns); };
  const bool equipment = tabs_.chosenIndex() == Equipment;
  sortEquip();
  sortItem();
  m_PPackageSize->setText(
      formatText("%d/%d", g_player.GetObjects(Data::EType::Equip).size(), Data::equipmentCapacity()));
  mSortedButton->setTitle(GameString(bestFirst_ ? texts::byKind : texts::byQuality));
  mSortedButton->setVisible(!equipment);
  m_pEquipLayer->setVisible(equipment);
  equipTable_->setVisible(equipment);
  itemTable_->setVisible(!equipment);
  equipTable_->setCount(rows(equips_));
  itemTable_->setCount(rows(items_));
  filter->setTitle(filter_.title());
  // From the tab's own one on they lead to what makes room.
  const bool isFull = !Data::hasRoomForEquipment(), canMelt = isFull && hasSparePiece({.purpose = Picking::Furnace});
  setMarker(m_BtnSmelt, Marker::RedPoint, canMelt);
  setMarker(expand, Marker::RedPoint, isFull && !canMelt && g_player.bagExpansions < kExpansions);
  const bool isEmpty = equipment ? equips_.empty() : items_.empty();
  empty->setVisible(isEmpty);
  setText(whyEmpty, equipment ? texts::noEquip : texts::noItem);
}

void CPackageLayer::OnBtn_SortUp_Click() {
  playClickSound();
  bestFirst_ = !bestFirst_;
  toTop();
  updateLayer();
}

void CPackageLayer::OnBtn_Filter_Click() {
  playClickSound();
  openPopup<CPackageFilter>(filter_, [this](const EquipFilter& chosen) {
    filter_ = chosen;
    toTop();
    updateLayer();
  });
}

// --- More room ---

void CPackageLayer::OnBtn_Expand_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (g_player.bagExpansions >= kExpansions) return showTip(texts::isLargest);
  const int next = g_player.bagExpansions + 1;
  showConfirmationBox(
      {.text = gameText(texts::expand, Data::kCapacityPerExpansion, kPrice * next, kExpansions + 1 - next),
       .title = GameString(texts::expandTitle),
       .yes = expandBag});
}

}  // namespace Halvorn
