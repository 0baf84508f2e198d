#include "engine/Button.h"

#include "engine/Director.h"

namespace engine {
namespace {

bool boxContains(const Node& node, Point worldPoint) {
  const Transform toWorld = node.toWorld();
  if (toWorld.isFlat()) return false;  // has a scale of 0
  const Rect box{{}, node.size()};
  return box.contains(toWorld.inverse().apply(worldPoint));
}

// Whether the finger is scrolling a list that contains the node. Small movements don't count: they can already scroll
// the list, but the touch can still be a tap.
bool isScrollingList(const Node& node, const Touch& touch) {
  const float distance = (touch.location - touch.start).length();
  return distance > TouchDispatcher::kMotionlessDistance && isInDraggedList(node);
}

Point centreOf(Size size) { return {size.width / 2, size.height / 2}; }

}  // namespace

bool isTouched(const Node& node, const Touch& touch) {
  if (!node.isShown() || !boxContains(node, touch.location)) return false;
  for (const Node* ancestor = node.parent(); ancestor; ancestor = ancestor->parent()) {
    const bool isClippedAway = ancestor->clipsChildren() && !boxContains(*ancestor, touch.location);
    if (isClippedAway) return false;
  }
  return true;
}

bool isInDraggedList(const Node& node) {
  for (const Node* ancestor = node.parent(); ancestor; ancestor = ancestor->parent()) {
    if (ancestor->isDragging()) return true;
  }
  return false;
}

// --- Button: appearance ---

Ref<Button> Button::create(const std::string& title, const std::string& background) {
  auto button = make<Button>();
  button->setTitle(title);
  if (!background.empty()) button->setBackground(background);
  return button;
}

Button::Button() : title_(Label::create()) {
  setAnchor(0.5f, 0.5f);
  addChild(title_);
}

void Button::setTitle(const std::string& title, State state) {
  // A caller may have set the normal title only in titleLabel(). Stores this title before that of another state
  // replaces it in the label.
  std::optional<std::string>& normalTitle = appearance(State::Normal).title;
  if (!normalTitle) normalTitle = title_->text();

  appearance(state).title = title;
  refresh();
}

void Button::setTitleColor(Color color, State state) {
  // A caller may have set the normal colour only in titleLabel(). Stores this colour before that of another state
  // replaces it in the label.
  std::optional<Color>& normalColor = appearance(State::Normal).titleColor;
  if (!normalColor) normalColor = title_->color();

  appearance(state).titleColor = color;
  refresh();
}

void Button::setBackground(const Ref<NineSlice>& background, State state) {
  const Ref<NineSlice> old = std::exchange(appearance(state).background, background);
  if (old) old->removeFromParent();
  refresh();
}

void Button::setBackground(const std::string& file, State state) {
  if (const auto background = NineSlice::create(file)) setBackground(background, state);
}

void Button::setSize(Size size) {
  preferredSize_ = size;
  refresh();
}

// Shows the appearance of the current state.
void Button::refresh() {
  refreshTitle();
  refreshSize();
  refreshBackgrounds();
}

void Button::refreshTitle() {
  const Appearance& normal = appearance(State::Normal);
  const Appearance& current = appearance(state());
  const std::optional<std::string>& title = current.title ? current.title : normal.title;
  const std::optional<Color>& color = current.titleColor ? current.titleColor : normal.titleColor;
  if (title) title_->setText(*title);
  if (color) title_->setColor(*color);
}

void Button::refreshSize() {
  const Point oldCentre = centreOf(size());
  const Ref<NineSlice>& normalBackground = appearance(State::Normal).background;
  if (preferredSize_ != Size{}) {
    Node::setSize(preferredSize_);
  } else if (normalBackground) {
    Node::setSize(normalBackground->size());
  } else {
    Node::setSize(title_->size());
  }

  // The title keeps its distance from the centre.
  title_->setPosition(title_->position() + centreOf(size()) - oldCentre);
}

void Button::refreshBackgrounds() {
  const Ref<NineSlice>& normal = appearance(State::Normal).background;
  const Ref<NineSlice>& current = appearance(state()).background;
  const Ref<NineSlice>& shown = current ? current : normal;
  constexpr int kBelowTitle = -1;
  for (const Appearance& stateAppearance : appearances_) {
    const Ref<NineSlice>& background = stateAppearance.background;
    if (!background) continue;
    if (background->parent() != this) addChild(background, kBelowTitle);
    background->setVisible(background == shown);
    background->setPosition(centreOf(size()));
    background->setSize(size());
    background->setColor(color());
    background->setOpacity(opacity());
  }
}

Button::State Button::state() const {
  if (!enabled_) return State::Disabled;
  return highlighted_ ? State::Pressed : State::Normal;
}

void Button::setEnabled(bool enabled) {
  enabled_ = enabled;
  refresh();
}

void Button::setHighlighted(bool highlighted) {
  if (highlighted == highlighted_) return;
  highlighted_ = highlighted;
  refresh();
}

void Button::setOpacity(uint8_t opacity) {
  Node::setOpacity(opacity);
  title_->setOpacity(opacity);
  refresh();
}

void Button::setColor(Color color) {
  Node::setColor(color);
  refresh();
}

void Button::visit(Renderer& renderer, const Transform& parentToWorld) {
  if (state() != State::Pressed) return Node::visit(renderer, parentToWorld);

  // Scales the button around its centre for this drawing only. The scale that callers have set with setScale stays.
  const Point centre = toParent().apply(centreOf(size()));
  const Transform scaleAroundCentre{.a = pressedScale_,
                                    .d = pressedScale_,
                                    .tx = centre.x * (1 - pressedScale_),
                                    .ty = centre.y * (1 - pressedScale_)};
  Node::visit(renderer, scaleAroundCentre.then(parentToWorld));
}

// --- Button: touches and clicks ---

void Button::setPriority(int priority) {
  priority_ = priority;
  director().touches().setPriority(this, priority);
}

void Button::click() {
  const ClickHandler handler = clickHandler_;  // a copy, because the handler may replace itself
  if (handler) handler(this);
}

void Button::onEnter() {
  if (isRunning()) return;  // registering again would end the current touches

  // Callers may have changed the label of the title, which can determine the size of the button.
  refresh();

  constexpr bool kSwallows = true;
  director().touches().add(this, priority_, kSwallows);
  Node::onEnter();
}

void Button::onExit() {
  director().touches().remove(this);
  if (fingerCanClick_) endPress();
  Node::onExit();
}

void Button::endPress() {
  fingerCanClick_ = false;
  setHighlighted(false);
}

bool Button::onTouchBegan(Touch& touch) {
  if (!touchable_ || !isTouched(*this, touch)) return false;
  if (!enabled_ || isInDraggedList(*this)) return true;  // swallows the touch without effect

  // Quick taps at the same place are all meant for the first button that they hit. The player can't mean a button that
  // has just appeared under the finger, or one that has just changed its title.
  const std::string visibleIdentity = name() + '\n' + title_->text();
  const bool isMeantForThisButton = director().touches().joinTapSeries(visibleIdentity);
  if (!isMeantForThisButton) return true;

  fingerCanClick_ = true;
  setHighlighted(true);
  return true;
}

void Button::onTouchMoved(Touch& touch) {
  if (!fingerCanClick_) return;
  if (isScrollingList(*this, touch)) {
    endPress();
  } else {
    setHighlighted(isTouched(*this, touch));
  }
}

void Button::onTouchEnded(Touch& touch) {
  if (!fingerCanClick_) return;
  endPress();
  if (enabled_ && touchable_ && isTouched(*this, touch)) click();
}

void Button::onTouchCancelled(Touch&) {
  if (fingerCanClick_) endPress();
}

// --- CheckBox ---

Ref<CheckBox> CheckBox::create(const std::string& background, const std::string& tick) {
  auto box = make<CheckBox>();
  box->setBackground(background);
  box->tick_ = Sprite::create(tick);
  if (!box->tick_) return nullptr;

  box->tick_->setVisible(false);
  box->addChild(box->tick_);
  box->setSize(box->size());  // places the tick, and keeps later changes of the background from resizing the box
  return box;
}

void CheckBox::setSize(Size size) {
  Button::setSize(size);
  if (tick_) tick_->setPosition(centreOf(this->size()));
}

bool CheckBox::isChecked() const { return tick_ && tick_->isVisible(); }

void CheckBox::setChecked(bool checked) {
  if (tick_) tick_->setVisible(checked);
}

void CheckBox::click() {
  setChecked(!isChecked());
  Button::click();
}

}  // namespace engine
