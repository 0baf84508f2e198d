#pragma once

#include <map>
#include <string>

#include "engine/Atlas.h"
#include "engine/Geometry.h"
#include "engine/Ref.h"

namespace engine {

// A picture on the graphics device, ready for drawing.
class Texture : public Object {
 public:
  // Uploads a surface with 32 bits per pixel (red, green, blue, alpha) and frees the surface. Returns null if the
  // device refuses the picture.
  //
  // `file` is empty for a picture that doesn't come from a file. A picture that is soon replaced should have an atlas
  // of its own, so that the shared atlases change less often.
  static Ref<Texture> create(SDL_Surface* surface, const std::string& file = "", bool needsOwnAtlas = false,
                             float pixelsPerPoint = 1);

  Size size() const { return size_; }  // in points

  // Returns the same picture in grey. The first call creates it from the picture's file. Returns null if the picture
  // doesn't come from a file, or if the file can no longer be read.
  const Texture* grey() const;

  // The texture on the graphics device that contains this picture and usually others, too.
  const std::shared_ptr<Atlas>& atlas() const { return area_.atlas(); }
  // Converts a point on this picture to the same point on the atlas. The first is in fractions of the picture's size,
  // the second in fractions of the atlas's size. Both are counted from the top-left corner.
  Point onAtlas(Point onPicture) const {
    return {fractionsOfAtlas_.origin.x + onPicture.x * fractionsOfAtlas_.size.width,
            fractionsOfAtlas_.origin.y + onPicture.y * fractionsOfAtlas_.size.height};
  }

 private:
  friend class TextureCache;
  Texture() = default;
  bool upload(SDL_Surface* surface);

  std::string file_;  // empty if the picture doesn't come from a file
  bool needsOwnAtlas_ = false;
  float pixelsPerPoint_ = 1;

  Atlas::Area area_;
  Rect fractionsOfAtlas_;  // area_ in fractions of the atlas's size
  Size size_;
  mutable Ref<Texture> grey_;  // null until grey() creates it
};

// The textures of picture files. Each file is loaded only once: its texture is kept until dropUnused() or clear().
class TextureCache {
 public:
  // Returns the texture of a PNG or JPEG file. Logs one line and returns null if the file is missing or damaged.
  Ref<Texture> load(const std::string& file);
  size_t count() const { return textures_.size(); }

  // Releases the textures that are used nowhere else. Also releases the fonts' pictures of texts that no label shows.
  void dropUnused();
  void clear();

  // Loads and uploads all files again, after the device has lost its textures.
  void reloadAll();
  // Returns how often reloadAll() was called. After each call, fonts and labels have to draw their texts again.
  int reloadCount() const { return reloads_; }

 private:
  std::map<std::string, Ref<Texture>> textures_;  // textures by file name
  int reloads_ = 0;
};

}  // namespace engine
