#include "Classes/UI/Login/IosLoginLayer.h"

#include <array>

#include "Classes/Base/ScreenTools.h"
#include "Classes/UI/Hub/HubPopups.h"
#include "engine/Director.h"

namespace Halvorn {
namespace {

constexpr std::array<float, 4> kCloudSpeeds = {100, 120, 80, 60};  // points per second

// The x positions of the clouds. They are kept after the page has closed, so that the clouds continue from there when
// it opens again.
std::array<float, 4> cloudPositions = {0, 600, 300, 200};

}  // namespace

CIosLoginLayer::CIosLoginLayer() {
  onClick("OnBtn_Login_Click", [](engine::Node*) { playClickSound(); });
}

void CIosLoginLayer::onNodeLoaded() { openNotice(); }

void CIosLoginLayer::onEnter() {
  CGameLayer::onEnter();
  engine::director().setGameStarted(true);  // decorates the borders of the screen
  scheduleUpdate();
}

void CIosLoginLayer::update(float dt) {
  constexpr float kBeyondRightEdge = 640, kBeyondLeftEdge = -240;
  for (size_t i = 0; i < clouds_.size(); ++i) {
    float& x = cloudPositions[i];
    x += kCloudSpeeds[i] * dt;
    if (x > kBeyondRightEdge) x = kBeyondLeftEdge;
    clouds_[i]->setX(x);
  }
}

}  // namespace Halvorn
