#include "host/QuitQuestion.h"

#include "engine/Button.h"
#include "engine/Director.h"
#include "engine/Layout.h"

using engine::director;

namespace {

constexpr int kAboveAll = 2147483647;

// Takes every touch that its buttons leave.
struct Veil : engine::ColorLayer {
  Veil() {
    setColor({0, 0, 0});
    setOpacity(150);
    enableTouch(-2999, kSwallowsTouches);
  }
  bool onTouchBegan(engine::Touch&) override { return true; }
};

}  // namespace

void askToQuit(const std::string& title, const std::string& question) {
  engine::Node* scene = director().scene();
  if (engine::Node* open = scene->find(kQuitQuestion)) return open->removeFromParent();

  const auto veil = engine::make<Veil>();
  veil->setName(kQuitQuestion);
  engine::readLayoutInto(veil, "layout/QuitQuestion.layout");
  const auto write = [&](const char* name, const std::string& text) {
    if (auto* label = dynamic_cast<engine::Label*>(veil->find(name))) label->setText(text);
  };
  write("quitTitle", title);
  write("quitText", question);
  const auto answer = [&](const char* name, engine::ClickHandler tapped) {
    if (auto* button = dynamic_cast<engine::Button*>(veil->find(name))) button->onClick(std::move(tapped));
  };
  answer("quitNo", [raw = veil.get()](auto*) { raw->removeFromParent(); });
  answer("quitYes", [](auto*) { director().end(); });
  scene->addChild(veil, kAboveAll);
}
