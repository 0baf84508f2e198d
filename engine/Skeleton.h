#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/Node.h"
#include "engine/SpriteFrame.h"

namespace engine {

struct SkeletonData;
struct SkeletonAnimation;

// A figure that consists of several pictures and plays named animations, such as "stand" or "attack". Each picture
// belongs to a bone, and a bone moves and turns together with its parent bone. The node's position is the point between
// the figure's feet.
class Skeleton : public Node {
 public:
  // Creates a figure from two files. The data file contains the bones and animations in the format that docs/content.md
  // describes. The sheet file contains the pictures. (In a layout, the attribute `atlas` names the sheet file.) `scale`
  // is the size of the figure relative to its data file.
  //
  // Logs one line and returns null if a file is missing or damaged.
  static Ref<Skeleton> create(const std::string& dataFile, const std::string& sheetFile, float scale = 1);
  Skeleton(std::shared_ptr<const SkeletonData> data, float scale);  // use create() instead

  // Plays an animation from its start. An unknown animation ends in the next frame, so that the callback of
  // onComplete() is called in any case.
  void play(const std::string& animation, bool loops = false);
  float duration(const std::string& animation) const;  // in seconds; 0 if unknown
  // Pauses or continues the animation.
  void setFrozen(bool frozen) { isFrozen_ = frozen; }

  // Sets the callback for the end of an animation. If the animation loops, the callback is called after each loop. It
  // may remove the skeleton or play another animation.
  using Completion = std::function<void(Skeleton& skeleton, const std::string& animation, int completedLoops)>;
  void onComplete(Completion completion) { completion_ = std::move(completion); }

  void setMirrored(bool mirrored) { isMirrored_ = mirrored; }
  bool isMirrored() const { return isMirrored_; }

  // Returns the box around all pictures in the current pose, in the coordinates of the parent node.
  Rect figureBox() const;
  // Returns the current position of a bone in the coordinates of the parent node. Returns the position of the skeleton
  // if there is no such bone.
  Point bonePosition(const std::string& boneName) const;
  // Returns the picture of a bone. Returns null if the bone has no picture, or if there is no such bone.
  Ref<SpriteFrame> picture(const std::string& boneName) const;

  void onEnter() override;
  void update(float dt) override;
  void draw(Renderer& renderer, const Transform& toWorld) override;

 private:
  struct PosedBone;
  std::vector<PosedBone> currentPose() const;
  PosedBone posedBone(size_t boneIndex, const Transform& parentToNode) const;
  Transform figureToNode() const;

  const std::shared_ptr<const SkeletonData> data_;
  const float figureScale_;  // relative to the data file
  bool isMirrored_ = false;

  std::string animationName_;
  const SkeletonAnimation* animation_ = nullptr;  // null if none or unknown
  bool isLooping_ = false;
  bool isFrozen_ = false;
  bool hasEnded_ = true;
  float time_ = 0;  // seconds since the loop's start
  int completedLoops_ = 0;
  Completion completion_;
};

}  // namespace engine
