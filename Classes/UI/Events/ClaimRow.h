#pragma once

#include <functional>
#include <string>
#include <vector>

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/Things.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Content of a CClaimRow.
struct Claim {
  enum State {
    TextOnly,    // the row has neither a button nor a mark, for example because the reward will arrive by itself
    NotReached,  // the row shows `aheadText`
    Claimable,   // the row shows the button
    Claimed      // the row shows a stamp
  };
  static State stateOf(bool isReached, bool isClaimed) {
    if (isClaimed) return Claimed;
    return isReached ? Claimable : NotReached;
  }

  std::vector<Thing> goods;  // the rewards, of which the row shows the first three
  std::string text;          // what the player must do for them
  State state = TextOnly;
  uint32_t aheadText = 1141;  // text id: "not reached"
};

// A row of a list of rewards, each of which the player can claim once.
class CClaimRow : public CGameLayer {
 public:
  CClaimRow();
  // `onClaimTapped` is called when the player taps the button.
  void Initialize(const Claim& claim, std::function<void()> onClaimTapped);

 private:
  Part<engine::NineSlice> ground{this, "ground"};
  Parts<engine::Node, 3> rewardHolders_{this, "m_pNode"};
  Part<engine::Label> text{this, "text"};

  // Only one of these is visible, or none: see Claim::State.
  Part<engine::Label> ahead{this, "ahead"};
  Part<engine::Button> m_pBtnGet{this, "m_pBtnGet"};
  Part<engine::Sprite> claimed{this, "claimed"};

  std::function<void()> onClaimTapped_ = [] {};
};

// Creates a CClaimRow for a RowList.
engine::Ref<engine::Node> claimRow(const Claim& claim, std::function<void()> onClaimTapped);

// Returns whether a bit is set in a mask of claimed rewards. There are only 32 bits, so the result is false for all
// others.
inline bool isMarked(uint32_t mask, int bit) {
  const bool exists = bit >= 0 && bit < 32;
  return exists && (mask >> bit & 1) != 0;
}

}  // namespace Halvorn
