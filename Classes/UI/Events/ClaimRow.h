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

// Content of a CClaimRow: rewards that the player can claim once, and their condition.
struct Claim {
  // Decides what the row shows below `text`.
  enum State {
    TextOnly,    // nothing but the text, for example if the server will send the rewards by mail
    NotReached,  // the text with the id `notReachedTextId`
    Claimable,   // the button with which the player claims the rewards
    Claimed      // a stamp
  };
  static State stateOf(bool isReached, bool isClaimed) {
    if (isClaimed) return Claimed;
    return isReached ? Claimable : NotReached;
  }

  std::vector<Thing> goods;  // the rewards; the row shows the first three
  std::string text;          // the condition
  State state = TextOnly;
  uint32_t notReachedTextId = 1141;  // text id: "not reached"
};

// Row of a list of rewards.
class CClaimRow : public CGameLayer {
 public:
  CClaimRow();
  // `onClaimTapped` is called when the player taps the button.
  void Initialize(const Claim& claim, std::function<void()> onClaimTapped);

 private:
  void showText(const Claim& claim, size_t shownRewards);
  void showState(const Claim& claim);

  Part<engine::NineSlice> ground{this, "ground"};
  Parts<engine::Node, 3> rewardHolders_{this, "m_pNode"};
  Part<engine::Label> text{this, "text"};

  // At most one of these parts is visible: see Claim::State.
  Part<engine::Label> ahead{this, "ahead"};           // for NotReached
  Part<engine::Button> m_pBtnGet{this, "m_pBtnGet"};  // for Claimable
  Part<engine::Sprite> claimed{this, "claimed"};      // stamp, for Claimed

  std::function<void()> onClaimTapped_ = [] {};
};

// Creates a CClaimRow for a RowList.
engine::Ref<engine::Node> makeClaimRow(const Claim& claim, std::function<void()> onClaimTapped);

}  // namespace Halvorn
