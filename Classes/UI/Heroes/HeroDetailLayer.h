#pragma once

#include <array>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/Things.h"
#include "Classes/UI/Heroes/HeroProps.h"
#include "engine/Progress.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Who a hero is: one of the player's own, or one that could become his.
class CHeroDetailInfo : public CGameLayer {
 public:
  void show(const Data::CHero& hero, bool isOwned);

 private:
  void showCombinations(const Data::CHero& hero);

  Part<engine::Layer> mHeroImageNode{this, "mHeroImageNode"};
  Part<engine::Sprite> mHeroQuality{this, "mHeroQuality"};
  Part<engine::Label> mHeroName{this, "mHeroName"}, stars{this, "stars"}, mHeroLevel{this, "mHeroLevel"};
  Part<engine::Label> mTTFExp{this, "mTTFExp"}, mHeroZDL{this, "mHeroZDL"}, mHeroTFWG{this, "mHeroTFWG"};
  Part<engine::Label> mHeroAttackType{this, "mHeroAttackType"}, mHeroLife{this, "mHeroLife"},
      energyValue{this, "energyValue"};
  Part<engine::Node> talent{this, "talent"}, combinations{this, "combinations"};
  Part<engine::Node> life{this, "life"}, energy{this, "energy"};
  Part<engine::Label> mHeroDescription{this, "mHeroDescription"};
  Part<CHeroProps> props{this, "props"};
  Parts<engine::Label, 4> mWwapon{this, "mWwapon", 1};
};

class CHeroInfoBgLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/wj/HeroBackground.layout"};
  void Initialize(const Thing& hero);
  void updateLayer() override;

 private:
  Thing hero_;
  Part<CHeroDetailInfo> mHeroDetailInfo{this, "mHeroDetailInfo"};
};

}  // namespace Halvorn
