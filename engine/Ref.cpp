#include "engine/Ref.h"

#include "engine/Director.h"

namespace engine {
namespace {
int livingObjects = 0;
}

Object::Census::Census() noexcept { ++livingObjects; }
Object::Census::~Census() { --livingObjects; }
int Object::living() noexcept { return livingObjects; }

Object::~Object() {
  if (!registered_) return;
  Director& stage = director();
  stage.scheduler().unscheduleAll(this);
  stage.actions().stopAll(this);
  stage.touches().forget(this);
  stage.keys().forget(this);
  stage.notifications().removeAll(this);
}

}  // namespace engine
