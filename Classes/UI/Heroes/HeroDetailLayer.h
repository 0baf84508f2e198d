#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/Things.h"
#include "Classes/UI/Heroes/HeroProps.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The description of a hero, with his figure, his most important values and his affinities. It is the content of the
// popup CHeroInfoBgLayer. An *affinity* is a bonus that a hero has for wearing certain pieces of equipment.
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

  // Level, combat power and battle properties.
  Part<engine::Label> mHeroLevel{this, "mHeroLevel"};
  Part<engine::Label> mTTFExp{this, "mTTFExp"};                  // experience
  Part<engine::Label> mHeroZDL{this, "mHeroZDL"};                // combat power
  Part<engine::Label> mHeroAttackType{this, "mHeroAttackType"};  // outer or inner force
  Part<CHeroProps> props{this, "props"};

  // Three lines: the hero's innate skill, his life and his energy. The line for anything that he lacks is hidden.
  Part<engine::Node> talent{this, "talent"};             // line with the innate skill
  Part<engine::Label> mHeroTFWG{this, "mHeroTFWG"};      // name of the skill
  Part<engine::Node> life{this, "life"};                 // line with his life
  Part<engine::Label> mHeroLife{this, "mHeroLife"};      // points of life
  Part<engine::Node> energy{this, "energy"};             // line with his energy
  Part<engine::Label> energyValue{this, "energyValue"};  // points of energy

  // Affinities.
  Part<engine::Node> combinations{this, "combinations"};  // title and background
  Parts<engine::Label, 4> mWwapon{this, "mWwapon", 1};    // one line for each affinity
};

// The popup that openThingInfo opens for a hero, whether the player owns him or not. CHeroInfoLayer is another popup:
// it explains all battle properties of the player's own heroes.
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
