#include "engine/Texture.h"

#include <SDL.h>

#include <utility>

#include "engine/Font.h"
#include "engine/Log.h"
#include "engine/PictureFile.h"

namespace engine {
namespace {

// Calls a function with each pixel, which consists of four bytes: red, green, blue and alpha.
template <class Change>
void forEachPixel(SDL_Surface* surface, Change change) {
  constexpr int kBytesPerPixel = 4;
  for (int y = 0; y < surface->h; ++y) {
    auto* pixel = static_cast<uint8_t*>(surface->pixels) + static_cast<ptrdiff_t>(y) * surface->pitch;
    for (int x = 0; x < surface->w; ++x) {
      change(pixel);
      pixel += kBytesPerPixel;
    }
  }
}

// Multiplies the colours by their alpha. Without this, a scaled picture would have a dark seam at its edges.
void premultiplyAlpha(SDL_Surface* surface) {
  forEachPixel(surface, [](uint8_t* pixel) {
    constexpr int kHalf = 127;  // rounds the quotient to the nearest integer
    const uint8_t alpha = pixel[3];
    for (int i = 0; i < 3; ++i) {
      pixel[i] = static_cast<uint8_t>((pixel[i] * alpha + kHalf) / 255);
    }
  });
}

void makeGrey(SDL_Surface* surface) {
  forEachPixel(surface, [](uint8_t* pixel) {
    // The eye sees green as the brightest colour, and blue as the darkest. The last term rounds the sum.
    const auto brightness = static_cast<uint8_t>(0.299f * pixel[0] + 0.587f * pixel[1] + 0.114f * pixel[2] + 0.5f);
    pixel[0] = brightness;
    pixel[1] = brightness;
    pixel[2] = brightness;
  });
}

// Creates the texture of a picture that loadPicture has returned. Pictures from files are seldom replaced, so they can
// share an atlas.
Ref<Texture> createTexture(Picture picture, const std::string& file) {
  constexpr bool kNeedsOwnAtlas = false;
  return Texture::create(picture.surface.release(), file, kNeedsOwnAtlas, picture.pixelsPerPoint);
}

}  // namespace

Ref<Texture> Texture::create(SDL_Surface* surface, const std::string& file, bool needsOwnAtlas, float pixelsPerPoint) {
  const Surface ownedSurface(surface);  // frees the surface at the end
  if (!ownedSurface) return nullptr;

  Ref<Texture> texture(new Texture);
  texture->file_ = file;
  texture->needsOwnAtlas_ = needsOwnAtlas;
  texture->pixelsPerPoint_ = pixelsPerPoint;
  const bool isUploaded = texture->upload(surface);
  if (!isUploaded) return nullptr;
  return texture;
}

// Copies a surface to an atlas, after multiplying its colours by their alpha. Returns false if the device refuses the
// picture.
bool Texture::upload(SDL_Surface* surface) {
  premultiplyAlpha(surface);
  area_ = Atlas::add(surface, needsOwnAtlas_);
  if (!atlas()) {
    log("%s: no texture: %s", file_.c_str(), SDL_GetError());
    return false;
  }

  const SDL_Rect& box = area_.box();
  const Point pixelOrigin{static_cast<float>(box.x), static_cast<float>(box.y)};
  const Size pixelSize{static_cast<float>(box.w), static_cast<float>(box.h)};
  size_ = {pixelSize.width / pixelsPerPoint_, pixelSize.height / pixelsPerPoint_};

  const auto atlasWidth = static_cast<float>(atlas()->width());
  const auto atlasHeight = static_cast<float>(atlas()->height());
  fractionsOfAtlas_ = {{pixelOrigin.x / atlasWidth, pixelOrigin.y / atlasHeight},
                       {pixelSize.width / atlasWidth, pixelSize.height / atlasHeight}};
  return true;
}

const Texture* Texture::grey() const {
  if (grey_) return grey_.get();
  if (file_.empty()) return nullptr;

  Picture picture = loadPicture(file_);
  if (!picture.surface) return nullptr;
  makeGrey(picture.surface.get());
  constexpr const char* kNoFile = "";  // the file contains the picture in colour
  grey_ = createTexture(std::move(picture), kNoFile);
  return grey_.get();
}

Ref<Texture> TextureCache::load(const std::string& file) {
  if (const auto found = textures_.find(file); found != textures_.end()) return found->second;

  Picture picture = loadPicture(file);
  if (!picture.surface) return nullptr;
  Ref<Texture> texture = createTexture(std::move(picture), file);
  if (texture) textures_[file] = texture;
  return texture;
}

void TextureCache::dropUnused() {
  Font::dropUnusedPicturesOfAllFonts();
  // The cache itself has one reference to each texture. If there is no other, the texture is unused.
  std::erase_if(textures_, [](const auto& entry) { return entry.second->references() == 1; });
}

void TextureCache::clear() { textures_.clear(); }

void TextureCache::reloadAll() {
  ++reloads_;
  Atlas::startNewAtlases();
  for (const auto& [file, texture] : textures_) {
    texture->grey_.reset();
    const Picture picture = loadPicture(file);
    if (picture.surface) texture->upload(picture.surface.get());
  }
}

}  // namespace engine
