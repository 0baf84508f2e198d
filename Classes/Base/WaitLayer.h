#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Sprite.h"

namespace Halvorn {

// True from the acceptance of the account until the player is in the game, or has to choose or create a role. Meanwhile
// the wait overlay blocks touches even after a reply, because the next request of the login follows.
extern bool g_pLoginFlag;

// Wait overlay: covers everything while a request waits for its reply, and blocks all touches. It shows a spinner after
// a second, and gives up after twelve. It is created with the first login and then kept.
class CWaitLayer : public engine::Layer {
 public:
  // Returns null if the picture of the spinner is missing.
  static engine::Ref<CWaitLayer> create();
  CWaitLayer();
  ~CWaitLayer() override;

  // Opens and closes the overlay according to the wait state in WaitState.h. The root scene calls this in every frame,
  // with the seconds since the last frame.
  void updatetime(float dt);

  // Stops blocking touches, whatever the wait state is.
  void freeTouches() { disableTouch(); }

  bool onTouchBegan(engine::Touch&) override { return true; }

 private:
  void begin();
  void waitForReply(float dt);
  void waitAfterReply();
  void close();
  void giveUp();

  engine::Ref<engine::Sprite> spinner_;
  int secondsWaited_ = 0;
};

extern CWaitLayer* g_pWaitLayer;

}  // namespace Halvorn
