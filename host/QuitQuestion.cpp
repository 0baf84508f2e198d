#include "host/QuitQuestion.h"

#include "Classes/Core/Strings.h"
#include "engine/Button.h"
#include "engine/Director.h"

using engine::director;

namespace {

constexpr uint32_t kCancel = 168, kConfirm = 667;
constexpr int kAboveAll = 2147483647;
constexpr const char* kName = "quitQuestion";

// Takes every touch that its buttons leave.
struct Veil : engine::ColorLayer {
  Veil() {
    setColor({0, 0, 0});
    setOpacity(150);
    enableTouch(-2999, true);
  }
  bool onTouchBegan(engine::Touch&) override { return true; }
};

void put(engine::Node& parent, const engine::Ref<engine::Node>& node, float x, float y) {
  if (!node) return;
  node->setPosition(x, y);
  parent.addChild(node);
}

}  // namespace

void askToQuit(const std::string& title, const std::string& question) {
  engine::Node* scene = director().scene();
  if (engine::Node* open = scene->find(kName)) return open->removeFromParent();

  const auto veil = engine::make<Veil>();
  veil->setName(kName);
  if (const auto panel = engine::NineSlice::create("texture/kit/panel.png")) {
    panel->setPreferredSize({360, 200});
    put(*veil, panel, 240, 400);
  }
  const auto heading = engine::Label::create(title, "Song Bold", 26),
             text = engine::Label::create(question, "Song", 22);
  for (const auto& label : {heading, text})
    label->setColor({74, 44, 24});
  put(*veil, heading, 240, 462);
  put(*veil, text, 240, 410);

  const auto button = [&](const char* name, uint32_t caption, const char* picture, float x,
                          engine::ClickHandler tapped) {
    const auto result = engine::Button::create(Halvorn::GameString(caption), picture);
    result->setName(name);
    result->setPreferredSize({130, 50});
    result->setPriority(-3000);
    result->onClick(std::move(tapped));
    put(*veil, result, x, 342);
  };
  button("quitNo", kCancel, "texture/kit/button_wood.png", 165, [raw = veil.get()](auto*) { raw->removeFromParent(); });
  button("quitYes", kConfirm, "texture/kit/button_red.png", 315, [](auto*) { director().end(); });
  scene->addChild(veil, kAboveAll);
}
