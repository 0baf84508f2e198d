#include "engine/Sprite.h"

#include <algorithm>

#include "engine/Director.h"

namespace engine {
namespace {

// Returns null if the file can't be read.
Ref<SpriteFrame> loadWholePicture(const std::string& file) {
  const Ref<Texture> texture = director().textures().load(file);
  return texture ? make<SpriteFrame>(texture) : nullptr;
}

// Returns the normal texture, too, if the grey one can't be made.
const Texture* textureOf(const SpriteFrame& frame, bool isGrey) {
  const Texture* grey = isGrey ? frame.texture->grey() : nullptr;
  return grey ? grey : frame.texture.get();
}

// Returns null if the node refuses the picture.
template <class T, class... Arguments>
Ref<T> createWithPicture(const Arguments&... pictureAndInsets) {
  auto node = make<T>();
  return node->setPicture(pictureAndInsets...) ? node : nullptr;
}

}  // namespace

// --- Sprite ---

Ref<Sprite> Sprite::create(const std::string& file) { return createWithPicture<Sprite>(file); }
Ref<Sprite> Sprite::create(const Ref<Texture>& texture) { return createWithPicture<Sprite>(texture); }
Ref<Sprite> Sprite::create(const Ref<SpriteFrame>& frame) { return createWithPicture<Sprite>(frame); }

bool Sprite::setPicture(const std::string& file) { return setPicture(loadWholePicture(file)); }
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

  // The part of the texture. A negative width or height mirrors it.
  Rect uv = frame_->fractions();
  if (flippedX_) {
    uv.origin.x += uv.size.width;
    uv.size.width = -uv.size.width;
  }
  if (flippedY_) {
    uv.origin.y += uv.size.height;
    uv.size.height = -uv.size.height;
  }

  const Color tint = grey_ ? Color{} : color();
  const Rect box{{}, size()};
  renderer.draw(textureOf(*frame_, grey_), toWorld, {box, uv, tint, opacity()}, blend_);
}

// --- NineSlice ---

Ref<NineSlice> NineSlice::create(const std::string& file, Insets insets) {
  return createWithPicture<NineSlice>(file, insets);
}
Ref<NineSlice> NineSlice::create(const Ref<SpriteFrame>& frame, Insets insets) {
  return createWithPicture<NineSlice>(frame, insets);
}

bool NineSlice::setPicture(const std::string& file, Insets insets) {
  return setPicture(loadWholePicture(file), insets);
}
bool NineSlice::setPicture(const Ref<SpriteFrame>& frame, Insets insets) {
  if (!frame) return false;

  const Size pictureSize = frame->box.size;
  const bool hasInsets = insets.left + insets.right + insets.top + insets.bottom != 0;
  if (!hasInsets) {
    const float width = pictureSize.width / 3;
    const float height = pictureSize.height / 3;
    insets = {.left = width, .bottom = height, .right = width, .top = height};
  }

  const bool isFirstPicture = !frame_;
  frame_ = frame;
  insets_ = insets;
  if (isFirstPicture && size() == Size{}) setSize(pictureSize);
  return true;
}

void NineSlice::draw(Renderer& renderer, const Transform& toWorld) {
  if (!frame_) return;

  // The lines that divide the node into three columns, from left to right, and three rows, from bottom to top.
  const float shrinkX = std::min(1.0f, size().width / std::max(1.0f, insets_.left + insets_.right));
  const float shrinkY = std::min(1.0f, size().height / std::max(1.0f, insets_.top + insets_.bottom));
  const float x[] = {0, insets_.left * shrinkX, size().width - insets_.right * shrinkX, size().width};
  const float y[] = {0, insets_.bottom * shrinkY, size().height - insets_.top * shrinkY, size().height};

  // The same lines in the picture, whose y runs downwards.
  const Rect& picture = frame_->box;
  const float pictureX[] = {0, insets_.left, picture.size.width - insets_.right, picture.size.width};
  const float pictureY[] = {picture.size.height, picture.size.height - insets_.bottom, insets_.top, 0};

  const Texture* texture = textureOf(*frame_, grey_);
  for (int row = 0; row < 3; ++row) {
    for (int column = 0; column < 3; ++column) {
      const Rect box{{x[column], y[row]}, {x[column + 1] - x[column], y[row + 1] - y[row]}};
      if (box.size.width <= 0 || box.size.height <= 0) continue;

      const Rect part{{picture.origin.x + pictureX[column], picture.origin.y + pictureY[row + 1]},
                      {pictureX[column + 1] - pictureX[column], pictureY[row] - pictureY[row + 1]}};
      renderer.draw(texture, toWorld, {box, frame_->fractions(part), color(), opacity()});
    }
  }
}

// --- ColorLayer and ClipNode ---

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
  constexpr const Texture* kPlainColor = nullptr;
  renderer.draw(kPlainColor, toWorld, {{{}, size()}, {}, color(), opacity()});
}

Ref<ClipNode> ClipNode::create(Size size) {
  auto node = make<ClipNode>();
  node->setSize(size);
  return node;
}

}  // namespace engine
