#pragma once

#include "Classes/UI/Events/BoardEvent.h"

namespace Halvorn {

// The turntable: a needle that comes to rest on one of six prizes. The server chooses which.
class CLotteryLayer : public CBoardEvent {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/Active/LotteryLayer.layout"};

  CLotteryLayer();
  void updateLayer() override;

  // The result has come: 1 for nothing, and the prize at which the needle stops. False when no needle waits for it:
  // then somebody else tells of the prize.
  bool endRotate(uint8_t result, uint8_t sector);

 private:
  void build() override;
  void OnBtn_Choujiang_Click();
  void startRotate();
  void cfRotate(float dt);  // every frame of a spin
  void stop();
  void tellPrize();

  Part<engine::Label> m_pTtfLeftNum{this, "m_pTtfLeftNum"};
  Part<engine::Label> m_pTtfOldPrice{this, "m_pTtfOldPrice"};
  Part<engine::Label> m_pTtfNewPrice{this, "m_pTtfNewPrice"};
  Part<engine::Node> m_pNodeNeedle{this, "m_pNodeNeedle"};
  std::deque<Part<engine::Node>> sectors_;  // clockwise

  struct Spin {
    bool running = false;
    bool isKnown = false;  // where it ends
    bool arrived = false;  // has passed there, and runs down
    float speed = 0;       // degrees a frame
    float target = 0;
    float waited = 0;  // seconds
    int frames = 0;
    uint8_t result = 0, sector = 0;
  } spin_;
  float angle_ = 0;  // of the needle
};
}  // namespace Halvorn
