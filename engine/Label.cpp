#include "engine/Label.h"

#include <algorithm>
#include <cmath>

#include "engine/Director.h"
#include "engine/Utf8.h"

namespace engine {
namespace {

constexpr float kMinFontSize = 1;    // prevents divisions by 0
constexpr float kLineHeight = 1.2f;  // ems
// Height of the baseline above the bottom of its line, in ems. With this value, Chinese characters, capitals and digits
// lie in the middle of the line.
constexpr float kBaseline = 0.22f;

// Whether a line may end between two characters.
bool mayBreak(char32_t before, char32_t after) {
  constexpr std::u32string_view kNeverFirst = U"。，、；：？！）》」』】”’…,.;:?!)";
  constexpr std::u32string_view kNeverLast = U"（《「『【“‘(";
  const auto isIn = [](std::u32string_view marks, char32_t mark) { return marks.find(mark) != marks.npos; };
  if (after == ' ' || isIn(kNeverFirst, after) || isIn(kNeverLast, before)) return false;

  constexpr char32_t kFirstChinese = 0x2E80;  // smaller codes belong to other scripts
  return before == ' ' || before >= kFirstChinese || after >= kFirstChinese;
}

// Breaks a paragraph into lines of at most `maxWidth` ems, and appends them to `lines`. A `maxWidth` of 0 means a
// single line.
void wrapParagraph(std::string_view paragraph, Font& font, float maxWidth, std::vector<std::string>& lines) {
  size_t lineStart = 0;
  float lineWidth = 0;
  // Last place where the current line may end. Equals `lineStart` if there is none yet.
  size_t lastBreak = 0;
  float widthToLastBreak = 0;

  char32_t previous = 0;
  size_t next = 0;
  for (size_t at = 0; at < paragraph.size(); at = next) {
    const char32_t character = utf8::readCharacter(paragraph, next);  // moves `next` to the next character
    if (at > lineStart && mayBreak(previous, character)) {
      lastBreak = at;
      widthToLastBreak = lineWidth;
    }
    previous = character;

    const float characterWidth = font.widthInEms(character);
    lineWidth += characterWidth;
    const bool mayExceedWidth = maxWidth <= 0 || character == ' ';  // spaces at the end of a line are invisible
    if (mayExceedWidth) continue;

    // Moves the last word to a new line. A word that is too long for a whole line is divided, sometimes only in a
    // second pass.
    while (lineWidth > maxWidth && at > lineStart) {
      const bool isSingleWord = lastBreak == lineStart;
      if (isSingleWord) {
        // Divides the word before this character.
        lastBreak = at;
        widthToLastBreak = lineWidth - characterWidth;
      }
      lines.emplace_back(paragraph.substr(lineStart, lastBreak - lineStart));
      lineStart = lastBreak;
      lineWidth -= widthToLastBreak;
      widthToLastBreak = 0;
    }
  }
  lines.emplace_back(paragraph.substr(lineStart));
}

// Breaks a text into lines of at most `maxWidth` ems. With a `maxWidth` of 0, lines end only at the text's own line
// breaks.
std::vector<std::string> breakLines(std::string_view text, Font& font, float maxWidth) {
  std::vector<std::string> lines;
  size_t start = 0;
  size_t end = text.find('\n');
  while (end != text.npos) {
    std::string_view paragraph = text.substr(start, end - start);
    // Lines can end with "\r\n". The fonts lack '\r', which would take up the width of a character.
    if (paragraph.ends_with('\r')) paragraph.remove_suffix(1);
    wrapParagraph(paragraph, font, maxWidth, lines);
    start = end + 1;
    end = text.find('\n', start);
  }
  wrapParagraph(text.substr(start), font, maxWidth, lines);
  return lines;
}

std::string_view withoutTrailingSpaces(std::string_view text) {
  const size_t last = text.find_last_not_of(' ');
  return last == text.npos ? "" : text.substr(0, last + 1);
}

// Returns the fraction of the free space that lies to the left of an aligned text, or above it.
float shareOfSpaceBefore(HAlign alignment) {
  if (alignment == HAlign::Left) return 0;
  return alignment == HAlign::Centre ? 0.5f : 1;
}
float shareOfSpaceBefore(VAlign alignment) {
  if (alignment == VAlign::Top) return 0;
  return alignment == VAlign::Centre ? 0.5f : 1;
}

}  // namespace

Ref<Label> Label::create(const std::string& text, const std::string& font, float size) {
  auto label = make<Label>();
  label->text_ = text;
  label->font_ = font;
  label->fontSize_ = std::max(kMinFontSize, size);
  label->layOut();
  return label;
}

Label::Label() {
  setAnchor(0.5f, 0.5f);
  layOut();
}

void Label::setText(const std::string& text) {
  if (text == text_) return;
  text_ = text;
  layOut();
}

void Label::setFontName(const std::string& font) {
  if (font == font_) return;
  font_ = font;
  layOut();
}

void Label::setFontSize(float size) {
  const float validSize = std::max(kMinFontSize, size);
  if (validSize == fontSize_) return;
  fontSize_ = validSize;
  layOut();
}

void Label::setBox(Size box, HAlign horizontal, VAlign vertical) {
  box_ = box;
  horizontal_ = horizontal;
  vertical_ = vertical;
  layOut();
}

void Label::setOutline(Color color, float width) {
  outlineColor_ = color;
  if (width != outlineWidth_) hasChanged_ = true;
  outlineWidth_ = width;
}

float Label::lineHeight() const { return fontSize_ * kLineHeight; }

// --- Layout ---

// Breaks the text into lines and pieces, and sets the label's size.
void Label::layOut() {
  Font& font = Font::get(font_);
  lines_ = breakLines(text_, font, box_.width / fontSize_);

  std::vector<float> lineWidths;
  for (const std::string& line : lines_) {
    // Spaces at the end of a wrapped line don't count: they would push a centred line aside.
    const std::string_view measured = box_.width > 0 ? withoutTrailingSpaces(line) : line;
    lineWidths.push_back(font.widthInEms(measured) * fontSize_);
  }

  const float textWidth = std::ranges::max(lineWidths);
  const float textHeight = static_cast<float>(lines_.size()) * lineHeight();
  setSize(box_.width > 0 ? box_.width : textWidth, box_.height > 0 ? box_.height : textHeight);

  createPieces(lineWidths);
  hasChanged_ = true;
}

// Divides the lines into pieces and places them in the label.
void Label::createPieces(const std::vector<float>& lineWidths) {
  constexpr float kWidestPiece = 1000;  // points; graphics devices refuse very wide pictures
  Font& font = Font::get(font_);
  const float textHeight = static_cast<float>(lines_.size()) * lineHeight();
  const float top = size().height - (size().height - textHeight) * shareOfSpaceBefore(vertical_);

  pieces_.clear();
  for (size_t i = 0; i < lines_.size(); ++i) {
    const float left = (size().width - lineWidths[i]) * shareOfSpaceBefore(horizontal_);
    const float bottom = top - static_cast<float>(i + 1) * lineHeight();
    Point start{left, bottom + kBaseline * fontSize_};
    for (std::string& part : breakLines(lines_[i], font, kWidestPiece / fontSize_)) {
      const float width = font.widthInEms(part) * fontSize_;
      pieces_.push_back({.text = std::move(part), .baselineStart = start, .letters = {}, .outline = {}});
      start.x += width;
    }
  }
}

// --- Drawing ---

// Makes new pictures of the pieces, unless the present ones are still good. `sharpResolution` is the resolution at
// which the text is sharp on the screen.
void Label::updatePictures(float sharpResolution, int frame) {
  if (hasChanged_) {
    constexpr int kFramesBetweenRareChanges = 120;
    changesOften_ = lastChangeFrame_ != 0 && frame - lastChangeFrame_ < kFramesBetweenRareChanges;
    lastChangeFrame_ = frame;
  }

  // If the textures were reloaded, the graphics device has lost the old pictures.
  const int reloads = director().textures().reloadCount();
  const bool areMissing = reloads != textureReloads_;

  // While the label grows or shrinks, slightly blurred pictures are good enough.
  const bool isScaling = sharpResolution != lastSharpResolution_;
  const bool areBlurred = sharpResolution != resolution_ && !isScaling;
  lastSharpResolution_ = sharpResolution;

  if (!hasChanged_ && !areMissing && !areBlurred) return;
  hasChanged_ = false;
  resolution_ = sharpResolution;
  textureReloads_ = reloads;
  createPictures();
}

void Label::createPictures() {
  constexpr int kWithoutOutline = 0;
  Font& font = Font::get(font_);
  const float pixelsPerEm = fontSize_ * resolution_;
  // Even a thin outline has a width of one pixel, because a width of 0 would mean the letters themselves.
  const int outlineWidth = std::max(1, static_cast<int>(std::lround(outlineWidth_ * resolution_)));
  for (Piece& piece : pieces_) {
    piece.letters = font.pictureOf(piece.text, pixelsPerEm, kWithoutOutline, changesOften_);
    piece.outline = {};
    if (outlineWidth_ > 0) piece.outline = font.pictureOf(piece.text, pixelsPerEm, outlineWidth, changesOften_);
  }
}

void Label::draw(Renderer& renderer, const Transform& toWorld) {
  // Sizes for which pictures are made. Smaller and larger texts show a scaled picture.
  constexpr float kFewestPixelsPerEm = 2;
  constexpr float kMostPixelsPerEm = 400;
  const float scale = std::hypot(toWorld.a, toWorld.b);
  const float screenResolution = scale * director().view().pixelsPerPoint();
  const float sharpResolution =
      std::clamp(screenResolution, kFewestPixelsPerEm / fontSize_, kMostPixelsPerEm / fontSize_);
  updatePictures(sharpResolution, renderer.frameNumber());

  const bool isSharp = resolution_ == sharpResolution;
  const float pointsPerPixel = 1 / resolution_;
  const auto drawPicture = [&](const Font::TextPicture& picture, Point baselineStart, Color color) {
    if (!picture.texture) return;

    // The picture's baseline must lie on that of the piece. Heights in the picture are measured from its top.
    const Size size = picture.texture->size() * pointsPerPixel;
    const Point startInPicture = picture.baselineStart * pointsPerPixel;
    const Point corner{baselineStart.x - startInPicture.x, baselineStart.y + startInPicture.y - size.height};

    const Rect wholePicture{{}, {1, 1}};
    const Transform transform = isSharp ? renderer.onWholePixels(toWorld, baselineStart) : toWorld;
    renderer.draw(picture.texture.get(), transform, {{corner, size}, wholePicture, color, opacity()});
  };

  // All outlines lie below all letters.
  for (const Piece& piece : pieces_) {
    drawPicture(piece.outline, piece.baselineStart, outlineColor_);
  }
  for (const Piece& piece : pieces_) {
    drawPicture(piece.letters, piece.baselineStart, color());
  }
}

}  // namespace engine
