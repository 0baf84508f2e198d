#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <tuple>
#include <unordered_map>

#include "engine/Files.h"
#include "engine/Texture.h"

namespace engine {

// A typeface, which measures text and draws it at any size. Labels use it; screens only name fonts.
class Font {
 public:
  // By the names that Label takes. A file that is missing or broken gives one log line and a system font.
  static Font& get(const std::string& name);
  static void closeAll();
  static void dropUnused();  // the pictures of texts that nobody shows

  // Widths in ems, that is for a font size of 1. What pairs of Latin letters move together does not count.
  float width(std::string_view text);
  float width(char32_t character);
  // The text without the characters that it lacks, such as emoji: they would show as crossed boxes.
  std::string drawable(std::string_view text);

  // Text in white, at so many pixels an em. Pictures are shared, and kept for as long as somebody shows them.
  struct Picture {
    Ref<Texture> texture;  // none where there is nothing to see
    Point start;           // of the text's baseline, in pixels from the top-left corner
  };
  // With an outline it shows only the contour, which then reaches that many pixels beyond the text on every side.
  // A text that changes often is drawn apart from the others.
  Picture draw(const std::string& text, float pixels, int outline = 0, bool changesOften = false);

 private:
  struct Close {
    void operator()(void* font) const;
  };
  struct Unmap {
    size_t size;
    void operator()(void* file) const;
  };
  // What the one open handle is set to. Changing it is cheap, another handle is not.
  struct Form {
    unsigned dotsAnInch;
    int outline, hinting;
    bool operator==(const Form&) const = default;
  };

  static std::shared_ptr<Font> find(const std::string& name);
  static std::shared_ptr<Font> system(const std::string& name);
  bool open(const void* file, size_t size, int face);
  void take(const Form& form);
  void drop();

  std::unique_ptr<void, Unmap> mapped_;  // the file of a system font
  Bytes bytes_;                          // or of one of the game; read as long as the font is open
  std::unique_ptr<void, Close> handle_;  // a TTF_Font, which each release of SDL_ttf declares in its own way
  Form form_{};
  std::unordered_map<char32_t, float> widths_;
  std::map<std::tuple<std::string, unsigned, int>, Picture> pictures_;  // by text, resolution and outline
  size_t mostPictures_ = 0;                                             // before those that nobody shows are dropped
  int reloads_ = 0;                                                     // of the texture cache, when they were made
};

}  // namespace engine
