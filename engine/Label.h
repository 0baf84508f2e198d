#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/Font.h"
#include "engine/Node.h"
#include "engine/SpriteFrame.h"

namespace engine {

enum class HAlign { Left, Centre, Right };
enum class VAlign { Top, Centre, Bottom };

// Text in any font. `font` is a font file of the game or the name of a system font ("Helvetica", "Arial", ...). For the
// latter, and for missing files, stands an installed font that has Chinese: bold for a name with "Bold", without serifs
// for one with "Sans".
//
// The size is right immediately after every change. With a box (width, height) the text wraps and is aligned inside it;
// a height of 0 grows with the text.
class Label : public Node {
 public:
  static Ref<Label> create(const std::string& text = "", const std::string& font = "Helvetica", float size = 20);
  Label();

  const std::string& text() const { return text_; }
  void setText(const std::string& text);
  const std::string& fontName() const { return font_; }
  void setFontName(const std::string& font);
  float fontSize() const { return fontSize_; }
  void setFontSize(float size);
  Size box() const { return box_; }
  void setBox(Size box, HAlign horizontal = HAlign::Left, VAlign vertical = VAlign::Top);

  // The outline keeps its colour whatever setColor says. A width of 0 takes it away.
  void setOutline(Color color, float width);
  float outlineWidth() const { return outlineWidth_; }

  const std::vector<std::string>& lines() const { return lines_; }  // as the box has broken them; at least one
  float lineHeight() const;

  void draw(Renderer& renderer, const Transform& toWorld) override;

 private:
  // A line, or a part of a very long one, with its pictures. These are made when the label is first drawn, at the
  // screen's own resolution, so that text stays crisp in a larger window.
  struct Piece {
    std::string text;
    Point start;  // of its baseline
    Font::Picture fill, outline;
  };
  void layOut();
  void drawPieces(float pixelsPerPoint);

  std::string text_, font_ = "Helvetica";
  float fontSize_ = 20, outlineWidth_ = 0;
  Color outlineColor_;
  Size box_;
  HAlign horizontal_ = HAlign::Left;
  VAlign vertical_ = VAlign::Top;
  std::vector<std::string> lines_;
  std::vector<Piece> pieces_;
  float drawnAt_ = 0;     // pixels a point of the pictures; 0 while there are none
  int reloads_ = 0;       // of the texture cache, when they were made
  float lastWanted_ = 0;  // the same, as the last frame would have had it
  int changedAt_ = 0;     // the frame that first showed the text as it is; 0 before any did
  bool changesOften_ = false;
};

// Text from pictures, one for each character; characters without one are left out.
class BitmapLabel : public Node {
 public:
  // The font is a sheet whose frames are named after their characters. None when it cannot be read.
  static Ref<BitmapLabel> create(const std::string& text, const std::string& sheet);
  // The font is a strip of equal cells, for the characters from `first` on. None when the picture is missing.
  static Ref<BitmapLabel> createWithStrip(const std::string& text, const std::string& picture, Size cell, char first);
  BitmapLabel() { setAnchor(0.5f, 0.5f); }

  const std::string& text() const { return text_; }
  void setText(const std::string& text);

  void draw(Renderer& renderer, const Transform& toWorld) override;

 private:
  static Ref<BitmapLabel> create(const std::string& text, std::shared_ptr<const Sheet> font);

  std::shared_ptr<const Sheet> font_ = std::make_shared<Sheet>();
  std::string text_;
  std::vector<Ref<SpriteFrame>> glyphs_;
};

}  // namespace engine
