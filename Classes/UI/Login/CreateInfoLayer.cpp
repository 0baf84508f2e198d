#include "Classes/UI/Login/CreateInfoLayer.h"

#include "Classes/Base/Sound.h"
#include "Classes/Requests/Login.h"
#include "engine/Audio.h"
#include "engine/Skeleton.h"
#include "sdk/Analytics.h"

namespace Halvorn {
namespace {

constexpr int kShowcaseZ = 32, kChoiceZ = 333;
constexpr int kShowcaseMusic = 8;
constexpr const char* kShowcase[] = {"skeleton/other_effect/show_role_animation/skeleton1",
                                     "skeleton/other_effect/show_role_animation/skeleton"};

// Plays the showcase's figures one after the other in the dark. Then the page gets the choice of the hero, and this
// goes.
class CStartPicLayer : public engine::ColorLayer {
 public:
  CStartPicLayer() { setColor({0, 0, 0}); }
  void onEnter() override;

 private:
  void showNext();

  engine::Ref<engine::Skeleton> figure_;
  size_t next_ = 0;
};

void CStartPicLayer::onEnter() {
  ColorLayer::onEnter();
  Sound::preloadMusic(kShowcaseMusic);
  Sound::playMusic(kShowcaseMusic);
  showNext();
}

void CStartPicLayer::showNext() {
  if (figure_) figure_->removeFromParent();
  figure_.reset();
  // One without its files counts as seen.
  while (!figure_ && next_ < std::size(kShowcase)) {
    const std::string file = kShowcase[next_++];
    figure_ = engine::Skeleton::create(file + ".json", file + ".atlas");
  }
  if (figure_) {
    figure_->setPosition(size().width / 2, size().height / 2);
    figure_->onComplete([this](auto&&...) { showNext(); });
    figure_->play("animation");
    addChild(figure_);
    return;
  }
  engine::audio::pauseMusic();
  parent()->addChild(engine::readLayout("layout/dl/CreateInfoLayerNew.layout"), kChoiceZ);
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
