#include "engine/Button.h"

#include "engine/Director.h"

namespace engine {
namespace {

bool boxContains(const Node& node, Point world) {
  const Transform toWorld = node.toWorld();
  if (toWorld.isFlat()) return false;
  const Rect box{{}, node.size()};
  return box.contains(toWorld.inverse().apply(world));
}

// Whether the finger, which began on the node, is scrolling a list around it.
bool isScrollingList(const Node& node, const Touch& touch) {
  const float distance = (touch.location - touch.start).length();
  return distance > TouchDispatcher::kTremble && isInDraggedList(node);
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
  // In case the new title is for another state, the label's text so far becomes the normal title.
  std::optional<std::string>& normalTitle = appearance(State::Normal).title;
  if (!normalTitle) normalTitle = title_->text();
  appearance(state).title = title;
  refresh();
}

void Button::setTitleColor(Color color, State state) {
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
  for (const Appearance& entry : appearances_) {
    const Ref<NineSlice>& background = entry.background;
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

  // Scales the button around its centre. The node's own scale stays as the screen has set it.
  const Point centre = toParent().apply(centreOf(size()));
  const float scale = pressedScale_;
  const Transform enlarge{scale, 0, 0, scale, centre.x * (1 - scale), centre.y * (1 - scale)};
  Node::visit(renderer, enlarge.then(parentToWorld));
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
  if (isRunning()) return;
  refresh();  // the title's font or text may have changed
  constexpr bool kSwallows = true;
  director().touches().add(this, priority_, kSwallows);
  Node::onEnter();
}

void Button::onExit() {
  director().touches().remove(this);
  if (pressed_) endPress();
  Node::onExit();
}

void Button::endPress() {
  pressed_ = false;
  setHighlighted(false);
}

bool Button::onTouchBegan(Touch& touch) {
  if (!touchable_ || !isTouched(*this, touch)) return false;
  if (!enabled_ || isInDraggedList(*this)) return true;

  // During a series of quick taps, the dispatcher accepts only taps on the same button with the same title.
  const std::string visibleIdentity = name() + '\n' + title_->text();
  if (!director().touches().isMeantFor(visibleIdentity)) return true;

  pressed_ = true;
  setHighlighted(true);
  return true;
}

void Button::onTouchMoved(Touch& touch) {
  if (!pressed_) return;
  if (isScrollingList(*this, touch)) {
    endPress();
  } else {
    setHighlighted(isTouched(*this, touch));
  }
}

void Button::onTouchEnded(Touch& touch) {
  if (!pressed_) return;
  endPress();
  if (enabled_ && touchable_ && isTouched(*this, touch)) click();
}

void Button::onTouchCancelled(Touch&) {
  if (pressed_) endPress();
}

// --- CheckBox ---

Ref<CheckBox> CheckBox::create(const std::string& background, const std::string& tick) {
  auto box = make<CheckBox>();
  box->setBackground(background);
  box->tick_ = Sprite::create(tick);
  if (!box->tick_) return nullptr;

  box->tick_->setVisible(false);
  box->addChild(box->tick_);
  box->setSize(box->size());  // also places the tick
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
