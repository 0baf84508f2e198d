#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/Things.h"
#include "Classes/UI/Heroes/HeroProps.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The contents of the popup below: figure, values, description and affinities of a hero.
class CHeroDetailInfo : public CGameLayer {
 public:
  void show(const Data::CHero& hero);

 private:
  void showValues(const Data::CHero& hero);
  void showInnateSkill(const Data::CHero& hero);
  void showAffinities(const Data::CHero& hero);

  Part<engine::Layer> mHeroImageNode{this, "mHeroImageNode"};  // figure
  Part<engine::Label> mHeroName{this, "mHeroName"};
  Part<engine::Sprite> mHeroQuality{this, "mHeroQuality"};
  Part<engine::Label> stars{this, "stars"};
  Part<engine::Label> mHeroDescription{this, "mHeroDescription"};

  // Values.
  Part<engine::Label> mHeroLevel{this, "mHeroLevel"};
  Part<engine::Label> mTTFExp{this, "mTTFExp"};                  // experience
  Part<engine::Label> mHeroZDL{this, "mHeroZDL"};                // combat power
  Part<engine::Label> mHeroAttackType{this, "mHeroAttackType"};  // outer or inner force
  Part<CHeroProps> props{this, "props"};

  // Values that are hidden if the hero lacks them: the node with the whole line, and its label for the value.
  Part<engine::Node> talent{this, "talent"};  // innate skill
  Part<engine::Label> mHeroTFWG{this, "mHeroTFWG"};
  Part<engine::Node> life{this, "life"};
  Part<engine::Label> mHeroLife{this, "mHeroLife"};
  Part<engine::Node> energy{this, "energy"};
  Part<engine::Label> energyValue{this, "energyValue"};

  // Affinities: bonuses that the hero has for certain pieces of equipment.
  Part<engine::Node> combinations{this, "combinations"};  // title and background
  Parts<engine::Label, 4> mWwapon{this, "mWwapon", 1};    // a line for each affinity
};

// The popup with information about a hero, whether the player owns him or not.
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
