#include "engine/Label.h"

#include <algorithm>
#include <cmath>

#include "engine/Director.h"
#include "engine/Utf8.h"

namespace engine {
namespace {

constexpr float kLineHeight = 1.2f;  // ems
// Height of the baseline above the bottom of its line, in ems. It puts Chinese characters, capitals and digits into the
// middle of the line.
constexpr float kBaseline = 0.22f;

// Whether a line may end between two characters.
bool mayBreak(char32_t before, char32_t after) {
  constexpr std::u32string_view kNeverFirst = U"。，、；：？！）》」』】”’…,.;:?!)";
  constexpr std::u32string_view kNeverLast = U"（《「『【“‘(";
  const auto isIn = [](std::u32string_view marks, char32_t mark) { return marks.find(mark) != marks.npos; };
  if (after == ' ' || isIn(kNeverFirst, after) || isIn(kNeverLast, before)) return false;

  const auto isChinese = [](char32_t character) { return character >= 0x2E80; };
  return before == ' ' || isChinese(before) || isChinese(after);
}

// Breaks a text into lines of at most `maxWidth` ems. With a `maxWidth` of 0, lines end only at the line breaks that
// the text contains.
std::vector<std::string> breakLines(const std::string& text, Font& font, float maxWidth) {
  std::vector<std::string> lines;
  size_t lineStart = 0;
  float lineWidth = 0;
  // The last place where the current line may end, or the line's start if there is none so far.
  size_t lastBreak = 0;
  float widthToLastBreak = 0;

  const auto endLine = [&](size_t end) {
    lines.push_back(text.substr(lineStart, end - lineStart));
    lineStart = end;
    lineWidth -= widthToLastBreak;
    lastBreak = end;
    widthToLastBreak = 0;
  };

  char32_t previous = 0;
  size_t next = 0;
  for (size_t at = 0; at < text.size(); at = next) {
    const char32_t character = utf8::next(text, next);
    const char32_t before = std::exchange(previous, character);

    if (character == '\n') {
      endLine(before == '\r' ? at - 1 : at);
      lineStart = next;
      lineWidth = 0;
      lastBreak = next;
      continue;
    }

    if (at > lineStart && mayBreak(before, character)) {
      lastBreak = at;
      widthToLastBreak = lineWidth;
    }

    const float characterWidth = font.widthInEms(character);
    lineWidth += characterWidth;
    const bool isLimited = maxWidth > 0 && character != ' ';  // spaces may lie beyond the end of a line
    while (isLimited && lineWidth > maxWidth && at > lineStart) {
      const bool isWordTooLong = lastBreak == lineStart;
      if (isWordTooLong) {  // divide it here
        lastBreak = at;
        widthToLastBreak = lineWidth - characterWidth;
      }
      endLine(lastBreak);
    }
  }
  endLine(text.size());
  return lines;
}

std::string_view withoutTrailingSpaces(std::string_view text) {
  const size_t last = text.find_last_not_of(' ');
  return last == text.npos ? "" : text.substr(0, last + 1);
}

// Returns which part of the free space lies to the left of an aligned text, or above it: 0, a half or 1.
float shareOfSpaceBefore(auto alignment) { return static_cast<float>(alignment) / 2; }

}  // namespace

Ref<Label> Label::create(const std::string& text, const std::string& font, float size) {
  auto label = make<Label>();
  label->text_ = text;
  label->font_ = font;
  label->fontSize_ = size;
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
  if (size == fontSize_) return;
  fontSize_ = size;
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
  if (width != outlineWidth_) resolution_ = 0;
  outlineWidth_ = width;
}

float Label::lineHeight() const { return fontSize_ * kLineHeight; }

// Breaks the text into lines and pieces, places them, and sets the label's size.
void Label::layOut() {
  Font& font = Font::get(font_);
  fontSize_ = std::max(1.0f, fontSize_);
  lines_ = breakLines(text_, font, box_.width / fontSize_);

  std::vector<float> lineWidths;
  for (const std::string& line : lines_) {
    // Spaces at the end of a wrapped line don't count: they would push a centred line aside.
    const std::string_view measured = box_.width > 0 ? withoutTrailingSpaces(line) : line;
    lineWidths.push_back(font.widthInEms(measured) * fontSize_);
  }

  const Size textSize{std::ranges::max(lineWidths), static_cast<float>(lines_.size()) * lineHeight()};
  setSize(box_.width > 0 ? box_.width : textSize.width, box_.height > 0 ? box_.height : textSize.height);

  constexpr float kWidestPiece = 1000;  // points; graphics devices refuse very wide pictures
  const float top = size().height - (size().height - textSize.height) * shareOfSpaceBefore(vertical_);
  pieces_.clear();
  for (size_t i = 0; i < lines_.size(); ++i) {
    const float left = (size().width - lineWidths[i]) * shareOfSpaceBefore(horizontal_);
    const float bottom = top - static_cast<float>(i + 1) * lineHeight();
    Point start{left, bottom + kBaseline * fontSize_};
    for (std::string& part : breakLines(lines_[i], font, kWidestPiece / fontSize_)) {
      const float width = font.widthInEms(part) * fontSize_;
      pieces_.push_back({std::move(part), start, {}, {}});
      start.x += width;
    }
  }
  resolution_ = 0;
}

// Draws the pictures anew if they are missing or outdated, or have the wrong resolution. While the label grows or
// shrinks, it keeps its pictures and draws sharp ones when it has stopped.
void Label::updatePictures(float wantedResolution, int frame) {
  const bool hasChanged = resolution_ == 0;
  if (hasChanged) {
    constexpr int kFramesBetweenRareChanges = 120;
    changesOften_ = lastChangeFrame_ != 0 && frame - lastChangeFrame_ < kFramesBetweenRareChanges;
    lastChangeFrame_ = frame;
  }

  const int reloads = director().textures().reloads();
  const bool areLost = reloads != textureReloads_;
  const bool hasStoppedScaling = wantedResolution == lastWantedResolution_;
  const bool areBlurred = resolution_ != wantedResolution && hasStoppedScaling;
  lastWantedResolution_ = wantedResolution;
  if (!hasChanged && !areLost && !areBlurred) return;

  resolution_ = wantedResolution;
  textureReloads_ = reloads;
  drawPictures();
}

void Label::drawPictures() {
  Font& font = Font::get(font_);
  const float pixelsPerEm = fontSize_ * resolution_;
  const int outlineWidth = std::max(1, static_cast<int>(std::lround(outlineWidth_ * resolution_)));
  for (Piece& piece : pieces_) {
    piece.fill = font.drawText(piece.text, pixelsPerEm, 0, changesOften_);
    piece.outline = {};
    if (outlineWidth_ > 0) piece.outline = font.drawText(piece.text, pixelsPerEm, outlineWidth, changesOften_);
  }
}

void Label::draw(Renderer& renderer, const Transform& toWorld) {
  constexpr float kFewestPixelsPerEm = 2;
  constexpr float kMostPixelsPerEm = 400;
  const float screenResolution = std::hypot(toWorld.a, toWorld.b) * director().view().pixelsPerPoint();
  const float wantedResolution =
      std::clamp(screenResolution, kFewestPixelsPerEm / fontSize_, kMostPixelsPerEm / fontSize_);
  updatePictures(wantedResolution, renderer.frame());

  const auto drawPicture = [&](const Piece& piece, const Font::Picture& picture, Color color) {
    if (!picture.texture) return;
    const float pointsPerPixel = 1 / resolution_;
    const Size size = picture.texture->size() * pointsPerPixel;
    const Point baselineStart = picture.baselineStart * pointsPerPixel;
    const Point corner{piece.baselineStart.x - baselineStart.x, piece.baselineStart.y + baselineStart.y - size.height};
    const Rect wholePicture{{}, {1, 1}};

    const bool isSharp = resolution_ == wantedResolution;
    const Transform transform = isSharp ? renderer.onWholePixels(toWorld, piece.baselineStart) : toWorld;
    renderer.draw(picture.texture.get(), transform, {{corner, size}, wholePicture, color, opacity()});
  };

  // All outlines lie below all letters.
  for (const Piece& piece : pieces_) {
    drawPicture(piece, piece.outline, outlineColor_);
  }
  for (const Piece& piece : pieces_) {
    drawPicture(piece, piece.fill, color());
  }
}

}  // namespace engine
