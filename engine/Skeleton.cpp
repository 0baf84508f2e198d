#include "engine/Skeleton.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <optional>
#include <pugixml.hpp>

#include "engine/Files.h"
#include "engine/InstalledFiles.h"
#include "engine/Log.h"
#include "engine/Renderer.h"

namespace engine {
namespace {

struct Change {
  Point move;
  float turn = 0;
  Point grow = {1, 1};
  float fade = 255;
};

struct Key {
  float at = 0;
  Change change;
};

struct Bone {
  int parent = -1;
  Point place;
  Ref<SpriteFrame> picture;
  // Of the picture, and all that drawing it needs.
  const Texture* texture = nullptr;
  Rect box, uv;
};

Point readPoint(const pugi::xml_attribute& attribute, Point fallback) {
  std::sscanf(attribute.as_string(), "%f %f", &fallback.x, &fallback.y);
  return fallback;
}

float mix(float from, float to, float f) { return from + (to - from) * f; }
Point mix(Point from, Point to, float f) { return {mix(from.x, to.x, f), mix(from.y, to.y, f)}; }

Change changeAt(const std::vector<Key>& keys, float time) {
  if (keys.empty()) return {};
  const auto next = std::ranges::upper_bound(keys, time, {}, &Key::at);
  if (next == keys.begin()) return keys.front().change;
  const Key& from = *std::prev(next);
  if (next == keys.end()) return from.change;
  const float f = (time - from.at) / (next->at - from.at);
  const float eased = f * f * (3 - 2 * f);
  const Change &a = from.change, &b = next->change;
  return {mix(a.move, b.move, eased), mix(a.turn, b.turn, eased), mix(a.grow, b.grow, eased),
          mix(a.fade, b.fade, eased)};
}

}  // namespace

struct Motion {
  float duration = 0;
  std::vector<std::vector<Key>> keys;  // by bone
};

struct SkeletonData {
  std::vector<Bone> bones;  // a parent always stands before its children
  std::map<std::string, int> boneByName;
  std::map<std::string, Motion> motions;

  int indexOf(const std::string& bone) const {
    const auto found = boneByName.find(bone);
    return found == boneByName.end() ? -1 : found->second;
  }
};

struct Skeleton::Part {
  const Bone* bone;
  Transform toNode;
  uint8_t opacity;
};

namespace {

Change changeOf(const Motion* motion, size_t bone, float time) {
  return motion ? changeAt(motion->keys[bone], time) : Change{};
}

// Against the bone that it hangs on.
Transform place(const Bone& bone, const Change& change) {
  const Point at = bone.place + change.move;
  if (change.turn == 0) return {change.grow.x, 0, 0, change.grow.y, at.x, at.y};
  const float angle = change.turn * 3.14159265f / 180, cosine = std::cos(angle), sine = std::sin(angle);
  return {cosine * change.grow.x, -sine * change.grow.x, sine * change.grow.y, cosine * change.grow.y, at.x, at.y};
}

// Reads the description, or says what is wrong with it.
std::string readSkeleton(const std::string& text, const Sheet& atlas, SkeletonData& data) {
  pugi::xml_document document;
  const pugi::xml_parse_result parsed = document.load_buffer(text.data(), text.size());
  const pugi::xml_node root = document.child("skeleton");
  if (!parsed) return parsed.description();
  if (!root) return "no skeleton in it";

  std::map<std::string, int>& indexByName = data.boneByName;
  for (const pugi::xml_node node : root.children("bone")) {
    Bone bone;
    if (const std::string parent = node.attribute("parent").as_string(); !parent.empty()) {
      const auto found = indexByName.find(parent);
      if (found == indexByName.end()) return "bone before its parent \"" + parent + "\"";
      bone.parent = found->second;
    }
    bone.place = readPoint(node.attribute("at"), {});
    const Point anchor = readPoint(node.attribute("anchor"), {0.5f, 0.5f});
    if (const std::string picture = node.attribute("picture").as_string(); !picture.empty()) {
      const auto found = atlas.find(picture);
      if (found == atlas.end()) return "no picture \"" + picture + "\" in the atlas";
      bone.picture = found->second;
      bone.texture = bone.picture->texture.get();
      const Size size = bone.picture->box.size;
      bone.box = {{-anchor.x * size.width, -anchor.y * size.height}, size};
      bone.uv = bone.picture->fractions();
    }
    indexByName[node.attribute("name").as_string()] = static_cast<int>(data.bones.size());
    data.bones.push_back(std::move(bone));
  }
  if (data.bones.empty()) return "no bones";

  for (const pugi::xml_node node : root.children("animation")) {
    Motion motion;
    motion.duration = std::max(0.0f, node.attribute("duration").as_float());
    motion.keys.resize(data.bones.size());
    for (const pugi::xml_node key : node.children("key")) {
      const auto bone = indexByName.find(key.attribute("bone").as_string());
      if (bone == indexByName.end()) {
        return std::string("key of an unknown bone \"") + key.attribute("bone").value() + '"';
      }
      auto& keys = motion.keys[static_cast<size_t>(bone->second)];
      const float at = key.attribute("at").as_float();
      if (!keys.empty() && at <= keys.back().at) return "keys out of order";
      const Change change{readPoint(key.attribute("move"), {}), key.attribute("turn").as_float(),
                          readPoint(key.attribute("grow"), {1, 1}), key.attribute("fade").as_float(255)};
      keys.push_back({at, change});
    }
    data.motions[node.attribute("name").as_string()] = std::move(motion);
  }
  return {};
}

// Figures of the same files share their data for as long as one of them lives.
std::shared_ptr<const SkeletonData> loadSkeleton(const std::string& file, const std::string& atlasFile) {
  static std::map<std::pair<std::string, std::string>, std::weak_ptr<const SkeletonData>> known;
  auto& entry = known[{file, atlasFile}];
  if (auto data = entry.lock()) return data;
  const std::optional<Sheet> atlas = loadSheet(atlasFile);
  if (!atlas) return nullptr;
  const std::optional<std::string> text = files::readText(file);
  auto data = std::make_shared<SkeletonData>();
  const std::string fault = text ? readSkeleton(*text, *atlas, *data) : "cannot be read";
  if (!fault.empty()) {
    log("%s: %s", file.c_str(), fault.c_str());
    return files::replaceDamaged(file) ? loadSkeleton(file, atlasFile) : nullptr;
  }
  entry = data;
  return data;
}

}  // namespace

Ref<Skeleton> Skeleton::create(const std::string& dataFile, const std::string& atlasFile, float scale) {
  auto data = loadSkeleton(dataFile, atlasFile);
  return data ? make<Skeleton>(std::move(data), scale) : nullptr;
}

Skeleton::Skeleton(std::shared_ptr<const SkeletonData> data, float scale) : data_(std::move(data)), dataScale_(scale) {}

void Skeleton::play(const std::string& animation, bool loops) {
  playing_ = animation;
  const auto motion = data_->motions.find(animation);
  motion_ = motion == data_->motions.end() ? nullptr : &motion->second;
  looping_ = loops;
  time_ = 0;
  loops_ = 0;
  ended_ = false;
}

bool Skeleton::has(const std::string& animation) const { return data_->motions.contains(animation); }

float Skeleton::duration(const std::string& animation) const {
  return has(animation) ? data_->motions.at(animation).duration : 0;
}

void Skeleton::onEnter() {
  Node::onEnter();
  scheduleUpdate();
}

void Skeleton::update(float dt) {
  if (frozen_ || ended_) return;
  const float length = motion_ ? motion_->duration : 0;
  time_ += dt;
  if (time_ < length) return;
  ++loops_;
  ended_ = !looping_;
  // Stays in the last pose; a loop goes on from where it is, without making up for a long pause.
  time_ = ended_ || length <= 0 ? length : std::fmod(time_, length);
  if (complete_) {
    const Completion callback = complete_;
    const std::string animation = playing_;
    callback(*this, animation, loops_);
  }
}

Transform Skeleton::ground() const { return {mirrored_ ? -dataScale_ : dataScale_, 0, 0, dataScale_, 0, 0}; }

std::vector<Skeleton::Part> Skeleton::pose() const {
  std::vector<Part> parts;
  parts.reserve(data_->bones.size());
  for (size_t i = 0; i < data_->bones.size(); ++i) {
    const Bone& bone = data_->bones[i];
    const Transform above = bone.parent < 0 ? ground() : parts[static_cast<size_t>(bone.parent)].toNode;
    if (!motion_ || motion_->keys[i].empty()) {  // it only goes with the bone that it hangs on
      const Point joint = above.apply(bone.place);
      parts.push_back({&bone, {above.a, above.b, above.c, above.d, joint.x, joint.y}, opacity()});
      continue;
    }
    const Change change = changeAt(motion_->keys[i], time_);
    const Transform toNode = place(bone, change).then(above);
    const float fade = std::clamp(change.fade, 0.0f, 255.0f) * static_cast<float>(opacity()) / 255;
    parts.push_back({&bone, toNode, static_cast<uint8_t>(std::lround(fade))});
  }
  return parts;
}

Point Skeleton::joint(const std::string& name) const {
  int index = data_->indexOf(name);
  if (index < 0) return position();
  Point joint;
  for (; index >= 0; index = data_->bones[static_cast<size_t>(index)].parent) {
    const auto bone = static_cast<size_t>(index);
    joint = place(data_->bones[bone], changeOf(motion_, bone, time_)).apply(joint);
  }
  return toParent().apply(ground().apply(joint));
}

Ref<SpriteFrame> Skeleton::picture(const std::string& bone) const {
  const int index = data_->indexOf(bone);
  return index < 0 ? nullptr : data_->bones[static_cast<size_t>(index)].picture;
}

Rect Skeleton::figureBox() const {
  std::vector<Part> parts = pose();
  std::erase_if(parts, [](const Part& part) { return !part.bone->texture; });
  if (parts.empty()) return {position(), {}};
  Point low{1e9f, 1e9f}, high{-1e9f, -1e9f};
  for (const Part& part : parts) {
    const Rect box = part.toNode.then(toParent()).apply(part.bone->box);
    low = {std::min(low.x, box.left()), std::min(low.y, box.bottom())};
    high = {std::max(high.x, box.right()), std::max(high.y, box.top())};
  }
  return {low, {high.x - low.x, high.y - low.y}};
}

void Skeleton::draw(Renderer& renderer, const Transform& toWorld) {
  for (const Part& part : pose()) {
    const Bone& bone = *part.bone;
    if (bone.texture && part.opacity > 0) {
      renderer.draw(bone.texture, part.toNode.then(toWorld), {bone.box, bone.uv, color(), part.opacity});
    }
  }
}

}  // namespace engine
