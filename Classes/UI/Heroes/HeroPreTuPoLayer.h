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

// The tab for breakthroughs on the training page. A breakthrough turns a hero into a hero of the next quality. It costs
// silver, stones and *duplicates*, which are other heroes with the same id. It can fail, but the player pays the price
// even then.
class CHeroPreTuPoLayer : public CGameLayer {
 public:
  CHeroPreTuPoLayer();
  void updateLayer() override;

  // Called after a successful breakthrough. Plays an effect.
  void onBreakthrough();

 private:
  void showHeroNow(const Data::CHero& hero);
  void showHeroAfter(const Data::CHero& hero, const SHeroBaseData& nextHero);
  void showPrice(const Data::CHero& hero);
  void SureToTupo();  // starts the breakthrough

  Part<engine::Node> nobody{this, "nobody"};    // visible if no hero is chosen
  Part<engine::Node> content{this, "content"};  // contains the hero now and after the breakthrough

  // The hero now.
  Part<engine::Node> now{this, "now"};  // head
  Part<engine::Label> nowName{this, "nowName"};
  Part<engine::Sprite> mHeroQuality{this, "mHeroQuality"};
  Part<engine::Label> LStar{this, "LStar"};              // stars
  Part<engine::Label> mHeroPower1{this, "mHeroPower1"};  // combat power

  // The hero after the breakthrough. If he has the highest quality already, `atLimit` is visible instead.
  Part<engine::Node> after{this, "after"};
  Part<engine::Node> next{this, "next"};  // head
  Part<engine::Label> nextName{this, "nextName"};
  Part<engine::Sprite> mDstHeroQuality{this, "mDstHeroQuality"};
  Part<engine::Label> RStar{this, "RStar"};  // stars
  Part<engine::Node> atLimit{this, "atLimit"};

  // The price.
  Part<engine::Node> costs{this, "costs"};           // contains the whole price
  Part<engine::Label> mCostGold{this, "mCostGold"};  // silver, in spite of its name

  // The stones. `itemNode` contains the other two nodes.
  Part<engine::Node> itemNode{this, "itemNode"};
  Part<engine::Node> ItemIcon{this, "ItemIcon"};
  Part<engine::Label> mItemCountHave{this, "mItemCountHave"};  // owned and needed stones

  // The duplicates. `heroNode` contains the other two nodes.
  Part<engine::Node> heroNode{this, "heroNode"};
  Part<engine::Node> HeroIcon{this, "HeroIcon"};               // head
  Part<engine::Label> mHeroCountHave{this, "mHeroCountHave"};  // owned and needed duplicates

  Part<engine::Button> btnTupo{this, "btnTupo"};  // starts the breakthrough
};

}  // namespace Halvorn
