#include "Classes/UI/Shop/ChargeLayer.h"

#include <vector>

#include "Classes/Core/Config.h"
#include "Classes/Data/ShopTables.h"
#include "Classes/UI/Shop/ChargeItemLayer.h"
#include "Classes/UI/Shop/VipInfoLayer.h"

namespace Halvorn {
namespace {

// Returns the offers that this edition of the game sells, in the order of the list. An offer is represented by its
// SShopRechargeBaseData::displayOrder.
std::vector<int> shownOffers() {
  constexpr int kSupremacyCard = 3;
  const bool isSupremacyCardSold = Config::isVerExtreme;
  std::vector<int> offers;
  for (int displayOrder = 1; displayOrder <= g_mShopRechargeNum; ++displayOrder) {
    if (displayOrder != kSupremacyCard || isSupremacyCardSold) offers.push_back(displayOrder);
  }
  return offers;
}

}  // namespace

void openRecharge() { openPopup<CChargeLayer>(); }

CChargeLayer::CChargeLayer() { onClick("OnBtn_Vip_Click", &CChargeLayer::OnBtn_Vip_Click); }

void CChargeLayer::onNodeLoaded() {
  offers_ = RowList::createAt(m_pVipTableLayer, [](int row) {
    const auto offer = createFromLayout<CChargeItemLayer>("layout/sc/ScItemLayer.layout");
    offer->Initialize(shownOffers()[static_cast<size_t>(row)]);
    return offer;
  });
}

void CChargeLayer::updateLayer() { offers_->setCount(static_cast<int>(shownOffers().size())); }

void CChargeLayer::OnBtn_Vip_Click() {
  close();
  openPopup<CVipInfoLayer>();
}

}  // namespace Halvorn
