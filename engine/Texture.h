#pragma once

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/Atlas.h"
#include "engine/Geometry.h"
#include "engine/Ref.h"

namespace engine {

// A picture ready for drawing.
class Texture : public Object {
 public:
  // Takes the surface over. None when the device refuses it. One that soon goes again had better lie alone.
  static Ref<Texture> create(SDL_Surface* surface, const std::string& name = "", bool alone = false,
                             float pixelsPerPoint = 1);

  Size size() const { return size_; }  // in points

  const std::shared_ptr<Atlas>& atlas() const { return place_.atlas(); }
  // From fractions of the picture to those of its atlas.
  Point onAtlas(Point uv) const { return {start_.x + uv.x * extent_.width, start_.y + uv.y * extent_.height}; }
  // The same picture in grey, made when it is first asked for.
  const Texture* grey() const;

 private:
  friend class TextureCache;
  Texture() = default;
  bool upload(SDL_Surface* surface);

  Atlas::Place place_;
  bool alone_ = false;
  float pixelsPerPoint_ = 1;
  Size size_;
  Point start_;  // on the atlas, in fractions of it
  Size extent_;
  std::string name_;
  mutable Ref<Texture> grey_;
};

// Every picture file is loaded once and kept until nobody else uses it and dropUnused is called, which also forgets the
// pictures of texts.
// A missing or broken file gives one log line and none.
class TextureCache {
 public:
  Ref<Texture> load(const std::string& file);
  void dropUnused();
  void reloadAll();                         // after the device lost its pictures
  int reloads() const { return reloads_; }  // those who draw their own pictures renew them when this changes
  void clear();
  size_t count() const { return textures_.size(); }

 private:
  std::map<std::string, Ref<Texture>> textures_;
  int reloads_ = 0;
};

// A part of a texture, in points from its top-left corner.
class SpriteFrame : public Object {
 public:
  SpriteFrame(Ref<Texture> sheet, Rect area) : texture(std::move(sheet)), box(area) {}
  explicit SpriteFrame(const Ref<Texture>& whole) : SpriteFrame(whole, Rect{{}, whole->size()}) {}

  // The same box, or one inside it, in fractions of the texture.
  Rect fractions() const { return fractions(box); }
  Rect fractions(const Rect& part) const;

  const Ref<Texture> texture;
  const Rect box;
};

using Sheet = std::map<std::string, Ref<SpriteFrame>>;

// Sheets are property lists: "picture" names the file, and "frames" gives each frame's name its "left top width
// height".

// The picture is the one the sheet names when none is given. None, and a log line, when it cannot be read.
std::optional<Sheet> loadSheet(const std::string& propertyList, const std::string& picture = "");

// Frames that screens find by their name alone.
class FrameCache {
 public:
  bool addSheet(const std::string& propertyList, const std::string& picture = "");
  Ref<SpriteFrame> frame(const std::string& name) const;  // none, silently: callers often probe
  void clear();

 private:
  Sheet frames_;
  std::set<std::string> sheets_;
};

// Frames shown one after another.
class Animation : public Object {
 public:
  struct Frame {
    Ref<SpriteFrame> frame;
    float units = 1;
  };

  std::vector<Frame> frames;
  float secondsPerUnit = 0.1f;
  int loops = 1;
  bool restoresFrame = false;  // at the end the sprite shows again what it showed before

  float duration() const;
};

}  // namespace engine
