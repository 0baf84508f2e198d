#pragma once

#include <array>
#include <optional>

#include "Classes/Base/Popups.h"
#include "Classes/UI/Guild/Trade.h"
#include "engine/Sprite.h"

namespace Halvorn {

// An escort, from its start to what it has brought: one of the player's own, or that of somebody who has called for
// help.
class CGHBusinessDefenseLayer : public CGameLayer {
 public:
  // Above the chat, where others call for help.
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHBusinessDefenseLayer.layout"};

  CGHBusinessDefenseLayer();
  void Initialize(int slot);                                // that of the hero in this slot of the bag
  void Initialize(const GameNet::_SCConvoyTeamInfo& team);  // to join it, or once the player has
  void onEnter() override;
  void updateLayer() override;

  void setLeader(uint64_t hero);  // another one of the player's, in place of who was asked first
  bool isAbout(uint32_t escort) const;
  bool takesHelp() const;  // a tip says when it is too late
  void showReport(const TradeReport& report);
  void finished(uint32_t team);  // and paid

 private:
  const GameNet::_SCConvoyTeamInfo* team() const;
  void everySecond();
  void OnBtn_Begin_Click();
  void OnBtn_Confire_Click();
  void tapPlace(size_t place);

  GlobalScreenPointer<CGHBusinessDefenseLayer> globalPointer_;
  Part<engine::Node> m_pBeginLayer{this, "m_pBeginLayer"};
  Part<engine::Node> m_pBusinessLayer{this, "m_pBusinessLayer"};
  Part<engine::Node> m_pEndLayer{this, "m_pEndLayer"};
  Part<engine::Node> leader{this, "leader"};
  Part<engine::Label> leaderName{this, "leaderName"};
  Part<engine::Sprite> m_Address{this, "m_Address"};
  Part<engine::Label> mapName{this, "mapName"};
  Part<engine::Label> m_pTime{this, "m_pTime"};
  Part<engine::Label> m_tips{this, "m_tips"};
  Parts<CGHTeamPlace, 5> places_{this, "m_ActorBg"};
  int slot_ = 0;
  std::optional<GameNet::_SCConvoyTeamInfo> foreign_;
  double foreignStart_ = 0;  // by the steady clock
  int secondsWaited_ = 0;    // for a report
};
extern CGHBusinessDefenseLayer* g_GHBusinessDefenseLayer;

}  // namespace Halvorn
