#include "engine/Texture.h"

#include <SDL.h>
#include <SDL_image.h>

#include <cstdio>
#include <cstring>
#include <memory>
#include <string_view>

#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Font.h"
#include "engine/InstalledFiles.h"
#include "engine/Log.h"
#include "engine/PropertyList.h"

namespace engine {
namespace {

constexpr uint32_t kLargest = 8192;        // pixels along a side; more is a damaged file
constexpr uint64_t kMostPixels = 1 << 24;  // the decoders take their time for more
constexpr int kMostScans = 16;             // of a JPEG file, each of which may be about the whole picture

struct FreeSurface {
  void operator()(SDL_Surface* surface) const { SDL_FreeSurface(surface); }
};
using Surface = std::unique_ptr<SDL_Surface, FreeSurface>;

struct Picture {
  Surface surface;  // none when the file is missing or broken
  float pixelsPerPoint = 1;
};

// --- Before a file is decoded, its head is read: the decoders take whatever memory it asks for, and that for PNG
// doesn't notice where a file has been cut off ---

uint32_t number(const Bytes& file, size_t at, int size) {
  uint32_t value = 0;
  for (; size > 0; --size) {
    value = value << 8 | file[at++];
  }
  return value;
}

bool isTooLarge(uint32_t width, uint32_t height) {
  return width > kLargest || height > kLargest || uint64_t{width} * height > kMostPixels;
}

// Two for a PNG file that says of itself that it has 144 pixels an inch, one for every other; none when it is cut off
// or too large. Packed texts and colours go: the decoder would unpack them all, and nobody reads them.
std::optional<float> readPng(Bytes& file) {
  constexpr uint32_t kTwice = 5669;              // 144 an inch, counted by the metre
  constexpr size_t kSignature = 8, kFrame = 12;  // of a chunk: its length and name, and a checksum behind it
  float pixelsPerPoint = 1;
  for (size_t at = kSignature, kept = at; at + kFrame <= file.size();) {
    const uint32_t length = number(file, at, 4);
    const std::string name(reinterpret_cast<const char*>(&file[at + 4]), 4);
    if (length > file.size() - at - kFrame || (at == kSignature) != (name == "IHDR")) break;
    if (name == "IHDR" && (length < 8 || isTooLarge(number(file, at + 8, 4), number(file, at + 12, 4)))) break;
    if (name == "pHYs" && length == 9 && number(file, at + 8, 4) == kTwice) pixelsPerPoint = 2;
    const size_t size = kFrame + length;
    if (name != "zTXt" && name != "iTXt" && name != "iCCP") {
      std::memmove(&file[kept], &file[at], size);
      kept += size;
    }
    if (name == "IEND") return pixelsPerPoint;
    at += size;
  }
  return {};
}

// One, or none when the file is too large, or doesn't tell, or has too many scans.
std::optional<float> readJpeg(const Bytes& file) {
  constexpr uint8_t kFirst = 0xC0, kRestart = 0xD0, kScan = 0xDA, kFill = 0xFF;
  for (size_t at = 2; at + 9 <= file.size() && file[at] == kFill;) {
    const uint8_t marker = file[at + 1];
    if (marker < kFirst || (marker >= kRestart && marker <= kScan)) break;
    const bool isTable = marker == 0xC4 || marker == 0xC8 || marker == 0xCC;
    if (marker < kRestart && !isTable) {
      if (isTooLarge(number(file, at + 5, 2), number(file, at + 7, 2))) break;
      int scans = 0;
      for (size_t i = at; i + 1 < file.size(); ++i) {
        scans += file[i] == kFill && file[i + 1] == kScan;
      }
      if (scans > kMostScans) break;
      return 1;
    }
    at += marker == kFill ? 1 : 2 + number(file, at + 2, 2);
  }
  return {};
}

Picture decode(const std::string& file) {
  std::optional<Bytes> bytes = files::read(file);
  if (!bytes) {
    log("%s: picture cannot be read", file.c_str());
    return {};
  }
  const std::unique_ptr<SDL_RWops, decltype(&SDL_RWclose)> source(
      SDL_RWFromConstMem(bytes->data(), static_cast<int>(bytes->size())), SDL_RWclose);
  Surface picture;
  std::optional<float> pixelsPerPoint;
  if (IMG_isPNG(source.get())) {
    if ((pixelsPerPoint = readPng(*bytes))) picture.reset(IMG_LoadPNG_RW(source.get()));
  } else if (IMG_isJPG(source.get())) {
    if ((pixelsPerPoint = readJpeg(*bytes))) picture.reset(IMG_LoadJPG_RW(source.get()));
  }
  if (!picture) {
    log("%s: not a PNG or JPEG picture, damaged, or too large", file.c_str());
    return files::replaceDamaged(file) ? decode(file) : Picture{};
  }
  return {Surface(SDL_ConvertSurfaceFormat(picture.get(), SDL_PIXELFORMAT_RGBA32, 0)), *pixelsPerPoint};
}

template <class Change>
void forEachPixel(SDL_Surface* surface, Change change) {
  for (int y = 0; y < surface->h; ++y) {
    auto* pixel = static_cast<uint8_t*>(surface->pixels) + static_cast<ptrdiff_t>(y) * surface->pitch;
    for (int x = 0; x < surface->w; ++x, pixel += 4) {
      change(pixel);
    }
  }
}

}  // namespace

Ref<Texture> Texture::create(SDL_Surface* surface, const std::string& name, bool alone, float pixelsPerPoint) {
  const Surface owned(surface);
  Ref<Texture> texture(new Texture);
  texture->alone_ = alone;
  texture->pixelsPerPoint_ = pixelsPerPoint;
  texture->name_ = name;
  if (!owned || !texture->upload(owned.get())) return nullptr;
  return texture;
}

bool Texture::upload(SDL_Surface* surface) {
  // Colours are stored multiplied by their alpha: scaled edges then keep their own colour instead of a dark seam.
  forEachPixel(surface, [](uint8_t* p) {
    for (int i = 0; i < 3; ++i) {
      p[i] = static_cast<uint8_t>((p[i] * p[3] + 127) / 255);
    }
  });
  place_ = Atlas::put(surface, alone_);
  if (!atlas()) {
    log("%s: no texture: %s", name_.c_str(), SDL_GetError());
    return false;
  }
  const SDL_Rect& box = place_.box();
  const auto width = static_cast<float>(atlas()->width()), height = static_cast<float>(atlas()->height());
  size_ = {static_cast<float>(box.w) / pixelsPerPoint_, static_cast<float>(box.h) / pixelsPerPoint_};
  start_ = {static_cast<float>(box.x) / width, static_cast<float>(box.y) / height};
  extent_ = {static_cast<float>(box.w) / width, static_cast<float>(box.h) / height};
  return true;
}

const Texture* Texture::grey() const {
  if (grey_ || name_.empty()) return grey_.get();
  auto [surface, pixelsPerPoint] = decode(name_);
  if (!surface) return nullptr;
  forEachPixel(surface.get(), [](uint8_t* p) {
    p[0] = p[1] = p[2] = static_cast<uint8_t>(0.299f * p[0] + 0.587f * p[1] + 0.114f * p[2] + 0.5f);
  });
  grey_ = create(surface.release(), "", alone_, pixelsPerPoint);
  return grey_.get();
}

Ref<Texture> TextureCache::load(const std::string& file) {
  if (const auto found = textures_.find(file); found != textures_.end()) return found->second;
  auto [surface, pixelsPerPoint] = decode(file);
  if (!surface) return nullptr;
  Ref<Texture> texture = Texture::create(surface.release(), file, false, pixelsPerPoint);
  if (texture) textures_[file] = texture;
  return texture;
}

void TextureCache::dropUnused() {
  Font::dropUnused();
  std::erase_if(textures_, [](const auto& entry) { return entry.second->references() == 1; });
}

void TextureCache::reloadAll() {
  ++reloads_;
  Atlas::leaveAll();
  for (const auto& [file, texture] : textures_) {
    texture->grey_.reset();
    if (const Picture picture = decode(file); picture.surface) texture->upload(picture.surface.get());
  }
}

void TextureCache::clear() { textures_.clear(); }

Rect SpriteFrame::fractions(const Rect& part) const {
  const Size whole = texture->size();
  return {{part.origin.x / whole.width, part.origin.y / whole.height},
          {part.size.width / whole.width, part.size.height / whole.height}};
}

std::optional<Sheet> loadSheet(const std::string& propertyList, const std::string& picture) {
  const PropertyList list = PropertyList::load(propertyList);
  if (list.empty()) return std::nullopt;
  const Ref<Texture> texture = director().textures().load(picture.empty() ? list["picture"].text() : picture);
  if (!texture) return std::nullopt;
  Sheet sheet;
  for (const auto& [name, entry] : list["frames"].entries()) {
    Rect box;
    if (std::sscanf(entry.text().c_str(), "%f %f %f %f", &box.origin.x, &box.origin.y, &box.size.width,
                    &box.size.height) == 4) {
      sheet[name] = make<SpriteFrame>(texture, box);
    } else {
      log("%s: frame \"%s\" is not \"left top width height\"", propertyList.c_str(), name.c_str());
    }
  }
  return sheet;
}

bool FrameCache::addSheet(const std::string& propertyList, const std::string& picture) {
  if (sheets_.contains(propertyList)) return true;
  std::optional<Sheet> sheet = loadSheet(propertyList, picture);
  if (!sheet) return false;
  for (auto& [name, frame] : *sheet) {
    frames_[name] = std::move(frame);
  }
  sheets_.insert(propertyList);
  return true;
}

Ref<SpriteFrame> FrameCache::frame(const std::string& name) const {
  const auto found = frames_.find(name);
  return found == frames_.end() ? nullptr : found->second;
}

void FrameCache::clear() {
  frames_.clear();
  sheets_.clear();
}

float Animation::duration() const {
  float units = 0;
  for (const Frame& frame : frames) {
    units += frame.units;
  }
  return units * secondsPerUnit;
}

}  // namespace engine
