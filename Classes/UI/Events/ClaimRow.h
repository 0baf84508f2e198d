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

// What can be claimed once, as a row of a list.
struct Claim {
  std::vector<Thing> goods;                                    // the first three show
  std::string text;                                            // what is asked for
  enum State { Locked, Ahead, Open, Claimed } state = Locked;  // locked rows show nothing beside the text

  uint32_t aheadText = 1141;  // in place of the button, until it is reached

  static State stateOf(bool reached, bool claimed) { return claimed ? Claimed : reached ? Open : Ahead; }
};

class CClaimRow : public CGameLayer {
 public:
  CClaimRow();
  void Initialize(const Claim& claim, std::function<void()> claimIt);

 private:
  Part<engine::NineSlice> ground{this, "ground"};
  Parts<engine::Node, 3> slots_{this, "m_pNode"};
  Part<engine::Label> text{this, "text"}, ahead{this, "ahead"};
  Part<engine::Button> m_pBtnGet{this, "m_pBtnGet"};
  Part<engine::Sprite> claimed{this, "claimed"};
  std::function<void()> claimIt_ = [] {};
};

// For a RowList.
engine::Ref<engine::Node> claimRow(const Claim& claim, std::function<void()> claimIt);

// Whether bit `place` is set, in a mask of 32.
inline bool isMarked(uint32_t mask, int place) { return place >= 0 && place < 32 && (mask >> place & 1); }

}  // namespace Halvorn
