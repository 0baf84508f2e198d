#pragma once

#include <functional>
#include <vector>

#include "Classes/Base/GameLayer.h"
#include "Classes/Data/WelfareTables.h"
#include "Classes/Extern/RowList.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

// Vitality: the player gets points for *daily actions*, such as three duels in the arena. With enough points, he can
// open chests.
namespace Halvorn {

// Cell of CVitalityTableViewLayer: the content of one chest.
class CVitalityItemLayer : public CGameLayer {
 public:
  void UpdateCellGift(const VitalityRewardData& chest);

 private:
  Parts<engine::Node, 4> slots_{this, "Node", 1};
};

// Horizontal list of all chests, which shows one chest at a time.
class CVitalityTableViewLayer : public UIExt::CTableViewBaseLayer {
 public:
  // `window` is the visible size of the list. Whenever the list moves, it calls `onScrolled` with the index of the
  // chest that is now in its middle.
  CVitalityTableViewLayer(engine::Size window, std::function<void(int chestIndex)> onScrolled);

 private:
  int numberOfCellsInTableView(engine::TableView*) override;
  void UpdateCellAtIndex(engine::TableCell& cell, int index) override;
  void scrollViewDidScroll(engine::ScrollView*) override;

  std::function<void(int chestIndex)> onScrolled_;
};

// Page on which the player opens the chests for his vitality, and sees which daily actions he has done.
class CVitalityLayer : public CGameLayer {
 public:
  CVitalityLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void updateLayer() override;

 private:
  engine::Ref<engine::Node> makeActionRow(int index) const;
  void showChest(int chestIndex);
  void scrollBy(int chests);
  void OnBtn_ReceiveGifts_Click();

  // The chests. The label and the buttons belong to the chest that the list shows.
  Part<engine::Layer> m_pChests{this, "m_pChests"};      // contains chests_
  Part<engine::Label> VitalityVal{this, "VitalityVal"};  // the player's points and the required ones
  Part<engine::Button> mBtnReward{this, "mBtnReward"};   // opens the chest
  Part<engine::Sprite> m_pHasGet{this, "m_pHasGet"};     // shown instead of mBtnReward if the chest is open
  Part<engine::Button> previous{this, "previous"};
  Part<engine::Button> next{this, "next"};
  engine::Ref<CVitalityTableViewLayer> chests_;
  int chestIndex_ = 0;  // index of the shown chest

  // The daily actions
  Part<engine::Layer> m_pEvents{this, "m_pEvents"};  // placeholder of actionRows_
  engine::Ref<RowList> actionRows_;
  std::vector<const VitalityInfoData*> actions_;  // actions for the player's level
};

}  // namespace Halvorn
