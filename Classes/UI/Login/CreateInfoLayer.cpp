#include "Classes/UI/Login/CreateInfoLayer.h"

#include <array>
#include <string>

#include "Classes/Base/Sound.h"
#include "Classes/Requests/Login.h"
#include "engine/Audio.h"
#include "engine/Skeleton.h"
#include "sdk/Analytics.h"

namespace Halvorn {
namespace {

// Drawing order of the page's two parts: the showcase, and above it the screen with the choices (CreateInfoLayerNew).
constexpr int kShowcaseZ = 32, kChoicesZ = 333;

// The showcase. Plays its animations one after another on a black background. Then adds the screen with the choices to
// the page, and removes itself.
class CStartPicLayer : public engine::ColorLayer {
 public:
  CStartPicLayer() { setColor({0, 0, 0}); }
  void onEnter() override;

 private:
  void playNextAnimation();
  void loadNextAnimation();
  void showChoices();

  engine::Ref<engine::Skeleton> animation_;  // null after the last animation
  size_t nextIndex_ = 0;
};

void CStartPicLayer::onEnter() {
  constexpr int kShowcaseMusic = 8;
  ColorLayer::onEnter();
  Sound::preloadMusic(kShowcaseMusic);
  Sound::playMusic(kShowcaseMusic);
  playNextAnimation();
}

void CStartPicLayer::playNextAnimation() {
  if (animation_) animation_->removeFromParent();
  loadNextAnimation();
  if (!animation_) return showChoices();

  animation_->setPosition(size().width / 2, size().height / 2);
  animation_->onComplete([this](auto&&...) { playNextAnimation(); });
  animation_->play("animation");
  addChild(animation_);
}

// Loads the next animation whose files exist.
void CStartPicLayer::loadNextAnimation() {
  constexpr std::array kAnimations = {"skeleton/other_effect/show_role_animation/skeleton1",
                                      "skeleton/other_effect/show_role_animation/skeleton"};
  animation_.reset();
  while (!animation_ && nextIndex_ < kAnimations.size()) {
    const std::string file = kAnimations[nextIndex_];
    ++nextIndex_;
    animation_ = engine::Skeleton::create(file + ".json", file + ".atlas");
  }
}

void CStartPicLayer::showChoices() {
  engine::audio::pauseMusic();
  parent()->addChild(engine::readLayout("layout/dl/CreateInfoLayerNew.layout"), kChoicesZ);
  removeFromParent();
}

}  // namespace

void CCreateInfoLayer::onNodeLoaded() {
  analytics::reportEvent("登录成功开始开场动画", {{"accountId", GameNet::g_TDAccountId}});
}

void CCreateInfoLayer::onEnter() {
  CGameLayer::onEnter();
  addChild(engine::make<CStartPicLayer>(), kShowcaseZ);
}

}  // namespace Halvorn
