#pragma once

#include <cstdint>

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/Tabs.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn::Data {
class CHero;
}

namespace Halvorn {

// The top of the training page. It shows the hero whom the player trains. A tap opens the picker of heroes, in which
// the player can choose another hero for the page.
class CHeroYSBtnLayer : public CGameLayer {
 public:
  CHeroYSBtnLayer();
  void updateLayer() override;

 private:
  void OnBtn_Hero_Click();  // opens the picker
  void showHero(const Data::CHero& hero);
  void showNoHero();

  Part<engine::Node> mHeroIcon{this, "mHeroIcon"};  // head
  Part<engine::Label> mTTFName{this, "mTTFName"};
  Part<engine::Sprite> mHeroQuality{this, "mHeroQuality"};
  Part<engine::Label> stars{this, "stars"};
  Part<engine::Label> mTTFLevel{this, "mTTFLevel"};
  Part<engine::Label> mTTFZL{this, "mTTFZL"};  // combat power
};

// The training page, on which the player makes one hero stronger. It has four tabs: aptitude training, the primordial
// spirit, evolution and breakthrough.
class CHeroPYBaseLayer : public CGameLayer {
 public:
  enum Tab {
    Aptitude,     // CHeroGenGuLayer
    Spirit,       // CHeroYuanShenLayer
    Evolution,    // CHeroJinHuaLayer
    Breakthrough  // CHeroPreTuPoLayer
  };

  // Returns the hero whom the page shows. Returns null if the page isn't open, if the player hasn't chosen a hero yet,
  // or if he no longer owns the hero.
  static Data::CHero* findHero();

  CHeroPYBaseLayer();

  // Sets the hero whom the page shows. For uid 0, the player must choose a hero on the page. `tab` is a value of the
  // enum Tab. The function without `tab` keeps the chosen tab.
  void Initialize(uint64_t heroUid) { heroUid_ = heroUid; }
  void Initialize(uint64_t heroUid, int tab);

  void onNodeLoaded() override;
  void onEnter() override;
  void updateLayer() override;

  // Called when a hero's breakthrough has changed his uid. If the page shows this hero, it continues to show him.
  void onBreakthrough(uint64_t formerUid, uint64_t newUid);

 private:
  bool requireTabLevel(int tab) const;
  void onTabChosen(int tab);

  uint64_t heroUid_ = 0;
  Tabs tabs_;
  GlobalScreenPointer<CHeroPYBaseLayer> globalPointer_;

  // The buttons of the tabs.
  Part<engine::Button> mBtnGenGu{this, "mBtnGenGu"};        // aptitude
  Part<engine::Button> mBtnYuanShen{this, "mBtnYuanShen"};  // spirit
  Part<engine::Button> mBtnJinHua{this, "mBtnJinHua"};      // evolution
  Part<engine::Button> mBtnTuPo{this, "mBtnTuPo"};          // breakthrough

  Part<engine::Layer> pages{this, "pages"};  // contains the tabs' contents
  Part<engine::Button> help{this, "help"};   // opens the help about the chosen tab
};
extern CHeroPYBaseLayer* g_pHeroPYBaseLayer;

// Makes a button look like a check box.
void showCheckBox(const engine::Ref<engine::Button>& button, bool isChecked);

}  // namespace Halvorn
