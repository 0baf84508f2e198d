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
#include "engine/Button.h"
#include "engine/Director.h"
#include "engine/Log.h"

namespace Halvorn {
namespace {

void openHelp(engine::Node* button) {
  playClickSound();
  Screens::openDialog(Screens::Dialog::Help, static_cast<uint64_t>(button->tag()));
}

void dim(engine::Node& node, float rate) {
  node.setOpacity(static_cast<uint8_t>(std::lround(rate * static_cast<float>(node.opacity()))));
  for (const auto& child : node.children()) {
    dim(*child, rate);
  }
}

// What a popup that the player has closed has shown, while it fades. It is no part of the stage: nobody touches,
// refreshes or finds it, and the popup itself is gone.
class Farewell : public engine::Node {
 public:
  static constexpr int kTag = 1236;

  Farewell(const engine::Node& popup, const engine::Transform& place) : place_(place) {
    for (const auto children = popup.children(); const auto& child : children) {
      child->removeFromParent();
      picture_->addChild(child);
    }
    scheduleUpdate();
  }
  void update(float dt) override {
    const float before = std::exchange(left_, left_ - dt);
    left_ > 0 ? dim(*picture_, left_ / before) : removeFromParent();
  }
  void draw(engine::Renderer& renderer, const engine::Transform&) override { picture_->visit(renderer, place_); }

 private:
  engine::Ref<engine::Node> picture_ = engine::Node::create();
  engine::Transform place_;
  float left_ = 0.3f;  // seconds
};

void endFarewell() {
  if (Game::g_RootScene) Game::g_RootScene->removeChildByTag(Farewell::kTag);
}

}  // namespace

std::string layoutName(const std::type_info& type) {
  int status = 0;
  const std::unique_ptr<char, void (*)(void*)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, &status),
                                                    std::free);
  const std::string full = name ? name.get() : "";
  return full.substr(full.rfind(':') + 1);
}

bool CGameLayer::bindMember(const std::string& name, engine::Node* node) {
  const auto place = std::ranges::find(places_, name, &Place::name);
  if (place == places_.end()) return false;
  place->taken = HALVORN_CHECK(place->take(node), place->name.c_str());
  return true;
}

engine::ClickHandler CGameLayer::resolveHandler(const std::string& name) {
  const auto handler = std::ranges::find(handlers_, name, &Handler::name);
  if (handler == handlers_.end()) {
    if (name == "OnBtn_Close_Click" || name == "OnBtn_Return_Click") return [this](engine::Node*) { close(); };
    if (name == "OnBtn_Help_Click") return openHelp;
    return {};
  }
  return [this, &answer = handler->answer](engine::Node* sender) {
    std::vector<engine::Ref<engine::Node>> held;  // many a handler closes its own screen, or one around that
    for (engine::Node* node = this; node; node = node->parent()) {
      held.emplace_back(node);
    }
    answer(sender);
  };
}

void CGameLayer::onLoaded() {
  for (const Place& place : places_) {
    if (place.taken) continue;
    engine::log("%s: its layout has no %s", layoutName(typeid(*this)).c_str(), place.name.c_str());
    place.take(nullptr);
  }
  // They would take the touches from the screen.
  for (const Tap& tap : taps_) {
    if (const auto button = engine::cast<engine::Button>(tap.button())) button->setTouchable(false);
  }
  onNodeLoaded();
}

void CGameLayer::onEnter() {
  if (isRunning()) return;
  Layer::onEnter();
  requestData();
}

void CGameLayer::becomePopup() {
  endFarewell();  // this takes its place
  isPopup_ = true;
  enableTouch(0, true);
}

// What a popup has covered answers again, right where the tap was that closed it.
void CGameLayer::onExit() {
  if (isPopup_) engine::director().touches().ignoreRepeatedTaps();
  Layer::onExit();
}

void CGameLayer::close() {
  playClickSound();
  Game::CRootScene* scene = Game::g_RootScene;
  if (scene && parent() == scene->interfaceLayer()) return goBack();
  const bool fades = scene && isPopup_ && isShown() && parent() != scene->barNode();  // which lies below the tabs
  const engine::Ref<CGameLayer> held(this);
  const engine::Transform place = toWorld();
  removeFromParent();
  if (!fades) return;
  endFarewell();
  scene->addChild(engine::make<Farewell>(*this, place), z(), Farewell::kTag);
}

const CGameLayer::Tap* CGameLayer::tapAt(const engine::Touch& touch) const {
  for (const Tap& tap : taps_) {
    const auto node = tap.button();
    const auto button = engine::cast<engine::Button>(node);
    if (isInsideTouch(touch, node) && node->isShown() && (!button || button->isEnabled())) return &tap;
  }
  return nullptr;
}

void CGameLayer::highlight(const Tap* pressed) {
  for (const Tap& tap : taps_) {
    if (const auto button = engine::cast<engine::Button>(tap.button())) button->setHighlighted(&tap == pressed);
  }
}

bool CGameLayer::onTouchBegan(engine::Touch& touch) {
  highlight(tapAt(touch));
  return true;
}

void CGameLayer::onTouchEnded(engine::Touch& touch) {
  const Tap* tap = tapAt(touch);
  highlight(nullptr);
  if (tap) tap->answer();
}

// A call may close what the screen shows, or make it anew.
void callScreens(const engine::Ref<engine::Node>& node, void (CGameLayer::*call)()) {
  if (auto* screen = dynamic_cast<CGameLayer*>(node.get())) (screen->*call)();
  for (const auto children = node->children(); const auto& child : children) {
    if (child->parent() == node.get()) callScreens(child, call);
  }
}

}  // namespace Halvorn
