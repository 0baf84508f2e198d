#include "Classes/UI/Shop/RechargeWaitLayer.h"

#include <array>

namespace Halvorn {

void ScRechargeWaitLayer::onNodeLoaded() {
  using namespace engine::act;
  spinner->run(forever(rotateBy(1, 360)));
  ring->run(forever(sequence(progressTo(2, 100), call([this] { ring->setPercent(0); }))));
  schedule(&ScRechargeWaitLayer::updatetime, {.interval = 1});
}

// Adds a dot to the text each second. After the third dot, begins with one again.
void ScRechargeWaitLayer::updatetime(float) {
  constexpr std::array kDots = {"。", "。。", "。。。"};
  dotsIndex_ = (dotsIndex_ + 1) % static_cast<int>(kDots.size());
  dots->setText(kDots[static_cast<size_t>(dotsIndex_)]);
}

}  // namespace Halvorn
