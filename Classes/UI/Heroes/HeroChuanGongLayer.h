#pragma once

#include <array>

#include "Classes/Base/GameLayer.h"
#include "Classes/GameLogic/Hero.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Progress.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Up to eight heroes give all their experience to another one, and are gone.
class CHeroChuanGongLayer : public CGameLayer {
 public:
  CHeroChuanGongLayer();
  void Initialize(uint64_t receiver, std::vector<uint64_t> material = {});
  const std::vector<uint64_t>& material() const { return material_; }
  void onNodeLoaded() override;
  void updateLayer() override;
  void fed();

 private:
  static constexpr size_t kSlots = 8;
  void OnBtn_PutAll_Click();
  void OnBtn_Contribute_Click();
  void cfContribute();
  void LevelUp();

  uint64_t receiver_ = 0;
  std::vector<uint64_t> material_;  // those who give him their strength

  struct Strength {
    int level = 0;
    std::array<int64_t, 4> properties{};
  };
  Strength before_;     // of the receiver, when he was last given something
  bool isFed_ = false;  // and what he has gained is still to be told

  Part<engine::Node> receiver{this, "receiver"}, nobody{this, "nobody"};
  Part<engine::Label> mTTFName1{this, "mTTFName1"}, stars{this, "stars"}, mLevel1{this, "mLevel1"};
  Part<engine::Label> mLevel2{this, "mLevel2"}, mTTFZL1{this, "mTTFZL1"}, mAddVal{this, "mAddVal"};
  Part<engine::Label> m_pCostCoin{this, "m_pCostCoin"};
  Part<engine::ProgressBar> m_NowExpPic{this, "m_NowExpPic"}, m_NextExpPic{this, "m_NextExpPic"};
  Parts<engine::Node, kSlots> slots_{this, "Node", 1}, marks_{this, "plus", 1};  // of an empty place
  Part<engine::Sprite> mMainQuality{this, "mMainQuality"};
};

}  // namespace Halvorn
