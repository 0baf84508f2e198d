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
  Point offset;
  float rotation = 0;    // degrees, clockwise
  Point scale = {1, 1};  // horizontal and vertical
  float opacity = 255;   // opacity of the bone's picture
};

struct Keyframe {
  float time = 0;  // seconds since the animation's start
  BoneChange change;
};

struct Bone {
  int parentIndex = -1;  // -1 without a parent
  Point position;        // at rest, in parent's coordinates

  // Null for a bone that only moves other bones.
  Ref<SpriteFrame> picture;
  // The picture's box in the bone's coordinates, and its part of the texture. They are calculated only once, because
  // the renderer needs them in every frame.
  Rect pictureBox;
  Rect uv;
};

float interpolate(float start, float end, float fraction) { return start + (end - start) * fraction; }
Point interpolate(Point start, Point end, float fraction) {
  return {interpolate(start.x, end.x, fraction), interpolate(start.y, end.y, fraction)};
}
BoneChange interpolate(const BoneChange& start, const BoneChange& end, float fraction) {
  return {interpolate(start.offset, end.offset, fraction), interpolate(start.rotation, end.rotation, fraction),
          interpolate(start.scale, end.scale, fraction), interpolate(start.opacity, end.opacity, fraction)};
}

// Returns the change of a bone at this time of the animation. The movement between two keyframes is eased in and out.
// Before the first keyframe and after the last one, the bone doesn't move.
BoneChange changeAt(const std::vector<Keyframe>& keyframes, float time) {
  if (keyframes.empty()) return {};
  const auto next = std::ranges::upper_bound(keyframes, time, {}, &Keyframe::time);
  if (next == keyframes.begin()) return keyframes.front().change;
  const Keyframe& previous = *std::prev(next);
  if (next == keyframes.end()) return previous.change;

  const float fraction = (time - previous.time) / (next->time - previous.time);
  const float easedFraction = fraction * fraction * (3 - 2 * fraction);
  return interpolate(previous.change, next->change, easedFraction);
}

}  // namespace

struct SkeletonAnimation {
  float duration = 0;                            // seconds
  std::vector<std::vector<Keyframe>> keyframes;  // keyframes by bone index
};

// The contents of a data file.
struct SkeletonData {
  std::vector<Bone> bones;  // every bone comes after its parent
  std::map<std::string, int> boneByName;
  std::map<std::string, SkeletonAnimation> animations;

  // Returns the index of a bone, or -1 if there is no such bone.
  int indexOf(const std::string& boneName) const {
    const auto found = boneByName.find(boneName);
    return found == boneByName.end() ? -1 : found->second;
  }

  // Returns null if there is no such animation.
  const SkeletonAnimation* findAnimation(const std::string& name) const {
    const auto found = animations.find(name);
    return found == animations.end() ? nullptr : &found->second;
  }
};

// The current position, rotation, scale and opacity of a bone.
struct Skeleton::PosedBone {
  const Bone* bone;
  Transform toNode;
  uint8_t opacity;
};

namespace {

// Returns the transform from the bone's coordinates to those of its parent.
Transform boneToParent(const Bone& bone, const BoneChange& change) {
  const Point position = bone.position + change.offset;
  const Point scale = change.scale;
  const bool isRotated = change.rotation != 0;
  if (!isRotated) return {scale.x, 0, 0, scale.y, position.x, position.y};

  const float angle = change.rotation * std::numbers::pi_v<float> / 180;
  const float cosine = std::cos(angle);
  const float sine = std::sin(angle);
  return {cosine * scale.x, -sine * scale.x, sine * scale.y, cosine * scale.y, position.x, position.y};
}

// --- Data files ---

// Numbers that the attribute lacks are taken from the fallback.
Point readPoint(const pugi::xml_attribute& attribute, Point fallback) {
  Point point = fallback;
  std::sscanf(attribute.as_string(), "%f %f", &point.x, &point.y);
  return point;
}

// The following functions return the fault of an invalid data file, or an empty text if there is none.

std::string readBone(const pugi::xml_node& element, const Sheet& sheet, SkeletonData& data) {
  Bone bone;
  const std::string parentName = element.attribute("parent").as_string();
  if (!parentName.empty()) {
    bone.parentIndex = data.indexOf(parentName);
    if (bone.parentIndex < 0) return "bone before its parent \"" + parentName + "\"";
  }
  bone.position = readPoint(element.attribute("at"), {});

  const std::string pictureName = element.attribute("picture").as_string();
  if (!pictureName.empty()) {
    const auto found = sheet.find(pictureName);
    if (found == sheet.end()) return "no picture \"" + pictureName + "\" in the atlas";
    bone.picture = found->second;
    bone.uv = bone.picture->uv();

    const Size size = bone.picture->box.size;
    const Point anchor = readPoint(element.attribute("anchor"), {0.5f, 0.5f});
    bone.pictureBox = {{-anchor.x * size.width, -anchor.y * size.height}, size};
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
    const std::string boneName = key.attribute("bone").as_string();
    const int boneIndex = data.indexOf(boneName);
    if (boneIndex < 0) return "key of an unknown bone \"" + boneName + "\"";

    std::vector<Keyframe>& keyframes = animation.keyframes[static_cast<size_t>(boneIndex)];
    const float time = key.attribute("at").as_float();
    const bool isOutOfOrder = !keyframes.empty() && time <= keyframes.back().time;
    if (isOutOfOrder) return "keys out of order";

    const BoneChange change{.offset = readPoint(key.attribute("move"), {}),
                            .rotation = key.attribute("turn").as_float(),
                            .scale = readPoint(key.attribute("grow"), {1, 1}),
                            .opacity = key.attribute("fade").as_float(255)};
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

// Returns the data of a figure, or null if a file is missing or damaged. Figures with the same files share their data,
// which is kept as long as one of them exists.
std::shared_ptr<const SkeletonData> loadData(const std::string& dataFile, const std::string& sheetFile) {
  using FileNames = std::pair<std::string, std::string>;
  static std::map<FileNames, std::weak_ptr<const SkeletonData>> dataByFiles;
  std::weak_ptr<const SkeletonData>& sharedData = dataByFiles[{dataFile, sheetFile}];
  if (auto data = sharedData.lock()) return data;

  const std::optional<Sheet> sheet = loadSheet(sheetFile);
  if (!sheet) return nullptr;
  const std::optional<std::string> text = files::readText(dataFile);
  auto data = std::make_shared<SkeletonData>();
  const std::string fault = text ? readData(*text, *sheet, *data) : "cannot be read";
  if (!fault.empty()) {
    log("%s: %s", dataFile.c_str(), fault.c_str());
    // If the damaged file was a download, the installed file is used from now on. So a second attempt can succeed.
    const bool isReplaced = files::replaceDamagedDownload(dataFile).has_value();
    return isReplaced ? loadData(dataFile, sheetFile) : nullptr;
  }
  sharedData = data;
  return data;
}

}  // namespace

Ref<Skeleton> Skeleton::create(const std::string& dataFile, const std::string& sheetFile, float scale) {
  auto data = loadData(dataFile, sheetFile);
  return data ? make<Skeleton>(std::move(data), scale) : nullptr;
}

Skeleton::Skeleton(std::shared_ptr<const SkeletonData> data, float scale)
    : data_(std::move(data)), figureScale_(scale) {}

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

  // If `dt` is longer than a loop, several loops count as one.
  ++completedLoops_;
  hasEnded_ = !isLooping_;
  const bool keepsLastPose = hasEnded_ || duration <= 0;
  time_ = keepsLastPose ? duration : std::fmod(time_, duration);

  if (completion_) {
    // The callback may play another animation, replace itself or delete the skeleton. So it needs copies.
    const Completion completion = completion_;
    const std::string animation = animationName_;
    completion(*this, animation, completedLoops_);
  }
}

// --- The current pose ---

// Returns the transform from the coordinates of the data file to those of the node.
Transform Skeleton::figureToNode() const {
  const float scaleX = isMirrored_ ? -figureScale_ : figureScale_;
  return {scaleX, 0, 0, figureScale_, 0, 0};
}

std::vector<Skeleton::PosedBone> Skeleton::currentPose() const {
  std::vector<PosedBone> pose;
  pose.reserve(data_->bones.size());
  for (size_t i = 0; i < data_->bones.size(); ++i) {
    const int parentIndex = data_->bones[i].parentIndex;
    const bool hasParent = parentIndex >= 0;
    const Transform parentToNode = hasParent ? pose[static_cast<size_t>(parentIndex)].toNode : figureToNode();
    pose.push_back(posedBone(i, parentToNode));
  }
  return pose;
}

Skeleton::PosedBone Skeleton::posedBone(size_t boneIndex, const Transform& parentToNode) const {
  const Bone& bone = data_->bones[boneIndex];
  const bool isAtRest = !animation_ || animation_->keyframes[boneIndex].empty();
  if (isAtRest) {
    // The bone moves only with its parent. The calculation below would have the same result, but take longer.
    Transform toNode = parentToNode;
    const Point position = parentToNode.apply(bone.position);
    toNode.tx = position.x;
    toNode.ty = position.y;
    return {&bone, toNode, opacity()};
  }

  const BoneChange change = changeAt(animation_->keyframes[boneIndex], time_);
  const Transform toNode = boneToParent(bone, change).then(parentToNode);
  const float shownOpacity = std::clamp(change.opacity, 0.0f, 255.0f) * static_cast<float>(opacity()) / 255;
  return {&bone, toNode, static_cast<uint8_t>(std::lround(shownOpacity))};
}

Rect Skeleton::figureBox() const {
  std::vector<PosedBone> pose = currentPose();
  std::erase_if(pose, [](const PosedBone& posed) { return !posed.bone->picture; });
  if (pose.empty()) return {position(), {}};

  constexpr float kFarAway = 1e9f;  // farther than any picture
  Point low{kFarAway, kFarAway};
  Point high{-kFarAway, -kFarAway};
  for (const PosedBone& posed : pose) {
    const Rect box = posed.toNode.then(toParent()).apply(posed.bone->pictureBox);
    low = {std::min(low.x, box.left()), std::min(low.y, box.bottom())};
    high = {std::max(high.x, box.right()), std::max(high.y, box.top())};
  }
  return {low, {high.x - low.x, high.y - low.y}};
}

Point Skeleton::bonePosition(const std::string& boneName) const {
  int index = data_->indexOf(boneName);
  if (index < 0) return position();

  // Converts the bone's origin to the coordinates of its parent, then to those of the parent's parent, and so on.
  Point point;
  while (index >= 0) {
    const auto i = static_cast<size_t>(index);
    const Bone& bone = data_->bones[i];
    const BoneChange change = animation_ ? changeAt(animation_->keyframes[i], time_) : BoneChange{};
    point = boneToParent(bone, change).apply(point);
    index = bone.parentIndex;
  }
  return toParent().apply(figureToNode().apply(point));
}

Ref<SpriteFrame> Skeleton::picture(const std::string& boneName) const {
  const int index = data_->indexOf(boneName);
  return index < 0 ? nullptr : data_->bones[static_cast<size_t>(index)].picture;
}

void Skeleton::draw(Renderer& renderer, const Transform& toWorld) {
  for (const PosedBone& posed : currentPose()) {
    const Bone& bone = *posed.bone;
    if (!bone.picture || posed.opacity == 0) continue;
    const Texture* texture = bone.picture->texture.get();
    renderer.draw(texture, posed.toNode.then(toWorld), {bone.pictureBox, bone.uv, color(), posed.opacity});
  }
}

}  // namespace engine
