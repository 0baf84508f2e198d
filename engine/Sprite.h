#pragma once

#include <string>

#include "engine/Node.h"
#include "engine/Renderer.h"
#include "engine/Texture.h"

namespace engine {

// A picture. A sprite without one is an empty node, which can get its picture later.
class Sprite : public Node {
 public:
  static Ref<Sprite> create() { return make<Sprite>(); }
  // These return null if the picture is missing.
  static Ref<Sprite> create(const std::string& file);
  static Ref<Sprite> create(const Ref<Texture>& texture);
  static Ref<Sprite> create(const Ref<SpriteFrame>& frame);
  Sprite() { setAnchor(0.5f, 0.5f); }

  // Changes the picture and the size, but not the position, scale or colour. If the new picture is missing, changes
  // nothing and returns false.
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
  bool flippedX_ = false;
  bool flippedY_ = false;
  bool grey_ = false;
  Blend blend_ = Blend::Normal;
};

// A picture whose middle stretches to the node's size, while its corners keep theirs. The insets are the widths of the
// sides that don't stretch. Without insets, each side has a third of the picture.
class NineSlice : public Node {
 public:
  // These return null if the picture is missing.
  static Ref<NineSlice> create(const std::string& file, Insets insets = {});
  static Ref<NineSlice> create(const Ref<SpriteFrame>& frame, Insets insets = {});
  NineSlice() { setAnchor(0.5f, 0.5f); }

  // The first picture also sets the size, unless the node has one. If the new picture is missing, changes nothing and
  // returns false.
  bool setPicture(const std::string& file, Insets insets = {});
  bool setPicture(const Ref<SpriteFrame>& frame, Insets insets = {});

  // The corners shrink if they don't fit into the size.
  void setPreferredSize(Size size) { setSize(size); }
  void setGrey(bool grey) { grey_ = grey; }

  void draw(Renderer& renderer, const Transform& toWorld) override;

 private:
  Ref<SpriteFrame> frame_;
  Insets insets_;
  bool grey_ = false;
};

// A layer filled with one colour. By default, it has the size of the design area.
class ColorLayer : public Layer {
 public:
  static Ref<ColorLayer> create(Color color, uint8_t opacity = 255);
  static Ref<ColorLayer> create(Color color, uint8_t opacity, Size size);

  void draw(Renderer& renderer, const Transform& toWorld) override;
};

// A node that shows its children only inside its own box.
class ClipNode : public Node {
 public:
  static Ref<ClipNode> create(Size size);

  bool clipsChildren() const override { return true; }
};

}  // namespace engine
