#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "Classes/GameLogic/Records.h"
#include "engine/Label.h"

namespace Halvorn {

// Popup with the ranking of the world boss's attackers. It shows the ten players with the most damage, and the
// signed-in player's rank and damage.
class CBossRankLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/BossRankLayer.layout"};

  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  // The signed-in player's rank and damage.
  Part<engine::Label> m_pCurRank{this, "m_pCurRank"};
  Part<engine::Label> m_pCurDamege{this, "m_pCurDamege"};

  Part<engine::Layer> m_pRankLayer{this, "m_pRankLayer"};  // placeholder of `attackers_`
  engine::Ref<RowList> attackers_;
};

// Row of the ranking in CBossRankLayer.
class CBossRankRow : public CGameLayer {
 public:
  void show(const GameNet::_str_worldboss_info& attacker);

 private:
  Part<engine::Node> own{this, "own"};  // background of the signed-in player's row
  Part<engine::Label> rank{this, "rank"};
  Part<engine::Label> level{this, "level"};
  Part<engine::Label> name{this, "name"};
  Part<engine::Label> damage{this, "damage"};
  Part<engine::Label> percent{this, "percent"};  // share of all damage
};

}  // namespace Halvorn
