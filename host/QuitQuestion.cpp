#include "host/QuitQuestion.h"

#include <limits>
#include <utility>

#include "engine/Button.h"
#include "engine/Director.h"
#include "engine/Layout.h"

using engine::director;

namespace {

// Dark layer between the game and the question. It takes all touches except those on the question's buttons.
class DarkLayer : public engine::ColorLayer {
 public:
  DarkLayer() {
    // Smaller priorities receive touches first. The buttons have -3000 in the layout, so they come before this layer.
    constexpr int kPriority = -2999;
    setColor({0, 0, 0});
    setOpacity(150);
    enableTouch(kPriority, kSwallowsTouches);
  }

  bool onTouchBegan(engine::Touch&) override { return true; }
};

void setLabelText(const engine::Node& parent, const char* name, const std::string& text) {
  if (auto* label = dynamic_cast<engine::Label*>(parent.find(name))) label->setText(text);
}

void setClickHandler(const engine::Node& parent, const char* name, engine::ClickHandler handler) {
  if (auto* button = dynamic_cast<engine::Button*>(parent.find(name))) button->onClick(std::move(handler));
}

}  // namespace

void toggleQuitQuestion(const std::string& title, const std::string& question) {
  constexpr int kAboveAll = std::numeric_limits<int>::max();  // z order
  engine::Node* scene = director().scene();
  if (engine::Node* openQuestion = scene->find(kQuitQuestionNode)) {
    openQuestion->removeFromParent();
    return;
  }

  const auto layer = engine::make<DarkLayer>();
  layer->setName(kQuitQuestionNode);
  engine::readLayoutInto(layer, "layout/QuitQuestion.layout");
  setLabelText(*layer, "quitTitle", title);
  setLabelText(*layer, "quitText", question);
  // A plain pointer, because a counted reference in one of the layer's own buttons would keep the layer alive forever.
  engine::Node* const plainLayer = layer.get();
  setClickHandler(*layer, "quitNo", [plainLayer](engine::Node*) { plainLayer->removeFromParent(); });
  setClickHandler(*layer, "quitYes", [](engine::Node*) { director().end(); });
  scene->addChild(layer, kAboveAll);
}
