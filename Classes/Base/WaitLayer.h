#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Whether a login is in progress: from the acceptance of the account until the player is in the game, or has to choose
// or create a role. During this time, the wait overlay keeps blocking touches after a reply, because the next request
// of the login follows.
extern bool g_pLoginFlag;

// Wait overlay: blocks all touches while a request waits for its reply. It shows a spinner after a second, and gives up
// after twelve seconds. It is created with the first login and then kept.
class CWaitLayer : public engine::Layer {
 public:
  // Returns null if the picture of the spinner is missing.
  static engine::Ref<CWaitLayer> create();
  CWaitLayer();
  ~CWaitLayer() override;

  // Begins and ends the blocking of touches, according to the phase of the wait (Data::WaitPhase). The root scene calls
  // this in every frame. `dt` is the time since the last frame, in seconds.
  void updatetime(float dt);

  // Stops blocking touches, in any phase of the wait.
  void unblockTouches() { disableTouch(); }

  bool onTouchBegan(engine::Touch&) override { return true; }

 private:
  void beginWait();
  void countSeconds(float dt);
  void closeAfterReply();
  void endLoginAfterTimeout();
  void close();
  void giveUp();
  void giveUpReply();
  void giveUpConnection();

  engine::Ref<engine::Sprite> spinner_;
  int secondsWaited_ = 0;
};

extern CWaitLayer* g_pWaitLayer;

}  // namespace Halvorn
