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
  SpriteFrame(Ref<Texture> texture, Rect box) : texture(std::move(texture)), box(box) {}
  explicit SpriteFrame(const Ref<Texture>& wholeTexture) : SpriteFrame(wholeTexture, Rect{{}, wholeTexture->size()}) {}

  // Returns the frame's box in fractions of the texture's size, as the renderer needs it.
  Rect uv() const { return uvOf(box); }
  // Converts a box on the texture, for example a part of this frame, from points to fractions of the texture's size.
  // Points and fractions are counted from the texture's top-left corner.
  Rect uvOf(const Rect& boxOnTexture) const;

  const Ref<Texture> texture;
  const Rect box;  // in points, from the texture's top-left corner
};

// The frames of a sheet, by name. A sheet is a picture file that contains many small pictures. A property list
// describes the sheet with two entries:
//   "picture"  the name of the picture file
//   "frames"   the box of each small picture in points, as a text with four numbers: left, top, width, height
using Sheet = std::map<std::string, Ref<SpriteFrame>>;

// Loads a sheet from its property list. If `pictureFile` isn't empty, it is used instead of the picture that the list
// names. Logs one line and returns null if a file is missing or damaged.
std::optional<Sheet> loadSheet(const std::string& listFile, const std::string& pictureFile = "");

// The frames of all sheets that were added, so that a screen needs only the name of a frame. If several sheets contain
// the same name, the sheet that was added last counts.
class FrameCache {
 public:
  // Loads a sheet, as loadSheet does, and adds it. Does nothing if this property list was added before. Returns false
  // if the sheet can't be loaded.
  bool addSheet(const std::string& listFile, const std::string& pictureFile = "");
  // Returns null if there is no such frame. Logs nothing: the caller can log the place where the name is used.
  Ref<SpriteFrame> frame(const std::string& name) const;
  void clear();

 private:
  Sheet frames_;
  std::set<std::string> addedLists_;  // names of property lists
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
  int loops = 1;  // how often all frames are shown
  // Whether the sprite shows its former frame again after the animation.
  bool restoresFrame = false;

  float duration() const;  // seconds of one loop
};

}  // namespace engine
