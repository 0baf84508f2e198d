#pragma once

#include <string>
#include <vector>

#include "engine/Font.h"
#include "engine/Node.h"

namespace engine {

enum class HAlign { Left, Centre, Right };
enum class VAlign { Top, Centre, Bottom };

// A text of one or more lines.
//
// The font is a font file of the game or the name of a system font ("Helvetica", "Arial", ...). Instead of the named
// system font, and of a missing file, the label uses an installed font with Chinese characters: a bold one if the name
// contains "Bold", and one without serifs if it contains "Sans".
//
// Without a box, the label is as large as its text. In a box, the text wraps and is aligned; a box with a height of 0
// is as high as the text. Every change updates the label's size immediately.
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

  // Draws an outline around the text, in a colour that setColor doesn't change. A width of 0 removes the outline.
  void setOutline(Color color, float width);
  float outlineWidth() const { return outlineWidth_; }

  // The lines into which the text is broken. An empty text has one empty line.
  const std::vector<std::string>& lines() const { return lines_; }
  float lineHeight() const;

  void draw(Renderer& renderer, const Transform& toWorld) override;

 private:
  // A line, or a part of a very long line. Its pictures are made when the label is drawn, because only then is the
  // resolution known at which they are sharp.
  struct Piece {
    std::string text;
    Point baselineStart;
    Font::Picture fill;
    Font::Picture outline;
  };

  void layOut();
  void updatePictures(float wantedResolution, int frame);
  void drawPictures();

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

  // Resolutions are in pixels per point.
  float resolution_ = 0;            // of the pictures; 0 if they are missing or outdated
  float lastWantedResolution_ = 0;  // in the previous frame
  int textureReloads_ = 0;          // TextureCache::reloads() when the pictures were made

  int lastChangeFrame_ = 0;  // 0 before the label is first drawn
  bool changesOften_ = false;
};

}  // namespace engine
