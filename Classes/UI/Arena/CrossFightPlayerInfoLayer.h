#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Label.h"

namespace Halvorn {

// Popup with the player's opponent in a duel of the season. An opponent with a high level is *veiled*: the popup shows
// only from which server he comes. The popup closes after five seconds, or when the player closes it. Then the battle
// page opens.
class CCrossFightPlayerInfoLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/ywd/CrossFightPlayerInfo.layout"};
  CCrossFightPlayerInfoLayer();
  void onEnter() override;
  void onExit() override;
  void updateLayer() override;

 private:
  void End();

  Part<engine::Label> m_pServerId{this, "m_pServerId"};  // says from which server the opponent comes
  Part<engine::Node> m_pIconNode{this, "m_pIconNode"};   // contains the head of his lead hero

  // Shown for an opponent who isn't veiled.
  Part<engine::Label> m_pPlayerName{this, "m_pPlayerName"};
  Part<engine::Label> m_pLevel{this, "m_pLevel"};
  Part<engine::Label> m_pWar{this, "m_pWar"};          // the words "combat power"
  Part<engine::Label> m_pWarInfo{this, "m_pWarInfo"};  // combat power

  // Shown for a veiled opponent.
  Part<engine::Node> veiled{this, "veiled"};
};

// Adds the duel against g_arena.crossPlayerInfo to the queue of battles. The server must have announced this duel.
void queueSeasonDuel();

}  // namespace Halvorn
