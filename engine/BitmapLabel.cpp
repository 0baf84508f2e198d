/*
 * Turns a text into a row of small pictures, one for each character that the font has. Both public
 * factories end in the private create, which stores the font and then calls setText. setText looks
 * up the glyphs and sets the node's size, and draw only walks through the stored glyphs. Labels
 * share a sheet's font, while each strip label builds its own.
 */
#include "engine/BitmapLabel.h"

#include <algorithm>

#include "engine/Director.h"
#include "engine/Log.h"
#include "engine/Utf8.h"

namespace engine {

Ref<BitmapLabel> BitmapLabel::create(const std::string& text, const std::string& sheet) {
  // Each sheet is loaded only once for all labels that use it, and released together with the last of them.
  static std::map<std::string, std::weak_ptr<const Sheet>> sharedFonts;
  std::weak_ptr<const Sheet>& sharedFont = sharedFonts[sheet];
  std::shared_ptr<const Sheet> font = sharedFont.lock();
  if (!font) {
    std::optional<Sheet> loaded = loadSheet(sheet);
    // Nothing is stored after a failure, so the next call for this sheet tries to load it again.
    if (!loaded) return nullptr;
    font = std::make_shared<const Sheet>(std::move(*loaded));
    sharedFont = font;
  }
  return create(text, std::move(font));
}

Ref<BitmapLabel> BitmapLabel::createWithStrip(const std::string& text, const std::string& picture, Size cellSize,
                                              char firstCharacter) {
  const Ref<Texture> texture = director().textures().load(picture);
  if (!texture) return nullptr;
  // The loop below advances by this width, and with 0 it would never end.
  if (cellSize.width < 1) {
    log("%s: a strip of characters needs the size of its cells", picture.c_str());
    return nullptr;
  }

  auto font = std::make_shared<Sheet>();
  char character = firstCharacter;
  // Only whole cells count: a texture 100 wide with cells 30 wide gives frames at 0, 30 and 60,
  // and the last 10 are ignored.
  for (float left = 0; left + cellSize.width <= texture->size().width; left += cellSize.width) {
    (*font)[std::string(1, character)] = make<SpriteFrame>(texture, Rect{{left, 0}, cellSize});
    ++character;
  }
  return create(text, std::move(font));
}

Ref<BitmapLabel> BitmapLabel::create(const std::string& text, std::shared_ptr<const Sheet> font) {
  auto label = make<BitmapLabel>();
  // Must come before setText, which looks up its glyphs in font_.
  label->font_ = std::move(font);
  label->setText(text);
  return label;
}

void BitmapLabel::setText(const std::string& text) {
  text_ = text;
  glyphs_.clear();

  Size size;
  size_t next = 0;
  for (size_t at = 0; at < text.size(); at = next) {
    utf8::readCharacter(text, next);  // moves `next` to the next character
    const std::string character = text.substr(at, next - at);
    const auto found = font_->find(character);
    // The character adds no width here, but text() still returns it.
    if (found == font_->end()) continue;

    const Ref<SpriteFrame>& glyph = found->second;
    glyphs_.push_back(glyph);
    size.width += glyph->box.size.width;
    size.height = std::max(size.height, glyph->box.size.height);
  }
  setSize(size);
}

void BitmapLabel::draw(Renderer& renderer, const Transform& toWorld) {
  Point corner;  // bottom left of the next picture
  for (const Ref<SpriteFrame>& glyph : glyphs_) {
    const Rect box{corner, glyph->box.size};
    renderer.draw(glyph->texture.get(), toWorld, {box, glyph->uv(), color(), opacity()});
    corner.x += box.size.width;
  }
}

}  // namespace engine
