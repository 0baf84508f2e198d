#include "engine/Label.h"

#include <algorithm>
#include <cmath>

#include "engine/Director.h"
#include "engine/Log.h"
#include "engine/Utf8.h"

namespace engine {
namespace {

// In ems. Chinese characters, capitals and digits stand in the middle of their line.
constexpr float kLineHeight = 1.2f, kBaseline = 0.22f;

// Marks that do not begin a line, and those that do not end one.
constexpr std::u32string_view kClosing = U"。，、；：？！）》」』】”’…,.;:?!)", kOpening = U"（《「『【“‘(";

bool mayBreak(char32_t before, char32_t after) {
  const auto isIn = [](std::u32string_view marks, char32_t mark) { return marks.find(mark) != marks.npos; };
  const auto isChinese = [](char32_t character) { return character >= 0x2E80; };
  if (isIn(kClosing, after) || isIn(kOpening, before) || after == ' ') return false;
  return before == ' ' || isChinese(before) || isChinese(after);
}

// Cuts a text into lines at most so many ems wide, or with 0 only where the text has its own line breaks.
std::vector<std::string> breakLines(const std::string& text, Font& font, float widest) {
  std::vector<std::string> lines;
  size_t start = 0, lastBreak = 0;  // of the current line
  float width = 0, widthToBreak = 0;
  char32_t before = 0;
  const auto endLine = [&](size_t end) {
    lines.push_back(text.substr(start, end - start));
    start = lastBreak = end;
    width -= widthToBreak;
    widthToBreak = 0;
  };
  for (size_t at = 0, next = 0; at < text.size(); at = next) {
    const char32_t character = utf8::next(text, next);
    if (character == '\n') {
      endLine(before == '\r' ? at - 1 : at);
      start = lastBreak = next;
      width = 0;
    } else {
      if (at > start && mayBreak(before, character)) {
        lastBreak = at;
        widthToBreak = width;
      }
      const float own = font.width(character);
      width += own;
      while (widest > 0 && width > widest && at > start && character != ' ') {
        if (lastBreak == start) {  // a word longer than the line
          lastBreak = at;
          widthToBreak = width - own;
        }
        endLine(lastBreak);
      }
    }
    before = character;
  }
  endLine(text.size());
  return lines;
}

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
  if (width != outlineWidth_) drawnAt_ = 0;
  outlineWidth_ = width;
}

float Label::lineHeight() const { return fontSize_ * kLineHeight; }

void Label::layOut() {
  constexpr float kWidestPiece = 1000;  // in points; devices refuse very wide pictures
  Font& font = Font::get(font_);
  fontSize_ = std::max(1.0f, fontSize_);
  lines_ = breakLines(text_, font, box_.width / fontSize_);
  std::vector<float> widths;
  for (const std::string& line : lines_) {
    // In a box, spaces at the end hang over: they must not push a centred line aside.
    const size_t end = box_.width > 0 ? line.find_last_not_of(' ') + 1 : line.size();
    widths.push_back(font.width(std::string_view(line).substr(0, end)) * fontSize_);
  }

  const Size text{std::ranges::max(widths), static_cast<float>(lines_.size()) * lineHeight()};
  setSize(box_.width > 0 ? box_.width : text.width, box_.height > 0 ? box_.height : text.height);

  const auto share = [](auto alignment) { return static_cast<float>(alignment) / 2; };  // of the free space, ahead
  const float top = size().height - (size().height - text.height) * share(vertical_);
  pieces_.clear();
  for (size_t i = 0; i < lines_.size(); ++i) {
    Point start{(size().width - widths[i]) * share(horizontal_),
                top - static_cast<float>(i + 1) * lineHeight() + kBaseline * fontSize_};
    for (std::string& part : breakLines(lines_[i], font, kWidestPiece / fontSize_)) {
      const float width = font.width(part) * fontSize_;
      pieces_.push_back({std::move(part), start, {}, {}});
      start.x += width;
    }
  }
  drawnAt_ = 0;
}

void Label::drawPieces(float pixelsPerPoint) {
  Font& font = Font::get(font_);
  const int outline = std::max(1, static_cast<int>(std::lround(outlineWidth_ * pixelsPerPoint)));
  for (Piece& piece : pieces_) {
    piece.fill = font.draw(piece.text, fontSize_ * pixelsPerPoint, 0, changesOften_);
    piece.outline = {};
    if (outlineWidth_ > 0) piece.outline = font.draw(piece.text, fontSize_ * pixelsPerPoint, outline, changesOften_);
  }
  drawnAt_ = pixelsPerPoint;
  reloads_ = director().textures().reloads();
}

void Label::draw(Renderer& renderer, const Transform& toWorld) {
  constexpr float kSmallest = 2, kLargest = 400;  // pixels of a character that are worth drawing
  constexpr int kOften = 120;                     // frames between two changes
  const float scale = std::hypot(toWorld.a, toWorld.b) * director().view().pixelsPerPoint();
  const float wanted = std::clamp(scale, kSmallest / fontSize_, kLargest / fontSize_);
  // While the text grows or shrinks, its last pictures will do. Once it rests, it is drawn to the pixel.
  const bool areLost = drawnAt_ == 0 || reloads_ != director().textures().reloads();
  if (drawnAt_ == 0) {
    changesOften_ = changedAt_ != 0 && renderer.frame() - changedAt_ < kOften;
    changedAt_ = renderer.frame();
  }
  if (areLost || (drawnAt_ != wanted && wanted == lastWanted_)) drawPieces(wanted);
  lastWanted_ = wanted;

  const auto put = [&](const Piece& piece, const Font::Picture& picture, Color color) {
    if (!picture.texture) return;
    const Size size = picture.texture->size() * (1 / drawnAt_);
    const Point start = picture.start * (1 / drawnAt_);
    const Rect box{{piece.start.x - start.x, piece.start.y + start.y - size.height}, size};
    renderer.draw(picture.texture.get(), drawnAt_ == wanted ? renderer.onWholePixels(toWorld, piece.start) : toWorld,
                  {box, {{}, {1, 1}}, color, opacity()});
  };
  for (const Piece& piece : pieces_) {
    put(piece, piece.outline, outlineColor_);
  }
  for (const Piece& piece : pieces_) {
    put(piece, piece.fill, color());
  }
}

Ref<BitmapLabel> BitmapLabel::create(const std::string& text, const std::string& sheet) {
  // Shared for as long as a label with this font lives.
  static std::map<std::string, std::weak_ptr<const Sheet>> known;
  auto font = known[sheet].lock();
  if (!font) {
    std::optional<Sheet> loaded = loadSheet(sheet);
    if (!loaded) return nullptr;
    font = std::make_shared<const Sheet>(std::move(*loaded));
    known[sheet] = font;
  }
  return create(text, std::move(font));
}

Ref<BitmapLabel> BitmapLabel::createWithStrip(const std::string& text, const std::string& picture, Size cell,
                                              char first) {
  const Ref<Texture> texture = director().textures().load(picture);
  if (!texture) return nullptr;
  if (cell.width < 1) {
    log("%s: a strip of characters needs the size of its cells", picture.c_str());
    return nullptr;
  }
  auto font = std::make_shared<Sheet>();
  char character = first;
  for (float x = 0; x + cell.width <= texture->size().width; x += cell.width) {
    (*font)[std::string(1, character++)] = make<SpriteFrame>(texture, Rect{{x, 0}, cell});
  }
  return create(text, std::move(font));
}

Ref<BitmapLabel> BitmapLabel::create(const std::string& text, std::shared_ptr<const Sheet> font) {
  auto label = make<BitmapLabel>();
  label->font_ = std::move(font);
  label->setText(text);
  return label;
}

void BitmapLabel::setText(const std::string& text) {
  text_ = text;
  glyphs_.clear();
  Size size;
  for (size_t at = 0, next = 0; at < text.size(); at = next) {
    utf8::next(text, next);
    const auto glyph = font_->find(text.substr(at, next - at));
    if (glyph == font_->end()) continue;
    glyphs_.push_back(glyph->second);
    size.width += glyph->second->box.size.width;
    size.height = std::max(size.height, glyph->second->box.size.height);
  }
  setSize(size);
}

void BitmapLabel::draw(Renderer& renderer, const Transform& toWorld) {
  Point at;
  for (const Ref<SpriteFrame>& glyph : glyphs_) {
    renderer.draw(glyph->texture.get(), toWorld, {{at, glyph->box.size}, glyph->fractions(), color(), opacity()});
    at.x += glyph->box.size.width;
  }
}

}  // namespace engine
