#include "engine/Skeleton.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <numbers>
#include <optional>
#include <pugixml.hpp>

#include "engine/Files.h"
#include "engine/InstalledFiles.h"
#include "engine/Log.h"
#include "engine/Renderer.h"

namespace engine {
namespace {

// The difference between a bone in an animation and the same bone at rest.
struct BoneChange {
  Point move;
  float turn = 0;       // degrees, clockwise
  Point grow = {1, 1};  // horizontal and vertical scale
  float fade = 255;     // opacity of the bone's picture
};

struct Keyframe {
  float time = 0;  // seconds since the start of the animation
  BoneChange change;
};

struct Bone {
  int parent = -1;  // index, or -1 for a bone without a parent
  Point position;   // at rest, in the parent's space

  Ref<SpriteFrame> picture;  // null for a bone that only moves others
  // Copied and calculated from the picture, because every frame needs them.
  const Texture* texture = nullptr;
  Rect box;
  Rect uv;
};

float interpolate(float start, float end, float fraction) { return start + (end - start) * fraction; }
Point interpolate(Point start, Point end, float fraction) {
  return {interpolate(start.x, end.x, fraction), interpolate(start.y, end.y, fraction)};
}

// Returns the change at a time between two keyframes. The movement starts slowly, and slows down before it ends.
BoneChange changeAt(const std::vector<Keyframe>& keyframes, float time) {
  if (keyframes.empty()) return {};
  const auto next = std::ranges::upper_bound(keyframes, time, {}, &Keyframe::time);
  if (next == keyframes.begin()) return keyframes.front().change;
  const Keyframe& previous = *std::prev(next);
  if (next == keyframes.end()) return previous.change;

  const float fraction = (time - previous.time) / (next->time - previous.time);
  const float eased = fraction * fraction * (3 - 2 * fraction);
  const BoneChange& start = previous.change;
  const BoneChange& end = next->change;
  return {interpolate(start.move, end.move, eased), interpolate(start.turn, end.turn, eased),
          interpolate(start.grow, end.grow, eased), interpolate(start.fade, end.fade, eased)};
}

}  // namespace

struct SkeletonAnimation {
  float duration = 0;                            // seconds
  std::vector<std::vector<Keyframe>> keyframes;  // by the index of the bone
};

// The contents of a data file.
struct SkeletonData {
  std::vector<Bone> bones;  // every bone comes after its parent
  std::map<std::string, int> boneByName;
  std::map<std::string, SkeletonAnimation> animations;

  // Returns the index of a bone, or -1.
  int indexOf(const std::string& bone) const {
    const auto found = boneByName.find(bone);
    return found == boneByName.end() ? -1 : found->second;
  }

  // Returns null if there is no such animation.
  const SkeletonAnimation* findAnimation(const std::string& name) const {
    const auto found = animations.find(name);
    return found == animations.end() ? nullptr : &found->second;
  }
};

struct Skeleton::PosedBone {
  const Bone* bone;
  Transform toNode;
  uint8_t opacity;
};

namespace {

// Returns the transformation from the bone's space to that of its parent.
Transform boneToParent(const Bone& bone, const BoneChange& change) {
  const Point position = bone.position + change.move;
  const Point scale = change.grow;
  if (change.turn == 0) return {scale.x, 0, 0, scale.y, position.x, position.y};

  const float angle = change.turn * std::numbers::pi_v<float> / 180;
  const float cosine = std::cos(angle);
  const float sine = std::sin(angle);
  return {cosine * scale.x, -sine * scale.x, sine * scale.y, cosine * scale.y, position.x, position.y};
}

// --- Data files ---

Point readPoint(const pugi::xml_attribute& attribute, Point fallback) {
  Point point = fallback;
  std::sscanf(attribute.as_string(), "%f %f", &point.x, &point.y);
  return point;
}

// The following functions return the reason why a data file is invalid, or an empty text.

std::string readBone(const pugi::xml_node& element, const Sheet& sheet, SkeletonData& data) {
  Bone bone;
  const std::string parent = element.attribute("parent").as_string();
  if (!parent.empty()) {
    bone.parent = data.indexOf(parent);
    if (bone.parent < 0) return "bone before its parent \"" + parent + "\"";
  }
  bone.position = readPoint(element.attribute("at"), {});

  const std::string picture = element.attribute("picture").as_string();
  if (!picture.empty()) {
    const auto frame = sheet.find(picture);
    if (frame == sheet.end()) return "no picture \"" + picture + "\" in the atlas";
    bone.picture = frame->second;
    bone.texture = bone.picture->texture.get();
    bone.uv = bone.picture->fractions();
    const Size size = bone.picture->box.size;
    const Point anchor = readPoint(element.attribute("anchor"), {0.5f, 0.5f});
    bone.box = {{-anchor.x * size.width, -anchor.y * size.height}, size};
  }

  data.boneByName[element.attribute("name").as_string()] = static_cast<int>(data.bones.size());
  data.bones.push_back(std::move(bone));
  return {};
}

std::string readAnimation(const pugi::xml_node& element, SkeletonData& data) {
  SkeletonAnimation animation;
  animation.duration = std::max(0.0f, element.attribute("duration").as_float());
  animation.keyframes.resize(data.bones.size());

  for (const pugi::xml_node key : element.children("key")) {
    const std::string bone = key.attribute("bone").as_string();
    const int boneIndex = data.indexOf(bone);
    if (boneIndex < 0) return "key of an unknown bone \"" + bone + "\"";

    std::vector<Keyframe>& keyframes = animation.keyframes[static_cast<size_t>(boneIndex)];
    const float time = key.attribute("at").as_float();
    const bool isInOrder = keyframes.empty() || time > keyframes.back().time;
    if (!isInOrder) return "keys out of order";

    const BoneChange change{.move = readPoint(key.attribute("move"), {}),
                            .turn = key.attribute("turn").as_float(),
                            .grow = readPoint(key.attribute("grow"), {1, 1}),
                            .fade = key.attribute("fade").as_float(255)};
    keyframes.push_back({time, change});
  }
  data.animations[element.attribute("name").as_string()] = std::move(animation);
  return {};
}

std::string readData(const std::string& text, const Sheet& sheet, SkeletonData& data) {
  pugi::xml_document document;
  const pugi::xml_parse_result result = document.load_buffer(text.data(), text.size());
  if (!result) return result.description();
  const pugi::xml_node root = document.child("skeleton");
  if (!root) return "no skeleton in it";

  for (const pugi::xml_node bone : root.children("bone")) {
    const std::string fault = readBone(bone, sheet, data);
    if (!fault.empty()) return fault;
  }
  if (data.bones.empty()) return "no bones";

  for (const pugi::xml_node animation : root.children("animation")) {
    const std::string fault = readAnimation(animation, data);
    if (!fault.empty()) return fault;
  }
  return {};
}

// Loads the data of a figure. Skeletons of the same files share their data as long as one of them exists.
std::shared_ptr<const SkeletonData> loadData(const std::string& dataFile, const std::string& sheetFile) {
  static std::map<std::pair<std::string, std::string>, std::weak_ptr<const SkeletonData>> loadedData;
  auto& entry = loadedData[{dataFile, sheetFile}];
  if (auto data = entry.lock()) return data;

  const std::optional<Sheet> sheet = loadSheet(sheetFile);
  if (!sheet) return nullptr;
  const std::optional<std::string> text = files::readText(dataFile);
  auto data = std::make_shared<SkeletonData>();
  const std::string fault = text ? readData(*text, *sheet, *data) : "cannot be read";
  if (!fault.empty()) {
    log("%s: %s", dataFile.c_str(), fault.c_str());
    const bool hasInstalledFile = files::replaceDamaged(dataFile).has_value();
    return hasInstalledFile ? loadData(dataFile, sheetFile) : nullptr;
  }
  entry = data;
  return data;
}

}  // namespace

Ref<Skeleton> Skeleton::create(const std::string& dataFile, const std::string& sheetFile, float scale) {
  auto data = loadData(dataFile, sheetFile);
  return data ? make<Skeleton>(std::move(data), scale) : nullptr;
}

Skeleton::Skeleton(std::shared_ptr<const SkeletonData> data, float scale) : data_(std::move(data)), dataScale_(scale) {}

// --- Playing ---

void Skeleton::play(const std::string& animation, bool loops) {
  animationName_ = animation;
  animation_ = data_->findAnimation(animation);
  isLooping_ = loops;
  time_ = 0;
  completedLoops_ = 0;
  hasEnded_ = false;
}

float Skeleton::duration(const std::string& animation) const {
  const SkeletonAnimation* found = data_->findAnimation(animation);
  return found ? found->duration : 0;
}

void Skeleton::onEnter() {
  Node::onEnter();
  scheduleUpdate();
}

void Skeleton::update(float dt) {
  if (isFrozen_ || hasEnded_) return;
  const float duration = animation_ ? animation_->duration : 0;
  time_ += dt;
  if (time_ < duration) return;

  ++completedLoops_;
  hasEnded_ = !isLooping_;
  if (hasEnded_ || duration <= 0) {
    time_ = duration;  // keeps the last pose
  } else {
    time_ = std::fmod(time_, duration);  // after a long pause, the missed loops are skipped
  }

  if (completion_) {
    // Copies, because the callback may replace them or delete the skeleton.
    const Completion completion = completion_;
    const std::string animation = animationName_;
    completion(*this, animation, completedLoops_);
  }
}

// --- The current pose ---

Transform Skeleton::figureToNode() const {
  const float scaleX = isMirrored_ ? -dataScale_ : dataScale_;
  return {scaleX, 0, 0, dataScale_, 0, 0};
}

std::vector<Skeleton::PosedBone> Skeleton::currentPose() const {
  std::vector<PosedBone> pose;
  pose.reserve(data_->bones.size());
  for (size_t i = 0; i < data_->bones.size(); ++i) {
    const Bone& bone = data_->bones[i];
    const Transform parentToNode = bone.parent < 0 ? figureToNode() : pose[static_cast<size_t>(bone.parent)].toNode;

    const bool isAtRest = !animation_ || animation_->keyframes[i].empty();
    if (isAtRest) {
      Transform toNode = parentToNode;
      const Point position = parentToNode.apply(bone.position);
      toNode.tx = position.x;
      toNode.ty = position.y;
      pose.push_back({&bone, toNode, opacity()});
      continue;
    }

    const BoneChange change = changeAt(animation_->keyframes[i], time_);
    const Transform toNode = boneToParent(bone, change).then(parentToNode);
    const float boneOpacity = std::clamp(change.fade, 0.0f, 255.0f) * static_cast<float>(opacity()) / 255;
    pose.push_back({&bone, toNode, static_cast<uint8_t>(std::lround(boneOpacity))});
  }
  return pose;
}

Rect Skeleton::figureBox() const {
  std::vector<PosedBone> pose = currentPose();
  std::erase_if(pose, [](const PosedBone& posed) { return !posed.bone->texture; });
  if (pose.empty()) return {position(), {}};

  Point low{1e9f, 1e9f};
  Point high{-1e9f, -1e9f};
  for (const PosedBone& posed : pose) {
    const Rect box = posed.toNode.then(toParent()).apply(posed.bone->box);
    low = {std::min(low.x, box.left()), std::min(low.y, box.bottom())};
    high = {std::max(high.x, box.right()), std::max(high.y, box.top())};
  }
  return {low, {high.x - low.x, high.y - low.y}};
}

Point Skeleton::joint(const std::string& name) const {
  int index = data_->indexOf(name);
  if (index < 0) return position();

  // Converts the bone's origin into the space of its parent, then of the parent's parent, and so on.
  Point point;
  while (index >= 0) {
    const auto i = static_cast<size_t>(index);
    const Bone& bone = data_->bones[i];
    const BoneChange change = animation_ ? changeAt(animation_->keyframes[i], time_) : BoneChange{};
    point = boneToParent(bone, change).apply(point);
    index = bone.parent;
  }
  return toParent().apply(figureToNode().apply(point));
}

Ref<SpriteFrame> Skeleton::picture(const std::string& bone) const {
  const int index = data_->indexOf(bone);
  return index < 0 ? nullptr : data_->bones[static_cast<size_t>(index)].picture;
}

void Skeleton::draw(Renderer& renderer, const Transform& toWorld) {
  for (const PosedBone& posed : currentPose()) {
    const Bone& bone = *posed.bone;
    if (bone.texture && posed.opacity > 0) {
      renderer.draw(bone.texture, posed.toNode.then(toWorld), {bone.box, bone.uv, color(), posed.opacity});
    }
  }
}

}  // namespace engine
