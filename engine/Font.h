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

// A typeface, which measures texts and draws them at any size. Only the labels and text inputs of the engine use this
// class. Screens just pass the names of fonts to them.
class Font {
 public:
  // Returns the font that labels use for this name. The comment on Label describes the names. If the name is that of a
  // missing or damaged file, logs one line and returns an installed font.
  static Font& get(const std::string& name);
  static void closeAll();
  // Releases the pictures of texts that no label shows any more, in all fonts.
  static void dropUnusedPicturesOfAllFonts();

  // Return widths in ems, that is, for a font size of 1. Kerning is ignored.
  float widthInEms(std::string_view text);
  float widthInEms(char32_t character);

  // Returns the text without the characters that the font lacks, such as emoji. They would look like crossed boxes.
  std::string withoutMissingCharacters(std::string_view text);

  // A text as a white picture. The renderer multiplies white by the label's colour.
  struct TextPicture {
    Ref<Texture> texture;  // null if the text is invisible
    Point baselineStart;   // in pixels from the top-left corner
  };
  // Returns the picture of a text. If the outline width (in pixels) isn't 0, the picture contains only the outline,
  // which reaches beyond the letters by this width on each side.
  //
  // Labels with the same text share a picture, which is kept as long as a label shows it. But a text that changes often
  // gets a new picture every time. This picture has an atlas of its own, because it is soon replaced.
  TextPicture pictureOf(const std::string& text, float pixelsPerEm, int outlineWidth, bool changesOften);

 private:
  struct CloseFont {
    void operator()(void* font) const;
  };
  struct UnmapFile {
    size_t size;
    void operator()(void* file) const;
  };
  using MappedFile = std::unique_ptr<void, UnmapFile>;

  // Settings of handle_. They change from text to text, because a handle for each combination would be expensive.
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

  void applySettings(const RenderSettings& settings);
  void dropUnusedPictures();

  // Contents of the font's file, which handle_ reads as long as it is open. Files of the system are mapped into memory,
  // those of the game are copied.
  MappedFile mappedFile_;
  Bytes fileCopy_;

  // A TTF_Font. This header can't declare the type, because releases of SDL_ttf declare it in different ways.
  std::unique_ptr<void, CloseFont> handle_;
  RenderSettings settings_{};

  std::unordered_map<char32_t, float> characterWidths_;  // in ems

  static constexpr size_t kMinCleanUpThreshold = 256;
  std::map<PictureKey, TextPicture> pictures_;
  size_t cleanUpThreshold_ = kMinCleanUpThreshold;  // number of pictures at which unused ones are dropped
  int textureReloads_ = 0;                          // TextureCache::reloadCount() when the pictures were made
};

}  // namespace engine
