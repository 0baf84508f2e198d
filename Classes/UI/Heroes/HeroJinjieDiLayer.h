#pragma once

#include <array>
#include <functional>
#include <utility>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/TableViewBaseLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {
struct _SAcupointBaseData;

// Acupoints are points on the lead hero's body. Each open acupoint raises one of his properties. Ten acupoints form a
// *meridian*. The player opens all acupoints in a fixed order. Before he can open the first acupoint of a meridian, he
// has to open the meridian itself.
//
// In this file, meridians are counted from 0, and so are the acupoints of each meridian.
constexpr int kMeridians = 10;
constexpr int kAcupointsPerMeridian = 10;
constexpr int kNoAcupoint = -1;

// The picture of one meridian with its acupoints.
class CHeroJinjieBitLayer : public CGameLayer {
 public:
  // Sets the meridian that the picture shows.
  void setHeroLayerIndex(int meridian);
  void updateLayer() override;

  // Returns the acupoint below a finger, or kNoAcupoint.
  int acupointAt(const engine::Touch& touch) const;

  // Plays the effect of an acupoint that has just been opened.
  void playOpeningEffect(int acupoint);

  // Plays the effect of a new *realm star*, a bonus that the player buys for a slot of the lineup. Each slot can have
  // as many stars as a meridian has acupoints. So the picture of meridian 2 also stands for slot 2, and the effect of
  // the slot's fifth star appears on the fifth acupoint.
  void PlayEffect();

 private:
  int meridian_ = 0;
  // Nodes of the acupoints. Null if the layout lacks one.
  std::array<engine::Node*, kAcupointsPerMeridian> m_starNode{};
};

// The pictures of all meridians, side by side. One is in view at a time, and the player can swipe to the next one.
class CStarBitLayer : public UIExt::CTableViewBaseLayer {
 public:
  CStarBitLayer();

  // Shows a meridian at once. Does nothing if there is no such meridian.
  void triggerViewIdx(int meridian);
  int shownMeridian() const { return shownMeridian_; }

  // Sets the function that is called after a swipe or triggerViewIdx has shown a meridian.
  void onTurn(std::function<void()> onTurned) { onTurned_ = std::move(onTurned); }

 private:
  int numberOfCellsInTableView(engine::TableView*) override { return kMeridians; }
  void UpdateCellAtIndex(engine::TableCell& cell, int meridian) override;
  void scrollViewDidScroll(engine::ScrollView*) override;

  int shownMeridian_ = 0;
  std::function<void()> onTurned_;
};

// The popup with the lead hero's acupoints. The player opens the next acupoint or the next meridian here, and sees the
// sums of the bonuses from all open acupoints.
class CHeroJinjieDiLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/wj/HeroJinjieDiLayer.layout", .tag = 1001};
  CHeroJinjieDiLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void updateLayer() override;

  // While a finger is on an acupoint, a box shows its name, the player level that it needs, and its bonus.
  bool onTouchBegan(engine::Touch& touch) override;
  void onTouchEnded(engine::Touch&) override { hideDetails(); }
  void onTouchCancelled(engine::Touch&) override { hideDetails(); }

  // Called after the player has opened the requested acupoint. Plays an effect on this acupoint.
  void onAcupointOpened();
  // Called after the player has bought a realm star. Plays the star's effect (see CHeroJinjieBitLayer::PlayEffect).
  void onRealmStarBought();
  // Called after the player has opened the next meridian. Shows this meridian.
  void onMeridianOpened();

 private:
  void showNextAcupoint(const _SAcupointBaseData& next);
  void showNextMeridian(const _SAcupointBaseData& firstAcupoint);
  void showDetails(const _SAcupointBaseData& acupoint, float fingerY);
  void hideDetails() { m_pNodeTips->setVisible(false); }
  void hideBonuses() { m_pNodeProp->setVisible(false); }

  void showMeridian(int meridian) { pictures_->triggerViewIdx(meridian); }
  void showArrows();
  void turnBy(int meridians);
  CHeroJinjieBitLayer* findPicture(int meridian) const;
  const _SAcupointBaseData* findTouchedAcupoint(const engine::Touch& touch) const;

  void OnBtn_Chongmai_Activate();  // opens the next acupoint
  void OnBtn_Tupo_Activate();      // opens the next meridian
  void OnBtn_Prop();               // shows the bonuses

  // Whether the player must open a meridian before the next acupoint. The popup then shows the meridian's price.
  bool isMeridianNext_ = false;

  // The acupoint that the player has tried to open, counted from 0 across all meridians. The popup stores it, because
  // the reply doesn't contain it.
  int requestedAcupoint_ = kNoAcupoint;

  // The meridians, and the buttons that turn to the previous and the next one.
  engine::Ref<CStarBitLayer> pictures_;
  Part<engine::Node> m_jinjieNode{this, "m_jinjieNode"};  // contains the pictures
  Part<engine::Button> m_arrowLeft{this, "m_arrowLeft"};
  Part<engine::Button> m_arrowRight{this, "m_arrowRight"};

  // The next acupoint. An attempt to open it can fail, which increases the player's luck. With full luck, the attempt
  // is sure to succeed.
  Part<engine::Node> m_pNodeChongmai{this, "m_pNodeChongmai"};  // contains these labels
  Part<engine::Label> m_pTtfName{this, "m_pTtfName"};
  Part<engine::Label> m_pTtfLevel{this, "m_pTtfLevel"};  // needed level of the player
  Part<engine::Label> m_pTtfDesc{this, "m_pTtfDesc"};    // bonus
  Part<engine::Label> chance{this, "chance"};            // probability of success
  Part<engine::Label> m_pTtfLucky{this, "m_pTtfLucky"};  // present and full luck
  Part<engine::Label> m_pTtfCost{this, "m_pTtfCost"};    // silver

  // The next meridian. Visible in place of the next acupoint if the player must open the meridian first.
  Part<engine::Node> m_pNodeTupo{this, "m_pNodeTupo"};  // contains these labels
  Part<engine::Label> m_pTtfNext{this, "m_pTtfNext"};   // name
  Part<engine::Label> m_pTtfNeed{this, "m_pTtfNeed"};   // needed items

  Part<engine::Node> allOpen{this, "allOpen"};  // visible once all acupoints are open

  // The box for the acupoint below the finger.
  Part<engine::Node> m_pNodeTips{this, "m_pNodeTips"};
  Part<engine::Label> m_pTtfTipName{this, "m_pTtfTipName"};
  Part<engine::Label> m_pTtfTipLevel{this, "m_pTtfTipLevel"};  // needed level of the player
  Part<engine::Label> m_pTtfTipDesc{this, "m_pTtfTipDesc"};    // bonus

  // The box with the bonuses of all open acupoints.
  Part<engine::Node> m_pNodeProp{this, "m_pNodeProp"};
  Part<engine::Label> m_pTtfProps{this, "m_pTtfProps"};
};

}  // namespace Halvorn
