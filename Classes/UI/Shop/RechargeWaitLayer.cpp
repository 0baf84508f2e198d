#include "Classes/UI/Shop/RechargeWaitLayer.h"

namespace Halvorn {

void ScRechargeWaitLayer::onNodeLoaded() {
  using namespace engine::act;
  spinner->run(forever(rotateBy(1, 360)));
  ring->run(forever(sequence(progressTo(2, 100), call([this] { ring->setPercent(0); }))));
  schedule(&ScRechargeWaitLayer::updatetime, {.interval = 1});
}

void ScRechargeWaitLayer::updatetime(float) {
  constexpr const char* kDots[] = {"。", "。。", "。。。"};
  dotCount_ = (dotCount_ + 1) % 3;
  dots->setText(kDots[dotCount_]);
}

}  // namespace Halvorn
