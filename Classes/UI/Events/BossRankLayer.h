#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "Classes/GameLogic/Records.h"
#include "engine/Label.h"

namespace Halvorn {

// The ten who have hurt the world boss most, and the player's own place.
class CBossRankLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/BossRankLayer.layout"};

  CBossRankLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  Part<engine::Label> m_pCurRank{this, "m_pCurRank"};
  Part<engine::Label> m_pCurDamege{this, "m_pCurDamege"};
  Part<engine::Layer> m_pRankLayer{this, "m_pRankLayer"};
  engine::Ref<RowList> rows_;
};
class CBossRankRow : public CGameLayer {
 public:
  void show(const GameNet::_str_worldboss_info& player);

 private:
  Part<engine::Node> own{this, "own"};
  Part<engine::Label> rank{this, "rank"};
  Part<engine::Label> level{this, "level"};
  Part<engine::Label> name{this, "name"};
  Part<engine::Label> damage{this, "damage"};
  Part<engine::Label> percent{this, "percent"};
};

}  // namespace Halvorn
