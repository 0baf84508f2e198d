/*
 * Turns property lists into named sprite frames and keeps them for lookup by name.
 * FrameCache::addSheet gets a complete sheet from loadSheet before it touches its own maps, so a
 * failed load changes nothing. All frames of one sheet share one texture.
 */
#include "engine/SpriteFrame.h"

#include <cstdio>

#include "engine/Director.h"
#include "engine/Log.h"
#include "engine/PropertyList.h"

namespace engine {
namespace {

// Parses a text with four numbers: left, top, width, height. Returns null if a number is missing.
std::optional<Rect> parseBox(const std::string& text) {
  Rect box;
  const int parsedNumbers =
      std::sscanf(text.c_str(), "%f %f %f %f", &box.origin.x, &box.origin.y, &box.size.width, &box.size.height);
  // Also catches an empty text, for which sscanf returns EOF instead of a count.
  if (parsedNumbers != 4) return std::nullopt;
  return box;
}

}  // namespace

// On a 256 x 128 texture, a box at (64, 32) of size 128 x 64 becomes origin (0.25, 0.25) and size
// (0.5, 0.5).
Rect SpriteFrame::uvOf(const Rect& boxOnTexture) const {
  const Point origin = boxOnTexture.origin;
  const Size size = boxOnTexture.size;
  const Size whole = texture->size();
  return {{origin.x / whole.width, origin.y / whole.height}, {size.width / whole.width, size.height / whole.height}};
}

std::optional<Sheet> loadSheet(const std::string& listFile, const std::string& pictureFile) {
  const PropertyList list = PropertyList::load(listFile);
  if (list.empty()) return std::nullopt;
  const std::string& usedPicture = pictureFile.empty() ? list["picture"].text() : pictureFile;
  const Ref<Texture> texture = director().textures().load(usedPicture);
  if (!texture) return std::nullopt;

  Sheet sheet;
  for (const auto& [name, value] : list["frames"].entries()) {
    if (const std::optional<Rect> box = parseBox(value.text())) {
      sheet[name] = make<SpriteFrame>(texture, *box);
    } else {
      // A damaged entry costs only its own frame; the rest of the sheet still loads.
      log("%s: frame \"%s\" is not \"left top width height\"", listFile.c_str(), name.c_str());
    }
  }
  return sheet;
}

bool FrameCache::addSheet(const std::string& listFile, const std::string& pictureFile) {
  if (addedLists_.contains(listFile)) return true;

  std::optional<Sheet> sheet = loadSheet(listFile, pictureFile);
  if (!sheet) return false;
  for (auto& [name, frame] : *sheet) {
    frames_[name] = std::move(frame);
  }
  // Recorded only after success, so a failed list can be tried again.
  addedLists_.insert(listFile);
  return true;
}

Ref<SpriteFrame> FrameCache::frame(const std::string& name) const {
  const auto found = frames_.find(name);
  return found == frames_.end() ? nullptr : found->second;
}

// Both must be emptied together: with a list still recorded, addSheet would return true without
// restoring its frames.
void FrameCache::clear() {
  frames_.clear();
  addedLists_.clear();
}

// Units of 1, 2 and 1 at 0.1 seconds give 0.4; `loops` has no influence.
float Animation::duration() const {
  float units = 0;
  for (const Frame& frame : frames) {
    units += frame.units;
  }
  return units * secondsPerUnit;
}

}  // namespace engine
