#pragma once

#include <array>
#include <cstddef>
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

// The page for power transfers. In a transfer, one hero, the *receiver*, gets the experience of up to eight others, who
// are *consumed*. The player chooses all of them here. The page shows the price, and the level that the receiver will
// reach. PowerTransfer.h has the rules.
class CHeroChuanGongLayer : public CGameLayer {
 public:
  CHeroChuanGongLayer();

  // Sets the heroes for the next transfer. If `receiverUid` is 0, the player has to choose the receiver first.
  void Initialize(uint64_t receiverUid, std::vector<uint64_t> consumedUids = {});
  void onNodeLoaded() override;
  void updateLayer() override;

  // Returns the uids of the heroes that the next transfer would consume.
  const std::vector<uint64_t>& consumedUids() const { return consumedUids_; }

  // Called after the reply to a transfer. Plays an effect. The next refresh then shows the receiver's gains.
  void onTransferred();

  // Shows the receiver's gains at once, without waiting for the next refresh. Nobody calls this yet.
  void LevelUp() { showGains(); }

 private:
  void showReceiver(const Data::CHero& hero, const TransferResult& result);
  void showNoReceiver();
  void showConsumedHeroes();
  void showGains();

  const Data::CHero* requireReceiver() const;
  void OnBtn_PutAll_Click();
  void OnBtn_Contribute_Click();
  void cfContribute() { requestTransfer(); }  // called after the player's confirmation
  void requestTransfer();

  uint64_t receiverUid_ = 0;
  std::vector<uint64_t> consumedUids_;

  // Battle properties whose gains are shown after a transfer.
  static constexpr std::array<size_t, 4> kShownProperties = {Data::PROPERTY_STAMINA, Data::PROPERTY_STRENGTH,
                                                             Data::PROPERTY_ENERGY, Data::PROPERTY_LOW_ATTACK};

  // The receiver's level and properties just before the last transfer.
  struct FormerValues {
    int level = 0;
    std::array<int64_t, kShownProperties.size()> properties{};  // indexed like kShownProperties
  };
  FormerValues formerValues_;
  bool mustShowGains_ = false;  // whether the next refresh shows the gains

  // The receiver.
  Part<engine::Node> receiver{this, "receiver"};  // head
  Part<engine::Label> mTTFName1{this, "mTTFName1"};
  Part<engine::Sprite> mMainQuality{this, "mMainQuality"};
  Part<engine::Label> stars{this, "stars"};
  Part<engine::Label> mTTFZL1{this, "mTTFZL1"};                  // combat power
  Part<engine::Label> mLevel1{this, "mLevel1"};                  // level before the transfer
  Part<engine::Label> mLevel2{this, "mLevel2"};                  // new level, if it rises
  Part<engine::ProgressBar> m_NowExpPic{this, "m_NowExpPic"};    // experience before the transfer
  Part<engine::ProgressBar> m_NextExpPic{this, "m_NextExpPic"};  // longer bar behind it, for the experience afterwards
  Part<engine::Node> nobody{this, "nobody"};                     // visible without a receiver

  // The places of the consumed heroes. Each has a blinking plus sign, which the head of a chosen hero covers.
  Parts<engine::Node, kMostConsumedHeroes> consumedHeads_{this, "Node", 1};
  Parts<engine::Node, kMostConsumedHeroes> plusSigns_{this, "plus", 1};

  Part<engine::Label> mAddVal{this, "mAddVal"};          // gained experience
  Part<engine::Label> m_pCostCoin{this, "m_pCostCoin"};  // price in silver
};

}  // namespace Halvorn
