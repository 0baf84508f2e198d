#pragma once

#include <deque>
#include <functional>

#include "Classes/Base/GameLayer.h"
#include "Classes/Data/WelfareTables.h"
#include "Classes/Extern/RowList.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// What a chest holds.
class CVitalityItemLayer : public CGameLayer {
 public:
  CVitalityItemLayer();
  void UpdateCellGift(const VitalityRewardData& chest);

 private:
  std::deque<Part<engine::Node>> nodes_;
};

// Chests side by side, one in the window.
class CVitalityTableViewLayer : public UIExt::CTableViewBaseLayer {
 public:
  CVitalityTableViewLayer(engine::Size window, std::function<void(int chest)> shown);

 private:
  int numberOfCellsInTableView(engine::TableView*) override;
  void UpdateCellAtIndex(engine::TableCell& cell, int index) override;
  void scrollViewDidScroll(engine::ScrollView*) override;

  std::function<void(int)> shown_;
};

// What the player does every day gives vitality, and vitality opens chests.
class CVitalityLayer : public CGameLayer {
 public:
  CVitalityLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void updateLayer() override;

 private:
  engine::Ref<engine::Node> makeRow(int index);
  void showChest(int chest);  // from 0
  void turn(int chests);
  void OnBtn_ReceiveGifts_Click();

  Part<engine::Label> VitalityVal{this, "VitalityVal"};
  Part<engine::Button> mBtnReward{this, "mBtnReward"}, previous{this, "previous"}, next{this, "next"};
  Part<engine::Sprite> m_pHasGet{this, "m_pHasGet"};
  Part<engine::Layer> m_pChests{this, "m_pChests"}, m_pEvents{this, "m_pEvents"};
  engine::Ref<CVitalityTableViewLayer> chests_;
  engine::Ref<RowList> events_;
  std::vector<const VitalityInfoData*> shown_;  // those for the player's level
  int chest_ = 0;
};

}  // namespace Halvorn
