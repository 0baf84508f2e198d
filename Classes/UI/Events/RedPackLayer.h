#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Data/EventTables.h"
#include "Classes/GameLogic/Records.h"
#include "engine/Label.h"

namespace Halvorn {

// Popup with a red packet that the player has just opened. A red packet is a gift for several players, each of whom
// takes a share. The popup shows the player's own share, and those of the others.
//
// The player gets red packets in two ways. If he wins the challenge against his wealth god, the god releases one. And
// on the hub, he can open the packets that other players have won.
class RedPackLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/RedPackLayer.layout"};

  // `itemId` and `count` are the player's own share. `packet` contains the shares that others have taken before him. If
  // he has won the red packet himself, `packet` is empty, because the server doesn't send it then.
  void Initialize(uint16_t itemId, uint32_t count, const GameNet::_SRedPackInfo& packet);

 private:
  void showReciever(const GameNet::_SRedPackInfo& packet);
  void showTitle(const GameNet::_SRedPackInfo& packet, const _SRedPackData* type, bool isWonByPlayer);
  void showOwnShare(uint16_t itemId, uint32_t count);

  Part<engine::Label> m_pTitle{this, "m_pTitle"};
  Part<engine::Label> lb_leaveTimes{this, "lb_leaveTimes"};  // red packets that the player can still open today

  // The player's share
  Part<engine::Node> bg_goods_rect{this, "bg_goods_rect"};
  Part<engine::Label> lb_goods_name{this, "lb_goods_name"};

  // All shares
  Parts<engine::Node, 8> shares_{this, "m_pGetedNode"};
  Parts<engine::Label, 8> shareTexts_{this, "lb_getedPack", 1};
};

}  // namespace Halvorn
