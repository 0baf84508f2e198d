#pragma once

#include <cstdint>
#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

// The welfare centre: what the player can collect, and what he is working towards.
namespace Halvorn {

struct SNewReward {
  enum Kind : int16_t {
    MainTask = 2,
    MonthCard = 5,
    WeekCard = 6,
    NewServer = 7,
    Clearance = 11,
    DailyVip = 12,
    SupremeCard = 14
  };
  Kind kind;
  int32_t parameter = 0;  // the row of a main task, the days that are left of a card
};

class CRewardItemLayer : public CGameLayer {
 public:
  void Initialize(const SNewReward& reward);

 private:
  Part<engine::Sprite> m_PIcon{this, "m_PIcon"};
  Part<engine::Label> m_pTitle{this, "m_pTitle"}, m_pRewardDesc{this, "m_pRewardDesc"};
  Part<engine::Button> m_pBtnFinish{this, "m_pBtnFinish"};
};

// The list, for the centre and for the daily hub. What can be claimed now stands first; a tap on a row claims it.
class CRewardMainTableViewLayer : public RowList {
 public:
  static engine::Ref<CRewardMainTableViewLayer> createAt(const engine::Ref<engine::Node>& placeholder);
  explicit CRewardMainTableViewLayer(engine::Size window);
  void updateItems();

 private:
  void tableCellTouchBegan(engine::TableView*, engine::TableCell*) override;

  std::vector<SNewReward> rewards_;
  bool isHeld_ = false;  // a finger that rests on a row does not claim
};

class CRewardMainLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/jl/JiangliBackLayer.layout"};

  CRewardMainLayer();
  void onNodeLoaded() override;
  void updateLayer() override { rewards_->updateItems(); }

 private:
  Part<engine::Button> m_pBtnExchange{this, "m_pBtnExchange"};
  Part<engine::Layer> m_pScopeLayer{this, "m_pScopeLayer"};
  engine::Ref<CRewardMainTableViewLayer> rewards_;
};

}  // namespace Halvorn
