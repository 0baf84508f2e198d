#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn::Data {
class CHero;
}

namespace Halvorn {
struct SHeroBaseData;

// Breakthrough, a tab of the training page. A breakthrough turns a hero into a hero of the next quality. It costs
// silver, stones and *duplicates*, which are other heroes with the same id. Some breakthroughs fail, but still cost all
// of this.
class CHeroPreTuPoLayer : public CGameLayer {
 public:
  CHeroPreTuPoLayer();
  void updateLayer() override;

  // Plays an effect. Called after a breakthrough that has succeeded.
  void brokeThrough();

 private:
  void showHeroNow(const Data::CHero& hero);
  void showHeroAfter(const Data::CHero& hero, const SHeroBaseData& nextHero);
  void showPrice(const Data::CHero& hero);
  void SureToTupo();

  Part<engine::Node> nobody{this, "nobody"};    // visible if no hero is chosen
  Part<engine::Node> content{this, "content"};  // contains the hero now and after the breakthrough

  // The hero now.
  Part<engine::Node> now{this, "now"};  // head
  Part<engine::Label> nowName{this, "nowName"};
  Part<engine::Sprite> mHeroQuality{this, "mHeroQuality"};
  Part<engine::Label> LStar{this, "LStar"};
  Part<engine::Label> mHeroPower1{this, "mHeroPower1"};  // combat power

  // The hero after the breakthrough. If he has the highest quality already, `atLimit` is visible instead.
  Part<engine::Node> after{this, "after"};
  Part<engine::Node> next{this, "next"};  // head
  Part<engine::Label> nextName{this, "nextName"};
  Part<engine::Sprite> mDstHeroQuality{this, "mDstHeroQuality"};
  Part<engine::Label> RStar{this, "RStar"};
  Part<engine::Node> atLimit{this, "atLimit"};

  // The price.
  Part<engine::Node> costs{this, "costs"};        // contains all of it
  Part<engine::Node> itemNode{this, "itemNode"};  // stones
  Part<engine::Node> ItemIcon{this, "ItemIcon"};
  Part<engine::Label> mItemCountHave{this, "mItemCountHave"};
  Part<engine::Node> heroNode{this, "heroNode"};  // duplicates
  Part<engine::Node> HeroIcon{this, "HeroIcon"};
  Part<engine::Label> mHeroCountHave{this, "mHeroCountHave"};
  Part<engine::Label> mCostGold{this, "mCostGold"};  // silver, in spite of its name

  Part<engine::Button> btnTupo{this, "btnTupo"};
};

}  // namespace Halvorn
