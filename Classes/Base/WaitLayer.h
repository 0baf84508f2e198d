#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Between an accepted account and the first sight of the game, replies do not yet free the player's touches.
extern bool g_pLoginFlag;

// Lies over everything while a request waits for its reply: takes all touches, shows a spinner after a second, and
// gives up the connection after twelve. It lives from the first login on; the root scene steps it once a frame.
class CWaitLayer : public engine::Layer {
 public:
  static engine::Ref<CWaitLayer> create();  // none without the spinner's picture
  CWaitLayer();
  ~CWaitLayer() override;

  void updatetime(float dt);
  // Lets touches pass again, whatever the wait state says.
  void freeTouches() { disableTouch(); }

  bool onTouchBegan(engine::Touch&) override { return true; }

 private:
  void close();
  void giveUp();

  engine::Ref<engine::Sprite> spinner_;
  int ticks_ = 0;
};

extern CWaitLayer* g_pWaitLayer;

}  // namespace Halvorn
