#pragma once

#include <compare>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>

#include "engine/Files.h"
#include "engine/Texture.h"

namespace engine {

// A typeface, which measures texts and draws them at any size. Labels use this class; screens only give them the names
// of fonts.
class Font {
 public:
  // Returns the font for a name as Label describes it. If a font file is missing or broken, this logs one line and
  // returns a system font.
  static Font& get(const std::string& name);
  static void closeAll();
  // Releases the pictures of texts that no label shows any more, in all fonts.
  static void dropUnused();

  // Widths in ems, that is, for a font size of 1. They ignore kerning.
  float widthInEms(std::string_view text);
  float widthInEms(char32_t character);

  // Returns the text without the characters that the font lacks, such as emoji, because they would look like crossed
  // boxes.
  std::string withoutMissingCharacters(std::string_view text);

  // A text, drawn in white so that it can be tinted.
  struct Picture {
    Ref<Texture> texture;  // null if nothing is visible
    Point baselineStart;   // in pixels from the top-left corner
  };
  // Draws a text, or returns the picture that another label already shows. With an outline width (in pixels), draws
  // only the outline, which reaches beyond the text by this width on each side. The picture of a text that changes
  // often isn't shared, and lies on an atlas of its own.
  Picture drawText(const std::string& text, float pixelsPerEm, int outlineWidth, bool changesOften);

 private:
  struct CloseFont {
    void operator()(void* font) const;
  };
  struct UnmapFile {
    size_t size;
    void operator()(void* file) const;
  };
  using MappedFile = std::unique_ptr<void, UnmapFile>;

  // The settings with which handle_ measures and draws. To change them is cheap, a second handle isn't.
  struct RenderSettings {
    unsigned dotsPerInch;
    int outlineWidth;
    int hinting;
    bool operator==(const RenderSettings&) const = default;
  };
  struct PictureKey {
    std::string text;
    unsigned dotsPerInch;
    int outlineWidth;
    auto operator<=>(const PictureKey&) const = default;
  };

  static std::shared_ptr<Font> load(const std::string& name);
  static std::shared_ptr<Font> loadFile(const std::string& name);
  static std::shared_ptr<Font> loadSystemFont(const std::string& pattern);
  static MappedFile mapFile(const std::string& path);
  bool open(const void* file, size_t size, int face);

  void apply(const RenderSettings& settings);
  void dropUnusedPictures();

  // The contents of the font's file, which handle_ reads as long as it is open. System fonts are mapped into memory,
  // the game's own are copied.
  MappedFile mappedFile_;
  Bytes fileCopy_;

  // A TTF_Font. This header can't declare the type, because releases of SDL_ttf declare it in different ways.
  std::unique_ptr<void, CloseFont> handle_;
  RenderSettings settings_{};

  std::unordered_map<char32_t, float> characterWidths_;  // in ems

  std::map<PictureKey, Picture> pictures_;
  size_t mostPictures_ = 0;  // limit at which unused ones are dropped
  int textureReloads_ = 0;   // TextureCache::reloads() when the pictures were drawn
};

}  // namespace engine
