#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "Classes/GameLogic/Records.h"
#include "engine/Label.h"

namespace Halvorn {

class CGHChapterRankItemLayer : public CGameLayer {
 public:
  void Initialize(const GameNet::_t_sociaty_player_rank& player, int place);

 private:
  Part<engine::Node> own{this, "own"};
  Part<engine::Label> m_plbRank{this, "m_plbRank"};
  Part<engine::Label> m_plbLevel{this, "m_plbLevel"};
  Part<engine::Label> m_plbName{this, "m_plbName"};
  Part<engine::Label> m_plbDamage{this, "m_plbDamage"};
};

// Who has hurt the boss how much.
class CGHChapterRankLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHChapterRankLayer.layout"};

  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  Part<engine::Layer> m_pContainerLayer{this, "m_pContainerLayer"};
  Part<engine::Node> empty{this, "empty"};
  engine::Ref<RowList> rows_;
};

}  // namespace Halvorn
