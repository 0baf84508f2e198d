#pragma once

#include <array>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/TableViewBaseLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

constexpr int kAcupointsInGroup = 10;

// One meridian with its ten acupoints.
class CHeroJinjieBitLayer : public CGameLayer {
 public:
  CHeroJinjieBitLayer();
  void setHeroLayerIndex(int group);
  void updateLayer() override;
  int starAt(const engine::Touch& touch) const;  // -1 for none
  void flash(int star);                          // it has been opened
  void PlayEffect();                             // on the last star of the realm with this number

 private:
  int group_ = 0;
  std::array<engine::Node*, kAcupointsInGroup> m_starNode{};
};

// The ten meridians side by side, one in view at a time.
class CStarBitLayer : public UIExt::CTableViewBaseLayer {
 public:
  CStarBitLayer();
  void triggerViewIdx(int page);
  int page() const { return page_; }
  void onTurn(std::function<void()> turned) { turned_ = std::move(turned); }

 private:
  int numberOfCellsInTableView(engine::TableView*) override { return kPages; }
  void UpdateCellAtIndex(engine::TableCell& cell, int index) override;
  void scrollViewDidScroll(engine::ScrollView*) override;

  static constexpr int kPages = 10;
  int page_ = 0;
  std::function<void()> turned_;
};

// The player's acupoints: which come next, what that takes, and what all of them give.
class CHeroJinjieDiLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/wj/HeroJinjieDiLayer.layout", .tag = 1001};
  CHeroJinjieDiLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void updateLayer() override;

  // A finger on an acupoint shows what it gives.
  bool onTouchBegan(engine::Touch& touch) override;
  void onTouchEnded(engine::Touch&) override { m_pNodeTips->setVisible(false); }
  void onTouchCancelled(engine::Touch&) override { m_pNodeTips->setVisible(false); }
  void acupointOpened();
  void realmFed();
  void groupOpened();

 private:
  void OnBtn_Chongmai_Activate();
  void OnBtn_Tupo_Activate();
  void OnBtn_Prop();
  void showArrows();
  CHeroJinjieBitLayer* page(int index) const;  // none while it is not in view

  bool mustBreak_ = false;
  int opening_ = -1;  // the acupoint that was asked for, counted through all meridians
  engine::Ref<CStarBitLayer> pages_;
  Part<engine::Node> m_jinjieNode{this, "m_jinjieNode"}, m_pNodeChongmai{this, "m_pNodeChongmai"};
  Part<engine::Node> m_pNodeTupo{this, "m_pNodeTupo"}, m_pNodeTips{this, "m_pNodeTips"};
  Part<engine::Node> m_pNodeProp{this, "m_pNodeProp"}, allOpen{this, "allOpen"};
  Part<engine::Label> m_pTtfName{this, "m_pTtfName"}, m_pTtfLevel{this, "m_pTtfLevel"}, m_pTtfDesc{this, "m_pTtfDesc"};
  Part<engine::Label> m_pTtfLucky{this, "m_pTtfLucky"}, m_pTtfCost{this, "m_pTtfCost"}, chance{this, "chance"};
  Part<engine::Label> m_pTtfNext{this, "m_pTtfNext"}, m_pTtfNeed{this, "m_pTtfNeed"};
  Part<engine::Label> m_pTtfTipName{this, "m_pTtfTipName"}, m_pTtfTipLevel{this, "m_pTtfTipLevel"};
  Part<engine::Label> m_pTtfTipDesc{this, "m_pTtfTipDesc"}, m_pTtfProps{this, "m_pTtfProps"};
  Part<engine::Button> m_arrowLeft{this, "m_arrowLeft"}, m_arrowRight{this, "m_arrowRight"};
};

}  // namespace Halvorn
