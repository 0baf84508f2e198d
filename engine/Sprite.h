#pragma once

#include <string>

#include "engine/Node.h"
#include "engine/Renderer.h"
#include "engine/SpriteFrame.h"

namespace engine {

// A picture. Without one it is an empty node, ready to get its picture later.
class Sprite : public Node {
 public:
  static Ref<Sprite> create() { return make<Sprite>(); }
  static Ref<Sprite> create(const std::string& file);  // none when the picture is missing
  static Ref<Sprite> create(const Ref<Texture>& texture);
  static Ref<Sprite> create(const Ref<SpriteFrame>& frame);
  Sprite() { setAnchor(0.5f, 0.5f); }

  // Changes picture and size, nothing else. A missing picture leaves the sprite as it was and answers false.
  bool setPicture(const std::string& file);
  bool setPicture(const Ref<Texture>& texture);
  bool setPicture(const Ref<SpriteFrame>& frame);
  const Ref<SpriteFrame>& frame() const { return frame_; }

  void setFlippedX(bool flipped) { flippedX_ = flipped; }
  void setFlippedY(bool flipped) { flippedY_ = flipped; }
  void setGrey(bool grey) { grey_ = grey; }
  void setBlend(Blend blend) { blend_ = blend; }

  void draw(Renderer& renderer, const Transform& toWorld) override;

 private:
  Ref<SpriteFrame> frame_;
  bool flippedX_ = false, flippedY_ = false, grey_ = false;
  Blend blend_ = Blend::Normal;
};

// A picture whose middle stretches and whose corners do not.
class NineSlice : public Node {
 public:
  // Without insets each side keeps a third of the picture.
  static Ref<NineSlice> create(const std::string& file, Insets insets = {});
  static Ref<NineSlice> create(const Ref<SpriteFrame>& frame, Insets insets = {});
  NineSlice() { setAnchor(0.5f, 0.5f); }

  bool setPicture(const std::string& file, Insets insets = {});
  bool setPicture(const Ref<SpriteFrame>& frame, Insets insets = {});
  // The size it takes; at first that of the picture. Below the corners' own size these shrink.
  void setPreferredSize(Size size) { setSize(size); }
  void setGrey(bool grey) { grey_ = grey; }

  void draw(Renderer& renderer, const Transform& toWorld) override;

 private:
  Ref<SpriteFrame> frame_;
  Insets insets_;
  bool grey_ = false;
};

// A layer filled with one colour.
class ColorLayer : public Layer {
 public:
  static Ref<ColorLayer> create(Color color, uint8_t opacity = 255);
  static Ref<ColorLayer> create(Color color, uint8_t opacity, Size size);

  void draw(Renderer& renderer, const Transform& toWorld) override;
};

// Shows its children only inside its own box.
class ClipNode : public Node {
 public:
  static Ref<ClipNode> create(Size size);

  bool clipsChildren() const override { return true; }
};

}  // namespace engine
