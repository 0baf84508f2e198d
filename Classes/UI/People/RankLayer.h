#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "Classes/GameLogic/Records.h"
#include "Classes/UI/Equipment/EquipSlots.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The best of the arena, of each kind of equipment, and of the guilds.
class CRankLayer : public CGameLayer {
 public:
  enum Tab { Arena, Equipment, Guilds };
  static constexpr PopupPlace kPlace{.layout = "layout/RankLayer.layout"};

  CRankLayer();
  void Initialize(Tab tab = Equipment) { first_ = tab; }
  void onNodeLoaded() override;
  void onEnter() override;
  void updateLayer() override;
  void requestData() override;

 private:
  void open(Tab tab);
  void showTab();
  void showHeading();
  void pickKind();
  int count() const;
  engine::Ref<engine::Node> makeRow(int index) const;

  Tab tab_ = Equipment, first_ = Equipment;
  uint16_t kind_ = 0;  // of the equipment that is listed
  engine::Ref<RowList> rows_;
  Part<engine::Layer> m_pRankListLayer{this, "m_pRankListLayer"};
  Part<engine::Label> m_pRankDesc{this, "m_pRankDesc"};
  Part<engine::Node> empty{this, "empty"};
  Part<engine::Button> choose{this, "choose"};  // of which kind the best shall be listed
  Part<engine::Button> m_pBtnLunJianRank{this, "m_pBtnLunJianRank"}, m_pBtnEquipRank{this, "m_pBtnEquipRank"},
      m_pBtnMemberRank{this, "m_pBtnMemberRank"};
};

// Asks of which kind of equipment the best shall be shown.
class CEquipRankBtnLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/zb/EquipRankBtnLayer.layout"};

  CEquipRankBtnLayer();
  void Initialize(std::function<void(uint16_t kind)> chosen) { chosen_ = std::move(chosen); }

 private:
  std::function<void(uint16_t)> chosen_ = [](uint16_t) {};
};

// One of the best pieces.
class CEquipRankItemLayer : public CGameLayer {
 public:
  void show(const GameNet::_t_SDBEquipRankInfo& piece, int place);

 private:
  Part<engine::Label> m_pRankLabel{this, "m_pRankLabel"}, m_pEquipName{this, "m_pEquipName"},
      m_pEquipHero{this, "m_pEquipHero"}, m_pEquipScore{this, "m_pEquipScore"};
  Part<engine::Sprite> medal{this, "medal"};
  Part<engine::Node> m_pEquipNode{this, "m_pEquipNode"};
};

}  // namespace Halvorn
