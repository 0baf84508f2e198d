#include "engine/Ref.h"

#include "engine/Director.h"

namespace engine {
namespace {
int livingObjects = 0;
}

Object::Object() noexcept { ++livingObjects; }

Object::~Object() {
  --livingObjects;
  if (!registered_) return;

  Director& stage = director();
  stage.scheduler().unscheduleAll(this);
  stage.actions().stopAll(this);
  stage.touches().forget(this);
  stage.keys().forget(this);
  stage.notifications().removeAll(this);
}

int Object::living() noexcept { return livingObjects; }

}  // namespace engine
