#include "engine/Font.h"

#include <SDL_ttf.h>
#include <fontconfig/fontconfig.h>

#include <algorithm>
#include <cmath>
#include <filesystem>

#include "engine/Log.h"
#include "engine/Utf8.h"

namespace engine {
namespace {

constexpr float kRulerPixels = 200;  // an em
constexpr size_t kMostSizes = 32;    // kept open of one typeface

unsigned dotsAnInch(float pixels) { return static_cast<unsigned>(std::lround(pixels * 72)); }

bool hasAnyOf(const std::string& text, std::initializer_list<const char*> words) {
  return std::ranges::any_of(words, [&](const char* word) { return text.find(word) != std::string::npos; });
}

// Every name that was asked for; those that mean the same typeface share it. Never destroyed, since labels may live
// until the end of the program.
std::map<std::string, std::shared_ptr<Font>>& fonts() {
  static auto* const all = new std::map<std::string, std::shared_ptr<Font>>;
  return *all;
}

}  // namespace

void Font::Close::operator()(TTF_Font* font) const { TTF_CloseFont(font); }

Font& Font::get(const std::string& name) {
  auto& font = fonts()[name];
  if (!font) font = find(name);
  return *font;
}

void Font::closeAll() { fonts().clear(); }

std::shared_ptr<Font> Font::find(const std::string& name) {
  if (TTF_WasInit() == 0) TTF_Init();
  if (std::filesystem::path(name).has_extension()) {
    auto font = std::make_shared<Font>();
    std::optional<Bytes> bytes = files::read(name);
    if (bytes) font->bytes_ = std::move(*bytes);
    if (bytes && (font->ruler_ = font->open(kRulerPixels))) return font;
    log("%s: %s", name.c_str(), bytes ? TTF_GetError() : "font cannot be read");
  }
  const bool serif = hasAnyOf(name, {"Serif", "Kai", "Song"}) && !hasAnyOf(name, {"Sans"});
  const std::string family = serif ? "Noto Serif CJK SC,serif" : "Noto Sans CJK SC,sans";
  const std::string pattern = family + ":lang=zh-cn" + (hasAnyOf(name, {"Bold", "bold"}) ? ":bold" : ":regular");
  auto& font = fonts()[pattern];
  if (!font) font = system(pattern);
  return font;
}

std::shared_ptr<Font> Font::system(const std::string& pattern) {
  using Pattern = std::unique_ptr<FcPattern, decltype(&FcPatternDestroy)>;
  const Pattern wanted(FcNameParse(reinterpret_cast<const FcChar8*>(pattern.c_str())), FcPatternDestroy);
  FcConfigSubstitute(nullptr, wanted.get(), FcMatchPattern);
  FcDefaultSubstitute(wanted.get());
  FcResult result = FcResultNoMatch;
  const Pattern found(FcFontMatch(nullptr, wanted.get(), &result), FcPatternDestroy);

  auto font = std::make_shared<Font>();
  FcChar8* path = nullptr;
  if (found && FcPatternGetString(found.get(), FC_FILE, 0, &path) == FcResultMatch) {
    font->path_ = reinterpret_cast<const char*>(path);
    FcPatternGetInteger(found.get(), FC_INDEX, 0, &font->face_);
    font->ruler_ = font->open(kRulerPixels);
  }
  if (!font->ruler_) log("No font for \"%s\": texts stay invisible", pattern.c_str());
  return font;
}

Font::Handle Font::open(float pixels) const {
  SDL_RWops* file = path_.empty() ? SDL_RWFromConstMem(bytes_.data(), static_cast<int>(bytes_.size()))
                                  : SDL_RWFromFile(path_.c_str(), "rb");
  if (!file) return nullptr;
  // A size of one point, and the dots an inch that make it so many pixels: these need not be whole.
  const unsigned dots = dotsAnInch(pixels);
  return Handle(TTF_OpenFontIndexDPIRW(file, 1, 1, face_, dots, dots));
}

TTF_Font* Font::sized(float pixels, int outline) {
  if (!ruler_) return nullptr;
  const std::pair key(dotsAnInch(pixels), outline);
  if (const auto found = sized_.find(key); found != sized_.end()) return found->second.get();
  if (sized_.size() >= kMostSizes) sized_.clear();
  Handle font = open(pixels);
  if (!font) return nullptr;
  // Letters keep their true distances, and strokes lie on whole rows of pixels.
  TTF_SetFontHinting(font.get(), TTF_HINTING_LIGHT_SUBPIXEL);
  TTF_SetFontOutline(font.get(), outline);
  return (sized_[key] = std::move(font)).get();
}

float Font::width(std::string_view text) {
  float width = 0;
  for (size_t at = 0; at < text.size();)
    width += this->width(utf8::next(text, at));
  return width;
}

float Font::width(char32_t character) {
  const auto [entry, isNew] = widths_.try_emplace(character);
  if (isNew && ruler_) {
    int advance = 0;
    TTF_GlyphMetrics32(ruler_.get(), character, nullptr, nullptr, nullptr, nullptr, &advance);
    entry->second = static_cast<float>(advance) / kRulerPixels;
  }
  return entry->second;
}

Font::Picture Font::draw(const std::string& text, float pixels, int outline) {
  TTF_Font* font = sized(pixels, outline);
  SDL_Surface* surface = font ? TTF_RenderUTF8_Blended(font, text.c_str(), {255, 255, 255, 255}) : nullptr;
  if (!surface) return {};
  // The ascent is said to hold the outline twice, above and below.
  return {Texture::create(surface), {static_cast<float>(outline), static_cast<float>(TTF_FontAscent(font) - outline)}};
}

}  // namespace engine
