/*
 * Builds the recharge popup around a list of offers. Loading the layout creates the list with a
 * function that makes one row, and each update sets the number of rows. Both rely on
 * shownDisplayOrders, so the count and the rows' contents follow the same rule.
 */
#include "Classes/UI/Shop/ChargeLayer.h"

#include <vector>

#include "Classes/Core/Config.h"
#include "Classes/Data/ShopTables.h"
#include "Classes/UI/Shop/ChargeItemLayer.h"
#include "Classes/UI/Shop/VipInfoLayer.h"

namespace Halvorn {
namespace {

// Returns the SShopRechargeBaseData::displayOrder of each offer that this edition of the game sells, in ascending
// order.
std::vector<int> shownDisplayOrders() {
  constexpr int kOrderOfSupremeCard = 3;
  const bool isSupremeCardSold = Config::isVerExtreme;
  const int offerCount = g_mShopRechargeNum;

  std::vector<int> displayOrders;
  for (int displayOrder = 1; displayOrder <= offerCount; ++displayOrder) {
    const bool isSold = displayOrder != kOrderOfSupremeCard || isSupremeCardSold;
    if (isSold) displayOrders.push_back(displayOrder);
  }
  return displayOrders;
}

}  // namespace

void openRecharge() { openPopup<CChargeLayer>(); }

CChargeLayer::CChargeLayer() { onClick("OnBtn_Vip_Click", &CChargeLayer::OnBtn_Vip_Click); }

void CChargeLayer::onNodeLoaded() {
  offers_ = RowList::createAt(m_pVipTableLayer, [](int row) {
    const auto offer = createFromLayout<CChargeItemLayer>("layout/sc/ScItemLayer.layout");
    // Rows count from 0 without gaps, but display orders begin at 1 and may skip 3. With five
    // offers and no supreme card, the orders are 1, 2, 4 and 5, so row 2 shows order 4.
    offer->Initialize(shownDisplayOrders()[static_cast<size_t>(row)]);
    return offer;
  });
}

void CChargeLayer::updateLayer() { offers_->setCount(static_cast<int>(shownDisplayOrders().size())); }

void CChargeLayer::OnBtn_Vip_Click() {
  close();
  openPopup<CVipInfoLayer>();
}

}  // namespace Halvorn
