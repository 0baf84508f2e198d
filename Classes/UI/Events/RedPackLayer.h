#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Data/EventTables.h"
#include "Classes/GameLogic/Records.h"
#include "engine/Label.h"

namespace Halvorn {

// The popup with a red packet that the player has just opened: his own share, and the shares of the other players.
// Either the player has won the packet from his wealth god, or another player has, and the hub has shown it.
class RedPackLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/RedPackLayer.layout"};

  // `itemId` and `count` are the player's share. `packet` is the red packet without this share. If the player has won
  // the packet himself, it is an empty record.
  void Initialize(uint16_t itemId, uint32_t count, const GameNet::_SRedPackInfo& packet);

 private:
  void showReciever(const GameNet::_SRedPackInfo& packet);  // the title and all shares
  void showTitle(const GameNet::_SRedPackInfo& packet, const _SRedPackData* type, bool isOwn);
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
