#include "Classes/UI/Equipment/BaoshiListLayer.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/ExchangeSort.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {
namespace {

using Data::g_player;

constexpr uint32_t kHasSuchGem = 125;
constexpr int32_t kGem = 4;

// Icons are numbered by family: 3401, 3402 ...
int familyOf(int icon) { return icon / 100; }

std::vector<uint64_t> gemsFor(const Data::CEquip& piece) {
  std::vector<int> taken;
  for (const uint16_t id : piece.gems) {
    const auto* gem = id ? tables().itemBaseDataList.GetItemBaseByID(id) : nullptr;
    if (gem) taken.push_back(familyOf(gem->icon));
  }
  std::vector<const Data::CItem*> gems;
  for (const Data::CItem* item : g_player.GetBag().getItemInBag()) {
    if (item->GetItemType() == kGem && std::ranges::find(taken, familyOf(item->GetIconId())) == taken.end()) {
      gems.push_back(item);
    }
  }
  exchangeSort(gems, [](const Data::CItem* one, const Data::CItem* other) { return one->GetID() < other->GetID(); });
  std::vector<uint64_t> uids;
  for (const Data::CItem* gem : gems) {
    uids.push_back(gem->uid);
  }
  return uids;
}

// Gems of one kind can have pictures of different families.
bool hasKindOf(const Data::CEquip& piece, const Data::CItem& gem) {
  return std::ranges::any_of(piece.gems, [&](uint16_t id) {
    const auto* set = id ? tables().itemBaseDataList.GetItemBaseByID(id) : nullptr;
    return set && set->gemFamily == gem.GetNestedItemType();
  });
}

}  // namespace

void CBaoshiListItem::show(const Data::CItem& gem) {
  const ThingLook look = lookOf(Thing::of(gem));
  showThing(icon, Thing::of(gem), kLetTapThrough);
  name->setText(look.name);
  name->setColor(nameColor(look));
  effect->setText(gem.GetItemDescription());
}

void CBaoshiListLayer::onNodeLoaded() {
  rows_ = RowList::createAt(m_ScrollViewLayer, [this](int index) { return makeRow(index); });
  rows_->onTap([this](int index) { choose(index); });
}

void CBaoshiListLayer::Initialize(GameNet::GemSlot place) { place_ = place; }

void CBaoshiListLayer::updateLayer() {
  const Data::CEquip* piece = g_player.GetEquip(place_.pieceUid);
  if (!piece) return removeFromParent();
  gems_ = gemsFor(*piece);
  empty->setVisible(gems_.empty());
  rows_->setCount(static_cast<int>(gems_.size()));
}

engine::Ref<engine::Node> CBaoshiListLayer::makeRow(int index) {
  const Data::CItem* gem = g_player.GetItem(gems_[static_cast<size_t>(index)]);
  if (!gem) return nullptr;
  const auto row = createFromLayout<CBaoshiListItem>("layout/bs/BaoshiListItem.layout");
  row->show(*gem);
  return row;
}

void CBaoshiListLayer::choose(int index) {
  const Data::CEquip* piece = g_player.GetEquip(place_.pieceUid);
  const Data::CItem* gem = g_player.GetItem(gems_[static_cast<size_t>(index)]);
  if (isWaitingForReply() || !piece || !gem) return;
  if (hasKindOf(*piece, *gem)) {
    showTip(kHasSuchGem);
  } else if (GameNet::requestGemInsertion(*piece, gem->uid, place_.slot)) {
    report("宝石镶嵌", {{"gem", gem->GetItemName()}});
  }
  close();
}

}  // namespace Halvorn
