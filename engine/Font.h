#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>

#include "engine/Files.h"
#include "engine/Texture.h"

typedef struct _TTF_Font TTF_Font;  // NOLINT(bugprone-reserved-identifier)

namespace engine {

// A typeface, which measures text and draws it at any size. Labels use it; screens only name fonts.
class Font {
 public:
  // By the names that Label takes. A file that is missing or broken gives one log line and a system font.
  static Font& get(const std::string& name);
  static void closeAll();

  // Widths in ems, that is for a font size of 1. What pairs of Latin letters move together does not count.
  float width(std::string_view text);
  float width(char32_t character);

  // Text in white, at so many pixels an em.
  struct Picture {
    Ref<Texture> texture;  // none where there is nothing to see
    Point start;           // of the text's baseline, in pixels from the top-left corner
  };
  // With an outline it shows only the contour, which then reaches that many pixels beyond the text on every side.
  Picture draw(const std::string& text, float pixels, int outline = 0);

 private:
  struct Close {
    void operator()(TTF_Font* font) const;
  };
  using Handle = std::unique_ptr<TTF_Font, Close>;

  static std::shared_ptr<Font> find(const std::string& name);
  static std::shared_ptr<Font> system(const std::string& name);
  Handle open(float pixels) const;
  TTF_Font* sized(float pixels, int outline);

  std::string path_;  // of a system font
  Bytes bytes_;       // or the whole file of the game, which is read as long as the font is open
  int face_ = 0;      // its number in a file of several
  Handle ruler_;      // a large size, for measuring
  std::map<std::pair<unsigned, int>, Handle> sized_;  // by resolution and outline
  std::unordered_map<char32_t, float> widths_;
};

}  // namespace engine
