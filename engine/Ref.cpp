/*
 * Counts living objects, and clears the plain pointers to an object when it is destroyed.
 */
#include "engine/Ref.h"

#include "engine/Director.h"

namespace engine {
namespace {
int livingObjects = 0;
}

Object::Object() noexcept { ++livingObjects; }

Object::~Object() {
  --livingObjects;
  // Objects that were never registered don't need the director here.
  if (!wasRegistered_) return;

  director().scheduler().unscheduleAll(this);
  director().actions().stopAll(this);
  director().touches().forget(this);
  director().keys().forget(this);
  director().notifications().removeAll(this);
}

int Object::livingCount() noexcept { return livingObjects; }

}  // namespace engine
