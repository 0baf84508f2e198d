#include "Classes/Base/GameLayer.h"

#include <cxxabi.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <memory>
#include <utility>

#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Screens.h"
#include "Classes/Core/Assert.h"
#include "engine/Director.h"
#include "engine/Log.h"

namespace Halvorn {
namespace {

// Opens the help. The button's tag is the number of the topic.
void openHelp(engine::Node* button) {
  playClickSound();
  Screens::openSharedPopup(Screens::SharedPopup::Help, static_cast<uint64_t>(button->tag()));
}

void multiplyOpacity(engine::Node& node, float factor) {
  node.setOpacity(static_cast<uint8_t>(std::lround(factor * static_cast<float>(node.opacity()))));
  for (const auto& child : node.children()) {
    multiplyOpacity(*child, factor);
  }
}

// Fading picture of a popup that the player has just closed. It draws the popup's former nodes, although the popup
// itself is gone. These nodes are outside the scene, so no touch, refresh or search reaches them.
class FadingPicture : public engine::Node {
 public:
  static constexpr int kTag = 1236;

  // Moves all nodes of the popup into the picture.
  FadingPicture(const engine::Node& popup, const engine::Transform& popupToWorld) : toWorld_(popupToWorld) {
    const auto children = popup.children();  // a copy, because the loop removes them
    for (const auto& child : children) {
      child->removeFromParent();
      picture_->addChild(child);
    }
    scheduleUpdate();
  }

  void update(float dt) override {
    const float secondsLeftBefore = secondsLeft_;
    secondsLeft_ -= dt;
    if (secondsLeft_ <= 0) return removeFromParent();

    // The nodes can have different opacities. With this factor, each of them falls evenly to 0.
    const float factor = secondsLeft_ / secondsLeftBefore;
    multiplyOpacity(*picture_, factor);
  }

  void draw(engine::Renderer& renderer, const engine::Transform&) override { picture_->visit(renderer, toWorld_); }

 private:
  engine::Ref<engine::Node> picture_ = engine::Node::create();
  engine::Transform toWorld_;
  float secondsLeft_ = 0.3f;
};

void removeFadingPicture() {
  if (Game::g_RootScene) Game::g_RootScene->removeChildByTag(FadingPicture::kTag);
}

}  // namespace

std::string classNameInLayouts(const std::type_info& type) {
  int status = 0;
  const std::unique_ptr<char, void (*)(void*)> demangled(abi::__cxa_demangle(type.name(), nullptr, nullptr, &status),
                                                         std::free);
  const std::string nameWithNamespace = demangled ? demangled.get() : "";
  return nameWithNamespace.substr(nameWithNamespace.rfind(':') + 1);
}

// --- Reading the layout ---

bool CGameLayer::bindMember(const std::string& name, engine::Node* node) {
  const auto binding = std::ranges::find(partBindings_, name, &PartBinding::nodeName);
  if (binding == partBindings_.end()) return false;

  binding->isBound = binding->bind(node);
  HALVORN_CHECK(binding->isBound, binding->nodeName.c_str());
  return true;
}

engine::ClickHandler CGameLayer::resolveHandler(const std::string& name) {
  const auto found = std::ranges::find(clickHandlers_, name, &NamedHandler::name);
  if (found != clickHandlers_.end()) {
    return [this, &handler = found->handler](engine::Node* sender) {
      // Many handlers close their own screen, or a screen that contains it. All these screens must live until the
      // handler returns.
      std::vector<engine::Ref<engine::Node>> keptAlive;
      for (engine::Node* node = this; node; node = node->parent()) {
        keptAlive.emplace_back(node);
      }
      handler(sender);
    };
  }

  if (name == "OnBtn_Close_Click" || name == "OnBtn_Return_Click") return [this](engine::Node*) { close(); };
  if (name == "OnBtn_Help_Click") return openHelp;
  return {};
}

void CGameLayer::onLoaded() {
  for (const PartBinding& binding : partBindings_) {
    if (binding.isBound) continue;
    engine::log("%s: its layout has no %s", classNameInLayouts(typeid(*this)).c_str(), binding.nodeName.c_str());
    binding.bindSubstitute();
  }

  // The screen handles the touches of these buttons, so the buttons must not claim them.
  for (const ReleaseButton& button : releaseButtons_) {
    (*button.part)->setTouchable(false);
  }
  onNodeLoaded();
}

// --- Opening and closing ---

void CGameLayer::onEnter() {
  if (isRunning()) return;  // the data has been requested already
  Layer::onEnter();
  requestData();
}

void CGameLayer::becomePopup() {
  removeFadingPicture();  // the picture would cover the popup
  isPopup_ = true;
  constexpr int kUsualPriority = 0;
  enableTouch(kUsualPriority, kSwallowsTouches);
}

void CGameLayer::onExit() {
  // After a double tap on the popup's button, the second tap must not hit a button that the popup has covered.
  if (isPopup_) engine::director().touches().ignoreRepeatedTaps();
  Layer::onExit();
}

void CGameLayer::close() {
  playClickSound();
  Game::CRootScene* scene = Game::g_RootScene;
  const bool isPage = scene && parent() == scene->interfaceLayer();
  if (isPage) return goBack();

  // The fading picture lies above the bars. So a popup below the bars disappears at once.
  const bool isBelowBars = scene && parent() == scene->barNode();
  const bool fadesOut = scene && isPopup_ && isShown() && !isBelowBars;

  const engine::Ref<CGameLayer> keptAlive(this);
  const engine::Transform popupToWorld = toWorld();
  removeFromParent();
  if (!fadesOut) return;

  removeFadingPicture();
  scene->addChild(engine::make<FadingPicture>(*this, popupToWorld), z(), FadingPicture::kTag);
}

// --- Buttons that were given to onRelease ---

// Returns the button under the finger, or null.
const CGameLayer::ReleaseButton* CGameLayer::findReleaseButton(const engine::Touch& touch) const {
  for (const ReleaseButton& button : releaseButtons_) {
    const engine::Ref<engine::Button>& node = *button.part;
    if (isInsideTouch(touch, node) && node->isShown() && node->isEnabled()) return &button;
  }
  return nullptr;
}

// Highlights the pressed button, and no other one. `pressed` is null if there is none.
void CGameLayer::highlight(const ReleaseButton* pressed) {
  for (const ReleaseButton& button : releaseButtons_) {
    const bool isPressed = &button == pressed;
    (*button.part)->setHighlighted(isPressed);
  }
}

// Returns true for all touches, even outside the buttons, so that nothing below a popup receives them.
bool CGameLayer::onTouchBegan(engine::Touch& touch) {
  highlight(findReleaseButton(touch));
  return true;
}

void CGameLayer::onTouchEnded(engine::Touch& touch) {
  const ReleaseButton* released = findReleaseButton(touch);
  highlight(nullptr);
  if (released) released->handler();
}

// --- Refreshes ---

void callScreens(const engine::Ref<engine::Node>& node, void (CGameLayer::*method)()) {
  if (auto* screen = dynamic_cast<CGameLayer*>(node.get())) (screen->*method)();

  // A call may remove or replace children. So the loop runs over a copy, and skips children that are no longer there.
  const auto children = node->children();
  for (const auto& child : children) {
    const bool isStillThere = child->parent() == node.get();
    if (isStillThere) callScreens(child, method);
  }
}

}  // namespace Halvorn
