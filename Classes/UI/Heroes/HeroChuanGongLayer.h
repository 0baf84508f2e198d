#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Classes/Base/GameLayer.h"
#include "Classes/GameLogic/Hero.h"
#include "Classes/UI/Heroes/PowerTransfer.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Progress.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The page for power transfers. The player chooses the hero who gets the experience, and up to eight heroes who give
// theirs and disappear. The page shows the price, and the level that the first hero will reach. PowerTransfer.h has the
// rules.
class CHeroChuanGongLayer : public CGameLayer {
 public:
  CHeroChuanGongLayer();
  void Initialize(uint64_t receiverUid, std::vector<uint64_t> consumedUids = {});
  void onNodeLoaded() override;
  void updateLayer() override;

  // Returns the heroes that the player has chosen for the next transfer, by their uids.
  const std::vector<uint64_t>& material() const { return consumedUids_; }

  // Called after the reply to a transfer. Plays an effect, and shows the receiver's gains at the next refresh.
  void fed();

 private:
  void showReceiver(const Data::CHero& hero, const TransferResult& result);
  void showNoReceiver();

  void OnBtn_PutAll_Click();
  void OnBtn_Contribute_Click();
  const Data::CHero* requireReceiver() const;
  void cfContribute();
  void LevelUp();

  uint64_t receiverUid_ = 0;
  std::vector<uint64_t> consumedUids_;

  // The receiver's values before the last transfer. The properties are those of kShownGains.
  struct FormerValues {
    int level = 0;
    std::array<int64_t, 4> properties{};
  };
  FormerValues formerValues_;
  bool hasNewGains_ = false;  // since the last refresh

  // The receiver.
  Part<engine::Node> receiver{this, "receiver"};  // head
  Part<engine::Label> mTTFName1{this, "mTTFName1"};
  Part<engine::Sprite> mMainQuality{this, "mMainQuality"};
  Part<engine::Label> stars{this, "stars"};
  Part<engine::Label> mTTFZL1{this, "mTTFZL1"};                  // combat power
  Part<engine::Label> mLevel1{this, "mLevel1"};                  // level before the transfer
  Part<engine::Label> mLevel2{this, "mLevel2"};                  // level after it, if it is higher
  Part<engine::ProgressBar> m_NowExpPic{this, "m_NowExpPic"};    // experience before the transfer
  Part<engine::ProgressBar> m_NextExpPic{this, "m_NextExpPic"};  // experience after it
  Part<engine::Node> nobody{this, "nobody"};                     // visible without a receiver

  // The consumed heroes, and the blinking plus signs below their heads.
  Parts<engine::Node, kMostConsumedHeroes> consumedHeads_{this, "Node", 1};
  Parts<engine::Node, kMostConsumedHeroes> plusSigns_{this, "plus", 1};

  Part<engine::Label> mAddVal{this, "mAddVal"};          // gained experience
  Part<engine::Label> m_pCostCoin{this, "m_pCostCoin"};  // price in silver
};

}  // namespace Halvorn
