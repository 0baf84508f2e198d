#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "Classes/GameLogic/Records.h"
#include "engine/Label.h"

namespace Halvorn {

// A row of CGHChapterRankLayer: a member of the guild, and his damage to the boss.
class CGHChapterRankItemLayer : public CGameLayer {
 public:
  void Initialize(const GameNet::_t_sociaty_player_rank& player, int rank);

 private:
  Part<engine::Node> own{this, "own"};  // background of the player's row
  Part<engine::Label> m_plbRank{this, "m_plbRank"};
  Part<engine::Label> m_plbLevel{this, "m_plbLevel"};
  Part<engine::Label> m_plbName{this, "m_plbName"};
  Part<engine::Label> m_plbDamage{this, "m_plbDamage"};
};

// Popup with a ranking of the guild's members by their damage to a boss of the guild's dungeon.
class CGHChapterRankLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHChapterRankLayer.layout"};

  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  Part<engine::Layer> m_pContainerLayer{this, "m_pContainerLayer"};
  engine::Ref<RowList> rows_;
  Part<engine::Node> empty{this, "empty"};  // replaces an empty list
};

}  // namespace Halvorn
