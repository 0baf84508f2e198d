#include "Classes/UI/Equipment/PackageSale.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Player.h"
#include "Classes/UI/Equipment/EquipPicking.h"

namespace Halvorn {
namespace {

using Data::g_player;

constexpr uint32_t kQualityNames = 778, kEquipment = 531;

// Of the quality that a group sells, whatever nobody would miss: not worn, not divine, without gems, not precious.
std::vector<GameNet::Sale> plainPieces(int group) {
  std::vector<GameNet::Sale> sales;
  for (const Data::CEquip* piece : g_player.GetBag().getEquipInBag(2u << group)) {
    const bool isPlain = !piece->GetOwner() && !piece->divine[0] && !piece->HasGems() && !isPrecious(*piece);
    if (isPlain) sales.push_back({.kind = Data::EType::Equip, .uid = piece->uid, .count = 1});
  }
  return sales;
}

}  // namespace

CPackageSale::CPackageSale() { onClick("OnBtn_Sale_Click", &CPackageSale::OnBtn_Sale_Click); }

void CPackageSale::updateLayer() {
  for (size_t group = 0; group < counts_.size(); ++group) {
    const auto count = static_cast<int>(plainPieces(static_cast<int>(group)).size());
    counts_[group]->setText(
        formatText("%s%sx%d", GameString(kQualityNames + static_cast<uint32_t>(group)), GameString(kEquipment), count));
    sell_[group]->setEnabled(count > 0);
  }
}

void CPackageSale::OnBtn_Sale_Click(engine::Node* sender) {
  if (isWaitingForReply()) return;
  playClickSound();
  const int group = std::clamp(sender->tag(), 0, 3);
  const auto sales = plainPieces(group);
  if (sales.empty()) return;
  report("装备出售", {{"money", std::to_string(g_player.silver)},
                      {"pinzhi", GameString(kQualityNames + static_cast<uint32_t>(group))}});
  GameNet::requestSale(sales);
}

}  // namespace Halvorn
