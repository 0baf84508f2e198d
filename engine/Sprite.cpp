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

// Returns the frame's texture, or its grey version if that is wanted and can be made.
const Texture* textureOf(const SpriteFrame& frame, bool wantsGrey) {
  const Texture* grey = wantsGrey ? frame.texture->grey() : nullptr;
  return grey ? grey : frame.texture.get();
}

// Creates a node and passes the arguments to its setPicture. Returns null if the picture is missing.
template <class T, class... Arguments>
Ref<T> createWithPicture(const Arguments&... arguments) {
  auto node = make<T>();
  return node->setPicture(arguments...) ? node : nullptr;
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
  Rect uv = frame_->uv();
  if (flippedX_) {
    uv.origin.x += uv.size.width;
    uv.size.width = -uv.size.width;
  }
  if (flippedY_) {
    uv.origin.y += uv.size.height;
    uv.size.height = -uv.size.height;
  }

  constexpr Color kWhite{255, 255, 255};
  const Color tint = grey_ ? kWhite : color();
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

  // Corners that don't fit into the node shrink. The lower limit of 1 prevents a division by 0.
  const float cornerScaleX = std::min(1.0f, size().width / std::max(1.0f, insets_.left + insets_.right));
  const float cornerScaleY = std::min(1.0f, size().height / std::max(1.0f, insets_.top + insets_.bottom));

  // Edges of the node's three columns, from left to right, and of its three rows, from bottom to top.
  const float x[] = {0, insets_.left * cornerScaleX, size().width - insets_.right * cornerScaleX, size().width};
  const float y[] = {0, insets_.bottom * cornerScaleY, size().height - insets_.top * cornerScaleY, size().height};

  // The same edges in the picture, where y runs downwards.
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
      renderer.draw(texture, toWorld, {box, frame_->uvOf(part), color(), opacity()});
    }
  }
}

// --- ColorLayer and ClipNode ---

Ref<ColorLayer> ColorLayer::create(Color color, uint8_t opacity) {
  return create(color, opacity, director().view().designSize());
}
Ref<ColorLayer> ColorLayer::create(Color color, uint8_t opacity, Size size) {
  auto layer = make<ColorLayer>();
  layer->setColor(color);
  layer->setOpacity(opacity);
  layer->setSize(size);
  return layer;
}

void ColorLayer::draw(Renderer& renderer, const Transform& toWorld) {
  constexpr const Texture* kNoTexture = nullptr;
  const Rect box{{}, size()};
  renderer.draw(kNoTexture, toWorld, {.box = box, .uv = {}, .color = color(), .opacity = opacity()});
}

Ref<ClipNode> ClipNode::create(Size size) {
  auto node = make<ClipNode>();
  node->setSize(size);
  return node;
}

}  // namespace engine
