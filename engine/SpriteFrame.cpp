#include "engine/SpriteFrame.h"

#include <cstdio>

#include "engine/Director.h"
#include "engine/Log.h"
#include "engine/PropertyList.h"

namespace engine {
namespace {

// Parses "left top width height". Returns null if a number is missing.
std::optional<Rect> parseBox(const std::string& text) {
  Rect box;
  const int numbers =
      std::sscanf(text.c_str(), "%f %f %f %f", &box.origin.x, &box.origin.y, &box.size.width, &box.size.height);
  if (numbers != 4) return std::nullopt;
  return box;
}

}  // namespace

Rect SpriteFrame::fractions(const Rect& other) const {
  const Size whole = texture->size();
  return {{other.origin.x / whole.width, other.origin.y / whole.height},
          {other.size.width / whole.width, other.size.height / whole.height}};
}

std::optional<Sheet> loadSheet(const std::string& propertyList, const std::string& picture) {
  const PropertyList list = PropertyList::load(propertyList);
  if (list.empty()) return std::nullopt;
  const std::string& pictureFile = picture.empty() ? list["picture"].text() : picture;
  const Ref<Texture> texture = director().textures().load(pictureFile);
  if (!texture) return std::nullopt;

  Sheet sheet;
  for (const auto& [name, entry] : list["frames"].entries()) {
    if (const std::optional<Rect> box = parseBox(entry.text())) {
      sheet[name] = make<SpriteFrame>(texture, *box);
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
