#pragma once

#include <cstdint>
#include <functional>
#include <utility>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "Classes/GameLogic/Records.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Popup with three rankings, each on a tab of its own: the best players of the arena, the best pieces of one kind of
// equipment, and the best guilds.
class CRankLayer : public CGameLayer {
 public:
  enum Tab { Arena, Equipment, Guilds };
  static constexpr PopupPlace kPlace{.layout = "layout/RankLayer.layout"};

  CRankLayer();
  // Sets the tab with which the popup opens.
  void Initialize(Tab tab = Equipment) { firstTab_ = tab; }
  void onNodeLoaded() override;
  void onEnter() override;
  void updateLayer() override;
  void requestData() override;

 private:
  void openTab(Tab tab);
  void showTab();
  void openKindPicker();
  void onKindPicked(uint16_t kind);
  std::string heading() const;

  int rowCount() const;
  engine::Ref<engine::Node> makeRow(int index) const;

  Tab firstTab_ = Equipment;
  Tab tab_ = Equipment;
  uint16_t equipmentKind_ = 0;  // kind of the listed pieces, or 0 before the player has chosen one

  // The tabs. A tap on the tab of the equipment always lets the player choose a kind.
  Part<engine::Button> m_pBtnLunJianRank{this, "m_pBtnLunJianRank"};  // arena
  Part<engine::Button> m_pBtnEquipRank{this, "m_pBtnEquipRank"};
  Part<engine::Button> m_pBtnMemberRank{this, "m_pBtnMemberRank"};  // guilds

  Part<engine::Label> m_pRankDesc{this, "m_pRankDesc"};            // heading
  Part<engine::Layer> m_pRankListLayer{this, "m_pRankListLayer"};  // placeholder of the list
  engine::Ref<RowList> rows_;

  // Shown while the list is empty. The button lets the player choose a kind of equipment.
  Part<engine::Node> empty{this, "empty"};
  Part<engine::Button> choose{this, "choose"};
};

// Popup in which the player chooses a kind of equipment for the ranking.
class CEquipRankBtnLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/zb/EquipRankBtnLayer.layout"};

  CEquipRankBtnLayer();
  void Initialize(std::function<void(uint16_t kind)> onPicked) { onPicked_ = std::move(onPicked); }

 private:
  std::function<void(uint16_t kind)> onPicked_ = [](uint16_t) {};
};

// Row in the ranking of equipment: a piece with its owner.
class CEquipRankItemLayer : public CGameLayer {
 public:
  void show(const GameNet::_t_SDBEquipRankInfo& piece, int rank);

 private:
  // The rank is a medal or a number.
  Part<engine::Sprite> medal{this, "medal"};
  Part<engine::Label> m_pRankLabel{this, "m_pRankLabel"};

  Part<engine::Node> m_pEquipNode{this, "m_pEquipNode"};  // icon
  Part<engine::Label> m_pEquipName{this, "m_pEquipName"};
  Part<engine::Label> m_pEquipHero{this, "m_pEquipHero"};  // name of the owner, who is a player
  Part<engine::Label> m_pEquipScore{this, "m_pEquipScore"};
};

}  // namespace Halvorn
