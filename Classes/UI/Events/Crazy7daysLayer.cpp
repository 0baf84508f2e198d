/*
 * Builds the popup's two tabs from callbacks and makes a claim row for each gift in the table. The
 * sign-in count and the flags of claimed gifts decide a row's state, and a tap on its button sends
 * the day to the server.
 */
#include "Classes/UI/Events/Crazy7daysLayer.h"

#include <string>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Bits.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/MoreArrows.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Events/ClaimRow.h"

namespace Halvorn {
namespace {

using Data::g_events;

enum FirstDaysRequest : uint8_t { ClaimGift = 7 };

namespace texts {
constexpr uint32_t dayNumber = 1103, signInUntil = 1239;
}

// Returns the number of days on which the player has signed in so far.
int signInDays() { return g_events.crazyDays; }

}  // namespace

void CCrazy7daysLayer::onNodeLoaded() {
  const auto makeGifts = [this] {
    gifts_ = RowList::createAt(m_pList, [this](int index) { return makeGiftRow(index); });
    addScrollArrows(*gifts_);
    return gifts_;
  };
  const auto makeBonus = [] { return engine::readLayout("layout/hd/NewCharGiftLayer.layout"); };
  tabs_.add(m_pBtnCrazy7, makeGifts, m_pNodeScroll);
  tabs_.add(m_pBtnNewChar, makeBonus, m_pNodeNewChar);
  // Choosing the tab runs makeGifts, which sets gifts_. updateLayer relies on that, as it doesn't
  // check for null.
  tabs_.choose(GiftsTab);
}

void CCrazy7daysLayer::updateLayer() {
  m_pTtfCurrentDay->setText(gameText(texts::dayNumber, signInDays()));
  gifts_->setCount(tables().crazy7daysReward.size());
}

// Returns null if the table lacks the day.
engine::Ref<engine::Node> CCrazy7daysLayer::makeGiftRow(int index) {
  // Rows and claim flags count from 0, days from 1. After 3 sign-in days, index 3 is day 4 and not
  // reached, while index 2 is day 3, and flag 2 decides between claimable and claimed.
  const int day = index + 1;
  const _SCrazy7daysReward* gift = tables().crazy7daysReward.GetSCrazy7daysRewardByID(day);
  if (!gift) return nullptr;

  const uint8_t claimedGifts = g_events.crazyRewardFlag;
  const bool isReached = day <= signInDays();
  // stateOf tests isClaimed first, so without isReached here a flag set for a future day would
  // show the stamp.
  const bool isClaimed = isReached && isBitSet(claimedGifts, index);
  Claim claim{.text = formatText("%s\n%s", GameString(texts::signInUntil), gameText(texts::dayNumber, day)),
              .state = Claim::stateOf(isReached, isClaimed)};
  for (const Goods& reward : gift->rewards) {
    claim.goods.push_back(Thing::of(reward));
  }
  return makeClaimRow(claim, [this, day] { claimGift(day); });
}

void CCrazy7daysLayer::claimGift(int day) {
  if (isWaitingForReply()) return;
  playClickSound();
  // Sends the day counted from 1, not the row's index.
  GameNet::Request(14, ClaimGift, 1).U8(static_cast<uint8_t>(day)).Send(GameNet::Wait::SpinnerAtOnce);
}

}  // namespace Halvorn
