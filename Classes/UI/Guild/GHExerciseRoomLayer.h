#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

struct _SGHExerciseRoomData;

// Popup of the guild's exercise room. Members can exercise there with a partner, which costs ingots and brings
// experience. Officers and the leader can build the room's next level.
class CGHExerciseRoomLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHExerciseRoomLayer.layout"};

  CGHExerciseRoomLayer();
  void updateLayer() override;

  // Called after each exercise, because the player must choose a partner again before the next exercise.
  void clearPartnerChoice();

 private:
  void showRoom(const _SGHExerciseRoomData* room);
  void showExercise(const _SGHExerciseRoomData& room);
  void showNextLevel(const _SGHExerciseRoomData* nextLevel);
  void showChosenPartner();
  void OnHead_Click(engine::Node* sender);  // chooses a partner
  void OnBtn_Excercise_Click();
  void OnBtn_Build_Click();  // builds the next level

  // The present level, as a picture and as a text.
  Part<engine::Sprite> m_pExcerciseRoomLevel{this, "m_pExcerciseRoomLevel"};
  Part<engine::Label> m_lbExcerciseRoomLevel{this, "m_lbExcerciseRoomLevel"};

  // The player must choose one of six partners, whom a tick then marks. The choice has no effect on the exercise: the
  // server doesn't receive it.
  static constexpr int kNoPartner = -1;
  int partner_ = kNoPartner;  // index in ticks_
  Parts<engine::Node, 6> ticks_{this, "m_pSpriteRight"};

  // An exercise: its price, the gained experience, and how often the player can still exercise today.
  Part<engine::Label> m_pExcerciseCost{this, "m_pExcerciseCost"};
  Part<engine::Label> experience{this, "experience"};
  Part<engine::Label> m_pExcerciseCountDesc{this, "m_pExcerciseCountDesc"};
  // Says who can build the room. Ordinary members see it until the room is built.
  Part<engine::Label> note{this, "note"};

  // Panel with the room's next level. Only officers and the leader see it.
  Part<engine::Node> m_pBuildNode{this, "m_pBuildNode"};
  Part<engine::Node> m_pSpriteCostIcon{this, "m_pSpriteCostIcon"};  // caption of the price
  Part<engine::Label> m_pBuildCost{this, "m_pBuildCost"};
  // Highest level of players who can exercise in the next level of the room.
  Part<engine::Label> teaches{this, "teaches"};
  Part<engine::Node> m_pBtnBuild{this, "m_pBtnBuild"};
};

}  // namespace Halvorn
