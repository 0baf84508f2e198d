#pragma once

#include <string>

#include "engine/Node.h"
#include "engine/Texture.h"

namespace engine {

enum class HAlign { Left, Centre, Right };
enum class VAlign { Top, Centre, Bottom };

// Text in any font. `font` is a font file of the game or the name of a system font ("Helvetica", "Arial", ...); what is
// not there falls back to an installed font that has Chinese, bold where the name asks for it.
//
// The size is right immediately after every change. With a box (width, height) the text wraps and is aligned inside it;
// a height of 0 grows with the text.
class Label : public Node {
 public:
  static Ref<Label> create(const std::string& text = "", const std::string& font = "Helvetica", float size = 20);
  Label() { setAnchor(0.5f, 0.5f); }

  const std::string& text() const { return text_; }
  void setText(const std::string& text);
  const std::string& fontName() const { return font_; }
  void setFontName(const std::string& font);
  float fontSize() const { return fontSize_; }
  void setFontSize(float size);
  Size box() const { return box_; }
  void setBox(Size box, HAlign horizontal = HAlign::Left, VAlign vertical = VAlign::Top);

  void setOutline(Color color, float width);  // a width of 0 takes it away
  Color outlineColor() const { return outlineColor_; }
  float outlineWidth() const { return outlineWidth_; }

  void draw(Renderer& renderer, const Transform& toWorld) override;

 private:
  void layOut();

  std::string text_, font_ = "Helvetica";
  float fontSize_ = 20, outlineWidth_ = 0;
  Color outlineColor_;
  Size box_;
  HAlign horizontal_ = HAlign::Left;
  VAlign vertical_ = VAlign::Top;
  // Drawn at the screen's own resolution, so that text stays crisp in a larger window.
  Ref<Texture> fill_, outline_;
  float drawnAt_ = 0;
};

// Text from a font made of pictures: a property list with "picture", "height" and for each character of "glyphs" its
// "left top width height". Characters that the font lacks are left out.
class BitmapLabel : public Node {
 public:
  static Ref<BitmapLabel> create(const std::string& text, const std::string& fontFile);  // none without the font
  BitmapLabel() { setAnchor(0.5f, 0.5f); }

  const std::string& text() const { return text_; }
  void setText(const std::string& text);

  void draw(Renderer& renderer, const Transform& toWorld) override;

 private:
  struct Font;
  const Font* font_ = nullptr;
  std::string text_;
};

// Text from a strip of equal cells, one for each character from `first` on.
class DigitStrip : public Node {
 public:
  static Ref<DigitStrip> create(const std::string& text, const std::string& picture, Size cell, char first);
  DigitStrip() { setAnchor(0.5f, 0.5f); }

  const std::string& text() const { return text_; }
  void setText(const std::string& text);

  void draw(Renderer& renderer, const Transform& toWorld) override;

 private:
  Ref<Texture> strip_;
  Size cell_;
  char first_ = '0';
  std::string text_;
};

}  // namespace engine
