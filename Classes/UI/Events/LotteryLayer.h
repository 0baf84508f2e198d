#pragma once

#include "Classes/UI/Events/BoardEvent.h"

namespace Halvorn {

// The popup of the turntable, a board event: the player pays for a draw, and a needle turns until it points to his
// prize. The server decides which of the six prizes it is.
class CLotteryLayer : public CBoardEvent {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/Active/LotteryLayer.layout"};

  CLotteryLayer();
  void updateLayer() override;

  // Lets the needle come to a stop at the prize that the server has drawn, and then shows the prize as a tip. `result`
  // is 1 if the player has won nothing, and `sector` is the index of the prize.
  //
  // Returns false if the needle isn't waiting for a result, or if there is no such sector. The caller must then show
  // the prize.
  bool endRotate(uint8_t result, uint8_t sector);

 private:
  void onInitialized() override;
  void OnBtn_Choujiang_Click();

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

  // A rotation of the needle. It turns at full speed until the server's reply has arrived and the needle passes
  // `slowdownAngle`. From there, it slows down until it stops at the prize.
  struct Rotation {
    bool isRunning = false;
    bool hasResult = false;
    bool isSlowingDown = false;

    float degreesPerFrame = 0;
    float slowdownAngle = 0;
    float secondsWaited = 0;  // seconds without a reply
    int framesAtSpeed = 0;    // frames since the last slowdown

    // The server's reply: see endRotate.
    uint8_t result = 0;
    uint8_t sector = 0;
  } rotation_;
  float needleAngle_ = 0;  // degrees
};

}  // namespace Halvorn
