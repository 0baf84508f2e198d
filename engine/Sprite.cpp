#include "engine/Sprite.h"

#include <algorithm>

#include "engine/Director.h"

namespace engine {
namespace {

Ref<SpriteFrame> wholePicture(const std::string& file) {
  const Ref<Texture> texture = director().textures().load(file);
  return texture ? make<SpriteFrame>(texture) : nullptr;
}

const Texture* shade(const SpriteFrame& frame, bool grey) {
  const Texture* result = grey ? frame.texture->grey() : nullptr;
  return result ? result : frame.texture.get();
}

template <class T, class Picture>
Ref<T> createWith(const Picture& picture) {
  auto node = make<T>();
  return node->setPicture(picture) ? node : nullptr;
}

}  // namespace

Ref<Sprite> Sprite::create(const std::string& file) { return createWith<Sprite>(file); }
Ref<Sprite> Sprite::create(const Ref<Texture>& texture) { return createWith<Sprite>(texture); }
Ref<Sprite> Sprite::create(const Ref<SpriteFrame>& frame) { return createWith<Sprite>(frame); }

bool Sprite::setPicture(const std::string& file) { return setPicture(wholePicture(file)); }
bool Sprite::setPicture(const Ref<Texture>& texture) {
  return setPicture(texture ? make<SpriteFrame>(texture) : nullptr);
}
bool Sprite::setPicture(const Ref<SpriteFrame>& frame) {
  if (!frame) return false;
  frame_ = frame;
  setSize(frame->box.size);
  return true;
}

void Sprite::draw(Renderer& renderer, const Transform& toWorld) {
  if (!frame_) return;
  Rect uv = frame_->fractions();
  if (flippedX_) uv = {{uv.right(), uv.origin.y}, {-uv.size.width, uv.size.height}};
  if (flippedY_) uv = {{uv.origin.x, uv.origin.y + uv.size.height}, {uv.size.width, -uv.size.height}};
  const Color tint = grey_ ? Color{} : color();
  renderer.draw(shade(*frame_, grey_), toWorld, {{{}, size()}, uv, tint, opacity()}, blend_);
}

Ref<NineSlice> NineSlice::create(const std::string& file, Insets insets) {
  auto node = make<NineSlice>();
  return node->setPicture(file, insets) ? node : nullptr;
}
Ref<NineSlice> NineSlice::create(const Ref<SpriteFrame>& frame, Insets insets) {
  auto node = make<NineSlice>();
  return node->setPicture(frame, insets) ? node : nullptr;
}

bool NineSlice::setPicture(const std::string& file, Insets insets) { return setPicture(wholePicture(file), insets); }
bool NineSlice::setPicture(const Ref<SpriteFrame>& frame, Insets insets) {
  if (!frame) return false;
  const Size picture = frame->box.size;
  if (insets.left + insets.right + insets.top + insets.bottom == 0) {
    insets = {picture.width / 3, picture.height / 3, picture.width / 3, picture.height / 3};
  }
  const bool first = !frame_;
  frame_ = frame;
  insets_ = insets;
  if (first && size() == Size{}) setSize(picture);
  return true;
}

void NineSlice::draw(Renderer& renderer, const Transform& toWorld) {
  if (!frame_) return;
  const Rect& box = frame_->box;
  // Corners that do not fit shrink together.
  const float shrinkX = std::min(1.0f, size().width / std::max(1.0f, insets_.left + insets_.right));
  const float shrinkY = std::min(1.0f, size().height / std::max(1.0f, insets_.top + insets_.bottom));
  const float x[] = {0, insets_.left * shrinkX, size().width - insets_.right * shrinkX, size().width};
  const float y[] = {0, insets_.bottom * shrinkY, size().height - insets_.top * shrinkY, size().height};
  const float u[] = {0, insets_.left, box.size.width - insets_.right, box.size.width};
  const float v[] = {box.size.height, box.size.height - insets_.bottom, insets_.top, 0};
  const Texture* texture = shade(*frame_, grey_);
  for (int row = 0; row < 3; ++row) {
    for (int column = 0; column < 3; ++column) {
      const Size size{x[column + 1] - x[column], y[row + 1] - y[row]};
      if (size.width <= 0 || size.height <= 0) continue;
      const Rect part{{box.origin.x + u[column], box.origin.y + v[row + 1]},
                      {u[column + 1] - u[column], v[row] - v[row + 1]}};
      renderer.draw(texture, toWorld, {{{x[column], y[row]}, size}, frame_->fractions(part), color(), opacity()});
    }
  }
}

Ref<ColorLayer> ColorLayer::create(Color color, uint8_t opacity) {
  return create(color, opacity, director().view().design());
}
Ref<ColorLayer> ColorLayer::create(Color color, uint8_t opacity, Size size) {
  auto layer = make<ColorLayer>();
  layer->setColor(color);
  layer->setOpacity(opacity);
  layer->setSize(size);
  return layer;
}
void ColorLayer::draw(Renderer& renderer, const Transform& toWorld) {
  renderer.draw(nullptr, toWorld, {{{}, size()}, {}, color(), opacity()});
}

Ref<ClipNode> ClipNode::create(Size size) {
  auto node = make<ClipNode>();
  node->setSize(size);
  return node;
}

}  // namespace engine
