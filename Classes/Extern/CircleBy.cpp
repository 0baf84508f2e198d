/*
 * Moves a node around a centre with a scheduler timer, which start() sets up and end() or the
 * destructor removes.
 */
#include "Classes/Extern/CircleBy.h"

#include <cmath>
#include <numbers>

#include "engine/Director.h"

namespace Halvorn {
namespace {

constexpr const char* kTimer = "circle";

}  // namespace

void CCircleBy::start(const engine::Ref<engine::Node>& node, float secondsPerTurn, engine::Point centre, float radius) {
  // Comes before the null check, so starting with a null node still stops the previous one.
  end();
  if (!node) return;

  node_ = node;
  turnProgress_ = 0;
  engine::director().scheduler().schedule(this, kTimer, [=, this](float dt) {
    // With 4 seconds per turn, 1 second adds 0.25.
    turnProgress_ = std::fmod(turnProgress_ + dt / secondsPerTurn, 1.0f);
    const float angle = turnProgress_ * 2 * std::numbers::pi_v<float>;  // clockwise from straight above
    node_->setPosition(centre + engine::Point{std::sin(angle), std::cos(angle)} * radius);
  });
}

void CCircleBy::end() {
  engine::director().scheduler().unschedule(this, kTimer);
  node_.reset();
}

}  // namespace Halvorn
