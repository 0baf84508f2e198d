#include "Classes/UI/Events/FoundationGiftLayer.h"

#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/MoreArrows.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Events/ClaimRow.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t lowLevel = 311, claimed = 413, over = 1134, isBought = 1237;
}

constexpr int kVipLevel = 4;
constexpr uint32_t kPrice = 1000;

const CSerialChargegift& rows() { return tables().foundationGift; }

}  // namespace

CFoundationGiftLayer::CFoundationGiftLayer() {
  onClick("OnBtn_Buy_Click", [this](engine::Node*) { buy(); });
}

void CFoundationGiftLayer::onNodeLoaded() {
  rows_ = RowList::createAt(m_pList, [this](int index) { return makeRow(index); });
  addScrollArrows(*rows_);
}

void CFoundationGiftLayer::updateLayer() {
  rows_->setCount(static_cast<int>(rows().size()));
  if (isBought()) m_pBtnCharge->setTitle(GameString(texts::isBought));
}

engine::Ref<engine::Node> CFoundationGiftLayer::makeRow(int index) {
  const _SSerialChargegift* row = rows().GetSSerialChargegiftByID(index);
  if (!row) return nullptr;
  Claim claim{.goods = {{.kind = Thing::Ingots, .count = row->rewards[0].count}}, .text = row->text};
  // For a level that is not reached yet, a tap tells.
  if (isBought()) claim.state = Claim::stateOf(true, isMarked(static_cast<uint32_t>(record().claimed), index));
  return claimRow(claim, [this, index] { this->claim(index); });
}

void CFoundationGiftLayer::buy() {
  const bool canBuy = g_player.vipLevel >= kVipLevel && hasIngots(kPrice);
  if (!canBuy && !isBought() && !isOver()) return leaveForRecharge();
  if (!goesOn()) return;
  if (isBought()) return showTip(texts::isBought);
  if (isOver()) return showTip(texts::over);
  GameNet::Request(12, 31).Send(GameNet::Wait::SpinnerAtOnce);
}

void CFoundationGiftLayer::claim(int index) {
  const _SSerialChargegift* row = rows().GetSSerialChargegiftByID(index);
  if (!row || !goesOn()) return;
  if (isMarked(static_cast<uint32_t>(record().claimed), index)) return showTip(texts::claimed);
  if (g_player.level < row->threshold) return showTip(texts::lowLevel);
  if (isOver()) return showTip(texts::over);
  GameNet::Request(12, 32, 1).U8(static_cast<uint8_t>(row->id)).Send(GameNet::Wait::SpinnerAtOnce);
}

}  // namespace Halvorn
