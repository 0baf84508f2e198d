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

// SDL_ttf only accepts whole font sizes. So every font is opened at a size of one point, and a resolution is chosen
// that gives the wanted number of pixels per em.
constexpr int kFontSize = 1;  // points
unsigned dotsPerInchFor(float pixelsPerEm) {
  constexpr float kPointsPerInch = 72;
  return static_cast<unsigned>(std::lround(pixelsPerEm * kPointsPerInch));
}

bool contains(const std::string& text, const char* word) { return text.find(word) != std::string::npos; }

// Returns all open fonts. The keys are the names that labels have used, and fontconfig's patterns of installed fonts.
// Names with the same pattern share a font. The map is never destroyed, because labels may live until the end of the
// program.
std::map<std::string, std::shared_ptr<Font>>& fonts() {
  static auto* const all = new std::map<std::string, std::shared_ptr<Font>>;
  return *all;
}

TTF_Font* asTtfFont(void* handle) { return static_cast<TTF_Font*>(handle); }

const FcChar8* fontconfigText(const std::string& text) { return reinterpret_cast<const FcChar8*>(text.c_str()); }

struct SystemFont {
  std::string path;  // empty if no font is installed
  int face = 0;      // index of the typeface within the file
};

// Returns the installed font that fits a fontconfig pattern best.
SystemFont findSystemFont(const std::string& pattern) {
  // Phones have their fonts in this folder, but no configuration file that names it. The folder is added only once.
  [[maybe_unused]] static const FcBool hasPhoneFonts = FcConfigAppFontAddDir(nullptr, fontconfigText("/system/fonts"));

  using Pattern = std::unique_ptr<FcPattern, decltype(&FcPatternDestroy)>;
  const Pattern wanted(FcNameParse(fontconfigText(pattern)), FcPatternDestroy);
  FcConfigSubstitute(nullptr, wanted.get(), FcMatchPattern);
  FcDefaultSubstitute(wanted.get());
  FcResult result = FcResultNoMatch;
  const Pattern found(FcFontMatch(nullptr, wanted.get(), &result), FcPatternDestroy);

  FcChar8* path = nullptr;
  if (!found || FcPatternGetString(found.get(), FC_FILE, 0, &path) != FcResultMatch) return {};
  SystemFont font{.path = reinterpret_cast<const char*>(path)};
  FcPatternGetInteger(found.get(), FC_INDEX, 0, &font.face);
  return font;
}

}  // namespace

void Font::CloseFont::operator()(void* font) const { TTF_CloseFont(asTtfFont(font)); }
void Font::UnmapFile::operator()(void* file) const { munmap(file, size); }

// --- Finding and opening fonts ---

Font& Font::get(const std::string& name) {
  auto& font = fonts()[name];
  if (!font) font = load(name);
  return *font;
}

void Font::closeAll() { fonts().clear(); }

std::shared_ptr<Font> Font::load(const std::string& name) {
  if (TTF_WasInit() == 0) TTF_Init();

  const bool isFile = std::filesystem::path(name).has_extension();
  if (isFile) {
    if (auto font = loadFile(name)) return font;
  }

  // Most texts get a font with serifs, because the lettering in the game's pictures has serifs, too. This includes
  // texts in "Helvetica", although the real Helvetica has none.
  const bool hasSerifs = !contains(name, "Sans");
  const bool isBold = contains(name, "Bold") || contains(name, "bold");
  const std::string family = hasSerifs ? "Noto Serif CJK SC,serif" : "Noto Sans CJK SC,sans";
  const std::string weight = isBold ? ":bold" : ":regular";
  const std::string pattern = family + ":lang=zh-cn" + weight;
  auto& font = fonts()[pattern];
  if (!font) font = loadSystemFont(pattern);
  return font;
}

// Returns null, and logs the reason, if the file can't be used.
std::shared_ptr<Font> Font::loadFile(const std::string& name) {
  std::optional<Bytes> bytes = files::read(name);
  if (!bytes) {
    log("%s: font cannot be read", name.c_str());
    return nullptr;
  }

  constexpr int kFirstFace = 0;
  auto font = std::make_shared<Font>();
  font->fileCopy_ = std::move(*bytes);
  if (!font->open(font->fileCopy_.data(), font->fileCopy_.size(), kFirstFace)) {
    log("%s: %s", name.c_str(), TTF_GetError());
    return nullptr;
  }
  return font;
}

// If no installed font can be used, logs that and returns a font that draws nothing.
std::shared_ptr<Font> Font::loadSystemFont(const std::string& pattern) {
  auto font = std::make_shared<Font>();
  const SystemFont found = findSystemFont(pattern);
  if (!found.path.empty()) font->mappedFile_ = mapFile(found.path);

  const MappedFile& file = font->mappedFile_;
  const size_t fileSize = file.get_deleter().size;  // munmap needs the size, too
  const bool isOpen = file && font->open(file.get(), fileSize, found.face);
  if (!isOpen) log("No font for \"%s\": texts stay invisible", pattern.c_str());
  return font;
}

Font::MappedFile Font::mapFile(const std::string& path) {
  const int file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
  if (file < 0) return {};

  MappedFile result;
  struct stat status{};
  if (fstat(file, &status) == 0) {
    const auto size = static_cast<size_t>(status.st_size);
    void* contents = mmap(nullptr, size, PROT_READ, MAP_PRIVATE, file, 0);
    if (contents != MAP_FAILED) result = {contents, UnmapFile{size}};
  }
  close(file);
  return result;
}

// Opens the typeface with the index `face` in the contents of a font file.
bool Font::open(const void* file, size_t size, int face) {
  constexpr int kClosesReader = 1;
  SDL_RWops* reader = SDL_RWFromConstMem(file, static_cast<int>(size));
  if (reader) handle_.reset(TTF_OpenFontIndexRW(reader, kClosesReader, kFontSize, face));
  return handle_ != nullptr;
}

void Font::applySettings(const RenderSettings& settings) {
  if (settings == settings_) return;

  TTF_Font* font = asTtfFont(handle_.get());
  if (settings.dotsPerInch != settings_.dotsPerInch) {
    TTF_SetFontSizeDPI(font, kFontSize, settings.dotsPerInch, settings.dotsPerInch);
  }
  if (settings.hinting != settings_.hinting) TTF_SetFontHinting(font, settings.hinting);
  if (settings.outlineWidth != settings_.outlineWidth) TTF_SetFontOutline(font, settings.outlineWidth);
  settings_ = settings;
}

// --- Measuring ---

float Font::widthInEms(std::string_view text) {
  float width = 0;
  size_t at = 0;
  while (at < text.size()) {
    width += widthInEms(utf8::readCharacter(text, at));
  }
  return width;
}

float Font::widthInEms(char32_t character) {
  constexpr float kPixelsPerEm = 200;  // large, because SDL_ttf rounds widths to whole pixels
  const auto [entry, isNew] = characterWidths_.try_emplace(character);
  if (isNew && handle_) {
    applySettings({.dotsPerInch = dotsPerInchFor(kPixelsPerEm), .outlineWidth = 0, .hinting = TTF_HINTING_NORMAL});
    int advance = 0;
    TTF_GlyphMetrics32(asTtfFont(handle_.get()), character, /*minx=*/nullptr, /*maxx=*/nullptr, /*miny=*/nullptr,
                       /*maxy=*/nullptr, &advance);
    entry->second = static_cast<float>(advance) / kPixelsPerEm;
  }
  return entry->second;
}

std::string Font::withoutMissingCharacters(std::string_view text) {
  if (!handle_) return std::string(text);

  std::string result;
  size_t at = 0;
  while (at < text.size()) {
    const size_t start = at;
    const char32_t character = utf8::readCharacter(text, at);
    if (TTF_GlyphIsProvided32(asTtfFont(handle_.get()), character)) result += text.substr(start, at - start);
  }
  return result;
}

// --- Drawing ---

Font::TextPicture Font::pictureOf(const std::string& text, float pixelsPerEm, int outlineWidth, bool changesOften) {
  if (!handle_ || text.empty()) return {};

  // If the textures were reloaded, the graphics device has lost the old pictures.
  const int reloads = director().textures().reloadCount();
  if (reloads != textureReloads_) pictures_.clear();
  textureReloads_ = reloads;

  const PictureKey key{text, dotsPerInchFor(pixelsPerEm), outlineWidth};
  const auto found = pictures_.find(key);
  if (found != pictures_.end()) return found->second;

  // This hinting keeps the exact distances between letters, and aligns strokes with the rows of pixels.
  applySettings({.dotsPerInch = key.dotsPerInch, .outlineWidth = outlineWidth, .hinting = TTF_HINTING_LIGHT_SUBPIXEL});
  constexpr SDL_Color kWhite{255, 255, 255, 255};
  SDL_Surface* surface = TTF_RenderUTF8_Blended(asTtfFont(handle_.get()), text.c_str(), kWhite);
  if (!surface) return {};

  // The reported ascent includes the outline twice, for the top and the bottom. But only the top lies above the
  // baseline.
  const int ascent = TTF_FontAscent(asTtfFont(handle_.get())) - outlineWidth;
  const Point baselineStart{static_cast<float>(outlineWidth), static_cast<float>(ascent)};
  constexpr const char* kNoFile = "";
  const bool needsOwnAtlas = changesOften;
  const TextPicture picture{Texture::create(surface, kNoFile, needsOwnAtlas), baselineStart};
  if (changesOften || !picture.texture) return picture;

  if (pictures_.size() >= cleanUpThreshold_) dropUnusedPictures();
  pictures_[key] = picture;
  return picture;
}

void Font::dropUnusedPicturesOfAllFonts() {
  for (const auto& [name, font] : fonts()) {
    font->dropUnusedPictures();
  }
}

void Font::dropUnusedPictures() {
  const auto isOnlyInThisMap = [](const auto& entry) { return entry.second.texture->references() == 1; };
  std::erase_if(pictures_, isOnlyInThisMap);

  // Another search for unused pictures is worthwhile when the number of pictures has doubled.
  cleanUpThreshold_ = std::max(pictures_.size() * 2, kMinCleanUpThreshold);
}

}  // namespace engine
