#pragma once

#include <functional>

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/RowList.h"
#include "Classes/GameLogic/State/Events.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

// The tab of the activity centre with its red packets. A red packet is a gift of which many players grab a share. The
// packet belongs to an event that begins and ends. During this event, the packet *opens* and later *closes*, and
// players can grab their shares in between. The packet's *tiers* say which players get which share.
namespace Halvorn {

// A row in the list of all red packets.
class CHongbaoItemLayer : public CGameLayer {
 public:
  CHongbaoItemLayer();
  void show(const Data::EventRedPacket& packet, std::function<void()> onButtonTapped);
  void updateCountdowns(const Data::EventRedPacket& packet);

 private:
  Part<engine::Sprite> m_pType{this, "m_pType"};                     // name of the packet
  Part<engine::Label> m_pTtfCondition{this, "m_pTtfCondition"};      // condition for grabbing a share
  Part<engine::Label> m_pTtfActiveTime{this, "m_pTtfActiveTime"};    // countdown of the event
  Part<engine::Label> m_pTtfSecKillTime{this, "m_pTtfSecKillTime"};  // countdown to the opening or closing
  std::function<void()> onButtonTapped_ = [] {};
};

// A row in the ranking of a red packet.
class CHongbaoRankItemLayer : public CGameLayer {
 public:
  // `value` is the number by which the ranking compares the players.
  void show(const GameNet::_str_redpackage_info& player, uint32_t value);

 private:
  Part<engine::Label> m_pTtfName{this, "m_pTtfName"};
  Part<engine::Label> m_pTtfData{this, "m_pTtfData"};
};

// One red packet: its tiers with the numbers of their remaining shares, and the ranking of the players. The player
// grabs his share here.
class CHongbaoInfoLayer : public CGameLayer {
 public:
  CHongbaoInfoLayer();
  void onNodeLoaded() override;
  void updateLayer() override;
  void requestData() override;

  // Shows the packet with this index in g_events.vHbActivity.
  void show(size_t packetIndex);
  // Updates the countdowns, and the buttons that depend on them.
  void updateCountdowns();

 private:
  const Data::EventRedPacket* findPacket() const;
  engine::Ref<engine::Node> makeRankingRow(int index) const;

  void showTiers(const Data::EventRedPacket& packet);
  void showOwnValue(const Data::EventRedPacket& packet);
  void showOwnShare(const Data::EventRedPacket& packet);
  void showRanking(const Data::EventRedPacket& packet);

  void OnBtn_SecKill_Click();
  void OnBtn_Refresh_Click();
  void cfRefreshDownCount(float);

  Part<engine::Sprite> m_pType{this, "m_pType"};                 // name of the packet
  Part<engine::Label> m_pTtfCondition{this, "m_pTtfCondition"};  // condition for grabbing a share

  Part<engine::Label> m_pTtfActiveTime{this, "m_pTtfActiveTime"};    // countdown of the event
  Part<engine::Label> m_pTtfSecKillTime{this, "m_pTtfSecKillTime"};  // countdown to the opening or closing
  Part<engine::Label> openingCaption_{this, "window"};               // caption of m_pTtfSecKillTime

  Parts<engine::Label, 5> tierRanges_{this, "m_pTtfLevel"};
  Parts<engine::Label, 5> tierShares_{this, "m_pTtfLevelLeft"};  // remaining shares

  Part<engine::Label> m_pTtfMyCond{this, "m_pTtfMyCond"};  // player's value, which decides his tier
  Part<engine::Label> m_pTtfAward{this, "m_pTtfAward"};    // size of the player's share

  Part<engine::Label> m_pTtfRankTitle{this, "m_pTtfRankTitle"};
  Part<engine::Layer> ranking{this, "ranking"};  // placeholder of the ranking
  Part<engine::Node> nobody{this, "nobody"};     // shown if the ranking is empty

  Part<engine::Button> m_pBtnSecKill{this, "m_pBtnSecKill"};  // grabs the player's share
  Part<engine::Button> m_pBtnRefresh{this, "m_pBtnRefresh"};  // requests the ranking again
  Part<engine::Label> m_pTtfRefreshDownCount{this, "m_pTtfRefreshDownCount"};

  engine::Ref<RowList> rankedPlayers_;
  size_t packetIndex_ = 0;
  int secondsUntilRefresh_ = 0;  // seconds until m_pBtnRefresh works again
};

// The whole tab. It shows either the list of all red packets, or one of them.
class CHongbaoLayer : public CGameLayer {
 public:
  CHongbaoLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void updateLayer() override;

  void showList();

 private:
  void showPacket(size_t packetIndex);
  engine::Ref<engine::Node> makeRow(int index);
  void updateCountdowns(float);

  // The list
  Part<engine::Layer> list{this, "list"};  // placeholder of packets_
  Part<engine::Node> rule{this, "rule"};   // text with the rules
  engine::Ref<RowList> packets_;

  // One red packet, and the button that leads back to the list
  Part<engine::Node> detail{this, "detail"};
  Part<CHongbaoInfoLayer> info{this, "info"};
};

}  // namespace Halvorn
