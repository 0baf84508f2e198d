#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Requests/Equipment.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// Several gems of a kind become one of the next level. For a gem that is set in a piece, that one counts too.
// Whether there is a better one that it could become.
bool canMerge(int32_t gem);

class CBaoshiHechengLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/bs/BaoshiHechengLayer.layout"};

  CBaoshiHechengLayer();
  void Initialize(uint16_t gem, int times, GameNet::GemSlot place);  // one that is set
  void Initialize(uint64_t pile, int times);
  void updateLayer() override;
  void playMergeEffect();

 private:
  void OnBtn_Hecheng_Click();
  bool isSet() const { return place_.pieceUid != 0; }
  const Data::CItem* pile() const;

  Part<engine::Node> m_Node1{this, "m_Node1"};
  Part<engine::Node> m_Node2{this, "m_Node2"};
  Part<engine::Label> source{this, "source"};
  Part<engine::Label> result{this, "result"};
  Part<engine::Label> held{this, "held"};
  Part<engine::Label> owned{this, "owned"};
  Part<engine::Label> m_pCostCoin{this, "m_pCostCoin"};
  Part<engine::Label> m_pProhibitTip{this, "m_pProhibitTip"};
  Part<engine::Button> m_BtnHecheng{this, "m_BtnHecheng"};
  uint16_t gem_ = 0;
  uint64_t pile_ = 0;  // none: the first one
  int times_ = 1;
  GameNet::GemSlot place_;
};

}  // namespace Halvorn
