#include "Classes/UI/Shop/ChongzhiGiftLayer.h"

#include "Classes/Base/LimitTipsLayer.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"
#include "Classes/Requests/Shop.h"
#include "Classes/UI/Shop/ChargeLayer.h"
#include "Classes/UI/Shop/HDSJMBItemLayer.h"
#include "Classes/UI/Shop/ShoppingMallLayer.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t allTaken = 222, taken = 503;
}

constexpr int kTier = 0;  // the only one on offer

const _SChonzhiGift* gift() { return tables().chonzhiGiftData.GetChongzhiGiftDataByIndex(kTier); }

// Whether the bag has room for more of that kind; if not, a popup says so.
bool hasRoom(int kind) {
  constexpr size_t kMost[] = {300, 300, 600, 300};
  if (kind < 1 || kind > 4) return true;
  const auto type = static_cast<Data::EType>(kind - 1);
  if (g_player.GetObjects(type).size() < kMost[kind - 1]) return true;
  openPopup<CLimitTipsLayer>(static_cast<CLimitTipsLayer::Kind>(kind - 1));
  return false;
}

}  // namespace

CChongzhiGiftLayer::CChongzhiGiftLayer() {
  onClick("OnBtn_Jiangli_Click", &CChongzhiGiftLayer::OnBtn_Jiangli_Click);
  onClick("OnBtn_Chongzhi_Click", [](engine::Node*) {
    playClickSound();
    openRecharge();
  });
}

void CChongzhiGiftLayer::onNodeLoaded() { goods_ = goodsList(m_giftLayer, kMall); }

void CChongzhiGiftLayer::requestData() { GameNet::requestStaleGoods(GameNet::Wait::SpinnerAfterSecond); }

void CChongzhiGiftLayer::updateLayer() {
  const _SChonzhiGift* row = gift();
  const Data::GiftCount& count = g_player.gifts[kTier];
  goods_->setCount(kMall.rows());
  m_giftDes->setText(row ? row->description : "");
  setText(m_giftLeftTimes, texts::taken, +count.taken, row ? row->times : 0);
  m_btnJiangli->setEnabled(row && count.taken < count.allowed);
}

void CChongzhiGiftLayer::OnBtn_Jiangli_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const _SChonzhiGift* row = gift();
  if (!row || !hasRoom(row->rewards[0].kind)) return;
  if (g_player.gifts[kTier].taken >= row->times) return showTip(texts::allTaken);
  GameNet::Request(12, 5, 1).U8(kTier).Send(GameNet::Wait::SpinnerAfterSecond);
}

}  // namespace Halvorn
