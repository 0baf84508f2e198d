#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// A hero becomes a better one: that takes silver, stones and others of his name, and fails now and then.
class CHeroPreTuPoLayer : public CGameLayer {
 public:
  CHeroPreTuPoLayer();
  void updateLayer() override;
  void brokeThrough();

 private:
  void SureToTupo();

  Part<engine::Node> content{this, "content"}, nobody{this, "nobody"}, atLimit{this, "atLimit"};
  Part<engine::Node> now{this, "now"}, next{this, "next"}, after{this, "after"}, costs{this, "costs"};
  Part<engine::Sprite> mHeroQuality{this, "mHeroQuality"}, mDstHeroQuality{this, "mDstHeroQuality"};
  Part<engine::Label> LStar{this, "LStar"}, RStar{this, "RStar"}, nowName{this, "nowName"}, nextName{this, "nextName"};
  Part<engine::Label> mHeroPower1{this, "mHeroPower1"};
  Part<engine::Node> itemNode{this, "itemNode"}, heroNode{this, "heroNode"};
  Part<engine::Node> ItemIcon{this, "ItemIcon"}, HeroIcon{this, "HeroIcon"};
  Part<engine::Label> mItemCountHave{this, "mItemCountHave"}, mHeroCountHave{this, "mHeroCountHave"};
  Part<engine::Label> mCostGold{this, "mCostGold"};
  Part<engine::Button> btnTupo{this, "btnTupo"};
};

}  // namespace Halvorn
