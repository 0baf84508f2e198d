#pragma once

#include <string>
#include <vector>

#include "engine/Font.h"
#include "engine/Node.h"

namespace engine {

enum class HAlign { Left, Centre, Right };
enum class VAlign { Top, Centre, Bottom };

// A text of one or more lines. Every change updates the label's size immediately.
//
// The font name can be that of a font file of the game. For all other names, such as "Helvetica", and for missing
// files, the label uses an installed font with Chinese characters. This font has serifs unless the name contains
// "Sans", and is bold if the name contains "Bold".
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

  // Sets the size of the label, wraps the text at the box's width and aligns it in the box. If the width is 0, the text
  // doesn't wrap and the label is as wide as its text. If the height is 0, the label is as high as its text. By
  // default, both are 0.
  void setBox(Size box, HAlign horizontal = HAlign::Left, VAlign vertical = VAlign::Top);
  Size box() const { return box_; }

  // Draws an outline around the letters. setColor doesn't change its colour. A width of 0 removes the outline.
  void setOutline(Color color, float width);
  float outlineWidth() const { return outlineWidth_; }

  // Returns the lines after wrapping. An empty text has one empty line.
  const std::vector<std::string>& lines() const { return lines_; }
  float lineHeight() const;

  void draw(Renderer& renderer, const Transform& toWorld) override;

 private:
  // A part of the text that is drawn as one picture: a line, or a part of a very long line. The pictures are made when
  // the label is drawn, at the resolution of the screen, so that the text is sharp in a large window, too.
  struct Piece {
    std::string text;
    Point baselineStart;  // in the label's coordinates
    Font::TextPicture letters;
    Font::TextPicture outline;
  };

  void layOut();
  void createPieces(const std::vector<float>& lineWidths);
  void updatePictures(float sharpResolution, int frame);
  void createPictures();

  std::string text_;
  std::string font_ = "Helvetica";
  float fontSize_ = 20;
  Size box_;
  HAlign horizontal_ = HAlign::Left;
  VAlign vertical_ = VAlign::Top;
  Color outlineColor_;
  float outlineWidth_ = 0;

  std::vector<std::string> lines_;
  std::vector<Piece> pieces_;

  // State of the pictures in pieces_. Resolutions are in pixels per point.
  bool hasChanged_ = true;         // true if the pictures are outdated
  float resolution_ = 0;           // resolution of the pictures
  float lastSharpResolution_ = 0;  // sharp resolution at the last drawing
  int textureReloads_ = 0;         // TextureCache::reloadCount() when the pictures were made

  // A text that changes often is drawn in another way: see Font::pictureOf.
  bool changesOften_ = false;
  int lastChangeFrame_ = 0;  // frame of the last change; 0 before the first drawing
};

}  // namespace engine
