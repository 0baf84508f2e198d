#pragma once

#include <array>

#include "Classes/Base/Popups.h"
#include "Classes/Data/GuildTables.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The guild's exercise room: officers and the leader build it, and members train there with a partner.
class CGHExerciseRoomLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHExerciseRoomLayer.layout"};

  CGHExerciseRoomLayer();
  void updateLayer() override;
  void clearPartnerChoice() { choose(-1); }  // after each exercise

 private:
  void OnHead_Click(engine::Node* sender);
  void OnBtn_Excercise_Click();
  void OnBtn_Build_Click();
  void choose(int head);

  Part<engine::Sprite> m_pExcerciseRoomLevel{this, "m_pExcerciseRoomLevel"};
  Part<engine::Label> m_lbExcerciseRoomLevel{this, "m_lbExcerciseRoomLevel"};
  Part<engine::Node> m_pBuildNode{this, "m_pBuildNode"};
  Part<engine::Label> m_pBuildCost{this, "m_pBuildCost"};
  Part<engine::Label> teaches{this, "teaches"};  // whom the next level still helps
  Part<engine::Node> m_pBtnBuild{this, "m_pBtnBuild"};
  Part<engine::Node> m_pSpriteCostIcon{this, "m_pSpriteCostIcon"};
  Part<engine::Label> m_pExcerciseCost{this, "m_pExcerciseCost"};
  Part<engine::Label> experience{this, "experience"};  // that an exercise brings
  Part<engine::Label> m_pExcerciseCountDesc{this, "m_pExcerciseCountDesc"};
  Part<engine::Label> note{this, "note"};  // who can build the room
  Parts<engine::Node, 6> ticks_{this, "m_pSpriteRight"};
  int head_ = -1;
};
}  // namespace Halvorn
