#pragma once

#include <array>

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
  struct Share {
    Part<engine::Node> row;
    Part<engine::Label> text;
  };
  std::array<Share, 8> shares_{{{{this, "m_pGetedNode0"}, {this, "lb_getedPack1"}},
                                {{this, "m_pGetedNode1"}, {this, "lb_getedPack2"}},
                                {{this, "m_pGetedNode2"}, {this, "lb_getedPack3"}},
                                {{this, "m_pGetedNode3"}, {this, "lb_getedPack4"}},
                                {{this, "m_pGetedNode4"}, {this, "lb_getedPack5"}},
                                {{this, "m_pGetedNode5"}, {this, "lb_getedPack6"}},
                                {{this, "m_pGetedNode6"}, {this, "lb_getedPack7"}},
                                {{this, "m_pGetedNode7"}, {this, "lb_getedPack8"}}}};
};

}  // namespace Halvorn
