#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

struct _SGHExerciseRoomData;

// Popup of the guild's exercise room. Members train there with a partner, which costs ingots and brings experience.
// Officers and the leader can build the room's next level.
class CGHExerciseRoomLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHExerciseRoomLayer.layout"};

  CGHExerciseRoomLayer();
  void updateLayer() override;

  // Called after each exercise, because the player chooses a partner for each one.
  void clearPartnerChoice() { choosePartner(kNoPartner); }

 private:
  static constexpr int kNoPartner = -1;
  void choosePartner(int partner);

  void showRoom(const _SGHExerciseRoomData* room);
  void showExercise(const _SGHExerciseRoomData& room);
  void showNextLevel(const _SGHExerciseRoomData* nextLevel);
  void OnHead_Click(engine::Node* sender);
  void OnBtn_Excercise_Click();
  void OnBtn_Build_Click();

  // The present level, as a picture and as a text.
  Part<engine::Sprite> m_pExcerciseRoomLevel{this, "m_pExcerciseRoomLevel"};
  Part<engine::Label> m_lbExcerciseRoomLevel{this, "m_lbExcerciseRoomLevel"};

  // A tick marks the chosen partner.
  Parts<engine::Node, 6> ticks_{this, "m_pSpriteRight"};
  int partner_ = kNoPartner;  // index of a tick

  // An exercise: its price, the gained experience, and the number of exercises that the player has left today.
  Part<engine::Label> m_pExcerciseCost{this, "m_pExcerciseCost"};
  Part<engine::Label> experience{this, "experience"};
  Part<engine::Label> m_pExcerciseCountDesc{this, "m_pExcerciseCountDesc"};
  // While the room isn't built, tells ordinary members who can build it.
  Part<engine::Label> note{this, "note"};

  // Panel with the next level. Only officers and the leader see it.
  Part<engine::Node> m_pBuildNode{this, "m_pBuildNode"};
  Part<engine::Node> m_pSpriteCostIcon{this, "m_pSpriteCostIcon"};  // caption of the price, in spite of its name
  Part<engine::Label> m_pBuildCost{this, "m_pBuildCost"};
  Part<engine::Label> teaches{this, "teaches"};  // highest level of players who can exercise there
  Part<engine::Node> m_pBtnBuild{this, "m_pBtnBuild"};
};

}  // namespace Halvorn
