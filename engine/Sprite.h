#pragma once

#include <string>

#include "engine/Node.h"
#include "engine/Renderer.h"
#include "engine/SpriteFrame.h"

namespace engine {

// A node that shows a picture. The picture can also be set later.
class Sprite : public Node {
 public:
  static Ref<Sprite> create() { return make<Sprite>(); }
  // Return null if the picture is missing.
  static Ref<Sprite> create(const std::string& file);
  static Ref<Sprite> create(const Ref<Texture>& texture);
  static Ref<Sprite> create(const Ref<SpriteFrame>& frame);
  Sprite() { setAnchor(0.5f, 0.5f); }

  // Replaces the picture. The sprite takes the picture's size, and keeps all other properties. If the new picture is
  // missing, changes nothing and returns false.
  bool setPicture(const std::string& file);
  bool setPicture(const Ref<Texture>& texture);
  bool setPicture(const Ref<SpriteFrame>& frame);
  const Ref<SpriteFrame>& frame() const { return frame_; }

  void setFlippedX(bool flipped) { flippedX_ = flipped; }
  void setFlippedY(bool flipped) { flippedY_ = flipped; }
  // Sets whether the picture is shown in shades of grey. The node's colour then has no effect.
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

// A picture that stretches to the size of the node. Only its corners keep their size, or shrink if they don't fit into
// the node. The insets are the widths of the four borders: the corners lie where two borders meet. Without insets, each
// border is a third of the picture wide.
class NineSlice : public Node {
 public:
  // Return null if the picture is missing.
  static Ref<NineSlice> create(const std::string& file, Insets insets = {});
  static Ref<NineSlice> create(const Ref<SpriteFrame>& frame, Insets insets = {});
  NineSlice() { setAnchor(0.5f, 0.5f); }

  // Replaces the picture. The node takes the size of its first picture, unless setSize was called before. If the new
  // picture is missing, changes nothing and returns false.
  bool setPicture(const std::string& file, Insets insets = {});
  bool setPicture(const Ref<SpriteFrame>& frame, Insets insets = {});

  // Sets whether the picture is shown in shades of grey. Unlike in a Sprite, the node's colour still tints the picture.
  void setGrey(bool grey) { grey_ = grey; }

  void draw(Renderer& renderer, const Transform& toWorld) override;

 private:
  Ref<SpriteFrame> frame_;
  Insets insets_;
  bool grey_ = false;
};

// A layer filled with one colour. By default, it has the size of the design space.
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
