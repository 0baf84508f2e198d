#include "Classes/UI/Login/IosLoginLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/UI/Hub/HubButtons.h"
#include "engine/Director.h"

namespace Halvorn {
namespace {

constexpr std::array<float, 4> kSpeeds = {100, 120, 80, 60};  // points a second

std::array<float, 4> places = {0, 600, 300, 200};  // they go on where they were

}  // namespace

CIosLoginLayer::CIosLoginLayer() {
  onClick("OnBtn_Login_Click", [](engine::Node*) { playClickSound(); });
}

void CIosLoginLayer::onNodeLoaded() { openNotice(); }

void CIosLoginLayer::onEnter() {
  CGameLayer::onEnter();
  engine::director().setGameStarted(true);
  scheduleUpdate();
}

void CIosLoginLayer::update(float dt) {
  constexpr float kRight = 640, kLeft = -240;
  for (size_t i = 0; i < clouds_.size(); ++i) {
    places[i] += kSpeeds[i] * dt;
    if (places[i] > kRight) places[i] = kLeft;
    clouds_[i]->setX(places[i]);
  }
}

}  // namespace Halvorn
