#include "Classes/UI/Equipment/PackageSale.h"

#include <algorithm>
#include <cstdint>
#include <string>
#include <vector>

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Player.h"
#include "Classes/UI/Equipment/DivineAttributes.h"
#include "Classes/UI/Equipment/EquipFilter.h"
#include "Classes/UI/Equipment/EquipPicking.h"

namespace Halvorn {
namespace {

using Data::g_player;

constexpr int kHighestSoldQuality = 4;

bool isForSale(const Data::CEquip& piece) {
  const bool isWorn = piece.GetOwner() != nullptr;
  return !isWorn && !isDivinePiece(piece) && !piece.HasGems() && !isPrecious(piece);
}

// Returns the pieces that the button for a quality sells.
std::vector<GameNet::Sale> piecesForSale(int quality) {
  const uint32_t qualityMask = 1u << quality;  // bit n for quality n
  std::vector<GameNet::Sale> sales;
  for (const Data::CEquip* piece : g_player.GetBag().getEquipInBag(qualityMask)) {
    if (isForSale(*piece)) sales.push_back({.kind = Data::EType::Equip, .uid = piece->uid, .count = 1});
  }
  return sales;
}

}  // namespace

CPackageSale::CPackageSale() { onClick("OnBtn_Sale_Click", &CPackageSale::OnBtn_Sale_Click); }

void CPackageSale::updateLayer() {
  constexpr uint32_t kEquipment = 531;
  for (int quality = 1; quality <= kHighestSoldQuality; ++quality) {
    const auto index = static_cast<size_t>(quality - 1);
    const size_t count = piecesForSale(quality).size();
    counts_[index]->setText(formatText("%s%sx%d", EquipFilter::qualityName(quality), GameString(kEquipment), count));
    saleButtons_[index]->setEnabled(count > 0);
  }
}

// Sells the pieces of one quality. The tags of the buttons count from 0, and the qualities from 1. A wrong
// tag in the layout can't sell pieces of a higher quality than kHighestSoldQuality.
void CPackageSale::OnBtn_Sale_Click(engine::Node* button) {
  if (isWaitingForReply()) return;
  playClickSound();
  const int quality = std::clamp(button->tag() + 1, 1, kHighestSoldQuality);
  const std::vector<GameNet::Sale> sales = piecesForSale(quality);
  if (sales.empty()) return;
  report("装备出售", {{"money", std::to_string(g_player.silver)}, {"pinzhi", EquipFilter::qualityName(quality)}});
  GameNet::requestSale(sales);
}

}  // namespace Halvorn
