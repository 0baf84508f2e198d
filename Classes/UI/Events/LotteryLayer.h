#pragma once

#include "Classes/UI/Events/BoardEvent.h"

namespace Halvorn {

// Popup of the turntable, a board event: the player pays for a draw, and a needle turns until it points to his prize.
// The turntable has six sectors with a prize in each. The server decides which prize the player gets.
class CLotteryLayer : public CBoardEvent {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/Active/LotteryLayer.layout"};

  CLotteryLayer();
  void updateLayer() override;

  // Handles the server's result of a draw. The needle comes to a stop in the sector with the index `sector`, and a tip
  // then shows what the player has won: the prize of this sector, or nothing if `result` is 1.
  //
  // Returns false if the needle isn't waiting for a result, or if there is no such sector. The caller must then show
  // the result itself.
  bool endRotate(uint8_t result, uint8_t sector);

 private:
  void onInitialized() override;
  void OnBtn_Choujiang_Click();

  int64_t drawsMade() const;
  void startRotate();
  void cfRotate(float dt);
  void moveNeedle();
  bool slowDown();
  void stopRotate();
  void showResult();

  Part<engine::Label> m_pTtfLeftNum{this, "m_pTtfLeftNum"};    // draws left today
  Part<engine::Label> m_pTtfOldPrice{this, "m_pTtfOldPrice"};  // ordinary price of a draw
  Part<engine::Label> m_pTtfNewPrice{this, "m_pTtfNewPrice"};  // price in this event

  Part<engine::Node> m_pNodeNeedle{this, "m_pNodeNeedle"};
  Parts<engine::Node, 6> prizes_{this, "m_pNode"};  // clockwise; the needle points to the first one at 0 degrees

  // The needle's movement for one draw. The needle turns at full speed until the server's result has arrived and the
  // needle reaches `slowdownAngle`. From there, it gets slower until it stops at the prize.
  struct Rotation {
    bool isRunning = false;
    bool hasResult = false;
    bool isSlowingDown = false;

    float degreesPerFrame = 0;
    float slowdownAngle = 0;  // degrees
    float secondsWithoutResult = 0;
    int framesAtCurrentSpeed = 0;

    // The server's result.
    bool isPrizeWon = false;
    uint8_t sector = 0;  // index of the sector in which the needle stops
  } rotation_;
  float needleAngle_ = 0;  // degrees
};

}  // namespace Halvorn
