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

  // Receives the server's result of a draw: `result` is 1 if the player has won nothing, and `sector` is the index of
  // his prize. The needle then comes to a stop in this sector, and a tip shows the result.
  //
  // Returns false if the needle isn't waiting for a result, or if there is no such sector. The caller must then show
  // the result itself.
  bool endRotate(uint8_t result, uint8_t sector);

 private:
  void onInitialized() override;
  void OnBtn_Choujiang_Click();  // pays for a draw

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
    float secondsWaited = 0;  // seconds without a result
    int framesAtSpeed = 0;    // frames since the last loss of speed

    // The server's result: see endRotate.
    uint8_t result = 0;
    uint8_t sector = 0;
  } rotation_;
  float needleAngle_ = 0;  // degrees
};

}  // namespace Halvorn
