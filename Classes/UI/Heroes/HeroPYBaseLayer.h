#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/Tabs.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn::Data {
class CHero;
}

namespace Halvorn {

// The hero whom the page is about, on top of its tabs. A tap on him lets the player pick another one.
class CHeroYSBtnLayer : public CGameLayer {
 public:
  CHeroYSBtnLayer();
  void updateLayer() override;

 private:
  Part<engine::Node> mHeroIcon{this, "mHeroIcon"};
  Part<engine::Label> mTTFName{this, "mTTFName"}, stars{this, "stars"}, mTTFLevel{this, "mTTFLevel"};
  Part<engine::Label> mTTFZL{this, "mTTFZL"};
  Part<engine::Sprite> mHeroQuality{this, "mHeroQuality"};
};

// Where one hero grows, in four ways.
class CHeroPYBaseLayer : public CGameLayer {
 public:
  enum Tab { Aptitude, Spirit, Evolution, Breakthrough };
  static Data::CHero* hero();  // none before one is picked, or when he is gone

  CHeroPYBaseLayer();
  void Initialize(uint64_t hero) { hero_ = hero; }
  void Initialize(uint64_t hero, int tab);
  void onNodeLoaded() override;
  void onEnter() override;
  void updateLayer() override;
  void brokeThrough(uint64_t hero, uint64_t next);  // who has taken his place

 private:
  bool isOpen(int tab) const;  // a tip says why not

  uint64_t hero_ = 0;
  GlobalScreenPointer<CHeroPYBaseLayer> globalPointer_;

  Part<engine::Button> mBtnGenGu{this, "mBtnGenGu"}, mBtnYuanShen{this, "mBtnYuanShen"};
  Part<engine::Button> mBtnJinHua{this, "mBtnJinHua"}, mBtnTuPo{this, "mBtnTuPo"}, help{this, "help"};
  Part<engine::Layer> pages{this, "pages"};
  Tabs tabs_;
};
extern CHeroPYBaseLayer* g_pHeroPYBaseLayer;

}  // namespace Halvorn
