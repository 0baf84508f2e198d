#include "Classes/UI/Shop/ChongzhiGiftLayer.h"

#include "Classes/Base/LimitTipsLayer.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/ThingKind.h"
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

enum RechargeRequest : uint8_t { ClaimRechargeGift = 5 };

namespace texts {
constexpr uint32_t allGiftsClaimed = 222, claimedGifts = 503;
}

// Index of the gift for recharges. The request and the table allow several such gifts, but the game has only one.
constexpr uint8_t kGiftIndex = 0;

const _SChonzhiGift* findGift() { return tables().chonzhiGiftData.GetChongzhiGiftDataByIndex(kGiftIndex); }

// Returns whether the player has room for another reward of this kind. If not, opens a popup that says so. Only items,
// equipment, skills and heroes need room.
bool requireRoomFor(int32_t thingKind) {
  constexpr size_t kMostObjects[] = {300, 300, 600, 300};  // items, equipment, skills, heroes
  if (!ThingKind::isObject(thingKind)) return true;

  // Data::EType and CLimitTipsLayer::Kind list the same kinds of objects in the same order, but begin with 0.
  const int32_t index = thingKind - ThingKind::Item;
  const auto& ownedObjects = g_player.GetObjects(static_cast<Data::EType>(index));
  if (ownedObjects.size() < kMostObjects[index]) return true;

  openPopup<CLimitTipsLayer>(static_cast<CLimitTipsLayer::Kind>(index));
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

void CChongzhiGiftLayer::onNodeLoaded() { goods_ = createGoodsList(m_giftLayer, kMallShop); }

void CChongzhiGiftLayer::requestData() { GameNet::requestStaleGoods(GameNet::Wait::SpinnerAfterSecond); }

void CChongzhiGiftLayer::updateLayer() {
  const _SChonzhiGift* gift = findGift();
  const Data::GiftCount& claims = g_player.gifts[kGiftIndex];
  const int claimed = claims.taken;
  const int limit = gift ? gift->times : 0;
  const bool canClaim = gift && claims.taken < claims.allowed;  // one claim per recharge

  goods_->setCount(kMallShop.rows());
  m_giftDes->setText(gift ? gift->description : "");
  setText(m_giftLeftTimes, texts::claimedGifts, claimed, limit);
  m_btnJiangli->setEnabled(canClaim);
}

// Claims the gift.
void CChongzhiGiftLayer::OnBtn_Jiangli_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const _SChonzhiGift* gift = findGift();
  if (!gift) return;

  // Checking one reward is enough, because all rewards of this gift are items.
  const Goods& firstReward = gift->rewards[0];
  if (!requireRoomFor(firstReward.kind)) return;
  if (g_player.gifts[kGiftIndex].taken >= gift->times) return showTip(texts::allGiftsClaimed);

  GameNet::Request(12, ClaimRechargeGift, 1).U8(kGiftIndex).Send(GameNet::Wait::SpinnerAfterSecond);
}

}  // namespace Halvorn
