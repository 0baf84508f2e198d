#pragma once

#include <array>

#include "Classes/Extern/Strip.h"
#include "Classes/UI/Campaign/EventPage.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// The rush river: dungeons that open with the player's level. The chosen one shows who is next, and what there is to
// win.
class CLDLHLayer : public EventPage {
 public:
  CLDLHLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

  // A swipe over the chosen dungeon leads to its neighbour.
  bool onTouchBegan(engine::Touch&) override;
  void onTouchEnded(engine::Touch& touch) override;

 private:
  engine::Ref<engine::Node> makeCell(int index, bool chosen) const;
  size_t chosen() const;

  void OnBtn_TiaoZhan_Click();
  void OnBtn_Reset_Click();
  void OnBtn_SaoDang_Click();

  Part<engine::Layer> m_pDungeons{this, "m_pDungeons"};
  Part<engine::Node> m_pEnemy{this, "m_pEnemy"};
  Part<engine::Label> m_pEnemyName{this, "m_pEnemyName"};
  Part<engine::Label> m_pProgress{this, "m_pProgress"};
  Part<engine::Label> m_pDescription{this, "m_pDescription"};
  Parts<engine::Node, 4> rewards_{this, "m_pReward"};
  engine::Ref<Strip> dungeons_;
};

}  // namespace Halvorn
