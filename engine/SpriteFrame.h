#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "engine/Texture.h"

namespace engine {

// A rectangular part of a texture, or a whole texture.
class SpriteFrame : public Object {
 public:
  SpriteFrame(Ref<Texture> sheet, Rect area) : texture(std::move(sheet)), box(area) {}
  explicit SpriteFrame(const Ref<Texture>& whole) : SpriteFrame(whole, Rect{{}, whole->size()}) {}

  // Returns the frame's box in fractions of the texture, as the renderer expects it.
  Rect fractions() const { return fractions(box); }
  // Converts any other box on the texture in the same way, for example a part of the frame.
  Rect fractions(const Rect& other) const;

  const Ref<Texture> texture;
  const Rect box;  // in points, from the texture's top-left corner
};

// The frames of a sheet, by name. A sheet is a picture file that contains many small pictures, with a property list
// that describes them: "picture" is the name of the picture file, and "frames" contains the "left top width height" of
// each small picture.
using Sheet = std::map<std::string, Ref<SpriteFrame>>;

// Loads a sheet. `picture` replaces the picture file that the property list names. Logs one line and returns null if a
// file is missing or damaged.
std::optional<Sheet> loadSheet(const std::string& propertyList, const std::string& picture = "");

// The frames of all sheets that were added, so that a screen needs only the name of a frame. If two sheets contain the
// same name, the frame of the sheet that was added last counts.
class FrameCache {
 public:
  // Adds a sheet unless it was added before. Returns false if the sheet can't be loaded.
  bool addSheet(const std::string& propertyList, const std::string& picture = "");
  // Returns null if there is no such frame. Doesn't log that, because the caller can say which layout names it.
  Ref<SpriteFrame> frame(const std::string& name) const;
  void clear();

 private:
  Sheet frames_;
  std::set<std::string> sheets_;  // property lists that were added
};

// A sequence of frames that a sprite shows one after another.
class Animation : public Object {
 public:
  struct Frame {
    Ref<SpriteFrame> frame;
    float units = 1;  // duration as a multiple of secondsPerUnit
  };

  std::vector<Frame> frames;
  float secondsPerUnit = 0.1f;
  int loops = 1;
  bool restoresFrame = false;  // whether the sprite returns to its former frame at the end

  float duration() const;  // seconds of one loop
};

}  // namespace engine
