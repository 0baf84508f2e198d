#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/GameLogic/Records.h"
#include "engine/Label.h"

namespace Halvorn {

// A red packet of the god of wealth: what the player has got out of it, and who else has. It is the player's own after
// a victory over the god, and somebody else's on the hub.
class RedPackLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/RedPackLayer.layout"};

  // With the packet, unless it is the player's own.
  void Initialize(uint16_t item, uint32_t count, const GameNet::_SRedPackInfo& packet);

 private:
  void showReciever(const GameNet::_SRedPackInfo& packet);

  Part<engine::Label> m_pTitle{this, "m_pTitle"};
  Part<engine::Label> lb_leaveTimes{this, "lb_leaveTimes"};
  Part<engine::Label> lb_goods_name{this, "lb_goods_name"};
  Part<engine::Node> bg_goods_rect{this, "bg_goods_rect"};
  Parts<engine::Node, 8> shares_{this, "m_pGetedNode"};
  Parts<engine::Label, 8> shareTexts_{this, "lb_getedPack", 1};
};

}  // namespace Halvorn
