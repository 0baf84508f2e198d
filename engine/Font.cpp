#include "engine/Font.h"

#include <SDL_ttf.h>
#include <fcntl.h>
#include <fontconfig/fontconfig.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <filesystem>

#include "engine/Director.h"
#include "engine/Log.h"
#include "engine/Utf8.h"

namespace engine {
namespace {

constexpr float kRulerPixels = 200;   // an em
constexpr size_t kFewPictures = 256;  // of texts, that are not worth looking through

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

TTF_Font* ttf(const auto& handle) { return static_cast<TTF_Font*>(handle.get()); }

}  // namespace

void Font::Close::operator()(void* font) const { TTF_CloseFont(static_cast<TTF_Font*>(font)); }
void Font::Unmap::operator()(void* file) const { munmap(file, size); }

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
    if (bytes && font->open(font->bytes_.data(), font->bytes_.size(), 0)) return font;
    log("%s: %s", name.c_str(), bytes ? TTF_GetError() : "font cannot be read");
  }
  // Whoever names no typeface, or one of a phone, gets that of the painted game.
  const std::string family = hasAnyOf(name, {"Sans"}) ? "Noto Sans CJK SC,sans" : "Noto Serif CJK SC,serif";
  const std::string pattern = family + ":lang=zh-cn" + (hasAnyOf(name, {"Bold", "bold"}) ? ":bold" : ":regular");
  auto& font = fonts()[pattern];
  if (!font) font = system(pattern);
  return font;
}

std::shared_ptr<Font> Font::system(const std::string& pattern) {
  // Phones have their fonts here, and no configuration that says so.
  [[maybe_unused]] static const FcBool isPhone =
      FcConfigAppFontAddDir(nullptr, reinterpret_cast<const FcChar8*>("/system/fonts"));
  using Pattern = std::unique_ptr<FcPattern, decltype(&FcPatternDestroy)>;
  const Pattern wanted(FcNameParse(reinterpret_cast<const FcChar8*>(pattern.c_str())), FcPatternDestroy);
  FcConfigSubstitute(nullptr, wanted.get(), FcMatchPattern);
  FcDefaultSubstitute(wanted.get());
  FcResult result = FcResultNoMatch;
  const Pattern found(FcFontMatch(nullptr, wanted.get(), &result), FcPatternDestroy);

  auto font = std::make_shared<Font>();
  FcChar8* path = nullptr;
  int face = 0, file = -1;  // the face's number in a file of several
  if (found && FcPatternGetString(found.get(), FC_FILE, 0, &path) == FcResultMatch) {
    FcPatternGetInteger(found.get(), FC_INDEX, 0, &face);
    file = ::open(reinterpret_cast<const char*>(path), O_RDONLY | O_CLOEXEC);
  }
  struct stat status{};
  if (file >= 0 && fstat(file, &status) == 0) {
    const auto size = static_cast<size_t>(status.st_size);
    void* mapped = mmap(nullptr, size, PROT_READ, MAP_PRIVATE, file, 0);
    if (mapped != MAP_FAILED) font->mapped_ = {mapped, Unmap{size}};
  }
  if (file >= 0) close(file);
  if (!font->mapped_ || !font->open(font->mapped_.get(), font->mapped_.get_deleter().size, face)) {
    log("No font for \"%s\": texts stay invisible", pattern.c_str());
  }
  return font;
}

bool Font::open(const void* file, size_t size, int face) {
  SDL_RWops* reader = SDL_RWFromConstMem(file, static_cast<int>(size));
  if (reader) handle_.reset(TTF_OpenFontIndexRW(reader, 1, 1, face));
  return handle_ != nullptr;
}

void Font::take(const Form& form) {
  if (form == form_) return;
  // A size of one point, and the dots an inch that make it so many pixels: these need not be whole.
  if (form.dotsAnInch != form_.dotsAnInch) TTF_SetFontSizeDPI(ttf(handle_), 1, form.dotsAnInch, form.dotsAnInch);
  if (form.hinting != form_.hinting) TTF_SetFontHinting(ttf(handle_), form.hinting);
  if (form.outline != form_.outline) TTF_SetFontOutline(ttf(handle_), form.outline);
  form_ = form;
}

float Font::width(std::string_view text) {
  float width = 0;
  for (size_t at = 0; at < text.size();) {
    width += this->width(utf8::next(text, at));
  }
  return width;
}

float Font::width(char32_t character) {
  const auto [entry, isNew] = widths_.try_emplace(character);
  if (isNew && handle_) {
    int advance = 0;
    take({dotsAnInch(kRulerPixels), 0, TTF_HINTING_NORMAL});
    TTF_GlyphMetrics32(ttf(handle_), character, nullptr, nullptr, nullptr, nullptr, &advance);
    entry->second = static_cast<float>(advance) / kRulerPixels;
  }
  return entry->second;
}

std::string Font::drawable(std::string_view text) {
  std::string result;
  for (size_t at = 0; at < text.size();) {
    const size_t begin = at;
    const char32_t character = utf8::next(text, at);
    if (!handle_ || TTF_GlyphIsProvided32(ttf(handle_), character)) result += text.substr(begin, at - begin);
  }
  return result;
}

Font::Picture Font::draw(const std::string& text, float pixels, int outline, bool changesOften) {
  if (!handle_ || text.empty()) return {};
  if (reloads_ != director().textures().reloads()) pictures_.clear();  // the device has lost them
  reloads_ = director().textures().reloads();
  const std::tuple key(text, dotsAnInch(pixels), outline);
  if (const auto found = pictures_.find(key); found != pictures_.end()) return found->second;

  // Letters keep their true distances, and strokes lie on whole rows of pixels.
  take({dotsAnInch(pixels), outline, TTF_HINTING_LIGHT_SUBPIXEL});
  SDL_Surface* surface = TTF_RenderUTF8_Blended(ttf(handle_), text.c_str(), {255, 255, 255, 255});
  if (!surface) return {};
  // The ascent is said to hold the outline twice, above and below.
  const Point start{static_cast<float>(outline), static_cast<float>(TTF_FontAscent(ttf(handle_)) - outline)};
  Picture picture{Texture::create(surface, "", changesOften), start};
  if (!changesOften && picture.texture) {
    if (pictures_.size() >= std::max(mostPictures_, kFewPictures)) drop();
    pictures_[key] = picture;
  }
  return picture;
}

void Font::dropUnused() {
  for (const auto& [name, font] : fonts()) {
    font->drop();
  }
}

void Font::drop() {
  std::erase_if(pictures_, [](const auto& entry) { return entry.second.texture->references() == 1; });
  mostPictures_ = pictures_.size() * 2;
}

}  // namespace engine
